/*
 * Recognises one tag at the start of a text and turns values into colours, lengths or attributes.
 * Tag::At cuts out what lies between the brackets, looks the name up in a table and keeps the tag
 * only if its value can be read. Setter::ReadTag relies on that and reads colours again without a
 * check. Values are views into the text that was passed in, which has to outlive the tag.
 */
#include "Engine/Ui/Text/TagReader.h"

#include "Base/Numbers.h"
#include "Base/Text.h"

namespace Zelk::Engine::Ui {

namespace {

// Bounds the search for '>' after each '<', so that a long text full of '<' isn't scanned to its
// end again and again.
constexpr size_t LongestTag = 256;

struct Name {
    std::string_view Text;
    Tag::Kind Kind;
    bool HasValue;
};
constexpr Name Names[] = {
    {"color", Tag::Kind::Color, true},
    {"b", Tag::Kind::Bold, false},
    {"size", Tag::Kind::Size, true},
    {"i", Tag::Kind::Italic, false},
    {"u", Tag::Kind::Underline, false},
    {"s", Tag::Kind::Strike, false},
    {"link", Tag::Kind::Link, true},
    {"sprite", Tag::Kind::Sprite, true},
    {"pos", Tag::Kind::Position, true},
    {"br", Tag::Kind::LineBreak, false},
    {"noparse", Tag::Kind::NoParse, false},
    {"nobr", Tag::Kind::NoBreak, false},
    {"mark", Tag::Kind::Mark, true},
    {"font", Tag::Kind::Font, true},
    {"cspace", Tag::Kind::Spacing, true},
    {"indent", Tag::Kind::Indent, true},
    {"line-indent", Tag::Kind::LineIndent, true},
};

struct NamedColor {
    std::string_view Name;
    Color Value;
};
const NamedColor Colors[] = {
    {"white", {1, 1, 1, 1}},
    {"black", {0, 0, 0, 1}},
    {"red", {1, 0, 0, 1}},
    {"green", Color::Of(0, 128, 0)},
    {"blue", {0, 0, 1, 1}},
    {"yellow", Color::Of(255, 235, 4)},
    {"orange", Color::Of(255, 128, 0)},
    {"purple", Color::Of(160, 32, 240)},
    {"grey", Color::Of(128, 128, 128)},
    {"gray", Color::Of(128, 128, 128)},
    {"lightblue", Color::Of(173, 216, 230)},
};

std::string_view Unquoted(std::string_view text)
{
    // A lone quote is both the first and the last letter; the length check leaves it as it is.
    return text.size() >= 2 && text.front() == '"' && text.back() == '"' ? text.substr(1, text.size() - 2) : text;
}

bool MakesSense(const Tag& tag)
{
    if (tag.Closes)
        return true;
    switch (tag.What) {
    case Tag::Kind::Color:
    case Tag::Kind::Mark: return Tag::ReadColor(tag.Value).has_value();
    case Tag::Kind::Size:
    case Tag::Kind::Spacing:
    case Tag::Kind::Position:
    case Tag::Kind::Indent:
    // Only whether it can be read matters here; the true em and width are known when the text is
    // set.
    case Tag::Kind::LineIndent: return Tag::ReadLength(tag.Value, 1, 1).has_value();
    case Tag::Kind::Sprite: return Base::ParseInt(tag.Attribute("index")).has_value();
    default: return true;
    }
}

}

std::optional<Tag> Tag::At(std::string_view text)
{
    // The first '>' ends the tag. Empty brackets are turned away, so there is at least one letter
    // to look at below.
    const size_t end = text.substr(0, LongestTag).find('>', 1);
    if (end == text.npos || end < 2 || text[1] == '<')
        return {};
    std::string_view inside = text.substr(1, end - 1);
    Tag tag;
    tag.Length = end + 1;
    tag.Closes = inside.front() == '/';
    if (tag.Closes)
        inside.remove_prefix(1);
    const std::string_view name = inside.substr(0, inside.find_first_of("= "));
    const auto known = std::find_if(std::begin(Names), std::end(Names), [&](const Name& n) { return n.Text == name; });
    if (known == std::end(Names))
        return {};
    tag.What = known->Kind;
    inside.remove_prefix(name.size());
    // A closing tag takes nothing after its name, and an opening one must have a value exactly
    // when the table says so: b=1, or color alone, is shown as text.
    if (tag.Closes ? !inside.empty() : inside.empty() == known->HasValue)
        return {};
    // Sprites keep the leading space, as Attribute looks for one before each name.
    if (!inside.empty())
        tag.Value = tag.What == Kind::Sprite ? inside : Unquoted(inside.substr(1));
    return MakesSense(tag) ? std::optional(tag) : std::nullopt;
}

std::string_view Tag::Attribute(std::string_view name) const
{
    size_t at = 0;
    while ((at = Value.find(name, at)) != Value.npos) {
        const size_t after = at + name.size();
        if (at > 0 && Value[at - 1] == ' ' && after < Value.size() && Value[after] == '=') {
            std::string_view value = Value.substr(after + 1);
            const bool quoted = !value.empty() && value.front() == '"';
            if (quoted)
                value.remove_prefix(1);
            // Without a closing quote the value runs to the end.
            return value.substr(0, value.find(quoted ? '"' : ' '));
        }
        at = after;
    }
    return {};
}

std::optional<Color> Tag::ReadColor(std::string_view text)
{
    if (!text.empty() && text.front() == '#') {
        text.remove_prefix(1);
        const std::optional<uint64_t> value = Base::ParseHex(text);
        if (!value || text.find_first_not_of("0123456789abcdefABCDEF") != text.npos)
            return {};
        // Digits are counted from the right: in #C9A24A, part(2, 8) is C9, or 201. Short forms
        // multiply a digit by 17, so F gives 15 * 17 = 255.
        const auto part = [&](int index, int bits) { return int(*value >> (index * bits)) & ((1 << bits) - 1); };
        switch (text.size()) {
        case 3: return Color::Of(part(2, 4) * 17, part(1, 4) * 17, part(0, 4) * 17);
        case 4: return Color::Of(part(3, 4) * 17, part(2, 4) * 17, part(1, 4) * 17, part(0, 4) * 17);
        case 6: return Color::Of(part(2, 8), part(1, 8), part(0, 8));
        case 8: return Color::Of(part(3, 8), part(2, 8), part(1, 8), part(0, 8));
        default: return {};
        }
    }
    for (const NamedColor& color : Colors)
        if (color.Name == text)
            return color.Value;
    return {};
}

std::optional<float> Tag::ReadLength(std::string_view text, float em, float whole)
{
    float unit = 1;
    if (text.ends_with("em")) {
        unit = em;
        text.remove_suffix(2);
    } else if (text.ends_with("px")) {
        text.remove_suffix(2);
    } else if (text.ends_with("%")) {
        unit = whole / 100;
        text.remove_suffix(1);
    }
    const std::optional<float> value = Base::ParseFloat(text);
    // The bound applies to the number before its unit, and turns away NaN too. With a whole of
    // 200, "44%" gives 44 * 2 = 88.
    return value && std::fabs(*value) < 1e5f ? std::optional(*value * unit) : std::nullopt;
}

}
