#pragma once

#include "Engine/Core/Operation.h"

#include <functional>

/// Work for other threads: what takes longer than a frame may, such as reading and decoding files.
namespace Zelk::Engine::Background {

/// `work` runs on another thread; what it returns runs on the main thread, at the beginning of a later frame.
void Run(std::function<std::function<void()>()> work);

template <typename T>
Task<T> Start(std::function<T()> work)
{
    const auto task = std::make_shared<Operation<T>>();
    Run([task, work = std::move(work)]() -> std::function<void()> {
        try {
            return [task, result = work()] { task->Finish(result); };
        } catch (...) {
            return [task, error = std::current_exception()] { task->Fail(error); };
        }
    });
    return task;
}

/// How much of a frame may go into what has come back. Behind a loading screen: High.
enum class Priority { Low = 0, BelowNormal = 1, Normal = 2, High = 4 };
Priority CurrentPriority();
void SetPriority(Priority priority);

/// Kept and given back, nothing more: pixels go to the device with the frame that first shows them.
struct Uploads {
    int SliceMs = 2, BufferMb = 16;
    bool KeepBuffer = false;
};
inline Uploads TextureUploads;

}
