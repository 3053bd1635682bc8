#pragma once

#include "Base/Numbers.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace Zelk::Base {

namespace Detail {

/// "... [Value = Zelk::Color::Red]", or "... (Zelk::Color)7]" for a value without a name.
template <auto Value>
constexpr const char* PrettyValue()
{
    return __PRETTY_FUNCTION__;
}

constexpr std::string_view EnumeratorIn(std::string_view pretty)    // empty when the value has no name
{
    const size_t before = pretty.find_last_of(": )");
    return pretty[before] == ')' ? std::string_view() : pretty.substr(before + 1, pretty.size() - before - 2);
}

template <typename E, int First, int... I>
constexpr auto EnumeratorNames(std::integer_sequence<int, I...>)
{
    return std::array{EnumeratorIn(PrettyValue<E(First + I)>())...};
}

template <typename E, int First, int Last>
inline constexpr auto Enumerators = EnumeratorNames<E, First>(std::make_integer_sequence<int, Last - First + 1>());

}

/// The name of an enumerator as the code has it, for log lines and text assets; the number of a value without one. All of
/// these know values from First to Last.
template <typename E, int First = -1, int Last = 63>
std::string EnumName(E value)
{
    constexpr auto& names = Detail::Enumerators<E, First, Last>;
    const int64_t number = int64_t(value);
    if (number >= First && number <= Last && !names[size_t(number - First)].empty())
        return std::string(names[size_t(number - First)]);
    return std::to_string(number);
}

/// The value of that name, or of that number; none for anything else.
template <typename E, int First = -1, int Last = 63>
std::optional<E> EnumValue(std::string_view name)
{
    constexpr auto& names = Detail::Enumerators<E, First, Last>;
    const auto known = std::find(names.begin(), names.end(), name);
    if (!name.empty() && known != names.end())
        return E(First + (known - names.begin()));
    const auto number = ParseLong(name);
    return number && std::in_range<std::underlying_type_t<E>>(*number) ? std::optional<E>(E(*number)) : std::nullopt;
}

/// All names: "Black, Green".
template <typename E, int First = -1, int Last = 63>
std::string EnumNames()
{
    std::string all;
    for (const std::string_view name : Detail::Enumerators<E, First, Last>)
        if (!name.empty())
            all.append(all.empty() ? "" : ", ").append(name);
    return all;
}

}
