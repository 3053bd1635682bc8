#pragma once

#include "Engine/Core/Ref.h"

#include <functional>
#include <memory>

namespace Zelk::Engine {

/// How objects end. For the core's own sources.
class Ending {
public:
    template <typename T>
    static void Later(T& object, float afterSeconds)    // game time; 0: at the end of this frame
    {
        Add([object = Ref<T>(&object)] { if (object) object->DestroyNow(); }, afterSeconds);
    }
    static void Keep(std::unique_ptr<Object> dead);    // until the end of the frame: its own code may still be running
    static void Run();
    static void Forget();                              // what was to end later

private:
    static void Add(std::function<void()> destroy, float afterSeconds);
};

}
