#pragma once

#include "Features/Season/LastStandAdapter.h"
#include "Features/Season/TalvorModule.h"

namespace Zelk::Talvor {

/// Follows the last stand while the player is on the battlefield.
class ZelkTalvorBattle : public TalvorModuleOf<ZelkTalvorBattle, &Systems::ZelkSystemSet::TalvorBattle> {
public:
    static inline float ProbeDelay = 1;
    static inline bool ClientNotices = false;    // the HUD announces the flag itself, beside the server

    explicit ZelkTalvorBattle(Systems::ZelkLink& link);

    std::shared_ptr<const LastStandState> State;
    int32_t StateVersion = 0;
    int32_t PhaseCount = LastStandAdapter::DefaultPhaseCount;    // as learnt in this visit
    bool FlagSeen = false;                                       // in this visit
    std::vector<FlagEvent> Notices;                              // the last 50

    Base::Event<const FlagEvent&> Flag;
    Base::Event<uint8_t, uint8_t> PhaseChanged;    // old, new

    // The messages tell neither the time nor the battle's end: by default the module of events does.
    std::function<int64_t()> NowSource, SessionEnd;
    std::function<int32_t()> SceneHook;    // in place of the link's scene

    int32_t Scene() const { return SceneHook ? SceneHook() : Link.Scene; }
    bool InBattleScene() const;
    bool Active() const { return State && Enabled() && InBattleScene(); }
    bool Probing() const { return bool(_req); }
    double ServerNowExact() const { return _serverAt < 0 ? 0 : double(_serverNow) + std::max(0.0, Clock() - _serverAt); }
    std::string NameOf(uint32_t crid) const;    // empty: he was never in view

    void RequestState();
    void Apply(std::shared_ptr<const LastStandState> s);
    void ApplyFlag(const FlagEvent& e);

    void Tick(double now) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;

protected:
    void OnMessage(const SPackMessage& m) override;
    void OnBroken(const SPackMessage& m) override;

private:
    void OnState(const SPackMessage& m);
    void OnFlag(const SPackMessage& m);
    void LearnNames();
    void DropState();

    Request _req;
    int32_t _stateScene = -1;
    std::unordered_map<uint32_t, std::string> _names;    // of who was seen in this battle
};

}
