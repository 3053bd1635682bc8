/*
 * Leads a component through its life: joined to a node, woken once, enabled and disabled as its
 * own switch and its node demand, and finally ended. Both switches meet in one method, which
 * compares the wanted state with the current one and calls back only on a change. Ending runs in a
 * fixed order: disable, the farewell callback, removal from the type's list, and last the node
 * lets go.
 */
#include "Engine/Core/Component.h"

#include "Base/Log.h"
#include "Base/TypeName.h"
#include "Engine/Core/Ending.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Schedule.h"

namespace Zelk::Engine {

std::vector<const ComponentType*>& ComponentType::Used()
{
    static auto& types = *new std::vector<const ComponentType*>();
    return types;
}

void Component::Join(Node& node, const ComponentType& type)
{
    _node = &node;
    _type = &type;
    _place = uint32_t(type.Living.size());
    // Popping never gives back a vector's capacity, so it is 0 just before the first join and the
    // type is listed once, even if all its components die and others follow.
    if (type.Living.capacity() == 0)    // the first one ever
        ComponentType::Used().push_back(&type);
    type.Living.push_back(this);
}

void Component::SetEnabled(bool enabled)
{
    _enabled = enabled;
    if (_node)
        Follow();
}

void Component::WakeOnce()
{
    if (_stage != Stage::Asleep || !_node->Active())
        return;
    // Set before the callback, so that a Wake which leads back here doesn't run twice.
    _stage = Stage::Awake;
    Schedule::Guarded(*this, "Wake", [&] { Wake(); });
}

void Component::Follow()
{
    WakeOnce();
    const bool active = _enabled && _node->Active();
    if (active == _active || _stage == Stage::Gone)
        return;
    // Stored before the callbacks: one that calls SetEnabled compares against the new state.
    _active = active;
    if (active) {
        Schedule::Join(*this);
        Schedule::Guarded(*this, "Enable", [&] { Enable(); });
    } else {
        Schedule::Leave(*this);
        StopAll();
        Schedule::Guarded(*this, "Disable", [&] { Disable(); });
    }
}

Ref<RunningRoutine> Component::Run(Routine routine)
{
    if (!_node || !_enabled || !_node->Active()) {
        Base::Log::Error("{0} is not active and runs no routine", Base::TypeNameOf(*this));
        return {};
    }
    _hasRun = true;
    return RunningRoutine::Start(this, std::move(routine));
}

void Component::StopAll()
{
    if (std::exchange(_hasRun, false))
        RunningRoutine::StopAll(this);
}

void Component::Destroy(float afterSeconds) { Ending::Later(*this, afterSeconds); }

void Component::DestroyNow()
{
    const Ref<Component> self = this;
    SetEnabled(false);
    Leave();
    if (!self)    // one of its callbacks has ended it
        return;
    End();
    _node->Drop(*this);
}

void Component::Leave()
{
    if (std::exchange(_stage, Stage::Gone) == Stage::Awake)
        Schedule::Guarded(*this, "Destroyed", [&] { Destroyed(); });
}

void Component::End()
{
    StopAll();
    LeaveAll();
    EndLife();
    std::vector<Component*>& living = _type->Living;
    // The last one fills the gap, so removal takes constant time: from A, B, C without A comes C,
    // B, and C's place becomes 0.
    living[_place] = living.back();
    living[_place]->_place = _place;
    living.pop_back();
}

}
