/*
 * Once a frame, a step hands control to the input module on the node of the current event system,
 * which turns mouse, touches and keys into calls on the handlers of nodes. Each mouse button and
 * finger has an event in Pointers that lives on between frames and holds its whole gesture. For a
 * pointer the hit is found first, then Point stores place and hit, and only then come Press and
 * Release, which read them. A gesture ends as a click or as a drag, and hidden nodes are let go
 * before new input is read.
 */
#include "Engine/Ui/EventSystem.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"

#include <cmath>

namespace Zelk::Engine::Ui {

namespace {

constexpr float DoubleClickSeconds = 0.3f;
constexpr float QuickPressSeconds = 0.5f;    // longer: what it may cost asks for more care
constexpr float QuickTapReach = 4;           // as many drag thresholds, some 6 mm on a phone: a thumb hits less exactly

Ref<EventSystem> current;

const FrameStep pointerStep("Ui events", "Pointers and keys", {.After = "Results of the background"}, [] {
    if (!current)
        return;
    if (const Ref<InputModule> module = current->MyNode().Find<InputModule>(); module && module->Active())
        module->Process();
});

}

// ---- the event system

Ref<EventSystem> EventSystem::Current() { return current; }

Ref<EventSystem> EventSystem::Ensure()
{
    // In this file only Enable and Disable set current, so the return below counts on Add having
    // enabled the new component.
    if (!current) {
        const Ref<Node> node = Node::Create("EventSystem");
        node->Add<EventSystem>();
        node->Add<InputModule>();
    }
    return current;
}

void EventSystem::Enable()
{
    // The first one enabled stays current; a later one gets its turn only when that one is
    // disabled.
    if (!current)
        current = this;
}

void EventSystem::Disable()
{
    if (current != this)
        return;
    current = nullptr;
    // The loop doesn't stop at a find: of several active ones the last in the list takes over.
    for (const Ref<EventSystem>& other : FindAll<EventSystem>())
        if (other != this && other->Active())
            current = other;
}

void EventSystem::Select(Ref<Node> node)
{
    if (node == _selected)
        return;
    // Stored before anybody is told, so that a handler that asks sees the new selection.
    const Ref<Node> before = std::exchange(_selected, node);
    Send(before, &DeselectHandler::Deselected);
    // Deselected may have selected something else meanwhile. That inner call has told its own
    // node, and this one is no longer selected.
    if (_selected == node)
        Send(node, &SelectHandler::Selected);
}

std::vector<Hit> EventSystem::HitsAt(const Vec2& screen) const
{
    Canvas::UpdateAll();
    std::vector<Hit> hits;
    for (const Canvas* canvas : Canvas::Drawn())
        for (Graphic* graphic : canvas->HitsAt(screen))
            hits.push_back({&graphic->MyNode(), graphic, canvas->Camera()});
    return hits;
}

// Gives the first of what HitsAt finds, but stops at the topmost canvas with a hit.
Hit EventSystem::TopHit(const Vec2& screen) const
{
    Canvas::UpdateAll();
    for (const Canvas* canvas : Canvas::Drawn())
        if (const std::vector<Graphic*> hits = canvas->HitsAt(screen); !hits.empty())
            return {&hits.front()->MyNode(), hits.front(), canvas->Camera()};
    return {};
}

PointerEvent* EventSystem::Pointer(int pointer) const
{
    const Ref<InputModule> module = MyNode().Find<InputModule>();
    // Without a module this iterator belongs to no map and must not be compared, which is why the
    // return tests the module first.
    const auto found = module ? module->Pointers.find(pointer) : std::map<int, PointerEvent>::iterator();
    return module && found != module->Pointers.end() ? &found->second : nullptr;
}

bool IsCancelled(const PointerEvent& e) { return !e.Dragging; }

bool HasSwiped(const PointerEvent& e)
{
    return e.Pointer > PointerEvent::Mouse && current && (e.Position - e.PressPosition).Length() >= float(current->DragThreshold);
}

bool TakesPointer(const Ref<Node>& from)
{
    return FindHandler<DownHandler>(from) || FindHandler<ClickHandler>(from) || FindHandler<DragHandler>(from)
           || FindHandler<ScrollHandler>(from);
}

// Plays the gesture on an event of its own, at the centre of the box. The pointers of the module,
// the selection and the count for double clicks stay as they are.
void Click(const Ref<Node>& node)
{
    if (!node)
        return;
    PointerEvent e;
    if (const Box* box = Box::Of(*node))
        e.Position = e.PressPosition = box->ToScreen(box->Area().Center(), box->CanvasCamera());
    e.Over.Node = e.PressedOver.Node = node;
    e.Clicks = 1;
    e.MayClick = true;
    e.PressFrame = Time::Frame();
    e.Pressed = Bubble(node, &DownHandler::PointerDown, e);
    Send(e.Pressed, &UpHandler::PointerUp, e);
    Bubble(node, &ClickHandler::PointerClicked, e);
}

// ---- input

void InputModule::Process()
{
    LeaveHidden();
    ProcessMouse();
    ProcessTouches();
    ProcessKeys();
}

/// What was hidden under the hand hears at once that the gesture is over, not only when the hand lets go.
void InputModule::LeaveHidden()
{
    const auto isHidden = [](const Ref<Node>& node) { return node && !node->Active(); };
    for (auto& [id, e] : Pointers) {
        // Emptied as it is told, so that the later Release doesn't send the same node a second
        // PointerUp.
        if (isHidden(e.Pressed))
            SendEnd(std::exchange(e.Pressed, {}), &UpHandler::PointerUp, e);
        if (isHidden(e.Dragged)) {
            // Cleared before the call, so that IsCancelled holds in DragEnded. A drag that never
            // got past the threshold has sent no DragBegan and ends in silence.
            if (std::exchange(e.Dragging, false))
                SendEnd(e.Dragged, &EndDragHandler::DragEnded, e);
            e.Dragged = {};
        }
    }
}

void InputModule::ProcessMouse()
{
    PointerEvent& left = Pointers[PointerEvent::Mouse];
    const bool rests = Input::FingerPoints();    // each finger is a pointer of its own
    const Vec2 position = rests ? left.Position : Input::Mouse();
    const auto isDown = [&](int button) { return !rests && Input::MouseDown(button); };
    const auto isUp = [&](int button) { return !rests && Input::MouseUp(button); };
    bool pressing = Input::Wheel() != 0;
    for (int button = 0; button < 3; button++)
        pressing |= isDown(button) || isUp(button);
    // Has to come before Changes is read. The last hit is kept as long as the place and that count
    // are the same and neither button nor wheel is used.
    Canvas::UpdateAll();
    if (pressing || position != left.Position || _seen != Canvas::Changes()) {
        _mouseHit = current->TopHit(position);
        _seen = Canvas::Changes();
    }

    for (int button = 0; button < 3; button++) {
        // Button 0 has the id Mouse, the others lie one and two below it. Fingers lie above, and
        // comparisons with Mouse tell the two kinds apart.
        const int id = PointerEvent::Mouse - button;
        PointerEvent& e = Pointers[id];
        e.Pointer = id;
        e.Button = button == 0 ? PointerButton::Left : button == 1 ? PointerButton::Right : PointerButton::Middle;
        // One button does the hovering for the whole mouse, or handlers would hear of it three
        // times.
        if (button == 0)
            Enter(e, _mouseHit.Node);
        Point(e, position, _mouseHit);
        if (button == 0 && Input::Wheel() != 0) {    // a press of the same frame came after it, and means what it has brought
            e.Scroll = {0, Input::Wheel()};
            Bubble(e.Over.Node, &ScrollHandler::PointerScrolled, e);
            e.Scroll = {};
            // Scrolling may have brought something else under the pointer; the buttons that follow
            // in this loop need the new hit too.
            e.Over = _mouseHit = current->TopHit(position);
        }
        if (isDown(button))
            Press(e, Input::MouseDownAt(button));
        if (isUp(button))
            Release(e, Input::MouseCancelled(button));
    }
}

void InputModule::ProcessTouches()
{
    for (const Touch& touch : Input::Touches()) {
        PointerEvent& e = Pointers[touch.Finger];
        e.Pointer = touch.Finger;
        const bool began = touch.Phase == TouchPhase::Began;
        const bool ended = touch.Phase == TouchPhase::Ended || touch.Phase == TouchPhase::Cancelled;
        const Hit over = current->TopHit(touch.Position);
        // Otherwise Point would take the way from where this finger was last lifted for a
        // movement.
        if (began)
            e.Position = touch.Position;
        Enter(e, over.Node);
        Point(e, touch.Position, over);
        if (began) {
            Press(e, touch.At);
            PressTogether(e);
        }
        if (ended) {
            Release(e, touch.Phase == TouchPhase::Cancelled);
            Enter(e, {});
        }
    }
}

/// Two fingers on one thing pinch or turn it: neither of them taps.
void InputModule::PressTogether(PointerEvent& e)
{
    const auto clicked = [](const PointerEvent& finger) { return FindHandler<ClickHandler>(finger.PressedOver.Node); };
    const Ref<Node> mine = clicked(e);
    for (const Touch& touch : Input::Touches()) {
        if (touch.Finger == e.Pointer)    // the others came later
            return;
        if (touch.Phase == TouchPhase::Ended || touch.Phase == TouchPhase::Cancelled)
            continue;
        PointerEvent& other = Pointers[touch.Finger];
        const Ref<Node> its = clicked(other);
        // It is enough that one target lies below the other. Both fingers lose their click, but
        // their presses and drags go on.
        if (mine && its && (mine->IsBelow(*its) || its->IsBelow(*mine)))
            e.MayClick = other.MayClick = false;
    }
}

void InputModule::ProcessKeys()
{
    const Ref<Node> selected = current->SelectedNode();
    if (!selected || !current->Navigates)
        return;
    if (Input::KeyDown(Key::Return) || Input::KeyDown(Key::PadEnter)) {
        Send(selected, &SubmitHandler::Submitted);
        return;
    }
    const auto pressed = [](Key key) { return Input::KeyDown(key) ? 1.0f : 0.0f; };
    // Opposite keys cancel each other out; Right and Up together give {1, 1}.
    const Vec2 way{pressed(Key::Right) - pressed(Key::Left), pressed(Key::Up) - pressed(Key::Down)};
    if (way != Vec2())
        Send(selected, &NavigateHandler::Navigated, way);
}

/// Leaves, innermost first, what does not lie above the new place, and enters what did not lie above the old one.
void InputModule::Enter(PointerEvent& e, const Ref<Node>& node)
{
    // Hovered runs from the innermost node outwards, so its front stands for the whole chain.
    if (node ? !e.Hovered.empty() && e.Hovered.front() == node : e.Hovered.empty())
        return;
    Stir();
    std::vector<Ref<Node>> above;
    for (Ref<Node> at = node; at; at = at->Parent())
        above.push_back(at);
    const std::vector<Ref<Node>> before = std::exchange(e.Hovered, above);
    const auto missing = [](const std::vector<Ref<Node>>& list, const Ref<Node>& at) {
        return std::find(list.begin(), list.end(), at) == list.end();
    };
    // From one button to another in the same panel, the first is left and the second entered,
    // while the panel hears nothing.
    for (const Ref<Node>& at : before)
        if (missing(above, at))
            SendEnd(at, &ExitHandler::PointerLeft, e);
    for (const Ref<Node>& at : above)
        if (missing(before, at))
            Send(at, &EnterHandler::PointerEntered, e);
}

void InputModule::Point(PointerEvent& e, const Vec2& position, const Hit& over)
{
    e.Delta = position - e.Position;
    e.Position = position;
    // Kept even if the pointer rests, since what lies under it may have changed.
    e.Over = over;
    if (e.Delta == Vec2())
        return;
    // Holds for the left button and fingers; the other two buttons would only repeat the same
    // movement.
    if (e.Pointer >= PointerEvent::Mouse)
        Bubble(over.Node, &MoveHandler::PointerMoved, e);
    // Measured from the press, so slow movement adds up: at a threshold of 10, steps of 4 pixels
    // begin the drag with the third.
    const bool isFar = !e.UsesThreshold || (position - e.PressPosition).Length() >= float(current->DragThreshold);
    if (!e.Dragged)
        return;
    if (!e.Dragging && isFar) {
        e.Dragging = true;
        Send(e.Dragged, &BeginDragHandler::DragBegan, e);
    }
    if (!e.Dragging)
        return;
    Stir();
    if (e.Pressed != e.Dragged) {    // what was pressed is let go: the gesture is a drag now
        SendEnd(std::exchange(e.Pressed, {}), &UpHandler::PointerUp, e);
        e.MayClick = false;
    }
    Send(e.Dragged, &DragHandler::Dragged, e);
}

void InputModule::Press(PointerEvent& e, double at)
{
    // Carries the moment of the press over to the unscaled clock by its age, so that the intervals
    // below don't depend on when the frame ran.
    const double pressed = Time::Unscaled() - (Time::Real() - at);
    const Vec2 before = e.PressPosition;
    e.PressedOver = e.Over;
    e.PressPosition = e.Position;
    e.PressFrame = Time::Frame();
    e.MayClick = e.UsesThreshold = true;
    e.Dragging = false;

    // Comes before PointerDown, so that a selection made by a handler there isn't undone.
    if (const Ref<Node> selected = current->SelectedNode(); selected && FindHandler<SelectHandler>(e.Over.Node) != selected)
        current->Select({});
    e.Pressed = Bubble(e.Over.Node, &DownHandler::PointerDown, e);
    const Ref<Node> clicked = FindHandler<ClickHandler>(e.Over.Node);
    // Without this, a node that takes clicks and drags but no presses would lose its click in
    // Point, which compares Pressed with Dragged.
    if (!e.Pressed)
        e.Pressed = clicked;
    const double since = pressed - e.PressTime;
    const float apart = (e.Position - before).Length(), samePlace = float(current->DragThreshold);
    // Presses 0.2 s apart on the same target count 1, 2, 3; after a pause of 0.4 s the count
    // begins at 1 again.
    const bool again = clicked && clicked == e.LastClicked && since < DoubleClickSeconds && apart < samePlace;
    e.Clicks = again ? e.Clicks + 1 : 1;
    const float reach = e.Pointer > PointerEvent::Mouse ? QuickTapReach : 1;
    const bool hasBeenElsewhere = std::ranges::any_of(Pointers, [&](const auto& pointer) {    // with another button of the mouse
        const PointerEvent& other = pointer.second;
        // PressTime is still that of this button's previous press, so only buttons pressed since
        // then count.
        return std::max(e.Pointer, other.Pointer) <= PointerEvent::Mouse && other.PressTime > e.PressTime
               && (other.PressPosition - e.Position).Length() >= samePlace;
    });
    // The time runs from the first press of a row and isn't prolonged: after one at 0 s, those at
    // 0.2 and 0.4 s are later ones, and one at 0.6 s is a first again.
    const bool isLater = pressed - e.FirstPressTime < QuickPressSeconds && apart < reach * samePlace && !hasBeenElsewhere;
    if (!isLater)
        e.FirstPressTime = pressed;
    const Ref<FirstPressOnly> mark = clicked ? clicked->Find<FirstPressOnly>() : nullptr;
    const bool isMeant = e.Button == PointerButton::Right;    // each right click in a row buys one more
    // Only the click is withheld; PointerDown has already gone out, and PointerUp still follows.
    if (isLater && !isMeant && mark && mark->Enabled())
        e.MayClick = false;
    e.LastClicked = clicked;
    e.PressTime = pressed;
    e.Dragged = FindHandler<DragHandler>(e.Over.Node);
}

void InputModule::Release(PointerEvent& e, bool isCancelled)
{
    e.MayClick &= !isCancelled;
    SendEnd(e.Pressed, &UpHandler::PointerUp, e);
    const Ref<Node> clicked = FindHandler<ClickHandler>(e.Over.Node);
    // The nearest click handlers are compared, not the nodes hit, so sliding from the icon of a
    // button to its text still clicks.
    if (e.MayClick && clicked && clicked == FindHandler<ClickHandler>(e.PressedOver.Node))
        Send(clicked, &ClickHandler::PointerClicked, e);
    else {
        e.LastClicked = {};
        // Dropped goes to what lies under the pointer, and before DragEnded, while Dragged is
        // still set.
        if (e.Dragged && e.Dragging && !isCancelled)
            Bubble(e.Over.Node, &DropHandler::Dropped, e);
    }
    e.MayClick = false;
    e.Pressed = {};
    // Dragging stays set during DragEnded only if the pointer was really let go; IsCancelled reads
    // just that.
    const bool wasDragging = std::exchange(e.Dragging, e.Dragging && !isCancelled);
    if (e.Dragged && wasDragging)
        SendEnd(e.Dragged, &EndDragHandler::DragEnded, e);
    e.Dragging = false;
    e.Dragged = {};
}

}
