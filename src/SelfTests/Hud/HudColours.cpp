#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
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
        constexpr Vec2 places[] = {{0.5f, 0.06f}, {0.5f, 0.5f}, {0.03f, 0.6f}};
        if (Engine::Application::IsBatch())
            co_return Fail("renkler çizim ister (-batch olmadan)");
        const Engine::Ref<Engine::Ui::Box> canvas = &client->ui->canvas->Box();
        const auto top = UI::ZelkW5Ui::Stretch("J34Ust", canvas);
        top->Add<Engine::Ui::Canvas>()->SetSortingOrder(above);
        UI::ZelkW5UiPost::Nested(top->Find<Engine::Ui::Canvas>());
        std::vector<Engine::Ref<Engine::Ui::Box>> probes;
        for (const auto& parent : {canvas, top})
            for (const Vec2 place : places) {
                probes.push_back(UI::ZelkW5Ui::R("J34P", parent, place, {}, {24, 24}));
                UI::ZelkW5Ui::Img(probes.back(), Engine::Color::Of(grey, grey, grey));
            }
        undo.Later([before = ZelkGrafik::CurrentIndex] { ZelkGrafik::Apply(before); });
        for (int32_t tier = 0; tier < std::ssize(ZelkGrafik::Names); tier++) {
            ZelkGrafik::Apply(tier);
            co_await Frames(5);
            co_await DrawnFrame();
            const Engine::Picture picture = Pixels::SeenBy(*client->cam);
            std::vector<int32_t> seen;
            for (const auto& probe : probes)
                seen.push_back(
                    picture.At(int(Judges::ScreenRect(probe).Center().X), int(Judges::ScreenRect(probe).Center().Y)).G);
            Check(std::ranges::all_of(seen, [](int32_t value) { return std::abs(value - grey) <= 2; }),
                  Format("J34-A kademe {0} ({1}): gri 128 → {2}", ZelkGrafik::Names[size_t(tier)],
                         ZelkGrafik::Current ? ZelkGrafik::Current->ad : "-", List(seen, " · ")));
        }
        for (const auto& probe : probes)
            probe->MyNode().Destroy();
        top->MyNode().Destroy();
    }
};

const Scenario::Entry<HudColoursTest>
    colours({.Switch = "-zelkW5J34Olcu", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 4});

}
