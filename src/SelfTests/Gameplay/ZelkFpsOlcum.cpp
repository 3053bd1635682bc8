/*
 * Measures named sections of a run: between Begin and End each frame's duration goes into a list
 * and the memory readings into peaks, and End turns both into one entry of Rapor. Update does the
 * collecting while a section is open and returns at once otherwise. Sections don't overlap, since
 * Begin closes the one still open, and Write does so too before it logs and saves the report. Wake
 * publishes the component as Instance, through which the static calls reach it; without an
 * instance SkipFrames does nothing. A profile of the loop can run along with the section that the
 * command line names.
 */
#include "SelfTests/Gameplay/ZelkFpsOlcum.h"

#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Guard.h"
#include "Base/Log.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Machine.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Quality.h"
#include "Game/Start/ZelkLoopTimer.h"

namespace Zelk::SelfTests {

using namespace Engine;

namespace {

ZelkFpsOrtam Surroundings()
{
    const Machine::Facts machine = Machine::About();
    return {.platform = machine.System,
            .cihaz = machine.Model,
            .gpu = Graphics::About().Name,
            .grafik_api = Graphics::CanDraw() ? "OpenGL" : "Null",
            .kalite = Quality::Levels()[size_t(Quality::Current())].Name,
            .cozunurluk = Base::Format("{0}x{1}", Screen::Width(), Screen::Height()),
            .cpu = machine.Processor,
            .nuvar = Application::BuildId(),    // the engine is built with the game
            .surum = Application::Version(),
            .zaman_utc = Base::Format("{0:yyyy-MM-dd}T{0:HH:mm:ss}Z", Base::DateTime::UtcNow()),
            .vsync = Screen::VerticalSync(),
            .hedef_fps = Screen::TargetFrameRate(),
            .ram_mb = machine.MemoryMb,
            .gpu_mb = 0,    // the device doesn't tell
            .cpu_cekirdek = machine.Cores,
            .yenileme_hz = Screen::Current().Refresh,
            .gelistirme = Application::IsDevelopment()};
}

}

bool ZelkFpsOlcum::Enabled() { return Application::HasArgument("-zelkBuildTest") && Application::Argument(OffArg) != "0"; }

// An instance that is there already is given back whatever the host; a new one needs both the
// switch and a host, and otherwise the unset Instance is returned.
Ref<ZelkFpsOlcum> ZelkFpsOlcum::Ensure(const Ref<Node>& host)
{
    return !Instance && Enabled() && host ? host->Add<ZelkFpsOlcum>() : Instance;
}

void ZelkFpsOlcum::SkipFrames(int32_t n)
{
    // The larger wish wins and they don't add up: with 3 frames still to skip, a call for 2 leaves
    // 3.
    if (Instance)
        Instance->_skip = std::max(Instance->_skip, n);
}

void ZelkFpsOlcum::Log(std::string_view text) { Base::Log::Info("{0} {1}", ZelkFpsHesap::Tag, text); }
// Divides by 1048576, so 3145728 bytes give 3.
float ZelkFpsOlcum::Mb(int64_t bytes) { return bytes < 0 ? -1 : float(bytes) / (1 << 20); }

void ZelkFpsOlcum::Wake()
{
    constexpr size_t usualFrames = 4096;
    Instance = this;
    // Room made ahead keeps the list from growing in the middle of a measured frame; clearing it
    // in Begin keeps this room.
    _frames.reserve(usualFrames);
    Rapor.ortam = Surroundings();
    Log(ZelkFpsHesap::OrtamSatir(Rapor.ortam));
}

void ZelkFpsOlcum::Update()
{
    constexpr double sampleSeconds = 0.5;
    if (!_open)
        return;
    // Reached only with a section open, so a skip asked for between sections is used up by the
    // next one.
    if (_skip > 0)
        _skip--;
    else
        _frames.push_back(Time::UnscaledDelta());
    if (Time::Real() >= _nextSample) {
        // Counted from now and not from the time that was due, so a long frame isn't followed by a
        // row of catching-up samples.
        _nextSample = Time::Real() + sampleSeconds;
        SampleMemory();
    }
}

void ZelkFpsOlcum::SampleMemory()
{
    const Machine::Memory now = Machine::MemoryNow();
    _allocatedMb = std::max(_allocatedMb, Mb(now.Allocated));
    _reservedMb = std::max(_reservedMb, Mb(now.Reserved));
    _residentMb = std::max(_residentMb, Mb(now.Resident));
}

// ---- sections

void ZelkFpsOlcum::Begin(std::string name, Where where)
{
    // Must come before the fields are overwritten, as End still reads the name, the place and the
    // frames of the old section.
    End();
    _open = true;
    _name = std::move(name);
    _where = std::move(where);
    _frames.clear();
    _skip = std::max(_skip, 1);    // the next duration is of a frame that began before the section
    _nextSample = 0;
    // Below any real reading, so the first one becomes the peak; a figure that can't be had stays
    // -1.
    _allocatedMb = _reservedMb = _residentMb = -1;
    SampleMemory();
    // Comes after the name is set, because the name decides whether this section is profiled.
    BeginProfile();
}

std::optional<ZelkFpsBolum> ZelkFpsOlcum::End()
{
    // Clears the flag in the same step, so a second End gives none and adds no second entry to the
    // report.
    if (!std::exchange(_open, false))
        return std::nullopt;
    EndProfile();
    SampleMemory();
    ZelkFpsBolum section = ZelkFpsHesap::Hesapla(_name, _frames);
    section.gc_sayisi = 0;    // nothing collects garbage here, and so there is no such heap to measure either
    section.ayrilmis_mb = _allocatedMb;
    section.rezerve_mb = _reservedMb;
    section.sistem_mb = _residentMb;
    try {
        if (_where)
            std::tie(section.sahne, section.harita) = _where();
    } catch (...) {    // the figures are worth having without the place
    }
    Rapor.bolumler.push_back(section);
    Log(ZelkFpsHesap::Satir(section));
    return section;
}

Routine ZelkFpsOlcum::Measure(std::string name, float seconds, Where where)
{
    Begin(std::move(name), std::move(where));
    // Stops at the first frame at or past the duration, so a section lasts a little longer than
    // asked; with zero seconds or less no frame is waited for.
    for (const double start = Time::Real(); seconds > Time::Real() - start;)
        co_await NextFrame();
    End();
}

std::vector<std::string> ZelkFpsOlcum::Write(const std::string& dir)
{
    End();
    std::vector<std::string> lines{ZelkFpsHesap::OrtamSatir(Rapor.ortam)};
    for (const ZelkFpsBolum& section : Rapor.bolumler)
        lines.push_back(ZelkFpsHesap::Satir(section));
    if (Rapor.bolumler.empty())
        lines.push_back("FPS (ölçülen bölüm yok)");

    if (!dir.empty()) {
        const auto file = std::filesystem::path(dir) / "fps.json";
        // A failed write is only logged, and the caller still gets the lines.
        try {
            Base::Files::Write(file, ZelkFpsHesap::Json(Rapor));
            Log("rapor: " + file.string());
        } catch (...) {
            Log("fps.json yazılamadı: " + Base::Message(std::current_exception()));
        }
    }
    Log("JSON " + ZelkFpsHesap::Json(Rapor, false));
    return lines;
}

// ---- "-zelkGcProfil SECTION=FILE": the file tells in which steps of the frame that section's time went

void ZelkFpsOlcum::BeginProfile()
{
    const std::string asked = Application::Argument("-zelkGcProfil");
    const size_t equals = asked.find('=');
    // Splits at the first equals sign: "town=out=1.txt" profiles the section "town" into
    // "out=1.txt". Without a sign, or with nothing before it, no section is profiled.
    if (equals == 0 || equals == asked.npos || asked.substr(0, equals) != _name)
        return;
    if (!Application::IsDevelopment())
        return Log("GC profili: Profiler yok (geliştirme derlemesi değil)");
    _profileFile = asked.substr(equals + 1);
    Game::ZelkLoopTimer::Install();
    Game::ZelkLoopTimer::ToplaBasla();
    Log("GC profili başladı: " + _name + " → " + *_profileFile);
}

void ZelkFpsOlcum::EndProfile()
{
    constexpr size_t allSteps = 100;
    // Takes the path and clears it at once, so the next section isn't taken for a profiled one.
    const auto file = std::exchange(_profileFile, std::nullopt);
    if (!file)
        return;
    // With no result the file is still written, holding just a line break.
    const std::string steps = Game::ZelkLoopTimer::ToplaBitir(allSteps).value_or("");
    Base::Guard::Run(ZelkFpsHesap::Tag, [&] { Base::Files::Write(*file, steps + "\n"); });
    Log("GC profili bitti");
}

}
