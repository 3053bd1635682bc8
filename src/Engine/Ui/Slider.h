#pragma once

#include "Engine/Ui/Selectable.h"

namespace Zelk::Engine::Ui {

class Box;

/// A value between two ends, dragged by its handle or set by a press on its way. Left to right.
class Slider : public Selectable, public BeginDragHandler, public DragHandler {
public:
    float Value() const { return _value; }
    void SetValue(float value, bool tell = true);    // clamped, and rounded when it is whole
    float Min() const { return _min; }
    float Max() const { return _max; }
    void SetRange(float min, float max);
    bool Whole() const { return _whole; }
    void SetWhole(bool whole);
    float Share() const;    // of the way from min to max
    Listeners<float> Changed;

    // Both lie in areas that are as wide as the way; their anchors follow the value.
    void SetFill(Ref<Box> fill);
    void SetHandle(Ref<Box> handle);
    Ref<Box> Fill() const { return _fill; }
    Ref<Box> Handle() const { return _handle; }

    void Enable() override;
    void PointerDown(PointerEvent& e) override;
    void DragBegan(PointerEvent& e) override;
    void Dragged(PointerEvent& e) override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Selectable::Fields(visit);
        visit("min", &Slider::_min);
        visit("max", &Slider::_max);
        visit("whole", &Slider::_whole);
        visit("value", &Slider::_value);
        visit("fill", &Slider::_fill);
        visit("handle", &Slider::_handle);
    }

private:
    std::optional<float> PointedAt(const PointerEvent& e) const;    // share of the way; none when it can't be moved
    void SetShare(float share);
    void Arrange();

    float _value = 0, _min = 0, _max = 1;
    bool _whole = false;
    Ref<Box> _fill, _handle;
    float _grab = 0;      // from the pointer to the middle of the handle
    float _before = 0;    // as the press found it
};

}
