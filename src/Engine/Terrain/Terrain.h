#pragma once

#include "Engine/Render/Renderer.h"
#include "Engine/Terrain/TerrainData.h"

#include <memory>

namespace Zelk::Engine {

class TerrainDetails;
class TerrainPatches;

/// Draws a terrain. Its corner with the lowest x and z lies where the node stands; turns and scales of the node don't
/// count. Nearby it is drawn cell by cell, farther away ever coarser, without seams. Only what grows on it casts shadows.
///
/// The material gets the layers as `_ZelkZRenk0` .. `3`; what Block() says of them wins.
class Terrain : public Renderer {
public:
    Terrain();
    ~Terrain() override;

    static const std::shared_ptr<Engine::Material>& DefaultMaterial();

    const std::shared_ptr<TerrainData>& Data() const { return _data; }
    void SetData(std::shared_ptr<TerrainData> data);
    Vec3 Size() const { return _data ? _data->Size() : Vec3(); }
    float SampleHeight(const Vec3& world) const;    // above the node; 0 without data

    bool DrawHeightmap = true, DrawTreesAndFoliage = true;
    float PixelError = 5;         // the greater, the sooner it gets coarse
    float DetailDensity = 1;      // share of what grows that is drawn
    float DetailDistance = 80;    // nothing beyond
    // Kept and given back, nothing more.
    bool DrawInstanced = true;
    float BasemapDistance = 1000;

    Kind RendererKind() const override { return Kind::Terrain; }
    Bounds LocalBounds() const override;
    Bounds WorldBounds() const override;
    void Draw(DrawList& list) const override;
    void Disable() override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Renderer::Fields(visit);
        visit("data", &Terrain::_data);
        visit("drawHeightmap", &Terrain::DrawHeightmap);
        visit("drawTreesAndFoliage", &Terrain::DrawTreesAndFoliage);
        visit("pixelError", &Terrain::PixelError);
        visit("detailDensity", &Terrain::DetailDensity);
        visit("detailDistance", &Terrain::DetailDistance);
        visit("drawInstanced", &Terrain::DrawInstanced);
        visit("basemapDistance", &Terrain::BasemapDistance);
    }

private:
    void Follow() const;     // the data
    void Publish() const;    // its shape, to shaders that ask how deep the water is

    std::shared_ptr<TerrainData> _data;
    mutable std::unique_ptr<TerrainPatches> _patches;
    mutable std::unique_ptr<TerrainDetails> _details;
    mutable PropertyBlock _values;
    mutable uint32_t _valuesFor[2] = {};    // versions of data and block
};

}
