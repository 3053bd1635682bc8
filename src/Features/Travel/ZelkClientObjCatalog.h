#pragma once

#include "Game/Units/ModelSource.h"

#include <vector>

namespace Zelk::Game {

/// Models of what the client itself puts into a map. Packaged as Zelk/ClientObjCatalog; looking them up is not built yet.
class ZelkClientObjCatalog {
public:
    std::vector<ModelSource> entries;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("entries", &ZelkClientObjCatalog::entries);
    }
};

}
