/*
 * Builds the surroundings that pages share: a tiled yard, the same yard with sample shapes, a
 * loaded map, and a wall of pictures. Figures are added to whatever scene is active, and the night
 * is laid over one that already has a light, a sky and its lanterns. The functions work by side
 * effect on the active scene and its environment, so a page calls them in that order. Materials
 * and terrain data that were loaded are copied before they are changed.
 */
#include "Gallery/Stage.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Terrain/Terrain.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/RawImage.h"

#include <map>

using namespace Zelk::Engine;

namespace Gallery {

// Gives a new material at each call, so a caller may go on to change it without touching other
// things.
std::shared_ptr<Material> Stuff(const Color& color, float smoothness, float metallic)
{
    const auto material = std::make_shared<Material>(Shader::Find("ZELK/Ortam"));
    material->SetColor("_BaseColor", color);
    material->SetFloat("_Smoothness", smoothness);
    material->SetFloat("_Metallic", metallic);
    return material;
}

namespace {

std::shared_ptr<Texture> Tiles()
{
    Picture picture(64, 64);
    for (int y = 0; y < 64; y++)
        for (int x = 0; x < 64; x++) {
            // The picture holds two by two tiles of 32 pixels, each with a gap of 2 pixels along
            // two sides. An even number of tiles lets the light and dark ones go on in turn where
            // the texture repeats.
            const bool gap = x % 32 < 2 || y % 32 < 2;
            // Pixel (40, 10) is in no gap and in an odd tile: 168 + 20 + 410 % 9 gives 193. The
            // shade stays within 90 to 196, so the smaller green and blue values cannot fall below
            // 0.
            const int shade = gap ? 90 : 168 + (x / 32 + y / 32) % 2 * 20 + (x * 7 + y * 13) % 9;
            picture.At(x, y) = Pixel::Of(Color::Of(shade, shade - 6, shade - 18));
        }
    const auto texture = std::make_shared<Texture>(std::move(picture), true);
    texture->Wrap = Wrap::Repeat;
    texture->Filter = Filter::Trilinear;
    return texture;
}

}

Ref<Camera> Yard()
{
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->MainCamera = true;
    camera->FieldOfView = 40;
    camera->MyNode().SetPosition({0, 4.2f, -11});
    camera->MyNode().LookAt({0, 0.8f, 0});

    const auto sun = Node::Create("Sun")->Add<Light>();
    sun->MyNode().SetRotation(Quat::Euler(42, -35, 0));
    sun->Color = Color::Of(255, 244, 220);
    sun->Intensity = 1.1f;
    sun->ShadowMode = Light::Shadows::Soft;

    // Changes the environment of the active scene, so the scene that is to be shown has to be
    // active beforehand.
    Environment& air = Environment::Active();
    air.Sky = std::make_shared<Material>(Shader::Find("ZELK/Gokyuzu"));
    air.FogMode = Environment::Fog::Linear;
    air.FogColor = Color::Of(190, 212, 232);
    air.FogStart = 20, air.FogEnd = 140;

    const auto ground = Stuff({1, 1, 1, 1}, 0.2f);
    ground->SetTexture("_BaseMap", Tiles());
    // Each repeat is two tiles wide, so 60 repeats give 120 tiles along a side.
    ground->SetScaleOffset("_BaseMap", {60, 60}, {});
    const auto floor = MeshRenderer::Create("Ground", Mesh::Square(), ground);
    // Lays the upright square flat.
    floor->MyNode().SetRotation(Quat::Euler(90, 0, 0));
    floor->MyNode().SetScale(240);
    return camera;
}

Ref<Camera> Courtyard()
{
    const Ref<Camera> camera = Yard();
    const Color colors[] = {Color::Of(196, 64, 52), Color::Of(222, 160, 56), Color::Of(86, 150, 84), Color::Of(70, 120, 190),
                            Color::Of(150, 96, 170)};
    for (int i = 0; i < 5; i++) {
        const float x = float(i - 2) * 1.7f;
        // From left to right the smoothness goes 0, 0.225, 0.45, 0.675, 0.9, and the metal row
        // behind takes the same steps, so a column compares both at one smoothness.
        const auto ball = MeshRenderer::Create("Ball", Mesh::Sphere(), Stuff(colors[i], float(i) / 4 * 0.9f));
        ball->MyNode().SetPosition({x, 0.65f, -0.6f});
        ball->MyNode().SetScale(1.3f);
        const auto metal =
            MeshRenderer::Create("Metal", Mesh::Capsule(), Stuff(Color::Of(226, 190, 120), float(i) / 4 * 0.9f, 1));
        metal->MyNode().SetPosition({x, 1, 1.8f});
        // Takes the colours in reverse, and each box is turned 18 degrees further than the one
        // before, up to 72.
        const auto box = MeshRenderer::Create("Box", Mesh::Cube(), Stuff(colors[4 - i]));
        box->MyNode().SetPosition({x, 0.5f, 4.4f});
        box->MyNode().SetRotation(Quat::Euler(0, float(i) * 18, 0));
    }
    return camera;
}

namespace {

void GrowGrass(Terrain& terrain)
{
    // Only a ground whose first layer has "Cao" in its name gets grass, since the counts below are
    // read from the weight of layer 0. A terrain without any layer throws here.
    if (terrain.Data()->Layers().at(0).Name.find("Cao") == std::string::npos)
        return;
    // Works on a copy, so the data that came with the scene stays as it was for others that hold
    // it.
    const auto data = terrain.Data()->Copy();
    // Cells of about 1.5 units: a ground 256 wide gets 170 cells a side. With 512 weights a side,
    // each cell then covers about 3 of them and is sampled at its middle.
    const int side = int(data->Size().X / 1.5f);
    const float part = float(data->WeightResolution()) / float(side);
    std::vector<uint8_t> counts;
    for (int z = 0; z < side; z++)
        for (int x = 0; x < side; x++) {
            const float grass = data->Weight(int((float(x) + 0.5f) * part), int((float(z) + 0.5f) * part), 0);
            // Up to half grass gives no tuft, 0.75 gives 2, and 0.875 or more gives 3. Clamping
            // comes before the cast, which could not hold a negative value.
            counts.push_back(uint8_t(std::clamp((grass - 0.5f) * 8, 0.0f, 3.0f)));
        }
    data->SetDetailResolution(side, 32);
    data->SetDetails({{.Model = Assets::Load<Template>("World/Plants/Cim"),
                       .Width = {0.6f, 1.1f},
                       .Height = {0.35f, 0.85f},
                       .Dry = Color::Of(236, 226, 170)}});
    // The list has side * side entries, row by row along z, and so fits the resolution set above.
    data->SetDetailCounts(0, std::move(counts));
    terrain.SetData(data);
}

}

Ref<Camera> Map(std::string_view name, Vec3 from, Vec3 to)
{
    PackagedScenes::Register();
    Scene::SetActive(Scene::Load(name));
    const auto terrain = FindAny<Terrain>();
    GrowGrass(*terrain);
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->MainCamera = true;
    camera->FieldOfView = 50;
    // Both points are copies, so the caller's values stay as heights above the ground.
    from.Y += terrain->SampleHeight(from), to.Y += terrain->SampleHeight(to);
    camera->MyNode().SetPosition(from);
    camera->MyNode().LookAt(to);
    return camera;
}

// Each call clones the template anew, so figures of one name move on their own. Without a
// controller name it takes the one named like the figure.
Ref<Animator> Figure(const std::string& name, const Vec3& at, float yaw, const std::string& controller)
{
    const Ref<Node> figure = Assets::Load<Template>("Figures/" + name)->Clone();
    figure->SetPosition(at);
    figure->SetRotation(Quat::Euler(0, yaw, 0));
    const Ref<Animator> animator = figure->Add<Animator>();
    animator->SetController(Assets::Load<AnimationController>("Figures/" + (controller.empty() ? name : controller)));
    return animator;
}

void Play(Animator& figure, std::string_view clip, float at)
{
    // Stops at the first match. If no name ends so, nothing is played and the controller goes on
    // as it was.
    for (const auto& each : figure.Controller()->Clips())
        if (each->Name.ends_with(clip))
            return figure.Play(NameHash(each->Name), at);
}

void MakeNight(const Vec3& near)
{
    constexpr size_t MostLanterns = 24;
    constexpr float Apart = 3;
    Environment& air = Environment::Active();
    // Takes the first light found as the sun, so this has to run before other lights are added;
    // the lamps below are created after it.
    const Ref<Light> sun = FindAny<Light>();
    sun->MyNode().SetRotation(Quat::Euler(52, 30, 0));
    sun->Color = Color::Of(150, 176, 236);
    sun->Intensity = 0.42f;
    air.AmbientSky = Color::Of(74, 92, 142), air.AmbientEquator = Color::Of(62, 74, 114),
    air.AmbientGround = Color::Of(46, 50, 74);
    air.FogColor = Color::Of(34, 44, 78);
    // Copied first, so that the sky material of the day keeps its colours.
    air.Sky = air.Sky->Copy();
    air.Sky->SetColor("_UstRenk", Color::Of(9, 14, 38));
    air.Sky->SetColor("_UfukRenk", Color::Of(46, 58, 98));
    air.Sky->SetColor("_YerRenk", Color::Of(18, 22, 38));
    air.Sky->SetFloat("_Gece", 1);

    std::map<std::shared_ptr<Material>, std::shared_ptr<Material>> shining;    // others may hold them by day
    std::vector<Vec3> lanterns;
    for (const Ref<MeshRenderer>& thing : FindAll<MeshRenderer>()) {
        auto materials = thing->Materials();
        for (size_t i = 0; i < materials.size(); i++) {
            const std::string name = materials[i] ? materials[i]->Name : "";
            if (name != "fener" && name != "yapi")
                continue;
            // The map leads from the day material to its one night copy. A first visit inserts an
            // empty entry, which is then filled; later things with the same material share that
            // copy.
            auto& own = shining[materials[i]];
            if (!own) {
                own = materials[i]->Copy();
                own->SetKeyword("_EMISSION", true);
                own->SetColor("_EmissionColor", name == "fener" ? Color{1.5f, 1.05f, 0.7f, 1} : Color{0.95f, 0.85f, 0.7f, 1});
                // A lantern glows in the pattern of its own picture. The other material keeps the
                // emission map that it came with.
                if (name == "fener")
                    own->SetTexture("_EmissionMap", own->Texture("_BaseMap"));
            }
            // Added once for each lantern slot, so a thing with two such slots gives the same
            // place twice; the spacing below drops the second.
            if (name == "fener")
                lanterns.push_back(thing->WorldBounds().Center + Vec3{0, 0.6f, 0});
            thing->SetMaterial(own, i);
        }
    }
    // Nearest first, because the choice below is greedy and stops at the limit.
    std::sort(lanterns.begin(), lanterns.end(),
              [&](const Vec3& a, const Vec3& b) { return Distance(a, near) < Distance(b, near); });
    std::vector<Vec3> placed;
    for (const Vec3& at : lanterns) {
        // A lantern closer than 3 to one already lit gets no light of its own. With lanterns 0, 2
        // and 4 along a line, the first and the third are lit: 2 is too near to 0, and 4 is
        // measured against 0 alone.
        if (placed.size() == MostLanterns
            || std::any_of(placed.begin(), placed.end(), [&](const Vec3& other) { return Distance(at, other) < Apart; }))
            continue;
        placed.push_back(at);
        const auto lamp = Node::Create("Fener")->Add<Light>();
        lamp->MyNode().SetPosition(at);
        lamp->Kind = Light::Kind::Point;
        lamp->Color = {1, 0.64f, 0.32f, 1};
        lamp->Intensity = 4;
        lamp->Range = 11;
    }
}

void Show(const std::vector<std::shared_ptr<Texture>>& pictures, int columns)
{
    const auto canvas = Ui::Canvas::Create("Wall");
    constexpr float Gap = 6;
    // Rounds up: 5 pictures in 3 columns take 2 rows. An empty list gives no rows and leaves just
    // the canvas.
    const int rows = (int(pictures.size()) + columns - 1) / columns;
    // One gap more than there are columns, for both outer edges: 3 columns on 1920 pixels are
    // (1920 - 24) / 3 = 632 wide. Each box fills its cell, whatever the proportions of the
    // picture.
    const float width = (float(Screen::Width()) - Gap * float(columns + 1)) / float(columns);
    const float height = (float(Screen::Height()) - Gap * float(rows + 1)) / float(rows);
    for (size_t i = 0; i < pictures.size(); i++) {
        const Vec2 at{Gap + float(int(i) % columns) * (width + Gap), -Gap - float(int(i) / columns) * (height + Gap)};
        const auto box = Ui::Box::Create("Picture", &canvas->Box(), {{0, 1}, {0, 1}, {0, 1}, at, {width, height}});
        box->Add<Ui::RawImage>()->SetTexture(pictures[i]);
    }
}

}
