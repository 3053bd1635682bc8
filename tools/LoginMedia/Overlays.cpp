/*
 * Makes the films that lie over the backgrounds: drifting embers, the logo appearing and then
 * idling, and a heading in gold. Embers are computed from the picture number alone, while logo and
 * heading are prepared once, copied into the painting function, and then given a moving shine and
 * a fade for each picture. Painting happens later on a worker thread, so the functions own what
 * they use. The heading is the one part that needs a scene, and it resets the world to build it.
 */
#include "Subjects.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Kit.h"

#include <numbers>

using namespace Zelk::Engine;
using Zelk::UI::ZelkW5Kit;

namespace LoginMedia {

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;

/// Sparks that rise and sway; after the last picture comes the first.
void Embers(Films& films)
{
    constexpr int width = 960, height = 540, count = 90, pictures = 5 * Rate;
    films.Add("arayuz/kivilcim", pictures, [](int number) {
        Picture picture(width, height, {255, 150, 60, 0});
        for (int i = 0; i < count; i++) {
            const auto chance = [&](int salt) {
                // A fixed hash in place of random numbers, so that a spark keeps its traits in
                // every picture, whichever thread paints it. The product wraps at 32 bits and its
                // upper 24 make a fraction below 1: spark 0 with salt 3 gives 0.854.
                return float(uint32_t((i + 1) * 2654435761u * uint32_t(salt)) >> 8) / float(1 << 24);
            };
            // Each spark starts at its own point of life and passes through it once per film,
            // which closes the loop.
            const float life = std::fmod(float(number) / float(pictures) + chance(3), 1.0f);
            const float x = chance(5) * width + std::sin(life * Turn + chance(7) * Turn) * 14,
                        y = life * height * (0.4f + chance(11) * 0.6f);
            // The shine is 0 at both ends of life, which hides the jump from the top back to the
            // bottom.
            const float size = 1.2f + chance(13) * 2.2f, shine = std::sin(life * Turn / 2) * (0.4f + 0.6f * chance(17));
            // Eight pixels are enough: the widest spark, of size 3.4, has faded there to
            // exp(-5.5), about 0.004.
            for (int dy = -8; dy <= 8; dy++)
                for (int dx = -8; dx <= 8; dx++) {
                    const int px = int(x) + dx, py = int(y) + dy;
                    if (px < 0 || py < 0 || px >= width || py >= height)
                        continue;
                    const float away = Vec2{float(px) - x, float(py) - y}.Length() / size;
                    const float light = shine * std::exp(-away * away);
                    Pixel& at = picture.At(px, py);
                    // Light of overlapping sparks adds up in the alpha, but the green takes the
                    // brightest one, up to 240, so that hot centres turn yellow.
                    at.A = uint8_t(std::min(float(at.A) + light * 255, 255.0f));
                    at.G = uint8_t(std::max(float(at.G), 150 + light * 90));
                }
        }
        return picture;
    });
}

/// A shine that runs over a picture; `at` goes from 0 to 1.
void Glint(Picture& picture, float at)
{
    for (int y = 0; y < picture.Height; y++)
        for (int x = 0; x < picture.Width; x++) {
            const float place = (float(x) + float(y) * 0.5f) / (float(picture.Width) + float(picture.Height) * 0.5f);
            // The middle of the band runs from -0.3 to 1.3, beyond the picture on both sides, so
            // nothing shines at the start or the end. Alpha stays as it was, and the shine keeps
            // to the shape.
            const float away = (place - (at * 1.6f - 0.3f)) / 0.07f, light = 0.75f * std::exp(-away * away);
            Pixel& pixel = picture.At(x, y);
            for (uint8_t* channel : {&pixel.R, &pixel.G, &pixel.B})
                *channel = uint8_t(float(*channel) + float(255 - *channel) * light);
        }
}

void Fade(Picture& picture, float alpha)
{
    for (Pixel& pixel : picture.Pixels)
        pixel.A = uint8_t(float(pixel.A) * std::clamp(alpha, 0.0f, 1.0f));
}

/// The logo as it stands in its box, with its shape kept.
Picture Fitted(const Sprite& sprite, int width, int height)
{
    const Picture& sheet = sprite.Texture->Pixels();
    const Rect& part = sprite.Area;
    // Source pixels for each pixel of the box. The larger ratio wins so that the whole logo fits:
    // a part of 1100 x 528 in a box of 550 x 528 gets scale 2 and stands 264 high, with 132 empty
    // rows above and below.
    const float scale = std::max(part.Width / float(width), part.Height / float(height));
    Picture picture(width, height, {120, 84, 40, 0});
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const float fromX = (float(x) + 0.5f - float(width) / 2) * scale + part.Width / 2;
            const float fromY = (float(y) + 0.5f - float(height) / 2) * scale + part.Height / 2;
            if (fromX < 0 || fromY < 0 || fromX >= part.Width || fromY >= part.Height)
                continue;
            // Fully transparent pixels keep the brown of the empty picture, since a film stores
            // colours apart from transparency.
            if (const Pixel& seen = sheet.At(int(part.X + fromX), int(part.Y + fromY)); seen.A)
                picture.At(x, y) = seen;
        }
    return picture;
}

void Logo(Films& films)
{
    // Whole pictures: 45 / 2 is cut to 22.
    constexpr int begin = 3 * Rate / 2, loop = 5 * Rate;
    const auto& kit = ZelkW5Kit::Load();
    // Without a logo its two films are left out; the heading below manages without its font.
    if (!kit || !kit->logo)
        return;
    const Picture logo = Fitted(*kit->logo, 550, 528);
    films.Add("arayuz/marka_giris", begin, [logo](int number) {
        Picture picture = logo;
        const float done = float(number) / float(begin);
        Glint(picture, done);
        Fade(picture, done * 1.6f);
        return picture;
    });
    films.Add("arayuz/marka_bekleme", loop, [logo](int number) {
        Picture picture = logo;
        // Stays at 0 for the first two thirds, up to picture 50 of 75, and sweeps in the last. The
        // logo is plain at both ends, so the loop joins up and also follows on from the entrance.
        Glint(picture, std::max(0.0f, float(number) / float(loop) * 3 - 2));
        return picture;
    });
}

/// White letters on black tell the shape; the gold comes on top.
void Heading(Films& films)
{
    constexpr int width = 1400, height = 220, pictures = 2 * Rate;
    const auto& kit = ZelkW5Kit::Load();
    Screen::PutSize(width, height);
    World::Reset();
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->ClearMode = Camera::Clear::Color;
    const Ref<Ui::Canvas> canvas = Ui::Canvas::Create("Canvas");
    const Ref<Ui::Box> box = Ui::Box::Create("Text", &canvas->Box());
    box->SetAnchors({0, 0}, {1, 1});
    box->Stretch();
    const Ref<Ui::Label> label = box->Add<Ui::Label>();
    Ui::TextStyle style{.Size = 104, .Align = Ui::Align::Center};
    if (kit && kit->title)
        style.Font = kit->title;
    label->SetStyle(style);
    label->SetText("YENİ KARAKTER");
    for (int i = 0; i < 3; i++)
        World::Frame(1 / 30.0f);
    Picture gold = Graphics::WindowPicture()->Read();
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            // Dark gold up to 30% of the height, light gold from 70%, and a blend between them.
            const float up = std::clamp((float(y) / float(height) - 0.3f) / 0.4f, 0.0f, 1.0f);
            // The green of the white letters becomes the alpha, so smoothed edges turn half
            // transparent. It is read before the pixel is overwritten.
            gold.At(x, y) = {uint8_t(196 + up * 56), uint8_t(138 + up * 88), uint8_t(62 + up * 90), gold.At(x, y).G};
        }
    films.Add("arayuz/baslik_yeni_karakter", pictures, [gold](int number) {
        Picture picture = gold;
        // Divided by one less than the count, so that the last picture reaches exactly 1 and shows
        // the heading at rest, full and without shine.
        const float done = float(number) / float(pictures - 1);
        Glint(picture, done);
        Fade(picture, done * 2.5f);
        return picture;
    });
}

}

void Overlays(Films& films)
{
    Embers(films);
    Logo(films);
    Heading(films);
}

}
