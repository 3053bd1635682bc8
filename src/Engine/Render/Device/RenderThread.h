#pragma once

#include "Engine/Render/Device/GraphicsDevice.h"

#include <condition_variable>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

namespace Zelk::Engine::Device {

/// Replays command lists on a device, on a thread of its own. The game thread records the next list meanwhile; when one
/// waits already, it waits too.
class RenderThread {
public:
    /// Without a thread the lists are replayed at once, by whoever hands them over.
    RenderThread(std::unique_ptr<GraphicsDevice> device, bool threaded);    // throws NotSupported
    ~RenderThread();

    const Graphics::Facts& About() const { return _facts; }
    void Take(CommandList& list);    // leaves an empty one in its place
    void Finish();                   // waits; throws what a list has thrown

    Counts Counted();    // of the last finished frame

private:
    void Work();
    void Replay(const CommandList& list);

    static constexpr size_t MostWaiting = 1;

    std::unique_ptr<GraphicsDevice> _device;
    Graphics::Facts _facts;
    std::mutex _lock;
    std::condition_variable _changed;
    std::vector<CommandList> _waiting, _spare;
    std::exception_ptr _failure;
    Counts _counts;
    bool _begun = false, _working = false, _over = false;
    std::thread _thread;
};

}
