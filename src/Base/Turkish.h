#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// The few places where the player reads numbers and names by Turkish rules.
namespace Zelk::Base::Turkish {

std::string ToUpper(std::string_view text);    // i -> İ, ı -> I
std::string ToLower(std::string_view text);    // I -> ı, İ -> i
std::string Capitalize(std::string_view text); // the first letter

int Compare(std::string_view a, std::string_view b);              // the order of a Turkish dictionary; for stable sorts
int CompareIgnoreCase(std::string_view a, std::string_view b);

std::string_view Locative(int32_t number);                        // 20'de, 43'te: as it is spoken

std::string Number(int64_t value);                                // 1.234.567
std::string Number(double value, std::string_view pattern);       // "N0", "#,0", "0.#", "0.##" with dots and a decimal comma

}
