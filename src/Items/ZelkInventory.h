#pragma once

#include "Engine/Core/Component.h"

#include <functional>
#include <memory>

namespace Zelk::Items {

struct ZelkNpcShop {};

/// The player's bag. Not built yet.
class ZelkInventory : public Engine::Component {
public:
    static inline Engine::Ref<ZelkInventory> Instance;
    static inline std::function<bool()> SelfFlying = [] { return false; };    // whether the own character flies now

    std::shared_ptr<ZelkNpcShop> Shop;    // the open one
};

}
