#pragma once

#include "Engine/Render/Pass.h"
#include "Engine/Render/Renderer.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::Grafik {

/// The world turns grey while the player's own character lies dead, and comes back to colour after the revival: the
/// characters at once, all else over four seconds. Labels and signs in the world keep their colours throughout.
class ZelkOlumGri {
public:
    enum class Kip { RenktenGriye, GridenRenge, Gri, Renk };

    /// The fade.
    struct Durum {
        Kip State = Kip::Renk, NewState = Kip::Renk;    // the new one is taken over by the next step
        float ColorToGrayTime = 4, GrayToColorTime = 4;
        double BeginTime = 0, EndTime = 0;
        float Value = 0;           // how much colour shows: 1 all, 0 grey
        bool DeathMode = false;    // the characters are grey too

        bool Renders() const { return State != Kip::Renk || NewState != Kip::Renk; }
        void ChangeToGray();
        void ChangeToColor();
        void OnLeaveGame();
        void FrameMove(double t);
    };

    static Durum State;
    static bool TestSuspend;                    // nothing is drawn: for pictures to compare with
    static std::function<double()> Clock;       // seconds; real time by default
    static std::function<bool()> WorldReady;    // the fades stand still until then
    static std::function<bool()> InWorld;
    static Engine::Ref<Game::ZelkGameClient> Client();    // the game scene's
    static bool DefaultWorldReady();
    static bool DefaultInWorld();

    static void Init();
    static void ResetForTests();
    static bool Disabled() { return _disabled; }

    static void ReliveBegin();    // the own character died
    static void ReliveEnd();      // and lives again: colour returns once the world is shown
    static void ApplyPendingEnd();
    static void Tick();

    // Labels and signs in the world.
    static constexpr uint32_t Bit2DDerin = 0x20000000, Bit2DOnde = 0x40000000,
                              Bit2D = Bit2DDerin | Bit2DOnde;    // rendering layers
    static void Register2D(Engine::Ref<Engine::Node> root);
    static void Unregister2D(Engine::Ref<Engine::Node> root);
    static void Mark(const Engine::Node& root, bool collect);
    static void MarkAll();    // at most four times a second
    static int Registered2D() { return int(Roots2D.size()); }
    static int Marked2D() { return _marked2D; }
    static std::vector<Engine::Ref<Engine::Node>> Roots2D;
    static std::vector<Engine::Ref<Engine::Renderer>> Deep2D;    // those that walls hide

    // Characters that stay in colour.
    static void CollectUnits();
    static void AddUnit(const Engine::Node& node);
    static std::vector<Engine::Ref<Engine::Renderer>> Units;

    // Drawing.
    static constexpr float GreyMap = 0.50196081f, LumR = 0.299f, LumG = 0.578f, LumB = 0.144f;
    static Engine::Color Apply(const Engine::Color& c, float v);    // what the screen shows
    static void EnqueueGrey(Engine::Camera& camera);                // for every camera that is about to draw
    static bool GameCamera(const Engine::Camera& camera);
    static bool EnsureMaterial();
    static void Preload();    // so that the first death doesn't wait for the shader
    static bool Preloaded() { return _mat && _warm; }
    static int Frames, MaskFrames, LastMaskRenderers, CopyFrames;

    struct CopyPass : Engine::Pass {    // the picture before transparent things
        CopyPass();
        void Run(Engine::CameraFrame& frame) override;
    };
    struct MaskPass : Engine::Pass {    // what stays in colour
        MaskPass();
        void Run(Engine::CameraFrame& frame) override;
        std::shared_ptr<Engine::Material> Mat;
        bool WithUnits = false;
    };
    struct GreyPass : Engine::Pass {
        GreyPass();
        void Run(Engine::CameraFrame& frame) override;
        std::shared_ptr<Engine::Material> Mat;
        float Value = 0;
    };

private:
    static bool _disabled, _endPending, _wasInWorld, _preloaded, _loggedMark, _warm;
    static int64_t _tickFrame;
    static double _nextMark;
    static int _marked2D;
    static std::string _markTypes;
    static std::shared_ptr<Engine::Material> _mat;
};

}
