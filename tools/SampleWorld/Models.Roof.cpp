/*
 * Builds a hipped roof into a Shape from the few measures in a Roof. Add goes round the four sides
 * and makes a Slope for each, which turns a position on that side into a point in space and a
 * place in the tile picture. Sheets sample it for the tiles, the edge of the eaves and the boards
 * beneath, and Crest covers the hips and the main ridge. Colour, picture and slot are state of the
 * Shape, so each With must come before the geometry it is meant for.
 */
#include "Models.h"
#include "Atlas.h"

#include <cmath>

namespace SampleWorld {

namespace {

constexpr float TileWidth = 1.7f;    // of the roof that one picture of the tiles covers

/// One of its four slopes: s runs along the eaves from -1 to 1, t from there to the ridge.
class Slope {
public:
    Slope(const Roof& roof, int side) : _roof(roof), _side(side)
    {
        const bool front = side % 2 == 0;
        _half = (front ? roof.Width : roof.Depth) / 2 + roof.Eaves;
        _out = (front ? roof.Depth : roof.Width) / 2 + roof.Eaves;
        // Half the ridge's length. It runs along x, so it comes from the width on all four sides.
        _ridge = roof.Width * roof.Ridge / 2;
    }

    // Neighbouring slopes yield the same points along their common hip, s = 1 on one and s = -1 on
    // the other, because along and out swap roles there. Change one and the other must follow, or
    // the hips gape.
    Vec3 At(float s, float t, float lower = 0) const
    {
        const float corner = std::pow(std::abs(s), 4.0f) * (1 - t), reach = 1 + 0.05f * corner;
        const bool front = _side % 2 == 0;
        const float along = s * (_half * reach * (1 - t) + (front ? _ridge * t : 0)),
                    out = _out * reach * (1 - t) + (front ? 0 : _ridge * t);
        // Half way up, t * (0.5 + 0.5 * t) is 0.375, so the slope sags and gets steeper towards
        // the ridge. The lift is full at a corner but a sixteenth of that at s = 0.5.
        const float height = _roof.Height * t * (0.5f + 0.5f * t) + _roof.Lift * corner * (1 - t) - lower;
        return Turned({along, height, out});
    }
    Vec3 UnderWall(float s) const    // where the wall meets the roof
    {
        return Turned({s * (_half - _roof.Eaves), -0.04f, _out - _roof.Eaves});
    }
    Vec2 Picture(float s, float t) const
    {
        // Shrinks with the slope, so the hips cut the tiles off instead of squeezing them
        // together.
        const float across = s * (_half * (1 - t) + (_side % 2 == 0 ? _ridge * t : 0));
        return {across / TileWidth, t * std::sqrt(_out * _out + _roof.Height * _roof.Height) / TileWidth};
    }

private:
    Vec3 Turned(const Vec3& at) const    // u runs to the right for who stands before it
    {
        switch (_side) {
        case 0: return {-at.X, at.Y, at.Z};
        case 1: return {at.Z, at.Y, at.X};
        case 2: return {at.X, at.Y, -at.Z};
        default: return {-at.Z, at.Y, -at.X};
        }
    }
    const Roof& _roof;
    int _side;
    float _half, _out, _ridge;
};

/// Two narrow slopes along a line.
void Crest(Shape& to, const Vec3& from, const Vec3& end, float width, float height)
{
    const Vec3 way = end - from, side = Zelk::Engine::Cross({0, 1, 0}, way).Normalized() * (width / 2), up{0, height, 0};
    to.Quad(end - side, end + up, from + up, from - side);
    to.Quad(from + side, from + up, end + up, end + side);
}

}

void Add(Shape& to, const Roof& roof, const Vec3& place)
{
    constexpr int Columns = 8, Rows = 3;
    constexpr float Thick = 0.16f;
    // The tint of a fresh shape, put back at the end; one that the caller had set before is lost.
    const Color dark{0.62f, 0.6f, 0.6f, 1}, crest = Shape().Tint;
    for (int side = 0; side < 4; side++) {
        const Slope slope(roof, side);
        const auto along = [](float u) { return u * 2 - 1; };
        to.With({0, 0, 1, 1}, roof.Tiles, 1);
        to.Sheet(
            Columns, Rows, [&](float u, float v) { return place + slope.At(along(u), v); },
            [&](float u, float v) { return slope.Picture(along(u), v); });
        to.With(Atlas::Frieze, {0.9f, 0.9f, 0.9f, 1});
        to.Sheet(Columns, 1, [&](float u, float v) { return place + slope.At(along(u), 0, Thick * (1 - v)); });
        to.With(Atlas::Planks, dark);
        to.Sheet(Columns / 2, 1, [&](float u, float v) {
            return place + Zelk::Engine::Lerp(slope.UnderWall(along(u)), slope.At(along(u), 0, Thick), v);
        });
        to.With(Atlas::Ridge, {roof.Tiles.R * 1.1f, roof.Tiles.G * 1.1f, roof.Tiles.B * 1.1f, 1});
        // Each side covers its hip at s = 1 only, which makes four in all. Stepping by Rows keeps
        // the crest on the bends of the tiles' sheet.
        for (int i = 0; i < Rows; i++)
            Crest(to, place + slope.At(1, float(i) / Rows, 0.02f), place + slope.At(1, float(i + 1) / Rows, 0.02f), 0.26f, 0.17f);
    }
    // The main ridge swings up at its ends.
    const float half = roof.Width * roof.Ridge / 2, top = roof.Height;
    const Vec3 ends[] = {{-half - 0.28f, top + 0.34f, 0},
                         {-half * 0.7f, top + 0.02f, 0},
                         {half * 0.7f, top + 0.02f, 0},
                         {half + 0.28f, top + 0.34f, 0}};
    for (int i = 0; i < 3; i++)
        Crest(to, place + ends[i] - Vec3{0, 0.05f, 0}, place + ends[i + 1] - Vec3{0, 0.05f, 0}, 0.34f, 0.3f);
    to.Tint = crest;
}

}
