/*
 * Shapes a map as heights on cell corners and closed flags on cells, then writes both into a map
 * file. Width cells have Width + 1 corners along a side, so the two grids are indexed differently.
 * Waves overwrites the heights, while hills, levelling, lakes and the rim change what earlier
 * calls left. Pools and decks are also remembered, because deep water and walkable decks become
 * cell values only in Fill, which therefore comes last.
 */
#include "Land.h"

#include "Base/Numbers.h"
#include "Base/Random.h"
#include "GameData/Maps/MapSpace.h"

#include <algorithm>
#include <cmath>

namespace SampleClient {

using Zelk::Base::Lerp;
using Zelk::Base::Scatter;
using Zelk::GameData::Maps::MapSpace::AltitudeStep;

namespace {

constexpr int32_t ClosedRim = 14;       // cells along the edge of the map
constexpr float ShallowWater = 0.5f;    // one can still walk in
constexpr float Bank = 1.6f;            // of a lake, in radii
constexpr uint32_t ClosedLand = 0x00000002, DeepWater = 0x08000001;

// Keeps 0, 0.5 and 1 where they are and flattens out at both ends, so slopes begin and end without
// a crease; 0.25 becomes about 0.16.
float Smooth(float t) { return t * t * (3 - 2 * t); }

}

float Land::Height(float x, float z) const
{
    return At(std::clamp(int32_t(x + 0.5f), 0, Width), std::clamp(int32_t(z + 0.5f), 0, Width));
}

template <typename Change>
void Land::EachCorner(float x, float z, float radius, Change change)
{
    // The bounds are cut to the map, so a shape may reach over its edge. Corners at the radius or
    // beyond are left alone.
    for (int32_t cz = std::max(0, int32_t(z - radius)); cz <= std::min(Width, int32_t(z + radius) + 1); cz++)
        for (int32_t cx = std::max(0, int32_t(x - radius)); cx <= std::min(Width, int32_t(x + radius) + 1); cx++) {
            const float dx = float(cx) - x, dz = float(cz) - z;
            const float distance = std::sqrt(dx * dx + dz * dz) / radius;
            if (distance < 1)
                change(At(cx, cz), 1 - distance);
        }
}

void Land::Waves(float height, float waveHeight, float waveLength)
{
    for (int32_t z = 0; z <= Width; z++)
        for (int32_t x = 0; x <= Width; x++) {
            const float wx = float(x) / waveLength, wz = float(z) / waveLength;
            const int32_t ix = int32_t(wx), iz = int32_t(wz);
            const float tx = Smooth(wx - float(ix)), tz = Smooth(wz - float(iz));
            const float wave =
                Lerp(Lerp(Scatter(ix, iz), Scatter(ix + 1, iz), tx), Lerp(Scatter(ix, iz + 1), Scatter(ix + 1, iz + 1), tx), tz);
            // A wave of 0.5 leaves the base height. Whatever was shaped before is lost, so this
            // has to come ahead of hills and lakes.
            At(x, z) = height + waveHeight * (2 * wave - 1);
        }
}

void Land::Hill(float x, float z, float radius, float height)
{
    EachCorner(x, z, radius, [&](float& corner, float nearness) { corner += height * Smooth(nearness); });
}

void Land::Level(float x, float z, float radius)
{
    // Read before the corners change. Doubling the nearness flattens the inner half fully: with
    // radius 10, up to 5 from the middle, then a slope out to 10.
    const float height = Height(x, z);
    EachCorner(x, z, radius,
               [&](float& corner, float nearness) { corner = Lerp(corner, height, Smooth(std::min(1.0f, 2 * nearness))); });
}

float Land::Lake(float x, float z, float radius, float depth)
{
    Level(x, z, radius * 1.5f);
    // Measured after levelling and before the hollow is dug: ground at 30 with depth 3 gives a
    // surface at 29.5 and a bottom at 27.
    const float surface = Height(x, z) - ShallowWater;
    Hill(x, z, radius, -depth);
    EachCorner(x, z, radius * Bank, [&](float& corner, float nearness) {    // so that it doesn't run off over lower land
        // The distance in lake radii. Low corners beyond 1 rise to 0.3 above the surface, in full
        // up to 1.35 and fading out at 1.6.
        const float away = (1 - nearness) * Bank;
        if (away > 1 && corner < surface + 0.3f)
            corner = Lerp(corner, surface + 0.3f, Smooth(std::min(1.0f, (Bank - away) * 4)));
    });
    _pools.push_back({x, z, radius, surface});
    return surface;
}

void Land::RaiseRim()
{
    constexpr float height = 11;
    for (int32_t z = 0; z <= Width; z++)
        for (int32_t x = 0; x <= Width; x++)
            if (const int32_t toEdge = std::min({x, z, Width - x, Width - z}); toEdge < ClosedRim) {
                // Stays between 0.6 and 1.4, so the outermost corners rise by 6.6 to 15.4.
                const float crest = 1 + 0.25f * std::sin(float(x + z) * 0.09f) + 0.15f * std::sin(float(x - z) * 0.23f);
                At(x, z) += height * crest * Smooth(1 - float(toEdge) / ClosedRim);
            }
}

void Land::Close(float left, float bottom, float right, float top)
{
    // A cell that the rectangle only partly covers is closed too: 2.5 to 4.2 closes cells 2, 3 and
    // 4.
    for (int32_t z = std::max(0, int32_t(bottom)); z < std::min(float(Width), top); z++)
        for (int32_t x = std::max(0, int32_t(left)); x < std::min(float(Width), right); x++)
            _closed[size_t(x + z * Width)] = true;
}

void Land::CloseField(float x, float z, float angle, float width, float depth)
{
    const float c = std::cos(angle), s = std::sin(angle), around = (width + depth) / 2;
    for (int32_t cz = int32_t(z - around); cz < int32_t(z + around); cz++)
        for (int32_t cx = int32_t(x - around); cx < int32_t(x + around); cx++) {
            // The cell's middle is turned into the field's own axes; Close cuts off what lies
            // outside the map.
            const float dx = float(cx) + 0.5f - x, dz = float(cz) + 0.5f - z;
            if (std::abs(dx * c - dz * s) < width / 2 && std::abs(dx * s + dz * c) < depth / 2)
                Close(float(cx), float(cz), float(cx + 1), float(cz + 1));
        }
}

void Land::Open(float x, float z, float radius)
{
    for (int32_t cz = std::max(0, int32_t(z - radius)); cz < std::min(float(Width), z + radius); cz++)
        for (int32_t cx = std::max(0, int32_t(x - radius)); cx < std::min(float(Width), x + radius); cx++)
            _closed[size_t(cx + cz * Width)] = false;
}

void Land::Span(float left, float bottom, float right, float top)
{
    // The narrow direction gets one more closed cell on either side. A deck from x = 10 to 14 that
    // is longer in z closes 9 to 15, and Fill makes 10 to 14 walkable again.
    const float x = right - left < top - bottom ? 1 : 0, z = 1 - x;
    Close(left - x, bottom - z, right + x, top + z);    // nobody steps over its rails
    _decks.push_back({left, bottom, right, top});
}

// Both must lie from 0 up to, but not including, Width.
bool Land::IsClosed(float x, float z) const { return _closed[size_t(int32_t(x) + int32_t(z) * Width)]; }

bool Land::IsWater(float x, float z) const
{
    return std::any_of(_pools.begin(), _pools.end(), [&](const Pool& pool) {
        const float dx = x - pool.X, dz = z - pool.Z;
        return dx * dx + dz * dz < pool.Radius * pool.Radius && Height(x, z) < pool.Surface;
    });
}

void Land::Fill(TestData::MapFile& map) const
{
    for (size_t i = 0; i < _heights.size(); i++)
        map.Altitude[i] = uint16_t(std::clamp(_heights[i] / AltitudeStep + 0.5f, 0.0f, 65535.0f));

    // The order decides who wins: deep water replaces closed land, and decks replace both, even in
    // the rim. Water up to 0.5 deep leaves its cell as it was.
    for (int32_t z = 0; z < Width; z++)
        for (int32_t x = 0; x < Width; x++) {
            const bool isRim = std::min({x, z, Width - 1 - x, Width - 1 - z}) < ClosedRim;
            if (isRim || _closed[size_t(x + z * Width)])
                map.Cell(x, z) = ClosedLand;
        }
    for (const Pool& pool : _pools)
        for (int32_t z = 0; z < Width; z++)
            for (int32_t x = 0; x < Width; x++) {
                const float dx = float(x) - pool.X, dz = float(z) - pool.Z;
                if (dx * dx + dz * dz < pool.Radius * pool.Radius && At(x, z) < pool.Surface - ShallowWater)
                    map.Cell(x, z) = DeepWater;
            }
    for (const Deck& deck : _decks)
        for (int32_t z = int32_t(deck.Bottom); z < int32_t(deck.Top); z++)
            for (int32_t x = int32_t(deck.Left); x < int32_t(deck.Right); x++)
                map.Cell(x, z) = TestData::MapFile::Land;
}

}
