#pragma once

#include "Features/Items/ZelkInventory.h"

namespace Zelk::SelfTests {

/// Things that the player has as long as this lives, without a server that knows of them.
///
///     MadeItems items;
///     const auto sword = items.Put(what);    // it gets an Erid of its own
class MadeItems {
public:
    MadeItems() = default;
    MadeItems(const MadeItems&) = delete;
    MadeItems& operator=(const MadeItems&) = delete;
    ~MadeItems() { TakeAll(); }

    Items::ItemPtr Put(Items::ItemWholeInfo what);
    void Take(uint32_t erid);
    void TakeAll();

private:
    std::vector<uint32_t> _erids;
};

}
