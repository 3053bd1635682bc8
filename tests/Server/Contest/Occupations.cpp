#include "Base/Format.h"
#include "Protocol/Game/Contest/OccupyMessages.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PropBlock.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/FeatureClock.h"
#include "Server/Guild/Guilds.h"

// An occupation: the player's guild attacks the herald's post, which one of the other guilds defends.
namespace Server {

using namespace Contests;
using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t NoGuild = UINT32_MAX, NoOwner = NoGuild - 1, Award = 120;
constexpr uint8_t FieldScene = 115;
constexpr int32_t AttackingCamp = 2;
constexpr uint16_t OnTheBand = 2;

struct Posts {
    FeatureClock Clock;
    int32_t Settings = 0;    // of the clock; an announcement of an earlier one is void
    bool IsFree = false;     // the post has no owner
};

Npc* KeeperOf(Player& player, const GmWords& words)
{
    for (Npc* const npc : player.World.All<Npc>())
        if (npc->What.ExcelId == uint32_t(words.Int(1, Herald)))
            return npc;
    return nullptr;
}

void ShowOwner(const Npc& keeper, const Guild* owner)
{
    PropBlock block{.Crid = keeper.Crid, .SceneRaw = keeper.SceneId().Raw};
    keeper.World.ToAll(
        keeper, CombatMessages::UpdateObj({CorpsMessages::Faction(block, owner ? owner->Info.CorpsId : NoOwner, NoGuild)}));
}

/// The fight is at seven in the evening; everybody hears of it then, and half an hour before.
void Announce(GameWorld& world)
{
    Posts& posts = world.More.Get<Posts>();
    const int32_t setting = ++posts.Settings;
    for (const auto [at, kind] :
         {std::pair{FeatureClock::At(18, 30), OccupyOp::StartTips30}, {FeatureClock::At(19), OccupyOp::StartTips0}})
        if (const int32_t wait = at - posts.Clock.Seconds(world); wait >= 0)
            world.After(float(wait), [&world, setting, kind] {
                for (const Player* const each :
                     world.More.Get<Posts>().Settings == setting ? world.Players() : std::vector<Player*>())
                    each->Send(OccupyMessages::Msg(OccupyOp::PublicMsg, kind, OnTheBand));
            });
}

/// The defender and the attacker; each may be missing.
std::pair<uint32_t, uint32_t> Sides(Player& player)
{
    const uint32_t own = Guilds::Of(player) ? Guilds::Of(player)->Info.CorpsId : NoGuild;
    for (const auto& [id, guild] : Guilds::All(player.World))
        if (id != own && !player.World.More.Get<Posts>().IsFree)
            return {id, own};
    return {NoGuild, own};
}

void Begin(Player& player)
{
    const auto [defender, attacker] = Sides(player);
    player.Send(OccupyMessages::Public(OccupyOp::StartTips0, 1, {Herald, 0}));
    player.Send(OccupyMessages::StartInfo(defender, attacker, NoGuild, NoGuild));
}

void Finish(Player& player, bool attackersWin)
{
    constexpr int32_t Fighters = 18, OwnPlace = 3;
    const auto [defender, attacker] = Sides(player);
    player.Send(
        OccupyMessages::Public(attackersWin ? OccupyOp::AttackSuccess : OccupyOp::AttackFailed, 0,
                               {defender, 900, attacker, attackersWin ? 1250u : 640u, NoGuild, 0, NoGuild, 0, Herald, Award}));
    std::vector<OccupyScoreRow> rows;
    for (int32_t i = 0; i < Fighters; i++)
        rows.push_back({RivalAt(i).Name, GuildNameAt(i % 2), RivalAt(i).Profession, uint8_t(21 - i), uint8_t(2 + i % 5),
                        uint16_t(420 - 21 * i)});
    OccupyScoreRow& own = rows[OwnPlace - 1];
    own.Name = player.Who.Name;
    own.CorpsName = Guilds::Of(player) ? Guilds::Of(player)->Info.Name : "";
    own.Profession = uint8_t(player.Who.Profession);
    player.Send(OccupyMessages::ScoreList(rows));
    player.Send(OccupyMessages::PersonScore(own.Kills, own.Deaths, own.Score));
}

void Occupy(Player& player)
{
    Begin(player);
    Later(player, 4, [](Player& who) { who.Send(OccupyMessages::Public(OccupyOp::KillFlag, 0, {Herald})); });
    Later(player, 8, [](Player& who) { Finish(who, /*attackersWin*/ true); });
}

void OnOccupationCommand(Player& player, const GmWords& words)
{
    const std::string what = words.Text(0);
    FeatureClock& clock = player.World.More.Get<Posts>().Clock;
    const Npc* const keeper = KeeperOf(player, words);
    if (clock.Obey(player.World, words)) {
        Announce(player.World);
    } else if (what == "gir") {
        Visit(player, FieldScene, AttackingCamp);
        Begin(player);
    } else if (what == "bitir") {
        Finish(player, words.Text(2) == "saldiran");
    } else if (what == "sifirla") {
        Return(player);
    } else if (what == "lonca") {
        FoundGuild(player, words.Text(1));
    } else if (what == "sahip" && keeper) {
        const Guild* const owner = words.Text(2) == "ben" ? Guilds::Of(player) : nullptr;
        player.World.More.Get<Posts>().IsFree = !owner;
        ShowOwner(*keeper, owner);
    } else if (what == "git" && keeper) {
        player.GoTo(keeper->Scene, keeper->X + 2, keeper->Z);
    } else if (!what.empty()) {
        return player.Tell("kullanım: .isgal gir|sifirla|git <npc> | sahip <npc> ben|-1 | bitir <npc> saldiran|savunan | lonca "
                           "<ad> | gun | saat");
    }
    player.Tell(Zelk::Base::Format("isgal gün={0} saat={1}", clock.Weekday(), clock.Text(player.World)));
}

const Area occupations("Occupations", {.GmCommands = {{".isgal", OnOccupationCommand}},
                                       .Choices = {{Herald, Asks::Occupation, Chosen<Occupy>}}});

}

}
