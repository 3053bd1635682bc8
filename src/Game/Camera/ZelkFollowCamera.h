#pragma once

#include "Engine/Core/Component.h"
#include "Game/Client/IZelkPointerInput.h"

#include <functional>
#include <memory>
#include <string>

namespace Zelk::Engine {
class Node;
}

namespace Zelk::Game {

/// Carries the camera behind the player's character. Not built yet: it knows whom it would follow.
class ZelkFollowCamera : public Engine::Component {
public:
    Engine::Ref<Engine::Node> target;
    int32_t profession = -1;    // of the target
    std::shared_ptr<IZelkPointerInput> input;
    std::function<float(float x, float z)> groundAt;
    std::function<std::string()> mapName;

    void SnapNow() {}
    void ResetPitch() {}

    static void Shock(float, float, float) {}    // altitude, seconds, frequency
};

}
