#pragma once

#include "Engine/Render/Picture.h"
#include "SelfTests/Scenario.h"

#include <functional>

/// How brightly a shortcut's icon is drawn. Its key, its number and its edge don't count.
///
///     const Picture ready = SlotPixels::Icon(*slot, frame);
///     const Seen dimmed = SlotPixels::Compare(ready, SlotPixels::Icon(*slot, later), &SlotPixels::Same);
namespace Zelk::SelfTests::SlotPixels {

using Engine::Picture;

Picture Icon(const Engine::Ui::Box& box, const Picture& frame);
float Light(const Engine::Pixel& pixel);    // 0 .. 255

/// A cooldown sweeps over the icon, clockwise from the top: a part of it has passed, the rest is still dark.
enum class Part { Whole, Passed, Left };
struct Sweep {
    Part Shown = Part::Whole;
    float Left = 0;    // share of the cooldown
};

/// What becomes of a channel of the plain icon, 0 .. 255.
using Formula = std::function<float(float value, int channel)>;
float Same(float value, int channel);
float Black(float value, int channel);           // what can't be used, in the legacy look
float BlackInLight(float value, int channel);    // the same shade, if light itself were mixed
float Wash(float value, int channel);            // during a cooldown there
float WashInShade(float value, int channel);

struct Seen {
    float Error = 0;         // mean distance from the formula
    float Difference = 0;    // from the plain icon
    float Predicted = 0;     // that the formula wants
    float Light = 0;         // mean brightness
    float Plain = 0;         // that of the plain icon, there
    float Chroma = 0;        // how far the strongest channel is above the weakest
    float Redder = 0;        // by how much red has gained on green
    int32_t Clipped = 0;     // pixels with a channel at its end
    int32_t Count = 0;       // of pixels
};
Seen Compare(const Picture& plain, const Picture& now, const Formula& formula, Sweep sweep = {});
Seen Measure(const Picture& icon);    // by itself

constexpr int GreyWanted = 128;
/// A flat grey that should be seen as it is.
struct Grey {
    Engine::Pixel Centre;
    float Green = 0;    // mean
    int32_t Wrong = 0, Count = 0;
    bool IsClean() const { return Count > 0 && Wrong <= Count / 100; }
};
Grey ReadGrey(const Picture& patch);

}
