#pragma once

#include "Features/Season/TalvorCorpsRules.h"
#include "Features/Season/TalvorModule.h"
#include "Features/Season/TalvorTaskRules.h"

namespace Zelk::Talvor {

/// The guild's goal of the week with its tiers, and the day's board of tasks that members take and deliver.
class ZelkTalvorCorps : public TalvorModuleOf<ZelkTalvorCorps, &Systems::ZelkSystemSet::TalvorCorps> {
public:
    static inline float ProbeDelay = 2.5f;
    static constexpr float ResultSeconds = 10;    // windows show the last result so long

    explicit ZelkTalvorCorps(Systems::ZelkLink& link);

    std::shared_ptr<TalvorCorpsInfo> Info;
    int32_t Version = 0;
    bool Failed = false;     // the last request for it got no answer
    bool NoCorps = false;    // the server says that the player has no guild
    bool Loading() const { return bool(_infoReq); }

    struct Membership {
        bool InGuild = false;
        uint32_t CorpsId = 0;
        int32_t Rank = 9;
    };
    std::function<Membership()> GuildState;    // by default that of the running guild module
    bool InGuild() const { return Guild().InGuild; }
    int32_t Rank() const { return Guild().Rank; }
    bool Shows() const { return Enabled() && !NoCorps && InGuild(); }

    Base::Event<uint8_t, uint32_t> TierReached;           // and the guild's points
    Base::Event<const TalvorCorpsSlotInfo&> SlotReady;    // one of the player's can be delivered
    Base::Event<> WeekTurned, RightsLost;

    // Each returns whether it was sent. Only one of the last four waits at a time.
    bool RequestInfo();
    bool RequestFresh();    // for a window that opens
    bool Take(uint8_t slot);
    bool Deliver(uint8_t slot);
    bool ClaimTier(uint8_t tier);
    bool Refresh();

    struct Action {
        uint16_t Op = 0;
        uint8_t Arg = 0;
        bool operator==(const Action&) const = default;
    };
    struct Outcome {
        uint16_t Op = 0;
        uint8_t Arg = 0;
        uint16_t Result = 0;
        bool operator==(const Outcome&) const = default;
    };
    std::optional<Action> PendingAction() const { return _actionReq ? std::optional(_action) : std::nullopt; }
    bool IsBusy() const { return bool(_actionReq); }
    bool IsPending(uint16_t op, uint8_t arg) const { return PendingAction() == Action{op, arg}; }
    const std::optional<Outcome>& LastResult() const { return _last; }
    void SetLastResult(std::optional<Outcome> outcome);
    float LastResultAge() const { return _last ? float(Clock() - _resultAt) : std::numeric_limits<float>::max(); }

    int64_t DayLeft() const { return Info ? TalvorTaskRules::Until(Info->DayEndUnix, ServerNow()) : 0; }
    int64_t WeekLeft() const { return Info ? TalvorTaskRules::Until(Info->WeekEndUnix, ServerNow()) : 0; }
    bool DayTurning() const { return Info && Info->DayEndUnix > 0 && ServerNow() >= Info->DayEndUnix; }
    bool WeekTurning() const { return Info && Info->WeekEndUnix > 0 && ServerNow() >= Info->WeekEndUnix; }

    TalvorCorpsSlotInfo* Slot(int32_t slot) const;
    std::vector<TalvorCorpsSlotInfo> MySlots() const;
    int32_t Deliverable() const;
    int32_t ClaimableTiers() const;
    int32_t Pending() const;    // what waits for the player

    void Tick(double now) override;

protected:
    void OnMessage(const SPackMessage& m) override;
    void OnBroken(const SPackMessage& m) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;

private:
    Membership Guild() const { return GuildState ? GuildState() : Membership{}; }
    bool Act(Action action, const std::string& note);
    bool FollowGuild();
    bool ExpireRequests();
    void FollowTurns();
    void OnInfo(const SPackMessage& m);
    bool TakeOutcome(const SPackMessage& m);
    void Accept(TalvorCorpsInfo info, const SPackMessage& m, bool answered);
    void TellReady(TalvorCorpsSlotInfo slot);
    void OnProgress(const SPackMessage& m);
    void OnTier(uint16_t tier, uint32_t points);
    void OnReward(const SPackMessage& m);
    void AskIfOn();

    bool _guildKnown = false, _inGuild = false;    // as of the last tick
    uint32_t _corps = 0;
    Request _infoReq, _actionReq;
    Action _action;
    std::optional<Outcome> _last;
    double _resultAt = 0, _freshAt = -99;
    uint16_t _lateReq = 0;    // of the last action that was given up: its answer still counts
    TalvorTurnAsks _dayTurn;
    int64_t _weekAskedFor = 0;
    bool _distributed = false;    // the week's rewards were handed out, so the next state may be of a new week
};

}
