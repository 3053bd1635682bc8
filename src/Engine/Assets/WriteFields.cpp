/*
 * Turns values into the text that people would write for them. Numbers and rows of numbers are
 * written here, while the templates of the header take records, lists and maps apart and hand the
 * pieces to Bracketed. Strings and asset paths share one rule for quotes, so that what is written
 * can be read as one value.
 */
#include "Engine/Assets/WriteFields.h"

#include "Base/Text.h"

#include <charconv>
#include <cmath>

namespace Zelk::Engine {

namespace {

// Measured without the indentation that outer brackets add later.
constexpr size_t LongestLine = 100;

template <typename T>
std::string Shortest(T value)    // that gives the same number back
{
    // The longest double in this form has 24 characters. to_chars writes no closing zero, so its
    // end pointer bounds the string.
    char text[32];
    return {text, std::to_chars(text, text + sizeof text, value).ptr};
}

template <typename... Numbers>
std::string Row(Numbers... numbers)
{
    std::string row;
    ((row += Shortest(numbers) + " "), ...);
    // Drops the space after the last number; a row needs at least one.
    row.pop_back();
    return row;
}

}

std::string FieldText(bool value) { return value ? "true" : "false"; }
std::string FieldText(float value) { return Shortest(value); }
std::string FieldText(double value) { return Shortest(value); }
std::string FieldText(const Vec2& value) { return Row(value.X, value.Y); }
std::string FieldText(const Vec3& value) { return Row(value.X, value.Y, value.Z); }
std::string FieldText(const Vec4& value) { return Row(value.X, value.Y, value.Z, value.W); }
std::string FieldText(const Rect& value) { return Row(value.X, value.Y, value.Width, value.Height); }

std::string FieldText(const Bounds& value) { return FieldText(value.Center) + " " + FieldText(value.Size()); }

std::string FieldText(const Quat& value)
{
    // Hides the noise of the conversion: 89.99999 becomes 90. Finer differences than a thousandth
    // of a degree are lost.
    const auto tidy = [](float angle) { return std::round(angle * 1000) / 1000; };
    const Vec3 angles = value.EulerAngles();
    return Row(tidy(angles.X), tidy(angles.Y), tidy(angles.Z));
}

std::string FieldText(const Color& value)
{
    const auto byte = [](float part) { return int(std::lround(part * 255)); };
    const int parts[] = {byte(value.R), byte(value.G), byte(value.B), byte(value.A)};
    // The short form is used only when it gives the same color back. A red of 2 becomes 510, which
    // is out of range, so all four parts are written as numbers.
    const bool whole = std::all_of(std::begin(parts), std::end(parts), [](int part) { return part >= 0 && part <= 255; })
                       && Color::Of(parts[0], parts[1], parts[2], parts[3]) == value;
    if (!whole)
        return Row(value.R, value.G, value.B, value.A);
    const std::string rgb = Base::Format("#{0:X2}{1:X2}{2:X2}", parts[0], parts[1], parts[2]);
    // Opaque orange is "#FF8000"; with an alpha byte of 128 it is "#FF800080".
    return parts[3] == 255 ? rgb : rgb + Base::Format("{0:X2}", parts[3]);
}

std::string FieldText(std::string_view value)
{
    // An unquoted null stands for no asset or no value, so a string of that word needs quotes, as
    // an empty one does. "Zelk/Fx/flame" needs none.
    const bool plain =
        !value.empty() && value != "null" && !value.starts_with("//") && value.find_first_of(" \t\r\n,:{}[]\"\\") == value.npos;
    if (plain)
        return std::string(value);
    std::string text = "\"";
    for (const char c : value) {
        // Both strings have the same order: a line break is at 2 in the first, and 2 in the second
        // is 'n'.
        const size_t known = std::string_view("\"\\\n\r\t").find(c);
        if (known != std::string_view::npos)
            text.append("\\").append(1, "\"\\nrt"[known]);
        else
            text += c;
    }
    return text + "\"";
}

std::string PathText(const void* asset)
{
    const std::string path = Assets::PathOf(asset);
    if (path.empty())
        throw Base::InvalidState("an asset that was not loaded from a file can't be written into one");
    return FieldText(path);
}

std::string Bracketed(char bracket, const std::vector<std::string>& entries)
{
    const char closing = bracket == '{' ? '}' : ']';
    if (entries.empty())
        return {bracket, closing};
    const std::string_view inside = bracket == '{' ? " " : "";
    size_t length = 0;
    bool lines = false;
    for (const std::string& entry : entries) {
        // The 2 is for ", ". 33 entries of one character make 99 and stay on one line, 34 make 102
        // and don't.
        length += entry.size() + 2;
        lines = lines || entry.find('\n') != entry.npos;
    }
    std::string text(1, bracket);
    if (lines || length > LongestLine) {
        // Line breaks inside an entry are indented too, so each level of nesting moves it four
        // spaces further.
        for (const std::string& entry : entries)
            text.append("\n    ").append(Base::Replace(entry, "\n", "\n    "));
        return text + "\n" + closing;
    }
    text += inside;
    for (size_t i = 0; i < entries.size(); i++)
        text.append(i ? ", " : "").append(entries[i]);
    return text.append(inside) + closing;
}

}
