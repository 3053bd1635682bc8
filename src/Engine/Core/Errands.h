#pragma once

#include "Engine/Core/Operation.h"
#include "Engine/Core/RunningRoutine.h"

namespace Zelk::Engine {

struct Done {};
using Errand = Task<Done>;    // work without a result

/// Routines of something that is no component, as tasks that others can wait for. They end with it.
class Errands {
public:
    Errands() = default;
    Errands(const Errands&) = delete;
    ~Errands() { StopAll(); }

    Errand Start(Routine routine);    // runs to its first wait at once; what it throws is the task's error
    void StopAll();                   // their tasks fail with Cancelled

private:
    std::vector<std::pair<Ref<RunningRoutine>, Errand>> _running;
};

template <typename T>
Task<T> Succeeded(T value)
{
    const auto task = std::make_shared<Operation<T>>();
    task->Finish(std::move(value));
    return task;
}

template <typename T, typename Error>
Task<T> FailedWith(Error error)
{
    const auto task = std::make_shared<Operation<T>>();
    task->Fail(std::make_exception_ptr(std::move(error)));
    return task;
}

/// `co_await Settled(task);` goes on at once when it is done already. The caller looks at how it went.
template <typename T>
Routine Settled(Task<T> task)
{
    if (!task->Done())
        co_await Finished(task);
}

}
