#pragma once

#include "Engine/Render/Renderer.h"

#include <vector>

namespace Zelk::Game {
class ZelkAvatar;
}
namespace Zelk::Items {
class ZelkEquipVisual;
}

namespace Zelk::Fx {

/// Effects that colour a unit's own body: poison, frost, a flash. The newest of those that run is seen.
class ZelkRenderTint : public Engine::Component {
public:
    using Unit = Engine::Ref<Engine::Node>;
    static constexpr const char* OrtamShader = "ZELK/Ortam";

    struct Def {
        int32_t id = 0;
        bool light = false;    // twice as bright
        bool colorLoop = false, alphaLoop = false;
        std::vector<float> ct;
        std::vector<Engine::Color> cv;
        std::vector<float> at, av;
    };
    static bool IsRender(int32_t effectId);    // else the id is the pool's
    static int32_t Count();
    static void Reload();
    static Engine::Color Eval(const Def& d, float t);
    static bool BodySlot(int32_t slot) { return slot < 0 || slot == 0 || slot == 2 || slot == 8; }

    static int32_t Begin(const Unit& unit, int32_t effectId, float seconds);    // 0 s: until End. A handle, or -1
    static void End(const Unit& unit, int32_t handle);
    static inline int32_t Started = 0;

    Engine::Color Current;
    int32_t ActiveCount() const { return int32_t(_active.size()); }

    void LateUpdate() override;

private:
    struct Running {
        int32_t handle;
        Def def;
        double start, end;    // end below 0: none
    };

    struct Part {
        Engine::Ref<Engine::Renderer> Renderer;
        std::optional<Engine::Color> Tint = {};    // that it has of us
        uint32_t Version = 0;                      // of the material whose colour was tinted: a corpse fades
    };

    static void OnCame(Engine::Renderer& renderer);
    void FindBody();
    void OnPartChanged(int32_t, const std::string&) { _isFound = false; }
    void Collect(const Engine::Node& node);
    void Join(Engine::Renderer& renderer);
    void Apply(Engine::Renderer& renderer) const;
    void Restore();

    std::vector<Running> _active;
    int32_t _next = 0;
    std::vector<Part> _rs;
    bool _isFound = false;                                    // the body;
    std::vector<Engine::Ref<Engine::Renderer>> _newcomers;    // what has joined it since
    double _nextFitting = 0;                                  // of all parts: one may have another material
    Engine::Ref<Items::ZelkEquipVisual> _equip;
    Engine::Ref<Game::ZelkAvatar> _player;    // unset for others
};

}
