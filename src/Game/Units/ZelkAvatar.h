#pragma once

#include "Base/Event.h"
#include "Base/Vector.h"
#include "Engine/Core/Component.h"

#include <cstdint>
#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::Game {

/// A player's character in the world, the own one or another. It goes where it is told, in straight lines. Points are x and
/// z; a direction is 0 towards +z and grows towards +x. Its animations are not built yet.
class ZelkAvatar : public Engine::Component {
public:
    // Set by who makes it.
    uint32_t crid = 0;
    std::string displayName;
    int32_t profession = 9;
    float runSpeed = 5.61f;
    std::function<float(float x, float z)> heightAt;    // of the ground

    float walkSpeed = -1;    // counts above 0.1
    bool walkMode = false;
    float visualYOffset = 0;    // above the ground
    float stanceArc = 0;        // how high a jump is now
    float stanceSink = 0;       // how low it sits
    float erScale = 1;          // as the server has it

    // Where it is.
    Base::Vec2 Pos2() const { return _pos; }
    float DirDeg() const { return _yaw; }
    bool Moving() const { return _moving; }
    Base::Vec2 Target() const { return _target; }
    size_t PendingWaypoints() const { return _path.size(); }
    float MoveSpeed() const { return walkMode && walkSpeed > 0.1f ? walkSpeed : runSpeed; }
    bool Dead() const { return _dead; }

    void Place(float x, float z, float dirRad);                // at once
    void MoveFromTo(Base::Vec2 from, Base::Vec2 to);           // as the server reports it
    void FollowPath(const std::vector<Base::Vec2>& points);    // at least one
    void BeginLeg(Base::Vec2 to);                              // and then the rest of the way
    void Stop();
    void SetDir(float dirRad);

    Base::Event<ZelkAvatar&, std::optional<Base::Vec2>> WaypointReached;    // and the next one

    void Update() override;

private:
    void Walk();
    void Apply(bool snap);

    std::deque<Base::Vec2> _path;    // behind the target
    Base::Vec2 _pos, _target;
    bool _moving = false;
    float _yaw = 0;    // degrees
    bool _dead = false;
};

}
