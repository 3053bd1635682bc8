#pragma once

#include "Base/Event.h"
#include "Base/Vector.h"
#include "Engine/Core/Component.h"

#include <cstdint>
#include <deque>
#include <functional>
#include <limits>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::Engine {
class Animator;
}

namespace Zelk::Game {

/// A player's character in the world, the own one or another: it goes where it is told, in straight lines, and shows what
/// it does. Points are x and z; a direction is 0 towards +z and grows towards +x.
class ZelkAvatar : public Engine::Component {
public:
    using Vec2 = Base::Vec2;

    // Set by who makes it.
    uint32_t crid = 0;
    std::string displayName;
    int32_t profession = 9;
    float runSpeed = 5.61f;
    std::function<float(float x, float z)> heightAt;    // of the ground; unset: it stays as high as it is
    Engine::Ref<Engine::Animator> animator;
    std::vector<uint32_t> attackUnits{10, 11, 12};    // of its class's normal attack, in their order

    // Set by what it does.
    float walkSpeed = -1;    // counts above 0.1
    bool walkMode = false;
    float walkPlayQ = 1;        // how fast the walk is played
    float visualYOffset = 0;    // above the ground, by its stance
    float flightYOffset = 0;    // and by its flight; the two add up
    float stanceArc = 0;        // how high a jump is now
    float stanceSink = 0;       // how low it sits
    float erScale = 1;          // as the server has it
    bool isUnseen = false;      // its body is hidden: what only changes its looks can wait

    // Where it is.
    Vec2 Pos2() const { return _pos; }
    float DirDeg() const { return _yaw; }
    float DirTowards(Vec2 point) const;    // radians; as it faces now, for its own place
    float YOffset() const { return visualYOffset + flightYOffset; }
    bool Moving() const { return _moving; }
    Vec2 Target() const { return _target; }
    size_t PendingWaypoints() const { return _path.size(); }
    float MoveSpeed() const { return walkMode && walkSpeed > 0.1f ? walkSpeed : runSpeed; }

    void Place(float x, float z, float dirRad);          // at once
    void MoveFromTo(Vec2 from, Vec2 to);                 // as the server reports it
    void FollowPath(const std::vector<Vec2>& points);    // at least one
    void BeginLeg(Vec2 to);                              // and then the rest of the way
    void Stop();
    void SetDir(float dirRad);
    Base::Event<ZelkAvatar&, std::optional<Vec2>> WaypointReached;    // and the next one

    // What it does. The dead do nothing.
    bool Dead() const { return _dead; }
    void PlayAttack(uint32_t unit, Vec2 targetPos);
    int32_t AttackIndex(uint32_t unit) const;
    float AttackClipLength(uint32_t unit) const;                                            // seconds
    bool PlaySkill(const std::string& anim, Vec2 targetPos, bool face, float skillTime);    // in so many seconds; 0: its own
    bool IsPlaying(std::string_view anim) const;
    void ResetSkillSpeed();    // once that animation is over
    void PlayDeath();
    void Revive();
    int32_t AttackAnims = 0, SkillAnims = 0;
    static Base::Event<ZelkAvatar&, uint32_t> AnyAttack;                 // and the skill unit
    static Base::Event<ZelkAvatar&, const std::string&> AnySkillAnim;    // and its name

    void Update() override;

private:
    void Walk();
    void Apply(bool snap);
    bool LooksAgain() const;
    bool IsAtRest(const Engine::Node& node) const;
    void TellAnimator();
    void Put(Engine::Node& node, bool snap);
    void Turn(Engine::Node& node, bool snap);
    void FaceAtOnce(Vec2 targetPos);
    bool Shows(int state) const;    // now, or next
    bool FadeTo(int state, float seconds);

    static constexpr float Nowhere = std::numeric_limits<float>::quiet_NaN();

    std::deque<Vec2> _path;    // behind the target
    Vec2 _pos, _target;
    bool _moving = false;
    float _yaw = 0;    // degrees
    bool _dead = false;
    int _skillSpeedHash = 0;                                              // the animation that has changed the animator's speed
    float _lastY = Nowhere, _lastOffset = Nowhere, _lastYaw = Nowhere;    // as it was last put into the scene
    Vec2 _lastPos{Nowhere, Nowhere};
    uint32_t _lastMoves = 0;
    std::pair<const void*, bool> _told;    // which controller, whether it moves
};

}
