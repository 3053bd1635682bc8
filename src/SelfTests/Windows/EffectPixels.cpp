/*
 * Judges an effect by the pixels in its own texture: the picture is read once per call, then
 * either its pixels are counted against thresholds or its corners and centre are sampled. Without
 * an effect or a texture the picture is empty, so the counts come out as 0.
 */
#include "SelfTests/Windows/EffectPixels.h"

#include "Engine/Render/RenderTexture.h"
#include "UI/W5Fx/ZelkW5UiHox.h"

#include <algorithm>

namespace Zelk::SelfTests::EffectPixels {

using Engine::Picture;

namespace {

Picture Read(const Ref<ZelkW5UiHox>& effect) { return effect && effect->Texture() ? effect->Texture()->Read() : Picture(); }
uint8_t Brightest(const Pixel& pixel) { return std::max({pixel.R, pixel.G, pixel.B}); }

}

int32_t Drawn(const Ref<ZelkW5UiHox>& effect)
{
    constexpr uint8_t faint = 15;
    // Alpha counts like a colour here: (0, 0, 0, 16) is drawn, (15, 15, 15, 15) is not.
    return int32_t(std::ranges::count_if(Read(effect).Pixels,
                                         [](const Pixel& pixel) { return std::max(Brightest(pixel), pixel.A) > faint; }));
}

int32_t OpaqueBlack(const Ref<ZelkW5UiHox>& effect)
{
    constexpr uint8_t opaque = 250, black = 25;
    return int32_t(std::ranges::count_if(Read(effect).Pixels,
                                         [](const Pixel& pixel) { return pixel.A >= opaque && Brightest(pixel) < black; }));
}

Edge Corners(const Ref<ZelkW5UiHox>& effect)
{
    constexpr int side = 3;
    const Picture picture = Read(effect);
    Edge edge{{0, 0, 0, 0}, {0, 0, 0, 0}};
    // A width of 0 would otherwise make the right-hand corner start at -3.
    if (picture.Width < side || picture.Height < side)
        return edge;
    // With a width of 64 the corners start at 0 and 61, and i = 5 is the offset (2, 1).
    for (const int left : {0, picture.Width - side})
        for (const int bottom : {0, picture.Height - side})
            for (int i = 0; i < side * side; i++) {
                const Pixel& pixel = picture.At(left + i % side, bottom + i / side);
                edge.Corner = {std::max(edge.Corner.R, pixel.R), std::max(edge.Corner.G, pixel.G),
                               std::max(edge.Corner.B, pixel.B), std::max(edge.Corner.A, pixel.A)};
            }
    edge.Centre = picture.At(picture.Width / 2, picture.Height / 2);
    return edge;
}

}
