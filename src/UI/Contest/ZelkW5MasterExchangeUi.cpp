/*
 * Shows the master shop page by page with the player's current value, and sends a confirmed
 * purchase to the repute module. It opens when that module raises its request event: OnRequested
 * shows the window and notes that a closing message is owed, and TellClosed sends it once the
 * window is hidden or destroyed. Rows are fetched anew for each redraw and each click, so a slot
 * always means the entry at that place on the current page.
 */
#include "UI/Contest/ZelkW5MasterExchangeUi.h"

#include "Base/Log.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Features/Running.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using namespace Repute;
using namespace ZelkW5Pieces;
using ZelkW5Wording::Raw;

namespace {

const UiPart masterExchangePart = OnOwnRoot<ZelkW5MasterExchangeUi>("W5Ustalik");

constexpr uint32_t ReallyText = 25446, ItemText = 25441, CostsText = 25185, CurrencyText = 81371, NoGoods = 81372;
// A pointer to the lookup and not to the module. Each Repute() asks again and may yield null, so
// the result is tested before use.
constexpr auto Repute = &Systems::Running<ZelkRepute>;

}

ZelkW5MasterExchangeUi::ZelkW5MasterExchangeUi()
    : _repute(Repute, [this](ZelkRepute& repute) {
          return AllOf(repute.MasterValExchangeRequested.Subscribe([this] { OnRequested(); }),
                       repute.MasterValChanged.Subscribe([this](int64_t, int64_t) {
                           // A closed window needs no update here, because OnRequested redraws it
                           // when it opens.
                           if (Open())
                               Redraw();
                       }));
      })
{}

bool ZelkW5MasterExchangeUi::Ready(const ZelkGameUi&) { return Repute(); }

void ZelkW5MasterExchangeUi::Build()
{
    _win = ZelkW5Window::Create(Scaled, "W5Ustalik_Pencere", "W5.WIN.USTALIK", WinSize);
    _win->CloseRequest = [this] { Hide(); };
    const Ref<Box> content = ZelkW5Ui::Stretch("Icerik", _win->Rect());
    _grid = ExchangeGrid::Create(content, Scaled, ExchangeGrid::Currency::Master, 2, [&](const std::string& name, Vec2 offset) {
        return Ref(&Patch(content, name, {21 + offset.X, 56 + offset.Y, 44, 44}, {0, 0, 0, 0.35f})->Box());
    });
    // Only the left button counts: a right click does nothing here, while in the honour shop it
    // buys at once.
    _grid->Clicked = [this](int32_t slot, bool right) {
        if (!right)
            OnSlot(slot);
    };
    Caption(content, "pic_my_honour", {14, 312, 82, 28}, ZelkW5Wording::Text(CurrencyText).Shown(),
            {.color = ZelkW5Ui::Th().txt2, .minSize = 11, .wraps = true});
    _value = Caption(content, "my_honour", {95, 316, 63, 20}, "0", {.size = 15, .align = Align::MidlineRight});
    _page = Caption(content, "page", {216, 320, 36, 16}, "1/1", {.size = 12, .align = Align::Center});
    // The first round makes the button for the previous page on the left, the second the one for
    // the next page. The handler captures next by value, since it outlives the loop.
    for (const bool next : {false, true}) {
        const auto turn = ZelkW5Button::Create(
            content, next ? "bn_page_down" : "bn_page_up", next ? ">" : "<", ZelkW5Button::Kind::Ghost,
            [this, next] { Page(next); }, 52, 17);
        ZelkW5Ui::PlaceTL(turn->Rect(), next ? 252 : 164, 319, 52, 17);
    }

    KeepDressed();
    CloseOnEscape([this] { return Open(); }, [this] { Hide(); });
    CountAsLeftWindow(&_win->MyNode(), [this] { return Open(); }, [this] { Hide(); });
    // Called for its effect and not its result: the follower looks up the module here, and without
    // its subscriptions no request would reach OnRequested.
    _repute.Now();
    Base::Log::Info("[W5-USTALIK] kuruldu");
}

bool ZelkW5MasterExchangeUi::Open() const { return _win && _win->IsShown(); }

Ref<Box> ZelkW5MasterExchangeUi::WindowRect() const { return _win ? _win->Rect() : nullptr; }

void ZelkW5MasterExchangeUi::OnRequested()
{
    // Set on each request, also when the window is already open, so that the next closing is
    // reported.
    _serverKnows = true;
    // Bringing to the front and the opening time belong to a fresh opening only. A repeated
    // request just redraws and places the bag beside the window again.
    if (!Open()) {
        _win->Open();
        _win->BringToFront();
        OpenedAt = Engine::Time::Unscaled();
        ZelkWindowKinds::Opened(Ui, ZelkWindowKinds::Kind::Left, &_win->MyNode());
    }
    Redraw();
    ZelkW5BagWin::Beside(_win);
}

void ZelkW5MasterExchangeUi::Redraw()
{
    const std::vector<ReputeShopEntry> rows = Rows();
    std::vector<ExchangeOffer> page;
    // PageOf counts pages from 1, PageIndex from 0.
    for (const ReputeShopEntry& entry : Contest::PageOf(rows, PageIndex + 1, PerPage))
        page.push_back({entry.Id, entry.ItemId, entry.Price});
    _grid->Show(std::move(page));
    // A missing module and a negative value both show as 0.
    _value->SetText(std::to_string(Repute() ? std::max<int64_t>(Repute()->MasterVal, 0) : 0));
    _page->SetText(Base::Format("{0}/{1}", PageIndex + 1, PageCount()));
}

void ZelkW5MasterExchangeUi::Page(bool next)
{
    // Turning past either end stays on the last valid page: with 3 pages and index 2, next gives
    // clamp(3, 0, 2) = 2. PageCount must be at least 1, since std::clamp needs a lower bound that
    // is not above the upper one.
    PageIndex = std::clamp(PageIndex + (next ? 1 : -1), 0, PageCount() - 1);
    Redraw();
}

std::optional<ReputeShopEntry> ZelkW5MasterExchangeUi::Entry(int32_t slot) const
{
    const std::vector<ReputeShopEntry> rows = Rows();
    const auto page = Contest::PageOf(rows, PageIndex + 1, PerPage);
    // Returned as a copy, because the rows live only as long as this call. A negative slot becomes
    // a huge size_t and yields nothing, like one past the end of the page.
    return size_t(slot) < page.size() ? std::optional(page[size_t(slot)]) : std::nullopt;
}

int32_t ZelkW5MasterExchangeUi::IconCount() const
{
    int32_t count = 0;
    for (int32_t slot = 0; slot < PerPage; slot++)
        count += _grid->Icon(slot) != nullptr;
    return count;
}

Markup ZelkW5MasterExchangeUi::Confirm(const ReputeShopEntry& entry)
{
    // Three lines: the question, the item with its name, and the price between its two texts.
    return Game::ZelkTexts::Format(Base::Format("{0}\n{1}{2}\n{3}{4}{5}", Raw(ReallyText), Raw(ItemText), entry.ItemName,
                                                Raw(CostsText), entry.Price, Raw(CurrencyText)));
}

void ZelkW5MasterExchangeUi::OnSlot(int32_t slot)
{
    // The entry is captured by value, so a yes buys what the question named even if the page has
    // been turned or the rows have changed since. An empty slot asks nothing.
    if (const auto entry = Entry(slot))
        _grid->Ask(Confirm(*entry), [this, entry] { Buy(*entry); });
}

void ZelkW5MasterExchangeUi::Buy(const ReputeShopEntry& entry)
{
    // Validity is checked here, after the yes, and must come before ExchangeUnchecked; an entry
    // that fails it only brings up a notice.
    if (!entry.Valid())
        ZelkNotice::Tell(ZelkNotice::Kind::Floating, "ustalik", NoGoods, "I.USTALIK.TAKAS");
    else if (ZelkRepute* repute = Repute())
        repute->ExchangeUnchecked(ReputeShopKind::Master, entry.Id);
}

void ZelkW5MasterExchangeUi::Hide()
{
    // The close button, Escape and the left-window handling all lead here, so a second call must
    // do nothing.
    if (!Open())
        return;
    _grid->Hover(-1, false);
    _win->Close();
    TellClosed();
}

bool ZelkW5MasterExchangeUi::PressEsc()
{
    // Read before Hide, which would make it false; the caller learns whether there was a window to
    // close.
    const bool wasOpen = Open();
    Hide();
    return wasOpen;
}

void ZelkW5MasterExchangeUi::TellClosed()
{
    using namespace Protocol::Game;
    // The flag is taken and cleared before the module is tested, so it does not linger when there
    // is none. However often this runs, one request leads to at most one message.
    if (ZelkRepute* repute = Repute(); std::exchange(_serverKnows, false) && repute)
        repute->Link.Raw(FmiCmd::FMI_CTOS_ER_PANELSTATE, ZelkRepute::MasterValExchangePanel, 0, NoPara, {},
                         "4215 {84, 0} usta takası kapandı");
}

void ZelkW5MasterExchangeUi::Destroyed()
{
    // Leaving first keeps module events away from a window that is being torn down. TellClosed
    // then covers one that was destroyed while open, and sends nothing if Hide has already
    // reported it.
    _repute.Leave();
    TellClosed();
}

}
