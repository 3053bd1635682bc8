#pragma once

#include "Base/Event.h"
#include "Base/OrderedMap.h"
#include "Base/Vector.h"
#include "Net/NetCommand.h"
#include "Net/NetEvent.h"
#include "Net/Stay.h"

#include <array>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::Game {
class ZelkGameClient;
class ZelkRawPeer;
}

namespace Zelk::Systems {

/// What everybody in view does, step by step and blow by blow. In a battle nearly all that comes is of these kinds, and few
/// modules care: only those hear of it who say so.
enum class Frequent : uint8_t {
    Message,    // the raw one, before the events that follow from it. All other raw messages reach every module
    Property,
    Step,
    Blow,
    LogLine,
};

/// A connection as the modules see it: what happens on it, who and where the player is, and the way to ask the server.
class ZelkLink : public Base::Subscriber {
public:
    using SendFunction = std::function<void(const Net::NetCommand&)>;

    ZelkLink(std::string name, SendFunction send) : Name(std::move(name)), _send(std::move(send)) {}
    static std::unique_ptr<ZelkLink> ForClient(Game::ZelkGameClient& client);
    static std::unique_ptr<ZelkLink> ForPeer(Game::ZelkRawPeer& peer);    // a test's second player

    void Feed(const Net::NetEvent& e);    // follows the world, then tells the modules

    using NetEvents = Base::Event<const Net::NetEvent&>;
    NetEvents ForModules;                     // all but the frequent ones
    std::array<NetEvents, 5> ForAttentive;    // those, by kind
    NetEvents Event;                          // all, after the modules. A failing subscriber stops nobody
    Base::Event<> EnteredWorld;               // also after every change of the map
    Base::Event<> LeftWorld;                  // the stay is over, however
    Base::Event<> OtherCharacter;             // another one enters than the last time

    // The player's world.
    const std::string Name;    // the account
    bool InWorld = false;
    int32_t Scene = -1;
    uint32_t SceneRaw = 0xFFFFFFFF;    // with its copy
    uint32_t SelfCrid = 0;
    std::shared_ptr<const Net::SoldierInitData> SelfInit;
    Base::OrderedMap<uint32_t, std::shared_ptr<const Net::SoldierInitData>> Players;    // the others in view
    std::string SelfName() const { return SelfInit ? SelfInit->PlayerName : std::string(); }
    Base::Vec2 SelfPos() const;                          // x and z
    uint32_t FindPlayer(std::string_view name) const;    // 0: not in view

    // Requests. `note` is for the log; without one nothing is logged.
    void Send(const Net::NetCommand& command);
    void Raw(uint16_t cmd, uint16_t p1, uint16_t p2, uint16_t p3, std::string data = {}, std::string note = {});
    void Obj(uint32_t unit, std::string payload = {}, std::string note = {});    // what the own character is told to do
    void Say(std::string text, uint16_t channel);

    static double Now();    // seconds since the start, whatever the game's clock does

    std::deque<std::string> Log;    // the last 800 lines
    bool Verbose = true;            // ordinary lines go to the client's log too
    void Note(std::string_view line, bool warn = false);
    void ModuleFailed(std::string_view module, const std::exception_ptr& error);

private:
    void Track(const Net::NetEvent& e);
    void TrackEnterRoom(const Net::EnterRoomEvent& e);
    void TrackSelf(const Net::SelfObjectEvent& e);
    void TrackStay(const Net::NetEvent& e);
    void RaiseWorld(const Base::Event<>& event);

    SendFunction _send;    // may be unset
    Net::Stay _stay;
    Base::Vec2 _serverPos;
    std::function<std::optional<Base::Vec2>()> _livePos;
};

}
