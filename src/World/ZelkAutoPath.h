#pragma once

#include <string>

namespace Zelk::World {

/// Finds the way through scenes and their gates. Only the folder that it shares with others stands here; the module itself
/// is not built yet.
class ZelkAutoPath {
public:
    static inline std::string ClientRoot;    // of the legacy client's data; empty until the game client sets it
};

}
