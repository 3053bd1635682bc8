/*
 * Measures loading times in one unattended run and leaves the results in the log. The start hook
 * calls Boot, which launches FindClient when the switch is given; that waits for a client and
 * hands it to Run. Run goes through login frames, maps and effects strictly one after another, so
 * that the measurements do not overlap, then logs a summary line and quits the program. TimeMap
 * and TimeEffect append their short results to the list that Run owns. The small switch readers at
 * the end serve callers outside this run too.
 */
#include "SelfTests/Gameplay/A3Olcum.h"

#include "Base/Clock.h"
#include "Base/EnumName.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Start/ZelkPreload.h"
#include "Presentation/Fx/ZelkFx.h"
#include "SelfTests/Scenario.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests::A3Olcum {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Background::Priority;
namespace Application = Engine::Application;
namespace Preload = Game::ZelkPreload;
namespace Time = Engine::Time;

namespace {

using Client = Engine::Ref<Game::ZelkGameClient>;
using Summary = std::vector<std::string>;

// Constructed during static initialisation, so Boot is hooked into every start of the program and
// returns at once when the switch is absent.
const Engine::StartHook a3OlcumHook("A3Olcum", Engine::Wave::AfterFirstScene, &Boot);

std::string PriorityNow() { return Base::EnumName(Engine::Background::CurrentPriority()); }

Routine FindClient(float wait)
{
    // Looks are counted in frames: 1200 of them are about 20 seconds at 60 frames a second. The
    // exit code 2 tells a missing client from the normal end, which is 0.
    constexpr int32_t mostLooks = 1200, noClient = 2;
    Client client;
    for (int32_t look = 0; look < mostLooks; look++, co_await NextFrame())
        if (client = Engine::FindAny<Game::ZelkGameClient>(); client && client->ui)
            break;
    if (client) {
        client->Run(Run(client, wait));
    } else {
        L("istemci yok");
        Application::Quit(noClient);
    }
}

// The limit is a reading of the real-time clock, not a duration. With a limit of 20 and a client
// that is ready at 8, twelve seconds are measured. If the moment has passed already, no frame is
// counted and nothing is logged.
Routine TimeFrames(float until)
{
    constexpr float longFrame = 0.05f;
    const double start = Time::Real();
    int32_t frames = 0, longFrames = 0;
    float longest = 0;
    while (Time::Real() < until) {
        co_await NextFrame();
        frames++;
        longest = std::max(longest, Time::UnscaledDelta());
        // Adds 1 for each frame longer than 50 ms, as the comparison converts to 0 or 1.
        longFrames += Time::UnscaledDelta() > longFrame;
    }
    // The average divides by at least 0.01 seconds, so a very short wait cannot divide by zero.
    // 600 frames in 12 seconds give 50.
    if (frames > 0)
        L(Format("giriş bekleme: {0} kare, ort {1:0} fps, en uzun {2:0} ms, >50 ms {3} kare; öncelik {4}; "
                 "ısınan {5}/{6} (efekt {7}/{8})",
                 frames, float(frames) / std::max(float(Time::Real() - start), 0.01f), longest * 1000, longFrames, PriorityNow(),
                 Preload::WarmHazir(), Preload::WarmCount(), Preload::WarmFxHazir(), Preload::WarmFxCount()));
}

// The summary is passed by pointer into a coroutine. That holds because Run owns the list and
// awaits this routine before going on.
Routine TimeMap(Client client, int32_t id, Summary* summary)
{
    const Base::Clock::Stopwatch watch;
    const int64_t firstFrame = Time::Frame();
    L(Format("harita {0} başladı", id));
    co_await client->LoadMapThenAck(id);
    // Read before anything is logged, so neither the log line nor the pause at the end counts as
    // loading time.
    const double seconds = watch.Elapsed();
    L(Format("harita {0} {1} yükleme ekranı {2:0.00} sn, {3} kare, yüklendi {4}; {5}", id, client->MapName, seconds,
             Time::Frame() - firstFrame, client->MapLoaded, Icerik::ZelkIcerik::Summary()));
    summary->push_back(Format("{0}:{1}={2:0.00}", id, client->MapName, seconds));
    // A pause between maps, so that work trailing after one load weighs less on the next
    // measurement.
    co_await Engine::RealSeconds(3);
}

Routine TimeEffect(int32_t id, Summary* summary)
{
    constexpr double longest = 15;
    const Base::Clock::Stopwatch watch;
    // The wait gives up after 15 seconds. The summary then shows about 15000 ms like any slow
    // effect, and only the readiness in the log line tells the two apart.
    co_await Scenario::Await([id] { return Fx::ZelkFx::Hazir(id); }, longest);
    const double ms = watch.Elapsed() * 1000;
    L(Format("ilk efekt {0}: {1:0} ms, hazır {2}", id, ms, Fx::ZelkFx::Hazir(id)));
    summary->push_back(Format("fx{0}={1:0}ms", id, ms));
    co_await Engine::RealSeconds(0.5);
}

}

void Boot()
{
    // Arg has a fallback here, so its result can be dereferenced. A value that is not a number
    // becomes 0, which skips the login measurement.
    if (Bayrak(Switch))
        Engine::World::Run(FindClient(Base::ParseFloat(*Arg(Switch, "0")).value_or(0)));
}

Routine Run(Client client, float wait)
{
    constexpr int32_t usualEffects = 6;
    L(Format("istemci hazır; bekleme {0:0} sn (giriş / seçim), öncelik {1}, ısıtma sonra {2}", wait, PriorityNow(),
             Bayrak("-zelkA3IsitmaSonra")));
    co_await TimeFrames(wait);
    // Puts the client into the in-world phase by hand, since no server is there to announce it. It
    // comes after the login frames and before the first map.
    client->InjectNet(Net::PhaseEvent{Net::NetPhase::InWorld, "A3 ölçüm"});

    Summary summary;
    // By default map 1 is loaded twice with map 4 in between, which lets a first load be compared
    // with a repeated one. Entries that are not numbers are skipped.
    const std::string maps = *Arg("-zelkA3Haritalar", "31,1,4,1");
    for (const std::string_view map : Base::Split(maps, ','))
        if (const auto id = Base::ParseInt(map))
            co_await TimeMap(client, *id, &summary);
    const int32_t effects = Scenario::IntArg("-zelkA4EfektSayisi", usualEffects);
    // A negative count is raised to 0 before the conversion to size_t, where it would otherwise
    // wrap round to a huge number.
    for (const int32_t id : Preload::YuklenmemisSinifFx(size_t(std::max(effects, 0))))
        co_await TimeEffect(id, &summary);

    L(Format("ÖZET {0} | ön yükleme bitti {1}, ısıtma {2}/{3}, efekt {4}/{5}", Base::Join(summary, " "), Preload::Done(),
             Preload::WarmHazir(), Preload::WarmCount(), Preload::WarmFxHazir(), Preload::WarmFxCount()));
    UI::ZelkW5SystemMenuUi::QuitImmediately(0);
}

void L(const std::string& text) { Base::Log::Info("[ZELK-A3OLCUM] t {0:0.00} {1}", Time::Real(), text); }

// ---- switches

const std::vector<std::string>& Args() { return Application::Arguments(); }
bool Bayrak(std::string_view name) { return Application::HasArgument(name); }

std::optional<std::string> Arg(std::string_view name, std::optional<std::string> otherwise)
{
    const auto found = std::ranges::find(Args(), name);
    // The distance to the end is 0 when the name is missing and 1 when it comes last. Only a
    // larger one leaves a value behind it: in "-a -b 5", "-b" is 2 from the end and yields "5".
    return Args().end() - found > 1 ? found[1] : otherwise;
}

Priority OnOncelik(Priority otherwise) { return Preload::AskedPriority(otherwise); }

}
