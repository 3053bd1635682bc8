#pragma once

#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Judges.h"
#include "Stage/PlayedGame.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

/// What tests of the HUD do again and again.
namespace HudGame {

using namespace Zelk;
using namespace Zelk::UI;

inline ZelkW5Hud& Hud() { return *ZelkW5Hud::Instance; }

inline Ref<Game::ZelkNpc> SpawnMonster(PlayedGame& game)
{
    game.Command(".god");
    return game.SpawnMonster(2);
}

using Pieces = std::vector<std::pair<std::string, Ref<Box>>>;    // by what a failure calls them

/// None lies on another by more than `slack` pixels.
inline void ExpectApart(const PlayedGame& game, const Pieces& pieces, float slack = 1)
{
    std::vector<Engine::Rect> places;
    for (const auto& [name, piece] : pieces) {
        ASSERT_TRUE(piece) << name;
        const Engine::Rect at = ZelkW5Mobil::ScreenRect(piece, game.Ui->UiCamera());
        for (size_t i = 0; i < places.size(); i++)
            EXPECT_TRUE(SelfTests::Judges::AreClear(at, places[i], slack)) << name << " lies on " << pieces[i].first;
        places.push_back(at);
    }
}

/// All are seen, and no pixel of one lies on another.
inline void ExpectApart(const PlayedGame& game, Vec2 screen, const std::vector<Ref<Box>>& boxes)
{
    Pieces pieces;
    for (const Ref<Box>& piece : boxes) {
        const std::string name = piece->MyNode().Name + Base::Format(" at {0}", screen.X);
        const Engine::Rect at = ZelkW5Mobil::ScreenRect(piece, game.Ui->UiCamera());
        EXPECT_TRUE(piece->MyNode().Active()) << name;
        EXPECT_TRUE(at.X >= 0 && at.Y >= 0 && at.Right() <= screen.X && at.Top() <= screen.Y) << name;
        pieces.emplace_back(name, piece);
    }
    ExpectApart(game, pieces, 0);
}

}
