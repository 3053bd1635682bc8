/*
 * Records commands for the current device and gives out the handles they use. HandOver passes the
 * list to the render thread, and Owned ties a handle to the device number it was made under.
 */
#include "Engine/Render/Device/Recorder.h"

#include "Engine/Render/Device/Owned.h"

namespace Zelk::Engine::Device {

Recorder& Recorder::Get()
{
    static Recorder* const recorder = new Recorder();    // never destroyed: textures may outlive everything
    return *recorder;
}

Recorder::Recorder() { Open(MakeNullDevice(), false); }

void Recorder::Open(std::unique_ptr<GraphicsDevice> device, bool threaded)
{
    // Made before anything changes, so if it throws, the present device and its handles stay as
    // they were.
    auto thread = std::make_unique<RenderThread>(std::move(device), threaded);
    _thread = std::move(thread);
    _device++;
    _list++, _lists++;
    _numbers = {};
    List.Clear();
}

void Recorder::HandOver()
{
    _list++, _lists++;
    _thread->Take(List);
}

void Recorder::Finish()
{
    HandOver();
    _thread->Finish();
}

Handle Recorder::New(Kind kind)
{
    Numbers& numbers = _numbers[size_t(kind)];
    if (numbers.Free.empty())
        return numbers.Next++;
    const Handle handle = numbers.Free.back();
    numbers.Free.pop_back();
    return handle;
}

void Recorder::Delete(Kind kind, Handle handle)
{
    // The deletion is recorded before the number is freed, so the device sees it ahead of any
    // command that reuses the number.
    Add(Device::Delete{kind, handle});
    _list++;    // its number may return within this list
    _numbers[size_t(kind)].Free.push_back(handle);
}

bool Owned::Renew()
{
    Recorder& recorder = Recorder::Get();
    if (_handle && _device == recorder.DeviceNumber())
        return false;
    _device = recorder.DeviceNumber();
    _handle = recorder.New(_kind);
    return true;
}

void Owned::Drop()
{
    // After a change of device the same number may belong to something else, so an old handle is
    // just forgotten.
    if (_handle && _device == Recorder::Get().DeviceNumber())
        Recorder::Get().Delete(_kind, _handle);
    _handle = 0;
}

}
