#pragma once

#include "Engine/Ui/Graphic.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// A safe zone on a map: darkness around a dashed ring, and the ring that it will shrink to. Places count from the box's pivot.
class ZelkW5ZoneGraphic : public Graphic {
public:
    static constexpr int32_t MostDashes = 2048;    // beyond that they grow longer

    Vec2 Center, NextCenter;
    float Radius = 0, NextRadius = -1;    // 0 or less: none
    float Outer = 4000;                   // where the darkness ends
    float LineWidth = 2.2f, NextWidth = 1.4f, EdgeWidth = 1.2f;
    float DashPx = 7, GapPx = 5;
    Engine::Color Dark{0.04f, 0.02f, 0.02f, 0.5f}, Line{0.949f, 0.835f, 0.541f, 1};
    Engine::Color Edge{0.07f, 0.05f, 0.04f, 0.85f}, Next{0.788f, 0.635f, 0.290f, 0.902f};
    int32_t Segments = 96;

    void Set(Vec2 c, float r, Vec2 nc, float nr);    // what has hardly moved is not drawn again

    int32_t LastDashes = 0;    // of the last drawing
    bool LastNext = false;

    void Attached() override;
    void Draw(Engine::Ui::Quads& quads) override;
};

}
