/*
 * Places a handle along its parent by anchors from 0 to 1, and turns pointer positions back into a
 * value. A press stores the offset between pointer and handle, which later drags add before
 * SetStart hands the value to SetValue.
 */
#include "Engine/Ui/ScrollBar.h"

#include "Base/Numbers.h"
#include "Engine/Ui/Box.h"

namespace Zelk::Engine::Ui {

void ScrollBar::SetValue(float value, bool tell)
{
    value = Base::Clamp01(value);
    if (value == _value)
        return;
    _value = value;
    Arrange();
    if (tell)
        Changed.Raise(value);
}

void ScrollBar::SetHandleSize(float size)
{
    _size = Base::Clamp01(std::max(size, SmallestHandle));
    Arrange();
}

void ScrollBar::SetDirection(enum Direction direction)
{
    _direction = direction;
    Arrange();
}

void ScrollBar::SetHandle(Ref<Box> handle)
{
    _handle = handle;
    Arrange();
}

// The value spans only the way that the handle leaves free: 0.5 with a size of 0.2 starts at 0.4.
float ScrollBar::HandleStart() const { return (Backwards() ? 1 - _value : _value) * (1 - _size); }

void ScrollBar::SetStart(float start)
{
    // A handle that fills the whole way cannot move, and the division below would be by zero.
    if (_size >= 1)
        return;
    const float value = Base::Clamp01(start / (1 - _size));
    SetValue(Backwards() ? 1 - value : value);
}

void ScrollBar::Arrange()
{
    if (!_handle)
        return;
    const float from = HandleStart(), to = from + _size;
    if (Upright())
        _handle->SetAnchors({0, from}, {1, to});
    else
        _handle->SetAnchors({from, 0}, {to, 1});
}

void ScrollBar::Enable()
{
    Selectable::Enable();
    Arrange();
}

std::optional<float> ScrollBar::PointedAt(const PointerEvent& e) const
{
    const Ref<Box> way = _handle ? _handle->Parent() : nullptr;
    if (e.Button != PointerButton::Left || !way || !Usable())
        return {};
    const std::optional<Vec2> share = way->ShareAt(e.Position);
    return share ? std::optional(Upright() ? share->Y : share->X) : std::nullopt;
}

void ScrollBar::PointerDown(PointerEvent& e)
{
    Selectable::PointerDown(e);
    const std::optional<float> at = PointedAt(e);
    if (!at)
        return;
    e.UsesThreshold = false;
    const bool grabbed = *at >= HandleStart() && *at <= HandleStart() + _size;
    // A grabbed handle keeps its distance to the pointer; elsewhere its middle jumps there. With a
    // size of 0.2, a press at 0.7 gives a start of 0.6.
    _grab = grabbed ? HandleStart() - *at : -_size / 2;
    if (!grabbed)
        SetStart(*at + _grab);
}

void ScrollBar::Dragged(PointerEvent& e)
{
    if (const std::optional<float> at = PointedAt(e))
        SetStart(*at + _grab);
}

}
