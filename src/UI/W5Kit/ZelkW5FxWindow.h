#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>

namespace Zelk::UI {

/// Shows and hides a window. Its animation is not built yet: it comes and goes at once.
class ZelkW5FxWindow : public Engine::Component {
public:
    void Open(bool dissolve = false);
    void Close(std::function<void()> done = {});    // deactivates the window, then tells
    bool Opening() const { return false; }
    bool Closing() const { return false; }
    bool Busy() const { return Opening() || Closing(); }
    void Rehome(const Vec2& home);    // its place, once nothing moves

    bool autoOnEnable = false;    // opens by itself whenever the window becomes active
};

}
