/*
 * Writes numbers in the English form when the language is "en" and in the Turkish form for every
 * other, "pseudo" included.
 */
#include "Game/Texts/ZelkUiNumbers.h"

#include "Base/Format.h"
#include "Base/Turkish.h"
#include "Game/Texts/ZelkUiText.h"

namespace Zelk::UI::ZelkUiText {

namespace {

bool English() { return Language() == "en"; }

}

std::string Num(int64_t value) { return English() ? Base::ToText(value, "N0") : Base::Turkish::Number(value); }

std::string Num(double value, std::string_view pattern)
{
    return English() ? Base::ToText(value, pattern) : Base::Turkish::Number(value, pattern);
}

}
