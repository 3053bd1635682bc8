#pragma once

#include "Base/Vector.h"

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Formats::IO {

/// As the files store it, row by row.
struct Matrix4 {
    float M11 = 1, M12 = 0, M13 = 0, M14 = 0;
    float M21 = 0, M22 = 1, M23 = 0, M24 = 0;
    float M31 = 0, M32 = 0, M33 = 1, M34 = 0;
    float M41 = 0, M42 = 0, M43 = 0, M44 = 1;
    bool operator==(const Matrix4&) const = default;
};

/// Walks over little-endian data that it doesn't own. What would leave the data throws DataFormatError, and the reader
/// stays where it was.
class ByteReader {
public:
    explicit ByteReader(std::string_view data, int64_t position = 0) : Data(data), Position(position) {}

    std::string_view Data;
    int64_t Position;    // may be set to anything: the next read checks it

    int64_t Length() const { return int64_t(Data.size()); }
    int64_t Remaining() const { return Length() - Position; }

    std::string_view Take(int64_t n)
    {
        if (n < 0 || n > Remaining() || Position < 0)
            ThrowOverrun("istenen", n);
        const std::string_view taken(Data.data() + Position, size_t(n));
        Position += n;
        return taken;
    }
    void Skip(int64_t n);

    uint8_t U8() { return Scalar<uint8_t>(); }
    bool Bool8() { return U8() != 0; }
    uint16_t U16() { return Scalar<uint16_t>(); }
    int16_t I16() { return Scalar<int16_t>(); }
    uint32_t U32() { return Scalar<uint32_t>(); }
    int32_t I32() { return Scalar<int32_t>(); }
    float F32() { return Scalar<float>(); }
    bool Flag32() { return I32() != 0; }
    Base::Vec2 Vec2() { return {F32(), F32()}; }
    Base::Vec3 Vec3() { return {F32(), F32(), F32()}; }
    Base::Vec4 Vec4() { return {F32(), F32(), F32(), F32()}; }
    Matrix4 Matrix();
    std::vector<float> F32Array(int64_t count) { return Array<float>(count); }
    std::vector<uint32_t> U32Array(int64_t count) { return Array<uint32_t>(count); }

    template <typename T>
    std::vector<T> Array(int64_t count)    // of values that are stored as they lie in memory
    {
        CheckCount(count, sizeof(T));
        std::vector<T> values(static_cast<size_t>(count));
        const std::string_view bytes = Take(count * int64_t(sizeof(T)));
        if (!bytes.empty())
            std::memcpy(values.data(), bytes.data(), bytes.size());
        return values;
    }

    std::string LStr();    // a length in 4 bytes, then GBK text up to its first NUL

    // Tags are eight bytes; NULs belong to them.
    std::string_view Tag() { return Take(8); }
    void ExpectTag(std::string_view tag);
    std::string_view PeekTag() const { return Remaining() < 8 ? std::string_view() : PeekTagAt(Position); }
    std::string_view PeekTagAt(int64_t position) const;     // throws ArgumentOutOfRange
    static std::string Printable(std::string_view text);    // dots for what a log can't show

    /// Before anything is allocated for a count that came from the data: throws unless so many items can follow.
    void CheckCount(int64_t count, int64_t bytesPerItem) const;
    /// Returns a count just read when it is within its limit. `message` may name the count {0} and where it stands {1}.
    int64_t Limited(int64_t count, int64_t most, std::string_view message) const;

private:
    template <typename T>
    T Scalar()
    {
        T value;
        std::memcpy(&value, Take(sizeof(T)).data(), sizeof(T));
        return value;
    }
    [[noreturn]] void ThrowOverrun(std::string_view what, int64_t n) const;
};

}
