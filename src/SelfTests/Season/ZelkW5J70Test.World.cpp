/*
 * Plays the scenario steps that reach beyond the season card: the guide page, another player in
 * the world, the collection, the login calendar, the task reroll and the depot. Where a step needs
 * server data it injects a prepared message, waits for the UI to take it in, then checks texts,
 * states and the requests sent, and takes screenshots. The steps are coroutines that use the
 * module and window pointers set up by Steps, and they count on the pass state left by earlier
 * steps. Calendar leaves its window open for Reroll, which closes it.
 */
#include "SelfTests/Season/ZelkW5J70Test.h"
#include "Features/Trade/ZelkDepot.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Season/TalvorMessages.h"
#include "Protocol/Game/Season/TalvorProfileMessages.h"
#include "SelfTests/Hands.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Character/ZelkW5CollectionPanel.h"
#include "UI/Guide/ZelkW5GuideStage.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/Guide/ZelkW5GuideWin.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5LoginPanel.h"
#include "UI/Season/ZelkW5LoginPopup.h"
#include "UI/Season/ZelkW5ProfileFrame.h"
#include "UI/Season/ZelkW5TalvorCollectionUi.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Season/ZelkW5TasksPanel.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Contains;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5Ui::Up;

namespace {

// Has to differ from the player's own id, 2129424385, because the ring checks look up both
// characters side by side.
constexpr uint32_t Passer = 2129424386;
// Must equal the Frame and Badge values that PassOf sends. The rings are compared with PassFrame,
// and the collection step looks up its cells by both ids.
constexpr uint16_t PassFrame = 4, PassBadge = 10;

// Reply data for the collection. Frames run from 1 to 5 and badges from 1 to 10, and in each list
// id 1 and the pass item are owned: frames 1 and 4, badges 1 and 10. The rest stay unowned, so the
// lists show both kinds.
TalvorCollectionInfo Catalogue()
{
    TalvorCollectionInfo info;
    info.Plat = true;
    info.Collection = 5;
    info.Titles = {{.Id = 2001, .Owned = true}, {.Id = 2002, .Owned = true}, {.Id = 2011, .Owned = true}};
    for (uint16_t id = 1; id <= 5; id++)
        info.Frames.push_back({id, id == 1 || id == PassFrame});
    for (uint16_t id = 1; id <= 10; id++)
        info.Badges.push_back({id, id == 1 || id == PassBadge});
    return info;
}

}

// Checks the guide page in both states. With on false, the body must hold the W5.REHBER.OFF text
// and the show button must be missing; with on true, both are reversed. The callers close the
// season window first, so finding it shown after the click proves that the button opened it.
Routine ZelkW5J70Test::Guide(bool on, std::string shot)
{
    const auto guide = UI::ZelkW5GuideUi::Instance;
    const auto win = guide->Win;
    guide->Open("plat");
    co_await Seconds(0.6);
    const std::string body = SeasonStage::Plain(win->BodyText()), off = SeasonStage::Plain(UI::ZelkUiText::T("W5.REHBER.OFF"));
    Check(SeasonStage::Reads(win->TitleText(), "PLAT üyelik") && Contains(body, off) == !on && win->ShowShown() == on,
          Format("rehber PLAT sayfası ({0}): «{1}»", on ? "açık" : "kapalı", win->TitleText()));
    // Expected in both states, so the page has to carry these numbers even after the server has
    // answered Unavailable. The 10 and 50 match what PassOf sends.
    Check(Contains(body, "+%10") && Contains(body, "%50") && Contains(body, "60 dakikalık")
              && Contains(body, SeasonStage::Plain(UI::TalvorPlatTexts::T("HOW"))),
          "değerler veriden (+%10, %50, 60 dk), PLAT sekmesiyle aynı «yönetici verir; satış yakında» satırı");
    if (on) {
        // The demo is moved to a fixed point instead of being waited for, and one frame passes
        // before its state is read.
        win->Stage->Seek(1, 0.7f);
        co_await Frames(1);
        Check(win->Stage->HasDemo() && win->Stage->Anim == "plat" && win->Stage->StepCount() == 3, "«plat» gösterimi 3 adım");
    }
    CheckTexts(win->Win->Rect());
    co_await Shot(shot);
    if (on) {
        win->ClickShow();
        co_await Seconds(0.8);
        Check(_win->IsShown() && _win->Tab() == _win->TabPlat, "rehber «Göster» → Sezon Kartı «PLAT» sekmesi");
        co_await Shot(shot + "_goster");
        _win->Win->Close();
    }
    win->Close();
    co_await Seconds(0.3);
}

// Runs while the pass from Given is still active, so the player's own ring can be checked together
// with the stranger's.
Routine ZelkW5J70Test::OnOthers()
{
    constexpr const char* name = "Şükrüye";
    // The request comes first because the reply must carry its id.
    _collection->RequestInfo();
    _collection->Inject(TalvorProfileMessages::Collection(0, _collection->LastRequestId(), Catalogue()));
    const auto init = std::make_shared<Net::SoldierInitData>();
    init->IdCard = 900702;
    init->PlayerName = name;
    init->Profession = Protocol::Game::Profession(2);
    init->Level = 40;
    // The passer-by stands 2.6 and 0.6 units away, and its destination equals its position, so it
    // stays in place for the screenshot.
    init->PosX = init->DestX = Here().X + 2.6f;
    init->PosZ = init->DestZ = Here().Y + 0.6f;
    Inject(Net::PlayerObjectEvent{.Crid = Passer, .Init = init});
    co_await Frames(2);
    // Sent once the character exists. The zeros with the pass flag set describe a pass holder
    // without a chosen frame, whose ring must fall back to frame 4.
    _collection->Inject(TalvorProfileMessages::Look(Passer, 0, 0, true));
    co_await Seconds(0.7);
    const auto looks = UI::ZelkW5TalvorCollectionUi::Instance;
    Check(UI::ZelkW5PlatPanel::PlatFrameId() == PassFrame && looks->RingOf(Passer) == PassFrame
              && looks->RingOf(_season->Link.SelfCrid) == PassFrame,
          Format("çerçevesiz PLAT oyuncular: ad levhasında PLAT halkası ({0} {1}, kendim {2})", name, looks->RingOf(Passer),
                 looks->RingOf(_season->Link.SelfCrid)));
    const auto menu = UI::ZelkW5PlayerMenuUi::Instance;
    menu->Select(Passer);
    co_await Seconds(0.5);
    Check(_plat->TargetChipShown(), "oyuncu hedef çerçevesinde PLAT çipi (14952 PLAT)");
    co_await Shot("07_dunya_hedef");
    menu->Deselect();
    co_await Frames(1);
}

// Opens and closes the character window with the same toggle, so the window must be closed on
// entry. It injects nothing itself: frame 4 and badge 10 are listed thanks to the catalogue that
// OnOthers fed in.
Routine ZelkW5J70Test::Collection()
{
    auto* const window = UI::ZelkW5CharWin::Current();
    client->ui->Items->ToggleEquip();
    co_await Seconds(0.7);
    window->Tabs->Select(window->TabCollection);
    co_await Frames(2);
    const auto panel = window->Collection;
    panel->ShowSub(panel->TabFrames);
    co_await Frames(2);
    panel->SelectFrame(PassFrame);
    co_await Frames(2);
    const auto* const frame = panel->CellOf(PassFrame);
    // The cell pointer is tested first, here and in the message, so a missing frame becomes a
    // failed check instead of a null access.
    Check(frame && frame->Frame->Animated() && panel->PreviewFrame->Animated() && !frame->StateText().empty(),
          "PLAT çerçevesi listede, hareketli, «" + (frame ? frame->StateText() : "") + "»");
    co_await Shot("08_koleksiyon");
    panel->ShowSub(panel->TabBadges);
    co_await Frames(2);
    panel->SelectBadge(PassBadge);
    co_await Frames(2);
    Check(panel->CellOf(PassBadge), "rozetler: PLAT rozeti listede");
    co_await Shot("08b_rozet");
    client->ui->Items->ToggleEquip();
    co_await Seconds(0.4);
}

// Sets up a day whose free reward is taken and whose pass reward is open, claims that reward and
// feeds in the reply.
Routine ZelkW5J70Test::Calendar()
{
    TalvorLoginInfo calendar;
    calendar.ServerNowUnix = _module->Now();
    calendar.Cycle = 1;
    calendar.Length = 30;
    calendar.Today = 2;
    // The cycle began 90000 s (25 h) ago and the day ends in 82800 s (23 h). Together that is 48
    // h, which agrees with Today being 2.
    calendar.CycleStartUnix = _module->Now() - 90000;
    calendar.DayEndUnix = _module->Now() + 82800;
    // Bit masks with day 1 in the lowest bit. 3 marks days 1 and 2 as taken on the free path,
    // while 1 marks just day 1 on the pass path, so day 2 still has one reward to claim.
    calendar.Claimed = 3;
    calendar.PlatClaimed = 1;
    calendar.Plat = true;
    _events->RequestList();
    _events->Inject(TalvorMessages::Events(_events->LastRequestId(), {.ServerNowUnix = _module->Now()}));
    _tasks->RequestCalendar();
    _tasks->Inject(TalvorTaskMessages::Calendar(0, _tasks->LastRequestId(), 0, calendar));
    co_await Frames(1);
    const auto ui = UI::ZelkW5TalvorUi::Instance;
    ui->OpenCenter(ui->LoginTab);
    co_await Seconds(0.7);
    const auto panel = ui->Center->LoginPanel;
    Check(panel->ClaimShown() && panel->ClaimOn()
              && SeasonStage::Plain(panel->TodayCaption()) == Up(UI::TalvorPlatTexts::T("CAL_TODAY_PLAT", 2)),
          "ücretsiz alındı → «" + panel->TodayCaption() + "», düğme «PLAT ödülünü al»");
    // Both clicks fall into the same frame, and the second must be swallowed while the first is
    // unanswered. The count may therefore rise by one, and the data must be day 2 followed by 1
    // for the pass path.
    const int32_t before = SeasonStage::Sent(*_tasks, TalvorTasksOp::LoginClaim);
    panel->ClickClaim();
    panel->ClickClaim();
    co_await Frames(1);
    Check(SeasonStage::Sent(*_tasks, TalvorTasksOp::LoginClaim) == before + 1 && _tasks->Sent.back().Data == "\x02\x01",
          "iki tık → tek 19912 {5} {gün 2, plat 1}");
    // Adding day 2 turns the mask from 1 into 3. The reply carries the id of the claim just sent.
    calendar.PlatClaimed = 3;
    _tasks->Inject(TalvorTaskMessages::Calendar(0, _tasks->Sent.back().Id, 2, calendar));
    co_await Frames(2);
    Check(panel->Cell(2)->PlatTickShown() && panel->Cell(1)->PlatTickShown() && !panel->ClaimShown()
              && !panel->DoneText().empty(),
          "PLAT ✓ hücrelerde, düğme kalktı");
    co_await Shot("09_takvim");
}

// Needs the center window that Calendar left open, and follows one reroll from the button through
// the confirmation to the new task.
Routine ZelkW5J70Test::Reroll()
{
    constexpr uint16_t running = 2, claimed = 1, weekly = 101, fresh = 4, any = 0xFFFF;
    const auto center = UI::ZelkW5TalvorUi::Instance->Center;
    TalvorBoardInfo board;
    board.ServerNowUnix = _module->Now();
    board.DayKey = 20261123;
    board.DayEndUnix = _module->Now() + 82800;
    board.WeekKey = 202648;
    board.WeekEndUnix = _module->Now() + 432000;
    // One row for each case: a daily task at 18 of 60, a claimed daily one and a weekly one at 2
    // of 5. The reroll button belongs on the first. That entry must stay at index 0, since it is
    // replaced there further down.
    board.Tasks = {{running, TalvorTaskPeriod::Daily, TalvorEventCode::MonsterKill, any, 60, 18},
                   {claimed, TalvorTaskPeriod::Daily, TalvorEventCode::Login, any, 1, 1, TalvorTaskState::Claimed},
                   {weekly, TalvorTaskPeriod::Weekly, TalvorEventCode::Login, any, 5, 2}};
    _tasks->RequestBoard();
    _tasks->Inject(TalvorTaskMessages::Board(0, _tasks->LastRequestId(), 0, board));
    center->ShowTab(center->TabTasks);
    co_await Seconds(0.4);
    const auto panel = center->TasksPanel;
    // Looks the row up on each call because the board changes during the step. A missing row also
    // gives false, so the negative checks test separately that the row exists.
    const auto offered = [&](uint16_t task) { return panel->Row(task) && panel->Row(task)->RerollShown(); };
    Check(offered(running) && panel->Row(claimed) && !offered(claimed), "«Yenile» yalnız süren görevde (alınmışta yok)");
    panel->Select(TalvorTaskPeriod::Weekly);
    co_await Frames(2);
    Check(panel->Row(weekly) && !offered(weekly), "haftalık görevde «Yenile» yok");
    panel->Select(TalvorTaskPeriod::Daily);
    co_await Frames(2);
    co_await Shot("09b_yenile");

    // Open requests are answered before the counters are read, so that the later comparisons
    // measure the reroll alone.
    AnswerIfAsked(true);
    const int32_t rerolls = SeasonStage::Sent(*_tasks, TalvorTasksOp::Reroll), asked = Asked(TalvorSeasonOp::Plat);
    const int32_t fallbacks = UI::ZelkW5TalvorPlatUi::RerollFallbacks;
    co_await Hands::Click(panel->Row(running)->reroll->Rect());
    co_await Frames(1);
    co_await ShotWithNotices("09c_yenile_onay");
    Check(UI::ZelkMsgBallUi::AnswerPending(true), "«Yenile» → onay sorusu");
    co_await Frames(1);
    Check(SeasonStage::Sent(*_tasks, TalvorTasksOp::Reroll) == rerolls + 1, "onay → tek 19912 {3}");
    // Task 4 takes the place of task 2 and is already marked as rerolled.
    board.Tasks[0] = {fresh, TalvorTaskPeriod::Daily, TalvorEventCode::Gather, any, 10, 0, 0, /*Rerolled*/ true};
    _tasks->Inject(TalvorTaskMessages::Board(0, SeasonStage::LastId(*_tasks, TalvorTasksOp::Reroll), running, board));
    co_await Push({.Has = true, .Rerolls = 0});
    // Waits longer than RerollPushWait, so a fallback request would have had time to go out.
    // Unchanged counters then show that the push alone brought RerollsLeft to 0.
    co_await Seconds(UI::ZelkW5TalvorPlatUi::RerollPushWait + 0.8f);
    Check(Asked(TalvorSeasonOp::Plat) == asked && UI::ZelkW5TalvorPlatUi::RerollFallbacks == fallbacks
              && !UI::ZelkW5TalvorPlatUi::RerollRefreshing && _module->Plat->RerollsLeft == 0,
          "itme kalan hakkı tazeledi; istemci ayrıca sormadı (yedek kullanılmadı)");
    Check(panel->Row(fresh) && !panel->Row(running) && !offered(fresh), "yeni görev geldi; hak bitti → «Yenile» yok");
    center->Win->Close();
    co_await Seconds(0.4);
}

// Called once with the pass held and once after it has ended. The push in Ending carries DepotTab
// 0, yet the tip is still expected to be built with tab 2.
Routine ZelkW5J70Test::Depot(bool ended)
{
    // The tab count matches the DepotTab that PassOf sends for a held pass.
    constexpr uint16_t depotPanel = 5, tabs = 2, none = 0xFFFF;
    constexpr int32_t ok = 0;
    Feed(FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, depotPanel, tabs, none, ArchiveExtensions::Pack(ok));
    co_await Seconds(0.8);
    const auto depot = UI::ZelkW5DepotUi::Instance;
    Check(depot->Open() && _plat->DepotMarkShown() && !depot->TabCaption(1).empty() && _plat->DepotEnded == ended
              && _plat->DepotTip() == UI::TalvorPlatTexts::T(ended ? "DEPO_ENDED" : "DEPO_TIP", tabs),
          Format("depo açık, «{0}» sekmesinde {1}PLAT işareti: «{2}»", depot->TabCaption(1), ended ? "gri " : "",
                 _plat->DepotTip()));
    co_await Shot(ended ? "12b_depo_bitti" : "10_depo");
    client->ui->Depot->CloseWindow();
    co_await Seconds(0.4);
}

}
