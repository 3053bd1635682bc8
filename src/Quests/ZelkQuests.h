#pragma once

#include "Engine/Core/Component.h"

#include <cstdint>
#include <memory>
#include <string>

namespace Zelk::Quests {

struct ZelkQuest {
    std::string Name;
};

/// The quests of the player. Not built yet.
class ZelkQuests : public Engine::Component {
public:
    static inline Engine::Ref<ZelkQuests> Instance;

    std::shared_ptr<ZelkQuest> Find(int32_t) const { return nullptr; }    // active or finished
};

}
