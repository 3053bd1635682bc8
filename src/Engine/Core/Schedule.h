#pragma once

#include "Engine/Core/Component.h"

#include <map>
#include <vector>

namespace Zelk::Engine {

/// One whom the frame calls. While it rests, its own memory is left alone.
struct Called {
    Component* Who;
    bool Rests = false;
};

/// Which components the frame calls, and in what order. For the core's own sources.
///
/// The lists change only between the walks: who joins waits for the next frame, who leaves is passed over until Forget.
class Schedule {
public:
    static void Join(Component& component);
    static void Leave(const Component& component);    // it is no longer active

    static void BeginFrame();    // from here on, who joins waits
    static void Starts();
    static void DebugDraws();
    static void Updates();
    static void LateUpdates();
    static void Forget();        // drops who has left; before the memory of any component goes

    /// One callback in its guard.
    template <typename Call>
    static void Guarded(const Component& component, const char* callback, Call call)
    {
        try {
            call();
        } catch (...) {
            Report(component, callback);
        }
    }

private:
    template <typename Call>
    static void Walk(std::map<int, std::vector<Called>>& lists, const char* callback, Call call);
    static void Report(const Component& component, const char* callback) noexcept;    // inside a catch block
};

}
