#pragma once

#include "Engine/Core/Component.h"
#include "Features/Travel/ZelkFlightPath.h"

#include <limits>
#include <map>

namespace Zelk::Net {
class NetEvent;
struct FlyStateEvent;
struct PlayerObjectEvent;
}

namespace Zelk::Game {

class ZelkAvatar;
class ZelkGameClient;

/// Carries those through the air who the server says are flying, and tells it when the own character has come to the end of
/// its line.
class ZelkFlight : public Engine::Component {
public:
    static constexpr uint32_t NoId = 0xFFFFFFFF;
    static inline Engine::Ref<ZelkFlight> Instance;

    struct Flyer {
        Engine::Ref<ZelkAvatar> a;
        uint32_t crid = 0;
        bool self = false;
        ZelkFlightPath path;
        Engine::Vec3 pos;
        float yOffset0 = 0;      // of the figure before the flight
        uint32_t item = NoId;    // chooses the mount
        bool mountShown = false;
        bool mountAsked = false;    // it is shown, or its model is on its way
    };

    Engine::Ref<ZelkGameClient> client;    // unset: the scene's

    bool SelfFlying() const { return _self.has_value(); }
    const ZelkFlightPath* SelfPath() const { return _self ? &_self->path : nullptr; }
    bool FlyMountShown() const;
    size_t OthersFlying() const { return _others.size(); }
    bool IsFlying(uint32_t crid) const { return _others.contains(crid); }    // another character
    static bool LandTakesMountOff(bool shown, bool asked) { return shown || asked; }

    int32_t TakeOffs = 0, EndFlySent = 0, OtherTakeOffs = 0;
    int32_t LastEndIndex = std::numeric_limits<int32_t>::min();
    uint32_t LastLine = NoId;

    const ZelkFlightPath::Raw* Line(const std::string& map, uint32_t line);    // null: the map has none
    void InjectForTest(const Net::NetEvent& e) { OnNet(e); }

    void Wake() override;
    void Start() override;
    void Update() override;

private:
    void OnNet(const Net::NetEvent& e);
    void OnOwnState(const Net::FlyStateEvent& e);
    void OnOtherState(const Net::FlyStateEvent& e);
    void OnPlayerSeen(const Net::PlayerObjectEvent& e);
    void TakeOff(uint32_t line, uint32_t item);
    std::optional<Flyer> Begin(const Engine::Ref<ZelkAvatar>& avatar, uint32_t line, uint32_t item);
    Flyer Lift(const Engine::Ref<ZelkAvatar>& avatar, ZelkFlightPath path, Engine::Vec3 pos, uint32_t item);
    void Fly(Flyer& flyer);
    void Stop(const Flyer& flyer, int32_t index, bool send, std::string_view why);
    void LandSelf(int32_t index, bool send, std::string_view why);
    void LandAll(std::string_view why);
    void SendEnd(int32_t index);
    void PlaceOnPoint(const Engine::Ref<ZelkAvatar>& avatar, uint32_t line, int32_t index);
    ZelkFlightPath::Ground Ground() const;

    std::optional<Flyer> _self;
    std::map<uint32_t, Flyer> _others;
    std::map<std::string, std::map<uint32_t, ZelkFlightPath::Raw>> _lines;    // by map
};

}
