#pragma once

#include <array>
#include <charconv>
#include <cstdint>
#include <string_view>

namespace Zelk {

namespace Base {
class ConfigKey;
}
consteval Base::ConfigKey operator""_key(const char* text, size_t length);

namespace Base {

/// What the client asks the .cfg files of the game's data for: "MaxMoneyInTrade"_key. It can't be made otherwise, so that
/// tools/keys finds each of them and names those that the sample data lacks. A misspelt one is noticed nowhere else.
class ConfigKey {
public:
    std::string_view Name() const { return {_text.data(), _length}; }    // as long as the key
    ConfigKey With(size_t number) const                                  // "BirthScene"_key.With(2)
    {
        ConfigKey key = *this;
        key._length = size_t(std::to_chars(key._text.data() + _length, key._text.data() + key._text.size(), number).ptr
                             - key._text.data());
        return key;
    }

private:
    friend consteval ConfigKey Zelk::operator""_key(const char* text, size_t length);
    constexpr ConfigKey() = default;

    std::array<char, 48> _text = {};
    size_t _length = 0;
};

}

consteval Base::ConfigKey operator""_key(const char* text, size_t length)
{
    Base::ConfigKey key;
    for (; key._length < length; key._length++)
        key._text[key._length] = text[key._length];
    return key;
}

}
