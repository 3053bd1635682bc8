/*
 * Turns a raw game text into markup. Format first settles line breaks, drops the legacy links,
 * breaks up each "<" of the text and puts in NPC names. Then it replaces the codes for colours,
 * arguments and the player's name in one pass and closes colours left open. Literal prepares a
 * value for a raw text with a mark that Format takes out at the end.
 */
#include "Game/Texts/ZelkTexts.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Base/Text.h"

namespace Zelk::Game {

using Base::Regex;

namespace {

constexpr std::string_view EndColor = "</color>";
constexpr std::string_view NoTag = "<\u200B";    // behind it nothing reads as a tag
constexpr char NoCode = 2;                       // breaks up what would read as a code; never shown

std::string Breaks(std::string_view raw)
{
    std::string text = Base::Replace(raw, "\r\n", "\n");
    text = Base::Replace(text, "|||", "");
    return Base::Replace(text, "!~", "\n");
}

/// Takes out what only the legacy client's windows understood.
std::string WithoutLinks(const std::string& raw)
{
    static const Regex path("&<[0-9]{4}[^&]*&>"), window("&</?wnd>"), number("&num[0-9]+&?");
    return number.Replace(window.Replace(path.Replace(raw, ""), ""), "");
}

std::string NpcNames(const std::string& text)
{
    static const Regex link("&NPC([0-9]+)&END");
    return link.Replace(text, [](const Regex::Match& match) {
        const auto id = Base::ParseUInt(match.Groups[1]);
        const std::string name = id ? ZelkTexts::NpcName(*id) : "";
        return "<color=#5ef55e>" + ZelkTexts::Markup::Escape(name) + std::string(EndColor);
    });
}

/// "255" and the like; what is more counts as 255.
int32_t ColorPart(std::string_view digits) { return std::min(Base::ParseInt(digits).value_or(0), 255); }

}

/// What a code stands for is never read again: a name may look like one.
ZelkTexts::Markup ZelkTexts::Format(std::string_view raw, const std::vector<std::string>& arguments, std::string_view playerName)
{
    if (raw.empty())
        return {};
    // \2 is in the set because the marks that Literal leaves must be erased even from a text
    // without codes.
    if (raw.find_first_of("&<!|\r\2") == raw.npos)    // most texts have no codes
        return Markup::Trusted(std::string(raw));
    // The long colour form stands first: &2255000000 would otherwise match as &225 and leave its
    // other digits in the text.
    static const Regex code("&2([0-9]{3})([0-9]{3})([0-9]{3})|&([0-9]{3})|&name");
    constexpr int32_t endOfColor = 199;

    int openColors = 0;
    // "<" is broken up before NpcNames runs, as the colour tags added there have to stay tags.
    std::string text = NpcNames(Base::Replace(WithoutLinks(Breaks(raw)), "<", NoTag));
    text = code.Replace(text, [&](const Regex::Match& match) -> std::string {
        const auto& groups = match.Groups;
        // &name has five characters, so it must be dealt with before the length tells a colour
        // (11) from an argument (4).
        if (match.Text == "&name")
            return Markup::Escape(playerName);
        if (match.Text.size() > 4) {
            openColors++;
            return Base::Format("<color=#{0:x2}{1:x2}{2:x2}>", ColorPart(groups[1]), ColorPart(groups[2]), ColorPart(groups[3]));
        }
        const int32_t argument = Base::ParseInt(groups[4]).value_or(0);
        // &199 without an open colour gives nothing, so no closing tag stands alone.
        if (argument == endOfColor)
            return openColors > 0 && openColors-- ? std::string(EndColor) : "";
        return argument >= 1 && size_t(argument) <= arguments.size() ? Markup::Escape(arguments[size_t(argument - 1)]) : "";
    });
    for (; openColors > 0; openColors--)
        text += EndColor;
    std::erase(text, NoCode);
    return Markup::Trusted(std::move(text));
}

std::string ZelkTexts::Literal(std::string_view value)
{
    std::string literal;
    for (size_t i = 0; i < value.size(); i++) {
        literal += value[i];
        // "a||b" gets the mark between its two bars. Behind "&" it keeps digits that follow the
        // value from completing a code.
        if (const std::string_view rest = value.substr(i); rest[0] == '&' || rest.starts_with("!~") || rest.starts_with("||"))
            literal += NoCode;
    }
    return literal;
}

}
