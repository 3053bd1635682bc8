#pragma once

#include "Base/Json.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Routine.h"

#include <map>
#include <string>

namespace Zelk::Engine {
class RenderTexture;
}
namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::Fx {

class ZelkCombatFx;
class ZelkFxEffect;

/// With "-zelkFxTest" it watches a fight, whoever plays, and takes a picture of the first casts, hits and levels. It judges
/// nothing and ends nothing.
class ZelkFxK3Shots : public Engine::Component {
public:
    static void Boot();

    Engine::Ref<Game::ZelkGameClient> client;
    Engine::Ref<ZelkCombatFx> combatFx;

    void Start() override;
    void Update() override;
    void Destroyed() override;

private:
    void OnSpawn(const std::string& kind, ZelkFxEffect& fx);
    Engine::Routine Shot(std::string file, float wait, std::string kind, Engine::Ref<ZelkFxEffect> fx);
    void Write() const;

    std::string _folder;
    std::map<std::string, int32_t> _seen;
    Base::Json _shots = Base::Json::MakeArray();
    std::shared_ptr<Engine::RenderTexture> _picture;
    int32_t _mostParticles = 0, _mostEffects = 0;
};

}
