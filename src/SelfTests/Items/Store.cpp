/*
 * Plays the life of the unsold goods' window: opening on a server command, taking goods, closing,
 * and the reminder at login. The parts run in a fixed order on one set of items that Play puts
 * down: Look leaves the window open for Take and Closing, and Take puts back what it lifts, so
 * that Reminder still finds the panel filled. Proof comes from the window's own cells and
 * counters, and from the notes and messages collected since the last Mark.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Features/Trade/ZelkStall.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Seconds;
using UI::ZelkCursorItem;
using UI::ZelkW5StallUi;

namespace {

/// Where goods wait that nobody has bought. Only the server opens it, and each login reminds of it once.
class Store final : public TezgahStep {
    static constexpr int32_t Panel = StallLimits::BakPanel;
    static constexpr const char *OpenNote = "tezgâh deposu açık", *CloseNote = "tezgâh deposu kapalı",
                                *TakeNote = "tezgâh deposundan al";

    Engine::Ref<ZelkW5StallUi> ui = ZelkW5StallUi::Instance;
    ItemPtr first, second, carried;

    Routine Play() override
    {
        // Column 0, row 0 is cell 0 of the grid. With five columns, column 3, row 2 is 2 × 5 + 3 =
        // 13, and Look expects the two items at exactly those indexes.
        first = Put(AnyIcon(5)->Id, {Panel, 0, 0}, 991001, 4);
        second = Put(AnyIcon(13)->Id, {Panel, 3, 2}, 991002);
        // This one lies in the bag, not in the panel: Take needs something on the pointer that
        // didn't come from the store.
        carried = Put(AnyIcon(0)->Id, {1, 0, 0}, 771001, 5);
        // Gives the window time to open on its own, which the next check forbids even though the
        // panel is filled.
        co_await Seconds(0.3f);
        Check(!ui->BakShown(), "panel 40 dolu ama 13523 {40} yok → pencere kapalı (yalnız sunucu açar, KARAR 9)");
        CloseNotices();
        co_await Look();
        co_await Take();
        co_await Closing();
        co_await Reminder();
    }

    void Open() { Say(FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, Panel); }

    Routine Look()
    {
        // Marked before the command is fed, so the opening note is counted from zero and has to
        // come exactly once.
        Mark();
        Open();
        co_await Seconds(0.6f);
        ui->RedrawBak();
        Check(ui->BakShown() && Noted(OpenNote) == 1, "13523 {40} → tezgâh deposu açık, 4215 {40, 1}");
        const Engine::Vec2 middle = Judges::ScreenRect(ui->BakRect).Center();
        Check(std::abs(middle.X - float(width) / 2) < 2 && std::abs(middle.Y - float(height) / 2) < 2
                  && std::abs(ui->BakRect->Width() - 310) < 0.01f,
              Format("U2 kit v2: ekran ortasında (tek açılış kuralı); genişlik 248 × 1,25 ({0:0})", ui->BakRect->Width()));
        // The count of filled cells matters too: it shows that neither item was drawn twice.
        Check(ui->BakCells[0]->item == first && ui->BakCells[13]->item == second
                  && std::ranges::count_if(ui->BakCells, [](const auto& cell) { return bool(cell->item); }) == 2,
              "panel 40 eşyaları kendi hücrelerinde (0,0) / (3,2)");
        Check(Caption(ui->BakTakeButton) == Upper(UI::ZelkUiText::T("W5.TZ.TAKE")), "«AL» düğmesi (resmin sözcüğü)");
        ui->ShowTip(*ui->BakCells[0]);
        co_await Frames(1);
        Check(UI::ZelkW5ItemTip::IsShown() && Base::Contains(ShownTip(), first->Name()) && !Base::Contains(ShownTip(), Tx(92465)),
              "depo ipucu: eşya ipucu, fiyat satırı yok");
        co_await Shot("depo");
        ui->HideTip();
        CheckTexts(*ui->BakRect, "tezgâh deposu");
    }

    Routine Take()
    {
        Try(ZelkCursorItem::TakeUp(carried));
        Mark();
        // Cell 6 is column 1, row 1, which is empty, so the refusal comes from the held item
        // alone.
        ui->CellClick(*ui->BakCells[6], /*right*/ false);
        Check(Told("6504:TZ.92") && ZelkCursorItem::Held() == carried,
              "farede eşya varken depo ızgarasına tık → 6504, eşya farede kalır");
        Try(ZelkCursorItem::PutBack());
        Check(At(1, 0, 0) == carried, "geri koyma: eşya çanta (0,0)");

        // The counter is read before the click and compared with itself plus one, so earlier takes
        // don't matter.
        const int32_t takes = ui->BakTakes;
        ui->CellClick(*ui->BakCells[0], /*right*/ false);
        co_await Frames(1);
        const bool took = ui->BakTakes == takes + 1 && ZelkCursorItem::Held() == first;
        // Puts the item back into the store before the button is pressed. Reminder later depends
        // on a filled panel.
        Try(ZelkCursorItem::PutBack());
        Check(Noted(TakeNote) == 0 && took && !ZelkCursorItem::Carrying(),
              "depo eşyasına tık → eşya fareye alınır (orijinal; BakTakeEnabled), gönderim yok; geri konunca fare boş");
        ui->BakTakeButton->Press();
        co_await Frames(1);
        const Net::CmdRaw* const sent = since->LastSent(FmiCmd::FMI_CTOS_ER_GETITEMFROMSTALLBAK);
        Check(Noted(TakeNote) == 1 && sent && sent->P1 == 0 && sent->P2 == 0 && sent->P3 == 0, "«AL» → 4700 {0, 0, 0}");
    }

    Routine Closing()
    {
        // One Mark serves all three ways of closing, so the expected number of closing notes grows
        // from 1 to 2 to 3.
        Mark();
        const bool took = UI::ZelkW5EscOrder::PressForTest();
        co_await Seconds(0.4f);
        Check(took && !ui->BakShown() && Noted(CloseNote) == 1, "ESC → gizlendi, 4215 {40, 0}");
        Open();
        co_await Seconds(0.5f);
        ui->PressBakX();
        co_await Seconds(0.4f);
        Check(!ui->BakShown() && Noted(CloseNote) == 2, "X → gizlendi, 4215 {40, 0}");
        Open();
        co_await Seconds(0.5f);
        OpenOther(0);
        co_await Seconds(0.4f);
        Check(!ui->BakShown() && Noted(CloseNote) == 3, "başka LEFT pencere → depo gizlendi, 4215 {40, 0}");
    }

    Routine Enter()
    {
        // Plays a fresh login: out of the world with no scene for two frames, then both values
        // return together. Mark comes before they return, so that a message raised by the entry is
        // still counted.
        link->InWorld = false;
        const int32_t scene = std::exchange(link->Scene, -1);
        co_await Frames(2);
        Mark();
        link->Scene = scene;
        link->InWorld = true;
        co_await Frames(2);
    }

    Routine Reminder()
    {
        int32_t tips = ui->LoginTips;
        co_await Enter();
        Check(ui->LoginTips == tips + 1 && Told("15487:TZ.93"), "girişte panel 40 dolu → 15487 bilgi kutusu (TZ.93)");
        co_await Shot("giris_15487");
        CloseNotices();
        // Raised by hand with the goods unchanged: a mere change of the panel must not remind a
        // second time in the same login.
        stall->Items.PanelChanged.Raise(Panel);
        co_await Frames(1);
        Check(ui->LoginTips == tips + 1, "aynı oturumda panel 40 yeniden değişti → ikinci 15487 yok");

        DropPanels({Panel});
        // Read again, since the first entry has already raised the counter. An entry with an empty
        // panel must leave it as it is and must not use up this login's reminder.
        tips = ui->LoginTips;
        co_await Enter();
        Check(ui->LoginTips == tips, "panel 40 boşken giriş → 15487 yok");
        Put(AnyIcon(5)->Id, {Panel, 1, 0}, 991003);
        stall->Items.PanelChanged.Raise(Panel);
        co_await Frames(1);
        Check(ui->LoginTips == tips + 1, "girişten sonra panel 40 ilk kez dolu öğrenildi → 15487 bir kez");
    }
};

// Registers the step before main runs: third in order, and playable alone by this name.
const TezgahStep::Entry<Store> store(3, "depo");

}

}
