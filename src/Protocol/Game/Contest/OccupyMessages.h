/*
 * Names the operations of the guild fight and declares its score row, builders and parser. Msg is
 * the base that the other builders call; Public adds a kind of announcement with a list of
 * numbers, and ScoreList wraps the bytes that ScoreListData makes.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

// Guilds fight for the post of a territory's keeper.
namespace Zelk::Protocol::Game {

namespace OccupyOp {
constexpr uint16_t Engagement = 0, EnterFb = 1, FetchAward = 2, FunClosed = 3, PublicMsg = 4, ScoreList = 5, PersonScore = 6;
constexpr uint16_t StartInfo = 7;
// The kinds of PublicMsg.
constexpr uint16_t EngageNpc = 0, StartTips30 = 1, StartTips0 = 2, GetScore = 3, KillFlag = 4, BeKillFlag = 5, DefendSuccess = 6;
// These belong in the second parameter and overlap the operations above: 3 is GetScore here but
// FunClosed there.
constexpr uint16_t DefendFailed = 7, AttackSuccess = 8, AttackFailed = 9, BossAppearStr = 10, BossAppearId = 11, Draw = 12;
}

struct OccupyScoreRow {
    std::string Name = {}, CorpsName = {};
    uint8_t Profession = 0, Kills = 0, Deaths = 0;
    uint16_t Score = 0;
    void Fields(ArchiveFields& f);
    // Compares every field, so a list can be checked whole after a round trip through
    // ScoreListData and ParseScoreList.
    bool operator==(const OccupyScoreRow&) const = default;
};

namespace OccupyMessages {

SPackMessage Msg(uint16_t p1, uint16_t p2, uint16_t p3, std::string data = {});
SPackMessage Public(uint16_t sub, uint16_t p3, const std::vector<uint32_t>& values);
SPackMessage ScoreList(const std::vector<OccupyScoreRow>& rows);
SPackMessage PersonScore(int32_t kills, int32_t deaths, uint16_t score);
SPackMessage StartInfo(uint32_t defender, uint32_t attacker1, uint32_t attacker2, uint32_t attacker3);

std::string U32s(const std::vector<uint32_t>& values);
std::string ScoreListData(std::vector<OccupyScoreRow> rows);
void ShortName(ArchiveWriter& writer, std::string text);
std::vector<OccupyScoreRow> ParseScoreList(std::string_view payload);    // throws ArchiveUnderflowException

}

}
