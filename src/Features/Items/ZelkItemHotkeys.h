#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Items {

/// Keys for developers. Not built yet.
class ZelkItemHotkeys : public Engine::Component {
public:
    bool showShopList = true;
};

}
