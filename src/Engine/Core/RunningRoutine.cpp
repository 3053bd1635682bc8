#include "Engine/Core/RunningRoutine.h"

#include "Base/TypeName.h"
#include "Engine/Core/Component.h"
#include "Engine/Core/World.h"

#include <memory>
#include <string>
#include <vector>

namespace Zelk::Engine {

namespace {
std::vector<std::unique_ptr<RunningRoutine>> running;
bool anyOver = false;
}

Ref<RunningRoutine> RunningRoutine::Start(Component* owner, Routine routine)
{
    RunningRoutine& started = *running.emplace_back(new RunningRoutine(owner, std::move(routine)));
    started.Step(false);
    return &started;
}

void RunningRoutine::Stop()
{
    _over = true;
    if (!_stepping)
        End();
}

/// The clean-up may start and stop other routines, so nothing leaves the list before all have been stepped.
void RunningRoutine::End()
{
    EndLife();
    anyOver = true;
    _routine = {};
}

/// The guard covers the routine's condition too: a routine that throws is over.
void RunningRoutine::Step(bool endOfFrame)
{
    _stepping = true;
    try {
        if (_routine.Done() || (_routine.Waiting().Over(World::Now(), endOfFrame) && !_routine.Step(World::Now())))
            _over = true;
    } catch (...) {
        _over = true;
        Base::Guard::Caught(_owner ? std::string(Base::TypeNameOf(*_owner)) + " routine" : "routine");
    }
    _stepping = false;
    if (_over)
        End();
}

void RunningRoutine::StepAll(bool endOfFrame)
{
    const size_t count = running.size();    // those that start meanwhile have had their first step
    for (size_t i = 0; i < count; i++)
        if (!running[i]->_over)
            running[i]->Step(endOfFrame);
    if (std::exchange(anyOver, false))
        std::erase_if(running, [](const auto& each) { return each->_over; });
}

void RunningRoutine::StopAll(const Component* owner)
{
    const size_t count = running.size();
    for (size_t i = 0; i < count; i++)
        if (running[i]->_owner == owner && !running[i]->_over)
            running[i]->Stop();
}

void RunningRoutine::StopEveryone()
{
    for (size_t i = 0; i < running.size(); i++)
        if (!running[i]->_over)
            running[i]->Stop();
}

}
