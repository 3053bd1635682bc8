#pragma once

#include "Features/Season/ZelkTalvorEvents.h"
#include "Stage/PlayedGame.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5TalvorUi.h"

/// The season's events in a played game.
namespace AtTheEvents {

using Zelk::Base::Weekday;

inline Zelk::Talvor::ZelkTalvorEvents& Module() { return *Zelk::Talvor::ZelkTalvorEvents::Get(); }
inline Zelk::UI::ZelkW5EventsWin& Center() { return *Zelk::UI::ZelkW5TalvorUi::Instance->Center; }

inline void AwaitSeason(PlayedGame& game)
{
    game.Until("the season", [] {
        return Module().DungeonsOn() && Zelk::UI::ZelkW5TalvorUi::Instance && Zelk::UI::ZelkW5TalvorUi::Instance->Visible;
    });
}

/// Puts the season's clock forward to that time of next week, whenever the test runs.
inline void TurnClockTo(PlayedGame& game, Weekday day, int hour, int minute)
{
    AwaitSeason(game);
    const Zelk::Base::DateTime now = Module().WallNow();
    const Zelk::Base::DateTime then = now.Date().AddDays(14 + int(day) - int(now.DayOfWeek())).AddMinutes(hour * 60 + minute);
    game.Command(Zelk::Base::Format(".talvor ileri {0}", int64_t(then.SecondsSince(now))));
    Module().RequestList();
    game.Settle();
}

}
