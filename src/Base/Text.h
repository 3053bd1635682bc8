#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// Text is UTF-8. Lengths and positions that players, files and the wire count are UTF-16 units: use the helpers with
/// Utf16 in their name. Comparison is ordinal unless the name says otherwise.
namespace Zelk::Base {

// Encodings. Malformed input becomes U+FFFD and never fails.
std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view text);
std::string FromUtf16Bytes(std::string_view littleEndian);    // an odd last byte is dropped
std::string FromLatin1(std::string_view bytes);
std::string FromGbk(std::string_view bytes);                  // code page 936
std::string ToGbk(std::string_view text);                     // '?' for what it lacks
std::string ValidUtf8(std::string_view text);

void AppendUtf8(std::string& out, char32_t codePoint);
char32_t NextCodePoint(std::string_view text, size_t& at);    // moves `at` behind it; U+FFFD for a broken one

// UTF-16 arithmetic on UTF-8 text.
size_t Utf16Length(std::string_view text);
std::string Utf16Substring(std::string_view text, size_t first, size_t count = SIZE_MAX);    // half a surrogate pair is dropped
size_t Utf16ToByte(std::string_view text, size_t unit);    // where the unit begins; text.size() behind the end

// White space is every Unicode space, U+00A0 and U+3000 included, but not U+200B.
bool IsWhiteSpace(char32_t codePoint);
std::string_view Trim(std::string_view text);
std::string_view TrimStart(std::string_view text);
std::string_view TrimEnd(std::string_view text);
std::string_view Trim(std::string_view text, std::string_view bytes);    // only these ASCII characters
bool IsBlank(std::string_view text);

// Case. Invariant rules for the whole of Unicode; the ASCII ones touch A-Z only. Turkish rules: Turkish.h.
std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);
char32_t ToUpper(char32_t codePoint);    // ı and İ belong to Turkish alone and stay
char32_t ToLower(char32_t codePoint);
std::string MapText(std::string_view text, char32_t (*change)(char32_t));    // each character
std::string ToLowerAscii(std::string_view text);
bool EqualsIgnoreCase(std::string_view a, std::string_view b);
int CompareIgnoreCase(std::string_view a, std::string_view b);
bool StartsWithIgnoreCase(std::string_view text, std::string_view start);
bool EndsWithIgnoreCase(std::string_view text, std::string_view end);
size_t FindIgnoreCase(std::string_view text, std::string_view part, size_t from = 0);    // npos when absent
inline bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

/// For maps whose keys differ by more than case.
struct LessIgnoreCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return CompareIgnoreCase(a, b) < 0; }
};

// Pieces. They lie in the text, so that must stay: one that is gone at the end of the line is refused.
std::vector<std::string_view> Split(std::string_view text, char separator, bool dropEmpty = false);
std::vector<std::string_view> SplitAny(std::string_view text, std::string_view separators, bool dropEmpty = false);
std::vector<std::string_view> SplitLines(std::string_view text);    // at CR LF, LF or CR; no line behind the last one
void Split(std::same_as<std::string> auto&&, auto...) = delete;
void SplitAny(std::same_as<std::string> auto&&, auto...) = delete;
void SplitLines(std::same_as<std::string> auto&&) = delete;
std::string Join(const std::vector<std::string>& pieces, std::string_view separator);
std::string Replace(std::string_view text, std::string_view what, std::string_view with);    // every one

std::string ToHex(std::string_view bytes);                  // lower case
std::string EscapeUri(std::string_view text);               // percent-encoding of all but unreserved characters
std::string UnescapeUri(std::string_view text);
std::string SafeFileName(std::string_view name, char replacement = '_');    // one list for all platforms

}
