#pragma once

#include "Protocol/Game/Season/TalvorSeasonMessages.h"

#include <initializer_list>

/// Season cards as a server would send them: season 900, a test season, with the rewards of the client's table.
namespace Zelk::SelfTests::SeasonCards {

using Protocol::Game::TalvorSeasonInfo;

constexpr uint16_t Season = 900;
constexpr int64_t Start = 1795276800, Now = Start + 3600, End = Start + 30 * 86400;

uint64_t Tiers(std::initializer_list<int> tiers);    // as a card marks them
uint64_t Tiers(int first, int last);

struct Player {
    uint32_t Xp = 0;
    uint64_t FreeClaimed = 0, PlatClaimed = 0;
    uint32_t TodayXp = 0;
    bool Plat = false;
};
TalvorSeasonInfo Card(const Player& player, bool withPass);    // an open one; `withPass`: it has a second path

}
