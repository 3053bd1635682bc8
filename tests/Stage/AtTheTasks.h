/*
 * Brings a played game to a known time in the season and gives short access to its tasks, goals
 * and battle. AwaitTasks comes first: it waits for the season, turns the clock and asks the server
 * for fresh data. Finish, EnterBattle and JumpTo then act through chat commands instead of real
 * play.
 */
#pragma once

#include "Features/Season/ZelkTalvorBattle.h"
#include "Features/Season/ZelkTalvorCorps.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Game/Client/ZelkGameClient.h"
#include "Stage/AtTheEvents.h"
#include "UI/Season/ZelkW5LastStandUi.h"
#include "UI/Season/ZelkW5LoginPanel.h"
#include "UI/Season/ZelkW5TasksPanel.h"
#include "UI/Social/ZelkW5CorpsTasksPanel.h"
#include "UI/Social/ZelkW5GuildUi.h"

/// The season's tasks, the guild's goals and the last stand in a played game.
namespace AtTheTasks {

using AtTheEvents::Center;

// These accessors follow their pointers unchecked, so they may be used only once the module or
// window exists.
inline Zelk::UI::ZelkW5TalvorUi& Host() { return *Zelk::UI::ZelkW5TalvorUi::Instance; }
inline Zelk::Talvor::ZelkTalvorTasks& Tasks() { return *Zelk::Talvor::ZelkTalvorTasks::Get(); }
inline Zelk::Talvor::ZelkTalvorCorps& Goals() { return *Zelk::Talvor::ZelkTalvorCorps::Get(); }
inline Zelk::Talvor::ZelkTalvorBattle& Battle() { return *Zelk::Talvor::ZelkTalvorBattle::Get(); }
inline Zelk::UI::ZelkW5LastStandUi& BattleHud() { return *Zelk::UI::ZelkW5LastStandUi::Instance; }
inline Zelk::UI::ZelkW5CorpsTasksPanel& GoalsPanel() { return *Zelk::UI::ZelkW5GuildUi::Instance->TasksPanel; }

/// At that time of a week to come, so that no day turns by chance.
inline void AwaitTasks(PlayedGame& game, Zelk::Base::Weekday day = Zelk::Base::Weekday::Wednesday, int hour = 12, int minute = 0)
{
    // The clock goes first, so that the board and the calendar are asked for on the new day.
    AtTheEvents::TurnClockTo(game, day, hour, minute);
    Tasks().RequestBoard();
    Tasks().RequestCalendar();
    game.Wait(1.5f);
    Goals().RequestInfo();
    game.Settle();
}

// Task 12 becomes ".gorevpano ilerlet 12 1000".
inline void Finish(PlayedGame& game, uint16_t task) { game.Command(Zelk::Base::Format(".gorevpano ilerlet {0} 1000", task)); }

inline void EnterBattle(PlayedGame& game)    // for the red camp
{
    // He signs up for a camp before he enters.
    game.Command(".savas basvur kirmizi");
    game.Command(".savas gir");
    game.Until("the battle",
               [&] { return game.Client->MapLoaded && game.Client->Self && Battle().Active() && BattleHud().Visible(); });
}

inline void JumpTo(PlayedGame& game, int x, int z)
{
    game.Command(Zelk::Base::Format(".tp {0} {1}", x, z));
    game.Wait(2);
}

}
