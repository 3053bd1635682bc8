#pragma once

#include "Engine/Ui/Selectable.h"

#include <string>

namespace Zelk::Engine::Ui {

class Box;
class Label;

/// A text that the player edits: caret, selection, copy and paste, input methods. Positions and limits count UTF-16 units.
class InputField : public Selectable,
                   public ClickHandler,
                   public BeginDragHandler,
                   public DragHandler,
                   public EndDragHandler,
                   public SubmitHandler {
public:
    enum class Content : uint8_t { Standard, Masked, Integer };    // masked: '*' for each character
    enum class Lines : uint8_t { One, ManyReturnSubmits, ManyReturnBreaks };

    const std::string& Text() const { return _text; }
    void SetText(std::string_view text, bool tell = true);    // may be longer than the limit
    Ref<Label> TextLabel() const { return _label; }           // shows the text letter by letter
    void SetTextLabel(Ref<Label> label);
    Ref<Graphic> Placeholder() const { return _placeholder; }    // shown while there is no text
    void SetPlaceholder(Ref<Graphic> placeholder);
    Ref<Box> Viewport() const { return _viewport; }    // cuts the text; a parent of the label
    void SetViewport(Ref<Box> viewport);

    Content Kind = Content::Standard;
    Lines LineMode = Lines::One;
    int CharacterLimit = 0;                                                                   // 0: none
    std::function<char32_t(std::string_view text, int position, char32_t added)> Validate;    // 0 refuses the character
    bool ReadOnly = false;
    bool RestoresOnEscape = true;    // else what was typed stays
    bool SelectsAllOnFocus = true;

    // Looks.
    std::optional<Color> CaretColor;    // else that of the text
    float CaretWidth = 1;
    float CaretBlinkRate = 0.85f;    // a second; 0: steady
    Color SelectionColor = Color::Of(168, 206, 255, 192);

    // Editing.
    bool IsFocused() const { return _focused; }
    void Activate();      // selects it and starts to edit
    void Deactivate();    // raises EndEdit
    int CaretPosition() const { return _caret; }
    void SetCaretPosition(int position);               // without a selection
    int SelectionAnchor() const { return _anchor; }    // the caret is the other end
    void SetSelection(int anchor, int caret);
    void Insert(std::string_view text);    // in place of the selection, as if typed

    Listeners<const std::string&> Changed;
    Listeners<const std::string&> EndEdit;    // left, for whatever reason
    Listeners<const std::string&> Submit;     // Return; before all updates of the frame
    Listeners<> Focused, Left;

    void Update() override;
    void Disable() override;
    void PointerDown(PointerEvent& e) override;
    void PointerClicked(PointerEvent& e) override;
    void DragBegan(PointerEvent& e) override;
    void Dragged(PointerEvent& e) override;
    void DragEnded(PointerEvent& e) override;
    void Selected() override;
    void Deselected() override;
    void Submitted() override;

private:
    std::string _text, _before;
    Ref<Label> _label;
    Ref<Graphic> _placeholder;
    Ref<Box> _viewport;
    bool _focused = false;
    int _caret = 0, _anchor = 0;
};

}
