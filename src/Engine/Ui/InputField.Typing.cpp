// What keys and input methods do to the text.

#include "Engine/Ui/InputField.h"

#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Text/Label.h"

namespace Zelk::Engine::Ui {

using namespace Base;

namespace {

bool Held(Key left, Key right) { return Input::KeyHeld(left) || Input::KeyHeld(right); }

/// AltGr comes as Control and Alt on some systems, and types letters.
bool CommandHeld()
{
    return (Held(Key::LeftControl, Key::RightControl) || Held(Key::LeftCommand, Key::RightCommand))
           && !Held(Key::LeftAlt, Key::RightAlt) && !Input::KeyHeld(Key::AltGr);
}

}

void InputField::Type()
{
    if (!Usable())
        return Deactivate();
    // Listeners to what the keys cause may destroy the field, so it is looked at through this
    // reference before members are touched again.
    const Ref<InputField> self = this;
    // Taken before the strokes, so a key that ends the composition isn't also handled as an
    // editing key. Text goes in either way.
    const bool composing = !_composition.empty();        // then keys steer the input method
    const bool justFocused = _since == Time::Frame();    // perhaps by one of these keys
    for (const Stroke& stroke : std::vector(Input::Strokes())) {
        if (!stroke.Text.empty())
            Insert(stroke.Text);
        else if (!composing && !justFocused)
            Press(stroke.Key);
        if (!self || !_focused)
            return;
    }
    if (!ReadOnly && _composition != Input::Composition()) {
        _composition = Input::Composition();
        Show();
    }
    // Runs each frame even when nothing was typed, because the caret's blinking depends on it.
    Follow();
}

void InputField::Press(Key key)
{
    const bool shift = Held(Key::LeftShift, Key::RightShift), command = CommandHeld();
    switch (key) {
    case Key::Return:
    case Key::PadEnter: PressReturn(); break;
    case Key::Escape: PressEscape(); break;
    case Key::Backspace: Erase(-1, command); break;
    case Key::Delete: Erase(1, command); break;
    case Key::Left: MoveAcross(-1, command, shift); break;
    case Key::Right: MoveAcross(1, command, shift); break;
    case Key::Up: MoveUp(1, shift); break;
    case Key::Down: MoveUp(-1, shift); break;
    case Key::Home: MoveToEnd(-1, command, shift); break;
    case Key::End: MoveToEnd(1, command, shift); break;
    case Key::A:
        if (command)
            SetSelection(0, INT32_MAX);
        break;
    case Key::C:
        if (command)
            Copy();
        break;
    case Key::X:
        // Copy refuses masked text, so cutting it would lose it. With a selection Erase ignores
        // the direction, hence 0; in a read-only field it does nothing and only the copy is made.
        if (command && Kind != Content::Masked && _caret != _anchor) {
            Copy();
            Erase(0, false);
        }
        break;
    case Key::V:
        if (command)
            Insert(Application::Clipboard());
        break;
    default: break;
    }
}

void InputField::PressReturn()
{
    if (LineMode == Lines::ManyReturnBreaks)
        return Insert("\n");
    const Ref<InputField> self = this;
    // The focus goes first, so listeners hear EndEdit and Left before Submit.
    Deactivate();
    if (self)
        Submit.Raise(std::string(_text));
}

void InputField::PressEscape()
{
    const Ref<InputField> self = this;
    // Restored before the field is left, so that EndEdit already carries the text from before the
    // edit.
    if (RestoresOnEscape)
        SetText(_before);
    if (self)
        Deactivate();
}

// ---- changes

/// As it goes in; 0 when it doesn't.
char32_t InputField::Accepted(std::string_view text, int position, char32_t added) const
{
    if (added == '\t' || (added == '\n' && LineMode == Lines::One))
        added = ' ';
    if ((added < ' ' && added != '\n') || added == 0x7F)
        return 0;
    if (Kind == Content::Integer) {
        // Nothing may stand in front of a minus, and a minus only at the start. In "-5" a 3 is
        // refused at position 0 and makes "-35" at position 1.
        const bool beforeSign = position == 0 && text.starts_with('-');
        if (beforeSign || (added == '-' ? position != 0 : added < '0' || added > '9'))
            return 0;
    }
    return Validate ? Validate(text, position, added) : added;
}

void InputField::Insert(std::string_view text)
{
    if (ReadOnly)
        return;
    while (LineMode == Lines::One && text.ends_with('\n'))    // of something copied as a whole line
        text.remove_suffix(text.ends_with("\r\n") ? 2 : 1);
    // The text as it is without the selection, so that the limit and the checks don't count what
    // is about to be replaced. Each accepted letter is added to it, and the next one is judged
    // with that in place.
    std::string whole = Utf16Substring(_text, 0, size_t(First())) + Utf16Substring(_text, size_t(Last()));
    size_t at = Utf16ToByte(whole, size_t(First()));
    const size_t from = at;
    int position = First(), length = int(Utf16Length(whole));
    for (size_t next = 0; next < text.size();) {
        const char32_t added = Accepted(whole, position, NextCodePoint(text, next));
        const int units = added > 0xFFFF ? 2 : 1;
        // Skips the letter and goes on: with a limit of 5 and a length of 4 an emoji of two units
        // is left out, but an "a" after it still fits.
        if (added == 0 || (CharacterLimit > 0 && length + units > CharacterLimit))
            continue;
        std::string letter;
        AppendUtf8(letter, added);
        whole.insert(at, letter);
        at += letter.size();
        position += units;
        length += units;
    }
    Replace(First(), Last(), whole.substr(from, at - from));
}

void InputField::Replace(int from, int to, std::string_view with)
{
    std::string text = Utf16Substring(_text, 0, size_t(from));
    text += with;
    // Measured before the rest is appended, which puts the caret right behind what was inserted.
    _caret = _anchor = int(Utf16Length(text));
    _caretSet = !_focused;
    _blinksFrom = Time::Unscaled();
    text += Utf16Substring(_text, size_t(to));
    // The caret may have moved although the text is the same, as when a selected letter is typed
    // over with itself; listeners hear nothing then.
    if (text == _text)
        return Follow();
    _text = std::move(text);
    Show();
    // Comes last and passes a copy, as a listener may set another text or destroy the field.
    Changed.Raise(std::string(_text));
}

void InputField::Erase(int way, bool word)
{
    if (ReadOnly)
        return;
    if (_anchor != _caret)
        return Replace(First(), Last(), {});
    // At either end of the text this returns the caret's own place, and nothing is removed. In
    // "one two" a word back from 7 leads to 4, so "two" goes.
    const int to = Neighbour(_caret, way, word);
    Replace(std::min(_caret, to), std::max(_caret, to), {});
}

void InputField::Copy() const
{
    if (Kind != Content::Masked && _caret != _anchor)
        Application::SetClipboard(Utf16Substring(_text, size_t(First()), size_t(Last() - First())));
}

// ---- the caret

void InputField::SelectWord(int position)
{
    // Positions count UTF-16 units, so the search runs on that form. From 5 in "one two" it finds
    // 4 to 7; between two blanks the selection is empty.
    const std::u16string text = ToUtf16(_text);
    size_t from = size_t(position), to = from;
    while (from > 0 && !IsWhiteSpace(text[from - 1]))
        from--;
    while (to < text.size() && !IsWhiteSpace(text[to]))
        to++;
    SetSelection(int(from), int(to));
}

void InputField::MoveCaret(int to, bool extend) { SetSelection(extend ? _anchor : to, to); }

void InputField::MoveAcross(int way, bool word, bool extend)
{
    // Without Shift an arrow only drops the selection, at the side it points to: from 2 to 5
    // selected, Left leads to 2 and not one further.
    if (_anchor != _caret && !extend && !word)
        MoveCaret(way < 0 ? First() : Last(), false);
    else
        MoveCaret(Neighbour(_caret, way, word), extend);
}

/// The next place for a caret: beside a letter, or where a word begins.
int InputField::Neighbour(int position, int way, bool word) const
{
    const std::u16string text = ToUtf16(_text);
    const int end = int(text.size());
    const auto blank = [&](int at) { return IsWhiteSpace(text[size_t(at)]); };
    const auto isPlace = [&](int at) {
        // The second half of a surrogate pair; a caret in front of it would split the letter.
        // Masked text has no word starts, so a step by word goes to its end and gives nothing
        // away.
        const bool insidePair = text[size_t(at)] >= 0xDC00 && text[size_t(at)] <= 0xDFFF;
        return !insidePair && (!word || (Kind != Content::Masked && blank(at - 1) && !blank(at)));
    };
    // The bounds are tested before isPlace, which reads the units on both sides. The step may lead
    // to -1 or one past the end, hence the clamp.
    do
        position += way;
    while (way != 0 && position > 0 && position < end && !isPlace(position));
    return std::clamp(position, 0, end);
}

}
