#pragma once

#include "Base/DateTime.h"

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>

namespace Zelk::Base {

/// One value for Format, without its type: the caller compiles a few stores and one call.
struct FormatValue {
    enum { Integer, Unsigned, Single, Real, Text, Letter, Logical, Moment } Kind;
    uint8_t Bytes = 8;    // of a whole number: -1 is FFFFFFFF in 4
    union {
        int64_t Int;
        double Number;
    };
    std::string_view String;

    template <std::integral T>
    FormatValue(T value) : Kind(std::is_signed_v<T> ? Integer : Unsigned), Bytes(sizeof(T)), Int(int64_t(value)) {}
    template <typename T>
    requires std::is_enum_v<T>
    FormatValue(T value) : FormatValue(std::underlying_type_t<T>(value)) {}
    FormatValue(bool value) : Kind(Logical), Int(value) {}
    FormatValue(char value) : Kind(Letter), Int(uint8_t(value)) {}
    FormatValue(char32_t value) : Kind(Letter), Int(value) {}
    FormatValue(float value) : Kind(Single), Number(value) {}
    FormatValue(double value) : Kind(Real), Number(value) {}
    FormatValue(std::string_view value) : Kind(Text), Int(0), String(value) {}
    FormatValue(const std::string& value) : Kind(Text), Int(0), String(value) {}
    FormatValue(const char* value) : Kind(Text), Int(0), String(value ? value : "") {}
    FormatValue(DateTime value) : Kind(Moment), Int(value.Ticks()) {}
    template <typename T>
    requires(!std::is_same_v<std::remove_const_t<T>, char>)
    FormatValue(T*) = delete;    // would be a flag
};

std::string FormatValues(std::string_view pattern, std::initializer_list<FormatValue> values);

/// Composite placeholders with the invariant culture: "{0} {1:F2} {2,-10} {3:X4} {4:0.##} {5:+0.0;-0.0} {6:HH:mm:ss.fff} {{".
/// Throws ArgumentError for a broken pattern or a missing value.
template <typename... Args>
std::string Format(std::string_view pattern, const Args&... args)
{
    return FormatValues(pattern, {FormatValue(args)...});
}

/// One value as Format would write it: ToText(1.5, "0.00").
std::string ToText(FormatValue value, std::string_view style = {});

}
