#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The friends window. Not built yet.
class ZelkW5FriendUi : public Engine::Component {
public:
    static inline Ref<ZelkW5FriendUi> Instance;
    Ref<Box> WindowRect() const { return {}; }
};

}
