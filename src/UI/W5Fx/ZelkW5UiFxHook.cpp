/*
 * Starts particle effects and hands out shared handles by which they are moved, hidden, queried
 * and stopped. Play enters the handle in the log and the live list, then has Player or, without
 * one, ZelkW5UiHox create the instance. The other calls work through that instance and pass over
 * empty or stopped handles. The lists and Player are global to the program.
 */
#include "UI/W5Fx/ZelkW5UiFxHook.h"

#include "Base/Format.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Group.h"
#include "UI/W5Fx/ZelkW5UiHox.h"

namespace Zelk::UI::ZelkW5UiFxHook {

namespace {

bool Idle(const HandleRef& h) { return !h || h->Stopped; }
// Null when there is no instance or when Player supplied some other component.
ZelkW5UiHox* Effect(const Handle& h) { return dynamic_cast<ZelkW5UiHox*>(h.Instance.Get()); }

}

std::string Handle::Text() const
{
    return Base::Format("{0} @({1:0},{2:0}) {3}×{4} ×({5},{6}){7} {8}", Id, Px.X, Px.Y, NW, NH, SX, SY, Repeat ? " tekrar" : "",
                        Host ? Host->MyNode().Name : "-");
}

HandleRef Play(int32_t id, const Ref<Box>& host, Vec2 px, float nW, float nH, float sx, float sy, bool repeat)
{
    const auto handle = std::make_shared<Handle>(Handle{.Id = id,
                                                        .Host = host,
                                                        .Px = px,
                                                        .NW = nW,
                                                        .NH = nH,
                                                        .SX = sx,
                                                        .SY = sy,
                                                        .Repeat = repeat,
                                                        .StartedAt = Engine::Time::Unscaled()});
    // Listed before the instance is made, so a call that yields no effect is logged too. The 65th
    // entry pushes out the oldest; Live has no such limit.
    Calls.push_back(handle);
    if (Calls.size() > MaxLog)
        Calls.pop_front();
    Live.push_back(handle);
    Base::Guard::Run("ZelkW5UiFxHook", [&] {
        handle->Instance = Player ? Player(*handle) : ZelkW5UiHox::Create(id, host, px, nW, nH, sx, sy, false, repeat);
    });
    Played.Raise(*handle);
    return handle;
}

void Move(const HandleRef& h, Vec2 px)
{
    if (Idle(h))
        return;
    h->Px = px;
    if (ZelkW5UiHox* effect = Effect(*h))
        effect->Px = px;
}

void SetVisible(const HandleRef& h, bool on)
{
    if (Idle(h))
        return;
    h->Hidden = !on;
    if (!h->Instance)
        return;
    const Ref<Group> group = h->Instance->MyNode().Get<Group>();
    // Hiding works by alpha, so the node stays active. Pointer input is off in both states, which
    // keeps the effect from catching clicks.
    group->SetAlpha(on ? 1 : 0);
    group->SetBlocksPointer(false);
    group->SetInteractable(false);
}

bool Playing(const HandleRef& h)
{
    if (Idle(h))
        return false;
    if (!h->Instance)
        return bool(Player);    // who only listens sees every effect go on
    const ZelkW5UiHox* effect = Effect(*h);
    // A component of another type cannot be asked, so it counts as playing until its handle is
    // stopped.
    return !effect || effect->Playing();
}

void Stop(HandleRef& h)
{
    if (!h)
        return;
    // Other holders share this handle and see it as idle from now on. It must leave Live before h
    // is cleared, because the search compares with h.
    h->Stopped = true;
    std::erase(Live, h);
    if (h->Instance)
        h->Instance->MyNode().Destroy();
    h->Instance = {};
    h = nullptr;
}

void ClearLog()
{
    Calls.clear();
    // Effects that still run stay listed, so they can be found after the log is emptied.
    std::erase_if(Live, &Idle);
}

}
