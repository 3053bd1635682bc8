/*
 * Scatters the details of a terrain over square groups of cells and draws those near the eye. The
 * constructor prepares one kind for each detail; Draw walks the patches within reach, lets Grow
 * work out the places of new ones, keeps them with the kind and hands a part of them to the list,
 * smaller with distance. Places come from cell numbers and a seed made of the patch's, so that a
 * patch can be forgotten and grown again alike. Data and corner are taken as fixed: Terrain makes
 * a new object when either changes.
 */
#include "Engine/Terrain/TerrainDetails.h"

#include "Base/Log.h"
#include "Base/Random.h"
#include "Engine/Assets/Template.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Terrain/Terrain.h"

namespace Zelk::Engine {

namespace {

constexpr float Thinning = 0.22f;    // share of the distance from which on ever fewer are drawn
constexpr int MostCells = 12;        // along a patch, whatever the data say: it is thinned out and culled as a whole
constexpr float Forget = 1.5f;       // distances behind which places are worked out anew

/// 0 .. 1, smooth from place to place.
float Noise(float x, float z)
{
    const float cx = std::floor(x), cz = std::floor(z), fx = x - cx, fz = z - cz;
    // Smoothed weights, flat at both ends, so that no crease shows where squares meet: 0.25
    // becomes 0.15625, 0.5 stays 0.5.
    const float tx = fx * fx * (3 - 2 * fx), tz = fz * fz * (3 - 2 * fz);
    const auto at = [&](int dx, int dz) { return Base::Scatter(int(cx) + dx, int(cz) + dz, 0); };
    const float low = at(0, 0) + (at(1, 0) - at(0, 0)) * tx, high = at(0, 1) + (at(1, 1) - at(0, 1)) * tx;
    return low + (high - low) * tz;
}

}

// The parameter is empty once moved from, so the later members read _data. With a width of 1000,
// 500 cells and 32 cells a patch, _cells is 12 and a patch 1000 * 12 / 500 = 24 wide. A resolution
// of 0 counts as 1 here, against dividing by zero.
TerrainDetails::TerrainDetails(std::shared_ptr<const TerrainData> data, const Vec3& corner)
    : Corner(corner),
      _data(std::move(data)),
      _cells(std::min(_data->DetailCellsPerPatch(), MostCells)),
      _patchWidth(_data->Size().X * float(_cells) / float(std::max(_data->DetailResolution(), 1))),
      _patchDepth(_data->Size().Z * float(_cells) / float(std::max(_data->DetailResolution(), 1)))
{
    static const Property HealthyColor("_HealthyColor"), DryColor("_DryColor"), NoiseSpread("_NoiseSpread");
    for (const TerrainData::Detail& detail : _data->Details()) {
        // Added even when the detail can't be drawn: a kind must have the index of its detail,
        // which Draw passes to Grow. Without a mesh, Draw skips it.
        Kind& kind = _kinds.emplace_back();
        if (const std::string problem = detail.Problem(); !problem.empty()) {
            Base::Log::Warning("{0}: a detail can't be drawn: {1}", _data->Name, problem);
            continue;
        }
        const auto model = detail.Model->Root().FindBelow<MeshRenderer>(true);
        kind.Mesh = model->Mesh();
        kind.Materials = model->Materials();
        kind.Values.SetColor(HealthyColor, detail.Healthy);
        kind.Values.SetColor(DryColor, detail.Dry);
        kind.Values.SetFloat(NoiseSpread, detail.NoiseSpread);
    }
}

TerrainDetails::Places TerrainDetails::Grow(size_t kind, int patchX, int patchZ) const
{
    const TerrainData::Detail& detail = _data->Details()[kind];
    const std::vector<uint8_t>& counts = _data->DetailCounts(kind);
    const int side = _data->DetailResolution(), cells = _cells;
    const float width = _data->Size().X / float(side), depth = _data->Size().Z / float(side);
    Places places;
    // The last patch of a row may have fewer cells than the others.
    for (int z = patchZ * cells; z < std::min((patchZ + 1) * cells, side); z++)
        for (int x = patchX * cells; x < std::min((patchX + 1) * cells, side); x++)
            for (uint32_t i = 0; i < counts[size_t(x) + size_t(z) * size_t(side)]; i++) {
                // Each plant uses four numbers of its own, 1 to 4 for the first, 5 to 8 for the
                // second; 0 is left to Noise.
                const float px = (float(x) + Base::Scatter(x, z, i * 4 + 1)) * width,
                            pz = (float(z) + Base::Scatter(x, z, i * 4 + 2)) * depth;
                // Mostly shared with the surroundings, partly the plant's own, so neighbours are
                // alike without being equal. Width and height both follow from it, which keeps
                // large ones large in both.
                const float size =
                    Noise(px * detail.NoiseSpread, pz * detail.NoiseSpread) * 0.6f + Base::Scatter(x, z, i * 4 + 3) * 0.4f;
                const float wide = detail.Width.X + (detail.Width.Y - detail.Width.X) * size;
                const float high = detail.Height.X + (detail.Height.Y - detail.Height.X) * size;
                places.push_back(Matrix::Of(Corner + Vec3{px, _data->Height(px, pz), pz},
                                            Quat::Euler(0, Base::Scatter(x, z, i * 4 + 4) * 360, 0), {wide, high, wide}));
            }
    // Draw shows only the front of the list. In the order of cells, thinning out would bare the
    // later rows; shuffled, it takes plants from all over the patch.
    Base::Random random(uint64_t(patchX) << 32 | uint32_t(patchZ));
    for (size_t i = places.size(); i > 1; i--)
        std::swap(places[i - 1], places[size_t(random.Range(0, int32_t(i)))]);
    return places;
}

void TerrainDetails::Draw(DrawList& list, const Terrain& terrain)
{
    static const Property Reach("_DetailReach");
    const float reach = terrain.DetailDistance;
    // Written so that a NaN is turned away too; distances are divided by reach further down.
    if (!(reach > 0))
        return;
    // Rounded up: 100 cells at 12 a patch give 99 / 12 + 1 = 9 patches, the last with 4 cells.
    const int side = _data->DetailResolution() ? (_data->DetailResolution() - 1) / _cells + 1 : 0;
    const Vec3 from = list.Eye() - Corner;
    // First patch and the one after the last: at 100 with a reach of 80 and patches of 24, these
    // are 0 and 8. The corners of this rectangle can still be out of reach, which is checked for
    // each patch.
    const auto range = [&](float at, float size) {
        return std::pair(std::clamp(int((at - reach) / size), 0, side), std::clamp(int((at + reach) / size) + 1, 0, side));
    };
    const auto [firstX, endX] = range(from.X, _patchWidth);
    const auto [firstZ, endZ] = range(from.Z, _patchDepth);

    for (Kind& kind : _kinds) {
        if (!kind.Mesh || !kind.Mesh->SubmeshCount())
            continue;
        kind.Values.SetVector(Reach, {list.Eye().X, list.Eye().Y, list.Eye().Z, reach});
        // Places are kept somewhat beyond where they are drawn, so that moving to and fro at the
        // limit doesn't grow them each time. With a reach of 80 and patches 24 wide, they go after
        // 144.
        std::erase_if(kind.Patches, [&](const auto& each) {
            const Vec2 middle{(float(each.first.first) + 0.5f) * _patchWidth, (float(each.first.second) + 0.5f) * _patchDepth};
            return (middle - Vec2{from.X, from.Z}).Length() > reach * Forget + _patchWidth;
        });
        for (int z = firstZ; z < endZ; z++)
            for (int x = firstX; x < endX; x++) {
                const Vec3 low{float(x) * _patchWidth, 0, float(z) * _patchDepth};
                const Vec3 middle = low + Vec3{_patchWidth / 2, 0, _patchDepth / 2};
                // To the nearest edge of the patch, 0 above it; height doesn't count.
                const float dx = std::max(std::abs(from.X - middle.X) - _patchWidth / 2, 0.0f);
                const float dz = std::max(std::abs(from.Z - middle.Z) - _patchDepth / 2, 0.0f);
                const float away = std::sqrt(dx * dx + dz * dz) / reach;
                const float height = _data->Height(middle.X, middle.Z);
                const Bounds around{Corner + Vec3{middle.X, height, middle.Z},
                                    {_patchWidth / 2 + 1, _patchWidth / 2, _patchDepth / 2 + 1}};
                // Shadows end where thinning begins, at 17.6 for a reach of 80, so every plant
                // that casts one is also among those shown.
                if (away >= (list.ForShadows() ? Thinning : 1) || !list.Sees(around))
                    continue;
                const auto [patch, isNew] = kind.Patches.try_emplace({x, z});
                if (isNew)
                    patch->second = Grow(size_t(&kind - _kinds.data()), x, z);
                // Falls with the square of the distance: at 0.44 of the reach it is (0.22 / 0.44)²
                // = 0.25, or 50 plants of 200 at full density. Nearer than Thinning, density alone
                // decides.
                const float share =
                    std::clamp(terrain.DetailDensity, 0.0f, 1.0f) * std::pow(Thinning / std::max(away, Thinning), 2.0f);
                // Taken from the front each time, so coming nearer adds plants and never exchanges
                // those already there.
                const std::span<const Matrix> shown(patch->second.data(), size_t(share * float(patch->second.size())));
                list.Light(around, terrain.MyNode().Layer, terrain.ReceiveShadows);
                for (size_t slot = 0; slot < kind.Materials.size(); slot++)
                    if (kind.Materials[slot])
                        list.AddMany(*kind.Mesh, std::min(slot, kind.Mesh->SubmeshCount() - 1), *kind.Materials[slot], shown,
                                     &kind.Values);
            }
    }
}

}
