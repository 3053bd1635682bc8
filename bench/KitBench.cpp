/*
 * Times a frame of the client with and without the interface's root, and the test whether a point
 * is over the interface. Root sets up the global world for both and resets it when it goes, so one
 * must be gone before the next is made.
 */
#include "Engine/Core/Node.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Canvas.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/ZelkGameUi.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

/// The interface's root of a player in the world, with what always runs beside it.
struct Root {
    Ref<Game::ZelkGameClient> Client;
    Ref<UI::ZelkGameUi> Ui;

    explicit Root(bool withUi = true)
    {
        World::Reset();
        Screen::PutSize(1920, 1080);
        Client = Node::Create("Client")->Add<Game::ZelkGameClient>();
        const auto canvas = Ui::Canvas::Create("Canvas");
        // Without the interface Ui stays unset, so only a Root made with it may be asked for Ui,
        // as in Taps.
        if (withUi)
            Ui = canvas->MyNode().AddChild("Root")->Add<UI::ZelkGameUi>();
        Client->InjectNet(Net::PhaseEvent{Net::NetPhase::InWorld});
        Client->InjectNet(Net::SelfObjectEvent{.Crid = 1, .Init = std::make_shared<Net::SoldierInitData>()});
        // A few frames run before the timing, so that the work of starting up stays out of it.
        for (int i = 0; i < 3; i++)
            World::Frame(0.02f);
    }
    ~Root() { World::Reset(); }
};

void Frames(benchmark::State& state)
{
    const Root root(state.range(0) != 0);
    for (auto _ : state)
        World::Frame(0.02f);
}
BENCHMARK(Frames)->Name("a frame without the interface's root, and with it")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void Taps(benchmark::State& state)
{
    const Root root;
    for (auto _ : state)
        benchmark::DoNotOptimize(root.Ui->IsOverUi({900, 500}));
}
BENCHMARK(Taps)->Name("whether a tap is over the interface");

}
