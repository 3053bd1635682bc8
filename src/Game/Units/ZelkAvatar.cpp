#include "Game/Units/ZelkAvatar.h"

#include "Engine/Core/Node.h"
#include "Engine/Core/Time.h"

#include <numbers>

namespace Zelk::Game {

using Base::Vec2;
using Engine::Quat;
using Engine::Vec3;

namespace {

constexpr float Degrees = 180 / std::numbers::pi_v<float>;
constexpr float TurnSpeed = 720;    // degrees a second
constexpr float ShortestLeg = 0.01f;
constexpr float LargestGap = 2;    // between where it is shown and where the server has it start

}

void ZelkAvatar::Place(float x, float z, float dirRad)
{
    _pos = {x, z};
    _yaw = dirRad * Degrees;
    Stop();
    Apply(true);
}

void ZelkAvatar::MoveFromTo(Vec2 from, Vec2 to)
{
    if ((from - _pos).Length() > LargestGap)
        _pos = from;
    _path.clear();
    BeginLeg(to);
}

void ZelkAvatar::FollowPath(const std::vector<Vec2>& points)
{
    _path.assign(points.begin() + 1, points.end());
    BeginLeg(points.front());
}

void ZelkAvatar::BeginLeg(Vec2 to)
{
    _target = to;
    _moving = (to - _pos).Length() > ShortestLeg;
}

void ZelkAvatar::Stop()
{
    _path.clear();
    _target = _pos;
    _moving = false;
}

void ZelkAvatar::SetDir(float dirRad) { _yaw = dirRad * Degrees; }

void ZelkAvatar::Update()
{
    if (_moving)
        Walk();
    Apply(false);
}

void ZelkAvatar::Walk()
{
    const Vec2 way = _target - _pos;
    const float distance = way.Length(), step = MoveSpeed() * Engine::Time::Delta();
    if (distance > 0.001f)
        _yaw = std::atan2(way.X, way.Y) * Degrees;
    if (step < distance) {
        _pos += way * (step / distance);
        return;
    }
    _pos = _target;
    std::optional<Vec2> next;
    if (!_path.empty()) {
        next = _path.front();
        _path.pop_front();
    }
    BeginLeg(next.value_or(_pos));
    WaypointReached.Raise(*this, next);
}

void ZelkAvatar::Apply(bool snap)
{
    Engine::Node& node = MyNode();
    const float ground = heightAt ? heightAt(_pos.X, _pos.Y) : node.Position().Y;
    node.SetWorldPosition({_pos.X, ground + visualYOffset, _pos.Y});
    const Quat wanted = Quat::Euler(0, _yaw, 0);
    node.SetWorldRotation(snap ? wanted : TurnTowards(node.WorldRotation(), wanted, TurnSpeed * Engine::Time::Delta()));
}

}
