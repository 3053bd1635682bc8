/*
 * Brings the game into arenas, battles, sieges and rankings through chat commands, then opens the
 * window to be pictured. Every page passes through Commands, which sends the lines, waits for the
 * map and lets time pass with off-screen drawing switched off. Clicks and window calls stand
 * between calls of Commands, so they happen with graphics open again. The table at the end pairs
 * names with steps and options, and the legacy pages reuse the steps of the newer ones where they
 * can.
 */
#include "Engine/Render/Graphics.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/ZelkSystemSet.h"
#include "Gallery/GamePage.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Contest/ZelkReputeUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Contest/ZelkW5SiegeUi.h"
#include "UI/ZelkGameUi.h"

using namespace Zelk;
using namespace Zelk::UI;
using Gallery::GamePage;
using Gallery::Must;

namespace {

const PlayOptions Legacy{.LegacyHud = true}, AmongOthers{.Company = true};

// An empty list is of use too: it sends nothing but still waits, without drawing, for a window to
// catch up.
void Commands(PlayedGame& game, std::initializer_list<const char*> lines, float seconds = 1)
{
    using Engine::Graphics::Kind;
    // Remembered before closing, since the device is no longer a sure guide afterwards and Open
    // must run exactly when Close did.
    const bool inSoftware = Engine::Graphics::Device() == Kind::OffScreen;    // where drawing all these frames takes minutes
    if (inSoftware)
        Engine::Graphics::Close();
    for (const char* line : lines)
        game.Command(line);
    // A command may take the player to another map. Time is counted from when the player's figure
    // exists and the link is in the world again, so a slow change does not eat into the seconds.
    game.Until("the map", [&] { return game.Client->Self && game.Modules().Link.InWorld; }, 300);
    game.Wait(seconds);
    game.Settle();
    if (inSoftware)
        Engine::Graphics::Open(Kind::OffScreen);
}

void ArenaQuestion(PlayedGame& game)
{
    game.Command(".arena kayit");
    Must(game.Modules().Arena->WaitBoxClick());
    Commands(game, {}, 4);
}

void ArenaMatch(PlayedGame& game) { Commands(game, {".arena basla"}, 6); }

void ArenaResult(PlayedGame& game)
{
    // The match runs for 12 seconds before it is ended, and the result gets the default 1.
    Commands(game, {".arena basla"}, 12);
    Commands(game, {".arena bitir"});
}

void HonourShop(PlayedGame& game) { Commands(game, {".arena puan 1250", ".arena takas"}); }

void Report(PlayedGame& game)
{
    Commands(game, {".savas basvur kirmizi", ".savas gir"}, 4);
    // The two HUDs name the button differently, so this one function serves both report pages.
    game.Click(ZelkContestUi::ContestLegacy() ? "SavasSiralamaDugmesi" : "SavasAlani");
    Commands(game, {});
}

void PowerMap(PlayedGame& game)
{
    Commands(game, {".kusatma lonca Bozkır", ".kusatma sahip 86 ben", ".kusatma basla 86"});
    game.Ui->Contest->OpenPowerMap();
    Commands(game, {});
    // W5 may be null, as this also runs for the legacy city page; the hover is then left out.
    if (ZelkContestUi::W5())
        ZelkContestUi::W5()->SetHover(85);
}

void City(PlayedGame& game)
{
    // City builds on PowerMap: the map has to be open before a city on it can be clicked.
    PowerMap(game);
    game.Ui->Contest->CityClicked(83);
    Commands(game, {});
}

void SiegeResult(PlayedGame& game) { Commands(game, {".kusatma bitir 86 sal"}, 6); }

void Outcome(PlayedGame& game)
{
    Commands(game, {".kusatma basla 83", ".kusatma bitir 86 sal", ".kusatma basla 83"});
    game.Ui->Contest->CloseResult();
}

// Returns the steps of a page, with choose copied into them because they run long after this call
// has ended. choose picks what the rankings show and is called when the newer window exists.
auto Ranks(std::function<void(ZelkW5RankUi&)> choose)
{
    return [choose](PlayedGame& game) {
        game.Command(".itibar odul");
        game.Ui->Rank->Toggle();
        // This test also guards the legacy page, which passes an empty function: calling one would
        // throw, so there Instance has to be null.
        if (ZelkW5RankUi::Instance)
            choose(*ZelkW5RankUi::Instance);
        Commands(game, {}, 5);
    };
}

using RankPage = ZelkW5RankUi::Page;

// An entry without options plays with the defaults. The level page hands Ranks a function that
// does nothing, leaving the window as it opens.
const GamePage pages[] = {
    {"game-contest-arena-question", ArenaQuestion},
    {"game-contest-arena-match", ArenaMatch, AmongOthers},
    {"game-contest-arena-result", ArenaResult, {.Company = true, .Season = false}},
    {"game-contest-honour-shop", HonourShop},
    {"game-contest-report", Report, AmongOthers},
    {"game-contest-power-map", PowerMap},
    {"game-contest-city", City},
    {"game-contest-siege-result", SiegeResult},
    {"game-contest-victory", Outcome},
    {"game-contest-occupation", [](PlayedGame& game) { Commands(game, {".isgal lonca Bozkır", ".isgal bitir 0 saldiran"}); }},
    {"game-contest-master-exchange", [](PlayedGame& game) { Commands(game, {".itibar odul", ".itibar usta"}, 4); }},
    {"game-contest-ranks-level", Ranks([](ZelkW5RankUi&) {})},
    {"game-contest-ranks-arena", Ranks([](ZelkW5RankUi& ranks) {
         ranks.ClickRoot(RankPage::Sira, 1);
         ranks.ClickRules();
     })},
    {"game-contest-ranks-class", Ranks([](ZelkW5RankUi& ranks) {
         // From the outside in: the tab first, then a root on it, then a leaf under that root.
         ranks.ClickTab(RankPage::Sinif);
         ranks.ClickRoot(RankPage::Sinif, 0);
         ranks.ClickLeaf(0, 0);
     })},
    {"game-contest-ranks-guilds", Ranks([](ZelkW5RankUi& ranks) {
         ranks.ClickTab(RankPage::Veldran);
         ranks.ClickRoot(RankPage::Veldran, 1);
     })},
    {"game-contest-ranks-renown",
     Ranks([](ZelkW5RankUi& ranks) {
         ranks.ClickTab(RankPage::Pvp);
         ranks.ClickEnter();
     }),
     {.Season = false}},
    {"game-contest-legacy-arena", ArenaQuestion, Legacy},
    {"game-contest-legacy-exchange", HonourShop, Legacy},
    {"game-contest-legacy-report", Report, {.LegacyHud = true, .Company = true}},
    {"game-contest-legacy-city", City, Legacy},
    {"game-contest-legacy-siege-result", SiegeResult, Legacy},
    {"game-contest-legacy-ranks", Ranks({}), Legacy},
    {"game-contest-legacy-pet",
     [](PlayedGame& game) {
         // The window is toggled before the command, so it is already there when the pet is added.
         game.Ui->Contest->TogglePet();
         Commands(game, {".vippet add"}, 4);
     },
     Legacy},
    {"game-contest-legacy-repute",
     [](PlayedGame& game) {
         game.Ui->Repute->Toggle();
         Commands(game, {".itibar odul"}, 4);
     },
     Legacy},
};

}
