/*
 * Checks the pure rules behind the HUD: static functions get hand-made tables of input and their
 * answers are compared, with no game running. The boundary cases carry the meaning, so a changed
 * expectation is a changed rule. Only the test of names needs shared state, the loaded game texts.
 */
#include "Game/Texts/ZelkTexts.h"
#include "TestData/SampleClient.h"
#include "UI/Hud/ZelkAgonalFx.h"
#include "UI/Hud/ZelkBuffStrip.h"
#include "UI/Hud/ZelkK7Ui.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkMobileItemMenu.h"
#include "UI/Hud/ZelkW5ChatGfxPanel.h"
#include "UI/Hud/ZelkW5HudTarget.h"
#include "UI/Hud/ZelkW5RadarObjs.h"
#include "UI/Hud/ZelkW5RadarTasks.h"
#include "UI/Hud/ZelkW5TriggerUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Engine::Rect;

TEST(HudRules, OnlyOpenStepsOfAQuestGivePoints)
{
    // Done picks the step: with 1 the first is skipped, and of steps parted by !~ only the second
    // counts. Text before the first bar group gives nothing. A scene of -1 becomes the third
    // argument, 7; "5.5" loses its dot and reads 55; a number too large stops at INT32_MAX, and a
    // missing one is 0.
    const struct {
        const char* Text;
        uint8_t Done;
        ZelkW5RadarTasks::Points Points;
    } cases[] = {
        {"|||go &<0014(-1,120,340)&>", 0, {{7, 120, 340}}},
        {"|||&<0014（12，5.5，7）&>", 0, {{12, 55, 7}}},
        {"&<0014(1,2,3)&>|||nothing", 0, {}},
        {"|||&<0014(1,2,3)&>|||&<0014(1,4,5,9)&>", 1, {{1, 4, 5}}},
        {"|||a!~&<0014(1,2,3)&>!~&<0014(1,4,5)&>", 1, {{1, 2, 3}}},
        {"|||&<0014(1,99999999999999999999,", 0, {{1, float(INT32_MAX), 0}}},
    };
    for (const auto& each : cases)
        EXPECT_TRUE(ZelkW5RadarTasks::Analyze(each.Text, each.Done, 7) == each.Points) << each.Text;

    // Twenty tags in one step, of which 16 are kept.
    std::string many = "|||";
    for (int i = 0; i < 20; i++)
        many += "&<0014(1,2,3)&>";
    EXPECT_EQ(ZelkW5RadarTasks::Analyze(many, 0, 7).size(), 16u);
}

TEST(HudRules, ATriggerShowsOnTheStepIntoTheFirstCircle)
{
    // The first two rows share a circle of radius 5 and differ in the item, 100 or 200. The third
    // also asks for quest 9.
    const std::vector<ZelkW5TriggerUi::Row> rows{
        {0, 1, 31, 10, 10, 5, 100, -1}, {1, 1, 31, 10, 10, 5, 200, -1}, {2, 1, 31, 50, 50, 5, 100, 9}};
    const auto line = [&](Vec2 from, Vec2 to, int32_t held, int32_t quest = 0) {
        const auto row = ZelkW5TriggerUi::Find(
            rows, 31, from, to, [=](int32_t id) { return id == held; }, [=](int32_t id) { return id == quest; });
        return row ? row->Line : -1;
    };
    EXPECT_EQ(line({4, 10}, {5, 10}, 100), 0) << "onto the edge";
    EXPECT_EQ(line({5, 10}, {6, 10}, 100), -1) << "from the edge";
    EXPECT_EQ(line({4, 10}, {6, 10}, 200), -1) << "the second row is never asked";
    EXPECT_EQ(line({40, 50}, {50, 50}, 100), -1) << "without its quest";
    EXPECT_EQ(line({40, 50}, {50, 50}, 100, 9), 2);
}

TEST(HudRules, NpcsAreMarkedByTheirIcon)
{
    using Kind = ZelkW5RadarObjs::Kind;
    for (const auto& [icon, kind] :
         {std::pair{-1, Kind::None}, {0, Kind::Npc}, {1, Kind::Shop}, {10, Kind::Boss}, {12, Kind::Shop}, {13, Kind::Npc}})
        EXPECT_EQ(ZelkW5RadarObjs::UnitKind(false, false, false, false, false, icon, -1, true, false), kind) << icon;
}

TEST(HudRules, ANameThatEndsInTheSeparatorIsWhole)
{
    Game::ZelkTexts::EnsureLoaded(TestData::SampleClient());    // they have the separator
    // Cutting behind the separator would leave "Yrd·" empty.
    for (const auto& [name, shown] : {std::pair{"Han·Boran", "Boran"}, {"Yrd·", "Yrd·"}, {"Boran", "Boran"}})
        EXPECT_EQ(ZelkW5HudTarget::NpcName(name), shown);
}

TEST(HudRules, ThresholdsOfTimesModesAndHealth)
{
    // Parts round up: 125 seconds are 2.08 minutes and read 3d.
    for (const auto& [seconds, text] : {std::pair{59.2f, "60"}, {60.0f, "1d"}, {125.0f, "3d"}, {-1.0f, ""}})
        EXPECT_EQ(ZelkBuffStrip::TimeText(seconds), text);
    // 0x06 holds 2 and 4, and the lower wins; 0x40 counts as no mode, like 0.
    for (const auto& [wire, mode] : {std::pair{0x104, 4}, {0x06, 2}, {0x40, 1}, {0, 1}, {0x20, 32}})
        EXPECT_EQ(ZelkK7Ui::ShownModeOf(uint16_t(wire)), mode) << wire;
    for (const auto& [hp, shown] : {std::pair{19.0f, true}, {20.0f, false}, {0.5f, false}})
        EXPECT_EQ(ZelkAgonalFx::ShouldShow(hp, 100, 20), shown) << hp;
}

TEST(HudRules, FortyEmoticonsFillAPage)
{
    // Eight columns 32 apart and five rows 30 apart: the 40th lies at 5 + 7 * 32 = 229 and 33 + 4
    // * 30 = 153.
    const std::vector<ZelkChatGfx::Row> rows(41, {.Width = 24, .Height = 24});
    const auto pages = ZelkW5ChatGfxPanel::LayOut(rows, {5, 33, 264, 152});
    ASSERT_EQ(pages.size(), 2u);
    EXPECT_TRUE((pages[0][8].At == Vec2{5, 63}));
    EXPECT_TRUE((pages[0].back().At == Vec2{229, 153}));
    EXPECT_TRUE((pages[1][0].At == Vec2{5, 33}));
}

TEST(HudRules, PanelsKeepClearOfThePadAndOfTheCell)
{
    const Rect pad[] = {{600, 0, 100, 100}, {800, 0, 100, 100}};    // the first is in the way only once the second is passed
    // Passing the second rect puts the right edge at 792, so the panel spans 592 to 792 and meets
    // the first; 600 - 8 is the answer.
    EXPECT_EQ(ZelkMobileHud::ClearRight(950, 200, 20, 80, pad, 8), 592);
    EXPECT_EQ(ZelkMobileHud::ClearRight(950, 200, 120, 180, pad, 8), 950);

    const Rect safe{0, 0, 1000, 700}, cell{500, 300, 40, 40};
    const auto place = [&](const Rect& taken) { return ZelkMobileItemMenu::PlaceClear(safe, cell, taken, {260, 200}); };
    // The answer is the left edge and the middle of the height: 500 - 12 - 260 = 228.
    EXPECT_TRUE((place(cell) == Vec2{228, 320}));
    // No room on the left, so it goes right: 540 + 12.
    EXPECT_TRUE((place({100, 300, 440, 40}) == Vec2{552, 320}));
    // Neither side has room, so it goes above, centred on the cell: 340 + 12 + 100 = 452.
    EXPECT_TRUE((place({100, 300, 800, 40}) == Vec2{390, 452}));
    EXPECT_FALSE(place({100, 100, 800, 500}));
}
