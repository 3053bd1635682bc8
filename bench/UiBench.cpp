/*
 * Times the user interface on its own: frames in which nothing changes, and changes to colours,
 * texts, positions and whole windows. Stage gives the benchmarks an empty world with a canvas, and
 * its Window method fills that canvas and keeps the images and labels it made, so that a benchmark
 * can change them later. Where a frame is the subject, World::Frame is timed; where a change is,
 * Canvas::UpdateAll brings it to the state in which it can be drawn. Setup and removal stay
 * outside the loop or in its paused part.
 */
#include "Base/Format.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/DistanceField.h"
#include "Engine/Ui/Text/Label.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

// The world is reset on both ends, so a benchmark neither finds nor leaves anything of another.
// Images and Labels grow with every window that is built, and the frame's own image is not among
// them.
struct Stage {
    Stage()
    {
        World::Reset();
        Screen::PutSize(1920, 1080);
        Root = Canvas::Create("Canvas");
        EventSystem::Ensure();
        for (int i = 0; i < 4; i++)
            Sprites.push_back(
                Sprite::Of(std::make_shared<Texture>(Picture(64, 64)), {0, 0, 64, 64}, {0.5f, 0.5f}, 100, {8, 8, 8, 8}));
    }
    ~Stage() { World::Reset(); }

    /// A window as they are: a framed panel with rows of icons and texts.
    Ref<Box> Window(int elements)
    {
        const Ref<Box> window = Box::Create("Window", &Root->Box(), {{0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {}, {600, 400}});
        const auto frame = window->Add<Image>();
        frame->SetSprite(Sprites[0]);
        frame->SetKind(ImageKind::Sliced);
        // Counting starts at 1 because the framed panel is the first element. 200 elements are
        // thus the panel, 100 images at the odd numbers and 99 labels at the even ones.
        for (int i = 1; i < elements; i++) {
            // Ten elements to a line, placed from the top left: element 23 is at x = 3 * 58 = 174
            // and y = -2 * 19 = -38. The division by 10 is meant to be whole, so it stays inside
            // the cast.
            const Ref<Box> row =
                Box::Create("Row", window, {{0, 1}, {0, 1}, {0, 1}, {float(i % 10) * 58, -float(i / 10) * 19}, {56, 18}});
            if (i % 2) {
                const auto image = row->Add<Image>();
                // The sprite changes after every 20 elements, so the ten images among them share
                // one.
                image->SetSprite(Sprites[size_t(i / 20 % 4)]);
                // Neither icons nor texts take the pointer, which leaves the panel as the window's
                // target.
                image->PointerTarget = false;
                Images.push_back(image);
            } else {
                const auto label = row->Add<Label>();
                label->SetFontSize(12);
                label->SetText("Seviye 45");
                label->PointerTarget = false;
                Labels.push_back(label);
            }
        }
        return window;
    }

    Ref<Canvas> Root;
    std::vector<std::shared_ptr<Sprite>> Sprites;
    std::vector<Ref<Image>> Images;
    std::vector<Ref<Label>> Labels;
};

/// 300 windows of 60 elements are open and nothing changes: a whole frame.
void UnchangedWindows(benchmark::State& state)
{
    Stage stage;
    for (int i = 0; i < 300; i++)
        stage.Window(60);
    // A few frames first, so that building and laying out the windows isn't counted.
    for (int i = 0; i < 3; i++)
        World::Frame(0.02f);
    for (auto _ : state)
        World::Frame(0.02f);
    state.counters["draws"] = Graphics::Counted().DrawCalls;
}

/// As before, and the pointer moves.
void PointerOverWindows(benchmark::State& state)
{
    Stage stage;
    // 15 rows of 20 windows, each 40 from the next and much larger than that, so they overlap
    // heavily and many can lie under the pointer.
    for (int i = 0; i < 300; i++)
        stage.Window(60)->SetPosition({float(i % 20) * 40 - 400, float(i / 20) * 40 - 300});
    World::Frame(0.02f);
    float x = 0;
    for (auto _ : state) {
        // The pointer goes one step to the right in each frame and starts again at 0 after 1900,
        // so no two frames in a row have it in the same place.
        Input::PutMouse({x = x < 1900 ? x + 1 : 0, 500});
        World::Frame(0.02f);
    }
}

/// 300 lists that nobody scrolls, each with its bar.
void RestingLists(benchmark::State& state)
{
    Stage stage;
    for (int i = 0; i < 300; i++) {
        const Ref<Box> viewport = Box::Create("View", &stage.Root->Box());
        const Ref<Box> bar = Box::Create("Bar", &stage.Root->Box());
        const Ref<ScrollView> view = viewport->Add<ScrollView>();
        view->SetContent(Box::Create("Content", viewport, {{0, 1}, {1, 1}, {0, 1}, {}, {0, 500}}));
        view->SetVerticalBar(bar->Add<ScrollBar>());
    }
    World::Frame(0.02f);
    for (auto _ : state)
        World::Frame(0.02f);
}

/// A dialog of 126 controls from its file, read before.
void OpenDialog(benchmark::State& state)
{
    Stage stage;
    const auto layout = Assets::Load<Template>("ZelkUI/Win/StarPlateDlg");
    for (auto _ : state) {
        const Ref<Node> dialog = layout->Clone(&stage.Root->MyNode());
        Canvas::UpdateAll();
        state.PauseTiming();
        // No frame runs in this loop, so the dialog is removed with DestroyNow. BuildWindow uses
        // Destroy and runs a frame after it.
        dialog->DestroyNow();
        state.ResumeTiming();
    }
}

void ChangedQuads(benchmark::State& state)
{
    Stage stage;
    // A window of 200 brings 100 images, so 40 windows make exactly the 4,000 that the loop below
    // indexes.
    while (stage.Images.size() < 4000)
        stage.Window(200);
    World::Frame(0.02f);
    float shade = 0;
    for (auto _ : state) {
        // The shade moves in each round, so every image really gets a new colour.
        shade = shade < 1 ? shade + 0.01f : 0;
        for (int i = 0; i < 4000; i++)
            stage.Images[size_t(i)]->SetColor({shade, 1, 1, 1});
        Canvas::UpdateAll();
    }
}

/// New texts in 1,000 labels of 40 characters, until they are ready to be drawn.
void NewTexts(benchmark::State& state)
{
    Stage stage;
    // With 99 labels to a window it takes 11 windows, or 1,089 labels, of which the first 1,000
    // are used.
    while (stage.Labels.size() < 1000)
        stage.Window(200);
    std::vector<std::string> texts;
    for (int i = 0; i < 2000; i++) {
        texts.push_back(Base::Format("{0} Savaşçı Kılıcı, saldırı gücü {1}", i, i * 7));
        // The subtraction is unsigned. Without std::min a text of 49 bytes would give a huge
        // number; with it the result is 42 - 42 = 0 and nothing is added.
        texts.back() += std::string(42 - std::min<size_t>(42, texts.back().size()), 'x');
    }
    World::Frame(0.02f);
    size_t turn = 0;
    for (auto _ : state) {
        // This switches between 1000 and 0, so the labels take texts 1000 to 1999 in one round and
        // 0 to 999 in the next. No label is given the text it already has.
        turn = 1000 - turn;
        for (size_t i = 0; i < 1000; i++)
            stage.Labels[i]->SetText(texts[i + turn]);
        Canvas::UpdateAll();
    }
}

/// A window of 200 elements, until it is ready to be drawn.
void BuildWindow(benchmark::State& state)
{
    Stage stage;
    // A first window and a frame make whatever is made once, before the time begins.
    stage.Window(200);
    World::Frame(0.02f);
    for (auto _ : state) {
        const Ref<Box> window = stage.Window(200);
        Canvas::UpdateAll();
        state.PauseTiming();
        window->MyNode().Destroy();
        // The lists are emptied along with the window, or they would grow by 199 entries in each
        // round and keep references to destroyed elements.
        stage.Images.clear();
        stage.Labels.clear();
        World::Frame(0.02f);
        state.ResumeTiming();
    }
}

void MoveWindow(benchmark::State& state)
{
    Stage stage;
    const Ref<Box> window = stage.Window(200);
    World::Frame(0.02f);
    float x = 0;
    for (auto _ : state) {
        window->SetPosition({x = x < 100 ? x + 1 : 0, 0});
        Canvas::UpdateAll();
    }
}

/// A letter of a hundred edges.
void NewGlyph(benchmark::State& state)
{
    std::vector<DistanceField::Edge> edges;
    // Two rings around (30, 30): 60 edges at radius 24 and 40 at radius 16. The inner one runs the
    // other way round, as the contour of a hole does.
    for (const auto& [radius, count] : {std::pair(24.0f, 60), std::pair(16.0f, 40)})
        for (int i = 0; i < count; i++) {
            const auto corner = [&, r = radius, n = count](int k) {
                // For the outer ring, k = 15 is a quarter turn and gives (30, 54). For the inner
                // one, k = 10 is a quarter turn backwards and gives (30, 14). The last edge ends
                // at k = n, a full turn, which closes the ring.
                const float angle = float(r > 20 ? k : -k) * 6.2831853f / float(n);
                return Vec2{30 + r * std::cos(angle), 30 + r * std::sin(angle)};
            };
            edges.push_back({corner(i), corner(i + 1)});
        }
    for (auto _ : state)
        benchmark::DoNotOptimize(DistanceField::Of(edges, 8));
}

BENCHMARK(UnchangedWindows)->Unit(benchmark::kMicrosecond);    // below 20
BENCHMARK(RestingLists)->Unit(benchmark::kMicrosecond);
BENCHMARK(OpenDialog)->Unit(benchmark::kMicrosecond);
BENCHMARK(PointerOverWindows)->Unit(benchmark::kMicrosecond);
BENCHMARK(ChangedQuads)->Unit(benchmark::kMicrosecond);    // below 300
BENCHMARK(NewTexts)->Unit(benchmark::kMicrosecond);        // below 2000
BENCHMARK(BuildWindow)->Unit(benchmark::kMicrosecond);     // below 1000
BENCHMARK(MoveWindow)->Unit(benchmark::kMicrosecond);
BENCHMARK(NewGlyph)->Unit(benchmark::kMicrosecond);

}
