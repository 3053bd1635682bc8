/*
 * Follows the PLAT pass beside the season's card: asks for its record, takes answers and pushes,
 * and derives the phase the windows show. FollowInfoWithPlat starts the first request once a
 * season is known, and OnPlat stores what comes back. PlatAvail is kept apart from the season's
 * own Avail, so the pass can be off while the season runs. Every change of phase goes through
 * CheckPlatPhase, which compares with the last phase and raises PlatChanged.
 */
#include "Features/Season/ZelkTalvorSeason.h"
#include "Base/EnumName.h"
#include "Features/Running.h"

namespace Zelk::Talvor {

using namespace Protocol::Game;
using Base::Format;

// The gate for everything shown of the pass. If the season is off, the pass is off or the season
// isn't known, the phase is Off and no seconds are left.
bool ZelkTalvorSeason::PlatStage() const
{
    return Enabled() && PlatAvail == TalvorAvail::Enabled && TalvorSeasonRules::Known(Info.get());
}

TalvorPlatPhase ZelkTalvorSeason::PlatPhase() const
{
    return PlatStage() ? TalvorPlatRules::PhaseOf(Plat.get(), Info.get(), Now(), _platEnded) : TalvorPlatPhase::Off;
}

int64_t ZelkTalvorSeason::PlatSecondsLeft() const
{
    return PlatStage() ? TalvorPlatRules::SecondsLeft(Plat.get(), Info.get(), Now()) : 0;
}

int64_t ZelkTalvorSeason::TeleportPrice(int64_t usual)
{
    const auto* const season = Systems::Running<ZelkTalvorSeason>();
    // Multiplied before dividing, and rounded down: 99 with a discount of 30 gives 99 * 70 / 100 =
    // 69. Without a running season or an active pass the usual price stands.
    return season && season->PlatActive() ? usual * (100 - season->Plat->TeleportDiscount) / 100 : usual;
}

bool ZelkTalvorSeason::RequestPlat()
{
    // A disabled pass isn't asked for; ReprobePlat has to set it back to Unknown first.
    if (!Enabled() || _plat || PlatAvail == TalvorAvail::Disabled)
        return false;
    if (PlatAvail == TalvorAvail::Unknown)
        PlatAvail = TalvorAvail::Probing;
    Ask(_plat, TalvorSeasonOp::Plat, "talvor: PLAT durumu");
    Raise();
    return true;
}

void ZelkTalvorSeason::RefreshPlat()
{
    // The answer on its way may be older than the change that led here, so OnPlat asks once more
    // when it arrives.
    if (!RequestPlat() && _plat)
        _platAgain = true;
}

void ZelkTalvorSeason::ReprobePlat()
{
    if (PlatAvail == TalvorAvail::Disabled && Clock() - _platProbeAt >= PlatReprobeSeconds) {
        PlatAvail = TalvorAvail::Unknown;
        _platProbeAt = Clock();
        RequestPlat();
    } else if (PlatAvail == TalvorAvail::Enabled) {
        RequestPlat();
    }
}

// Asks on first sight of a season, and later only if the record may be out of date: a new season,
// a changed flag in Info, or no record. Info must already be the new one.
void ZelkTalvorSeason::FollowInfoWithPlat(bool newSeason)
{
    if (newSeason)
        _platEnded = false;
    // Without a record: the player has left the world and come back, and the pass stayed switched on meanwhile.
    const bool outdated = PlatAvail == TalvorAvail::Enabled && (newSeason || Info->Plat != _platFlag || !Plat);
    _platFlag = Info->Plat;
    if (Info->SeasonId != 0 && (PlatAvail == TalvorAvail::Unknown || outdated))
        RequestPlat();
}

void ZelkTalvorSeason::OnPlat(const SPackMessage& m)
{
    // Only the answer to our own request uses up _platAgain; a push leaves it for later.
    if (_plat.AnsweredBy(m) && std::exchange(_platAgain, false))
        RequestPlat();
    if (m.Para1 == TalvorSeasonResult::Unavailable && m.Data.empty()) {
        Ev(PlatAvail == TalvorAvail::Enabled ? "14963 {1} → PLAT kapatıldı (PLAT öğeleri gizli)"
                                             : "14963 {1} → PLAT bu sunucuda kapalı (7b yok; J68 görünümü)");
        Plat = nullptr;
        PlatAvail = TalvorAvail::Disabled;
        _platProbeAt = Clock();
        Version++;
    } else if (m.Para1 != TalvorSeasonResult::Ok) {
        Ev(Format("14963 sonuç {0} (istek {1}) — durum değişmedi", m.Para1, m.Para2));
        return Raise();
    } else if (const auto plat = TalvorSeasonMessages::ParsePlat(m)) {
        TakePlat(*plat, m.Para2);
    } else {
        Ev("14963 verisiz / çözülemedi", /*warn*/ true);
        // An unreadable answer fails a probe, but a pass already enabled keeps its last record.
        if (PlatAvail == TalvorAvail::Probing)
            PlatAvail = TalvorAvail::Disabled;
    }
    CheckPlatPhase();
    Raise();
}

void ZelkTalvorSeason::TakePlat(const TalvorPlatInfo& plat, uint16_t req)
{
    // Taken before Plat is replaced: CheckPlatPhase needs the old end if the new record no longer
    // holds a pass.
    PlatPrevEnd = TalvorPlatRules::EndOf(Plat.get(), Info.get());
    if (plat.Has) {
        // The pass has ended if the player had one and the new record for the same season, or for
        // none, has none. A record of another season doesn't count as an end.
        _platEnded = false;
    } else if (Plat && Plat->Has && (plat.SeasonId == 0 || plat.SeasonId == Plat->SeasonId)) {
        _platEnded = true;
        PlatEndedTrial = Plat->Trial;
    }
    PlatAvail = TalvorAvail::Enabled;
    Plat = std::make_shared<TalvorPlatInfo>(plat);
    Version++;
    Ev(Format("14963 (istek {0}{1}): {2}", req, req == 0 ? ", kendiliğinden" : "", TalvorPlatRules::Describe(&plat)));
    if (req == 0)
        PlatPushes++;
    // The two records disagree about the pass, so the card is asked for again.
    if (Info && Info->Plat != plat.Has)
        RequestInfo();
}

bool ZelkTalvorSeason::TickPlat()
{
    bool changed = TimedOut(_plat);
    if (changed) {
        _platProbeAt = Clock();
        if (PlatAvail == TalvorAvail::Probing) {
            PlatAvail = TalvorAvail::Disabled;
            Ev("14963 cevapsız → PLAT bu sunucuda kapalı sayıldı (PLAT öğesi yok)");
        }
    }
    const int64_t end = TalvorPlatRules::EndOf(Plat.get(), Info.get());
    // _platEndAskedFor allows one request per end, or a server still giving the old end would be
    // asked on every tick.
    if (PlatAvail == TalvorAvail::Enabled && !_plat && end > 0 && end != _platEndAskedFor && Now() - BoundaryGrace >= end) {
        _platEndAskedFor = end;
        changed |= RequestPlat();
    }
    // The phase check stands first, so it runs even if something has already changed.
    return CheckPlatPhase() || changed;
}

bool ZelkTalvorSeason::CheckPlatPhase()
{
    constexpr int64_t OnTime = 60;
    if (const auto* const shown = Get(); !shown || shown == this)    // a second connection doesn't decide what the windows show
        TalvorPlatRules::SetVisible(PlatStage());
    const TalvorPlatPhase phase = PlatPhase(), old = std::exchange(_platPhase, phase);
    if (phase == old)
        return false;
    Version++;
    if (phase == TalvorPlatPhase::Ended && TalvorPlatRules::IsActive(old)) {
        LastPlatEndAt = Now();
        const int64_t due = Plat->Has ? TalvorPlatRules::EndOf(Plat.get(), Info.get()) : PlatPrevEnd;
        // An end up to a minute early still counts as natural: with the end due at 1000, a pass
        // that stops at 945 ran out, and one that stops at 900 was cut short.
        PlatEndNatural = due >= 1 && LastPlatEndAt >= due - OnTime;
    }
    Ev(Format("PLAT evresi {0} → {1}", Base::EnumName(old), Base::EnumName(phase)));
    // Switching on or off is no event in the life of the pass, so moves from or to Off only change
    // the version.
    if (old != TalvorPlatPhase::Off && phase != TalvorPlatPhase::Off)
        PlatChanged.RaiseGuarded("ZelkTalvorSeason.PlatChanged", old, phase);
    return true;
}

}
