#pragma once

#include "Engine/Render/Material.h"
#include "Engine/Render/Pass.h"

#include <functional>
#include <memory>
#include <vector>

namespace Zelk::Grafik {

/// Blurs the picture while the player's character is stunned: each frame is mixed with those before it, less and less so
/// as the stun runs out.
class ZelkSceneZonke {
public:
    struct Inst {
        float Total = 0, Remaining = 0;    // seconds
        double Last = 0;                   // when Remaining was right
        bool First = true;                 // the sum must be filled from the live picture
        std::shared_ptr<Engine::RenderTexture> Sum;
        std::shared_ptr<Engine::Material> Mat;
        float Scale() const;    // the share of what was
    };

    static constexpr size_t MostStuns = 4;    // each costs a picture and two passes, and the server may say anything

    static std::vector<Inst> Insts;    // as they came
    static const std::vector<Inst>& Active() { return Insts; }
    static int Frames;
    static std::function<double()> Clock;    // seconds; real time by default

    static void Init();
    static void Start(uint32_t seconds);
    static void Step(double now);
    static void Free(Inst& inst);
    static void Clear();
    static void Begin(Engine::Camera& camera);    // for every camera that is about to draw
    static Engine::Color Blend(const Engine::Color& scene, const Engine::Color& sum, float scale);

    struct ZonkePass : Engine::Pass {
        ZonkePass();
        void Run(Engine::CameraFrame& frame) override;
    };

private:
    static bool EnsureMaterials();
    static int64_t _frame;
    static uint32_t _debugSeconds;    // waits for the first map
};

}
