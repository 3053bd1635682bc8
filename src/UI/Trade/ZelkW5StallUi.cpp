#include "UI/Trade/ZelkW5StallUi.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Trade/ZelkStall.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkGameUi.h"
#include "UI/Kit/ZelkNotice.h"
#include "UI/Kit/ZelkNoticeOut.h"
#include "UI/Kit/ZelkUiNotify.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Trade/ZelkStallClick.h"
#include "UI/Trade/ZelkW5StallSeller.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using Economy::ZelkStall;
using Economy::ZelkStallMode;
using ZelkUiNotify::Kind;
namespace Limits = Protocol::Game::StallLimits;

namespace {

constexpr const char* Source = "tezgah";
constexpr uint32_t StillPreparing = 53240, AskEnd = 16052, BriefOpen = 16058, BriefPreparing = 16050, LogPreparing = 10575,
                   StoreHasGoods = 15487, UnknownItem = 25660;

/// Each item lies in its own cell; one that has none, or finds it taken, gets the first free one.
void Fill(const std::vector<Ref<ZelkW5StallUi::Cell>>& cells, const Items::ItemList& items)
{
    Items::ItemList laid(cells.size()), waiting;
    for (const Items::ItemPtr& item : items) {
        const size_t at = size_t(item->X + item->Y * Limits::PanelWidth);
        (item->X < Limits::PanelWidth && at < laid.size() && !laid[at] ? laid[at] : waiting.emplace_back()) = item;
    }
    for (size_t i = 0, next = 0; i < cells.size(); i++)
        cells[i]->Show(laid[i] || next == waiting.size() ? laid[i] : waiting[next++]);
}

}

ZelkW5StallUi::ZelkW5StallUi() : _stall(&ZelkStallClick::Stall, [this](ZelkStall& stall) { return Listen(stall); }) {}

std::vector<Base::Subscription> ZelkW5StallUi::Listen(ZelkStall& stall)
{
    std::vector<Base::Subscription> heard;
    heard.push_back(stall.Rented.Subscribe([this, &stall](int32_t) {
        Seller.BeginPrepare();
        _logFrom = stall.SellLog.size();
        ShowWindow(_sell, /*withBag*/ true);
    }));
    heard.push_back(stall.Opened.Subscribe([this](int32_t) {
        Seller.Opened();
        HideWindow(_sell, /*withBag*/ true);
    }));
    heard.push_back(stall.Ended.Subscribe([this](int32_t) {
        Reset();
        HideWindow(_sell, /*withBag*/ true);
    }));
    heard.push_back(stall.OwnWindowRequested.Subscribe([this](int32_t) { ShowWindow(_sell, /*withBag*/ false); }));
    heard.push_back(stall.PanelHidden.Subscribe([this] { HideWindow(_sell, /*withBag*/ true); }));
    heard.push_back(stall.BuyDialogOpened.Subscribe([this, &stall](int32_t place) {
        _buyName->SetText(stall.Places.contains(place) ? stall.Places.at(place).Name : "");
        ShowWindow(_buy, /*withBag*/ true);
    }));
    heard.push_back(stall.BuyDialogClosed.Subscribe([this](int32_t) { HideWindow(_buy, /*withBag*/ true); }));
    heard.push_back(stall.GoodSold.Subscribe([this](uint32_t erid) {
        if (_chooseFor && _chooseFor->Item->Erid == erid)
            HidePrice();
        std::erase_if(_goods, [erid](const auto& good) { return good.Item->Erid == erid; });
        Redraw();
    }));
    heard.push_back(stall.BakWindowRequested.Subscribe([this, &stall] {
        if (!BakShown())
            stall.BakPanelState(true);
        ShowWindow(_bak, /*withBag*/ false);
    }));
    return heard;
}

bool ZelkW5StallUi::SellShown() const { return _sell && _sell->IsShown(); }
bool ZelkW5StallUi::BuyShown() const { return _buy && _buy->IsShown(); }
bool ZelkW5StallUi::BakShown() const { return _bak && _bak->IsShown(); }
bool ZelkW5StallUi::Preparing() const
{
    return ZelkStallClick::Stall() && ZelkStallClick::Stall()->Mode == ZelkStallMode::Preparing;
}
bool ZelkW5StallUi::StallOpen() const { return ZelkStallClick::Stall() && ZelkStallClick::Stall()->Mode == ZelkStallMode::Open; }
std::string ZelkW5StallUi::StallName() const { return _name->Text(); }
void ZelkW5StallUi::SetStallName(std::string_view name)
{
    _name->SetText(Base::Utf16Substring(name, 0, size_t(_name->CharacterLimit)));
}
std::string ZelkW5StallUi::BuyName() const { return _buyName->Text(); }
std::string ZelkW5StallUi::LogText() const { return _log->Text(); }

std::vector<Ref<Box>> ZelkW5StallUi::HitPanels() const
{
    std::vector<Ref<Box>> panels = {_sell->Rect(), _modal, _buy->Rect(), _bak->Rect()};
    std::erase_if(panels, [](const Ref<Box>& panel) { return !panel->MyNode().Active(); });
    return panels;
}

void ZelkW5StallUi::ShowWindow(const Ref<ZelkW5Window>& window, bool withBag)
{
    window->Open();
    ZelkWindowKinds::Opened(Ui, ZelkWindowKinds::Kind::Left, &window->MyNode());
    if (withBag && !Ui->Items->BagOpen())
        Ui->Items->ToggleBag();
    Redraw();
    ZelkW5BagWin::Beside(window);
}

void ZelkW5StallUi::HideWindow(const Ref<ZelkW5Window>& window, bool withBag)
{
    if (!window->IsShown())
        return;
    HidePrice();
    window->Close();
    if (withBag && Ui->Items->BagOpen())
        Ui->Items->HideBag();
}

void ZelkW5StallUi::Reset()
{
    Seller.Clear();
    SetStallName("");
}

void ZelkW5StallUi::OtherLeftOpened(const Ref<Node>& opened)
{
    const auto yields = [&](const Ref<ZelkW5Window>& window) { return window->IsShown() && opened.Get() != &window->MyNode(); };
    if (std::string why; yields(_sell) && Preparing()) {
        Reset();
        _stall.Now()->Close(why);
    }
    if (yields(_buy))
        PressBuyX();    // or the module would go on refusing the use of items
    for (const auto& window : {_sell, _buy})
        if (yields(window))
            HideWindow(window, /*withBag*/ false);
    if (yields(_bak))
        PressBakX();
}

void ZelkW5StallUi::PressX()
{
    if (Preparing())
        ZelkNotice::Tell(Kind::Warning, Source, StillPreparing, "TZ.78");
    else
        HideWindow(_sell, /*withBag*/ true);
}

void ZelkW5StallUi::PressBuyX()
{
    if (std::string why; _stall.Now())
        _stall.Now()->CloseBrowse(why);
}

void ZelkW5StallUi::PressBakX()
{
    if (BakShown() && _stall.Now())
        _stall.Now()->BakPanelState(false);
    HideWindow(_bak, /*withBag*/ false);
}

void ZelkW5StallUi::StartStall()
{
    if (Preparing() && (LastOpen = Seller.Open(StallName())) == ZelkW5StallSeller::OpenResult::Sent)
        Ui->Items->HideBag();
    Redraw();
}

void ZelkW5StallUi::EndStall()
{
    ZelkNotice::Ask(Source, AskEnd, "TZ.77", {}, [] {
        if (std::string why; Instance && ZelkStallClick::Stall()) {
            Instance->Reset();
            ZelkStallClick::Stall()->Close(why);
        }
    });
}

void ZelkW5StallUi::Redraw()
{
    const ZelkStall* stall = _stall.Now();
    if (!stall)
        return;
    _brief->SetText(ZelkW5Wording::Text(StallOpen() ? BriefOpen : BriefPreparing));
    _start->MyNode().SetActive(!StallOpen());
    _edit->MyNode().SetActive(StallOpen());
    _name->SetInteractable(!StallOpen());
    if (StallOpen())
        Fill(SellCells, stall->MyGoods());
    else
        for (const Ref<Cell>& cell : SellCells)
            cell->Show(Seller.At(cell->index) ? Seller.At(cell->index)->Item : nullptr);
    RedrawLog(*stall);

    if (stall->BuyDialogOpen)
        _goods = stall->Browsing;
    Items::ItemList offered;
    std::ranges::transform(_goods, std::back_inserter(offered), &Economy::ZelkStallGood::Item);
    Fill(BuyCells, offered);
    Fill(BakCells, stall->BakItems());
    for (const auto* cells : {&SellCells, &BuyCells, &BakCells})
        for (const Ref<Cell>& cell : *cells)
            cell->slot->ItemState(!cell->item, cell->item ? ZelkW5Slot::QualityOf(cell->item->NameColor()) : std::nullopt,
                                  /*locked*/ false, /*selected*/ false);
}

void ZelkW5StallUi::RedrawLog(const ZelkStall& stall)
{
    Markup log = Preparing() ? ZelkW5Wording::Text(LogPreparing) : Markup();
    for (size_t i = _logFrom; !Preparing() && i < stall.SellLog.size(); i++) {
        const auto link = [i](const std::string& name) {
            return Markup("<link=\"{0}\"><color=#00FF00>{1}</color></link>").With(i, name).Source();
        };
        if (const std::string line = ZelkStall::SaleLogText(stall.SellLog[i], link); !line.empty())
            log += Markup::Trusted((log.Empty() ? "" : "\n")
                                   + line);    // game texts and an item's name: nothing that a player wrote
    }
    _log->SetText(log);
    _logContent->SetHeight(std::max(10.0f, _log->PreferredHeight() + 4));
}

void ZelkW5StallUi::ShowSaleTip(Vec2 screen)
{
    const auto* link = _log->LinkAtScreen(screen);
    const auto& sales = _stall.Now()->SellLog;
    const size_t sale = link ? size_t(Base::ParseInt(link->Id).value_or(-1)) : sales.size();
    if (sale >= sales.size())
        ZelkW5ItemTip::Hide();
    else if (!Items::ZelkItemDb::Get(sales[sale].ExcelId))
        ZelkNotice::Tell(Kind::Warning, Source, UnknownItem, "TZ.74");
    else
        ZelkW5ItemTip::Show(Scaled, _sell->Rect(), sales[sale].ExcelId, ZelkW5ItemTip::Viewer());
}

void ZelkW5StallUi::FollowWorld(const ZelkStall& stall)
{
    const int32_t scene = stall.Link.InWorld ? stall.Link.Scene : -1;
    if (std::exchange(_scene, scene) != scene) {
        HideWindow(_buy, /*withBag*/ false);
        HideWindow(_bak, /*withBag*/ false);
    }
    _storeTipDone = _storeTipDone && stall.Link.InWorld;
    if (stall.Link.InWorld && !_storeTipDone && !stall.BakItems().empty()) {
        _storeTipDone = true;
        LoginTips++;
        ZelkNoticeOut::Show(Kind::Chat, Source, Base::Replace(Base::Replace(ZelkNoticeOut::T(StoreHasGoods), "&<", ""), "&>", ""),
                            "15487:TZ.93");
    }
}

void ZelkW5StallUi::Update()
{
    using Engine::Key;
    const ZelkStall* stall = _stall.Now();
    if (SellShown() || BuyShown())
        ZelkW5BagWin::Beside(SellShown() ? _sell : _buy);
    if (PriceShown())
        ShowTotal();
    if (PriceShown() && (Engine::Input::KeyDown(Key::Return) || Engine::Input::KeyDown(Key::PadEnter))) {
        EnterFrame = Engine::Time::Frame();
        ClickPriceOk();
    }
    if (!stall || !(_refresh.Due() || stall->Link.Scene != _scene))
        return;
    FollowWorld(*stall);
    if (SellShown() || BuyShown() || BakShown())
        Redraw();
}

}
