/*
 * Stages the quest windows: the log, the available quests, talks, a film and the guide tips.
 * Quests are taken by command and talks go through TalkTo(), while the bars and tips are triggered
 * by calling their handlers directly. Several functions serve both a modern and a legacy page.
 */
#include "Gallery/GamePage.h"
#include "UI/Quests/QuestGame.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5MovieScreenUi.h"

using namespace QuestGame;
using namespace Zelk::UI;
using Gallery::GamePage;

namespace {

void OpenLog(PlayedGame& game)
{
    for (const char* command : {".mtask 3001", ".mtask 15002", ".mtask 3002", ".mtask 20030"})
        game.Command(command);
    Tracker(game);
    game.Ui->Quests->Toggle();
    game.Wait(1);
}

void OpenAvailable(PlayedGame& game)
{
    game.Ui->Quests->Toggle();
    // The view is switched first, since 3002 is to be chosen among the available quests; no
    // command has taken it here.
    game.Ui->Quests->ShowAvailable(true);
    game.Ui->Quests->Select(3002);
    game.Wait(1);
}

void TalkToInnkeeper(PlayedGame& game)
{
    TalkTo(game, Innkeeper, 240, 112);
    game.Wait(1);
}

void TalkToMaster(PlayedGame& game)
{
    TalkTo(game, Master, 249, 132);
    game.Wait(1);
}

void TalkInClassicWindow(PlayedGame& game)
{
    // The choice is static and must be set before the window is destroyed, so that the one built
    // in its place finds it. Until() waits for that new window, because the talk needs it.
    ZelkW5DialogUi::ModernChoice = false;
    ZelkW5DialogUi::Instance->MyNode().DestroyNow();
    game.Until("built again", [] { return bool(ZelkW5DialogUi::Instance); });
    TalkToInnkeeper(game);
    // Clearing the choice returns to the default, so later talks in the same process are not held
    // to the classic window.
    ZelkW5DialogUi::ModernChoice.reset();
}

void TalkToElder(PlayedGame& game)
{
    // The quest is taken before the talk, so that the elder already has it to speak about.
    game.Command(".mtask 20020");
    TalkTo(game, Elder, 238, 166);
    game.Wait(1);
}

void PlayBars(PlayedGame& game)
{
    // The handler is called directly, so the bars show without a quest that asks for them.
    ZelkW5MovieScreenUi::Instance->OnRequest(60, 130, 7);
    game.Wait(1.5f);
}

void ShowAttackTips(PlayedGame& game)
{
    ZelkW5SvGuides& guides = Guides(game);
    guides.OnGuide(0, 0);
    guides.OnShortcutItem(412000);
    guides.ShowFirstTip(1);
    game.Wait(1);
}

void ShowMoveTips(PlayedGame& game)
{
    ZelkW5SvGuides& guides = Guides(game);
    guides.OnGuide(1, 0);
    guides.ShowFirstTip(6);
    game.Wait(1);
}

const GamePage pages[] = {
    {"game-quests-log", OpenLog},
    {"game-quests-available", OpenAvailable},
    {"game-quests-log-legacy", OpenLog, {.LegacyHud = true}},
    {"game-quests-talk", TalkToInnkeeper},
    {"game-quests-talk-figure", TalkToMaster},
    {"game-quests-talk-classic", TalkInClassicWindow},
    {"game-quests-talk-legacy", TalkToInnkeeper, {.LegacyHud = true}},
    {"game-quests-film", TalkToElder},
    {"game-quests-cinema", PlayBars},
    {"game-quests-guide-attack", ShowAttackTips},
    {"game-quests-guide-move", ShowMoveTips},
};

}
