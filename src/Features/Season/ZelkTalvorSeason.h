#pragma once

#include "Features/Season/TalvorModule.h"
#include "Features/Season/TalvorPlatRules.h"

#include <map>

namespace Zelk::Talvor {

/// The season card with its claims, the season's rank lists, and the pass.
class ZelkTalvorSeason : public TalvorModuleOf<ZelkTalvorSeason, &Systems::ZelkSystemSet::TalvorSeason> {
public:
    explicit ZelkTalvorSeason(Systems::ZelkLink& link);

    static inline float ProbeDelay = 3.5f, PlatReprobeSeconds = 600;
    static constexpr uint8_t NoProfession = 255;

    // ---- The card: ZelkTalvorSeason.cpp

    std::shared_ptr<TalvorSeasonInfo> Info;
    int32_t Version = 0;    // of the card, the pass and the lists
    bool Failed = false;
    std::function<int64_t()> NowUnix;    // the clock of whoever plays the server

    struct ClaimResult {
        uint8_t Tier = 0;
        uint16_t Result = 0;
        bool operator==(const ClaimResult&) const = default;
    };
    std::optional<ClaimResult> LastResult;
    uint8_t LastPath = TalvorCardPath::Free;
    int32_t BulkClaimed = 0;
    float LastResultAge() const;

    Base::Event<uint8_t, uint8_t, int32_t> TierUp;         // old tier, new tier, how many rewards that opened
    Base::Event<uint8_t, uint16_t> StateChanged;           // state, season
    Base::Event<uint8_t, uint16_t, uint32_t> EndReward;    // list, rank, score

    int64_t Now() const;
    TalvorSeasonPhase Phase() const { return TalvorSeasonRules::PhaseOf(Info.get(), Now()); }
    int64_t SecondsLeft() const { return TalvorSeasonRules::SecondsLeft(Info.get(), Now()); }
    uint8_t SelfProfession() const;

    TalvorCardTierState TierState(int32_t tier, uint8_t path = TalvorCardPath::Free) const;
    std::vector<uint8_t> ClaimableTiers() const { return TalvorSeasonRules::Claimable(Info.get(), Now()); }
    std::vector<TalvorSeasonRules::Place> ClaimableAll() const;
    int32_t Claimable() const;
    int32_t ClaimablePlat() const;

    bool Loading() const { return bool(_info); }
    bool IsBusy() const { return bool(_claim); }
    bool BulkActive() const { return !_bulk.empty() || (_bulkOn && _claim); }
    uint8_t PendingTier() const { return _claim ? _claimed.Tier : 0; }
    uint8_t PendingPath() const { return _claim ? _claimed.Path : 0; }

    bool RequestInfo();
    bool RequestFresh();    // for a window that opens: every few seconds at most
    bool RefreshIfStale();
    bool Claim(uint8_t tier, uint8_t path = TalvorCardPath::Free);
    bool ClaimAll();    // one after the other, until one is refused

    void Tick(double) override;

    // ---- The rank lists: ZelkTalvorSeason.Ranks.cpp

    struct RankState {
        std::optional<TalvorRankPage> Page;
        uint16_t Result = 0;
        bool Loading = false, Failed = false;
        uint8_t PageNo = 0;    // asked for, or received
    };
    RankState& Rank(uint8_t list) { return _ranks[list]; }
    bool RankLoading() const { return bool(_rank); }
    uint16_t RankRequestId() const { return _rank.Id; }
    bool RequestRank(uint8_t list, uint8_t page);

    // ---- The pass: ZelkTalvorSeason.Plat.cpp

    TalvorAvail PlatAvail = TalvorAvail::Unknown;
    std::shared_ptr<TalvorPlatInfo> Plat;
    int32_t PlatPushes = 0;
    int64_t PlatPrevEnd = 0, LastPlatEndAt = 0;
    bool PlatEndNatural = true;    // the last one ran out, and was not taken away
    bool PlatEndedTrial = false;
    Base::Event<TalvorPlatPhase, TalvorPlatPhase> PlatChanged;    // old, new; neither is Off

    bool PlatStage() const;    // there is a season, and it has a pass
    TalvorPlatPhase PlatPhase() const;
    bool PlatActive() const { return TalvorPlatRules::IsActive(PlatPhase()); }
    int64_t PlatSecondsLeft() const;
    static int64_t TeleportPrice(int64_t usual);    // for who has a pass
    bool PlatCardClaim() const { return PlatStage() && Plat && Plat->CardPlat; }
    bool PlatTrial() const { return PlatStage() && Plat && Plat->Has && Plat->Trial; }
    bool PlatLoading() const { return bool(_plat); }

    bool RequestPlat();
    void RefreshPlat();    // after the answer, if a request is out

protected:
    void OnMessage(const SPackMessage& m) override;
    void OnBroken(const SPackMessage& m) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;

private:
    void OnInfo(const SPackMessage& m);
    void TakeInfo(TalvorSeasonInfo info, const SPackMessage& m);
    bool TakeClaimAnswer(const SPackMessage& m);
    void OnProgress(const SPackMessage& m);
    void OnXp(uint16_t tier, uint32_t xp);
    void SwitchOff();
    void SetResult(std::optional<ClaimResult> result);
    void SendClaim(TalvorSeasonRules::Place place);
    void ContinueBulk();
    void StopBulk();
    bool TimeOutCard();
    bool AskAtBoundary();

    void OnRank(const SPackMessage& m);
    bool TimeOutRank();

    void OnPlat(const SPackMessage& m);
    void TakePlat(const TalvorPlatInfo& plat, uint16_t req);
    void FollowInfoWithPlat(bool newSeason);
    void ReprobePlat();
    bool TickPlat();
    bool CheckPlatPhase();

    static constexpr int64_t BoundaryGrace = 5;    // seconds that the server gets to turn

    Request _info, _claim, _rank, _plat;
    TalvorSeasonRules::Place _claimed;    // what _claim asks for
    double _freshAt = -99, _resultAt = 0;
    uint16_t _lateReq = 0;    // of the last claim that timed out
    uint8_t _latePath = 0;
    std::deque<TalvorSeasonRules::Place> _bulk;
    bool _bulkOn = false, _xpStale = false;
    std::array<int64_t, 4> _askedFor{};    // by state: the boundary after which the card was asked for again

    std::map<uint8_t, RankState> _ranks;
    uint8_t _rankList = 0;

    bool _platAgain = false, _platFlag = false, _platEnded = false;
    double _platProbeAt = 0;
    int64_t _platEndAskedFor = 0;
    TalvorPlatPhase _platPhase = TalvorPlatPhase::Off;
};

}
