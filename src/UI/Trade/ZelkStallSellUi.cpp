/*
 * Lets a player fill, open, edit and close his own stall in a hand-built panel. Events of the
 * stall, subscribed in the constructor, show and hide the window, and each change of mode empties
 * the list of offers. Right clicks in the bag arrive through the claim, join the list at the price
 * that is typed, and go to the stall together when it is opened. Refresh redraws everything from
 * the stall's mode: the grid shows the list while preparing and the stall's own goods otherwise.
 * While the W5 stall window exists, the events here never show this one.
 */
#include "UI/Trade/ZelkStallSellUi.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkWorkPanel.h"
#include "Features/Trade/ZelkStall.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Trade/GoodsCell.h"
#include "UI/Trade/ZelkStallClick.h"
#include "UI/Trade/ZelkStallUi.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Economy::ZelkStall;
using Economy::ZelkStallMode;
using ZelkW5Ui::TL;
namespace StallLimits = Protocol::Game::StallLimits;

// Stands in the name field from the start, and replaces a name that is blank when the stall opens.
static constexpr const char* UsualName = "Tezgâhım";
// The claim is a static that exists before Build has run, so both functions test Instance first.
// The first one acts on the used cell, the second only asks whether this window would take it.
static const ZelkItemClaim stallSellClaim(
    ZelkItemClaim::StallSell,
    [](ZelkItemCell& cell) { return ZelkStallSellUi::Instance && ZelkStallSellUi::Instance->HandleUse(cell); },
    [](ZelkItemCell& cell) { return ZelkStallSellUi::Instance && ZelkStallSellUi::Instance->Takes(cell); });

// The follower gets a way to find the stall and a function that subscribes to the stall it found.
// The Rented handler keeps a reference to that stall, so these subscriptions must not outlive it.
ZelkStallSellUi::ZelkStallSellUi()
    : _stall(&ZelkStallClick::Stall, [this](ZelkStall& stall) {
          return AllOf(
              stall.Rented.Subscribe([this, &stall](int32_t) {
                  // Goods that still lie in the stall go back to the bags one by one, because the
                  // grid shows only _pending while preparing and would not list them.
                  if (!ZelkW5StallUi::Instance)    // which lists them itself
                      for (const ItemPtr& good : stall.MyGoods())
                          ZelkNotice::Tell("tezgah", Items::ZelkWorkPanel::MoveToBags(stall.Items, good));
                  OnMode(/*shown*/ true);
                  // Asked after OnMode, which may have left the window shut; the bag opens only
                  // together with this window.
                  if (Open() && _bag)
                      _bag->OpenBag();
              }),
              stall.Opened.Subscribe([this](int32_t) { OnMode(Open()); }),
              stall.Ended.Subscribe([this](int32_t) { OnMode(/*shown*/ false); }),
              stall.OwnWindowRequested.Subscribe([this](int32_t place) { ShowWin(place >= 0 && !ZelkW5StallUi::Instance); }),
              stall.PanelHidden.Subscribe([this] {
                  ShowWin(false);
                  if (_bag)
                      _bag->HideBag();
              }));
      })
{}

const UiPart legacyStallSellPart =
    OnCanvas<ZelkStallSellUi>(220, [](ZelkGameUi& ui) { ui.StallSell = ZelkStallSellUi::Build(ui.canvas, ui.client, ui.Items); });

// BuildWin puts its parts into Win, so it comes after the panel is set up. Instance is set here,
// and from then on the claim on bag cells can answer.
Ref<ZelkStallSellUi> ZelkStallSellUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client,
                                            const Ref<ZelkBagUi>& bag)
{
    Instance = Hold<ZelkStallSellUi>("TezgahSatis", canvas, client);
    Instance->_bag = bag;
    Instance->UsePanel("TezgahPenceresi", {1, 0.5f}, {-470, 40}, {300, 470});
    Instance->RefreshEvery(0.5f);
    Instance->BuildWin();
    return Instance;
}

void ZelkStallSellUi::BuildWin()
{
    constexpr Color caption{0.85f, 0.75f, 0.5f};
    const auto text = [this](const char* words, const Engine::Rect& at, float size, Color color,
                             Align align = Align::MidlineLeft) {
        return ZelkW5Pieces::Caption(Win, "Yazi", {at.X, at.Y, at.Width, at.Height}, ZelkUiText::T(words),
                                     {.size = size, .color = color, .align = align});
    };
    const auto field = [this](float x, float y, float width, int letters, bool numeric) {
        const Ref<InputField> input = ZelkW5Input::Create(TL("Giris", Win, x, y, width, 22), "", numeric)->field;
        input->CharacterLimit = letters;
        return input;
    };
    Title = text("TEZGÂH", {0, 10, 300, 24}, 18, ZelkUiKit::OptionColor, Align::Center);
    _state = text("", {0, 32, 300, 18}, 12, {0.7f, 0.85f, 1}, Align::Center);
    text("Ad:", {14, 56, 40, 24}, 14, caption);
    _name = field(52, 56, 232, 12, /*numeric*/ false);
    const Ref<Box> grid = TL("Mallar", Win, 35, 88, 230, 138);
    // Cells fill row by row, and a cell's index is also its index in _pending or in the goods on
    // sale. Were the panel 5 wide, index 7 would be column 2 of row 1.
    for (size_t i = 0; i < StallLimits::MaxItems; i++) {
        const size_t x = i % StallLimits::PanelWidth, y = i / StallLimits::PanelWidth;
        const auto cell = _cells.emplace_back(Box::Create(Base::Format("M{0}_{1}", x, y), grid)->Add<GoodsCell>());
        cell->Place({float(x), float(y)}, ZelkStallUi::Cell, 0.55f);
        cell->count->SetFontSize(9);
        // Only the right button takes a good out. Once the stall has opened, _pending is empty, so
        // RemoveAt finds nothing at the index.
        cell->clicked = [this, i](bool right) { right ? RemoveAt(i) : void(); };
    }
    text("Birim fiyat:", {14, 232, 90, 22}, 13, caption);
    // The letter limits match what UnitPrice accepts: five digits for up to 99999 gold, two each
    // for up to 99 silver and copper. UnitPrice and SetPrice rely on this order.
    _coins = {field(100, 232, 54, 5, /*numeric*/ true), field(170, 232, 40, 2, /*numeric*/ true),
              field(226, 232, 40, 2, /*numeric*/ true)};
    text("a", {156, 232, 14, 22}, 12, {1, 0.85f, 0.3f});
    text("g", {212, 232, 14, 22}, 12, {0.8f, 0.8f, 0.85f});
    text("b", {268, 232, 14, 22}, 12, {0.85f, 0.55f, 0.3f});
    text("Çantada sağ tık: bu fiyatla ekle · mala sağ tık: çıkar", {0, 258, 300, 18}, 11, {0.65f, 0.65f, 0.65f}, Align::Center);
    const Ref<Box> log = TL("Gunluk", Win, 14, 280, 272, 136);
    ZelkW5Ui::Img(log, Color{0, 0, 0, 0.35f});
    _log = ZelkUiKit::Text(ZelkW5Ui::Stretch("Metin", log, 6, 4, 6, 4), "", 12, {}, Align::TopLeft);
    // This button and the next share one spot; Refresh shows one while preparing, the other while
    // open, and neither in any other mode.
    _start = ZelkUiKit::PlacedButton(Win, "Tezgâhı aç", {{0.5f, 0}, {-70, 12}, {120, 28}, 14}, [this] { Press("aç"); });
    _edit = ZelkUiKit::PlacedButton(Win, "Düzenle", {{0.5f, 0}, {-70, 12}, {120, 28}, 14}, [this] { Press("düzenle"); });
    ZelkUiKit::PlacedButton(Win, "Kapat", {{0.5f, 0}, {70, 12}, {120, 28}, 14}, [this] { Press("kapat"); });
    SetName(ZelkUiText::T(UsualName));
    // At a price of 0 Add refuses, so the player has to type one before the first good.
    SetPrice(0);
}

// Gives the coins as single letters instead of the words that ZelkStallUi::Price uses by default.
std::string ZelkStallSellUi::Price(int64_t copper) { return ZelkStallUi::Price(copper, {"{0}a", "{0}g", "{0}b"}); }
std::string ZelkStallSellUi::LogText() const { return _log->Text(); }
std::string ZelkStallSellUi::StateText() const { return _state->Text(); }
void ZelkStallSellUi::SetName(std::string_view name) { _name->SetText(name); }

// Text that is no number counts as 0, and each field is clamped by itself. Fields of 1, 20 and 5
// give 10000 + 2000 + 5 = 12005 copper. The most that can come out is 999999999, which still fits
// an int32_t.
int32_t ZelkStallSellUi::UnitPrice() const
{
    const auto typed = [this](size_t coin, int32_t most) {
        return std::clamp(Base::ParseInt(_coins[coin]->Text()).value_or(0), 0, most);
    };
    return typed(0, 99999) * 10000 + typed(1, 99) * 100 + typed(2, 99);
}

void ZelkStallSellUi::SetPrice(int32_t copper)
{
    // The index runs straight into _coins, so Split has to give gold, silver and copper in that
    // order and no more than three amounts.
    for (size_t i = 0; const int64_t coins : ZelkBagUi::Split(copper))
        _coins[i++]->SetText(std::to_string(coins));
}

// Offers belong to one round of preparing: renting, opening and ending each drop them. After
// opening, the grid reads the goods from the stall instead.
void ZelkStallSellUi::OnMode(bool shown)
{
    _pending.clear();
    ShowWin(shown && !ZelkW5StallUi::Instance);
}

bool ZelkStallSellUi::Takes(const ZelkItemCell& cell) const
{
    const ZelkStall* stall = ZelkStallClick::Stall();
    return Open() && stall && stall->Mode == ZelkStallMode::Preparing && cell.panel == Items::ZelkPanels::Bag;
}

// The answer is about the window's state and the cell's panel, not about success. An empty bag
// cell, or a good that Add refuses, still counts as handled here.
bool ZelkStallSellUi::HandleUse(const ZelkItemCell& cell)
{
    if (Takes(cell) && cell.Item())
        Add(cell.Item());
    return Takes(cell);
}

// Refuses an item that is already listed, by its Erid, then a full grid, then a missing price.
// With both of the last two wrong, the player hears only that the stall is full.
void ZelkStallSellUi::Add(const ItemPtr& item)
{
    if (std::ranges::any_of(_pending, [&](const auto& good) { return good.Item->Erid == item->Erid; }))
        return ZelkStallUi::Say("bu eşya zaten tezgâhta");
    if (_pending.size() >= _cells.size() || UnitPrice() <= 0)
        return ZelkStallUi::Say(_pending.size() >= _cells.size() ? "tezgâh dolu" : "önce birim fiyat girin");
    // The price is fixed at this moment; typing another one later changes only the goods added
    // after that.
    _pending.push_back({item, UnitPrice()});
    MarkDirty();
}

// Later offers move up by one, so after index 0 is removed the former index 1 shows in the first
// cell. An index past the end, from an empty cell, changes nothing.
void ZelkStallSellUi::RemoveAt(size_t index)
{
    if (index < _pending.size())
        _pending.erase(_pending.begin() + ptrdiff_t(index));
    MarkDirty();
}

// The offers are not cleared here. The Opened event does that through OnMode, so a refused opening
// leaves the list as it was.
void ZelkStallSellUi::StartStall()
{
    if (_pending.empty())
        ZelkStallUi::Say("tezgâha eşya ekleyin (çantada sağ tık)");
    else if (_stall.Now())
        ZelkNotice::Tell("tezgah",
                         _stall.Now()->Open(Base::IsBlank(_name->Text()) ? ZelkUiText::T(UsualName) : _name->Text(), _pending));
}

// Without a stall, or with its mode at None, every button just hides the window. Closing a real
// stall is asked of the stall, and its Ended event then hides the window.
void ZelkStallSellUi::Press(std::string_view which)
{
    ZelkStall* stall = _stall.Now();
    if (!stall || stall->Mode == ZelkStallMode::None)
        ShowWin(false);
    else if (which == "aç")
        StartStall();
    else
        ZelkNotice::Tell("tezgah", which == "düzenle" ? stall->Reprepare() : stall->Close());
}

void ZelkStallSellUi::Refresh()
{
    constexpr size_t salesShown = 8;
    const ZelkStall* stall = _stall.Now();
    if (!stall)
        return;
    const bool preparing = stall->Mode == ZelkStallMode::Preparing, open = stall->Mode == ZelkStallMode::Open;
    // All three texts get the same two arguments; the preparing one uses only the place number and
    // the last one neither.
    _state->SetText(ZelkUiText::T(preparing ? "Hazırlık · yer #{0}"
                                  : open    ? "Açık · yer #{0} · {1}"
                                            : "Tezgâh yok",
                                  stall->MyIndex, stall->MyName));
    // Name and price count only until the stall opens, so they can be typed only in the mode in
    // which Takes accepts goods.
    for (const Ref<InputField>& field : {_name, _coins[0], _coins[1], _coins[2]})
        field->SetInteractable(preparing);
    _start->MyNode().SetActive(preparing);
    _edit->MyNode().SetActive(open);
    const Items::ItemList onSale = stall->MyGoods();
    const size_t count = preparing ? _pending.size() : onSale.size();
    ShownGoods = int32_t(count);
    for (size_t i = 0; i < _cells.size(); i++) {
        // Cells past the count are shown with null, which keeps a removed or sold good from
        // staying visible.
        _cells[i]->Show(i >= count ? nullptr : preparing ? _pending[i].Item : onSale[i]);
        // The count label carries the unit price while preparing. It is written after Show, so
        // that Show cannot replace it.
        if (preparing && i < count)
            _cells[i]->count->SetText(Price(_pending[i].Money));
    }
    Markup log;
    // The minimum is needed because last() must not ask for more than the log holds. With 20
    // sales, entries 12 to 19 are shown; with 3, all of them. Each line but the first begins with
    // a line break.
    for (const auto& sale : std::span(stall->SellLog).last(std::min(salesShown, stall->SellLog.size())))
        log +=
            Markup("{0}{1}: {2} ×{3} — {4}")
                .With(log.Empty() ? "" : "\n", sale.BuyerName, ZelkUiKit::ItemName(sale.ExcelId), sale.Count, Price(sale.Cost));
    _log->SetText(!log.Empty() ? log
                               : Markup("<color=#999>{0}</color>")
                                     .With(ZelkUiText::T(preparing ? "Satış günlüğü (tezgâh açılınca)" : "Henüz satış yok")));
}

void ZelkStallSellUi::Update()
{
    // The result is not used. The call makes the follower look for the stall at every update, even
    // while the window is shut, since the events that show the window come through it.
    _stall.Now();
    ZelkLegacyWindow::Update();
}

}
