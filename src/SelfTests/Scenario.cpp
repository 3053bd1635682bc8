#include "SelfTests/Scenario.h"

#include "Base/Clock.h"
#include "Base/EnumName.h"
#include "Base/Files.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Picture.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/Canvas.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Units/ZelkAvatar.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/FastClock.h"
#include "SelfTests/HardStop.h"
#include "UI/Kit/ZelkGameUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Engine::Routine;
using Net::NetPhase;
namespace Application = Engine::Application;

namespace {

constexpr int FrameRate = 60;
constexpr int ShotWidth = 1600, ShotHeight = 1000;    // whatever the window is

struct Known {
    ScenarioSpec Spec;
    Scenario& (*Make)(Engine::Node&);
};

std::vector<Known>& All()
{
    static std::vector<Known> all;
    return all;
}

std::vector<Known> Asked(const std::vector<std::string>& arguments)
{
    std::vector<Known> asked;
    for (const Known& known : All())
        if (std::find(arguments.begin(), arguments.end(), known.Spec.Switch) != arguments.end())
            asked.push_back(known);
    return asked;
}

std::string Folder(std::string_view argument, const char* name)
{
    const auto usual = Application::ProgramFolder().parent_path() / name;
    return std::filesystem::absolute(Application::Argument(argument, usual.string())).string();
}

Json Texts(const auto& lines)
{
    Json all = Json::MakeArray();
    for (const std::string& line : lines)
        all.Add(line);
    return all;
}

}

void Scenario::Add(const ScenarioSpec& spec, Maker maker) { All().push_back({spec, maker}); }
bool Scenario::IsAsked(const std::vector<std::string>& arguments) { return !Asked(arguments).empty(); }

bool Scenario::WantsFastClock(const std::vector<std::string>& arguments)
{
    const std::vector<Known> asked = Asked(arguments);
    return !asked.empty() && !asked[0].Spec.NeedsRealTime && std::ranges::find(arguments, "-zelkRealTime") == arguments.end();
}

std::vector<std::string_view> Scenario::Switches()
{
    std::vector<std::string_view> switches;
    for (const Known& known : All())
        switches.push_back(known.Spec.Switch);
    return switches;
}

void Scenario::Begin()
{
    const std::vector<Known> asked = Asked(Application::Arguments());
    if (asked.empty())
        return;
    if (asked.size() > 1) {    // the first to end would end the others
        Base::Log::Error("{0} and {1}: one self-test at a time", asked[0].Spec.Switch, asked[1].Spec.Switch);
        return Application::QuitNow(1);
    }
    const auto node = Engine::Node::Create(std::string(asked[0].Spec.Switch));
    node->SurviveSceneLoads();
    asked[0].Make(*node).Spec = asked[0].Spec;

    // Pictures and taps are the camera's, so the windows have to be in front of it. They look for that when they are built.
    constexpr float behindNear = 0.1f;
    if (const auto ui = Engine::FindAny<UI::ZelkGameUi>(); ui && ui->canvas)
        if (const auto camera = Engine::Camera::Main())
            ui->canvas->SetCamera(camera, camera->Near + behindNear);
}

static const Engine::StartHook hook("Scenario", Engine::Wave::AfterFirstScene, &Scenario::Begin);

// ---- the run

void Scenario::Start()
{
    constexpr double grace = 60;
    _end = Base::Clock::Seconds() + Spec.MostSeconds;
    HardStop::After(Spec.MostSeconds + grace);
    Run(Play());
}

Routine Scenario::Play()
{
    try {
        Prepare();
        co_await LogIn();
        if (fails.empty())
            co_await Steps();
    } catch (...) {
        Fail("beklenmeyen hata: " + Base::Describe(std::current_exception()));
    }
    Finish();
}

void Scenario::Update()
{
    if (_finished || Base::Clock::Seconds() < _end)
        return;
    Fail(Format("{0} sn içinde bitmedi", Spec.MostSeconds));
    StopAll();
    Finish();
}

/// Somebody closed the program, or the scene, before the end.
void Scenario::Destroyed()
{
    if (_finished)
        return;
    Fail("yarıda kesildi");
    Finish();
}

void Scenario::Prepare()
{
    Engine::Screen::SetTargetFrameRate(FrameRate);
    Engine::Graphics::SkipsFrames = FastClock::Leads();
    _shotFolder = Folder("-zelkShots", "ekran");
    _reportFolder = Folder("-zelkReport", "rapor");

    client = Engine::FindAny<Game::ZelkGameClient>();
    client->input = input = std::make_shared<Game::ZelkScriptedInput>();
    _target = std::make_shared<Engine::RenderTexture>(ShotWidth, ShotHeight, 24, 4);
    client->cam->Target = _target;

    Net::ZelkNetConfig& config = *client->config;
    config.lsHost = Application::Argument("-zelkHost", config.lsHost);
    config.lsPort = Base::ParseInt(Application::Argument("-zelkPort")).value_or(config.lsPort);
    config.user = Application::Argument("-zelkUser", config.user);
    config.passwordMd5 = Application::Argument("-zelkMd5", Application::Environment("ZELK_MD5").value_or(config.passwordMd5));
    client->autoEnterSlot = Base::ParseInt(Application::Argument("-zelkSlot")).value_or(0);
    client->autoCreateName = Application::Argument("-zelkCreate");
}

Routine Scenario::LogIn()
{
    const Net::ZelkNetConfig& config = *client->config;
    Step(Format("bağlan {0}:{1} hesap {2} slot {3}", config.lsHost, config.lsPort, config.user, client->autoEnterSlot));
    client->Connect();
    co_await WaitFor([this] { return InWorld(); }, Spec.LogInSeconds, "oyuna giriş");
}

void Scenario::Finish()
{
    if (std::exchange(_finished, true))
        return;
    const bool passed = fails.empty();
    const auto file = std::filesystem::path(_reportFolder) / Spec.Report;
    const bool isWritten = Base::Guard::Run(Spec.Tag, [&] { Base::Files::Write(file, Report().Write(true)); });
    Base::Log::Info("{0} SONUÇ {1} → {2}", Spec.Tag, passed ? "GEÇTİ" : "BAŞARISIZ", file.string());
    if (client && client->cam)
        client->cam->Target = nullptr;
    UI::ZelkW5SystemMenuUi::QuitImmediately(passed && isWritten ? 0 : 1);
}

Json Scenario::Report() const
{
    Json report = Json::MakeObject();
    report.Set("result", fails.empty() ? "GEÇTİ" : "BAŞARISIZ").Set("fails", Texts(fails));
    if (Spec.HasWarnings)
        report.Set("warnings", Texts(warns));
    for (const auto& [key, value] : _members.Members())
        report.Set(key, value);
    report.Set("shots", Texts(shots)).Set("steps", Texts(steps));
    return report.Set("clientLog", client ? Texts(client->Log) : Json::MakeArray());
}

// ---- what it says

void Scenario::Step(const std::string& text)
{
    steps.push_back(Format("{0:HH:mm:ss.fff} UTC  {1}", Base::DateTime::UtcNow(), text));
    Base::Log::Info("{0} {1}", Spec.Tag, steps.back());
}

void Scenario::Fail(const std::string& text)
{
    fails.push_back(text);
    Step("✘ " + text);
}

void Scenario::Warn(const std::string& text)
{
    warns.push_back(text);
    Step("⚠ " + text);
}

void Scenario::Check(bool ok, const std::string& text)
{
    if (ok)
        Step("✓ " + text);
    else
        Fail(text);
}

void Scenario::AddJson(std::string_view key, Json value) { _members.Set(key, std::move(value)); }

Json Scenario::F(float value) { return std::round(double(value) * 1000) / 1000; }

// ---- what it does

Routine Scenario::WaitFor(std::function<bool()> condition, double timeout, std::string what, bool fail)
{
    const double start = Base::Clock::Seconds();
    while (!condition()) {
        if (client->Phase == NetPhase::Failed) {
            Fail(Format("{0}: ağ hatası ({1})", what, client->PhaseDetail));
            co_return;
        }
        if (Base::Clock::Seconds() - start > timeout) {
            const std::string phase = Spec.TimeoutNamesPhase ? Format(" (durum {0})", Base::EnumName(client->Phase)) : "";
            if (fail)
                Fail(Format("{0}: {1} sn zaman aşımı{2}", what, timeout, phase));
            else
                Step(Format("{0}: {1} sn içinde olmadı", what, timeout));
            co_return;
        }
        co_await Engine::NextFrame();
    }
}

Routine Scenario::Shot(std::string file)
{
    if (Application::IsBatch()) {
        Step("ekran yok, çizim kapalı: " + file);
        co_return;
    }
    client->cam->Target = _target;
    const bool skipped = std::exchange(Engine::Graphics::SkipsFrames, false);
    co_await Engine::EndOfFrame();
    Engine::Graphics::SkipsFrames = skipped;
    const auto path = std::filesystem::path(_shotFolder) / file;
    Base::Files::Write(path, _target->Read().Png(false));
    shots.push_back(path.string());
    Step("ekran: " + path.string());
}

bool Scenario::InWorld() const { return client->InTheWorld() && client->MapLoaded; }

void Scenario::Chat(const std::string& text)
{
    client->SendChat(text, 1);
    Step("sohbet komutu: " + text);
}

}
