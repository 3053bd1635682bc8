#pragma once

#include "Protocol/Game/Core/ArchiveWriter.h"

#include <limits>
#include <type_traits>
#include <utility>
#include <vector>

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
    ArchiveReader& Reader() { return *_from; }    // for what has no shape of its own here
    ArchiveWriter& Writer() { return *_to; }

    /// Numbers and enumerations by their own width, records by their fields, arrays by their elements.
    template <typename... T>
    void operator()(T&... fields)
    {
        (One(fields), ...);
    }

    void MayBeEndless(float& field) { Plain(&field, sizeof field); }    // any other float is read as Finite
    void Bool8(bool& field);
    void Bool32(bool& field);
    void Pos(float& field);                                      // packed in two bytes
    void Dir(float& field);                                      // radians in one byte
    void ShortText(std::string& text, size_t cut = SIZE_MAX);    // a byte counts its UTF-16 units

    template <typename T>
    void Constant(T written)    // a reader takes any value there
    {
        Plain(&written, sizeof(T));
    }

    template <typename Carried, typename T>
    void As(T& field)    // travels as another type
    {
        Carried carried = Carried(field);
        Plain(&carried, sizeof(carried));
        if (_from)
            field = T(carried);
    }

    /// A version or flags: ours are written, those of a message are kept. Returns the ones that rule what follows.
    template <typename T>
    T Stamp(std::type_identity_t<T> ours, T& theirs)
    {
        T stamp = ours;
        Plain(&stamp, sizeof(T));
        if (_from)
            theirs = stamp;
        return stamp;
    }
    void Bit(uint32_t flags, uint32_t bit, bool& field)    // the flag is the field
    {
        if (_from)
            field = (flags & bit) != 0;
    }

    template <typename T>
    void Optional(bool present, T& field, std::type_identity_t<T> absent)
    {
        if (present)
            One(field);
        else if (_from)
            field = std::move(absent);
    }

    /// A count, then as many items. No more than `most` of them are read or written.
    template <typename Count, typename T>
    void List(std::vector<T>& items, size_t most = std::numeric_limits<Count>::max())
    {
        Count count = Count(std::min(items.size(), most));
        Plain(&count, sizeof(count));
        if (_from)
            items.clear();
        for (size_t i = 0; std::cmp_less(i, count) && i < most; i++)
            One(_from ? items.emplace_back() : items[i]);
    }

    // Fields of fixed width.
    void Wide(std::string& text, int32_t charCount);    // UTF-16
    void Ansi(std::string& text, int32_t byteCount);
    void Raw(std::string& bytes, int32_t byteCount);

    void Rest(std::string& bytes);    // all that is left of the message

    const TextEncoding* Encoding = nullptr;    // of the Ansi fields; Latin-1 by default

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
            if constexpr (std::is_same_v<T, float>)
                if (_from)
                    field = Finite(field);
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
