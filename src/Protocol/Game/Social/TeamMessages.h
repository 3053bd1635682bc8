/*
 * Declares the records, codes and functions for messages about teams. TeamInfo joins one header
 * with an optional list of members, and both kinds of record describe their layout through Fields.
 * TeamMessages builds what the server sends, using the codes of the small namespaces as
 * parameters. TeamRequests pairs the payloads a client packs with the functions that read them
 * back.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

struct TeamMemberRecord : FeatureRecord<TeamMemberRecord> {
    // The packed size on the wire, without padding, so sizeof of this struct is no substitute for
    // it.
    static constexpr int32_t Size = 65;

    int32_t Type = 1;
    uint32_t Crid = 0xFFFFFFFF, GlobalId = 0xFFFFFFFF, SceneRaw = 0xFFFFFFFF;
    uint8_t Face = 255, Profession = 255;
    uint16_t Level = 0xFFFF;
    uint8_t Slot = 255;    // in the formation
    std::string Name = {};
    uint32_t AttackNum = 0;
    void Fields(ArchiveFields& f);
};

// The defaults are not all zero: ids of scenes start with all bits set, the formation at -1 and
// both coordinates at -100. A caller who leaves a field alone sends that start value.
struct TeamInfoHeader : FeatureRecord<TeamInfoHeader> {
    static constexpr int32_t Size = 144;

    uint32_t TeamId = 0, LeaderGlobalId = 0;
    int32_t JoinType = 1, Prestige = 0;
    uint32_t SceneGroup = 0xFFFFFFFF, SceneTemp = 0xFFFFFFFF;
    int64_t ConstructTime = 0;
    int32_t ZhenFaExcelId = -1;    // the formation
    float Dx = -100, Dz = -100;
    std::string Name = {};
    int32_t ExpDistrib = 0, ItemPick = 1, GotoFbLevel = -1;
    uint32_t EquipTurnId = 1, NormalTurnId = 1;
    int32_t LoopEquip = 0, LoopNormal = 0, NeedLoopEquipMax = 0, NeedLoopNormalMax = 0;
    void Fields(ArchiveFields& f);
};

struct TeamInfo {
    TeamInfoHeader Header = {};
    std::optional<std::vector<TeamMemberRecord>> Members = {};    // none: the message tells only the header

    static TeamInfo Parse(const SPackMessage& m);    // throws ArchiveUnderflowException or ProtocolException
};

namespace TeamAskKind {
// Plain enums inside a namespace keep their names qualified and still convert to the uint16_t
// parameters without a cast.
enum : uint16_t { Join = 0, Invite = 1, Withdrawn = 2 };
}

namespace TeamAskResult {
enum : uint16_t { Error = 0, Joined = 1, Created = 2, Forwarded = 3 };
}

/// What has happened to a member, or to the formation.
namespace TeamChange {
// The values are sent as they are and have gaps after 7 and 10, so a new entry needs an explicit
// number and must not shift the others.
enum : uint16_t {
    Joined = 1,
    Left = 2,
    Expelled = 3,
    SceneChanged = 4,
    Offline = 5,
    LeaderLeft = 6,
    LeaderOffline = 7,
    NewLeader = 10,
    Formation = 12,
    Slots = 13,
};
}

namespace TeamMessages {

constexpr uint16_t N = NoPara;

// Packed as 8 bytes in this order, the id before the slot.
struct MemberSlot {
    uint32_t GlobalId = 0;
    int32_t Slot = 0;
};

struct Position {
    uint32_t GlobalId = 0;
    float X = 0, Z = 0;
};

SPackMessage Ask(uint16_t kind, bool requesterHasTeam, const TeamMemberRecord& requester);
SPackMessage AskCancel(const TeamMemberRecord& requester);
SPackMessage AskReturn(uint16_t result, uint16_t error, const std::vector<TeamMemberRecord>& records = {});
SPackMessage AskError(uint16_t error, const std::vector<TeamMemberRecord>& records = {});
SPackMessage TeamInfo(const TeamInfoHeader& header, const std::optional<std::vector<TeamMemberRecord>>& members);
SPackMessage Change(uint16_t type, const TeamMemberRecord& member, uint32_t leaderGlobalId);
SPackMessage ChangeZhenFaId(int32_t formation);
SPackMessage MemberPosList(const std::vector<MemberSlot>& slots);
SPackMessage SelfLeave(uint16_t kind);
SPackMessage Dismiss();
SPackMessage MemberPos(const std::vector<Position>& entries);
SPackMessage MemberLevel(uint32_t globalId, uint16_t level);

}

namespace TeamRequests {

// Target reads Crid at offset 0 and GlobalId at offset 4, the order in which TargetData packs
// them. Both are of one type, so a swap would compile.
struct Player {
    uint32_t Crid = 0, GlobalId = 0;
};

inline std::string TargetData(uint32_t crid, uint32_t globalId) { return ArchiveExtensions::Pack(crid, globalId); }
inline std::string MemberPosData(int32_t source, int32_t destination) { return ArchiveExtensions::Pack(source, destination); }

// As the server reads them: nothing for a payload of the wrong size.
std::optional<Player> Target(const HPackMessage& m);
std::optional<std::pair<int32_t, int32_t>> MemberPos(const HPackMessage& m);
// Takes the id from the first two parameters and leaves the data alone. It returns a value for
// whatever message it gets, so the command has to be checked before.
inline uint32_t HandoverTarget(const HPackMessage& m) { return FeatureWire::Join(m.Para1, m.Para2); }

}

}
