#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

/// Particle effects by handles, for windows that move, hide and stop theirs.
namespace Zelk::UI::ZelkW5UiFxHook {

struct Handle {
    int32_t Id = 0;
    Ref<Box> Host;
    Vec2 Px;
    float NW = 0, NH = 0, SX = 1, SY = 1;
    bool Repeat = false;
    double StartedAt = 0;    // unscaled time
    bool Stopped = false, Hidden = false;
    Ref<Engine::Component> Instance;    // unset when there was no such effect, and once it is over

    std::string Text() const;
};
using HandleRef = std::shared_ptr<Handle>;

/// Always returns a handle. Places and sizes are those of ZelkW5UiHox.
HandleRef Play(int32_t id, const Ref<Box>& host, Vec2 px, float nW, float nH, float sx = 1, float sy = 1, bool repeat = false);
void Move(const HandleRef& h, Vec2 px);
void SetVisible(const HandleRef& h, bool on);
bool Playing(const HandleRef& h);
void Stop(HandleRef& h);    // and forgets it

// For tests.
constexpr size_t MaxLog = 64;
inline std::deque<HandleRef> Calls;    // the last ones
inline std::vector<HandleRef> Live;    // not stopped yet
inline Base::Event<const Handle&> Played;
inline std::function<Ref<Engine::Component>(const Handle&)> Player;    // plays in place of the stage
void ClearLog();

}
