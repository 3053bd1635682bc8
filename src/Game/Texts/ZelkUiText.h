#pragma once

#include "Base/Format.h"

#include <initializer_list>
#include <string>
#include <string_view>
#include <unordered_map>

/// The texts of windows, by key, in the player's language.
namespace Zelk::UI::ZelkUiText {

constexpr const char* Default = "tr";
const std::string& Language();              // from "-zelkLang" or ZELK_LANG, once
void SetLanguage(std::string_view code);    // "pseudo" marks every text, to find those that are missing or cut
void ForgetLanguage();                      // the next one who asks decides again
bool Pseudo();

std::string T(std::string_view key);    // the key itself when there is no text
std::string Filled(std::string_view text, std::initializer_list<Base::FormatValue> args);    // as it stands when they don't fit
template <typename... Args>
requires(sizeof...(Args) > 0) std::string T(std::string_view key, const Args&... args)    // with "{0}", "{1}" filled
{
    return Filled(T(key), {Base::FormatValue(args)...});
}

std::string Resolve(std::string_view text);    // what stands for a text of the game: "=TxtId:77|Tamam"
std::string PseudoLoc(std::string_view text);
using TextTable = std::unordered_map<std::string, std::string>;
const TextTable& Table(std::string_view lang);

}
