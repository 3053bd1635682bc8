#pragma once

#include "Engine/Ui/Selectable.h"

namespace Zelk::Engine::Ui {

class Box;

/// A value between two ends, dragged by its handle or set by a press on it. Left to right.
class Slider : public Selectable, public DragHandler {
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

    void PointerDown(PointerEvent& e) override;
    void Dragged(PointerEvent& e) override;

private:
    float _value = 0, _min = 0, _max = 1;
    bool _whole = false;
    Ref<Box> _fill, _handle;
};

}
