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

Ref<EventSystem> current;

const FrameStep pointerStep("Ui events", "Pointers and keys", [] {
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
    if (!current) {
        const Ref<Node> node = Node::Create("EventSystem");
        node->Add<EventSystem>();
        node->Add<InputModule>();
    }
    return current;
}

void EventSystem::Enable()
{
    if (!current)
        current = this;
}

void EventSystem::Disable()
{
    if (current != this)
        return;
    current = nullptr;
    for (const Ref<EventSystem>& other : FindAll<EventSystem>())
        if (other != this && other->Active())
            current = other;
}

void EventSystem::Select(Ref<Node> node)
{
    if (node == _selected)
        return;
    const Ref<Node> before = std::exchange(_selected, node);
    Send(before, &DeselectHandler::Deselected);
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
    const auto found = module ? module->Pointers.find(pointer) : std::map<int, PointerEvent>::iterator();
    return module && found != module->Pointers.end() ? &found->second : nullptr;
}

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
    ProcessMouse();
    ProcessTouches();
    ProcessKeys();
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
    Canvas::UpdateAll();
    if (pressing || position != left.Position || _seen != Canvas::Changes()) {
        _mouseHit = current->TopHit(position);
        _seen = Canvas::Changes();
    }

    for (int button = 0; button < 3; button++) {
        const int id = PointerEvent::Mouse - button;
        PointerEvent& e = Pointers[id];
        e.Pointer = id;
        e.Button = button == 0 ? PointerButton::Left : button == 1 ? PointerButton::Right : PointerButton::Middle;
        if (button == 0)
            Enter(e, _mouseHit.Node);
        Point(e, position, _mouseHit);
        if (isDown(button))
            Press(e);
        if (isUp(button))
            Release(e);
    }
    if (Input::Wheel() != 0) {
        left.Scroll = {0, Input::Wheel()};
        Bubble(left.Over.Node, &ScrollHandler::PointerScrolled, left);
        left.Scroll = {};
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
        if (began)
            e.Position = touch.Position;
        Enter(e, over.Node);
        Point(e, touch.Position, over);
        if (began)
            Press(e);
        if (touch.Phase == TouchPhase::Cancelled)
            e.MayClick = false;
        if (ended) {
            Release(e);
            Enter(e, {});
        }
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
    const Vec2 way{pressed(Key::Right) - pressed(Key::Left), pressed(Key::Up) - pressed(Key::Down)};
    if (way != Vec2())
        Send(selected, &NavigateHandler::Navigated, way);
}

/// Leaves, innermost first, what does not lie above the new place, and enters what did not lie above the old one.
void InputModule::Enter(PointerEvent& e, const Ref<Node>& node)
{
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
    for (const Ref<Node>& at : before)
        if (missing(above, at))
            Send(at, &ExitHandler::PointerLeft, e);
    for (const Ref<Node>& at : above)
        if (missing(before, at))
            Send(at, &EnterHandler::PointerEntered, e);
}

void InputModule::Point(PointerEvent& e, const Vec2& position, const Hit& over)
{
    e.Delta = position - e.Position;
    e.Position = position;
    e.Over = over;
    if (e.Delta == Vec2())
        return;
    if (e.Pointer >= PointerEvent::Mouse)
        Bubble(over.Node, &MoveHandler::PointerMoved, e);
    if (!e.Dragged)
        return;
    if (!e.Dragging && (!e.UsesThreshold || (position - e.PressPosition).Length() >= float(current->DragThreshold))) {
        e.Dragging = true;
        Send(e.Dragged, &BeginDragHandler::DragBegan, e);
    }
    if (!e.Dragging)
        return;
    Stir();
    if (e.Pressed != e.Dragged) {    // what was pressed is let go: the gesture is a drag now
        Send(std::exchange(e.Pressed, {}), &UpHandler::PointerUp, e);
        e.MayClick = false;
    }
    Send(e.Dragged, &DragHandler::Dragged, e);
}

void InputModule::Press(PointerEvent& e)
{
    const Vec2 before = e.PressPosition;
    e.PressedOver = e.Over;
    e.PressPosition = e.Position;
    e.PressFrame = Time::Frame();
    e.MayClick = e.UsesThreshold = true;
    e.Dragging = false;

    if (const Ref<Node> selected = current->SelectedNode(); selected && FindHandler<SelectHandler>(e.Over.Node) != selected)
        current->Select({});
    e.Pressed = Bubble(e.Over.Node, &DownHandler::PointerDown, e);
    const Ref<Node> clicked = FindHandler<ClickHandler>(e.Over.Node);
    if (!e.Pressed)
        e.Pressed = clicked;
    const bool again = clicked && clicked == e.LastClicked && Time::Unscaled() - e.PressTime < DoubleClickSeconds
                       && (e.Position - before).Length() < float(current->DragThreshold);
    e.Clicks = again ? e.Clicks + 1 : 1;
    e.LastClicked = clicked;
    e.PressTime = Time::Unscaled();
    e.Dragged = FindHandler<DragHandler>(e.Over.Node);
}

void InputModule::Release(PointerEvent& e)
{
    Send(e.Pressed, &UpHandler::PointerUp, e);
    const Ref<Node> clicked = FindHandler<ClickHandler>(e.Over.Node);
    if (e.MayClick && clicked && clicked == FindHandler<ClickHandler>(e.PressedOver.Node))
        Send(clicked, &ClickHandler::PointerClicked, e);
    else {
        e.LastClicked = {};
        if (e.Dragged && e.Dragging)
            Bubble(e.Over.Node, &DropHandler::Dropped, e);
    }
    e.MayClick = false;
    e.Pressed = {};
    if (e.Dragged && e.Dragging)
        Send(e.Dragged, &EndDragHandler::DragEnded, e);
    e.Dragging = false;
    e.Dragged = {};
}

}
