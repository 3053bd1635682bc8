#include "Features/Season/TalvorData.h"

namespace Zelk::Talvor::TalvorData {

namespace {

template <typename Row, typename Key>
const Row* Find(const std::vector<Row>& rows, Key Row::* member, Key key)
{
    const auto row = std::ranges::find(rows, key, member);
    return row == rows.end() ? nullptr : &*row;
}

}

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
    const TalvorTaskDef* const daily = Find(Tasks().daily, &TalvorTaskDef::id, id);
    return daily ? daily : Find(Tasks().weekly, &TalvorTaskDef::id, id);
}

const TalvorWeeklyChestDef* Chest(int32_t index)
{
    return index >= 0 && index < std::ssize(Tasks().weeklyChests) ? &Tasks().weeklyChests[size_t(index)] : nullptr;
}

const TalvorLoginDayDef* Day(int32_t day) { return Find(Login().days, &TalvorLoginDayDef::day, day); }

const TalvorExtraDef* Extra(uint16_t id) { return Find(Events().events, &TalvorExtraDef::id, id); }

int32_t Points(uint16_t id, int32_t period, const TalvorTasksFile& tasks)
{
    constexpr int32_t weeklyPeriod = 2, dailyPoints = 10, weeklyPoints = 30;
    if (const auto* const row = Find(tasks.daily, &TalvorTaskDef::id, id))
        return row->points < 0 ? dailyPoints : row->points;
    if (const auto* const row = Find(tasks.weekly, &TalvorTaskDef::id, id))
        return row->points < 0 ? weeklyPoints : row->points;
    return period == weeklyPeriod ? weeklyPoints : dailyPoints;
}

}
