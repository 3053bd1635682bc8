/*
 * Draws a terrain out of shared data and keeps what is derived from it. Follow compares versions
 * and, when one has changed, renews the shader values and, for new data, the patches; both drawing
 * and asking for bounds go through it, which is why these members are mutable. Draw then adds
 * place and coarseness, hands the chosen patches to the list and leaves what grows to
 * TerrainDetails. The shape also goes into the shader globals, from which Disable takes it back.
 */
#include "Engine/Terrain/Terrain.h"

#include "Engine/Render/DrawList.h"
#include "Engine/Render/Quality.h"
#include "Engine/Terrain/TerrainDetails.h"
#include "Engine/Terrain/TerrainPatches.h"

namespace Zelk::Engine {

namespace {

constexpr float UsualCoarseness = 3, LeastCoarseness = 1.6f;    // below, the sizes of neighbours differ too much
constexpr float UsualError = 5;

const Property Shape("_TerrainShape"), Paint("_TerrainPaint"), Corner("_TerrainCorner"), Extent("_TerrainSize"),
    Tiles("_TerrainTiles"), Smoothness("_TerrainSmoothness"), Metallic("_TerrainMetallic"), Coarseness("_TerrainCoarseness"),
    Usual("_TerrainUsual");

struct LayerNames {
    Property Diffuse, Normal, Mask;
};
const LayerNames Layers[TerrainData::MostLayers] = {{"_ZelkZRenk0", "_ZelkZNormal0", "_ZelkZMaske0"},
                                                    {"_ZelkZRenk1", "_ZelkZNormal1", "_ZelkZMaske1"},
                                                    {"_ZelkZRenk2", "_ZelkZNormal2", "_ZelkZMaske2"},
                                                    {"_ZelkZRenk3", "_ZelkZNormal3", "_ZelkZMaske3"}};

}

Terrain::Terrain() { SetMaterial(DefaultMaterial()); }

Terrain::~Terrain() = default;

const std::shared_ptr<Material>& Terrain::DefaultMaterial()
{
    static const auto& material = *new auto(std::make_shared<Engine::Material>(Shader::Find("ZELK/Arazi")));
    return material;
}

void Terrain::SetData(std::shared_ptr<TerrainData> data)
{
    _data = std::move(data);
    // Other data may carry the same version number as the old; versions start at 1, so 0 makes
    // Follow begin afresh.
    _valuesFor[0] = 0;
    Follow();
}

float Terrain::SampleHeight(const Vec3& world) const
{
    const Vec3 at = world - MyNode().WorldPosition();
    return _data ? _data->Height(at.X, at.Z) : 0;
}

namespace {

/// Of all its pixels, or of enough of them.
Engine::Color AverageOf(const Texture& texture)
{
    const std::vector<Pixel>& pixels = texture.Pixels().Pixels;
    // The step is odd so that samples wander across the columns: 1024 x 1024 pixels give 1025, one
    // column further in each row, where 1024 would stay in the first column.
    const size_t step = std::max<size_t>(pixels.size() / 1024, 1) | 1;
    int sum[3] = {}, count = 0;
    for (size_t i = 0; i < pixels.size(); i += step, count++)
        sum[0] += pixels[i].R, sum[1] += pixels[i].G, sum[2] += pixels[i].B;
    return count ? Engine::Color::Of(sum[0] / count, sum[1] / count, sum[2] / count) : Engine::Color();
}

}

void Terrain::Follow() const
{
    if (!_data || (_valuesFor[0] == _data->Version() && _valuesFor[1] == Block().Version()))
        return;
    // Patches and details depend on the data alone, so a change of the block leaves them. Details
    // are built again when next drawn.
    if (_valuesFor[0] != _data->Version()) {
        _patches = std::make_unique<TerrainPatches>(*_data);
        _details = nullptr;
    }
    _valuesFor[0] = _data->Version(), _valuesFor[1] = Block().Version();

    // This also drops corner, extent and coarseness, so Draw has to set them after Follow.
    _values.Clear();
    _values.SetTexture(Shape, _data->ShapeTexture());
    _values.SetTexture(Paint, _data->PaintTexture());
    const auto& layers = _data->Layers();
    const auto each = [&](auto value) {
        // Layers that don't exist stay 0. SetLayers admits no more than MostLayers, so the index
        // stays inside.
        float values[TerrainData::MostLayers] = {};
        for (size_t i = 0; i < layers.size(); i++)
            values[i] = value(layers[i]);
        return Vec4{values[0], values[1], values[2], values[3]};
    };
    // Repeats per unit of length: a tile size of 4 gives 0.25. The lower bound keeps a size of 0
    // from dividing by zero.
    _values.SetVector(Tiles, each([](const auto& layer) { return 1 / std::max(layer.TileSize.X, 0.01f); }));
    _values.SetVector(Smoothness, each([](const auto& layer) { return layer.Smoothness; }));
    _values.SetVector(Metallic, each([](const auto& layer) { return layer.Metallic; }));
    if (!layers.empty() && layers[0].Diffuse)
        _values.SetColor(Usual, AverageOf(*layers[0].Diffuse));
    for (size_t i = 0; i < layers.size(); i++) {
        const std::pair<Property, const std::shared_ptr<Texture>&> textures[] = {
            {Layers[i].Diffuse, layers[i].Diffuse}, {Layers[i].Normal, layers[i].Normal}, {Layers[i].Mask, layers[i].Mask}};
        for (const auto& [name, texture] : textures)
            if (texture && !Block().Has(name))
                _values.SetTexture(name, texture);
    }
}

Bounds Terrain::LocalBounds() const
{
    // Before the first Follow with data there are no patches to ask.
    Follow();
    return _data ? _patches->Whole() : Bounds();
}

Bounds Terrain::WorldBounds() const
{
    const Bounds local = LocalBounds();
    return {local.Center + MyNode().WorldPosition(), local.Extents};
}

// Needs data, and corner and extent already set in _values: Draw calls it after both.
void Terrain::Publish() const
{
    PropertyBlock& globals = Shader::Globals();
    globals.SetTexture(Shape, _data->ShapeTexture());
    globals.SetVector(Corner, _values.Vector(Corner));
    globals.SetVector(Extent, _values.Vector(Extent));
}

void Terrain::Disable()
{
    Renderer::Disable();
    // Another terrain may have published its shape since; then the globals are left to that one.
    if (_data && Shader::Globals().Texture(Shape) == _values.Texture(Shape)) {
        Shader::Globals().Remove(Shape);
        Shader::Globals().Remove(Extent);
    }
}

void Terrain::Draw(DrawList& list) const
{
    if (!_data)
        return;
    Follow();
    const Vec3 corner = MyNode().WorldPosition(), size = _data->Size();
    // With a LodBias of 1, a PixelError of 5 gives 3 * 5 / 5 = 3; one of 10 would give 1.5 and is
    // raised to 1.6.
    const float coarseness =
        std::max(UsualCoarseness * Quality::Active().LodBias * UsualError / std::max(PixelError, 0.1f), LeastCoarseness);
    _values.SetVector(Corner, {corner.X, corner.Y, corner.Z, 0});
    _values.SetVector(Extent, {size.X, size.Y, size.Z, float(_data->HeightResolution())});
    _values.SetFloat(Coarseness, coarseness);

    if (DrawHeightmap && Material() && !list.ForShadows()) {
        Publish();
        for (const TerrainPatches::Patch& patch : _patches->Choose(list, corner, coarseness)) {
            list.Light({patch.Around.Center + corner, patch.Around.Extents}, MyNode().Layer, ReceiveShadows);
            const Vec3 at{patch.Around.Min().X, 0, patch.Around.Min().Z};
            list.Add(*TerrainPatches::Grid(), 0, *Material(),
                     {{patch.Size.X, 0, 0}, {0, 1, 0}, {0, 0, patch.Size.Y}, corner + at}, &_values);
        }
    }
    if (DrawTreesAndFoliage && list.WithDetails() && !_data->Details().empty()) {
        // The places of details have the corner worked into them, so a node that has moved needs
        // new ones.
        if (!_details || _details->Corner != corner)
            _details = std::make_unique<TerrainDetails>(_data, corner);
        _details->Draw(list, *this);
    }
}

}
