#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The achievements window. Not built yet.
class ZelkW5AchievementUi : public Engine::Component {
public:
    static inline Ref<ZelkW5AchievementUi> Instance;

    void Toggle() {}
};

}
