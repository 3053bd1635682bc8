/*
 * Builds a meadow that brings together several ways of drawing: cut-out grass placed many times in
 * one draw, a line, a sprite lying on the ground and a see-through wall. Build takes the stage's
 * yard, recolours its ground and plants the grass, then adds the rest. The textures are painted in
 * code, and the grass is scattered from a fixed seed, so the scene comes out the same each time.
 * The path's curve and the target's place are written out both in PlantGrass and in Build and have
 * to be changed together.
 */
#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Core/Scene.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/LineRenderer.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SpriteRenderer.h"

#include <numbers>

using namespace Zelk::Engine;

namespace {

/// A tuft of blades whose gaps are cut out of its texture.
std::shared_ptr<Texture> Blades()
{
    Picture picture(64, 64, {104, 150, 56, 0});    // what shows at the blades' edges
    for (int blade = 0; blade < 13; blade++) {
        // The remainders spread the blades without a random number: leans lie between -9.6 and
        // 9.6, heights between 30 and 61, below the picture's 64. Blade 1 gets 37 % 13 = 11, so a
        // lean of 8, and a height of 59.
        const float root = 8 + float(blade) * 4, lean = float(blade * 37 % 13 - 6) * 1.6f, height = 30 + float(blade * 29 % 32);
        for (int y = 0; y < int(height); y++) {
            // The lean grows with the square of the height, which bends the blade instead of
            // tilting it. Its half width shrinks from 1.5 at the root towards 0.2 at the tip.
            const float up = float(y) / height, middle = root + lean * up * up, half = 1.3f * (1 - up) + 0.2f;
            for (int x = int(middle - half); x <= int(middle + half); x++)
                if (x >= 0 && x < 64)
                    picture.At(x, y) = Pixel::Of(Color::Of(70 + blade * 3 + int(up * 70), 118 + int(up * 76), 44 + int(up * 20)));
        }
    }
    const auto texture = std::make_shared<Texture>(std::move(picture), true);
    texture->Filter = Filter::Trilinear;
    return texture;
}

// Hands in the whole meadow as a single draw, anew each frame. Around is written by hand and not
// worked out from Places, so it has to grow along with the area planted.
struct Meadow : Component {
    std::shared_ptr<Mesh> Tuft;
    std::shared_ptr<Material> Grass;
    std::vector<Matrix> Places;

    void Update() override
    {
        Graphics::Draw(
            {.Mesh = Tuft, .Material = Grass, .Places = Places, .Around = {{0, 0.5f, 0}, {16, 2, 16}}, .CastShadows = true});
    }
};

void PlantGrass()
{
    const auto meadow = Node::Create("Meadow")->Add<Meadow>();
    MeshData tuft;
    // Three upright quads crossed at 60 degrees, so that a tuft has some breadth from whichever
    // side it is seen.
    for (const float turn : {0.0f, 60.0f, 120.0f}) {
        const Vec3 side = Quat::Euler(0, turn, 0) * Vec3{0.45f, 0, 0}, up{0, 0.7f, 0};
        tuft.AddQuad(-side, up - side, up + side, side);
    }
    tuft.Normals.assign(tuft.Vertices.size(), {0, 1, 0});    // lit as the ground is
    meadow->Tuft = std::make_shared<Mesh>(std::move(tuft));
    meadow->Grass = Gallery::Stuff({}, 0);
    meadow->Grass->SetTexture("_BaseMap", Blades());
    meadow->Grass->SetKeyword("_ALPHATEST_ON", true);
    // The quads are single sheets, and the camera sees the backs of some.
    meadow->Grass->SetFloat("_Cull", float(Cull::Off));
    meadow->Grass->SetQueue(Material::CutOut);
    uint32_t chance = 7;
    // The product wraps at 32 bits; the shift keeps the upper 24, which a float holds exactly, so
    // the result is from 0 up to but not including 1.
    const auto random = [&] { return float((chance = chance * 1664525 + 1013904223) >> 8) / float(1 << 24); };
    for (int i = 0; i < 1800; i++) {
        const Vec3 at{random() * 26 - 13, 0, random() * 22 - 7};
        const float path = std::abs(at.X - std::sin(at.Z * 0.45f) * 2.2f);
        // Keeps the grass off the path, measured along X only, and out of a circle around the
        // target. Of the 1800 tries fewer tufts are therefore planted.
        if (path > 1.1f && Distance(at, {2.6f, 0, -1.5f}) > 1.7f)
            meadow->Places.push_back(Matrix::Of(at, Quat::Euler(0, random() * 360, 0), Vec3{1, 1, 1} * (0.7f + random() * 0.7f)));
    }
}

std::shared_ptr<Texture> Ring()
{
    Picture picture(64, 64);
    for (int y = 0; y < 64; y++)
        for (int x = 0; x < 64; x++) {
            const float away = Vec2{float(x) - 31.5f, float(y) - 31.5f}.Length() / 32;
            // A band that is strongest at 0.82 of the radius and gone at 0.69 and 0.95, plus a
            // faint glow that reaches at most 0.25 in the middle.
            const float on = std::max(0.0f, 1 - std::abs(away - 0.82f) / 0.13f) + std::max(0.0f, 1 - away) * 0.25f;
            picture.At(x, y) = Pixel::Of({1, 1, 1, away < 1 ? on : 0});
        }
    return std::make_shared<Texture>(std::move(picture));
}

/// Grass in one draw, a path's line, a target ring on the ground, a wall that fades before the view.
void Build()
{
    const Ref<Camera> camera = Gallery::Yard();
    const Ref<MeshRenderer> ground = FindNode("Ground")->Find<MeshRenderer>();
    ground->SetMaterial(Gallery::Stuff(Color::Of(112, 136, 70), 0));
    camera->MyNode().SetPosition({0, 5, -12});
    camera->MyNode().LookAt({0, 0, 1});
    PlantGrass();

    const auto route = Node::Create("Route")->Add<LineRenderer>();
    // The same curve that PlantGrass leaves free. It lies 0.06 above the ground, and the ring
    // 0.05, so that neither flickers against it.
    for (float z = -7; z < 15; z += 1)
        route->Points.push_back({std::sin(z * 0.45f) * 2.2f, 0.06f, z});
    route->Width = 0.35f;
    route->CornerVertices = 2;
    route->Colors = {{0, Color::Of(255, 230, 120, 0)}, {0.1f, Color::Of(255, 230, 120, 230)}, {1, Color::Of(255, 150, 60, 120)}};

    const auto target = MeshRenderer::Create("Target", Mesh::Capsule(), Gallery::Stuff(Color::Of(170, 60, 50)));
    target->MyNode().SetPosition({2.6f, 0.9f, -1.5f});
    target->MyNode().SetScale(0.9f);
    const auto ring = Node::Create("Ring")->Add<SpriteRenderer>();
    ring->Sprite = Sprite::Of(Ring());
    ring->Color = Color::Of(255, 70, 50);
    ring->MyNode().SetPosition({2.6f, 0.05f, -1.5f});
    // A sprite stands upright by itself; this lays it flat under the target.
    ring->MyNode().SetRotation(Quat::Euler(90, 0, 0));
    ring->MyNode().SetScale(4);

    const auto faded = Gallery::Stuff(Color::Of(196, 180, 150, 110));
    faded->SetFloat("_SrcBlend", float(Blend::SrcAlpha));
    faded->SetFloat("_DstBlend", float(Blend::OneMinusSrcAlpha));
    // The wall mustn't hide by depth what is seen through it; its queue draws it after the solid
    // things.
    faded->SetFloat("_ZWrite", 0);
    faded->SetQueue(Material::Transparent);
    const auto wall = MeshRenderer::Create("Wall", Mesh::Cube(), faded);
    wall->MyNode().SetPosition({-3.6f, 1.3f, -2.5f});
    wall->MyNode().SetScale(Vec3{3.4f, 2.6f, 0.4f});
}

const Gallery::Page page("meadow", &Build);

}
