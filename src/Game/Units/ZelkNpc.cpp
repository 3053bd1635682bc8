/*
 * Moves an NPC over the ground, takes its orders to go, attack and die, and finds out who runs its
 * animations. Update walks first, then lets CheckParams look for the controller, and only then
 * animates, so the clips follow this frame's movement. With _p31 set the motions are timed by
 * UpdateP31; otherwise the controller gets a bool and a few states.
 */
#include "Game/Units/ZelkNpc.h"

#include "Base/EnumName.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Time.h"
#include "Game/Units/UnitMotion.h"
#include "Game/Units/ZelkLabel.h"
#include "Presentation/Fx/ZelkNpcBoundFx.h"

namespace Zelk::Game {

using Base::Vec2;
using Engine::NameHash;
using Engine::Quat;
using namespace UnitMotion;

namespace {

constexpr float LargestGap = 1;        // between where it is shown and where the server has it start
constexpr float LargestSlip = 0.5f;    // when it stops

constexpr int SaldirState = NameHash("Saldir");

}

Base::Event<ZelkNpc&> ZelkNpc::AnyAttack;

// ---- what can be asked

Vec2 ZelkNpc::Pos2() const
{
    const Engine::Vec3 at = MyNode().WorldPosition();
    return {at.X, at.Z};
}

float ZelkNpc::HpFrac() const { return maxHp > 0 && hp >= 0 ? Base::Clamp01(hp / maxHp) : 1; }

bool ZelkNpc::TouchOnClick() const
{
    constexpr int32_t friendly = 1;
    // A rule that returns a value has the last word; with none, only unguarded monsters of side 1
    // that are no pets qualify.
    if (const std::optional<bool> ruled = TouchRule ? TouchRule(*this) : std::nullopt)
        return *ruled;
    return isMonster && !isPet && !taskGuard && gameSide == friendly;
}

bool ZelkNpc::CanTalk() const { return !isPet && (!isMonster || TouchOnClick()); }

std::string ZelkNpc::MotionName() const { return Base::EnumName(_motion); }

// ---- where it goes

void ZelkNpc::MoveFromTo(Vec2 from, Vec2 to, bool running)
{
    if (dead)
        return;
    // A small gap is left alone to avoid a visible jump: 0.6 off, it walks from where it is shown;
    // beyond 1 it is moved to the start.
    if ((from - Pos2()).Length() > LargestGap)
        SetPos(from);
    _target = to;
    _running = running;
    _moving = (to - Pos2()).Length() > ShortestLeg;
    // A skill's clip isn't cut short; UpdateP31 starts the walking clip when the skill is over.
    if (_moving && _p31 && _motion != Motion::Skill)
        StartMove();
}

void ZelkNpc::SetPos(Vec2 p)
{
    const float ground = heightAt ? heightAt(p.X, p.Y) : MyNode().WorldPosition().Y;
    MyNode().SetWorldPosition({p.X, ground, p.Y});
}

void ZelkNpc::StopAt(Vec2 p)
{
    _moving = false;
    if ((p - Pos2()).Length() > LargestSlip)
        SetPos(p);
}

void ZelkNpc::FaceTo(Vec2 p)
{
    const Vec2 way = p - Pos2();
    // With x first, atan2 gives 0 towards +z and 90 degrees towards +x. A point too near gives no
    // usable direction, so the old one stays.
    if (way.Length() > ShortestLeg)
        SetDir(std::atan2(way.X, way.Y));
}

void ZelkNpc::SetDir(float dirRad)
{
    _yaw = dirRad * Degrees;
    MyNode().SetWorldRotation(Quat::Euler(0, _yaw, 0));
}

void ZelkNpc::Walk()
{
    const Vec2 here = Pos2(), way = _target - here;
    const float distance = way.Length(), step = (_running ? runSpeed : walkSpeed) * Engine::Time::Delta();
    if (distance > 0.001f)
        _yaw = std::atan2(way.X, way.Y) * Degrees;
    // A step that would reach or pass the target ends on it: 0.03 left with a step of 0.09 lands
    // exactly. At distance 0 this also avoids the division.
    _moving = step < distance;
    SetPos(_moving ? here + way * (step / distance) : _target);
    MyNode().SetWorldRotation(TurnTowards(MyNode().WorldRotation(), Quat::Euler(0, _yaw, 0), TurnSpeed * Engine::Time::Delta()));
}

void ZelkNpc::Update()
{
    if (_moving && !dead)
        Walk();
    CheckParams();
    if (hasModel && !std::exchange(_boundFx, true))
        Fx::ZelkNpcBoundFx::Attach(*this);
    if (_p31)
        UpdateP31();
    else if (_hasKos && animator)
        animator->SetBool(WalkState, _moving && !dead);
}

void ZelkNpc::Destroyed()
{
    _fade.Release();
    Fx::ZelkNpcBoundFx::Detach(*this);
}

// ---- what it does

void ZelkNpc::ModelArrived()
{
    // Another animator may offer other things, so the check runs again and starts idling or lying
    // down afresh.
    _paramsChecked = false;
    CheckParams();
}

/// What the controller offers, once it is there.
void ZelkNpc::CheckParams()
{
    if (_paramsChecked || !animator || !animator->Controller())
        return;
    _paramsChecked = true;
    _hasKos = animator->HasBool(WalkState);
    _data = Legacy || figure.empty() || _hasKos ? nullptr : ZelkNpcAnimData::Instance();
    _p31 = _data && _data->Slots(artModelId);
    if (!_p31)
        return;
    // The row can only lengthen the hit: 0.2 leaves the default 0.4, while 0.7 replaces it.
    if (const ZelkNpcAnimData::NpcRow* row = _data->TryNpc(excelId))
        _freeze = std::max(row->freeze, _freeze);
    _idleStart = Engine::Time::Now();
    // It may have died before its controller was there; then it lies down now.
    if (dead)
        LieDown();
    else
        StartIdle(true);
}

void ZelkNpc::PlayAttack(uint32_t skillUnitId, Vec2 targetPos, uint32_t targetCrid)
{
    constexpr float fade = 0.05f;
    if (dead)
        return;
    _moving = false;
    attacksSeen++;
    FaceTo(targetPos);
    // An attack can come before the first Update, and _p31 must be settled before the choice
    // below.
    CheckParams();
    lastAttackUnit = skillUnitId;
    lastAttackTarget = targetCrid;
    lastAttackPos = targetPos;
    lastAttackGraph = -1;
    lastAttackSpeed = 1;
    lastAttackTime = -1;
    if (_p31)
        StartSkill(skillUnitId);
    else if (animator)
        animator->CrossFade(SaldirState, fade);
    // Raised last, so that listeners find the values of this attack filled in.
    AnyAttack.Raise(*this);
}

void ZelkNpc::Die()
{
    constexpr float fade = 0.08f;
    if (dead)
        return;
    // This must come before dead is set, or CheckParams could call LieDown and the branch below
    // would call it a second time.
    CheckParams();
    dead = true;
    diedAt = Engine::Time::Now();
    _moving = false;
    hp = 0;
    if (label)
        label->MyNode().SetActive(false);
    if (_p31)
        LieDown();
    else if (animator && animator->HasState(DeathState))
        animator->CrossFade(DeathState, fade);
    else if (animator)
        animator->Speed = 0;
}

}
