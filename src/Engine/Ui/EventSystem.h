#pragma once

#include "Engine/Ui/Handlers.h"

#include <map>

namespace Zelk::Engine::Ui {

/// Tells the handlers what pointers and keys do, at the start of each frame, and keeps the selected node.
class EventSystem : public Component {
public:
    static Ref<EventSystem> Current();           // the active one, if any
    static Ref<EventSystem> Ensure();            // made when there is none

    Ref<Engine::Node> SelectedNode() const { return _selected; }
    void Select(Ref<Engine::Node> node);         // unset: nothing
    bool Navigates = true;                       // arrow keys move the selection, Return submits
    int DragThreshold = 10;                      // pixels

    std::vector<Hit> HitsAt(const Vec2& screen) const;    // topmost first
    Hit TopHit(const Vec2& screen) const;
    bool IsPointerOver(int pointer = PointerEvent::Mouse) const;    // something of the UI
    PointerEvent* Pointer(int pointer);          // its gesture; null before it ever came

    void Enable() override;
    void Disable() override;

private:
    Ref<Engine::Node> _selected;
};

/// Turns input into events. The usual one is made with the event system; one's own derives from it and stands in its place on
/// the same node.
class InputModule : public Component {
public:
    virtual void Process();                      // once a frame, before all updates

    std::map<int, PointerEvent> Pointers;        // by finger, or mouse button
};

/// Sends an event by hand. `Send` asks the handlers of one node, `Bubble` looks for the nearest node with one; both return the
/// node that took it, unset when nobody did.
///
///     Bubble<ClickHandler>(hit.Node, &ClickHandler::PointerClicked, event);
template <typename Handler, typename... Args>
Ref<Engine::Node> Send(const Ref<Engine::Node>& to, void (Handler::*call)(Args...), std::type_identity_t<Args>... args);
template <typename Handler, typename... Args>
Ref<Engine::Node> Bubble(const Ref<Engine::Node>& from, void (Handler::*call)(Args...), std::type_identity_t<Args>... args);
template <typename Handler>
Ref<Engine::Node> FindHandler(const Ref<Engine::Node>& from);    // from here up

/// A whole left click at the middle of what the node shows, as a player would make it.
void Click(const Ref<Engine::Node>& node);

}

#include "Engine/Ui/SendEvent.h"
