/*
 * Moves items between a panel's row of cells and the player's bags, and sends the requests that go
 * with closing the panel. A Refusal that is empty means success, so the methods negate it to get a
 * bool.
 */
#include "Features/Items/ZelkWorkPanel.h"

#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkGameShop.h"

namespace Zelk::Items {

using Base::Refusal;
using Protocol::Game::NoPara;
using namespace Protocol::Game::FmiCmd;

// Splits one piece off a stack; an item with a count of 1 moves whole.
Refusal ZelkWorkPanel::PutOne(const ItemPtr& item, int32_t cell) const
{
    return item && item->Count > 1 ? Store.Split(item, Panel, cell, 0, 1) : Put(item, cell);
}

// A cell that is already empty counts as returned.
bool ZelkWorkPanel::Return(int32_t cell) const { return !At(cell) || !MoveToBags(Store, At(cell)); }
void ZelkWorkPanel::ToBag(std::string note) const
{
    Store.Link.Raw(FMI_CTOS_ER_CLOSEDLG, CloseDlg, NoPara, NoPara, {}, std::move(note));
}
void ZelkWorkPanel::SendClosed(std::string note) const
{
    Store.Link.Raw(FMI_CTOS_ER_PANELSTATE, uint16_t(Panel), 0, NoPara, {}, std::move(note));
}

std::optional<ZelkCell> ZelkWorkPanel::FreeBagCell(const Economy::ZelkEcoItems& store, int32_t bagPanel)
{
    const auto& inventory = ZelkInventory::Instance;
    // Without an inventory the number of open cells is not limited here.
    return store.FreeCell(bagPanel, ZelkPanels::Width(bagPanel), ZelkPanels::Height(bagPanel),
                          inventory ? inventory->OpenCells(bagPanel) : INT32_MAX);
}

Refusal ZelkWorkPanel::MoveToBags(Economy::ZelkEcoItems& store, const ItemPtr& item)
{
    // Bags are tried in order. If a bag has a free cell but the move is refused, the next one gets
    // its turn.
    for (const int32_t bag : ZelkInventory::FlagPanels)
        if (const auto cell = FreeBagCell(store, bag); cell && !store.Move(item, bag, cell->X, cell->Y))
            return {};
    return {"çantada yer yok", BagFullText};
}

int64_t ZelkWorkPanel::MallPoints() { return Shop::ZelkGameShop::OwnPoints(); }

}
