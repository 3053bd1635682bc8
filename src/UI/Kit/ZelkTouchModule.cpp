/*
 * Gives fingers what a mouse can do: holding still becomes a right click, and an item can be
 * dragged out of its cell. Ensure puts the module in place of the usual input modules. Process
 * lets InputModule update its pointers, then follows each finger in _down until it moves, lifts or
 * has been held long enough for RightClick. A dragged item passes from RightClick through Dragged
 * and DragEnded to PutDown, which waits until it is really in the hand. Two small components for
 * pressed buttons and dragged panels stand apart from this.
 */
#include "UI/Kit/ZelkTouchModule.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Selectable.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Start/ZelkMobileMode.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkMobileItemMenu.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"

namespace Zelk::UI {

using Engine::Touch;
using Engine::TouchPhase;
using Engine::Ui::ClickHandler;
using Engine::Ui::EventSystem;

namespace {

constexpr float UnknownDpi = 400;
constexpr float ServerAnswers = 2;    // seconds

/// Screens that don't know themselves say 0, or something small.
float Dpi()
{
    constexpr float least = 50;
    const float dpi = Engine::Screen::Dpi();
    return dpi > least ? dpi : UnknownDpi;
}

// Sends a click that the input module didn't make itself, straight to the target. Place and press
// place are the same, so it doesn't look like a drag.
void ClickAt(const Ref<Node>& target, const PointerEvent& finger, Vec2 position, Engine::Ui::PointerButton button)
{
    PointerEvent click;
    click.Pointer = finger.Pointer;
    click.Button = button;
    click.Position = click.PressPosition = position;
    click.Over = click.PressedOver = finger.Over;
    click.Pressed = target;
    click.PressTime = Engine::Time::Unscaled();
    click.Clicks = 1;
    click.MayClick = true;
    Engine::Ui::Send(target, &ClickHandler::PointerClicked, click);
}

}

void ZelkTouchModule::Ensure()
{
    constexpr float inches = 0.06f;
    constexpr int least = 10;
    if (!Game::ZelkMobileMode::On())
        return;
    Ref<EventSystem> system = EventSystem::Current();
    if (!system)
        system = Engine::FindAny<EventSystem>();
    if (!system)
        return;
    // At 400 dpi this is 24 pixels; at 100 it would be 6, so the least of 10 holds. It is set on
    // each call, even if the module is there already.
    system->DragThreshold = std::max(Base::RoundToInt(Dpi() * inches), least);
    Node& node = system->MyNode();
    if (node.Find<ZelkTouchModule>())
        return;
    // They have to go at once: the loop searches again after each, and would find one that is
    // merely marked to be destroyed.
    while (const Ref<InputModule> usual = node.Find<InputModule>())
        usual->DestroyNow();
    node.Add<ZelkTouchModule>();
    Base::Log::Info("[MOBIL] dokunma modülü: uzun basma {0:F2} sn = sağ tık, sürükleme eşiği {1} px", LongPress,
                    system->DragThreshold);
}

void ZelkTouchModule::Process()
{
    // The pointers must be up to date before RightClick looks the finger up in them.
    InputModule::Process();
    ZelkMobileItemMenu::CloseWithCell();
    PutDown();
    const auto& touches = Engine::Input::Touches();
    // Forgets fingers whose end was never reported.
    if (touches.empty())
        _down.clear();
    // A copy, because a long press runs handlers while the loop is still going.
    for (const Touch& touch : std::vector(touches))
        Follow(touch);
}

void ZelkTouchModule::Follow(const Touch& touch)
{
    constexpr float mmPerInch = 25.4f;
    const double now = Engine::Time::Unscaled();
    if (touch.Phase == TouchPhase::Began) {
        _down[touch.Finger] = {now, touch.Position};
        return ZelkMobileItemMenu::TouchBegan(touch.Position);
    }
    if (touch.Phase == TouchPhase::Ended || touch.Phase == TouchPhase::Cancelled) {
        _down.erase(touch.Finger);
        return;
    }
    const auto finger = _down.find(touch.Finger);
    if (finger == _down.end() || finger->second.Done)
        return;
    // At 400 dpi a millimetre is about 15.7 pixels.
    const bool hasMoved = (touch.Position - finger->second.Place).Length() > Dpi() * StillMm / mmPerInch;
    const bool isLong = now - finger->second.Since >= LongPress;
    // Done stays set until the finger lifts: one touch gives one right click at most, and coming
    // back to the first place doesn't start it again.
    finger->second.Done = hasMoved || isLong;
    if (isLong && !hasMoved)
        RightClick(touch.Finger, touch.Position);
}

void ZelkTouchModule::RightClick(int finger, Vec2 position)
{
    const auto known = Pointers.find(finger);
    if (known == Pointers.end() || !known->second.Over)
        return;
    PointerEvent& pointer = known->second;
    const Ref<Node> root = pointer.Over.Node, target = Engine::Ui::FindHandler<ClickHandler>(root);
    const Ref<ZelkItemCell> cell = target ? target->Find<ZelkItemCell>() : nullptr;
    if (cell && cell->Item() && !ZelkCursorItem::Carrying()) {
        ZelkMobileItemMenu::Open(cell);
        // Opening may not have selected this cell, so that is checked first. Making this node the
        // dragged one brings the finger's further moves to Dragged and DragEnded below.
        if (ZelkMobileItemMenu::Selected() == cell && !pointer.Dragging) {
            _pressed = cell;
            pointer.Dragged = &MyNode();
        }
    } else if (const Ref<ZelkW5RowPress> row = target ? target->Find<ZelkW5RowPress>() : nullptr; row && row->right) {
        row->right(position);
    } else {
        // What is left gets a plain right click, but not the mobile HUD, buttons, or a target
        // other than the one the finger came down on.
        const Ref<Node> pressed = Engine::Ui::FindHandler<ClickHandler>(pointer.PressedOver.Node);
        if (!target || target->FindAbove<ZelkMobileHud>() || target->Find<Selectable>() || (pressed && pressed != target))
            return;    // lifting the finger clicks as usual
        ClickAt(target, pointer, position, Engine::Ui::PointerButton::Right);
    }
    // The long press was used, so lifting the finger must not click as well.
    pointer.MayClick = false;
    LongPresses++;
    LastTarget = root;
}

// ---- items that a finger carries

void ZelkTouchModule::Dragged(PointerEvent& e)
{
    // As long as the finger is within the cell the menu stays open and the item stays where it is.
    if (!_pressed || _pressed->Rect()->ContainsScreen(e.Position, _pressed->Rect()->CanvasCamera()))
        return;
    ZelkMobileItemMenu::Close();
    // _pressed is emptied, so further moves of the finger don't take the item again.
    std::exchange(_pressed, nullptr)->TakeInHand();
    _putUntil = 0;    // the last one's place isn't this one's
    _carries = true;
}

void ZelkTouchModule::DragEnded(PointerEvent& e)
{
    _pressed = nullptr;
    if (!std::exchange(_carries, false))
        return;
    // The event is kept, because the finger's place is needed after the finger has gone.
    _left = e;
    if (Engine::Ui::IsCancelled(e))    // it goes back to where it came from
        _left.Over = {};
    _putUntil = Engine::Time::Unscaled() + ServerAnswers;
}

/// A quick finger has left before the server gives the item into the hand.
void ZelkTouchModule::PutDown()
{
    // Tried on each Process until the item is in the hand or the two seconds are over; after that
    // an item that comes late stays in the hand.
    if (Engine::Time::Unscaled() >= _putUntil || !ZelkCursorItem::Carrying())
        return;
    _putUntil = 0;
    const Ref<Node> target = Engine::Ui::FindHandler<ClickHandler>(_left.Over.Node);
    // Let go over nothing that takes clicks, the item isn't left in the hand.
    if (!target)
        ZelkNotice::Tell("çanta", ZelkCursorItem::PutBackOrFree());
    else if (!target->Find<Selectable>() || Engine::Ui::FindHandler<Engine::Ui::DropHandler>(target) == target)
        ClickAt(target, _left, _left.Position, Engine::Ui::PointerButton::Left);    // other buttons wait for a tap
}

// ---- buttons and panels

void ZelkMobilePress::PointerDown(PointerEvent& e) { _down = _down || e.Button == Engine::Ui::PointerButton::Left; }
// Only the left button releases; others leave the state as it is.
void ZelkMobilePress::PointerUp(PointerEvent& e) { _down = _down && e.Button != Engine::Ui::PointerButton::Left; }

// Moves _t between 0 and 1 in a tenth of a second: fully pressed, the box has a scale of 0.92 and
// the glow an alpha of 0.75. The clamping makes _t meet the goal exactly, so the comparison ends
// the work when nothing moves.
void ZelkMobilePress::Update()
{
    constexpr float aSecond = 10, shrink = 0.08f, brightest = 0.75f;
    const float goal = _down ? 1 : 0;
    if (_t == goal)
        return;
    const float step = Engine::Time::UnscaledDelta() * aSecond;
    _t = _down ? std::min(_t + step, goal) : std::max(_t - step, goal);
    Box::Of(MyNode())->SetScale(1 - shrink * _t);
    if (glow)
        glow->SetAlpha(_t * brightest);
}

void ZelkMobileDragScroll::Dragged(PointerEvent& e)
{
    const Box& box = *Box::Of(MyNode());
    // Both places are turned into the box's own units before they are subtracted, so the panel
    // follows the finger at any scale of the canvas. If either can't be converted, nothing
    // scrolls.
    const auto now = box.FromScreen(e.Position, e.PressCamera()), before = box.FromScreen(e.Position - e.Delta, e.PressCamera());
    if (scrollBy && now && before)
        scrollBy(now->Y - before->Y);
}

}
