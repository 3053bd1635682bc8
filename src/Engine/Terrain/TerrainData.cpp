/*
 * Keeps the maps of a terrain and answers questions about them. The setters check what they are
 * given before they change anything, so a refused call leaves the data as they were; then they
 * step the version, by which Terrain notices. Those for heights, weights and holes also drop the
 * texture made from them, and ShapeTexture or PaintTexture makes it again when next asked. Heights
 * are stored as 16-bit shares of the terrain's height and become lengths in At.
 */
#include "Engine/Terrain/TerrainData.h"

#include "Base/Errors.h"
#include "Engine/Assets/Template.h"
#include "Engine/Render/MeshRenderer.h"

namespace Zelk::Engine {

namespace {

/// Where a place lies on a map: the cell, and how far into it.
struct Spot {
    int Cell;
    float Part;
};
// Places outside are moved to the edge. With 4 cells over a size of 100, 10 lies in cell 0 at 0.4;
// 100 lies in cell 3 at 1 rather than in a cell 4, so the corner after the cell always exists.
Spot SpotOf(float at, float size, int cells)
{
    const float all = float(cells), wanted = at / size * all, place = wanted > 0 ? std::min(wanted, all) : 0;    // a NaN is 0
    const int cell = std::min(int(place), cells - 1);
    return {cell, place - float(cell)};
}

void CheckMap(bool good, std::string_view what)
{
    if (!good)
        throw Base::ArgumentError(std::string("terrain: ").append(what));
}

size_t Squared(int side) { return size_t(side) * size_t(side); }

}

TerrainData::TerrainData(const Vec3& size, int heightResolution) : _size(size), _heightResolution(heightResolution)
{
    // A NaN fails the comparisons, and since all three are above 0, infinities can't cancel out in
    // the sum.
    CheckMap(size.X > 0 && size.Y > 0 && size.Z > 0 && std::isfinite(size.X + size.Y + size.Z), "the size must be above 0");
    // Two corners are the least that make a cell; other methods divide by the resolution less 1.
    CheckMap(heightResolution >= 2 && heightResolution <= LargestMap, "the height map has a strange size");
    _heights.resize(Squared(heightResolution));
}

std::shared_ptr<TerrainData> TerrainData::Copy() const
{
    // The copy constructor is private, out of reach of make_shared.
    return std::shared_ptr<TerrainData>(new TerrainData(*this));    // textures are made anew by whoever changes
}

void TerrainData::SetHeights(std::vector<uint16_t> heights)
{
    CheckMap(heights.size() == _heights.size(), "another number of heights");
    _heights = std::move(heights);
    _shape = nullptr;
    _version++;
}

// Picks the triangle by the side of the diagonal and follows its two edges. With corners h00 = 0,
// h01 = 4, h11 = 10 and a spot at fx = 0.25, fz = 0.5, it is 0 + 0.5 * 4 + 0.25 * 6 = 3.5. On the
// diagonal both formulas give h00 + fx * (h11 - h00), so there is no step between the triangles.
float TerrainData::Height(float x, float z) const
{
    const auto [cx, fx] = SpotOf(x, _size.X, _heightResolution - 1);
    const auto [cz, fz] = SpotOf(z, _size.Z, _heightResolution - 1);
    const float h00 = At(cx, cz), h11 = At(cx + 1, cz + 1);
    if (fx < fz) {
        const float h01 = At(cx, cz + 1);
        return h00 + fz * (h01 - h00) + fx * (h11 - h01);
    }
    const float h10 = At(cx + 1, cz);
    return h00 + fx * (h10 - h00) + fz * (h11 - h10);
}

Vec3 TerrainData::Normal(float x, float z) const
{
    // One cell to either side, as in ShapeTexture, so that both agree at the corners of the grid
    // up to rounding.
    const float dx = _size.X / float(_heightResolution - 1), dz = _size.Z / float(_heightResolution - 1);
    return Vec3{(Height(x - dx, z) - Height(x + dx, z)) / (2 * dx), 1, (Height(x, z - dz) - Height(x, z + dz)) / (2 * dz)}
        .Normalized();
}

void TerrainData::SetLayers(std::vector<Layer> layers)
{
    CheckMap(layers.size() <= MostLayers, "too many layers");
    _layers = std::move(layers);
    _version++;
}

void TerrainData::SetWeights(Picture weights)
{
    CheckMap(weights.Width == weights.Height, "weights are no square");
    _weights = std::move(weights);
    _paint = nullptr;
    _version++;
}

float TerrainData::Weight(int x, int z, size_t layer) const
{
    const Pixel& pixel = _weights.At(x, z);
    const uint8_t weights[MostLayers] = {pixel.R, pixel.G, pixel.B, pixel.A};
    if (layer >= MostLayers)
        throw Base::ArgumentOutOfRange("layer");
    return float(weights[layer]) / 255;
}

void TerrainData::SetHoles(int resolution, std::vector<bool> holes)
{
    CheckMap(resolution >= 0 && resolution <= LargestMap && holes.size() == Squared(resolution), "another number of holes");
    _holeResolution = resolution;
    _holes = std::move(holes);
    _paint = nullptr;
    _version++;
}

bool TerrainData::IsHole(int x, int z) const
{
    if (x < 0 || z < 0 || x >= _holeResolution || z >= _holeResolution)
        throw Base::ArgumentOutOfRange("hole");
    return _holes[size_t(x) + size_t(z) * size_t(_holeResolution)];
}

// TerrainDetails makes the same search and uses its result unchecked once this is empty, so the
// two have to stay alike.
std::string TerrainData::Detail::Problem() const
{
    if (!Model)
        return "no model";
    const auto renderer = Model->Root().FindBelow<MeshRenderer>(true);
    if (!renderer || !renderer->Mesh())
        return "'" + Model->Name + "' has no mesh";
    return renderer->Material() ? "" : "'" + Model->Name + "' has no material";
}

void TerrainData::SetDetails(std::vector<Detail> details)
{
    _details = std::move(details);
    // Counts stay with their index, not with their detail: the first keep what they had, added
    // ones start with nothing growing.
    _counts.resize(_details.size());
    for (std::vector<uint8_t>& counts : _counts)
        counts.resize(Squared(_detailResolution));
    _version++;
}

void TerrainData::SetDetailResolution(int cells, int cellsPerPatch)
{
    CheckMap(cells >= 0 && cells < LargestMap && cellsPerPatch > 0, "details have a strange resolution");
    _detailResolution = cells;
    _cellsPerPatch = cellsPerPatch;
    for (std::vector<uint8_t>& counts : _counts)
        counts.assign(Squared(cells), 0);
    _version++;
}

const std::vector<uint8_t>& TerrainData::DetailCounts(size_t detail) const
{
    if (detail >= _counts.size())
        throw Base::ArgumentOutOfRange("detail");
    return _counts[detail];
}

void TerrainData::SetDetailCounts(size_t detail, std::vector<uint8_t> counts)
{
    // DetailCounts throws for an unknown detail, before the assignment below could use the index.
    CheckMap(counts.size() == DetailCounts(detail).size(), "another number of detail cells");
    _counts[detail] = std::move(counts);
    _version++;
}

const std::shared_ptr<Texture>& TerrainData::ShapeTexture() const
{
    if (_shape)
        return _shape;
    const int side = _heightResolution;
    Picture picture(side, side);
    const float acrossX = 2 * _size.X / float(side - 1), acrossZ = 2 * _size.Z / float(side - 1);
    for (int z = 0; z < side; z++)
        for (int x = 0; x < side; x++) {
            const uint16_t height = _heights[size_t(x) + size_t(z) * size_t(side)];
            const Vec3 normal = Vec3{(At(std::max(x - 1, 0), z) - At(std::min(x + 1, side - 1), z)) / acrossX, 1,
                                     (At(x, std::max(z - 1, 0)) - At(x, std::min(z + 1, side - 1))) / acrossZ}
                                    .Normalized();
            // Maps -1 .. 1 to 1 .. 255, with 0 at 128. The y of the normal is left out: it is
            // above 0 and follows from the other two, as the length is 1.
            const auto byte = [](float part) { return uint8_t(std::lround(127.5f + part * 127)); };
            // High byte first: a height of 4660 becomes 18 and 52, as 18 * 256 + 52 = 4660.
            picture.Pixels[size_t(x) + size_t(z) * size_t(side)] = {uint8_t(height >> 8), uint8_t(height), byte(normal.X),
                                                                    byte(normal.Z)};
        }
    _shape = std::make_shared<Texture>(std::move(picture));
    _shape->Name = Name + " shape";
    return _shape;
}

const std::shared_ptr<Texture>& TerrainData::PaintTexture() const
{
    if (_paint)
        return _paint;
    // As fine as the finer of both maps, and a single pixel when there are neither weights nor
    // holes.
    const int side = std::max(_weights.Width, std::max(_holeResolution, 1));
    Picture picture(side, side, {0, 0, 0, 255});
    for (int z = 0; z < side; z++)
        for (int x = 0; x < side; x++) {
            Pixel& pixel = picture.Pixels[size_t(x) + size_t(z) * size_t(side)];
            if (!_weights.Empty()) {
                // The nearest value, multiplied before dividing: with 512 weights on a side of
                // 1024, x = 1023 reads 1023 * 512 / 1024 = 511.
                const Pixel& weights =
                    _weights
                        .Pixels[size_t(x * _weights.Width / side) + size_t(z * _weights.Width / side) * size_t(_weights.Width)];
                // The first layer is left out, since it has what the others leave of 255; without
                // weights the zeros thus stand for the first layer alone.
                pixel = {weights.G, weights.B, weights.A, 255};
            }
            if (_holeResolution && IsHole(x * _holeResolution / side, z * _holeResolution / side))
                pixel.A = 0;
        }
    _paint = std::make_shared<Texture>(std::move(picture));
    _paint->Name = Name + " paint";
    return _paint;
}

}
