#pragma once

#include "Engine/Core/Scene.h"
#include "Engine/Terrain/Terrain.h"
#include "Game/Map/ZelkWalkGrid.h"
#include "Game/Map/ZelkWalkSurface.h"

namespace Zelk::Grafik {

/// What grass and dressing ask about a place on a map, by its x and z in the world. The terrain must have data.
class GroundSurvey {
public:
    GroundSurvey(const Engine::Scene& scene, const Engine::Terrain& terrain);

    const std::shared_ptr<const Engine::TerrainData> Data;
    const Engine::Vec3 Corner, Size;

    float Height(float x, float z) const { return Corner.Y + Data->Height(x - Corner.X, z - Corner.Z); }
    float Yer(float x, float z) const;     // the same, or the floor that lies there
    bool Yapi(float x, float z) const;     // a floor stands well above the terrain
    bool Uygun(float x, float z) const;    // neither water for boats nor a hole

private:
    Engine::Ref<Map::ZelkWalkGrid> _grid;
    std::shared_ptr<Game::ZelkWalkSurface> _floors;
};

}
