#pragma once

#include "Features/Season/TalvorCollectionRules.h"
#include "Server/Season/Season.h"

/// What the player's board and the guild's share.
namespace Server::Season {

using Zelk::Talvor::TalvorCollectionRules::EventCode;

uint32_t DayKey(GameWorld& world);
uint32_t WeekKey(GameWorld& world);

/// Takes one of these rows out, the heavy ones likelier; null when there is none left.
template <typename Row>
const Row* Draw(GameWorld& world, std::vector<const Row*>& rows)
{
    if (rows.empty())
        return nullptr;
    int32_t total = 0;
    for (const Row* const row : rows)
        total += std::max(row->weight, 1);
    auto drawn = rows.begin();
    for (int32_t lot = world.Dice.Range(0, total); drawn + 1 != rows.end() && (lot -= std::max((*drawn)->weight, 1)) >= 0;)
        ++drawn;
    const Row* const row = *drawn;
    rows.erase(drawn);
    return row;
}

}
