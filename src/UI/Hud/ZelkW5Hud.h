#pragma once

namespace Zelk::UI {

/// The interface around the world. Not built yet.
class ZelkW5Hud {
public:
    static inline bool J72Eski = false;    // for comparisons: monsters that are friends have enemies' colours
};

}
