/*
 * Declares the operations that record one map's look, relight it for a quality tier or for night,
 * and put it back. Everything is static and the record sits in one optional, so one map at a time
 * is held. On a change of active scene ZelkGrafik calls Capture and then Apply with the tier in
 * force, and at its end it calls Forget. Night comes in through SetNight, with a tier that may be
 * null.
 */
#pragma once

#include "Engine/Core/Scene.h"
#include "Engine/Render/Environment.h"
#include "Presentation/Grafik/ZelkGrafikAyar.h"
#include "Presentation/Grafik/ZelkHaricHava.h"

#include <map>
#include <set>

namespace Zelk::Base {
class Switch;
}
namespace Zelk::Engine {
class Mesh;
class MeshRenderer;
class Renderer;
class Template;
class Terrain;
}

namespace Zelk::Grafik {

/// Light, sky, fog, ground and water of the active map. It remembers what the map brought along, and for each tier lights it
/// anew from that, by itself or through the outside weather.
class ZelkCevre {
public:
    template <typename T>
    using Ref = Engine::Ref<T>;
    using Color = Engine::Color;
    using Kademe = ZelkGrafikAyar::Kademe;

    // Base::Switch is an incomplete type here, so this can only be declared; the definition needs
    // the full type. ZelkGrafik reads it too, and then lays no weather pipeline over the quality
    // level.
    static const Base::Switch WithoutWeather;    // "-zelkHavaKapali"

    // ZelkCevre.cpp
    static inline bool HariciAktif = false;
    static std::optional<std::string> Map();

    static void Capture(const Ref<Engine::Scene>& scene);    // puts the map before it back
    static void Apply(const Kademe& tier);
    static void Restore();
    static void Forget();    // puts the map back, and leaves nothing behind
    static Kopru::ZelkHavaHarita Veri(const ZelkCevreProfili& profile, const Kademe& tier, const Color& horizon,
                                      const Color& top);
    static Color Brighten(const Color& color, float leastLuminance);
    static void MatTerrainLit(Engine::Terrain& terrain);

    // ZelkCevre.Water.cpp
    static constexpr int32_t SuKoseButce = 400000;                                  // cells of one surface
    static void Subdivide(const Ref<Engine::MeshRenderer>& water, float metres);    // 0: its own mesh again
    static void SuTemizle();
    // ZelkCim passes on the entries of a renderer's material list without a null test, so this has
    // to cope with null.
    static bool Kullanilir(const std::shared_ptr<Engine::Material>& material);

    // ZelkCevre.Night.cpp
    struct Lamp {
        Engine::Vec3 position;
        Color color;
        float radius = 0;
    };
    struct NightData {
        Engine::Vec3 dir{0, -1, 0};
        Color diffuse{0.78f, 0.78f, 0.78f, 1}, ambient{0.2f, 0.2f, 0.2f, 1};
        std::vector<Lamp> lights;
    };
    struct Moonlight {
        Engine::Vec3 direction;
        Color light, ambient;
    };
    static constexpr Color NightFog{0.06f, 0.08f, 0.15f, 1};
    static inline bool Night = false;
    static inline int32_t NightLightCount = 0;

    // The tier is null when ZelkGrafik's hook is called while no tier is in force, before the
    // first Apply or after its End.
    static void SetNight(bool on, const Kademe* tier);
    static Moonlight Gece();
    static const NightData* NightFor(const std::string& map);
    static void Glow(const Engine::Renderer& renderer);
    static void StopGlow();

private:
    // The shared pointer keeps the map's own material alive while the component wears another.
    template <typename T>
    using WithMaterials = std::vector<std::pair<Ref<T>, std::shared_ptr<Engine::Material>>>;

    /// The map as it came.
    struct Original {
        Ref<Engine::Scene> scene;
        Ref<Engine::Light> sun;
        bool hasSun = false, sunEnabled = false;
        Color sunColor;
        float sunIntensity = 1;
        Engine::Quat sunRot;
        Engine::Light::Shadows sunShadows = Engine::Light::Shadows::Soft;
        Engine::Environment air;
        WithMaterials<Engine::Terrain> terrains;
        WithMaterials<Engine::MeshRenderer> waters;
        float groundY = 0;    // mean height

        Engine::Vec3 SunDirection() const;
        void PutSunBack() const;
    };
    struct SkyColors {
        Color top, horizon, ground;
    };
    struct FineWater {
        Ref<Engine::MeshRenderer> water;
        std::shared_ptr<Engine::Mesh> own;
    };

    static constexpr SkyColors NightSky{{0.02f, 0.035f, 0.09f, 1}, {0.09f, 0.11f, 0.19f, 1}, {0.035f, 0.04f, 0.06f, 1}};
    // An ambient of 0.2 gives 0.16 at the equator and 0.11 at the ground.
    static constexpr float NightEquator = 0.8f, NightGround = 0.55f;    // shares of the ambient light
    static inline const Engine::Property IdSisRenk{"_ZelkSisRenk"}, IdSisParam{"_ZelkSisParam"}, IdSisGunes{"_ZelkSisGunes"};

    // The optional has to be tested first, as its arrow is undefined when it is empty. A record
    // whose scene Ref has become empty counts as none.
    static bool Captured() { return _o && _o->scene; }
    static std::shared_ptr<const ZelkCevreProfili> Profile();
    static SkyColors SkyOf(const Color& horizon, const Color& top);
    static Color FogOf(const ZelkCevreProfili& profile, const Color& horizon);
    static bool HandOver(const ZelkCevreProfili& profile, const Kademe& tier, const SkyColors& sky);
    static void HariciBirak();
    static void UyarBirKez(const std::string& text);
    static void LightByDay(const ZelkCevreProfili& profile, const Kademe& tier, const SkyColors& sky);
    static void BuildSky(const ZelkCevreProfili& profile, const SkyColors& sky);
    static void PaintSky(const SkyColors& sky, bool night);
    static void ApplyGround(const ZelkCevreProfili& profile, const Kademe& tier);
    static void ApplyWater(const ZelkCevreProfili& profile, const Kademe& tier, const SkyColors& sky);
    static void EndNight();
    static void LightByNight(const Kademe* tier);
    static std::vector<Lamp> FindLamps(bool glow);
    // By value, so the caller's list stays whole if this one is sorted or cut.
    static void PlaceLamps(std::vector<Lamp> lamps, int32_t limit);

    // Not inline like the members below, so exactly one source file has to define it.
    static std::optional<Original> _o;
    static inline std::shared_ptr<Engine::Material> _sky;
    static inline Ref<Engine::Node> _nightRoot;
    static inline Ref<Engine::Node> _harici;    // the one of these that was last handed over
    // Keys compare by pointer, so one template object has one node, and the key keeps that
    // template alive.
    static inline std::map<std::shared_ptr<const Engine::Template>, Ref<Engine::Node>> _hariciler;
    static inline std::vector<FineWater> _origMesh;
    // A set, so a material shared by several renderers is held once.
    static inline std::set<std::shared_ptr<Engine::Material>> _glowing;
};

}
