/*
 * Keeps the wares laid out for the own stall with their cells and prices, and turns them into the
 * request that opens it. BeginPrepare fills the list from the goods the stall already holds, the
 * editing methods change it, and Open checks it, drops what has gone and sends the rest. Prices
 * are also remembered by erid outside the list, so they outlive Clear and a ware that is taken out
 * and laid down again.
 */
#include "UI/Trade/ZelkW5StallSeller.h"

#include "Base/Find.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkStall.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Trade/ZelkStallClick.h"

namespace Zelk::UI {

using Economy::ZelkStall;
using Entry = ZelkW5StallSeller::Entry;
namespace StallLimits = Protocol::Game::StallLimits;

Entry* ZelkW5StallSeller::At(int32_t cell) { return Base::FindBy(List, &Entry::Cell, cell); }

int32_t ZelkW5StallSeller::FirstFree() const
{
    for (int32_t cell = 0; cell < StallLimits::MaxItems; cell++)
        if (std::ranges::count(List, cell, &Entry::Cell) == 0)
            return cell;
    return -1;
}

std::pair<int32_t, int32_t> ZelkW5StallSeller::PriceOf(uint32_t erid) const
{
    // An item that was never priced reads as 0 and 0.
    return _prices.contains(erid) ? _prices.at(erid) : std::pair(0, 0);
}

Entry* ZelkW5StallSeller::Place(const Items::ItemPtr& item, int32_t cell)
{
    const ZelkStall* stall = ZelkStallClick::Stall();
    // Neither a taken cell nor an erid that is already listed gets in here.
    if (!stall || !item || cell < 0 || cell >= StallLimits::MaxItems || At(cell) || Has(item->Erid) || !stall->CanPlace(item))
        return nullptr;
    return &List.emplace_back(Entry{item, item->Erid, cell});
}

void ZelkW5StallSeller::SetPrice(Entry* entry, int32_t money, int32_t point)
{
    if (!entry)
        return;
    // Assigned from the right: first the remembered price, then the entry's own copy.
    std::tie(entry->Money, entry->Point) = _prices[entry->Erid] = {money, point};
    entry->Priced = true;
}

void ZelkW5StallSeller::Remove(const Entry* entry)
{
    // The index is worked out from the address, so entry has to point into List.
    if (entry)
        List.erase(List.begin() + (entry - List.data()));
}

void ZelkW5StallSeller::Move(Entry* entry, int32_t cell)
{
    if (!entry || At(cell))
        return;
    entry->Cell = cell;
    // The ware counts as 0 in Open until SetPrice runs again, though _prices still knows its last
    // price.
    entry->Priced = false;
}

void ZelkW5StallSeller::Clear()
{
    List.clear();
    Locked = false;
}

void ZelkW5StallSeller::BeginPrepare()
{
    Clear();
    if (const ZelkStall* stall = ZelkStallClick::Stall())
        for (const Items::ItemPtr& item : stall->MyGoods()) {
            const auto [money, point] = PriceOf(item->Erid);
            // Cells count row by row, the way the windows number theirs.
            List.push_back({item, item->Erid, item->X + item->Y * StallLimits::PanelWidth, money, point, money > 0 || point > 0});
        }
}

ZelkW5StallSeller::OpenResult ZelkW5StallSeller::Open(const std::string& name)
{
    ZelkStall* stall = ZelkStallClick::Stall();
    if (!stall)
        return OpenResult::Refused;
    // While locked, a call only lifts the lock and sends nothing.
    if (std::exchange(Locked, false))
        return OpenResult::Unlocked;
    for (Entry& entry : List)
        entry.Item = stall->Items.Find(entry.Erid);    // the server may have told of it anew
    const auto isGone = [](const Entry& entry) {
        return !entry.Item || (entry.Item->Panel != StallLimits::Panel && !Items::ZelkInventory::SellablePanel(entry.Item));
    };
    // A list that has just lost wares is not sent by the same call.
    if (const size_t gone = std::erase_if(List, isGone)) {
        Dropped += int32_t(gone);
        return OpenResult::Refused;
    }
    const bool ready =
        !List.empty() && stall->BakItems().empty() && std::ranges::all_of(List, ZelkStall::P2PTradable, &Entry::Item);
    std::vector<ZelkStall::Offer> goods;
    for (const Entry& entry : List)
        goods.push_back({entry.Item, entry.Priced ? entry.Money : 0, entry.Priced ? entry.Point : 0, entry.Cell});
    // List keeps the order of placing, so the offers are put in cell order here.
    std::ranges::sort(goods, {}, &ZelkStall::Offer::Cell);
    const bool sent = !ZelkNotice::Tell("tezgah", stall->Open(name, goods));
    Locked = sent || ready;
    return sent ? OpenResult::Sent : ready ? OpenResult::Flipped : OpenResult::Refused;
}

}
