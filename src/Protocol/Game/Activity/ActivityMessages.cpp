/*
 * Writes and reads the question for the activity list and its reply. The client sends the version
 * it holds; the server answers either that the list is old, with no entries, or with all entries.
 * ActivityListEntry::Fields sets the layout of an entry for both directions.
 */
#include "Protocol/Game/Activity/ActivityMessages.h"

#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::Protocol::Game {

ActivityListEntry ActivityListEntry::FromWire(uint32_t id, uint32_t nameId, uint32_t introId, uint32_t timeGap, uint32_t dayMask,
                                              bool enabled)
{
    // Packs the numbers and reads them back through Fields, which splits timeGap into its four
    // bytes. 0x1E143B17 gives end 23:59 (0x17, 0x3B) and begin 20:30 (0x14, 0x1E).
    return FromBytes(ArchiveExtensions::Pack(id, nameId, introId, timeGap, dayMask, uint8_t(enabled)));
}

void ActivityListEntry::Fields(ArchiveFields& f)
{
    // This is the order on the wire. The end stands before the beginning, as in TimeGap, lowest
    // byte first.
    f(Id, NameId, IntroId, EndHour, EndMinute, BeginHour, BeginMinute, DayMask);
    f.Bool8(Enabled);
}

std::string ActivityListEntry::ToString() const
{
    return Base::Format("{0} {1:00}:{2:00}-{3:00}:{4:00} gün 0x{5:X} {6}", Id, BeginHour, BeginMinute, EndHour, EndMinute,
                        DayMask, Enabled ? "açık" : "kapalı");
}

namespace ActivityMessages {

void AddQueryList(HPackChainWriter& chain, uint16_t version)
{
    chain.Add(FmiCmd::FMI_CTOS_ER_QUERY_ACTIVETY_LIST, version, NoPara, NoPara);
}

std::optional<uint16_t> ParseQueryList(const HPackMessage& m)
{
    return m.Cmd == FmiCmd::FMI_CTOS_ER_QUERY_ACTIVETY_LIST ? std::optional(m.Para1) : std::nullopt;
}

SPackMessage List(bool isOld, const std::vector<ActivityListEntry>& entries)
{
    ArchiveWriter w;
    w.U8(0);
    w.U8(isOld);
    // A reply for an old list ends after two bytes, without even a count.
    if (!isOld) {
        // A copy, because Fields also serves reading and so is not const.
        std::vector<ActivityListEntry> written = entries;
        ArchiveFields(w).List<uint16_t>(written);
    }
    return {FmiCmd::FMI_STOC_QUERY_ACTIVETY_LIST_RETURN, NoPara, NoPara, NoPara, std::move(w).ToArray()};
}

std::optional<ListReply> ParseList(const SPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_STOC_QUERY_ACTIVETY_LIST_RETURN)
        return std::nullopt;
    try {
        ArchiveReader r(m.Data);
        r.U8();
        if (r.U8() != 0)
            return ListReply{true, {}};
        return ListReply{false, FeatureWire::ReadList<ActivityListEntry>(r, r.U16())};
    } catch (const ArchiveUnderflowException&) {
        // A list that is cut short gives none, not the entries read so far.
        return std::nullopt;
    }
}

}

}
