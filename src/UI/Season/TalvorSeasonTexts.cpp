/*
 * Words the season card and its rank lists from season info, reward definitions and numeric codes.
 * Names splits a season into an upper line and a name, and FullName joins the two again; StateLine
 * picks its sentence by phase and puts a Span in it where time is left to count. Reward texts come
 * in a full form for one line and a short one for a cell. Item, experience and event wording is
 * borrowed from the task texts, so both places read alike.
 */
#include "UI/Season/TalvorSeasonTexts.h"

#include "Base/Text.h"
#include "Features/Season/TalvorCollectionRules.h"
#include "Features/Season/TalvorData.h"
#include "Features/Season/TalvorSeasonData.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Protocol/Game/Season/TalvorTaskMessages.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Season/TalvorCollectionTexts.h"
#include "UI/Season/TalvorTaskTexts.h"

namespace Zelk::UI::TalvorSeasonTexts {

using namespace Talvor;
using Base::Format;

namespace {

constexpr std::string_view Dash = " — ";

// A count below 1 is written as 1.
std::string ItemLine(const TalvorItemDef& item) { return TalvorTaskTexts::ItemLine(item.id, std::max(1, item.count)); }

}

// Shows the two largest units at most and drops the rest. 90000 seconds are 1 day and 1 hour;
// 89940 are 1 day and 59 minutes, and read as 1 day alone. 3725 give 1 hour and 2 minutes, 45 give
// seconds. A negative span counts as 0 seconds.
std::string Span(int64_t seconds)
{
    constexpr int64_t Minute = 60, Hour = 3600, Day = 86400;
    const int64_t s = std::max<int64_t>(0, seconds), days = s / Day, hours = s % Day / Hour, minutes = s % Hour / Minute;
    if (days > 0)
        return hours == 0 ? T("SPAN_D", days) : T("SPAN_DH", days, hours);
    if (hours > 0)
        return minutes == 0 ? T("SPAN_H", hours) : T("SPAN_HM", hours, minutes);
    return minutes > 0 ? T("SPAN_M", minutes) : T("SPAN_S", s);
}

Heading Names(const TalvorSeasonInfo* info)
{
    // An unknown season has no upper line; the name tells whether info is there at all.
    if (!TalvorSeasonRules::Known(info))
        return {"", T(info ? "NONE_TITLE" : "TITLE")};
    const std::string over = T(info->Test ? "TEST_SEASON" : "SEASON_N", info->SeasonId);
    const TalvorSeasonDef* const season = TalvorSeasonData::Season(info->SeasonId);
    // Both lines are the same here, which FullName recognises and writes once.
    if (!season || season->name.empty())
        return {over, over};
    const std::string name = Talvor::TalvorData::Named(Format("W5.TALVOR.SZN.NAME_{0}", info->SeasonId), season->name);
    // Drops a prefix that the upper line already states: "Season 3 — Ashes" leaves "Ashes". Only
    // the first dash cuts, so a later one stays in the name. Position and size are both in bytes,
    // which keeps the cut right for the multibyte dash.
    const size_t dash = name.find(Dash);
    return {over, dash == std::string::npos ? name : name.substr(dash + Dash.size())};
}

std::string FullName(const TalvorSeasonInfo* info)
{
    const auto [over, name] = Names(info);
    return over.empty() || over == name ? name : over + std::string(Dash) + name;
}

std::string StateLine(const TalvorSeasonInfo* info, int64_t now)
{
    using enum TalvorSeasonPhase;
    const int64_t left = TalvorSeasonRules::SecondsLeft(info, now);
    switch (TalvorSeasonRules::PhaseOf(info, now)) {
    // With no time left to count down, a general text replaces the countdown.
    case Waiting: return left < 1 ? T("WAIT_BODY") : T("LEFT_WAIT", Span(left));
    case Open: return T("LEFT_OPEN", Span(left));
    case Closing: return T("CLOSING");
    // A claim window without an end time shows a dash instead of a span.
    case ClaimWindow: return T("ENDED_CLAIM", info->ClaimUntilUnix < 1 ? "—" : Span(left));
    case Over: return T("ENDED_OVER");
    default: return {};
    }
}

std::string TierName(int32_t tier) { return Format("{0} {1}", T("TIER"), tier); }

std::string Result(uint8_t tier, uint16_t code)
{
    namespace Code = Protocol::Game::TalvorSeasonResult;
    if (code == Code::Ok)
        return T("RES_OK", tier);
    if (code == ZelkTalvorSeason::NoAnswer)
        return T("RES_TIMEOUT");
    // An empty result tells the caller that there are no words for this code.
    return code <= Code::BadList ? T("RES_" + std::to_string(code)) : "";
}

// Parts come in a fixed order: money, experience, items, badge, frame. What is zero or has no id
// is left out, so a reward with nothing in it gives an empty line.
std::string RewardLine(const TalvorCardRewardDef* def)
{
    if (!def)
        return {};
    std::vector<std::string> parts;
    if (def->reward.money > 0)
        parts.push_back(TalvorTexts::Money(def->reward.money));
    if (def->reward.exp > 0)
        parts.push_back(TalvorTaskTexts::Exp(def->reward.exp));
    for (const TalvorItemDef& item : def->reward.items)
        if (item.id != 0)
            parts.push_back(ItemLine(item));
    if (def->badge > 0)
        parts.push_back(T("BADGE", TalvorCollectionTexts::BadgeName(def->badge)));
    if (def->frame > 0)
        parts.push_back(TalvorCollectionTexts::FrameName(def->frame));
    return Base::Join(parts, " · ");
}

// The short form for a cell: one item, or the money if there is no item, and the badge below. A
// reward of 500 money, two items and a badge shows the first item and the badge; experience and
// frames are not shown here.
std::string CellName(const TalvorCardRewardDef* def)
{
    if (!def)
        return {};
    std::vector<std::string> lines;
    // The id itself serves as the test, so entries with id 0 are passed over.
    if (const auto item = std::ranges::find_if(def->reward.items, &TalvorItemDef::id); item != def->reward.items.end())
        lines.push_back(ItemLine(*item));
    else if (def->reward.money >= 1)
        lines.push_back(TalvorTexts::Money(def->reward.money));
    if (def->badge >= 1)
        lines.push_back(TalvorCollectionTexts::BadgeName(def->badge));
    return Base::Join(lines, "\n");
}

std::string ListName(int32_t list)
{
    namespace List = Protocol::Game::TalvorSeasonList;
    // A list outside the known range shows its bare number instead of a missing text.
    return list >= List::Battlefield && list <= List::Profession ? T(Format("LIST_{0}", list)) : Format("#{0}", list);
}

std::string Class(uint8_t prof)
{
    return prof == ZelkTalvorSeason::NoProfession ? T("UNKNOWN_CLASS") : ZelkLoginUi::ClassName(prof);
}

// A label without a text is shown as it stands.
std::string EventName(std::string_view label) { return T.Or("SRC_" + std::string(label), std::string(label)); }

std::shared_ptr<Engine::Sprite> EventIcon(std::string_view label)
{
    if (label == "CorpsTaskDone")
        return TalvorTexts::Art("ikon_veldran_gorevi");
    Protocol::Game::TalvorTaskInfo task;
    // Only the event is filled in. Where Icon has no picture for the event it goes by the period,
    // which has its default value here.
    task.Event = TalvorCollectionRules::EventCode(label);
    return TalvorTaskTexts::Icon(task);
}

}
