#pragma once

#include "Engine/Core/Component.h"
#include "Features/Travel/ZelkGates.h"

#include <limits>

namespace Zelk::Fx {
class ZelkFxEffect;
}

namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::World {

/// Shows an effect at every gate of the map, and plays those that the camera sees.
class ZelkGateFx : public Engine::Component {
public:
    static constexpr int Order = 100;    // the camera has moved
    static inline Engine::Ref<ZelkGateFx> Instance;
    static inline std::function<int32_t()> SceneHook;    // for tests: the present scene
    static void Boot();

    struct Port {
        ZelkGate Gate;
        Engine::Ref<Fx::ZelkFxEffect> Effect = {};    // unset: the catalog has none
        bool Visible = false;
    };
    std::vector<Port> Ports;
    int32_t VisibleCount = 0, Builds = 0;
    std::string LastWhy;

    void Wake() override { Instance = this; }
    void LateUpdate() override;
    void Disable() override;

private:
    int32_t Scene() const;
    void Rebuild();
    bool AddEffects();    // false: there is nothing to make them of
    void Show(Port& port);

    Engine::Ref<Game::ZelkGameClient> _client;
    double _nextSearch = 0;
    int32_t _scene = std::numeric_limits<int32_t>::min();
    std::string _map;
    bool _mapLoaded = false;
    bool _effectOnItsWay = false;
};

}
