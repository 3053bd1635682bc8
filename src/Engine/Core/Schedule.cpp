#include "Engine/Core/Schedule.h"

#include "Base/TypeName.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/ComponentType.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Prefetch.h"

#include <bit>
#include <map>
#include <string>
#include <vector>

namespace Zelk::Engine {

namespace {

using Lists = std::map<int, std::vector<Component*>>;    // by order

std::vector<Component*> joining;
Lists starting, updating, lateUpdating, debugDrawing;

/// Who may have left. In a battle somebody does in each frame, and to ask all the others would fetch them once more.
uint64_t leavers = 0;
uint64_t MarkOf(const Component& component) { return uint64_t(1) << (std::bit_cast<uintptr_t>(&component) >> 6 & 63); }

}

void Schedule::Join(Component& component)
{
    if (component._type->Callbacks && !std::exchange(component._scheduled, true))
        joining.push_back(&component);
}

void Schedule::Leave(const Component& component) { leavers |= MarkOf(component); }

void Schedule::BeginFrame()
{
    for (Component* component : std::exchange(joining, {}))
        starting[component->_type->Order].push_back(component);
}

void Schedule::Starts()
{
    for (const auto& [order, components] : starting)
        for (Component* component : components) {
            if (!component->_active) {
                component->_scheduled = false;
                continue;
            }
            const uint8_t callbacks = component->_type->Callbacks;
            if (!std::exchange(component->_started, true) && callbacks & HasStart)
                Guarded(*component, "Start", [&] { component->Start(); });
            if (callbacks & HasUpdate)
                updating[order].push_back(component);
            if (callbacks & HasLateUpdate)
                lateUpdating[order].push_back(component);
            if (callbacks & HasDebugDraw)
                debugDrawing[order].push_back(component);
        }
    starting.clear();
}

/// Components lie anywhere in memory: each is sent for some calls ahead, and then its node.
template <typename Call>
void Schedule::Walk(const std::map<int, std::vector<Component*>>& lists, const char* callback, Call call)
{
    constexpr size_t Ahead = 4, UsualBytes = 192, PlaceBytes = 176;    // of a node, the part behind its name
    for (const auto& [order, components] : lists)
        for (size_t i = 0; i < components.size(); i++) {
            Prefetch(components[std::min(i + Ahead, components.size() - 1)], UsualBytes);
            if (const Component& soon = *components[std::min(i + Ahead / 2, components.size() - 1)]; soon._active)
                Prefetch(reinterpret_cast<const char*>(soon._node + 1) - PlaceBytes, PlaceBytes);
            if (Component& component = *components[i]; component._active)
                Guarded(component, callback, [&] { call(component); });
        }
}

void Schedule::Updates()
{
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
    const auto left = [marks](Component* component) {
        if (!(marks & MarkOf(*component)) || component->_active)
            return false;
        component->_scheduled = false;
        return true;
    };
    std::erase_if(joining, left);
    for (auto* lists : {&updating, &lateUpdating, &debugDrawing})
        for (auto& [order, components] : *lists)
            std::erase_if(components, left);
}

void Schedule::Report(const Component& component, const char* callback) noexcept
try {
    Base::Guard::Caught(std::string(Base::TypeNameOf(component)) + "." + callback);
} catch (...) {}

}
