/*
 * Splits each frame of the main loop into the engine's steps and logs a frame that ran long, with
 * the steps that took most of it. Install puts a hook before every step: the one before the first
 * is FrameBoundary, which closes the last frame and opens the next, and the others only stamp the
 * time. A step's length is the gap to the next stamp. Stamps, marks and sums are globals without a
 * lock, shared by the hooks, Mark and the averages of ToplaBasla and ToplaBitir.
 */
#include "Game/Start/ZelkLoopTimer.h"

#include "Base/Clock.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"

#include <cstdio>
#include <cstring>

#include <fcntl.h>
#include <sys/resource.h>
#include <unistd.h>

namespace Zelk::Game {

using namespace Engine;
using Base::Log::Info;

namespace {

constexpr double TickMs = 1e-6;    // ticks are nanoseconds
constexpr const char* LoadLabel = "Assets.Load";

std::vector<std::string> names;
std::vector<int64_t> stamps;    // when each step last began; 0: never

int32_t frame = 0;
int64_t frameStart = 0;    // 0: there was none
std::vector<std::string> marks;

std::vector<double> sums;    // milliseconds a step, since the window was opened
int32_t summedFrames = 0;
bool summing = false;

/// What the allocator had to ask the system for.
struct Memory {
    int64_t Requests = 0;    // pages touched for the first time
    int64_t Bytes = 0;

    static Memory Now()
    {
        // Opened once and kept. pread at offset 0 reads the figures afresh each time, without a
        // seek.
        static const int file = ::open("/proc/self/statm", O_RDONLY | O_CLOEXEC);
        char text[128] = "";
        long long pages = 0;
        // The first number is skipped and the second, the resident pages, is taken. A failed read
        // leaves 0.
        if (::pread(file, text, sizeof text - 1, 0) > 0)
            std::sscanf(text, "%*d %lld", &pages);
        rusage usage{};
        ::getrusage(RUSAGE_SELF, &usage);
        return {usage.ru_minflt, pages * ::sysconf(_SC_PAGESIZE)};
    }
} memoryAtStart;

double StepMs(size_t step, int64_t frameEnd)
{
    // Stamps are not cleared between frames. If the next step did not run, its stamp is older than
    // this one and the step counts as 0, not as a negative time. Stamps at 5,000,000 and
    // 17,000,000 give 12 ms.
    const int64_t begun = stamps[step], next = step + 1 < stamps.size() ? stamps[step + 1] : frameEnd;
    return begun == 0 || next < begun ? 0 : TickMs * double(next - begun);    // some did not run in this frame
}

/// "Cameras 210, Layout 12": the dearest first.
std::string Dearest(const std::vector<double>& ms, size_t most, double least, std::string_view style)
{
    // Sorts indexes and not the times, so that each still finds its name. Equal times keep the
    // order of the loop.
    std::vector<size_t> order(ms.size());
    for (size_t i = 0; i < order.size(); i++)
        order[i] = i;
    std::stable_sort(order.begin(), order.end(), [&](size_t a, size_t b) { return ms[a] > ms[b]; });
    std::vector<std::string> parts;
    for (const size_t step : order)
        if (parts.size() < most && ms[step] >= least)
            parts.push_back(names[step] + " " + Base::ToText(ms[step], style));
    return Base::Join(parts, ", ");
}

// Reads the stamps of the frame that has just ended, so it must run before FrameBoundary
// overwrites the first of them.
void Report(int64_t now, double total)
{
    std::vector<double> ms;
    for (size_t i = 0; i < stamps.size(); i++)
        ms.push_back(StepMs(i, now));
    const Memory memory = Memory::Now();
    constexpr double MiB = 1 << 20;
    Info("{0}",
         Base::Format("[ZELK-UZUN] kare {0} {1:0} ms (t {2:0.00}): {3} | gc +{4} bellek {5:+0.0;-0.0} MB{6}", frame, total,
                      Time::Real(), Dearest(ms, 6, 1, "0"), memory.Requests - memoryAtStart.Requests,
                      double(memory.Bytes - memoryAtStart.Bytes) / MiB, marks.empty() ? "" : " | " + Base::Join(marks, ", ")));
}

void FrameBoundary()
{
    constexpr int32_t looksEvery = 16;    // at the memory: that takes 10 us, and short frames change little of it
    const int64_t now = ZelkLoopTimer::Now();
    // Frames 0, 16, 32 and so on look, and so does one after a long frame. The growth in a report
    // may therefore have gathered over several frames.
    bool looks = frame % looksEvery == 0;
    if (frameStart != 0) {
        const double length = TickMs * double(now - frameStart);
        if (length >= double(ZelkLoopTimer::LongFrameSeconds) * 1000) {
            Report(now, length);
            looks = true;
        }
        if (summing) {
            for (size_t i = 0; i < stamps.size(); i++)
                sums[i] += StepMs(i, now);
            summedFrames++;
        }
    }
    // One instant ends the old frame and begins both the new one and its first step, so no time
    // falls between them.
    frameStart = stamps[0] = now;
    frame++;
    if (looks)
        memoryAtStart = Memory::Now();
    marks.clear();
}

}

void ZelkLoopTimer::Install()
{
    if (std::exchange(Installed, true))
        return;
    // Taken before the hooks go in, so only the engine's own steps are listed.
    names = Engine::World::Steps();
    stamps.assign(names.size(), 0);
    frameStart = 0;
    Engine::World::InsertBefore(names[0], "ZelkLoopTimer", &FrameBoundary);
    // From 1, since FrameBoundary stamps step 0 itself.
    for (size_t i = 1; i < names.size(); i++)
        Engine::World::InsertBefore(names[i], "ZelkLoopTimer", [i] { stamps[i] = Now(); });
    Info("[ZELK-UZUN] kare zamanlayici kuruldu: {0} sistem, esik {1:0} ms", names.size(), LongFrameSeconds * 1000);
}

int64_t ZelkLoopTimer::Now() { return Base::Clock::Read().Nanoseconds; }
double ZelkLoopTimer::MsSince(int64_t t0) { return TickMs * double(Now() - t0); }

void ZelkLoopTimer::Mark(std::string_view what, double ms)
{
    constexpr size_t Most = 24;
    // Without the hooks nothing would empty the marks, so none are kept until Install has run.
    if (Installed && ms >= TrifleMs && marks.size() < Most)
        marks.push_back(Base::Format("{0} {1:0}", what, ms));
}

void ZelkLoopTimer::Detail::Loaded(std::string_view path, double ms)
{
    constexpr double WorthALine = 50;
    // A load of 30 ms is only marked for a long frame's report; one of 60 ms also gets its own
    // line below, however long the frame.
    Mark(Base::Format("{0} {1}", LoadLabel, path), ms);
    if (ms >= WorthALine && !Application::IsBatch())
        Info("[ZELK-UZUN] {0} {1}: {2:0} ms (kare {3})", LoadLabel, path, ms, frame);
}

void ZelkLoopTimer::ToplaBasla()
{
    if (!Installed)
        return;
    sums.assign(stamps.size(), 0);
    summedFrames = 0;
    summing = true;
}

std::optional<std::string> ZelkLoopTimer::ToplaBitir(size_t top)
{
    summing = false;
    if (summedFrames == 0)
        return std::nullopt;
    std::vector<double> averages;
    // Divided by all frames of the window, also those in which the step did not run.
    for (const double sum : sums)
        averages.push_back(sum / summedFrames);
    return Dearest(averages, top, 0.05, "0.0");
}

}
