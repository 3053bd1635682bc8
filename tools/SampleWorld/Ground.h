#pragma once

#include "GameData/Maps/GameMap.h"
#include "LandPlan.h"

#include "Engine/Terrain/TerrainData.h"

#include <memory>
#include <vector>

namespace SampleWorld {

using Zelk::GameData::Maps::GameMap;

/// A lake of the map, found by the cells that ships may enter.
struct Lake {
    Vec2 From, To;    // the box around its surface
    float Surface = 0;
};

/// The ground of a map: its shape comes from the client's file, its paint from the plan.
class Ground {
public:
    enum Layer { Grass, Earth, Paving, Rock };

    Ground(const GameMap& map, const LandPlan& plan);

    const GameMap& Map;
    const LandPlan& Plan;
    std::vector<Lake> Lakes;

    float Height(Vec2 at) const { return Map.GetHeight(at.X, at.Y); }
    float ToRoad(Vec2 at) const;                 // metres to the edge of the nearest road or square; below 0 on it
    bool IsFree(Vec2 at, float around) const;    // dry cells that one can walk on, beside the roads
    std::shared_ptr<Zelk::Engine::TerrainData> Terrain() const;

private:
    void FindLakes();
    Color Weights(Vec2 at) const;    // one channel a layer

    float ToPaving(Vec2 at) const;    // as ToRoad, of one kind
    float ToEarth(Vec2 at) const;
};

}
