#pragma once

#include "Protocol/Game/Season/TalvorMessages.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"

#include <filesystem>

/// What dungeons, escorts and the exam share.
namespace Server::Festival {

constexpr uint32_t Master = 649860;    // the NPC who offers them
enum Asks : uint32_t { ForDungeons = 50'290'004, ForExam, ForEscort, ForGhostPot };
enum Group : int32_t { Exams = 101, Caravans = 103, Raids = 106 };    // of activities

/// A table of the client data, read once for a world; null when it has none.
template <typename Table, typename Load>
const Table* TableOf(GameWorld& world, const char* file, Load load)
{
    auto& table = world.More.Get<std::shared_ptr<const Table>>();
    const std::filesystem::path folder = world.Rows.Root / "erdata" / "Data";
    if (!table && std::filesystem::exists(folder / file))
        table = std::make_shared<const Table>(load(folder));
    return table.get();
}

bool IsInDungeon(Player& player);
std::optional<SceneStart> WayOut(Player& player);    // of the dungeon that he is in: where he came from
void LeaveTreasure(const Fighter& chief, int32_t level);

// As the season tells them.
std::vector<Zelk::Protocol::Game::TalvorDungeonRow> DungeonsToday(Player& player);
std::vector<Zelk::Protocol::Game::TalvorActivityCount> CountsToday(Player& player);    // dungeons, and what is counted in
void CountIn(Player& player, int32_t group, int32_t times = 1);

}
