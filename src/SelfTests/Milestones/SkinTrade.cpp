/*
 * Three self-test steps open the stall, the depot and the player trade with test data, check how
 * the windows look, sit and read, and take screenshots of their states. The stall and depot steps
 * are one routine apiece: bring the window up through a message, check it, close it, check that it
 * closed. The trade step shares three pointers that Play sets first, so its helpers work only
 * after that. Offer fills both sides, CheckOffers and CheckUnlocked read the fresh trade, and then
 * Locked and Boxes change its state and check the result.
 */
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Items/DepotMessages.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Milestones/SkinPage.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/Trade/ZelkW5TradeWin.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5SlotGrid.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Ui::Image;

namespace {

class SkinStall final : public SkinPage {
    Routine Play() override;
};

class SkinDepot final : public SkinPage {
    Routine Play() override;
};

/// Trade with another player: offers, locks, and its boxes.
class SkinTrade final : public SkinPage {
    // Partner is 0 and Own is 1. The values go straight into the window's Grid, NameLabel and
    // MoneyRow, so their order must match the window's own.
    enum Side : size_t { Partner, Own };
    static constexpr const char *Name = "Ayla", *Asker = "Gizem";
    // The partner offers this many items and the own side one fewer, 4 against 3, so a window that
    // swaps the two sides fails the count in CheckOffers.
    static constexpr size_t Offered = 4;

    Routine Play() override;
    void Offer();
    void CheckOffers();
    void CheckUnlocked();
    Routine Locked();
    Routine Boxes();
    // An unknown button name throws from at(), so a misspelt name cannot pass for a disabled or
    // hidden button.
    bool CanPress(std::string_view button) const { return _window->Buttons.at(std::string(button))->button->Interactable(); }
    bool IsShown(std::string_view button) const { return _window->Buttons.at(std::string(button))->MyNode().Active(); }
    bool LooksGolden(std::string_view name) const;
    static bool OnPlate(const Ref<Box>& box);

    // Null until Play sets them. The helpers below use them unchecked.
    UI::ZelkW5TradeWin* _window = nullptr;
    Ref<UI::ZelkTradeUi> _legacy;
    Economy::ZelkTrade* _trade = nullptr;
};

const TezgahStep::Entry<SkinStall> stallEntry(SkinPage::First + 6, "tezgah");
const TezgahStep::Entry<SkinTrade> tradeEntry(SkinPage::First + 11, "ticaret");
const TezgahStep::Entry<SkinDepot> depotEntry(SkinPage::First + 13, "depo");

// The window found is used without a null check, so this is for moments when the bag window
// already exists.
Engine::Ref<Engine::Ui::Box> BagWindow() { return UI::ZelkW5Windows::Instance->Find<UI::ZelkW5BagWin>()->Win->Rect(); }

Routine SkinStall::Play()
{
    // The step itself opens neither the seller window nor the bag: both are expected to be open
    // once this message has settled.
    constexpr uint16_t prepared = 13125;
    Ref<UI::ZelkW5StallUi> ui;
    co_await Appear(ui, "tezgâh");
    CloseOthers();
    FillBag(4);
    Say(prepared, 1, 5);
    co_await Settle();
    Check(ui->SellShown() && client->ui->Items->BagOpen(), "t1 kiralandı: satıcı penceresi açık, çanta açık");
    CheckLook("t1 satıcı", {.Window = ui->SellRect, .IsDressed = UI::IsDressed(*ui), .IsCentred = false});
    CheckBeside("t1 satıcı ile çanta", ui->SellRect, BagWindow());
    CheckReading("t1", ui->SellRect);
    co_await Shot("t1_tezgah");
    // With the stall open, using a bag item is expected to ask for a price.
    BagCell(0, 0)->UseOrEquip();
    co_await Frames(6);
    Check(ui->PriceShown(), "t2 fiyat kutusu: " + ui->PriceView());
    CheckReading("t2", ui->PriceRect);
    co_await Shot("t2_tezgah");
    // The price box goes first, then the seller window. The bag is not hidden by hand as in the
    // depot and trade steps, because the check below expects it to close together with the stall.
    ui->ClickPriceCancel();
    ui->HideSell(true);
    co_await Settle();
    Check(!ui->SellShown() && !client->ui->Items->BagOpen(), "tezgâh: kapandı");
}

Routine SkinDepot::Play()
{
    Ref<UI::ZelkW5DepotUi> ui;
    co_await Appear(ui, "depo");
    CloseOthers();
    // The depot opens as it would for a server message, not by a call on its window, so the
    // handling of that message is part of the test.
    Inject(Net::RawGameEvent{.Msg = Protocol::Game::DepotMessages::Opened(1)});
    co_await Settle();
    Check(ui->Open(), "d3 depo: açık");
    CheckLook("d3 depo", {.Window = ui->WindowRect, .IsDressed = UI::IsDressed(*ui), .IsCentred = false});
    CheckBeside("d3 depo ile çanta", ui->WindowRect, BagWindow());
    CheckReading("d3", ui->WindowRect, 12.5f);    // what is before the points
    co_await Shot("d3_depo");
    client->ui->Depot->CloseWindow();
    client->ui->Items->HideBag();
    co_await Settle();
    Check(!ui->Open(), "depo: kapandı");
}

// ---- trade

void SkinTrade::Offer()
{
    // The made-up ids stay apart: the partner ends in 072, the asker in Boxes in 073, and the four
    // item copies run from 088 to 091, which still fits in 32 bits.
    constexpr uint32_t partner = 4294967072, firstErid = 4294967088;
    FillBag(Offered);
    // CheckOffers expects this name on the partner's label.
    undo.Set(UI::ZelkTradeUi::TestPeerName, Name);
    _trade->TestOpen(partner);
    for (size_t i = 0; i < Offered; i++) {
        // Relies on FillBag having put its items side by side in the first row, since the item is
        // dereferenced below.
        const ItemPtr item = At(Items::ZelkPanels::Bag, int32_t(i), 0);
        // The last item is left out of the own offer, which gives the 3 against 4 that CheckOffers
        // counts.
        if (i + 1 < Offered)
            _trade->TestOffer(true, item, int32_t(i), 0);
        // The partner's side gets a copy with its own Erid. Changing the bag's item instead would
        // change the own offer too, since both would share one object.
        const auto copy = std::make_shared<Items::ZelkItem>(*item);
        copy->Erid = firstErid + uint32_t(i);
        // The four copies land on (0,0), (1,0), (2,1) and (3,1), so the partner's offer also fills
        // cells beyond the first row.
        _trade->TestOffer(false, copy, int32_t(i % 5), int32_t(i / 2));
    }
    // The own side comes first. Two digits go to each of the lower units, so 1234567 must read
    // 123/45/67 and 50000 must read 5/0/0 in CheckOffers.
    _trade->TestSetMoney(1234567, 50000);
    _trade->TestSetPoints(0, 0);
}

Routine SkinTrade::Play()
{
    _window = Hosted<UI::ZelkW5TradeWin>();
    _legacy = client->ui->Trade;
    _trade = modules->Trade;
    if (!_window || !_legacy || !_trade)
        co_return Fail("ticaret yok");
    CloseOthers();
    // Registered before Offer opens the trade, so that it is in place if a later part of the step
    // ends early. It captures the pointer itself and not the step.
    undo.Later([trade = _trade] { trade->TestClose(); });
    Offer();
    co_await Settle();
    const Ref<Box> window = _window->Rect();
    Check(_legacy->Open() && _window->Win->IsOpen() && client->ui->Items->BagOpen(), "r1 ticaret: açık, çanta da açık");
    CheckLook("r1 ticaret", {.Window = window,
                             .IsDressed = _window->Dressed(),
                             .Size = {Narrow, _window->Height},
                             .IsCentred = false,
                             .Legacy = _legacy->Win});
    CheckBeside("r1 ticaret ile çanta", window, BagWindow());
    // CheckLook is told that the window is not centred, because it stands beside the bag. The
    // vertical centre still counts and is checked here, with less than 2 units of tolerance.
    Check(std::abs(Judges::ScreenRect(window).Center().Y - float(height) / 2) < 2, "r1 dikey orta");
    const auto panels = _legacy->HitPanels();
    Check(!panels.empty() && panels[0] == window, "r1 dünya tıkını kit pencere keser");
    CheckOffers();
    CheckUnlocked();
    CheckReading("r1", window);
    const auto isPartners = [](const auto& cell) { return !cell->mine; };
    // The result is dereferenced at once, so at least one cell must belong to the partner.
    co_await Hands::Point(*std::ranges::find_if(_legacy->Cells, isPartners));
    co_await Frames(10);
    Check(!ShownTip().empty(), "r1 karşı hücre ipucu (T.4)");
    co_await Shot("r1_ticaret");
    // Locked releases its locks before it returns, so Boxes starts from an unlocked trade again.
    co_await Locked();
    co_await Boxes();
    _trade->TestClose();
    client->ui->Items->HideBag();
    co_await Settle();
    Check(!_legacy->Open() && !_window->Win->IsShown(), "ticaret: kapandı");
}

void SkinTrade::CheckOffers()
{
    const auto count = [this](Side side) {
        // A slot counts as filled when its icon is enabled, so this reads what the window shows
        // and not what the trade holds.
        return size_t(
            std::ranges::count_if(_window->Grid(side)->Slots(), [](const auto& slot) { return slot->icon->Enabled(); }));
    };
    const size_t mine = count(Own), theirs = count(Partner);
    Check(_window->SlotsAdopted == 20, Format("r1 20 hücre kit yuvalarında ({0})", _window->SlotsAdopted));
    Check(mine == Offered - 1 && theirs == Offered, Format("r1 teklifler: ben {0}, karşı {1}", mine, theirs));
    const std::string partner = _window->NameLabel(Partner)->ShownText(), own = _window->NameLabel(Own)->ShownText();
    Check(partner == Name && !own.empty(), Format("r1 adlar: karşı «{0}», ben «{1}»", partner, own));
    const std::string money = _window->MoneyRow(Own)->Shown(), theirMoney = _window->MoneyRow(Partner)->Shown();
    Check(money == "123/45/67" && theirMoney == "5/0/0", Format("r1 para: ben {0}, karşı {1}", money, theirMoney));
}

void SkinTrade::CheckUnlocked()
{
    // The partner's own controls must be visible but dead here: a hidden button fails as much as a
    // pressable one.
    for (const char* const button : {"BTNBARGAINERMONEY", "BN_OTHERTONGBAO", "BTNBARGAINERLOCK"})
        Check(IsShown(button) && !CanPress(button), Format("r1 karşı düğmesi {0} görünür, pasif (T.6 / T.8)", button));
    Check(!IsShown("btnSelfOk") && !IsShown("btnBargainerOk"), "r1 kilitsiz: TİCARET düğmeleri gizli (T.9)");
    // Buttons that are hidden in this state are skipped, as their place does not matter yet.
    for (const auto& [name, button] : _window->Buttons)
        if (button->MyNode().Active())
            CheckInside("r1", _window->Rect(), {{name.c_str(), button->Rect()}});
}

Routine SkinTrade::Locked()
{
    _trade->TestSetLocks(true, true);
    _trade->TestSetConfirms(true, true);
    co_await Frames(20);
    Check(_window->MyCurtain()->MyNode().Active() && _window->PeerCurtain()->MyNode().Active(),
          "r2 iki ızgarada yeşil perde (T.12)");
    Check(IsShown("btnSelfOk") && IsShown("btnBargainerOk"), "r2 iki taraf kilitli: TİCARET düğmeleri görünür (T.10 / T.18)");
    // Two sources must agree: the legacy window's pressed state and the sprite that the kit button
    // really shows.
    for (const char* const button : {"btnSelfLock", "BTNBARGAINERLOCK", "btnSelfOk", "btnBargainerOk"})
        Check(_legacy->ShowsPressed(button) && LooksGolden(button), Format("r2 {0}: basılı durum = BİRİNCİL altın", button));
    Check(!CanPress("btnSelfMoney") && !CanPress("bn_mytongbao"),
          "r2 kilitliyken ALTIN GİR / PUAN GİR devre dışı görünür (P2-4)");
    co_await Shot("r2_ticaret_kilit");
    // Taken back in the reverse order of setting, and the money button must then be pressable
    // again.
    _trade->TestSetConfirms(false, false);
    _trade->TestSetLocks(false, false);
    co_await Frames(10);
    Check(CanPress("btnSelfMoney"), "r2 kilit açılınca ALTIN GİR yeniden etkin");
}

bool SkinTrade::LooksGolden(std::string_view name) const
{
    // A missing button, a button without an active picture and a skin without the sprite all give
    // false. The test of golden matters: without it, a missing sprite would equal a picture that
    // shows none.
    const auto button = _window->Buttons.find(name);
    const auto picture = button == _window->Buttons.end() ? nullptr : button->second->MyNode().Find<Image>();
    const auto golden = UI::ZelkW5Skin::S("dugme_birincil_n");
    return golden && picture && picture->Active() && picture->ShownSprite() == golden;
}

bool SkinTrade::OnPlate(const Ref<Box>& box)
{
    // A null box or one without an image is not on a plate.
    const auto plate = box ? box->MyNode().Find<Image>() : nullptr;
    return plate && plate->Sprite() == UI::ZelkW5Skin::S("pencere");
}

Routine SkinTrade::Boxes()
{
    constexpr uint32_t asker = 4294967073;
    _legacy->OpenMoneyBox();
    co_await Frames(10);
    Check(_legacy->MoneyBoxOpen() && OnPlate(_legacy->MoneyBoxRect), "r3 para kutusu açık, kit plaka");
    Check(Judges::IsOnScreen(_legacy->MoneyBoxRect), "r3 para kutusu ekranın içinde");
    CheckReading("r3", _legacy->MoneyBoxRect);
    co_await Shot("r3_ticaret_para");
    // One ESC may close just the topmost thing: the money box goes, the trade behind it stays
    // open.
    _legacy->EscPressed();
    co_await Frames(10);
    Check(!_legacy->MoneyBoxOpen() && _legacy->Open(), "r3 ESC: önce kutu kapandı, ticaret açık (QA #9)");

    // In place before the request is made, so the question does not depend on the last line of
    // this routine to be cleared.
    undo.Later([legacy = _legacy] { legacy->TestClearAsks(); });
    // The asker is somebody other than the trade's partner, so the request arrives while a trade
    // is already open.
    _legacy->TestRequest(asker, Asker);
    co_await Frames(10);
    Check(_legacy->AskOpen() && OnPlate(_legacy->AskRect) && Base::Contains(_legacy->AskText(), Asker),
          "r4 istek sorusu kit plakada: «" + _legacy->AskText() + "»");
    Check(Judges::IsOnScreen(_legacy->AskRect), "r4 soru ekranın içinde");
    co_await Shot("r4_ticaret_istek");
    _legacy->TestClearAsks();
}

}

}
