#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The frame of the target, and its menu. Not built yet.
class ZelkW5PlayerMenuUi : public Engine::Component {
public:
    static inline Ref<ZelkW5PlayerMenuUi> Instance;
    void Select(uint32_t) {}    // the player with this object id becomes the target
    void ShowTexts(const std::vector<std::pair<std::string, std::function<void()>>>&, Vec2 /*screen*/, std::string_view /*kind*/)
    {}
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
