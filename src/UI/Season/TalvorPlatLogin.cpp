/*
 * Lets one button serve both tracks of the login calendar. A claim goes to the free reward while
 * that is open, and to the pass's reward once today's free one is claimed.
 */
#include "UI/Season/TalvorPlatLogin.h"

#include "Engine/Ui/Box.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "UI/W5Kit/ZelkW5Button.h"

namespace Zelk::UI::TalvorPlatLogin {

using namespace Talvor;
using TalvorTaskRules::DayState;

bool PlatNext(const TalvorLoginInfo* calendar)
{
    const ZelkTalvorSeason* const season = ZelkTalvorSeason::Get();
    // During a trial the pass's reward is not offered. Without a season object no trial is
    // assumed.
    return calendar && calendar->Plat && DayState(calendar, calendar->Today, /*plat*/ false) == TalvorDayState::Claimed
           && DayState(calendar, calendar->Today, /*plat*/ true) == TalvorDayState::Today && !(season && season->PlatTrial());
}

void Claim(ZelkTalvorTasks* t, uint8_t day)
{
    if (!t || !t->Cal || day == 0)
        return;
    // The free track is tested first, so one press sends one claim and the pass's reward takes a
    // second press.
    if (DayState(t->Cal, day, /*plat*/ false) == TalvorDayState::Today)
        t->ClaimLogin(day, /*plat*/ false);
    else if (day == t->Cal->Today && PlatNext(&*t->Cal))
        t->ClaimLogin(day, /*plat*/ true);
}

void Fit(const Ref<ZelkW5Button>& b, bool plat)
{
    if (!b)
        return;
    Box& box = *b->Rect();
    const float width = plat ? 176 : 136;
    // Must run before SetWidth, as it needs the old width. Growing from 136 to 176 with a pivot of
    // 0 moves the box by -40; with a pivot of 1 it does not move.
    box.SetPosition(box.Position() + Vec2{(box.Width() - width) * (1 - box.Place().Pivot.X), 0});
    box.SetWidth(width);
}

}
