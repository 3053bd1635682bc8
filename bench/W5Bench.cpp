/*
 * Times the window kit: building a window, keeping many open, and refreshing a grid of item slots.
 * Stage sets up an empty world with a scaled root, and its Window method builds and opens a
 * typical window under it. The loops measure either whole world frames or the direct calls
 * followed by Canvas::UpdateAll. Building and removing what isn't the subject stays outside the
 * time.
 */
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
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5SlotGrid.h"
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
        // This is a static setting, so it is set before any window is opened and holds for all
        // that Window() opens.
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
        // 60 entries of three elements make 180, and the window's own parts and the buttons come
        // on top. They stand in two columns of 30: entry 37 is at x = 280 and y = 18 * 20 = 360,
        // and the last line ends at 598.
        for (int i = 0; i < 60; i++) {
            const float x = float(i % 2) * 280, y = float(i / 2) * 20;
            // The theme may have no window art. The picture then gets no sprite, but it is still
            // created, so the number of elements stays the same.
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
    // One window is built and drawn beforehand, so that what is made once isn't charged to the
    // first round.
    stage.Window();
    Engine::World::Frame(0.02f);
    for (auto _ : state) {
        const Ref<ZelkW5Window> window = stage.Window();
        Canvas::UpdateAll();
        state.PauseTiming();
        // Destroy is followed by a frame outside the time, so the old window is gone before the
        // next one is built.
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
    // 30 frames let the new windows settle, so that the loop sees them at rest. With the argument
    // 0 it measures an empty stage to compare with.
    for (int i = 0; i < 30; i++)
        Engine::World::Frame(0.02f);
    for (auto _ : state)
        Engine::World::Frame(0.02f);
    state.counters["draws"] = Engine::Graphics::Counted().DrawCalls;
}

/// 200 items, as an open bag draws them in every frame. `changed` of them are others than before.
void RefreshSlots(benchmark::State& state)
{
    const Stage stage;
    const size_t changed = size_t(state.range(0));
    const auto grid = ZelkW5SlotGrid::Create(stage.Root, "Izgara", 0, 0, 20, 10, 40, 4);
    // The cells fill the grid line by line: cell 45 goes to column 5 of row 2. All icons start
    // with the circle.
    for (int i = 0; i < 200; i++) {
        const Ref<Box> cell = ZelkW5Ui::TL("Hucre", stage.Root, 0, 0, 38, 38);
        grid->AdoptCell(i % 20, i / 20, cell, ZelkW5Ui::Img(ZelkW5Ui::Stretch("Simge", cell), ZelkW5Ui::Circle()));
    }
    Engine::World::Frame(0.02f);
    const std::optional<Color> qualities[] = {Color{0.3f, 0.8f, 0.4f, 1}, Color{0.3f, 0.6f, 1, 1}};
    size_t round = 0;
    for (auto _ : state) {
        round++;
        for (size_t i = 0; i < grid->Slots().size(); i++) {
            // In odd rounds the first `changed` slots get the white sprite and the second colour,
            // in even rounds the circle and the first colour. They thus differ from the round
            // before each time, while the remaining slots are handed the same values again. With 0
            // nothing changes, and the cost of asking is left.
            const bool other = i < changed && round % 2;
            grid->Slots()[i]->icon->SetSprite(other ? ZelkW5Ui::White() : ZelkW5Ui::Circle());
            // The flag serves as an index: false picks the first colour, true the second. Slot 7
            // alone has the last argument set, in every round, so that it adds no change.
            grid->Slots()[i]->ItemState(false, qualities[other], false, i == 7);
        }
        Canvas::UpdateAll();
    }
}

BENCHMARK(BuildKitWindow)->Unit(benchmark::kMicrosecond);                             // below 1000
BENCHMARK(OpenKitWindows)->Arg(0)->Arg(40)->Unit(benchmark::kMicrosecond);            // 40 windows: at most 20 more than none
BENCHMARK(RefreshSlots)->Arg(0)->Arg(20)->Arg(200)->Unit(benchmark::kMicrosecond);    // below 200

}
