#include "UI/Trade/ZelkW5MarketUi.h"

#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Trade/ZelkGameShop.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkGameUi.h"
#include "UI/Kit/ZelkNotice.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiNotify.h"
#include "UI/Kit/ZelkUiText.h"
#include "UI/Trade/ZelkMallUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using ZelkW5Ui::Th;
using ZelkW5Ui::TL;

namespace {

constexpr Color PriceColor{1, 0.89f, 0.275f}, HintColor{0.914f, 1, 0.78f};

/// The window looks after itself; the host only learns where it lies.
struct Hosted final : ZelkW5HostedWin {
    static std::unique_ptr<Hosted> Build(ZelkW5Windows& host)
    {
        return ZelkW5MarketUi::Build(host) ? std::make_unique<Hosted>() : nullptr;
    }
    Ref<Box> HitRect() const override
    {
        return ZelkW5MarketUi::Instance && ZelkW5MarketUi::Instance->Win->IsOpen() ? ZelkW5MarketUi::Instance->Win->Rect()
                                                                                   : nullptr;
    }
};
const ZelkW5Windows::Window<Hosted> market(ZelkW5Windows::Place::Market);

std::string Caption(std::string_view key) { return ZelkW5Ui::Up(ZelkUiText::T(key)); }

Ref<ZelkW5Button> AddButton(const Ref<Box>& parent, std::string_view name, std::string_view text, const Engine::Rect& at,
                            std::function<void()> click, ZelkW5Button::Kind kind = ZelkW5Button::Kind::Ghost)
{
    const auto button = ZelkW5Button::Create(parent, name, text, kind, std::move(click), at.Width, at.Height);
    ZelkW5Ui::PlaceTL(button->Rect(), at.X, at.Y, at.Width, at.Height);
    button->label->SetCharacterSpacing(0);
    return button;
}

Ref<Image> AddIcon(const Ref<Box>& slot, float inset)
{
    ZelkUiKit::Panel(slot, {0, 0, 0, 0.5f}, /*frame*/ false);
    return ZelkW5Ui::Img(ZelkW5Ui::Stretch("Resim", slot, inset, inset, inset, inset), Color{});
}

}

Ref<ZelkW5MarketUi> ZelkW5MarketUi::Build(ZelkW5Windows& host)
{
    if (!host.Ui || !host.Ui->Mall)
        return {};
    const Ref<ZelkW5MarketUi> ui = Box::Create("W5Market", host.Scaled)->Add<ZelkW5MarketUi>();
    ui->_ui = host.Ui;
    ui->BuildWindow(host.Scaled);
    ui->BuildRoom();
    ui->BuildConfirm(host.Scaled);
    ZelkMallUi::SkinShown = [ui] { return ui && ui->Shown(); };
    return Instance = ui;
}

void ZelkW5MarketUi::BuildWindow(const Ref<Box>& scaled)
{
    constexpr size_t columns = 3;
    Win = ZelkW5Window::Create(scaled, "W5Market_Pencere", "W5.MKT.TITLE", Size);
    Win->escCloses = true;
    Win->CloseRequest = [this] {
        if (std::string why; !_mall.Now() || !_mall.Now()->Close(why))
            OnClosed();
    };
    const Ref<Box> body = Win->Body;
    body->Stretch();
    const Ref<Box> hot = TL("CokSatanlar", body, 18, 64, 211, 600);
    ZelkW5Ui::Img(hot, Color{0, 0, 0, 0.25f});
    for (size_t i = 0; i < Hot.size(); i++)
        BuildCard(Hot[i], TL("Kart", hot, 10, 24 + float(i) * CardPitch, HotW, CardH), /*onPage*/ false);
    for (size_t i = 0; i < Cards.size(); i++) {
        BuildCard(
            Cards[i],
            TL("Kart", body, GridX + float(i % columns) * (CardW + CardGapX), 116 + float(i / columns) * CardPitch, CardW, CardH),
            /*onPage*/ true);
        const auto hover = Cards[i].r->Add<ZelkHoverRelay>();
        hover->enter = [this, i] { Keen(int32_t(i)); };
        hover->exit = [this] { Keen(-1); };
    }
    for (int32_t k = 1; k < Shop::ZelkGameShop::TabCount; k++) {
        _categories.push_back(AddButton(body, Base::Format("Kategori{0}", k), Caption(Base::Format("W5.MKT.CAT_{0}", k)),
                                        {243, 115 + float(k - 1) * 30.5f, 96, 28}, [this, k] { SetCategory(k); }));
        _categories.back()->label->SetAutoSize(9, 13);
    }
    for (int32_t i = 0; i < PageButtons; i++)
        _pages.push_back(AddButton(body, Base::Format("Sayfa{0}", i), "", {GridX + float(i) * 55, 78, 54, 23},
                                   [this, i] { SetPage(_firstPage + i); }));
    _suitDrop = AddButton(body, "SuitListe", "", {804, 77, 102, 28}, [this] { OpenSuitList(); });

    const auto line = [&](float y, uint32_t text) {
        ZelkW5Ui::Text(TL("Etiket", body, 919, y, 170, 20), ZelkW5Wording::Text(text), Th().sizeTarget, Th().txt);
        return ZelkW5Ui::Text(TL("Etiket", body, 1015, y, 80, 20), "", Th().sizeTarget, Th().txt, Align::Center);
    };
    line(373, 92302);
    _boundPoints = line(398, 92304);
    _points = line(423, 92303);
    AddButton(body, "W5.MKT.EXCHANGE", Caption("W5.MKT.EXCHANGE"), {947, 458, 135, 28}, {});
    AddButton(body, "W5.MKT.PAYMENT", Caption("W5.MKT.PAYMENT"), {947, 490, 135, 28}, {});
}

void ZelkW5MarketUi::BuildCard(Card& card, const Ref<Box>& rect, bool onPage)
{
    const float width = rect->Width();
    ZelkUiKit::Panel(card.r = rect, {0, 0, 0, 0.35f}, /*frame*/ false);
    const Ref<Box> keen = ZelkW5Ui::Stretch("Secim", rect);
    card.keen = ZelkW5Ui::Img(keen, Color{1, 0.85f, 0.4f, 0.18f});
    ZelkW5Ui::Edges(keen, Th().gold);
    keen->SetActive(false);

    const Ref<Box> slot = TL("Simge", rect, 5, 41, 30, 30);
    card.icon = AddIcon(slot, 2);
    const auto hover = slot->Add<ZelkHoverRelay>();
    hover->exit = &ZelkW5ItemTip::Hide;
    hover->enter = [this, &card, slot] {
        auto context = ZelkW5ItemTip::Viewer();
        context.FromShop = true;
        if (card.goods)
            ZelkW5ItemTip::Show(Win->Rect()->Parent(), slot, card.goods->ItemId(), context);
    };
    card.name = ZelkW5Ui::Text(TL("Ad", rect, 5, 3, width - 10, 36), "", Th().sizeTarget, {}, Align::TopLeft);
    ZelkW5Ui::Wrap(card.name, true);
    card.name->SetLineSpacing(-14);
    card.coin = ZelkW5Ui::Img(TL("Sikke", rect, 40, 48, 16, 16), Color{});
    card.coin->SetKeepsAspect(true);
    card.price = ZelkW5Ui::Text(TL("Fiyat", rect, 60, 46, width - 65, 20), "", Th().sizeTarget, PriceColor);
    ZelkW5Ui::Img(TL("Cizgi", rect, 5, CardH - 35, width - 10, 1), Th().line);
    if (onPage)
        card.tryOn = AddButton(rect, "DENE", Caption("W5.MKT.TRY"), {width - 139, CardH - 32, 64, 28},
                               [this, &card] { TryOn(card.goods); });
    card.buy = AddButton(
        rect, "AL", Caption("W5.MKT.BUY"), {width - 69, CardH - 32, 64, 28}, [this, &card] { Ask(card.goods); },
        ZelkW5Button::Kind::Primary);
}

void ZelkW5MarketUi::BuildRoom()
{
    constexpr uint32_t soonText = 10916;
    const Ref<Box> room = TL("DenemeOdasi", Win->Body, 929, 100, 162, 257);
    ZelkW5Ui::Img(room, Color{0, 0, 0, 0.35f});
    _room = ZelkW5Ui::Stretch("Model", room, 6, 6, 6, 30)->Add<Engine::Ui::RawImage>();
    _room->SetEnabled(false);
    AddButton(Win->Body, "GERI", Caption("W5.MKT.RESET"), {929, 70, 96, 28}, [this] { ResetRoom(); });
    AddButton(Win->Body, "YAKINDA", Caption("W5.MKT.SOON"), {962, 331, 96, 28},
              [] { ZelkNotice::Tell(ZelkUiNotify::Kind::Green, "magaza", soonText, "ES.54"); });
    for (const int way : {1, -1}) {
        const auto hold =
            AddButton(Win->Body, Base::Format("Don{0}", way), way > 0 ? "◄" : "►", {way > 0 ? 928.0f : 1064.0f, 331, 28, 28}, {})
                ->Rect()
                ->Add<ZelkW5HoldRelay>();
        hold->Down = [this, way] { _turn = float(way); };
        hold->Up = [this] { _turn = 0; };
    }
}

void ZelkW5MarketUi::BuildConfirm(const Ref<Box>& scaled)
{
    constexpr uint32_t hintText = 25364, countText = 6562;
    _confirm = ZelkW5Ui::Stretch("W5Market_Onay", scaled, -2000, -2000, -2000, -2000);
    ZelkUiKit::Panel(_confirm, {0, 0, 0, Th().dimAlpha}, /*frame*/ false);
    ZelkW5OverlayLayer::Make(_confirm, 10);
    const Ref<Box> card = ZelkW5Ui::R("Kart", _confirm, {0.5f, 0.5f}, {}, {300, 163});
    ZelkW5Ui::Panel(card, /*shadow*/ true, /*opaque*/ true);
    ZelkW5Ui::Header(card, Caption("W5.MKT.CONFIRM_TITLE"), 30);
    AddButton(card, "W5Kapat", "×", {272, 5, 22, 22}, [this] { CloseConfirm(); });
    _confirmIcon = AddIcon(TL("Simge", card, 14, 40, 44, 44), 3);
    _confirmName = ZelkW5Ui::Text(TL("Ad", card, 70, 42, 220, 18), "", Th().sizeBody, {});
    _confirmPrice = ZelkW5Ui::Text(TL("Fiyat", card, 70, 64, 220, 18), "", Th().sizeBody, PriceColor);
    ZelkW5Ui::Text(TL("Girin", card, 11, 92, 278, 18), ZelkW5Wording::Text(hintText), Th().sizeSecondary, HintColor);
    ZelkW5Ui::Text(TL("Miktar", card, 11, 118, 52, 18), ZelkW5Wording::Text(countText), Th().sizeSecondary, HintColor);
    AddButton(card, "Arti", "+", {65, 117, 22, 22}, [this] { Step(1); });
    _count = ZelkW5Input::Create(TL("Kutu", card, 89, 117, 72, 22), "", /*numeric*/ true, 1,
                                 999);    // too many are refused, not cut down
    _count->field->Submit.Add([this](const std::string&) {
        EnterFrame = Engine::Time::Frame();
        ConfirmBuy();
    });
    AddButton(card, "Eksi", "−", {163, 117, 22, 22}, [this] { Step(-1); });
    AddButton(
        card, "Onayla", Caption("W5.MKT.CONFIRM"), {193, 113, 96, 28}, [this] { ConfirmBuy(); }, ZelkW5Button::Kind::Primary);
    ZelkW5Esc::Register(this, ZelkW5Esc::Modal, [this] { return ConfirmOpen(); }, [this] { return CloseConfirm(), true; });
    _confirm->SetActive(false);
}

}
