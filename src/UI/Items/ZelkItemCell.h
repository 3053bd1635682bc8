#pragma once

#include "Engine/Core/Component.h"

#include <memory>

namespace Zelk::Items {
class ZelkItem;
}

namespace Zelk::UI {

/// A place for an item in the bag. Only what fingers ask of it stands here; the rest is not built yet.
class ZelkItemCell : public Engine::Component {
public:
    std::shared_ptr<Items::ZelkItem> Item;
};

}
