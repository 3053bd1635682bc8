#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The windows of private talks. Not built yet.
class ZelkW5PrivateChat : public Engine::Component {
public:
    static inline Ref<ZelkW5PrivateChat> Instance;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
