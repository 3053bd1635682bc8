/*
 * Chooses which patches of a terrain to draw, by walking a tree of ever larger squares from the
 * top. The constructor fills the levels once, each with the lowest and highest point of its
 * patches. Choose then descends from the single patch of the last level, drops what the list
 * doesn't see and splits what lies too near the viewer. All patches share the one flat mesh of
 * Grid, whatever their size.
 */
#include "Engine/Terrain/TerrainPatches.h"

#include "Engine/Render/DrawList.h"

namespace Zelk::Engine {

TerrainPatches::TerrainPatches(const TerrainData& data)
    : _size(data.Size()),
      _smallest{_size.X * Cells / float(data.HeightResolution() - 1), _size.Z * Cells / float(data.HeightResolution() - 1)}
{
    const int corners = data.HeightResolution();
    const float step = _size.Y / TerrainData::Top;
    // Rounds up, so that leftover cells get a patch too: 513 corners are 512 cells and give 511 /
    // 16 + 1 = 32 patches a side, 514 corners give 33.
    Level& first = _levels.emplace_back(Level{(corners - 2) / Cells + 1, {}});
    for (int pz = 0; pz < first.Side; pz++)
        for (int px = 0; px < first.Side; px++) {
            uint16_t low = UINT16_MAX, high = 0;
            // The last row and column of corners belong to the next patch as well: 17 corners span
            // 16 cells. Leaving them out could make the bounds too low for the shared edge.
            for (int z = pz * Cells; z <= std::min((pz + 1) * Cells, corners - 1); z++)
                for (int x = px * Cells; x <= std::min((px + 1) * Cells, corners - 1); x++) {
                    const uint16_t height = data.Heights()[size_t(x) + size_t(z) * size_t(corners)];
                    low = std::min(low, height), high = std::max(high, height);
                }
            first.Heights.emplace_back(float(low) * step, float(high) * step);
        }
    // Each level halves the side, rounding up, until one patch is left: 33, 17, 9, 5, 3, 2, 1. The
    // reference to the finer level holds only until the push_back at the end of the round, which
    // may move the levels.
    while (_levels.back().Side > 1) {
        const Level& finer = _levels.back();
        Level level{(finer.Side + 1) / 2, {}};
        for (int z = 0; z < level.Side; z++)
            for (int x = 0; x < level.Side; x++) {
                std::pair<float, float> range(_size.Y, 0);
                for (int dz = z * 2; dz < std::min(z * 2 + 2, finer.Side); dz++)
                    for (int dx = x * 2; dx < std::min(x * 2 + 2, finer.Side); dx++) {
                        const auto& [low, high] = finer.Heights[size_t(dx + dz * finer.Side)];
                        range = {std::min(range.first, low), std::max(range.second, high)};
                    }
                level.Heights.push_back(range);
            }
        _levels.push_back(std::move(level));
    }
}

Bounds TerrainPatches::BoundsOf(size_t level, int x, int z) const
{
    // A patch doubles its width with each level: 31.25 units at level 0 are 125 at level 2. The
    // far sides are cut to the terrain, as the last patches may reach beyond it.
    const float wide = _smallest.X * float(1 << level), deep = _smallest.Y * float(1 << level);
    const auto& [low, high] = _levels[level].Heights[size_t(x + z * _levels[level].Side)];
    return Bounds::Between({float(x) * wide, low, float(z) * deep},
                           {std::min(float(x + 1) * wide, _size.X), high, std::min(float(z + 1) * deep, _size.Z)});
}

Bounds TerrainPatches::Whole() const { return BoundsOf(_levels.size() - 1, 0, 0); }

// Returns the member itself, so the next call overwrites the result.
std::vector<TerrainPatches::Patch>& TerrainPatches::Choose(const DrawList& list, const Vec3& corner, float coarseness)
{
    _chosen.clear();
    Visit(list, corner, coarseness, _levels.size() - 1, 0, 0);
    return _chosen;
}

void TerrainPatches::Visit(const DrawList& list, const Vec3& corner, float coarseness, size_t level, int x, int z)
{
    const Bounds around = BoundsOf(level, x, z);
    // Drops the whole branch: the bounds of a patch enclose those of its children.
    if (!list.Sees({around.Center + corner, around.Extents}))
        return;
    // Heights don't count, as in the shader.
    const Vec3 away = list.Viewer() - corner - around.Center;
    // The distance to the nearest edge on the ground, 0 for a viewer above the patch, which
    // therefore splits down to level 0 as long as coarseness is positive.
    const float dx = std::max(std::abs(away.X) - around.Extents.X, 0.0f),
                dz = std::max(std::abs(away.Z) - around.Extents.Z, 0.0f);
    const float size = _smallest.X * float(1 << level);
    // Compares squares to spare a root. With a coarseness of 2, a patch 125 wide is split while
    // the viewer is nearer than 250.
    if (level == 0 || dx * dx + dz * dz >= coarseness * size * coarseness * size) {
        _chosen.push_back({around, {size, _smallest.Y * float(1 << level)}});
        return;
    }
    const int side = _levels[level - 1].Side;
    // With an odd side the last patch lacks some children: of 33 finer patches, number 16 has 32
    // but no 33.
    for (const auto& [cx, cz] : {std::pair(0, 0), {1, 0}, {0, 1}, {1, 1}})
        if (x * 2 + cx < side && z * 2 + cz < side)
            Visit(list, corner, coarseness, level - 1, x * 2 + cx, z * 2 + cz);
}

const std::shared_ptr<Mesh>& TerrainPatches::Grid()
{
    // Kept on the heap and never deleted, so that no destructor runs at exit. It holds 17 * 17
    // vertices and two triangles for each of 16 * 16 cells; the first cell gives 0, 17, 18 and 0,
    // 18, 1.
    static const auto& grid = *new auto([] {
        MeshData data;
        std::vector<uint32_t>& indices = data.Submeshes.emplace_back().Indices;
        for (uint32_t z = 0; z <= Cells; z++)
            for (uint32_t x = 0; x <= Cells; x++)
                data.Vertices.push_back({float(x) / Cells, 0, float(z) / Cells});
        for (uint32_t z = 0; z < Cells; z++)
            for (uint32_t x = 0; x < Cells; x++) {
                const uint32_t first = x + z * (Cells + 1), next = first + Cells + 1;
                indices.insert(indices.end(), {first, next, next + 1, first, next + 1, first + 1});
            }
        return std::make_shared<Mesh>(std::move(data), "Terrain patch");
    }());
    return grid;
}

}
