#pragma once

#include "Engine/Core/Routine.h"
#include "Engine/Core/Scene.h"
#include "Presentation/Grafik/ZelkGrafikAyar.h"

namespace Zelk::Engine {
class Camera;
class Texture;
}

namespace Zelk::Grafik {

/// What a tier gives up on a phone, so that it holds thirty frames.
class ZelkMobilKalite {
public:
    struct Profil {    // below 0: as it is without the profile
        float renderScale = 1;
        float golgeMesafe = -1, cizimMesafe = -1, lodBias = -1;
        int32_t hedefFps = 30;
        bool derinlikKapali = false;

        std::string ToString() const;
    };
    static constexpr int32_t IsitYon = 4;

    static std::optional<Profil> Son;    // the one in force
    static inline std::string SonIsit;

    static bool Acik();
    static Profil Hesapla(int32_t tier, int32_t shortEdge, float lodBias, std::optional<float> scale = {},
                          std::optional<int32_t> frameRate = {});
    static void Uygula(const ZelkGrafikAyar::Kademe* tier, int32_t index);
    static void Kamera(const Engine::Ref<Engine::Camera>& camera);    // limits how far it sees, or gives that back
    static bool ZeminAtla();                                          // the texture sets of the ground

    /// Lets go of the weather's large textures, once, when a map does without the weather.
    static void HavaDokulari(bool weatherInUse);
    static int64_t Tahmin(const Engine::Texture& texture);    // its bytes on the device

    /// Draws the whole map from above, behind the loading screen, so that nothing is first drawn during the game.
    static bool IsitAcik();
    static Engine::Routine CizimIsit(Engine::Ref<Engine::Camera> camera, Engine::Ref<Engine::Scene> scene);
};

}

namespace Zelk::Map {

class ZelkWaterQuality {
public:
    static constexpr const char* ShaderName = "ZELK/Su";
    static constexpr int32_t FullLod = 300, MobileLod = 150;
    static inline bool Mobile = false;

    static void Init();
    static void Apply(bool mobile);
};

}
