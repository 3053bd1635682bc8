#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Core/Scene.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Terrain/Terrain.h"

using namespace Zelk::Engine;

namespace {

std::shared_ptr<Texture> Spots(const Color& color, int roughness)
{
    Picture picture(128, 128);
    uint32_t chance = uint32_t(roughness);
    for (int y = 0; y < 128; y++)
        for (int x = 0; x < 128; x++) {
            const int spot = int((chance = chance * 1664525 + 1013904223) >> 24) * roughness / 256 - roughness / 2;
            const Pixel base = Pixel::Of(color);
            picture.At(x, y) = Pixel::Of(Color::Of(base.R + spot, base.G + spot, base.B + spot));
        }
    const auto texture = std::make_shared<Texture>(std::move(picture), true);
    texture->Wrap = Wrap::Repeat;
    texture->Filter = Filter::Trilinear;
    return texture;
}

void Build()
{
    const Ref<Camera> camera = Gallery::Courtyard();
    FindNode("Ground")->DestroyNow();
    constexpr int Side = 257;
    const auto data = std::make_shared<TerrainData>(Vec3{256, 40, 256}, Side);
    std::vector<uint16_t> heights;
    Picture weights(128, 128);
    const auto height = [](float x, float z) {
        const float away = Distance({x, 0, z}, {128, 0, 110});
        return std::clamp((away - 14) / 60, 0.0f, 1.0f)
               * (0.5f + 0.25f * std::sin(x * 0.09f) + 0.25f * std::cos(z * 0.07f + x * 0.02f));
    };
    for (int z = 0; z < Side; z++)
        for (int x = 0; x < Side; x++)
            heights.push_back(uint16_t(height(float(x), float(z)) * 50000));
    data->SetHeights(heights);
    for (int z = 0; z < 128; z++)
        for (int x = 0; x < 128; x++) {
            const float up = height(float(x) * 2, float(z) * 2), road = std::abs(float(x) - 64 - std::sin(float(z) * 0.2f) * 6);
            const int stone = int(std::clamp((up - 0.4f) * 4, 0.0f, 1.0f) * 255), way = road < 3 ? 255 - stone : 0;
            weights.At(x, z) = {uint8_t(255 - stone - way), uint8_t(way), uint8_t(stone), 0};
        }
    data->SetWeights(weights);
    data->SetLayers({{.Name = "Grass", .Diffuse = Spots(Color::Of(104, 140, 62), 40)},
                     {.Name = "Road", .Diffuse = Spots(Color::Of(170, 140, 100), 30)},
                     {.Name = "Rock", .Diffuse = Spots(Color::Of(130, 126, 120), 70)}});
    const auto terrain = Node::Create("Terrain")->Add<Terrain>();
    terrain->MyNode().SetPosition({-128, 0, -112});
    terrain->SetData(data);
    camera->MyNode().SetPosition({0, 9, -22});
    camera->MyNode().LookAt({0, 2, 6});
}

const Gallery::Page page("terrain", &Build);

}
