/*
 * Parses numbers from text, converts reals to whole numbers and compares or blends floats. The
 * parsers strip the text with Bare, read it with from_chars and refuse it unless all of it was
 * used. ParseReal also asks Vanishes whether an unrepresentable number should become zero or be
 * refused. ToInt and ToLong share Saturate, which tests the range before it casts.
 */
#include "Base/Numbers.h"

#include "Base/Text.h"

#include <charconv>
#include <cmath>
#include <limits>

namespace Zelk::Base {

namespace {

/// Without the blanks around and a plus sign; from_chars knows neither.
std::string_view Bare(std::string_view text)
{
    text = Trim(text, " \t\n\v\f\r");
    // "+-5" keeps its plus and is refused; without it, the rest would be read as -5.
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    return text;
}

template <typename T>
std::optional<T> ParseWhole(std::string_view text, int base = 10)
{
    text = Bare(text);
    T value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, base);
    // from_chars stops at the first character it can't use, so "12a" is caught by the end and not
    // by the error.
    if (error != std::errc() || end != text.data() + text.size())
        return std::nullopt;
    return value;
}

/// Whether a number that no float can hold is too small rather than too large.
bool Vanishes(std::string_view number)
{
    const size_t e = number.find_first_of("eE");
    const std::string_view digits = number.substr(0, e);
    const size_t point = std::min(digits.find('.'), digits.size());
    const size_t first = digits.find_first_of("123456789");
    // The exponent itself is too large for an int32_t, so its sign alone decides.
    if (e != number.npos && !ParseInt(number.substr(e + 1)))
        return number[e + 1] == '-';
    const int64_t exponent = e == number.npos ? 0 : *ParseInt(number.substr(e + 1));
    // Roughly the power of ten of the first digit that isn't 0. For "1e-400" it is -400 + 1 - 0 =
    // -399: too small. For "1e400" it is 401: too large. A minus sign moves point and first alike
    // and cancels out.
    return exponent + int64_t(point) - int64_t(first) < 0;
}

template <typename T>
std::optional<T> ParseReal(std::string_view text)
{
    text = Bare(text);
    T value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // Comes before the range check, because a number out of range is still read to its end:
    // "1e999x" is refused here. Empty text passes and fails on the error below.
    if (end != text.data() + text.size())
        return std::nullopt;
    if (error == std::errc::result_out_of_range && Vanishes(text))
        return T(text.starts_with('-') ? -0.0 : 0.0);
    if (error != std::errc() || !std::isfinite(value))    // from_chars takes "inf" and "nan"
        return std::nullopt;
    return value;
}

template <typename T>
T Saturate(double value)
{
    // First, since NaN fails the comparisons below and would reach the cast, which is undefined
    // for it.
    if (std::isnan(value))
        return 0;
    if (value >= double(std::numeric_limits<T>::max()))    // for 64 bits the double is one above the end
        return std::numeric_limits<T>::max();
    if (value <= double(std::numeric_limits<T>::min()))
        return std::numeric_limits<T>::min();
    return T(value);
}

}

std::optional<int32_t> ParseInt(std::string_view text) { return ParseWhole<int32_t>(text); }
std::optional<uint32_t> ParseUInt(std::string_view text) { return ParseWhole<uint32_t>(text); }
std::optional<int64_t> ParseLong(std::string_view text) { return ParseWhole<int64_t>(text); }
std::optional<uint64_t> ParseULong(std::string_view text) { return ParseWhole<uint64_t>(text); }
std::optional<float> ParseFloat(std::string_view text) { return ParseReal<float>(text); }
std::optional<double> ParseDouble(std::string_view text) { return ParseReal<double>(text); }

std::optional<uint64_t> ParseHex(std::string_view text)
{
    // Bare would drop a plus sign, so signs are refused before it runs.
    return text.find_first_of("+-") == text.npos ? ParseWhole<uint64_t>(text, 16) : std::nullopt;
}

int32_t ToInt(double value) { return Saturate<int32_t>(value); }
int64_t ToLong(double value) { return Saturate<int64_t>(value); }
int32_t RoundToInt(double value) { return ToInt(std::nearbyint(value)); }

double RoundEven(double value, int digits)
{
    constexpr double Whole = 4503599627370496.0;    // from 2^52 on there are no fractions
    // Written as a negation so that NaN takes this way too.
    if (digits == 0 || !(std::abs(value) < Whole))
        return std::nearbyint(value);
    const double scale = std::pow(10.0, digits);
    const double rounded = std::nearbyint(value * scale) / scale;
    // With 2 digits 1.234 becomes 123.4, 123 and then 1.23. So many digits that the scale or
    // product overflows leave the value as it is.
    return std::isfinite(rounded) ? rounded : value;
}

float Clamp01(float value) { return value > 0 ? std::min(value, 1.0f) : 0.0f; }
float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }

bool Approximately(float a, float b)
{
    constexpr float Smallest = std::numeric_limits<float>::denorm_min();
    // The equality covers equal infinities, whose difference is NaN. Around 1000 the tolerance is
    // 0.001; near zero the multiple of Smallest takes over, as the relative part shrinks to
    // nothing.
    return a == b || std::abs(b - a) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * Smallest);
}

}
