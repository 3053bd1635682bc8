/*
 * Builds a terrain from formulas and registers it as a page. Dale computes heights, layer weights
 * and holes, Refine adds normal and mask textures to the layers it named, and Lay drapes decals
 * over the finished ground. The order matters: Refine reads the layers from the terrain's data,
 * and Lay samples its heights at the place where its node stands. Camera, sun and sky come from
 * the courtyard, whose shapes are cleared away.
 */
#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Terrain/Terrain.h"

using namespace Zelk::Engine;

namespace {

// 257 heights span 256 units, so one sample is one unit. The 512 weights are half a unit apart,
// hence the division by 2 further down.
constexpr int Side = 257, WeightSide = 512;

float Height(float x, float z)    // 0 .. 1: a dale that a brook has dug
{
    // The brook winds 14 to either side of x = 128. Up to 9 from its middle the ground is flat,
    // then it rises over the next 60: 39 away gives a rim of 0.5.
    const float away = std::abs(x - 128 - 14 * std::sin(z * 0.045f)), rim = std::clamp((away - 9) / 60, 0.0f, 1.0f);
    // The first part eases the rim in and out, so the slope has no crease. The waves add up to 1
    // at most (0.7 + 0.18 + 0.12), which keeps the result in range for the 16 bit heights.
    return rim * rim * (3 - 2 * rim) * (0.7f + 0.18f * std::sin(x * 0.11f + z * 0.05f) + 0.12f * std::cos(z * 0.16f));
}

/// The four layers of a ground: a meadow, a road, a paved square with a hole in it, rock where it is steep.
std::shared_ptr<TerrainData> Dale()
{
    const auto data = std::make_shared<TerrainData>(Vec3{256, 46, 256}, Side);
    std::vector<uint16_t> heights;
    for (int z = 0; z < Side; z++)
        for (int x = 0; x < Side; x++)
            heights.push_back(uint16_t(Height(float(x), float(z)) * TerrainData::Top));
    data->SetHeights(std::move(heights));

    Picture weights(WeightSide, WeightSide);
    std::vector<bool> holes;
    for (int z = 0; z < WeightSide; z++)
        for (int x = 0; x < WeightSide; x++) {
            const float wx = float(x) / 2, wz = float(z) / 2, rough = std::sin(wx * 1.9f) * std::sin(wz * 2.3f) * 0.4f;
            const auto share = [](float value) { return std::clamp(value, 0.0f, 1.0f); };
            // Height difference over 2 units, times 46 / 2, gives the rise per unit. It is
            // measured along x alone.
            const float slope = std::abs(Height(wx + 1, wz) - Height(wx - 1, wz)) * 23;
            const float square = Distance({wx, 0, wz}, {128, 0, 116}), road = std::abs(wx - 128 - 14 * std::sin(wz * 0.045f));
            // Shares are dealt out in order: rock first, then paving, then earth from what is
            // left, and the meadow gets the rest. So the four always add up to 1: rock 0.2, half
            // paving 0.4, full earth 0.4, meadow 0.
            const float rock = share((slope - 0.7f + rough * 0.4f) * 5), paving = share((9 - square + rough) * 2) * (1 - rock);
            const float earth = share(2.6f - road + rough) * (1 - rock - paving);
            // The channels follow the order of the layer names below; change both together.
            weights.At(x, z) = Pixel::Of({1 - rock - paving - earth, earth, paving, rock});
            // A round hole of radius 2, about 3.2 from the middle of the square and so wholly
            // inside its paving.
            holes.push_back(Distance({wx, 0, wz}, {130.5f, 0, 114}) < 2);
        }
    data->SetWeights(std::move(weights));
    data->SetHoles(WeightSide, std::move(holes));
    std::vector<TerrainData::Layer> layers;
    // The size is read before the new layer is added, so 3 means the fourth one: rock gets tiles
    // of 9, the others of 5.
    for (const char* name : {"cimen_Cao01", "toprak_yol", "tas_doseme", "kaya"})
        layers.push_back({.Name = name,
                          .Diffuse = Assets::Load<Texture>(std::string("World/Ground/") + name + "#tiled"),
                          .TileSize = Vec2{1, 1} * (layers.size() == 3 ? 9.0f : 5.0f)});
    data->SetLayers(std::move(layers));
    return data;
}

/// A sheet that follows the ground.
void Lay(const Terrain& ground, const char* picture, const Vec3& at, float size, float wet)
{
    constexpr int Cells = 8;
    const auto height = [&](float x, float z) {
        // Raised by 0.025 so that the sheet does not flicker against the ground it lies on.
        return ground.MyNode().WorldPosition().Y + ground.SampleHeight({x, 0, z}) + 0.025f;
    };
    MeshData data;
    // This reference holds only as long as no further submesh is added.
    std::vector<uint32_t>& indices = data.Submeshes.emplace_back().Indices;
    for (uint32_t z = 0; z <= Cells; z++)
        for (uint32_t x = 0; x <= Cells; x++) {
            const Vec2 uv{float(x) / Cells, float(z) / Cells};
            const float px = at.X + (uv.X - 0.5f) * size, pz = at.Z + (uv.Y - 0.5f) * size;
            data.Vertices.push_back({px, height(px, pz), pz});
            data.Uv.push_back(uv);
            // The 81 points make 64 cells; the last row and column start none. Cell 0 gives the
            // triangles 0, 9, 10 and 0, 10, 1.
            if (const uint32_t i = x + z * (Cells + 1); x < Cells && z < Cells)
                indices.insert(indices.end(), {i, i + Cells + 1, i + Cells + 2, i, i + Cells + 2, i + 1});
        }
    data.ComputeNormals();
    const auto material = std::make_shared<Material>(Shader::Find("ZELK/Cikartma"));
    material->SetTexture("_BaseMap", Assets::Load<Texture>(std::string("World/Ground/") + picture));
    material->SetFloat("_Islak", wet);
    MeshRenderer::Create(picture, std::make_shared<Mesh>(std::move(data)), material)->CastShadows = Renderer::Shadows::Off;
}

/// Normals and masks on top of the colours, as the game lays them over its maps.
void Refine(Terrain& terrain)
{
    PropertyBlock block;
    // Runs to MostLayers without asking how many there are, so the terrain needs that many layers
    // before this is called.
    for (size_t i = 0; i < TerrainData::MostLayers; i++) {
        const std::string path = "World/Ground/" + terrain.Data()->Layers()[i].Name, number = std::to_string(i);
        block.SetTexture("_ZelkZNormal" + number, Assets::Load<Texture>(path + "_normal#tiled"));
        block.SetTexture("_ZelkZMaske" + number, Assets::Load<Texture>(path + "_maske#tiled"));
    }
    block.SetVector("_ZelkZVar", {1, 1, 1, 1});
    block.SetFloat("_ZelkZemin", 1);
    terrain.SetBlock(std::move(block));
    terrain.SetMaterial(Assets::Load<Material>("World/Ground/arazi"));
}

void Build()
{
    const Ref<Camera> camera = Gallery::Courtyard();
    // Clears balls, posts, boxes and the tiled floor. This has to come before the terrain and its
    // sheets, as the sheets are mesh renderers too.
    for (const Ref<MeshRenderer>& thing : FindAll<MeshRenderer>())
        thing->MyNode().Destroy();
    const auto terrain = Node::Create("Terrain")->Add<Terrain>();
    // Brings the point (128, 112) of the ground to the origin, so the middle of the paved square
    // lies at (0, 4) in the world.
    terrain->MyNode().SetPosition({-128, 0, -112});
    terrain->SetData(Dale());
    Refine(*terrain);
    Environment::Active().FogEnd = 420;
    Lay(*terrain, "birikinti", {-3.4f, 0, -1}, 4.5f, 1);
    Lay(*terrain, "yaprak_yigini", {1.6f, 0, -3.4f}, 3, 0);
    Lay(*terrain, "yaprak_yigini", {-5.4f, 0, 5}, 3.6f, 0);
    camera->FieldOfView = 52;
    camera->MyNode().SetPosition({4, 9, -17});
    camera->MyNode().LookAt({0, 2.5f, 10});
}

const Gallery::Page page("terrain", &Build);

}
