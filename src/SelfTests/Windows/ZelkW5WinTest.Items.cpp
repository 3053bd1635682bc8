/*
 * Opens the bag and works it through its cells, and compares what cells, money texts, tabs and tip
 * show with what the inventory holds. BagWindow leads: CheckBagCells hands it a cell with an item,
 * which then goes through the tip and the lift and return in PickUpAndPutBack. W5BagChecks comes
 * in between unless the run is a legacy one. EquipRoundTrip stands apart and takes a worn item
 * instead. Actions are followed by a few frames or a timed wait before the result is judged,
 * because windows and inventory may change later than the call.
 */
#include "SelfTests/Windows/ZelkW5WinTest.h"
#include "Features/ZelkSystems.h"

#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Judges.h"
#include "UI/Hud/ZelkW5CarryIcon.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using UI::ZelkBagUi;
using UI::ZelkCursorItem;
using UI::ZelkItemCell;
using UI::ZelkW5BagWin;
using UI::ZelkW5CursorIcon;
using UI::ZelkUiText::T;
namespace Panels = Items::ZelkPanels;

// Everything is closed first, because ToggleBag on a bag that is already open would shut it.
// Nothing here closes the bag again, so it is still open when the routine ends.
Routine ZelkW5WinTest::BagWindow()
{
    ZelkBagUi& bag = *Ui().Items;
    bag.CloseAll();
    bag.ToggleBag();
    co_await Frames(1);
    bag.Redraw();
    co_await Frames(2);
    Step("çanta / karakter / görev pencereleri kuruldu");
    Check(bag.BagOpen(), "çanta açıldı (B / BN_FUNC_2 ile aynı yol)");
    const Ref<ZelkItemCell> cell = CheckBagCells();

    // Builds the expected text from a raw amount with the bag's own Split and MoneyTexts. The
    // check is therefore about which amount the window shows, and not about how an amount is
    // divided into gold, silver and copper.
    const auto joined = [](int64_t money) {
        const auto [gold, silver, copper] = ZelkBagUi::Split(money);
        const auto texts = ZelkBagUi::MoneyTexts(gold, silver, copper);
        return Base::Join({texts.begin(), texts.end()}, "/");
    };
    // The flag picks the purse: true is the free money, false the bound money, which the inventory
    // keeps in FreeMoney and Money. Swapping them would still look plausible on screen, so both
    // are compared.
    const std::string free = bag.MoneyText(true), bound = bag.MoneyText(false);
    Check(free == joined(Inventory().FreeMoney) && bound == joined(Inventory().Money),
          Format("para: serbest {0}, bağlı {1} (sunucu {2} / {3})", free, bound, Inventory().FreeMoney, Inventory().Money));
    Data("para serbest " + free + " bağlı " + bound);
    // All that follows reads the cell's item, so without a usable cell the routine has to end
    // here.
    if (!cell)
        co_return Fail("çantada simgeli eşya yok");
    RayCheck(cell, "çanta hücresi");
    co_await Shot("_canta");
    // This has to leave the first tab selected, because the steps below go on with a cell of the
    // ordinary bag.
    if (!IsLegacy())
        co_await W5BagChecks();

    bag.ShowTip(cell);
    co_await Frames(2);
    Check(Base::Contains(TipText(), cell->Item()->Name()), "ipucu açık: '" + First(TipText()) + "'");
    // There may be no tip box at all, so the reference is tested before its place is judged.
    const Ref<Box> tip = TipBox();
    Check(tip && Judges::IsOnScreen(tip), "ipucu ekranda " + Place(tip));
    co_await Shot("_canta_ipucu");
    bag.HideTip(cell);
    // A pointer one fifth of the screen's width to the left of the cell, so 384 pixels on a screen
    // 1920 wide. The carried icon then does not cover the cell in the picture, which has to be
    // seen empty.
    const Engine::Vec2 left = Judges::ScreenRect(cell->Rect()).Center() - Engine::Vec2{0.2f * float(width), 0};
    co_await PickUpAndPutBack(cell, left, "sol tık", "_canta_imlec");
}

/// Each cell shows the inventory's item. Gives the first one that has an icon.
UI::Ref<ZelkItemCell> ZelkW5WinTest::CheckBagCells()
{
    // Stays null when no cell qualifies, and the caller has to expect that.
    Ref<ZelkItemCell> first;
    int32_t right = 0, items = 0, covered = 0;
    for (int32_t y = 0; y < Panels::BagHeight; y++)
        for (int32_t x = 0; x < Panels::BagWidth; x++) {
            // A cell that can't be found is passed over without being counted. Both sums then stay
            // below the size of the grid, so a missing cell makes the two checks at the end fail.
            const Ref<ZelkItemCell> cell = Ui().Items->FindCell(Panels::Bag, x, y);
            if (!cell)
                continue;
            const ItemPtr item = Inventory().At(Panels::Bag, x, y);
            std::string line;
            const bool matches = CellMatches(*cell, item, line);
            if (!matches)
                Step("  hücre farkı: " + line);
            right += matches;
            items += item != nullptr;
            // The overlay must exist and also lie beneath this very cell in the tree; one that
            // hangs elsewhere would not count.
            covered += cell->cooldown && cell->cooldown->MyNode().IsBelow(cell->MyNode());
            Data(Format("çanta {0},{1}: {2}", x, y, line));
            // Rows are walked from 0 and columns within them, so this is the first match in that
            // order. A locked cell is not offered, since the caller goes on to click the cell and
            // move its item.
            if (!first && item && item->Icon() && !cell->Locked())
                first = cell;
        }
    // The texts below, and the checks in W5BagChecks, write this product as a plain 80. A change
    // to the size of the panel must be carried over to them.
    constexpr int32_t all = Panels::BagWidth * Panels::BagHeight;
    Check(right == all, Format("çanta hücreleri = ZelkInventory (simge, adet, kilit): {0}/80, {1} eşya, kilitli {2}", right,
                               items, Ui().Items->LockedCellCount()));
    Check(covered == all, Format("bekleme örtüsü her hücrede ({0}/80)", covered));
    return first;
}

/// Each way is one request.
Routine ZelkW5WinTest::PickUpAndPutBack(Ref<ZelkItemCell> cell, Engine::Vec2 pointer, std::string what, std::string shot)
{
    // Both values are noted before the click. Once the item is lifted the cell is empty, and its
    // ERID could no longer be read from there. The count of moves is compared by its growth, as
    // earlier steps may have sent some: from 7 it must go to 8 on lifting and to 9 on putting
    // back.
    const uint32_t erid = cell->Item()->Erid;
    const int32_t moves = Inventory().MovesSent;
    undo.Keep(ZelkW5CursorIcon::PointerOverride);
    ZelkW5CursorIcon::PointerOverride = pointer;
    cell->LeftClick();
    co_await Frames(2);
    Check(ZelkCursorItem::Held() && ZelkCursorItem::Held()->Erid == erid && !cell->Item() && Inventory().MovesSent == moves + 1,
          what + " → eşya imleçte (fare paneli), hücre boş, bir 4212");
    if (!IsLegacy())
        Check(ZelkW5CursorIcon::Instance && ZelkW5CursorIcon::Instance->Shown(), what + ": imleç simgesi çiziliyor");
    co_await Shot(shot);
    // The second click on the same cell ends the carrying. It also restores the bag to what it
    // was, so later steps find the item in its old place.
    cell->LeftClick();
    co_await Frames(1);
    ZelkW5CursorIcon::PointerOverride.reset();
    Check(!ZelkCursorItem::Carrying() && cell->Item() && cell->Item()->Erid == erid && Inventory().MovesSent == moves + 2,
          "aynı hücreye " + what + " → eşya yerine döndü (ikinci 4212)");
}

/// The window that draws the legacy bag.
Routine ZelkW5WinTest::W5BagChecks()
{
    const ZelkW5BagWin* const bag = Win<ZelkW5BagWin>();
    Check(bag && bag->Win->IsOpen(), "W5 çanta penceresi açık (eski pencereyi izliyor)");
    if (!bag)
        co_return;
    // The window's place is measured after this longer wait, as a position read while it is still
    // settling would fail the narrow limits below.
    co_await Seconds(0.4f);
    const float unit = UI::ZelkW5Scale::PxPerRef(float(height));
    const Rect place = Judges::ScreenRect(bag->Win->Rect());
    constexpr float fromEdge = 16;
    // Distances are given in reference pixels and turned into screen pixels by unit. With a unit
    // of 1.5 on a screen 1920 wide, the right edge is expected at 1920 - 24 = 1896 and may be off
    // by 2 * 1.5 + 1 = 4 pixels. The same limit holds for the vertical centre.
    Check(std::abs(place.Right() - (float(width) - fromEdge * unit)) <= 2 * unit + 1
              && std::abs(place.Center().Y - float(height) / 2) <= 2 * unit + 1,
          "çanta ekranın sağ kenarında, dikeyde ortada " + Judges::Text(place));
    Check(std::abs(place.Width - ZelkW5BagWin::Width * unit) <= 2,
          Format("çanta {0} ref px geniş ({1:0})", ZelkW5BagWin::Width, place.Width / unit));
    Check(bag->SlotsAdopted == 80, Format("80 eski hücre W5 yuvalarına alındı ({0})", bag->SlotsAdopted));
    // Five rows are expected while the lock flags are unknown, and the loop is then skipped. With
    // known flags the index only rises, so the last unlocked cell decides: if a row had ten cells
    // and cell 23 were the last open one, 23 / 10 + 1 gives 3 rows. One row remains even if every
    // cell is locked.
    int32_t rows = Inventory().PanelFlagsKnown ? 1 : 5;
    for (int32_t i = 0; Inventory().PanelFlagsKnown && i < Panels::BagWidth * Panels::BagHeight; i++)
        if (!Inventory().IsCellLocked(Panels::Bag, i % Panels::BagWidth, i / Panels::BagWidth))
            rows = i / Panels::BagWidth + 1;    // one that is half open counts
    Check(bag->RowsShown == rows, Format("ızgara yalnız açık satırlar: {0} satır (Ç.5)", bag->RowsShown));

    const std::string money = "serbest " + Ui().Items->MoneyText(true) + " bağlı " + Ui().Items->MoneyText(false);
    // Amounts below zero are expected to be shown as 0.
    const std::string points = std::to_string(std::max<int64_t>(0, Systems::ZelkSystems::Modules()->Shop->TongBao));
    // Only the beginning is compared, so the window may show more after the two amounts.
    Check(bag->MoneyShown().starts_with(money) && bag->PointText->ShownText() == points && bag->PointText->MyNode().Active(),
          "para satırları = eski pencere: " + bag->MoneyShown() + " (Ç.7-Ç.9, Ç.20)");
    Step(Format("W5 çanta {0} satır {1}", bag->MoneyShown(), bag->RowsShown));
    Check(bag->Tabs->Labels() == std::vector{T("W5.WIN.BAG_TAB"), T("W5.WIN.QUEST_BAG")},
          "sekmeler '" + Base::Join(bag->Tabs->Labels(), "' / '") + "' (Ç.3/Ç.4)");
    const std::string freeCaption = Eyes::Read(bag->FreeRow->MyNode()), boundCaption = Eyes::Read(bag->BoundRow->MyNode());
    Check(Base::Contains(freeCaption, UI::ZelkW5Ui::Up(T("W5.WIN.MONEY_FREE")))
              && Base::Contains(boundCaption, UI::ZelkW5Ui::Up(T("W5.WIN.MONEY_BOUND"))),
          "para başlıkları '" + Line(freeCaption) + "' / '" + Line(boundCaption) + "' (Ç.8 doku 18)");
    std::vector<std::string> buttons = bag->ButtonLabels();
    // Asks by text key and compares translated labels, so the check holds in whichever language is
    // loaded.
    const auto has = [&](const char* key) { return std::ranges::count(buttons, T(key)) > 0; };
    Check(has("W5.WIN.BAG_SORT") && has("W5.WIN.BAG_SPLIT") && has("W5.WIN.BAG_DEPOT"),
          "düğmeler '" + Base::Join(buttons, "' / '") + "' (Ç.10-Ç.12)");
    for (const Ref<UI::ZelkW5Button>& button : bag->Buttons)
        Check(Judges::LabelFits(button), "düğme yazısı sığıyor: " + button->MyNode().Name);
    // The cell is looked up through the old bag and must then be found inside the new window. That
    // shows the window has taken in the old cell itself, along with its click handling, and has
    // not put a copy in its place.
    const Ref<ZelkItemCell> first = Ui().Items->FindCell(Panels::Bag, 0, 0);
    Check(first && first->MyNode().FindAbove<UI::ZelkW5Slot>() && first->MyNode().IsBelow(bag->Win->MyNode()),
          "hücre W5 yuvasının içinde (sürükle-bırak / sağ tık eski hücrede)");
    const Judges::Texts texts = Judges::TextsIn(*bag->Win->Rect());
    Check(texts.Faults.empty(), "çanta: yazılar pencerede, kesik yok" + Judges::Named(texts.Faults));

    // The tabs follow the order of the labels checked above, so 1 is the quest bag. The first tab
    // is chosen again at the end for the sake of BagWindow.
    bag->Tabs->Select(1);
    co_await Frames(2);
    Check(bag->QuestCells.size() == 80 && bag->QuestCells[0]->MyNode().Active(),
          "görev çantası sekmesi: panel 2 hücreleri görünür (Ç.4)");
    co_await Shot("_canta_gorev");
    bag->Tabs->Select(0);
    co_await Frames(1);
}

/// Takes a worn item off by a right click, and puts it on again by another.
Routine ZelkW5WinTest::EquipRoundTrip()
{
    constexpr int32_t tried[] = {2, 0, 8, 1, 3, 12, 13, 5};    // where something is worn most likely
    // The order of the list is the order of preference: the first position that holds something is
    // used, and the rest are not looked at.
    const auto worn = std::ranges::find_if(tried, [](int32_t pos) { return Inventory().Equipped(pos) != nullptr; });
    if (worn == std::end(tried))
        co_return Fail("kuşan/çıkar: kuşanılmış eşya yok");
    const int32_t pos = *worn;
    const ItemPtr item = Inventory().Equipped(pos);
    // The ERID is what identifies the item through both moves, as its panel and place change.
    const uint32_t erid = item->Erid;
    Step(Format("kuşan/çıkar: yuva {0} '{1}' ERID {2}", pos, item->Name(), erid));
    const Ref<ZelkItemCell> slot = Ui().Items->FindCell(Panels::Equipment, pos, 0);
    Ui().Items->ShowTip(slot);
    co_await Shot("_karakter_ipucu");
    Ui().Items->HideTip(slot);

    slot->UseOrEquip();
    // The wait can also end because its time is up, so the outcome is judged anew below.
    co_await Await([=] { return !Inventory().Equipped(pos); }, 8);
    // Looked up afresh by ERID, since the place in the bag is not known before the item has
    // arrived there.
    const ItemPtr back = Inventory().Find(erid);
    const bool isInBag = back && back->Panel == Panels::Bag && !Inventory().Equipped(pos);
    Check(isInBag, "W5 yuvasında sağ tık → çıkarıldı" + (back ? Format(" (çantada {0},{1})", back->X, back->Y) : ""));
    // Without a place in the bag there is no cell to click for the way back.
    if (!isInBag)
        co_return;
    const Ref<ZelkItemCell> cell = Ui().Items->FindCell(Panels::Bag, back->X, back->Y);
    Ui().Items->Redraw();
    co_await Frames(1);
    Check(cell && cell->icon->Enabled() && cell->icon->ShownSprite() == back->Icon(),
          "çıkarılan parça W5 çanta hücresinde (simge)");
    co_await Shot("_cikarildi");
    cell->UseOrEquip();
    // Serves both as the condition of the wait and as the final verdict. It compares the ERID, so
    // a different item in the same position does not pass.
    const auto isBack = [=] { return Inventory().Equipped(pos) && Inventory().Equipped(pos)->Erid == erid; };
    co_await Await(isBack, 8);
    Check(isBack(), Format("W5 çanta hücresinde sağ tık → aynı yuvaya geri kuşanıldı ({0}, ERID {1})", pos, erid));
}

}
