/*
 * Brings the client up, runs its frames and takes it down again. Questions that need no game, and
 * the check for its data, come first and may end the program early. Then privacy, log and clocks
 * are settled, and the display and the scene are built between three waves of start hooks.
 * RunFrames returns only when the program quits; after it the world is torn down, settings are
 * saved and Graphics is closed.
 */
#include "App/Display.h"
#include "App/FastClock.h"
#include "App/Loop.h"
#include "App/SelfTestRun.h"
#include "App/Terminal.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Program.h"
#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/Saving.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Window.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Graphics.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkClientPaths.h"
#include "Game/Settings/ZelkSettings.h"

#include <cstdio>

#include <sys/prctl.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

/// What the player types and says is his alone: others read neither his files nor, in a core dump, his password.
void KeepPrivate()
{
    ::umask(S_IRWXG | S_IRWXO);
    // Besides core dumps, this keeps ordinary debuggers from attaching, so development builds go
    // without it.
    if (!Base::Program::IsDevelopment())
        ::prctl(PR_SET_DUMPABLE, 0);
}

}

// The handler belongs to the whole function: the locals, the window among them, are gone when it
// runs. That is why it asks SelfTestRun::Of a second time.
int main(int count, char** arguments)
try {
    Application::SetArguments({arguments + 1, arguments + count});
    // Answers by exit code alone: 0 if every switch after it is known, otherwise 1. It comes
    // before SelfTestRun::Of, which could load the library.
    if (count > 1 && arguments[1] == std::string_view("--knows"))    // whoever builds asks whether it takes the self-tests
        return Base::Switch::UnknownAmong({arguments + 2, arguments + count}).empty() ? 0 : 1;
    const auto selfTest = App::SelfTestRun::Of(Application::Arguments());    // its own start hooks come with it
    if (Application::HasArgument("--help")) {
        App::Terminal::Help();
        return 0;
    }
    if (const std::string data = Game::ZelkClientPaths::Resolve(Game::ZelkClientPaths::InstallRoot);
        !Application::IsMobile() && !Game::ZelkClientData::Find("erdata/.")) {
        const std::string line =
            Base::Format("There is no game data in {0}. Name its folder: -zelkClient FOLDER, or ZELK_CLIENT=FOLDER.", data);
        if (App::Terminal::HasMovedLog())
            App::Terminal::Say(line);
        else
            std::fprintf(stderr, "%s\n", line.c_str());
        // A run that tells by its log must not stop at a dialog that nobody is there to close.
        if (!selfTest.TellsByLog && !::isatty(STDERR_FILENO))    // who starts the game by an icon sees no terminal
            Window::ShowFailure("ZELK", Base::Format("Oyun verisi bulunamadı:\n{0}\n\nThe game's data is missing.", data));
        return 1;
    }
    // The mask counts only for files created after it, so it comes before the log and all saving.
    KeepPrivate();
    if (!App::Terminal::HasMovedLog())    // else the one who did has told them
        App::Terminal::TellUnknownSwitches(Application::Arguments());
    if (!selfTest.TellsByLog)
        App::Terminal::MoveLog();
    // Begin sets date and age; Lead then freezes the clock at them, and so must follow it. Both
    // come before the start hooks, which may already look at the time.
    App::FastClock::Begin();
    App::FastClock::Lead();
    StartHook::Run(Wave::Earliest);
    const std::unique_ptr<Window> window = App::OpenDisplay(selfTest.TellsByLog);
    App::TakeScreenSwitches();
    StartHook::Run(Wave::BeforeFirstScene);
    Scene::Load("Game");
    StartHook::Run(Wave::AfterFirstScene);

    App::RunFrames(window.get());

    // Raised while the world still stands, so that whoever listens can still use it. Saving comes
    // later and so includes what the listeners change.
    Application::Leaving.RaiseGuarded("Leaving");
    Engine::World::Reset();
    if (Settings::ZelkSettings::Dirty)    // some take effect without being applied
        Settings::ZelkSettings::Save();
    Preferences::Save();
    Saving::Finish();
    // Before the return, which destroys the window that Graphics draws to.
    Graphics::Close();
    return Application::ExitCode();
} catch (...) {
    Base::Log::Exception("Zelk", std::current_exception());
    const std::string why = Base::Message(std::current_exception());
    if (App::Terminal::HasMovedLog())
        App::Terminal::Say("Zelk: " + why);
    else if (!::isatty(STDERR_FILENO) && !App::SelfTestRun::Of(Application::Arguments()).TellsByLog)
        Window::ShowFailure("ZELK", Base::Format("Oyun çalışamıyor:\n{0}\n\nThe game can't run.", why));
    return 1;
}
