/*
 * Feeds ZelkTalvorBattle hand-made server messages and checks which requests it sends, which state
 * it builds and what the LastStandRules functions read out of that state. The fixture owns the
 * time, so the module's clocks stand still until a test moves them, while the rules take their
 * moment as a plain argument. Tests enter map 57 before they inject a state, because one heard on
 * map 31 is ignored.
 */
#include "Features/Season/LastStandRules.h"
#include "Features/Season/ZelkTalvorBattle.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Talvor;
using namespace Zelk::Protocol::Game;
using Base::Vec2;

namespace {

struct LastStand : testing::Test, TestData::ModuleLink {
    LastStand()
    {
        // Both clocks derive from now: Clock counts from 0, and NowSource gives the same moment as
        // Unix time, so a state heard before any Pass is heard at 1000.
        battle.Clock = [this] { return now; };
        battle.NowSource = [this] { return 1000 + int64_t(now); };
    }
    void Pass(float seconds) { battle.Tick(now += seconds); }
    // Returns a plain pointer into battle.State, which a later message may replace. Take it anew
    // after the next Hear, or hold a copy of State as the flag test does.
    const LastStandState* Hear(const TalvorBattleState& state)
    {
        battle.Inject(TalvorMessages::BattleState(0, state));
        return battle.State.get();
    }

    float now = 0;
    ZelkTalvorBattle battle{Link};
};

}

TEST_F(LastStand, IsAskedForOnlyOnTheBattlefield)
{
    EnterWorld(31);
    Pass(2);
    EXPECT_FALSE(Hear({.Phase = 1}));
    EnterWorld(57);
    Pass(1);
    Pass(9);
    // The first request has gone unanswered by now, so entering 57 again must not send a second
    // one.
    EnterWorld(57);
    Pass(2);
    EXPECT_EQ(TakeSent(), "19911 {1, 1, 0}");
    EXPECT_EQ(battle.Avail, TalvorAvail::Disabled);

    battle.Inject(TalvorMessages::Flag(TalvorFlagEvent::Spawned, 0, 0, 1, 2));
    EXPECT_EQ(TakeSent(), "19911 {1, 2, 0}") << "a flag tells that there is one after all";
    Hear({.Phase = 1});
    EXPECT_TRUE(battle.Active());
    EnterWorld(31);
    EXPECT_FALSE(battle.State || battle.FlagSeen);
}

TEST_F(LastStand, EndsWithTheBattleThatOneHadQueuedFor)
{
    constexpr int64_t listed = 5000, start = listed + 600, end = start + 1800;
    ZelkTalvorEvents events{Link};
    events.Clock = [this] { return now; };
    // battle is built from the link alone, so the list of activities is published through this
    // static pointer.
    ZelkTalvorEvents::Current = &events;
    events.Inject(TalvorMessages::Events(0, {.ServerNowUnix = listed,
                                             .Activities = {{.Id = 1,
                                                             .Kind = TalvorActivityKind::Battlefield,
                                                             .State = TalvorActivityState::QueueOpen,
                                                             .StartUnix = start,
                                                             .EndUnix = end}}}));
    EXPECT_EQ(battle.SessionEnd(), 0);
    // The list paired local time 0 with server time 5000. Now it is 5700, between the start at
    // 5600 and the end at 7400, so the end is known.
    now += 700;
    EXPECT_EQ(battle.SessionEnd(), end);
}

TEST_F(LastStand, TheZoneShrinksFromWhereItWasReported)
{
    using enum LastStandRules::Line;
    std::string phases;
    const auto heard =
        battle.PhaseChanged.Subscribe([&](uint8_t from, uint8_t to) { phases += Base::Format("{0}>{1} ", from, to); });
    EnterWorld(57);
    // Phase 0 is the wait before the zone moves: its end also becomes the time of the flag, and
    // nobody counts as outside, not even at x 900 with a radius of 400.
    const LastStandState* s = Hear({.Radius = 400, .TargetRadius = 200, .PhaseEndUnix = 1030});
    EXPECT_EQ(LastStandRules::Countdown(s, 1010), (LastStandRules::Count{Wait, 20}));
    EXPECT_EQ(s->FlagTimeUnix, 1030);
    EXPECT_FALSE(LastStandRules::Outside(s, 1010, {900, 0}));

    s = Hear({.Phase = 2, .CenterX = 256, .CenterZ = 64, .Radius = 200, .TargetRadius = 100, .PhaseEndUnix = 1100});
    // Shrinking runs evenly from the moment of hearing, 1000, to the phase end, 1100: at 1050 half
    // of the way from 200 to 100 is done, which gives 150. Times before and after are held at the
    // two ends.
    for (const auto& [time, radius] : {std::pair{990, 200}, {1050, 150}, {1200, 100}})
        EXPECT_FLOAT_EQ(LastStandRules::Zone(s, time).Radius, float(radius)) << time;
    EXPECT_EQ(LastStandRules::Countdown(s, 1040), (LastStandRules::Count{Shrink, 60}));
    EXPECT_EQ(LastStandRules::Countdown(s, 1100), (LastStandRules::Count{Done, 0}));
    EXPECT_EQ(LastStandRules::DamagePct(s), 4);
    // This point is 174 from the centre and beyond the radius of 150, yet it is spared, while {96,
    // 64} at 160 is not. The final phase below ends that exception.
    const Vec2 nearRedCamp{82, 64};
    EXPECT_FALSE(LastStandRules::Outside(s, 1050, nearRedCamp));
    EXPECT_TRUE(LastStandRules::Outside(s, 1050, {96, 64}));

    s = Hear({.Phase = 4, .CenterX = 256, .CenterZ = 64, .Radius = 100, .TargetRadius = 60});
    EXPECT_TRUE(LastStandRules::IsFinal(s) && LastStandRules::Outside(s, 1050, nearRedCamp));
    // The final zone already stands at its target radius, so the way back in is 174 - 60 = 114.
    EXPECT_FLOAT_EQ(LastStandRules::DistanceIn(s, 1050, nearRedCamp), 114);
    EXPECT_EQ(LastStandRules::PhaseShown(s), 3);
    EXPECT_EQ(LastStandRules::Countdown(s, 1050), (LastStandRules::Count{Final, -1}));
    EXPECT_EQ(phases, "0>2 2>4 ");

    Hear({.Phase = LastStandPhase::Over});
    EXPECT_EQ(Hear({.Phase = 1, .PhaseEndUnix = 1200})->PhaseCount, 3) << "the next battle has as many phases as this one";
}

TEST_F(LastStand, FlagEventsMakeANewState)
{
    using enum LastStandRules::FlagLine;
    EnterWorld(57);
    Hear({.Phase = 1, .PhaseEndUnix = 1100, .FlagState = 5});
    // Holding the state keeps it alive past the events below; it must still read as Spawning at
    // the end, so an event may not write into a state already handed out.
    const auto first = battle.State;
    const struct {
        uint16_t Event;
        uint32_t By;
        LastStandRules::FlagLine Line;
        bool OnField;
    } cases[] = {{1, 0, Center, true},     {2, SelfCrid, Mine, true}, {3, SelfCrid, Ground, true}, {2, 9, Carried, true},
                 {4, 9, Delivered, false}, {7, 9, Delivered, false},  {5, 0, Center, true},        {6, 0, Gone, false}};
    // The events build on one another. The z of the position is the event number, so a position
    // left over from the previous event would show.
    for (const auto& c : cases) {
        battle.Inject(TalvorMessages::Flag(c.Event, 2, c.By, 10, c.Event));
        EXPECT_EQ(LastStandRules::FlagOf(battle.State.get(), SelfCrid), c.Line) << c.Event;
        EXPECT_EQ(LastStandRules::FlagPos(battle.State.get()), c.OnField ? std::optional(Vec2{10, float(c.Event)}) : std::nullopt)
            << c.Event;
    }
    EXPECT_EQ(LastStandRules::FlagOf(first.get(), SelfCrid), Spawning);
}

TEST_F(LastStand, WildNumbersAreTamed)
{
    EnterWorld(57);
    const LastStandState* const s = Hear({.Phase = 1,
                                          .CenterX = NAN,
                                          .CenterZ = -1e30f,
                                          .Radius = 1e30f,
                                          .TargetRadius = -5,
                                          .PhaseEndUnix = INT64_MIN,
                                          .FlagX = INFINITY,
                                          .RedScore = -1});
    // NaN and infinity become 0, while finite values are clamped: -1e30 to -4096, 1e30 to 4096,
    // and a negative radius to 0.
    EXPECT_EQ((std::array{s->Cx, s->Cz, s->R, s->Nr, s->Fx}), (std::array<float, 5>{0, -4096, 4096, 0, 0}));
    EXPECT_EQ(s->ScoreRed, 0u);
}
