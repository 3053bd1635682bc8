/*
 * Keeps a character's second store of items, money and points, behind an optional password.
 * Depot::Open either admits the player at once or sends the keypad and waits for OnVerify. Admit
 * marks the visit as open and sends the contents; changing the password, moving money and laying
 * items into cells all depend on that mark, until closing the first panel removes it. What the
 * character owns in Storage and his password stay with him, while the visit belongs to the Player.
 */
#include "Server/Trade/Depot.h"

#include "Protocol/Game/Items/DepotKeyMap.h"
#include "Protocol/Game/Items/DepotRequests.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Points.h"
#include "Server/Trade/Keypad.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t Keeper = 31116, AskDepot = 50'023'001;
enum Result : uint16_t { Withdrawn = 1, DepotHasLess = 2, Deposited = 4, PlayerHasLess = 5, RowAdded = 8, NoPoints = 9 };

// Slots counts the cells of the first tab alone, which grows by rows; further tabs are bought
// whole.
struct Storage {
    int32_t Slots = 32, Tabs = 2;
    int64_t Money = 0, Points = 0;
};

struct Visit {
    bool Open = false;
};

Storage& StorageOf(const Player& player) { return player.Who.More.Get<Storage>(); }

/// With the contents of the first tab comes the keypad.
void SendKeypad(Player& player, const std::vector<Item>& contents)
{
    auto messages = ItemMessages::UpdateUiItem(DepotLimits::Panels[0], contents, true, false);
    DepotMessages::AppendKeyMap(messages, Keypad::Matrix(player));
    player.SendAll(messages);
}

std::string HashOf(Player& player, const std::string& codes)
{
    int32_t bad = 0;
    return DepotKeyMap::Hash(DepotKeyMap::DecodeString(Keypad::Matrix(player), codes, bad));
}

void Admit(Player& player)
{
    const Storage& storage = StorageOf(player);
    player.More.Get<Visit>().Open = true;
    SendKeypad(player, Bag::In(player.Who, DepotLimits::Panels[0]));
    // The first tab has gone out above together with the keypad. With 2 tabs the span starts at 1
    // and holds one panel, the second.
    for (const int32_t panel : std::span(DepotLimits::Panels).subspan(1, size_t(storage.Tabs - 1)))
        player.SendAll(ItemMessages::UpdateUiItem(panel, Bag::In(player.Who, panel), true, false));
    player.Send(DepotMessages::InitDepotNum(storage.Slots));
    player.Send(DepotMessages::MoneyInit(storage.Money, storage.Points));
    player.Send(DepotMessages::Opened(storage.Tabs));
}

void OnEntered(Player& player)
{
    const Storage& storage = StorageOf(player);
    Keypad::Show(player);
    player.Send(DepotMessages::InitDepotNum(storage.Slots));
    player.Send(DepotMessages::MoneyInit(storage.Money, storage.Points));
    if (!player.Who.More.Get<Keypad::Password>().Hash.empty())
        player.Send(DepotMessages::HavePassword());
}

/// The client offers a tab only when the one before it is told as open.
void Describe(const Player& player, PlayerSpawn& spawn)
{
    spawn.WarehouseTabSwitch |= DepotLimits::TabCarry;    // the button itself asks for a VIP
    // With 2 tabs this sets the bits of tabs 1 and 2, so no tab before the last is left out.
    for (int32_t tab = 1; tab <= StorageOf(player).Tabs; tab++)
        spawn.WarehouseTabSwitch |= DepotLimits::TabBit(tab);
}

void OnVerify(Player& player, const HPackMessage& request)
{
    const auto codes = DepotRequests::ParseVerify(request);
    if (codes && Keypad::Opens(player, *codes))
        return Admit(player);
    player.Send(DepotMessages::WrongPassword());
}

void OnPassword(Player& player, const HPackMessage& request)
{
    const auto wanted = DepotProtectedState::Parse(request.Data);
    std::string& hash = player.Who.More.Get<Keypad::Password>().Hash;
    if (!wanted || !player.More.Get<Visit>().Open)
        return;
    // An open visit is not enough to replace a password: the old one must be typed again. Without
    // one there is nothing to compare.
    if (!hash.empty() && !Keypad::Opens(player, wanted->OldCodes))
        return player.Send(DepotMessages::PasswordResult(DepotMessages::PwdOldWrong));
    // An empty hash means that there is no password, so this is also how it is removed.
    hash = wanted->HasNew ? HashOf(player, wanted->NewCodes) : "";
    player.Send(DepotMessages::PasswordResult(wanted->HasNew ? DepotMessages::PwdSet : DepotMessages::PwdCleared));
}

void OnMoney(Player& player, const HPackMessage& request)
{
    const auto wanted = DepotRequests::ParseMoney(request);
    // Negative amounts are refused because the sign is used below for the direction; one from the
    // client would turn a deposit into a withdrawal.
    if (!wanted || wanted->Money < 0 || wanted->Point < 0 || !player.More.Get<Visit>().Open)
        return;
    Storage& storage = StorageOf(player);
    const bool deposit = wanted->Type == DepotRequests::Deposit;
    // From here on positive means into the depot and negative out of it. Any type but Deposit
    // counts as a withdrawal.
    const int64_t money = deposit ? wanted->Money : -wanted->Money, points = deposit ? wanted->Point : -wanted->Point;
    // One condition serves both directions. Depositing 100 compares 100 with what the player has,
    // while -100 exceeds no balance in the depot; withdrawing 100 turns this around.
    if (money > player.Who.FreeMoney || points > Points::Of(player) || -money > storage.Money || -points > storage.Points)
        return player.Send(DepotMessages::MoneyResult(deposit ? PlayerHasLess : DepotHasLess));
    // Only the money is checked against the limit. Minus a negative adds: with 900 in hand,
    // withdrawing 200 is checked as 1100.
    if (player.Who.FreeMoney - money > DepotLimits::MaxMoneyInPlayer)
        return player.Send(DepotMessages::CarryOverflow(DepotLimits::MaxMoneyInPlayer, DepotLimits::MaxPointInPlayer));
    // PayFree adds and Points::Pay charges, so a deposit passes -money but plain points.
    Bag::PayFree(player, -money);
    Points::Pay(player, points);
    // The depot's balances are changed inside these arguments, and += hands the new totals to the
    // message. The player's side was paid above, so his numbers are new as well.
    player.Send(DepotMessages::MoneySuccess(deposit ? Deposited : Withdrawn, player.Who.FreeMoney, Points::Of(player),
                                            storage.Money += money, storage.Points += points));
}

void OnAddRow(Player& player, const HPackMessage&)
{
    int32_t& slots = StorageOf(player).Slots;
    // The price list begins at two rows: with 2 rows the index is 0, with 3 it is 1. The limit is
    // tested first, so a full depot neither charges nor reads past the list.
    const bool added =
        slots < DepotLimits::MaxSlots && Points::Pay(player, DepotLimits::LineGold.at(size_t(slots / DepotLimits::Width - 2)));
    // The slots grow only in the first branch. NoPoints is also the answer when the depot has
    // reached its greatest size.
    player.Send(added ? DepotMessages::ChangeLine(RowAdded, slots += DepotLimits::Width)
                      : DepotMessages::ChangeLine(NoPoints, -1));
}

void OnAddTab(Player& player, const HPackMessage& request)
{
    constexpr int64_t priceStep = 30000;
    int32_t& tabs = StorageOf(player).Tabs;
    if (request.Para1 != DepotLimits::TabCarry) {
        // The price grows with the tabs he has: the third costs 60000, the fourth 90000. The count
        // is tested before the payment, so nothing is charged when there is no tab left to buy.
        if (size_t(tabs) == DepotLimits::Panels.size() || !Points::Pay(player, priceStep * tabs))
            return;
        tabs++;
    }
    player.Send(DepotMessages::WarehouseResult(request.Para1));
}

void OnPanel(Player& player, const HPackMessage& request)
{
    // Closing the first panel ends the visit, and with a password set the next opening asks for it
    // again.
    if (request.Para1 == DepotLimits::Panels[0] && request.Para2 == 0)
        player.More.Get<Visit>().Open = false;
}

void OnAsked(Player& player, Npc&)
{
    Talks::End(player);
    Depot::Open(player);
}

// Setting and clearing the password share a handler; HasNew in the message tells them apart.
const Area depot("Depot",
                 {.Requests = {{FmiCmd::FMI_CTOS_VERIFYDEPOTPASSWORD, OnVerify},
                               {FmiCmd::FMI_CTOS_ER_DEPOTPASSWORD, OnPassword},
                               {FmiCmd::FMI_CTOS_ER_CLEARDEPOTPASSWORD, OnPassword},
                               {FmiCmd::FMI_CTOS_ER_DEPOT_OP_MONEY, OnMoney},
                               {FmiCmd::FMI_CTOS_ER_DEPOT_ADD_LINE, OnAddRow},
                               {FmiCmd::FMI_CTOS_ER_OPEN_WAREHOUSE_SWITCH, OnAddTab},
                               {FmiCmd::FMI_CTOS_ER_OPEN_WAREHOUSE, [](Player& p, const HPackMessage&) { Depot::Open(p); }},
                               {FmiCmd::FMI_CTOS_ER_PANELSTATE, OnPanel}},
                  .GmCommands = {{".depo", [](Player& p, const GmWords&) { Depot::Open(p); }},
                                 {".depot", [](Player& p, const GmWords&) { Depot::Open(p); }}},
                  .Choices = {{Keeper, AskDepot, OnAsked}},
                  .Entered = OnEntered,
                  .Describe = Describe});

}

void Depot::Open(Player& player)
{
    // Without a password, or while the visit is still open, there is nothing to ask.
    if (player.Who.More.Get<Keypad::Password>().Hash.empty() || player.More.Get<Visit>().Open)
        return Admit(player);
    // Sends the keypad behind an empty list: it is needed for typing, but the contents must wait
    // until the password is right.
    SendKeypad(player, {});
    player.Send(DepotMessages::NeedPassword());
}

bool Depot::IsCell(Player& player, int32_t panel, int32_t x, int32_t y)
{
    const int32_t tab = DepotLimits::PanelIndex(panel);
    // The casts turn a negative x or y into a huge number, so one comparison covers both ends.
    // Only the first tab is limited by Slots: with two rows open, a cell with y 2 starts at twice
    // the Width and is outside, while in later tabs it counts.
    return tab >= 0 && tab < StorageOf(player).Tabs && player.More.Get<Visit>().Open && uint32_t(x) < DepotLimits::Width
           && uint32_t(y) < DepotLimits::Height && (tab > 0 || x + y * DepotLimits::Width < StorageOf(player).Slots);
}

}
