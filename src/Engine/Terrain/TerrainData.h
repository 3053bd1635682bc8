#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Render/Texture.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Zelk::Engine {

class Template;

/// The shape of a terrain, what it is painted with and what grows on it. Shared; take a Copy for changes of one's own.
///
/// All maps are square. Their first value lies at the corner with the lowest x and z, the next one further along x.
class TerrainData : public Living {
public:
    static constexpr int LargestMap = 4097;
    static constexpr size_t MostLayers = 4;
    static constexpr uint16_t Top = UINT16_MAX;    // a stored height that is as high as the terrain

    /// A level terrain without paint. Throws ArgumentError for a size or resolution that can't be.
    TerrainData(const Vec3& size, int heightResolution);
    std::shared_ptr<TerrainData> Copy() const;    // shares nothing that can change

    std::string Name;
    const Vec3& Size() const { return _size; }

    // Heights: one a corner, so a side has one more of them than cells. Each cell is two triangles that meet on the
    // diagonal from its first corner.
    int HeightResolution() const { return _heightResolution; }
    const std::vector<uint16_t>& Heights() const { return _heights; }
    void SetHeights(std::vector<uint16_t> heights);    // throws ArgumentError for another number of them
    float Height(float x, float z) const;              // above the terrain's own place; outside: that of the edge
    Vec3 Normal(float x, float z) const;

    struct Layer {
        std::string Name;
        std::shared_ptr<Texture> Diffuse, Normal, Mask;    // mask: metallic, occlusion, height, smoothness
        Vec2 TileSize{4, 4};
        Vec4 MaskRemapMin, MaskRemapMax{1, 1, 1, 1};
        float Smoothness = 0, Metallic = 0;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("name", &Layer::Name);
            visit("diffuse", &Layer::Diffuse);
            visit("normal", &Layer::Normal);
            visit("mask", &Layer::Mask);
            visit("tileSize", &Layer::TileSize);
            visit("maskRemapMin", &Layer::MaskRemapMin);
            visit("maskRemapMax", &Layer::MaskRemapMax);
            visit("smoothness", &Layer::Smoothness);
            visit("metallic", &Layer::Metallic);
        }
    };
    const std::vector<Layer>& Layers() const { return _layers; }
    void SetLayers(std::vector<Layer> layers);    // throws ArgumentError for more than MostLayers

    // How much of each layer shows: one channel a layer, 255 in all.
    int WeightResolution() const { return _weights.Width; }
    const Picture& Weights() const { return _weights; }
    void SetWeights(Picture weights);
    float Weight(int x, int z, size_t layer) const;    // 0 .. 1; throws ArgumentOutOfRange

    // Cells without ground.
    int HoleResolution() const { return _holeResolution; }
    void SetHoles(int resolution, std::vector<bool> holes);    // 0: there are none
    bool IsHole(int x, int z) const;                           // throws ArgumentOutOfRange

    /// Small things that grow in great numbers, such as grass.
    struct Detail {
        std::shared_ptr<Template> Model;    // its first mesh renderer is drawn
        Vec2 Width{1, 1}, Height{1, 1};     // smallest and largest
        float NoiseSpread = 0.1f;           // how quickly size and colour change from place to place
        Color Healthy, Dry;

        std::string Problem() const;    // why it can't be drawn; empty when it can

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("model", &Detail::Model);
            visit("width", &Detail::Width);
            visit("height", &Detail::Height);
            visit("noiseSpread", &Detail::NoiseSpread);
            visit("healthy", &Detail::Healthy);
            visit("dry", &Detail::Dry);
        }
    };
    const std::vector<Detail>& Details() const { return _details; }
    void SetDetails(std::vector<Detail> details);
    int DetailResolution() const { return _detailResolution; }
    int DetailCellsPerPatch() const { return _cellsPerPatch; }
    void SetDetailResolution(int cells, int cellsPerPatch);    // nothing grows any more
    const std::vector<uint8_t>& DetailCounts(size_t detail) const;
    void SetDetailCounts(size_t detail, std::vector<uint8_t> counts);    // how many grow in each cell

    /// Another number after every change.
    uint32_t Version() const { return _version; }

    // For shaders: heights in two bytes, then x and z of the normal; weights of the last three layers, then 255 where there
    // is ground.
    const std::shared_ptr<Texture>& ShapeTexture() const;
    const std::shared_ptr<Texture>& PaintTexture() const;

private:
    TerrainData(const TerrainData&) = default;
    float At(int x, int z) const { return float(_heights[size_t(x) + size_t(z) * size_t(_heightResolution)]) * _size.Y / Top; }

    Vec3 _size;
    int _heightResolution;
    std::vector<uint16_t> _heights;
    std::vector<Layer> _layers;
    Picture _weights;
    int _holeResolution = 0;
    std::vector<bool> _holes;
    std::vector<Detail> _details;
    int _detailResolution = 0, _cellsPerPatch = 32;
    std::vector<std::vector<uint8_t>> _counts;    // one list a detail
    uint32_t _version = 1;
    mutable std::shared_ptr<Texture> _shape, _paint;
};

}
