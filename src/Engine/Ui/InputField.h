#pragma once

#include "Engine/Ui/Selectable.h"

#include <string>

namespace Zelk::Engine {
enum class Key : int16_t;
}

namespace Zelk::Engine::Ui {

class Box;
class Label;

/// A text that the player edits: caret, selection, copy and paste, input methods. Positions and limits count UTF-16 units.
/// It is edited as long as it is the selected node.
class InputField : public Selectable, public ClickHandler, public BeginDragHandler, public DragHandler {
public:
    enum class Content : uint8_t { Standard, Masked, Integer };    // masked: '*' for each character
    enum class Lines : uint8_t { One, ManyReturnSubmits, ManyReturnBreaks };

    const std::string& Text() const { return _text; }
    void SetText(std::string_view text, bool tell = true);    // may be longer than the limit
    Ref<Label> TextLabel() const { return _label; }           // shows the text letter by letter
    void SetTextLabel(Ref<Label> label);
    Ref<Graphic> Placeholder() const { return _placeholder; }    // shown while there is no text
    void SetPlaceholder(Ref<Graphic> placeholder);
    Ref<Box> Viewport() const;    // cuts the text, which scrolls in it: the parent of the label

    Content Kind = Content::Standard;
    Lines LineMode = Lines::One;
    int CharacterLimit = 0;                                                                   // 0: none
    std::function<char32_t(std::string_view text, int position, char32_t added)> Validate;    // 0 refuses the character
    bool ReadOnly = false;
    bool RestoresOnEscape = true;      // else what was typed stays
    bool SelectsAllOnFocus = true;     // unless the caret was set since it was left
    bool SelectsAllOnPress = false;    // each time, so that a figure is replaced

    // Looks.
    std::optional<Color> CaretColor;    // else that of the text
    float CaretWidth = 1;
    float CaretBlinkRate = 0.85f;    // a second; 0: steady
    Color SelectionColor = Color::Of(168, 206, 255, 192);

    // Editing.
    static Ref<InputField> Current();    // the selected one, whether it has the focus or not; null: none
    bool IsFocused() const { return _focused; }
    void Activate() { Select(); }
    void Deactivate();
    int CaretPosition() const { return _caret; }
    void SetCaretPosition(int position) { SetSelection(position, position); }
    int SelectionAnchor() const { return _anchor; }    // the caret is the other end
    void SetSelection(int anchor, int caret);
    void Insert(std::string_view text);    // in place of the selection, as if typed

    Listeners<const std::string&> Changed;
    Listeners<> Focused, Left;
    Listeners<const std::string&> EndEdit;    // left, for whatever reason
    Listeners<const std::string&> Submit;     // Return, once it is left; before all updates of the frame

    void Enable() override;
    void Disable() override;
    void PointerDown(PointerEvent& e) override;
    void PointerClicked(PointerEvent& e) override;
    void DragBegan(PointerEvent& e) override;
    void Dragged(PointerEvent& e) override;
    void Selected() override;
    void Deselected() override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Selectable::Fields(visit);
        visit("text", &InputField::_text);
        visit("label", &InputField::_label);
        visit("placeholder", &InputField::_placeholder);
        visit("kind", &InputField::Kind);
        visit("lines", &InputField::LineMode);
        visit("limit", &InputField::CharacterLimit);
        visit("readOnly", &InputField::ReadOnly);
        visit("restoresOnEscape", &InputField::RestoresOnEscape);
        visit("selectsAllOnFocus", &InputField::SelectsAllOnFocus);
        visit("selectsAllOnPress", &InputField::SelectsAllOnPress);
        visit("caretColor", &InputField::CaretColor);
        visit("caretWidth", &InputField::CaretWidth);
        visit("caretBlinkRate", &InputField::CaretBlinkRate);
        visit("selectionColor", &InputField::SelectionColor);
    }

    static void TypeAll();    // a step of the frame

private:
    class Marks;

    // The keyboard: InputField.Typing.cpp
    void Type();
    void Press(Key key);
    void PressReturn();
    void PressEscape();
    char32_t Accepted(std::string_view text, int position, char32_t added) const;
    void Replace(int from, int to, std::string_view with);
    void Erase(int way, bool word);
    void Copy() const;
    void SelectWord(int position);
    void MoveCaret(int to, bool extend);
    void MoveAcross(int way, bool word, bool extend);
    int Neighbour(int position, int way, bool word) const;

    // What is seen: InputField.Drawing.cpp
    void MoveToEnd(int way, bool ofAll, bool extend);
    void MoveUp(int way, bool extend);
    void Show();
    void Follow();
    void Scroll(const Rect& caret);
    void ShowMarks(const Rect& caret);
    void TellInputMethod(const Rect& caret);
    int CharacterAt(int position) const;    // of the label
    int PositionOf(int character) const;
    int PositionAt(const Vec2& screen) const;

    int First() const { return std::min(_anchor, _caret); }    // of the selection
    int Last() const { return std::max(_anchor, _caret); }
    void End();

    std::string _text, _before;    // now, and as the player found it
    std::string _composition;
    Ref<Label> _label;
    Ref<Graphic> _placeholder;
    Ref<Marks> _marks;
    bool _focused = false;
    int64_t _since = 0;    // frame
    int _caret = 0, _anchor = 0;
    bool _caretSet = false;    // by the owner, since it was left
    double _blinksFrom = 0;
    Vec2 _home, _scrolledTo;    // places of the label: its owner's, and the last one given
    std::optional<Rect> _toldPlace;
};

}
