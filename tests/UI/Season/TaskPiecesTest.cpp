/*
 * Checks the small pieces behind the season's windows without a running game: how amounts, tasks,
 * calendar pages and the battle's card are put into words, and how the ring and the wall of the
 * zone are built. Inputs sit mostly in tables beside the expected result, chosen at the points
 * where the rule changes. The language is shared by the whole process and drawn nodes outlive
 * their variables, so the tests that touch them put them back or destroy them at the end.
 */
#include "Engine/Render/Mesh.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Ui/Quads.h"
#include "Features/Season/TalvorCollectionData.h"
#include "Features/Season/TalvorData.h"
#include "Features/Season/ZelkLastStandWall.h"
#include "Protocol/Game/Season/TalvorSeasonMessages.h"
#include "UI/Season/LastStandTexts.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/ZelkW5LoginPanel.h"
#include "UI/Season/ZelkW5ZoneGraphic.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using namespace Zelk::Talvor;

TEST(TaskPieces, RewardsAreWrittenShortly)
{
    // The edge lies where rounding to one decimal would give 1000: 999'949 is still 999,9 bin,
    // while 999'950 moves up to 1 mn. A decimal of zero is left out.
    const std::pair<int64_t, const char*> numbers[] = {{999, "999"},
                                                       {1500, "1,5 bin"},
                                                       {999'949, "999,9 bin"},
                                                       {999'950, "1 mn"},
                                                       {2'000'000, "2 mn"}},
                                          money[] = {{12'345, "1A 23G"}, {10'000, "1A"}, {250, "2G"}, {99, "99B"}};
    for (const auto& [value, text] : numbers)
        EXPECT_EQ(ZelkW5RewardCell::Short(value), text);
    // 10'000 copper make one A and 100 make one G, so 12'345 is 1A 23G and the remaining 45 are
    // dropped. The smallest unit appears when there is nothing larger, as with 99.
    for (const auto& [copper, text] : money)
        EXPECT_EQ(ZelkW5RewardCell::ShortMoney(copper), text);
    // The item with id 0 is passed over, and the count 0 of item 7 is read as 1. An item goes
    // before money as the main reward.
    const TalvorRewardDef reward{.money = 5, .items = {{0, 3}, {7, 0}}};
    EXPECT_EQ(ZelkW5RewardCell::Main(&reward), (ZelkW5RewardCell::Entry{ZelkW5RewardCell::Kind::Item, 7, 1}));
}

TEST(TaskPieces, WhatTheFilesNameHasItsWordsInEnglish)
{
    const Protocol::Game::TalvorSeasonInfo first{.SeasonId = 1, .State = 1};
    // A function, so that the same three texts are built anew in whichever language is set when it
    // is called.
    const auto shown = [&] {
        return TalvorSeasonTexts::Names(&first).Name + " / " + TalvorCollectionData::NameOf(2001) + " / "
               + ZelkW5RewardCell::ShortMoney(12'345);
    };
    EXPECT_EQ(shown(), "Ejderin Uyanışı / Bayraktar / 1A 23G");
    ZelkUiText::SetLanguage("en");
    // The letter G changes its meaning with the language: 1A 23G becomes 1G 23S.
    EXPECT_EQ(shown(), "The Dragon Wakes / Standard-Bearer / 1G 23S");
    // Other tests compare Turkish words, so the default has to come back. The checks above are
    // EXPECTs, which go on after a failure and still reach this line.
    ZelkUiText::SetLanguage(ZelkUiText::Default);
}

TEST(TaskPieces, TasksAreNamedByWhatTheyCount)
{
    // Event 11 counts minutes: 120 is written as 2 hours, but 90 is no whole hour and stays in
    // minutes. An argument without words of its own falls back to the general sentence, and an
    // unknown event to the task's number.
    const struct {
        uint8_t Event;
        uint16_t Arg;
        uint32_t Target;
        const char* Name;
    } cases[] = {{1, 0, 1, "Oyuna gir"},     {1, 0, 5, "5 gün oyuna gir"},      {3, 3, 2, "2 halka görevi bitir"},
                 {3, 4, 2, "2 görev bitir"}, {11, 0, 120, "2 saat oyunda kal"}, {11, 0, 90, "90 dakika oyunda kal"},
                 {40, 0, 1, "Görev 77"}};
    for (const auto& c : cases)
        EXPECT_EQ(TalvorTaskTexts::Name({77, 1, c.Event, c.Arg, c.Target}), c.Name);
    // Progress is cut off at the target, so 200 of 90 is shown as 90/90.
    EXPECT_EQ(TalvorTaskTexts::Progress({.Event = 11, .Target = 90, .Progress = 200}), "90/90 dk");
    EXPECT_EQ(TalvorTaskTexts::ChestResult(3, 1500), "Haftalık puanın yetmiyor; 1.500 puan gerekli.");
    // Codes that have no message give an empty text; joined together, a single word from one of
    // the three would make the check fail.
    EXPECT_EQ(TalvorTaskTexts::Result(1) + TalvorTaskTexts::Result(9) + TalvorTaskTexts::CalResult(6), "");
}

TEST(TaskPieces, TheCalendarShowsThePageOfToday)
{
    using Page = ZelkW5LoginPanel::Page;
    // Pages have 30 days here. Day 7 is on page 0; day 45 is on page (45 - 1) / 30 = 1, at place
    // 45 - 30 = 15. All zeros give the first day of the first page instead of a division by zero.
    EXPECT_EQ(ZelkW5LoginPanel::LoginPage(7, 3, 30), (Page{0, 1, 1, 7}));
    EXPECT_EQ(ZelkW5LoginPanel::LoginPage(45, 31, 30), (Page{1, 2, 31, 15}));
    EXPECT_EQ(ZelkW5LoginPanel::LoginPage(0, 0, 0), (Page{0, 1, 1, 1}));
}

TEST(LastStandPieces, TheCardTellsTheFlagAndNoNameBringsTags)
{
    // The name carries a size tag on purpose: it has to appear letter by letter and must not
    // change the look of the card.
    LastStandState state{.Phase = 2,
                         .ShrinkEndUnix = 100,
                         .Flag = FlagState::Carried,
                         .Carrier = 9,
                         .CarrierCamp = 2,
                         .CarrierName = "<size=99>A",
                         .FlagTimeUnix = 70,
                         .ScoreRed = 12345};
    const auto [score, flag, phase] = LastStandTexts::Card(&state, 40, 1, true);
    EXPECT_EQ(score.Shown(), "Kızıl Ordu 12.345  –  0 Mavi Ordu");
    EXPECT_EQ(flag.Shown(), "Bayrak: <size=99>A (Mavi Ordu)");
    // The shrinking ends at 100 and it is 40 now, which leaves 60 seconds, written 01:00. The new
    // flag below comes at 70, so it shows 00:30.
    EXPECT_EQ(phase.Shown(), "Evre 2/3 · alan daralıyor 01:00");
    EXPECT_TRUE(LastStandTexts::Card(&state, 40, 1, false).Flag.Empty());
    state.Flag = FlagState::Delivered;
    state.CarrierCamp = 0;
    EXPECT_EQ(LastStandTexts::Card(&state, 40, 1, true).Flag.Shown(), "Yeni bayrak 00:30");
}

TEST(LastStandPieces, TheRingHasAsManyDashesAsFitAndNoMore)
{
    const Ref<Box> box = Box::Create("Alan", {});
    const Ref<ZelkW5ZoneGraphic> zone = box->Add<ZelkW5ZoneGraphic>();
    // The numbers fit one dash for every 12 units of the circumference: 2π · 191 is about 1200 and
    // gives 100, 2π · 100 is about 628 and gives 52. A small ring still gets 12, a huge one stops
    // at 2048, and 0 or NAN draws none. The next ring is left out when it is negative or, as with
    // 99.6 in 100, nearly the same.
    const struct {
        float Radius, Next;
        int32_t Dashes;
        bool NextDrawn;
    } cases[] = {{0, -1, 0, false},       {10, -1, 12, false},     {191, 99, 100, true},
                 {100, 99.6f, 52, false}, {1e9f, -1, 2048, false}, {NAN, -1, 0, false}};
    for (const auto& c : cases) {
        Engine::Ui::Quads quads;
        zone->Set({}, c.Radius, {}, c.Next);
        zone->Draw(quads);
        EXPECT_EQ(std::pair(zone->LastDashes, zone->LastNext), std::pair(c.Dashes, c.NextDrawn)) << c.Radius;
        // Bounds the whole drawing, even for a radius of 1e9.
        EXPECT_LT(quads.Count(), 10'000u);
    }
    box->MyNode().DestroyNow();
}

TEST(LastStandPieces, TheWallFollowsOnlyWhatCanBeSeen)
{
    int32_t samples = 0;
    // The ground is as high as x and counts how often it is asked, so the test can tell new
    // heights from reused ones.
    const auto wall = ZelkLastStandWall::Create([&](float x, float) { return samples++, x; });
    wall->Segments = 8;
    // A move of 0.01 changes nothing. At 0.5 the mesh is rebuilt from the heights already known;
    // at 1 the ground is asked again, 17 more times.
    const struct {
        float X;
        int32_t Rebuilds, Samples;
    } moves[] = {{0, 1, 17}, {0.01f, 1, 17}, {0.5f, 2, 17}, {1, 3, 34}};
    for (const auto& move : moves) {
        wall->Set({move.X, 0}, 100);
        EXPECT_EQ(std::pair(wall->Rebuilds, samples), std::pair(move.Rebuilds, move.Samples)) << move.X;
    }
    const Engine::MeshData& mesh = wall->MyNode().Find<Engine::MeshRenderer>()->Mesh()->Data();
    // 17 columns with a foot and a top each, although 8 segments were asked for: 16 steps and one
    // column that closes the ring.
    ASSERT_EQ(mesh.Vertices.size(), 34u);
    // The last column stands at x = 1 + 100 = 101, where the ground is 101 high too; its foot is 2
    // lower, so no gap shows beneath the wall.
    EXPECT_EQ(mesh.Vertices[32], (Vec3{101, 99, 0})) << "it closes, and its foot is sunk";
    EXPECT_EQ(mesh.Uv[33], (Vec2{45, 1}));
    wall->MyNode().DestroyNow();
}
