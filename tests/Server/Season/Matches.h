#pragma once

#include "Protocol/Game/Contest/ArenaMessages.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Server/Season/Season.h"

/// What the season makes of a contest that has ended: deeds, and a summary for the player.
namespace Server::Season {

struct Feats {    // of a player in a battle
    int32_t Camp = 0;
    uint32_t Kills = 0, Deaths = 0, Streak = 0, BestStreak = 0;
};
void BattleEnded(Player& player, const Zelk::Protocol::Game::ZcRealTimeInfo& report, const Feats& feats, int32_t winner,
                 int32_t honour);
void ArenaEnded(Player& player, const Zelk::Protocol::Game::ArenaResult& result, int64_t began, int32_t honour, float linger);
std::optional<Zelk::Protocol::Game::TalvorMatchSummary> LastMatch(Player& player);

}
