/*
 * Times frames while the camera circles a view's focus and turns the samples into one JSON object
 * in _benchJson plus one log line. MeasureAll picks the pairs of variant and size, Measure runs
 * one pair, and Apply switches frame cap, sync, quality and interface for that run. What gets
 * changed is registered in a Restores object that Measure undoes before it evaluates the samples,
 * so a variant's settings don't carry over into the next run. IsitmaBekle is a bounded wait for
 * the preloader, between one early measurement and the regular ones.
 */
#include "SelfTests/Graphics/ZelkGrafikCekim.h"
#include "App/FastClock.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Quality.h"
#include "Game/Start/ZelkLoopTimer.h"
#include "Game/Start/ZelkPreload.h"

#include <numeric>

namespace Zelk::Grafik {

using Base::Format;
using Base::Json;
using Engine::Quat;
using Engine::Routine;
using Engine::Vec3;
namespace Preload = Game::ZelkPreload;
namespace Quality = Engine::Quality;
namespace Screen = Engine::Screen;

namespace {

constexpr int32_t Samples = 240;

// The list must be sorted and not empty, and the share below 1. Of 240 samples, 0.5 takes index
// 120 and 0.95 takes index 228.
float AtShare(const std::vector<float>& sorted, double share) { return sorted[size_t(double(sorted.size()) * share)]; }

}

std::string ZelkGrafikCekim::Variant::Text() const
{
    return Format("{0}@{1}{2}", OnScreen ? "ekran" : "rt", FrameCap, Extra.empty() ? "" : "@" + Extra);
}

Routine ZelkGrafikCekim::MeasureAll(View v, std::string tier)
{
    // Exchanging the wait for 0 makes this happen once in a run, ahead of the first measured view
    // and tier.
    if (const float wait = std::exchange(_isitmaBekle, 0); wait > 0) {
        Variant before = _variants[0];
        // Apply knows no setting of this name, so the word only marks the result. It also replaces
        // the variant's own settings, which this run therefore lacks.
        before.Extra = "isitmaOncesi";
        Bellek("ısıtma öncesi");
        co_await Measure(v, tier, _sizes[0], before);
        co_await IsitmaBekle(wait);
        Bellek("ısıtma sonrası");
    }
    // On screen the size comes from the display, so such a variant runs once with an empty Size
    // instead of once for each size asked for.
    for (const Variant& variant : _variants)
        for (const Size size : variant.OnScreen ? std::vector(1, Size()) : _sizes)
            co_await Measure(v, tier, size, variant);
}

/// Its extra text is settings, each a letter with its value: "o0.5@g0".
void ZelkGrafikCekim::Apply(const Variant& variant, SelfTests::Restores& after)
{
    // The captures read the present values here, before the calls below change them.
    after.Later([frames = Screen::TargetFrameRate(), sync = Screen::VerticalSync()] {
        Screen::SetTargetFrameRate(frames);
        Screen::SetVerticalSync(sync);
    });
    Screen::SetTargetFrameRate(variant.FrameCap);
    Screen::SetVerticalSync(0);
    Quality::Settings& quality = Quality::Active();
    after.Keep(quality);
    // "o0.5@g0" splits into "o0.5", which sets the render scale to 0.5, and "g0", which sets the
    // shadow distance to 0. An "o" with an unreadable number leaves the scale as it is.
    for (const std::string_view setting : Base::Split(variant.Extra, '@')) {
        // Keeps setting[0] and substr(1) within range for empty pieces.
        if (setting.size() < 2)
            continue;
        const std::string_view value = setting.substr(1);
        if (setting[0] == 'o')
            quality.RenderScale = Base::ParseFloat(value).value_or(quality.RenderScale);
        else if (setting[0] == 'd')
            quality.DepthTexture = value == "1";
        else if (setting == "g0")
            quality.ShadowDistance = 0;
        else if (setting == "u1")
            for (const auto& hidden : _uiKapali)
                if (hidden) {
                    // Tested again inside, as the canvas may be gone by the time the undo runs.
                    after.Later([hidden] {
                        if (hidden)
                            hidden->SetEnabled(false);
                    });
                    hidden->SetEnabled(true);
                }
    }
}

Routine ZelkGrafikCekim::Measure(View v, std::string tier, Size size, Variant variant)
{
    constexpr int32_t settling = 60;
    constexpr float turn = 0.25f;
    const App::FastClock::RealPace pace;
    SelfTests::Restores after;
    after.Set(_cam, &Engine::Camera::Target,
              variant.OnScreen ? nullptr : std::make_shared<Engine::RenderTexture>(size.Width, size.Height));
    Apply(variant, after);
    // Built after Apply, so that an on-screen label carries the variant's render scale. Off
    // screen, 1280 by 720 with cap 30 and "g0" gives "1280x720@30_g0".
    const std::string label = (variant.OnScreen ? Format("ekran{0}x{1}x{2}", Screen::Width(), Screen::Height(),
                                                         F(Quality::Active().RenderScale).Write())
                                                : Format("{0}x{1}", size.Width, size.Height))
                              + Format("@{0}{1}", variant.FrameCap, variant.Extra.empty() ? "" : "_" + variant.Extra);

    // Place put the camera dist away from the point it looks at, so going dist forward finds that
    // point again.
    const Vec3 before = _cam->MyNode().Position(), pivot = before + _cam->MyNode().Forward() * v.dist;
    co_await Frames(settling);
    std::vector<float> times, device;
    // Reserved ahead, so that no list has to grow during a timed frame.
    times.reserve(Samples);
    device.reserve(Samples);
    Game::ZelkLoopTimer::Install();
    Game::ZelkLoopTimer::ToplaBasla();
    // The yaw grows by 0.25 a frame, from v.yaw + 0.25 to v.yaw + 60 degrees after 240 samples.
    for (int32_t i = 1; i <= Samples; i++) {
        const Quat around = Quat::Euler(v.pitch, v.yaw + turn * float(i), 0);
        _cam->MyNode().SetPosition(pivot - around * Vec3{0, 0, 1} * v.dist);
        _cam->MyNode().SetRotation(around);
        co_await Engine::NextFrame();
        times.push_back(Engine::Time::UnscaledDelta() * 1000);
        device.push_back(Engine::Graphics::Counted().DeviceMs);
    }
    const std::string steps = Game::ZelkLoopTimer::ToplaBitir(8).value_or("");
    _cam->MyNode().SetPosition(before);
    _cam->MyNode().SetRotation(Quat::Euler(v.pitch, v.yaw, 0));
    after.Undo();

    std::ranges::sort(times);
    std::ranges::sort(device);
    const float average = std::accumulate(times.begin(), times.end(), 0.0f) / Samples;
    // The mean of the two longest frames, about one percent of 240; it needs the sorted list.
    // Frames of 50 and 30 ms give 40 ms, which is 25 FPS.
    const float low = (times[Samples - 1] + times[Samples - 2]) / 2;
    const auto longer = [&](float ms) { return int32_t(std::ranges::count_if(times, [ms](float time) { return time > ms; })); };
    _benchJson.Add(Json::MakeObject()
                       .Set("view", v.tag)
                       .Set("tier", tier)
                       .Set("res", label)
                       .Set("avgMs", F(average))
                       .Set("p50Ms", F(AtShare(times, 0.5)))
                       .Set("p95Ms", F(AtShare(times, 0.95)))
                       .Set("maxMs", F(times.back()))
                       .Set("fps", F(1000 / average))
                       .Set("low1Fps", F(1000 / low))
                       .Set("renderMs", F(AtShare(device, 0.5)))
                       .Set("renderP95Ms", F(AtShare(device, 0.95)))
                       .Set("n50", longer(50))
                       .Set("n100", longer(100))
                       .Set("sistem", steps));
    Step(Format("ölçüm {0} {1} {2}: ort {3:0.00} ms ({4:0} FPS), ", v.tag, tier, label, average, 1000 / average)
         + Format("p50 {0:0.0} ms, p95 {1:0.00} ms, %1 düşük {2:0} FPS, en uzun {3:0.0} ms", AtShare(times, 0.5),
                  AtShare(times, 0.95), 1000 / low, times.back())
         + Format(", render iş parçacığı {0:0.0} (p95 {1:0.0}), >50 ms {2}, >100 ms {3} | sistem/kare: {4}", AtShare(device, 0.5),
                  AtShare(device, 0.95), longer(50), longer(100), steps));
}

Routine ZelkGrafikCekim::IsitmaBekle(float enCok)
{
    if (!Preload::Enabled())
        co_return Step("ısıtma: ön yükleme kapalı");
    const double start = Engine::Time::Real();
    // Shared, because after a time-out this routine ends while the one below may still be waiting
    // and will write to the flag later.
    const auto isDone = std::make_shared<bool>(false);
    // The flag is a parameter and not a capture: captures live in the closure, which is gone after
    // this statement, while parameters are kept in the coroutine's own frame.
    Run([](std::shared_ptr<bool> done) -> Routine {
        co_await Preload::Wait();
        *done = true;
    }(isDone));
    while (!*isDone && Engine::Time::Real() - start < enCok)
        co_await Engine::NextFrame();
    Step(Format("ısıtma bekleme: {0:0.0} sn, {1}, ısınan {2}/{3} (efekt {4}/{5}), uzak kuyrukta {6}",
                Engine::Time::Real() - start, *isDone ? "hazır" : "ZAMAN AŞIMI", Preload::WarmHazir(), Preload::WarmCount(),
                Preload::WarmFxHazir(), Preload::WarmFxCount(), Preload::UzakSayisi));
}

}
