/*
 * Plays the real game into states of season tasks, login calendar, guild tasks and the shrinking
 * battle, and leaves the wanted window or scene standing for the picture. The helpers set up
 * progress through commands and requests; the page functions call them first and open the window
 * afterwards, so it shows the finished state. Unseen wraps the play functions of the table and
 * keeps the software device closed while they run.
 */
#include "Engine/Render/Graphics.h"
#include "Gallery/GamePage.h"
#include "Stage/AtTheTasks.h"
#include "UI/Season/ZelkW5LoginPopup.h"

using namespace Zelk;
using namespace Zelk::UI;
using namespace AtTheTasks;
using Base::Format;
using Gallery::GamePage;

namespace {

/// Plays without drawing, which in software would take minutes.
auto Unseen(void (*play)(PlayedGame&))
{
    // The device is looked at when the page plays, not when it is registered. Under --interface it
    // is still closed at that point, so this function neither closes nor opens it and leaves that
    // to the caller.
    return [play](PlayedGame& game) {
        using Engine::Graphics::Kind;
        const bool inSoftware = Engine::Graphics::Device() == Kind::OffScreen;
        if (inSoftware)
            Engine::Graphics::Close();
        play(game);
        // This time passes undrawn as well. With the 0.35 seconds that follow every play, the
        // picture is taken about 1.15 seconds after the last step, so a passing sight such as the
        // banner has to last that long.
        game.Wait(0.8f);
        if (inSoftware)
            Engine::Graphics::Open(Kind::OffScreen);
    };
}

void Earn(PlayedGame& game, uint16_t task)
{
    Finish(game, task);
    Tasks().ClaimTask(task);
    game.Settle();
}

// Leaves one daily task claimed, one finished but unclaimed and two at two thirds, so a target of
// 9 stands at 6. The indexes need at least four daily tasks, hence the wait for them at the start.
void DoSomeTasks(PlayedGame& game)
{
    AwaitTasks(game);
    const auto daily = Tasks().Tasks(1);
    Earn(game, daily[0].Id);
    Finish(game, daily[1].Id);
    for (const auto& task : {daily[2], daily[3]})
        game.Command(Format(".gorevpano ilerlet {0} {1}", task.Id, task.Target * 2 / 3));
    for (const uint16_t task : {101, 103, 104, 105, 106})
        Earn(game, task);
    game.Command(".gorevpano ilerlet 102 135");
    Tasks().ClaimChest(0);
    game.Settle();
}

void LogInForSomeDays(PlayedGame& game)    // and miss one
{
    AwaitTasks(game);
    // With a length of 30 and today being 10 this gives 21 days, and 10 + 21 = 31 is day 1 of the
    // following round.
    const int32_t toFirstDay = Tasks().Cal->Length - Tasks().Cal->Today + 1;
    // The claim comes before the jump. After the first jump the claims fall on days 1, 2, 3, 5, 6,
    // 7 and 8, and the last jump ends on day 11.
    for (const int32_t days : {toFirstDay, 1, 1, 2, 1, 1, 1, 3}) {
        Tasks().ClaimLogin(Tasks().Cal->Today, false);
        game.Command(Format(".talvor ileri {0}", days * 86400));
        // The next turn claims for Cal->Today, so the calendar has to be asked for again after the
        // clock has moved.
        Tasks().RequestCalendar();
        Tasks().RequestBoard();
        game.Settle();
    }
}

void WorkForTheGuild(PlayedGame& game)
{
    AwaitTasks(game);
    for (const uint8_t slot : {5, 6}) {
        Goals().Take(slot);
        game.Settle();
    }
    game.Command(".loncagorev yuva 5");
    game.Command(".loncagorev ilerlet 170");
}

void ShrunkZone(PlayedGame& game)
{
    EnterBattle(game);
    game.Command(".god");
    game.Command(".daralma hiz 20");
    game.Until("the last shrinking", [] { return Battle().State->Phase == 3; });
    // Waits while the faster setting still holds; the zone goes on at setting 1 afterwards.
    game.Wait(2.2f);
    game.Command(".daralma hiz 1");
}

const PlayOptions WithCompany{.Company = true};

// WithCompany stands above this table because objects in one file are initialised in the order
// they are written.
const GamePage pages[] = {
    {"game-tasks-daily", Unseen([](PlayedGame& game) {
         DoSomeTasks(game);
         Host().OpenCenter(ZelkW5TalvorUi::TasksTab);
     })},
    {"game-tasks-weekly", Unseen([](PlayedGame& game) {
         DoSomeTasks(game);
         Host().OpenCenter(ZelkW5TalvorUi::TasksTab);
         Center().TasksPanel->Select(2);
     })},
    {"game-tasks-calendar", Unseen([](PlayedGame& game) {
         LogInForSomeDays(game);
         Host().OpenCenter(ZelkW5TalvorUi::LoginTab);
     })},
    {"game-tasks-calendar-small", Unseen([](PlayedGame& game) {
         LogInForSomeDays(game);
         Host().LoginPopup->Open();
     })},
    {"game-tasks-guild", Unseen([](PlayedGame& game) {
         WorkForTheGuild(game);
         ZelkW5GuildUi::Instance->OpenTasks();
     }),
     WithCompany},
    {"game-tasks-cards", Unseen([](PlayedGame& game) {
         WorkForTheGuild(game);
         game.Command(".item 590411 1");
         game.Command(".takvim ac alan");
         AtTheEvents::Module().Join(1);
         game.Until("the ready check", [] { return AtTheEvents::Module().ReadyActivity != 0; });
         game.Wait(7);
     }),
     WithCompany},
    {"game-tasks-stand-begins", Unseen([](PlayedGame& game) {
         EnterBattle(game);
         JumpTo(game, 252, 251);
         game.Until("the banner", [] { return BattleHud().BannerShown(); });
     })},
    {"game-tasks-stand-outside", Unseen([](PlayedGame& game) {
         ShrunkZone(game);
         game.Command(".god");
         game.Command(".bayrak al");
         // With R at 30 this is 256 - 30 - 14 = 212, which lies 14 further from 256 than R
         // reaches. R is read after the shrinking, so the jump fits the zone as it is then.
         JumpTo(game, 256, int(256 - Battle().State->R - 14));
     })},
    {"game-tasks-stand-map", Unseen([](PlayedGame& game) {
         ShrunkZone(game);
         JumpTo(game, 220, 210);
         game.Press(Engine::Key::M);
     })},
    {"game-tasks-stand-fight", Unseen([](PlayedGame& game) {
         EnterBattle(game);
         game.Command(".god");
         JumpTo(game, 250, 248);
         game.Wait(66);
     }),
     WithCompany},
};

}
