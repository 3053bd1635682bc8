/*
 * Checks how the depot gets on with the windows around it, that its close button and the player's
 * death shut it, and how its first-use guide runs. The routines click, call the UI or inject
 * network events, wait, and then compare the state of window and module. They share one running
 * client, so order matters: Neighbours leaves the depot open for Closing to shut, and Closing ends
 * with the character alive again before Guide opens the depot anew.
 */
#include "SelfTests/Trade/ZelkW5DepoTest.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkDepot.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Core/Nucl.h"
#include "SelfTests/Hands.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::ArchiveExtensions::Pack;
using UI::ZelkW5GuideBalloon;

namespace {
constexpr float Settling = 0.6f;
}

/// The bag stands beside the depot; the forge and the character stand in its place.
Routine ZelkW5DepoTest::Neighbours()
{
    depot->HasPassword = false;
    bagWin->OpenBag();
    co_await Frames(1);
    ui->ClickMenu(true);
    co_await Frames(1);
    // Read before the bag is hidden: the check below wants the dialog gone, and that proves
    // something only if it was up before.
    const bool asked = ui->DialogKind() == "set";
    bagWin->HideBag();
    co_await Frames(1);
    Check(asked && !bagWin->BagOpen() && ui->Open() && depot->IsOpen() && !ui->ModalShown(),
          "çanta kapandı → depo açık kaldı, 4215 yok; kurma penceresi gizlendi (DP.77)");
    co_await Shot("canta_kapali");

    const auto& forge = client->ui->Ztl;
    // A row holds two report texts, the action that opens the other window and the probe for it.
    // The lambdas borrow locals and this, so the table must not outlive the routine.
    const struct {
        const char *Opened, *Closed;
        std::function<void()> Open;
        std::function<bool()> IsOpen;
    } others[] = {{"kutsal sandık (LEFT) açıldı → depo kapandı", "depo (LEFT) açıldı → kutsal sandık kapandı",
                   [&] { forge->Toggle(); }, [&] { return forge->Open(); }},
                  {"karakter penceresi (LEFT) açıldı → depo kapandı", "depo açıldı → karakter penceresi kapandı",
                   [this] { bagWin->ToggleEquip(); }, [this] { return bagWin->EquipOpen(); }}};
    for (const auto& other : others) {
        other.Open();
        co_await Seconds(Settling);
        Check(other.IsOpen() && !ui->Open(), other.Opened);
        // Reopening the depot tests the opposite direction and also gives the next row the open
        // depot it starts from.
        co_await Open(2);
        Check(ui->Open() && !other.IsOpen(), other.Closed);
    }
}

Routine ZelkW5DepoTest::Closing()
{
    co_await Hands::Click(ui->Win->CloseButton);
    co_await Seconds(Settling);
    Check(!ui->Open() && !depot->IsOpen(), "kapat düğmesi → kapandı");
    co_await Open(2);
    const uint32_t self = link->SelfCrid;
    Inject(Net::DeathEvent{.Crid = self});
    co_await Seconds(0.3f);
    Check(client->combat->Dead() && !ui->Open(), "ölünce depo kapandı");
    // Here() yields a flat position, so its Y goes into the event's Z.
    Inject(
        Net::ObjPosEvent{.Crid = self, .X = Here().X, .Z = Here().Y, .Nucl = Protocol::Game::Nucl::NUCL_IDLE});    // alive again
    co_await Seconds(0.3f);
}

/// Whoever sees the depot for the first time is told how to take something out. A waiting guide to larger bags goes on after it.
Routine ZelkW5DepoTest::Guide()
{
    constexpr uint32_t depotItem = 540001, bagItem = 610287, text = 66980;
    constexpr const char *reshown = "4215 {5, 1} depo rehberi", *flag = "4705 {30}", *closed = "depo kapatıldı";
    DropPanels({Protocol::Game::DepotLimits::Panels[0]});
    int32_t started = 0;
    // The handler counts into a local by reference; the subscription is a local declared after it
    // and therefore ends first.
    const Base::Subscription heard = bag->BagExtendGuideStarted.Subscribe([&](uint32_t) { started++; });
    undo.Later([bag = bag] {
        bag->BagExtendGuideItem = 0;
        bag->BagExtendGuideStep = 0;
    });
    // Kept as a named local because the coroutine reads its captures after each wait, so the
    // closure has to live until it finishes.
    const auto show = [&]() -> Routine {
        link->LeftWorld.Raise();    // the guide comes once for each log-in
        link->InWorld = true;
        co_await Frames(2);
        depot->Slots = 24;
        co_await Open(1);
        ui->ClickTab(0);
        // Cell (0,0) is where the balloon has to point and what the right click further down takes
        // out.
        Put(AnyIcon(0)->Id, {Protocol::Game::DepotLimits::Panels[0], 0, 0}, 880001);
        const int32_t reshows = ui->GuideReshows;
        Mark();
        Say(Protocol::Game::FmiCmd::FMI_STOC_DEPOT_GUIDE, None, None, None, Pack(depotItem));
        co_await Frames(2);
        // May be null, so the check tests it before reading target, text and direction.
        const auto balloon = ZelkW5GuideBalloon::Current;
        Check(Noted(reshown) == 1, "13213 depo açıkken → yeniden gösterim 4215 {5, 1}");
        Check(depot->DepotGuideStep == 1 && ui->GuideReshows == reshows + 1 && Noted(flag) == 1 && ui->GuideTipShown() && balloon
                  && balloon->Target() == Cell(0, 0)->Rect() && Bare(balloon->Text()) == Tx(text)
                  && balloon->Direction() == ZelkW5GuideBalloon::Dir::LeftUp,
              "13213 → depo yeniden gösterildi, 66980 balonu (0,0) hücresinin altında (sol-üst, sağ tık), 4705 {30} bir kez — «"
                  + Line(balloon ? Bare(balloon->Text()) : "") + "»");
    };
    co_await show();
    co_await Shot("rehber");
    // No new mark is set here, so the count still reaches back to the first showing: a second flag
    // request would make it 2.
    ZelkW5GuideBalloon::Hide();
    ui->FirstOpenTip();
    co_await Frames(1);
    Check(!ui->GuideTipShown() && Noted(flag) == 1, "ikinci gösterimde balon yok (bayrak 30)");

    // With a waiting guide the event must fire once and keep item 610287; without one it must not
    // fire. The bool serves as the expected count, 1 or 0.
    for (const bool bagGuideWaits : {true, false}) {
        co_await show();
        bag->BagExtendGuideItem = bagGuideWaits ? bagItem : 0;
        bag->BagExtendGuideStep = bagGuideWaits;
        started = 0;
        Mark();
        co_await Hands::Click(Cell(0, 0), Hands::RightButton);
        co_await Frames(2);
        Check(
            !ui->GuideTipShown() && depot->DepotGuideStep == 0 && Noted(closed) == 1 && !ui->Open()
                && bag->BagExtendGuideItem == (bagGuideWaits ? bagItem : 0) && started == bagGuideWaits,
            bagGuideWaits
                ? Format("sağ tık (çantaya) → balon gitti, depo rehberi bitti, depo kapandı (4215), bekleyen 13211 rehberi KENDİ "
                         "eşyasıyla (610287) sürdü ({0}, {1})",
                         bag->BagExtendGuideItem, started)
                : "13211 yokken sağ tık → çanta genişletme rehberi başlamadı (orijinal StartBagExtTip adım 1 ister)");
        // The item taken out in this round now lies in the bag, so the bag is emptied before the
        // next one.
        DropPanels({Items::ZelkPanels::Bag});
    }
}

}
