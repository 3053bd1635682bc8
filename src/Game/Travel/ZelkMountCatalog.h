#pragma once

namespace Zelk::Game {

/// What players ride. Packaged as Zelk/MountCatalog; what it holds is not built yet.
class ZelkMountCatalog {
public:
    template <typename Visit>
    static void Fields(Visit)
    {}
};

}
