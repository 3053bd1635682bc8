/*
 * Opens the maps, the path finder and the village list in a running game, clicks on places and
 * rows, and reads back the journey, the marks or the notice that follows. The MapWindow fixture
 * shares one game and starts with the map open. The other tests build their own game, some with
 * the older interface or as on a phone. Live data such as tasks, team and clock are replaced by
 * functions that the tests supply.
 */
#include "Engine/Core/Time.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkScreenMsgs.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Settings/ZelkSettings.h"
#include "SelfTests/Hands.h"
#include "Stage/PlayedGame.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Map/ZelkW5FindPathUi.h"
#include "UI/Map/ZelkW5MapLive.h"
#include "UI/Map/ZelkW5MapNpcs.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Map/ZelkW5VillageUi.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/W5Kit/ZelkW5List.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Engine::Key;

namespace {

Vec2 OnScreen(const ZelkWorldMapUi& map, Vec2 world)
{
    // The projection counts from the corner of the picture, so that corner is added to get a point
    // in the rect's own coordinates, which ToScreen then turns into pixels.
    const Box& rect = *map.MapRect;
    return rect.ToScreen(Vec2{rect.Area().X, rect.Area().Y} + map.Projection().ToMap(world), rect.CanvasCamera());
}

TEST(WorldMap, AClickOnThePictureWalksThereInBothGenerations)
{
    for (const bool legacy : {true, false}) {
        PlayedGame game({.LegacyHud = legacy});
        const ZelkWorldMapUi& map = *game.Ui->WorldMap;
        game.Press(Key::M);
        game.Wait(0.5f);
        EXPECT_TRUE(map.HasMap());
        EXPECT_EQ(map.PlaceText, "Konum: Pınarbaşı (236, 110)");
        EXPECT_EQ(map.GateMarks.size(), 1u);
        game.Click(OnScreen(map, {190.2f, 124.2f}));
        EXPECT_EQ(map.LastGo, "yürünüyor → (190, 124)");
        game.Wait(0.3f);
        // Nobody can walk into the water, so the click yields a notice and no journey.
        game.Click(OnScreen(map, {66, 150}));    // the lake
        EXPECT_EQ(ZelkUiNotify::Recent().back().TextKey, "4182:H.36");
        game.Press(Key::Escape);
        game.Frame();
        EXPECT_FALSE(map.Open());
    }
}

struct MapWindow : testing::Test {
    PlayedGame Play;
    // Members are built in the order of their declaration, so Play must stand above Map: the
    // windows exist only once the game runs.
    ZelkW5MapWin& Map = *ZelkW5Windows::Instance->Find<ZelkW5MapWin>();

    MapWindow()
    {
        Play.Press(Key::M);
        Play.Wait(0.5f);
    }
};

TEST_F(MapWindow, TheFinderWalksOnlyInTheOwnScene)
{
    Play.Click(*Map.KindRect(3));
    Play.Click(*Map.RowRect(0));
    // This target is the yardstick for the end of the test: AutoPath must still aim at X 192 after
    // the click on a row of the foreign scene.
    EXPECT_EQ(Map.LastListGo, "yol → (192, 120)");

    Map.ShowWorld(true);
    // A locked scene only counts the click and leaves the world map open. The one clicked further
    // down does open, and its tooltip has to vanish along with the button under the pointer.
    Play.Click("W5Dunya/bn_jianshan");
    EXPECT_TRUE(Map.WorldOpen);
    EXPECT_EQ(Map.WorldLockedClicks, 1);
    Play.Point(*Map.WorldButtons.at(2)->MyNode().Find<Zelk::Engine::Ui::Box>());
    EXPECT_EQ(Map.Tip->Shown(), "Akgeyik Ovası");
    Play.Click("W5Dunya/bn_bailupingyuan");
    EXPECT_EQ(Map.Tip->Shown(), "");
    Play.Click(*Map.KindRect(0));
    EXPECT_EQ(Map.RowText(0), "Korucu Aybars");
    Play.Click(*Map.RowRect(0));
    EXPECT_EQ(ZelkUiNotify::Recent().back().Text, "Önce Akgeyik Ovası haritasına gitmelisin.");
    EXPECT_EQ(Map.Live->ObjShown, 0u);
    EXPECT_EQ(Play.Modules().AutoPath->Target->X, 192);
}

TEST_F(MapWindow, FiltersHideTheirMarks)
{
    using Kind = ZelkW5RadarObjs::Kind;
    ASSERT_GT(Map.Live->Count(Kind::Monster), 0u);
    ASSERT_GT(Map.Npcs->ShownOf(50), 0u);
    // The marks are visible at first, so the first round hides them and the second brings them
    // back, leaving the filters as they were. The setting says "hide", hence the opposite of on.
    for (const bool on : {false, true}) {
        Play.Click("W5HaritaSuzgec/CHECKBOX_GUAIWU");
        Play.Click("W5HaritaSuzgec/CHECKBOX_QIANZHUANG");
        Play.Frame();
        EXPECT_EQ(Map.Live->Count(Kind::Monster) > 0, on);
        EXPECT_EQ(Map.Npcs->ShownOf(50) > 0, on);
        EXPECT_EQ(Settings::ZelkSettings::GetBool("ui_HideQianZhuangNPCRaderMark"), !on);
    }
}

TEST_F(MapWindow, WhatLiesOffTheMapIsPointedAtFromItsEdge)
{
    // Two tasks lie in the scene on display, one in its middle and one far beyond the edge. The
    // third belongs to another scene and must not be counted.
    const ZelkW5MapLive::TaskPoints tasks{
        {.Scene = 31, .X = 160, .Z = 160, .Name = "Kuyu"}, {.Scene = 31, .X = 900, .Z = 110}, {.Scene = 1}};
    Map.Live->Tasks = [&] { return &tasks; };
    Map.Live->Team = [](int32_t, int32_t, auto& into) { into.push_back({.crid = 7, .pos = {-50, 160}}); };
    Play.Frame();
    ASSERT_EQ(Map.Live->TaskShown, 2u);
    EXPECT_EQ(Map.Live->TaskAt(0)->rect->Position(), Vec2());
    EXPECT_TRUE(Map.Live->TaskAt(1)->far);
    EXPECT_NEAR(Map.Live->TaskAt(1)->arrow->MyNode().Rotation().EulerAngles().Z, 270, 1);
    // Z 160 is the middle of the map, so the mate at X -50 keeps height 0 and is held at the left
    // edge, 313 units from the centre.
    EXPECT_EQ(Map.Live->TeamOf(7)->rect->Position(), (Vec2{-313, 0}));
    // The function above refers to a local variable while the window lives on in the fixture, so
    // it is taken away before that variable ends.
    Map.Live->Tasks = {};
}

TEST_F(MapWindow, AnEnemyOpensItsSceneForAMinuteUntilTheWindowIsDisposed)
{
    // The fixture opened the map, so M closes it here and the enemy's position is reported to a
    // closed window.
    Play.Press(Key::M);
    Play.Wait(0.5f);
    Map.ShowEnemyPos("Kara", 4, 100, 100);
    Play.Frame();
    EXPECT_EQ(Map.ListScene, 4);
    EXPECT_TRUE(Map.Live->EnemyShown());
    // The clock is put a minute ahead in place of waiting, and at exactly 60 seconds the mark is
    // gone.
    Map.Live->Clock = [] { return Systems::ZelkLink::Now() + 60; };
    Play.Frame();
    EXPECT_FALSE(Map.Live->EnemyShown());

    Map.Dispose();
    // After Dispose the window must no longer listen to the older map, so a change of scene there
    // may not fill the list again.
    const int32_t fills = Map.ListFills;
    Map.Legacy->ShowScene(1);
    EXPECT_EQ(Map.ListFills, fills);
    EXPECT_FALSE(Map.Legacy->ClickBlocked || Map.Legacy->SkinRect);
}

TEST_F(MapWindow, ThePowerPageOpensWithTheMapAndClosesWithIt)
{
    std::string heard;
    const auto listening = Map.PowerChanged.Subscribe([&](bool on) { heard += on ? "on " : "off "; });
    Map.PowerPage = Box::Create("Guc", Map.Rect());
    Play.Press(Key::M);
    Play.Wait(0.5f);
    Map.Legacy->Toggle();
    Map.ShowPower(true);
    Play.Frame();
    EXPECT_TRUE(Map.PowerOpen && !Play.Find("W5Harita/W5HaritaYan"));
    Play.Press(Key::M);
    Play.Frame();
    // Nobody calls ShowPower(false): the "off" comes from closing the map. The string also shows
    // that each change is reported once and in order.
    EXPECT_EQ(heard, "on off ");
}

TEST(FindPath, ARowWalksAndThePanelClosesWhenThePointerStaysAway)
{
    PlayedGame game;
    game.Until("built", [] { return bool(ZelkW5FindPathUi::Instance); });
    ZelkW5FindPathUi::Instance->Toggle();
    const ZelkW5FindPathUi& finder = *ZelkW5FindPathUi::Instance;
    game.Frame();
    game.Click(*finder.Radios->Rows()[0].rect);
    EXPECT_EQ(finder.RowText(0), "Bozkır Kurdu  Sv. 3");
    game.Click(*finder.ListRows->Rows()[0].rect);
    EXPECT_EQ(finder.LastGo, "yol → (192, 120)");
    // Six seconds over the panel do not count. Once the pointer is away it is still open after 4.5
    // seconds and closed after 5.5, so the limit lies between them.
    game.Wait(6);
    game.Point(Vec2{400, 400});
    game.Wait(4.5f);
    EXPECT_TRUE(finder.Shown());
    game.Wait(1);
    EXPECT_FALSE(finder.Shown());
}

TEST(FindPath, OnPhonesThePanelStaysUntilAJourneyBeginsOrATapBesideIt)
{
    PlayedGame game({.Phone = true});
    game.Until("built", [] { return bool(ZelkW5FindPathUi::Instance); });
    ZelkW5FindPathUi::Instance->Toggle();
    const ZelkW5FindPathUi& finder = *ZelkW5FindPathUi::Instance;
    game.Frame();
    game.Play(SelfTests::Hands::Tap(finder.Radios->Rows()[0].rect));
    // A finger leaves no pointer resting anywhere, so time alone must not close the panel here,
    // even after far longer than the limit on the desktop.
    game.Wait(20);
    EXPECT_TRUE(finder.Shown());
    game.Play(SelfTests::Hands::Tap(finder.ListRows->Rows()[0].rect));
    game.Frame();
    EXPECT_EQ(finder.LastGo, "yol → (192, 120)");
    EXPECT_FALSE(finder.Shown()) << "it lies over the hero";

    ZelkW5FindPathUi::Instance->Toggle();
    game.Frame();
    game.Play(SelfTests::Hands::Tap("Zipla"));
    game.Frame();
    EXPECT_FALSE(finder.Shown());
}

TEST(Village, AClickOnItsNameLeadsThereAndNoKeyGetsPast)
{
    PlayedGame game;
    const ZelkW5VillageUi& village = *ZelkW5VillageUi::Instance;
    game.Modules().ScreenMsgs->VillageCounts.Raise({120});
    EXPECT_FALSE(village.LineActive(1));
    game.Modules().ScreenMsgs->VillageCounts.Raise({120, 40});
    EXPECT_TRUE(village.LineActive(1));
    game.Wait(0.5f);
    EXPECT_EQ(std::tuple(village.StatusKind(0), village.StatusKind(1), village.StatusKind(2)), std::tuple(2, 1, 4));
    EXPECT_TRUE(village.RecommendShown(1) && village.LineHighlighted(1) && !village.RecommendShown(0));

    game.Press(Key::M);
    game.Press(Key::Escape);
    // Called with 1 as its second argument, the click moves nobody; the plain click below does.
    // The keys before it must neither open the map nor close the list.
    game.Click("W5Koy/PIC_Line2", 1);
    game.Settle();
    EXPECT_TRUE(village.Open() && !game.Ui->WorldMap->Open());
    game.Click("W5Koy/PIC_Line2");
    game.Until("moved", [&] { return game.Client->SceneId == 4 && !village.Open(); });
}

}
