/*
 * Keeps how a player stands and which looks are switched on, and passes each change to those
 * around. A request handler changes the Stance or the speed and sends the matching message;
 * DescribeStance puts the same values into the spawn data, so both ways of learning them agree.
 * Other code makes a player stand up or show its dress through the Stances functions at the end.
 */
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Protocol/Game/World/StanceMessages.h"
#include "Server/Combat/Fighting.h"
#include "Server/Core/Area.h"
#include "Server/Items/Bag.h"

/// Sitting, walking, jumping, the weapon in the hand, and what a player shows of dress and wings.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

enum : uint8_t { Standing = 0, Seated = 2 };

struct Stance {
    uint8_t State = Standing;
    bool Dress = false, Wings = false;
};

Stance& StanceOf(const Player& player) { return player.Who.More.Get<Stance>(); }

void SetState(Player& player, uint8_t state)
{
    PropBlock block{player.ActorId(), player.Crid, player.SceneId().Raw};
    // The new state is stored and the old one compared in one go, so setting the same state again
    // sends nothing.
    if (std::exchange(StanceOf(player).State, state) != state)
        player.World.ToAll(player, CombatMessages::UpdateObj({StanceMessages::PlayerStateProp(block, state)}));
}

void ShowSwitch(Player& player, uint16_t command, bool on)
{
    player.World.ToAll(player, GsMessages::ReceiveCommand(player.Crid, command, ArchiveExtensions::Pack(uint8_t(on))));
}

void OnSit(Player& player, const HPackMessage& request)
{
    // A dead player's wish to sit is treated as standing up.
    const bool sits = request.Para1 == 1 && !player.Dead;
    SetState(player, sits ? Seated : Standing);
    if (sits)
        player.World.ToAll(player, StanceMessages::Lie(player.Crid));
}
// Goes to the others only, unlike the switches, which the player gets back as well.
void OnJump(Player& player, const HPackMessage&) { player.World.ToOthers(player, StanceMessages::Jump(player.Crid)); }
void OnHold(Player& player, const HPackMessage& request)
{
    // Passed on but not kept in Stance, so DescribeStance has nothing to say of it.
    ShowSwitch(player, Nucl::NUCL_CHANGE_HOLDWEAPONSTATE, request.Para1 == 1);
}
void OnDress(Player& player, const HPackMessage& request)
{
    // Has to be taken before the flag turns, since ShowChange is given the looks from before. The
    // assignment in the call below both stores the flag and hands it on.
    const Bag::Equipment before = Bag::Shown(player);
    ShowSwitch(player, Nucl::NUCL_DRESS_MODE, StanceOf(player).Dress = request.Para1 == 1);
    Bag::ShowChange(player, before);
}
void OnWings(Player& player, const HPackMessage& request)
{
    ShowSwitch(player, Nucl::NUCL_WING_MODE, StanceOf(player).Wings = request.Para1 == 1);
}

void OnRun(Player& player, const HPackMessage& request)
{
    const bool runs = request.Para1 == 1;
    // The server's own speed changes along with the message, and both values come from the spawn
    // data.
    player.Speed = runs ? player.Spawn().RunSpeed : player.Spawn().WalkSpeed;
    PropBlock block{player.ActorId(), player.Crid, player.SceneId().Raw};
    player.World.ToAll(player, CombatMessages::UpdateObj({StanceMessages::RunProp(block, runs)}));
}

void OnArrived(Player& player) { player.Speed = player.Spawn().RunSpeed; }    // clients begin each scene at a run

void DescribeStance(const Player& player, PlayerSpawn& spawn)
{
    spawn.PlayerState = int8_t(StanceOf(player).State);
    spawn.DressMode = StanceOf(player).Dress;
    spawn.WingMode = StanceOf(player).Wings;
}

// On leaving, only the state goes back to standing, and without a message; Dress and Wings stay as
// chosen.
const Area stances("Stances", {.Requests = {{FmiCmd::FMI_CTOS_ER_CHANGE_LIE_DOWN_STATE, OnSit},
                                            {FmiCmd::FMI_CTOS_ER_CHANGE_RUN_STATE, OnRun},
                                            {FmiCmd::FMI_CTOS_TO_JUMP, OnJump},
                                            {FmiCmd::FMI_CTOS_GS_HOLD_WEAPON_STATE, OnHold},
                                            {FmiCmd::FMI_CTOS_SET_DRESS_MODE, OnDress},
                                            {FmiCmd::FMI_CTOS_SET_WING_MODE, OnWings}},
                               .Arrived = OnArrived,
                               .Left = [](Player& player) { StanceOf(player).State = Standing; },
                               .Describe = DescribeStance});

}

void Stances::StandUp(Player& player) { SetState(player, Standing); }
bool Stances::Sits(Player& player) { return StanceOf(player).State == Seated; }
bool Stances::ShowsDress(const Player& player) { return StanceOf(player).Dress; }

void Stances::ShowDress(Player& player)
{
    // Does nothing when the dress is already shown. It sends the switch alone; the change of looks
    // that OnDress also sends is left to the caller.
    if (!std::exchange(StanceOf(player).Dress, true))
        ShowSwitch(player, Nucl::NUCL_DRESS_MODE, true);
}

}
