#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkScreenMsgs.h"
#include "Game/Settings/ZelkSettings.h"
#include "Stage/PlayedGame.h"
#include "UI/Kit/ZelkGameUi.h"
#include "UI/Kit/ZelkUiNotify.h"
#include "UI/Map/ZelkW5FindPathUi.h"
#include "UI/Map/ZelkW5MapLive.h"
#include "UI/Map/ZelkW5MapNpcs.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Map/ZelkW5VillageUi.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/W5Kit/ZelkW5List.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Engine::Key;

namespace {

Vec2 OnScreen(const ZelkWorldMapUi& map, Vec2 world)
{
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
        game.Click(OnScreen(map, {66, 150}));    // the lake
        EXPECT_EQ(ZelkUiNotify::Recent().back().TextKey, "4182:H.36");
        game.Press(Key::Escape);
        game.Frame();
        EXPECT_FALSE(map.Open());
        EXPECT_EQ(game.Failures(), std::vector<std::string>());
    }
}

TEST(Village, OnlyAnOpenOneCanBeChosenAndNoKeyGetsPast)
{
    PlayedGame game;
    const ZelkW5VillageUi& village = *ZelkW5VillageUi::Instance;
    game.Modules().ScreenMsgs->VillageCounts.Raise({120, 40});
    game.Wait(0.5f);
    EXPECT_EQ(std::tuple(village.StatusKind(0), village.StatusKind(1), village.StatusKind(2)), std::tuple(2, 1, 4));
    EXPECT_TRUE(village.RecommendShown(1) && village.LineHighlighted(1) && !village.RecommendShown(0));

    game.Press(Key::M);
    game.Press(Key::Escape);
    game.Click("W5Koy/Status3");
    game.Click("W5Koy/PIC_Line2", 1);
    game.Settle();
    EXPECT_TRUE(village.Open() && !game.Ui->WorldMap->Open());
    game.Click("W5Koy/PIC_Line2");
    game.Until("moved", [&] { return game.Client->SceneId == 4 && !village.Open(); });
}

}
