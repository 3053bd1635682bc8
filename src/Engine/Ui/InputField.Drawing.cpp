// How the text lies in its label: caret, selection and scrolling.

#include "Engine/Ui/InputField.h"

#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Quads.h"
#include "Engine/Ui/Text/Label.h"

namespace Zelk::Engine::Ui {

using namespace Base;

/// The caret, or what is selected. It lies where the label does, behind it.
class InputField::Marks : public Graphic {
public:
    std::vector<Rect> Areas;

protected:
    void Draw(Quads& quads) override
    {
        for (const Rect& area : Areas)
            quads.Add(area);
    }
};

namespace {

// Counts code points, which is how the label numbers its characters. An emoji outside the basic
// plane is one here, but two units in a caret position and four bytes in the text.
int Characters(std::string_view text)
{
    int count = 0;
    for (size_t at = 0; at < text.size(); count++)
        NextCodePoint(text, at);
    return count;
}

int LineOf(const TextLayout& layout, int character)
{
    return size_t(character) < layout.Characters.size() ? layout.Characters[size_t(character)].Line
                                                        : int(layout.Lines.size()) - 1;
}

/// Where a caret before this character stands on a line.
float EdgeOf(const Label& label, int line, int character)
{
    // A caret at a break stands behind the letter before it, since the break itself has no useful
    // box. In "ab\ncd" both 2 and 3, asked for on the first line, give the right edge of "b". On
    // an empty line it is the line's own left edge.
    const TextLayout::Line& l = label.Layout().Lines[size_t(line)];
    const auto breaks = [&](int at) { return label.Layout().Characters[size_t(at)].Code == '\n'; };
    if (character > l.First && breaks(character - 1))
        character--;
    if (character < l.End && !breaks(character))
        return label.BoxOf(character).X;
    return character > l.First ? label.BoxOf(character - 1).Right() : label.BoxOfLine(line).X;
}

struct Span {
    float From, To;
    float Length() const { return To - From; }
};

/// How far a text moves so that the caret is seen: not at all when it fits, else without leaving room at its ends.
float ScrollBy(float now, const Span& text, const Span& caret, const Span& view)
{
    // Leaving here also keeps the bounds of the clamp in order. With a view of 0 to 100, a text of
    // 0 to 150 and a caret at 120 to 122, the clamp allows -50 to 0 and the caret then asks for
    // -22.
    if (text.Length() <= view.Length())
        return 0;
    now = std::clamp(now, view.To - text.To, view.From - text.From);
    return std::max(std::min(now, view.To - caret.To), view.From - caret.From);
}

}

// ---- positions: units of the text, characters of the label, pixels

int InputField::CharacterAt(int position) const
{
    // Goes from units to bytes to code points, and PositionOf goes back. With an emoji of two
    // units between "a" and "b", position 3 is character 2.
    return Characters(std::string_view(_text).substr(0, Utf16ToByte(_text, size_t(position))));
}

int InputField::PositionOf(int character) const
{
    size_t at = 0;
    while (character-- > 0 && at < _text.size())
        NextCodePoint(_text, at);
    return int(Utf16Length(std::string_view(_text).substr(0, at)));
}

// Without a label, or where the screen position has no counterpart in it, the caret's own place is
// the answer, so the pointer moves nothing.
int InputField::PositionAt(const Vec2& screen) const
{
    const std::optional<Vec2> at = _label ? _label->Box().FromScreen(screen, _label->Box().CanvasCamera()) : std::nullopt;
    return at ? PositionOf(_label->CharacterAt(*at)) : _caret;
}

void InputField::MoveToEnd(int way, bool ofAll, bool extend)
{
    if (ofAll || !_label)
        return MoveCaret(way < 0 ? 0 : int(Utf16Length(_text)), extend);
    const TextLayout& layout = _label->Layout();
    const int at = LineOf(layout, CharacterAt(_caret));
    const TextLayout::Line& line = layout.Lines[size_t(at)];
    const bool last = size_t(at) + 1 == layout.Lines.size();    // the place behind the end of another one lies on the next
    MoveCaret(PositionOf(way < 0 ? line.First : last ? line.End : line.End - 1), extend);
}

void InputField::MoveUp(int way, bool extend)
{
    const int character = CharacterAt(_caret), line = _label ? LineOf(_label->Layout(), character) : 0, to = line - way;
    if (!_label || to < 0 || size_t(to) >= _label->Layout().Lines.size())
        return MoveToEnd(-way, true, extend);
    // The column is taken from where the caret stands now and isn't remembered, so on the way
    // through a short line it is lost.
    const Vec2 point{EdgeOf(*_label, line, character), _label->BoxOfLine(to).Center().Y};
    MoveCaret(PositionOf(_label->CharacterAt(point)), extend);
}

// ---- what is seen

void InputField::Show()
{
    // One star for each code point, so characters of the label still match those of the text.
    const auto shown = [&](std::string_view text) {
        return Kind == Content::Masked ? std::string(size_t(Characters(text)), '*') : std::string(text);
    };
    if (_label) {
        _label->SetWrap(LineMode != Lines::One);
        // The composition is displayed in place of the selection but isn't part of the text; that
        // changes only when the input method delivers letters as a stroke.
        if (_composition.empty())
            _label->SetText(shown(_text));
        else
            _label->SetText(Markup("{0}<u>{1}</u>{2}")
                                .With(shown(Utf16Substring(_text, 0, size_t(First()))), shown(_composition),
                                      shown(Utf16Substring(_text, size_t(Last())))));
    }
    if (_placeholder)
        _placeholder->SetEnabled(_text.empty() && _composition.empty());
    Follow();
}

/// Brings what depends on the place of the caret up to date.
void InputField::Follow()
{
    if (!_label || !Active())
        return;
    // Without the focus the text scrolls back to its start. During a composition the caret stands
    // behind what has been composed so far.
    const int character = !_focused              ? 0
                          : _composition.empty() ? CharacterAt(_caret)
                                                 : CharacterAt(First()) + Characters(_composition);
    const int line = LineOf(_label->Layout(), character);
    const Rect around = _label->BoxOfLine(line);
    const Rect caret{EdgeOf(*_label, line, character), around.Y, CaretWidth, around.Height};
    // Scrolling has to come first: the marks copy the label's place, and the input method is told
    // a place on the screen that depends on it.
    Scroll(caret);
    ShowMarks(caret);
    TellInputMethod(caret);
}

void InputField::Scroll(const Rect& caret)
{
    Box& box = _label->Box();
    const Ref<Box> view = box.Parent();
    if (!view)
        return;
    if (box.Position() != _scrolledTo)    // its owner has placed it
        _home = box.Position();
    const Vec2 scrolled = box.Position() - _home;
    const Vec3& at = box.MyNode().Position();
    // Where the label's origin would lie in its parent without any scrolling. Added to the label's
    // coordinates, it makes them comparable with the view's area.
    const Vec2 origin = Vec2{at.X, at.Y} - scrolled;

    const int last = int(_label->Layout().Lines.size()) - 1;
    // The room for a caret behind the longest line counts as text, or the caret would be cut off
    // at the end of a full line.
    Span across{caret.X, caret.Right()};
    for (int i = 0; i <= last; i++) {
        const Rect line = _label->BoxOfLine(i);
        across = {std::min(across.From, line.X), std::max(across.To, line.Right() + CaretWidth)};
    }
    const Span up{_label->BoxOfLine(last).Y, _label->BoxOfLine(0).Top()};
    const auto move = [](const Span& span, float by) { return Span{span.From + by, span.To + by}; };
    const Rect& area = view->Area();
    const Vec2 by{ScrollBy(scrolled.X, move(across, origin.X), move({caret.X, caret.Right()}, origin.X), {area.X, area.Right()}),
                  LineMode == Lines::One
                      ? 0
                      : ScrollBy(scrolled.Y, move(up, origin.Y), move({caret.Y, caret.Top()}, origin.Y), {area.Y, area.Top()})};
    box.SetPosition(_home + by);
    // Read back from the box, since the next call compares for exact equality to find out whether
    // somebody else has moved the label.
    _scrolledTo = box.Position();
}

void InputField::ShowMarks(const Rect& caret)
{
    if (!_focused) {
        if (_marks)
            _marks->SetEnabled(false);
        return;
    }
    Box& text = _label->Box();
    if (!_marks) {
        const Ref<Box> box = Box::Create("Caret", text.Parent());
        // Taking the label's index puts the marks in front of it among the siblings, and so behind
        // it on the screen.
        box->MyNode().SetSiblingIndex(text.MyNode().SiblingIndex());
        box->IgnoresLayout = true;
        _marks = box->Add<Marks>();
        _marks->PointerTarget = false;
    }
    _marks->Box().SetPlace(text.Place());
    _marks->SetEnabled(true);

    // While something is being composed it stands where the selection was, so a caret is drawn and
    // no selection.
    const bool selects = _anchor != _caret && _composition.empty();
    std::vector<Rect> areas;
    if (selects) {
        const int first = CharacterAt(First()), end = CharacterAt(Last());
        const std::vector<TextLayout::Line>& lines = _label->Layout().Lines;
        for (int i = 0; i < int(lines.size()); i++) {
            // The selection's share of this line: characters 2 to 7 over lines of 0 to 5 and 5 to
            // 9 give 2 to 5 and 5 to 7.
            const int from = std::max(first, lines[size_t(i)].First), to = std::min(end, lines[size_t(i)].End);
            const Rect line = _label->BoxOfLine(i);
            if (from < to)
                areas.push_back(
                    {EdgeOf(*_label, i, from), line.Y, EdgeOf(*_label, i, to) - EdgeOf(*_label, i, from), line.Height});
        }
    } else if (!ReadOnly) {
        areas.push_back(caret);
    }
    _marks->SetColor(selects ? SelectionColor : CaretColor.value_or(_label->Color()));
    // The caret shows in the first half of each cycle, at 2.25 but not at 2.75. Typing and moving
    // reset the start, so it is visible right after either; a rate of 0 keeps it on.
    const float blinks = float((Time::Unscaled() - _blinksFrom) * CaretBlinkRate);
    _marks->SetRenderAlpha(selects || blinks - std::floor(blinks) < 0.5f ? 1 : 0);
    // Blinking changes the alpha alone, so the quads are rebuilt only when the areas differ.
    if (areas == _marks->Areas)
        return;
    _marks->Areas = std::move(areas);
    _marks->Redraw();
}

/// Input methods show their suggestions beside the caret.
void InputField::TellInputMethod(const Rect& caret)
{
    if (!_focused || ReadOnly)
        return;
    const Ref<Camera> camera = _label->Box().CanvasCamera();
    const Vec2 low = _label->Box().ToScreen({caret.X, caret.Y}, camera);
    const Vec2 high = _label->Box().ToScreen({caret.Right(), caret.Top()}, camera);
    const Rect place{low.X, low.Y, high.X - low.X, high.Y - low.Y};
    // Told only when the place changes. End empties the stored one, so a new focus tells it again.
    if (std::exchange(_toldPlace, place) != place)
        Input::StartTextInput(place);
}

}
