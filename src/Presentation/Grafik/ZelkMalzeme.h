#pragma once

#include "Engine/Core/Scene.h"
#include "Engine/Render/Renderer.h"

namespace Zelk::Grafik {

/// Trades the materials that come with models for ones of the client's own shader, and back, as the tier asks.
class ZelkMalzeme {
public:
    static constexpr const char* GltfPbr = "ZELK/Model";
    enum class Kind { Scenery, Unit, Preview };    // units are upgraded in every tier

    static inline bool Aktif = false;      // there is a shader to upgrade to
    static inline bool Enabled = false;    // and the tier wants it for everything
    static inline int32_t Skipped = 0;     // transparent ones
    static size_t Converted();
    static std::shared_ptr<Engine::Shader> OrtamShader();

    static void SetEnabled(bool on);
    static void UpgradeScene(const Engine::Ref<Engine::Scene>& scene);
    static void Upgrade(const Engine::Ref<Engine::Node>& node);
    static void Process(const Engine::Ref<Engine::Node>& node, bool upgrade);    // with all below
    static void ProcessRenderer(Engine::Renderer& renderer, bool upgrade);
    static bool IsPlain(const Engine::Renderer& renderer);    // it has a material that came with a model
    static std::shared_ptr<Engine::Material> Get(const std::shared_ptr<Engine::Material>& source, Kind kind,
                                                 std::string_view scene);    // null: it stays as it is

    static void ReleaseUnused();    // what nobody but the cache holds
    static void Forget();           // everything
};

}
