/*
 * Stages the HUD in use: a fight, many parts open at once, states with a walking mark, and the
 * mobile item menu. Fight() is a page in itself for both HUDs and also the first step of
 * EverythingOpen(), which then adds bars and menus on top. The table at the end joins the
 * functions to their names and options.
 */
#include "Features/Combat/ZelkCombat.h"
#include "Gallery/GamePage.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkClientObjBubble.h"
#include "UI/Hud/ZelkMobileItemMenu.h"
#include "UI/Hud/ZelkW5CountdownTips.h"
#include "UI/Hud/ZelkW5HudCast.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Hud/ZelkW5HudTarget.h"
#include "UI/Items/ZelkItemCell.h"

using namespace Zelk;
using Gallery::Must;
using namespace Zelk::UI;

namespace {

void Fight(PlayedGame& game)
{
    game.Command(".item 411000 12");
    game.Command(".mob 12001 3");
    game.Client->SendChat("Kurtlar köyün kapısında, yardım edin!", 1);
    // The monsters called above must have reached the client before the loop looks for them among
    // the Npcs.
    game.Settle();
    for (const auto& [crid, node] : game.Client->Npcs)
        if (const auto npc = node->Find<Game::ZelkNpc>(); npc->isMonster)
            game.Client->combat->SelectTarget(npc);
    game.Wait(0.5f);
    // Said last, after the wait, so that the bubble is still fresh when the page ends.
    ZelkClientObjBubble::Instance->Say(game.Client->combat->SelfCrid(), Markup("Hey!"));
}

void EverythingOpen(PlayedGame& game)
{
    Fight(game);
    const Ref<HudPlaces> hud = HudPlaces::Instance;
    const auto cast = ZelkW5HudCast::Instance;
    const auto chat = ZelkW5HudChat::Instance;
    const auto target = ZelkW5HudTarget::Instance;
    // Rank and cast are set through test values, so no enemy of that rank and no real gathering is
    // needed.
    target->TestRank = 5;
    cast->TestCast(ZelkUiText::T("W5.HUD.GATHERING"), 0.6f);
    ZelkW5CountdownTips::Instance->SetPinned(ZelkUiText::T("W5.TALVOR.ETK.M.NAME_SIEGE"), "12:00");
    // The mobile HUD has its own menu and chat buttons. It clicks those and leaves early, since
    // the steps below are meant for the other layout.
    if (hud->MobileMenuTop) {
        game.Click("MenuDugmesi");
        game.Click("GuvenliAlan/SohbetDugmesi");
        return;
    }
    game.Click("Oyuncu/PkKipi");
    chat->ShowChannelMenu(true);
    chat->ToggleChatGfx();
}

void StatesAndMarks(PlayedGame& game)
{
    for (const char* line : {".skills", ".state 3 90", ".state 4 600", ".state 13 20", ".item 470090 1"})
        game.Command(line);
    game.Wait(1);
    // The walk is requested after the states are applied, and the wait that follows leaves time
    // for both to show.
    Must(game.Client->RequestMoveTo(Game::Errand::Walk, {236, 0, 113.5f}));
    game.Wait(4);
}

void ItemMenu(PlayedGame& game)
{
    game.Command(".item 150001 1");
    game.Press(Engine::Key::B);
    // The bag needs time to open before its first cell, H0_0, can be found and handed to the menu.
    game.Wait(4);
    ZelkMobileItemMenu::Open(game.See("H0_0").Find<ZelkItemCell>());
}

const Gallery::GamePage pages[] = {{"game-hud-fight", Fight, {.Level = 3, .Company = true}},
                                   {"game-hud-open", EverythingOpen, {.Company = true}},
                                   {"game-hud-states", StatesAndMarks, {.Level = 1}},
                                   {"game-hud-item-menu", ItemMenu},
                                   {"game-hud-legacy", Fight, {.LegacyHud = true, .Company = true}}};

}
