/*
 * Works out a map's ground from its cells and its plan: where lakes lie, how far a place is from
 * roads and paving, whether something can stand there, and the terrain's heights and paint. The
 * constructor finds the lakes, which IsFree and Weights then read. Terrain calls Weights for each
 * pixel of the paint, and that in turn asks for heights and distances. Map and Plan are only
 * referred to, so both must outlive the Ground.
 */
#include "Ground.h"

#include "Paint.h"

#include <algorithm>
#include <cmath>

namespace SampleWorld {

using Zelk::Engine::Picture;
using Zelk::Engine::Pixel;
using Zelk::Engine::TerrainData;
using Zelk::GameData::Maps::MoveMode;
namespace MapSpace = Zelk::GameData::Maps::MapSpace;

namespace {

constexpr float AboveShallows = 0.5f;    // the surface lies so far above the deepest cell that can be waded through
constexpr int WeightsPerSide = 1024;
constexpr std::string_view Mosaic = "Things/DiHua01";
constexpr float MosaicReach = 9;    // past its corners

float ToLine(Vec2 at, Vec2 a, Vec2 b)
{
    const Vec2 way = b - a, from = at - a;
    // Clamping keeps the nearest point between a and b; the lower bound avoids dividing by zero
    // where both are the same.
    const float t = std::clamp((from.X * way.X + from.Y * way.Y) / std::max(way.X * way.X + way.Y * way.Y, 0.001f), 0.0f, 1.0f);
    return (from - way * t).Length();
}

float ToWay(Vec2 at, const LandPlan::Road& road)    // below 0 on it
{
    // Stays this large for a way of fewer than two points, which is thus no road at all. Otherwise
    // 3 from the middle of a road 4 wide gives 1.
    float nearest = 1e9f;
    for (size_t i = 0; i + 1 < road.Way.size(); i++)
        nearest = std::min(nearest, ToLine(at, road.Way[i], road.Way[i + 1]));
    return nearest - road.Width / 2;
}

}

Ground::Ground(const GameMap& map, const LandPlan& plan) : Map(map), Plan(plan) { FindLakes(); }

void Ground::FindLakes()
{
    const int32_t width = Map.Width();
    std::vector<bool> seen(size_t(width) * size_t(width));
    const auto isWater = [&](int32_t x, int32_t z) {
        // Cells that can be both sailed and walked are shallows and count as shore.
        return Map.IsCellWalkable(x, z, MoveMode::Sail) && !Map.IsCellWalkable(x, z, MoveMode::Walk);
    };
    for (int32_t z = 0; z < width; z++)
        for (int32_t x = 0; x < width; x++) {
            if (seen[size_t(x + z * width)] || !isWater(x, z))
                continue;
            Lake lake{{float(x), float(z)}, {float(x), float(z)}, 0};
            std::vector<std::pair<int32_t, int32_t>> waiting{{x, z}};
            // Marked when queued, not when visited, so that no cell waits twice and each lake is
            // found once.
            seen[size_t(x + z * width)] = true;
            float highest = 0;
            while (!waiting.empty()) {
                const auto [cx, cz] = waiting.back();
                waiting.pop_back();
                lake.From = {std::min(lake.From.X, float(cx)), std::min(lake.From.Y, float(cz))};
                // A cell reaches one further than its own coordinates, hence the + 1.
                lake.To = {std::max(lake.To.X, float(cx + 1)), std::max(lake.To.Y, float(cz + 1))};
                highest = std::max(highest, Map.GetVertexHeight(cx, cz));
                for (const auto& [nx, nz] : {std::pair(cx + 1, cz), {cx - 1, cz}, {cx, cz + 1}, {cx, cz - 1}})
                    if (Map.ContainsCell(nx, nz) && !seen[size_t(nx + nz * width)] && isWater(nx, nz)) {
                        seen[size_t(nx + nz * width)] = true;
                        waiting.emplace_back(nx, nz);
                    }
            }
            lake.Surface = highest + AboveShallows;
            // Waters of the file win if they lie within 0.5 of the guess: with a highest bed of 10
            // the guess is 10.5, and any altitude between 10 and 11 replaces it.
            for (const auto& water : Map.Waters())    // as the file says
                if (std::abs(water.Altitude - highest - AboveShallows) < AboveShallows)
                    lake.Surface = water.Altitude;
            // Widens the box on every side by an eighth of its length and 1.5 more, so a lake 40
            // long gets 6.5 at each end. It is worked out before From and To change, as it needs
            // both.
            const Vec2 shore = (lake.To - lake.From) * 0.125f + Vec2{1.5f, 1.5f};
            lake.From -= shore, lake.To += shore;
            Lakes.push_back(lake);
        }
}

float Ground::ToPaving(Vec2 at) const
{
    float nearest = 1e9f;
    for (const LandPlan::Road& road : Plan.Roads)
        if (road.Paved)
            nearest = std::min(nearest, ToWay(at, road));
    for (const LandPlan::Square& square : Plan.Squares)
        nearest = std::min(nearest, (at - square.At).Length() - square.Radius);
    for (const LandPlan::Thing& thing : Plan.Things)
        if (thing.Model == Mosaic)    // nothing may grow through it
            for (const Vec2& middle : thing.At)
                nearest = std::min(nearest, (at - middle).Length() - MosaicReach);
    return nearest;
}

float Ground::ToEarth(Vec2 at) const
{
    float nearest = 1e9f;
    for (const LandPlan::Road& road : Plan.Roads)
        if (!road.Paved)
            nearest = std::min(nearest, ToWay(at, road));
    return nearest;
}

float Ground::ToRoad(Vec2 at) const { return std::min(ToPaving(at), ToEarth(at)); }

bool Ground::IsFree(Vec2 at, float around) const
{
    // Tests the middle, corners and edge middles of a square, not only the place itself.
    for (const float dx : {-around, 0.0f, around})
        for (const float dz : {-around, 0.0f, around})
            if (!Map.IsWalkable(at.X + dx, at.Y + dz, MoveMode::Walk))
                return false;
    const auto isField = [&](const LandPlan::Field& field) { return field.Contains(at, around + 1); };
    // The box of a lake also covers dry land, so a place in it is refused only if it lies lower
    // than 0.2 above the surface.
    return ToRoad(at) > around && std::ranges::none_of(Plan.Farmland, isField)
           && std::none_of(Lakes.begin(), Lakes.end(), [&](const Lake& lake) {
                  return at.X > lake.From.X && at.Y > lake.From.Y && at.X < lake.To.X && at.Y < lake.To.Y
                         && Height(at) < lake.Surface + 0.2f;
              });
}

Color Ground::Weights(Vec2 at) const
{
    // The roughness is added to the measures below, so that borders between layers don't run in
    // clean lines.
    const float rough = Clouds(at.X / 3, at.Y / 3, 4096, 3, 7) - 0.5f, wide = Clouds(at.X / 17, at.Y / 17, 4096, 3, 9);
    // Differences over two metres, hence the half in the slope: ground that rises 1 a metre along
    // x gives dx 2 and slope 1.
    const float dx = Height({at.X + 1, at.Y}) - Height({at.X - 1, at.Y}),
                dz = Height({at.X, at.Y + 1}) - Height({at.X, at.Y - 1});
    const float slope = std::sqrt(dx * dx + dz * dz) / 2;

    const float rock = Smooth(0.42f, 0.62f, slope + rough * 0.25f);
    float earth = Smooth(0.66f, 0.8f, wide + rough * 0.2f) * 0.32f;    // bare patches
    const float toPaving = ToPaving(at);                               // which lies over the earth of roads that lead there
    // The bounds fall, as paving grows towards the inside, where the distance is negative.
    const float paving = Smooth(0.2f, -0.7f, toPaving + rough * 1.6f);
    // Also taken from the paving's distance and reaching further out, so a strip of earth borders
    // it.
    earth = std::max(earth, Smooth(1.1f, -0.5f, std::min(toPaving, ToEarth(at)) + rough * 3));
    for (const LandPlan::Field& field : Plan.Farmland)
        if (field.Contains(at, rough))
            earth = 0.9f;
    for (const Lake& lake : Lakes)
        if (at.X > lake.From.X && at.Y > lake.From.Y && at.X < lake.To.X && at.Y < lake.To.Y)
            earth = std::max(earth, Smooth(lake.Surface + 0.5f, lake.Surface - 0.1f, Height(at) + rough * 0.6f));

    Color weights{0, 0, 0, 0};    // the later ones lie over the earlier
    // The channels follow Layer: grass, earth, paving, rock. Paving pushes rock back, earth gets
    // its part of what both leave, and grass the rest, so the sum is 1. Rock 0.5, paving 0.2 and
    // earth 0.9 give A 0.4, B 0.2, G 0.36 and R 0.04.
    weights.A = rock * (1 - paving);
    weights.B = paving;
    weights.G = std::max(earth * (1 - weights.A - weights.B), 0.0f);
    weights.R = std::max(1 - weights.G - weights.B - weights.A, 0.0f);
    return weights;
}

std::shared_ptr<TerrainData> Ground::Terrain() const
{
    const float width = float(Map.Width());
    const auto terrain =
        std::make_shared<TerrainData>(Vec3{width, MapSpace::AltitudeStep * TerrainData::Top, width}, Map.Width() + 1);
    std::vector<uint16_t> heights;
    // Corners, not cells, so there is one more than the width on each side, as the TerrainData was
    // told. They go row by row along x, in steps of AltitudeStep, which its height is also
    // reckoned in.
    for (int32_t z = 0; z <= Map.Width(); z++)
        for (int32_t x = 0; x <= Map.Width(); x++)
            heights.push_back(uint16_t(std::lround(Map.GetVertexHeight(x, z) / MapSpace::AltitudeStep)));
    terrain->SetHeights(std::move(heights));

    // Two pixels a cell, up to the limit: a width of 256 gives 512, one of 1000 gives 1024.
    const int side = std::min(WeightsPerSide, Map.Width() * 2);
    Picture weights(side, side);
    // Each pixel is taken at its middle: with 512 pixels for a width of 256, the first lies at
    // 0.25.
    for (int z = 0; z < side; z++)
        for (int x = 0; x < side; x++)
            weights.At(x, z) =
                Pixel::Of(Weights({(float(x) + 0.5f) * width / float(side), (float(z) + 0.5f) * width / float(side)}));
    terrain->SetWeights(std::move(weights));

    return terrain;
}

}
