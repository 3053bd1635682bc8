#pragma once

#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Listeners.h"

namespace Zelk::Engine {
struct Sprite;
}

namespace Zelk::Engine::Ui {

/// What all controls share: whether they can be used, and how a graphic shows their state.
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

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("normal", &Tints::Normal);
            visit("highlighted", &Tints::Highlighted);
            visit("pressed", &Tints::Pressed);
            visit("selected", &Tints::Selected);
            visit("disabled", &Tints::Disabled);
            visit("multiplier", &Tints::Multiplier);
            visit("fadeSeconds", &Tints::FadeSeconds);
        }
    };
    struct Sprites {    // a missing one shows the graphic's own
        std::shared_ptr<Engine::Sprite> Highlighted, Pressed, Selected, Disabled;
        bool operator==(const Sprites&) const = default;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("highlighted", &Sprites::Highlighted);
            visit("pressed", &Sprites::Pressed);
            visit("selected", &Sprites::Selected);
            visit("disabled", &Sprites::Disabled);
        }
    };

    bool Interactable() const { return _interactable; }    // its own switch
    void SetInteractable(bool interactable);
    bool Usable() const;    // also as the groups above it say

    // What shows the state: the graphic of its own node, unless set.
    Ref<Graphic> Target() const;
    void SetTarget(Ref<Graphic> target);
    enum Transition Transition() const { return _transition; }
    void SetTransition(enum Transition transition);
    const Tints& Colors() const { return _tints; }
    void SetColors(const Tints& tints);    // and shows tints
    const Sprites& Pictures() const { return _sprites; }
    void SetPictures(const Sprites& sprites);    // and shows them in place of tints

    enum State State() const;
    void ShowState(bool atOnce = true);    // without fading
    void Select();                         // gives it the focus

    void Enable() override;
    void Disable() override;
    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;
    void PointerDown(PointerEvent& e) override;
    void PointerUp(PointerEvent& e) override;
    void Selected() override;
    void Deselected() override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("interactable", &Selectable::_interactable);
        visit("target", &Selectable::_target);
        visit("transition", &Selectable::_transition);
        visit("colors", &Selectable::_tints);
        visit("pictures", &Selectable::_sprites);
    }

    static void FadeAll();    // a step of the frame

protected:
    virtual void StateChanged(enum State, bool /*atOnce*/) {}    // after the transition has begun

private:
    void FadeTo(const Color& tint, float seconds);

    bool _interactable = true;
    bool _over = false, _down = false, _selected = false;
    enum Transition _transition = Transition::Tint;
    Tints _tints;
    Sprites _sprites;
    Ref<Graphic> _target;

    enum State _shown = State::Normal;
    Color _fadeFrom, _fadeTo;
    double _fadeBegan = 0;
    float _fadeSeconds = 0;    // none under way: 0
};

}
