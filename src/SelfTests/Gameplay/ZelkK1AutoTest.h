#pragma once

#include "Base/Vector.h"
#include "SelfTests/Scenario.h"

#include <optional>

namespace Zelk::Map {
class ZelkWalkGrid;
}

namespace Zelk::SelfTests {

/// Coming into the world, walking, and coming back to where one was.
class ZelkK1AutoTest final : public Scenario {
public:
    struct Place {
        Base::Vec2 Screen;
        Engine::Vec3 Ground;
    };
    std::optional<Place> PickTarget(float angleDeg) const;    // to walk to, some way off in this direction
    std::optional<Place> PickBlocked() const;                 // where nobody can walk
    bool Around(float x, float z, int r) const;               // whether all cells are free

private:
    Engine::Routine Steps() override;
    void CheckSpawn(Base::Vec2 spawn);
    Engine::Routine WalkAround();
    Engine::Routine Walk(int number, float angleDeg);
    Engine::Routine TapBlocked();
    Engine::Routine ComeBack(Base::Vec2 spawn);
    void AddCounters();

    std::optional<Place> Seen(float x, float z, float margin, float topMargin) const;    // the ground there, when a tap hits it

    Base::Json _walks = Base::Json::MakeArray();
};

}
