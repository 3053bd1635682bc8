/*
 * Builds the guild messages a server sends and parses their payloads for the client side. Records
 * describe themselves in Fields, which works for reading and writing alike, and lists get a common
 * head from ListBytes that ReadList takes apart again. Most builders end in Ok, which puts the
 * operation in the second parameter; Error, Invite and InviteAnswered make their messages
 * themselves. A builder and its parser must agree on the head, since nothing in the bytes tells
 * which kind it is.
 */
#include "Protocol/Game/Social/CorpsMessages.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Protocol/Game/Social/CorpsRequests.h"
#include "Protocol/Game/Social/CorpsWire.h"
#include "Protocol/Game/World/Nupl.h"
#include "Protocol/Game/World/PropBlock.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

namespace {

constexpr uint8_t Layout = 0;    // the byte that most records and all lists begin with

// The fold over the comma runs from left to right, so the order of the arguments is the order on
// the wire.
template <typename... Texts>
void Names(ArchiveFields& f, Texts&... texts)
{
    (CorpsWire::Name(f, texts), ...);
}

/// The layout byte, the numbers of the head, a count and the rows.
template <typename Row, typename... Head>
std::string ListBytes(const std::vector<Row>& rows, Head... head)
{
    ArchiveWriter w;
    // With a version in the head, the part before the rows is 1 + 4 + 2 = 7 bytes; with version
    // and guild id it is 11. The count has 16 bits, so a list must stay within 65535 rows.
    w.Bytes(Pack(Layout, head..., uint16_t(rows.size())));
    FeatureWire::WriteList(w, rows);
    return std::move(w).ToArray();
}

// Tells which numbers stand between the layout byte and the count: none for pairs of id and name,
// a version for halls, members and guild lists, and the guild's id as well for applications,
// announcements and money logs.
enum class Head { Nothing, Version, VersionAndCorps };

template <typename Row>
CorpsList<Row> ReadList(ArchiveReader& r, Head head)
{
    CorpsList<Row> list;
    // The layout byte is skipped whatever its value.
    r.U8();
    if (head != Head::Nothing)
        list.Version = r.I32();
    if (head == Head::VersionAndCorps)
        list.CorpsId = r.U32();
    // The count is an argument of the call, so it is read before the rows. What the head lacks
    // keeps its default: Version 0 and CorpsId NoCorps.
    list.Rows = FeatureWire::ReadList<Row>(r, r.U16());
    return list;
}

template <typename Row>
CorpsList<Row> WholeList(std::string_view data, Head head, std::string_view op)
{
    ArchiveReader r(data);
    CorpsList<Row> list = ReadList<Row>(r, head);
    // Leftover bytes mean that the head or the row layout does not fit the data. The op is only a
    // label for the error text.
    if (r.Remaining() != 0)
        throw ProtocolException(Base::Format("{0} artık {1} bayt", op, r.Remaining()));
    return list;
}

}

// ---- records

void CorpsInfo::Fields(ArchiveFields& f)
{
    f.Constant(Layout);
    f(CreateTime, CorpsId, Country, LeaderId);
    Names(f, FounderName, LeaderName);
    f(LeaderPro, Honor, Activity, Icon, Level);
    Names(f, NickName, Name);
    f(Money, MemberCount, MaxMembers, QueryRank, QueryActivity, Version, FriendCorps, EnemyCorps, LevelUpItems);
}

void CorpsHallInfo::Fields(ArchiveFields& f)
{
    // Halls and members carry a layout byte in every row, in addition to the one in the head of
    // their list.
    f.Constant(Layout);
    f(CorpsId, HallId, Type, Activity, MaxMembers);
}

void CorpsMemberInfo::Fields(ArchiveFields& f)
{
    f.Constant(Layout);
    f(JoinTime, LastLeaveTime, RoleId, CorpsId, Activity, CurActivity, Rights, HallType, Rank, Profession, Level);
    f.Bool8(Online);
    Names(f, NickName, Name);
}

void CorpsApplyInfo::Fields(ArchiveFields& f)
{
    // The rows of applications, announcements, guild lists, names and money logs have no layout
    // byte of their own, only the one in the list head.
    f(RoleId, Profession, Level, ApplyTime);
    Names(f, Name);
}

void CorpsAnnouncementInfo::Fields(ArchiveFields& f)
{
    f(Id, CreateTime);
    Names(f, Name, Title, Text);
}

void CorpsPageRow::Fields(ArchiveFields& f)
{
    // Index is left out, so it stays 0 in a row that is read this way.
    f(CorpsId, EnemyCorps, Activity, Level, Members, MaxMembers, CreateTime, Friends);
    Names(f, Name, Founder, Leader, Announce);
}

void CorpsIdName::Fields(ArchiveFields& f)
{
    f(Id);
    Names(f, Name);
}

void CorpsMoneyLogRow::Fields(ArchiveFields& f)
{
    f(Op, Money, Time);
    Names(f, Name);
}

void CorpsMemberOnline::Fields(ArchiveFields& f)
{
    f.Constant(Layout);
    f(RoleId, CorpsId);
    // This flag uses Bool32 while Online in CorpsMemberInfo uses Bool8; the two are not
    // interchangeable on the wire.
    f.Bool32(Entered);
    Names(f, Name);
}

void CorpsPointNotice::Fields(ArchiveFields& f)
{
    f.Constant(Layout);
    f(CorpsId, Operator, Target, Change);
    Names(f, Name);
}

void CorpsBelongingsNotice::Fields(ArchiveFields& f)
{
    f.Constant(Layout);
    f(CorpsId, Operator, Amount, Operation);
    Names(f, Name);
}

namespace CorpsMessages {

// ---- what the server says

SPackMessage Ok(uint16_t op, std::string payload, uint16_t para3)
{
    return {FmiCmd::FMI_STOC_CORPS_OP_MSG, Succeed, op, para3, std::move(payload)};
}

// The code stands where Ok has the operation, so a failure does not say which request it answers.
// A receiver must look at the first parameter before it can read the second.
SPackMessage Error(uint16_t code) { return {FmiCmd::FMI_STOC_CORPS_OP_MSG, Fail, code, N}; }
SPackMessage WithName(uint16_t op, std::string_view name, uint16_t para3) { return Ok(op, FeatureWire::PlainText(name), para3); }
SPackMessage Applied(uint32_t corps) { return Ok(CorpsOp::ApplyJoin, Pack(corps)); }
SPackMessage Info(const CorpsInfo& info) { return Ok(CorpsOp::QueryInfo, info.ToArray()); }
SPackMessage SingleHall(const CorpsHallInfo& hall) { return Ok(CorpsOp::QueryHall, hall.ToArray()); }
// The head has no version, which is why ParseId2Name reads with Head::Nothing.
SPackMessage Id2Name(uint16_t op, const std::vector<CorpsIdName>& pairs) { return Ok(op, ListBytes(pairs)); }
SPackMessage AllCorpsBegin(int32_t version) { return Ok(CorpsOp::AllCorpsBegin, Pack(version)); }
SPackMessage FriendPair(uint16_t op, uint32_t own, uint32_t other) { return Ok(op, Pack(own, other)); }
SPackMessage MoneyLogBegin(int32_t version) { return Ok(CorpsOp::MoneyLogBegin, Pack(version)); }

SPackMessage Halls(int32_t version, const std::vector<CorpsHallInfo>& halls)
{
    return Ok(CorpsOp::QueryHalls, ListBytes(halls, version));
}

SPackMessage Members(int32_t version, const std::vector<CorpsMemberInfo>& members)
{
    return Ok(CorpsOp::QueryMembers, ListBytes(members, version));
}

SPackMessage Applies(int32_t version, uint32_t corps, const std::vector<CorpsApplyInfo>& applies)
{
    // Version first, then guild: ReadList takes them in this order.
    return Ok(CorpsOp::QueryApply, ListBytes(applies, version, corps));
}

SPackMessage Announcements(int32_t version, uint32_t corps, const std::vector<CorpsAnnouncementInfo>& announcements)
{
    return Ok(CorpsOp::QueryAnnouncement, ListBytes(announcements, version, corps));
}

SPackMessage CorpsList(uint16_t op, int32_t version, const std::vector<CorpsPageRow>& rows, uint16_t para3)
{
    // The same bytes serve more than one operation, so the caller chooses op.
    return Ok(op, ListBytes(rows, version), para3);
}

SPackMessage MoneyLogs(uint16_t op, int32_t version, uint32_t corps, const std::vector<CorpsMoneyLogRow>& rows)
{
    return Ok(op, ListBytes(rows, version, corps));
}

SPackMessage BelongingsNotice(uint16_t op, uint32_t corps, uint32_t by, uint32_t amount, int32_t operation, std::string name)
{
    // The empty braces initialise the base class. The rest fills the members by position, so
    // reordering them in the struct would silently swap the guild, the operator and the amount.
    return Ok(op, CorpsBelongingsNotice{{}, corps, by, amount, operation, std::move(name)}.ToArray());
}

SPackMessage FlagStart(uint32_t corps, float x, float z, uint16_t para3)
{
    // No record type describes this payload: 1 layout byte, 4 for the guild and 4 for each
    // coordinate, 13 bytes in all.
    return Ok(CorpsOp::NoticeFlagStart, Pack(Layout, corps, x, z), para3);
}

SPackMessage PointNotice(uint32_t corps, uint32_t by, uint32_t target, int32_t change, std::string name, uint16_t para3)
{
    return Ok(CorpsOp::NoticePoint, CorpsPointNotice{{}, corps, by, target, change, std::move(name)}.ToArray(), para3);
}

SPackMessage MemberOnline(uint32_t role, uint32_t corps, bool entered, std::string name)
{
    // The role comes before the guild here, whereas the other notices begin with the guild.
    return Ok(CorpsOp::MemberOnline, CorpsMemberOnline{{}, role, corps, entered, std::move(name)}.ToArray());
}

// Invitations have commands of their own, so no operation code is sent and the parameters stay
// unused.
SPackMessage Invite(const CorpsInvite& invite) { return {FmiCmd::FMI_STOC_GET_ADD_CORPS_APPLY, N, N, N, invite.ToArray()}; }

SPackMessage InviteAnswered(bool accepted, uint32_t candidateCrid)
{
    // The bool becomes 1 or 0 in the first parameter, so 1 is the good answer here, unlike
    // Succeed, which is 0.
    return {FmiCmd::FMI_STOC_GET_ADD_CORPS_APPLY_RESLUT, accepted, N, N, Pack(candidateCrid)};
}

// Guild id and rank travel together as the two values of one property.
PropBlock& Faction(PropBlock& block, uint32_t corps, uint32_t rank) { return block.Add(Nupl::FACTION_ID, corps, rank); }

// ---- how the client reads it

Game::CorpsList<CorpsMemberInfo> ParseMembers(std::string_view data)
{
    // The label is the number of the operation, here CorpsOp::QueryMembers; the parsers below
    // follow the same habit.
    return WholeList<CorpsMemberInfo>(data, Head::Version, "46");
}
Game::CorpsList<CorpsHallInfo> ParseHalls(std::string_view data) { return WholeList<CorpsHallInfo>(data, Head::Version, "51"); }
Game::CorpsList<CorpsApplyInfo> ParseApplies(std::string_view data)
{
    return WholeList<CorpsApplyInfo>(data, Head::VersionAndCorps, "49");
}
Game::CorpsList<CorpsAnnouncementInfo> ParseAnnouncements(std::string_view data)
{
    return WholeList<CorpsAnnouncementInfo>(data, Head::VersionAndCorps, "53");
}
Game::CorpsList<CorpsPageRow> ParseCorpsList(std::string_view data)
{
    return WholeList<CorpsPageRow>(data, Head::Version, "41/43");
}
std::vector<CorpsIdName> ParseId2Name(std::string_view data) { return WholeList<CorpsIdName>(data, Head::Nothing, "37/39").Rows; }
// Leaves the reader behind the last row, so that a caller can go on with what follows.
Game::CorpsList<CorpsMoneyLogRow> ReadMoneyLogs(ArchiveReader& r) { return ReadList<CorpsMoneyLogRow>(r, Head::VersionAndCorps); }

Game::CorpsList<CorpsMoneyLogRow> ParseMoneyLogs(std::string_view data)
{
    ArchiveReader r(data);
    return ReadMoneyLogs(r);
}

// An odd length leaves half a UTF-16 unit at the end, and a replacement character is added for it:
// 5 bytes give the decoded text plus one U+FFFD.
std::string ParseName(std::string_view data) { return Base::FromUtf16Bytes(data) + (data.size() % 2 ? "\uFFFD" : ""); }

}

}
