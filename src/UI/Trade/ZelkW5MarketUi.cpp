/*
 * Fills and refreshes the item mall window: a page of up to fifteen cards, five best sellers, page
 * buttons, balances and one shared tooltip. The setters and the mall's balance event only mark the
 * window dirty, and Update then runs Fill once, which reads the goods anew and clamps the page.
 * OnOpened resets the passing state before the window shows, and OnClosed gives back the popup,
 * the purchase dialog and the preview. The pointer components on the cards reach the window
 * through the static Instance and do nothing while there is none.
 */
#include "UI/Trade/ZelkW5MarketUi.h"

#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkCharacterPreview.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Trade/ZelkMallUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using GameData::Items::MallTabs;
using Shop::ZelkGameShop;
using ZelkW5Ui::Th;

static void Look(const ZelkW5Button& button, bool on)
{
    button.button->Target()->SetColor(on ? Th().gold : Th().line);
    button.label->SetColor(on ? Th().goldHi : Th().txt);
}

static std::shared_ptr<Sprite> CoinOf(Shop::MallCoin coin)
{
    if (coin == Shop::MallCoin::FreeMoney)
        return Th().win ? Th().win->coinGold : nullptr;
    // The HUD's coin stands in when the layout has no ingot; with no HUD skin either, the result
    // is null.
    const auto ingot = ZelkLayouts::SpriteOf("PlayerTradeDlg", "ChildWin41");
    return ingot || !Th().hud ? ingot : Th().hud->iconCoin;
}

void ZelkW5MarketTip::PointerEntered(PointerEvent&)
{
    // The second test looks into the card's optional: an emptied card has no tooltip. The pointer
    // to the component's goods must be set before the first event.
    if (ZelkW5MarketUi::Instance && *goods)
        ZelkW5MarketUi::Instance->Tip(&**goods, Box::Of(MyNode()));
}

void ZelkW5MarketTip::Disable()
{
    // Passing its own box lets Tip ignore this call when the tooltip has already moved on to
    // another card.
    if (ZelkW5MarketUi::Instance)
        ZelkW5MarketUi::Instance->Tip(nullptr, Box::Of(MyNode()));
}

void ZelkW5MarketKeen::PointerEntered(PointerEvent&)
{
    if (ZelkW5MarketUi::Instance)
        ZelkW5MarketUi::Instance->Keen(k);
}

void ZelkW5MarketKeen::Disable()
{
    // If another card was entered first, its index is already in KeenIndex, and a late leave from
    // this one must not darken it.
    if (ZelkW5MarketUi::Instance && ZelkW5MarketUi::Instance->KeenIndex == k)
        ZelkW5MarketUi::Instance->Keen(-1);
}

ZelkW5MarketUi::ZelkW5MarketUi()
    : _mall(&ZelkMallUi::Mall, [this](ZelkGameShop& mall) {
          // A balance change only sets the flag, so several in one frame cost a single Fill.
          return AllOf(mall.Opened.Subscribe([this] { OnOpened(); }), mall.Closed.Subscribe([this] { OnClosed(); }),
                       mall.BalanceChanged.Subscribe([this] { _dirty = true; }));
      })
{}

bool ZelkW5MarketUi::Shown() const { return Win && Win->IsShown(); }
std::string ZelkW5MarketUi::BalanceShown() const { return _boundPoints->Text() + "/" + _points->Text(); }

int32_t ZelkW5MarketUi::ShownCards() const
{
    return int32_t(std::ranges::count_if(Cards, [](const Card& card) { return card.goods.has_value(); }));
}

std::vector<Shop::ZelkShopGoods> ZelkW5MarketUi::HotShown() const
{
    std::vector<Wares> shown;
    for (const Card& card : Hot)
        if (card.goods)
            shown.push_back(*card.goods);
    return shown;
}

int32_t ZelkW5MarketUi::PagesShown() const
{
    return int32_t(std::ranges::count_if(_pages, [](const auto& button) { return button->MyNode().ActiveSelf(); }));
}

bool ZelkW5MarketUi::SideButtonsLive() const
{
    return std::ranges::all_of(_side, [](const auto& side) { return side->MyNode().Active() && side->button->Interactable(); });
}

std::string ZelkW5MarketUi::KeenShown() const
{
    std::vector<std::string> lit;
    for (const auto& [mark, cards] : {std::pair("A", std::span<const Card>(Cards)), std::pair("S", std::span<const Card>(Hot))})
        for (size_t i = 0; i < cards.size(); i++)
            if (cards[i].keen->MyNode().ActiveSelf())
                lit.push_back(mark + std::to_string(i));
    return Base::Join(lit, ",");
}

std::vector<Shop::ZelkShopGoods> ZelkW5MarketUi::Goods()
{
    if (Category != MallTabs::Clothing)
        return ZelkGameShop::Tab(Category);
    // A negative SuitClass means that none is chosen yet. The first look at the clothing tab then
    // settles on the player's own profession, clamped into the list; this write is why the method
    // isn't const.
    if (SuitClass < 0)
        SuitClass =
            std::clamp(ZelkGameShop::OwnSuitProfession(_ui->client->SelfProfession()), 0, ZelkGameShop::SuitProfessions - 1);
    return ZelkGameShop::SuitTab(SuitClass);
}

void ZelkW5MarketUi::SetCategory(int32_t category)
{
    // Category 0 and numbers from TabCount up are refused before the exchange runs. Choosing the
    // current category again changes nothing, so the player keeps the page.
    if (category >= 1 && category < ZelkGameShop::TabCount && std::exchange(Category, category) != category)
        SetPage(0);
}

void ZelkW5MarketUi::SetPage(int32_t page)
{
    // Takes any number: Fill clamps it once it knows how many goods there are.
    Page = page;
    _dirty = true;
}

void ZelkW5MarketUi::SetSuitClass(int32_t suit)
{
    SuitClass = std::clamp(suit, 0, ZelkGameShop::SuitProfessions - 1);
    SetPage(0);
}

void ZelkW5MarketUi::OpenSuitList()
{
    std::vector<ZelkW5Popup::Option> suits;
    // The size is read before the new option is pushed, so it equals the option's index: 0 for the
    // first, 1 for the second.
    for (const uint32_t text : ZelkGameShop::SuitListTextIds)
        suits.push_back({ZelkNoticeOut::T(text), [this, suit = int32_t(suits.size())] { SetSuitClass(suit); }});
    ZelkW5Popup::Show(Win->Rect()->Parent(), _suitDrop->Rect(), suits, 140);
}

void ZelkW5MarketUi::Keen(int32_t card)
{
    // The cast turns -1 into a huge number, so one comparison refuses both negatives and 15
    // upwards. KeenIndex is then -1, which matches no card, and the loop below darkens them all.
    KeenIndex = size_t(card) < Cards.size() ? card : -1;
    for (const std::span<Card> cards : {std::span<Card>(Cards), std::span<Card>(Hot)})
        for (size_t i = 0; i < cards.size(); i++)
            if (cards[i].keen)
                cards[i].keen->MyNode().SetActive(int32_t(i) == KeenIndex);
}

void ZelkW5MarketUi::Tip(const Wares* goods, const Ref<Box>& at)
{
    if (goods) {
        auto context = ZelkW5ItemTip::Viewer();
        context.FromShop = true;
        ZelkW5ItemTip::Show(Win->Rect()->Parent(), _tipOwner = at, goods->ItemId(), context);
    } else if (_tipOwner && at == _tipOwner) {
        // Only the box that owns the tooltip gets here; a hide request from any other box is
        // ignored.
        _tipOwner = {};
        ZelkW5ItemTip::Hide();
    }
}

void ZelkW5MarketUi::Set(Card& card, const std::vector<Wares>& goods, size_t index)
{
    // The card keeps its own copy, since Fill's lists are gone when it returns. An index past the
    // end empties and hides the card, which is how a short last page is drawn.
    card.goods = index < goods.size() ? std::optional(goods[index]) : std::nullopt;
    card.r->SetActive(card.goods.has_value());
    if (!card.goods)
        return;
    card.name->SetText(ZelkUiKit::ItemName(card.goods->ItemId()));
    ZelkW5Pieces::SetDrawn(card.icon, Items::ZelkItemDb::Icon(card.goods->ItemId(), /*equipView*/ true));
    card.price->SetText(std::to_string(card.goods->Price));
    ZelkW5Pieces::SetDrawn(card.coin, CoinOf(card.goods->Coin));
    if (card.tryOn)
        card.tryOn->MyNode().SetActive(card.goods->Tab == MallTabs::Clothing);
}

void ZelkW5MarketUi::Fill()
{
    const std::vector<Wares> hot = ZelkGameShop::Tab(MallTabs::Hot), goods = Goods();
    // Rounds up: 31 goods give (31 + 14) / 15 = 3 pages. No goods still give one page, with its
    // cards hidden.
    const int32_t pages = std::max(1, (int32_t(goods.size()) + PerPage - 1) / PerPage);
    // Must come before the cards are filled, or a list that has shrunk would leave the view past
    // its end.
    Page = std::clamp(Page, 0, pages - 1);
    for (size_t i = 0; i < Hot.size(); i++)
        Set(Hot[i], hot, i);
    for (size_t i = 0; i < Cards.size(); i++)
        Set(Cards[i], goods, size_t(Page * PerPage) + i);
    // With 10 pages, Page 5 gives 5 - 6 + 2 = 1, so the buttons read 2 to 7 and the current one
    // reads 6. Page 9 gives 5, clamped to 4: buttons 5 to 10.
    _firstPage = std::clamp(Page - PageButtons + 2, 0, std::max(0, pages - PageButtons));    // the next page always has a button
    for (int32_t page = _firstPage; const auto& button : _pages) {
        button->MyNode().SetActive(page < pages);
        Look(*button, page == Page);
        // Prints the number from one and moves on to the next button; the two lines above still
        // need it counted from zero.
        button->label->SetText(std::to_string(++page));
    }
    for (int32_t category = 1; const auto& button : _categories)
        Look(*button, category++ == Category);
    _suitDrop->MyNode().SetActive(Category == MallTabs::Clothing);
    // SuitClass may still be -1 while another category is shown; the hidden button then takes the
    // first text.
    _suitDrop->label->SetText(ZelkNoticeOut::T(ZelkGameShop::SuitListTextIds[size_t(std::max(SuitClass, 0))]));
    const ZelkGameShop* mall = _mall.Now();
    _boundPoints->SetText(std::to_string(mall ? std::max<int64_t>(mall->BindTongBao, 0) : 0));
    _points->SetText(std::to_string(mall ? std::max<int64_t>(mall->TongBao, 0) : 0));
}

std::optional<float> ZelkW5MarketUi::ChatEdge() const
{
    const Ref<Box> chat = HudPlaces::Instance ? HudPlaces::Instance->ChatRect() : nullptr;
    if (!ZelkW5Pieces::IsShown(chat))
        return {};
    return Win->MyNode().Parent()->ToLocal(chat->WorldCorners()[2]).X;
}

bool ZelkW5MarketUi::FitsRightOfChat() const
{
    const auto edge = ChatEdge();
    // Everything is measured from the middle of the parent. With a parent 1600 wide, no safe edge
    // and the chat ending at -400, there is room for 800 + 400 = 1200. Half a unit is allowed for
    // rounding.
    return !edge
           || Win->Rect()->Parent()->Width() / 2 - Th().safeEdge - *edge >= Win->Rect()->Width() * Win->MyNode().Scale().X - 0.5f;
}

void ZelkW5MarketUi::ClearChat()
{
    const float half = Win->Rect()->Width() * Win->MyNode().Scale().X / 2;
    const float room = std::max(0.0f, Win->Rect()->Parent()->Width() / 2 - Th().safeEdge - half);
    // Without a chat the second value is 0 and OpenShiftX wins. With the chat's edge at -400 and
    // half a width of 556.5, the centre moves to 156.5. The limit by room comes last: staying on
    // the screen matters more than clearing the chat.
    const float x = std::max(OpenShiftX, ChatEdge().value_or(-half) + half);
    ZelkW5Ui::Place(Win->Rect(), {0.5f, 0.5f}, {0.5f, 0.5f}, {std::min(x, room), 0});
}

void ZelkW5MarketUi::OnOpened()
{
    // Forgets the suit, so that Goods picks the player's own again; Category and Page are left as
    // they were.
    SuitClass = -1;
    _dirty = true;
    Keen(-1);
    ResetRoom();
    ShowRoom();
    ClearChat();
    Win->Open();
    ZelkWindowKinds::Opened(_ui, ZelkWindowKinds::Kind::Single, &Win->MyNode());
}

void ZelkW5MarketUi::OnClosed()
{
    ZelkW5Popup::Close();    // the list of suits lies on the common root
    _testShown = false;
    CloseConfirm();
    Win->Follow(false);
    ReleasePreview();
}

void ZelkW5MarketUi::TestShow()
{
    // Set first, because Update closes a window whose mall isn't open unless this flag stands.
    _testShown = true;
    OnOpened();
}

void ZelkW5MarketUi::Update()
{
    constexpr float degreesASecond = 90;
    const ZelkGameShop* mall = _mall.Now();
    if (!Shown())
        return Engine::Rest();
    if (!_testShown && !(mall && mall->IsOpen()))
        return OnClosed();
    if (_preview && _preview->autoFromLoginUi) {    // the character window has just given it back
        _preview = nullptr;
        ShowRoom();
    }
    if (ConfirmOpen())
        KeepKeyboard(_count->field);
    // With _turn at 1 and 60 frames a second this adds 1.5 degrees a frame. Unscaled time keeps
    // the speed when the game's time is slowed.
    if (_turn != 0 && _preview)
        _preview->SetYaw(_yaw += _turn * degreesASecond * Engine::Time::UnscaledDelta());
    // The flag is cleared before Fill, so a change raised during it is drawn in the next frame.
    if (std::exchange(_dirty, false))
        Fill();
}

void ZelkW5MarketUi::Destroyed()
{
    // When a newer window has become the Instance, SkinShown is left alone.
    if (!Instance || Instance.Get() == this)
        ZelkMallUi::SkinShown = {};
}

}
