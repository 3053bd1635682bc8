#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

class ZelkShopUi;

/// Repairs, below the shop window. Not built yet.
class ZelkRepairBar : public Engine::Component {
public:
    static Ref<ZelkRepairBar> Attach(const Ref<ZelkShopUi>&, const Ref<ZelkGameClient>&) { return {}; }
};

}
