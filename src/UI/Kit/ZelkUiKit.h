#pragma once

#include "Engine/Ui/Text/TextStyle.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace Zelk::Items {
class ZelkItem;
}

/// What legacy windows without a layout are built with.
namespace Zelk::UI::ZelkUiKit {

constexpr Color PanelColor{0.06f, 0.05f, 0.04f, 0.82f};                   // grounds
constexpr Color FrameColor{0.78f, 0.62f, 0.33f, 0.95f};                   // gold
constexpr Color OptionColor{245 / 255.0f, 212 / 255.0f, 122 / 255.0f};    // titles, captions of buttons

const std::shared_ptr<Engine::Ui::Font>& Font();    // of the game's texts; null: only the engine's own

/// The Turkish texts of legacy windows stand in their code. This is what the player reads, in his language.
Markup Own(const Markup& turkish);

// Of items: "#12" for one that no table knows.
Markup ItemName(int32_t excelId);
Markup ItemName(const std::shared_ptr<Items::ZelkItem>& item);    // empty for none

// New boxes. Insets of a stretched one may be negative.
Ref<Box> Rect(std::string_view name, const Ref<Box>& parent, Vec2 anchorMin, Vec2 anchorMax, Vec2 pivot, Vec2 pos, Vec2 size);
Ref<Box> Stretch(std::string_view name, const Ref<Box>& parent, float l, float r, float t, float b);

/// The game's common frames, laid over what the box shows so far: "window", "rim" (hollow), "title". None without its picture.
Ref<Image> Ornament(const Ref<Box>& on, std::string_view picture);
Ref<Image> Panel(const Ref<Box>& rt, const Color& c, bool frame);    // catches clicks; a frame brings its own ground
// Texts that wrap. What they begin with is one of our own.
Ref<Label> Text(const Ref<Box>& rt, std::string_view text, float size, const Color& color, Align align);
Ref<Label> Text(const Ref<Box>& rt, const Markup& text, float size, const Color& color, Align align);
Ref<Button> Button(std::string_view name, const Ref<Box>& parent, std::string_view label, float fontSize, const Color& textColor,
                   Ref<Label>* text = nullptr);

struct ButtonPlace {
    Vec2 corner;    // of the parent and of the button alike
    Vec2 offset, size;
    float fontSize = 13;
    std::string_view name = {};    // when it isn't named as its caption reads
    bool tight = false;            // its text may reach over the rim, and is never cut
};
Ref<UI::Button> PlacedButton(const Ref<Box>& parent, std::string_view caption, const ButtonPlace& place,
                             std::function<void()> action = {});

}
