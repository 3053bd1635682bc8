#pragma once

#include "Base/TypeName.h"
#include "Protocol/Game/Core/ArchiveFields.h"
#include "Protocol/Wire.h"

namespace Zelk::Protocol::Structs {

/// Throws ArgumentError "NAME: need 287 bytes, got 12" for a window that is too short.
void NeedBytes(std::string_view record, size_t need, size_t got);

/// A record of the login server or the gate: packed, of one size, with a list of Fields. What follows it is ignored.
template <typename Record, size_t size>
struct WireStruct {
    static constexpr size_t Size = size;
    size_t WireSize() const { return Size; }

    static Record Read(std::string_view s, const TextEncoding* ansi = nullptr)
    {
        NeedBytes(Base::TypeName<Record>(), Size, s.size());
        Record record;
        Game::ArchiveReader reader(s);
        Game::ArchiveFields fields(reader);
        fields.Encoding = ansi;
        record.Fields(fields);
        return record;
    }

    std::string ToArray(const TextEncoding* ansi = nullptr) const
    {
        Game::ArchiveWriter writer(int32_t{Size});
        Game::ArchiveFields fields(writer);
        fields.Encoding = ansi;
        const_cast<Record&>(static_cast<const Record&>(*this)).Fields(fields);    // writing changes nothing
        return std::move(writer).ToArray();
    }

    void Write(std::span<char> d, const TextEncoding* ansi = nullptr) const
    {
        const std::string bytes = ToArray(ansi);
        NeedBytes(Base::TypeName<Record>(), bytes.size(), d.size());
        std::memcpy(d.data(), bytes.data(), bytes.size());
    }
};

}
