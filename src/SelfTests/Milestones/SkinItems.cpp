/*
 * Plays two test pages, one for the bag and one for the shop, each a coroutine that works the real
 * client UI. The older UI objects are told to open and close, and the kit windows are then checked
 * for having followed, so most checks compare the two sides. Play fetches the kit window first and
 * gives up if it is missing; the helper routines rely on that pointer and on the state Play has
 * set up. A wait stands between a change and its check, because the UI needs frames to show the
 * result.
 */
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Milestones/SkinPage.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Trade/ZelkRepairBar.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkW5ShopWin.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;

namespace {

/// The bag, and the equipment beside it.
class SkinBag final : public SkinPage {
    Routine Play() override;
    void CheckPlace();
    Routine BesideCharacter();

    // Null until Play has fetched it. CheckPlace and BesideCharacter use it without a test, so
    // they may only run after the null check in Play.
    UI::ZelkW5BagWin* _window = nullptr;
};

/// A shop, with the bag beside it.
class SkinShop final : public SkinPage {
    Routine Play() override;
    Routine BuyBack();

    // Set at the start of Play and used unchecked by BuyBack, which therefore has to run while the
    // shop is open.
    UI::ZelkW5ShopWin* _window = nullptr;
};

// These are objects at namespace scope, so they are built during static initialisation without any
// call from here. The number is an offset from SkinPage::First and has to differ from the offsets
// of the other pages.
const TezgahStep::Entry<SkinBag> bagEntry(SkinPage::First + 1, "canta");
const TezgahStep::Entry<SkinShop> shopEntry(SkinPage::First + 2, "dukkan");

Routine SkinBag::Play()
{
    constexpr int32_t items = 22;
    _window = Hosted<UI::ZelkW5BagWin>();
    UI::ZelkBagUi& legacy = *client->ui->Items;
    if (!_window)
        co_return Fail("çanta penceresi yok");
    // Closing the others comes before the toggle below: ToggleBag flips the state, so a bag that
    // was still open would be shut by it.
    CloseOthers();
    FillBag(items);
    legacy.ToggleBag();
    co_await Settle();

    const Ref<Box> window = _window->Win->Rect();
    Check(_window->Win->IsOpen() && legacy.BagOpen(), Format("çanta: açık, {0} eşya, {1} satır", items, _window->RowsShown));
    // The expected height is worked out from the rows the window shows now, so it follows the item
    // count instead of being a fixed number. IsCentred is false since the bag belongs at the right
    // edge, which CheckPlace measures.
    CheckLook("çanta", {.Window = window,
                        .IsDressed = _window->Dressed(),
                        .Size = {Narrow, _window->HeightFor(_window->RowsShown, true)},
                        .IsCentred = false,
                        .Legacy = legacy.Bag});
    CheckPlace();
    CheckInside("çanta", window, {{"alt blok", _window->Bottom}});
    Step("c1 " + _window->MoneyShown());
    CheckReading("c1", window);
    // The tip depends on the pointer resting on a filled cell, so the pointer moves first and some
    // frames pass before ShownTip is read.
    co_await Hands::Point(BagCell(2, 0)->Rect());
    co_await Frames(10);
    Check(!ShownTip().empty(), "c1 eşya ipucu «" + Short(Line(ShownTip()), 60) + "»");
    co_await Shot("c1_canta");
    co_await BesideCharacter();

    _window->Tabs->Select(1);
    co_await Seconds(0.4);
    Check(_window->Tabs->Selected == 1, "c3 görev çantası sekmesi");
    CheckReading("c3", window);
    co_await Shot("c3_canta");
    // The first tab is selected again before closing, so the bag isn't left on the quest tab for
    // whatever opens it next.
    _window->Tabs->Select(0);
    legacy.HideBag();
    co_await Settle();
    Check(!legacy.BagOpen() && !_window->Win->IsOpen(), "çanta: kapandı");
}

/// At the right edge, half way up.
void SkinBag::CheckPlace()
{
    const Rect place = Judges::ScreenRect(_window->Win->Rect());
    // The margin is kept in reference units and PxPerRef turns it into pixels for this screen
    // height. If it comes to 20 pixels on a screen 1920 wide, the right side of the bag has to lie
    // between 1897 and 1903. The vertical centre may be off by less than 2 pixels.
    const float edge = UI::ZelkW5Theme::Current().safeEdge * UI::ZelkW5Scale::PxPerRef(float(height));
    Check(std::abs(float(width) - edge - place.Right()) < 3 && std::abs(place.Center().Y - float(height) / 2) < 2,
          Format("çanta: sağ sabit yuva (sağ kenar {0:0}, orta y {1:0})", place.Right(), place.Center().Y));
}

/// It stays in the middle as long as there is room.
Routine SkinBag::BesideCharacter()
{
    UI::ZelkBagUi& legacy = *client->ui->Items;
    const auto* const character = Hosted<UI::ZelkW5CharWin>();
    // The bag must already be open here, since the point is how the character window makes way for
    // it. The second toggle at the end closes the equipment again, so Play goes on with the bag
    // alone.
    legacy.ToggleEquip();
    co_await Settle();
    const Ref<Box> window = character->Win->Rect();
    CheckBeside("c2 karakter ile çanta", window, _window->Win->Rect());
    Check(Judges::IsOnScreen(window), "c2 karakter ekranın içinde");
    const Rect place = Judges::ScreenRect(window), bag = Judges::ScreenRect(_window->Win->Rect());
    // Works out where the right side of a centred window would be and asks whether that stays at
    // least one pixel clear of the bag. On a screen 1920 wide, a window of 600 would end at 1260:
    // with the bag at 1300 it must be centred, with the bag at 1200 it must end at or before 1200.
    const bool hasRoom = float(width) / 2 + place.Width / 2 <= bag.X - 1;
    Check(hasRoom ? IsCentred(window) : place.Right() <= bag.X,
          hasRoom ? "c2 karakter ortada (yer var)" : "c2 karakter çantanın soluna kaydı");
    co_await Shot("c2_canta");
    legacy.ToggleEquip();
    co_await Seconds(0.4);
}

// ---- the shop

Routine SkinShop::Play()
{
    _window = Hosted<UI::ZelkW5ShopWin>();
    const Ref<UI::ZelkShopUi> legacy = client->ui->Shop;
    // The shop is opened by the group of the first table row, so the page needs no merchant
    // nearby, but it can't run without that row.
    const Items::ZelkShopRow* const row = Items::ZelkItemDb::ShopRow(0);
    if (!_window || !legacy || !row)
        co_return Fail(Format("dükkân yok (W5 {0}, eski {1}, tablo {2})", _window != nullptr, bool(legacy), row != nullptr));
    CloseOthers();
    FillBag(6);
    bag->OpenRemoteShop(row->Group);
    co_await Settle();

    // Both boxes are taken after the shop has opened, because opening it is expected to bring up
    // the bag as well.
    const Ref<Box> window = _window->Rect(), bagWindow = Hosted<UI::ZelkW5BagWin>()->Win->Rect();
    Check(legacy->Open() && _window->Win->IsOpen() && client->ui->Items->BagOpen() && legacy->ShownGoods > 0,
          Format("dükkân: açık (grup {0}, {1} mal, demirci {2}), çanta da açık", row->Group, legacy->ShownGoods,
                 bag->Shop && bag->Shop->IsSmith()));
    // The height depends on how many rows the bar takes, so BarRows is read from the window
    // itself.
    CheckLook("dükkân", {.Window = window,
                         .IsDressed = _window->Dressed(),
                         .Size = {Narrow, _window->HeightFor(false, _window->BarRows)},
                         .IsCentred = false,
                         .Legacy = legacy->Win});
    CheckBeside("dükkân ile çanta", window, bagWindow);
    Check(std::abs(Judges::ScreenRect(window).Center().Y - float(height) / 2) < 2, "dükkân: dikey orta");
    const auto panels = legacy->HitPanels();
    // The kit window has to be the first of the panels that the older shop reports for hits, or a
    // click on it could reach the world behind.
    Check(!panels.empty() && panels[0] == window, "dükkân: dünya tıkını kit pencere keser");
    CheckInside("dükkân", window, {{"ızgara", _window->GoodsGrid}});
    // The repair bar isn't there in every shop, so its place is checked only while its node is
    // active.
    if (_window->RepairBar && _window->RepairBar->MyNode().Active())
        CheckInside("dükkân", window, {{"onarım satırı", _window->RepairBar}});
    CheckReading("d1", window);
    co_await Hands::Point(legacy->GoodsCells.at(0));
    co_await Frames(10);
    Check(!ShownTip().empty(), "d1 mal ipucu «" + Short(Line(ShownTip()), 60) + "»");
    co_await Shot("d1_dukkan");
    co_await BuyBack();

    bag->CloseShop();
    bag->CloseShopLocal();    // no server agrees
    client->ui->Items->HideBag();
    co_await Settle();
    Check(!legacy->Open() && !_window->Win->IsOpen(), "dükkân: kapandı");
}

Routine SkinShop::BuyBack()
{
    _window->Tabs->Select(1);
    // SellMode is static and would outlive this page. It is handed to undo before ToggleSell
    // changes it, so the old value is the one kept.
    undo.Keep(UI::ZelkRepairBar::SellMode);
    UI::ZelkRepairBar::Instance->ToggleSell();
    co_await Frames(10);
    Check(client->ui->Shop->BuyBackPage && _window->Tabs->Selected == 1, "d2 GERİ AL sekmesi");
    const auto isSell = [](const Ref<UI::ZelkW5Button>& button) { return button->MyNode().Name == "EsyalariSat"; };
    // The button is found by its node name, not by its position in the list. The check below tests
    // for end() first, and the short circuit keeps a missing button from being dereferenced.
    const auto sell = std::ranges::find_if(_window->RepairButtons, isSell);
    Check(sell != _window->RepairButtons.end()
              && (*sell)->MyNode().Find<Engine::Ui::Image>()->ShownSprite() == UI::ZelkW5Skin::S("dugme_birincil_n"),
          "d2 satış durumu açık: «EŞYALARI SAT» BİRİNCİL");
    co_await Shot("d2_dukkan");
    // Selling is switched off before the first tab comes back, so Play closes the shop in its
    // ordinary state.
    UI::ZelkRepairBar::SellMode = false;
    _window->Tabs->Select(0);
    co_await Frames(1);
}

}

}
