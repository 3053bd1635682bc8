/*
 * Collects bytes in one growing string, so that tests can spell out binary files field by field.
 * Calls chain because each returns the writer itself, and their order is the layout: no alignment,
 * lengths or names are added. All the number methods end in one template, which fixes the byte
 * order.
 */
#pragma once

#include <bit>
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

namespace TestData {

/// Builds packed little-endian bytes, the form of every data file of the client.
class ByteWriter {
public:
    std::string Bytes;

    ByteWriter& U8(uint8_t value) { return Number(value); }
    ByteWriter& U16(uint16_t value) { return Number(value); }
    ByteWriter& I16(int16_t value) { return Number(value); }
    ByteWriter& U32(uint32_t value) { return Number(value); }
    ByteWriter& I32(int32_t value) { return Number(value); }
    ByteWriter& I64(int64_t value) { return Number(value); }
    ByteWriter& F32(float value) { return Number(std::bit_cast<uint32_t>(value)); }
    ByteWriter& U32s(std::initializer_list<uint32_t> values)
    {
        for (const uint32_t value : values)
            U32(value);
        return *this;
    }
    ByteWriter& F32s(std::initializer_list<float> values)
    {
        for (const float value : values)
            F32(value);
        return *this;
    }
    ByteWriter& Raw(std::string_view bytes)
    {
        Bytes += bytes;
        return *this;
    }
    // The min keeps the unsigned subtraction from wrapping when the text is longer than the width.
    // "abc" at width 5 gets two fill bytes; "abcdef" at width 4 becomes "abcd" and gets none.
    ByteWriter& Padded(std::string_view bytes, size_t width, char with = 0)    // cut or filled to the width
    {
        Bytes += bytes.substr(0, width);
        Bytes.append(width - std::min(width, bytes.size()), with);
        return *this;
    }

private:
    template <std::integral T>
    ByteWriter& Number(T value)
    {
        // Shifting instead of copying memory makes the lowest byte come first on any host:
        // U16(0x1234) appends 34 12. Negative values are sign-extended by the cast, so I16(-2)
        // appends FE FF.
        for (size_t i = 0; i < sizeof value; i++)
            Bytes += char(uint64_t(value) >> (8 * i));
        return *this;
    }
};

}
