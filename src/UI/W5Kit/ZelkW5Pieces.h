#pragma once

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <optional>

/// What a layout is mostly made of, each in one call. Rectangles count from the parent's upper left corner; the pointer passes
/// through all of them.
///
///     _score = Caption(window, "Puan", {162, 84, 158, 30}, "", {.size = 26, .color = look.gold, .spacing = 4});
///     _state = Caption(ZelkW5Ui::TR("Durum", window, 10, 84, 200, 20), "", {.align = Align::MidlineRight, .cut = true});
namespace Zelk::UI::ZelkW5Pieces {

using Engine::Rect;

struct TextLook {
    float size = 13;
    Color color = {};
    bool bold = false;
    Align align = Align::MidlineLeft;
    float spacing = 0;     // above 0: a title, in capitals
    float minSize = 0;     // above 0: a long text shrinks to it, and is then cut
    bool cut = false;      // a line ends with an ellipsis where there is no more room
    bool wraps = false;    // a paragraph
};

Ref<Box> Area(const Ref<Box>& parent, std::string_view name, const Rect& at);
Ref<Label> Caption(const Ref<Box>& box, std::string_view text, const TextLook& look = {});    // fills that box
Ref<Label> Caption(const Ref<Box>& box, const Markup& text, const TextLook& look = {});
Ref<Label> Grown(const Ref<Label>& label, const TextLook& look);    // on phones: as far as its place allows
Ref<Label> Caption(const Ref<Box>& parent, std::string_view name, const Rect& at, const auto& text, const TextLook& look = {})
{
    return Grown(Caption(Area(parent, name, at), text, look), look);
}
float WidthFor(const Ref<Label>& label, const std::vector<std::string>& texts);    // of the longest, in its letters

/// Where the letters of a button aren't the usual ones, which grow and shrink with their room.
struct ButtonLook {
    ZelkW5Button::Kind kind = ZelkW5Button::Kind::Ghost;
    float size = 0;       // 0: the usual one
    float minSize = 0;    // above 0: a long text shrinks to it
    std::optional<float> spacing = {};
    bool fills = false;    // the text takes all the room: for a single sign
};
Ref<ZelkW5Button> ButtonAt(const Ref<Box>& parent, std::string_view name, const Rect& at, std::string_view text,
                           std::function<void()> click, const ButtonLook& look = {});
void SetLetters(const ZelkW5Button& button, const ButtonLook& look);             // of one that stands
Ref<UI::Button> Close(const Ref<Box>& box, std::function<void()> click = {});    // makes that box a close button
Ref<Image> Patch(const Ref<Box>& parent, std::string_view name, const Rect& at, const Color& color);
Ref<Image> Framed(const Ref<Box>& box, const Color& frame, const Color& fill);    // returns the frame; the fill is its child "Ic"
Ref<Image> Drawn(const Ref<Box>& box, std::shared_ptr<Sprite> sprite);            // off without a sprite
void SetDrawn(const Ref<Image>& image, std::shared_ptr<Sprite> sprite);
void LayGround(const Ref<Box>& panel);    // over its shadows, so that the world hardly shines through it
Ref<Box> Solid(const Ref<Box>& box);      // a panel with that ground, which takes the pointer; returns the box
Ref<Box> Curtain(const Ref<Box>& scaled, std::string_view name, float dark);    // keeps the pointer from all that lies below
bool IsCurtain(const Node& node);
Ref<ScrollBar> Bar(const Ref<Box>& way, bool upright);    // the kit's scroll bar, filling that box

inline bool IsShown(const Ref<Box>& box) { return box && box->MyNode().Active(); }
void SetShown(const Ref<Box>& box, bool shown);    // an unset one is left alone
std::vector<Ref<Box>> ShownOf(std::initializer_list<Ref<Box>> boxes);
std::string TextOf(const Ref<Label>& label);         // what it tells; nothing while it is off
std::string ReadIfShown(const Ref<Label>& label);    // with its tags; nothing while it or its window is hidden

}

namespace Zelk::UI {

/// Makes a row, or any other box, a button that doesn't show its state. A box without a picture gets a clear one.
Ref<Button> MakeClickable(const Ref<Box>& box, std::function<void()> action);

}
