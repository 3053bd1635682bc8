#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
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

}

/// The name of an enumerator as the code has it, for log lines; the number of a value without one. Knows values from
/// First to Last.
template <typename E, int First = -1, int Last = 63>
std::string EnumName(E value)
{
    static constexpr auto Names = Detail::EnumeratorNames<E, First>(std::make_integer_sequence<int, Last - First + 1>());
    const int64_t number = int64_t(value);
    if (number >= First && number <= Last && !Names[size_t(number - First)].empty())
        return std::string(Names[size_t(number - First)]);
    return std::to_string(number);
}

}
