/*
 * Declares the records, builders and parsers for guild traffic. A server fills a record, or a
 * vector of them, and hands it to a builder, which returns a finished SPackMessage; a client gives
 * the payload to the matching parser and gets the records back. Several defaults stand for absent
 * values, chiefly NoCorps for a guild that is not there. The order on the wire is set by each
 * Fields method, not by the order of the members here.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Social/CorpsCodes.h"

#include <array>

namespace Zelk::Protocol::Game {

// A declaration is enough for these two, since they appear only as references below. Code that
// fills an invitation or a property block needs their full definitions.
struct CorpsInvite;
struct PropBlock;

using CorpsFriends = std::array<uint32_t, 3>;    // the allied guilds

// QueryRank belongs to the player who asks, so one filled record cannot go unchanged to several
// receivers.
struct CorpsInfo : FeatureRecord<CorpsInfo> {
    int64_t CreateTime = 0;
    uint32_t CorpsId = 0;
    uint32_t Country = 0xFFFFFFFF;
    uint32_t LeaderId = 0;
    std::string FounderName = {}, LeaderName = {};
    uint32_t LeaderPro = 0;
    uint32_t Honor = 0;
    uint32_t Activity = 100;
    uint32_t Icon = 0xFFFFFFFF;
    uint16_t Level = 1;
    std::string NickName = {}, Name = {};
    uint32_t Money = 0;
    uint16_t MemberCount = 0, MaxMembers = 0;
    uint16_t QueryRank = CorpsRank::NotMember;    // of the player who asked
    uint32_t QueryActivity = 0;
    int32_t Version = 0;
    // The array has a fixed length of three, and free slots hold NoCorps rather than 0.
    CorpsFriends FriendCorps = {NoCorps, NoCorps, NoCorps};
    uint32_t EnemyCorps = NoCorps;
    uint32_t LevelUpItems = 0;
    void Fields(ArchiveFields& f);
};

/// A branch of a guild.
struct CorpsHallInfo : FeatureRecord<CorpsHallInfo> {
    uint32_t CorpsId = 0, HallId = 0, Type = 0, Activity = 0;
    uint16_t MaxMembers = 0;
    void Fields(ArchiveFields& f);
};

struct CorpsMemberInfo : FeatureRecord<CorpsMemberInfo> {
    int64_t JoinTime = 0, LastLeaveTime = 0;
    uint32_t RoleId = 0, CorpsId = 0;
    uint32_t Activity = 0, CurActivity = 0;
    uint32_t Rights = 0;
    // This default matches no CorpsHallType. Zero could not stand for a missing hall, because
    // Command is 0.
    uint32_t HallType = 0xFFFFFFFF;
    // The default rank 9 lies beyond the table of CorpsRights::OfRank, which gives it None. Rights
    // is a field of its own, and nothing here derives it from the rank.
    uint16_t Rank = CorpsRank::Member;
    // One byte each here, but two bytes each in CorpsApplyInfo.
    uint8_t Profession = 0, Level = 0;
    bool Online = false;
    std::string NickName = {}, Name = {};
    void Fields(ArchiveFields& f);
};

/// Somebody who wants to join.
struct CorpsApplyInfo : FeatureRecord<CorpsApplyInfo> {
    uint32_t RoleId = 0;
    uint16_t Profession = 0, Level = 0;
    int64_t ApplyTime = 0;
    std::string Name = {};
    void Fields(ArchiveFields& f);
};

struct CorpsAnnouncementInfo : FeatureRecord<CorpsAnnouncementInfo> {
    uint32_t Id = 0xFFFFFFFF;
    int64_t CreateTime = 0;
    std::string Name = {};    // of the author
    std::string Title = {}, Text = {};
    void Fields(ArchiveFields& f);
};

/// A guild in the list of all guilds. The ranking has the same rows in a layout of its own, with `Index`.
struct CorpsPageRow : FeatureRecord<CorpsPageRow> {
    // Index is not part of Fields, so ToArray does not send it and a parsed row does not have it.
    uint16_t Index = 0, Level = 0, Members = 0, MaxMembers = 0;
    uint32_t CorpsId = 0, EnemyCorps = NoCorps, Activity = 0;
    CorpsFriends Friends = {NoCorps, NoCorps, NoCorps};
    int64_t CreateTime = 0;
    std::string Name = {}, Founder = {}, Leader = {}, Announce = {};
    void Fields(ArchiveFields& f);
};

struct CorpsIdName : FeatureRecord<CorpsIdName> {
    uint32_t Id = 0;
    std::string Name = {};
    void Fields(ArchiveFields& f);
};

struct CorpsMoneyLogRow : FeatureRecord<CorpsMoneyLogRow> {
    // One byte is enough for the CorpsMoneyOp values, 0 to 11; CorpsBelongingsNotice holds the
    // same codes in 32 bits.
    uint8_t Op = 0;    // a CorpsMoneyOp
    uint32_t Money = 0;
    int64_t Time = 0;
    std::string Name = {};
    void Fields(ArchiveFields& f);
};

struct CorpsMemberOnline : FeatureRecord<CorpsMemberOnline> {
    uint32_t RoleId = 0, CorpsId = 0;
    bool Entered = false;
    std::string Name = {};
    void Fields(ArchiveFields& f);
};

struct CorpsPointNotice : FeatureRecord<CorpsPointNotice> {
    uint32_t CorpsId = 0, Operator = 0, Target = 0;
    // Signed, unlike the ids above, so that points can go down as well as up.
    int32_t Change = 0;
    std::string Name = {};    // of the target
    void Fields(ArchiveFields& f);
};

struct CorpsBelongingsNotice : FeatureRecord<CorpsBelongingsNotice> {
    // Amount is unsigned and cannot show a direction by its sign, so a reader has to look at
    // Operation.
    uint32_t CorpsId = 0, Operator = 0, Amount = 0;
    int32_t Operation = 0;    // a CorpsMoneyOp
    std::string Name = {};
    void Fields(ArchiveFields& f);
};

/// A list as the server has it in one version. Not every list names its guild.
template <typename Row>
struct CorpsList {
    // Stays 0 when the head of the list has no version.
    int32_t Version = 0;
    // Filled only from heads that carry it: after ParseHalls, ParseMembers or ParseCorpsList it is
    // still NoCorps.
    uint32_t CorpsId = NoCorps;
    std::vector<Row> Rows = {};
};

/// The server answers every request of a guild with one message, whose second parameter names the operation.
namespace CorpsMessages {

constexpr uint16_t N = NoPara;
// Zero is success, so a bool passed as it stands would mean the reverse.
constexpr uint16_t Succeed = 0, Fail = 1;

// The payload may be empty, for replies where the operation alone says enough.
SPackMessage Ok(uint16_t op, std::string payload = {}, uint16_t para3 = N);
// Takes a CorpsErr code, not a CorpsOp; both are plain 16-bit numbers, and the compiler cannot
// tell them apart.
SPackMessage Error(uint16_t code);
SPackMessage WithName(uint16_t op, std::string_view name, uint16_t para3 = N);
SPackMessage Applied(uint32_t corps);
SPackMessage Info(const CorpsInfo& info);
SPackMessage Halls(int32_t version, const std::vector<CorpsHallInfo>& halls);
SPackMessage SingleHall(const CorpsHallInfo& hall);
SPackMessage Members(int32_t version, const std::vector<CorpsMemberInfo>& members);
SPackMessage Applies(int32_t version, uint32_t corps, const std::vector<CorpsApplyInfo>& applies);
// Without the last argument it sends a list of zero rows, still with version and guild id.
SPackMessage Announcements(int32_t version, uint32_t corps, const std::vector<CorpsAnnouncementInfo>& announcements = {});
SPackMessage Id2Name(uint16_t op, const std::vector<CorpsIdName>& pairs);
SPackMessage AllCorpsBegin(int32_t version);
// This name hides the template CorpsList inside the namespace, so the parsers below have to write
// Game::CorpsList.
SPackMessage CorpsList(uint16_t op, int32_t version, const std::vector<CorpsPageRow>& rows, uint16_t para3 = N);
// Here op is a CorpsOp and operation a CorpsMoneyOp. Both are plain integers, so a swap would
// compile.
SPackMessage BelongingsNotice(uint16_t op, uint32_t corps, uint32_t by, uint32_t amount, int32_t operation, std::string name);
SPackMessage FlagStart(uint32_t corps, float x, float z, uint16_t para3 = N);
SPackMessage PointNotice(uint32_t corps, uint32_t by, uint32_t target, int32_t change, std::string name, uint16_t para3 = N);
SPackMessage FriendPair(uint16_t op, uint32_t own, uint32_t other);
SPackMessage MoneyLogBegin(int32_t version);
SPackMessage MoneyLogs(uint16_t op, int32_t version, uint32_t corps, const std::vector<CorpsMoneyLogRow>& rows);
SPackMessage MemberOnline(uint32_t role, uint32_t corps, bool entered, std::string name);

// These throw ArchiveUnderflowException for a short payload, and ProtocolException for bytes behind the list.
Game::CorpsList<CorpsMemberInfo> ParseMembers(std::string_view data);
Game::CorpsList<CorpsHallInfo> ParseHalls(std::string_view data);
Game::CorpsList<CorpsApplyInfo> ParseApplies(std::string_view data);
Game::CorpsList<CorpsAnnouncementInfo> ParseAnnouncements(std::string_view data);
Game::CorpsList<CorpsPageRow> ParseCorpsList(std::string_view data);
// Returns bare rows, because this list has neither a version nor a guild id in its head.
std::vector<CorpsIdName> ParseId2Name(std::string_view data);

// These ignore what follows.
Game::CorpsList<CorpsMoneyLogRow> ParseMoneyLogs(std::string_view data);
Game::CorpsList<CorpsMoneyLogRow> ReadMoneyLogs(ArchiveReader& r);
// This and the next two read one record from the start of the payload, with no list head before
// it.
inline CorpsMemberOnline ParseMemberOnline(std::string_view data) { return CorpsMemberOnline::FromBytes(data); }
inline CorpsPointNotice ParsePointNotice(std::string_view data) { return CorpsPointNotice::FromBytes(data); }
inline CorpsBelongingsNotice ParseBelongingsNotice(std::string_view data) { return CorpsBelongingsNotice::FromBytes(data); }
std::string ParseName(std::string_view data);    // never fails

// Invitations, and the guild as a property of a player.
SPackMessage Invite(const CorpsInvite& invite);
SPackMessage InviteAnswered(bool accepted, uint32_t candidateCrid);
PropBlock& Faction(PropBlock& block, uint32_t corps, uint32_t rank);

}

}
