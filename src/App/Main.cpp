#include "App/FastClock.h"
#include "App/Loop.h"
#include "App/SelfTestRun.h"
#include "Base/Files.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/Saving.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Window.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Graphics.h"
#include "Game/Client/ZelkClientPaths.h"
#include "Game/Settings/ZelkSettings.h"

#include <cstdio>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

/// What the command line wants of the window, whatever the player's settings say.
void TakeScreenSwitches()
{
    const auto width = Base::ParseInt(Application::Argument("-screen-width"));
    const auto height = Base::ParseInt(Application::Argument("-screen-height"));
    const std::string asked = Application::Argument("-window-mode");
    const bool isFull =
        Application::Argument("-screen-fullscreen") == "1" || asked == "borderless" || Application::HasArgument("-popupwindow");
    const Screen::Mode mode = asked == "exclusive" ? Screen::Mode::Exclusive
                              : isFull             ? Screen::Mode::Borderless
                                                   : Screen::Mode::Windowed;
    const Screen::Resolution usual = mode == Screen::Mode::Windowed ? Screen::Current() : Screen::DisplaySize();
    if (width || height || mode != Screen::Mode::Windowed)
        Screen::Set(width.value_or(usual.Width), height.value_or(usual.Height), mode);
}

/// -offscreen draws without a window, as do self-tests where there is no display; -batch draws nothing.
std::unique_ptr<Window> OpenDisplay(const App::SelfTestRun& selfTest)
{
    if (Application::IsBatch())
        return nullptr;
    const bool hasDisplay = Application::Environment("DISPLAY") || Application::Environment("WAYLAND_DISPLAY");
    if (Application::HasArgument("-offscreen") || (!hasDisplay && selfTest.NeedsNoDisplay)) {
        Graphics::Open(Graphics::Kind::OffScreen);
        return nullptr;
    }
    auto window = std::make_unique<Window>("Zelk", 1280, 720);
    Graphics::Open(Graphics::Kind::Window, window.get());
    return window;
}

}

int main(int count, char** arguments)
try {
    Application::SetArguments({arguments + 1, arguments + count});
    if (const std::string data = Game::ZelkClientPaths::Resolve(Game::ZelkClientPaths::InstallRoot);
        !Application::IsMobile() && !Base::Files::FolderExists(data)) {
        std::fprintf(stderr, "There is no game data in %s. Name its folder: -zelkClient FOLDER, or ZELK_CLIENT=FOLDER.\n",
                     data.c_str());
        return 1;
    }
    const auto selfTest = App::SelfTestRun::Of(Application::Arguments());    // its own start hooks come with it
    App::FastClock::Lead();
    StartHook::Run(Wave::Earliest);
    const std::unique_ptr<Window> window = OpenDisplay(selfTest);
    TakeScreenSwitches();
    StartHook::Run(Wave::BeforeFirstScene);
    Scene::Load("Game");
    StartHook::Run(Wave::AfterFirstScene);

    App::RunFrames(window.get());

    Application::Leaving.RaiseGuarded("Leaving");
    Engine::World::Reset();
    if (Settings::ZelkSettings::Dirty)    // some take effect without being applied
        Settings::ZelkSettings::Save();
    Preferences::Save();
    Saving::Finish();
    Graphics::Close();
    return Application::ExitCode();
} catch (...) {
    Base::Log::Exception("Zelk", std::current_exception());
    return 1;
}
