/*
 * Drives the stall windows: the player's own stall, another player's stall and the store of unsold
 * goods. Events of the followed ZelkStall, wired up in Listen, open, close and redraw the windows,
 * while button presses go the other way as requests to that stall. Sales and panel changes only
 * mark _refresh, and Update redraws one shown window when that is due. While a stall is prepared
 * its goods live in Seller; once it is open they are read from the stall itself. FollowWorld
 * compares each frame with the one before to close windows and drop state on a change of scene or
 * on leaving the game.
 */
#include "UI/Trade/ZelkW5StallUi.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Trade/ZelkStall.h"
#include "Game/Modules/InGame.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Trade/ZelkStallClick.h"
#include "UI/Trade/ZelkW5StallSeller.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Economy::ZelkStall;
using Economy::ZelkStallMode;
using ZelkUiNotify::Kind;
namespace StallLimits = Protocol::Game::StallLimits;

namespace {

constexpr const char* StallLog = "tezgah";
constexpr uint32_t StillPreparing = 53240, AskEnd = 16052, BriefOpen = 16058, BriefPreparing = 16050, LogPreparing = 10575,
                   StoreHasGoods = 15487, UnknownItem = 25660;

/// Each item lies in its own cell; one that has none, or finds it taken, gets the first free one.
void Fill(const std::vector<Ref<ZelkW5StallUi::Cell>>& cells, const Items::ItemList& items)
{
    // Two passes, so that an item with a cell of its own gets it before the waiting ones fill the
    // gaps.
    Items::ItemList laid(cells.size()), waiting;
    for (const Items::ItemPtr& item : items) {
        // X is tested by itself, because an X equal to PanelWidth with Y 0 would otherwise count
        // as the first cell of the second row.
        const size_t at = size_t(item->X + item->Y * StallLimits::PanelWidth);
        (item->X < StallLimits::PanelWidth && at < laid.size() && !laid[at] ? laid[at] : waiting.emplace_back()) = item;
    }
    // Waiting items go to the gaps in list order. With three cells, items laid in 0 and 2 and two
    // waiting, the first waiting one goes to cell 1 and the second is not shown. Gaps left over
    // are set to null, which clears what they held.
    for (size_t i = 0, next = 0; i < cells.size(); i++)
        cells[i]->Set(laid[i] || next == waiting.size() ? laid[i] : waiting[next++]);
}

}

ZelkW5StallUi::ZelkW5StallUi() : _stall(&ZelkStallClick::Stall, [this](ZelkStall& stall) { return Listen(stall); }) {}

// The handlers capture this, and some the stall by reference, so the returned subscriptions must
// outlive neither.
std::vector<Base::Subscription> ZelkW5StallUi::Listen(ZelkStall& stall)
{
    std::vector<Base::Subscription> heard;
    heard.push_back(stall.Rented.Subscribe([this, &stall](int32_t) {
        Seller.BeginPrepare();
        // The log normally starts behind the sales already there: with 7 entries _logFrom becomes
        // 7. If the last stall left sales behind when the game was left, the old start stays so
        // that they are listed too, but not when SellLog is empty, as a start past its end would
        // hide new sales. The exchange uses the flag up for one stall.
        if (!std::exchange(_hasUnseenSales, false) || stall.SellLog.empty())
            _logFrom = stall.SellLog.size();
        _prepLine = true;
        ShowSell(/*withBag*/ true);
    }));
    heard.push_back(stall.Opened.Subscribe([this](int32_t) {
        Seller.Opened();
        _prepLine = false;
        HideSell(/*withBag*/ true);
    }));
    heard.push_back(stall.Ended.Subscribe([this](int32_t) {
        Reset();
        _prepLine = false;
        HideSell(/*withBag*/ true);
    }));
    // Only marks, so several sales in a row share one redraw in Update.
    heard.push_back(stall.ItemSold.Subscribe([this](const auto&) { _refresh.Mark(); }));
    heard.push_back(stall.OwnWindowRequested.Subscribe([this](int32_t) {
        _prepLine = false;
        ShowSell(/*withBag*/ false);
    }));
    heard.push_back(stall.PanelHidden.Subscribe([this] { HideSell(/*withBag*/ true); }));
    heard.push_back(stall.BuyDialogOpened.Subscribe([this, &stall](int32_t place) {
        // The place may be missing from Places; the title is then left blank.
        _buyName->SetText(stall.Places.contains(place) ? stall.Places.at(place).Name : "");
        ShowWindow(_buy, /*withBag*/ true);
        RedrawBuy();
    }));
    heard.push_back(stall.BuyDialogClosed.Subscribe([this](int32_t) { HideBuy(/*withBag*/ true); }));
    heard.push_back(stall.GoodSold.Subscribe([this](uint32_t erid) {
        const auto isSold = [erid](const auto& good) { return good.Item && good.Item->Erid == erid; };
        // The price box goes first if it offers the very good that was sold, so that it can't be
        // confirmed any more.
        if (_chooseFor && isSold(*_chooseFor))
            HidePrice();
        // Counts when BuyDialogOpen is already false, for RedrawBuy then keeps this list instead
        // of copying Browsing.
        std::erase_if(_goods, isSold);
        RedrawBuy();
    }));
    heard.push_back(stall.BakWindowRequested.Subscribe([this] { ShowBak(); }));
    heard.push_back(stall.Items.PanelChanged.Subscribe([this](int32_t panel) {
        if (panel == StallLimits::BakPanel)
            RemindOfStore();
        _refresh.Mark();
    }));
    return heard;
}

std::vector<Ref<Box>> ZelkW5StallUi::HitPanels() const { return ZelkW5Pieces::ShownOf({SellRect, _modal, BuyRect, BakRect}); }

// A window that is already up only comes to the front; ZelkWindowKinds hears of real openings
// alone.
void ZelkW5StallUi::ShowWindow(const Ref<ZelkW5Window>& window, bool withBag)
{
    if (window->IsShown()) {
        window->BringToFront();
    } else {
        window->Open();
        ZelkWindowKinds::Opened(Ui, ZelkWindowKinds::Kind::Left, &window->MyNode());
    }
    if (withBag)
        Ui->Items->OpenBag();
    if (window == _bak)
        ZelkW5Skin::Centre(window);
    else
        ZelkW5BagWin::Beside(window);
}

void ZelkW5StallUi::HideWindow(const Ref<ZelkW5Window>& window, bool withBag)
{
    // Leaving here for a closed window matters: the price box, the tips and the bag may be in use
    // by another one.
    if (!window->IsShown())
        return;
    HidePrice();
    HideTip();
    HideLinkTip();
    window->Close();
    if (withBag)
        Ui->Items->HideBag();
}

void ZelkW5StallUi::OtherLeftOpened(const Ref<Node>& opened)
{
    // A window doesn't yield to its own opening.
    const auto yields = [&](const Ref<ZelkW5Window>& window) { return window->IsShown() && opened.Get() != &window->MyNode(); };
    ZelkStall* const stall = _stall.Now();
    if (yields(_sell)) {
        // Giving way ends a stall still being prepared, whereas an open one goes on and only its
        // window closes.
        if (Preparing()) {
            Reset();
            stall->Close().Drop();    // there is one
        }
        HideSell(/*withBag*/ false);
    }
    if (yields(_buy)) {
        HideBuy(/*withBag*/ false);
        if (stall)
            stall->BuyDialogOpen = false;    // nothing is sent, so no answer would ever free the use of items again
    }
    // Goes through the close button's path so that the stall hears of the closed panel.
    if (yields(_bak))
        PressBakX();
}

// ---- The own stall

bool ZelkW5StallUi::SellShown() const { return _sell && _sell->IsShown(); }
// Needs _sell to be set, unlike SellShown, which answers false while it is null.
double ZelkW5StallUi::SellOpenedAt() const { return _sell->_openedAt; }
bool ZelkW5StallUi::Preparing() const
{
    return ZelkStallClick::Stall() && ZelkStallClick::Stall()->Mode == ZelkStallMode::Preparing;
}
bool ZelkW5StallUi::StallOpen() const { return ZelkStallClick::Stall() && ZelkStallClick::Stall()->Mode == ZelkStallMode::Open; }
bool ZelkW5StallUi::StartShown() const { return _btnStart->MyNode().ActiveSelf(); }
bool ZelkW5StallUi::EditShown() const { return _btnEdit->MyNode().ActiveSelf(); }
std::string ZelkW5StallUi::BriefText() const { return _brief->Text(); }
std::string ZelkW5StallUi::LogText() const { return LogComponent->Text(); }

Ref<Button> ZelkW5StallUi::ButtonOf(std::string_view name) const
{
    return name == "aç" ? _btnStart : name == "düzenle" ? _btnEdit : name == "kapat" ? _btnEnd : nullptr;
}

void ZelkW5StallUi::SetStallName(std::string_view name)
{
    std::string clean(name);
    // Letters are compared as unsigned, so the bytes of non-ASCII UTF-8 letters stay: 0xC5 is 197
    // here, but as a signed char it would be -59 and be dropped as a control character.
    std::erase_if(clean, [](unsigned char letter) { return letter < ' ' || letter == 0x7F; });
    // The limit counts UTF-16 units, not bytes, and is applied after the control characters are
    // gone, so they use up none of it.
    clean = Base::Utf16Substring(clean, 0, size_t(_name->CharacterLimit));
    if (clean != _name->Text())
        _name->SetText(clean, /*tell*/ false);
}

void ZelkW5StallUi::ShowSell(bool withBag)
{
    ShowWindow(_sell, withBag);
    RedrawSell();
}

void ZelkW5StallUi::HideSell(bool withBag) { HideWindow(_sell, withBag); }

// Forgets the goods laid out and the typed name. The stall is not told; callers that want it
// closed do that themselves.
void ZelkW5StallUi::Reset()
{
    Seller.Clear();
    SetStallName("");
}

void ZelkW5StallUi::PressX()
{
    // A stall in preparation keeps its window: it has to be started or ended first.
    if (Preparing())
        ZelkNotice::Tell(Kind::Warning, StallLog, StillPreparing, "TZ.78");
    else
        HideSell(/*withBag*/ true);
}

void ZelkW5StallUi::StartStall()
{
    // LastOpen changes only while preparing; otherwise it keeps the result of the last try. The
    // bag stays open unless the request went out, so the goods can still be changed.
    if (Preparing() && (LastOpen = Seller.Open(StallName())) == ZelkW5StallSeller::OpenResult::Sent)
        Ui->Items->HideBag();
    RedrawSell();
}

void ZelkW5StallUi::EditStall()
{
    if (StallOpen() && !ZelkNotice::Tell(StallLog, _stall.Now()->Reprepare()))
        Ui->Items->OpenBag();
}

void ZelkW5StallUi::EndStall()
{
    // The answer can come much later, so the callback captures nothing, looks Instance up anew and
    // asks for the mode again. Either mode also proves that there is a stall to close.
    ZelkNotice::Ask(StallLog, AskEnd, "TZ.77", {}, [] {
        if (!Instance)
            return;
        Instance->Reset();
        Instance->RedrawSell();
        if (Instance->Preparing() || Instance->StallOpen())
            ZelkNotice::Tell(StallLog, ZelkStallClick::Stall()->Close());
    });
}

void ZelkW5StallUi::RedrawSell()
{
    const bool open = StallOpen();
    _brief->SetText(ZelkW5Wording::Text(open ? BriefOpen : BriefPreparing));
    _btnStart->MyNode().SetActive(!open);
    _btnEdit->MyNode().SetActive(open);
    _name->SetInteractable(!open);
    HintOf(*_name).SetText(open ? _stall.Now()->MyName : "");    // the game's, when none was typed
    // An open stall shows the goods it holds itself; in any other mode the cells show Seller's
    // draft, cell by cell.
    if (open)
        Fill(SellCells, _stall.Now()->MyGoods());
    else
        for (const Ref<Cell>& cell : SellCells)
            cell->Set(Seller.At(cell->index) ? Seller.At(cell->index)->Item : nullptr);
    RedrawLog();
}

void ZelkW5StallUi::RedrawLog()
{
    const ZelkStall* stall = _stall.Now();
    Markup log = _prepLine ? ZelkW5Wording::Text(LogPreparing) : Markup();
    // While the preparing line stands, no sales are listed. Otherwise i is the place in the whole
    // SellLog, not in the shown part, and becomes the link's id: with _logFrom 7 the first line
    // links to 7, which LinkClicked uses as its index.
    for (size_t i = _logFrom; !_prepLine && stall && i < stall->SellLog.size(); i++) {
        const auto link = [i](const std::string& name) {
            return Markup("<link=\"{0}\"><color=#00FF00>{1}</color></link>").With(i, name).Source();
        };
        // Game texts and an item's name: nothing that a player wrote.
        if (const std::string line = ZelkStall::SaleLogText(stall->SellLog[i], link); !line.empty())
            log += Markup::Trusted((log.Empty() ? "" : "\n") + line);
    }
    // An unchanged log needs no new layout.
    if (log.Source() == LogComponent->Text())
        return;
    LogComponent->SetText(log);
    // The scrolled content follows the text, with 4 to spare and at least 10: a text 40 high gives
    // 44, an empty one 10.
    _logContent->SetHeight(std::max(10.0f, LogComponent->PreferredHeight() + 4));
}

void ZelkW5StallUi::LogLinks::PointerClicked(PointerEvent& e)
{
    // An id that is no number becomes -1, which LinkClicked turns away.
    if (const auto* link = Instance->LogComponent->LinkAtScreen(e.Position))
        Instance->LinkClicked(Base::ParseInt(link->Id).value_or(-1));
}

void ZelkW5StallUi::LinkClicked(int32_t sale)
{
    // As size_t a negative sale is huge, so this one comparison covers both ends of the range.
    if (!_stall.Now() || size_t(sale) >= _stall.Now()->SellLog.size())
        return;
    const int32_t kind = _stall.Now()->SellLog[size_t(sale)].ExcelId;
    if (!Items::ZelkItemDb::Get(kind))
        return ZelkNotice::Tell(Kind::Warning, StallLog, UnknownItem, "TZ.74");
    auto context = ZelkW5ItemTip::Viewer();
    context.DealType = 0;
    ZelkW5ItemTip::Show(Scaled, _tipAnchor, kind, context);
    LinkTipShown = true;
    _linkTipFrame = Engine::Time::Frame();
}

void ZelkW5StallUi::HideLinkTip()
{
    // Hides the tooltip only if a link opened it, as other parts share it.
    if (std::exchange(LinkTipShown, false))
        ZelkW5ItemTip::Hide();
}

// ---- Another player's stall, and the store

bool ZelkW5StallUi::BuyShown() const { return _buy && _buy->IsShown(); }
bool ZelkW5StallUi::BakShown() const { return _bak && _bak->IsShown(); }
double ZelkW5StallUi::BuyOpenedAt() const { return _buy->_openedAt; }
double ZelkW5StallUi::BakOpenedAt() const { return _bak->_openedAt; }
std::string ZelkW5StallUi::BuyName() const { return _buyName->Text(); }

void ZelkW5StallUi::PressBuyX()
{
    // Only asks. The window closes when BuyDialogClosed comes back.
    if (_stall.Now())
        _stall.Now()->CloseBrowse().Drop();    // refused when it has ended by itself
}

void ZelkW5StallUi::HideBuy(bool withBag)
{
    // HideWindow does nothing for a closed window, but the goods are dropped in either case.
    HideWindow(_buy, withBag);
    _goods.clear();
}

void ZelkW5StallUi::RedrawBuy()
{
    // Once the dialog is no longer open, the last copy in _goods goes on being shown.
    if (_stall.Now() && _stall.Now()->BuyDialogOpen)
        _goods = _stall.Now()->Browsing;
    Items::ItemList offered;
    for (const Economy::ZelkStallGood& good : _goods)
        if (good.Item)
            offered.push_back(good.Item);
    Fill(BuyCells, offered);
}

void ZelkW5StallUi::ShowBak()
{
    // Has to be read before ShowWindow, or the stall would never be told that the panel opened.
    const bool wasShown = BakShown();
    ShowWindow(_bak, /*withBag*/ false);
    if (!wasShown)
        _stall.Now()->BakPanelState(true);
    RedrawBak();
}

void ZelkW5StallUi::PressBakX()
{
    // Told before the window closes, as BakShown is false afterwards.
    if (BakShown() && _stall.Now())
        _stall.Now()->BakPanelState(false);
    HideWindow(_bak, /*withBag*/ false);
}

void ZelkW5StallUi::RedrawBak() { Fill(BakCells, _stall.Now() ? _stall.Now()->BakItems() : Items::ItemList()); }

void ZelkW5StallUi::TakeAll()
{
    if (!BakShown() || !_stall.Now())
        return;
    _stall.Now()->TakeFromBak();
    TakeClicks++;
}

void ZelkW5StallUi::RemindOfStore()
{
    const ZelkStall* stall = ZelkStallClick::Stall();
    // Called on entering the world and on each change of the store, as the goods may arrive after
    // the login. The flag is set only when the notice is really shown, so an empty store doesn't
    // use it up.
    if (_loginTipDone || !stall || !stall->Link.InWorld || stall->BakItems().empty())
        return;
    _loginTipDone = true;
    LoginTips++;
    ZelkNoticeOut::Show(Kind::Chat, StallLog, Base::Replace(Base::Replace(ZelkNoticeOut::T(StoreHasGoods), "&<", ""), "&>", ""),
                        "15487:TZ.93");
}

// ---- Each frame

void ZelkW5StallUi::FollowWorld()
{
    const ZelkStall* stall = _stall.Now();
    // All three old values are replaced before any return, so the next frame compares with this
    // one.
    const bool inWorld = stall && stall->Link.InWorld, wasInWorld = std::exchange(_wasInWorld, inWorld);
    const bool inGame = stall && Systems::InGame(stall->Link), wasInGame = std::exchange(_wasInGame, inGame);
    const int32_t scene = stall ? stall->Link.Scene : -1, sceneBefore = std::exchange(_scene, scene);
    if (inWorld && !wasInWorld)
        RemindOfStore();
    // Goes on only when the game was left or the scene changed from a known one. From scene 3 to 5
    // the other stall and the store close, but the own stall stays; leaving the game also closes
    // that and resets it.
    if (!wasInGame || (inGame && (scene == sceneBefore || sceneBefore < 0)))
        return;
    HideBuy(/*withBag*/ false);
    HideWindow(_bak, /*withBag*/ false);
    if (inGame)
        return;
    HideSell(/*withBag*/ false);
    Reset();
    _loginTipDone = false;
    // With _logFrom 7 and 9 entries this is true, and the next stall's log starts with entries 7
    // and 8.
    _hasUnseenSales = stall && stall->SellLog.size() > _logFrom;    // the next stall's list begins with them
}

void ZelkW5StallUi::WatchInput()
{
    namespace Input = Engine::Input;
    // The click that opened the tip must not close it: shown in frame 100, it can be closed from
    // frame 102 on.
    if (LinkTipShown && Engine::Time::Frame() > _linkTipFrame + 1 && (Input::MouseDown(0) || Input::MouseDown(1)))
        HideLinkTip();
    if (!PriceShown() || (ZelkChatBox::Current && ZelkChatBox::Current->Typing()))
        return;
    if (Input::KeyDown(Engine::Key::Return) || Input::KeyDown(Engine::Key::PadEnter)) {
        // Noted even if a message box or a cover then keeps the press from confirming.
        EnterFrame = Engine::Time::Frame();
        if (!ZelkMsgBallUi::TakesEnter() && !IsCovered(_modal))
            ClickPriceOk();
    }
}

void ZelkW5StallUi::Update()
{
    // Comes first, so that windows closed by a change of world take no more input in this frame.
    FollowWorld();
    WatchInput();
    if (SellShown() || BuyShown())
        ZelkW5BagWin::Beside(SellShown() ? _sell : _buy);
    // Due is asked only while a window is up.
    if (!(SellShown() || AnyEscWindow()) || !_refresh.Due())
        return;
    SellShown() ? RedrawSell() : BuyShown() ? RedrawBuy() : RedrawBak();
}

}
