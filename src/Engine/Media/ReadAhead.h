#pragma once

#include <condition_variable>
#include <deque>
#include <exception>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>

namespace Zelk::Engine {

/// Pieces that a thread of its own makes ahead, a few at a time, taken in their order. Its headers are costly: for sources only.
template <typename T>
class ReadAhead {
public:
    /// `next` runs on that thread, and gives none at the end.
    ReadAhead(size_t most, std::function<std::optional<T>()> next)
        : _most(most), _next(std::move(next)), _thread([this] { Work(); })
    {}
    ReadAhead(const ReadAhead&) = delete;
    ~ReadAhead()    // waits for the piece that is being made
    {
        {
            const std::lock_guard hold(_lock);
            _left = true;
        }
        _changed.notify_all();
        _thread.join();
    }

    // Both throw what `next` has thrown, in the place of the piece.
    std::optional<T> Take() { return Take(false); }    // none: it isn't ready, or there are no more
    std::optional<T> Wait() { return Take(true); }     // none: there are no more

private:
    std::optional<T> Take(bool wait)
    {
        std::unique_lock hold(_lock);
        if (wait)
            _changed.wait(hold, [this] { return !_ready.empty() || _over; });
        if (_ready.empty()) {
            if (const std::exception_ptr failure = std::exchange(_failure, nullptr))
                std::rethrow_exception(failure);
            return std::nullopt;
        }
        std::optional<T> taken(std::move(_ready.front()));
        _ready.pop_front();
        hold.unlock();
        _changed.notify_all();
        return taken;
    }

    void Work()
    {
        std::unique_lock hold(_lock);
        while (!_over) {
            _changed.wait(hold, [this] { return _ready.size() < _most || _left; });
            if (_left)
                return;
            hold.unlock();
            std::optional<T> made;
            std::exception_ptr failure;
            try {
                made = _next();
            } catch (...) {
                failure = std::current_exception();
            }
            hold.lock();
            _over = !made;
            _failure = failure;
            if (made)
                _ready.push_back(std::move(*made));
            _changed.notify_all();
        }
    }

    const size_t _most;
    const std::function<std::optional<T>()> _next;
    std::mutex _lock;
    std::condition_variable _changed;
    std::deque<T> _ready;
    std::exception_ptr _failure;
    bool _left = false, _over = false;
    std::thread _thread;    // last: it uses all the others
};

}
