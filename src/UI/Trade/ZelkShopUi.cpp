/*
 * Shows the open NPC shop and turns presses on its cells into trades. The inventory's events drive
 * it: OnOpened collects the page numbers, activates the window and ends in ShowBuyBack, which
 * fills the goods or the buy-back grid; OnClosed hides the window with its tip and menu. OnClick
 * chooses between Buy, SellHeld and BuyBack. Update refills the buy-back grid by polling and
 * closes the window when the client has no Self. Win and TipRect must be set before the shop
 * events arrive, as the handlers use them unchecked.
 */
#include "UI/Trade/ZelkShopUi.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkMobileItemMenu.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Trade/ZelkRepairBar.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

using Items::ZelkInventory;

void ZelkShopCell::Set(const Items::ZelkShopRow* goods)
{
    // The cell keeps its own copy, so it doesn't depend on the shop's row staying alive.
    row = goods ? std::optional(*goods) : std::nullopt;
    ShowIcon(goods ? Items::ZelkItemDb::Icon(goods->ItemId, /*equipView*/ true) : nullptr);
    // Cells without labels stay visible as blank slots; those with words vanish when empty.
    if (!name)
        return;
    MyNode().SetActive(goods);
    name->SetText(goods ? ZelkUiKit::ItemName(goods->ItemId) : Markup());
    price->SetText(goods ? ZelkNoticeOut::MoneyJyt(ZelkShopUi::Price(*goods)) : "");
}

ZelkShopUi::ZelkShopUi()
    : _inv([] { return ZelkInventory::Instance.Get(); },
           [this](ZelkInventory& inventory) {
               std::vector<Base::Subscription> heard;
               heard.push_back(inventory.ShopOpened.Subscribe([this](const auto& shop) { OnOpened(*shop); }));
               heard.push_back(inventory.ShopClosed.Subscribe([this] { OnClosed(); }));
               heard.push_back(inventory.TradeResult.Subscribe(
                   [this](int32_t code, const std::string& text) { LastResult = code == 0 ? "ok" : text; }));
               // A shop that opened before this subscription raised its event unheard, so it's
               // shown now.
               if (inventory.Shop)
                   OnOpened(*inventory.Shop);
               return heard;
           })
{}

bool ZelkShopUi::Open() const { return Win && Win->MyNode().ActiveSelf(); }

bool ZelkShopUi::HasWords() { return ZelkMobileHud::Wanted(); }

std::vector<Ref<Box>> ZelkShopUi::HitPanels() const
{
    const Ref<Box> skin = SkinRect ? SkinRect() : nullptr;
    return Open() ? std::vector<Ref<Box>>{skin ? skin : &Win->Rect()} : std::vector<Ref<Box>>();
}

std::string ZelkShopUi::PageTitle() const
{
    const auto shop = ZelkInventory::Instance ? ZelkInventory::Instance->Shop : nullptr;
    return shop && size_t(Page) < shop->PageTitleIds.size() ? ZelkNoticeOut::T(shop->PageTitleIds[size_t(Page)]) : "";
}

void ZelkShopUi::OnOpened(const Items::ZelkShop& shop)
{
    // The set sorts and removes duplicates: rows on pages 3, 1, 3 give _pages {1, 3}, where Page 1
    // then means page number 3.
    std::set<int32_t> pages;
    for (const Row& row : shop.Rows)
        pages.insert(row.Page);
    _pages.assign(pages.begin(), pages.end());
    Win->MyNode().SetActive(true);
    ZelkW5Front::ToTop(&Win->MyNode());
    Instance = this;
    ZelkWindowKinds::Opened(_client->ui, ZelkWindowKinds::Kind::Left, &Win->MyNode());
    if (_bag)
        _bag->OpenBag();
    Page = 0;
    ShowBuyBack(false);
}

void ZelkShopUi::OnClosed()
{
    Win->MyNode().SetActive(false);
    TipRect->SetActive(false);
    ZelkMobileItemMenu::Close();
    // The name must match the one the trade code gives to ZelkMsgBallUi::Ask, or an open question
    // would outlive the shop.
    ZelkMsgBallUi::CancelFrom("dukkan");
}

void ZelkShopUi::ShowBuyBack(bool on)
{
    BuyBackPage = on;
    Win->Show("gridCtrl", !on);
    Win->Show("buyback_grid", on);
    _buyCap->SetColor(on ? CapOff : CapOn);
    _bbCap->SetColor(on ? CapOn : CapOff);
    if (_tipFor)
        HideTip(*_tipFor);
    on ? FillBuyBack() : ShowPage(Page);
    // Raised last, so listeners find the grid filled and BuyBackPage set.
    PageKindChanged.Raise(on);
}

void ZelkShopUi::ShowPage(int32_t k)
{
    const auto shop = ZelkInventory::Instance ? ZelkInventory::Instance->Shop : nullptr;
    if (!shop)
        return;
    // Without pages this gives 0, and the empty test in the loop keeps _pages from being indexed.
    Page = std::clamp(k, 0, std::max(0, PageCount() - 1));
    std::vector<const Row*> goods;
    for (const Row& row : shop->Rows)
        if (!_pages.empty() && row.Page == _pages[size_t(Page)] && row.Def())
            goods.push_back(&row);
    ShownGoods = int32_t(goods.size());
    const int32_t columns = HasWords() ? ColsWithWords : Cols;
    // Rounds up: 40 goods in 6 columns make 45 / 6 = 7 rows, while 10 goods are lifted to the
    // minimum of 6. The resize below pads with null, so those 40 goods fill 42 cells, the last two
    // empty.
    const int32_t rows = std::max(Rows, (ShownGoods + columns - 1) / columns);
    goods.resize(size_t(rows * columns));
    while (GoodsCells.size() < goods.size())
        GoodsCells.push_back(AddCell(_content, GoodsCells.size(), /*buyBack*/ false));
    for (size_t i = 0; i < GoodsCells.size(); i++) {
        // Set comes second because it switches worded cells without goods off again. Cells left
        // over from a longer page are switched off and kept for reuse.
        GoodsCells[i]->MyNode().SetActive(i < goods.size());
        GoodsCells[i]->Set(i < goods.size() ? goods[i] : nullptr);
    }
    _content->SetHeight(float(rows) * Cell);
    GoodsScroll->SetVerticalPosition(1);
}

void ZelkShopUi::FillBuyBack()
{
    const Items::ItemList sold = ZelkInventory::Instance ? ZelkInventory::Instance->BuyBackList() : Items::ItemList();
    ShownBuyBack = std::min(BuyBackMax, int32_t(sold.size()));
    // Reads the list from its end: of three items, cell 0 gets the third and cell 2 the first.
    // Cells beyond the list are emptied.
    for (size_t i = 0; i < BuyBackCells.size(); i++)
        BuyBackCells[i]->Set(i < sold.size() ? sold[sold.size() - 1 - i] : Items::ItemPtr());
}

void ZelkShopUi::OnClick(ZelkShopCell& cell, bool right)
{
    if (ZelkMsgBallUi::IsPending(_question))    // a second press on the count's OK lands beside the question that follows
        return;
    if (right && Engine::Input::FingerPoints()) {    // a finger that rests reads
        if (!cell.row || ZelkRepairBar::SellMode)
            return ShowTip(cell);
        return ZelkMobileItemMenu::Offer(cell.Rect(), ZelkUiText::T("Satın al"), [this, row = *cell.row] { Buy(&row); });
    }
    const Items::ItemPtr held = ZelkCursorItem::Held();
    // On a goods cell only a left press with an item in hand sells it. A right press buys quickly,
    // item in hand or not, except in SellMode, where it does nothing.
    if (cell.buyBack && !held)
        BuyBack(cell.sold);
    else if (!cell.buyBack && held && !right)
        SellHeld(held);
    else if (cell.row && !(right && ZelkRepairBar::SellMode))
        Buy(&*cell.row, right);
}

bool ZelkShopUi::W5Tip(ZelkShopCell& cell)
{
    using ZelkW5ItemTip::PriceKind;
    if (!ZelkW5Windows::Instance)
        return false;
    auto context = cell.buyBack ? ZelkW5ItemTip::Owned(cell.sold, ZelkW5ItemTip::Viewer()) : ZelkW5ItemTip::Viewer();
    context.FromShop = !cell.buyBack;
    context.Price = cell.buyBack ? PriceKind::BuyBack : PriceKind::ShopBuy;
    context.PriceValue = cell.buyBack ? BuyBackValue(*cell.sold) : BuyValue(cell.row->UnitPrice, 1, PkSellRate(), 1);
    ZelkW5ItemTip::Show(ZelkW5Windows::Instance->Scaled, cell.Rect(), cell.buyBack ? cell.sold->ExcelId : cell.row->ItemId,
                        context);
    return true;
}

void ZelkShopUi::ShowTip(ZelkShopCell& cell)
{
    constexpr uint32_t priceText = 18539, buyBackText = 10812;
    if (!cell.Filled())
        return;
    // Set before W5Tip returns, so HideTip knows the cell whichever tip is shown.
    _tipFor = &cell;
    if (W5Tip(cell))
        return;
    const int64_t price = cell.buyBack ? BuyBackValue(*cell.sold) : Price(*cell.row);
    const std::string words = ZelkNoticeOut::T(cell.buyBack ? buyBackText : priceText);
    // For "Price: %s!" gap is 7, and the text splits into "Price: ", the sum and "!". Without %s
    // the sum follows the whole text.
    const size_t gap = std::min(words.find("%s"), words.size());
    _tipText->SetText(Markup("<b>{0}</b>\n{1}<color=#FFFF6F>{2}</color>{3}")
                          .With(ZelkUiKit::ItemName(cell.buyBack ? cell.sold->ExcelId : cell.row->ItemId), words.substr(0, gap),
                                ZelkNoticeOut::MoneyJyt(price), words.substr(std::min(gap + 2, words.size()))));
    TipRect->SetActive(true);
    TipRect->SetHeight(_tipText->PreferredHeight() + 14);
    const Box &root = *TipRect->Parent(), &at = *cell.Rect();
    // The two canvases may have different cameras, so the cell's right corner goes through screen
    // space to the tip's parent.
    const auto corner =
        root.FromScreen(at.ToScreen({at.Area().X + at.Width(), at.Area().Y}, at.CanvasCamera()), root.CanvasCamera());
    TipRect->SetPosition(corner.value_or(Vec2()) + Vec2{4 - root.Area().X, -root.Area().Y});
    TipRect->MyNode().SetLastSibling();
}

void ZelkShopUi::HideTip(ZelkShopCell& cell)
{
    // A cell that no longer owns the tip mustn't close the one shown for another.
    if (_tipFor.Get() != &cell || !TipRect)
        return;
    _tipFor = {};
    TipRect->SetActive(false);
    ZelkW5ItemTip::Hide();
}

void ZelkShopUi::Update()
{
    constexpr int64_t refillFrames = 10;
    _inv.Now();
    if (Open() && !(_client && _client->Self))
        OnClosed();
    else if (Open() && BuyBackPage && Engine::Time::Frame() % refillFrames == 0)
        FillBuyBack();
    if (!Open())
        Engine::Rest();
}

}
