#pragma once

#include <array>

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The edges of the screen pulse while the player is about to die.
class ZelkAgonalFx : public Engine::Component {
public:
    static Ref<ZelkAgonalFx> Attach(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);    // unset without a canvas

    static float AgonalBlood();    // percent of the health
    static bool ShouldShow(float hp, float maxHp, float agonalPercent);
    static float Pulse(float t);    // 0 .. 1, about once a second

    bool Shown() const;
    float Alpha = 0;

    void Update() override;

private:
    void Layout();

    Ref<ZelkGameClient> _client;
    Ref<Box> _root;
    std::array<Ref<Image>, 4> _edges;
    double _since = 0;
};

}
