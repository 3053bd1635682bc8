#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"

#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {
class Node;
}
namespace Zelk::Engine::Ui {
class Box;
class Graphic;
class Label;
}
namespace Zelk::UI {
class ZelkW5Button;
}

/// What a player would find wrong with texts and places. A judge names what is at fault; nothing to name is a pass:
///
///     const auto texts = Judges::TextsIn(*window);
///     Check(texts.Faults.empty(), "yazılar pencerede, kesik yok" + Judges::Named(texts.Faults));
///
/// Rectangles are in pixels of the picture, from the lower left corner.
namespace Zelk::SelfTests::Judges {

using Engine::Rect;
using Engine::Ref;
using Engine::Ui::Box;
using Engine::Ui::Label;

Rect ScreenRect(const Ref<Box>& box);                            // empty for one that is gone
Rect InkOnScreen(const Label& label);                            // around the letters, however large their box is
Rect Common(const Rect& a, const Rect& b);                       // a negative width or height is the gap between them
bool AreClear(const Rect& a, const Rect& b, float slack = 0);    // of each other
bool IsInside(const Rect& inner, const Rect& outer, float slack = 1);
bool IsOnScreen(const Ref<Box>& box, float slack = 1);    // wholly
std::string Text(const Rect& rect);                       // "x 10-250, y 40-90"

float Opacity(const Engine::Ui::Graphic& graphic);    // as effects and groups have it; its colour stays out of it
std::string Shown(const Label& label);                // in one line, without tags
bool IsSeen(const Label& label);                      // it has letters, and no group, mask or edge of the screen hides them all
size_t PicturesIn(const Engine::Node& node);          // so many are seen likewise

/// Texts that leave the panel or are cut off: "Baslik«Envanter»(kesik)".
struct Texts {
    std::vector<std::string> Faults;
    float Smallest = 999;      // letters of the screen, in pixels; single characters don't count
    std::string SmallestIs;    // and whose they are
};
Texts TextsIn(const Box& panel);
std::vector<std::string> ForeignFonts(const Engine::Node& panel);    // texts in other fonts than the kit's, hidden ones too
bool LabelFits(const Ref<UI::ZelkW5Button>& button);                 // one that isn't there or has no label does
std::string Asked();    // by the box in the middle of the screen; empty: there is none, or nothing can be read in it

/// " — a, b, c" behind a line of the report; empty for none.
std::string Named(const std::vector<std::string>& faults, size_t most = 6);
std::string Named(std::string_view what, const std::vector<std::string>& faults);    // " — taşan: a, b, c"

}
