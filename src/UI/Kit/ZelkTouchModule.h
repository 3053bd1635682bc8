#pragma once

#include "Engine/Core/Input.h"
#include "Engine/Ui/EventSystem.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <map>

namespace Zelk::UI {

class ZelkItemCell;

/// The input of a touch screen: a finger that stays where it is clicks with the right button, and opens the menu of an item.
/// Drawn on from there, it carries the item along.
class ZelkTouchModule : public Engine::Ui::InputModule, public Engine::Ui::DragHandler, public Engine::Ui::EndDragHandler {
public:
    static constexpr float LongPress = 0.45f;    // seconds
    static constexpr float StillMm = 2.5f;       // how far a finger may wander meanwhile

    static void Ensure();    // on mobile devices; the event system has it from then on
    void Process() override;
    void RightClick(int finger, Vec2 position);
    void Dragged(PointerEvent& e) override;
    void DragEnded(PointerEvent& e) override;

    static inline int32_t LongPresses = 0;
    static inline Ref<Node> LastTarget;

private:
    struct Down {
        double Since = 0;
        Vec2 Place;
        bool Done = false;    // has moved, or pressed long already
    };
    void Follow(const Engine::Touch& touch);
    void PutDown();

    std::map<int, Down> _down;
    Ref<ZelkItemCell> _pressed;    // its menu is open, and the finger still there
    bool _carries = false;
    PointerEvent _left;    // where the finger let go of it
    double _putUntil = 0;
};

/// A round button that gives way under a finger.
class ZelkMobilePress : public Engine::Component,
                        public Engine::Ui::DownHandler,
                        public Engine::Ui::UpHandler,
                        public Engine::Ui::ExitHandler {
public:
    Ref<Image> glow;    // may be unset

    void PointerDown(PointerEvent& e) override;
    void PointerUp(PointerEvent& e) override;
    void PointerLeft(PointerEvent&) override { _down = false; }
    void Update() override;

private:
    bool _down = false;
    float _t = 0;    // 0 .. 1
};

/// Scrolls what lies behind a panel when a finger is drawn over it.
class ZelkMobileDragScroll : public Engine::Component, public Engine::Ui::BeginDragHandler, public Engine::Ui::DragHandler {
public:
    std::function<void(float up)> scrollBy;    // in units of its own box

    void DragBegan(PointerEvent&) override {}    // so that the drag comes here
    void Dragged(PointerEvent& e) override;
};

}
