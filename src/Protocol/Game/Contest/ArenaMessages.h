/*
 * Defines the numbers, records and functions that the arena and the battlefield use on the wire.
 * ArenaResult holds the camp totals and a row for each player, goes out through End and comes back
 * through ParseEnd. The battlefield functions share one command and tell their messages apart by a
 * BattlefieldInfo code. Both contests report score changes as a total and a change, which
 * ParseScore reads back.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

// The two contests of camp against camp, which share their score: the arena of dragon and tiger, and the battlefield.
namespace Zelk::Protocol::Game {

// A forward declaration is enough, since CampProp only passes the block by reference.
struct PropBlock;

namespace ArenaCamp {
constexpr int32_t None = -1, Dragon = 1, Tiger = 2;
}

namespace ArenaState {
constexpr int32_t Prepare = 0, Running = 1, End = 2, Destroy = 3;
}

namespace BattlefieldCamp {
constexpr int32_t None = -1, Red = 1, Blue = 2, Monster = 3;
}

namespace BattlefieldState {
constexpr int32_t Wait = 0, Open = 1, Close = 2;
// Results have numbers of their own beside the states: 0 is a draw here but Wait above, so the two
// mustn't be mixed.
constexpr int32_t ResultNone = -1, ResultStandoff = 0, ResultRedWin = 1, ResultBlueWin = 2;
}

namespace BattlefieldGive {
constexpr int32_t Person = 0, Team = 1, Camp = 2, Distance = 3;
}

namespace BattlefieldInfo {
// These go out as the first parameter of Info, so their values are fixed by the protocol.
constexpr uint16_t Applied = 0, AppliedInOtherGs = 1, FieldNoExist = 2, FieldClosed = 3, CampMaxed = 4, CampDisMaxed = 5;
constexpr uint16_t TodayNoOpen = 6, NoApply = 7, ApplyNotInGs = 8, FieldNoOpen = 9, LeaderNoJoinLeave = 10;
constexpr uint16_t LeaderNoCampLeave = 11, EnterSuccess = 12, ApplySuccess = 13, BattleOpen = 14, BattleClose = 15;
constexpr uint16_t ChangeBattleScore = 16, StartTips = 17, OneHourTips = 18, BattleNoExist = 19, DropBattleFlag = 20;
}

struct ArenaResultRow : FeatureRecord<ArenaResultRow> {
    // The player's camp is unsigned here, while the None of ArenaCamp is -1; a row is meant to
    // hold a real camp.
    uint32_t GlobalId = 0, Camp = 0, Score = 0, Kills = 0, Deaths = 0;
    std::string Name = {};
    void Fields(ArchiveFields& f);
};

struct ArenaResult : FeatureRecord<ArenaResult> {
    uint32_t DragonScore = 0, TigerScore = 0, DragonKills = 0, TigerKills = 0;
    std::vector<ArenaResultRow> Rows = {};
    void Fields(ArchiveFields& f);
};

namespace ArenaMessages {

constexpr uint16_t NuplCampId = 132;
// TodayScoreAll uses TodayAll and sends the four values in one payload; TodayScore sends a single
// value under the type it is given.
constexpr uint16_t TodayAll = 4, TodayTotal = 5;    // kinds of today's score, after money, experience, item score and item number

SPackMessage Begin(int64_t startUnix);
SPackMessage End(const ArenaResult& result);
SPackMessage Update(uint32_t dragonScore, uint32_t tigerScore, uint32_t dragonKills, uint32_t tigerKills);
SPackMessage EnterCount(int32_t n);
SPackMessage Cancel(uint32_t globalId, int32_t countBefore);
SPackMessage BattleScoreChanged(int32_t total, int32_t change, bool consumed);
SPackMessage TodayScore(uint16_t type, int32_t value);
SPackMessage TodayScoreAll(int32_t money, int32_t exp, int32_t itemScore, int32_t itemNumber);
SPackMessage ExchangeResult(uint16_t type, uint16_t result, int32_t total, int32_t today);
PropBlock& CampProp(PropBlock& block, int32_t camp);

inline ArenaResult ParseEnd(std::string_view payload) { return ArenaResult::FromBytes(payload); }

// What a player asks to exchange. Type and Price come from the parameters, RowId and ItemId from
// the payload; -1 in the last two means that the payload was too short to name them.
struct Exchange {
    uint16_t Type = 0;
    int32_t Price = 0, RowId = -1, ItemId = -1;
};
Exchange ParseExchange(const HPackMessage& m);

}

namespace BattlefieldMessages {

struct Score {
    int32_t Total = 0, Change = 0;
};

// Callers with nothing but a code can leave out the rest, and the parameters are then marked as
// unset.
SPackMessage Info(uint16_t code, uint16_t p2 = NoPara, uint16_t p3 = NoPara, std::string payload = {});
SPackMessage AppliedHere(uint32_t gsIp);
SPackMessage ScoreChanged(int32_t total, int32_t change);
Score ParseScore(std::string_view payload);

}

}
