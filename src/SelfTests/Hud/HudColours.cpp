/*
 * Measures whether the graphics tiers change the colour of the interface. Small grey squares go on
 * the game's canvas and on a second canvas sorted far above it; then each tier is applied in turn
 * and the squares are read back from a picture of the screen. It needs real drawing and the game's
 * canvas, and fails at once without them. The tier in use before is put back through undo, and the
 * squares are removed at the end.
 */
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/Canvas.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Pixels.h"
#include "SelfTests/Scenario.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Grafik::ZelkGrafik;

/// A flat grey of the interface stays what it is at every quality: on the game's canvas, and on one above it.
class HudColoursTest final : public Scenario {
    Routine Steps() override
    {
        constexpr uint8_t grey = 128;
        constexpr int32_t above = 32000;
        constexpr std::pair<Vec2, const char*> places[] = {
            {{0.5f, 0.06f}, "çubuk"}, {{0.5f, 0.5f}, "orta"}, {{0.03f, 0.6f}, "sol kenar"}};
        if (Engine::Application::IsBatch())
            co_return Fail("renkler çizim ister (-batch olmadan)");
        if (!client->ui || !client->ui->canvas)
            co_return Fail("J34-A: HUD tuvali yok");
        const Engine::Ref<Engine::Ui::Box> canvas = &client->ui->canvas->Box();
        const auto top = UI::ZelkW5Ui::Stretch("J34Ust", canvas);
        top->Add<Engine::Ui::Canvas>()->SetSortingOrder(above);
        UI::ZelkW5UiPost::Nested(top->Find<Engine::Ui::Canvas>());
        std::vector<Engine::Ref<Engine::Ui::Box>> probes;
        std::vector<std::string> names;
        // Names and probes are filled in the same order, three for the game's canvas and then
        // three for the upper one, so one index serves both below.
        for (const auto& parent : {canvas, top})
            for (const auto& [place, name] : places) {
                probes.push_back(UI::ZelkW5Ui::R("J34P", parent, place, {}, {24, 24}));
                UI::ZelkW5Ui::Img(probes.back(), Engine::Color::Of(grey, grey, grey));
                names.push_back((parent == top ? "üst tuval/" : "HUD/") + std::string(name));
            }
        // The index is copied before the loop applies its first tier; read later, it would be that
        // of the last one tried.
        undo.Later([before = ZelkGrafik::CurrentIndex] { ZelkGrafik::Apply(before); });
        for (int32_t tier = 0; tier < std::ssize(ZelkGrafik::Names); tier++) {
            ZelkGrafik::Apply(tier);
            // The new tier gets some frames to take effect before the picture is taken.
            co_await Frames(5);
            co_await DrawnFrame();
            const Engine::Picture picture = Pixels::SeenBy(*client->cam);
            std::vector<std::string> seen;
            bool isRight = true;
            for (size_t i = 0; i < probes.size(); i++) {
                // The middle of the square is read, away from edges that smoothing or scaling may
                // blend with what lies behind.
                const Vec2 at = Judges::ScreenRect(probes[i]).Center();
                const int32_t green = picture.At(int(at.X), int(at.Y)).G;
                // Rounding may cost 2 levels: 126 to 130 pass, 131 does not. One miss fails the
                // tier, but the other squares are still read, so the report shows them all.
                isRight &= std::abs(green - grey) <= 2;
                seen.push_back(Format("{0} {1}", names[i], green));
            }
            // The camera may have no target of its own; the report then shows zeros for its size
            // and samples.
            const auto& target = client->cam->Target;
            Check(isRight, Format("J34-A kademe {0} ({1}): gri 128 → {2} · RT {3}x{4} msaa {5}, UI son işlemden sonra {6}",
                                  ZelkGrafik::Names[size_t(tier)], ZelkGrafik::Current ? ZelkGrafik::Current->ad : "-",
                                  Base::Join(seen, " · "), target ? target->Look().Width : 0, target ? target->Look().Height : 0,
                                  target ? target->Look().Samples : 0, UI::ZelkW5UiPost::Enabled()));
        }
        // Three probes hang under the upper canvas, so they go before it. The other three lie on
        // the game's own canvas and would stay there.
        for (const auto& probe : probes)
            probe->MyNode().Destroy();
        top->MyNode().Destroy();
    }
};

const Scenario::Entry<HudColoursTest>
    colours({.Switch = "-zelkW5J34Olcu", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 4});

}
