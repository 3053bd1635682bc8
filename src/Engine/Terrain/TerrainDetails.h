#pragma once

#include "Engine/Render/Material.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Terrain/TerrainData.h"

#include <map>
#include <utility>
#include <vector>

namespace Zelk::Engine {

class DrawList;
class Terrain;

/// What grows on a terrain, patch by patch. Places are worked out as the viewer comes near, the same ones every time.
class TerrainDetails {
public:
    TerrainDetails(std::shared_ptr<const TerrainData> data, const Vec3& corner);

    const Vec3 Corner;    // of the terrain
    void Draw(DrawList& list, const Terrain& terrain);

private:
    using Places = std::vector<Matrix>;    // strewn, so that the first half of them is half as dense
    struct Kind {
        std::shared_ptr<Engine::Mesh> Mesh;
        std::vector<std::shared_ptr<Material>> Materials;
        PropertyBlock Values;
        std::map<std::pair<int, int>, Places> Patches;
    };
    Places Grow(size_t kind, int patchX, int patchZ) const;

    const std::shared_ptr<const TerrainData> _data;
    const int _cells;    // along a patch
    const float _patchWidth, _patchDepth;
    std::vector<Kind> _kinds;
};

}
