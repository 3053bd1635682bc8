/*
 * Photographs one village map from a list of views and hands the pictures to Films as JPEGs, with
 * their file names listed in the manifest. One camera and one render target serve the whole list,
 * so a picture has to be read back before the next view is drawn. That copy and the tint of the
 * view go to a worker thread, which softens, tints and darkens while this thread moves on to the
 * next view.
 */
#include "Subjects.h"

#include "Engine/Core/Scene.h"
#include "Engine/Core/World.h"
#include "Engine/Terrain/Terrain.h"
#include "Gallery/Stage.h"

using namespace Zelk::Engine;

namespace LoginMedia {

namespace {

constexpr int Width = 1920, Height = 1080;

struct View {
    const char* Name;
    Vec3 From, To;    // heights count from the ground
    Color Mood;       // of its light
    bool Night = false;
};

/// In one village; the night comes last.
const View Views[] = {
    {"secim", {240, 1.8f, 113}, {241, 1.4f, 140}, {1, 0.93f, 0.84f}},
    {"olustur_muhafiz", {232.5f, 1.8f, 107}, {258, 3, 118}, {0.95f, 0.92f, 0.88f}},
    {"olustur_gokbuyucu", {238, 1.8f, 160}, {236, 3, 120}, {0.8f, 0.92f, 1.12f}},
    {"olustur_sifaci", {222, 3, 118}, {233, 3, 140}, {0.92f, 1.04f, 0.88f}},
    {"olustur_kizilbuyucu", {250, 3, 130}, {226, 5, 100}, {1.15f, 0.74f, 0.6f}},
    {"olustur_dovuscu", {258, 3, 112}, {290, 4, 100}, {1.1f, 0.95f, 0.72f}},
    {"anamenu", {196, 22, 76}, {240, 2, 120}, {0.9f, 0.94f, 1.1f}, true},
};

/// Soft, and darker towards the edges, where windows stand.
std::string Developed(const Picture& taken, const Color& mood)
{
    Picture picture(Width, Height);
    for (int y = 0; y < picture.Height; y++)
        for (int x = 0; x < picture.Width; x++) {
            const float across = float(x) / float(picture.Width) * 2 - 1, up = float(y) / float(picture.Height) * 2 - 1;
            // Full light in the middle, 1 - 0.38 * 0.8 = 0.70 halfway up the left and right edges,
            // and 0.62 in the corners, where the sum of 1.4 is capped at 1.
            const float light = 1 - 0.38f * std::min(across * across * 0.8f + up * up * 0.6f, 1.0f);
            float sum[3] = {};
            // The mean of the four neighbours, without the pixel itself, does the softening. At
            // the border the clamp takes the nearest pixel inside.
            for (const auto& [dx, dy] : {std::pair{-1, 0}, {0, -1}, {1, 0}, {0, 1}}) {
                const Pixel& seen =
                    taken.Pixels[size_t(std::clamp(y + dy, 0, Height - 1)) * Width + size_t(std::clamp(x + dx, 0, Width - 1))];
                sum[0] += seen.R, sum[1] += seen.G, sum[2] += seen.B;
            }
            // A tint may exceed 1, as 1.15 does, and a bright value would then not fit the byte
            // without the clamp.
            const auto value = [&](int i, float tint) { return uint8_t(std::clamp(sum[i] / 4 * tint * light, 0.0f, 255.0f)); };
            picture.Pixels[size_t(y) * size_t(picture.Width) + size_t(x)] = {value(0, mood.R), value(1, mood.G), value(2, mood.B),
                                                                             255};
        }
    return picture.Jpeg(82);
}

}

void Backgrounds(Films& films)
{
    const Ref<Camera> camera = Gallery::Map("Pinarbasi", {}, {0, 0, 1});
    const auto ground = FindAny<Terrain>();
    const auto above = [&](const Vec3& at) { return at + Vec3{0, ground->SampleHeight(at), 0}; };
    camera->Target = std::make_shared<RenderTexture>(Width, Height, 24, 1);
    auto list = Zelk::Base::Json::MakeArray();
    for (const View& view : Views) {
        if (view.Night)
            Gallery::MakeNight(view.To);
        camera->MyNode().SetPosition(above(view.From));
        camera->MyNode().LookAt(above(view.To));
        // Draws into the target, so it has to come after the camera is placed and before the Read
        // below.
        World::Frame(1 / 30.0f);
        const std::string file = std::string("arkaplan/") + view.Name + "_3840x2160.jpg";
        films.AddPicture(file, [taken = camera->Target->Read(), mood = view.Mood] { return Developed(taken, mood); });
        list.Add(Zelk::Base::Json::MakeObject().Set("dosya", file));
    }
    films.Manifest.Set("arkaplanlar", std::move(list));
}

}
