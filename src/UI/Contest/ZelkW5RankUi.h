#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The rank lists. Not built yet.
class ZelkW5RankUi : public Engine::Component {
public:
    static inline Ref<ZelkW5RankUi> Instance;
    void OpenCampBox(int32_t) {}
};

}
