#pragma once

#include "Protocol/Game/Season/TalvorSeasonMessages.h"
#include "Server/Core/Character.h"
#include "Server/Season/Season.h"

/// The season card, its pass, its rank lists and the collection. A season is always running: when the time for claims is over, the
/// next one begins.
namespace Server::Season {

// ---- Card.cpp

struct Running {
    uint16_t Id = 0;
    uint8_t State = 0;
    int64_t Start = 0, End = 0, ClaimUntil = 0;
    uint32_t Serial = 0;    // another one whenever a season begins, even under the same id

    bool IsTest() const { return Id >= 900; }
};
const Running& RunningOf(GameWorld& world);

/// What a character keeps for one season.
template <typename Kept>
Kept& ThisSeason(GameWorld& world, Belongings& of)
{
    auto& [serial, kept] = of.Get<std::pair<uint32_t, Kept>>();
    if (std::exchange(serial, RunningOf(world).Serial) != serial)
        kept = Kept();
    return kept;
}

void AddXp(Player& player, int64_t xp);    // as far as today's limit allows
uint32_t XpOf(Player& player);
void SeedCard(GameWorld& world, Character& who);    // a dozen tiers and the pass, for a first look

// ---- Pass.cpp

Zelk::Protocol::Game::TalvorPlatInfo PassOf(Player& player);    // without a pass: not Has, and what one would give
void GivePass(GameWorld& world, Character& who);
bool UseReroll(Player& player);    // false: none is left today; tells the player what remains

// What monsters give and a teleport costs, with the bonuses that he has.
int64_t WithExpBonus(Player& player, int64_t exp);
int64_t WithMoneyBonus(Player& player, int64_t copper);
int64_t WithTeleportDiscount(Player& player, int64_t copper);

void SendPass(Player& player, uint16_t req = 0);

// ---- Standings.cpp

void SendRanking(Player& player, uint16_t req, const Zelk::Protocol::Game::TalvorSeasonMessages::RankingRequest& asked);
void GiveEndRewards(Player& player);

// ---- Collection.cpp

void GiveLook(Player& player, uint8_t kind, int32_t id);    // 0 gives nothing
void WearLook(Player& player, uint8_t kind, uint16_t id);
void ShowLook(Player& player);    // to him and to those who see him

}
