#pragma once

#include "Engine/Ui/Selectable.h"

namespace Zelk::Engine::Ui {

class Box;

/// A handle on a way. Its length tells how much of the whole is seen, its place where.
class ScrollBar : public Selectable, public BeginDragHandler, public DragHandler {
public:
    enum class Direction : uint8_t { LeftToRight, RightToLeft, BottomToTop, TopToBottom };    // as the value grows

    float Value() const { return _value; }    // 0 .. 1
    void SetValue(float value, bool tell = true);
    float HandleSize() const { return _size; }    // share of the way
    void SetHandleSize(float size);
    ScrollBar::Direction Direction() const { return _direction; }
    void SetDirection(enum Direction direction);
    Ref<Box> Handle() const { return _handle; }
    void SetHandle(Ref<Box> handle);
    Listeners<float> Changed;

    void PointerDown(PointerEvent& e) override;    // beside the handle: moves towards the pointer
    void DragBegan(PointerEvent& e) override;
    void Dragged(PointerEvent& e) override;

private:
    float _value = 0, _size = 0.2f;
    enum Direction _direction = Direction::LeftToRight;
    Ref<Box> _handle;
};

}
