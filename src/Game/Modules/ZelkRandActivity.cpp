/*
 * Turns the announced activity into a rate for the revival time, and raises Changed only after all
 * fields are up to date.
 */
#include "Game/Modules/ZelkRandActivity.h"

namespace Zelk::Game {

float ZelkRandActivity::NextReliveRate(float current, int32_t activity)
{
    // A third set by ShorterRelive outlasts CrazyBoss, for example, and returns to 1 with
    // NoActivity.
    return activity == NoActivity ? 1 : activity == ShorterRelive ? 1.0f / 3 : current;
}

void ZelkRandActivity::OnEvent(const Net::NetEvent& e)
{
    const auto* m = Is(e, Protocol::Game::FmiCmd::FMI_STOC_SET_RAND_ACTIVITY);
    if (!m)
        return;
    Activity = m->Para1;
    Received = true;
    Messages++;
    ReliveTimeRate = NextReliveRate(ReliveTimeRate, Activity);
    Ev(Base::Format("13723 etkinlik {0}{1} → diriliş süresi oranı {2:0.###}", Activity, Known(Activity) ? "" : " (aralık dışı)",
                    ReliveTimeRate),
       !Known(Activity));
    Changed.Raise(Activity);
}

}
