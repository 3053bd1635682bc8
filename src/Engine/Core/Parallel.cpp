/*
 * Shares out a range of items between the calling thread and a few helper threads that sleep
 * between jobs. Run keeps the Job on its own stack, opens places for helpers under the lock, works
 * along, and waits until no helper is still at work before it rethrows a stored failure.
 */
#include "Engine/Core/Parallel.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <thread>

namespace Zelk::Engine::Parallel {

namespace {

constexpr size_t MostHelpers = 7;

struct Job {
    const std::function<void(size_t, size_t)>& Work;
    size_t Count, AtOnce;
    std::atomic<size_t> Next = 0;
    std::exception_ptr Failure;    // under the crew's lock

    bool DoPart()
    {
        // Claims a range that no other thread gets: with Count 10 and AtOnce 4 the calls get 0..4,
        // 4..8 and 8..10; the next reads 12 and stops.
        const size_t first = Next.fetch_add(AtOnce, std::memory_order_relaxed);
        if (first < Count)
            Work(first, std::min(first + AtOnce, Count));
        return first < Count;
    }
};

/// Never destroyed: its threads sleep until the program ends.
class Crew {
public:
    static Crew& Get()
    {
        static Crew& crew = *new Crew();
        return crew;
    }

    void Run(Job& job, size_t helpers)
    {
        {
            const std::lock_guard hold(_lock);
            while (_threads < std::min(helpers, _most)) {
                _threads++;
                std::thread([this] { Help(); }).detach();
            }
            _job = &job;
            _places = std::min(helpers, _threads);
        }
        _called.notify_one();    // each wakes the next
        Do(job);
        std::unique_lock hold(_lock);
        // The job dies with the caller's stack frame, so a helper that wakes late must find no
        // place and leave _job alone.
        _places = 0;    // who hasn't come by now needn't
        _done.wait(hold, [this] { return _working == 0; });
        _job = nullptr;
    }

private:
    void Help()
    {
        std::unique_lock hold(_lock);
        for (;;) {
            _called.wait(hold, [this] { return _places > 0; });
            Job& job = *_job;
            // Counted under the same hold that read _job, so Run can't see zero while a helper is
            // about to begin.
            _working++;
            const bool more = --_places > 0;
            hold.unlock();
            if (more)
                _called.notify_one();
            Do(job);
            hold.lock();
            if (--_working == 0)
                _done.notify_one();
        }
    }

    void Do(Job& job)
    {
        try {
            while (job.DoPart()) {}
        } catch (...) {
            // This thread takes no more parts, the others go on; the last failure stored wins.
            const std::lock_guard hold(_lock);
            job.Failure = std::current_exception();
        }
    }

    // The caller works too: 4 cores give 3 helpers, 16 give 7, and an unknown number (0) gives
    // none.
    const size_t _most = std::clamp<size_t>(std::thread::hardware_concurrency(), 1, MostHelpers + 1) - 1;
    std::mutex _lock;
    std::condition_variable _called, _done;
    Job* _job = nullptr;
    size_t _threads = 0, _places = 0, _working = 0;
};

}

void Run(size_t count, size_t atOnce, const std::function<void(size_t, size_t)>& work)
{
    Job job{.Work = work, .Count = count, .AtOnce = std::max<size_t>(atOnce, 1)};
    const size_t parts = (count + job.AtOnce - 1) / job.AtOnce;
    if (parts > 1)
        Crew::Get().Run(job, parts / 2);    // waking somebody costs about as much as a part
    else if (parts == 1)
        work(0, count);
    if (job.Failure)
        std::rethrow_exception(job.Failure);
}

}
