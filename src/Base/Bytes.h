#pragma once

#include <bit>
#include <cstddef>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

/// Numbers as they stand in files and on the wire: little-endian and at any offset. Load and Store check their bounds
/// and throw ArgumentOutOfRange.
namespace Zelk::Base {

static_assert(std::endian::native == std::endian::little);

[[noreturn]] void ThrowOutside(size_t at, size_t width, size_t size);

template <typename T>
T Load(std::string_view bytes, size_t at = 0)
{
    static_assert(std::is_trivially_copyable_v<T>);
    if (at > bytes.size() || bytes.size() - at < sizeof(T))
        ThrowOutside(at, sizeof(T), bytes.size());
    T value;
    std::memcpy(&value, bytes.data() + at, sizeof(T));
    return value;
}

template <typename T>
T LoadOr(std::string_view bytes, size_t at, T otherwise)    // where they end before
{
    return at <= bytes.size() && bytes.size() - at >= sizeof(T) ? Load<T>(bytes, at) : otherwise;
}

template <typename T>
void Store(std::span<char> window, size_t at, const T& value)
{
    static_assert(std::is_trivially_copyable_v<T>);
    if (at > window.size() || window.size() - at < sizeof(T))
        ThrowOutside(at, sizeof(T), window.size());
    std::memcpy(window.data() + at, &value, sizeof(T));
}

void Wipe(std::string& secret);    // overwrites a key or password with zeros and empties it

}
