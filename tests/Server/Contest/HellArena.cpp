#include "Base/Text.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "Server/Contest/Contests.h"
#include "Server/Contest/Soldiers.h"
#include "Server/Core/Spoken.h"
#include "Server/Guild/Guilds.h"
#include "Server/Guild/Teams.h"
#include "Server/Items/Bag.h"
#include "Server/Season/Season.h"
#include "Server/Social/People.h"

// Two camps in a place that nobody leaves but by his own wish. What is fought for is renown, and who has none buys some.
namespace Server {

using namespace Contests;
using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;

namespace {

constexpr uint16_t Exit = 4997, BuyRenown = 4998, Enter = 4999, AnswerLeader = 4814, LeaderAsks = 13915, CantPay = 13406;
constexpr uint8_t Town = 1, Field = HellArenaScene;
constexpr uint32_t OnlyFromTown = 94763, KillNews = 94770;
constexpr uint32_t Courier = 649796, ToArena = 94771;
enum Camp : int32_t { Red = 5, Blue = 6 };
constexpr int32_t Price = 1000, Bought = 500, RenownForKill = 100;
constexpr uint16_t ByTeam = 1, ByGuild = 2;

struct Question {
    int32_t Camp = 0;      // that the leader has gone to; 0: none is open
    int32_t Agreed = 0;    // to where he follows as soon as he has the renown for it
};

/// Whoever has left the field has no team any more, and chooses for himself whom he fights.
void Watch(Player& player)
{
    constexpr float Every = 0.5f;
    constexpr uint16_t LockPk = 21;
    static constexpr uint32_t Free = 0;
    Later(player, Every, [](Player& who) {
        if (who.Scene == Field)
            return Watch(who);
        Teams::Leave(who);
        who.Send({FmiCmd::FMI_STOC_ITEM_ROLLMSG, LockPk, 0, NoPara, Pack(Free)});
    });
}

constexpr SceneStart CampAt(int32_t camp) { return camp == Red ? SceneStart{Field, 224, 61} : SceneStart{Field, 157, 445}; }

void GoIn(Player& player, int32_t camp)
{
    constexpr int32_t besideHim = 2, againstHim = 3;
    constexpr float sceneStandsAfter = 4;
    Visit(player, Field, camp, CampAt(camp));
    Season::Did(player, "HellArenaJoin");
    Watch(player);
    if (Soldiers::In(player.World, Field).empty())
        Soldiers::Muster(player, {.Camps = {{{Red, CampAt(Red), camp == Red ? besideHim : againstHim},
                                             {Blue, CampAt(Blue), camp == Blue ? besideHim : againstHim}}}});
    Later(player, sceneStandsAfter, [](Player& who) {
        who.Tell(Spoken("Buradan çıkmak için: Etkinlikler, Cehennem Arenası, ARENADAN ÇIK.",
                        "The way out of here: Events, Hell Arena, LEAVE THE ARENA."));
    });
}

/// Who has too little renown is offered some.
bool MayGoIn(Player& player)
{
    constexpr int32_t least = 100;
    const bool may = Renown(player) >= least;
    if (!may)
        player.Send({FmiCmd::FMI_STOC_ER_REPUTATION_NOTINTO_OP_MSG, NoPara, NoPara, NoPara});
    return may;
}

/// Who lacks the renown is offered some, and comes when he has bought it.
void Follow(Player& player)
{
    if (int32_t& camp = player.More.Get<Question>().Agreed; camp != 0 && MayGoIn(player))
        GoIn(player, std::exchange(camp, 0));
}

void OnEnter(Player& player, const HPackMessage& request)
{
    enum : uint16_t { WarningById = 11 };
    ArchiveReader wanted(request.Data);
    const int32_t camp = wanted.I32(), type = wanted.I32();
    const bool isCalled = wanted.Bool32();    // by his guild's leader, wherever he is
    player.More.Get<Question>().Agreed = isCalled ? camp : 0;
    if (isCalled)
        return Follow(player);
    if (player.Scene != Town)
        return player.Send({FmiCmd::FMI_STOC_PUBLIC_MESSAGE, WarningById, 0, 0, Pack(OnlyFromTown)});
    if (!MayGoIn(player))
        return;
    const std::vector<Player*> team = Teams::Of(player);
    GoIn(player, camp);
    if (const Guild* const guild = type == ByGuild ? Guilds::Of(player) : nullptr) {
        if (guild->Info.LeaderId != player.Who.GlobalId)
            return;                                           // they would be told that their leader calls
        for (const Guild::Member& member : guild->Members)    // not the dead: they would rise free of charge
            if (const Player* const each = People::Here(player.World, member.RoleId); each && each->Scene != Field && !each->Dead)
                each->Send({LeaderAsks, ByGuild, uint16_t(camp), 0});
        return;
    }
    if (team.empty() || team.front() != &player)
        return;
    for (Player* const member : std::span(team).subspan(1)) {
        member->More.Get<Question>().Camp = camp;
        member->Send({LeaderAsks, ByTeam, uint16_t(camp), 0});
    }
}

void OnAnswer(Player& player, const HPackMessage& request)
{
    Question& question = player.More.Get<Question>();
    question.Agreed = request.Para1 == 1 ? question.Camp : 0;
    question.Camp = 0;
    Follow(player);
}

void OnBuy(Player& player, const HPackMessage&)
{
    constexpr uint16_t NoMoney = 9;
    if (!Bag::Spend(player, Price))
        return player.Send({CantPay, NoMoney, NoPara, NoPara});
    SetRenown(player, Renown(player) + Bought);
    Follow(player);
}

void BeatenInHell(Player& dead, Player& by)
{
    constexpr uint16_t Ball = 5;
    if (dead.Scene != Field || (Soldiers::Is(dead) && Soldiers::Is(by)))
        return;
    SetRenown(by, Renown(by) + RenownForKill);
    SetRenown(dead, std::max(Renown(dead) - RenownForKill, 1));
    std::string news = Zelk::Base::Replace(TextOf(dead.World, KillNews), "&name1", by.Who.Name);
    news = Zelk::Base::Replace(news, "&name2", dead.Who.Name);
    for (const Player* const player : dead.World.Players())
        player->Send({FmiCmd::FMI_STOC_PUBLIC_MESSAGE, Ball, 0, 0, FeatureWire::TerminatedText(news)});
}

void GoOut(Player& player, const HPackMessage&)
{
    Return(player);
    if (const auto town = player.World.Rows.StartOf(Town); town && player.Scene == Field)    // he came without a visit
        player.GoTo(town->Scene, town->X, town->Z);
}

void AskCamp(Player& player, Npc& courier)
{
    constexpr uint16_t camps = 169;
    Talks::End(player);
    player.Send(FeatureWire::OpenPanel(camps, courier.Crid));
}

const Area hellArena("HellArena", {.Requests = {{Enter, OnEnter}, {AnswerLeader, OnAnswer}, {BuyRenown, OnBuy}, {Exit, GoOut}},
                                   .Choices = {{Courier, ToArena, AskCamp}},
                                   .Beaten = BeatenInHell});

}

}
