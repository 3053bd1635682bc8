/*
 * Measures the average time of a frame and of its named steps, either where the player stands or
 * at a list of places. Steps lifts the frame limits and then alternates Go and Measure; Measure
 * brackets a fixed number of frames with ZelkLoopTimer and adds its rows to the shared table,
 * which Conclude writes out. Update runs beside them and, when asked, keeps the interface changing
 * so that its rebuilding is part of the cost.
 */
#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Start/ZelkLoopTimer.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "SelfTests/Graphics/Place.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::Grafik {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
namespace Application = Engine::Application;
namespace Screen = Engine::Screen;

/// What a frame in the world costs, step by step, at the places that are named: a table, and a picture of each place.
class ZelkPerfOlcum final : public SelfTests::Scenario {
public:
    void Update() override;

private:
    Routine Steps() override;
    void Conclude() override;
    Routine Go(SelfTests::Place place);
    Routine Measure(std::string tag);
    void AddRow(const std::string& place, const std::string& mark, const std::string& kind, double milliseconds);
    static std::string Prefix() { return "perf_" + Application::Argument("-zelkPerfOnek", "olcum"); }

    // The heading and AddRow have to agree on five tab-separated columns. The last one is always
    // written as 1.
    std::string _table = "nokta\tisaret\tkategori\tms_kare\tcagri_kare\n";
    std::vector<Engine::Ref<Engine::Node>> _churn;    // comes in one frame and goes in the next
};

namespace {

const SelfTests::Scenario::Entry<ZelkPerfOlcum> perfOlcum({.Switch = "-zelkPerfOlcum",
                                                           .Tag = "[ZELK-PERF]",
                                                           .Report = "perf.json",
                                                           .Width = 1920,
                                                           .Height = 1080,
                                                           .MostSeconds = 900,
                                                           .NeedsRealTime = true});

}

Routine ZelkPerfOlcum::Steps()
{
    Game::ZelkLoopTimer::Install();
    const SelfTests::Place home{client->SceneId, Here()};
    co_await Seconds(4);
    // The old settings are captured as the lambda is made, so this must stand before the two calls
    // that change them.
    undo.Later([frames = Screen::TargetFrameRate(), sync = Screen::VerticalSync()] {
        Screen::SetTargetFrameRate(frames);
        Screen::SetVerticalSync(sync);
    });
    Screen::SetTargetFrameRate(-1);    // a frame that waits for its turn would cost nothing
    Screen::SetVerticalSync(0);
    Step(Format("oyunda: sahne {0} ({1:0.0}, {2:0.0}), kademe {3}, {4}", home.Scene, home.At.X, home.At.Y,
                ZelkGrafik::Current ? ZelkGrafikHooks::CurrentTierName() : "-", Engine::Graphics::About().Name));
    const std::string places = Application::Argument("-zelkPerfNokta");
    // Without a list nobody travels, so there is no way home to go either.
    if (places.empty())
        co_return co_await Measure("yerinde");
    for (const std::string_view text : Base::Split(places, ';')) {    // "31:174,119"
        const SelfTests::Place place = SelfTests::Place::Parse(text);
        co_await Go(place);
        // The tag names both the rows and the picture: "31:174,119" becomes "s31_174_119".
        co_await Measure(Format("s{0}_{1:0}_{2:0}", place.Scene, place.At.X, place.At.Y));
    }
    co_await Go(home);
}

void ZelkPerfOlcum::Conclude() { Base::Files::Write(ShotPath(Prefix() + ".tsv"), _table); }

Routine ZelkPerfOlcum::Go(SelfTests::Place place)
{
    // The scene comes first because the coordinates mean something only within it.
    co_await Goto(place.Scene, 3);
    co_await Tp(place.At, 3);
}

Routine ZelkPerfOlcum::Measure(std::string tag)
{
    constexpr size_t allSteps = 100;
    // At least one frame is measured, as the sum is divided by this number.
    const int32_t frames = std::max(IntArg("-zelkPerfKare", 600), 1), warmUp = IntArg("-zelkPerfIsinma", 240);
    co_await Seconds(6);
    double sum = 0;
    // The warm-up counts frames and the wait above counts seconds. With the limits lifted, 240
    // frames may pass in about a second, too short for the place to settle by itself. Both lie
    // before the timer starts, so neither enters the averages.
    co_await Frames(warmUp);
    Game::ZelkLoopTimer::ToplaBasla();
    for (int32_t frame = 0; frame < frames; frame++) {
        co_await Engine::NextFrame();
        sum += Engine::Time::UnscaledDelta() * 1000;
    }
    // If the timer has nothing to give, the list is empty, no mark is counted and the check below
    // fails.
    const std::string steps = Game::ZelkLoopTimer::ToplaBitir(allSteps).value_or("");
    AddRow(tag, "#kare_suresi", "-", sum / frames);
    size_t marks = 0;
    for (const std::string_view step : Base::Split(steps, ',')) {    // "Cameras 2.1"
        const std::string_view text = Base::Trim(step);
        // The last blank is the one that separates, so a step's name may hold blanks itself: "Late
        // Update 0.4" gives "Late Update" and 0.4. A piece without a blank or without a readable
        // number is passed over and not counted.
        const size_t blank = text.rfind(' ');
        if (const auto cost = blank == text.npos ? std::nullopt : Base::ParseFloat(text.substr(blank + 1))) {
            AddRow(tag, std::string(text.substr(0, blank)), "adım", *cost);
            marks++;
        }
    }
    // The sum is in milliseconds: 600 frames in 6000 ms are 10 ms each, or 100 FPS.
    Check(sum > 0 && marks > 0, Format("ölçüm {0}: {1} kare, ort {2:0.000} ms ({3:0} FPS), {4} işaret", tag, frames, sum / frames,
                                       1000 * frames / sum, marks));
    co_await Shot(Format("{0}_{1}.png", Prefix(), tag));
}

void ZelkPerfOlcum::AddRow(const std::string& place, const std::string& mark, const std::string& kind, double milliseconds)
{
    _table += Format("{0}\t{1}\t{2}\t{3:0.0000}\t1\n", place, mark, kind, milliseconds);
}

/// With "-zelkPerfCalkanti" the interface changes in every frame, as it does in a fight.
void ZelkPerfOlcum::Update()
{
    Scenario::Update();
    // Asked once and remembered, so that the test itself adds next to nothing to the frames being
    // measured.
    static const bool churns = Application::HasArgument("-zelkPerfCalkanti");
    if (!churns || !client || !client->ui || !client->ui->canvas)
        return;
    if (!_churn.empty()) {
        // The list is emptied before its nodes are destroyed, and the early return leaves this
        // frame without new ones. Creating and destroying therefore take turns. A node may already
        // have gone with its parent, hence the test.
        for (const auto& node : std::exchange(_churn, {}))
            if (node)
                node->Destroy();
        return;
    }
    // One node goes directly on the canvas and, if the HUD is there, another below it, so both
    // parts of the interface are disturbed.
    std::vector<Engine::Ref<Engine::Ui::Box>> parents = {&client->ui->canvas->Box()};
    if (const auto hud = UI::HudPlaces::Instance)
        parents.push_back(Engine::Ui::Box::Of(hud->MyNode()));
    for (const auto& parent : parents) {
        const auto box = Engine::Ui::Box::Create("PerfHP", parent);
        box->Add<Engine::Ui::Image>();
        _churn.push_back(&box->MyNode());
    }
}

}
