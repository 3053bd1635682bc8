#pragma once

#include "Engine/Ui/PointerEvent.h"

/// What components implement to be told of events. An event goes to every active handler on the node that was hit; where there
/// is none, to the nearest node above that has one. Enter and exit reach all nodes above as well.
namespace Zelk::Engine::Ui {

struct EnterHandler {
    virtual void PointerEntered(PointerEvent& e) = 0;
};
struct ExitHandler {
    virtual void PointerLeft(PointerEvent& e) = 0;
};
struct MoveHandler {
    virtual void PointerMoved(PointerEvent& e) = 0;
};
struct DownHandler {
    virtual void PointerDown(PointerEvent& e) = 0;
};
struct UpHandler {
    virtual void PointerUp(PointerEvent& e) = 0;    // on the node that took the press, wherever the pointer is
};
struct ClickHandler {
    virtual void PointerClicked(PointerEvent& e) = 0;
};
struct ScrollHandler {
    virtual void PointerScrolled(PointerEvent& e) = 0;
};

struct BeginDragHandler {
    virtual void DragBegan(PointerEvent& e) = 0;
};
struct DragHandler {
    virtual void Dragged(PointerEvent& e) = 0;
};
struct DropHandler {
    virtual void Dropped(PointerEvent& e) = 0;    // on what lies under the pointer as a drag ends, before DragEnded
};
struct EndDragHandler {
    virtual void DragEnded(PointerEvent& e) = 0;
};

struct SelectHandler {
    virtual void Selected() = 0;
};
struct DeselectHandler {
    virtual void Deselected() = 0;
};
struct SubmitHandler {
    virtual void Submitted() = 0;    // by Return, on the selected node
};
struct NavigateHandler {
    virtual void Navigated(const Vec2& way) = 0;    // by arrow keys, on the selected node
};

}
