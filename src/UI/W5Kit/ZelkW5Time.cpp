/*
 * Chooses between game time and unscaled time at each call, so a change of Capture takes effect at
 * once, except for players already set up.
 */
#include "UI/W5Kit/ZelkW5Time.h"

#include "Engine/Core/Time.h"
#include "Engine/Video/VideoPlayer.h"

namespace Zelk::UI::ZelkW5Time {

namespace Time = Engine::Time;

double Now() { return Capture ? Time::Now() : Time::Unscaled(); }
float Delta() { return Capture ? Time::Delta() : Time::UnscaledDelta(); }

void Setup(Engine::VideoPlayer& player)
{
    if (!Capture)
        return;
    player.FollowGameTime = true;
    player.SkipLate = false;
}

}
