#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::UI {

/// The forge window. Not built yet.
class ZelkW5ZtlUi : public Engine::Component {
public:
    static inline Engine::Ref<ZelkW5ZtlUi> Instance;

    void ServerTab(int32_t /*page*/) {}
};

}
