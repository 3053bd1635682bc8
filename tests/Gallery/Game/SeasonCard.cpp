/*
 * Stages the season card, the season ranks and the collection of titles, frames and badges. Play()
 * is the base of all the pages: it asks for the season's data, runs the commands that make
 * progress, and waits for the season window part to show. Open() and Collect() build on it with
 * their own commands, and OpenCollection() goes on from Collect() to the character window.
 */
#include "Features/Season/ZelkTalvorCollection.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Gallery/GamePage.h"
#include "Game/Client/ZelkGameClient.h"
#include "Server/Core/Player.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Character/ZelkW5CollectionPanel.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Season/ZelkW5SeasonWin.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/Season/ZelkW5TierLane.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/ZelkGameUi.h"

using namespace Zelk::UI;
using Gallery::GamePage;

namespace {

void Play(PlayedGame& game, std::initializer_list<const char*> commands)
{
    // Season and collection are both asked for before the commands run, so that the progress falls
    // on data already requested.
    Zelk::Talvor::ZelkTalvorSeason::Get()->RequestInfo();
    Zelk::Talvor::ZelkTalvorCollection::Get()->RequestInfo();
    for (const char* const command : commands)
        game.Command(command);
    // Instance is tested before Visible, because it may still be null while the interface is being
    // built.
    game.Until("the season", [] { return ZelkW5TalvorSeasonUi::Instance && ZelkW5TalvorSeasonUi::Instance->Visible; });
    game.Settle();
    // Cleared after settling, when the messages raised by the commands have come in, so they do
    // not cover the window.
    ZelkMsgBallUi::ClearFloating();
}

void Open(PlayedGame& game, int tab)
{
    // The same progress is made for whichever tab is opened, so the card, sources and ranks pages
    // show one and the same state.
    Play(game, {".kart xp 10400", ".sayac ekle BgWin 9", ".sayac ekle BgFlagCapture 20"});
    ZelkW5TalvorSeasonUi::Instance->Open(tab);
    game.Settle();
    game.Wait(1);
}

const GamePage locked("game-card-locked", [](PlayedGame& game) { Open(game, ZelkW5SeasonWin::TabCard); });
const GamePage sources("game-card-sources", [](PlayedGame& game) { Open(game, ZelkW5SeasonWin::TabSources); });
const GamePage ranks("game-card-ranks", [](PlayedGame& game) { Open(game, ZelkW5SeasonWin::TabRank); });

const GamePage claims("game-card-claims", [](PlayedGame& game) {
    // Given before Open(), so the card is drawn with it; the locked page shows the same tab
    // without this command.
    game.Command(".plat ver");
    Open(game, ZelkW5SeasonWin::TabCard);
    // The tab opened above holds the lane with these cells. Each claim settles before the next
    // click, so the second one meets an updated lane.
    for (const int tier : {9, 10}) {
        ZelkW5TalvorSeasonUi::Instance->Win->Lane->PlatCell(tier)->Click();
        game.Settle();
    }
    game.Wait(0.5f);
});

const GamePage pass("game-card-pass", [](PlayedGame& game) {
    game.Command(".plat dene");
    Open(game, ZelkW5SeasonWin::TabPlat);
});

const GamePage rankWindow("game-card-rank-window", [](PlayedGame& game) {
    Play(game, {".sayac ekle BgWin 40"});
    // The rank window is opened after the wins are counted, and its season tab is clicked once it
    // has had time to appear.
    game.Ui->Rank->Toggle();
    game.Wait(0.5f);
    ZelkW5RankUi::Instance->ClickSeasonTab();
    game.Settle();
    game.Wait(1);
});

void Collect(PlayedGame& game)
{
    // The order matters: frame 5 is given before it is chosen, and the counters are raised before
    // the badge is picked.
    Play(game, {".plat ver", ".sayac ekle BgFlagCapture 20", ".sayac ekle BgJoin 21", ".sayac ekle BgWin 9", ".cerceve ver 5",
                ".cerceve sec 5", ".rozet sec 1"});
}

void OpenCollection(PlayedGame& game, int sub)
{
    Collect(game);
    game.Press(Zelk::Engine::Key::C);
    // The character window needs this moment to open before Current() is used, and the collection
    // must be shown before one of its parts.
    game.Wait(0.5f);
    ZelkW5CharWin::Current()->ShowCollection();
    ZelkW5CharWin::Current()->Collection->ShowSub(sub);
    game.Settle();
    game.Wait(1);
}

const GamePage titles("game-collection-titles", [](PlayedGame& game) { OpenCollection(game, ZelkW5CollectionPanel::TabTitles); });
const GamePage frames("game-collection-frames", [](PlayedGame& game) { OpenCollection(game, ZelkW5CollectionPanel::TabFrames); });
const GamePage badges("game-collection-badges", [](PlayedGame& game) { OpenCollection(game, ZelkW5CollectionPanel::TabBadges); });

const GamePage world("game-collection-world",
                     [](PlayedGame& game) {
                         Collect(game);
                         // Ayla's id is read from her player on the server and handed to the menu,
                         // so she is selected without being searched for on the client.
                         game.OnServer([](Server::Player& ayla) { ZelkW5PlayerMenuUi::Instance->Select(ayla.Crid); }, "Ayla");
                         game.Wait(2);
                     },
                     {.Company = true});

}
