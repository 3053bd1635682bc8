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
        const Engine::Quat turn = facing ? YawOf(*facing) : MyNode().WorldRotation();
        MyNode().SetWorldPosition(target->WorldPosition() + turn * offset);
        MyNode().SetWorldRotation(turn);
    }
};

}
