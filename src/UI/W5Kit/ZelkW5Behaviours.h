#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

// Small things that windows give to their controls.

namespace Zelk::UI {

using Engine::Component;
using Engine::Ui::DownHandler;
using Engine::Ui::DragHandler;
using Engine::Ui::EnterHandler;
using Engine::Ui::ExitHandler;
using Engine::Ui::UpHandler;

/// Grows under the pointer and dips when pressed.
class ZelkW5Hover : public Component, public EnterHandler, public ExitHandler, public DownHandler, public UpHandler {
public:
    Ref<Graphic> glow;    // brightens with it
    float hoverScale = 1.04f;
    std::shared_ptr<Engine::Material> fx;    // its "_Amount" follows

    void Wake() override;
    void Update() override;
    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;
    void PointerDown(PointerEvent& e) override;
    void PointerUp(PointerEvent& e) override;

private:
    float _target = 1, _scale = 1, _glow = 0, _press = 0, _base = 1;
    bool _over = false;
};

/// Enter doesn't answer this question; the button does.
class ZelkW5NoEnterOk : public Component {
public:
    static Ref<ZelkW5NoEnterOk> On(const Ref<ZelkW5Modal>& m);
    bool Holding() const { return _held; }
    static std::function<bool()> EnterProbe;    // whether Enter went down; tests have their own for a while

    static constexpr int Order = 40;    // before the question sees the key
    void Update() override;
    void LateUpdate() override;

private:
    Ref<ZelkW5Modal> _m;
    bool _held = false;
};

/// A tooltip for parts that may stand in any window: they show it in the common one of the hosted windows.
namespace ZelkW5HoverTip {
void On(const Ref<Box>& r, std::function<std::string()> text);
}

/// A count in the corner of a control: "1" to "9", then "9+". Hidden at 0.
class ZelkW5NotifyDot : public Component {
public:
    static Ref<ZelkW5NotifyDot> Add(const Ref<Box>& on, float size = 16, Vec2 offset = {-2, -2});
    void Set(int32_t n);
    int32_t Count = 0;
    bool Shown() const;

private:
    Ref<Label> _t;
};

class ZelkW5RowPress : public Component, public DownHandler {
public:
    std::function<void()> down;
    std::function<void(Vec2 screen)> right;    // the right button
    void PointerDown(PointerEvent& e) override;
};

/// Tells when something is held and when no longer; sliding off lets it go.
class ZelkW5HoldRelay : public Component, public DownHandler, public UpHandler, public ExitHandler {
public:
    std::function<void()> Down, Up;
    void PointerDown(PointerEvent& e) override;
    void PointerUp(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;
};

/// Drags any box by this control.
class ZelkW5WindowDragAny : public Component, public DragHandler {
public:
    /// Never out of its parent; without a handle, by itself. One without a picture gets a clear one.
    static Ref<ZelkW5WindowDragAny> Within(const Ref<Box>& panel, const Ref<Box>& handle = {});

    Ref<Box> target;
    bool keepInside = false;
    bool Moved = false;        // ever
    void Enable() override;    // a window that was left beyond the edge opens inside
    void Dragged(PointerEvent& e) override;
    void StayInside();    // if it may not leave its parent
};

/// A band of light over a button, while that can be used.
class ZelkW5Shine : public Component {
public:
    Ref<Button> button;
    Ref<Graphic> band;
    void LateUpdate() override;

private:
    double _next = 0;
    bool _usable = true;
};

namespace ZelkW5Tick {
Ref<Box> Add(const Ref<Box>& parent, float size, const Color& c);    // a check mark
}

}
