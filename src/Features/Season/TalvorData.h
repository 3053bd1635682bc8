/*
 * Describes the tables of tasks, login days and events as plain structs and loads them from text.
 * Each struct pairs the keys of the file with its members in a static Fields, which takes a
 * visitor and so works without an object. Load joins Text to the reader and turns a failure into a
 * default table, so the lookups then find no rows instead of throwing.
 */
#pragma once

#include "Base/Log.h"
#include "Engine/Assets/ReadFields.h"

// The season's tables. The server decides what a player gets: these only let windows show it beforehand.
namespace Zelk::Talvor {

struct TalvorItemDef {
    uint32_t id = 0;    // 0: no item
    int32_t count = 0;
    bool operator==(const TalvorItemDef&) const = default;

    // A member that is not visited here is never offered to the visitor, so a new field needs a
    // line here as well.
    static void Fields(auto visit)
    {
        visit("id", &TalvorItemDef::id);
        visit("count", &TalvorItemDef::count);
    }
};

struct TalvorRewardDef {
    // The order of the members matters: Merged in TalvorSeasonData.cpp sets these two by position
    // and leaves items empty.
    int64_t money = 0, exp = 0;
    std::vector<TalvorItemDef> items = {};
    bool operator==(const TalvorRewardDef&) const = default;

    static void Fields(auto visit)
    {
        visit("money", &TalvorRewardDef::money);
        visit("exp", &TalvorRewardDef::exp);
        visit("items", &TalvorRewardDef::items);
    }
};

struct TalvorTaskDef {
    uint16_t id = 0;
    std::string event;
    int32_t arg = -1;    // of the event; negative: any
    uint32_t target = 0;
    int32_t minLevel = 0;
    int32_t maxLevel = 0;
    int32_t weight = 0;
    TalvorRewardDef reward;
    int32_t seasonXp = 0;
    // The default is -1 and not 0, so that a task worth nothing can be told from one that leaves
    // the value to its period.
    int32_t points = -1;    // negative: those of its period

    static void Fields(auto visit)
    {
        visit("id", &TalvorTaskDef::id);
        visit("event", &TalvorTaskDef::event);
        visit("arg", &TalvorTaskDef::arg);
        visit("target", &TalvorTaskDef::target);
        visit("minLevel", &TalvorTaskDef::minLevel);
        visit("maxLevel", &TalvorTaskDef::maxLevel);
        visit("weight", &TalvorTaskDef::weight);
        visit("reward", &TalvorTaskDef::reward);
        visit("seasonXp", &TalvorTaskDef::seasonXp);
        visit("points", &TalvorTaskDef::points);
    }
};

struct TalvorWeeklyChestDef {
    int32_t points = 0;
    TalvorRewardDef reward;

    static void Fields(auto visit)
    {
        visit("points", &TalvorWeeklyChestDef::points);
        visit("reward", &TalvorWeeklyChestDef::reward);
    }
};

struct TalvorTasksFile {
    int32_t version = 0;
    int32_t dailyCount = 0;
    // Task and Points search this list before the weekly one, so an id in both counts as daily.
    std::vector<TalvorTaskDef> daily;
    std::vector<TalvorTaskDef> weekly;
    // Chest picks these by position, so the order of the rows decides which chest an index means.
    std::vector<TalvorWeeklyChestDef> weeklyChests;

    static void Fields(auto visit)
    {
        visit("version", &TalvorTasksFile::version);
        visit("dailyCount", &TalvorTasksFile::dailyCount);
        visit("daily", &TalvorTasksFile::daily);
        visit("weekly", &TalvorTasksFile::weekly);
        visit("weeklyChests", &TalvorTasksFile::weeklyChests);
    }
};

struct TalvorLoginDayDef {
    // Day searches for this value and not for a position, so the rows may stand in any order.
    int32_t day = 0;    // from 1
    TalvorRewardDef free;
    TalvorRewardDef plat;    // with the pass

    static void Fields(auto visit)
    {
        visit("day", &TalvorLoginDayDef::day);
        visit("free", &TalvorLoginDayDef::free);
        visit("plat", &TalvorLoginDayDef::plat);
    }
};

struct TalvorLoginFile {
    int32_t version = 0;
    int32_t length = 0;
    std::string cycleStart;
    std::vector<TalvorLoginDayDef> days;

    static void Fields(auto visit)
    {
        visit("version", &TalvorLoginFile::version);
        visit("length", &TalvorLoginFile::length);
        visit("cycleStart", &TalvorLoginFile::cycleStart);
        visit("days", &TalvorLoginFile::days);
    }
};

struct TalvorExtraWindowDef {
    std::vector<int32_t> days;
    std::string from;
    std::string to;

    static void Fields(auto visit)
    {
        visit("days", &TalvorExtraWindowDef::days);
        visit("from", &TalvorExtraWindowDef::from);
        visit("to", &TalvorExtraWindowDef::to);
    }
};

struct TalvorExtraDef {
    uint16_t id = 0;
    std::string kind;    // "BattleScore"; anything else gives experience for kills
    int32_t percent = 0;
    std::vector<TalvorExtraWindowDef> windows;
    uint32_t announceText = 0;

    static void Fields(auto visit)
    {
        visit("id", &TalvorExtraDef::id);
        visit("kind", &TalvorExtraDef::kind);
        visit("percent", &TalvorExtraDef::percent);
        visit("windows", &TalvorExtraDef::windows);
        visit("announceText", &TalvorExtraDef::announceText);
    }
};

struct TalvorEventsFile {
    int32_t version = 0;
    std::vector<TalvorExtraDef> events;

    static void Fields(auto visit)
    {
        visit("version", &TalvorEventsFile::version);
        visit("events", &TalvorEventsFile::events);
    }
};

namespace TalvorData {

// Text appends the table's name straight to this, so the slash at the end is needed.
constexpr std::string_view Folder = "Zelk/W5/Talvor/veri/";

// Empty when the asset does not load. An exception passes through, which is why Load calls this
// inside its try.
std::optional<std::string> Text(std::string_view name);    // of that table's file

/// A table that is missing or broken is an empty one.
template <typename T>
T Load(std::string_view name)
{
    // Both the reading and the parsing are covered. When Text gives nothing, no warning is written
    // here and the empty table below is returned.
    try {
        if (const auto text = Text(name))
            return Engine::ReadText<T>(*text, name);
    } catch (const std::exception& error) {
        Base::Log::Warning("[TALVOR] {0}.json okunamadı: {1}", name, error.what());
    }
    return {};
}

// Each is read once.
const TalvorTasksFile& Tasks();
const TalvorLoginFile& Login();
const TalvorEventsFile& Events();

// Null when there is no such row.
const TalvorTaskDef* Task(uint16_t id);
const TalvorWeeklyChestDef* Chest(int32_t index);
const TalvorLoginDayDef* Day(int32_t day);
const TalvorExtraDef* Extra(uint16_t id);

/// What the file calls something, unless the interface has a text of that key for another language.
std::string Named(const std::string& key, const std::string& name);

// A weekly row left at -1 gives 30 even if period says daily. An id without a row gives 30 for the
// weekly period and 10 otherwise.
int32_t Points(uint16_t id, int32_t period, const TalvorTasksFile& tasks = Tasks());    // towards the week's chests

}

}
