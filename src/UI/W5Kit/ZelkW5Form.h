#pragma once

#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Modal.h"

#include <functional>

namespace Zelk::Engine::Ui {
class Slider;
}

/// The pieces of a form. Each fills the box that it is given and tells what the player did. None keeps a value: the window
/// says what is shown, as often as it likes.
///
///     _sound = ZelkW5Form::CheckBox(ZelkW5Ui::TL("Ses", body, 0, 0, 20, 20), [this] { SetSound(!Sound()); });
///     _sound.Show(Sound());
namespace Zelk::UI::ZelkW5Form {

using Action = std::function<void()>;

/// A check box or a radio.
struct Mark {
    Ref<Button> button;
    Ref<Box> mark;

    void Show(bool on) const;
};
Mark CheckBox(const Ref<Box>& box, Action click);
Mark Radio(const Ref<Box>& box, const Markup& text, float textSize, Action click);

/// On or off, by a knob that slides.
struct Switch {
    Switch() = default;
    Switch(const Ref<Box>& parent, std::string_view name, const Engine::Rect& at, Action click);
    void Show(bool on) const;

    Ref<Button> button;
    Ref<Image> track;
    Ref<Box> knob;
};

/// Of whole numbers. Show a value with `SetValue(value, false)`.
Ref<Engine::Ui::Slider> Slider(const Ref<Box>& box, float min, float max, std::function<void(float)> changed);

/// Shows what is chosen, and drops a menu of the options over `root`, a scaled root.
struct Choice {
    using Options = std::function<std::vector<ZelkW5Popup::Option>()>;
    struct Place {
        float x, y, width, height;
        float textSize;
        float menuWidth;
    };
    Choice(const Ref<Box>& parent, std::string_view name, const Place& place, const Ref<Box>& root, Options options);

    Ref<ZelkW5Button> button;
    Ref<Label> value;
    Ref<Box> arrow;
};

/// The cell of a key row: shows the key, and is framed while it waits for another.
struct KeyCell {
    KeyCell(const Ref<Box>& box, float textSize, Action click);
    void Show(std::string_view key, bool waiting) const;

    Ref<Button> button;
    Ref<Label> text;
    Ref<Box> frame;
};

}
