// A launcher checks that the game which it starts gets as far as the characters: it reads a report and a picture.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Base/EnumName.h"
#include "Base/Files.h"
#include "Base/Json.h"
#include "Base/Log.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Graphics.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/ZelkLaunchHandoff.h"
#include "Net/ZelkNetConfig.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"

namespace Zelk::UI {

namespace Application = Engine::Application;

// An empty value leaves the probe off. UpdateLaunchProbe reads it, and WriteProbe uses it as the
// folder for both files.
const Base::Switch probeFolder("-zelkLaunchProbe", "photographs a launcher's start and ends", "FOLDER");

void ZelkW5LoginUi::UpdateLaunchProbe()
{
    constexpr float secondsToQuit = 3;
    // Noted before the switch is read, and never taken back here, so the report also tells of a
    // panel that showed only briefly.
    if (_loginPanel->MyNode().Active() && _root->MyNode().Active())
        _panelEverVisible = true;
    if (!_probeDir)
        _probeDir = probeFolder.Value();
    if (_probeDir->empty())
        return;
    // A set deadline means that WriteProbe has been started. From then on only the clock is looked
    // at, so the probe runs once.
    if (_probeQuitAt) {
        if (Engine::Time::Real() > *_probeQuitAt)
            ZelkW5SystemMenuUi::QuitImmediately(0);
        return;
    }
    // An end is either the characters, with their list come and no fade under way, or one of the
    // two failures.
    const bool hasCharacters = (_current == Screen::Select || _current == Screen::Create) && !_dipping && _charListSeen;
    if (!hasCharacters && !_launchFailShown && !LauncherOnlyShown())
        return;
    // WriteProbe waits 1.5 of these 3 seconds before it writes. The deadline does not depend on
    // it, so the program also quits when writing fails.
    _probeQuitAt = Engine::Time::Real() + secondsToQuit;
    Run(WriteProbe());
}

std::string ZelkW5LoginUi::ProbeReport() const
{
    const auto line = [](std::string_view text) { return Base::Replace(text, "\n", " "); };
    return Base::Json::MakeObject()
        .Set("screen", Base::EnumName(_current))
        .Set("phase", Base::EnumName(_client->Phase))
        .Set("characters", int32_t(_client->Characters.size()))
        .Set("gate", Base::EnumName(_gate))
        .Set("launcherOnly", LauncherOnlyShown())
        .Set("panelEverVisible", _panelEverVisible)
        .Set("failShown", _launchFailShown)
        .Set("modal", line(ModalText()))
        .Set("user", line(_client->config->user))
        .Set("keyLeft", _client->config->HasLaunchKey())
        .Set("envKeyLeft", Application::Environment(Net::ZelkLaunchHandoff::KeyVar).has_value())
        .Write();
}

Engine::Routine ZelkW5LoginUi::WriteProbe()
{
    co_await Engine::Seconds(1.5);    // for what still moves
    // A batch run skips the picture and the wait for the frame's end, but still writes the report.
    if (!Application::IsBatch())
        co_await Engine::EndOfFrame();
    try {
        const Base::Files::Path folder = *_probeDir;
        if (!Application::IsBatch() && Engine::Graphics::CanDraw())
            Base::Files::Write(folder / "launch-probe.png", Engine::Graphics::WindowPicture()->Read().Png(false));
        // The report comes after the picture, so a picture that throws leaves no new report
        // behind.
        const std::string report = ProbeReport();
        Base::Files::Write(folder / "launch-probe.json", report);
        Base::Log::Info("[W5] launcher probe: {0}", report);
    } catch (const std::exception& error) {
        Base::Log::Warning("[W5] launcher probe yazılamadı: {0}", error.what());
    }
}

}
