#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/ProtocolException.h"

#include <initializer_list>
#include <optional>

namespace Zelk::Protocol::Game {

/// A record of a feature's messages. It lists its layout once, in `void Fields(ArchiveFields&)`.
template <typename Record>
struct FeatureRecord {
    static Record Read(ArchiveReader& r)
    {
        Record record;
        ArchiveFields fields(r);
        record.Fields(fields);
        return record;
    }
    static Record FromBytes(std::string_view data)    // what follows the record is ignored
    {
        ArchiveReader r(data);
        return Read(r);
    }
    void Write(ArchiveWriter& w) const
    {
        ArchiveFields fields(w);
        const_cast<Record&>(static_cast<const Record&>(*this)).Fields(fields);    // writing changes nothing
    }
    std::string ToArray() const
    {
        ArchiveWriter w;
        Write(w);
        return std::move(w).ToArray();
    }
    bool operator==(const FeatureRecord&) const = default;
};

/// What the codecs of all features share.
namespace FeatureWire {

// A 32-bit id that rides in two parameters.
constexpr uint16_t High(uint32_t id) { return uint16_t(id >> 16); }
constexpr uint16_t Low(uint32_t id) { return uint16_t(id); }
constexpr uint32_t Join(uint16_t high, uint16_t low) { return uint32_t(high) << 16 | low; }

/// Several features share some message numbers, each with its own layout: ask this before reading the payload.
bool Is(const SPackMessage& m, uint16_t cmd, std::initializer_list<uint16_t> para1);

/// The server opens a panel. The meaning of the value depends on the panel.
SPackMessage OpenPanel(uint16_t panel, uint32_t value, uint16_t para2 = NoPara, uint16_t para3 = NoPara);

/// Reads `count` items. The count is never trusted with memory: one that the payload can't hold ends in
/// ArchiveUnderflowException at the payload's end. A negative count gives no items.
template <typename ReadOne>
auto ReadList(ArchiveReader& r, int64_t count, ReadOne readOne)
{
    std::vector<std::decay_t<decltype(readOne(r))>> items;
    for (int64_t i = 0; i < count; i++)
        items.push_back(readOne(r));
    return items;
}

template <typename Record>
std::vector<Record> ReadList(ArchiveReader& r, int64_t count)
{
    return ReadList(r, count, [](ArchiveReader& from) { return Record::Read(from); });
}

template <typename Record>
void WriteList(ArchiveWriter& w, const std::vector<Record>& items)    // without a count
{
    for (const Record& item : items)
        item.Write(w);
}

/// Throws ProtocolException when bytes are left. `number` is that of the message or sub-message.
void ExpectEnd(const ArchiveReader& r, int32_t number);

// A payload that is one text.
std::string PlainText(std::string_view text);    // Base::FromUtf16Bytes reads it
std::string TerminatedText(std::string_view text);
std::string ReadTerminatedText(std::string_view data);

/// An I32 counts the UTF-16 units.
constexpr uint32_t MaxLongText = 40960;
void LongText(ArchiveWriter& w, std::string_view text);
std::string LongText(ArchiveReader& r);    // throws ProtocolException
void LongText(ArchiveFields& f, std::string& text);

}

/// The string of the voice messages and of the season: a U16 counts its UTF-8 bytes.
namespace VoiceMessages {

constexpr int32_t MaxClientString = 512;

void Str(ArchiveWriter& w, std::string_view s);                                // throws ArgumentError
std::optional<std::string> Str(ArchiveReader& r, int32_t max = UINT16_MAX);    // nothing when cut short, too long or not UTF-8

}

}
