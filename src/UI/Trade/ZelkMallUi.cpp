/*
 * Shows the legacy mall window from the running ZelkGameShop and sends it what the player asks
 * for. The follower passes on the module's events: an opening shows the window, builds the tabs
 * and chooses the first, while balances, purchases and failures mark the window dirty. Clicks
 * change Tab, Page, Selected and Count, and Refresh copies that state to the controls. A purchase
 * starts in BuySelected, but its outcome arrives later as Bought or BuyFailed.
 */
#include "UI/Trade/ZelkMallUi.h"

#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Shop::MallCoin;
using Shop::ZelkGameShop;
using ZelkUiKit::PlacedButton;
using ZelkW5Ui::TL;

namespace {

const PlayerAction mallAction({.Place = 190,
                               .Menu = ActionMenu::Main,
                               .Name = "BN_FUNC_6",
                               .OtherButtons = {"bn_shop"},
                               .Key = "GAMESHOP_MENU1",
                               .Usual = Engine::Key::P,
                               .Kept = true,
                               .Text = "W5.TIP.MALL",
                               .Do = PlayerAction::Toggles(&ZelkGameUi::Mall)});

// The replacement comes before the lookup, so the text tables are asked for the name that already
// has "Tongbao" in it.
std::string CoinName(MallCoin coin) { return ZelkUiText::T(Base::Replace(ZelkGameShop::CoinName(coin), "Puan", "Tongbao")); }

// A negative balance means that it is not known, as it also is without a running module. It reads
// "?", so that it cannot be taken for a real 0.
std::string BalanceText(MallCoin coin)
{
    const int64_t balance = ZelkMallUi::Mall() ? ZelkMallUi::Mall()->Balance(coin) : -1;
    return balance < 0 ? "?" : std::to_string(balance);
}

}

ZelkMallUi::ZelkMallUi()
    : _mall(&Mall, [this](ZelkGameShop& mall) {
          return AllOf(mall.Opened.Subscribe([this] { OnShopOpened(); }), mall.BalanceChanged.Subscribe([this] { MarkDirty(); }),
                       mall.Bought.Subscribe([this](const auto& bought) {
                           Tell(Base::Format("{0} ×{1}", Items::ZelkItemDb::Name(bought.ItemId), bought.Count));
                       }),
                       mall.BuyFailed.Subscribe([this](int32_t code, const std::string& text) { OnFailed(code, text); }));
      })
{}

ZelkGameShop* ZelkMallUi::Mall() { return Systems::Running<ZelkGameShop>(); }

const UiPart legacyMallPart =
    OnCanvas<ZelkMallUi>(350, [](ZelkGameUi& ui) { ui.Mall = ZelkMallUi::Build(ui.canvas, ui.client); });

Ref<ZelkMallUi> ZelkMallUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const auto ui = Hold<ZelkMallUi>("Magaza", canvas, client);
    ui->UsePanel("MagazaPenceresi", {0.5f, 0.5f}, {0, 10}, {520, 616});
    ui->BuildWin();
    ui->RefreshEvery(1);
    return ui;
}

void ZelkMallUi::BuildWin()
{
    constexpr int32_t columns = 5;
    Title = ZelkUiKit::Text(TL("Baslik", Win, 0, 10, 520, 24), "NESNE MAĞAZASI", 18, ZelkUiKit::OptionColor, Align::Center);
    PlacedButton(Win, "Kapat", {{1, 1}, {-8, -8}, {66, 22}}, [this] { Toggle(); });
    _tabsRow = TL("Sekmeler", Win, 12, 38, 496, 76);
    _banner = ZelkUiKit::Text(TL("Bakimda", Win, 12, 118, 496, 20), "", 12, {1, 0.6f, 0.4f}, Align::Center);
    const Ref<Box> grid = TL("Vitrin", Win, 30, 142, 460, 276);
    ZelkW5Ui::Img(grid, Color{0, 0, 0, 0.3f});
    for (int32_t k = 0; k < PerPage; k++) {
        // The division is done on integers and gives the row before the cast. Shelf 7 is in column
        // 2 of row 1, so it starts at 2 * 92 + 2 = 186 and 92 + 2 = 94, and 88 units of the 92 are
        // used.
        const Ref<Box> cell =
            TL("Mal" + std::to_string(k), grid, float(k % columns) * Cell + 2, float(k / columns) * Cell + 2, Cell - 4, Cell - 4);
        _shelves.push_back({ZelkUiKit::Panel(cell, {}, /*frame*/ false), ZelkW5Ui::Img(TL("Simge", cell, 24, 4, 40, 40), Color{}),
                            ZelkUiKit::Text(ZelkW5Ui::Stretch("Ad", cell, 3, 46, 3, 2), "", 10, {}, Align::Top)});
        // The page is read at the time of the click, not when the shelf is built: shelf 3 on page
        // 2 selects good 15 + 3 = 18.
        cell->Add<ZelkClickRelay>()->onLeft = [this, k] { SelectIndex((Page - 1) * PerPage + k); };
    }
    PlacedButton(Win, "<", {{0.5f, 1}, {-60, -424}, {30, 22}}, [this] { Turn(-1); });
    PlacedButton(Win, ">", {{0.5f, 1}, {60, -424}, {30, 22}}, [this] { Turn(1); });
    _pageText = ZelkUiKit::Text(TL("Sayfa", Win, 230, 424, 60, 22), "", 13, {}, Align::Center);
    _selection = ZelkUiKit::Text(ZelkW5Ui::BL("Secili", Win, 15, 40, 350, 54), "", 12, {}, Align::TopLeft);
    for (const int32_t step : {-1, 1}) {
        const auto button = PlacedButton(Win, step < 0 ? "-" : "+", {{1, 0}, {step < 0 ? -122.0f : -92.0f, 70}, {26, 22}},
                                         [this, step] { SetCount(Count + step); });
        button->MyNode().FindBelow<Label>(true)->Box().SetOffsets({}, {});
    }
    _buy = PlacedButton(Win, "Satın al", {{1, 0}, {-14, 40}, {110, 26}}, [this] { BuySelected(); });
    _buy->MyNode().Add<Engine::Ui::FirstPressOnly>();
    _balance = ZelkUiKit::Text(ZelkW5Ui::BL("Bakiye", Win, 12, 10, 496, 20), "", 12, {1, 0.85f, 0.3f}, Align::MidlineLeft);
}

// A name that starts with "sekme" gives way to a numbered title. For other names the first letter
// is raised, cut off by UTF-16 length, since cutting one byte could split a Turkish letter. The
// finished title is what gets translated.
std::string ZelkMallUi::TabTitle(int32_t tab)
{
    const std::string name = Base::Replace(ZelkGameShop::TabName(tab), "Puan", "Tongbao");
    return name.starts_with("sekme")
               ? ZelkUiText::T("Vitrin {0}", tab)
               : ZelkUiText::T(Base::ToUpper(Base::Utf16Substring(name, 0, 1)) + Base::Utf16Substring(name, 1));
}

std::string ZelkMallUi::BannerText() const { return _banner->MyNode().ActiveSelf() ? _banner->Text() : ""; }

// Lays the tabs out from left to right and wraps them into rows. Tabs without goods get no button,
// so a place in _tabs is not a tab number, and the number is stored beside the button.
void ZelkMallUi::BuildTabs()
{
    Vec2 at;
    for (int32_t tab = 0; tab < ZelkGameShop::TabCount; tab++) {
        if (ZelkGameShop::Tab(tab).empty())
            continue;
        // A title of 8 letters gives 8 * 8 + 14 = 78; one of 4 would give 46 and is raised to 56.
        const float width = std::max(56.0f, 8 * float(Base::Utf16Length(TabTitle(tab))) + 14);
        // The first tab of a row stays there even if it is wider than the row, as a new row would
        // give it no more room. Y falls by 25 because the tabs hang from the top: 22 for the
        // button and 3 between rows.
        if (at.X > 0 && at.X + width > _tabsRow->Width())
            at = {0, at.Y - 25};
        _tabs.emplace_back(tab,
                           PlacedButton(_tabsRow, TabTitle(tab), {{0, 1}, at, {width, 22}, 12}, [this, tab] { ShowTab(tab); }));
        at.X += width + 3;
    }
}

void ZelkMallUi::OnShopOpened()
{
    // Only whether SkinShown is set counts here, not what it returns. Toggle is the one that calls
    // it.
    if (SkinShown)
        return;
    ShowWin(true);
    // The tabs are built at an opening and kept. If no tab had goods, the list is still empty and
    // the next opening tries again.
    if (_tabs.empty())
        BuildTabs();
    // Tab is negative only before the first choice, so later openings come back to the tab used
    // last.
    if (Tab < 0 && !_tabs.empty())
        ShowTab(_tabs[0].first);
}

// Asks the module to close if this window or the skin is showing, and otherwise to open. The
// window never shows itself here: it is hidden in both cases, and OnShopOpened shows it once the
// module reports the opening.
void ZelkMallUi::Toggle()
{
    ZelkGameShop* mall = _mall.Now();
    if (mall)
        ZelkNotice::Tell("magaza", Open() || (SkinShown && SkinShown()) ? mall->Close() : mall->Open());
    ShowWin(false);
}

// The goods must be replaced first, because pages and indexes count within them. SelectIndex(-1)
// then clears the choice, sets the count back to 1 and marks the window dirty.
void ZelkMallUi::ShowTab(int32_t tab)
{
    _goods = ZelkGameShop::Tab(Tab = tab);
    Page = 1;
    SelectIndex(-1);
}

// Stops at the first and last page instead of going round. The choice stays, since Selected holds
// the good itself and not its place on the page.
void ZelkMallUi::Turn(int32_t step)
{
    Page = std::clamp(Page + step, 1, Pages());
    MarkDirty();
}

void ZelkMallUi::SelectIndex(int32_t index)
{
    // The cast turns -1 into a huge number, so one comparison refuses negative indexes as well as
    // those past the end. The good is copied, which keeps Selected valid when _goods changes.
    Selected = size_t(index) < _goods.size() ? std::optional(_goods[size_t(index)]) : std::nullopt;
    SetCount(1);
}

void ZelkMallUi::SetCount(int32_t count)
{
    Count = std::clamp(count, 1, ZelkGameShop::MaxCount);
    MarkDirty();
}

void ZelkMallUi::Tell(std::string result)
{
    LastResult = std::move(result);
    MarkDirty();
}

void ZelkMallUi::OnFailed(int32_t code, const std::string& text)
{
    if (code < 0)    // the module tells the server's refusals, but not its silence
        ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "magaza", ZelkUiText::T("W5.MKT.NO_ANSWER"));
    Tell(text);
}

void ZelkMallUi::BuySelected()
{
    // Only a refusal given at once is written to LastResult here. For a request that went out,
    // Bought or BuyFailed fills it in later.
    if (Mall() && Selected)
        if (const Base::Refusal refusal = Mall()->Buy(&*Selected, Count); ZelkNotice::Tell("magaza", refusal))
            LastResult = refusal.Why();
    MarkDirty();
}

Markup ZelkMallUi::SelectionText() const
{
    if (!Selected)
        return ZelkUiKit::Own(Markup("<color=#999>Bir mal seçin.</color>"));
    // Without a module the wanted count is taken as affordable, so the warning does not appear.
    const int32_t affordable = Mall() ? Mall()->Affordable(*Selected, Count) : Count;
    // The total is multiplied in 64 bits, so it may pass 2,147,483,647. With a price of 120, a
    // count of 3 and money for 2, the line shows 360 and adds that only 2 can be bought.
    return ZelkUiKit::Own(
               Markup("<b>{0}</b> × {1}  ·  toplam <color=#FFD84A>{2} {3}</color>\n<size=90%><color=#aaa>Birim {4} · bakiye "
                      "{5}{6}</color></size>"))
        .With(ZelkUiKit::ItemName(Selected->ItemId()), Count, int64_t(Selected->Price) * Count, CoinName(Selected->Coin),
              Selected->Price, BalanceText(Selected->Coin),
              affordable < Count ? " " + ZelkUiText::T("· yalnız {0} adet alınabilir", affordable) : "");
}

void ZelkMallUi::Refresh()
{
    constexpr Color chosenTab{0.55f, 0.40f, 0.15f, 0.9f}, chosenShelf{0.55f, 0.40f, 0.15f, 0.7f};
    constexpr Color plainTab{0.20f, 0.16f, 0.12f, 0.9f}, plainShelf{0.12f, 0.10f, 0.08f, 0.8f};
    for (const auto& [tab, button] : _tabs)
        button->Target()->SetColor(tab == Tab ? chosenTab : plainTab);
    _banner->MyNode().SetActive(false);
    // With 32 goods, page 3 starts at index 30 and shows 2 shelves; the other 13 are hidden. An
    // empty tab shows none.
    const int32_t first = (Page - 1) * PerPage;
    ShownGoods = std::clamp(int32_t(_goods.size()) - first, 0, PerPage);
    for (int32_t k = 0; k < PerPage; k++) {
        const Shelf& shelf = _shelves[size_t(k)];
        shelf.Ground->MyNode().SetActive(k < ShownGoods);
        if (k >= ShownGoods)
            continue;
        const Shop::ZelkShopGoods& goods = _goods[size_t(first + k)];
        // Selected is a copy, so the row index tells whether this is the same good.
        shelf.Ground->SetColor(Selected && Selected->RowIndex() == goods.RowIndex() ? chosenShelf : plainShelf);
        shelf.Icon->SetSprite(Items::ZelkItemDb::Icon(goods.ItemId()));
        // Without an icon the image is switched off, so that no bare box is left on the shelf.
        shelf.Icon->SetEnabled(bool(shelf.Icon->Sprite()));
        shelf.Text->SetText(Markup("{0}\n<color=#FFD84A>{1} {2}</color>")
                                .With(ZelkUiKit::ItemName(goods.ItemId()), goods.Price, CoinName(goods.Coin)));
    }
    _pageText->SetText(Base::Format("{0}/{1}", Page, Pages()));
    _selection->SetText(SelectionText());
    // While a purchase waits for its answer the button is off, and a second press cannot send
    // another one.
    _buy->SetInteractable(Selected && Mall() && !Mall()->BuyPending());
    _balance->SetText(ZelkUiText::T("Tongbao: {0}   Bağlı Tongbao: {1}   Serbest para: {2}", BalanceText(MallCoin::TongBao),
                                    BalanceText(MallCoin::BindTongBao), BalanceText(MallCoin::FreeMoney)));
}

void ZelkMallUi::Update()
{
    // The result is not needed. The call lets the follower look for the module at each update and
    // hook up the constructor's handlers before the window goes on.
    _mall.Now();
    ZelkLegacyWindow::Update();
}

}
