#include "FrameMeter.h"

#include "Engine/Core/World.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>

using Zelk::Engine::World;

namespace {

constexpr const char *Begins = "The meter begins", *Ends = "The meter ends";
thread_local int64_t allocations = 0;

}

void* operator new(size_t bytes)
{
    allocations++;
    if (void* memory = std::malloc(std::max<size_t>(bytes, 1)))
        return memory;
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept { std::free(memory); }

double ThreadMs()
{
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

FrameMeter::FrameMeter()
{
    World::InsertBefore(World::Steps().front(), Begins, [this] {
        _allocationsBefore = allocations;
        _began = ThreadMs();
    });
    World::InsertBefore(World::Steps().back(), Ends, [this] {
        _allocations += allocations - _allocationsBefore;
        _frames.push_back(ThreadMs() - _began);
    });
}

FrameMeter::~FrameMeter()
{
    World::Remove(Begins);
    World::Remove(Ends);
}

double FrameMeter::MsOfShare(double share) const
{
    std::vector<double> sorted = _frames;
    std::ranges::sort(sorted);
    return sorted[size_t(share * double(sorted.size() - 1))];
}
