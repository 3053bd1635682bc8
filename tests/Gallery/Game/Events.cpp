/*
 * Stages the event screens for the gallery: the tabs of the event centre, a queue, two battle
 * results and the hell window. Page() wraps the steps of each one with the same start and end, so
 * the lambdas hold just what differs. They open a tab through Open(), run chat commands through
 * Play(), or call the window or module directly.
 */
#include "Engine/Render/Graphics.h"
#include "Engine/Ui/ScrollView.h"
#include "Gallery/GamePage.h"
#include "Stage/AtTheEvents.h"
#include "UI/Season/ZelkW5J71dUi.h"

using namespace Zelk;
using namespace Zelk::UI;
using namespace AtTheEvents;
using Gallery::GamePage;

namespace {

const PlayOptions Veteran{.Level = 32, .Company = true};

/// Plays without drawing, which in software takes minutes.
GamePage Page(std::string_view name, std::function<void(PlayedGame&)> play)
{
    // The steps are captured by copy because the page runs them after Page() has returned and its
    // parameter is gone.
    return {name,
            [play](PlayedGame& game) {
                using Engine::Graphics::Kind;
                // Remembered in a constant because Close() comes between its two uses, and the
                // reopening must match what was closed here.
                const bool inSoftware = Engine::Graphics::Device() == Kind::OffScreen;
                if (inSoftware)
                    Engine::Graphics::Close();
                // Items and clock are set before play(), so the steps already find the bag filled
                // and the time at Saturday 20:18.
                game.Command(".item 590411 2");
                TurnClockTo(game, Weekday::Saturday, 20, 18);
                play(game);
                game.Settle();
                game.Wait(3);
                // Drawing comes back only after the game has settled; the short wait below then
                // runs with the device open again.
                if (inSoftware)
                    Engine::Graphics::Open(Kind::OffScreen);
                game.Wait(0.1f);
            },
            Veteran};
}

void Open(int32_t tab) { ZelkW5TalvorUi::Instance->OpenCenter(tab); }

void Play(PlayedGame& game, std::initializer_list<const char*> commands)
{
    for (const char* const command : commands) {
        // Commands run one at a time with a wait of 6 after each, so the three of the news page
        // take 18 before its tab opens.
        game.Command(command);
        game.Wait(6);
    }
}

const GamePage today = Page("game-events-today", [](PlayedGame&) { Open(ZelkW5EventsWin::TabToday); });

const GamePage activities = Page("game-events-activities", [](PlayedGame& game) {
    Open(ZelkW5EventsWin::TabToday);
    Center().Select("o106");
    game.Wait(0.5f);
    game.See("Kartlar/Gorunum").Find<Engine::Ui::ScrollView>()->SetVerticalPosition(0.55f);
});

const GamePage week = Page("game-events-week", [](PlayedGame&) {
    Open(ZelkW5EventsWin::TabBattle);
    Center().ToggleNotifPop();
});

const GamePage news = Page("game-events-news", [](PlayedGame& game) {
    Play(game, {".takvim ac alan 5", ".ekstra ac 2 45", ".takvim ac arena"});
    Open(ZelkW5EventsWin::TabNews);
});

const GamePage queue = Page("game-events-queue", [](PlayedGame&) { Module().Join(1); });

const GamePage battle = Page("game-events-battle-result",
                             [](PlayedGame& game) { Play(game, {".savas basvur kirmizi", ".savas gir", ".savas kapat 1"}); });

const GamePage arena =
    Page("game-events-arena-result", [](PlayedGame& game) { Play(game, {".arena basla", ".arena", ".arena bitir"}); });

const GamePage hell = Page("game-events-hell", [](PlayedGame& game) {
    game.Command(".itibar reputation 4200");
    ZelkW5J71dUi::TryOpenHell(1);
});

}
