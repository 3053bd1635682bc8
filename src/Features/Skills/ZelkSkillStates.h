#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Engine {
struct Sprite;
}

namespace Zelk::Skills {

struct ZelkActiveState {
    std::shared_ptr<Engine::Sprite> Icon() const { return nullptr; }
};

/// The states of everybody in view. Not built yet.
class ZelkSkillStates : public Engine::Component {
public:
    static inline Engine::Ref<ZelkSkillStates> Instance;
    std::vector<std::shared_ptr<ZelkActiveState>> Of(uint32_t) const { return {}; }
};

}
