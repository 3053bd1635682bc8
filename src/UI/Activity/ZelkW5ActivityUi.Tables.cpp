#include "UI/Activity/ZelkW5ActivityUi.h"

#include "Base/DateTime.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "UI/Activity/ZelkW5ActivityServerTimes.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using Base::Format;
using Extra = ZelkW5ActivityUi::Extra;
using Award = ZelkW5ActivityUi::Award;

namespace {

constexpr uint32_t AllDayText = 92564, AnyLevelText = 92563, UnlimitedText = 92004, WaitingText = 92005;    // then active, ended
constexpr uint32_t ClockFormat = 9398, EveryDayText = 92002, FirstDayText = 91995;
constexpr uint32_t DayName[] = {3354, 3355, 3352, 3350, 3356, 3359, 3351};

std::map<int32_t, Extra> LoadExtras()
{
    constexpr int32_t firstAward = 19;
    std::map<int32_t, Extra> extras;
    const auto table = Game::ZelkClientData::Table("ActivityInfo");
    for (int32_t row = 0; table && row < table->RowCount(); row++) {
        const auto cell = [&](int32_t column) { return table->GetInt(row, column, -1); };
        const auto stars = [&](int32_t column) { return Base::RoundToInt(table->GetFloat(row, column, 0)); };
        Extra extra{.ExpStar = stars(3),
                    .MoneyStar = stars(4),
                    .OpenLine = cell(8),
                    .Type = cell(38),
                    .Scene = cell(39),
                    .PrizeType = cell(40)};
        for (int32_t column = firstAward; extra.Awards.size() < ZelkW5ActivityUi::MostAwards && cell(column) != -1; column++)
            extra.Awards.push_back(cell(column));
        extras[cell(0)] = extra;
    }
    return extras;
}

std::map<int32_t, Award> LoadAwards()
{
    std::map<int32_t, Award> awards;
    const auto table = Game::ZelkClientData::Table("ActivityAward");
    for (int32_t row = 0; table && row < table->RowCount(); row++) {
        const auto cell = [&](int32_t column) { return table->GetInt(row, column, -1); };
        awards[cell(0)] = {cell(0), cell(1), cell(2), cell(3)};
    }
    return awards;
}

}

Base::DateTime ZelkW5ActivityUi::Now() { return NowOverride.value_or(Game::ZelkServerClock::CorrectedNow()); }

const Extra* ZelkW5ActivityUi::ExtraOf(int32_t id)
{
    static Game::ZelkClientData::Cached<std::map<int32_t, Extra>> extras(&LoadExtras);
    return extras->contains(id) ? &extras->at(id) : nullptr;
}

Extra ZelkW5ActivityUi::ExtraOrSource(int32_t id)
{
    const Extra* const extra = ExtraOf(id) ? ExtraOf(id) : ExtraOf(ZelkW5ActivityServerTimes::SourceOf(id));
    return extra ? *extra : Extra();
}

const Award* ZelkW5ActivityUi::AwardOf(int32_t id)
{
    static Game::ZelkClientData::Cached<std::map<int32_t, Award>> awards(&LoadAwards);
    return awards->contains(id) ? &awards->at(id) : nullptr;
}

ZelkW5ActivityUi::State ZelkW5ActivityUi::StateOf(const ActivityRow& row, DateTime now)
{
    const int32_t time = now.Hour() * 100 + now.Minute();
    if (row.AllDay())
        return State::Active;
    if (row.EndTime >= 0 && row.EndTime < row.StartTime)    // across midnight
        return time >= row.StartTime || row.RunsSinceYesterday(now) ? State::Active : State::Waiting;
    return time >= row.EndTime ? State::Ended : time >= row.StartTime ? State::Active : State::Waiting;
}

std::vector<ZelkW5ActivityUi::Row> ZelkW5ActivityUi::Today(int32_t tab, DateTime now)
{
    std::vector<Row> rows;
    for (const ActivityRow& row : ZelkW5ActivityServerTimes::RowsOn(now))
        if (const Extra extra = ExtraOrSource(row.Id); tab <= 0 || (extra.PrizeType >= 0 && extra.PrizeType >> (tab - 1) & 1))
            rows.push_back({row, extra});
    std::ranges::stable_sort(rows, {}, [now](const Row& row) {
        return row.AllDay() ? std::tuple(0, 0, 0, row.Id()) : std::tuple(1 + Ended(row.R, now), row.Start(), row.End(), row.Id());
    });
    return rows;
}

std::optional<Activity::ZelkActivityEntry::Place> ZelkW5ActivityUi::LinkOf(const ActivityRow& row)
{
    return Activity::ZelkActivity::PlaceInText(std::max(0, row.NpcTextId));
}

Markup ZelkW5ActivityUi::TimeCell(const ActivityRow& row)
{
    return row.AllDay() ? ZelkW5Wording::Text(AllDayText)
                        : Markup("{0:00}: {1:00}-{2:00}: {3:00}")
                              .With(row.StartTime / 100, row.StartTime % 100, row.EndTime / 100, row.EndTime % 100);
}

Markup ZelkW5ActivityUi::LevelCell(const ActivityRow& row)
{
    return row.MinLevel < 0 ? ZelkW5Wording::Text(AnyLevelText) : Markup("{0}").With(row.MinLevel);
}

Markup ZelkW5ActivityUi::CountCell(const ActivityRow& row, int32_t level)
{
    constexpr int32_t unlimited = -1, byLevel = -2;
    if (row.MaxDegree == unlimited)
        return ZelkW5Wording::Text(UnlimitedText);
    return Markup("{0}").With(row.MaxDegree == byLevel ? Dungeon::ZelkDungeon::DailyDungeonMax(level) : row.MaxDegree);
}

Markup ZelkW5ActivityUi::StateCell(const ActivityRow& row, DateTime now)
{
    return ZelkW5Wording::Text(WaitingText + int32_t(StateOf(row, now)));
}

Markup ZelkW5ActivityUi::Clock(DateTime now)
{
    std::string text =
        Base::Replace(ZelkW5Wording::Raw(ClockFormat), "%d-%d-%d", Format("{0}-{1}-{2}", now.Year(), now.Month(), now.Day()));
    text = Base::Replace(text, "% 02d", Format(" {0}", now.Hour()));
    text = Base::Replace(text, "%02d", Format("{0:00}", now.Minute()));
    return Game::ZelkTexts::Format(Base::Replace(text, "%s", ZelkW5Wording::Raw(DayName[size_t(now.DayOfWeek())])));
}

Markup ZelkW5ActivityUi::Days(int32_t mask)
{
    constexpr int32_t wholeWeek = 127;
    if (mask == wholeWeek)
        return ZelkW5Wording::Text(EveryDayText);
    Markup days;
    for (int32_t day = 0; day < 7; day++)
        if (mask >> day & 1)
            days += Markup::Plain(days.Empty() ? "" : ", ") + ZelkW5Wording::Text(FirstDayText + day);
    return days;
}

std::string ZelkW5ActivityUi::WordOf(std::string_view picture)
{
    static const std::map<std::string_view, uint32_t> ofGame = {{"ET_T4", 75096},    {"ET_C_Name", 71742}, {"ET_C_State", 72952},
                                                                {"ET_C_Info", 3757}, {"ET_I_Exp", 6901},   {"ET_I_Award", 78637}};
    static const std::map<std::string_view, const char*> ofWindows = {
        {"ET_T0", "W5.ET.TAB_ALL"},      {"ET_T1", "W5.ET.TAB_MONEY"},    {"ET_T2", "W5.ET.TAB_EXP"},
        {"ET_T3", "W5.ET.TAB_EQUIP"},    {"ET_C_Time", "W5.ET.COL_TIME"}, {"ET_C_Lvl", "W5.ET.COL_LEVEL"},
        {"ET_C_Cnt", "W5.ET.COL_COUNT"}, {"ET_C_Npc", "W5.ET.COL_NPC"},   {"ET_I_Money", "W5.ET.I_MONEY"},
        {"ET_I_Place", "W5.ET.I_PLACE"}, {"ET_I_Type", "W5.ET.I_TYPE"},   {"ET_I_Days", "W5.ET.I_DAYS"},
        {"ET_I_Line", "W5.ET.I_LINE"},   {"ET_I_Desc", "W5.ET.I_DESC"},   {"ET_Imp1", "W5.ET.IMP1"},
        {"ET_Imp2", "W5.ET.IMP2"},       {"ET_Imp3", "W5.ET.IMP3"},
    };
    return ofGame.contains(picture)      ? ZelkW5Wording::Text(ofGame.at(picture)).Shown()
           : ofWindows.contains(picture) ? ZelkUiText::T(ofWindows.at(picture))
                                         : "";
}

}
