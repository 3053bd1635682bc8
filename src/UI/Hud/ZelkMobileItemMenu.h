#pragma once

#include "Engine/Core/Math.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

class ZelkItemCell;

/// What a finger can do with an item. Not built yet.
class ZelkMobileItemMenu {
public:
    static void Open(const Ref<ZelkItemCell>&) {}
    static void TouchBegan(Vec2) {}    // outside of it: it closes
};

}
