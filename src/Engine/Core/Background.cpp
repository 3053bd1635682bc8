#include "Engine/Core/Background.h"

#include "Base/Clock.h"
#include "Base/Random.h"
#include "Engine/Core/World.h"

#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

namespace Zelk::Engine::Background {

namespace {

constexpr unsigned MostThreads = 4;
thread_local int currentRank = 0;

/// Never destroyed: at the program's end a thread may still be reading a file.
class Crew {
public:
    static Crew& Get()
    {
        static Crew& crew = *new Crew();
        return crew;
    }

    void Add(std::function<std::function<void()>()> work)
    {
        const std::lock_guard hold(_lock);
        _waiting.emplace(currentRank, Job{Base::Random::RunHasNumber() ? ++_latest : 0, std::move(work)});
        if (_idle < _waiting.size() && _threads < std::clamp(std::thread::hardware_concurrency(), 2u, MostThreads + 1) - 1) {
            _threads++;
            std::thread([this] { Work(); }).detach();
        }
        _added.notify_one();
    }

    int64_t Latest()
    {
        const std::lock_guard hold(_lock);
        return _latest;
    }

    std::function<void()> TakeResult(int64_t latest)    // of a job up to that one; empty when there is none
    {
        const std::lock_guard hold(_lock);
        if (_results.empty() || _results.begin()->first > latest)
            return {};
        return std::move(_results.extract(_results.begin()).mapped());
    }

    bool Rests()
    {
        const std::lock_guard hold(_lock);
        return _waiting.empty() && _idle == _threads;
    }

private:
    struct Job {
        int64_t Number;
        std::function<std::function<void()>()> Work;
    };

    void Work()
    {
        std::unique_lock hold(_lock);
        for (;;) {
            _idle++;
            _added.wait(hold, [this] { return !_waiting.empty(); });
            _idle--;
            Job job = std::move(_waiting.extract(_waiting.begin()).mapped());
            hold.unlock();
            std::function<void()> result;
            Base::Guard::Run("Background", [&] { result = job.Work(); });
            job.Work = nullptr;
            hold.lock();
            if (result)
                _results.emplace(job.Number, std::move(result));
        }
    }

    std::mutex _lock;
    std::condition_variable _added;
    std::multimap<int, Job, std::greater<>> _waiting;          // by rank, then as it came
    std::multimap<int64_t, std::function<void()>> _results;    // by the job's number, then as they came
    int64_t _latest = 0;
    size_t _idle = 0;
    unsigned _threads = 0;
};

Priority priority = Priority::Normal;

double SecondsPerFrame()
{
    switch (priority) {
    case Priority::Low: return 0.001;
    case Priority::BelowNormal: return 0.002;
    case Priority::Normal: return 0.004;
    case Priority::High: break;
    }
    return 0.02;
}

/// Players get each result as soon as it's there. In a run that can be had again they come in the order in which the work was given,
/// and what a result starts comes in a later frame: so it isn't chance which thread was quicker.
void Deliver()
{
    const int64_t latest = Crew::Get().Latest();
    const Base::Clock::Stopwatch watch;
    do {
        const std::function<void()> result = Crew::Get().TakeResult(latest);
        if (!result)
            return;
        Base::Guard::Run("Background", result);
    } while (watch.Elapsed() < SecondsPerFrame());
}

const FrameStep step("Ui events", "Results of the background", {}, &Deliver);

}

void Run(std::function<std::function<void()>()> work) { Crew::Get().Add(std::move(work)); }
bool Rests() { return Crew::Get().Rests(); }
Rank::Rank(int rank) : _before(std::exchange(currentRank, rank)) {}
Rank::~Rank() { currentRank = _before; }
Priority CurrentPriority() { return priority; }
void SetPriority(Priority chosen) { priority = chosen; }

}
