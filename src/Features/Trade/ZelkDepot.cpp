/*
 * Runs the player's depot: opening and closing, moving items and money, buying rows and tabs.
 * Requests are checked here as far as the known state allows and then sent; the state itself
 * mostly changes when the answer reaches OnMessage, which also raises the events. OnPanel sets
 * _open and Shut clears it, and most actions refuse to run without it. A negative amount or slot
 * count stands for not known yet, and the checks let it pass so that the answer decides.
 */
#include "Features/Trade/ZelkDepot.h"

#include "Base/Bytes.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/World/PlayerDataInitData.h"

namespace Zelk::Economy {

using namespace Protocol::Game;
using namespace FmiCmd;
using Base::Format;
using Base::Load;
using Base::Refusal;
using UI::ZelkNoticeOut::MoneyJyt;
using UI::ZelkUiNotify::Kind;
namespace Notice = UI::ZelkNotice;

namespace {

// The values double as indexes into the table of MoneyTextId. RowAdded comes with the message
// about rows, the others with the one about money, and Report handles both.
enum MoneyCode : uint16_t { Balance = 0, Withdrawn = 1, CarryLimit = 3, Deposited = 4, DepotLimit = 6, RowAdded = 8 };

}

// Tells the player and gives a refusal in one step. The result serves functions that return a
// Refusal as well as those that return a bool.
Base::ToldNo ZelkDepot::Warn(uint32_t text, std::string_view rule, Notice::Values values, Kind kind)
{
    Notice::Tell(kind, "depo", text, rule, values);
    return {};
}

Refusal ZelkDepot::OpenAtNpc(uint32_t npcCrid, int32_t row)
{
    if (Link.InWorld && _open)
        return "depo zaten açık";
    // Without an NPC the nearest of the default kind is taken. Success means only that he was
    // addressed; the depot counts as open once OnPanel has the answer.
    const uint32_t keeper = npcCrid ? npcCrid : NearestNpc(DefaultNpcExcel);
    if (Refusal no = _keepers.Open(keeper, row))
        return no;
    Ev(Format("depo NPC'si {0} tıkla", keeper));
    return {};
}

Refusal ZelkDepot::Close()
{
    // A depot that is still asking for its password can be closed too.
    if (!_open && !NeedPassword)
        return "depo açık değil";
    for (const int32_t panel : DepotLimits::Panels)
        Link.Raw(FMI_CTOS_ER_PANELSTATE, uint16_t(panel), 0, None);
    Ev("depo kapatıldı (4215 × 6)");
    Shut();
    return {};
}

void ZelkDepot::Shut()
{
    // Has to be read before the flags are cleared. Closed is raised only if something was shown,
    // so repeated calls, as on a change of room, stay quiet. A waiting password request is dropped
    // in any case.
    const bool wasShown = _open || NeedPassword;
    _waiting.reset();
    _open = NeedPassword = false;
    if (wasShown)
        Closed.Raise();
}

void ZelkDepot::OpenRemote() { Link.Raw(FMI_CTOS_ER_OPEN_WAREHOUSE, None, None, None, {}, "uzak depo"); }

void ZelkDepot::RemoteButton()
{
    // With the carry bit the depot opens at once; without it the bit is asked for first, and the
    // answer comes to OnTabBit.
    if (Link.InWorld && TabSwitch & DepotLimits::TabCarry)
        OpenRemote();
    else if (Link.InWorld)
        Link.Raw(FMI_CTOS_ER_OPEN_WAREHOUSE_SWITCH, DepotLimits::TabCarry, None, None, {}, "uzak depo sekmesi 4806 {1}");
}

int32_t ZelkDepot::PanelOfTab(int32_t tab)
{
    // A negative tab turns into a huge number in the cast and fails the range test, so it gives -1
    // as well.
    return size_t(tab) < DepotLimits::Panels.size() ? DepotLimits::Panels[size_t(tab)] : -1;
}
bool ZelkDepot::IsActiveAmulet(const ItemPtr& item)
{
    return item && item->Raw && item->Raw->Active && Items::ZelkInventory::IsAmulet(item->ExcelId);
}

bool ZelkDepot::IsUsableCell(int32_t panel, int32_t x, int32_t y) const
{
    const int32_t tab = DepotLimits::PanelIndex(panel);
    // The casts make negative coordinates fail as too large. The first tab counts as open even
    // before OpenTabs is known, and it alone is limited by Slots, counted row by row: the first
    // cell of the third row has index 2 * Width and needs more Slots than that.
    return tab >= 0 && tab < std::max(1, OpenTabs) && uint32_t(x) < DepotLimits::Width && uint32_t(y) < DepotLimits::Height
           && (tab > 0 || Slots < 0 || x + DepotLimits::Width * y < Slots);
}

std::optional<ZelkCell> ZelkDepot::FreeCell(int32_t tab) const
{
    // The limit of Slots holds for the first tab only, and only once it is known; otherwise the
    // whole panel is searched.
    return Items.FreeCell(PanelOfTab(tab), DepotLimits::Width, DepotLimits::Height,
                          tab == 0 && Slots > 0 ? Slots : DepotLimits::MaxSlots);
}

Refusal ZelkDepot::Deposit(const ItemPtr& item, int32_t tab, int32_t dx, int32_t dy)
{
    // Told refuses without a text, for cases where the player gets no message.
    if (!item || !_open || !IsBagSource(item->Panel))
        return Refusal::Told();
    // A negative dx means that any free cell will do. An active amulet is held back only then;
    // with a cell named it goes on to the checks below.
    if (dx < 0 && IsActiveAmulet(item)) {
        Ev(Format("yatırma: etkin muska {0} (sessiz, DP.38)", item->ExcelId));
        return Refusal::Told();
    }
    if (item->Def() && !item->Def()->CanInDepot)
        return Warn(26789, "DP.36");
    const auto cell = dx < 0 ? FreeCell(tab) : ZelkCell{PanelOfTab(tab), dx, dy};
    if (!cell)
        return Warn(77987, "DP.37");
    // Matters for a cell named by the caller, which may lie in a closed tab or beyond the rows
    // bought.
    if (!IsUsableCell(cell->Panel, cell->X, cell->Y)) {
        Ev(Format("yatırma: ({0},{1}) kilitli hücre (sessiz)", cell->X, cell->Y));
        return Refusal::Told();
    }
    Refusal refusal = Items.Move(item, cell->Panel, cell->X, cell->Y);
    if (refusal)
        Ev("yatırma başarısız: " + refusal.Why());
    return refusal;
}

Refusal ZelkDepot::Withdraw(const ItemPtr& item, int32_t bx, int32_t by)
{
    using Items::ZelkPanels::Bag;
    if (!item || !_open || !IsDepotCellPanel(item->Panel))
        return Refusal::Told();
    // As with Deposit, a negative bx leaves the choice of the cell to the search, here in the bag.
    const auto cell = bx < 0 ? Items.FreeCell(Bag) : ZelkCell{Bag, bx, by};
    if (!cell)
        return Warn(3428, "DP.39");
    Refusal refusal = Items.Move(item, Bag, cell->X, cell->Y);
    if (refusal)
        Ev("çekme başarısız: " + refusal.Why());
    return refusal;
}

Refusal ZelkDepot::Split(const ItemPtr& item, int32_t dstPanel, int32_t dx, int32_t dy, int32_t count)
{
    return _open ? Items.Split(item, dstPanel, dx, dy, count) : "depo açık değil";
}

bool ZelkDepot::Sort(int32_t tab)
{
    // The pace is asked only when the depot is open, so a call on a closed one doesn't touch it.
    if (!_open || !_sortPace.Allows(Link.Now()))
        return false;
    Link.Raw(FMI_CTOS_ER_SORT_TRIM_PANEL, uint16_t(PanelOfTab(tab)), None, None, {}, Format("depo düzenle (sekme {0})", tab + 1));
    // The inventory may be absent; if present, it is told which panel's new order to expect.
    if (Items.Inventory())
        Items.Inventory()->AwaitSorted(PanelOfTab(tab));
    return true;
}

// The result may still be negative if the shop doesn't know the points either.
int64_t ZelkDepot::PlayerPoints() const { return _points >= 0 ? _points : Shop::ZelkGameShop::OwnPoints(); }
Refusal ZelkDepot::DepositMoney(int64_t money, int64_t points) { return MoveMoney(true, money, points); }
Refusal ZelkDepot::WithdrawMoney(int64_t money, int64_t points) { return MoveMoney(false, money, points); }

Refusal ZelkDepot::MoveMoney(bool deposit, int64_t money, int64_t points)
{
    // Held 300 and wanted 500 is a lack; held -1 is unknown and passes.
    const auto lacks = [](int64_t held, int64_t wanted) { return held >= 0 && held < wanted; };
    if (!_open)
        return "depo açık değil";
    // One positive amount is enough. If the other is negative, it is sent as 0 further down.
    if (money <= 0 && points <= 0)
        return deposit && Items.FreeMoney == 0    // whatever he typed, the box has made it 0
                   ? Tell(Kind::Warning, "depo", UI::ZelkUiText::T("W5.DEPO.BOUND_MONEY"), "W5.DEPO.BOUND_MONEY")
                   : Warn(25063, "DP.54");
    if (money > MaxMoneyInPlayer)
        return Warn(92257, "DP.55", {MoneyJyt(MaxMoneyInPlayer)});
    if (points > MaxPointInPlayer)
        return Warn(25073, "DP.56", {MaxPointInPlayer});
    if (lacks(deposit ? Items.FreeMoney : DepotMoney, money))
        return deposit ? Warn(25067, "DP.57") : Warn(25064, "DP.59");
    if (lacks(deposit ? PlayerPoints() : DepotPoint, points))
        return deposit ? Warn(25065, "DP.58") : Warn(25066, "DP.60");
    // The amounts have passed their caps before they are narrowed to 32 bits. The balances aren't
    // touched here; OnMoney sets them from the answer.
    Link.Raw(FMI_CTOS_ER_DEPOT_OP_MONEY, deposit, None, None,
             ArchiveExtensions::Pack(int32_t(std::max<int64_t>(money, 0)), int32_t(std::max<int64_t>(points, 0))),
             Format("depo {0} {1}", deposit ? "yatır" : "çek", money));
    return {};
}

void ZelkDepot::WithdrawMoneyUnchecked(int32_t money)
{
    // Goes out even with the depot closed or the balance too small; the result is reported through
    // OnMoney like that of a checked withdrawal.
    Link.Raw(FMI_CTOS_ER_DEPOT_OP_MONEY, 0, None, None, ArchiveExtensions::Pack(money, 0),
             Format("depo çek (denetimsiz) {0}", money));
}

int32_t ZelkDepot::LineGold(int32_t cells)
{
    // The prices start at a depot of two rows: 2 * Width cells give index 0 and 3 * Width give
    // index 1. Fewer rows wrap round to a huge index and give -1, as do sizes past the table.
    const size_t row = size_t(cells / DepotLimits::Width - 2);
    return row < DepotLineGold.size() ? DepotLineGold[row] : -1;
}

bool ZelkDepot::AddLineConfirmed()
{
    if (!_open)
        return false;
    // Unknown points pass, and a price of -1 can't hold anybody back.
    if (PlayerPoints() >= 0 && PlayerPoints() < LineGold(Slots))
        return Warn(73653, "DP.52", {}, Kind::Modal);
    // Comes after the check of the points, so that a refusal there doesn't use up the guard. The
    // answer about rows resets it.
    if (!_line.Allows(Link.Now()))
        return false;
    Link.Raw(FMI_CTOS_ER_DEPOT_ADD_LINE, None, None, None, {}, "depo satırı ekle");
    return true;
}

bool ZelkDepot::AddWearHouseOn() { return Game::ZelkSystemSwitcher::On("AddWearHouse"_key, false); }

bool ZelkDepot::TabOpenAllowed(int32_t tabNumber) const
{
    if (!AddWearHouseOn())
        return Warn(6513, "DP.44");
    // Tabs 1 and 2 need no bit. From the third on, the bit of the tab before must be set: tab 4
    // needs TabBit(3).
    return tabNumber <= 2 || TabSwitch & DepotLimits::TabBit(tabNumber - 1) || Warn(93662, "DP.45");
}

Refusal ZelkDepot::OpenNextTab()
{
    // An OpenTabs of 0 counts as one open tab, so the first to ask for is 2.
    const int32_t next = std::max(1, OpenTabs) + 1;
    if (size_t(next) > DepotLimits::Panels.size())
        return "bütün sekmeler açık";
    Link.Raw(FMI_CTOS_ER_OPEN_WAREHOUSE_SWITCH, DepotLimits::TabBit(next), None, None, {}, Format("depo sekmesi {0} aç", next));
    return {};
}

uint32_t ZelkDepot::MoneyTextId(int32_t r)
{
    // Indexed by the result code. Code 0 has no text, and codes 9 and 10 share the one that
    // AddLineConfirmed shows for too few points. Negative codes fail the range test through the
    // cast.
    constexpr uint32_t texts[] = {0, 25075, 25072, 92255, 25079, 25077, 92256, 92254, 73655, 73653, 73653};
    return size_t(r) < std::size(texts) ? texts[r] : 0;
}

std::string ZelkDepot::MoneyText(int32_t r, std::string_view data, int32_t lineGold)
{
    const uint32_t id = MoneyTextId(r);
    // The limits come in two widths: two 32-bit numbers for what the player carries, two 64-bit
    // ones for the depot. Data of another size falls through to the plain text without numbers.
    if (r == CarryLimit && data.size() == 8)
        return Notice::Text(id, {MoneyJyt(Load<int32_t>(data)), Load<int32_t>(data, 4)});
    if (r == DepotLimit && data.size() == 16)
        return Notice::Text(id, {MoneyJyt(Load<int64_t>(data)), Load<int64_t>(data, 8)});
    return r == RowAdded && lineGold >= 0 ? Notice::Text(id, {lineGold}) : id ? UI::ZelkNoticeOut::T(id) : "";
}

ItemPtr ZelkDepot::TakeFirstOpenTip(std::optional<uint64_t> specialFlags, int32_t panel)
{
    const ItemPtr first = Items.At(panel < 0 ? PanelOfTab(0) : panel, 0, 0);
    // Flags that aren't known count as not set. With the first cell empty nothing is marked as
    // sent, so a later opening can still bring the tip.
    if (_tipSent || specialFlags.value_or(0) >> FlagFirstOpenDepot & 1 || !first)
        return {};
    _tipSent = true;
    Link.Raw(FMI_CTOS_ER_FIRST_FLAG, FlagFirstOpenDepot, None, None, {}, "4705 {30} ilk depo");
    return first;
}

void ZelkDepot::OnEvent(const Net::NetEvent& e)
{
    _keepers.Feed(e);
    // A new room ends the depot session, along with a password request that still waits.
    if (e.Is<Net::EnterRoomEvent>())
        Shut();
    else if (const auto* raw = e.As<Net::RawGameEvent>())
        OnMessage(raw->Msg);
}

void ZelkDepot::OnMessage(const Message& m)
{
    switch (m.Cmd) {
    case FMI_STOC_INIT_PLAYERDATA:
        // A body that can't be read is logged and goes no further; TabSwitch keeps its value
        // because it is assigned only after the whole parse.
        try {
            TabSwitch = ArchiveExtensions::FromBytes<PlayerDataInitData>(m.Data).WarehouseTabSwitch;
            Ev(Format("INIT_PLAYERDATA depo sekmeleri 0x{0:X2}", TabSwitch));
        } catch (const std::exception& error) {
            Ev(std::string("INIT_PLAYERDATA okunamadı: ") + error.what(), true);
        }
        break;
    case FMI_STOC_DEPOT_GUIDE:
        if (m.Data.size() != 4)
            break;
        DepotGuideItem = Load<uint32_t>(m.Data);
        DepotGuideStep = 1;
        Ev(Format("13213 depo rehberi: {0}", DepotGuideItem));
        return DepotGuideStarted.Raise(DepotGuideItem);
    case FMI_STOC_CHANGE_DEPOT_LINE:
        Ev(Format("13216 {{{0}, {1}}}", m.Para1, int16_t(m.Para2)));
        _line.Reset();
        // Stores the new size but hands the old one to LineGold, since the price belongs to the
        // size before the purchase: growing from 2 * Width to 3 * Width reports the first price. A
        // refused or missing size leaves Slots alone.
        return Report(m, LineGold(std::exchange(Slots, m.Para1 == RowAdded && m.Para2 != None ? m.Para2 : Slots)));
    case FMI_STOC_INIT_DEPOT_NUM: Slots = m.Para2; break;
    case FMI_STOC_GET_USER_VIP_LEVEL: UserVipLevel = Base::LoadOr(m.Data, 0, UserVipLevel); break;
    case FMI_STOC_DEPOT_HAVE_PASSWORD: HasPassword = true; break;
    case FMI_STOC_WAREHOUSE_RESULT: return OnTabBit(m.Para1);
    case FMI_STOC_OPERATE_DEPOT_MONEY_AND_POINT: return OnMoney(m);
    // Only the answer for the first tab's panel is about the depot; void() gives both branches the
    // same type.
    case FMI_STOC_OPEN_PLAYER_PANEL: return m.Para1 == PanelOfTab(0) ? OnPanel(m) : void();
    }
}

void ZelkDepot::OnPanel(const Message& m)
{
    enum { Ok = 0, Password = 1, NotPremium = 4 };
    // An answer without a body becomes -1 and ends in the error branch.
    const int32_t result = Base::LoadOr(m.Data, 0, -1);
    // Result 0 has two meanings: with a tab count the depot opens, with 0 it is the answer to a
    // password request, and Para3 holds its code.
    if (result == Ok && m.Para2 > 0) {
        OpenTabs = m.Para2;
        _open = true;
        OpenCount++;
        Link.Raw(FMI_CTOS_ER_PANELSTATE, m.Para1, 1, None);
        Ev(Format("13523 {{5, {0}}} depo açıldı ({1} sekme)", m.Para2, OpenTabs));
        // If a password was being asked for, the opening proves it right. PasswordVerified comes
        // before Opened, and by then _open is already set for both.
        if (std::exchange(NeedPassword, false))
            PasswordVerified.Raise(true);
        Opened.Raise(OpenTabs);
    } else if (result == Ok || result == Password) {
        OnPasswordAnswer(result, m.Para3);
    } else if (result == NotPremium) {
        Ev("13523 NOT_PREMIUM: İngilizce kutu + depo kapandı", true);
        UI::ZelkNoticeOut::Show(Kind::Modal, "depo", NotPremiumText, "NOT_PREMIUM:DP");
        if (_open)
            Shut();
    } else {
        Ev(Format("13523 {{5, {0}, {1}}} hata {2}", m.Para2, int16_t(m.Para3), result), true);
    }
}

void ZelkDepot::OnMoney(const Message& m)
{
    // A balance holds money and points at offsets 0 and 8. After a withdrawal or deposit they sit
    // at 8 and 16, behind another 8 bytes that aren't read here.
    const bool first = m.Para1 == Balance && m.Data.size() >= 16;
    if (first || ((m.Para1 == Withdrawn || m.Para1 == Deposited) && m.Data.size() == 24)) {
        DepotMoney = Load<int64_t>(m.Data, first ? 0 : 8);
        DepotPoint = Load<int64_t>(m.Data, first ? 8 : 16);
    }
    // A plain balance only refreshes the figures; a result is also told to the player and raised
    // as an event.
    if (!first)
        Report(m, -1);
}

void ZelkDepot::Report(const Message& m, int32_t lineGold)
{
    const int32_t result = LastMoneyResult = m.Para1;
    const std::string text = MoneyText(result, m.Data, lineGold);
    Ev(Format("{0} {{{1}}} {2} (depo {3})", m.Cmd, result, text, DepotMoney));
    Tell(MoneyKind(result), "depo", text, Notice::Key(MoneyTextId(result), "I.DEPO.PARA.SONUC"));
    MoneyResult.Raise(result, text);
}

void ZelkDepot::OnTabBit(uint16_t bit)
{
    if (!IsTabResultBit(bit))
        return Ev(Format("13287 tanımsız sekme değeri {0} (yok sayılır)", bit));
    // Bits add up, since an answer names one tab and the earlier ones stay unlocked. OpenTabs
    // isn't changed here but with the next successful opening in OnPanel.
    TabSwitch |= bit;
    Ev(Format("13287 sekme biti {0}", bit));
    Tell(Kind::Floating, "depo", TabOpenedText, "DP.49");
    if (UserVipLevel != 0)
        OpenRemote();
    TabOpened.Raise(bit);
}

void ZelkDepot::OnLeftWorld()
{
    // Comes first so that listeners of Closed run before the rest is reset. The password flag and
    // the tip belong to the session that ends here.
    Shut();
    _keepers.Clear();
    HasPassword = _tipSent = false;
    DepotGuideItem = 0;
    DepotGuideStep = 0;
}

}
