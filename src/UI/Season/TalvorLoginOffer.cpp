/*
 * Works out from the task module's calendar what the login button and its caption say and which
 * reward is shown.
 */
#include "UI/Season/TalvorLoginOffer.h"

#include "Features/Season/TalvorData.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "UI/Season/TalvorPlatLogin.h"
#include "UI/Season/TalvorPlatTexts.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace Talvor;

TalvorLoginOffer TalvorLoginOffer::Of(const ZelkTalvorTasks& m)
{
    TalvorLoginOffer offer;
    // The calendar is tested first, as it is dereferenced at the end of this condition.
    offer.Pass = m.Cal && !m.CalTurning() && TalvorPlatLogin::PlatNext(&*m.Cal);
    offer.ButtonText = m.LoginClaiming() ? TalvorTaskTexts::T("CLAIMING")
                       : offer.Pass      ? TalvorPlatTexts::T("CAL_CLAIM_PLAT")
                                         : TalvorTaskTexts::T("CAL_CLAIM");
    // Without a calendar the button still has its text; everything else keeps its default.
    if (!m.Cal)
        return offer;

    const int32_t today = m.Cal->Today;
    const TalvorDayState state = TalvorTaskRules::DayState(m.Cal, today, /*plat*/ false);
    offer.Claimable = offer.Pass || (state == TalvorDayState::Today && !m.CalTurning());
    offer.Done = !offer.Pass && state == TalvorDayState::Claimed;
    // On the last day, with today equal to Length, there is no tomorrow to show.
    const bool tomorrow = offer.Done && today < m.Cal->Length;
    offer.Caption = ZelkW5Ui::Up(offer.Pass ? TalvorPlatTexts::T("CAL_TODAY_PLAT", today)
                                 : tomorrow ? TalvorTaskTexts::T("CAL_TOMORROW", today + 1)
                                            : TalvorTaskTexts::T("CAL_TODAY_REWARD", today));
    // The bool adds 0 or 1 to the day. Reward points into the definition and isn't owned by the
    // offer.
    if (const TalvorLoginDayDef* const def = TalvorData::Day(today + tomorrow))
        offer.Reward = offer.Pass ? &def->plat : &def->free;
    return offer;
}

}
