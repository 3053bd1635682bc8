/*
 * Keeps a number within a range and shows it by the anchors of a fill and a handle. A pointer is
 * read as a share of the way, the parent of the handle or else of the fill, and goes through
 * SetShare into SetValue, which rounds, clamps, arranges and raises Changed.
 */
#include "Engine/Ui/Slider.h"

#include "Base/Numbers.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/ScrollView.h"

#include <cmath>

namespace Zelk::Engine::Ui {

void Slider::SetValue(float value, bool tell)
{
    if (_whole)
        value = std::nearbyint(value);
    // Without the test, NaN would come out of std::min and std::max as _max.
    value = std::isnan(value) ? _min : std::max(_min, std::min(_max, value));
    if (value == _value)
        return;
    _value = value;
    Arrange();
    if (tell)
        Changed.Raise(value);
}

void Slider::SetRange(float min, float max)
{
    _min = min;
    _max = max;
    SetValue(_value);
    // SetValue returns early if the value stays, yet its share may differ: 5 is 0.5 of 0 to 10,
    // but 0.25 of 0 to 20.
    Arrange();
}

void Slider::SetWhole(bool whole)
{
    _whole = whole;
    SetValue(_value);
}

void Slider::SetShare(float share) { SetValue(_min + (_max - _min) * Base::Clamp01(share)); }

float Slider::Share() const { return _max > _min ? Base::Clamp01((_value - _min) / (_max - _min)) : 0; }

void Slider::SetFill(Ref<Box> fill)
{
    _fill = fill;
    Arrange();
}

void Slider::SetHandle(Ref<Box> handle)
{
    _handle = handle;
    Arrange();
}

void Slider::Arrange()
{
    const float share = Share();
    if (_fill)
        _fill->SetAnchors({0, _fill->Place().AnchorMin.Y}, {share, _fill->Place().AnchorMax.Y});
    if (_handle)
        _handle->SetAnchors({share, _handle->Place().AnchorMin.Y}, {share, _handle->Place().AnchorMax.Y});
}

void Slider::Enable()
{
    Selectable::Enable();
    Arrange();
}

std::optional<float> Slider::PointedAt(const PointerEvent& e) const
{
    const Ref<Box> end = _handle ? _handle : _fill, way = end ? end->Parent() : nullptr;
    if (e.Button != PointerButton::Left || !way || !Usable())
        return {};
    const std::optional<Vec2> share = way->ShareAt(e.Position);
    return share ? std::optional(share->X) : std::nullopt;
}

void Slider::PointerDown(PointerEvent& e)
{
    Selectable::PointerDown(e);
    _before = _value;
    const std::optional<float> at = PointedAt(e);
    if (!at)
        return;
    e.UsesThreshold = e.Pointer > PointerEvent::Mouse;    // a finger may mean the page
    const bool grabbed = _handle && _handle->ContainsScreen(e.Position, _handle->CanvasCamera());
    // Grabbed at 0.48 while the share is 0.5, it keeps 0.02, so the handle does not jump to the
    // pointer.
    _grab = grabbed ? Share() - *at : 0;
    if (!grabbed)
        SetShare(*at);
}

/// A finger that goes up or down draws the page around it.
void Slider::DragBegan(PointerEvent& e)
{
    const Vec2 way = e.Position - e.PressPosition;
    const Ref<ScrollView> page = MyNode().FindAbove<ScrollView>();
    if (e.Pointer <= PointerEvent::Mouse || !page || std::fabs(way.Y) <= std::fabs(way.X))
        return;
    // PointerDown may already have moved the value to the finger; that is undone before the page
    // takes over.
    SetValue(_before);
    e.Dragged = &page->MyNode();    // which gets the rest, too
    page->DragBegan(e);
}

void Slider::Dragged(PointerEvent& e)
{
    if (const std::optional<float> at = PointedAt(e))
        SetShare(*at + _grab);
}

}
