/*
 * Turns a Json tree into text in one recursive walk. Value chooses the form by kind, Each writes
 * the brackets and commas of arrays and objects, and its callback leads back into Value for what
 * lies inside. All of them append to the same Out, and nested calls share _depth, which sets the
 * indentation.
 */
#include "Base/Json.h"

#include "Base/Text.h"

#include <charconv>
#include <cmath>

namespace Zelk::Base {

namespace {

class Writer {
public:
    explicit Writer(bool indented) : _indented(indented) {}

    std::string Out;

    void Value(const Json& value)
    {
        if (value.IsObject())
            Each('{', '}', value.Members(), [this](const Json::Object::Entry& member) {
                String(member.first);
                Out += _indented ? ": " : ":";
                Value(member.second);
            });
        else if (value.IsArray())
            Each('[', ']', value.Items(), [this](const Json& item) { Value(item); });
        else if (value.IsText())
            String(value.Text());
        else if (value.IsNumber())
            Number(value.Long(), value.Number());
        else if (value.IsBool())
            Out += value.Bool() ? "true" : "false";
        else
            Out += "null";
    }

private:
    template <typename Items, typename Write>
    void Each(char open, char close, const Items& items, Write write)
    {
        Out += open;
        _depth++;
        bool first = true;
        for (const auto& item : items) {
            if (!first)
                Out += ',';
            first = false;
            Break();
            write(item);
        }
        // Lowered before the last break, so that the closing bracket lines up with the line that
        // opened it. An empty container gets no break and stays "[]" or "{}".
        _depth--;
        if (!first)
            Break();
        Out += close;
    }

    void Break()
    {
        if (_indented)
            Out.append("\n").append(size_t(_depth) * 2, ' ');
    }

    void String(std::string_view text)
    {
        constexpr char Digits[] = "0123456789abcdef";
        Out += '"';
        for (const char c : ValidUtf8(text))
            if (c == '"' || c == '\\')
                Out.append({'\\', c});
            else if (c == '\n')
                Out += "\\n";
            else if (uint8_t(c) < 0x20)
                Out.append("\\u00").append({Digits[c >> 4], Digits[c & 15]});
            else
                Out += c;
        Out += '"';
    }

    void Number(int64_t whole, double real)
    {
        char buffer[32];
        // A real without a fraction is written as a whole number, 2.0 as "2". Stored integers pass
        // here too and keep all digits even beyond 2^53, since both sides are rounded alike. For
        // 1e300 Long gives 0, which differs, so the real is written.
        if (double(whole) == real)
            Out.append(buffer, std::to_chars(buffer, std::end(buffer), whole).ptr);
        else if (std::isfinite(real))
            Out.append(buffer, std::to_chars(buffer, std::end(buffer), real).ptr);
        else
            Out += "null";    // JSON has no word for it
    }

    bool _indented;
    int _depth = 0;
};

}

std::string Json::Write(bool indented) const
{
    Writer writer(indented);
    writer.Value(*this);
    // Out is a member, so without the move it would be copied.
    return std::move(writer.Out);
}

}
