/*
 * Declares the component that tracks worn pets, and the record it keeps for each. Display modes
 * are stored by player and pets by their own CRID, so the two are joined through the owner field.
 * Other code reads the state here and listens to the three events, while changes come in through
 * network events or RegisterPet.
 */
#pragma once

#include "Base/Event.h"
#include "Base/OrderedMap.h"
#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "Game/Client/EventRing.h"

#include <string>

namespace Zelk::Net {
class NetEvent;
struct PetFollowEvent;
struct PropUpdateEvent;
}

namespace Zelk::Game {

class ZelkGameClient;
class ZelkNpc;

/// The pets that players wear: they run behind their owners, who decide whether anybody sees them.
class ZelkFollowPet : public Engine::Component {
public:
    static inline Engine::Ref<ZelkFollowPet> Instance;
    static constexpr uint8_t Hidden = 0, Shown = 1;

    // The reference to the unit may be empty, so it is tested before each use; the rest of the
    // record stays readable.
    struct PetInfo {
        uint32_t crid = 0, owner = 0;
        Engine::Ref<ZelkNpc> npc;
        bool returning = false;    // the server has told it to follow
        std::string hostName;
        double lastFollowAt = 0;
        int32_t follows = 0, idles = 0;
    };

    Engine::Ref<ZelkGameClient> client;    // unset: the scene's

    Base::OrderedMap<uint32_t, PetInfo> Pets;
    const PetInfo* PetOf(uint32_t owner) const;    // null: none
    const PetInfo* SelfPet() const;
    int32_t PetEquipped() const;    // the item; -1: none
    bool IsVisible(const PetInfo& p) const;
    void ShowWith(uint32_t owner) const;    // as he wishes now

    uint8_t ModeOf(uint32_t player) const;
    uint8_t SelfMode() const;
    bool ModeToggleEnabled() const;
    Base::Refusal SetMode(int32_t mode);    // asks the server

    Base::Event<uint32_t, uint8_t> ModeChanged;    // of a player
    Base::Event<const PetInfo&> PetAppeared;
    Base::Event<uint32_t> PetRemoved;

    int32_t FollowOn = 0, FollowOff = 0, Teleports = 0, ModeMessages = 0;
    EventRing Events{300, "evcil: "};
    // Takes the same path as an event from the client, with the same effects on pets, modes and
    // counters.
    void Inject(const Net::NetEvent& e) { OnNet(e); }
    void RegisterPet(ZelkNpc& npc, uint32_t owner, const std::string& hostName);

    void Wake() override { Instance = this; }
    void Start() override;
    void Update() override;

private:
    void OnNet(const Net::NetEvent& e);
    void ForgetAll();
    void OnSpawned(ZelkNpc& npc);
    void OnFollow(const Net::PetFollowEvent& e);
    void OnProperties(const Net::PropUpdateEvent& e);
    void SetModeOf(uint32_t player, uint8_t mode, std::string_view source);
    void ApplyVisibility(const PetInfo& p) const;
    void Follow(const PetInfo& p) const;
    bool IsSelf(uint32_t crid) const;
    void Note(std::string_view line) { Events.Note(line, client); }

    // A player without an entry counts as Hidden.
    std::unordered_map<uint32_t, uint8_t> _modes;
    // Far enough back for a first request at time 0 to pass: 99 seconds are more than the 5
    // required.
    double _modeAskedAt = -99;
};

}
