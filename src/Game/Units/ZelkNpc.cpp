#include "Game/Units/ZelkNpc.h"

#include "Engine/Core/Node.h"
#include "Engine/Core/Time.h"

#include <numbers>

namespace Zelk::Game {

using Base::Vec2;
using Engine::Quat;

namespace {

constexpr float Degrees = 180 / std::numbers::pi_v<float>;
constexpr float TurnSpeed = 720;    // degrees a second
constexpr float ShortestLeg = 0.01f;
constexpr float LargestGap = 1;        // between where it is shown and where the server has it start
constexpr float LargestSlip = 0.5f;    // when it stops

}

Vec2 ZelkNpc::Pos2() const
{
    const Engine::Vec3 at = MyNode().WorldPosition();
    return {at.X, at.Z};
}

bool ZelkNpc::TouchOnClick() const
{
    constexpr int32_t friendly = 1;
    if (const std::optional<bool> ruled = TouchRule ? TouchRule(*this) : std::nullopt)
        return *ruled;
    return isMonster && !isPet && !taskGuard && gameSide == friendly;
}

bool ZelkNpc::CanTalk() const { return !isPet && (!isMonster || TouchOnClick()); }

void ZelkNpc::MoveFromTo(Vec2 from, Vec2 to, bool running)
{
    if (dead)
        return;
    if ((from - Pos2()).Length() > LargestGap)
        SetPos(from);
    _target = to;
    _running = running;
    _moving = (to - Pos2()).Length() > ShortestLeg;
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
    if (way.Length() > ShortestLeg)
        SetDir(std::atan2(way.X, way.Y));
}

void ZelkNpc::SetDir(float dirRad)
{
    _yaw = dirRad * Degrees;
    MyNode().SetWorldRotation(Quat::Euler(0, _yaw, 0));
}

void ZelkNpc::Die()
{
    if (std::exchange(dead, true))
        return;
    diedAt = Engine::Time::Now();
    _moving = false;
    hp = 0;
}

void ZelkNpc::Update()
{
    if (!_moving || dead)
        return;
    const Vec2 here = Pos2(), way = _target - here;
    const float distance = way.Length(), step = (_running ? runSpeed : walkSpeed) * Engine::Time::Delta();
    if (distance > 0.001f)
        _yaw = std::atan2(way.X, way.Y) * Degrees;
    _moving = step < distance;
    SetPos(_moving ? here + way * (step / distance) : _target);
    MyNode().SetWorldRotation(TurnTowards(MyNode().WorldRotation(), Quat::Euler(0, _yaw, 0), TurnSpeed * Engine::Time::Delta()));
}

}
