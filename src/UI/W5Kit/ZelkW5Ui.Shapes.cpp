// Pictures that are worked out, not loaded.

#include "UI/W5Kit/ZelkW5Ui.h"
#include "Base/Numbers.h"
#include "Engine/Render/Sprite.h"

#include <cmath>
#include <map>

namespace Zelk::UI::ZelkW5Ui {

using Base::Clamp01;
using Engine::Picture;
using Engine::Pixel;

namespace {

// Names texture and sprite alike. `border` is the same on all four sides: that much of the rim
// keeps its size when the sprite is stretched in slices.
std::shared_ptr<Sprite> Shape(std::string name, const std::shared_ptr<Engine::Texture>& texture, float border = 0)
{
    texture->Name = name;
    const auto sprite =
        Sprite::Of(texture, {{}, {}, texture->Size().X, texture->Size().Y}, {0.5f, 0.5f}, 100, {border, border, border, border});
    sprite->Name = std::move(name);
    return sprite;
}

std::shared_ptr<Sprite> Shape(std::string name, Picture picture, float border = 0)
{
    return Shape(std::move(name), std::make_shared<Engine::Texture>(std::move(picture)), border);
}

/// A square whose edges fade out over 24 pixels; it stretches to any size.
std::shared_ptr<Sprite> Cushion(std::string name, uint8_t light)
{
    // 8 solid and 24 fading pixels make 32, half the side. In column 0 the distance beyond the
    // solid part is 31.5 - 8 = 23.5, so d is 0.98 and the alpha rounds to 0: the picture ends
    // without a visible edge. Taking the length of both distances rounds the corners.
    constexpr int side = 64;
    constexpr float middle = 31.5f, solid = 8, fading = 24;
    Picture picture(side, side);
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++) {
            const Vec2 outside{std::max(0.0f, std::fabs(float(x) - middle) - solid),
                               std::max(0.0f, std::fabs(float(y) - middle) - solid)};
            const float d = std::min(1.0f, outside.Length() / fading);
            picture.At(x, y) = {light, light, light, uint8_t(std::lround(Clamp01(1 - (3 * d * d - 2 * d * d * d)) * 255))};
        }
    // The border equals the fading rim, so stretching touches the solid 16 pixels in the middle
    // and leaves the softness at its own width.
    return Shape(std::move(name), std::move(picture), fading);
}

/// A spiral with a tail, put together from dots.
Picture DrawCurl()
{
    constexpr int width = 256, height = 128;
    std::vector<float> cover(size_t(width * height));
    // Keeps the larger cover instead of adding, so overlapping dots do not thicken the soft rim.
    // The loop limits are cut to the picture, since a dot may reach past it and would otherwise
    // write outside `cover`.
    const auto dot = [&](float x, float y, float r) {
        const int left = std::max(0, int(x - r - 2)), right = std::min(width - 1, int(x + r + 2));
        const int low = std::max(0, int(y - r - 2)), high = std::min(height - 1, int(y + r + 2));
        for (int py = low; py <= high; py++)
            for (int px = left; px <= right; px++) {
                float& cell = cover[size_t(py * width + px)];
                cell = std::max(cell, Clamp01(r - Vec2{float(px) - x, float(py) - y}.Length() + 0.5f));
            }
    };
    constexpr float turns = 10.053097f;    // 3.2 half circles
    // The radius grows from 6 to about 81 while the dots grow too. At the outer end a step of 0.01
    // moves about 0.8 pixels, close enough for the dots to run together.
    for (float a = 0; a < turns; a += 0.01f) {
        const float k = 7.5f * a + 6;
        dot(70 + k * std::cos(a), 64 + k * std::sin(a), 0.35f * a + 3.2f);
    }
    // The tail thins out from a radius of about 4.4 to 1.2 and bends slightly on its way.
    for (float x = 100; x < 252; x += 0.5f) {
        const float u = (x - 70) / 182;
        dot(x, 64 - 6 * std::sin(float(M_PI) * u) - 2 * (1 - u), 5 - 3.8f * Clamp01(u));
    }
    Picture picture(width, height);
    for (size_t i = 0; i < cover.size(); i++)
        picture.Pixels[i] = {255, 255, 255, uint8_t(cover[i] * 255)};
    return picture;
}

}

const std::shared_ptr<Sprite>& White()
{
    // Made on the first call and shared from then on: whoever changes this sprite changes it for
    // all its users.
    static const auto sprite = Shape("W5Beyaz", Picture(4, 4, {255, 255, 255, 255}));
    return sprite;
}

const std::shared_ptr<Sprite>& SoftShadow()
{
    static const auto sprite = Cushion("W5Golge", 0);
    return sprite;
}

const std::shared_ptr<Sprite>& SoftGlow()
{
    static const auto sprite = Cushion("W5Isima", 255);
    return sprite;
}

std::shared_ptr<Sprite> Round(std::string name, int n, float inner)
{
    // The radius stays a pixel short of the half side to leave room for the soft rim. With n = 256
    // it is 127 around the middle 127.5, and the outermost pixels come out clear.
    const float radius = float(n) / 2 - 1, middle = float(n - 1) / 2;
    std::vector<uint8_t> alpha;
    alpha.reserve(size_t(n * n));
    for (int y = 0; y < n; y++)
        for (int x = 0; x < n; x++) {
            const float d = Vec2{float(x) - middle, float(y) - middle}.Length();
            // `inner` is a share of the radius. A disc skips the inner rim, because with an odd
            // `n` the pixel at distance 0 would come out half clear.
            const float outer = Clamp01(radius - d + 0.5f), edge = inner > 0 ? Clamp01(d - radius * inner + 0.5f) : 1;
            alpha.push_back(uint8_t(outer * edge * 255));
        }
    if (n > 256) {    // a megabyte with colours, and too large to be drawn together with others anyway
        const auto texture = std::make_shared<Engine::Texture>(n, n, Engine::Texture::Format::Alpha);
        texture->SetAlpha(0, 0, n, n, alpha);
        return Shape(std::move(name), texture);
    }
    // Clear pixels are white as well, so smoothing between neighbours brings no dark rim.
    Picture picture(n, n, {255, 255, 255, 0});
    for (size_t i = 0; i < alpha.size(); i++)
        picture.Pixels[i].A = alpha[i];
    return Shape(std::move(name), std::move(picture));
}

const std::shared_ptr<Sprite>& Circle()
{
    static const auto sprite = Round("W5Daire", 256, 0);
    return sprite;
}

const std::shared_ptr<Sprite>& Ring(int innerPct)
{
    // Each new percentage adds a 512 pixel ring that stays in the map, so callers should keep to a
    // few values. Entries of a std::map do not move when others are added, which keeps returned
    // references valid. Ring(80) has a radius of 255 and a hole of 204.
    static std::map<int, std::shared_ptr<Sprite>> rings;
    std::shared_ptr<Sprite>& ring = rings[innerPct];
    if (!ring)
        ring = Round("W5Halka" + std::to_string(innerPct), 512, float(innerPct) / 100);
    return ring;
}

const std::shared_ptr<Sprite>& Fade()
{
    static const auto sprite = [] {
        constexpr int width = 64;
        Picture picture(width, 1);
        // Dividing by width - 1 lets the last pixel reach 0: x = 0 gives 255, x = 21 gives 170, x
        // = 63 gives 0.
        for (int x = 0; x < width; x++)
            picture.At(x, 0) = {255, 255, 255, uint8_t(std::lround((1 - float(x) / (width - 1)) * 255))};
        return Shape("W5Solma", std::move(picture));
    }();
    return sprite;
}

const std::shared_ptr<Sprite>& Curl()
{
    static const auto sprite = Shape("W5Bulut", DrawCurl());
    return sprite;
}

}
