#pragma once

#include "Engine/Render/Device/RenderThread.h"

#include <array>
#include <memory>

namespace Zelk::Engine::Device {

/// The game thread's end of the device: the list being recorded, and the numbers given out.
class Recorder {
public:
    static Recorder& Get();    // on the null device until another one is opened

    void Open(std::unique_ptr<GraphicsDevice> device, bool threaded);    // throws NotSupported and leaves the null device
    RenderThread& Thread() { return *_thread; }
    uint32_t DeviceNumber() const { return _device; }

    CommandList List;
    uint32_t ListNumber() const { return _list; }    // counts lists and deletions: a deleted Handle may return within a list
    uint32_t ListCount() const { return _lists; }    // counts lists alone: until it changes, places in List hold
    template <typename T>
    T& Add(const T& command)    // until the next one
    {
        return std::get<T>(List.Commands.emplace_back(command));
    }

    void HandOver();    // what was recorded so far goes to the device
    void Finish();      // and waits for it; throws what went wrong there

    Handle New(Kind kind);
    void Delete(Kind kind, Handle handle);

private:
    Recorder();

    std::unique_ptr<RenderThread> _thread;
    uint32_t _device = 0, _list = 1, _lists = 1;
    struct Numbers {
        std::vector<Handle> Free;
        Handle Next = 1;
    };
    std::array<Numbers, 3> _numbers;
};

}
