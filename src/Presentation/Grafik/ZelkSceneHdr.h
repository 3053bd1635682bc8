#pragma once

#include "Engine/Render/Pass.h"
#include "Engine/Render/PropertyBlock.h"
#include "Game/Modules/ZelkScreenMsgs.h"
#include "Protocol/Game/Core/SceneId.h"

#include <array>
#include <functional>
#include <optional>

namespace Zelk::Grafik {

/// Grades the colours of the picture for a while, as the server asks for it on one map.
class ZelkSceneHdr {
public:
    using HdrInfo = Game::ZelkScreenMsgs::HdrInfo;
    using SceneId = Protocol::Game::SceneId;
    using Seven = std::array<float, 7>;
    static constexpr int ModeConst = 1, ModeChange = 2;

    static std::optional<HdrInfo> Current;
    static bool Active() { return Current.has_value(); }
    static int Frames;
    static std::function<double()> Clock;    // seconds; real time by default
    static std::function<std::optional<SceneId>()> CurrentScene;
    static std::optional<SceneId> DefaultScene();

    static void Init();
    static void Start(const HdrInfo& h);
    static void Stop();
    static void Begin(Engine::Camera& camera);    // for every camera that is about to draw
    static void BeginHdr(Engine::Camera& camera);

    /// False when the task is over.
    static bool Evaluate(const HdrInfo& h, double elapsedMs, std::optional<SceneId> scene, Seven& values);

    static void ToShader(const Seven& values, Engine::Vec4& cmyk, Engine::Matrix4& matrix);
    static Engine::Matrix4 HsbMatrixRows(float contrast, float saturation, float hue, float brightness);
    static Engine::Color Apply(const Engine::Color& c, const Engine::Vec4& cmyk, const Engine::Matrix4& matrix);

    struct HdrPass : Engine::Pass {
        HdrPass();
        void Run(Engine::CameraFrame& frame) override;
        std::shared_ptr<Engine::Material> Mat;
    };

private:
    static Engine::Matrix4 Rows(const Engine::Vec4& a, const Engine::Vec4& b, const Engine::Vec4& c, const Engine::Vec4& d);
    static Engine::Matrix4 Scale(float s);
    static Engine::Matrix4 Translate(float t);
    static Engine::Matrix4 Rotate(const Engine::Vec3& axis, float angle);
    static bool EnsureMaterial();

    static double _start;
    static std::shared_ptr<Engine::Material> _mat;
    static std::optional<std::array<float, 8>> _debugArg;    // waits for a known map
};

}
