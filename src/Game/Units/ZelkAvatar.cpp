/*
 * Moves a character along straight legs and plays its animations, while the scene node trails
 * behind the logical position and yaw. Orders such as MoveFromTo or FollowPath only set the target
 * and path; Update then walks, and Apply carries the result over to the node and the animator.
 * What was last written is remembered, so that an avatar at rest costs little. Attacks and skills
 * stop the walk first, and a skill may change the animator's speed until its animation is over.
 */
#include "Game/Units/ZelkAvatar.h"

#include "Base/Text.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Time.h"
#include "Game/Units/UnitMotion.h"

namespace Zelk::Game {

using Base::Vec2;
using Engine::NameHash;
using Engine::Quat;
using namespace UnitMotion;

namespace {

constexpr float LargestPlayerGap = 2;    // between where he is shown and where the server has him start

constexpr int AttackStates[] = {NameHash("Saldir1"), NameHash("Saldir2"), NameHash("Saldir3")};
constexpr int BekleState = NameHash("Bekle");

}

Base::Event<ZelkAvatar&, uint32_t> ZelkAvatar::AnyAttack;
Base::Event<ZelkAvatar&, const std::string&> ZelkAvatar::AnySkillAnim;

// ---- ways

void ZelkAvatar::Place(float x, float z, float dirRad)
{
    _pos = {x, z};
    _yaw = dirRad * Degrees;
    // Comes after the new position is set, since Stop makes that the target.
    Stop();
    Apply(true);
}

void ZelkAvatar::MoveFromTo(Vec2 from, Vec2 to)
{
    // Up to 2 units of difference are kept and walked off on the way to the target, so small
    // corrections don't show as a jump.
    if ((from - _pos).Length() > LargestPlayerGap)
        _pos = from;
    _path.clear();
    BeginLeg(to);
}

void ZelkAvatar::FollowPath(const std::vector<Vec2>& points)
{
    // The first point becomes the target at once; only the others wait in the path.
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

float ZelkAvatar::DirTowards(Vec2 point) const
{
    const Vec2 way = point - _pos;
    // X comes before Y because 0 is towards +z: a point straight towards +x gives atan2(1, 0),
    // which is 90 degrees.
    return way.Length() > ShortestLeg ? std::atan2(way.X, way.Y) : _yaw / Degrees;
}

// ---- a frame

void ZelkAvatar::Update()
{
    ResetSkillSpeed();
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
        // A step of 0.1 on a way of 0.4 covers a quarter of it. A step that reaches or passes the
        // target falls through and lands exactly on it.
        _pos += way * (step / distance);
        return;
    }
    _pos = _target;
    std::optional<Vec2> next;
    if (!_path.empty()) {
        next = _path.front();
        _path.pop_front();
    }
    // Without a next point the leg leads to its own place, which ends the walk. The leg begins
    // before the event, so listeners see the new target and may replace it.
    BeginLeg(next.value_or(_pos));
    WaypointReached.Raise(*this, next);
}

void ZelkAvatar::Apply(bool snap)
{
    Engine::Node& node = MyNode();
    if (snap || !IsAtRest(node)) {
        Put(node, snap);
        Turn(node, snap);
        // Read after Put and Turn, so that their own changes aren't taken for someone else's.
        _lastMoves = node.MoveCount();
    }
    if (animator)
        TellAnimator();
}

/// What seldom changes unnoticed is looked at now and then only, for each avatar in another frame.
bool ZelkAvatar::LooksAgain() const
{
    constexpr int64_t every = 8;
    // With an Id of 3 this is true in frames 5, 13, 21 and so on.
    return (Engine::Time::Frame() + Id()) % every == 0;
}

/// A controller forgets it when it is put in again.
void ZelkAvatar::TellAnimator()
{
    const std::pair<const void*, bool> news(animator->Controller().get(), _moving);
    // The regular repeat covers a controller that was put in again under the same pointer, which
    // the comparison can't notice.
    if (std::exchange(_told, news) != news || LooksAgain())
        animator->SetBool(WalkState, _moving);
}

/// As it was left, and nobody else has moved it.
bool ZelkAvatar::IsAtRest(const Engine::Node& node) const
{
    return !_moving && _pos == _lastPos && _yaw == _lastYaw && YOffset() == _lastOffset && !LooksAgain()
           && node.MoveCount() == _lastMoves;
}

void ZelkAvatar::Put(Engine::Node& node, bool snap)
{
    const float height = node.WorldPosition().Y, ground = heightAt ? heightAt(_pos.X, _pos.Y) : height;
    // The last test compares with the node itself and so finds a height that was changed from
    // elsewhere.
    if (snap || _pos != _lastPos || YOffset() != _lastOffset || ground != _lastY || height != ground + YOffset())
        node.SetWorldPosition({_pos.X, ground + YOffset(), _pos.Y});
    _lastY = ground;
    _lastOffset = YOffset();
    _lastPos = _pos;
}

void ZelkAvatar::Turn(Engine::Node& node, bool snap)
{
    const Quat wanted = Quat::Euler(0, _yaw, 0);
    const Quat turned = snap ? wanted : TurnTowards(node.WorldRotation(), wanted, TurnSpeed * Engine::Time::Delta());
    node.SetWorldRotation(turned);
    // NaN equals nothing, so IsAtRest stays false until the turn is complete. At 720 degrees a
    // second and 0.05 seconds a frame, 90 degrees take three frames: 36, 72, 90.
    _lastYaw = turned == wanted ? _yaw : Nowhere;
}

// ---- what it does

bool ZelkAvatar::FadeTo(int state, float seconds)
{
    if (!animator || !animator->HasState(state))
        return false;
    animator->CrossFade(state, seconds);
    return true;
}

bool ZelkAvatar::Shows(int state) const
{
    return animator && (animator->Current().Hash == state || animator->Next().Hash == state);
}

void ZelkAvatar::FaceAtOnce(Vec2 targetPos)
{
    const Vec2 way = targetPos - _pos;
    // A target at its own place gives no direction, so the yaw stays.
    if (way.Length() <= ShortestLeg)
        return;
    SetDir(std::atan2(way.X, way.Y));
    MyNode().SetWorldRotation(Quat::Euler(0, _yaw, 0));
}

void ZelkAvatar::PlayAttack(uint32_t unit, Vec2 targetPos)
{
    if (_dead)
        return;
    Stop();
    FaceAtOnce(targetPos);
    AttackAnims++;
    AnyAttack.Raise(*this, unit);
    // A skill's speed must not carry over to the attack. Clearing the hash also tells
    // ResetSkillSpeed that there is nothing left to undo.
    if (std::exchange(_skillSpeedHash, 0) != 0 && animator)
        animator->Speed = 1;
    FadeTo(AttackStates[AttackIndex(unit)], ActionFade);
}

int32_t ZelkAvatar::AttackIndex(uint32_t unit) const
{
    const auto among = [unit](const std::vector<uint32_t>& units) -> int32_t {
        const auto found = std::find(units.begin(), units.end(), unit);
        // Units beyond the third share the last animation: index 3 becomes 2.
        return found == units.end() ? -1 : std::min(int32_t(found - units.begin()), int32_t(std::size(AttackStates)) - 1);
    };
    const int32_t index = among(attackUnits);
    // The class's own units come first, then 10, 11 and 12, and an unknown unit counts as the
    // first. The result is 0 to 2, as AttackStates needs.
    return index >= 0 ? index : std::max(among({10, 11, 12}), 0);
}

float ZelkAvatar::AttackClipLength(uint32_t unit) const
{
    const std::string name = "_GongJi_00" + std::to_string(AttackIndex(unit) + 1);
    if (animator && animator->Controller())
        for (const auto& clip : animator->Controller()->Clips())
            if (Base::Contains(clip->Name, name))
                return clip->Length;
    // Also the answer when there is no animator, no controller or no matching clip.
    return 1;
}

bool ZelkAvatar::PlaySkill(const std::string& anim, Vec2 targetPos, bool face, float skillTime)
{
    if (_dead)
        return false;
    Stop();
    if (face)
        FaceAtOnce(targetPos);
    SkillAnims++;
    AnySkillAnim.Raise(*this, anim);
    const int state = NameHash(anim);
    // False means only that no animation was started: the walk has been stopped, and the counter
    // and event have gone out already.
    if (anim.empty() || !FadeTo(state, ActionFade))
        return false;

    float length = 0;
    for (const auto& clip : animator->Controller()->Clips())
        if (clip->Name == anim)
            length = clip->Length;
    // A clip of 1.5 seconds for a skill of 0.75 plays at speed 2. Without a known length or a
    // wanted time it plays at 1.
    animator->Speed = skillTime > 0 && length > 0 ? length / skillTime : 1;
    // At speed 1 there is nothing to restore later, so no hash is kept.
    _skillSpeedHash = animator->Speed == 1 ? 0 : state;
    return true;
}

bool ZelkAvatar::IsPlaying(std::string_view anim) const { return !anim.empty() && Shows(ZelkNpcAnimData::StateHash(anim)); }

void ZelkAvatar::ResetSkillSpeed()
{
    // Shows counts the state that is being faded to as well, so the speed isn't reset while the
    // skill is still fading in.
    if (_skillSpeedHash == 0 || !animator || Shows(_skillSpeedHash))
        return;
    animator->Speed = 1;
    _skillSpeedHash = 0;
}

void ZelkAvatar::PlayDeath()
{
    // From here on PlayAttack and PlaySkill return before they stop, count or raise anything,
    // until Revive.
    _dead = true;
    Stop();
    FadeTo(DeathState, DeathFade);
}

void ZelkAvatar::Revive()
{
    _dead = false;
    if (animator)
        animator->Play(BekleState);
}

}
