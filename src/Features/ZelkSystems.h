#pragma once

#include "Engine/Core/Component.h"
#include "Features/ZelkSystemSet.h"

namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::Systems {

class ZelkLink;

/// Stands in the game scene and has the modules of the player's own connection. Each has a getter by its name; null while
/// there are none:
///
///     if (const auto* mail = ZelkSystems::Instance->Mail())
class ZelkSystems : public Engine::Component {
public:
    static inline Engine::Ref<ZelkSystems> Instance;    // the last one made
    static ZelkSystemSet* Modules() { return Instance ? Instance->Set.get() : nullptr; }

    ZelkSystems();
    ~ZelkSystems() override;

    Engine::Ref<Game::ZelkGameClient> client;    // unset: the scene's
    std::unique_ptr<ZelkSystemSet> Set;

#define GETTER(area, type, name) \
    Zelk::area::type* name() const { return Set ? Set->name : nullptr; }
    ZELK_MODULES(GETTER)
#undef GETTER

    void Wake() override;
    void Update() override;
    void Destroyed() override;

private:
    std::unique_ptr<ZelkLink> _link;
};

}
