/*
 * Draws a zone as bands of quads: darkness outside the radius, a thin ring for the next zone and a
 * dashed line with a dark edge. Set stores new geometry and asks for a redraw only when something
 * has moved; Draw works from the fields alone and leaves LastDashes and LastNext as a record of
 * what it drew.
 */
#include "UI/Season/ZelkW5ZoneGraphic.h"

#include "Engine/Ui/Quads.h"

#include <numbers>

namespace Zelk::UI {

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;
constexpr float Unnoticed = 0.02f;

struct Arc {
    Vec2 Center;
    int32_t Steps;
    float From = 0, To = 1;    // shares of a turn
};

// Joins each two neighbouring directions with one quad, so 96 steps visit 97 directions and give
// 96 quads.
void AddBand(Engine::Ui::Quads& quads, const Arc& arc, float inner, float outer, const Color& color)
{
    if (outer <= 0)
        return;
    // A stroke wider than its ring would give a negative inner radius, which puts the corner on
    // the far side of the centre.
    inner = std::max(inner, 0.0f);
    const auto corner = [&](Vec2 direction, float radius) {
        const Vec2 at = arc.Center + direction * radius;
        return Engine::Vertex{{at.X, at.Y, 0}, color, {}, {}};
    };
    Vec2 before;
    for (int32_t step = 0; step <= arc.Steps; step++) {
        const float angle = Turn * (arc.From + (arc.To - arc.From) * float(step) / float(arc.Steps));
        const Vec2 direction{std::cos(angle), std::sin(angle)};
        if (step > 0)
            quads.Add(corner(before, inner), corner(before, outer), corner(direction, outer), corner(direction, inner));
        before = direction;
    }
}

}

void ZelkW5ZoneGraphic::Attached()
{
    Graphic::Attached();
    PointerTarget = false;
}

void ZelkW5ZoneGraphic::Set(Vec2 c, float r, Vec2 nc, float nr)
{
    // Compares with the stored values, not with those of the last call, so a slow drift adds up
    // until it passes the limit and is drawn.
    if ((c - Center).Length() < Unnoticed && (nc - NextCenter).Length() < Unnoticed && std::abs(r - Radius) < Unnoticed
        && std::abs(nr - NextRadius) < Unnoticed)
        return;
    Center = c;
    Radius = r;
    NextCenter = nc;
    NextRadius = nr;
    Redraw();
}

void ZelkW5ZoneGraphic::Draw(Engine::Ui::Quads& quads)
{
    constexpr float leastDashes = 12;
    LastDashes = 0;
    LastNext = false;
    if (!(Radius > 0) || !std::isfinite(Radius))
        return;
    const int32_t segments = std::clamp(Segments, 24, 256);
    // Reaches at least 1 past the ring, even where Radius is larger than Outer.
    AddBand(quads, {Center, segments}, Radius, std::max(Outer, Radius + 1), Dark);
    LastNext = NextRadius > 0 && NextRadius < Radius - 0.5f;
    if (LastNext)
        AddBand(quads, {NextCenter, segments}, NextRadius - NextWidth / 2, NextRadius + NextWidth / 2, Next);

    // A whole number of dashes closes the ring without a cut one. Radius 100 with 7 + 5 gives
    // 628.3 / 12 = 52.4, so 52 dashes, each slightly longer than 7.
    const float dashes = std::clamp<float>(std::nearbyint(Turn * Radius / (DashPx + GapPx)), leastDashes, MostDashes);
    const float share = DashPx / (DashPx + GapPx) / dashes, half = LineWidth / 2;
    LastDashes = int32_t(dashes);
    for (int32_t i = 0; i < LastDashes; i++) {
        const Arc dash{Center, int32_t(std::ceil(share * float(segments))) + 1, float(i) / dashes, float(i) / dashes + share};
        AddBand(quads, dash, Radius - half - EdgeWidth, Radius + half + EdgeWidth, Edge);
        AddBand(quads, dash, Radius - half, Radius + half, Line);
    }
}

}
