#pragma once

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Text/TextStyle.h"
#include "UI/Social/Comrades.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Theme.h"

#include <functional>
#include <memory>
#include <string_view>

namespace Zelk::UI {
class ZelkW5Overlay;
}

/// What the login screens are drawn with, in units of a screen 1080 high. Boxes are placed with ZelkW5Ui.
namespace Zelk::UI::LoginKit {

constexpr Color CBody = ZelkW5Theme::H("#D8CBB0");       // texts
constexpr Color CStrong = ZelkW5Theme::H("#F2E6CC");     // messages, what the player types
constexpr Color CCaption = ZelkW5Theme::H("#9C8F78");    // notes beside a title
constexpr Color CH2 = ZelkW5Theme::H("#E8B04A");         // headings
constexpr Color CH3 = ZelkW5Theme::H("#C9A66B");         // smaller ones, and icons
constexpr Color CLine = ZelkW5Theme::H("#6B5A44");       // frames
constexpr Color CDim = ZelkW5Theme::H("#7A6F5E");
constexpr Color CStripe = ZelkW5Theme::H("#E8B04A");    // what is chosen or has the focus
constexpr Color CBad = ZelkW5Theme::H("#E07060");
constexpr Color CGround = ZelkW5Theme::H("#14110E");    // of fields

const ZelkW5Kit& Kit();    // the screens are only built when there is one

Ref<Box> Full(std::string_view n, const Ref<Box>& p);
Ref<Box> Band(std::string_view n, const Ref<Box>& p, Vec2 from, Vec2 to, Vec2 size);    // along the edge between these corners

// Pictures. `ppu`: how much narrower than usual borders are.
Ref<Image> Img(const Ref<Box>& r, std::shared_ptr<Sprite> s, const Color& c = {}, float ppu = 1);
Ref<Image> Img(const Ref<Box>& r, const Color& c);
Ref<Image> Picture(const Ref<Box>& r, std::shared_ptr<Sprite> s = {}, const Color& c = {});    // keeps its proportions
void Shade(const Ref<Box>& r, float alpha, bool darkAtBottom);
void ShadeH(const Ref<Box>& r, float alpha, bool darkAtRight);
using Comrades::Portrait;

// Texts: one line, unless wrapped.
Ref<Label> T(const Ref<Box>& r, std::string_view s, float size, const Color& c = CBody, Align a = Align::Center,
             bool bold = false);
Ref<Label> H3(const Ref<Box>& r, std::string_view s, Align a);
Ref<Label> Gold(const Ref<Label>& t, float outline, float spacing, bool gradient = true);
Ref<Label> NameFont(const Ref<Label>& t);
void Soft(const Ref<Label>& t, float a);
void Wrapped(const Ref<Label>& t, float smallest, float largest);

// Framed pieces.
void Plate(const Ref<Box>& r);                                   // a window without a title
Ref<Label> Window(const Ref<Box>& r, std::string_view title);    // returns the note at the right of the title
Ref<Image> PlateOf(const Ref<Box>& window);                      // its ground as it is seen
Ref<Box> BottomBar(const Ref<Box>& p);
void Emblem(const Ref<Box>& p);

// Controls.
using Action = std::function<void()>;
Ref<Box> KitScaled(const Engine::Template& control, const Ref<Box>& p, Vec2 anchor, Vec2 pos, Vec2 size, std::string_view name,
                   Vec2 pivot = {0.5f, 0.5f});
Ref<Button> Primary(const Ref<Box>& p, std::string_view label, Vec2 anchor, Vec2 pos, Vec2 size, Action a,
                    Vec2 pivot = {0.5f, 0.5f});
Ref<Box> Frame(const Ref<Button>& primary);    // of the whole control
void FitButton(const Ref<Button>& b);          // as wide as its text needs, but never narrower than it was made
Ref<Button> Ghost(const Ref<Box>& r, std::string_view label, Action a, std::shared_ptr<Sprite> icon = {});
Ref<InputField> TextInput(const Ref<Box>& r, std::string_view placeholder, bool password, std::shared_ptr<Sprite> icon = {});
Ref<ZelkW5Overlay> Overlay(const Ref<Box>& r, std::string_view intro, std::string_view loop, int32_t width, int32_t height);

/// A row of a list, which can be chosen.
struct Row {
    Ref<Box> r;
    Ref<Image> active;    // all over it
    Ref<Image> stripe;    // at its left edge
    Ref<Box> edge;        // its glow; may be missing

    static Row Make(const Ref<Box>& r, float alpha, float stripeInset, Action a);
    void SetChosen(bool chosen) const;
};

}
