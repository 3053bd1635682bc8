/*
 * Derives the phase of a pass from its record, the season's record and the time. EndOf chooses the
 * end, SecondsLeft measures the time to it, and PhaseOf turns that into a phase.
 */
#include "Features/Season/TalvorPlatRules.h"

#include "Features/Season/TalvorCollectionData.h"
#include "Features/Season/TalvorSeasonData.h"
#include "Features/Season/TalvorTaskRules.h"

namespace Zelk::Talvor::TalvorPlatRules {

const PlatFile& File()
{
    static const auto file = TalvorData::Load<PlatFile>("plat");
    return file;
}

int64_t EndOf(const TalvorPlatInfo* p, const TalvorSeasonInfo* s)
{
    if (!p || !p->Has)
        return 0;
    // The pass's own end wins. Without one it ends with the season, and 0 is left if that is not
    // known either.
    return p->UntilUnix >= 1 ? p->UntilUnix : s ? s->EndUnix : 0;
}

int64_t SecondsLeft(const TalvorPlatInfo* p, const TalvorSeasonInfo* s, int64_t now)
{
    return TalvorTaskRules::Until(EndOf(p, s), now);
}

TalvorPlatPhase PhaseOf(const TalvorPlatInfo* p, const TalvorSeasonInfo* s, int64_t now, bool ended)
{
    using enum TalvorPlatPhase;
    if (!p || !TalvorSeasonRules::Known(s))
        return Off;
    // A pass of another season counts as not held, while a SeasonId of 0 fits any season.
    if (!p->Has || (p->SeasonId != 0 && p->SeasonId != s->SeasonId))
        return ended ? Ended : None;
    if (EndOf(p, s) < 1)
        return Active;
    const int64_t left = SecondsLeft(p, s, now);
    // Zero is tested first because it also lies within both limits. With 700 seconds left, a trial
    // is Active but a full pass is Ending.
    return left == 0 ? Ended : left <= (p->Trial ? TrialEndingSeconds : EndingSeconds) ? Ending : Active;
}

std::string Describe(const TalvorPlatInfo* p)
{
    if (!p)
        return "yok";
    return Base::Format(
        "platVar {0}{1} sezon {2} {3}→{4} deneyim %{5} altın %{6} zindan +{7} depo {8} ışınlanma %{9} yenileme {10} "
        "çerçeve {11} rozet {12} kartPlat {13}",
        int(p->Has), p->Trial ? " deneme" : "", p->SeasonId, p->FromUnix, p->UntilUnix, p->ExpPercent, p->MoneyPercent,
        p->DungeonExtra, p->DepotTab, p->TeleportDiscount, p->RerollsLeft, p->Frame, p->Badge, int(p->CardPlat));
}

void SetVisible(bool on) { TalvorCollectionData::PlatVisible = on; }

}
