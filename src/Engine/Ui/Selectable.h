#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Listeners.h"

namespace Zelk::Engine {
struct Sprite;
}

namespace Zelk::Engine::Ui {

/// What all controls share: whether they can be used, and how their graphic shows their state.
class Selectable : public Component,
                   public EnterHandler,
                   public ExitHandler,
                   public DownHandler,
                   public UpHandler,
                   public SelectHandler,
                   public DeselectHandler {
public:
    enum class State : uint8_t { Normal, Highlighted, Pressed, Selected, Disabled };
    enum class Transition : uint8_t { None, Tint, Sprites };
    struct Tints {
        Color Normal, Highlighted = Color::Of(245, 245, 245), Pressed = Color::Of(200, 200, 200),
                      Selected = Color::Of(245, 245, 245), Disabled = Color::Of(200, 200, 200, 128);
        float Multiplier = 1;    // above 1 it brightens
        float FadeSeconds = 0.1f;
        bool operator==(const Tints&) const = default;
    };
    struct Sprites {    // a missing one shows the graphic's own
        std::shared_ptr<Engine::Sprite> Highlighted, Pressed, Selected, Disabled;
        bool operator==(const Sprites&) const = default;
    };

    bool Interactable() const { return _interactable; }    // its own switch
    void SetInteractable(bool interactable);
    bool Usable() const;    // also as the groups above it say

    // The graphic that shows the state; at first that of its own node.
    Ref<Graphic> Target() const { return _target; }
    void SetTarget(Ref<Graphic> target);
    Selectable::Transition Transition() const { return _transition; }
    void SetTransition(enum Transition transition);
    const Tints& Colors() const { return _tints; }
    void SetColors(const Tints& tints);    // and shows tints
    const Sprites& Pictures() const { return _sprites; }
    void SetPictures(Sprites sprites);    // and shows them in place of tints

    enum State State() const;
    void ShowState(bool atOnce);    // without fading
    void Select();                  // gives it the focus

    void Wake() override;
    void Enable() override;
    void Disable() override;
    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;
    void PointerDown(PointerEvent& e) override;
    void PointerUp(PointerEvent& e) override;
    void Selected() override;
    void Deselected() override;

protected:
    virtual void StateChanged(enum State state, bool atOnce);    // shows the transition

private:
    bool _interactable = true;
    bool _over = false, _down = false, _selected = false;
    enum Transition _transition = Transition::Tint;
    Tints _tints;
    Sprites _sprites;
    Ref<Graphic> _target;
};

}
