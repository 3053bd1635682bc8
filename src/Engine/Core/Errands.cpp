/*
 * Runs routines in the World and gives each a task that tells how it went. Finished pairs are
 * swept out at the next start, not when they finish.
 */
#include "Engine/Core/Errands.h"

#include "Engine/Core/World.h"

namespace Zelk::Engine {

namespace {

Routine Carry(Routine routine, Errand task)
{
    std::exception_ptr error;
    try {
        co_await std::move(routine);
    } catch (...) {
        error = std::current_exception();
    }
    error ? task->Fail(error) : task->Finish({});
}

}

Errand Errands::Start(Routine routine)
{
    std::erase_if(_running, [](const auto& each) { return each.second->Done(); });
    const Errand task = std::make_shared<Operation<Done>>();
    const Ref<RunningRoutine> running = World::Run(Carry(std::move(routine), task));
    // The routine has already run to its first wait and may be through.
    if (!task->Done())
        _running.emplace_back(running, task);
    return task;
}

void Errands::StopAll()
{
    // The list is emptied first, so whatever a failing task sets off doesn't change the one being
    // walked.
    for (const auto& [routine, task] : std::exchange(_running, {})) {
        if (routine)
            routine->Stop();
        if (!task->Done())
            task->Fail(std::make_exception_ptr(Base::Cancelled("given up")));
    }
}

}
