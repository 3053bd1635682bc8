#pragma once

#include "Base/Vector.h"
#include "Engine/Core/Component.h"

#include <string>

namespace Zelk::UI {

/// The root of the interface. Not built yet.
class ZelkGameUi : public Engine::Component {
public:
    static void ApplyClientRoot(const std::string&) {}    // for windows that read the legacy client's files

    bool IsOverUi(Base::Vec2) const { return false; }    // whether an open panel is there
    void DispatchTap(Base::Vec2) {}                      // a click on what lies there
};

}
