/*
 * Builds the server's team messages and reads the payloads of team requests. The Fields methods
 * fix the byte order of the two records, and both the builders and TeamInfo::Parse depend on that
 * order. Numbers that fit 16 bits mostly go into parameters, and records and lists into the data.
 */
#include "Protocol/Game/Social/TeamMessages.h"

#include "Base/Bytes.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

// The order here is the order on the wire. The sizes add up to Size: four fields of 4 bytes, then
// 1 + 1 + 2 + 1, then 20 UTF-16 units of 2 bytes, then 4, which is 16 + 5 + 40 + 4 = 65.
void TeamMemberRecord::Fields(ArchiveFields& f)
{
    f(Type, Crid, GlobalId, SceneRaw, Face, Profession, Level, Slot);
    f.Wide(Name, 20);
    f(AttackNum);
}

// The first ten fields take 44 bytes, the name 32 * 2 = 64 and the last nine fields 36, together
// the 144 of Size.
void TeamInfoHeader::Fields(ArchiveFields& f)
{
    f(TeamId, LeaderGlobalId, JoinType, Prestige, SceneGroup, SceneTemp, ConstructTime, ZhenFaExcelId, Dx, Dz);
    f.Wide(Name, 32);
    f(ExpDistrib, ItemPick, GotoFbLevel, EquipTurnId, NormalTurnId, LoopEquip, LoopNormal, NeedLoopEquipMax, NeedLoopNormalMax);
}

TeamInfo TeamInfo::Parse(const SPackMessage& m)
{
    ArchiveReader r(m.Data);
    TeamInfo info{TeamInfoHeader::Read(r)};
    // The cast turns values from 0x8000 up into negative ones, so they leave Members without a
    // list, as 0 does. An empty list that was sent therefore reads back as none.
    if (const auto count = int16_t(m.Para1); count > 0)
        info.Members = FeatureWire::ReadList<TeamMemberRecord>(r, count);
    // Has to follow the list, since it checks that the reader has used up the data.
    FeatureWire::ExpectEnd(r, FmiCmd::FMI_STOC_PLAYER_TEAM_INFO);
    return info;
}

namespace TeamMessages {

namespace {

std::string Bytes(const std::vector<TeamMemberRecord>& records)
{
    ArchiveWriter w;
    FeatureWire::WriteList(w, records);
    return std::move(w).ToArray();
}

}

SPackMessage Ask(uint16_t kind, bool requesterHasTeam, const TeamMemberRecord& requester)
{
    return {FmiCmd::FMI_STOC_ASKTEAM, kind, requesterHasTeam, N, requester.ToArray()};
}

SPackMessage AskCancel(const TeamMemberRecord& requester) { return Ask(TeamAskKind::Withdrawn, false, requester); }

SPackMessage AskReturn(uint16_t result, uint16_t error, const std::vector<TeamMemberRecord>& records)
{
    return {FmiCmd::FMI_STOC_ASKTEAM_RETURN, result, error, N, Bytes(records)};
}

SPackMessage AskError(uint16_t error, const std::vector<TeamMemberRecord>& records)
{
    return AskReturn(TeamAskResult::Error, error, records);
}

// Inside TeamMessages this name hides the struct TeamInfo. Without members the first parameter is
// N and the data is the header alone; an empty list sends 0 instead.
SPackMessage TeamInfo(const TeamInfoHeader& header, const std::optional<std::vector<TeamMemberRecord>>& members)
{
    return {FmiCmd::FMI_STOC_PLAYER_TEAM_INFO, members ? uint16_t(members->size()) : N, N, N,
            header.ToArray() + (members ? Bytes(*members) : "")};
}

SPackMessage Change(uint16_t type, const TeamMemberRecord& member, uint32_t leaderGlobalId)
{
    // The leader's id follows the 65 bytes of the record, so it starts at offset 65.
    return {FmiCmd::FMI_STOC_TEAM_CHANGE, type, N, N, member.ToArray() + Pack(leaderGlobalId)};
}

SPackMessage ChangeZhenFaId(int32_t formation)
{
    // The same command carries another payload for each of Formation, Slots and the member
    // changes, so a reader must look at the type before the data.
    return {FmiCmd::FMI_STOC_TEAM_CHANGE, TeamChange::Formation, N, N, Pack(formation)};
}

SPackMessage MemberPosList(const std::vector<MemberSlot>& slots)
{
    // A byte of 0 and a 4-byte count precede the entries of 8 bytes: two members make 1 + 4 + 16 =
    // 21 bytes.
    std::string data = Pack(uint8_t(0), int32_t(slots.size()));
    for (const MemberSlot& entry : slots)
        data += Pack(entry.GlobalId, entry.Slot);
    return {FmiCmd::FMI_STOC_TEAM_CHANGE, TeamChange::Slots, N, N, std::move(data)};
}

SPackMessage SelfLeave(uint16_t kind) { return {FmiCmd::FMI_STOC_TEAM_SELF_LEAVE, kind, N, N}; }
SPackMessage Dismiss() { return {FmiCmd::FMI_STOC_TEAM_DISSMISS, 1, N, N}; }

SPackMessage MemberPos(const std::vector<Position>& entries)
{
    std::string data;
    for (const Position& entry : entries)
        data += Pack(entry.GlobalId, entry.X, entry.Z);
    // Here the count travels in the first parameter, and the data is nothing but entries of 12
    // bytes.
    return {FmiCmd::FMI_STOC_TEAM_MEMBER_POS, uint16_t(entries.size()), N, N, std::move(data)};
}

SPackMessage MemberLevel(uint32_t globalId, uint16_t level)
{
    return {FmiCmd::FMI_STOC_UPDATA_TEAMLEVEL, FeatureWire::Low(globalId), FeatureWire::High(globalId), level};
}

}

// Checks the size but not the command, so the caller must have picked the message by its command
// first.
std::optional<TeamRequests::Player> TeamRequests::Target(const HPackMessage& m)
{
    if (m.Data.size() != 8)
        return {};
    return Player{Base::Load<uint32_t>(m.Data), Base::Load<uint32_t>(m.Data, 4)};
}

std::optional<std::pair<int32_t, int32_t>> TeamRequests::MemberPos(const HPackMessage& m)
{
    // More than 8 bytes are accepted and the rest is ignored, while Target wants exactly 8.
    if (m.Data.size() < 8)
        return {};
    return std::pair(Base::Load<int32_t>(m.Data), Base::Load<int32_t>(m.Data, 4));
}

}
