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
        const Moves moves{target, facing, offset, target->MoveCount(), facing ? facing->MoveCount() : 0};
        if (moves == _followed && MyNode().MoveCount() == _mine)
            return;
        const Engine::Quat turn = facing ? YawOf(*facing) : MyNode().WorldRotation();
        MyNode().SetWorldPosition(target->WorldPosition() + turn * offset);
        MyNode().SetWorldRotation(turn);
        _followed = moves;
        _mine = MyNode().MoveCount();
    }

private:
    struct Moves {
        Engine::Ref<Engine::Node> Target, Facing;
        Engine::Vec3 Offset;
        uint32_t OfTarget = 0, OfFacing = 0;
        bool operator==(const Moves&) const = default;
    };
    Moves _followed;    // in a battle, most stand still
    uint32_t _mine = 0;
};

}
