/*
 * Keeps a field's text, selection and focus, and turns pointer events into caret moves. Selected
 * makes a field the one that is edited, and from then on TypeAll gives it the keys once a frame,
 * after the events of pointers and keys. All ways out lead through End, which drops the
 * composition and raises the closing events. Positions are UTF-16 units throughout, and changes
 * end in Show or Follow, which bring the display up to date.
 */
#include "Engine/Ui/InputField.h"

#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Text/Label.h"

namespace Zelk::Engine::Ui {

namespace {

// The field that gets the keys. Selected sets it and End clears it.
Ref<InputField> edited;

const FrameStep typingStep("Ui events", "Text fields", {.After = "Pointers and keys"}, &InputField::TypeAll);

/// The keys of this frame are meant for the field, though it may be left before the others look.
void KeepFrame(const InputField& field)
{
    // Only the first call in a frame counts. TypeAll makes it before the keys are handled, so
    // TypedText tells whether there was text before they changed it.
    if (const Ref<EventSystem> events = EventSystem::Current(); events && events->TypedFrame != Time::Frame()) {
        events->TypedFrame = Time::Frame();
        events->TypedText = !field.Text().empty();
    }
}

}

void InputField::TypeAll()
{
    if (const Ref<InputField> field = edited) {
        KeepFrame(*field);
        Base::Guard::Run("InputField", [&] { field->Type(); });
    }
}

// ---- the text

void InputField::SetText(std::string_view text, bool tell)
{
    if (text == _text)
        return;
    _text = text;
    const int end = int(Base::Utf16Length(_text));
    _caret = std::min(_caret, end);
    _anchor = std::min(_anchor, end);
    Show();
    if (tell)
        Changed.Raise(std::string(_text));
}

void InputField::SetTextLabel(Ref<Label> label)
{
    _label = label;
    Show();
}

void InputField::SetPlaceholder(Ref<Graphic> placeholder)
{
    _placeholder = placeholder;
    Show();
}

Ref<Box> InputField::Viewport() const { return _label ? _label->Box().Parent() : nullptr; }

void InputField::SetSelection(int anchor, int caret)
{
    const int end = int(Base::Utf16Length(_text));
    // Clamping lets callers pass INT32_MAX for the end. The anchor may lie behind the caret.
    _anchor = std::clamp(anchor, 0, end);
    _caret = std::clamp(caret, 0, end);
    _caretSet = !_focused;
    _blinksFrom = Time::Unscaled();
    Follow();
}

// ---- the focus

void InputField::Selected()
{
    Selectable::Selected();
    if (_focused || !Usable())
        return;
    _focused = true;
    edited = this;
    _since = Time::Frame();
    _before = _text;
    // A caret placed while the field had no focus is kept instead of selecting everything; the
    // next line uses that wish up.
    if (SelectsAllOnFocus && !_caretSet)
        SetSelection(0, INT32_MAX);
    _caretSet = false;
    _blinksFrom = Time::Unscaled();
    if (!ReadOnly)
        Input::StartTextInput({});    // the first letters may come before it is drawn, which tells the place
    Show();
    Focused.Raise();
}

void InputField::Deselected()
{
    Selectable::Deselected();
    End();
}

Ref<InputField> InputField::Current()
{
    const Ref<EventSystem> events = EventSystem::Current();
    const Ref<Node> selected = events ? events->SelectedNode() : nullptr;
    return selected ? selected->Find<InputField>() : nullptr;
}

void InputField::Deactivate()
{
    const Ref<EventSystem> events = EventSystem::Current();
    // Losing the selection leads to Deselected and so to End; the call below then finds the focus
    // gone and does nothing.
    if (events && events->SelectedNode() == Ref<Node>(&MyNode()))
        events->Select({});
    End();
}

void InputField::End()
{
    if (!_focused)
        return;
    // Cleared before anything is raised, so a listener that leaves the field again doesn't end it
    // twice. Show also relies on it to hide the marks.
    _focused = false;
    _composition.clear();
    _toldPlace.reset();
    // Another field may have taken over by now, and its text input must not be stopped.
    if (edited == this) {
        KeepFrame(*this);
        edited = nullptr;
        Input::StopTextInput();
    }
    Show();
    const Ref<InputField> self = this;
    EndEdit.Raise(std::string(_text));
    if (self)
        Left.Raise();
}

void InputField::Enable()
{
    Selectable::Enable();
    Show();
}

void InputField::Disable()
{
    End();
    Selectable::Disable();
}

// ---- the pointer

void InputField::PointerDown(PointerEvent& e)
{
    // Noted before the base class handles the press, which may give the field its focus.
    const bool wasFocused = _focused;
    Selectable::PointerDown(e);
    if (wasFocused && _focused && !ReadOnly)
        Input::StartTextInput(_toldPlace.value_or(Rect()));    // the player may have put the screen's keyboard away
    // A press that brings the focus leaves the selection of everything in place.
    if (e.Button != PointerButton::Left || !_focused || (!wasFocused && SelectsAllOnFocus))
        return;
    const bool extends = wasFocused && (Input::KeyHeld(Key::LeftShift) || Input::KeyHeld(Key::RightShift));
    if (SelectsAllOnPress && !extends)
        SetSelection(0, INT32_MAX);
    else
        MoveCaret(PositionAt(e.Position), extends);
}

void InputField::PointerClicked(PointerEvent& e)
{
    if (e.Button != PointerButton::Left || !_focused || e.Clicks < 2)
        return;
    if (e.Clicks > 2 || Kind == Content::Masked)
        SetSelection(0, INT32_MAX);
    else
        SelectWord(PositionAt(e.Position));
}

/// Where a press selects all, a pointer that rolls on it drops nothing of that.
void InputField::DragBegan(PointerEvent& e)
{
    // The anchor goes where the button went down, as the pointer may have moved on before the drag
    // was noticed.
    if (e.Button == PointerButton::Left && _focused && !SelectsAllOnPress)
        MoveCaret(PositionAt(e.PressPosition), false);
}

void InputField::Dragged(PointerEvent& e)
{
    if (e.Button == PointerButton::Left && _focused && !SelectsAllOnPress)
        MoveCaret(PositionAt(e.Position), true);
}

}
