/*
 * Calls the callbacks of components frame by frame, in the order that their types give. Join puts
 * a component into joining, BeginFrame moves it to starting, Starts calls Start once and files it
 * in a list for each callback its type has, and Walk goes through these lists. Forget takes out
 * who has left, and must not run during a walk. An exception in a callback is caught and reported,
 * and the next component has its turn.
 */
#include "Engine/Core/Schedule.h"

#include "Base/TypeName.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/ComponentType.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Prefetch.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"

#include <bit>
#include <map>
#include <string>
#include <vector>

namespace Zelk::Engine {

namespace {

using Lists = std::map<int, std::vector<Called>>;    // by order

std::vector<Component*> joining;
Lists starting, updating, lateUpdating, debugDrawing;

bool saidRest = false;
int64_t lastStir = 0;    // its frame

/// Each has its own turn, so that no frame has to call all of them. Whoever opens a window in this very frame is heard, too.
bool IsResting(const Called& called, size_t place)
{
    // A Stir holds for its own frame and the next, so those already passed over in this walk are
    // heard one frame later. With lastStir 100, a resting component at place 3 is skipped in frame
    // 102, as 105 % 6 is 3, and called in frame 105, as 108 % 6 is 0.
    constexpr int64_t every = 6, stays = 1;    // frames
    const int64_t frame = Time::Frame();
    return called.Rests && frame - lastStir > stays && (frame + int64_t(place)) % every != 0;
}

/// Who may have left. In a battle somebody does in each frame, and to ask all the others would fetch them once more.
uint64_t leavers = 0;
// One of 64 bits, from the address alone, so that the component's memory is not touched: 0x1040 >>
// 6 is 65, and 65 & 63 gives bit 1. Two that share a bit only cost one more look in Forget.
uint64_t MarkOf(const Component& component) { return uint64_t(1) << (std::bit_cast<uintptr_t>(&component) >> 6 & 63); }

}

void Rest() { saidRest = true; }
void Stir() { lastStir = Time::Frame(); }

void Schedule::Join(Component& component)
{
    if (component._type->Callbacks && !std::exchange(component._scheduled, true))
        joining.push_back(&component);
}

void Schedule::Leave(const Component& component) { leavers |= MarkOf(component); }

void Schedule::BeginFrame()
{
    for (Component* component : std::exchange(joining, {}))
        starting[component->_type->Order].push_back({component});
}

void Schedule::Starts()
{
    for (const auto& [order, components] : starting)
        for (const auto& [component, rests] : components) {
            if (!component->_active) {
                // Otherwise Join would take it for scheduled and ignore its return.
                component->_scheduled = false;
                continue;
            }
            const uint8_t callbacks = component->_type->Callbacks;
            // Marked before the call: Start does not run again when it throws or when the
            // component comes back.
            if (!std::exchange(component->_started, true) && callbacks & HasStart)
                Guarded(*component, "Start", [&] { component->Start(); });
            if (callbacks & HasUpdate)
                updating[order].push_back({component});
            if (callbacks & HasLateUpdate)
                lateUpdating[order].push_back({component});
            if (callbacks & HasDebugDraw)
                debugDrawing[order].push_back({component});
        }
    starting.clear();
}

/// Components lie anywhere in memory: each is sent for some calls ahead, and then its node.
template <typename Call>
void Schedule::Walk(std::map<int, std::vector<Called>>& lists, const char* callback, Call call)
{
    constexpr size_t Ahead = 4, UsualBytes = 192, PlaceBytes = 176;    // of a node, the part behind its name
    for (auto& [order, components] : lists)
        for (size_t i = 0; i < components.size(); i++) {
            if (IsResting(components[i], i))
                continue;
            // At place 2 of a long list, the component at 6 is sent for and the node of the one at
            // 4, whose own memory was sent for at place 0. Both stop at the last place.
            const size_t last = components.size() - 1, next = std::min(i + Ahead / 2, last), later = std::min(i + Ahead, last);
            if (!components[later].Rests)
                Prefetch(components[later].Who, UsualBytes);
            if (const Component& soon = *components[next].Who; !components[next].Rests && soon._active)
                Prefetch(reinterpret_cast<const char*>(soon._node + 1) - PlaceBytes, PlaceBytes);
            Component& component = *components[i].Who;
            // Rest() speaks only for the call under way: it has to be said anew each time, and
            // each list keeps its own answer.
            saidRest = false;
            if (component._active)
                Guarded(component, callback, [&] { call(component); });
            components[i].Rests = saidRest;
        }
}

void Schedule::Updates()
{
    if (Input::AnyKeyDown() || Input::MouseDown(0) || Input::MouseUp(0) || Input::MouseUp(1))
        Stir();
    Walk(updating, "Update", [](Component& component) { component.Update(); });
}

void Schedule::LateUpdates()
{
    Walk(lateUpdating, "LateUpdate", [](Component& component) { component.LateUpdate(); });
}

void Schedule::DebugDraws()
{
    if (!debugDrawing.empty() && !Application::IsBatch())
        Walk(debugDrawing, "DebugDraw", [](Component& component) { component.DebugDraw(); });
}

void Schedule::Forget()
{
    const uint64_t marks = std::exchange(leavers, 0);
    if (!marks)
        return;
    const auto left = [marks](const Called& called) {
        Component* const component = called.Who;
        // The mark may be another's, or the component has come back: only an inactive one goes.
        if (!(marks & MarkOf(*component)) || component->_active)
            return false;
        component->_scheduled = false;
        return true;
    };
    std::erase_if(joining, [&](Component* component) { return left({component}); });
    for (auto* lists : {&updating, &lateUpdating, &debugDrawing})
        for (auto& [order, components] : *lists)
            std::erase_if(components, left);
}

void Schedule::Report(const Component& component, const char* callback) noexcept
try {
    // What fails while the name is put together is swallowed, or noexcept would end the program.
    Base::Guard::Caught(std::string(Base::TypeNameOf(component)) + "." + callback);
} catch (...) {}

}
