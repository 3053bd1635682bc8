#include "Engine/Core/Input.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "UI/Activity/ZelkW5AutoKillUi.h"
#include "UI/Quests/QuestGame.h"
#include "UI/Trade/ZelkW5VipPetUi.h"
#include "UI/Whole/WholeGame.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Ui::Box;
using WholeGame::IsOnTop;

namespace {

Engine::Vec3 MiddleOf(const Box& box) { return (box.WorldCorners()[0] + box.WorldCorners()[2]) * 0.5f; }

/// Moves a window so that its middle is on the piece's.
void LayOver(Box& window, const Box& piece)
{
    const Engine::Node& parent = *window.MyNode().Parent();
    const Engine::Vec3 way = parent.ToLocal(MiddleOf(piece)) - parent.ToLocal(MiddleOf(window));
    window.SetPosition(window.Position() + Engine::Vec2{way.X, way.Y});
}

}

TEST(WhatLiesOnTop, AWindowCoversTheButtonsOfTheHud)
{
    const struct {
        bool Phone;
        std::vector<const char*> Pieces;
    } cases[] = {{false, {"VipEvcilDugmesi"}}, {true, {"VipEvcilDugmesi", "MenuDugmesi", "SohbetDugmesi", "Saldiri"}}};
    for (const auto& [phone, pieces] : cases) {
        PlayedGame game({.Phone = phone});
        game.Wait(2);
        UI::ZelkW5VipPetUi::Instance->Show();    // which raises its root, with the button
        UI::ZelkW5VipPetUi::Instance->Hide();
        const auto hunt = UI::ZelkW5AutoKillUi::Instance;    // the lowest window: it is built inside the HUD
        for (const char* name : pieces) {
            const Box& piece = game.See(name);
            EXPECT_TRUE(IsOnTop(game, piece)) << name;
            hunt->Toggle();
            game.Wait(1);
            LayOver(*hunt->Rect(), piece);
            EXPECT_FALSE(IsOnTop(game, piece)) << name << " shines through the window";
            hunt->Toggle();
            game.Wait(1);
        }
    }
}

TEST(WhatLiesOnTop, TheOfferOfAShortcutWaitsBehindATalk)
{
    PlayedGame game;
    const auto& guides = QuestGame::Guides(game);
    Skills::ZelkSkillBar::Instance->Assign(1, Skills::ZelkQuickKind::Item, 411000);    // else this key drinks any potion already
    QuestGame::TalkTo(game, QuestGame::Innkeeper, 240, 112);
    QuestGame::Say(game, {.Cmd = 13250, .Data = Protocol::Game::ArchiveExtensions::Pack(412000)});
    game.Wait(1);
    LayOver(*UI::ZelkW5DialogUi::Instance->WindowRect, *guides.ItemTipRect);
    EXPECT_FALSE(IsOnTop(game, *guides.ItemTipRect));
    game.Ui->Dialog->CloseNow();
    game.Wait(1);
    EXPECT_TRUE(guides.ItemTipShown() && IsOnTop(game, *guides.ItemTipRect));
}
