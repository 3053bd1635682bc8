/*
 * Passes command lists from the game thread to a device, either on a worker thread or directly in
 * Take. One lock guards the queue, flags, failure and counts, and one condition variable announces
 * their changes. Exceptions from a replay are kept until Finish throws them or, with a worker, the
 * next Take logs them.
 */
#include "Engine/Render/Device/RenderThread.h"

#include "Base/Clock.h"
#include "Base/Log.h"

namespace Zelk::Engine::Device {

RenderThread::RenderThread(std::unique_ptr<GraphicsDevice> device, bool threaded) : _device(std::move(device))
{
    if (!threaded) {
        _facts = _device->Begin();
        return;
    }
    _thread = std::thread([this] { Work(); });
    std::unique_lock held(_lock);
    _changed.wait(held, [this] { return _begun; });
    if (!_failure)
        return;
    held.unlock();
    // The destructor does not run when a constructor throws, and destroying a joinable std::thread
    // would end the program.
    _thread.join();
    std::rethrow_exception(_failure);
}

RenderThread::~RenderThread()
{
    if (!_thread.joinable()) {
        _device->End();
        return;
    }
    {
        const std::lock_guard held(_lock);
        _over = true;
    }
    _changed.notify_all();
    _thread.join();
}

void RenderThread::Work()
{
    std::unique_lock held(_lock);
    try {
        _facts = _device->Begin();
    } catch (...) {
        _failure = std::current_exception();
    }
    _begun = true;
    _changed.notify_all();
    if (_failure)
        return;

    for (;;) {
        _changed.wait(held, [this] { return _over || !_waiting.empty(); });
        // Being over is not enough to stop: lists already handed over are replayed first.
        if (_waiting.empty())
            break;
        CommandList list = std::move(_waiting.front());
        _waiting.erase(_waiting.begin());
        // Set under the same lock that empties the queue, so Finish cannot mistake a list in
        // replay for finished work.
        _working = true;
        _changed.notify_all();
        // Replay takes the lock itself, and Take can queue the next list meanwhile.
        held.unlock();
        Replay(list);
        list.Clear();
        held.lock();
        _spare.push_back(std::move(list));
        _working = false;
        _changed.notify_all();
    }
    _device->End();
}

void RenderThread::Replay(const CommandList& list)
{
    const double before = Base::Clock::Seconds();
    std::exception_ptr failure;
    try {
        _device->Run(list);
    } catch (...) {
        failure = std::current_exception();
    }
    const double took = Base::Clock::Seconds() - before;

    const std::lock_guard held(_lock);
    _counts = _device->Counted();
    // Set after the copy, which would overwrite it.
    _counts.Ms = float(took * 1000);
    if (failure)
        _failure = failure;
}

void RenderThread::Take(CommandList& list)
{
    if (!_thread.joinable()) {
        Replay(list);
        list.Clear();
        return;
    }
    std::unique_lock held(_lock);
    if (_failure)    // of a list that nobody waited for
        Base::Log::Exception("graphics device", std::exchange(_failure, nullptr));
    _changed.wait(held, [this] { return _waiting.size() < MostWaiting; });
    _waiting.push_back(std::move(list));
    // A moved-from list has no promised content, so it is replaced by an empty or spare one.
    list = {};
    if (!_spare.empty()) {
        list = std::move(_spare.back());
        _spare.pop_back();
    }
    _changed.notify_all();
}

void RenderThread::Finish()
{
    std::unique_lock held(_lock);
    _changed.wait(held, [this] { return _waiting.empty() && !_working; });
    // The exchange clears the failure, so it is thrown once.
    if (_failure)
        std::rethrow_exception(std::exchange(_failure, nullptr));
}

Counts RenderThread::Counted()
{
    const std::lock_guard held(_lock);
    return _counts;
}

}
