#pragma once

#include "Base/Event.h"
#include "Base/NumberMap.h"
#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "Game/Client/EventRing.h"

#include <memory>

namespace Zelk::Items {
class ZelkItem;
}

namespace Zelk::Net {
class NetEvent;
struct PropUpdateEvent;
}

namespace Zelk::Protocol::Game {
class SoldierInitData;
}

namespace Zelk::Game {

class ZelkAvatar;
class ZelkGameClient;

/// Who rides or carries something, as the server reports it, and the player's wishes to mount and get down. One rides the
/// mount of the whip that one wears.
class ZelkRide : public Engine::Component {
public:
    using Avatar = Engine::Ref<ZelkAvatar>;

    static constexpr uint32_t NoItem = 0xFFFFFFFF;
    static inline Engine::Ref<ZelkRide> Instance;
    static inline bool CarryIconBuilt = false;    // it puts things down instead of the mount button

    // Set in the scene.
    Engine::Ref<ZelkGameClient> client;    // unset: the scene's
    float rideAckTimeout = 4;

    // ---- The own character: ZelkRide.cpp

    int32_t SelfState = ZelkK7Logic::RideIdle;
    bool IsMounting = false;
    uint32_t SelfRideExcelId = NoItem;    // the whip, or what is carried
    float SelfRunSpeed = -1, SelfWalkSpeed = -1;
    int32_t SelfMoveMode = -1;
    std::optional<bool> ServerAnswers;
    uint32_t LastRejectTextId = 0;

    bool IsRiding() const { return SelfState == ZelkK7Logic::RideHorse; }
    bool IsCarrying() const { return SelfState == ZelkK7Logic::RideLiftItem; }
    int32_t CarriedItem() const { return IsCarrying() ? int32_t(SelfRideExcelId) : -1; }
    float MountDuration() const { return _mountT; }
    float MountProgress() const;    // 0 .. 1
    float RideTimeLeft() const;     // until the next wish is taken
    int32_t SelfWhip() const;       // -1: none is worn
    const ZelkRideDef* SelfRideDef() const { return ZelkK7Logic::Ride(SelfWhip()); }

    Base::Refusal CanMount(bool press);    // a press counts as a wish
    Base::Refusal AreaAllowsRide(Base::Vec2 p) const;
    Base::Refusal Mount();
    Base::Refusal Dismount();
    Base::Refusal PutDown();
    Base::Refusal Toggle();    // the mount button
    static void GetDown();     // for what nobody does in the saddle

    Base::Event<float> MountStarted;    // for so many seconds
    Base::Event<const std::string&> MountFailed;

    // The server shows a new player the whip in the bag.
    static constexpr uint32_t HorseGuideTextId = 67270;
    uint32_t HorseGuideItem = 0;
    int32_t HorseGuideStep = 0;    // 1: announced, 2: found
    Base::Event<uint32_t> HorseGuideStarted;
    std::shared_ptr<Items::ZelkItem> TakeHorseGuideTarget();

    // ---- Everybody: ZelkRide.Riders.cpp

    int32_t RideStateOf(uint32_t crid) const;
    uint32_t RideWhipOf(uint32_t crid) const;
    bool ShowFlyMount(const Avatar& a, bool on, uint32_t item);    // whether it looks so now
    bool MountPending(const Avatar& a) const;                      // its models are on their way
    void MarkPendingForTest(const Avatar& a, uint32_t whip);
    void Inject(const Net::NetEvent& e) { OnNet(e); }

    Base::Event<uint32_t, bool> RideChanged;    // who, and whether it rides or carries now
    Base::Event<uint32_t> OtherMountStarted;
    std::string LastMountFrontClip;

    EventRing Events{300, "binek: "};
    void Note(std::string_view s) { Events.Note(s, client); }
    int32_t MountsSent = 0, RideStateSent = 0, RideAcks = 0, VisualsBuilt = 0, AutoDismounts = 0, MountFrontPlays = 0;
    int32_t RideEquipIgnored = 0, MountWaits = 0;

    void Wake() override { Instance = this; }
    void Start() override;
    void Update() override;

private:
    struct State {
        int32_t Code = ZelkK7Logic::RideIdle;
        uint32_t Item = NoItem;
    };
    Base::Refusal WhyNotNow() const;
    Base::Refusal WhyNotHere() const;
    Engine::Routine MountRoutine();
    void Fail(const std::string& why);
    void SendState(int32_t state);
    void OnLeftGame();

    void OnNet(const Net::NetEvent& e);
    void OnCreated(uint32_t crid, const Protocol::Game::SoldierInitData& init, std::string_view source);
    void OnProperties(const Net::PropUpdateEvent& e);
    void ApplyState(uint32_t crid, State state, std::string_view source);
    void ApplyVisual(const Avatar& avatar, bool riding, uint32_t item, bool animate);
    static void FetchModels(const ZelkRideDef& def, int32_t profession);
    void BuildVisual(const Avatar& avatar, const ZelkRideDef& def, bool animate);
    void PlayMounting(const Avatar& avatar);
    void RideEquip(int32_t pos, uint32_t shape);
    bool IsSelf(uint32_t crid) const;
    Avatar AvatarOf(uint32_t crid) const;

    Base::NumberMap<State> _states;
    std::vector<std::pair<Avatar, uint32_t>> _bekleyen;    // who waits for the models of which item
    double _mountStart = 0;
    float _mountT = 0;
    double _nextForbidCheck = 0, _rideTimeEnd = -99;
    Engine::Ref<Engine::RunningRoutine> _mountCo;
};

}
