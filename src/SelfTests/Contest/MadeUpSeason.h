#pragma once

#include "Features/Season/ZelkTalvorEvents.h"
#include "SelfTests/Season/SeasonStage.h"

namespace Zelk::SelfTests {

/// A season of which there are only the events, as the server tells them.
///
///     MadeUpSeason season(*this, 42);
///     season.Tell({.ServerNowUnix = MadeUpSeason::At(22, 17, 10), .Activities = {…}, .Calendar = {…}});
class MadeUpSeason : public SeasonStage {
public:
    static constexpr uint32_t SelfGid = 900'700;
    static constexpr std::string_view SelfName = "Çağrıhan";
    static int64_t At(int32_t day, int32_t hour, int32_t minute = 0);    // Unix time of that day of November 2026 on its wall

    MadeUpSeason(Scenario& by, int32_t level);

    Talvor::ZelkTalvorEvents& Events;

    void Tell(const Protocol::Game::TalvorEventsInfo& info);    // as the answer to a request
    void SwitchOff();

    static void CheckTexts(Scenario& by, const Engine::Ui::Box& window,
                           const std::string& what);    // all of them, as a player reads
};

}
