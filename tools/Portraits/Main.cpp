// Takes the portraits of the classes, and larger likenesses for the sheets of pictures: Portraits PORTRAITS LIKENESSES PEOPLE FACES
// The portraits of PEOPLE, a table, come into FACES by their numbers.

#include "Base/Files.h"
#include "Base/TextTable.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/RenderTexture.h"
#include "Figures/Made.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "UI/Hud/ZelkMainHud.h"

#include <cstdio>
#include <map>
#include <set>

using namespace Zelk::Engine;
using Zelk::Game::ZelkClassCatalog;

namespace {

// Of the class portraits, in pixels.
constexpr int Side = 256;

// How a square picture is cut: its side in pixels, how far the camera stands in front of the face,
// and how far above the head bone it aims.
struct Framing {
    int Pixels;
    float Distance, AboveNeck;
};
// At 20 degrees these distances show about 0.49, 0.62 and 0.78 metres from top to bottom.
constexpr Framing Head{Side, 1.4f, 0.13f}, Shoulders{384, 1.75f, 0.07f}, Bust{640, 2.2f, 0.03f};

// Figures that get a likeness without having to be a class.
constexpr const char* Villagers[] = {"Sakin_Cicekci_001"};

void AddLamp(Vec3 turn, Color color, float intensity)
{
    const Ref<Light> lamp = Node::Create("Lamp")->Add<Light>();
    lamp->MyNode().SetRotation(Quat::Euler(turn));
    lamp->Color = color;
    lamp->Intensity = intensity;
}

// Leaves the camera without a target, because Take gives it one of the right size. The lamps stay
// for all the pictures.
Ref<Camera> Studio()
{
    const Ref<Camera> camera = Node::Create("Camera")->AddDisabled<Camera>();
    camera->ClearMode = Camera::Clear::Color;
    // Alpha 0 leaves everything around the figure open, so that OnGround can fill it in.
    camera->Background = {0, 0, 0, 0};
    camera->FieldOfView = 20;
    camera->Near = 0.05f;
    AddLamp({30, 215, 0}, {1, 0.95f, 0.86f}, 1.15f);
    AddLamp({15, 40, 0}, {0.7f, 0.8f, 1}, 0.6f);    // from behind
    Environment& air = Environment::Active();
    air.AmbientMode = Environment::Ambient::Flat;
    air.AmbientSky = {0.46f, 0.43f, 0.4f};
    return camera;
}

struct Ground {
    Color Middle, Edge;
};
const Ground Red{Color::Of(122, 62, 40), Color::Of(30, 17, 14)}, Green{Color::Of(72, 92, 58), Color::Of(18, 25, 17)},
    Blue{Color::Of(62, 82, 104), Color::Of(15, 20, 29)}, Brown{Color::Of(116, 90, 56), Color::Of(29, 22, 14)};

/// Before a dark ground that is lighter around the head.
Picture OnGround(Picture picture, const Ground& ground = Red)
{
    const auto& [middle, edge] = ground;
    const float side = float(picture.Width);
    for (int y = 0; y < picture.Height; y++)
        for (int x = 0; x < picture.Width; x++) {
            // Measured from a point slightly above the middle. Both directions are divided by the
            // width, so the picture has to be square.
            const Vec2 away{float(x) / side - 0.5f, float(y) / side - 0.55f};
            // The edge colour is reached at 1 / 1.7 = 0.59 of the side; halfway up the left edge
            // the blend is at 0.85, and in the corners it is capped.
            const Color behind = Lerp(middle, edge, std::min(away.Length() * 1.7f, 1.f));
            const Color seen = picture.At(x, y).ToColor();
            // The alpha of the figure decides between it and the ground, and the result is opaque.
            picture.At(x, y) = Pixel::Of(Lerp(behind, seen, seen.A).WithAlpha(1));
        }
    return picture;
}

// Stands a figure up, takes one picture and removes the figure again, so that the next one is
// alone before the camera. The target keeps what was drawn, which is why it can be read after the
// figure is gone.
Picture Take(Camera& camera, const std::string& name, const Framing& framing, float turn = 18)
{
    const Ref<Node> figure = Figures::Standing(name);
    figure->SetRotation(Quat::Euler(0, turn, 0));
    // Read after the turn, which can move the head. The figure needs a node of this name.
    const Vec3 face = figure->FindDeep("Bip01 Head")->WorldPosition() + Vec3{0, framing.AboveNeck, 0};
    // Five centimetres above the point it looks at, so it looks down very slightly.
    camera.MyNode().SetPosition(face + Vec3{0, 0.05f, framing.Distance});
    camera.MyNode().LookAt(face);
    camera.Target = std::make_shared<RenderTexture>(framing.Pixels, framing.Pixels, 24, 4);
    camera.Render();
    figure->DestroyNow();
    return camera.Target->Read();
}

/// Those who share a figure differ in how they turn, and in their ground.
void TakePeople(Camera& camera, const Zelk::Base::Files::Path& table, const Zelk::Base::Files::Path& faces)
{
    // Both lists have four entries and are stepped through together, so the fifth person with the
    // same figure looks like the first.
    constexpr float turns[] = {18, -20, 30, -8};
    const Ground* const grounds[] = {&Brown, &Green, &Blue, &Red};
    std::map<std::string, size_t> seen;
    for (const Zelk::Base::TextRow& row : Zelk::Base::TextTable(Zelk::Base::Files::ReadText(table))) {
        const std::string figure(row.Text(1));
        // Counts from 0 for each figure: its third row gets variant 2, a turn of 30 and the blue
        // ground.
        const size_t variant = seen[figure]++;
        Framing framing = Shoulders;
        // A row can bring its own distance; 1.75 is the default.
        framing.Distance = row.Float(2, framing.Distance);
        const Picture face = Take(camera, figure, framing, turns[variant % std::size(turns)]);
        Zelk::Base::Files::Write(faces / (std::string(row.Text(0)) + ".png"),
                                 OnGround(face, *grounds[variant % std::size(grounds)]).Png(false));
    }
}

}

// Makes three sets in turn with one camera: class portraits on a ground, larger likenesses left
// transparent, and the people of the table. Returns 2 for a wrong call and 1 after an error, when
// pictures already written stay.
int main(int count, char** arguments)
{
    if (count != 5) {
        std::fputs("usage: Portraits PORTRAITS LIKENESSES PEOPLE FACES\n", stderr);
        return 2;
    }
    try {
        Graphics::Open(Graphics::Kind::OffScreen);
        const Ref<Camera> camera = Studio();
        const ZelkClassCatalog* classes = ZelkClassCatalog::Instance();
        if (!classes)
            throw std::runtime_error("there are no classes");
        const Zelk::Base::Files::Path portraits = arguments[1], likenesses = arguments[2];
        // A set, so that a figure shared by several classes is taken once for the likenesses,
        // though each class gets its own portrait.
        std::set<std::string> sitters(std::begin(Villagers), std::end(Villagers));
        for (const ZelkClassCatalog::Entry& look : classes->entries)
            if (const std::string name = Zelk::UI::ZelkMainHud::PortraitName(look.profession);
                !name.empty() && !look.figure.empty()) {
                Zelk::Base::Files::Write(portraits / (name + ".png"), OnGround(Take(*camera, look.figure, Head)).Png(false));
                sitters.insert(look.figure);
            }
        for (const std::string& figure : sitters)
            Zelk::Base::Files::Write(likenesses / (figure + ".png"), Take(*camera, figure, Bust).Png());
        TakePeople(*camera, arguments[3], arguments[4]);
        World::Reset();
        Graphics::Close();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Portraits: %s\n", error.what());
        return 1;
    }
}
