/*
 * Lays out the family records, wraps them in packets and reads the requests of players. Records
 * that can be answered with "unchanged" begin with the same head, and Head tells their Fields
 * function whether a body follows. The same Fields functions serve reading and writing, so a
 * change of order changes both sides at once.
 */
#include "Protocol/Game/Social/KindredMessages.h"

#include "Base/Text.h"
#include "Protocol/Game/World/PropBlock.h"
#include "Protocol/Game/World/ScriptMessages.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;
using KindredWire::MaxShortName;

namespace {

/// Whether the record goes on behind its head.
template <typename Key>
bool Head(ArchiveFields& f, bool& isOld, Key& key)
{
    f.Bool8(isOld);
    f(key);
    // When reading, isOld has just been filled from the stream, so the test must come after the
    // two calls above.
    return !isOld;
}

}

void KindredWire::Name(ArchiveWriter& w, std::string name) { ArchiveFields(w).ShortText(name, MaxShortName); }

void KindredWire::Named::Fields(ArchiveFields& f)
{
    f(Id);
    f.ShortText(Name, MaxShortName);
}

std::string KindredWire::PlayerName(uint32_t roleId, std::string_view name)
{
    // The name is cut to 19 units before the terminator is added, so the payload is at most 4 + 38
    // + 2 = 44 bytes.
    return Pack(roleId) + FeatureWire::TerminatedText(Base::Utf16Substring(name, 0, MaxShortName));
}

std::optional<KindredWire::Named> KindredWire::ParsePlayerName(std::string_view data)
{
    // Six bytes are an id and a bare terminator, so an empty name still passes.
    if (data.size() < 6)
        return {};
    return Named{ArchiveReader(data).U32(), FeatureWire::ReadTerminatedText(data.substr(sizeof(uint32_t)))};
}

void KindredInfo::Fields(ArchiveFields& f)
{
    // The NPC's data is stepped over in reading and kept nowhere, so there would be nothing to
    // write for it.
    if (!f.Reading() && NpcId != KindredWire::NoId)
        throw Base::InvalidState("NPC işgali desteklenmiyor");
    uint8_t theirs = 0;
    // The layout number decides which of the later fields are present. With layout 2, Money to
    // ExpShareLevel are read, while WorldLevel is not and keeps its default of 0.
    const uint8_t layout = f.Stamp<uint8_t>(3, theirs);
    if (!Head(f, IsOld, KindredId))
        return;
    f(CreatorId, Country, IconId, Activity, Cachet, NpcId);
    f.ShortText(Name, MaxShortName);
    f.ShortText(CreatorName, MaxShortName);
    f(CreateTime, Version);
    FeatureWire::LongText(f, NpcIntro);
    const bool holdsNpc = NpcId != KindredWire::NoId;
    // Passes over 6 bytes here and 16 more at the end. Both need a reader, which is certain
    // because writing with an NPC has already thrown.
    if (holdsNpc)
        f.Reader().View(3 * sizeof(int16_t));
    if (layout >= 1)
        f(Level);
    if (layout >= 2)
        f(Money, BussyLevel, FightLevel, ExpShareLevel);
    if (layout >= 3)
        f(WorldLevel);
    if (holdsNpc)
        f.Reader().View(2 * sizeof(uint64_t));
}

void KindredMemberInfo::Fields(ArchiveFields& f)
{
    f(RoleId, CurActivity, KindredPro, Profession, Level);
    f.ShortText(Name, MaxShortName);
    f(Rights);
}

void KindredMemberList::Fields(ArchiveFields& f)
{
    // The count goes out as a single byte, so a longer list has to be stopped before anything is
    // written.
    if (!f.Reading() && Members.size() > 254)
        throw Base::InvalidState("üye sayısı > 254");
    f.Constant(uint8_t(2));
    if (!Head(f, IsOld, KindredId))
        return;
    f(Version);
    f.List<uint8_t>(Members);
}

void KindredNameList::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(0));
    // The version is part of the head here, so an unchanged answer still carries it, and Items is
    // left as it was.
    if (Head(f, IsOld, Version))
        f.List<int32_t>(Items);
}

void KindredItemList::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(0));
    if (!Head(f, IsOld, KindredId))
        return;
    f(Version);
    f.List<uint8_t>(ExcelIds);
}

// The length of the icon's bytes stands before them as 32 bits.
std::string KindredIcon::ToArray() const { return Pack(uint8_t(0), KindredId, IconId, int32_t(Data.size())) + Data; }

void KindredApplyInfo::Fields(ArchiveFields& f)
{
    f(RoleId, ApplyTime, Level, Profession);
    f.ShortText(Name, MaxShortName);
}

void KindredApplyList::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(0));
    // The width of the count differs by list: 16 bits here, 32 for the name list, 8 for members
    // and items.
    if (Head(f, IsOld, Version))
        f.List<uint16_t>(Items);
}

void KindredAnnounce::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(0));
    if (Head(f, IsOld, Version))
        FeatureWire::LongText(f, Text);
}

namespace KindredMessages {

SPackMessage Base(uint16_t op, bool ok, uint16_t error, std::string payload)
{
    // The bool becomes 1 or 0 in Para2.
    return BaseRaw(op, ok, error, std::move(payload));
}

SPackMessage BaseRaw(uint16_t para1, uint16_t para2, uint16_t para3, std::string payload)
{
    return {FmiCmd::FMI_STOC_KINDRED_BASE_OPERATOR_RETURN, para1, para2, para3, std::move(payload)};
}

SPackMessage Query(uint16_t type, uint16_t error, std::string payload)
{
    return {FmiCmd::FMI_STOC_KINDRED_QUERY_RETURN, type, error, N, std::move(payload)};
}

SPackMessage Notice(uint16_t type, std::string payload, uint16_t para2, uint16_t para3)
{
    return {FmiCmd::FMI_STOC_KINDRED_MESSAGE, type, para2, para3, std::move(payload)};
}

PropBlock& Kindred(PropBlock& block, uint32_t kindredId, uint8_t post, uint32_t iconId)
{
    return block.Add(IdProp, kindredId).Add(PostProp, post).Add(IconProp, iconId);
}

std::string U32Pair(uint32_t a, uint32_t b) { return Pack(a, b); }

}

namespace KindredRequests {

std::string NameData(std::string_view name) { return FeatureWire::TerminatedText(name); }

std::string U32Data(std::initializer_list<uint32_t> values) { return ScriptMessages::U32s(values); }

std::pair<NameCheck, std::string> CreateName(std::string_view payload)
{
    // This test comes before the one for length, so a long payload without a terminator is
    // Malformed and not TooLong.
    if (payload.size() % 2 != 0 || !payload.ends_with(Pack(uint16_t(0))))
        return {NameCheck::Malformed, {}};
    // The limit of 20 bytes includes the terminator, which leaves nine units for the name; 22
    // bytes are too long.
    if (payload.size() > 2 * NameBufferChars)
        return {NameCheck::TooLong, {}};
    const std::string name = FeatureWire::ReadTerminatedText(payload);
    return {name.empty() ? NameCheck::Empty : NameCheck::Ok, name};
}

std::optional<std::vector<uint32_t>> U32s(std::string_view payload, size_t n)
{
    // The size must match exactly: with n = 2, only 8 bytes are read.
    if (payload.size() != n * sizeof(uint32_t))
        return {};
    ArchiveReader r(payload);
    return FeatureWire::ReadList(r, int64_t(n), [](ArchiveReader& from) { return from.U32(); });
}

std::string AnnounceText(std::string_view payload) { return FeatureWire::ReadTerminatedText(payload); }

std::optional<std::pair<uint32_t, uint16_t>> Query(std::string_view payload)
{
    if (payload.size() < 4)
        return {};
    ArchiveReader r(payload);
    const uint32_t id = r.U32();
    // Eight bytes hold an id and a version, the latter cut to 16 bits. With four bytes the only
    // number serves as both: 65541 gives id 65541 and version 5. Any other length gives version 0.
    // The id is read beforehand because the order in which function arguments are evaluated is not
    // fixed.
    return std::pair(id, uint16_t(payload.size() == 8 ? r.U32() : payload.size() == 4 ? id : 0));
}

}

}
