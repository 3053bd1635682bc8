#pragma once

#include "Base/Event.h"
#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Game/Client/EventRing.h"

#include <optional>
#include <string>
#include <unordered_map>

namespace Zelk::Net {
class NetEvent;
struct PlayerKilledEvent;
struct PropUpdateEvent;
}
namespace Zelk::Protocol::Game {
class SoldierInitData;
}

namespace Zelk::Game {

class ZelkGameClient;

/// The bits of a PK mode. The groups name who is spared.
namespace PkMode {
enum : uint16_t { Peace = 1, Everybody = 2, Team = 4, Family = 8, Guild = 16, Extra = 0x80, Locked = 0x100 };
}

struct PkState {
    uint16_t mode = PkMode::Peace;
    float value = 0;    // crime points
    bool blue = false;
    int32_t tier = 0;    // of the red name
    uint32_t globalId = 0;
    std::string name;
};

/// Whom players may attack, and what their names look like for it. Also tells of safe zones and of who has killed whom.
class ZelkPk : public Engine::Component {
public:
    static inline Engine::Ref<ZelkPk> Instance;
    static constexpr uint32_t SafeZoneInText = 26730, SafeZoneOutText = 26731;

    Engine::Ref<ZelkGameClient> client;

    // ---- Everybody's state: ZelkPk.cpp
    const PkState* StateOf(uint32_t crid) const;    // null: unknown
    const PkState* Self() const;
    uint16_t ModeOf(uint32_t crid) const { return Known(crid).mode; }
    float ValueOf(uint32_t crid) const { return Known(crid).value; }
    int32_t TierOf(uint32_t crid) const { return Known(crid).tier; }
    Engine::Color NameColorOf(uint32_t crid) const;
    std::optional<std::string> LabelTextOf(uint32_t crid) const;    // with its tags

    uint16_t SelfMode() const { return ModeOf(SelfCrid()); }
    float SelfValue() const { return ValueOf(SelfCrid()); }
    bool SelfBlue() const { return Known(SelfCrid()).blue; }
    int32_t SelfLevel() const;    // the tier that the own crime points have reached
    bool SelfRed() const { return SelfLevel() > 0; }
    float NpcBuyRate() const;
    float NpcSellRate() const;
    std::optional<bool> InSafeZone() const { return _safe; }

    Base::Event<uint32_t, uint16_t, uint16_t> ModeChanged;    // who, from, to
    Base::Event<uint16_t, uint16_t> ModeRejected;             // asked for, got
    Base::Event<uint32_t, float, int32_t> ValueChanged;       // who, crime points, tier
    Base::Event<uint32_t, bool> BlueNameChanged;
    Base::Event<bool> SafeZoneChanged;

    // ---- The own mode: ZelkPk.Modes.cpp
    Base::Refusal CanSetMode(uint16_t mode);
    Base::Refusal SetMode(uint16_t mode);
    uint16_t CycleMode();    // to the next one that is allowed; 0: none
    float PeaceLockRemaining() const;
    const std::string& LastRejectText() const { return _rejectText; }

    // ---- Kills: ZelkPk.Kills.cpp
    std::optional<std::string> LastKiller, LastVictim;
    Base::Event<const std::string&> KilledBy, YouKilled;

    int32_t ModeUpdates = 0, ValueUpdates = 0, Rejections = 0, KillMessages = 0;
    EventRing Events{300, "PK: "};
    void Inject(const Net::NetEvent& e);

    void Wake() override { Instance = this; }
    void Start() override;
    void Update() override;

private:
    static constexpr float PeaceLockSeconds = 180;

    uint32_t SelfCrid() const;
    const PkState& Known(uint32_t crid) const;    // as at peace, when unknown
    std::string Who(uint32_t crid) const;
    void Note(std::string_view text) { Events.Note(text, client); }
    void FromInit(uint32_t crid, const Protocol::Game::SoldierInitData& init, bool isSelf);
    void OnProps(const Net::PropUpdateEvent& e);
    void OnBlueName(uint32_t crid, bool blue);
    void OnValue(uint32_t crid, float value);
    void Paint(uint32_t crid) const;

    int32_t CharacterLevel() const;
    void OnMode(uint32_t crid, uint16_t mode);
    void ApplyMode(uint32_t crid, uint16_t mode, std::string_view source);
    void TellMode(uint16_t mode) const;

    void OnKilled(const Net::PlayerKilledEvent& e);
    static void OnDropped(std::string_view payload);

    std::unordered_map<uint32_t, PkState> _st;
    double _peaceLockUntil = -1;
    std::optional<bool> _safe;
    uint16_t _requested = 0;
    std::optional<double> _requestedAt;    // none: no answer is awaited
    std::string _rejectText;
};

}
