/*
 * Judges how an icon was shaded by comparing two pictures of it pixel by pixel. Icon cuts the icon
 * out of a frame; Compare runs each channel of the plain cut through a formula and averages how
 * far the later cut is from that prediction. Pixels under the texts, at the border or near an edge
 * of the sweep are left out, so they sway no mean. ReadGrey works apart from these, on a patch
 * that should be one flat grey.
 */
#include "SelfTests/Hud/SlotPixels.h"

#include "SelfTests/Judges.h"

#include <cmath>
#include <numbers>

namespace Zelk::SelfTests::SlotPixels {

using Engine::Pixel;

namespace {

/// Shares of the icon, from its lower left corner.
bool IsText(float x, float y) { return y > 0.7f || (std::abs(x - 0.5f) < 0.25f && std::abs(y - 0.5f) < 0.22f); }

bool IsIn(const Sweep& sweep, float x, float y)
{
    constexpr float blurred = 8;    // degrees beside an edge of the sweep
    if (sweep.Shown == Part::Whole)
        return true;
    // With x given before y, 0° is the top and the angle grows clockwise. For Left = 0.25 the edge
    // is at 270°: Passed keeps about 8° to 262°, Left about 278° to 352°.
    float angle = std::atan2(x - 0.5f, y - 0.5f) * 180 / std::numbers::pi_v<float>;
    angle += angle < 0 ? 360 : 0;
    const float edge = (1 - sweep.Left) * 360;
    if (std::abs(angle - edge) < blurred || angle < blurred || angle > 360 - blurred)
        return false;
    return (angle >= edge) == (sweep.Shown == Part::Left);
}

constexpr float BlackAlpha = 100 / 255.0f, FanAlpha = 0.5f;                // over what can't be used, and over the time left
constexpr float WashColor[] = {233, 254, 187}, WashAlpha = 80 / 255.0f;    // during a cooldown

float Channel(const Pixel& pixel, int channel) { return channel == 0 ? pixel.R : channel == 1 ? pixel.G : pixel.B; }

}

float Light(const Pixel& pixel) { return 0.299f * pixel.R + 0.587f * pixel.G + 0.114f * pixel.B; }

Picture Icon(const Engine::Ui::Box& box, const Picture& frame)
{
    // Rounding inwards keeps only pixels wholly inside the box: X 10.3 and Right 50.8 give x = 11
    // and a width of 39.
    const Engine::Rect area = Judges::ScreenRect(Engine::Ui::Box::Of(box.MyNode()));
    const int x = int(std::ceil(area.X)), y = int(std::ceil(area.Y));
    return frame.Part(x, y, int(std::floor(area.Right())) - x, int(std::floor(area.Top())) - y);
}

float Same(float value, int) { return value; }
float Black(float value, int) { return value * (1 - BlackAlpha); }

// Decodes sRGB to linear light, dims there and encodes again. White ends near 205 this way, while
// Black gives 155.
float BlackInLight(float value, int)
{
    const float share = value / 255,
                light = (share <= 0.04045f ? share / 12.92f : std::pow((share + 0.055f) / 1.055f, 2.4f)) * (1 - BlackAlpha);
    return 255 * (light <= 0.0031308f ? light * 12.92f : 1.055f * std::pow(light, 1 / 2.4f) - 0.055f);
}

float Wash(float value, int channel) { return value + WashAlpha * (WashColor[channel] - value); }

float WashInShade(float value, int channel) { return Wash(value, channel) * (1 - FanAlpha); }

Seen Compare(const Picture& plain, const Picture& now, const Formula& formula, Sweep sweep)
{
    constexpr int border = 2, channels = 3;
    Seen seen;
    for (int y = border; y < plain.Height - border; y++)
        for (int x = border; x < plain.Width - border; x++) {
            const float across = (float(x) + 0.5f) / float(plain.Width), up = (float(y) + 0.5f) / float(plain.Height);
            if (IsText(across, up) || !IsIn(sweep, across, up))
                continue;
            // Both cuts are read at the same coordinates, so now must be at least as large as
            // plain.
            const Pixel &a = plain.At(x, y), &b = now.At(x, y);
            for (int channel = 0; channel < channels; channel++) {
                const float before = Channel(a, channel), after = Channel(b, channel), wanted = formula(before, channel);
                seen.Error += std::abs(after - wanted) / channels;
                seen.Difference += std::abs(after - before) / channels;
                seen.Predicted += std::abs(wanted - before) / channels;
            }
            seen.Plain += Light(a);
            seen.Light += Light(b);
            seen.Chroma += float(std::max({b.R, b.G, b.B}) - std::min({b.R, b.G, b.B}));
            seen.Redder += float((b.R - b.G) - (a.R - a.G));
            seen.Clipped += std::max({b.R, b.G, b.B}) > 253;
            seen.Count++;
        }
    // Sums become means here, while Clipped and Count stay counts. Dividing by at least 1 leaves
    // the means at 0 when no pixel was counted.
    for (float* const sum :
         {&seen.Error, &seen.Difference, &seen.Predicted, &seen.Plain, &seen.Light, &seen.Chroma, &seen.Redder})
        *sum /= float(std::max(seen.Count, 1));
    return seen;
}

Seen Measure(const Picture& icon) { return Compare(icon, icon, &Same); }

Grey ReadGrey(const Picture& patch)
{
    constexpr int slack = 2;
    Grey grey{.Centre = patch.At(patch.Width / 2, patch.Height / 2)};
    const auto isOff = [](uint8_t channel) { return std::abs(channel - GreyWanted) > slack; };
    for (int y = 0; y < patch.Height; y++)
        for (int x = 0; x < patch.Width; x++) {
            const Pixel& pixel = patch.At(x, y);
            // A pixel counts once, however many of its channels are off; 126 to 130 passes.
            grey.Wrong += isOff(pixel.R) || isOff(pixel.G) || isOff(pixel.B);
            grey.Green += pixel.G;
            grey.Count++;
        }
    grey.Green /= float(std::max(grey.Count, 1));
    return grey;
}

}
