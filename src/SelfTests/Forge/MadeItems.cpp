/*
 * Puts invented items straight into the inventory table under ids counted up from a fixed base,
 * and remembers those ids so that they can be taken out again.
 */
#include "SelfTests/Forge/MadeItems.h"

namespace Zelk::SelfTests {

using Items::ItemPtr;
using Items::ZelkInventory;

ItemPtr MadeItems::Put(Items::ItemWholeInfo what)
{
    static uint32_t last = 0x7EEC0000;
    what.Erid = ++last;
    const ItemPtr item = Items::ZelkItem::From(what);
    ZelkInventory::Instance->Table.Put(item);
    _erids.push_back(item->Erid);
    return item;
}

void MadeItems::Take(uint32_t erid)
{
    if (!ZelkInventory::Instance)
        return;
    if (const ItemPtr item = ZelkInventory::Instance->Find(erid))
        ZelkInventory::Instance->Table.Remove(*item);
}

void MadeItems::TakeAll()
{
    // The list is emptied before the loop, so a second call takes nothing.
    for (const uint32_t erid : std::exchange(_erids, {}))
        Take(erid);
}

}
