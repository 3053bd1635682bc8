#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Window.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using namespace Zelk::UI;

namespace {

struct Stage {
    Stage()
    {
        Engine::World::Reset();
        Engine::Screen::PutSize(1920, 1080);
        ZelkW5UiFx::WindowAnimOverride = false;
        Engine::Ui::EventSystem::Ensure();
        Root = ZelkW5Scale::Root("W5Olcum", &Canvas::Create("Canvas")->Box());
    }
    ~Stage() { Engine::World::Reset(); }

    /// 200 elements, as a character's window has them: rows with a picture, a name and a value, and some buttons.
    Ref<ZelkW5Window> Window() const
    {
        const ZelkW5Theme& look = ZelkW5Ui::Th();
        const Ref<ZelkW5Window> window = ZelkW5Window::Create(Root, "Pencere", "Olcum", {600, 700});
        for (int i = 0; i < 60; i++) {
            const float x = float(i % 2) * 280, y = float(i / 2) * 20;
            ZelkW5Ui::Img(ZelkW5Ui::TL("Simge", window->Body, x, y, 18, 18), look.win ? look.win->slot : nullptr);
            ZelkW5Ui::Text(ZelkW5Ui::TL("Ad", window->Body, x + 24, y, 150, 18), "Saldırı gücü", look.sizeBody, look.txt2);
            ZelkW5Ui::Text(ZelkW5Ui::TL("Deger", window->Body, x + 180, y, 80, 18), "1.284", look.sizeBody, look.txt,
                           Align::MidlineRight);
        }
        for (int i = 0; i < 2; i++)
            ZelkW5Button::Create(window->Body, "Dugme", "Tamam", ZelkW5Button::Kind::Ghost);
        window->Open();
        return window;
    }

    Ref<Box> Root;
};

void BuildKitWindow(benchmark::State& state)
{
    const Stage stage;
    stage.Window();
    Engine::World::Frame(0.02f);
    for (auto _ : state) {
        const Ref<ZelkW5Window> window = stage.Window();
        Canvas::UpdateAll();
        state.PauseTiming();
        window->MyNode().Destroy();
        Engine::World::Frame(0.02f);
        state.ResumeTiming();
    }
}

/// Nothing in them changes.
void OpenKitWindows(benchmark::State& state)
{
    const Stage stage;
    for (int i = 0; i < state.range(0); i++)
        stage.Window();
    for (int i = 0; i < 30; i++)
        Engine::World::Frame(0.02f);
    for (auto _ : state)
        Engine::World::Frame(0.02f);
    state.counters["draws"] = Engine::Graphics::Counted().DrawCalls;
}

BENCHMARK(BuildKitWindow)->Unit(benchmark::kMicrosecond);                     // below 1000
BENCHMARK(OpenKitWindows)->Arg(0)->Arg(40)->Unit(benchmark::kMicrosecond);    // 40 windows: at most 20 more than none

}
