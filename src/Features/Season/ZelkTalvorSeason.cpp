/*
 * Keeps the season's card: its tiers, XP and rewards, and the claiming of one reward or all of
 * them in turn. The server answers a claim with a full card record, so OnInfo handles both, and a
 * bulk claim sends its next request only after the record before it is in. Progress messages
 * change Info between records and mark it stale. Tick ends lost requests and asks again when the
 * season reaches its next boundary. Avail, Info and the open requests are reset together when the
 * season is switched off.
 */
#include "Features/Season/ZelkTalvorSeason.h"

#include "Features/Season/TalvorTaskRules.h"
#include "Features/Season/ZelkTalvorCorps.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Season/TalvorMessages.h"

namespace Zelk::Talvor {

using namespace Protocol::Game;
using Base::Format;

ZelkTalvorSeason::ZelkTalvorSeason(Systems::ZelkLink& link) : TalvorModuleOf(link, TalvorCmd::ZELK_CTOS_SEASON) {}

// Takes the best clock at hand: NowUnix if set, then the server's clock, then the time another
// module has learned, and the computer's own clock last. The last one may be wrong, but never
// leaves the caller without a time.
int64_t ZelkTalvorSeason::Now() const
{
    if (NowUnix)
        return NowUnix();
    if (const int64_t server = Game::ZelkServerClock::ServerUnix(); server > 0)
        return server;
    for (const TalvorModule* const other :
         std::initializer_list<const TalvorModule*>{ZelkTalvorTasks::Get(), ZelkTalvorCorps::Get()})
        if (other && other->ServerNow() > 0)
            return other->ServerNow();
    return Base::DateTime::UtcNow().UnixSeconds();
}

uint8_t ZelkTalvorSeason::SelfProfession() const { return Link.SelfInit ? uint8_t(Link.SelfInit->Profession) : NoProfession; }
float ZelkTalvorSeason::LastResultAge() const
{
    // Without a result the age is the largest float, so a test for a recent result fails by
    // itself.
    return LastResult ? float(Clock() - _resultAt) : std::numeric_limits<float>::max();
}

TalvorCardTierState ZelkTalvorSeason::TierState(int32_t tier, uint8_t path) const
{
    if (path == TalvorCardPath::Plat && !PlatStage())
        return TalvorCardTierState::None;
    return TalvorSeasonRules::TierState(Info.get(), tier, Now(), path, PlatCardClaim());
}

std::vector<TalvorSeasonRules::Place> ZelkTalvorSeason::ClaimableAll() const
{
    return TalvorSeasonRules::ClaimableAll(Info.get(), Now(), PlatStage(), PlatCardClaim());
}

// The PLAT path adds nothing unless its rewards may be claimed, so the sum never counts rewards
// the player can't take.
int32_t ZelkTalvorSeason::Claimable() const
{
    return Enabled() ? TalvorSeasonRules::CountClaimable(Info.get(), Now(), TalvorCardPath::Free) + ClaimablePlat() : 0;
}

int32_t ZelkTalvorSeason::ClaimablePlat() const
{
    return PlatCardClaim() ? TalvorSeasonRules::CountClaimable(Info.get(), Now(), TalvorCardPath::Plat, true) : 0;
}

// ---- Requests

bool ZelkTalvorSeason::RequestInfo()
{
    if (_info)
        return false;
    Failed = false;
    Probe(_info, TalvorSeasonOp::Info, "talvor: sezon + kart");
    return true;
}

bool ZelkTalvorSeason::RequestFresh()
{
    constexpr float Pause = 3;
    // A new look at the card clears the last claim's result, unless a claim is still waiting for
    // its own.
    if (!_claim)
        SetResult({});
    if (!Enabled() || Clock() - _freshAt < Pause)
        return false;
    // Set even if a request is already out, so repeated calls within three seconds do nothing
    // more.
    _freshAt = Clock();
    const bool sent = RequestInfo();
    ReprobePlat();
    return sent;
}

bool ZelkTalvorSeason::RefreshIfStale() { return _xpStale && Enabled() && !_info && RequestFresh(); }

bool ZelkTalvorSeason::Claim(uint8_t tier, uint8_t path)
{
    if (!Enabled() || _claim || TierState(tier, path) != TalvorCardTierState::Claimable)
        return false;
    // A single claim ends a bulk run, so OnInfo won't go on to further places after its answer.
    StopBulk();
    BulkClaimed = 0;
    SendClaim({path, tier});
    return true;
}

bool ZelkTalvorSeason::ClaimAll()
{
    const auto places = ClaimableAll();
    if (!Enabled() || _claim || places.empty())
        return false;
    // The first place is sent at once and the rest wait. With three claimable places, two are
    // queued, and each successful answer sends the next.
    _bulk.assign(places.begin() + 1, places.end());
    _bulkOn = true;
    BulkClaimed = 0;
    SendClaim(places.front());
    return true;
}

void ZelkTalvorSeason::SendClaim(TalvorSeasonRules::Place place)
{
    _claimed = place;
    SetResult({});
    Ask(_claim, TalvorSeasonOp::Claim,
        Format("talvor: sezon kartı {0}kademe {1} al", place.Path == TalvorCardPath::Plat ? "PLAT " : "", place.Tier),
        ArchiveExtensions::Pack(place.Path, place.Tier));
    Raise();
}

void ZelkTalvorSeason::ContinueBulk()
{
    BulkClaimed++;
    // Places are checked again against the newest record, since one may have been claimed or
    // closed meanwhile. Those are skipped without being counted.
    while (!_bulk.empty()) {
        const TalvorSeasonRules::Place next = _bulk.front();
        _bulk.pop_front();
        if (TierState(next.Tier, next.Path) == TalvorCardTierState::Claimable)
            return SendClaim(next);
    }
    StopBulk();
}

void ZelkTalvorSeason::StopBulk()
{
    _bulk.clear();
    _bulkOn = false;
}

void ZelkTalvorSeason::SetResult(std::optional<ClaimResult> result)
{
    LastResult = result;
    _resultAt = Clock();
}

// ---- Answers

void ZelkTalvorSeason::OnMessage(const SPackMessage& m)
{
    switch (m.Cmd) {
    case TalvorCmd::ZELK_STOC_SEASON: return OnInfo(m);
    case TalvorCmd::ZELK_STOC_SEASON_PROGRESS: return OnProgress(m);
    case TalvorCmd::ZELK_STOC_SEASON_RANK: return OnRank(m);
    case TalvorCmd::ZELK_STOC_PLAT: return OnPlat(m);
    }
}

/// Its request counts as answered, so no time-out would end the wait.
void ZelkTalvorSeason::OnBroken(const SPackMessage& m)
{
    // With a card already loaded, a broken message doesn't switch the season off.
    if (m.Cmd == TalvorCmd::ZELK_STOC_SEASON && !Info)
        ProbeFailed();
    // If no claim is open, no answer will come to carry the bulk run on.
    if (!_claim)
        StopBulk();
    Version++;
    Raise();
}

// True only for the answer to the open claim, which lets OnInfo continue or end the bulk run.
bool ZelkTalvorSeason::TakeClaimAnswer(const SPackMessage& m)
{
    if (_claim.AnsweredBy(m)) {
        LastPath = _claimed.Path;
        SetResult(ClaimResult{_claimed.Tier, m.Para1});
        return true;
    }
    // The answer to a claim already given up. It corrects the result only while that still says
    // NoAnswer; a newer result stays. The bulk run was stopped at the time-out and isn't resumed.
    if (_lateReq != 0 && m.Para2 == _lateReq) {
        _lateReq = 0;
        if (LastResult && LastResult->Result == NoAnswer) {
            LastPath = _latePath;
            SetResult(ClaimResult{LastResult->Tier, m.Para1});
        }
    }
    return false;
}

void ZelkTalvorSeason::SwitchOff()
{
    _info = _claim = {};
    StopBulk();
    Avail = TalvorAvail::Disabled;
    Info = nullptr;
    Version++;
    // With the season off PlatStage is false, so the phase must fall to Off now and not at the
    // next tick.
    CheckPlatPhase();
}

void ZelkTalvorSeason::OnInfo(const SPackMessage& m)
{
    _info.AnsweredBy(m);
    // Taken before the record is looked at, because a refusal without data answers the claim too.
    const bool claimAnswered = TakeClaimAnswer(m);
    if (m.Para1 == TalvorSeasonResult::Unavailable && m.Data.empty()) {
        SwitchOff();
        Ev("14960 {1} → sezon bu sunucuda kapalı (eski davranış)");
    } else if (auto info = TalvorSeasonMessages::ParseInfo(m)) {
        TakeInfo(std::move(*info), m);
        // Comes after TakeInfo, so the next place is judged by the new record. Any result but Ok
        // ends the run.
        if (claimAnswered)
            m.Para1 == TalvorSeasonResult::Ok&& _bulkOn ? ContinueBulk() : StopBulk();
        CheckPlatPhase();
    } else {
        Ev(Format("14960 {0} verisiz / çözülemedi", m.Para1), /*warn*/ true);
        if (!Info)
            ProbeFailed();
        if (claimAnswered)
            StopBulk();
    }
    Raise();
}

void ZelkTalvorSeason::TakeInfo(TalvorSeasonInfo info, const SPackMessage& m)
{
    // The first record after a login is no new season, as there is nothing to compare it with.
    const bool newSeason = Info && Info->SeasonId != info.SeasonId;
    Info = std::make_shared<TalvorSeasonInfo>(std::move(info));
    Failed = _xpStale = false;
    Avail = TalvorAvail::Enabled;
    Version++;
    FollowInfoWithPlat(newSeason);
    Ev(Format(
        "14960 sonuç {0} (istek {1}, kademe {2}): sezon {3} durum {4}{5}, XP {6} kademe {7}/{8}, bugün {9}/{10}, alınan {11}, "
        "ödüllü {12}",
        m.Para1, m.Para2, m.Para3, Info->SeasonId, Info->State, Info->Test ? " test" : "", Info->Xp, Info->Tier, Info->Tiers,
        Info->TodayXp, Info->DailyCap, TalvorTaskRules::Binary(Info->FreeClaimed), Info->Rewards.size()));
    if (newSeason) {
        // Rankings and waiting places belong to the old season.
        _ranks.clear();
        StopBulk();
    }
}

void ZelkTalvorSeason::OnProgress(const SPackMessage& m)
{
    if (m.Data.size() < sizeof(uint32_t))
        return Ev("14961 kısa", /*warn*/ true);
    const uint32_t value = ArchiveReader(m.Data).U32();
    Ev(Format("14961 tür {0} a {1} b {2} değer {3}", m.Para1, m.Para2, m.Para3, value));
    switch (m.Para1) {
    case TalvorSeasonProgressKind::Xp:
        if (Info) {
            OnXp(m.Para3, value);
            break;
        }
        // Without a card there is nothing to add the XP to; the full record will bring it.
        if (Enabled())
            RequestInfo();
        return;
    case TalvorSeasonProgressKind::State:
        // The state is applied at once only if it is about the season at hand. The full record is
        // asked for in either case, and StateChanged is raised too.
        if (Info && Info->SeasonId == m.Para3) {
            Info->State = uint8_t(m.Para2);
            Version++;
        }
        if (Enabled())
            RequestInfo();
        StateChanged.RaiseGuarded("ZelkTalvorSeason.StateChanged", uint8_t(m.Para2), m.Para3);
        break;
    case TalvorSeasonProgressKind::EndReward:
        EndReward.RaiseGuarded("ZelkTalvorSeason.EndReward", uint8_t(m.Para2), m.Para3, value);
        break;
    default: return;
    }
    Raise();
}

void ZelkTalvorSeason::OnXp(uint16_t tier, uint32_t xp)
{
    const uint8_t old = Info->Tier;
    // The message holds the total, so today's share grows by the difference: from 900 to 950, 50
    // are added. A lower total leaves today's sum as it is. This must come before Xp is
    // overwritten.
    if (xp > Info->Xp)
        Info->TodayXp += xp - Info->Xp;
    Info->Xp = xp;
    // Never above the number of tiers: 60 of 50 becomes 50. If that number is unknown, only the
    // limit of a byte applies.
    Info->Tier = uint8_t(std::min<uint16_t>(tier, Info->Tiers ? Info->Tiers : UINT8_MAX));
    _xpStale = true;
    Version++;
    if (Info->Tier <= old)
        return;
    // Counts unclaimed rewards of the tiers just reached: from 3 to 5, those of 4 and 5. PLAT
    // rewards count only if they may be claimed.
    const auto opened = std::ranges::count_if(Info->Rewards, [&](const TalvorCardEntry& entry) {
        if (entry.Tier <= old || entry.Tier > Info->Tier)
            return false;
        if (entry.Path == TalvorCardPath::Plat)
            return PlatCardClaim() && !TalvorSeasonRules::Bit(Info->PlatClaimed, entry.Tier);
        return entry.Path == TalvorCardPath::Free && !TalvorSeasonRules::Bit(Info->FreeClaimed, entry.Tier);
    });
    TierUp.RaiseGuarded("ZelkTalvorSeason.TierUp", old, Info->Tier, int32_t(opened));
}

// ---- Time

void ZelkTalvorSeason::Tick(double)
{
    if (ProbeDue() && !Info)
        RequestInfo();
    // Separate statements, so that each check runs even after an earlier one has found a change.
    bool changed = TimeOutCard();
    changed |= TickPlat();
    changed |= TimeOutRank();
    changed |= AskAtBoundary();
    if (changed)
        Raise();
}

bool ZelkTalvorSeason::TimeOutCard()
{
    const bool info = TimedOut(_info);
    if (info && Avail == TalvorAvail::Probing && !Info) {
        ProbeFailed();
        Ev("14960 cevapsız → sezon bu sunucuda kapalı sayıldı (yeni öğe yok)");
    } else if (info) {
        // A lost refresh is only marked as failed, and the card stays as it was.
        Failed = true;
    }
    const uint16_t claim = _claim.Id;
    if (!TimedOut(_claim))
        return info;
    // Kept so that TakeClaimAnswer can still recognise an answer that comes after the time-out.
    _lateReq = claim;
    LastPath = _latePath = _claimed.Path;
    SetResult(ClaimResult{_claimed.Tier, NoAnswer});
    StopBulk();
    return true;
}

bool ZelkTalvorSeason::AskAtBoundary()
{
    const int64_t boundary = TalvorSeasonRules::Boundary(Info.get());
    if (!Enabled() || _info || boundary <= 0 || Now() - BoundaryGrace < boundary)
        return false;
    // One request per boundary and state. If the server still gives the same record afterwards,
    // the stored boundary is equal and it isn't asked on every tick. States past Ended share its
    // slot.
    return std::exchange(_askedFor[std::min<size_t>(Info->State, TalvorSeasonState::Ended)], boundary) != boundary
           && RequestInfo();
}

void ZelkTalvorSeason::OnEnteredWorld()
{
    if (Avail == TalvorAvail::Unknown || (Enabled() && !Info))
        PlanProbe(ProbeDelay);
}

void ZelkTalvorSeason::OnLeftWorld()
{
    _info = _claim = _rank = _plat = {};
    StopBulk();
    ForgetServer();
    Info = nullptr;
    _ranks.clear();
    Plat = nullptr;
    _platEnded = _platAgain = false;
    _platPhase = TalvorPlatPhase::Off;
    // An enabled pass stays enabled over a new login, where the missing record makes
    // FollowInfoWithPlat ask again. Any other state goes back to Unknown, so another server gets
    // its own probe.
    if (PlatAvail != TalvorAvail::Enabled)
        PlatAvail = TalvorAvail::Unknown;
    Version++;
    Raise();
}

}
