/*
 * Folds a control's switch, pointer and focus into one state and shows it on a graphic by a tint
 * or another sprite. The events only set flags and call ShowState, which asks State() and notes
 * the result in _shown. A tint may take several frames: FadeTo enters the control in Fading(), and
 * FadeAll, a step of the frame, moves it on. When a group has changed, the same step also compares
 * _shown with State() for the enabled controls.
 */
#include "Engine/Ui/Selectable.h"

#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"

namespace Zelk::Engine::Ui {

namespace {

std::vector<Selectable*>& AllControls()
{
    // Never freed, so a control that is disabled while the program ends can still take itself out.
    // The pointers are bare and stay good only because Disable removes what Enable has entered.
    static auto& controls = *new std::vector<Selectable*>;
    return controls;
}

std::vector<Ref<Selectable>>& Fading()
{
    static auto& controls = *new std::vector<Ref<Selectable>>;
    return controls;
}

const FrameStep fadeStep("Layout", "Fading controls", {}, &Selectable::FadeAll);

}

bool Selectable::Usable() const { return _interactable && Active() && Group::InteractableAt(MyNode()); }

void Selectable::SetInteractable(bool interactable)
{
    if (interactable == _interactable)
        return;
    _interactable = interactable;
    ShowState(false);
}

Ref<Graphic> Selectable::Target() const { return _target ? _target : MyNode().Find<Graphic>(); }

void Selectable::SetTarget(Ref<Graphic> target)
{
    _target = target;
    ShowState();
}

void Selectable::SetTransition(enum Transition transition)
{
    if (transition == _transition)
        return;
    if (const Ref<Graphic> target = Target()) {    // the old one leaves no trace
        target->SetTint({});
        if (const Ref<Image> image = target->MyNode().Find<Image>(); _transition == Transition::Sprites && image)
            image->SetOverrideSprite(nullptr);
    }
    _transition = transition;
    ShowState();
}

void Selectable::SetColors(const Tints& tints)
{
    _tints = tints;
    SetTransition(Transition::Tint);
    // SetTransition returns early if tints were already shown, so new ones need this call.
    ShowState();
}

void Selectable::SetPictures(const Sprites& sprites)
{
    _sprites = sprites;
    SetTransition(Transition::Sprites);
    ShowState();
}

// ---- the state

enum Selectable::State Selectable::State() const
{
    // The first that holds wins: a focused control under the pointer is Selected, not Highlighted,
    // and a held one that becomes unusable is Disabled.
    return !Usable()   ? State::Disabled
           : _down     ? State::Pressed
           : _selected ? State::Selected
           : _over     ? State::Highlighted
                       : State::Normal;
}

void Selectable::ShowState(bool atOnce)
{
    if (!Active())
        return;
    _shown = State();
    const Ref<Graphic> target = Target();
    if (_transition == Transition::Tint) {
        // In the order of the State enum, whose value is the index; the multiplier goes into alpha
        // as well.
        const Color* const tints[] = {&_tints.Normal, &_tints.Highlighted, &_tints.Pressed, &_tints.Selected, &_tints.Disabled};
        const float m = _tints.Multiplier;
        FadeTo(*tints[int(_shown)] * Color{m, m, m, m}, atOnce ? 0 : _tints.FadeSeconds);
    } else if (_transition == Transition::Sprites && target) {
        const std::shared_ptr<Engine::Sprite> sprites[] = {nullptr, _sprites.Highlighted, _sprites.Pressed, _sprites.Selected,
                                                           _sprites.Disabled};
        if (const Ref<Image> image = target->MyNode().Find<Image>())
            image->SetOverrideSprite(sprites[int(_shown)]);
    }
    StateChanged(_shown, atOnce);
}

void Selectable::FadeTo(const Color& tint, float seconds)
{
    const Ref<Graphic> target = Target();
    if (!target)
        return;
    if (seconds <= 0 || target->Tint() == tint) {
        _fadeSeconds = 0;
        target->SetTint(tint);
        return;
    }
    // A fade under way is in the list already; it only gets a new goal and begins from the tint it
    // has reached, so nothing jumps.
    if (std::exchange(_fadeSeconds, seconds) == 0)
        Fading().emplace_back(this);
    _fadeFrom = target->Tint();
    _fadeTo = tint;
    _fadeBegan = Time::Unscaled();
}

void Selectable::FadeAll()
{
    static uint32_t groups = 0;
    // Walks by index and reads the size anew, as an override of StateChanged may enable controls
    // and so lengthen the list.
    if (std::exchange(groups, Group::Changed) != Group::Changed)
        for (size_t i = 0; i < AllControls().size(); i++)
            if (AllControls()[i]->State() != AllControls()[i]->_shown)
                AllControls()[i]->ShowState(false);

    std::erase_if(Fading(), [](const Ref<Selectable>& control) {
        if (!control || control->_fadeSeconds == 0)
            return true;
        // A fade of 0.1 s that began 0.025 s ago stands at a quarter; from 1 on, the goal itself
        // is set, so no rounding is left.
        const float share = float((Time::Unscaled() - control->_fadeBegan) / control->_fadeSeconds);
        if (const Ref<Graphic> target = control->Target())
            target->SetTint(share >= 1 ? control->_fadeTo : Lerp(control->_fadeFrom, control->_fadeTo, share));
        if (share < 1)
            return false;
        control->_fadeSeconds = 0;
        return true;
    });
}

// ---- what happens to it

void Selectable::Enable()
{
    AllControls().push_back(this);
    ShowState();
}

void Selectable::Disable()
{
    std::erase(AllControls(), this);
    // Cleared so that a later Enable does not begin with an old press or focus; the 0 in
    // _fadeSeconds makes FadeAll drop the entry.
    _over = _down = _selected = false;
    _fadeSeconds = 0;
    if (const Ref<EventSystem> events = EventSystem::Current(); events && events->SelectedNode() == Ref<Node>(&MyNode()))
        events->Select({});
    if (const Ref<Graphic> target = Target(); target && _transition == Transition::Tint)
        target->SetTint({});
}

void Selectable::Select()
{
    // The flag _selected is set in Selected(), not here.
    if (const Ref<EventSystem> events = EventSystem::Current(); events && Usable())
        events->Select(&MyNode());
}

void Selectable::PointerEntered(PointerEvent&)
{
    _over = true;
    ShowState(false);
}

void Selectable::PointerLeft(PointerEvent&)
{
    _over = false;
    ShowState(false);
}

void Selectable::PointerDown(PointerEvent& e)
{
    if (e.Button != PointerButton::Left)
        return;
    _down = true;
    Select();
    ShowState(false);
}

void Selectable::PointerUp(PointerEvent& e)
{
    if (e.Button != PointerButton::Left)
        return;
    _down = false;
    ShowState(false);
}

void Selectable::Selected()
{
    _selected = true;
    ShowState(false);
}

void Selectable::Deselected()
{
    _selected = false;
    ShowState(false);
}

}
