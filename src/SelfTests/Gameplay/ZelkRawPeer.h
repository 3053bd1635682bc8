#pragma once

#include "Base/Event.h"
#include "Base/OrderedMap.h"
#include "Base/Vector.h"
#include "Net/NetCommand.h"
#include "Net/NetEvent.h"
#include "Net/ZelkNetConfig.h"

#include <deque>
#include <memory>
#include <string>
#include <vector>

namespace Zelk::Net {
class ZelkNetClient;
}

namespace Zelk::Game {

/// A second player in the same program, without a view: it knows the world only by what its connection tells. Nothing
/// happens to it between two calls of Pump.
class ZelkRawPeer {
public:
    ZelkRawPeer(std::string user, const Net::ZelkNetConfig& baseConfig);    // another account of the same server
    ~ZelkRawPeer();

    const std::string user;

    void Connect();    // to the character screen; leaves an old connection first
    void Pump();       // every frame
    void Enter(int32_t slot);
    void Create(const std::string& name, int32_t slot, uint8_t profession);
    void Chat(const std::string& text);    // also the way to command the server
    void Send(const Net::NetCommand& command);
    void Leave();    // back to the character screen
    void Dispose();
    Base::Event<const Net::NetEvent&> EventSeen;    // before the peer itself looks at it
    Base::Event<const Net::NetCommand&> Sent;

    // The connection. Everything but the own character and who is around stays over a new one.
    Net::NetPhase Phase = Net::NetPhase::Idle;
    std::string Detail;
    std::vector<Net::CharSlot> Chars;
    bool InWorld() const { return Phase == Net::NetPhase::InWorld && SelfReady; }

    // The own character.
    uint32_t SelfCrid = 0;
    std::shared_ptr<Net::SoldierInitData> SelfInit;
    bool SelfReady = false;
    int32_t Scene = -1;
    int32_t Level = 0;
    float Hp = -1;
    Base::Vec2 Pos;                 // x and z
    std::vector<int32_t> Skills;    // by slot
    int32_t NormalErid() const;     // of the normal attack; -1: none
    int32_t EnterRooms = 0, SetPos = 0, Rejects = 0, UseAcks = 0, Deaths = 0;

    // The others.
    struct PkState {
        uint16_t Mode = 1;
        float Value = 0;
        bool Blue = false;
        int32_t Updates = 0;
    };
    Base::OrderedMap<uint32_t, std::shared_ptr<Net::SoldierInitData>> Players;    // in view, without the own one
    Base::OrderedMap<uint32_t, PkState> Pk;
    uint32_t FindPlayer(std::string_view name) const;    // 0: not in view
    std::vector<Net::PlayerKilledEvent> Kills;
    std::vector<Net::RideEvent> Rides;

    struct ItemCell {
        int32_t Panel, X, Y, Id;
        bool IsAt(int32_t panel, int32_t x, int32_t y) const { return Panel == panel && X == x && Y == y; }
    };
    std::vector<ItemCell> Items;

    std::deque<std::string> Log;    // the last 600 notes
    void Note(const std::string& text);

    void On(const Net::NetEvent& event);

private:
    void OnLog(const Net::LogEvent& event);
    void OnPhase(const Net::PhaseEvent& event);
    void OnCreated(const Net::CreateCharResultEvent& event);
    void OnEnterRoom(const Net::EnterRoomEvent& event);
    void OnSelf(const Net::SelfObjectEvent& event);
    void OnPlayer(const Net::PlayerObjectEvent& event);
    void OnPos(const Net::ObjPosEvent& event);
    void OnProps(const Net::PropUpdateEvent& event);
    void OnDeath(const Net::DeathEvent& event);
    void OnKilled(const Net::PlayerKilledEvent& event);
    void OnItems(const Net::ItemUpdateEvent& event);
    void OnMoved(const Net::ItemPosEvent& event);
    void RemoveItem(int32_t panel, int32_t x, int32_t y);
    PkState& SetPk(uint32_t crid, const Net::SoldierInitData& init);

    const std::shared_ptr<Net::ZelkNetConfig> _config;
    std::unique_ptr<Net::ZelkNetClient> _net;
};

}
