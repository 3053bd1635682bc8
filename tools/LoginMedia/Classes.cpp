/*
 * Films every playable class in four moves, with a soft shadow under the feet, and lists the files
 * in the manifest. For each class a figure is cloned, posed picture by picture from the clip whose
 * name matches, turned, rendered and read back. The finished pictures then move into a job of
 * Films, so the worker needs nothing of the scene and the figure can go at once. Camera and lamps
 * are set up once and shared by all classes.
 */
#include "Subjects.h"

#include "Base/Format.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Light.h"
#include "Game/Units/ZelkClassCatalog.h"

#include <numbers>

using namespace Zelk::Engine;

namespace LoginMedia {

namespace {

constexpr int Width = 640, Height = 480;
constexpr float Metres = 2.7f;        // that the picture shows from top to bottom
constexpr float FeetShare = 0.14f;    // of it below the feet
constexpr float FieldOfView = 20;

Ref<Light> Lamp(Vec3 turn, Color color, float intensity)
{
    const Ref<Light> lamp = Node::Create("Lamp")->Add<Light>();
    lamp->MyNode().SetRotation(Quat::Euler(turn));
    lamp->Color = color;
    lamp->Intensity = intensity;
    return lamp;
}

/// Looks straight at who stands at the origin.
Ref<Camera> Studio()
{
    // Disabled, since Classes calls Render itself for each pose.
    const Ref<Camera> camera = Node::Create("Camera")->AddDisabled<Camera>();
    camera->ClearMode = Camera::Clear::Color;
    camera->Background = {0.36f, 0.28f, 0.22f, 0};    // the colours of edges run into it
    camera->FieldOfView = FieldOfView;
    camera->Target = std::make_shared<RenderTexture>(Width, Height, 24, 4);
    // Half the shown height over the tangent of half the angle: 1.35 / tan 10° is about 7.66
    // metres.
    const float away = Metres / 2 / std::tan(FieldOfView * std::numbers::pi_v<float> / 360);
    // The middle of the picture lies 2.7 * 0.36 = 0.97 metres up, which leaves 0.38 metres, or 67
    // rows, below the feet.
    camera->MyNode().SetPosition({0, Metres * (0.5f - FeetShare), away});
    camera->MyNode().SetRotation(Quat::Euler(0, 180, 0));
    Lamp({35, 200, 0}, {1, 0.97f, 0.92f}, 1.5f);
    Lamp({15, 20, 0}, {0.75f, 0.85f, 1}, 0.7f);    // from behind
    Environment& air = Environment::Active();
    air.AmbientMode = Environment::Ambient::Flat;
    air.AmbientSky = {0.45f, 0.43f, 0.42f};
    return camera;
}

/// A soft shadow lies on the ground that the picture is shown on.
Picture Standing(Picture picture)
{
    // In pixels: an ellipse reaching 92 to each side and 18 up and down, centred a little below
    // the feet. Rows count from the bottom.
    constexpr float across = 0.52f * Height / Metres, deep = across * 0.2f, feet = FeetShare * Height - deep * 0.15f;
    constexpr float darkest = 0.8f;
    for (int y = int(feet - deep); y <= int(feet + deep); y++)
        for (int x = int(Width / 2 - across); x <= int(Width / 2 + across); x++) {
            const float right = (float(x) - Width / 2.0f) / across, down = (float(y) - feet) / deep;
            const float away = right * right + down * down;
            if (away >= 1)
                continue;
            Pixel& pixel = picture.At(x, y);
            // The black shadow goes behind the figure, so it fills what the pixel leaves open.
            // With own = 0.5 at the centre, shadow is 0.8 * 0.5 = 0.4 and all is 0.9; a red of 200
            // becomes 200 * 0.5 / 0.9 = 111, as the colours are not multiplied by alpha.
            const float own = float(pixel.A) / 255, shadow = darkest * (1 - away) * (1 - away) * (1 - own), all = own + shadow;
            const auto below = [&](uint8_t value) { return uint8_t(all > 0 ? float(value) * own / all : 0); };
            pixel = {below(pixel.R), below(pixel.G), below(pixel.B), uint8_t(all * 255)};
        }
    return picture;
}

struct Take {
    const char* Name;
    std::string Clip;
    float TurnFrom = 0;    // degrees, away from the viewer
};

}

void Classes(Films& films)
{
    using Zelk::Base::Json;
    const Ref<Camera> camera = Studio();
    Json list = Json::MakeArray();
    for (const auto* look : Zelk::Game::ZelkClassCatalog::Playable()) {
        const std::string name = Zelk::Base::Format("karakter/meslek_{0}_", look->profession);
        // The clips are named after the figure without its first nine characters and its last
        // four.
        const std::string model = "Figures/" + look->figure, moves = look->figure.substr(9, look->figure.size() - 13);
        films.AddText(name + "kadraj.txt", Zelk::Base::Format("{0}\n", Metres));
        const Ref<Node> figure = Assets::Load<Template>(model)->Clone();
        // A class with a single attack shows it as its skill too; the list must not be empty.
        const Take takes[] = {{"bekleme", moves + "_HuXi_001"},
                              {"secildi", moves + "_ZhanDouHuXi", 150},
                              {"saldiri", look->attackAnims.front()},
                              {"beceri", look->attackAnims.back()}};
        Json clips = Json::MakeObject();
        for (const Take& take : takes) {
            clips.Set(take.Name, Json::MakeObject().Set("dosya", name + take.Name + ".mp4"));
            for (const auto& clip : Assets::LoadAll<AnimationClip>(model)) {
                if (clip->Name != take.Clip)
                    continue;
                // A clip of 2 seconds gives 30 pictures. The last one stops a step short of the
                // end, so a repeated film does not hold the same pose twice.
                const int count = int(clip->Length * float(Rate));
                std::vector<Picture> pictures;

                for (int i = 0; i < count; i++) {
                    // The turn eases out and is over at 1 / 1.6 = 62.5% of the clip. A quarter of
                    // the way in, 0.6 cubed leaves 0.216, so 150 degrees have become 32.
                    const float done = float(i) / float(count), left = std::pow(1 - std::min(done * 1.6f, 1.0f), 3.0f);
                    Sample(*clip, clip->Length * done, *figure);
                    figure->SetRotation(Quat::Euler(0, take.TurnFrom * left, 0));
                    camera->Render();
                    pictures.push_back(Standing(camera->Target->Read()));
                }
                // Name is a plain pointer, so the view is needed to compare the letters. The still
                // is copied here because the next statement moves the pictures away.
                if (take.Name == std::string_view("bekleme"))
                    films.AddPicture(name + "bekleme.png", [still = pictures.front()] { return still.Png(); });
                films.Add(name + take.Name, count, [pictures = std::move(pictures)](int i) { return pictures[size_t(i)]; });
            }
        }
        list.Add(Json::MakeObject()
                     .Set("id", int32_t(look->profession))
                     .Set("cinsiyet", look->sex == 1 ? "kadın" : "erkek")
                     .Set("onizleme", name + "bekleme.png")
                     .Set("klipler", std::move(clips)));
        figure->DestroyNow();
    }
    films.Manifest.Set("meslekler", std::move(list));
}

}
