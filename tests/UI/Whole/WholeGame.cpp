/*
 * Drives a running game through its menu, its settings tabs and the choices of the server's areas,
 * so that tests can look at what comes onto the screen. An action is done, the buttons that were
 * not there before count as what it brought, and the game is led back into the world before the
 * next one. OpenEverything clicks around in that at random, while ForAllThatOpens waits until the
 * screen is still and hands the new buttons to its caller.
 */
#include "UI/Whole/WholeGame.h"

#include "Base/Clock.h"
#include "Base/Random.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/W5Fx/ZelkW5FxWindow.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/ZelkGameUi.h"

#include <utility>

using namespace Zelk;

namespace WholeGame {

namespace {

using Engine::Ref;
using Engine::Ui::Button;

bool AnyOpens()
{
    return std::ranges::any_of(Engine::FindAll<UI::ZelkW5FxWindow>(), [](const auto& effect) { return effect->Busy(); });
}

void BackIntoTheWorld(PlayedGame& game)
{
    // What was done may have led to the character selection or to another map, so both are waited
    // out before anything else is tried.
    game.Settle();
    if (game.Client->Phase == Net::NetPhase::CharSelect)
        game.Enter();
    game.Until("the world", [&] { return game.Client->InTheWorld() && !game.Client->MapEntering(); });
}

std::vector<Ref<Button>> NewSince(const std::vector<Ref<Button>>& before)
{
    std::vector<Ref<Button>> shown = Engine::FindAll<Button>();
    std::erase_if(shown, [&](const Ref<Button>& button) { return std::ranges::count(before, button) > 0; });
    return shown;
}

/// Does something, and then clicks on whatever it has brought onto the screen.
void Explore(PlayedGame& game, Base::Random& dice, int32_t clicks, const std::function<void()>& action)
{
    // Taken once and not renewed: what a click opens counts as new as well, so later clicks wander
    // on into windows that earlier ones opened.
    const std::vector<Ref<Button>> before = Engine::FindAll<Button>();
    action();
    game.Wait(0.3f);
    // The way back into the world is made before the first click and after each one, even with no
    // clicks at all, so the next action starts from there.
    for (BackIntoTheWorld(game); clicks > 0; clicks--, BackIntoTheWorld(game)) {
        const std::vector<Ref<Button>> shown = NewSince(before);
        if (shown.empty())
            return;
        game.Click(*Engine::Ui::Box::Of(shown[size_t(dice.Range(0, int32_t(shown.size())))]->MyNode()));
    }
}

void Choose(Server::Player& player, const Server::Area::Rows::Choice& choice)
{
    // Only the first NPC of that kind is asked; when the player's world has none, nothing happens.
    for (Server::Npc* const npc : player.World.All<Server::Npc>())
        if (npc->What.ExcelId == choice.NpcId)
            return choice.Chosen(player, *npc);
}

constexpr std::string_view Contests[] = {"Arena", "Battlefield", "Occupations", "Sieges"};    // areas of the server

/// Their results would open over any later window.
void LetContestsEnd(PlayedGame& game)
{
    constexpr double battle = 130;    // seconds
    // Three skips of 130 seconds move the clock on by 390. The game runs for a moment after each,
    // so that it can act on what has run out before the next.
    for (int stage = 0; stage < 3; stage++) {
        game.Settle();    // a question that is still open would seem unanswered for too long
        Base::Clock::Skip(battle);
        game.Wait(0.3f);
    }
}

/// On a phone by a finger, which opens the menu first; where a window lies over it, and on a desktop, at once.
void PressOfMenu(PlayedGame& game, const Ref<Button>& button)
{
    const auto hud = UI::HudPlaces::Instance;
    const Ref<Engine::Ui::Box> box = Engine::Ui::Box::Of(button->MyNode());
    if (game.Ui->Mobile && hud->InRows(box) && !hud->MobileMenuOpen()) {
        Press(game, game.See("MenuDugmesi"));
        game.Wait(0.1f);
    }
    if (game.Ui->Mobile && IsOnTop(game, *box))
        Press(game, *box);
    else
        button->Clicked.Raise();
}

std::vector<Ref<Button>> MenuButtons(PlayedGame& game)
{
    const auto hud = UI::HudPlaces::Instance;
    const UI::ZelkMainHud& legacy = *game.Ui->MainHud;
    std::vector<Ref<Button>> buttons;
    for (const Ref<Engine::Ui::Box>& row :
         hud ? std::vector{hud->MenuRect(), hud->MenuExtraRect(), hud->RadarRect()}
             : std::vector<Ref<Engine::Ui::Box>>{&legacy.QuickBar->Rect(), &legacy.Radar->Rect()})
        std::ranges::copy(row->MyNode().All<Button>(), std::back_inserter(buttons));
    return buttons;
}

}

void OpenEverything(PlayedGame& game, int32_t clicks)
{
    Base::Random dice;
    for (const char* line : {".god 1", ".money 5000000", ".skills", ".item 412000 9", ".mob 12001 3", ".kill", ".state 13 60"})
        game.Command(line);
    for (const Ref<Button>& button : MenuButtons(game))
        Explore(game, dice, button->MyNode().Name == "BN_FUNC_12" ? 0 : 2 * clicks,    // the system menu would end the program
                [&] { button->Clicked.Raise(); });
    for (const auto& [name, area] : Server::Area::All())
        for (const auto& choice : area.Choices)
            Explore(game, dice, clicks, [&] { game.OnServer([&](Server::Player& player) { Choose(player, choice); }); });
    for (const Ref<Button>& button :
         clicks > 0 ? MenuButtons(game) : std::vector<Ref<Button>>())    // the clicks have closed some
        Explore(game, dice, 0, [&] { button->Clicked.Raise(); });
}

void ForAllThatOpens(PlayedGame& game, const std::function<void(const std::vector<Ref<Button>>& shown)>& look)
{
    // Waits one second and then takes up to twelve looks, a quarter of a second apart, before it
    // shows the caller what is new.
    const auto open = [&](const std::function<void()>& action) {
        const std::vector<Ref<Button>> before = Engine::FindAll<Button>();
        action();
        game.Wait(1);
        std::vector<Ref<Button>> shown = NewSince(before);
        // Some wait for the server's answer first, and what a battle brings comes at any time.
        for (int tries = 0; tries < 12; tries++) {
            game.Wait(0.25f);
            // The new look goes into shown and the one before it into last. The screen is at rest
            // when two looks in a row agree and no effect is busy; if that never happens, the last
            // look is handed over.
            const std::vector<Ref<Button>> last = std::exchange(shown, NewSince(before));
            if (shown == last && !AnyOpens())
                break;
        }
        look(shown);
        BackIntoTheWorld(game);
    };
    for (const Ref<Button>& button : MenuButtons(game))
        open([&] { PressOfMenu(game, button); });
    for (int32_t tab = 0; tab < UI::ZelkW5SettingsUi::TabCount; tab++)
        open([&] {
            game.Ui->Settings->ShowWin(true);
            // A tab that is not on offer is not chosen, but look is still called with whatever
            // opening the settings has brought.
            if (const auto settings = UI::ZelkW5SettingsUi::Instance; settings && settings->Tabs->Face(tab)->Active())
                settings->ShowTab(tab);
        });
    for (const auto& [name, area] : Server::Area::All())
        for (const auto& choice : area.Choices) {
            open([&] { game.OnServer([&](Server::Player& player) { Choose(player, choice); }); });
            if (std::ranges::count(Contests, name) > 0)
                open([&] { LetContestsEnd(game); });
        }
}

void Press(PlayedGame& game, const Engine::Ui::Box& piece)
{
    if (game.Ui->Mobile)
        game.Play(SelfTests::Hands::Tap(piece));
    else
        game.Click(piece);
}

bool IsOnTop(PlayedGame& game, const Engine::Ui::Box& piece)
{
    // The frame makes the hits below fit the present screen. Whoever calls this finds the pointer
    // moved.
    game.Point(piece);
    game.Frame();
    // The first canvas with a hit decides, and only its foremost graphic counts, which must belong
    // to the piece's node. With no hit at all the answer is no.
    for (const Engine::Ui::Canvas* canvas : Engine::Ui::Canvas::Drawn())
        if (const auto hits = canvas->HitsAt(Engine::Input::Mouse()); !hits.empty())
            return std::ranges::count(piece.MyNode().All<Engine::Ui::Graphic>(), Engine::Ref(hits.front())) > 0;
    return false;
}

}
