#pragma once

#include "GameData/Tables/CircleTaskParams.h"
#include "GameData/Tables/CircleTaskTable.h"
#include "Server/Core/Player.h"

namespace Server {

/// A quest that a character has, or had.
struct Task {
    Zelk::GameData::Tables::MissionDef Def;    // with what it will pay
    size_t Step = 0;
    std::array<int32_t, 8> Counts = {};    // by step
    int32_t Value = 0;                     // the count that changed last
    bool Traced = true, Finished = false;
    std::optional<int64_t> EndsAt = {};    // of one with a countdown
};

/// The quests of a player. Whatever changes something here tells the player too.
namespace Tasks {

/// The client's tables of quests; empty in a world of built-in rows.
struct Book {
    std::map<int32_t, Zelk::GameData::Tables::MissionDef> Defs;
    std::map<int32_t, std::vector<int32_t>> Rewards;    // by group: an item for each place of a profession
    std::vector<int32_t> MasterTasks;
    Zelk::GameData::Tables::CircleTaskParams Circles;
};
const Book& BookOf(GameWorld& world);

Task* Find(Player& player, int32_t id);    // running or finished; null: neither
void Give(Player& player, int32_t id);     // any id; from its beginning
void Give(Player& player, const Zelk::GameData::Tables::MissionDef& def);
void SetValue(Player& player, int32_t id, int32_t value);
void Advance(Player& player, int32_t id);    // to its next step; behind the last one it is paid
bool Remove(Player& player, int32_t id);

}

namespace Circle {
void GaveUp(Player& player, int32_t id);    // any quest
}

}
