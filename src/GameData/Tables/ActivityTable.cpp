/*
 * Reads the activity calendar and its optional tips, and decides on which days an activity opens.
 * Rows are sorted by id before the table is built, and the grouping by name relies on that order.
 * The column lists tie each field to its column in the file, and both reading and printing go
 * through them.
 */
#include "GameData/Tables/ActivityTable.h"

#include "Base/Files.h"
#include "Formats/IO/CaseInsensitivePath.h"

namespace Zelk::GameData::Tables {

namespace {

using Row = ActivityRow;
using ActivityColumns =
    RowColumns<Row, Cell<&Row::Id, 0>, Cell<&Row::NameTextId, 1>, Cell<&Row::DescTextId, 2>, Cell<&Row::DayMask, 9>,
               Cell<&Row::StartTime, 10>, Cell<&Row::EndTime, 11>, Cell<&Row::TipId, 12>, Cell<&Row::NpcTextId, 16>,
               Cell<&Row::MaxDegree, 32>, Cell<&Row::OpenStartDate, 33>, Cell<&Row::OpenEndDate, 34>, Cell<&Row::MinLevel, 36>,
               Cell<&Row::MaxLevel, 37>, Cell<&Row::Importance, 41>>;

using TipColumns =
    RowColumns<SpecialTipRow, Cell<&SpecialTipRow::Id, 0>, Cell<&SpecialTipRow::TooltipTextId, 3>,
               Cell<&SpecialTipRow::GotoScene, 17>, Cell<&SpecialTipRow::GotoX, 18>, Cell<&SpecialTipRow::GotoZ, 19>>;

std::vector<ActivityRow> SortedById(std::vector<ActivityRow> rows)
{
    std::erase_if(rows, [](const ActivityRow& row) { return row.Id < 0; });
    // The sort is stable, so rows with the same id keep their file order.
    std::ranges::stable_sort(rows, {}, &ActivityRow::Id);
    return rows;
}

}

ActivityRow ActivityRow::Read(const ExcelBinTable& table, int32_t row) { return ActivityColumns::Read(table, row); }

bool ActivityRow::OpenOn(Base::DateTime day) const
{
    // Bit n of the mask stands for the day with number n, so a mask of 5 opens on days 0 and 2.
    // The value -1 needs its own test, because all its bits are set and it would open every day.
    if (DayMask == -1 || !(DayMask >> int(day.DayOfWeek()) & 1))
        return false;
    // Dates are coded as month * 100 + day, so 5 March is 305. Both ends of the range are
    // included.
    const int32_t date = day.Month() * 100 + day.Day();
    return !Dated() || (OpenStartDate <= date && date <= OpenEndDate);
}

bool ActivityRow::RunsSinceYesterday(Base::DateTime now) const
{
    // An end before the start means that the activity crosses midnight. From 2200 to 200, it still
    // runs at 01:30, since 130 < 200, if it opened the day before; at 02:00 it is over. A missing
    // end of -1 is below every time of day and gives false.
    return EndTime < StartTime && now.Hour() * 100 + now.Minute() < EndTime && OpenOn(now.AddDays(-1));
}

std::string ActivityRow::ToString() const { return ActivityColumns::Show(*this, {{"AllDay", AllDay()}, {"Dated", Dated()}}); }

SpecialTipRow SpecialTipRow::Read(const ExcelBinTable& table, int32_t row) { return TipColumns::Read(table, row); }

std::string SpecialTipRow::ToString() const { return TipColumns::Show(*this); }

ActivityTable ActivityTable::Load(const std::filesystem::path& tablesDir)
{
    std::vector<ActivityRow> rows = ReadRows<ActivityRow>(ExcelBinTable::Load(tablesDir / FileName));
    std::vector<SpecialTipRow> tips;
    if (Base::Files::Exists(Formats::IO::InAnyCase(tablesDir, TipFileName)))
        tips = ReadRows<SpecialTipRow>(ExcelBinTable::Load(tablesDir / TipFileName));
    return ActivityTable(std::move(rows), std::move(tips));
}

ActivityTable::ActivityTable(std::vector<ActivityRow> rows, std::vector<SpecialTipRow> tips)
    : KeyedRows(SortedById(std::move(rows))), _tips(std::move(tips))
{
    for (const ActivityRow& row : Rows)
        _groups.emplace(row.NameTextId, row.Id);    // the first one has the smallest id
}

int32_t ActivityTable::GroupOf(int32_t id) const
{
    const ActivityRow* row = Find(id);
    // The constructor entered the name of every row, so at() finds the group of a known activity.
    return row ? _groups.at(row->NameTextId) : id;
}

std::vector<const ActivityRow*> ActivityTable::InGroup(int32_t group) const
{
    std::vector<const ActivityRow*> members;
    // Only a group's smallest id finds its members; the id of another member gives an empty list.
    for (const ActivityRow& row : Rows)
        if (GroupOf(row.Id) == group)
            members.push_back(&row);
    return members;
}

}
