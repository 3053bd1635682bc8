#pragma once

#include "Base/DateTime.h"
#include "GameData/Tables/KeyedTable.h"

namespace Zelk::GameData::Tables {

/// An activity of the calendar. Days, times and dates are in the file's own coding; -1 is "not given".
struct ActivityRow {
    int32_t Id = -1;
    int32_t NameTextId = -1;
    int32_t DescTextId = -1;
    int32_t DayMask = -1;
    int32_t StartTime = -1;
    int32_t EndTime = -1;
    int32_t TipId = -1;
    int32_t NpcTextId = -1;
    int32_t MaxDegree = -1;
    int32_t OpenStartDate = -1;
    int32_t OpenEndDate = -1;
    int32_t MinLevel = -1;
    int32_t MaxLevel = -1;
    int32_t Importance = -1;

    bool AllDay() const { return StartTime < 0 && EndTime < 0; }
    bool Dated() const { return OpenStartDate >= 0 && OpenEndDate >= 0; }    // open only between two dates
    bool OpenOn(Base::DateTime day) const;                                   // it begins on that day
    bool RunsSinceYesterday(Base::DateTime now) const;                       // across midnight

    static ActivityRow Read(const ExcelBinTable& table, int32_t row);
    bool operator==(const ActivityRow&) const = default;
    std::string ToString() const;
};

/// A tip that an activity points to, with a place to go to.
struct SpecialTipRow {
    int32_t Id = -1;
    int32_t TooltipTextId = -1;
    int32_t GotoScene = -1;
    int32_t GotoX = -1;
    int32_t GotoZ = -1;

    static SpecialTipRow Read(const ExcelBinTable& table, int32_t row);
    bool operator==(const SpecialTipRow&) const = default;
    std::string ToString() const;
};

/// The calendar of activities, by ascending id. Activities that share a name form a group, known by its smallest id.
class ActivityTable : public KeyedRows<ActivityRow, &ActivityRow::Id, Repeated::Stays> {
public:
    static constexpr const char* FileName = "ActivityInfo.bin";
    static constexpr const char* TipFileName = "SpecialTipInfo.bin";    // may be missing

    static ActivityTable Load(const std::filesystem::path& tablesDir);
    explicit ActivityTable(std::vector<ActivityRow> rows, std::vector<SpecialTipRow> tips = {});

    const SpecialTipRow* Tip(int32_t tipId) const { return _tips.Find(tipId); }
    int32_t TipCount() const { return _tips.Count(); }

    int32_t GroupOf(int32_t id) const;    // an id that the table doesn't know is its own group
    std::vector<const ActivityRow*> InGroup(int32_t group) const;

private:
    KeyedRows<SpecialTipRow, &SpecialTipRow::Id> _tips;
    std::unordered_map<int32_t, int32_t> _groups;    // by name text
};

}
