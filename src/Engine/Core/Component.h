#pragma once

#include "Base/Event.h"
#include "Engine/Core/RunningRoutine.h"

#include <type_traits>

namespace Zelk::Engine {

class Node;
struct ComponentType;

/// Behaviour on a node. Override what is needed (publicly); the rest costs nothing.
class Component : public Object, public Base::Subscriber {
public:
    virtual void Attached() {}      // at once when added, to an inactive node too; in a clone, once its fields are copied
    virtual void Wake() {}          // once, when added to a node that is active or becomes so
    virtual void Enable() {}        // each time it becomes enabled on an active node
    virtual void Start() {}         // once, in the frame after; then the updates begin
    virtual void Update() {}
    virtual void LateUpdate() {}
    virtual void DebugDraw() {}     // each frame before the updates, but not in batch mode: DebugGui.h
    virtual void Disable() {}       // also before Destroyed
    virtual void Destroyed() {}     // once, if it ever woke

    Node& MyNode() const { return *_node; }
    bool Enabled() const { return _enabled; }          // its own switch
    bool Active() const { return _active; }            // enabled, on a node that is active in the tree
    void SetEnabled(bool enabled);
    void Destroy(float afterSeconds = 0);              // at the end of the frame
    void DestroyNow();

    Ref<RunningRoutine> Run(Routine routine);          // to its first wait at once; ends when the component is disabled, its node deactivated
    void StopAll();                                    // every routine that runs on it

private:
    friend class Node;
    friend class Schedule;

    enum class Stage : uint8_t { Asleep, Awake, Gone };

    void WakeOnce();
    void Join(Node& node, const ComponentType& type);
    void Follow();    // its switch and its node
    void Leave();
    void End();

    bool _active = false;    // first: the frame reads it of every component
    bool _enabled = true;
    Stage _stage = Stage::Asleep;
    bool _started = false;
    bool _scheduled = false;
    bool _hasRun = false;    // a routine
    uint32_t _place = 0;     // among the living of its type
    Node* _node = nullptr;
    const ComponentType* _type = nullptr;
};

/// The frame's callbacks that a component type overrides. A pointer to an inherited member has the type of the base.
enum Callback : uint8_t { HasStart = 1, HasUpdate = 2, HasLateUpdate = 4, HasDebugDraw = 8 };

template <typename T>
constexpr uint8_t CallbacksOf()
{
    constexpr auto overrides = [](auto member) { return !std::is_same_v<decltype(member), void (Component::*)()>; };
    return (overrides(&T::Start) ? HasStart : 0) | (overrides(&T::Update) ? HasUpdate : 0)
         | (overrides(&T::LateUpdate) ? HasLateUpdate : 0) | (overrides(&T::DebugDraw) ? HasDebugDraw : 0);
}

/// The order of Update and LateUpdate: `static constexpr int Order = 5000;` in the component. 0 where it is missing;
/// equal orders run as they were enabled.
template <typename T>
constexpr int OrderOf()
{
    if constexpr (requires { T::Order; })
        return T::Order;
    else
        return 0;
}

}
