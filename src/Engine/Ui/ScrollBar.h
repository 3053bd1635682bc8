#pragma once

#include "Engine/Ui/Selectable.h"

namespace Zelk::Engine::Ui {

class Box;

/// A handle on a way. Its length tells how much of the whole is seen, its place where.
class ScrollBar : public Selectable, public DragHandler {
public:
    enum class Direction : uint8_t { LeftToRight, RightToLeft, BottomToTop, TopToBottom };    // as the value grows

    float Value() const { return _value; }    // 0 .. 1
    void SetValue(float value, bool tell = true);
    float HandleSize() const { return _size; }    // share of the way
    void SetHandleSize(float size);
    float SmallestHandle = 0;    // of a very long way, so that it can still be grabbed
    ScrollBar::Direction Direction() const { return _direction; }
    void SetDirection(enum Direction direction);
    Ref<Box> Handle() const { return _handle; }
    void SetHandle(Ref<Box> handle);    // its anchors follow the value; its parent is the way
    Listeners<float> Changed;

    void Enable() override;
    void PointerDown(PointerEvent& e) override;    // beside the handle: brings it there
    void Dragged(PointerEvent& e) override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Selectable::Fields(visit);
        visit("value", &ScrollBar::_value);
        visit("handleSize", &ScrollBar::_size);
        visit("smallestHandle", &ScrollBar::SmallestHandle);
        visit("direction", &ScrollBar::_direction);
        visit("handle", &ScrollBar::_handle);
    }

private:
    bool Upright() const { return _direction >= Direction::BottomToTop; }
    bool Backwards() const { return _direction == Direction::RightToLeft || _direction == Direction::TopToBottom; }
    float HandleStart() const;    // of the handle: share of the way, from the left or from below
    void SetStart(float start);
    std::optional<float>
    PointedAt(const PointerEvent& e) const;    // share of the way under the pointer; none when the bar can't be moved
    void Arrange();

    float _value = 0, _size = 0.2f;
    enum Direction _direction = Direction::LeftToRight;
    Ref<Box> _handle;
    float _grab = 0;    // from the pointer to the start of the handle
};

}
