#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::UI {

struct GuideDemo {
    std::function<void(int32_t step, float t)> Apply;    // poses all of it, whatever it showed before; t is 0 .. 1
    std::vector<float> Dur{2.8f, 2.8f, 2.8f};            // seconds of each step

    int32_t Steps() const { return int32_t(Dur.size()); }
};

/// The small animated mock-ups of the guide book. Each is a table in `Zelk/Rehber/gosterim_…`, whose rows name the pieces of
/// the kit below and how they move. Places count from the parent's upper left corner, y downwards.
namespace ZelkW5GuideDemos {

using Rect = Ref<UI::Box>;

// ---- The tables: ZelkW5GuideDemos.cpp

std::optional<GuideDemo> Build(std::string_view anim, const Rect& c,
                               bool compact);    // none for an unknown topic; a faulty table throws
GuideDemo BuildTable(std::string_view table, const Rect& c);
std::vector<std::string> Topics();

// ---- The kit: ZelkW5GuideDemos.Kit.cpp

constexpr std::array<const char*, 4> EdgeNames{"KenarU", "KenarA", "KenarL", "KenarR"};
constexpr Color InkOnGold{0.12f, 0.08f, 0.04f, 1};

float Lin(float t, float a, float b);    // from 0 at a to 1 at b
float S(float t, float a, float b);      // the same, slower towards its end
float Wave(float t, float hz);
float PressAt(float t, float at, float len);    // up to 1 and back

struct Cap {
    Rect r;
    Ref<Image> bg, edge;
    Ref<Label> t;
};
struct Btn {
    Rect r;
    Ref<Image> bg, glow;
    Ref<Label> t;
};
struct BarUi {
    Ref<Image> trough, fill;
};
struct Token {
    Rect r;
    Ref<Image> body, ring, glyph, shadow;
    Ref<Label> name;
};

// These dress a box that stands in its place already.
void Plate(const Rect& r);
void Head(const Rect& plate, std::string_view title);
Cap Key(const Rect& r, std::string_view label);
Btn Button(const Rect& r, std::string_view label, bool primary);
BarUi Bar(const Rect& r, const Color& c);
Ref<Image> Ico(const Rect& r, std::shared_ptr<Sprite> s, const Color& c = {});    // from then on placed by its middle
Token Hero(const Rect& r, const Color& c, bool monster, std::string_view label);
Ref<Image> QBtn(const Rect& r);
Ref<Image> Hand(const Rect& r);
void Screen(const Rect& r);
Ref<Image> Frame(const Rect& r);

void At(const Rect& r, Vec2 point);
void FadeR(const Rect& r, float a);
void Press(const Cap& cap, float a);
void Glow(const Btn& btn, float a);
void RippleAt(const Ref<Image>& ripple, Vec2 middle, float t);
void PopAt(const Ref<Label>& text, Vec2 middle, float k);
void LightFrame(const Ref<Image>& frame, float a);

}

}
