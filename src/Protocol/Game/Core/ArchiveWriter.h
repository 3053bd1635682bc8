#pragma once

#include "Protocol/Game/Core/ArchiveReader.h"

#include <algorithm>
#include <span>

namespace Zelk::Protocol::Game {

/// Collects typed values in wire order.
class ArchiveWriter {
public:
    explicit ArchiveWriter(int32_t capacity = 256) { _buf.reserve(size_t(std::max(16, capacity))); }

    int32_t Length() const { return int32_t(_buf.size()); }
    std::string_view WrittenSpan() const { return _buf; }    // until the next write
    std::string ToArray() const& { return _buf; }
    std::string ToArray() && { return std::move(_buf); }

    void U8(uint8_t value) { Put(value); }
    void I8(int8_t value) { Put(value); }
    void U16(uint16_t value) { Put(value); }
    void I16(int16_t value) { Put(value); }
    void U32(uint32_t value) { Put(value); }
    void I32(int32_t value) { Put(value); }
    void U64(uint64_t value) { Put(value); }
    void F32(float value) { Put(value); }
    void Bool32(bool value) { I32(value ? 1 : 0); }
    void Bytes(std::string_view bytes) { _buf.append(bytes); }
    void Utf16(std::string_view text);    // its units, without a count or an end
    std::span<char> Window(int32_t n);    // zeros to fill in, until the next write

private:
    template <typename T>
    void Put(T value)
    {
        _buf.append(reinterpret_cast<const char*>(&value), sizeof(T));
    }

    std::string _buf;
};

/// What a record needs to travel in an archive.
template <typename T>
concept IArchiveSerializable = requires(const T& sent, T& received, ArchiveWriter& w, ArchiveReader& r) {
    sent.Write(w);
    received.Read(r);
};

namespace ArchiveExtensions {

constexpr uint32_t NoId = 0xFFFFFFFF;

template <IArchiveSerializable T>
std::string ToBytes(const T& obj)
{
    ArchiveWriter writer;
    obj.Write(writer);
    return std::move(writer).ToArray();
}

template <IArchiveSerializable T>
T FromBytes(std::string_view data)    // throws ArchiveUnderflowException; what follows the record is ignored
{
    T obj;
    ArchiveReader reader(data);
    obj.Read(reader);
    return obj;
}

/// How many bytes the record took, or -1 when there are none or they end early; the record may then be partly filled.
template <IArchiveSerializable T>
int32_t LoadFromBuffer(T& obj, std::string_view data)
{
    if (data.empty())
        return -1;
    ArchiveReader reader(data);
    try {
        obj.Read(reader);
    } catch (const ArchiveUnderflowException&) {
        return -1;
    }
    return reader.Position();
}

/// The values back to back, each in its own width: `Pack(crid, int32_t(index), 1.0f)`.
template <typename... T>
std::string Pack(const T&... values)
{
    static_assert((std::is_arithmetic_v<T> && ...));
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof(T)), ...);
    return bytes;
}

template <typename Flags>
void AddIf(Flags& flags, uint32_t bit, bool cond)
{
    if (cond)
        flags = Flags(flags | bit);
}

constexpr bool Has(uint32_t flags, uint32_t bit) { return (flags & bit) == bit; }

/// The numbers of the set bits below `count`: `for (const int32_t i : Bits(mask, 22))`.
class Bits {
public:
    Bits(uint32_t mask, int32_t count) : _mask(mask), _count(count) {}

    struct Iterator {
        uint32_t Mask;
        int32_t At;
        int32_t Count;
        int32_t operator*() const { return At; }
        Iterator& operator++()
        {
            At++;
            return ToNext();
        }
        bool operator!=(const Iterator& other) const { return At != other.At; }
        Iterator& ToNext()
        {
            while (At < Count && !(Mask >> (At % 32) & 1))
                At++;
            return *this;
        }
    };
    Iterator begin() const { return Iterator{_mask, 0, _count}.ToNext(); }
    Iterator end() const { return {_mask, std::max(0, _count), _count}; }

private:
    uint32_t _mask;
    int32_t _count;
};

}

}
