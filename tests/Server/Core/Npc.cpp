/*
 * Puts the peaceful characters into the world and leads their talks with players. A touch builds a
 * first page from the choices of all areas, and Talks::Show stores its options with the player
 * before sending it. The client answers with an index, which OnChoice looks up in the stored
 * options to run the handler. That handler may show another page or end the talk, so a player has
 * one talk at a time, kept in player.More.
 */
#include "Server/Core/Npc.h"

#include "Protocol/Game/World/NpcChatMessages.h"
#include "Protocol/Game/World/NpcObjectBuilder.h"
#include "Server/Core/Area.h"
#include "Server/Core/TextIds.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr float TalkRange = 12;

// With is the Crid of the NPC. A fresh Talk has no choices, which is also how Talks::End leaves
// it.
struct Talk {
    uint32_t With = 0;
    std::vector<TalkPage::Option> Choices = {};
};

// The order matters, since the client answers by position. Choices with NpcId 0 are offered by
// everybody, others only by the NPC with that ExcelId. The Greeted hooks come last, when the page
// already holds the choices and the farewell.
TalkPage FirstPage(Player& player, Npc& npc)
{
    TalkPage page{TextIds::Greeting};
    for (const auto& [_, area] : Area::All())
        for (const Area::Rows::Choice& choice : area.Choices)
            if (choice.NpcId == 0 || choice.NpcId == npc.What.ExcelId)
                page.Options.push_back({{choice.TextId}, choice.Chosen});
    page.Options.push_back({{TextIds::Farewell}, [](Player& who, Npc&) { Talks::End(who); }});
    for (const auto& [_, area] : Area::All())
        if (area.Greeted)
            area.Greeted(player, npc, page);
    return page;
}

/// With the same answers as the greeting, unless a quest's own talk has begun meanwhile.
void TellNews(Player& player, Npc& npc)
{
    TalkPage page = FirstPage(player, npc);
    // AskNews is registered for everybody, so if it is absent here, a Greeted hook has put other
    // options in its place, and the page keeps its own text.
    if (std::ranges::any_of(page.Options, [](const auto& option) { return option.Text.TextId == TextIds::AskNews; }))
        page.TextId = TextIds::News;
    Talks::Show(player, npc, page);
}

void OnTouch(Player& player, const ObjCmd& command)
{
    const uint32_t crid = ArchiveReader(command.Payload).U32();
    // Touched is called for an object of any sort, before the tests of death and distance below,
    // which hold only for talks.
    if (WorldObject* const object = player.World.Find(crid))
        object->Touched(player);
    // Looked up anew rather than cast from object, because Touched may have changed the world.
    Npc* const npc = player.World.Find<Npc>(crid);
    if (!npc || player.Dead || npc->DistanceTo(player) > TalkRange)
        return;
    if (npc->Walking)    // it would turn its back on who talks to it
        npc->StandAt(npc->X, npc->Z);
    Talks::Show(player, *npc, FirstPage(player, *npc));
}

void OnChoice(Player& player, const HPackMessage& request)
{
    const uint32_t index = ArchiveReader(request.Data).U32();
    // This must be a copy: the handler may call Talks::Show or Talks::End, which overwrite the
    // stored options and would destroy the function while it runs.
    const Talk talk = player.More.Get<Talk>();
    Npc* const npc = player.World.Find<Npc>(talk.With);
    // After a talk has ended the choices are empty, so a late answer with any index lands here and
    // just closes the window again.
    if (!npc || index >= talk.Choices.size())
        return Talks::End(player);
    talk.Choices[index].Chosen(player, *npc);
}

void OnEnd(Player& player, const HPackMessage&) { Talks::End(player); }

void Settle(GameWorld& world)
{
    // Spots of an unknown kind, or of one that fights, are passed over here.
    for (const Spot& spot : world.Rows.Spots)
        if (const Kind* const kind = world.Rows.FindKind(spot.ExcelId); kind && !kind->Fights)
            world.Add<Npc>(spot.Scene, spot.X, spot.Z, *kind);
}

const Area npcs("Npcs", {.Requests = {{FmiCmd::FMI_CTOS_ER_SELECTINQUIRY, OnChoice}, {FmiCmd::FMI_CTOS_ER_INQUIRYEND, OnEnd}},
                         .Commands = {{CmdUnit::CMD_UNIT_TOUCH_OFF_EVENT, OnTouch}},
                         .Choices = {{0, TextIds::AskNews, TellNews}},
                         .Begin = Settle});

}

SPackMessage Npc::Appear() const
{
    return NpcObjectBuilder::BuildCreateObj({.Crid = Crid,
                                             .ExcelId = What.ExcelId,
                                             .ActorId = What.ActorId,
                                             .Scene = SceneId(),
                                             .X = X,
                                             .Z = Z,
                                             .Dir = Dir,
                                             .Scaling = What.Scale,
                                             .ObjType = ErActorType::FunctionalNpc,
                                             .MoveMode = 1,
                                             .RunSpeed = 2 * WalkSpeed,
                                             .WalkSpeed = WalkSpeed});
}

// Goes by the stored talk alone, without the distance that Talks::IsReading tests.
bool Npc::IsTalking() const
{
    const std::vector<Player*> players = World.Players();
    return std::any_of(players.begin(), players.end(), [&](Player* player) { return player->More.Get<Talk>().With == Crid; });
}

// The name's text id is derived from the ExcelId: 30424 gives 20,030,424, with picture 1. Traders
// that are not in the table get picture 0, and those without trade an empty mark.
WorldObject::Mark Npc::OnRadar(const Player&) const
{
    static const std::map<uint32_t, int32_t> pictures{{30424, 1}, {31116, 3}, {30003, 7}, {30423, 8}};
    constexpr uint32_t firstName = 20'000'000;
    const auto picture = pictures.find(What.ExcelId);
    return HasTrade() ? Mark{firstName + What.ExcelId, picture == pictures.end() ? 0 : picture->second} : Mark();
}

// Choices with NpcId 0, such as the news, don't count, or every NPC would be marked on the radar.
bool Npc::HasTrade() const
{
    for (const auto& [_, area] : Area::All())
        for (const Area::Rows::Choice& choice : area.Choices)
            if (choice.NpcId == What.ExcelId)
                return true;
    return false;
}

void Talks::Show(Player& player, Npc& npc, const TalkPage& page)
{
    // Stored in the same order as the texts are sent below, so that the client's index finds the
    // matching handler. Whatever talk was open before is replaced.
    player.More.Get<Talk>() = {npc.Crid, page.Options};
    NpcChatInfo info{.NpcCrid = int32_t(npc.Crid), .ReplyTextId = page.TextId};
    for (const TalkPage::Option& option : page.Options)
        info.Options.push_back(option.Text);
    player.Send(NpcChatMessages::ShowInquiry(info, page.Film ? 1 : 0));
}

void Talks::End(Player& player)
{
    player.More.Get<Talk>() = {};
    player.Send(NpcChatMessages::InquiryEnd());
}

bool Talks::IsReading(Player& player)
{
    const Npc* const npc = player.World.Find<Npc>(player.More.Get<Talk>().With);
    return npc && npc->DistanceTo(player) <= TalkRange;    // clients don't always tell that a talk has ended
}

}
