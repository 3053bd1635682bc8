#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Box.h"

#include <functional>
#include <vector>

namespace Zelk::UI {

/// The legacy bag window. Not built yet.
class ZelkBagUi : public Engine::Component {
public:
    std::function<std::vector<Engine::Ref<Engine::Ui::Box>>()> SkinHitPanels;    // of the window that draws it instead
};

}
