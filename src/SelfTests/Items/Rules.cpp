/*
 * Opens the seller's, the buyer's and the storage window of a stall against each other and against
 * other windows, and checks which one stays and whether the server is told. Play covers windows
 * that push each other out and the order in which Esc closes them; Leaving covers a change of
 * scene and leaving the world. The small routines each speak one server message and wait half a
 * second for the windows to settle.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Features/Trade/ZelkStall.h"
#include "Game/Modules/ZelkLink.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Engine::Seconds;
using UI::ZelkW5StallUi;
using UI::ZelkW5EscOrder::PressForTest;

namespace {

/// Which of the stall windows gives way to which, and to other windows.
class Rules final : public TezgahStep {
    static constexpr int32_t RightWindow = 1, Alone = 2;
    static constexpr uint16_t Store = StallLimits::BakPanel;

    Engine::Ref<ZelkW5StallUi> ui = ZelkW5StallUi::Instance;

    Routine Wait() { co_await Seconds(0.5f); }
    Routine Hear(uint16_t cmd, uint16_t p1, uint16_t p2 = None)
    {
        Say(cmd, p1, p2);
        co_await Wait();
    }
    Routine Prepare() { return Hear(FmiCmd::FMI_STOC_STALLPREPARE, 1, 5); }
    Routine OpenStore() { return Hear(FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, Store); }
    // Not a coroutine itself: the offer is filled in as soon as it is called, before the message
    // is spoken, so the window finds goods to show. The index 7 is the same in the stall and in
    // the message.
    Routine Browse()
    {
        const auto good = std::make_shared<Items::ZelkItem>();
        good->Raw = std::make_shared<ItemWholeInfo>();
        good->Erid = 883001;
        good->ExcelId = AnyIcon(2)->Id;
        good->Panel = StallLimits::Panel;
        stall->Browsing = {{good, 10, 0}};
        stall->BrowsingIndex = 7;
        return Hear(FmiCmd::FMI_STOC_SHOWSTALLBUYITEMDLG, 1, 7);
    }

    Routine Play() override
    {
        undo.Keep(link->Scene);
        undo.Later([this] {
            stall->Browsing.clear();
            stall->BrowsingIndex = -1;
        });
        // Leaving later takes this item from the bag to bring up the price box.
        Put(AnyIcon(0)->Id, {1, 0, 0}, 771001, 5);
        co_await Prepare();
        Mark();
        co_await OpenStore();
        // Closing the preparation has to reach the server, since the place was already rented.
        Check(ui->BakShown() && !ui->SellShown() && Noted("tezgâhı kapat") == 1,
              "hazırlıkta tezgâh deposu açıldı → hazırlık kapandı, 4269 {0} (KARAR 5)");
        co_await Hear(FmiCmd::FMI_STOC_STALLEND, 2);
        CloseNotices();
        Mark();
        co_await Browse();
        Check(ui->BuyShown() && !ui->BakShown() && Noted("tezgâh deposu kapalı") == 1,
              "alıcı açıldı → depo gizlendi (4215 {40, 0})");

        ui->CellClick(*ui->BuyCells[0], /*right*/ false);
        co_await Frames(1);
        // Declared in this order so that the box is looked at before Esc closes it.
        const bool asked = ui->PriceChooseMode(), took = PressForTest();
        Check(asked && took && !ui->PriceShown() && ui->BuyShown() && Noted("alıcı penceresini kapat") == 0,
              "ESC → önce seçim kutusu kapandı, alıcı açık");
        // With the box gone the next Esc falls to the buyer's window, and now the server is told.
        Check(PressForTest() && Noted("alıcı penceresini kapat") == 1, "ikinci ESC → alıcı: 4269 {1}");
        co_await Hear(FmiCmd::FMI_STOC_SHOWSTALLBUYITEMDLG, 0);

        co_await OpenStore();
        OpenOther(Alone);
        co_await Wait();
        Check(!ui->BakShown(), "SINGLE pencere (büyük harita) → depo gizlendi");
        // The full-size window has hidden the storage, so it is opened again for the opposite
        // case.
        co_await OpenStore();
        OpenOther(RightWindow);
        co_await Wait();
        Check(ui->BakShown(), "RIGHT pencere (çanta / beceri) → depo açık kaldı");
        co_await Leaving();
    }

    Routine Leaving()
    {
        // A known scene is set and given two frames to be noticed, so the jump to 8 below is a
        // change that happens while the windows are open.
        link->Scene = 1;
        co_await Frames(2);
        co_await Browse();
        co_await OpenStore();
        Mark();
        link->Scene += 7;
        co_await Wait();
        // Leaving the scene closes the windows locally; a close message would be about a stall the
        // player has already left.
        Check(!ui->BuyShown() && !ui->BakShown() && Noted("alıcı penceresini kapat") == 0,
              "sahne değişti → alıcı / depo yerelde kapandı, 4269 gitmedi");

        co_await Prepare();
        // The name and the item in the bag give the exit something to clear, otherwise the empty
        // list and name would prove nothing.
        ui->SetStallName("Gece Pazarı");
        if (const auto cell = BagCell(0, 0))
            cell->UseOrEquip();
        co_await Frames(1);
        Check(ui->PriceShown(), "hazırlıkta çantadan bir mal, fiyat kutusu açık");
        link->InWorld = false;
        link->Scene = -1;
        co_await Wait();
        Check(!ui->SellShown() && !ui->PriceShown() && ui->Seller.List.empty() && ui->StallName().empty(),
              "çıkış → satıcı penceresi + fiyat kutusu kapandı, liste ve ad boşaldı");
        co_await Hear(FmiCmd::FMI_STOC_STALLEND, 2);
    }
};

const TezgahStep::Entry<Rules> rules(5, "kurallar");

}

}
