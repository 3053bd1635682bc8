/*
 * Creates the own character and other players from the server's object events and applies its
 * later word on where everybody stands. OnSelf and OnOtherPlayer spawn on the first event for a
 * character and correct it on later ones. OnPos then sorts position events by kind and by owner:
 * some merely record a place for MuRectify, an idle goes through SelfServerIdle, and the rest set
 * or stop a unit. Small differences in the own position are tolerated, so that the character
 * doesn't jerk while the server lags behind.
 */
#include "Game/Client/ZelkGameClient.h"
#include "Base/Format.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Protocol/Game/Core/Nucl.h"

#include <numbers>

// Players' characters, the own one first, and where the server puts everybody.
namespace Zelk::Game {

using Base::Format;
using Protocol::Game::Nucl::NUCL_IDLE;
using Protocol::Game::Nucl::NUCL_MURECTIFY;
using Protocol::Game::Nucl::NUCL_SETPOS;

namespace {

constexpr float LargestDrift = 0.5f;    // between the own character and what its object says
constexpr float LargestIdleDrift = 1;

/// After a cast and after a blow the server says that the character is idle. That may come when it walks on already.
bool EndsDeed(const ZelkCombat* combat)
{
    // With a cast ending at 10.0, an idle at 10.6 belongs to it and one at 11.2 doesn't. A cast
    // that hasn't ended yet counts too, as the difference is negative.
    constexpr float soon = 1;
    const auto& skills = Skills::ZelkSkills::Instance;
    return (combat && combat->HasJustSwung(ZelkCombat::LongestSwing))
           || (skills && skills->LastCast && Engine::Time::Now() - skills->LastCast->EndTime < soon);
}

void PlaceFacingOn(ZelkAvatar& avatar, float x, float z)
{
    // Place takes radians while DirDeg gives degrees; the character keeps the way it faces.
    avatar.Place(x, z, avatar.DirDeg() * std::numbers::pi_v<float> / 180);
}

}

Engine::Ref<Engine::Node> ZelkGameClient::WorldRoot()
{
    if (!_worldRoot)
        _worldRoot = Engine::Node::Create("ZelkWorld");
    return _worldRoot;
}

void ZelkGameClient::OnSelf(const Net::SelfObjectEvent& event)
{
    const Net::SoldierInitData& init = *event.Init;
    SelfInit = event.Init;
    // Later events must not spawn again, or the waypoint subscription and the camera's target
    // would belong to an abandoned avatar.
    if (!Self) {
        Self = SpawnAvatar(event.Crid, init);
        Self->WaypointReached.Subscribe<&ZelkGameClient::OnSelfWaypoint>(this);
        if (Self->animator)
            Self->animator->Culling = Engine::Animator::Cull::Nothing;
        if (camRig) {
            camRig->target = &Self->MyNode();
            camRig->profession = Self->profession;
            camRig->SnapNow();
        }
        AddLog(Format("kendi karakteri '{0}' ({1:F1}, {2:F1}) — {3}", init.PlayerName, init.PosX, init.PosZ, event.Check));
    } else if (!Self->Moving() && (Point{init.PosX, init.PosZ} - Self->Pos2()).Length() > LargestDrift) {
        Self->Place(init.PosX, init.PosZ, init.Dir);
    }
    // SelfReady is left alone until an event arrives that asks for no further query.
    if (event.Requery)
        Queue(Net::CmdRequestObject{.Crid = event.Crid});    // its model is loaded now
    else
        SelfReady = true;
}

void ZelkGameClient::OnSelfWaypoint(ZelkAvatar&, std::optional<Point> next)
{
    // The route goes to the server piece by piece, each next point when the one before is reached.
    // The last waypoint has no next one and sends nothing.
    if (next)
        SendMove(*next);
}

void ZelkGameClient::OnOtherPlayer(const Net::PlayerObjectEvent& event)
{
    constexpr float shortestWalk = 0.3f;
    const Net::SoldierInitData& init = *event.Init;
    // Creates an empty entry for an unknown CRID, which the spawn below fills.
    Ref<ZelkAvatar>& other = Others[event.Crid];
    if (other) {
        other->Place(init.PosX, init.PosZ, init.Dir);
    } else {
        other = SpawnAvatar(event.Crid, init);
        AddLog(Format("oyuncu göründü: '{0}' CRID {1}", init.PlayerName, event.Crid));
    }
    // The dead must not start the walk below.
    if (init.BattleUnitLogic == Protocol::Game::BattleUnitLogic::Death)
        return other->PlayDeath();
    // Adds up both axes instead of taking the straight distance: 0.2 on each gives 0.4 and starts
    // a walk, though the way is just 0.28 long.
    if (std::abs(init.PosX - init.DestX) + std::abs(init.PosZ - init.DestZ) >= shortestWalk)
        other->MoveFromTo({init.PosX, init.PosZ}, {init.DestX, init.DestZ});
}

// ---- where the server puts them

void ZelkGameClient::OnPos(const Net::ObjPosEvent& event)
{
    const bool isSelf = Self && event.Crid == Self->crid;
    const auto* found = Others.Find(event.Crid);
    const Ref<ZelkAvatar> other = found ? *found : nullptr;
    const Ref<ZelkNpc> npc = FindNpc(event.Crid);
    // Comes before the question of whose position it is, because this kind moves nobody and is
    // only noted.
    if (event.Nucl == NUCL_MURECTIFY) {
        const bool isMoving = isSelf ? Self->Moving() : other ? other->Moving() : npc && npc->Moving();
        const bool isSelected = (npc && combat && combat->target == npc)
                                || (SelectedPlayerCrid != 0 && SelectedPlayerCrid == event.Crid)
                                || ItemUseTargetCrid == event.Crid;
        MuRectify(event, isSelected, isMoving);
    } else if (isSelf && event.Nucl == NUCL_IDLE) {
        SelfServerIdle(event.X, event.Z);
    } else if (isSelf && event.Nucl == NUCL_SETPOS) {
        ServerSetPosCount++;
        AddLog(Format("sunucu konumu düzeltti (SETPOS) → ({0:F1}, {1:F1})", event.X, event.Z), true);
        PlaceFacingOn(*Self, event.X, event.Z);
    } else if (isSelf) {
        // Other kinds don't move the own character, whose position is led from this side.
        return;
    } else if (npc) {
        npc->StopAt({event.X, event.Z});
    } else if (other) {
        PlaceFacingOn(*other, event.X, event.Z);
    }
}

void ZelkGameClient::MuRectify(const Net::ObjPosEvent& event, bool selected, bool moving)
{
    MuRectifyCount++;
    // A place is kept only for somebody who is neither selected nor moving. Otherwise an older one
    // is dropped, so that no outdated place remains.
    if (selected || moving)
        SelfAttackPos.erase(event.Crid);
    else
        SelfAttackPos[event.Crid] = {event.X, event.Z};
}

ZelkGameClient::IdleDecision ZelkGameClient::SelfIdleDecision(Point local, Point server, bool skillPending)
{
    if (skillPending)
        return IdleDecision::Ignore;
    // From (10, 10), a server position of (10.6, 10.6) is 0.85 away and only stops the character;
    // (11, 11) is 1.41 away and moves it as well.
    return (local - server).Length() > LargestIdleDrift ? IdleDecision::MoveAndStop : IdleDecision::Stop;
}

void ZelkGameClient::SelfServerIdle(float x, float z)
{
    const auto& skills = Skills::ZelkSkills::Instance;
    // With an approach to a target pending, the idle is ignored altogether, since stopping would
    // break off the approach.
    const IdleDecision decision = SelfIdleDecision(Self->Pos2(), {x, z}, skills && skills->ApproachPending());
    if (decision == IdleDecision::Ignore)
        return;
    const bool isMoved = decision == IdleDecision::MoveAndStop;
    if (EndsDeed(combat.Get()))
        HoldUp();
    if (isMoved)
        PlaceFacingOn(*Self, x, z);
    Self->Stop();
    if (combat)
        combat->ServerIdle();
    ServerIdleCount++;
    AddLog(Format("sunucu boşa aldı (NUCL_IDLE) → ({0:F1}, {1:F1}){2}", x, z, isMoved ? " ışınlandı" : ""));
}

}
