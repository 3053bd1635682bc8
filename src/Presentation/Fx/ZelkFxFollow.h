#pragma once

#include "Engine/Core/Node.h"

namespace Zelk::Fx {

/// How a node is turned about the upright axis, without its tilt.
inline Engine::Quat YawOf(const Engine::Node& node) { return Engine::Quat::Euler(0, node.WorldRotation().Yaw(), 0); }

/// Keeps an effect at something that moves.
class ZelkFxFollow : public Engine::Component {
public:
    Engine::Ref<Engine::Node> target;    // unset: it stays where it is
    Engine::Ref<Engine::Node> facing;    // unset: it stays turned as it is
    Engine::Vec3 offset;                 // turned with it

    void LateUpdate() override
    {
        if (!target)
            return;
        const Place place{target->WorldPosition(), offset, facing, facing ? facing->MoveCount() : 0};
        if (place == _followed && MyNode().MoveCount() == _mine)
            return;
        const Engine::Quat turn = facing ? YawOf(*facing) : MyNode().WorldRotation();
        MyNode().SetWorldPosition(place.Target + turn * offset);
        MyNode().SetWorldRotation(turn);
        _followed = place;
        _mine = MyNode().MoveCount();
    }

private:
    struct Place {
        Engine::Vec3 Target, Offset;
        Engine::Ref<Engine::Node> Facing;
        uint32_t FacingMoves = 0;
        bool operator==(const Place&) const = default;
    };
    Place _followed;    // in a battle, most stand still
    uint32_t _mine = 0;
};

}
