/*
 * Turns a text into runs of equal looks, characters with places, and lines, at one size or at the
 * largest that fits. TextLayout::Set makes a Setter for each size it tries: Read splits the text
 * into characters and runs and notes moves of the pen, BreakLines gives places and lines, Fits
 * judges them, and CutOverflow and Align finish a layout that is kept. The steps need that order,
 * as each uses what earlier ones wrote. Heights count upwards from 0 at the top of the room, so
 * lines lie below zero.
 */
#include "Engine/Ui/Text/TextLayout.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Ui/Text/LineBreaks.h"
#include "Engine/Ui/Text/Markup.h"
#include "Engine/Ui/Text/SpriteSheet.h"
#include "Engine/Ui/Text/TagReader.h"

#include <cmath>

namespace Zelk::Engine::Ui {

namespace {

using Character = TextLayout::Character;
using Line = TextLayout::Line;
using Run = TextLayout::Run;

constexpr char32_t SpriteCode = 0xFFFC;
constexpr char32_t Dots = 0x2026;
constexpr float Slanted = 0.2f;       // for fonts without an italic
constexpr float Thickened = 0.02f;    // for fonts without a bold
constexpr float AutoSizeStep = 0.5f;
constexpr float HeightSlack = 0.25f;    // ems of a line that stay free above and below its letters: they needn't fit

/// Sets one text at one size. The steps run in the order in which they stand here.
class Setter {
public:
    // Source and style are only referred to and must outlive the setter.
    Setter(TextLayout& layout, std::string_view source, const TextStyle& style, float size, const Vec2& room)
        : _layout(layout), _source(source), _style(style), _room(room), _size(size)
    {
        _layout.Runs.clear();
        _layout.Characters.clear();
        _layout.Lines.clear();
        _layout.Links.clear();
        _layout.Sprites.clear();
        _layout.Ellipses.clear();
        _layout.Size = size;
        _layout.Wanted = {};
        _layout.CutOff = false;
    }

    void Read(bool rich);
    void BreakLines();
    bool Fits() const;
    void CutOverflow();
    void Align();

private:
    struct Move {    // the pen, or where lines begin, before a character
        uint32_t Before;
        Tag::Kind What;
        float To;
    };
    struct Looks {    // what the open tags say
        std::vector<Color> Colors, Marks;
        std::vector<float> Sizes, Spacings;
        std::vector<std::shared_ptr<Font>> Fonts;
        int Bold = 0, Italic = 0, Underline = 0, Strike = 0, NoBreak = 0;
    };

    void ReadTag(const Tag& tag);
    void ReadSprite(const Tag& tag, size_t at);
    void ReadLink(const Tag& tag);
    void BeginRun();
    void Add(char32_t code, size_t at);
    // The style gives hundredths of an em: 5 at size 20 is 1 unit. The value of a tag is already
    // in units.
    float Spacing() const
    {
        return _looks.Spacings.empty() ? _style.CharacterSpacing / 100 * _run->Size : _looks.Spacings.back();
    }
    void EndLine(int first, int end, float width, float start, bool paragraph);
    void EndWithDots(Line& line);

    TextLayout& _layout;
    std::string_view _source;
    const TextStyle& _style;
    Vec2 _room;
    float _size;

    Looks _looks;
    // Points into _layout.Runs, whose elements may move when it grows; BeginRun sets it again
    // after each addition.
    const Run* _run = nullptr;
    float _spacing = 0;
    // Tags only set _looksChanged, and the next character begins the run, so several tags in a row
    // make one run. It starts as true, so that the first character has a run.
    bool _looksChanged = true, _noParse = false, _linkOpen = false;
    std::vector<Move> _moves;
    std::vector<uint32_t> _tied;    // characters that no line begins with
    bool _tying = false;
    bool _brokeWord = false;
    float _top = 0;    // of the next line
};

// Walks the bytes once. What reads as a tag goes to ReadTag or ReadSprite, and the rest becomes
// characters, even a '<' that begins no known tag.
void Setter::Read(bool rich)
{
    _layout.Characters.reserve(std::min(_source.size(), TextLayout::MostCharacters));
    size_t at = 0;
    while (at < _source.size()) {
        if (_layout.Characters.size() >= TextLayout::MostCharacters) {
            _layout.CutOff = true;
            break;
        }
        const size_t from = at;
        const auto byte = uint8_t(_source[at]);
        if (byte == '<' && rich) {
            const std::optional<Tag> tag = Tag::At(_source.substr(at));
            if (tag && (!_noParse || (tag->What == Tag::Kind::NoParse && tag->Closes))) {
                at += tag->Length;
                if (tag->What == Tag::Kind::Sprite)
                    ReadSprite(*tag, from);
                else
                    ReadTag(*tag);
                continue;
            }
        }
        char32_t code = byte;
        if (byte < 0x80)
            at++;
        else
            code = Base::NextCodePoint(_source, at);
        // This comes after the test for tags, so an escaped '<' can't begin one.
        if (code == Markup::EscapedTag && rich)
            code = '<';
        Add(code, from);
    }
    if (_linkOpen)
        _layout.Links.back().End = int(_layout.Characters.size());
    // EndLine and Align take the last and the first run without asking whether there is one.
    if (_looksChanged)
        BeginRun();    // an empty text has a height too
}

void Setter::Add(char32_t code, size_t at)
{
    if (_looksChanged)
        BeginRun();
    Character& c = _layout.Characters.emplace_back();
    c.Code = code;
    c.At = uint32_t(at);
    c.Run = uint16_t(_layout.Runs.size() - 1);
    // A character is tied only if the one before it was inside nobr as well, so a line may still
    // begin with the first. The indexes grow, which the binary search in BreakLines needs.
    if (std::exchange(_tying, _looks.NoBreak > 0) && _tying)
        _tied.push_back(uint32_t(_layout.Characters.size() - 1));
    // Control and steering characters stay in the list without a picture, so BreakLines still
    // finds the newlines. Of them only a tab takes room, that of four spaces.
    if (code < ' ' || IsSilent(code)) {
        if (code == '\t')
            c.Advance = _run->Font->GlyphOf(' ').Advance * _run->Size * 4;
        return;
    }
    Font& font = *_run->Font;
    const Glyph& glyph = font.GlyphOf(code);
    c.Picture = &glyph;
    c.Advance = glyph.Advance * _run->Size + _spacing;
    c.Visible = !IsSpace(code);
    if (_layout.Characters.size() > 1) {
        Character& before = _layout.Characters[_layout.Characters.size() - 2];
        // Kerning is added to the letter before, and only within a run, as it holds for one font
        // and size.
        if (before.Run == c.Run)
            before.Advance += font.Kerning(before.Code, code) * _run->Size;
    }
}

void Setter::BeginRun()
{
    _looksChanged = false;
    // Characters name their run in 16 bits; after 65536 runs the last look stays.
    if (_layout.Runs.size() > UINT16_MAX)
        return;
    const bool bold = _style.Bold || _looks.Bold > 0, italic = _style.Italic || _looks.Italic > 0;
    Run run;
    run.Font = _looks.Fonts.empty() ? _style.Font : _looks.Fonts.back();
    if (!run.Font)
        run.Font = Font::Default();
    run.Size = _looks.Sizes.empty() ? _size : _looks.Sizes.back();
    // Bold comes first, so bold and italic together lead to the italic of the bold font. Where a
    // font has no such variant, its glyphs are thickened or slanted instead.
    if (bold) {
        if (run.Font->Bold)
            run.Font = run.Font->Bold;
        else
            run.Thicken = Thickened;
    }
    if (italic) {
        if (run.Font->Italic)
            run.Font = run.Font->Italic;
        else
            run.Slant = Slanted;
    }
    run.Underline = _style.Underline || _looks.Underline > 0;
    run.Strike = _style.Strike || _looks.Strike > 0;
    if (!_looks.Colors.empty())
        run.Tint = _looks.Colors.back();
    if (!_looks.Marks.empty())
        run.Mark = _looks.Marks.back();
    _run = &_layout.Runs.emplace_back(std::move(run));
    _spacing = Spacing();
}

void Setter::ReadTag(const Tag& tag)
{
    const auto count = [&](int& open) { open = std::max(0, open + (tag.Closes ? -1 : 1)); };
    const auto stack = [&](auto& values, auto read) {
        if (!tag.Closes)
            values.push_back(read());
        else if (!values.empty())
            values.pop_back();
    };
    // An em is the base size, not that of an enclosing size tag: at base size 20, size=80% is 16,
    // however deep it stands.
    const auto length = [&](float whole) { return Tag::ReadLength(tag.Value, _size, whole).value_or(0); };
    const auto move = [&](float to) { _moves.push_back({uint32_t(_layout.Characters.size()), tag.What, to}); };
    const float width = _room.X >= TextLayout::Endless ? 0 : _room.X;

    _looksChanged = true;
    switch (tag.What) {
    case Tag::Kind::Bold: count(_looks.Bold); break;
    case Tag::Kind::Italic: count(_looks.Italic); break;
    case Tag::Kind::Underline: count(_looks.Underline); break;
    case Tag::Kind::Strike: count(_looks.Strike); break;
    case Tag::Kind::NoBreak: count(_looks.NoBreak); break;
    case Tag::Kind::NoParse: _noParse = !tag.Closes; break;
    case Tag::Kind::LineBreak: Add('\n', 0); break;
    case Tag::Kind::Color: stack(_looks.Colors, [&] { return *Tag::ReadColor(tag.Value); }); break;
    case Tag::Kind::Mark: stack(_looks.Marks, [&] { return *Tag::ReadColor(tag.Value); }); break;
    case Tag::Kind::Size: stack(_looks.Sizes, [&] { return std::clamp(length(_size), 0.0f, 1000.0f); }); break;
    case Tag::Kind::Spacing: stack(_looks.Spacings, [&] { return length(_size); }); break;
    case Tag::Kind::Font:
        stack(_looks.Fonts, [&] {
            const std::shared_ptr<Font> font = Font::Find(tag.Value);
            return font ? font : _style.Font;
        });
        break;
    case Tag::Kind::Position:
        if (!tag.Closes)
            move(length(width));
        break;
    case Tag::Kind::Indent:
    case Tag::Kind::LineIndent: move(tag.Closes ? 0 : length(width)); break;
    case Tag::Kind::Link: ReadLink(tag); break;
    case Tag::Kind::Sprite: break;
    }
}

void Setter::ReadLink(const Tag& tag)
{
    const int at = int(_layout.Characters.size());
    // Links don't nest: a new one ends the one before. End is the first character behind the link.
    if (_linkOpen)
        _layout.Links.back().End = at;
    _linkOpen = !tag.Closes;
    if (_linkOpen)
        _layout.Links.push_back({std::string(tag.Value), at, at});
}

void Setter::ReadSprite(const Tag& tag, size_t at)
{
    const SpriteSheet* sheet = _style.Sprites.get();
    const int count = sheet ? int(sheet->Pictures.size()) : 0;
    const int index = Base::ParseInt(tag.Attribute("index")).value_or(-1);
    // A sprite that the sheet doesn't have leaves no character. Characters name their sprite in 16
    // bits with a sign, hence the limit.
    if (index < 0 || index >= count || _layout.Sprites.size() >= INT16_MAX)
        return;
    TextLayout::SpriteUse use{index, index, 0};
    const std::vector<std::string_view> frames = Base::Split(tag.Attribute("anim"), ',');
    // First picture, last picture and pictures a second: "20,23,10" plays 20 to 23 at ten a
    // second. On a sheet of 22 pictures the last becomes 21.
    if (frames.size() == 3) {
        use.First = std::clamp(Base::ParseInt(frames[0]).value_or(index), 0, count - 1);
        use.Last = std::clamp(Base::ParseInt(frames[1]).value_or(index), use.First, count - 1);
        use.ASecond = Base::ParseFloat(frames[2]).value_or(0);
    }
    if (_looksChanged)
        BeginRun();
    const SpriteSheet::Picture& picture = sheet->Pictures[size_t(index)];
    Character& c = _layout.Characters.emplace_back();
    c.Code = SpriteCode;
    c.At = uint32_t(at);
    c.Run = uint16_t(_layout.Runs.size() - 1);
    // At size 20, a picture 48 wide on a sheet with Em 32 takes 48 / 32 * 20 = 30 units, plus
    // spacing.
    c.Advance = (picture.Advance > 0 ? picture.Advance : picture.Area.Width) / sheet->Em * _run->Size + _spacing;
    c.Sprite = int16_t(_layout.Sprites.size());
    c.Visible = true;
    _layout.Sprites.push_back(use);
}

// Fills a line until a visible character passes the edge, then goes back to the last place where a
// break is allowed. The loop runs at least once, so even an empty text has a line.
void Setter::BreakLines()
{
    std::vector<Character>& characters = _layout.Characters;
    const int count = int(characters.size());
    const float most = _style.Wrap ? _room.X + 0.01f : TextLayout::Endless;
    float indent = 0, lineIndent = 0;
    int first = 0;
    bool newParagraph = true;
    do {
        float x = indent, start = x, width = x;
        // Moves are ordered by character. The search starts anew for each line, because going back
        // to a break puts characters that were already passed on the next line.
        auto next = std::lower_bound(_moves.begin(), _moves.end(), uint32_t(first),
                                     [](const Move& m, uint32_t i) { return m.Before < i; });
        const auto applyMoves = [&](int i) {
            for (; next != _moves.end() && int(next->Before) == i; ++next) {
                const Move& move = *next;
                if (move.What == Tag::Kind::Position) {
                    x = move.To;
                } else if (move.What == Tag::Kind::LineIndent) {
                    lineIndent = move.To;
                } else {
                    // At the start of a line the new indent takes the place of the old. Within a
                    // line the pen only goes forward: after a bullet 8 wide, indent=20 puts the
                    // text at 20, and later lines begin there.
                    if (i == first)
                        x += move.To - indent;
                    else
                        x = std::max(x, move.To);
                    indent = move.To;
                }
            }
        };
        applyMoves(first);
        if (newParagraph)
            x += lineIndent;

        int lastBreak = first, i = first;
        bool paragraphEnds = false;
        for (; i < count; i++) {
            Character& c = characters[size_t(i)];
            if (i > first) {
                applyMoves(i);
                if (MayBreakBetween(characters[size_t(i - 1)].Code, c.Code)
                    && (_tied.empty() || !std::binary_search(_tied.begin(), _tied.end(), uint32_t(i))))
                    lastBreak = i;
            }
            if (c.Code == '\n') {
                paragraphEnds = true;
                break;
            }
            c.X = x;
            x += c.Advance;
            // What shows nothing may hang over the edge: spaces neither break the line nor widen
            // it.
            if (!c.Visible)
                continue;
            // At least one character stays on each line, or the loop would never get on. If no
            // break was found, the word is split here, and Fits then refuses this size.
            if (x - _spacing > most && i > first) {
                _brokeWord |= lastBreak == first;
                i = lastBreak > first ? lastBreak : i;
                break;
            }
            width = x - _spacing;
        }
        // Cut back to the last break: the line ends where its last letter ended.
        if (i < count && !paragraphEnds) {
            width = start;
            for (int k = i - 1; k >= first; k--)
                if (const Character& c = characters[size_t(k)]; c.Visible) {
                    width = c.X + c.Advance - _spacing;
                    break;
                }
        }
        const int end = paragraphEnds ? i + 1 : i;
        EndLine(first, end, width, 0, paragraphEnds);
        first = end;
        // A text that ends in a newline gets one more, empty line.
        newParagraph = paragraphEnds;
    } while (first < count || (newParagraph && first == count && count > 0));
}

// Places a line below the last one. With ascender 18 and descender -5, the first has its base line
// at -18 and ends at -23; at size 20, a LineSpacing of 20 lets the next begin at -27.
void Setter::EndLine(int first, int end, float width, float start, bool paragraph)
{
    float ascender = 0, descender = 0, size = 0;
    int run = -1;
    const auto include = [&](const Run& r) {
        ascender = std::max(ascender, r.Font->Ascender() * r.Size);
        descender = std::min(descender, r.Font->Descender() * r.Size);
        size = std::max(size, r.Size);
    };
    for (int i = first; i < end; i++) {
        Character& c = _layout.Characters[size_t(i)];
        c.Line = uint16_t(_layout.Lines.size());
        if (c.Run != run)
            include(_layout.Runs[size_t(run = c.Run)]);
    }
    if (run < 0)
        include(_layout.Runs.back());

    Line& line = _layout.Lines.emplace_back();
    line.First = first;
    line.End = end;
    line.Start = start;
    line.Width = width;
    line.Ascender = _top;
    line.Baseline = _top - ascender;
    line.Descender = line.Baseline + descender;
    _top = line.Descender - (_style.LineSpacing + (paragraph ? _style.ParagraphSpacing : 0)) / 100 * size;
    _layout.Wanted = {std::max(_layout.Wanted.X, width), -line.Descender};
}

bool Setter::Fits() const
{
    // At size 20 the last line may reach 0.25 * 20 = 5 units below the room.
    return !_brokeWord && _layout.Wanted.X <= _room.X + 0.01f && _layout.Wanted.Y - HeightSlack * _size <= _room.Y;
}

void Setter::CutOverflow()
{
    if (_style.Overflow == Overflow::Show || _layout.Lines.empty())
        return;
    std::vector<Line>& lines = _layout.Lines;
    size_t kept = 1;    // one line always shows, however low the room is
    while (kept < lines.size() && -lines[kept].Descender - HeightSlack * _size <= _room.Y)
        kept++;
    if (kept < lines.size()) {
        // The characters stay in the list, hidden, so that the indexes held by links and lines
        // still fit.
        for (size_t i = size_t(lines[kept].First); i < _layout.Characters.size(); i++)
            _layout.Characters[i].Visible = false;
        lines.resize(kept);
        _layout.CutOff = true;
        _layout.Wanted.Y = -lines.back().Descender;
        if (_style.Overflow == Overflow::Ellipsis)
            EndWithDots(lines.back());
    }
    for (Line& line : lines) {
        if (line.Width <= _room.X + 0.01f)
            continue;
        _layout.CutOff = true;
        if (_style.Overflow == Overflow::Ellipsis) {
            EndWithDots(line);
            continue;
        }
        float width = 0;
        for (int i = line.First; i < line.End; i++) {
            Character& c = _layout.Characters[size_t(i)];
            c.Visible &= c.X + c.Advance - _spacing <= _room.X + 0.01f;
            if (c.Visible)
                width = c.X + c.Advance - _spacing;
        }
        line.Width = width;
    }
    _layout.Wanted.X = std::min(_layout.Wanted.X, _room.X);
}

// Hides letters from the end until the dots fit behind one: in a room 100 wide, dots 12 wide need
// a letter that ends at 88 or before. They go to Ellipses and not among the characters, whose
// indexes stay as they are.
void Setter::EndWithDots(Line& line)
{
    Character dots;
    dots.Code = Dots;
    const auto follow = [&](uint16_t run) {    // in the font of that letter
        dots.Run = run;
        dots.Picture = &_layout.Runs[run].Font->GlyphOf(Dots);
        dots.Advance = dots.Picture->Advance * _layout.Runs[run].Size;
    };
    follow(line.First < line.End ? _layout.Characters[size_t(line.First)].Run : uint16_t(0));
    dots.Line = uint16_t(&line - _layout.Lines.data());
    dots.Visible = true;
    for (int i = line.End - 1; i >= line.First; i--) {
        Character& c = _layout.Characters[size_t(i)];
        if (c.Run != dots.Run)
            follow(c.Run);
        if (c.Visible && c.X + c.Advance + dots.Advance <= _room.X + 0.01f) {
            dots.X = c.X + c.Advance;
            break;
        }
        c.Visible = false;
    }
    line.Width = dots.X + dots.Advance;
    _layout.Ellipses.push_back(dots);
}

void Setter::Align()
{
    const int place = int(_style.Align), row = place / 3, column = place % 3;
    const float width = _room.X >= TextLayout::Endless ? _layout.Wanted.X : _room.X;
    const float height = _room.Y >= TextLayout::Endless ? _layout.Wanted.Y : _room.Y;

    float down = 0;
    if (row == 1)
        down = (height - _layout.Wanted.Y) / 2;
    else if (row == 2)
        down = height - _layout.Wanted.Y;
    else if (row == 3 && !_layout.Lines.empty()) {
        // Centres what lies between the top of the first line's capitals and the last base line.
        // In a room 100 high, a base line at -18 and capitals 14 high give 50 - 11 = 39: the
        // capitals then reach from -43 to -57, around the middle.
        const Run& run = _layout.Runs.front();
        const float top = _layout.Lines.front().Baseline + run.Font->CapHeight() * run.Size;
        down = height / 2 + (top + _layout.Lines.back().Baseline) / 2;
    }
    for (Line& line : _layout.Lines) {
        // With 40 units left over, the three columns begin at 0, 20 and 40.
        line.Start += _style.Margins.Left + (width - line.Width) * float(column) / 2;
        const float up = -down - _style.Margins.Top;
        line.Baseline += up;
        line.Ascender += up;
        line.Descender += up;
    }
}

}

void TextLayout::Set(std::string_view source, bool rich, const TextStyle& style, const Vec2& outerRoom)
{
    const Insets& margins = style.Margins;
    const Vec2 room{std::max(0.0f, outerRoom.X - margins.Left - margins.Right),
                    std::max(0.0f, outerRoom.Y - margins.Bottom - margins.Top)};
    // Each try fills the whole layout anew, so the last one decides what it holds. One that
    // doesn't fit is finished only when keep asks for it.
    const auto tryAt = [&](float size, bool keep) {
        Setter setter(*this, source, style, size, room);
        setter.Read(rich);
        setter.BreakLines();
        const bool fits = setter.Fits();
        if (fits || keep) {
            setter.CutOverflow();
            setter.Align();
        }
        return fits;
    };
    if (!style.AutoSize) {
        tryAt(style.Size, true);
        return;
    }
    if (tryAt(style.MaxSize, style.MaxSize <= style.MinSize))
        return;
    int low = 0, high = int((style.MaxSize - style.MinSize) / AutoSizeStep);    // steps above the least size; `high` is too large
    // Halves the range, taking it that what fits at one size also fits at smaller ones: between 10
    // and 20 there are 20 steps, and size 15 is tried right after 20.
    while (high - low > 1) {
        const int middle = (low + high) / 2;
        (tryAt(style.MinSize + float(middle) * AutoSizeStep, false) ? low : high) = middle;
    }
    // Set once more, since the last size tried may have been too large. The least size is kept
    // even if it doesn't fit.
    tryAt(style.MinSize + float(low) * AutoSizeStep, true);
}

// The box is as high as a line of the character's own font, not as the line it stands in. For
// characters of lines that were cut off, Lines.at throws.
Rect TextLayout::BoxOf(const Character& character) const
{
    const Line& line = Lines.at(character.Line);
    const Run& run = Runs.at(character.Run);
    const float bottom = line.Baseline + run.Font->Descender() * run.Size;
    return {line.Start + character.X, bottom, character.Advance, run.Font->LineHeight() * run.Size};
}

Rect TextLayout::Ink() const
{
    // Has to agree with Spread / EmPixels in GlyphAtlas.h, which is 8 / 64.
    constexpr float Border = 0.125f;    // ems of a glyph's field around it
    // The bounds begin inside out; if nothing visible is added, left stays greater than right and
    // the result is empty.
    float left = Endless, bottom = Endless, right = -Endless, top = -Endless;
    const auto include = [&](const Character& c) {
        // Hidden characters may name lines that were cut off, so they must not get further.
        if (!c.Visible)
            return;
        const Run& run = Runs[c.Run];
        const Line& line = Lines[c.Line];
        // A sprite has no glyph: it counts as one em high from the base line, with a border added
        // that is taken off again below.
        const Rect field =
            c.Picture ? c.Picture->Field : Rect{-Border, -Border, c.Advance / run.Size + 2 * Border, 1 + 2 * Border};
        const float x = line.Start + c.X;
        left = std::min(left, x + (field.X + Border) * run.Size);
        right = std::max(right, x + (field.Right() - Border) * run.Size);
        bottom = std::min(bottom, line.Baseline + (field.Y + Border) * run.Size);
        top = std::max(top, line.Baseline + (field.Top() - Border) * run.Size);
    };
    for (const Character& c : Characters)
        include(c);
    for (const Character& c : Ellipses)
        include(c);
    return left <= right ? Rect{left, bottom, right - left, top - bottom} : Rect();
}

}
