/*
 * Turns counters kept for each character into achievement states, points and titles. Begin loads
 * the goals into the world and starts Watch, which calls Review for the players whose Told is set.
 * The handlers for kills and deaths only raise numbers in Deeds; Review compares them with the
 * goals, stores the outcome and sends what moved. Describe may run Review silently first,
 * OnEntered then sends the stored states and sets Told, and only from then on does Watch send
 * updates.
 */
#include "Features/Character/ZelkAchievements.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Character/Titles.h"
#include "Server/Core/Area.h"
#include "Server/Guild/Guilds.h"
#include "Server/Guild/Teams.h"
#include "Server/Items/Bag.h"
#include "Server/Quests/Tasks.h"

/// Twice a second the server looks how far everybody has come. What a character has reached before it first enters counts
/// without a word and without its title.
namespace Server {

using namespace Zelk::Achievements;
using Zelk::Protocol::Game::NoPara;

namespace {

enum Counted { Level = 1, Kills, Quests, Scenes, TeamSize, InGuild, Money, Worn, Deaths, Way };

struct Goal {
    AchievementRow Row;
    int32_t Counts, Title;
};

struct Deeds {
    int32_t Kills = 0, Deaths = 0;
    float Way = 0, X = 0, Z = 0;
    std::set<uint8_t> Scenes;
    std::map<int32_t, AchievementState> States;    // of the open ones
    int32_t Points = 0;
};

struct Arrival {
    bool Told = false;
};

Deeds& DeedsOf(const Player& player) { return player.Who.More.Get<Deeds>(); }

int64_t Measure(Player& player, int32_t what)
{
    switch (what) {
    case Level: return player.Who.Level;
    case Kills: return DeedsOf(player).Kills;
    case Quests:
        return std::ranges::count_if(Tasks::BookOf(player.World).Defs, [&](const auto& def) {
            const auto* const task = Tasks::Find(player, def.first);
            return task && task->Finished;
        });
    case Scenes: return std::ssize(DeedsOf(player).Scenes);
    case TeamSize: return std::ssize(Teams::Of(player));
    // A plain yes or no, so it counts as 1 or 0 against the target.
    case InGuild: return Guilds::Of(player) != nullptr;
    case Money: return int64_t(player.Who.Money) + player.Who.FreeMoney;
    case Worn:
        return std::ranges::count_if(Bag::Worn(player.World.Rows, player.Who), [](const auto& piece) { return bool(piece); });
    case Deaths: return DeedsOf(player).Deaths;
    case Way: return int64_t(DeedsOf(player).Way);
    default: return 0;
    }
}

void Send(const Player& player, uint16_t cmd, uint16_t points, const std::vector<AchievementState>& records)
{
    if (!records.empty())
        player.Send({cmd, points, NoPara, NoPara, ZelkAchievements::Build(records)});
}

void Review(Player& player, bool quietly)
{
    constexpr float longestStep = 15;    // a longer one was no walk
    Deeds& deeds = DeedsOf(player);
    // The old position is swapped for the new one while the step is measured. A jump of 200
    // therefore adds nothing to Way, and the next step is measured from where the jump ended.
    const float step = std::hypot(player.X - std::exchange(deeds.X, player.X), player.Z - std::exchange(deeds.Z, player.Z));
    deeds.Way += step < longestStep ? step : 0;
    deeds.Scenes.insert(player.Scene);

    std::vector<AchievementState> moved, done;
    for (const auto& [row, counts, title] : player.World.More.Get<std::vector<Goal>>()) {
        // A goal stays shut until the one named by Condition is done; a negative Condition names
        // none. If that other goal stands earlier in the table and is done in this pass, this one
        // opens in the same pass.
        if (row.Condition >= 0 && !(deeds.States.contains(row.Condition) && deeds.States[row.Condition].Done))
            continue;
        // Has to be asked before the next line, because operator[] creates the entry.
        const bool opens = !deeds.States.contains(row.Id);
        AchievementState& state = deeds.States[row.Id];
        if (state.Done)
            continue;
        // Capped at the target, so being equal to it means done, and a large sum of money still
        // fits into 32 bits. With a target of 5, a measure of 7 gives 5.
        const auto count = int32_t(std::min<int64_t>(Measure(player, counts), row.Target[0]));
        // A goal that has just opened is told even while its count is 0; later only a changed
        // count is.
        if (!opens && count == state.Progress[0])
            continue;
        state = {row.Id, count == row.Target[0], {count}, Guilds::Today()};
        (state.Done ? done : moved).push_back(state);
        deeds.Points += state.Done ? row.Point : 0;
        if (state.Done && !quietly)
            Titles::Give(player, title);
    }
    // States and points are stored by now, so a quiet pass leaves out only the messages and the
    // titles.
    if (quietly)
        return;
    Send(player, FmiCmd::FMI_STOC_ACHIEVEMENT_UPDATE, NoPara, moved);
    Send(player, FmiCmd::FMI_STOC_ACHIEVEMENT_FULFILL, uint16_t(deeds.Points), done);
}

void Watch(GameWorld& world)
{
    for (Player* const player : world.Players())
        if (player->More.Get<Arrival>().Told)
            Review(*player, false);
    world.After(0.5f, [&world] { Watch(world); });
}

void Begin(GameWorld& world)
{
    constexpr int32_t countsColumn = 12, titleColumn = 13;
    const auto file = world.Rows.Root / "erdata" / "Data" / ZelkAchievements::FileName;
    // Without the table Watch is not started, and Review finds no goals to go through.
    if (world.Rows.Root.empty() || !std::filesystem::exists(file))
        return;
    const auto table = Zelk::GameData::Tables::ExcelBinTable::Load(file);
    for (int32_t row = 0; row < table.RowCount(); row++)
        world.More.Get<std::vector<Goal>>().push_back(
            {AchievementRow::Read(table, row), table.GetInt(row, countsColumn, 0), table.GetInt(row, titleColumn, -1)});
    Watch(world);
}

void OnEntered(Player& player)
{
    std::vector<AchievementState> all;
    for (const auto& [_, state] : DeedsOf(player).States)
        all.push_back(state);
    Send(player, FmiCmd::FMI_STOC_ACHIEVEMENT_UPDATE, NoPara, all);
    // Set after the list has gone out, so that no update from Watch can come before it.
    player.More.Get<Arrival>().Told = true;
}

void OnKilled(Fighter& dead, Fighter& by)
{
    // A kill by anything but a player counts for nobody.
    if (Player* const hunter = dynamic_cast<Player*>(&by))
        for (const Player* const each : Teams::Near(*hunter, dead))
            DeedsOf(*each).Kills++;
}

/// The points are told before the character has entered, so a new one is reviewed for them.
void Describe(const Player& player, Zelk::Protocol::Game::PlayerSpawn& spawn)
{
    // The player handed in is const, so the one to change is looked up by Crid. Once there are
    // states this is skipped, and the stored points are told as they are.
    if (Player* const self = player.World.Find<Player>(player.Crid); self && DeedsOf(player).States.empty())
        Review(*self, true);
    spawn.AchievementNum = uint32_t(DeedsOf(player).Points);
}

const Area
    achievements("Achievements",
                 {.Begin = Begin, .Entered = OnEntered, .Killed = OnKilled, .Describe = Describe, .Died = [](Player& player) {
                      DeedsOf(player).Deaths++;
                  }});

}

}
