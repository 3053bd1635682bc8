/*
 * Turns JSON text into a Json value by recursive descent. Value looks at the next token and hands
 * over to Object, Array, String or Number, and the first two call it again for what they hold.
 * They share one position, _at, which moves forward as tokens are taken and stands where the
 * trouble is when Fail reports it.
 */
#include "Base/Json.h"

#include "Base/Errors.h"
#include "Base/Text.h"

#include <charconv>

namespace Zelk::Base {

namespace {

constexpr int DeepestNesting = 200;    // a hostile text must not exhaust the stack

class Parser {
public:
    explicit Parser(std::string_view text) : _text(text) { Take("\xEF\xBB\xBF"); }

    Json Document()
    {
        Json value = Value(0);
        SkipSpace();
        if (_at < _text.size())
            Fail("text behind the end");
        return value;
    }

private:
    Json Value(int depth)
    {
        // The outermost value has depth 0, so 201 brackets may stand inside each other, and a
        // value within the 201st is refused.
        if (depth > DeepestNesting)
            Fail("nested too deeply");
        SkipSpace();
        if (Take("{"))
            return Object(depth);
        if (Take("["))
            return Array(depth);
        if (Take("\""))
            return String();
        if (Take("true"))
            return true;
        if (Take("false"))
            return false;
        if (Take("null"))
            return nullptr;
        return Number();
    }

    Json Object(int depth)
    {
        Json object = Json::MakeObject();
        // Ends takes the comma before the next round, so after "{"a":1," a name must follow, and a
        // closing bracket there fails.
        for (bool first = true; !Ends('}', first); first = false) {
            SkipSpace();
            if (!Take("\""))
                Fail("expected a name");
            const std::string name = String();
            SkipSpace();
            if (!Take(":"))
                Fail("expected ':'");
            object.Set(name, Value(depth + 1));
        }
        return object;
    }

    Json Array(int depth)
    {
        Json::Array items;
        for (bool first = true; !Ends(']', first); first = false)
            items.push_back(Value(depth + 1));
        return Json::MakeArray(std::move(items));
    }

    /// Behind the opening bracket or an item: whether the closing bracket follows. Otherwise takes the comma.
    bool Ends(char bracket, bool first)
    {
        SkipSpace();
        if (Take({&bracket, 1}))
            return true;
        if (!first && !Take(","))
            Fail("expected ',' or the end");
        return false;
    }

    std::string String()    // behind the opening quote
    {
        std::string out;
        for (;;) {
            // Copies the stretch up to the next quote or backslash in one go, not character by
            // character.
            const size_t plain = _text.find_first_of("\"\\", _at);
            if (plain == _text.npos)
                Fail("text without an end");
            out += _text.substr(_at, plain - _at);
            _at = plain + 1;
            if (_text[plain] == '"')
                return out;
            Escape(out);
        }
    }

    void Escape(std::string& out)    // behind the backslash
    {
        constexpr std::string_view Letters = "\"\\/bfnrt", Meanings = "\"\\/\b\f\n\r\t";
        if (Take("u")) {
            AppendUtf8(out, Escaped());
            return;
        }
        // Both strings are in the same order: 'n' is at 5 in Letters, and the line feed is at 5 in
        // Meanings.
        const size_t which = _at < _text.size() ? Letters.find(_text[_at]) : Letters.npos;
        if (which == Letters.npos)
            Fail("unknown escape");
        out += Meanings[which];
        _at++;
    }

    char32_t Escaped()    // one character, which may be written as two halves
    {
        const char32_t unit = Hex4();
        if (unit < 0xD800 || unit > 0xDFFF)
            return unit;
        const size_t behind = _at;
        if (unit < 0xDC00 && Take("\\u")) {
            const char32_t low = Hex4();
            // Each half brings 10 bits: D83D and DE00 give 0x10000 + (0x3D << 10) + 0x200 =
            // 0x1F600.
            if (low >= 0xDC00 && low <= 0xDFFF)
                return 0x10000 + ((unit - 0xD800) << 10) + (low - 0xDC00);
            // What followed wasn't the second half, so it is read again as a character of its own.
            _at = behind;
        }
        return 0xFFFD;    // half a character
    }

    char32_t Hex4()
    {
        uint32_t value = 0;
        const std::string_view digits = _text.substr(_at, 4);
        const auto end = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
        // from_chars stops at the first character that doesn't fit, as after "12" in "12G4", so
        // its end must be checked as well as the length.
        if (digits.size() < 4 || end.ptr != digits.data() + 4)
            Fail("expected four hexadecimal digits");
        _at += 4;
        return value;
    }

    Json Number()
    {
        const std::string_view rest = _text.substr(_at);
        const std::string_view number = rest.substr(0, rest.find_first_not_of("+-.0123456789eE"));
        const char* const end = number.data() + number.size();
        _at += number.size();

        int64_t whole = 0;
        // Whole numbers are tried first, since a double can't hold 9007199254740993 exactly. "1.5"
        // stops at the dot and 9223372036854775808 is out of range; both then go on as a double.
        if (const auto read = std::from_chars(number.data(), end, whole); read.ec == std::errc() && read.ptr == end)
            return whole;
        double real = 0;
        if (const auto read = std::from_chars(number.data(), end, real); read.ec == std::errc() && read.ptr == end)
            return real;
        // Steps back so that the message points to the start of the number.
        _at -= number.size();
        Fail(number.empty() ? "expected a value" : "not a number");
    }

    void SkipSpace() { _at = std::min(_text.find_first_not_of(" \t\r\n", _at), _text.size()); }

    // Moves only on a match, so callers can try one token after another. _at must not pass the end
    // of the text, or substr would throw.
    bool Take(std::string_view token)
    {
        const bool there = _text.substr(_at).starts_with(token);
        _at += there ? token.size() : 0;
        return there;
    }

    [[noreturn]] void Fail(const char* what) const
    {
        const std::string_view before = _text.substr(0, _at);
        const auto line = 1 + std::count(before.begin(), before.end(), '\n');
        const size_t column = before.size() - (before.rfind('\n') + 1) + 1;    // npos + 1 is 0
        throw DataFormatError("JSON, line " + std::to_string(line) + ", column " + std::to_string(column) + ": " + what);
    }

    std::string_view _text;
    size_t _at = 0;
};

}

Json Json::Parse(std::string_view text) { return Parser(text).Document(); }

}
