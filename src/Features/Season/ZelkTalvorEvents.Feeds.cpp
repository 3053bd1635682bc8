/*
 * Asks the server for the activity counts, the dungeon rows and the last match, and keeps the
 * latest readable answer of each. A refusal switches counts or dungeons off, so that their
 * requests are no longer sent. TickFeeds gives up lost requests and, once the server's day is
 * over, resets the day's numbers and asks again. Counts and dungeons each have their own DayTurn,
 * since their day ends arrive separately.
 */
#include "Features/Season/ZelkTalvorEvents.h"

namespace Zelk::Talvor {

using Base::Format;
using namespace Protocol::Game;

namespace {

// Returns a copy, which stays valid when the next answer clears the map.
template <typename Row>
std::optional<Row> Find(const std::map<uint16_t, Row>& rows, uint16_t key)
{
    const auto row = rows.find(key);
    return row == rows.end() ? std::nullopt : std::optional(row->second);
}

}

std::optional<TalvorActivityCount> ZelkTalvorEvents::TryCount(uint16_t group) const { return Find(Counts, group); }

std::optional<TalvorDungeonRow> ZelkTalvorEvents::TryDungeon(uint16_t scene) const { return Find(Dungeons, scene); }

bool ZelkTalvorEvents::RequestCounts()
{
    if (!Enabled() || CountsOff || _counts)
        return false;
    Ask(_counts, TalvorEventsOp::Counts, "talvor: katılım sayaçları");
    return true;
}

bool ZelkTalvorEvents::RequestDungeons()
{
    if (!Enabled() || DungeonsOff || _dungeons)
        return false;
    Ask(_dungeons, TalvorEventsOp::Dungeons, "talvor: zindan paneli");
    return true;
}

bool ZelkTalvorEvents::RequestLastMatch()
{
    // There is no off flag here: a refusal only sets MatchNone, and the match can be asked for
    // again.
    if (!Enabled() || _match)
        return false;
    Ask(_match, TalvorEventsOp::LastMatch, "talvor: son maç özeti");
    return true;
}

void ZelkTalvorEvents::OnCounts(const SPackMessage& m)
{
    _counts.AnsweredBy(m);
    if (m.Para1 != TalvorResult::Ok) {
        CountsOff = true;
        // Also sets the day end to 0, so TickFeeds stops following the day.
        NewDayForCounts();
        Ev(Format("14914 {{{0}}} → katılım sayaçları kapalı", m.Para1));
        return Raise();
    }
    const auto day = TalvorMessages::ParseActivityCounts(m);
    if (!day)
        return Unreadable(m);
    // Cleared only once the answer could be read, so a broken one leaves the old counts. If an
    // activity comes twice, its last row stays.
    Counts.clear();
    for (const Count& row : day->Rows)
        Counts[row.Activity] = row;
    CountsDayEnd = day->DayEndUnix;
    CountsVersion++;
    Ev(Format("14914: {0} etkinlik sayacı (istek {1}), gün sonu {2}", Counts.size(), m.Para2, CountsDayEnd));
    Raise();
}

void ZelkTalvorEvents::OnDungeons(const SPackMessage& m)
{
    _dungeons.AnsweredBy(m);
    if (m.Para1 != TalvorResult::Ok) {
        DungeonsOff = true;
        _dungeonsGood = false;
        // Has to be done here, because NewDayForDungeons keeps the rows.
        Dungeons.clear();
        NewDayForDungeons();
        Ev(Format("14915 {{{0}}} → zindan paneli verisi kapalı (eski panel)", m.Para1));
        return Raise();
    }
    const auto day = TalvorMessages::ParseDungeons(m);
    if (!day)
        return Unreadable(m);
    Dungeons.clear();
    for (const DungeonRow& row : day->Rows)
        Dungeons[row.Scene] = row;
    DungeonsDayEnd = day->DayEndUnix;
    _dungeonsGood = true;
    DungeonsVersion++;
    Ev(Format("14915: {0} zindan (istek {1}), gün sonu {2}", Dungeons.size(), m.Para2, DungeonsDayEnd));
    Raise();
}

void ZelkTalvorEvents::OnMatch(const SPackMessage& m)
{
    _match.AnsweredBy(m);
    // Rises for a refused or unreadable answer too.
    MatchVersion++;
    if (m.Para1 != TalvorResult::Ok) {
        MatchNone = true;
        Ev(Format("14916 {{{0}}} → son maç özeti yok", m.Para1));
        return Raise();
    }
    const auto match = TalvorMessages::ParseMatchSummary(m);
    if (!match)
        return Unreadable(m);
    LastMatch = std::make_shared<Match>(*match);
    // Para2 is 0 when the server sent the summary by itself.
    LastMatchPushed = m.Para2 == 0;
    LastMatchAt = Clock();
    MatchNone = false;
    Ev(Format("14916 {0}: tür {1}, sonuç {2}, kamp {3}, {4}–{5}, sıra {6}/{7}, puan {8}, {9}/{10}, NPC {11}, seri {12}, "
              "bayrak {13}, {14} ödül, ana şehre {15}",
              LastMatchPushed ? "itme" : Format("istek {0}", m.Para2), match->Kind, match->Result, match->Camp,
              match->MyCampScore, match->OtherCampScore, match->Rank, match->Total, match->Score, match->Kills, match->Deaths,
              match->Npc, match->Streak, match->Flags, match->Rewards.size(), match->ReturnUnix));
    MatchSummary.RaiseGuarded("Talvor.MatchSummary", *match, LastMatchPushed);
    Raise();
}

// Gives Turn once for each day end and AskAgain at most once after it. With a day end of 1000, 999
// gives Wait and 1000 gives Turn. If the answer still names 1000, it is Wait until
// TurnRetrySeconds have passed, then AskAgain once, then Wait.
ZelkTalvorEvents::DayTurn::Step ZelkTalvorEvents::DayTurn::Look(int64_t dayEnd, int64_t now)
{
    if (now < dayEnd)
        return Wait;
    if (std::exchange(TurnedFor, dayEnd) != dayEnd)
        return Turn;
    return now - dayEnd >= TurnRetrySeconds && std::exchange(AskedAgainFor, dayEnd) != dayEnd ? AskAgain : Wait;
}

void ZelkTalvorEvents::NewDayForCounts()
{
    Counts.clear();
    CountsDayEnd = 0;
    CountsVersion++;
}

void ZelkTalvorEvents::NewDayForDungeons()
{
    // The dungeons stay listed; only the day's number starts again.
    for (auto& [_, row] : Dungeons)
        row.Today = 0;
    // 0 means that no day end is known, so no turn is looked for until an answer brings one.
    DungeonsDayEnd = 0;
    DungeonsVersion++;
}

void ZelkTalvorEvents::TickFeeds()
{
    TimedOut(_counts);
    TimedOut(_match);
    // After one good answer a lost request is passed over quietly, and the rows held stay in use.
    if (TimedOut(_dungeons) && !_dungeonsGood) {
        DungeonsVersion++;    // a window that waits settles on the old panel
        Ev("14915 cevapsız → modern zindan penceresi yok (eski panel)");
        Raise();
    }

    const auto follow = [this](DayTurn& turn, int64_t dayEnd, auto newDay, auto request) {
        // The day end was passed by value, so newDay can set the member to 0 without changing this
        // step.
        const DayTurn::Step step = dayEnd > 0 ? turn.Look(dayEnd, ServerNow()) : DayTurn::Wait;
        if (step == DayTurn::Turn)
            (this->*newDay)();
        if (step != DayTurn::Wait)
            (this->*request)();
        // Asking again changes no data by itself, so only the turn is announced, after the reset
        // and the request.
        if (step == DayTurn::Turn)
            Raise();
    };
    follow(_countsTurn, CountsDayEnd, &ZelkTalvorEvents::NewDayForCounts, &ZelkTalvorEvents::RequestCounts);
    follow(_dungeonsTurn, DungeonsDayEnd, &ZelkTalvorEvents::NewDayForDungeons, &ZelkTalvorEvents::RequestDungeons);
}

}
