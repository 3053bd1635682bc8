#pragma once

namespace Zelk::Grafik {

/// What weak phones leave out: not built yet.
class ZelkMobilKalite {
public:
    static bool ZeminAtla() { return false; }    // the texture sets of the ground
};

}
