#pragma once

#include "Engine/Terrain/TerrainData.h"

#include <memory>
#include <utility>
#include <vector>

namespace Zelk::Engine {

class DrawList;
class Mesh;

/// Cuts a terrain into square patches of equally many cells: small ones near the viewer, larger ones with larger cells
/// farther away. The shader bends the edges of each so that they meet those of the next size.
class TerrainPatches {
public:
    static constexpr int Cells = 16;    // along a side

    explicit TerrainPatches(const TerrainData& data);

    struct Patch {
        Bounds Around;    // from the terrain's corner
        Vec2 Size;
    };
    /// `coarseness` times its size is how near a patch may come before smaller ones take its place.
    std::vector<Patch>& Choose(const DrawList& list, const Vec3& corner, float coarseness);

    Bounds Whole() const;
    static const std::shared_ptr<Mesh>& Grid();    // one unit wide

private:
    struct Level {    // a range of heights for each patch of a size
        int Side;
        std::vector<std::pair<float, float>> Heights;
    };
    void Visit(const DrawList& list, const Vec3& corner, float coarseness, size_t level, int x, int z);
    Bounds BoundsOf(size_t level, int x, int z) const;

    const Vec3 _size;
    const Vec2 _smallest;          // size of a patch
    std::vector<Level> _levels;    // the last is one patch
    std::vector<Patch> _chosen;
};

}
