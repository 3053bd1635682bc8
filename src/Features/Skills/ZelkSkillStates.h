#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "Features/Skills/ZelkSkillDef.h"
#include "Game/Client/EventRing.h"
#include "Protocol/Game/World/SkillMessages.h"

#include <memory>
#include <optional>
#include <unordered_map>

namespace Zelk::Engine {
struct Sprite;
}
namespace Zelk::Fx {
class ZelkFxEffect;
}
namespace Zelk::Net {
class NetEvent;
struct AbnormityEvent;
struct SelfObjectEvent;
}
namespace Zelk::Protocol::Game {
class MonsterInitData;
}

namespace Zelk::Skills {

using Engine::Ref;

class ZelkStateBadges;

/// A state that somebody is in. It never ends by itself: its time only tells the player how long is left.
struct ZelkActiveState {
    uint32_t Crid = 0;
    int32_t StateId = 0;
    bool SelfApplied = false;
    float Seconds = -1;    // -1, as the end: not told
    bool Infinite = false;
    double StartTime = 0, EndTime = -1;
    std::vector<Protocol::Game::SkillMessages::Effect> Effects = {};
    bool FromFlags = false, FromAbnormity = false;
    std::vector<Ref<Fx::ZelkFxEffect>> Fx = {};
    std::vector<int32_t> Tints = {};
    Ref<Engine::Node> Tinted = {};    // it may be out of view before the state ends
    bool UserFxStarted = false;

    const ZelkStateRow* Def() const;
    std::string Name() const;
    std::shared_ptr<Engine::Sprite> Icon() const;
    float Remaining() const;    // infinity for one without end, -1 when it isn't known
    std::string ToString() const;
};
using StatePtr = std::shared_ptr<ZelkActiveState>;
using StateList = std::vector<StatePtr>;    // in the order in which they came

/// The states of everybody in view, with their effects and the badges over the heads. The server tells of them in two ways:
/// by flags for all states of a unit, and by a message for one state and its time.
class ZelkSkillStates : public Engine::Component {
public:
    using SkillStateFlags = Protocol::Game::SkillStateFlags;

    static constexpr int Order = 110;    // the names have their sizes
    static inline Ref<ZelkSkillStates> Instance;

    Ref<Game::ZelkGameClient> client;
    bool showBadges = true, stateFx = true;

    const StateList& Of(uint32_t crid) const;
    const StateList& Self() const { return Of(SelfCrid()); }
    uint32_t SelfCrid() const;
    bool Has(uint32_t crid, int32_t stateId) const { return Get(crid, stateId) != nullptr; }
    StatePtr Get(uint32_t crid, int32_t stateId) const;
    const SkillStateFlags* Flags(uint32_t crid) const;    // the last ones; null: none
    Ref<Engine::Node> UnitTransform(uint32_t crid) const;

    Base::Event<uint32_t, const StatePtr&> StateAdded;    // or its time was told again
    Base::Event<uint32_t, int32_t> StateRemoved;
    Base::Event<uint32_t> StatesChanged;
    Base::Event<> onChanged;

    void ApplyFlags(uint32_t crid, const SkillStateFlags& flags);
    void ApplyAbnormity(const Net::AbnormityEvent& e);
    bool ApplyInitFlags(uint32_t crid, const Protocol::Game::MonsterInitData* init);    // whether it has any
    static SkillStateFlags FromInit(const Protocol::Game::MonsterInitData* init);
    void Clear(uint32_t crid);

    // Without events, effects or log lines.
    void TestShow(uint32_t crid, int32_t stateId, float seconds);
    void TestShowSelf(int32_t stateId, float seconds) { TestShow(SelfCrid(), stateId, seconds); }
    void TestClearSelf(int32_t stateId);

    int32_t FlagUpdates = 0, AbnormityAdds = 0, AbnormityRemoves = 0, StateFxSpawned = 0, StateFxMissing = 0;
    Game::EventRing Events{300, "durum: "};
    void Note(std::string_view text) { Events.Note(text, client); }

    void Wake() override;
    void LateUpdate() override;

private:
    struct Unit {
        StateList States;
        std::optional<SkillStateFlags> Flags;
        Ref<ZelkStateBadges> Badges;
    };

    void OnNet(const Net::NetEvent& e);
    void OnSelf(const Net::SelfObjectEvent& e);
    void ClearAll();
    StatePtr Add(uint32_t crid, int32_t stateId);
    void Refresh(const Net::AbnormityEvent& e);
    void Remove(StatePtr state, std::string_view why);
    void TellChanged(uint32_t crid) const;
    Ref<ZelkStateBadges> MakeBadges(uint32_t crid) const;

    // ZelkSkillStates.Effects.cpp
    void StartFx(ZelkActiveState& state, bool userOnly);
    void StartOwnFx(ZelkActiveState& state, const Ref<Engine::Node>& unit);
    void AddStateFx(ZelkActiveState& state, const Ref<Fx::ZelkFxEffect>& effect, bool user);
    void StopFx(ZelkActiveState& state) const;

    std::unordered_map<uint32_t, Unit> _units;
};

}
