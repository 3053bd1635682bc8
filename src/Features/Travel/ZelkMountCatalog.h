#pragma once

#include "Game/Units/ZelkNpcCatalog.h"

namespace Zelk::Game {

/// What players ride. Packaged as Zelk/MountCatalog; what it holds is not built yet.
class ZelkMountCatalog {
public:
    static const ZelkNpcCatalog::Entry* FindNpc(uint32_t) { return nullptr; }    // a pet, by its art model

    template <typename Visit>
    static void Fields(Visit)
    {}
};

}
