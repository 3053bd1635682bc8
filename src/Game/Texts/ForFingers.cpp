/*
 * Turns the mouse words of a text, Turkish or English, into touch words when the mobile HUD is
 * wanted, and otherwise returns it as it came. Each place in the text is held against the stems in
 * Gestures, and one that fits at the beginning of a word is replaced.
 */
#include "Game/Texts/ForFingers.h"

#include "UI/Hud/ZelkMobileHud.h"

#include <cstdint>
#include <string_view>

namespace Zelk::Game {

namespace {

/// Stems, so that endings stay. The first that fits counts.
constexpr std::pair<std::string_view, std::string_view> Gestures[] = {
    {"sağ tıklayıp kuşan", "dokunup kuşan"},    // in the bag a tap does it
    {"right-click something to wear", "tap something to wear"},
    {"sağ tıkladığın", "basılı tuttuğun"},
    {"sağ tıklayınca", "basılı tutunca"},
    {"sağ tıklayınız", "basılı tutunuz"},
    {"sağ tıklayın", "basılı tutun"},
    {"sağ tıklayıp", "basılı tutup"},
    {"sağ tıklaya", "basılı tuta"},
    {"sağ tıklar", "basılı tutar"},
    {"sağ tıkla", "basılı tut"},
    {"sağ tık", "basılı tut"},
    {"tıkladığın", "dokunduğun"},
    {"tıklandığında", "dokunulduğunda"},
    {"tıklanan", "dokunulan"},
    {"tıklanır", "dokunulur"},
    {"tıklayınız", "dokununuz"},
    {"tıklayın", "dokunun"},
    {"tıklayıp", "dokunup"},
    {"tıklaya", "dokuna"},
    {"tıklar", "dokunur"},
    {"tıkla", "dokun"},
    {"right-click", "hold"},
    {"right click", "hold"},
    {"clicked", "tapped"},
    {"clicking", "tapping"},
    {"click", "tap"},
};

constexpr char AsciiLower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c; }

/// "yaratıklar" has the stem in its middle.
bool BeginsWord(std::string_view text, size_t at)
{
    // Bytes from 0x80 up are parts of UTF-8 letters such as "ğ" and count as letters. The start of
    // the text counts as a space.
    const auto before = uint8_t(at == 0 ? ' ' : AsciiLower(text[at - 1]));
    return before < 'a' || (before > 'z' && before < 0x80);
}

}

std::string ForFingers(std::string text)
{
    if (!UI::ZelkMobileHud::Wanted())
        return text;
    // A longer stem must stand in the table before a shorter one that it begins with, or "clicked"
    // would be caught by "click".
    for (size_t at = 0; at < text.size(); at++)
        for (const auto& [mouse, finger] : Gestures) {
            const std::string_view rest = std::string_view(text).substr(at);
            // Only the first letter may differ in case: "Click" fits, "CLICK" doesn't.
            if (AsciiLower(rest[0]) != mouse[0] || !rest.substr(1).starts_with(mouse.substr(1)) || !BeginsWord(text, at))
                continue;
            const bool isCapital = rest[0] != mouse[0];
            text.replace(at, mouse.size(), finger);
            // Works because each replacement begins with a small ASCII letter: "Right-click"
            // becomes "Hold".
            if (isCapital)
                text[at] = char(text[at] + 'A' - 'a');
            // Moves to the last letter put in, so the search goes on behind the new words and
            // never matches inside them.
            at += finger.size() - 1;
            break;
        }
    return text;
}

}
