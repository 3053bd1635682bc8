/*
 * Records frame rates for named sections and for a settled stretch in town. Without a recorder the
 * measuring calls do nothing, so callers need no check of their own. The place is passed as a
 * callback, so it can be asked for again after the scene has changed; it captures this, so the
 * scenario must outlive the recording.
 */
#include "SelfTests/Smoke/ZelkBuildSmokeTest.h"

#include "Base/Clock.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Gameplay/ZelkFpsOlcum.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Clock::Stopwatch;
using Engine::Routine;

std::pair<int32_t, std::string> ZelkBuildSmokeTest::Where() const
{
    return client ? std::pair(client->SceneId, client->MapName) : std::pair(-1, std::string());
}

void ZelkBuildSmokeTest::BeginSection(const std::string& name)
{
    if (!_fps)
        return;
    // The pace object is made before Begin and dropped after End, so it covers the whole section.
    _pace.emplace();
    _fps->Begin(name, [this] { return Where(); });
}

void ZelkBuildSmokeTest::EndSection()
{
    if (_fps)
        _fps->End();
    _pace.reset();
}

Routine ZelkBuildSmokeTest::Measure(std::string name, float seconds)
{
    if (!_fps)
        co_return;
    const App::FastClock::RealPace pace;
    co_await _fps->Measure(name, seconds, [this] { return Where(); });
}

Routine ZelkBuildSmokeTest::MeasureTown()
{
    constexpr double calm = 4, longest = 25;    // seconds in which the same NPCs are there; to wait for that
    const int32_t scene = IntArg("-zelkFpsSehirSahne", UsualTown);
    if (client->SceneId != scene)
        co_await Jump(scene, 90, Format("FPS: sahne {0}'e geçiş", scene), Soft);
    if (client->SceneId != scene || !InWorld())
        co_return Warn(Format("FPS: sahne {0}'e geçilemedi (şehir ölçümü yok)", scene));

    size_t npcs = client->Npcs.Count();
    // The exchange stores the new count and returns the old one, so 12 and then 13 NPCs restart
    // the 4 s of calm; 25 s in all end the wait even if the number keeps changing.
    for (Stopwatch all, unchanged; unchanged.Elapsed() < calm && all.Elapsed() < longest; co_await Engine::NextFrame())
        if (std::exchange(npcs, client->Npcs.Count()) != client->Npcs.Count())
            unchanged.Restart();
    co_await Engine::RealSeconds(1);
    Step(Format("FPS: sahne {0} → {1}, NPC {2}, başka oyuncu {3}", scene, client->MapName, client->Npcs.Count(),
                client->Others.Count()));
    co_await Measure(scene == UsualTown ? "jiangdu" : Format("sehir_s{0}", scene), FloatArg("-zelkFpsSehirSn", 15));
}

}
