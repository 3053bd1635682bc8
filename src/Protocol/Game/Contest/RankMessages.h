/*
 * Defines the rank lists: which there are, how a client asks for one and what a row of each holds.
 * A RankRequest names a list and the version the client has; the answer is a list message from
 * RankMessages, whose parsers return RankRows with the server's version and the rows. Profession
 * lists are numbered by their place in RankProfession::Pairs, so that table and the operation
 * range belong together. The live standings of the battlefield use a separate record under an
 * operation of their own.
 */
#pragma once

#include "Protocol/Game/Social/CorpsMessages.h"

#include <array>

// The rank lists: one is asked for at a time, and comes in one message.
namespace Zelk::Protocol::Game {

namespace RankOp {
constexpr uint16_t Level = 0, Money = 1, Point = 2, Prof1 = 9, ProfLast = 14, CorpsPower = 15, CorpsActivity = 16;
constexpr uint16_t MoneyProf1 = 17, MoneyProfLast = 22, BattleAbility = 23, Reputation = 30;
// Covers 9 to 14, six lists, one for each entry of RankProfession::Pairs.
constexpr bool IsProf(int32_t op) { return op >= Prof1 && op <= ProfLast; }
}

namespace RankProfResult {
// Sent as the second parameter of a profession list; only Data comes with a body.
constexpr uint16_t Unchanged = 0, Data = 1, Empty = 2;
}

namespace RankPrizeResult {
constexpr uint16_t Given = 1, AlreadyGot = 2, NotEligible = 3;
}

/// What the server keeps to; the codec doesn't check it.
namespace RankLimits {
constexpr int32_t TopNum = 50, DragonTigerTopNum = 50, ProfTopNum = 30, CorpsTopNum = 20, MinLevel = 30;
constexpr int32_t ProfessionGroups = 6, CorpsPageSize = 14, CorpsMaxFriends = 3;
constexpr uint16_t FmiHonorSortGetPrize = 4744;
}

/// Both sexes of a profession share a list.
namespace RankProfession {
// The position in this table is the index added to RankOp::Prof1, so reordering it would move
// lists to other operations. In each pair the first number is the second plus 8.
constexpr std::array<std::pair<uint8_t, uint8_t>, 6> Pairs = {{{9, 1}, {12, 4}, {8, 0}, {10, 2}, {13, 5}, {14, 6}}};
// An index outside 0 to 5 throws std::out_of_range; a negative one turns into a huge size_t and is
// caught as well.
inline std::pair<uint8_t, uint8_t> Pair(int32_t index) { return Pairs.at(size_t(index)); }
int32_t IndexOf(int32_t profession);    // -1: it has no list
}

struct RankRequest {
    uint16_t Op = 0;
    int32_t Version = -1;    // the one that the client holds; -1 asks whatever the server's is

    static void Add(HPackChainWriter& w, uint16_t op, int32_t version);
    static std::optional<RankRequest> Parse(const HPackMessage& m);
    // The high and low halves hold the full 32 bits: 70000 becomes 1 and 4464, and -1 becomes
    // 65535 twice, which VersionFromParas joins back to -1.
    static uint16_t VersionHi(int32_t version) { return FeatureWire::High(uint32_t(version)); }
    static uint16_t VersionLo(int32_t version) { return FeatureWire::Low(uint32_t(version)); }
    static int32_t VersionFromParas(uint16_t p2, uint16_t p3) { return int32_t(FeatureWire::Join(p2, p3)); }
};

struct RankLevelRow : FeatureRecord<RankLevelRow> {
    uint8_t Index = 0, Level = 0, Pro = 0;
    uint32_t RoleId = 0;
    int64_t Exp = 0, LevelTime = 0;
    std::string Name = {};
    void Fields(ArchiveFields& f);
};

struct RankMoneyRow : FeatureRecord<RankMoneyRow> {
    uint8_t Index = 0, Pro = 0;
    uint32_t RoleId = 0, Money = 0;
    std::string Name = {};
    void Fields(ArchiveFields& f);
};

// Has no profession field, since the list it stands in already tells the profession.
struct RankProfRow : FeatureRecord<RankProfRow> {
    uint8_t Index = 0, Level = 0;
    uint32_t RoleId = 0;
    std::string Name = {};
    void Fields(ArchiveFields& f);
};

struct RankCorpsRow : FeatureRecord<RankCorpsRow> {
    uint8_t Index = 0, Level = 0;
    uint32_t CorpsId = 0;
    int32_t Score = 0;
    int64_t CreateTime = 0;
    std::string Name = {}, Leader = {};
    void Fields(ArchiveFields& f);
};

struct RankDragonTigerRow : FeatureRecord<RankDragonTigerRow> {
    uint8_t Index = 0, League = 0, Pro = 0, Level = 0;
    uint32_t RoleId = 0, Win = 0, Lose = 0;
    int32_t Score = 0;
    int64_t Time = 0;
    std::string Name = {};
    void Fields(ArchiveFields& f);
};

/// A row of the list of renown.
struct ReputationRankRow : FeatureRecord<ReputationRankRow> {
    // Kept as plain integers for ease of use; Fields decides the narrower wire width of Rank and
    // Profession.
    int32_t Rank = 0, Level = 0, Profession = 0;
    uint32_t Gid = 0;
    int32_t Value = 0;
    std::string Name = {};
    void Fields(ArchiveFields& f);

    static std::vector<ReputationRankRow> ParseList(std::string_view data);    // less than a header is an empty list
};

template <typename Row>
struct RankRows {
    // Stays at -1 when no body came, the same value with which a client asks for whatever there
    // is.
    int32_t Version = -1;
    std::vector<Row> Rows = {};
};

/// The parsers throw ArchiveUnderflowException.
namespace RankMessages {

constexpr uint16_t N = NoPara;
// The limit given for the names in the rank rows, and the length to which Clip cuts the texts of a
// guild page.
constexpr size_t MaxName = 255;

std::string Clip(std::string_view text);

// The body alone, apart from its message, for a caller that needs just the bytes; Level wraps the
// same bytes.
std::string LevelBody(int32_t version, const std::vector<RankLevelRow>& rows);
SPackMessage Level(int32_t version, const std::vector<RankLevelRow>& rows);
SPackMessage Money(int32_t version, const std::vector<RankMoneyRow>& rows);
SPackMessage Prof(int32_t profIndex, int32_t version, const std::vector<RankProfRow>& rows);
// Answers with the result alone, for a client whose version is still current, and spares sending
// the rows.
SPackMessage ProfUnchanged(int32_t profIndex);
SPackMessage CorpsPower(int32_t version, const std::vector<RankCorpsRow>& rows);
SPackMessage DragonTiger(const std::vector<RankDragonTigerRow>& rows);
SPackMessage Reputation(int32_t version, const std::vector<ReputationRankRow>& rows);
// The rows are those of one page; totalPages goes in a parameter of the message and is not part of
// what ParseCorpsPage returns.
SPackMessage CorpsPage(int32_t page, int32_t totalPages, const std::vector<CorpsPageRow>& rows);
SPackMessage PrizeResult(uint16_t code);

RankRows<RankLevelRow> ParseLevel(std::string_view data);
RankRows<RankMoneyRow> ParseMoney(std::string_view data);
RankRows<RankProfRow> ParseProf(std::string_view data);    // no bytes: version -1, no rows
RankRows<RankCorpsRow> ParseCorpsPower(std::string_view data);
std::vector<RankDragonTigerRow> ParseDragonTiger(std::string_view data);
CorpsList<CorpsPageRow> ParseCorpsPage(std::string_view data);    // its version is the number of the page

}

struct ZcRealTimeRow : FeatureRecord<ZcRealTimeRow> {
    // The largest values of Pro and RoleId mark a row not yet filled in, since 0 is a real
    // profession in RankProfession.
    uint8_t Index = 0, Pro = 255, Side = 0;
    uint32_t RoleId = UINT32_MAX, Defeat = 0, BeDefeat = 0, Hits = 0, KillNpc = 0, Score = 0;
    int64_t JoinTime = 0;
    std::string Name = {};
    void Fields(ArchiveFields& f);
};

/// How the battlefield stands.
struct ZcRealTimeInfo : FeatureRecord<ZcRealTimeInfo> {
    // The index is unsigned, so the largest value stands for having no place.
    static constexpr uint32_t Unranked = UINT32_MAX;

    int32_t Version = 0;
    int64_t BattleBeginTime = 0;
    uint8_t Side = 0;
    // Index and QueryRoleId are about the player who is told, as are Side and PersonalScore, so
    // the record differs from one receiver to the next even when the rows are the same.
    uint32_t Index = Unranked, QueryRoleId = UINT32_MAX;
    uint32_t RedScore = 0, BlueScore = 0, PersonalScore = 0, Defeat = 0, KillNpc = 0, Hits = 0;
    int32_t BattleScore = 0;
    std::vector<ZcRealTimeRow> Rows = {};
    void Fields(ArchiveFields& f);
};

namespace ZcRankMessages {

// Shares the command of the rank lists, where RankOp leaves 3 unused; a new list mustn't take that
// number.
constexpr uint16_t OpRealTime = 3;
constexpr int32_t TopNum = 10;

inline std::string Body(const ZcRealTimeInfo& info) { return info.ToArray(); }
SPackMessage RealTime(const ZcRealTimeInfo& info);
inline ZcRealTimeInfo Parse(std::string_view data) { return ZcRealTimeInfo::FromBytes(data); }

}

}
