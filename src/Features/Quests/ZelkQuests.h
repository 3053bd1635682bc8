#pragma once

#include "Engine/Core/Component.h"

#include <cstdint>
#include <memory>
#include <string>

namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::Quests {

struct ZelkQuest {
    std::string Name;
};

/// The quests of the player. Not built yet.
class ZelkQuests : public Engine::Component {
public:
    static inline Engine::Ref<ZelkQuests> Instance;

    static Engine::Ref<ZelkQuests> Ensure(const Engine::Ref<Game::ZelkGameClient>&) { return Instance; }

    std::shared_ptr<ZelkQuest> Find(int32_t) const { return nullptr; }    // active or finished
};

}
