#pragma once

#include "Engine/Core/Component.h"

#include <cstdint>
#include <functional>
#include <memory>

namespace Zelk::Items {

class ZelkItem;
struct ZelkNpcShop {};

/// The player's bag. Not built yet.
class ZelkInventory : public Engine::Component {
public:
    static inline Engine::Ref<ZelkInventory> Instance;
    static inline std::function<bool()> SelfFlying = [] { return false; };    // whether the own character flies now

    std::shared_ptr<ZelkNpcShop> Shop;    // the open one
    void CloseShop() {}                   // at the server too
    std::shared_ptr<ZelkItem> Equipped(int32_t) const { return nullptr; }
    std::vector<std::shared_ptr<ZelkItem>> InPanel(int32_t) const { return {}; }
    static inline std::function<bool()> TradeWindowOpen;
    std::shared_ptr<ZelkItem> Find(uint32_t) const { return nullptr; }
    int32_t CountInBag(int32_t) const { return 0; }
    bool BagLoaded = false;
    int64_t Money = -1, FreeMoney = -1;
    int64_t TotalMoney() const { return std::max<int64_t>(Money, 0) + std::max<int64_t>(FreeMoney, 0); }
    int32_t CanPutItemNum(int32_t) const { return 0; }    // how many of an item the bag can still take
};

}
