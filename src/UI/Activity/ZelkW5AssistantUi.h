#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The assistant window. Not built yet.
class ZelkW5AssistantUi : public Engine::Component {
public:
    static inline Ref<ZelkW5AssistantUi> Instance;

    void RadarClick() {}
};

}
