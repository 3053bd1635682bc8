/*
 * Sorts code points by their ranges into spaces, silent ones and ideographs, and decides from two
 * neighbours whether a line may end between them.
 */
#include "Engine/Ui/Text/LineBreaks.h"

#include <string_view>

namespace Zelk::Engine::Ui {

bool IsSpace(char32_t c)
{
    return c == ' '
           || (c < 0x2000 ? c == '\n' || c == '\t' || c == 0xA0 : c <= 0x200B || c == 0x3000 || c == 0x2028 || c == 0x2029);
}

bool IsSilent(char32_t c)
{
    if (c < 0x300)
        return c < ' ' ? c != '\t' && c != '\n' : (c >= 0x7F && c < 0xA0) || c == 0xAD;
    return (c >= 0x200B && c <= 0x200F) || (c >= 0x202A && c <= 0x202E) || (c >= 0x2060 && c <= 0x206F)
           || (c >= 0xFE00 && c <= 0xFE0F) || c == 0xFEFF || (c >= 0xE0000 && c <= 0xE0FFF);
}

static bool IsIdeograph(char32_t c)
{
    return c >= 0x2E80 && (c <= 0x9FFF || (c >= 0xF900 && c <= 0xFAFF) || (c >= 0xFF00 && c <= 0xFFEF) || c >= 0x20000);
}

bool MayBreakBetween(char32_t before, char32_t after)
{
    // A space stays on the line before the break. A hyphen allows a break before letters but not
    // before digits: "well-known" may be parted, "3-5" may not.
    if (before < 0x2000 && after < 0x2000)
        return !IsSpace(after) && (before == ' ' || before == '\t' || (before == '-' && after > '9'));
    if (IsSpace(after))
        return false;
    // The figure space and the no-break space hold their neighbours together.
    if (IsSpace(before))
        return before != 0x2007 && before != 0xA0;
    constexpr std::u32string_view NeverFirst = U"、。，．：；！？）」』】〕》〉’”…,.:;!?)", NeverLast = U"（「『【〔《〈‘“(";
    return (IsIdeograph(before) || IsIdeograph(after)) && NeverFirst.find(after) == NeverFirst.npos
           && NeverLast.find(before) == NeverLast.npos;
}

}
