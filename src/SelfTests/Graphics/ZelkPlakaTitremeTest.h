#pragma once

#include "Engine/Render/Picture.h"
#include "SelfTests/Scenario.h"

namespace Zelk::Engine {
class Camera;
}
namespace Zelk::Engine::Ui {
class Canvas;
class WorldLabel;
}
namespace Zelk::Game {
class ZelkLabel;
}

namespace Zelk::SelfTests {

/// Names over heads neither jitter nor flicker in a crowd, and go at a death. A crowd of forty is put around the camera.
class ZelkPlakaTitremeTest final : public Scenario {
public:
    using Camera = Engine::Ref<Engine::Camera>;
    using Label = Engine::Ref<Game::ZelkLabel>;
    using Rect = Engine::Rect;
    using Pixel = Engine::Pixel;

    // ---- The measuring, for any crowd: ZelkPlakaTitremeTest.Measure.cpp
    static constexpr int32_t PixMin = 40;                                   // names with their bars, found in drawn frames
    static constexpr float PixMaxOff = 4, PixHardOff = 6, MaxOff = 1;       // pixels from where a bar usually is
    static constexpr float CoverMax = 0.15f;                                // the share of a name that may be covered
    static constexpr std::string_view FakeBlinksArg = "-zelkSonmeYapay";    // names are hidden at random, which must be noticed

    static constexpr std::string_view MostFramesArg = "-zelkPlakaKare";    // so many of a phase are drawn, which takes its time

    static constexpr std::string_view SaveFramesArg = "-zelkPlakaResim";    // all of them, to look at a failure

    struct Watch {
        std::string tag = {};    // of texts and files
        std::vector<std::string> phases = {"sabit", "donus",
                                           "yakinlik"};    // the camera stands, turns, zooms; else it is left alone
        std::function<void(std::string_view phase, int32_t frame)> perFrame = {};
        int32_t frameCount = 0;    // 0: as usual
        int32_t minPerFrame = 15;
    };
    static Routine Measure(Engine::Ref<Scenario> play, std::vector<Label> labels, Watch watch);
    static Vec2 MedianOf(const std::vector<Vec2>& offsets);    // of x and y apart; at least one

    // ---- Where things are in the picture: ZelkPlakaTitremeTest.Geometry.cpp
    struct TextPlace {
        Rect rect;             // empty behind the camera
        bool whole = false;    // within the picture
    };
    struct HudRect {
        Rect rect;
        std::string owner;
    };
    static Vec2 CanvasToPixel(const Engine::Ui::Canvas& canvas, const Engine::Camera& camera, const Engine::Vec3& p);
    static TextPlace TextRect(const Engine::Camera& camera, const Engine::Ui::WorldLabel& text, int32_t w, int32_t h);
    static std::vector<std::pair<std::string, Rect>> BarRects(const Engine::Camera& camera);    // "HP_" and the unit's id
    static std::vector<HudRect> HudRectsNamed(const Engine::Camera& camera, int32_t w, int32_t h);
    static float Overlap(const Rect& a, const Rect& b);
    static int32_t RedIn(const Engine::Picture& frame, const Rect& r, Pixel col, const std::vector<Rect>& skip);
    static Pixel NameColor(const Game::ZelkLabel& label);
    static bool Gone(const std::vector<std::string>& st, size_t f);    // or it is within the next three frames

private:
    // ---- ZelkPlakaTitremeTest.cpp
    Routine Steps() override;
    void PlaceCrowd(Vec2 centre);
    std::vector<Label> CrowdLabels();
    Routine StandStill(std::vector<Label> labels);
    Routine BubbleAtEdge();
};

}
