#pragma once

#include <cstdint>
#include <utility>
#include <vector>

namespace Server {
class Player;
}

namespace Server::Titles {

void Give(Player& player, int32_t id);    // or renews it; it is worn at once when its slot is empty
void Take(Player& player, int32_t id);
bool Has(const Player& player, int32_t id);
std::vector<std::pair<int32_t, int32_t>> EffectsOfWorn(const Player& player);    // and their values

}
