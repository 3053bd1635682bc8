/*
 * Answers requests to find or reach a place. OnWhoIsMeant turns a name number into the nearest
 * object that bears it. The travel handlers differ in how they pick the goal and whether it costs,
 * but share Transport, which checks, charges, announces and moves the player after a delay. The
 * choice of a village does without Transport: OfferVillages only sends the offer, and
 * OnVillageChosen lets him arrive at once.
 */
#include "Base/Format.h"
#include "Protocol/Game/World/AutoPathMessages.h"
#include "Protocol/Game/World/ScriptMessages.h"
#include "Server/Activity/Festival.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Items/Bag.h"
#include "Server/Quests/Story.h"
#include "Server/Season/Card.h"
#include "Server/Travel/GatherBox.h"
#include "Server/Travel/Riding.h"

// Who is meant at the end of a way, teleports, and the choice of a village.

namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::Base::Format;

namespace {

// An NPC whose id is 30601 is thus asked for as 20'030'601.
constexpr uint32_t NpcNameBase = 20'000'000;    // the sample data name an NPC by this and its id
constexpr uint32_t AskVillage = 50'020'004;
constexpr uint16_t Refused = 1;
constexpr int64_t Fare = 2500;
constexpr uint32_t FareOfTeleport = 4;    // among the reasons for which money is spent
constexpr float TransportSeconds = 3;
// The order counts: Para1 of OnVillageChosen is an index into it, so 2 means scene 70.
constexpr uint8_t Villages[] = {1, 4, 70, 35};

void OnWhoIsMeant(Player& player, const HPackMessage& request)
{
    const auto wanted = AutoPathMessages::ParseAutoTaskNpcTalk(request);
    // If the request can't be read, wanted is empty, nothing matches and no answer goes out.
    const auto isMeant = [&](const Npc& npc) { return wanted && NpcNameBase + npc.What.ExcelId == wanted->NpcNameId; };
    const auto isMeantBox = [&](const GatherBox& box) { return wanted && box.NameTextId() == wanted->NpcNameId; };
    // NPCs go first; a box is looked for only if none of them bears the name.
    const WorldObject* found = player.World.Nearest<Npc>(player, isMeant);
    if (!found)
        found = player.World.Nearest<GatherBox>(player, isMeantBox);
    if (found) {
        player.LookAround();
        player.Send(AutoPathMessages::FindPathNpcId(found->Crid));
    }
}

/// Who can't pay the fare travels for nothing, so that a new character gets everywhere.
void Transport(Player& player, uint32_t scene, float x, float z, int64_t fare = 0)
{
    const auto start = player.World.Rows.StartOf(int32_t(scene));
    if (player.Dead)
        return player.Send(ScriptMessages::RollMsg(ScriptMessages::MsgLgcTextId, 0, NoPara,
                                                   ArchiveExtensions::Pack(uint32_t(AutoPathMessages::TextDeadNoTransport))));
    if (!start)
        return player.Send(AutoPathMessages::ChuanSongFailed(Refused));
    // Comes after both refusals, so a trip that is refused costs nothing.
    if (fare > 0)
        Bag::Spend(player, Season::WithTeleportDiscount(player, fare), FareOfTeleport);
    player.World.ToAll(player, AutoPathMessages::DoTransport(player.Crid));
    // Without a positive x and z the start of the scene is the goal: 0, 0 and 120, -5 both lead
    // there.
    const SceneStart there = x > 0 && z > 0 ? SceneStart{start->Scene, x, z} : *start;
    // Keeps the Crid and not the player, who may have left within the 3 seconds; then nothing
    // happens.
    player.World.After(TransportSeconds, [&world = player.World, crid = player.Crid, there] {
        Player* const who = world.Find<Player>(crid);
        // Only someone already in that scene and on the ground is just moved; a flyer goes by GoTo
        // even within his scene.
        if (who && (who->Scene != there.Scene || who->Flies)) {
            who->GoTo(there.Scene, there.X, there.Z);
        } else if (who) {
            who->PutAt(there.X, there.Z);
        }
    });
}

void OnMainTask(Player& player, const HPackMessage& request)
{
    if (const auto wanted = AutoPathMessages::ParseMainTaskTrans(request))
        Transport(player, wanted->SceneId, wanted->X, wanted->Z);
}

void OnActivity(Player& player, const HPackMessage& request)
{
    if (const auto wanted = AutoPathMessages::ParseGotoActivity(request))
        Transport(player, wanted->Scene, float(wanted->X), float(wanted->Z), Fare);
}

/// To whom the assistant names. What nobody offers here leads nowhere and costs nothing.
void OnAssistant(Player& player, const HPackMessage& request)
{
    constexpr float before = 2;
    const std::vector<Npc*> all = player.World.All<Npc>();
    // FMI_CTOS_ER_GOTO_MIJING fits neither line, so it finds no keeper and is refused.
    const auto keeper = std::ranges::find_if(all, [&](const Npc* npc) {
        return (request.Cmd == FmiCmd::FMI_CTOS_ER_GOTO_FUBEN && npc->What.ExcelId == Festival::Master)
               || (request.Cmd == FmiCmd::FMI_CTOS_ER_GOTO_SHIMEN && npc->What.ExcelId == Story::Master);
    });
    if (keeper == all.end())
        return player.Send(AutoPathMessages::ChuanSongFailed(Refused));
    // Stops short of the keeper, so that the player doesn't end up in the same spot: a keeper at Z
    // 100 is met at 98.
    Transport(player, (*keeper)->Scene, (*keeper)->X, (*keeper)->Z - before, Fare);
}

// With far, NPCs are printed by the same number that OnWhoIsMeant looks for, so its output can be
// compared with a request.
void OnCommand(Player& player, const GmWords& words)    // "pos", "far [metres]" or "item"
{
    const std::string what = words.Text(0);
    std::string answer = "otoyol " + what;
    if (what == "pos")
        answer += Format(" {0} {1:0.0} {2:0.0} {3} {4}", player.Scene, player.X, player.Z, int(player.Walking), player.Refusals);
    else if (what == "far")
        for (const Npc* const npc : player.World.All<Npc>())
            if (npc->Scene == player.Scene && npc->DistanceTo(player) >= words.Float(1))
                answer += Format(" {0}:{1}:{2:0.0}:{3:0.0}", npc->Crid, NpcNameBase + npc->What.ExcelId, npc->X, npc->Z);
    player.Tell(answer);
}

void OfferVillages(Player& player)
{
    player.Send({.Cmd = FmiCmd::FMI_STOC_BIRTHSCENE_PLAYER_NUM, .Data = ArchiveExtensions::Pack(240, 36, 72, 58)});
}

void OnVillageChosen(Player& player, const HPackMessage& request)
{
    const auto& rows = player.World.Rows;
    const auto chosen = request.Para1 < std::size(Villages) ? rows.StartOf(Villages[request.Para1]) : std::nullopt;
    // Falls back on the first start if the index is past the end, such as 4, if the village has no
    // start, or if he is already in its scene.
    const SceneStart start = chosen && chosen->Scene != player.Scene ? *chosen : rows.Starts.front();
    player.Arrive(start);
}

const Area ways("Ways",
                {.Requests = {{FmiCmd::FMI_CTOS_ER_AUTO_TASK_NPC_TALK, OnWhoIsMeant},
                              {FmiCmd::FMI_CTOS_ER_MAIN_TASK_TRANS, OnMainTask},
                              {FmiCmd::FMI_CTOS_ER_GOTO_ACTIVITY, OnActivity},
                              {FmiCmd::FMI_CTOS_ER_GOTO_SHIMEN, OnAssistant},
                              {FmiCmd::FMI_CTOS_ER_GOTO_FUBEN, OnAssistant},
                              {FmiCmd::FMI_CTOS_ER_GOTO_MIJING, OnAssistant},
                              {FmiCmd::FMI_CTOS_ER_SET_INTO_SCENEID, OnVillageChosen}},
                 .GmCommands = {{".koy", [](Player& player, const GmWords&) { OfferVillages(player); }}, {".otoyol", OnCommand}},
                 .Choices = {{Riding::Groom, AskVillage, [](Player& player, Npc&) {
                                  Talks::End(player);
                                  OfferVillages(player);
                              }}}});

}

}
