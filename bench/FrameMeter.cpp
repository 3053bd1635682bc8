/*
 * Measures the world's frames in CPU time and allocations of the thread by adding markers to the
 * list of steps. The first marker notes clock and count, the last one stores the differences and
 * calls EndFrame. With ZELK_STEPS set, the steps get markers in front of them too, and a step's
 * cost is the distance from its marker to the next. The destructor takes the markers out and
 * writes the results.
 */
#include "FrameMeter.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/World.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>

using Zelk::Engine::World;

namespace {

constexpr const char *Begins = "The meter begins", *Ends = "The meter ends";
// One count a thread, to match the thread clock: what other threads do is in neither.
thread_local int64_t allocations = 0;

}

// Replaces the global operator for the whole program; the default array form comes through here
// too. At least one byte is requested, since malloc(0) may return null, which would be taken for a
// failure.
void* operator new(size_t bytes)
{
    allocations++;
    if (void* memory = std::malloc(std::max<size_t>(bytes, 1)))
        return memory;
    throw std::bad_alloc();
}

// Has to be free, to match the malloc above; the default sized and array forms end up here as
// well.
void operator delete(void* memory) noexcept { std::free(memory); }

double ThreadMs()
{
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

FrameMeter::FrameMeter()
{
    // The markers hold this, so they mustn't outlive the meter; the destructor removes them.
    World::InsertBefore(World::Steps().front(), Begins, [this] {
        _allocationsBefore = allocations;
        _began = ThreadMs();
    });
    World::InsertBefore(World::Steps().back(), Ends, [this] {
        _allocations += allocations - _allocationsBefore;
        _frames.push_back(ThreadMs() - _began);
        EndFrame();
    });
    if (Zelk::Engine::Application::Environment("ZELK_STEPS"))
        TimeSteps();
}

void FrameMeter::TimeSteps()
{
    const std::vector<std::string> names = World::Steps();
    for (const std::string& name : names)
        if (name != Begins && name != Ends
            && std::ranges::count(names, name) == 1)    // the game has time stamps of its own, all of one name
            _steps.push_back({name});
    // The marker captures the index and looks its step up when it runs, so it holds no pointer
    // into the vector.
    for (size_t i = 0; i < _steps.size(); i++)
        World::InsertBefore(_steps[i].Name, "Before " + _steps[i].Name, [this, i] {
            _steps[i].Began = ThreadMs();
            _steps[i].AllocationsBefore = allocations;
        });
}

/// Comes before the last step, which therefore isn't counted.
void FrameMeter::EndFrame()
{
    // Decided before the loop, which needs it, and before _longest changes at the end: the shares
    // kept in InLongest then all come from the same frame.
    const bool isLongest = _frames.back() > _longest;
    // Gives the last listed step the present moment as its start, so that the one before it has an
    // end. With starts at 1.0, 1.4 and 2.0 ms the first two steps took 0.4 and 0.6.
    if (!_steps.empty())
        _steps.back().Began = ThreadMs(), _steps.back().AllocationsBefore = allocations;
    // Written as i + 1 < size() because size() - 1 would wrap around when there are no steps.
    for (size_t i = 0; i + 1 < _steps.size(); i++) {
        Step& step = _steps[i];
        const double took = _steps[i + 1].Began - step.Began;
        step.Sum += took;
        step.Allocations += _steps[i + 1].AllocationsBefore - step.AllocationsBefore;
        if (isLongest)
            step.InLongest = took;
    }
    if (isLongest)
        _longest = _frames.back();
}

FrameMeter::~FrameMeter()
{
    World::Remove(Begins);
    World::Remove(Ends);
    // One line a frame in the order they ran; the variable's value is the file to write.
    if (const auto file = Zelk::Engine::Application::Environment("ZELK_FRAMES")) {
        std::string text;
        for (const double ms : _frames)
            text += Zelk::Base::Format("{0:0.0000}\n", ms);
        Zelk::Base::Files::Write(*file, text);
    }
    for (const Step& step : _steps) {
        World::Remove("Before " + step.Name);
        std::fprintf(stderr, "%-24s %6.3f ms, in the longest frame %6.2f; %6.2f allocations\n", step.Name.c_str(),
                     step.Sum / double(_frames.size()), step.InLongest, double(step.Allocations) / double(_frames.size()));
    }
}

// The frame time at a given share of the sorted frames: 0 gives the shortest, 1 the longest, and
// 0.95 of 11 frames gives index 9, as 9.5 is cut down. Needs at least one frame and a share from 0
// to 1. It sorts a copy, because _frames has to keep its order for the destructor.
double FrameMeter::MsOfShare(double share) const
{
    std::vector<double> sorted = _frames;
    std::ranges::sort(sorted);
    return sorted[size_t(share * double(sorted.size() - 1))];
}
