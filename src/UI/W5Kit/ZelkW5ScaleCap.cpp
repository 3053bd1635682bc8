/*
 * Walks the boxes below a scaled root and gives those that don't fit its room a scale that does.
 * LateUpdate looks every PassEvery seconds, and at once when the room or the number of children
 * changes; Cap goes down through stretched boxes and treats one anchored to a point as a panel.
 * _capped holds the panels that carry a factor from here, which tells a scale to take back from
 * one that others have set. ZelkW5ScaledRoot fits the root itself whenever the box above is
 * resized.
 */
#include "UI/W5Kit/ZelkW5ScaleCap.h"

#include "Base/Numbers.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "UI/W5Fx/ZelkW5FxWindow.h"
#include "UI/W5Kit/ZelkW5LeftPlace.h"
#include "UI/W5Kit/ZelkW5Letters.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Scale.h"

namespace Zelk::UI {

namespace {

constexpr float PassEvery = 0.25f;
constexpr float Whole = 0.999f;    // a factor above it changes nothing that could be seen
constexpr int Deepest = 2;         // boxes between a root and its panels

bool IsPoint(const Box& r) { return r.Place().AnchorMin == r.Place().AnchorMax; }
bool IsExempt(const Box& r) { return bool(r.Find<ZelkW5ScaleCapExempt>()); }

/// Without what opens or closes it.
float OwnScale(const Box& r)
{
    const auto effect = r.Find<ZelkW5FxWindow>();
    return std::fabs(r.MyNode().Scale().X) / (effect ? effect->ScaleFactor() : 1);
}

/// It has no scale of its own. What opens it may only apply its own in the next frame.
bool RestsWhole(const Box& r)
{
    const auto isOne = [](float scale) { return std::fabs(scale - 1) < 1 - Whole; };
    return isOne(r.MyNode().Scale().X) || isOne(OwnScale(r));
}

/// One that opens or closes still grows or shrinks, up to that size.
void Rescale(const Box& r, float scale)
{
    if (const auto effect = r.Find<ZelkW5FxWindow>())
        effect->Rescale(scale);
    else
        r.MyNode().SetScale(Vec3{scale, scale, 1});
}

}

Box& ZelkW5ScaleCap::MyBox() const { return *Box::Of(MyNode()); }

float ZelkW5ScaleCap::PixelHeight() const { return ZelkW5Scale::PixelHeight(&MyBox()); }

void ZelkW5ScaleCap::Fitted(const Engine::Rect& r)
{
    _fitRect = r;
    _fitPx = PixelHeight();
}

bool ZelkW5ScaleCap::RefitIfStale()
{
    if (_fitRect.Height <= 1 || std::fabs(PixelHeight() - _fitPx) <= 0.5f)
        return false;
    ZelkW5Scale::Fit(&MyBox(), _fitRect);
    // Fit has changed the size; noting it keeps the next LateUpdate from taking that for a change
    // of room.
    _size = MyBox().Size();
    ZelkW5Scale::RaiseRefitted(&MyBox());
    return true;
}

int ZelkW5ScaleCap::RefitStale()
{
    int refitted = 0;
    for (const Ref<ZelkW5ScaleCap>& cap : Engine::FindAll<ZelkW5ScaleCap>())
        refitted += cap && cap->RefitIfStale();
    return refitted;
}

float ZelkW5ScaleCap::Factor(const Vec2& room, const Vec2& s)
{
    if (s.X <= 1 || s.Y <= 1)
        return 1;
    Vec2 most = room * ZelkW5Scale::MaxScreenShare;
    if (ZelkW5Mobil::On())
        most = room * ZelkW5Mobil::SafeFrac().Size() * ZelkW5Mobil::PageShare;
    // In a room of 1920 by 1080, 0.95 of it is 1824 by 1026, so a panel of 1280 by 1200 gets 1026
    // / 1200 = 0.855.
    return std::min({1.0f, most.X / s.X, most.Y / s.Y});
}

float ZelkW5ScaleCap::ScaleIn(const Vec2& room, const Ref<Box>& r)
{
    const float factor = Factor(room, r->Size());
    return factor < 1 ? factor : ZelkW5Mobil::Growth(r, room);
}

float ZelkW5ScaleCap::CapOf(const Ref<Box>& r)
{
    if (!r || !IsPoint(*r) || IsExempt(*r))
        return 1;
    Ref<Box> above = r->Parent();
    // Has the same reach as Cap, which goes through at most Deepest stretched boxes and stops at
    // the first panel.
    for (int depth = 0; above && depth <= Deepest; depth++, above = above->Parent()) {
        if (const auto cap = above->Find<ZelkW5ScaleCap>())
            return cap->Active() ? ScaleIn(above->Size(), r) : 1;
        if (IsPoint(*above))
            return 1;
    }
    return 1;
}

float ZelkW5ScaleCap::RestScale(const Ref<Box>& r)
{
    const float own = OwnScale(*r), factor = CapOf(r);
    if (factor < 1)
        return ZelkW5LeftPlace::Holds(r) ? std::min(own, factor) : factor;
    // Tells the scale the panel is heading for: a reduction noted in _capped goes once it fits,
    // one set elsewhere stays.
    const auto cap = r->MyNode().FindAbove<ZelkW5ScaleCap>();
    return own < 1 && cap && std::ranges::count(cap->_capped, r) > 0 ? 1 : own;    // it grows back
}

void ZelkW5ScaleCap::LateUpdate()
{
    Vec2 room = MyBox().Size();
    if (room.Y <= 1)
        return;
    // The first call is due, as _kids starts at SIZE_MAX. Only direct children are counted, so
    // what is added deeper waits for the timer or a change in Comings.
    const bool isDue = Engine::Time::Unscaled() >= _next || room != _size || MyNode().ChildCount() != _kids;
    // Comes before the pass, since a refit changes the room that the panels are measured against.
    if (isDue && RefitIfStale())
        room = MyBox().Size();
    const uint32_t comings = Engine::Ui::Canvas::Comings();
    if (isDue || std::exchange(_seen, comings) != comings)    // a window that opens is never seen too large
        for (size_t i = 0; i < MyNode().ChildCount(); i++)
            Cap(Box::Of(*MyNode().Child(i)), room, 0);
    if (!isDue)
        return Engine::Rest();
    _next = Engine::Time::Unscaled() + PassEvery;
    _size = room;
    _kids = MyNode().ChildCount();
    if (ZelkW5Mobil::On())
        ZelkW5Mobil::Pass(&MyBox());
}

void ZelkW5ScaleCap::Cap(const Ref<Box>& r, const Vec2& room, int depth)
{
    if (!r || !r->MyNode().ActiveSelf() || IsExempt(*r))
        return;
    if (!IsPoint(*r)) {
        for (size_t i = 0; depth < Deepest && i < r->MyNode().ChildCount(); i++)
            Cap(Box::Of(*r->MyNode().Child(i)), room, depth + 1);
        return;
    }
    if (r->Width() <= 1 || r->Height() <= 1)
        return;
    const auto known = std::find(_capped.begin(), _capped.end(), r);
    // A panel that others have scaled, say to 0.8, isn't pulled to 1 or grown; it gets a factor
    // only when it is too large.
    const bool was = known != _capped.end(), isHeld = ZelkW5LeftPlace::Holds(r), mayGrow = !isHeld && (was || RestsWhole(*r));
    const float factor = mayGrow ? ScaleIn(room, r) : Factor(room, r->Size());
    // Factors from 0.999 to about 1.001 count as none, so rounding doesn't put a panel on the
    // list.
    const bool is = factor < Whole || factor > 1 / Whole;
    if (was && !is)
        _capped.erase(known);
    else if (is && !was)
        _capped.push_back(r);
    // The last branch writes 1 only for a panel that was on the list until now.
    if (isHeld)
        ZelkW5LeftPlace::CapSeen(r, factor);    // it scales and places such a window itself
    else if (is && !Base::Approximately(r->MyNode().Scale().X, factor))
        Rescale(*r, factor);
    else if (was && !is)
        Rescale(*r, 1);
    if (ZelkW5Mobil::On()) {
        // Letters are given in the panel's own units, so a panel drawn at half size needs them
        // twice as large.
        const float scale = is || RestsWhole(*r) ? factor : OwnScale(*r);    // a question has grown by itself
        ZelkW5Letters::Keep(r, room.Y * ZelkW5Letters::Smallest / scale);
    }
}

void ZelkW5ScaledRoot::Attached()
{
    if (const Ref<Box> above = Box::Of(MyNode())->Parent())
        above->Resized.Subscribe<&ZelkW5ScaledRoot::Fit>(this);
    // The event tells only of later sizes, so the first fit is made here.
    Fit();
}

void ZelkW5ScaledRoot::Fit()
{
    const Ref<Box> scaled = Box::Of(MyNode());
    if (const Ref<Box> above = scaled->Parent())
        ZelkW5Scale::Fit(scaled, above->Area());
}

}
