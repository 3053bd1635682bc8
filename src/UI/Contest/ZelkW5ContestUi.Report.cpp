/*
 * Fills the battlefield report window from the last real-time message held by the battlefield
 * module, and works out the time left from a battle length read from config. RedrawReport decides
 * whether the window is hidden, refilled or opened; it hands the message to ShowReport for the
 * figures and then calls RefreshTime, which writes only the clock and can also run alone. Data
 * flows one way, from the module to the labels. The text getters at the end read the labels back,
 * so they tell what the window shows and not what the module holds.
 */
#include "UI/Contest/ZelkW5ContestUi.h"
#include "Base/ConfigKey.h"
#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Contest/ArenaMessages.h"
#include "UI/Contest/ContestTexts.h"

namespace Zelk::UI {

using namespace Contest;
using namespace Protocol::Game;
using namespace ZelkW5Pieces;
using Base::Format;
using Game::ZelkServerClock;
using BattleParams = ZelkW5ContestUi::BattleParams;

namespace {

constexpr int64_t Minute = 60, Hour = 3600;
enum HeroColumn : size_t { Slot, Name, Team, Defeated, Monsters, Score };

Markup ByKey(std::string_view key) { return Game::ZelkTexts::Format(KeyText(key)); }

Markup Number(int64_t value) { return Markup::Plain(std::to_string(value)); }

// A server clock of 0 counts as not yet known; this machine's UTC time then stands in, so the
// countdown still has a time to work with.
int64_t ServerNow()
{
    return ZelkServerClock::ServerUnix() ? ZelkServerClock::ServerUnix() : Base::DateTime::UtcNow().UnixSeconds();
}

}

BattleParams BattleParams::Parse(const Base::ConfigText& config)
{
    constexpr std::pair<Base::ConfigKey, int32_t BattleParams::*> Keys[] = {{"battle_A_week_open_time"_key, &BattleParams::AWeek},
                                                                            {"battle_A_long_time"_key, &BattleParams::ALong},
                                                                            {"battle_B_week_open_time"_key, &BattleParams::BWeek},
                                                                            {"battle_B_long_time"_key, &BattleParams::BLong}};
    BattleParams params;
    // A key that is absent, or whose value is not a number, keeps the default of its field,
    // because value_or falls back on the field itself.
    for (const auto& [key, field] : Keys)
        if (const std::string* const value = config.Find("ER_BATTLE_INFO", key.Name()))
            params.*field = Base::ParseInt(*value).value_or(params.*field);
    return params;
}

const BattleParams& BattleParams::Current()
{
    static Game::ZelkClientData::Cached<BattleParams> params(
        [] { return Parse(Game::ZelkClientData::Config("erdata/SysBattleParam.cfg", {.ExactNames = true, .LastWins = true})); });
    return *params;
}

int64_t BattleParams::LengthSeconds(Base::DateTime date) const
{
    // The weekday becomes one bit to test against the masks: Wednesday, day 3, gives 1 << 3 = 8.
    const int32_t day = 1 << int32_t(date.DayOfWeek());
    // Battle A wins on a day that both masks claim, and a day in neither has length 0. With the
    // default A mask of 127 each day matches A, so the result is 60 * 20 = 1200 seconds.
    return Minute * (AWeek & day ? ALong : BWeek & day ? BLong : 0);
}

Markup ZelkW5ContestUi::LeftTimeText(int64_t beginUnix, int64_t nowUnix, int64_t battleSeconds)
{
    // With a begin of 1000, a time of 1600 and a length of 1200 this leaves 1200 - 600 = 600
    // seconds. A begin of 0, or one still ahead, leaves 0. After the end the value is negative,
    // and the test below turns that into the dash, too.
    const int64_t left = beginUnix > 0 && nowUnix > beginUnix ? battleSeconds - (nowUnix - beginUnix) : 0;
    if (left < Minute)
        return Markup("-");
    // Whole hours, then the whole minutes of what remains: 3725 seconds give 1 and 2, and the last
    // 5 seconds are dropped.
    const std::string time = KeyText("MISC_CHENGXU_XIESI_771_2423", {left / Hour, left % Hour / Minute});
    return Game::ZelkTexts::Format(Base::Replace(KeyText("LABEL_ZHANCHANG_PAIHUANG_0504_043_482"), "&001", time));
}

Markup ZelkW5ContestUi::PlaceText(uint32_t place)
{
    // Unranked is a marker and not a place, so it must be caught before it is printed as a number.
    return place == ZcRealTimeInfo::Unranked ? ByKey("LABEL_ZHANCHANG_PAIHUANG_0504_028_467") : Number(place);
}

void ZelkW5ContestUi::RefreshTime()
{
    const ZelkBattlefield* field = _battlefield.Now();
    if (!ReportRect)
        return;
    const int64_t begin = field && field->Report ? field->Report->BattleBeginTime : 0;
    // NowOverride replaces only the running time. The weekday that picks the battle's length still
    // comes from the corrected server clock.
    _time->SetText(LeftTimeText(begin, NowOverride ? NowOverride() : ServerNow(),
                                BattleParams::Current().LengthSeconds(ZelkServerClock::CorrectedNow())));
}

void ZelkW5ContestUi::RedrawReport()
{
    const ZelkBattlefield* field = _battlefield.Now();
    // Cleared before the drawing, so that a change reported meanwhile sets it again and is not
    // lost.
    _repDirty = false;
    if (!ReportRect)
        return;
    if (!field || !field->ReportOpen)
        return ReportRect->SetActive(false);
    if (!field->Report || field->Report->QueryRoleId != UINT32_MAX)    // one that names nobody leaves the last as it is
        ShowReport(field->Report ? &*field->Report : nullptr);
    RefreshTime();
    // Only a window that was hidden goes past this line. One that is already open has been
    // refilled above and keeps its position, its order and its opening time.
    if (ReportOpen())
        return;
    ReportRect->SetPosition({});
    _repAt = Engine::Time::Unscaled();
    Raise(ReportRect);
}

void ZelkW5ContestUi::CampTotal::Show(std::optional<uint32_t> score) const
{
    // No score gives an empty label, whereas a score of 0 is written as "0".
    Score->SetText(score ? std::to_string(*score) : "");
    // The bar shows the share of MaxScore and is capped at full: 150000 fills half of it, 450000
    // no more than the whole.
    Bar->SetFillAmount(std::min(1.0f, float(score.value_or(0)) / MaxScore));
}

void ZelkW5ContestUi::ShowReport(const ZcRealTimeInfo* report)
{
    // The order must match RoleKeys and the labels in _role, since they are paired by index alone.
    // Without a report the entries stay empty, and writing them wipes the old values.
    std::array<Markup, 6> own;
    std::vector<ZcRealTimeRow> heroes;
    if (report) {
        own = {Number(report->PersonalScore),
               ByKey(report->Side == BattlefieldCamp::Red ? "DIALOG_DUIHUA_YANHUANGZHANCHANG_010_113"
                                                          : "DIALOG_DUIHUA_YANHUANGZHANCHANG_011_114"),
               PlaceText(report->Index),
               Number(report->Defeat),
               Number(report->KillNpc),
               Number(report->BattleScore)};
        heroes = report->Rows;
        // The rows are sorted in a copy, which leaves the module's message as it came. Rows with
        // an equal Index keep the order of the message.
        std::ranges::stable_sort(heroes, {}, &ZcRealTimeRow::Index);
    }
    _red.Show(report ? std::optional(report->RedScore) : std::nullopt);
    _blue.Show(report ? std::optional(report->BlueScore) : std::nullopt);
    for (size_t i = 0; i < own.size(); i++)
        _role[i]->SetText(own[i]);

    for (size_t slot = 0; slot < _hero.size(); slot++) {
        const auto& cells = _hero[slot];
        // Each row is emptied first, so a shorter list leaves no heroes of the previous report
        // behind. The loop starts at Name because the slot column does not depend on the report.
        // Heroes beyond the rows of the table are not shown.
        for (size_t column = Name; column < cells.size(); column++)
            cells[column]->SetText("");
        if (slot >= heroes.size())
            continue;
        const ZcRealTimeRow& hero = heroes[slot];
        const bool red = hero.Side == BattlefieldCamp::Red;
        cells[HeroColumn::Name]->SetText(hero.Name);
        // A side that is neither red nor blue leaves the team cell empty.
        if (red || hero.Side == BattlefieldCamp::Blue)
            cells[Team]->SetText(ZelkW5Ui::Up(ContestTexts::T(red ? "RP_RED_SHORT" : "RP_BLUE_SHORT")));
        cells[Team]->SetColor(red ? RedCol : BlueCol);
        cells[Defeated]->SetText(std::to_string(hero.Defeat));
        cells[Monsters]->SetText(std::to_string(hero.KillNpc));
        cells[Score]->SetText(std::to_string(hero.Score));
    }
}

void ZelkW5ContestUi::CloseReport()
{
    // Hiding the box is not enough: while the module's ReportOpen stays set, the next RedrawAll
    // would find the two out of step and open the window again.
    SetShown(ReportRect, false);
    if (ZelkBattlefield* field = _battlefield.Now(); field && field->ReportOpen)
        field->ShowReport(false);
}

std::string ZelkW5ContestUi::Hero(int32_t row, int32_t col) const
{
    // A negative index turns into a huge size_t, so one comparison catches both ends of the range.
    return size_t(row) < _hero.size() && size_t(col) < _hero[0].size() ? TextOf(_hero[size_t(row)][size_t(col)]) : "";
}

std::string ZelkW5ContestUi::ReportHead() const
{
    if (!ReportOpen())
        return "";
    std::vector<std::string> own;
    // The size of the list before the push is the index of the current key, so key 0 is paired
    // with Role(0), key 1 with Role(1), and so on.
    for (const char* key : RoleKeys)
        own.push_back(ContestTexts::T(key) + " " + Role(int32_t(own.size())));
    return Format("{0}\n{1} {2} — {3} {4}\n{5}", ZelkW5Ui::Up(ContestTexts::T("RP_TITLE")), ContestTexts::T("RP_RED"),
                  RedScoreText(), ContestTexts::T("RP_BLUE"), BlueScoreText(), Base::Join(own, " · "));
}

std::string ZelkW5ContestUi::ReportRow(int32_t i) const
{
    // An empty name marks a row without a hero, as ShowReport leaves it.
    return Hero(i, 1).empty()
               ? ""
               : Format("{0}. {1} {2} {3} {4} {5}", Hero(i, 0), Hero(i, 1), Hero(i, 2), Hero(i, 3), Hero(i, 4), Hero(i, 5));
}

}
