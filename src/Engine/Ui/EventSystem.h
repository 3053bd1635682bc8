#pragma once

#include "Engine/Ui/Handlers.h"

#include <map>
#include <type_traits>
#include <vector>

namespace Zelk::Engine::Ui {

/// Tells the handlers what pointers and keys do, before all updates of a frame, and keeps the selected node.
class EventSystem : public Component {
public:
    static Ref<EventSystem> Current();    // the active one, if any
    static Ref<EventSystem> Ensure();     // made when there is none

    Ref<Node> SelectedNode() const { return _selected; }
    void Select(Ref<Node> node);    // unset: nothing
    int64_t TypedFrame = -1;        // the last in which a text field had the focus, even if it has been left since
    bool TypedText = false;         // that field held some when the frame began
    bool Navigates = true;          // Return submits, arrow keys move the selection
    int DragThreshold = 10;         // pixels

    std::vector<Hit> HitsAt(const Vec2& screen) const;    // topmost first
    Hit TopHit(const Vec2& screen) const;
    PointerEvent* Pointer(int pointer) const;    // its gesture; null before it ever came

    void Enable() override;
    void Disable() override;

private:
    Ref<Node> _selected;
};

/// Turns input into events. One's own derives from it and stands in its place on the node of the event system.
class InputModule : public Component {
public:
    virtual void Process();    // once a frame

    std::map<int, PointerEvent> Pointers;    // by mouse button or finger

protected:
    void Point(PointerEvent& e, const Vec2& position, const Hit& over);    // it is there now; tells of moves and drags
    void Enter(PointerEvent& e, const Ref<Node>& node);                    // it is over that node now, and has left the others
    void Press(PointerEvent& e, double at);                                // by Time::Real()
    void Release(PointerEvent& e, bool isCancelled = false);

private:
    void LeaveHidden();
    void ProcessMouse();
    void ProcessTouches();
    void PressTogether(PointerEvent& e);
    void ProcessKeys();

    Hit _mouseHit;
    uint32_t _seen = 0;    // the pictures that it was found in
};

/// On a control that costs something, or that answers: after a press, further ones at the same place aren't for it for half a
/// second. It may have come up, or been uncovered, by the first one.
class FirstPressOnly : public Component {};

/// Sends an event by hand. `Send` asks the handlers of one node, `Bubble` looks for the nearest node with one; both return the
/// node that took it, unset when nobody did. `SendEnd` is for leaving, releasing and the end of a drag, of which also those hear
/// that were hidden meanwhile.
///
///     Bubble(hit.Node, &ClickHandler::PointerClicked, event);
template <typename Handler, typename... Args>
Ref<Node> Send(const Ref<Node>& to, void (Handler::*call)(Args...), std::type_identity_t<Args>... args);
template <typename Handler, typename... Args>
Ref<Node> Bubble(const Ref<Node>& from, void (Handler::*call)(Args...), std::type_identity_t<Args>... args);
template <typename Handler, typename... Args>
Ref<Node> SendEnd(const Ref<Node>& to, void (Handler::*call)(Args...), std::type_identity_t<Args>... args);
template <typename Handler>
Ref<Node> FindHandler(const Ref<Node>& from);    // from here up
bool IsCancelled(const PointerEvent& e);         // in DragEnded: nobody let go, the drag was broken off
bool HasSwiped(const PointerEvent& e);           // in PointerClicked: a finger that was lifted away from where it was put
bool TakesPointer(const Ref<Node>& from);        // whether anybody from here up hears of presses, drags or the wheel

/// A whole left click on a node, as a player would make it.
void Click(const Ref<Node>& node);

}

#include "Engine/Ui/SendEvent.h"
