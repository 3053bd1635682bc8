/*
 * Reads a text asset by hand, one character pointer moving from front to back, without building a
 * tree. The callers steer: EachEntry and EachItem in the header open a level through Enter and
 * loop over NextName or Closes, and the callback takes each value with Text, Number and the like,
 * which all end in Word. EndEntry then checks that the callback has used up its entry. _at is
 * where reading goes on, while _last marks the start of the latest name or value, so that a
 * message names its line and not the one reached since.
 */
#include "Engine/Assets/FieldReader.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Node.h"

namespace Zelk::Engine {

namespace {

// Readers call themselves for records within records, so this bounds the call stack whatever the
// text holds.
constexpr int DeepestNesting = 100;

// A carriage return counts as a blank, so files with either kind of line end read alike.
bool IsBlank(char c) { return c == ' ' || c == '\t' || c == '\r'; }
// A comma and a line end mean the same, so entries can share a line or have one each.
bool EndsLine(char c) { return c == '\n' || c == ','; }
bool IsBracket(char c) { return c == '{' || c == '}' || c == '[' || c == ']'; }

}

FieldReader::FieldReader(std::string_view text, std::string_view file)
    : _begin(text.data()), _end(text.data() + text.size()), _at(_begin), _last(_begin), _file(file)
{
    // The mark takes three bytes in UTF-8. _begin stays in front of it, so Place still counts from
    // the start of the text.
    if (text.starts_with("\uFEFF"))
        _at += 3;
    SkipLines();
}

std::string FieldReader::Where() const { return Base::Format("{0}:{1}: ", _file, int64_t(std::count(_begin, _last, '\n') + 1)); }

void FieldReader::Fail(std::string_view what) const { throw Base::DataFormatError(Where().append(what)); }
void FieldReader::Warn(std::string_view what) const { Base::Log::Write(Base::Log::Kind::Warning, Where().append(what)); }

// ---- what lies between the values

void FieldReader::SkipBlanks()
{
    while (_at != _end && IsBlank(*_at))
        _at++;
    // A comment stops in front of its line end, which still ends the entry. It is only looked for
    // where a value could begin, so a word such as a//b stays whole.
    if (_end - _at >= 2 && _at[0] == '/' && _at[1] == '/')
        _at = std::find(_at, _end, '\n');
}

void FieldReader::SkipLines()
{
    for (SkipBlanks(); _at != _end && EndsLine(*_at); SkipBlanks())
        _at++;
}

bool FieldReader::More()
{
    SkipBlanks();
    return _at != _end && !EndsLine(*_at) && *_at != '}' && *_at != ']';
}

bool FieldReader::NextIs(char first)
{
    SkipBlanks();
    return _at != _end && *_at == first;
}

bool FieldReader::NextIsNumber()
{
    SkipBlanks();
    return _at != _end && ((*_at >= '0' && *_at <= '9') || *_at == '-' || *_at == '.');
}

void FieldReader::Enter(char bracket)
{
    // The level is counted even without a bracket; the caller's _depth-- at the end of its loop
    // balances it.
    _last = _at;
    if (++_depth > DeepestNesting)
        Fail("too many brackets within each other");
    if (!bracket)
        return;
    if (!NextIs(bracket))
        Fail("a record in { } is expected here");
    _at++;
}

bool FieldReader::Closes(char bracket)
{
    // Line ends and commas go first, so a comma behind the last item, or several in a row, do no
    // harm.
    SkipLines();
    if (_at == _end) {
        _last = _at;
        Fail(Base::Format("a {0} is missing", bracket));
    }
    if (*_at != bracket)
        return false;
    _at++;
    return true;
}

bool FieldReader::NextName(bool wholeText, std::string_view& name)
{
    // A record without brackets ends with the text, any other one with its bracket.
    if (wholeText) {
        SkipLines();
        if (_at == _end)
            return false;
    } else if (Closes('}'))
        return false;
    name = Word(true);
    SkipBlanks();
    // The colon can be left out: "Speed 3" and "Speed: 3" give the same. Commas are not skipped
    // after it, so "Speed:, 3" is an entry without a value.
    if (_at != _end && *_at == ':')    // promises a value, be it on the next line
        for (_at++; _at != _end && (IsBlank(*_at) || *_at == '\n');)
            _at++;
    return true;
}

void FieldReader::EndEntry()
{
    if (!More())
        return;
    _last = _at;
    // Word refuses a bracket, so one is quoted as a single character.
    const std::string_view next = IsBracket(*_at) ? std::string_view(_at, 1) : Word(false);
    Fail(Base::Format("a comma or a new line is missing before '{0}', or it is one value too many", next));
}

void FieldReader::Finish()
{
    SkipLines();
    _last = _at;
    if (_at != _end)
        Fail("something stands behind the end");
}

void FieldReader::Skip()
{
    while (More())
        SkipValue();
}

void FieldReader::SkipValue()
{
    // Brackets are counted instead of calling itself, so depth costs no stack here. In "{ a: [1,
    // 2] }" the count goes 1, 2, 1, 0, and a plain word leaves it at 0 and ends the loop at once.
    int open = 0;
    do {
        SkipLines();
        if (_at == _end)
            Fail("a bracket is not closed");
        if (IsBracket(*_at))
            open += *_at == '{' || *_at == '[' ? 1 : -1, _at++;
        else if (*_at == ':')
            _at++;
        else
            Word(true);
    } while (open > 0);
}

// ---- values

std::string_view FieldReader::Text()
{
    if (!More()) {
        // Points the message to where the value should be, not to the value before it.
        _last = std::min(_at, _end);
        Fail("a value is missing");
    }
    return Word(false);
}

std::string_view FieldReader::Word(bool isName)
{
    // Reads *_at at once, so callers must have made sure that the text has not ended.
    _last = _at;
    if (*_at == '"')
        return Quoted();
    while (_at != _end && !IsBlank(*_at) && !EndsLine(*_at) && !IsBracket(*_at) && *_at != '"' && !(isName && *_at == ':'))
        _at++;
    // Each call must move on or fail, or the loops that call it would never end.
    if (_at == _last)
        Fail(Base::Format("'{0}' is not expected here", *_at));
    return {_last, size_t(_at - _last)};
}

std::string_view FieldReader::Quoted()
{
    // Without escapes the result is a view into the text itself, and nothing is copied.
    const char* const first = ++_at;
    while (_at != _end && *_at != '"' && *_at != '\\' && *_at != '\n')
        _at++;
    if (_at != _end && *_at == '"')
        return {first, size_t(_at++ - first)};

    // From the first backslash on the text is built in _text, which the next such value
    // overwrites. A line end or the end of the text also lands here and fails below.
    _text.assign(first, _at);
    while (_at != _end && *_at != '"') {
        if (*_at == '\n')
            break;
        if (*_at == '\\')
            Base::AppendUtf8(_text, Escaped());
        else
            _text += *_at++;
    }
    if (_at == _end || *_at != '"')
        Fail("a quotation mark is missing");
    _at++;
    return _text;
}

char32_t FieldReader::Escaped()
{
    const auto hex4 = [&] {
        const auto digits = std::string_view(_at, size_t(std::min<ptrdiff_t>(4, _end - _at)));
        const auto unit = digits.size() == 4 ? Base::ParseHex(digits) : std::nullopt;
        if (!unit)
            Fail("\\u needs four hexadecimal digits");
        _at += 4;
        return char32_t(*unit);
    };
    // Both strings run in step: 'n' is at index 5 of the first, and the line end at index 5 of the
    // second.
    constexpr std::string_view letters = "\"\\/bfnrt", meanings = "\"\\/\b\f\n\r\t";
    _at++;
    // At the end of the text the blank stands for no known escape, so it fails below.
    const char letter = _at != _end ? *_at++ : ' ';
    if (const size_t known = letters.find(letter); known != letters.npos)
        return char32_t(meanings[known]);
    if (letter != 'u')
        Fail(Base::Format("\\{0} means nothing", letter));
    const char32_t unit = hex4();
    const bool pair = unit >= 0xD800 && unit < 0xDC00 && _end - _at >= 6 && _at[0] == '\\' && _at[1] == 'u';
    if (!pair)
        return unit;
    _at += 2;
    const char32_t low = hex4();
    return low >= 0xDC00 && low < 0xE000 ? 0x10000 + ((unit - 0xD800) << 10) + (low - 0xDC00) : 0xFFFD;
}

bool FieldReader::TakeNull()
{
    constexpr std::string_view null = "null";
    // Anything else must stay unread for the caller, even a word that only begins with n. A quoted
    // "null" is text, since it begins with the quotation mark.
    const char* const before = _at;
    if (More() && *_at == 'n' && Word(false) == null)
        return true;
    _at = before;
    return false;
}

double FieldReader::Number()
{
    const std::string_view text = Text();
    const auto number = Base::ParseDouble(text);
    if (!number)
        Fail(Base::Format("'{0}' is no number", text));
    return *number;
}

int64_t FieldReader::Integer(int64_t least, int64_t most)
{
    const std::string_view text = Text();
    std::optional<int64_t> number;
    if (text.starts_with("0x")) {
        // Larger bit patterns are refused, as the cast would make them negative.
        if (const auto bits = Base::ParseHex(text.substr(2)); bits && *bits <= uint64_t(INT64_MAX))
            number = int64_t(*bits);
    } else
        number = Base::ParseLong(text);
    if (!number)
        Fail(Base::Format("'{0}' is no whole number", text));
    if (*number < least || *number > most)
        Fail(Base::Format("{0} lies outside {1} .. {2}", text, least, most));
    return *number;
}

int FieldReader::Numbers(float* into, int least, int most)
{
    int count = 0;
    EachItem([&] {
        // Checked before the write, so `into` needs room for no more than `most` numbers.
        if (count == most)
            Fail(Base::Format("there are more than {0} numbers", most));
        into[count++] = float(Number());
    });
    if (count < least)
        Fail(Base::Format("{0} numbers are expected, not {1}", least, count));
    return count;
}

Color FieldReader::ReadColor()
{
    // A quotation mark also leads to the text form, so "#FF8000" may be quoted. Three numbers
    // leave alpha at 1.
    if (!More() || (*_at != '#' && *_at != '"')) {
        float parts[4] = {0, 0, 0, 1};
        Numbers(parts, 3, 4);
        return {parts[0], parts[1], parts[2], parts[3]};
    }
    const std::string_view text = Text();
    const auto digits = text.starts_with('#') ? Base::ParseHex(text.substr(1)) : std::nullopt;
    if (!digits || (text.size() != 7 && text.size() != 9))
        Fail(Base::Format("'{0}' is no color: #RRGGBB or #RRGGBBAA", text));
    // Six digits are moved up to make room for full alpha: #FF8000 becomes 0xFF8000FF, which
    // splits into 255, 128, 0, 255.
    const uint32_t rgba = text.size() == 7 ? uint32_t(*digits) << 8 | 255 : uint32_t(*digits);
    return Color::Of(int(rgba >> 24), int(rgba >> 16 & 255), int(rgba >> 8 & 255), int(rgba & 255));
}

Node& FieldReader::NodeAt(std::string_view path) const
{
    // Calling an unset std::function would throw its own exception, without file and line.
    if (!FindNode)
        Fail("paths to nodes only stand in files of node trees");
    Node* const node = FindNode(path);
    if (!node)
        Fail(Base::Format("there is no node at '{0}'", path));
    return *node;
}

}
