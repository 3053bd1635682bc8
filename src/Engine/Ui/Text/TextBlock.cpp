/*
 * Keeps a text with its style and effects, and sets it only when its layout is needed. Setters
 * compare, store and call RoomChanged, or TextChanged alone for effects, which leave the layout as
 * it is. Layout brings the cached layout up to date with the present room, and questions about
 * ink, boxes, links and carets go through it; PreferredSize and LargestFontSize measure in layouts
 * of their own. A layout counts upwards from the top left of the room, in units of the font size,
 * and Place turns its rectangles into those of the node.
 */
#include "Engine/Ui/Text/TextBlock.h"

namespace Zelk::Engine::Ui {

void TextBlock::SetText(std::string_view plain)
{
    // The same letters may look different as plain text and as markup, so the flag has to match
    // too.
    if (!_rich && plain == _source)
        return;
    _source = plain;
    _rich = false;
    RoomChanged();
}

void TextBlock::SetText(const Markup& markup)
{
    if (_rich && markup.Source() == _source)
        return;
    _source = markup.Source();
    _rich = true;
    RoomChanged();
}

std::string TextBlock::ShownText() const { return _rich ? Markup::Trusted(_source).Shown() : _source; }

void TextBlock::SetStyle(const TextStyle& style)
{
    if (style == _style)
        return;
    _style = style;
    RoomChanged();
}

void TextBlock::SetEffects(const TextEffects& effects)
{
    if (effects == _effects)
        return;
    _effects = effects;
    TextChanged();
}

void TextBlock::SetAutoSize(float min, float max)
{
    TextStyle style = _style;
    style.AutoSize = true;
    style.MinSize = std::min(min, max);
    style.MaxSize = max;
    SetStyle(style);
}

void TextBlock::RoomChanged()
{
    // Marked before TextChanged, so that a layout asked for from there is already the new one.
    _laidOut = false;
    TextChanged();
}

namespace {

/// Lines that stand in a room of another height now. False where that may change more than their places.
bool Shift(TextLayout& layout, const TextStyle& style, float from, float to)
{
    // Chosen by the row of Align, as in Setter::Align: when the room of a middle row grows from
    // 100 to 140, its lines go down by 20.
    constexpr float shares[] = {0, 0.5f, 1, 0.5f};    // of what is added, above the lines
    // In these cases the height also decides the size or which lines are kept.
    if (style.AutoSize || style.Overflow != Overflow::Show)
        return false;
    const float margins = style.Margins.Bottom + style.Margins.Top;
    const float down = (std::max(to - margins, 0.0f) - std::max(from - margins, 0.0f)) * shares[int(style.Align) / 3];
    for (TextLayout::Line& line : layout.Lines) {
        line.Baseline -= down;
        line.Ascender -= down;
        line.Descender -= down;
    }
    return true;
}

}

const TextLayout& TextBlock::Layout() const
{
    const Vec2 room = TextArea().Size() / Unit();
    if (_laidOut && room == _room)
        return _layout;
    // Shift moves the lines as part of this condition, and is reached only when nothing but the
    // height differs. It needs the old room, so _room is stored afterwards.
    if (!_laidOut || room.X != _room.X || !Shift(_layout, _style, _room.Y, room.Y))
        _layout.Set(_source, _rich, _style, room);
    _laidOut = true;
    _room = room;
    _ink.reset();
    return _layout;
}

namespace {

Vec2 SizeWithMargins(const TextLayout& layout, const TextStyle& style)
{
    if (layout.Characters.empty())
        return {};
    const Insets& margins = style.Margins;
    return layout.Wanted + Vec2{margins.Left + margins.Right, margins.Bottom + margins.Top};
}

}

Vec2 TextBlock::PreferredSize(const Vec2& within) const
{
    static TextLayout trial;    // keeps its memory
    TextStyle style = _style;
    style.Wrap = within.X < TextLayout::Endless;
    // Dots stand for what a room cuts off; with endless height the whole text is measured instead.
    if (style.Overflow == Overflow::Ellipsis && within.Y >= TextLayout::Endless)
        style.Overflow = Overflow::Show;
    trial.Set(_source, _rich, style, within / Unit());
    return SizeWithMargins(trial, style) * Unit();
}

float TextBlock::PreferredHeight() const
{
    if (!_style.AutoSize && _style.Overflow == Overflow::Show)    // it has to be set like this anyway
        return (SizeWithMargins(Layout(), _style) * Unit()).Y;
    // Cut or auto-sized texts depend on the height of their room, so they are measured again with
    // an endless one.
    return _style.Wrap ? PreferredHeight(TextArea().Width) : PreferredSize().Y;
}

float TextBlock::LargestFontSize(float min, float max, const Vec2& room) const
{
    static TextLayout trial;
    TextStyle style = _style;
    style.AutoSize = true;
    style.MinSize = std::min(min, max);
    style.MaxSize = max;
    trial.Set(_source, _rich, style, room / Unit());
    return trial.Size;
}

Rect TextBlock::Place(const Rect& area) const
{
    const Rect room = TextArea();
    const float unit = Unit();
    return {room.X + area.X * unit, room.Top() + area.Y * unit, area.Width * unit, area.Height * unit};
}

Rect TextBlock::Ink() const
{
    const TextLayout& layout = Layout();
    if (!_ink)
        _ink = layout.Ink();
    return Place(*_ink);
}

Rect TextBlock::BoxOf(int character) const
{
    const TextLayout& layout = Layout();
    if (character < 0 || size_t(character) >= layout.Characters.size())
        throw Base::ArgumentOutOfRange("character");
    return Place(layout.BoxOf(layout.Characters[size_t(character)]));
}

Rect TextBlock::BoxOfLine(int index) const
{
    const TextLayout& layout = Layout();
    if (index < 0 || size_t(index) >= layout.Lines.size())
        throw Base::ArgumentOutOfRange("line");
    const TextLayout::Line& line = layout.Lines[size_t(index)];
    return Place({line.Start, line.Descender, line.Width, line.Ascender - line.Descender});
}

const TextLayout::Link* TextBlock::LinkAt(const Vec2& point) const
{
    for (const TextLayout::Link& link : Layout().Links)
        for (int i = link.First; i < link.End; i++)
            if (_layout.Characters[size_t(i)].Line < _layout.Lines.size() && BoxOf(i).Contains(point))
                return &link;
    return nullptr;
}

int TextBlock::CharacterAt(const Vec2& point) const
{
    const TextLayout& layout = Layout();
    const Rect area = TextArea();
    const Vec2 at = Vec2{point.X - area.X, point.Y - area.Top()} / Unit();
    // The last line isn't tested, so a point below all lines belongs to it. There is always one,
    // as even an empty text is set with a line.
    const auto line = std::find_if(layout.Lines.begin(), layout.Lines.end() - 1,
                                   [&](const TextLayout::Line& l) { return at.Y >= l.Descender; });
    int i = line->First;
    while (i < line->End) {
        const TextLayout::Character& c = layout.Characters[size_t(i)];
        // From the middle of a letter on, the caret goes behind it: with X 10 and Advance 8 that
        // is at 14.
        if (c.Code == '\n' || at.X < line->Start + c.X + c.Advance / 2)
            break;
        i++;
    }
    const bool wrapped = i == line->End && i > line->First && line + 1 != layout.Lines.end();
    return wrapped ? i - 1 : i;    // the place behind the last letter belongs to the next line
}

}
