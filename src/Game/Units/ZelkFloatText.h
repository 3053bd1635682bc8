#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

#include <cstdint>
#include <string_view>

namespace Zelk::Engine::Ui {
class WorldLabel;
}

namespace Zelk::Game {

/// A number that rises from somebody who was hit, fades and is gone.
class ZelkFloatText : public Engine::Component {
public:
    static constexpr int Order = 100;    // the camera has moved

    static constexpr Engine::Color DealtColor{1, 224 / 255.0f, 90 / 255.0f}, TakenColor{1, 74 / 255.0f, 58 / 255.0f},
        CritColor{1, 154 / 255.0f, 30 / 255.0f}, MissColor{200 / 255.0f, 200 / 255.0f, 200 / 255.0f},
        ExpColor{156 / 255.0f, 232 / 255.0f, 106 / 255.0f}, ManaColor{162 / 255.0f, 186 / 255.0f, 231 / 255.0f};

    static Engine::Ref<ZelkFloatText> Spawn(const Engine::Vec3& worldPos, std::string_view s, const Engine::Color& c,
                                            float scale);
    static inline int32_t Alive = 0;

    Engine::Ref<Engine::Ui::WorldLabel> text;
    float life = 1.4f;            // seconds
    float rise = 1.6f;            // in all
    float screenSize = 0.034f;    // share of the screen that an em is high

    void Wake() override { Alive++; }
    void Enable() override;
    void LateUpdate() override;
    void Disable() override;
    void Destroyed() override { Alive--; }

private:
    float _t = 0;    // seconds since it was spawned
    Engine::Vec3 _start;
    Engine::Color _c;
};

}
