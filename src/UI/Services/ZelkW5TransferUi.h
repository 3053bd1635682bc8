#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The windows of transfer stones. Not built yet.
class ZelkW5TransferUi : public Engine::Component {
public:
    static inline Ref<ZelkW5TransferUi> Instance;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
