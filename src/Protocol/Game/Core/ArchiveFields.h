#pragma once

#include "Protocol/Game/Core/ArchiveWriter.h"

#include <type_traits>

namespace Zelk::Protocol {
struct TextEncoding;
}

namespace Zelk::Protocol::Game {

/// Walks the fields of a record in wire order, to read or to write them, so that a record lists its layout once:
///
///     struct DeathInfo : ArchiveRecord<DeathInfo> {
///         float PosX = 0, PosZ = 0;
///         uint8_t ReliveType = 255;
///         void Fields(ArchiveFields& f);    // f.Constant(uint32_t(1000)); f(PosX, PosZ, ReliveType);
///     };
class ArchiveFields {
public:
    explicit ArchiveFields(ArchiveReader& from) : _from(&from) {}
    explicit ArchiveFields(ArchiveWriter& to) : _to(&to) {}

    bool Reading() const { return _from; }

    /// Numbers and enumerations by their own width, records by their fields, arrays by their elements.
    template <typename... T>
    void operator()(T&... fields)
    {
        (One(fields), ...);
    }

    void Bool8(bool& field);
    void Bool32(bool& field);
    void Pos(float& field);                             // packed in two bytes

    template <typename T>
    void Constant(T written)                            // a reader takes any value there
    {
        Plain(&written, sizeof(T));
    }

    // Fields of fixed width.
    void Wide(std::string& text, int32_t charCount);    // UTF-16
    void Ansi(std::string& text, int32_t byteCount);
    void Raw(std::string& bytes, int32_t byteCount);

    const TextEncoding* Encoding = nullptr;             // of the Ansi fields; Latin-1 by default

private:
    template <typename T>
    void One(T& field)
    {
        if constexpr (requires { field.Fields(*this); }) {
            field.Fields(*this);
        } else if constexpr (requires { field.begin(); }) {
            for (auto& element : field)
                One(element);
        } else {
            static_assert(std::is_enum_v<T> || (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>));
            Plain(&field, sizeof(T));
        }
    }
    void Plain(void* value, size_t width);

    ArchiveReader* _from = nullptr;
    ArchiveWriter* _to = nullptr;
};

/// Gives a record with Fields its two directions.
template <typename Record>
struct ArchiveRecord {
    void Read(ArchiveReader& r)
    {
        ArchiveFields fields(r);
        static_cast<Record&>(*this).Fields(fields);
    }
    void Write(ArchiveWriter& w) const
    {
        ArchiveFields fields(w);
        const_cast<Record&>(static_cast<const Record&>(*this)).Fields(fields);    // writing changes nothing
    }
};

}
