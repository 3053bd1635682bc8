/*
 * Measures how long each map takes to load and how evenly the frames come afterwards, and logs a
 * line about it. Boot puts the probe on a node that outlives scene changes. Update then follows
 * the client's MapLoaded: while it is false MeasureLoad gathers the load, its turn to true opens a
 * stretch of play, and MeasurePlay collects frame times until WindowSeconds have passed or the
 * next load cuts in. Both endings go through Report.
 */
#include "Game/Start/ZelkFrameProbe.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Start/ZelkLoopTimer.h"

#include <numeric>

namespace Zelk::Game {

using namespace Engine;
using Net::NetPhase;

namespace {

const StartHook frameProbeHook("ZelkFrameProbe", Wave::AfterFirstScene, &ZelkFrameProbe::Boot);
bool withoutVerticalSync = false;

/// Frames a second over five seconds each; the first and the lowest. Play that is shorter counts as a whole.
struct Rates {
    double First = 0, Worst = 0;

    explicit Rates(const std::vector<float>& frames, double average)
    {
        constexpr double Span = 5;
        double seconds = 0;
        int count = 0;
        // Ten frames of 0.5 s fill a span and give 2 frames a second. A rest shorter than five
        // seconds at the end is left out.
        for (const float frame : frames) {
            seconds += frame;
            count++;
            if (seconds < Span)
                continue;
            const double rate = count / seconds;
            First = First > 0 ? First : rate;
            Worst = Worst > 0 ? std::min(Worst, rate) : rate;
            seconds = count = 0;
        }
        // Still zero when no span was filled, so the average stands in for both.
        if (First == 0)
            First = Worst = average;
    }
};

}

const Base::Switch frameProbe("-zelkKareOlcum", "0: nobody measures the frames", "0");
const Base::Switch longFrame("-zelkUzunKare", "from how long on a frame is told in the log", "MILLISECONDS");
const Base::Switch verticalSync("-zelkVSync", "0: frames don't wait for the display", "0");

void ZelkFrameProbe::Boot()
{
    if (Application::IsBatch() || Application::IsEditor() || frameProbe.Value() == "0" || FindAny<ZelkFrameProbe>())
        return;
    // The switch is in milliseconds and the timer in seconds: 250 becomes 0.25. What is no number,
    // or not above zero, leaves the timer's own limit.
    if (const auto ms = Base::ParseFloat(longFrame.Value()); ms && *ms > 0)
        ZelkLoopTimer::LongFrameSeconds = *ms / 1000;
    ZelkLoopTimer::Install();
    withoutVerticalSync = verticalSync.Value() == "0";
    const Ref<Node> node = Node::Create("ZelkFrameProbe");
    node->SurviveSceneLoads();
    node->Add<ZelkFrameProbe>();
}

void ZelkFrameProbe::Update()
{
    // Looked at in every frame, so that vertical sync is switched off again when something turns
    // it on later.
    if (withoutVerticalSync && Screen::VerticalSync() != 0) {
        Screen::SetVerticalSync(0);
        Screen::SetTargetFrameRate(-1);
    }
    if (!_client) {
        if (Time::Unscaled() < _nextFind)
            return;
        // Searches for the client at most once a second, in unscaled time.
        _nextFind = Time::Unscaled() + 1;
        _client = FindAny<ZelkGameClient>();
        if (!_client)
            return;
        _wasLoaded = _client->MapLoaded;
    }
    const float seconds = Time::UnscaledDelta();
    const bool loaded = _client->MapLoaded;
    const bool wasLoaded = std::exchange(_wasLoaded, loaded);
    if (!loaded)
        MeasureLoad(*_client, seconds);
    // Goes on only in the frame in which a load that was being measured ends. That frame counts
    // neither for the load nor for the play.
    if (!loaded || wasLoaded || !_loading)
        return MeasurePlay(seconds);

    // The map is there.
    _loading = false;
    _playing = true;
    _playStart = Time::Real();
    _scene = _client->SceneId;
    _map = _client->MapName;
    _frames.clear();
}

// The first frame of a load only sets the start; counting begins with the next one.
void ZelkFrameProbe::MeasureLoad(const ZelkGameClient& client, float frameSeconds)
{
    if (_loading) {
        _loadFrames++;
        _loadWorst = std::max(_loadWorst, frameSeconds);
    } else if (client.Phase == NetPhase::LoadingScene || client.Phase == NetPhase::InWorld) {
        // Must come before the load's values are reset, because Report still prints those of the
        // map being left.
        if (_playing)
            Report(true);
        _loading = true;
        _loadStart = Time::Real();
        _loadWorst = 0;
        _loadFrames = 0;
    }
}

void ZelkFrameProbe::MeasurePlay(float frameSeconds)
{
    if (!_playing)
        return;
    _frames.push_back(frameSeconds);
    if (Time::Real() - _playStart >= WindowSeconds)
        Report(false);
}

void ZelkFrameProbe::Report(bool cut)
{
    // Cleared before the early return, so that the stretch ends even when there is nothing to
    // report.
    _playing = false;
    if (_frames.empty() || !_client)
        return;
    const size_t count = _frames.size();
    const double sum = std::accumulate(_frames.begin(), _frames.end(), 0.0), average = double(count) / sum;
    // Needs the frames in the order they were played, so it comes before the sorting.
    const Rates rates(_frames, average);
    std::sort(_frames.begin(), _frames.end());
    const auto longerThan = [&](float seconds) {
        // Relies on the sorted order and counts only what is strictly longer: of 0.05, 0.1 and 0.2
        // s, one frame is longer than 0.1.
        return _frames.end() - std::upper_bound(_frames.begin(), _frames.end(), seconds);
    };
    // With 50 frames the index is 47, the 48th shortest frame.
    const float p95 = _frames[std::min(count - 1, size_t(double(count) * 0.95))];
    Base::Log::Info(
        "[ZELK-KARE] sahne {0} {1}: yukleme {2:0.00} sn ({3} kare, en uzun {4:0} ms) | sonra {5:0.0} sn{6}: ort {7:0.0} fps, "
        "ilk 5 sn {8:0.0}, en kotu 5 sn {9:0.0}, p95 {10:0.0} ms, en uzun {11:0} ms, >100 ms {12} kare, >1 s {13} kare",
        _scene, _map, _playStart - _loadStart, _loadFrames, _loadWorst * 1000, sum, cut ? " (yeni yuklemeyle kesildi)" : "",
        average, rates.First, rates.Worst, p95 * 1000, _frames.back() * 1000, longerThan(0.1f), longerThan(1));
}

}
