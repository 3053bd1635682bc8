/*
 * Moves and fades boxes over time along easing curves. Tween drives a step function frame by
 * frame, and SlideIn and Fade wait on it with a step of their own. Both apply their start state
 * before the delay, so nothing flashes up early.
 */
#include "UI/W5Kit/ZelkW5Motion.h"

#include "Base/Numbers.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Group.h"
#include "UI/W5Kit/ZelkW5Time.h"

namespace Zelk::UI {

namespace ZelkW5Motion {

float OutCubic(float t) { return 1 - InCubic(1 - t); }
float InCubic(float t) { return t * t * t; }
float Smooth(float t)
{
    t = Base::Clamp01(t);
    return t * t * (3 - 2 * t);
}

float OutBack(float t, float s)
{
    // Gives 0 at 0 and 1 at 1; with s at 1.4 it peaks near 1.07, at about t = 0.61.
    const float u = t - 1;
    return u * u * ((s + 1) * u + s) + 1;
}

Routine Tween(float duration, std::function<void(float)> step, float delay)
{
    if (const double asked = ZelkW5Time::Now(); delay > 0)
        while (ZelkW5Time::Now() - asked < delay)
            co_await Engine::NextFrame();
    // Taken after the delay, so the way begins at its start. The last step gets exactly 1; without
    // a duration it is the only one.
    const double start = ZelkW5Time::Now();
    while (true) {
        const float t = duration <= 0 ? 1 : Base::Clamp01(float((ZelkW5Time::Now() - start) / duration));
        step(t);
        if (t >= 1)
            break;
        co_await Engine::NextFrame();
    }
}

namespace {

/// However the way ends, what slides stands in its place afterwards.
struct Arrival {
    const Ref<Box> What;
    const Ref<Group> Shown = What->Get<Group>();
    const Vec2 Home = What->Position();

    ~Arrival()
    {
        // Runs also when the routine is destroyed midway, since its locals go with it.
        if (What && Shown)
            Show(1, {});
    }
    void Show(float alpha, Vec2 away) const
    {
        Shown->SetAlpha(alpha);
        What->SetPosition(Home + away);
    }
};

}

Routine SlideIn(Ref<Box> r, Vec2 from, float duration, float delay)
{
    const Arrival arrival{r};
    const auto show = [&arrival, from](float t) { arrival.Show(OutCubic(t), from * (1 - OutCubic(t))); };
    show(0);
    co_await Tween(duration, show, delay);
}

Routine Fade(Ref<Group> cg, float from, float to, float duration, float delay)
{
    cg->SetAlpha(from);
    co_await Tween(duration, [=](float t) { cg->SetAlpha(from + Base::Clamp01(OutCubic(t)) * (to - from)); }, delay);
}

}

}
