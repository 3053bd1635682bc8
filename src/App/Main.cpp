#include "App/Pace.h"
#include "Base/Log.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/Window.h"
#include "Engine/Core/World.h"

#include <atomic>
#include <csignal>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

std::atomic<int> told = 0;    // by a signal

/// The first one ends the program in good order, the second at once.
void EndOnSignals()
{
    for (const int signal : {SIGINT, SIGTERM})
        std::signal(signal, [](int which) {
            told = which;
            std::signal(which, SIG_DFL);
        });
}

std::unique_ptr<Window> OpenWindow()
{
    if (Application::HasArgument("-batch"))
        return nullptr;
    return std::make_unique<Window>("Zelk", 1280, 720, Window::Gl{});
}

/// The frame's length in the title, until there is something to see.
void ShowFrameTime(Window& window)
{
    constexpr float Every = 0.5f;
    static float since = 0;
    static int frames = 0;
    since += Time::UnscaledDelta();
    frames++;
    if (since < Every)
        return;
    window.SetTitle(Base::Format("Zelk - {0:0.0} ms", since * 1000 / float(frames)));
    since = 0;
    frames = 0;
}

void Run(Window* window)
{
    for (App::Pace pace; !Application::Quitting();) {
        if (window)
            window->Pump();
        World::Frame(pace.Next());
        if (window)
            ShowFrameTime(*window);
        if (told)
            Application::QuitNow(128 + told);
    }
}

}

int main(int argc, char** argv)
try {
    Application::SetArguments({argv + 1, argv + argc});
    EndOnSignals();
    StartHook::Run(Wave::Earliest);
    const std::unique_ptr<Window> window = OpenWindow();
    StartHook::Run(Wave::BeforeFirstScene);
    if (Scene::Exists("Game"))
        Scene::Load("Game");
    StartHook::Run(Wave::AfterFirstScene);

    Run(window.get());

    Application::Leaving.RaiseGuarded("Leaving");
    World::Reset();
    Preferences::Save();
    return Application::ExitCode();
} catch (...) {
    Base::Log::Exception("Zelk", std::current_exception());
    return 1;
}
