/*
 * Turns shortcuts into fixed-size records and back, and wraps the records in client requests and
 * server lists. ShortcutChange::Fields sets the field order for both directions, so writer and
 * reader cannot drift apart. The panel sizes here also decide which positions are legal.
 */
#include "Protocol/Game/World/ShortcutMessages.h"

#include "Base/Format.h"
#include "Protocol/Game/Core/ArchiveFields.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

namespace {

struct PanelSize {
    int32_t Columns, Rows;
};

PanelSize SizeOf(int32_t panel)
{
    using namespace ShortcutPanel;
    switch (panel) {
    case Mouse:
    case HousecarlItem:
    case RButton:
    case LButton: return {1, 1};
    case Item1:
    case ItemSpecial:
    case PrivateHome1:
    case Item4: return {8, 10};
    case Skill1: return {78, 1};
    case HousecarlActive: return {8, 1};
    case HousecarlCompose: return {2, 1};
    case HousecarlWait: return {24, 1};
    case Bar1:
    case Bar2:
    case Bar3: return {13, 1};
    case Housecarl:
    case AutoKillSet: return {16, 1};
    // An unknown panel gets 0 by 0, so IsPosLegal refuses every position on it.
    default: return {0, 0};
    }
}

std::string Record(bool del, const ShortcutEntry& entry)
{
    ArchiveWriter w;
    ArchiveFields f(w);
    // Fields takes no const object, since the same code also reads; the entry is therefore copied
    // first.
    ShortcutChange change{del, entry};
    f(change);
    return std::move(w).ToArray();
}

}

bool ShortcutPanel::IsPosLegal(int32_t panel, int32_t x, int32_t y)
{
    const PanelSize size = SizeOf(panel);
    // Positions count from 0: Bar1 with 13 by 1 takes x 0 to 12 and only y 0.
    return x >= 0 && x < size.Columns && y >= 0 && y < size.Rows;
}

void ShortcutEntry::Fields(ArchiveFields& f) { f(ShortPanel, ShortX, ShortY, Panel, X, Y, Id); }

bool ShortcutEntry::SameSlot(const ShortcutEntry& other) const
{
    // Source and Id are left out, so two entries with different contents can still claim the same
    // slot; operator== compares everything.
    return ShortPanel == other.ShortPanel && ShortX == other.ShortX && ShortY == other.ShortY;
}

std::string ShortcutEntry::ToString() const
{
    // 0xFFFFFFFF is the default Id and is shown as a dash.
    const std::string id = Id == 0xFFFFFFFF ? "-" : std::to_string(Id);
    return Base::Format("{0}({1},{2}) → {3}({4},{5}) #{6}", ShortPanel, ShortX, ShortY, Panel, X, Y, id);
}

void ShortcutChange::Fields(ArchiveFields& f)
{
    f.Bool8(Delete);
    f(Entry);
}

void ShortcutMessages::Write(std::span<char> destination, bool del, const ShortcutEntry& entry)
{
    const std::string record = Record(del, entry);
    // Checked before the copy, so a short destination stays untouched; in a longer one the bytes
    // behind the record keep their values.
    if (destination.size() < record.size())
        throw Base::ArgumentOutOfRange("destination");
    std::ranges::copy(record, destination.begin());
}

ShortcutChange ShortcutMessages::Read(std::string_view source)
{
    ArchiveReader reader(source);
    ArchiveFields f(reader);
    ShortcutChange change;
    f(change);
    return change;
}

HPackMessage ShortcutMessages::AddQuery(HPackChainWriter& writer)
{
    return writer.Add(FmiCmd::FMI_CTOS_QUERY_SHORTCUT, NoPara, NoPara, NoPara);
}

HPackMessage ShortcutMessages::AddUpdate(HPackChainWriter& writer, bool del, const ShortcutEntry& entry)
{
    return writer.Add(FmiCmd::FMI_CTOS_UPDATE_SHORTCUT, 1, NoPara, NoPara, Record(del, entry));
}

std::optional<ShortcutChange> ShortcutMessages::ParseUpdate(const HPackMessage& message)
{
    // An update holds exactly one record. Para1 may be 1 to 5, though AddUpdate writes 1, and its
    // value is not handed on.
    if (message.Cmd != FmiCmd::FMI_CTOS_UPDATE_SHORTCUT || message.Data.size() != RecordSize || message.Para1 < 1
        || message.Para1 > 5)
        return std::nullopt;
    return Read(message.Data);
}

std::vector<SPackMessage> ShortcutMessages::List(const std::vector<ShortcutEntry>& entries)
{
    std::vector<SPackMessage> messages;
    for (size_t i = 0; i < entries.size(); i++) {
        // A new message starts at entries 0, 37, 74 and so on: 40 entries give two messages, with
        // 37 and 3 records. An empty list gives no message. Para1 starts at 0 and counts the
        // records as they are appended.
        if (i % MaxPerMessage == 0)
            messages.push_back({FmiCmd::FMI_STOC_UPDATE_SHORTCUT, 0, NoPara, NoPara});
        messages.back().Para1++;
        messages.back().Data += Record(false, entries[i]);
    }
    return messages;
}

std::vector<ShortcutChange> ShortcutMessages::ParseList(const SPackMessage& message)
{
    if (message.Cmd != FmiCmd::FMI_STOC_UPDATE_SHORTCUT)
        throw ProtocolException(Base::Format("13363 değil: {0}", message.Cmd));
    // The loop below relies on Para1, so the data must hold that many records first: 3 need 33
    // bytes. Bytes beyond them are ignored.
    if (message.Data.size() < message.Para1 * RecordSize)
        throw ProtocolException(Base::Format("13363: {0} kayıt için {1} B", message.Para1, message.Data.size()));
    std::vector<ShortcutChange> changes;
    // The view runs from the record to the end of the data; Read takes only the first record of
    // it.
    for (size_t i = 0; i < message.Para1; i++)
        changes.push_back(Read(std::string_view(message.Data).substr(i * RecordSize)));
    return changes;
}

}
