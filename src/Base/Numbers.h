#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace Zelk::Base {

// Parsing: white space around and a leading sign are accepted, anything else behind the number is not. Invariant culture.
std::optional<int32_t> ParseInt(std::string_view text);
std::optional<uint32_t> ParseUInt(std::string_view text);
std::optional<int64_t> ParseLong(std::string_view text);
std::optional<uint64_t> ParseULong(std::string_view text);
std::optional<float> ParseFloat(std::string_view text);      // finite decimal numbers with an exponent, no hex
std::optional<double> ParseDouble(std::string_view text);
std::optional<uint64_t> ParseHex(std::string_view text);     // without "0x"

// From real to whole numbers. NaN gives 0, what lies outside the type its nearest end.
int32_t ToInt(double value);                // towards zero
int64_t ToLong(double value);
int32_t RoundToInt(double value);           // halves to even
double RoundEven(double value, int digits = 0);

float Clamp01(float value);                 // a NaN is 0
float Lerp(float a, float b, float t);      // t within 0 and 1
bool Approximately(float a, float b);       // within 1e-6 of the larger, at least 8 of the smallest floats

}
