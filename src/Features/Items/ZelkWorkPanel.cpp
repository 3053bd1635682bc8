#include "Features/Items/ZelkWorkPanel.h"

#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkGameShop.h"

namespace Zelk::Items {

using Protocol::Game::NoPara;
using namespace Protocol::Game::FmiCmd;

bool ZelkWorkPanel::PutOne(const ItemPtr& item, int32_t cell, std::string& why) const
{
    return item && item->Count > 1 ? Store.Split(item, Panel, cell, 0, 1, why) : Put(item, cell, why);
}

bool ZelkWorkPanel::Return(int32_t cell) const { return !At(cell) || MoveToBags(Store, At(cell)); }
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
    return store.FreeCell(bagPanel, ZelkPanels::Width(bagPanel), ZelkPanels::Height(bagPanel),
                          inventory ? inventory->OpenCells(bagPanel) : INT32_MAX);
}

bool ZelkWorkPanel::MoveToBags(Economy::ZelkEcoItems& store, const ItemPtr& item)
{
    std::string why;
    return std::ranges::any_of(ZelkInventory::FlagPanels, [&](int32_t bag) {
        const auto cell = FreeBagCell(store, bag);
        return cell && store.Move(item, bag, cell->X, cell->Y, why);
    });
}

int64_t ZelkWorkPanel::MallPoints() { return Shop::ZelkGameShop::OwnPoints(); }

}
