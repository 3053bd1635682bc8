#pragma once

#include "Engine/Core/Operation.h"

#include <functional>

/// Work for other threads: what takes longer than a frame may, such as reading and decoding files.
namespace Zelk::Engine::Background {

/// `work` runs on another thread; what it returns runs on the main thread, at the beginning of a later frame.
void Run(std::function<std::function<void()>()> work);
bool Rests();    // no work runs or waits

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

/// What is started while one of these lives comes before all waiting work of a lower rank. The usual rank is 0.
class Rank {
public:
    explicit Rank(int rank);
    Rank(const Rank&) = delete;
    ~Rank();

private:
    int _before;
};

/// Large textures go to a window's device with at most BufferMb a frame. The rest is only kept and given back.
struct Uploads {
    int SliceMs = 2, BufferMb = 16;
    bool KeepBuffer = false;
};
inline Uploads TextureUploads;

}
