#pragma once

#include "Engine/Core/Scene.h"
#include "Engine/Terrain/Terrain.h"
#include "Presentation/Grafik/ZelkCevreProfili.h"

namespace Zelk::Grafik {

/// Grass on the layers of a terrain that are named for it. The terrain shows a copy of its data, which is built once.
class ZelkCim {
public:
    static inline std::vector<Engine::Vec3> Ornek;    // some places where it grows, for the log
    static int32_t Cells() { return _cells; }         // that got grass, since the start

    /// Without a profile, a usable model or density the grass is taken away.
    static void Apply(const Engine::Ref<Engine::Scene>& scene, const Engine::Ref<Engine::Terrain>& terrain,
                      const ZelkCevreProfili* profile, float density, float distance);
    static void Restore(const Engine::Ref<Engine::Terrain>& terrain);
    static void RestoreAll();
    static void Build(const Engine::Scene& scene, Engine::Terrain& terrain, const ZelkCevreProfili& profile);
    static bool KalipKullanilir(const Engine::Template& model);

private:
    static inline int32_t _cells = 0;
};

}
