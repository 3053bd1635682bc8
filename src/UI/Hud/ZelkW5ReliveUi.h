#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The window that asks the dead where to come back. Not built yet.
class ZelkW5ReliveUi : public Engine::Component {
public:
    static inline Ref<ZelkW5ReliveUi> Instance;

    bool Open() const { return false; }
    bool RedOpen() const { return false; }
    bool Unlocked() const { return false; }
    float LockLeft() const { return 0; }
    std::string Title() const { return {}; }
    Ref<Button> ButtonOf(std::string_view) const { return {}; }
};

}
