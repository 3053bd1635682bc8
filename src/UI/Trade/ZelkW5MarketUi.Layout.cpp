/*
 * Lays out the market window: best sellers at the left, then categories, a grid of cards with page
 * buttons, and the fitting room with the balances at the right, plus the box that confirms a
 * purchase. Build makes the parts in a fixed order, because the room hangs on the window's body
 * and Dress reaches into both the window and the box. Cards and labels are created empty, and the
 * buttons read the current goods or page when pressed. Phone and desktop share the code;
 * ZelkW5Mobil::On picks the measures while the parts are built, so a later change would not move
 * them.
 */
#include "UI/Trade/ZelkW5MarketUi.h"

#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Trade/ZelkMallUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using ZelkW5Pieces::Caption;
using ZelkW5Ui::Capitals;
using ZelkW5Ui::Th;
using ZelkW5Ui::TL;

namespace {

constexpr Color PriceColor{1, 0.89f, 0.275f}, HintColor{0.914f, 1, 0.78f};

/// On phones, whose screens are wide, the categories stand in two columns; a finger hits them, and the buttons at the right.
struct Spread {
    float Grid = 0, Side = 0, Window = 0;    // how far each lies further right, and its right edge
    // Without a phone all three are 0, so the layout adds them unconditionally and the desktop
    // positions stay as written.
    static Spread Now() { return ZelkW5Mobil::On() ? Spread{162, 186, 226} : Spread(); }
};

/// The window looks after itself; the host only learns where it lies.
struct Hosted final : ZelkW5HostedWin {
    static std::unique_ptr<Hosted> Build(ZelkW5Windows& host)
    {
        // A null result tells the host that nothing was built, which happens when it has no game
        // UI or no mall.
        return ZelkW5MarketUi::Build(host) ? std::make_unique<Hosted>() : nullptr;
    }
    Ref<Box> HitRect() const override
    {
        // A closed window yields null, so its rectangle counts only while it is open.
        return ZelkW5MarketUi::Instance && ZelkW5MarketUi::Instance->Win->IsOpen() ? ZelkW5MarketUi::Instance->Win->Rect()
                                                                                   : nullptr;
    }
};
const UiPart marketPart = OnWindows<Hosted>(ZelkW5Windows::Place::Market);

Ref<ZelkW5Button> AddButton(const Ref<Box>& parent, std::string_view name, std::string_view text, const Engine::Rect& at,
                            std::function<void()> click, ZelkW5Button::Kind kind = ZelkW5Button::Kind::Ghost)
{
    // Below 30 units a button holds a single sign: + and − are 18 wide on the desktop and the
    // turning arrows 28. On phones they grow to 32 and 52 and are treated as ordinary buttons.
    // Dress draws its line at 30 too.
    const bool isSign = at.Width < 30;
    return ZelkW5Pieces::ButtonAt(parent, name, at, text, std::move(click), {.kind = kind, .spacing = 0, .fills = isSign});
}

Ref<Image> AddIcon(const Ref<Box>& slot, float inset)
{
    // The slot takes the pointer, so the tip that BuildCard puts on it can react. The picture
    // inside starts empty and is set once the goods are known.
    ZelkW5Ui::Img(slot, Th().hud ? Th().hud->slotBackground : nullptr)->PointerTarget = true;
    const Ref<Image> icon = ZelkW5Pieces::Drawn(ZelkW5Ui::Stretch("Resim", slot, inset, inset, inset, inset), nullptr);
    icon->SetKeepsAspect(true);
    return icon;
}

}

Ref<ZelkW5MarketUi> ZelkW5MarketUi::Build(ZelkW5Windows& host)
{
    // Checked before anything is created, so a refusal leaves no node behind.
    if (!host.Ui || !host.Ui->Mall)
        return {};
    const Ref<ZelkW5MarketUi> ui = Box::Create("W5Market", host.Scaled)->Add<ZelkW5MarketUi>();
    ui->_ui = host.Ui;
    ui->BuildWindow(host.Scaled);
    ui->BuildRoom();
    ui->BuildConfirm(host.Scaled);
    WhenDressed(*ui, [market = ui.Get()] { market->Dress(); });
    ZelkMallUi::SkinShown = [ui] { return ui && ui->Shown(); };
    // Instance is set last, so HitRect, which looks there, finds no half-built window.
    return Instance = ui;
}

void ZelkW5MarketUi::BuildWindow(const Ref<Box>& scaled)
{
    constexpr size_t columns = 3;
    const Spread spread = Spread::Now();
    Win = ZelkW5Window::Create(scaled, "W5Market_Pencere", "W5.MKT.TITLE", Size + Vec2{spread.Window, 0});
    Win->escCloses = true;
    // OnClosed runs at once when there is no mall or when its Close returns true. When Close
    // returns false, nothing is hidden here.
    Win->CloseRequest = [this] {
        if (!_mall.Now() || _mall.Now()->Close())    // closed already
            OnClosed();
    };
    const Ref<Box> body = Win->Body;
    body->Stretch();
    const Ref<Box> hot = TL("CokSatanlar", body, 18, 35, 211, 590);
    _grounds = {ZelkW5Pieces::Patch(hot, "Zemin", {0, 6, 211, 584}, {0, 0, 0, 0.25f}),    // clear of the painted header
                ZelkW5Pieces::Patch(body, "Yan",
                                    ZelkW5Mobil::On() ? Engine::Rect{1078, 84, 250, 474} : Engine::Rect{912, 84, 191, 458},
                                    {0, 0, 0, 0.25f})};
    for (size_t i = 0; i < Hot.size(); i++)
        BuildCard(Hot[i], TL("Kart", hot, 10, 29 + float(i) * CardPitch, HotW, CardH), /*onPage*/ false);
    // Cards fill the grid row by row. With three columns, card 4 falls in column 1 of row 1: one
    // card width and gap to the right of the first, and one CardPitch below 116.
    for (size_t i = 0; i < Cards.size(); i++) {
        BuildCard(Cards[i],
                  TL("Kart", body, GridX + spread.Grid + float(i % columns) * (CardW + CardGapX),
                     116 + float(i / columns) * CardPitch, CardW, CardH),
                  /*onPage*/ true);
        Cards[i].r->Add<ZelkW5MarketKeen>()->k = int32_t(i);
    }
    const bool isPhone = ZelkW5Mobil::On();
    const int32_t categoryColumns = isPhone ? 2 : 1;
    const Vec2 first{243, isPhone ? 77.0f : 115}, pitch = isPhone ? Vec2{130, 98} : Vec2{98.5f, 30.5f};
    // Tab 0 gets no button, so the button of tab k is _categories[k - 1]. Tab 4 stands on a phone
    // in column 1, row 1, at (373, 175), and on the desktop in the fourth row of the single
    // column, at (243, 206.5). The 2.5 taken off each size is the gap between neighbours.
    for (int32_t k = 1; k < Shop::ZelkGameShop::TabCount; k++) {
        const Vec2 at = first + pitch * Vec2{float((k - 1) % categoryColumns), float((k - 1) / categoryColumns)};
        _categories.push_back(AddButton(body, Base::Format("Kategori{0}", k), Capitals(Base::Format("W5.MKT.CAT_{0}", k)),
                                        {at.X, at.Y, pitch.X - 2.5f, pitch.Y - 2.5f}, [this, k] { SetCategory(k); }));
        Label& caption = *_categories.back()->label;
        caption.SetAutoSize(13, ZelkW5Mobil::Grown(13));
        caption.SetWrap(true);
        caption.SetLineSpacing(-22);
        const float side = isPhone ? 4 : 0;
        caption.Box().SetOffsets({side, 0}, {-side, 0});
    }
    const float pagePitch = isPhone ? 58 : 55;
    // A button stands for a place in the row, not for a fixed page: _firstPage is read at the
    // press, so with _firstPage at 4 the button with i = 2 opens page 6. The captions stay empty
    // here for the same reason.
    for (int32_t i = 0; i < PageButtons; i++)
        _pages.push_back(
            AddButton(body, Base::Format("Sayfa{0}", i), "",
                      {340 + spread.Grid + float(i) * pagePitch, isPhone ? 76.0f : 78, pagePitch - 1, isPhone ? 27.0f : 23},
                      [this, i] { SetPage(_firstPage + i); }));
    _suitDrop =
        AddButton(body, "SuitListe", "", isPhone ? Engine::Rect{760 + spread.Grid, 70, 146, 44} : Engine::Rect{804, 77, 102, 28},
                  [this] { OpenSuitList(); });

    // Writes the fixed caption and returns only the label for the amount beside it, which is the
    // part that changes later.
    const auto balance = [&](float y, uint32_t text) {
        Caption(body, "Etiket", {919 + spread.Side, y, 96, 20}, ZelkW5Wording::Text(text),
                {.size = Th().sizeTarget, .color = Th().txt});
        return Caption(body, "Etiket", {1015 + spread.Side, y, 80, 20}, "",
                       {.size = Th().sizeTarget, .color = Th().txt, .align = Align::Center});
    };
    Caption(body, "Etiket", {919 + spread.Side, 373, 170, 20}, ZelkW5Wording::Text(92302),
            {.size = Th().sizeTarget, .color = Th().txt});
    _boundPoints = balance(398, 92304);
    _points = balance(423, 92303);
    // Both buttons are centred on 1014.5 plus the phone's shift: 135 wide from x 947 on the
    // desktop, 165 wide from x 1118 on a phone.
    const float sideWidth = isPhone ? 165 : 135, sideX = 1014.5f + spread.Side - sideWidth / 2;
    _side = {AddButton(body, "W5.MKT.EXCHANGE", Capitals("W5.MKT.EXCHANGE"), {sideX, 458, sideWidth, 28}, {}),
             AddButton(body, "W5.MKT.PAYMENT", Capitals("W5.MKT.PAYMENT"), {sideX, isPhone ? 520.0f : 490, sideWidth, 28}, {})};
}

/// The skin's frame and buttons. The header stays low, since the best sellers begin right below it, and the buttons that show
/// a choice by their colour stay plain.
void ZelkW5MarketUi::Dress()
{
    using ZelkW5Skin::Kademe;
    const Ref<Node> frame = Win->MyNode().FindChild("Cerceve");
    ZelkW5KitDress::Floating(Box::Of(*frame));
    ZelkW5KitDress::Floating(_confirmCard);
    for (const Ref<Box>& root : {Win->Body, _confirmCard})
        for (const Ref<ZelkW5Button>& button : root->MyNode().All<ZelkW5Button>(true))
            if (std::ranges::count(_categories, button) + std::ranges::count(_pages, button) == 0 && button->Rect()->Width() > 30)
                ZelkW5KitDress::Button(button, button->kind == ZelkW5Button::Kind::Primary ? Kademe::Birincil : Kademe::Ikincil);
    _suitDrop->label->Box().SetOffsets({3, 0}, {-3, 0});    // the names of the suits are long
    _suitDrop->label->SetWrap(true);
    _suitDrop->label->SetLineSpacing(-22);
    _suitDrop->label->SetOverflow(Engine::Ui::Overflow::Show);
    for (const Ref<Image>& ground : _grounds)
        ZelkW5Skin::DressPanel(ground);
    for (const std::span<Card> cards : {std::span<Card>(Cards), std::span<Card>(Hot)})
        for (const Card& card : cards)
            ZelkW5Skin::DressPanel(card.r->Find<Image>());
}

// The buttons and the tip keep the address of this card, not a copy of its goods. Refilling
// card.goods therefore changes what they act on without rebuilding them, but the card itself must
// not move or die while its box lives.
void ZelkW5MarketUi::BuildCard(Card& card, const Ref<Box>& rect, bool onPage)
{
    const float width = rect->Width();
    ZelkUiKit::Panel(card.r = rect, {0, 0, 0, 0.35f}, /*frame*/ false);
    const Ref<Box> keen = ZelkW5Ui::Stretch("Secim", rect);
    const auto lit = Th().win ? Th().win->rowActive : nullptr;
    // Without a picture from the theme, a faint gold tint marks the chosen card instead.
    card.keen = ZelkW5Ui::Img(keen, lit, lit ? Color{} : Color{1, 0.85f, 0.4f, 0.18f});
    ZelkW5Ui::Edges(keen, Th().gold.WithAlpha(0.85f));
    keen->SetActive(false);

    const Ref<Box> slot = TL("Simge", rect, 5, 41, 30, 30);
    card.icon = AddIcon(slot, 2);
    slot->Add<ZelkW5MarketTip>()->goods = &card.goods;
    card.name =
        Caption(rect, "Ad", {5, 3, width - 10, 36}, "", {.size = Th().sizeTarget, .align = Align::TopLeft, .wraps = true});
    card.name->SetLineSpacing(-14);
    card.name->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    card.coin = ZelkW5Ui::Img(TL("Sikke", rect, 40, 50, 16, 12), Color{});
    card.coin->SetKeepsAspect(true);
    card.price = Caption(rect, "Fiyat", {60, 46, width - 65, 20}, "", {.size = Th().sizeTarget, .color = PriceColor});
    // The action strip is the lowest 35 units of the card, with this line along its top; the
    // buttons start 3 units below it.
    ZelkW5Ui::Img(TL("Cizgi", TL("Eylem", rect, 0, CardH - 35, width, 35), 5, 0, width - 10, 1), Th().line.WithAlpha(0.5f));
    // Best sellers get no try-on button, so their tryOn stays unset. On page cards it ends at
    // width - 75, which leaves 6 units before the buy button at width - 69.
    if (onPage)
        card.tryOn = AddButton(rect, "DENE", Capitals("W5.MKT.TRY"), {width - 139, CardH - 32, 64, 28},
                               [this, &card] { TryOn(card.goods); });
    card.buy = AddButton(
        rect, "AL", Capitals("W5.MKT.BUY"), {width - 69, CardH - 32, 64, 28}, [this, &card] { Ask(card.goods); },
        ZelkW5Button::Kind::Primary);
}

void ZelkW5MarketUi::BuildRoom()
{
    constexpr uint32_t soonText = 10916;
    const bool isPhone = ZelkW5Mobil::On();
    const float middle = 1010 + Spread::Now().Side, soonWidth = isPhone ? 110 : 96;
    const Ref<Box> room = TL("DenemeOdasi", Win->Body, middle - 81, 100, 162, 257);
    ZelkW5Ui::Img(room, Color{0, 0, 0, 0.35f});
    _room = ZelkW5Ui::Stretch("Model", room, 6, 6, 6, 30)->Add<Engine::Ui::RawImage>();
    // Sideways the cut is even: 0.076 is left out at both edges, since 0.076 + 0.848 = 0.924.
    _room->SetUv({0.076f, 0.1f, 0.848f, 1});    // the figure in its true shape, and his head below the button
    _room->SetEnabled(false);
    AddButton(Win->Body, "GERI", Capitals("W5.MKT.RESET"), {middle - 90, 113, 96, 28}, [this] { ResetRoom(); });
    AddButton(Win->Body, "YAKINDA", Capitals("W5.MKT.SOON"), {middle - soonWidth / 2, 331, soonWidth, 28},
              [] { ZelkNotice::Tell(ZelkUiNotify::Kind::Green, "magaza", soonText, "ES.54"); });
    // The right arrow mirrors the left one about the middle. On the desktop they start at 928 and
    // 2 * 1010 - 928 - 28 = 1064, so their outer edges both lie 82 from 1010. On a phone the left
    // one is placed 6 units before the wider middle button, and the mirror keeps the same gap on
    // the other side.
    const float arrow = isPhone ? 52 : 28, left = isPhone ? middle - soonWidth / 2 - 6 - arrow : 928;
    for (const int way : {1, -1}) {
        // The arrows act while held, not on a click: pressing sets _turn to the direction and
        // letting go sets it back to 0, so the click handler stays empty.
        const auto hold = AddButton(Win->Body, Base::Format("Don{0}", way), way > 0 ? "◄" : "►",
                                    {way > 0 ? left : 2 * middle - left - arrow, 331, arrow, 28}, {})
                              ->Rect()
                              ->Add<ZelkW5HoldRelay>();
        hold->Down = [this, way] { _turn = float(way); };
        hold->Up = [this] { _turn = 0; };
    }
}

void ZelkW5MarketUi::BuildConfirm(const Ref<Box>& scaled)
{
    constexpr uint32_t hintText = 25364, countText = 6562;
    // The curtain is the parent of the whole box, so switching _confirm on or off shows or hides
    // the dimming and the card together.
    _confirm = ZelkW5Pieces::Curtain(scaled, "W5Market_Onay", Th().dimAlpha);
    ZelkW5OverlayLayer::Make(_confirm, 10);
    const Ref<Box> card = _confirmCard = ZelkW5Ui::R("Kart", _confirm, {0.5f, 0.5f}, {}, {284, 163});
    card->Add<ZelkW5ScaleCapGrows>();
    ZelkW5Ui::Panel(card, /*shadow*/ true, /*opaque*/ true);
    ZelkW5Ui::Header(card, Capitals("W5.MKT.CONFIRM_TITLE"), 30);
    ZelkW5Pieces::Close(ZelkW5Ui::TR("W5Kapat", card, 6, 5, 22, 22), [this] { CloseConfirm(); });

    _confirmIcon = AddIcon(TL("Simge", card, 14, 40, 44, 44), 3);
    _confirmName = Caption(card, "Ad", {70, 42, 186, 18}, "", {.size = Th().sizeBody, .minSize = Th().sizeMin});
    _confirmPrice = Caption(card, "Fiyat", {70, 64, 186, 18}, "", {.size = Th().sizeBody, .color = PriceColor});
    Caption(card, "Girin", {11, 92, 240, 18}, ZelkW5Wording::Text(hintText), {.size = Th().sizeSecondary, .color = HintColor});
    Caption(card, "Miktar", {11, 118, 36, 18}, ZelkW5Wording::Text(countText), {.size = Th().sizeSecondary, .color = HintColor})
        ->SetCharacterSpacing(-2);
    const bool isPhone = ZelkW5Mobil::On();    // a finger needs more of both signs
    // The signs and the field share the space left of the confirm button at 178. On the desktop +
    // covers 55 to 73, the field 76 to 148 and − 151 to 169; on a phone 50 to 82, 88 to 126 and
    // 133 to 165. The field gives up width for the larger signs, so widening one part means moving
    // the others.
    const float sign = isPhone ? 32 : 18, fieldX = isPhone ? 88 : 76, fieldWidth = isPhone ? 38 : 72;
    AddButton(card, "Arti", "+", {isPhone ? 50.0f : 55, 117, sign, 20}, [this] { Step(1); });
    ZelkW5Pieces::Framed(TL("KutuZemin", card, fieldX - 2, 116, fieldWidth + 4, 22), Th().line, {0.12f, 0.1f, 0.08f});
    _count =
        ZelkW5Input::Create(TL("Kutu", card, fieldX, 117, fieldWidth, 20), "", /*numeric*/ true, 1, Shop::ZelkGameShop::MaxCount);
    _count->field->SelectsAllOnPress = true;    // else the digit typed next joins the 1 that was there
    _count->field->TextLabel()->SetAlign(Align::Center);
    _count->field->TextLabel()->SetColor({});
    _count->field->Submit.Add([this](const std::string&) {
        // The frame is noted before the tests below, so it is recorded even when this Enter buys
        // nothing. The purchase is left alone while a message box takes Enter or something covers
        // the confirmation.
        EnterFrame = Engine::Time::Frame();
        if (!ZelkMsgBallUi::TakesEnter() && !IsCovered(_confirm))
            ConfirmBuy();
    });
    AddButton(card, "Eksi", "−", {isPhone ? 133.0f : 151, 117, sign, 20}, [this] { Step(-1); });
    AddButton(
        card, "Onayla", Capitals("W5.MKT.CONFIRM"), {178, 113, 96, 28}, [this] { ConfirmBuy(); }, ZelkW5Button::Kind::Primary)
        ->MyNode()
        .Add<Engine::Ui::FirstPressOnly>();
    // The handler counts only while _asked holds goods, and returns true to report the key as
    // used. It goes through CloseConfirm, which clears _asked and hides the box together; hiding
    // the box alone would leave ConfirmOpen true.
    ZelkW5Esc::Register(this, ZelkW5Esc::Modal, [this] { return ConfirmOpen(); }, [this] { return CloseConfirm(), true; });
    // Built hidden, after all its children are in place; Ask switches it on.
    _confirm->SetActive(false);
}

}
