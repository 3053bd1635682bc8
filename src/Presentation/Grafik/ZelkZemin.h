#pragma once

#include "Engine/Core/Scene.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Terrain/Terrain.h"
#include "Presentation/Grafik/ZelkZeminTablosu.h"

#include <array>

namespace Zelk::Grafik {

class ZelkZeminCizici;

/// The finer ground of the higher tiers: texture sets on terrains and materials, pebbles and decals along the roads.
/// Where a table can be given, it is the packaged one by default, and none while the feature is off.
class ZelkZemin {
public:
    static constexpr const char* KapaliArg = "-zelkZeminKapali";
    static constexpr float DetayOlcek = 1.7f;

    struct Ayar {
        bool acik = false;
        int32_t parallax = 0;    // 0 none, 1 one shift, 2 followed in steps
        float derinlik = 0, adim = 0;
        float detay = 0, detayMesafe = 0;    // of the detail normals
        float gecis = 0;                     // how softly layers meet
        float susleme = 0;                   // how densely the ground is dressed
    };
    static const std::array<Ayar, 4> Kademeler;

    static bool Etkin();
    static const ZelkZeminTablosu* Table() { return Etkin() ? ZelkZeminTablosu::Instance() : nullptr; }
    static const Ayar& Current() { return _ayar; }
    static void Log(std::string_view line);

    // Shading: ZelkZemin.cpp. A set that is still on its way is put on when it has come.
    static void Uygula(int32_t kademe);
    static void Arazi(const Engine::Ref<Engine::Terrain>& terrain, bool araziShader, const ZelkZeminTablosu* table = Table());
    static void Malzeme(const std::shared_ptr<Engine::Material>& material, const std::shared_ptr<Engine::Texture>& baseTex,
                        std::string_view sahne, const ZelkZeminTablosu* table = Table());

    // Dressing: ZelkZemin.Dressing.cpp. It is built once for a scene, then shown or hidden.
    static constexpr const char* KokAd = "_ZelkZeminSusleme";
    static constexpr float Parca = 32;    // the side of a chunk

    struct CakilKaynak {    // a part of a pebble's model
        std::shared_ptr<Engine::Mesh> mesh;
        std::vector<std::shared_ptr<Engine::Material>> mats;
        Engine::Matrix yerel;
    };
    using Heights = std::function<float(float x, float z)>;

    static void Susle(const Engine::Ref<Engine::Scene>& scene, const Engine::Ref<Engine::Terrain>& terrain,
                      const ZelkZeminTablosu* table = Table());
    static void Olustur(const Engine::Scene& scene, const Engine::Terrain& terrain, const ZelkZeminTablosu& table,
                        const ZelkZeminTablosu::Bolge& region, Engine::Node& root, ZelkZeminCizici& drawer);
    static const std::vector<CakilKaynak>& Kaynak(const std::shared_ptr<const Engine::Template>& model, float& boy);
    /// Around `orta`; none where the ground is too rough.
    static std::shared_ptr<Engine::Mesh> CikartmaMesh(const ZelkZeminTablosu::Cikartma& kind, float x, float z, float width,
                                                      float length, float angle, const Heights& ground, Engine::Vec3& orta);
    static std::shared_ptr<Engine::Material> CikMat(const ZelkZeminTablosu::Cikartma& kind,
                                                    const std::shared_ptr<Engine::Shader>& shader);

private:
    static Ayar _ayar;
};

}
