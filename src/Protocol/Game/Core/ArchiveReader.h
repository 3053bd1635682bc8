#pragma once

#include "Base/Errors.h"

#include <cmath>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

namespace Zelk::Protocol::Game {

/// A message is shorter than what its reader expects.
struct ArchiveUnderflowException final : Base::EndOfData {
    using EndOfData::EndOfData;
};

/// What is no number, or endless, comes off the wire as 0: it would spoil all that is ever computed from it. The message is kept,
/// since servers leave fields unset.
inline float Finite(float sent) { return std::isfinite(sent) ? sent : 0; }

/// Pulls typed values off a message in wire order, straight from the caller's bytes. A read past the end throws
/// ArchiveUnderflowException and moves nothing.
class ArchiveReader {
public:
    explicit ArchiveReader(std::string_view buffer) : _buf(buffer) {}
    ArchiveReader(std::string_view buffer, int32_t offset, int32_t count);    // throws ArgumentOutOfRange

    int32_t Position() const { return int32_t(_pos); }
    int32_t Length() const { return int32_t(_buf.size()); }
    int32_t Remaining() const { return int32_t(_buf.size() - _pos); }

    uint8_t U8() { return Take<uint8_t>(); }
    int8_t I8() { return Take<int8_t>(); }
    uint16_t U16() { return Take<uint16_t>(); }
    int16_t I16() { return Take<int16_t>(); }
    uint32_t U32() { return Take<uint32_t>(); }
    int32_t I32() { return Take<int32_t>(); }
    uint64_t U64() { return Take<uint64_t>(); }
    float F32() { return Finite(Take<float>()); }
    bool Bool32() { return I32() != 0; }

    std::string Bytes(int64_t n) { return std::string(View(n)); }
    std::string_view View(int64_t n);        // lasts as long as the message
    std::string Utf16(int64_t charCount);    // as many units, zeros included

private:
    template <typename T>
    T Take()
    {
        if (_buf.size() - _pos < sizeof(T))
            ThrowUnderflow(sizeof(T));
        T value;
        std::memcpy(&value, _buf.data() + _pos, sizeof(T));
        _pos += sizeof(T);
        return value;
    }
    [[noreturn]] void ThrowUnderflow(int64_t need) const;

    std::string_view _buf;
    size_t _pos = 0;
};

}
