#pragma once

#include "Base/TextTable.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Contest/ArenaMessages.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Protocol/Game/Season/TalvorMessages.h"

namespace Zelk::UI {

enum class MatchKind : int32_t { Battlefield = 1, DragonTiger };

struct MatchRow {
    int32_t Rank = 0;
    std::string Name = {};
    int32_t Camp = 0;    // 0: none
    int64_t Kills = 0, Deaths = 0, Npc = 0, Score = 0;
    bool Me = false;
    bool Gap = false;    // it stands for the ranks that are left out
};

/// All that the result of a match shows. Camp 1 is on the left.
struct MatchView {
    struct Stat {
        std::string Value, Label;
    };
    struct Reward {
        std::string Icon, Bold, Sub;
    };

    MatchKind Kind = MatchKind::Battlefield;
    uint8_t Result = 0;
    std::string Title, Head, Word, BandKey;
    std::string LeftName, RightName, LeftEmblem, RightEmblem;
    int64_t LeftScore = 0, RightScore = 0;
    std::string MeTitle, RewardsTitle, TableTitle, Note, RowsNote;
    std::vector<Stat> Stats;
    std::vector<Reward> Rewards;
    std::vector<MatchRow> Rows;
    std::array<std::string, 6> Columns;
    int32_t Rank = 0, Total = 0;
    bool OutsideTop = false;    // the own row comes below the listed ones
    int64_t ReturnUnix = 0, EndUnix = 0, BeginUnix = 0;
    double ArrivedAt = -1;    // of a summary that was pushed
};

/// Puts a match's summary into words, and has the small rules of entering the hell arena.
namespace ZelkW5MatchModel {

struct Input {
    Protocol::Game::TalvorMatchSummary S = {};
    const Protocol::Game::ZcRealTimeInfo* Report = nullptr;
    const Protocol::Game::ArenaResult* Arena = nullptr;
    std::string SelfName = {};
    uint32_t SelfGid = 0;
    int64_t ServerNow = 0;
    double ArrivedAt = -1, ClientNow = 0;
    int32_t FlagXp = 0, FlagCorps = 0;    // for each flag that was brought home
};

template <typename... Args>
std::string T(std::string_view key, const Args&... args)
{
    return ZelkUiText::T(std::string("W5.SONUC.").append(key), args...);
}

MatchView Build(const Input& input);
void BuildRows(MatchView& view, const Input& input);

// Seconds that are left. Those of a pushed summary count from its arrival, whatever the server's clock says.
int64_t ReturnLeft(int64_t returnUnix, int64_t serverNow);
int64_t ReturnLeftOf(const MatchView& view, int64_t serverNow, double clientNow);
int64_t ReregLeft(int64_t beginUnix, int64_t serverNow);
int64_t ReregLeftOf(const MatchView& view, int64_t serverNow, double clientNow);
std::string Clock(int64_t seconds);    // "62:05"
std::string ReregText(int64_t left);
std::string HeadLeft(MatchKind kind, int64_t beginUnix, int64_t left);
std::string Head(MatchKind kind, int64_t beginUnix, int64_t returnUnix, int64_t serverNow);

std::string Word(uint8_t result);
std::string BandKey(uint8_t result);
std::string CampText(MatchKind kind, int32_t camp);
std::string_view CampHex(MatchKind kind, int32_t camp);
std::string RewardIcon(uint8_t kind);
std::string RewardBold(uint8_t kind, int64_t amount);
std::string RewardSub(MatchKind viewKind, uint8_t kind, uint8_t result, int32_t flags, int32_t flagXp, int32_t flagCorps,
                      int64_t score);

// From the client's SysBattleParam.cfg.
using CampScores = std::array<int32_t, 3>;    // for the winner, in a draw, for the loser
int32_t KillBonus();
int32_t DeathBonus();
int32_t ArenaMinutes();
CampScores ParseCampScores(const Base::ConfigText& cfg);
const CampScores& BattlefieldCampScores();
void SetBattlefieldScores(const CampScores& scores);

enum : int32_t { HellTek, HellTakim, HellVeldran };    // alone, with the team, with the guild
constexpr int32_t HellType(int32_t kind) { return kind == HellVeldran ? 2 : 1; }
constexpr bool HellKindOk(int32_t kind, bool inTeam, bool guildLeader)
{
    return kind == HellTek ? !inTeam : kind == HellTakim ? inTeam : kind == HellVeldran && guildLeader;
}
constexpr int32_t HellDefault(int32_t type, bool inTeam) { return type == 2 ? HellVeldran : inTeam ? HellTakim : HellTek; }
constexpr int32_t HellCamp(bool tianHuang) { return tianHuang ? 6 : 5; }
constexpr uint32_t HellTitleText(int32_t rank)    // 0: that rank has none
{
    return rank < 1 || rank > 20 ? 0 : rank <= 3 ? 94728 + 2 * uint32_t(rank) : rank <= 10 ? 94736 : 94738;
}

}

}
