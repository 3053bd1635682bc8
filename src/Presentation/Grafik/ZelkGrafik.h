#pragma once

#include "Base/Event.h"
#include "Engine/Core/Scene.h"
#include "Presentation/Grafik/ZelkGrafikAyar.h"

#include <array>
#include <functional>

namespace Zelk::Engine {
class Animator;
class Camera;
}

namespace Zelk::Grafik {

/// For tools that take pictures of the game.
struct ZelkGrafikHooks {
    static inline std::function<void(std::string_view)> ApplyTier;
    static inline std::function<std::string()> CurrentTierName;
    static inline std::function<void(bool)> SetNight;
    static inline std::function<void(const Engine::Ref<Engine::Camera>&)> CameraCreated;
    static inline std::function<void(const Engine::Ref<Engine::Node>&)> CharacterSpawned;
    static inline std::function<void(const Engine::Ref<Engine::Scene>&, const Engine::Ref<Engine::Camera>&)> MapLoaded;
};

/// Keeps the cameras and the figures that come later in step with the tier.
class ZelkGrafikRig : public Engine::Component {
public:
    void Watch(const Engine::Ref<Engine::Camera>& camera);

    void Wake() override;
    void LateUpdate() override;
    void Destroyed() override;

private:
    void FindAnimators();

    Engine::Ref<Engine::Camera> _watched;
    std::vector<Engine::Ref<Engine::Animator>> _anims;
    size_t _ai = 0;
    double _next = 0;
    std::vector<Base::Subscription> _heard;
};

/// Puts one of the four tiers of picture quality in force: at the start, when the player chooses, and for each new scene.
class ZelkGrafik {
public:
    static constexpr const char* SettingKey = "r_GrafikKademe";
    static constexpr std::array<std::string_view, 4> Names{"dusuk", "orta", "yuksek", "ultra"};

    static inline const ZelkGrafikAyar::Kademe* Current = nullptr;
    static inline int32_t CurrentIndex = -1;
    static inline Base::Event<int32_t> TierChanged;    // also when it is the same again
    static bool Active() { return Current; }

    static void Init();
    static int32_t InitialTier();
    static int32_t IndexOf(std::string_view nameOrNumber);    // -1: neither
    static std::string Label(int32_t index);
    static void Apply(int32_t index);
    static void Apply(std::string_view nameOrNumber);
    static void ConfigureCameras();
    static void ConfigureCamera(const Engine::Ref<Engine::Camera>& camera);
    static void OnSceneLoaded(const Engine::Ref<Engine::Scene>& scene);
    static void OnActiveScene(const Engine::Ref<Engine::Scene>& scene);
    static void Log(std::string_view line);

private:
    friend class ZelkGrafikRig;

    static void ApplyQuality(const ZelkGrafikAyar::Kademe& tier);
    static void End();

    static inline Engine::Ref<Engine::Volume> _volume;
    static inline Engine::Ref<ZelkGrafikRig> _rig;
    static inline std::vector<Engine::Quality::Level> _origBoru;    // the engine's levels before any tier touched them
    static inline int _origLevel = 0;
};

}
