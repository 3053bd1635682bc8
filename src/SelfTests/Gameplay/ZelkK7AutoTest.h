#pragma once

#include "Features/Travel/ZelkFollowPet.h"
#include "Net/NetEvent.h"
#include "SelfTests/Players/OtherPlayer.h"

namespace Zelk::Game {
class ZelkAvatar;
class ZelkPk;
class ZelkRide;
struct ZelkRideDef;
}
namespace Zelk::Items {
class ZelkInventory;
}

namespace Zelk::SelfTests {

/// Mounts, pets, and a fight between the own character A and a second player B. Where the server brings no mount or no pet,
/// that is a failure, and the client is then checked alone with the messages that should have come.
class ZelkK7AutoTest final : public Scenario {
public:
    template <typename T>
    using Ref = Engine::Ref<T>;
    using Avatar = Ref<Game::ZelkAvatar>;

    Ref<Items::ZelkInventory> inventory;
    Ref<Game::ZelkRide> ride;
    Ref<Game::ZelkFollowPet> pet;
    Ref<Game::ZelkPk> pk;
    int32_t testWhip = 450009, testPet = 649000, rideScene = 31;

    static Net::PropUpdateEvent SpeedProps(uint32_t crid, float run, float walk, int32_t moveMode);

private:
    // ---- The parts and the result: ZelkK7AutoTest.cpp
    Routine Steps() override;
    void Conclude() override;
    bool Wants(std::string_view part) const;
    void BeginPart(std::string_view name, const std::string& title);
    void EndPart();
    Base::Json JudgeUnitTests();
    Base::Json JudgeWater();
    Routine GetDown();
    Vec2 RunTarget(float distance) const;    // where A stands when there is no other
    void RunTo(Vec2 target, bool server);
    bool Wears(int32_t position, int32_t item) const;
    static std::string Tell(std::optional<bool> state);

    // ---- ZelkK7AutoTest.Ride.cpp
    Routine RideTest();
    Routine WearWhip();
    Routine MountOnServer(const Game::ZelkRideDef* def);
    Routine RideAndDismount(const Game::ZelkRideDef* def, float speed0);
    Routine RideVisualChecks(bool server);
    Routine RideSimulation(const Game::ZelkRideDef* def, float speed0);
    Routine OtherRide(Avatar bAv, uint32_t bCrid);
    Routine PeerWearsWhip();

    // ---- ZelkK7AutoTest.Pet.cpp
    Routine PetTest();
    Routine PetFollowChecks(Game::ZelkFollowPet::PetInfo p, bool server);
    Routine PetSimulation();
    Net::NpcObjectEvent SimulatedPet();

    // ---- ZelkK7AutoTest.Pk.cpp
    Routine PkTest();
    Routine PrepareA();
    Routine PrepareB(Seat seat);
    Routine PeerReachesMenu();
    Routine Meet();
    Routine SwitchModes();
    Routine AttackInSafeZone();
    Routine KillOutside();
    Routine CheckRedName();
    Routine CheckReturn();
    Routine TidyUp();
    void FrameOn(Vec2 a, Vec2 b);
    uint32_t BCrid() const;    // as A sees it; 0: it doesn't
    void DismissPeer();

    std::unique_ptr<OtherPlayer> peer;    // B
    Base::Json _parts = Base::Json::MakeArray();
    Base::Json _part;    // the one that is played
    size_t _failsBeforePart = 0;
    std::string _bName;
    std::deque<std::string> _peerLogKeep;
};

}
