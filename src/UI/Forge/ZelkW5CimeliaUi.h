#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::UI {

/// The window of soul vessels. Not built yet.
class ZelkW5CimeliaUi : public Engine::Component {
public:
    enum class Page : int32_t { Wake = 1, Compose = 2 };
    static inline Engine::Ref<ZelkW5CimeliaUi> Instance;

    bool OpenPage(Page) { return false; }    // whether it is shown
};

}
