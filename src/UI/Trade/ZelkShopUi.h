#pragma once

#include "Engine/Core/Component.h"
#include "Features/Items/ZelkItem.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy window of NPC shops. Not built yet.
class ZelkShopUi : public Engine::Component {
public:
    static Ref<ZelkShopUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkBagUi>&) { return {}; }

    static inline Ref<ZelkShopUi> Instance;
    void Sell(const Items::ItemPtr&) {}
    static int64_t SellValue(const Items::ItemPtr& it)    // the rates of PK and VIP are not built yet
    {
        return it ? Items::ZelkItemDb::SellPrice(it->Def(), it->Count, it->Star) : 0;
    }

    Ref<ZelkUiWindow> Win;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
