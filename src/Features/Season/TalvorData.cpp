/*
 * Looks up rows in the season's task, login and event tables. The first call of an accessor loads
 * its table into a function-local static, so the pointers that the lookups return stay valid while
 * the program runs.
 */
#include "Features/Season/TalvorData.h"

#include "Base/Find.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Season/TalvorTaskMessages.h"

namespace Zelk::Talvor::TalvorData {

using Base::FindBy;

std::optional<std::string> Text(std::string_view name)
{
    const auto file = Engine::Assets::Load<Engine::Assets::TextFile>(std::string(Folder).append(name));
    return file ? std::optional(file->Text) : std::nullopt;
}

const TalvorTasksFile& Tasks()
{
    static const auto file = Load<TalvorTasksFile>("tasks");
    return file;
}

const TalvorLoginFile& Login()
{
    static const auto file = Load<TalvorLoginFile>("login");
    return file;
}

const TalvorEventsFile& Events()
{
    static const auto file = Load<TalvorEventsFile>("events");
    return file;
}

const TalvorTaskDef* Task(uint16_t id)
{
    const TalvorTaskDef* const daily = FindBy(Tasks().daily, &TalvorTaskDef::id, id);
    // The daily rows go first, so an id found in both lists yields the daily one.
    return daily ? daily : FindBy(Tasks().weekly, &TalvorTaskDef::id, id);
}

const TalvorWeeklyChestDef* Chest(int32_t index)
{
    // An index counts from 0. One below 0 or past the end gives null.
    return index >= 0 && index < std::ssize(Tasks().weeklyChests) ? &Tasks().weeklyChests[size_t(index)] : nullptr;
}

const TalvorLoginDayDef* Day(int32_t day) { return FindBy(Login().days, &TalvorLoginDayDef::day, day); }

const TalvorExtraDef* Extra(uint16_t id) { return FindBy(Events().events, &TalvorExtraDef::id, id); }

std::string Named(const std::string& key, const std::string& name)
{
    if (UI::ZelkUiText::Language() == UI::ZelkUiText::Default)
        return name;
    // A text equal to its key counts as missing, and the file's name is shown instead.
    const std::string text = UI::ZelkUiText::T(key);
    return text == key ? name : text;
}

int32_t Points(uint16_t id, int32_t period, const TalvorTasksFile& tasks)
{
    constexpr int32_t dailyPoints = 10, weeklyPoints = 30;
    // Only a negative value falls back to the default: a row that says 0 is worth 0.
    if (const auto* const row = FindBy(tasks.daily, &TalvorTaskDef::id, id))
        return row->points < 0 ? dailyPoints : row->points;
    if (const auto* const row = FindBy(tasks.weekly, &TalvorTaskDef::id, id))
        return row->points < 0 ? weeklyPoints : row->points;
    // The caller's period matters only here, for an id in neither list.
    return period == Protocol::Game::TalvorTaskPeriod::Weekly ? weeklyPoints : dailyPoints;
}

}
