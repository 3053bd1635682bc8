/*
 * Moves a content box within a viewport by wheel, drag and bars, and tells its place as shares
 * from 0 to 1. Across() and Up() reckon a Way afresh from the boxes at each call; input turns it
 * into a wanted corner, and MoveTo alone shifts the content. LateUpdate follows: Glide measures
 * the speed of a drag or spends it afterwards, then the bars are brought up to date and Changed is
 * raised. A nested view passes drags on to the view around it, and the wheel too when it has
 * nothing to scroll itself.
 */
#include "Engine/Ui/ScrollView.h"

#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/ScrollBar.h"

#include <cmath>

namespace Zelk::Engine::Ui {

namespace {

constexpr float SlowestSpeed = 1;       // units a second; below it stands
constexpr float SpeedFollows = 10;      // a second: how quickly the speed of a drag is taken over
constexpr float ComesBack = 15;         // a second: how quickly a pulled content returns
constexpr float ElasticPull = 0.55f;    // of the way that it is dragged beyond its end; less and less

Ref<ScrollView> Around(const ScrollView& view)
{
    const Ref<Node> parent = view.MyNode().Parent();
    return parent ? parent->FindAbove<ScrollView>() : nullptr;
}

/// Where the pointer has come far enough for a drag. A quick finger is well beyond it in the next frame, which is not to be lost.
Vec2 WhereDragBegins(const PointerEvent& e)
{
    const Ref<EventSystem> events = EventSystem::Current();
    const float threshold = events && e.UsesThreshold ? float(events->DragThreshold) : 0;
    const Vec2 way = e.Position - e.PressPosition;
    // With a threshold of 10 and a pointer 40 to the right of the press, this gives the point 10
    // to the right; the other 30 then move the content. A way of zero length takes the second
    // branch, so nothing is divided by zero.
    return way.Length() > threshold ? e.PressPosition + way * (threshold / way.Length()) : e.Position;
}

/// Opened in this frame. Their updates begin in the next, but what is filled by then already shows.
std::vector<Ref<ScrollView>> opened;

const FrameStep openedStep("Layout", "Scroll bars of opened lists", {.After = "Animated texts"}, [] {
    // Emptied before the loop, so a view that is enabled by a LateUpdate waits for the next run.
    for (const Ref<ScrollView>& view : std::exchange(opened, {}))
        if (view && view->Active())
            view->LateUpdate();
});

/// How far a content follows that is dragged so far beyond its end.
float Stretched(float beyond, float room)
{
    // Nears the room but does not reach it: in a room of 100, a drag 100 beyond the end gives 0.55
    // / 1.55 of it, about 35.
    const float share = std::fabs(beyond) * ElasticPull / std::max(room, 1.0f);
    return std::copysign(room * share / (1 + share), beyond);
}

}

/// Where the content's left or lower edge may lie along one axis, and where it does; in the viewport's coordinates.
struct ScrollView::Way {
    Way(float from, float room, float at, float length, float pivot) : At(at), Room(room), Length(length)
    {
        // A longer content may lie from Least to Most: room 100 and length 300 from 0 give -200 to
        // 0. One that fits has a single place: length 60 and pivot 0.5 give 20 for both.
        Most = length > room ? from : from + (room - length) * pivot;
        Least = length > room ? from + room - length : Most;
    }

    float Least, Most, At;
    float Room, Length;    // of the viewport and the content

    bool Free() const { return Most - Least > 0.01f; }
    float Seen() const { return Free() ? Room / Length : 1; }
    float Beyond(float at) const { return at < Least ? at - Least : std::max(at - Most, 0.0f); }
    float Within(float at) const { return at - Beyond(at); }
    // Falls as the edge moves up the axis, since a content pushed right shows its left part: at
    // -50 between -200 and 0 it is 50 / 200 = 0.25.
    float Share(float whenAllIsSeen) const { return Free() ? Base::Clamp01((Most - At) / (Most - Least)) : whenAllIsSeen; }
    float AtShare(float share) const { return Most - (Most - Least) * Base::Clamp01(share); }
};

ScrollView::Way ScrollView::Across() const
{
    const Rect &view = Viewport()->Area(), &content = _content->Area();
    const float scale = _content->MyNode().Scale().X, at = _content->MyNode().Position().X + content.X * scale;
    return {view.X, view.Width, at, content.Width * scale, _content->Place().Pivot.X};
}

ScrollView::Way ScrollView::Up() const
{
    const Rect &view = Viewport()->Area(), &content = _content->Area();
    const float scale = _content->MyNode().Scale().Y, at = _content->MyNode().Position().Y + content.Y * scale;
    return {view.Y, view.Height, at, content.Height * scale, _content->Place().Pivot.Y};
}

Ref<Box> ScrollView::Viewport() const { return _viewport ? _viewport : Ref<Box>(Box::Of(MyNode())); }

// ---- where it is

Vec2 ScrollView::Position() const { return _content ? Vec2{Across().Share(0), Up().Share(1)} : Vec2{0, 1}; }

void ScrollView::SetPosition(const Vec2& position)
{
    // Leaves _speed alone, so inertia goes on from the new place unless Stop is called.
    if (_content)
        MoveTo({Across().AtShare(position.X), Up().AtShare(position.Y)});
}

/// Along the axes that it scrolls on.
void ScrollView::MoveTo(const Vec2& corner)
{
    const Vec2 way = corner - Vec2{Across().At, Up().At};
    _content->SetPosition(_content->Position() + Vec2{Horizontal ? way.X : 0, Vertical ? way.Y : 0});
}

void ScrollView::LateUpdate()
{
    if (!_content || !Viewport())
        return;
    const Sight sight{_content->Position(), _content->Size(), Viewport()->Area(), Horizontal, Vertical};
    if (!_draggedBy && _speed == Vec2() && sight == _seen)
        return;
    // Taken before Glide moves the content, so the next frame finds a difference and runs again,
    // until one passes with nothing changed.
    _seen = sight;
    Glide(Time::UnscaledDelta());
    ShowBar(_horizontalBar, _showHorizontal, _below, Across(), Horizontal);
    ShowBar(_verticalBar, _showVertical, _beside, Up(), Vertical);
    const Vec2 position = Position();
    // The first run only fills _told and raises nothing.
    if (std::exchange(_told, position).value_or(position) != position)
        Changed.Raise(position);
}

void ScrollView::Enable()
{
    FollowBars();
    opened.emplace_back(this);
}

void ScrollView::Disable()
{
    LeaveBars();
    _speed = {};
    _draggedBy.reset();
    _seen.reset();
}

// ---- how it moves

void ScrollView::Glide(float seconds)
{
    const Vec2 at{Across().At, Up().At};
    if (_draggedBy) {
        // Smoothed: at 0.02 s a frame it takes over a fifth of the difference, so one jerk before
        // the release counts little. The test keeps a delta of 0 from dividing.
        if (seconds > 0)
            _speed += ((at - _last) / seconds - _speed) * std::min(1.0f, seconds * SpeedFollows);
        _last = at;
        return;
    }
    const auto next = [&](const Way& way, float& speed) {
        if (const float beyond = way.Beyond(way.At); beyond != 0 && Elastic) {
            speed = 0;
            // Exponential, so the frame rate does not matter: 20 units beyond become 20 * e^-0.3,
            // about 14.8, after 0.02 s. What is less than half a unit snaps to the end, which
            // decay alone would only approach.
            const float left = beyond * std::exp(-seconds * ComesBack);
            return way.Within(way.At) + (std::fabs(left) < 0.5f ? 0 : left);
        }
        speed *= std::pow(Deceleration, seconds);
        const float goal = way.At + speed * seconds;
        // At an end the speed is dropped and Within holds the content there; one that fits is
        // brought to its single place in the same way.
        if (std::fabs(speed) < SlowestSpeed || way.Beyond(goal) != 0)
            speed = 0;
        return way.Within(goal);
    };
    const Vec2 goal{next(Across(), _speed.X), next(Up(), _speed.Y)};
    if (goal != at)
        MoveTo(goal);
}

void ScrollView::PointerScrolled(PointerEvent& e)
{
    if (!_content || !Active())
        return;
    const Way across = Across(), up = Up();
    if (const Ref<ScrollView> outer = Around(*this); outer && !(Horizontal && across.Free()) && !(Vertical && up.Free()))
        return outer->PointerScrolled(e);
    Stop();
    const float notches = Vertical ? e.Scroll.X : e.Scroll.X + e.Scroll.Y;    // one wheel serves either way
    // A positive Scroll.Y lowers the content and so shows what is above: one notch at a Step of 19
    // moves its edge 19 down.
    MoveTo({across.Within(across.At + notches * Step), up.Within(up.At - e.Scroll.Y * Step)});
}

/// A list in it that was hidden meanwhile has kept the end of the drag to itself.
bool ScrollView::IsDraggedByAnother(const PointerEvent& e) const
{
    const Ref<EventSystem> events = EventSystem::Current();
    const PointerEvent* const other = events && _draggedBy && _draggedBy != e.Pointer ? events->Pointer(*_draggedBy) : nullptr;
    return other && other->Dragging && other->Dragged;
}

void ScrollView::DragBegan(PointerEvent& e)
{
    const Ref<Box> viewport = Viewport();
    const std::optional<Vec2> at = viewport ? viewport->FromScreen(WhereDragBegins(e), viewport->CanvasCamera()) : std::nullopt;
    if (e.Button != PointerButton::Left || !_content || !at || IsDraggedByAnother(e))
        return;
    Stop();
    _draggedBy = e.Pointer;
    _grabbedAt = *at;
    _pulled = _last = {Across().At, Up().At};
    if (const Ref<ScrollView> outer = Around(*this))
        outer->DragBegan(e);
}

void ScrollView::Dragged(PointerEvent& e)
{
    if (_draggedBy != e.Pointer || !_content)
        return;
    const Ref<Box> viewport = Viewport();
    const std::optional<Vec2> at = viewport->FromScreen(e.Position, viewport->CanvasCamera());
    if (!at)
        return;
    const Vec2 wanted = _pulled + *at - _grabbedAt;
    const auto allowed = [&](const Way& way, float to) {
        return way.Within(to) + (Elastic ? Stretched(way.Beyond(to), way.Room) : 0);
    };
    const Vec2 before = _content->Position();
    MoveTo({allowed(Across(), wanted.X), allowed(Up(), wanted.Y)});
    const Vec2 moved = _content->Position() - before;
    // Where this one moved, the outer views start afresh from the pointer's present place, so
    // their own Dragged finds a way of 0 on that axis. Once this one stands at its end, their
    // start stays, and they move by what follows.
    for (Ref<ScrollView> outer = Around(*this); outer && outer->_draggedBy == e.Pointer; outer = Around(*outer)) {
        const Ref<Box> around = outer->Viewport();
        const Vec2 here = around->FromScreen(e.Position, around->CanvasCamera()).value_or(outer->_grabbedAt);
        if (moved.X != 0)    // the others go on along an axis only where this one has come to its end
            outer->_grabbedAt.X = here.X, outer->_pulled.X = outer->Across().At;
        if (moved.Y != 0)
            outer->_grabbedAt.Y = here.Y, outer->_pulled.Y = outer->Up().At;
    }
    if (const Ref<ScrollView> outer = Around(*this))
        outer->Dragged(e);
}

void ScrollView::DragEnded(PointerEvent& e)
{
    if (_draggedBy != e.Pointer)
        return;
    // With Inertia the last _speed stays, and Glide spends it from the next LateUpdate on.
    _draggedBy.reset();
    if (!Inertia)
        Stop();
    if (const Ref<ScrollView> outer = Around(*this))
        outer->DragEnded(e);
}

// ---- bars

void ScrollView::SetHorizontalBar(Ref<ScrollBar> bar, Show show)
{
    // Done before the member changes, as the old bar can only be unsubscribed while it is still
    // held here.
    LeaveBars();
    _horizontalBar = bar;
    _showHorizontal = show;
    FollowBars();
}

void ScrollView::SetVerticalBar(Ref<ScrollBar> bar, Show show)
{
    LeaveBars();
    _verticalBar = bar;
    _showVertical = show;
    FollowBars();
}

void ScrollView::FollowBars()
{
    // Without _seen, the next LateUpdate brings the bars up to date even if nothing has moved.
    _seen.reset();
    if (!Active())
        return;
    if (_horizontalBar)
        _horizontalBar->Changed.Subscribe<&ScrollView::SetHorizontalPosition>(this);
    if (_verticalBar)
        _verticalBar->Changed.Subscribe<&ScrollView::SetVerticalPosition>(this);
}

void ScrollView::LeaveBars()
{
    if (_horizontalBar)
        _horizontalBar->Changed.Unsubscribe<&ScrollView::SetHorizontalPosition>(this);
    if (_verticalBar)
        _verticalBar->Changed.Unsubscribe<&ScrollView::SetVerticalPosition>(this);
}

void ScrollView::ShowBar(const Ref<ScrollBar>& bar, Show show, Room& room, const Way& way, bool scrolls)
{
    if (!bar)
        return;
    const bool shown = scrolls && (show == Show::Always || way.Free());
    bar->MyNode().SetActive(shown);
    if (const Box* box = Box::Of(bar->MyNode());
        box && show == Show::WhenNeededAndExpand && box->Parent() == Viewport()->Parent())
        TakeRoom(*box, room, !shown);
    bar->SetHandleSize(way.Seen());
    // Here tell is false, since this view itself listens to the bar's Changed.
    bar->SetValue(way.Share(1), false);
}

/// The viewport's edge goes to the far edge of the bar that stands there, and back.
void ScrollView::TakeRoom(const Box& bar, Room& room, bool take)
{
    const Ref<Box> viewport = Viewport();
    const auto edge = [&] { return room.Beside ? viewport->OffsetMax().X : viewport->OffsetMin().Y; };
    const auto moveEdge = [&](float to) {
        Vec2 min = viewport->OffsetMin(), max = viewport->OffsetMax();
        (room.Beside ? max.X : min.Y) = to;
        viewport->SetOffsets(min, max);
    };
    const bool taken = room.Taken && edge() == room.With;    // else its owner has placed it anew
    room.Taken = take;
    if (taken && !take)
        moveEdge(room.Without);
    if (taken || !take)
        return;
    // Both nodes share a parent, so the difference of their positions brings the bar into the
    // viewport's coordinates. With the viewport's right edge at 180 and the bar's at 200, free is
    // 20, and an offset of -20 becomes 0.
    const Vec3 way = bar.MyNode().Position() - viewport->MyNode().Position();
    const float free =
        room.Beside ? way.X + bar.Area().Right() - viewport->Area().Right() : viewport->Area().Y - way.Y - bar.Area().Y;
    room.Without = edge();
    if (free > 0)
        moveEdge(room.Without + (room.Beside ? free : -free));
    // Read back rather than reckoned, so that the exact comparison above holds until something
    // else moves the edge.
    room.With = edge();
}

}
