#pragma once

#include "UI/Season/ZelkW5EventsModel.h"

/// What the detail panel of the events window says about an event. The module may be null.
namespace Zelk::UI::ZelkW5EventsTexts {

using Base::DateTime;
using Talvor::ZelkTalvorEvents;
using ZelkW5EventsModel::T;

struct Fact {
    std::string Label, Value;
};
struct Reward {
    std::shared_ptr<Sprite> Icon;
    std::string Value, Label;
};
struct Session {
    std::string Time, Status;
    bool Live = false;
};

std::vector<Fact> Facts(const EvItem& it, const ZelkTalvorEvents* m);
std::string Note(const EvItem& it);
std::vector<Reward> Rewards(const EvItem& it);
std::vector<Session> Sessions(const EvItem& it, DateTime now);    // two of today at most

std::string LevelText(int32_t min, int32_t max);
std::string Ticket(const Protocol::Game::TalvorActivityInfo& a);
std::string WeekHours(const EvItem& it);
std::vector<ZelkW5EventsModel::Minutes> TodayRows(const EvItem& it, DateTime now);
std::string CountText(const EvItem& it, const ZelkTalvorEvents* m);
std::string DungeonLeftText(int32_t today, const ZelkTalvorEvents* m);
std::string Clean(std::string_view s);    // one line without tags and brackets
std::string Cut(const std::string& d, size_t max);

// What a deed ("BgWin") gives; 0 for an unknown one.
int32_t Contribution(std::string_view ev);
int32_t SeasonXp(std::string_view ev);

}
