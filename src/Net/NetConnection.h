#pragma once

#include "Net/NetReporter.h"
#include "Net/ZelkNetConfig.h"
#include "Protocol/EsLs/NetMsg.h"
#include "Protocol/Game/Core/ClientSceneState.h"
#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/SPackChainReader.h"
#include "Protocol/Nfx/NfxPackWriter.h"
#include "Protocol/Nfx/NfxReader.h"

namespace Zelk::GameData {
class GameDataRoot;
}

namespace Zelk::Net {

/// What the login server gives: the way to the gate.
struct LsEnter {
    uint32_t Token = 0;
    uint32_t Ip = 0;    // in the raw form of NetIp
    uint16_t Port = 0;
    std::string GateUser = {};
    std::string GatePass = {};
    bool Launcher = false;    // after a login by key: the gate's account is in here
};

/// The thread's side of a connection, from the login to the end. All of it belongs to that thread.
class NetConnection : NetReporter {
public:
    NetConnection(std::shared_ptr<NetChannel> channel, ZelkNetConfig cfg);
    ~NetConnection();

    void Run();    // lets no error out

    void HandleMPack(const Protocol::Nfx::MPack& mpack);
    void HandleGame(Protocol::Game::SPackMessage msg);    // throws when the connection can't go on without it
    void HandleCommand(const NetCommand& command);

    Protocol::Game::HPackChainWriter Requests;    // to the game server; they leave with the next Flush

    static bool FatalOnError(uint16_t cmd, bool ownReady);
    static bool SilentDrop(bool pingOutstanding, int64_t now, int64_t pingSentAt, int64_t lastRecvAt, int64_t silentMs);

private:
    using SPackMessage = Protocol::Game::SPackMessage;
    using MPack = Protocol::Nfx::MPack;
    struct CommandSender;

    // The line: NetConnection.cpp
    void BindClientData();
    void Loop();
    void Ping();
    void CheckAfterSleep();
    void WatchGate();
    bool Receive();    // false once the gate has closed the line
    void Flush();
    std::shared_ptr<Base::Socket> Connect(const std::string& address, uint16_t port);
    void Ended(const std::exception_ptr& error);

    void SendCommand(const NetCommand& command);    // NetConnection.Commands.cpp

    // The login server: NetConnection.Login.cpp
    std::optional<LsEnter> LoginLs();    // none when the connection has ended
    void SendLogin(Base::Socket& ls);
    std::optional<LsEnter> HandleLs(Protocol::EsLs::NetMsg& message);

    // The gate and its characters: NetConnection.Gate.cpp
    void ConnectGate(LsEnter enter);
    std::shared_ptr<Base::Socket> ReachGate();
    void Command(uint16_t cmd, uint16_t p1 = 0, uint16_t p2 = 0, uint16_t p3 = 0, std::string_view data = {});
    void ListAll();
    void CreateCharacter(const CmdCreateChar& c);
    void DeleteCharacter(const CmdDeleteChar& c);
    void EnterGame(const CmdEnterGame& c);
    void HandleReply(const MPack& reply);
    void OnGateLogin(const MPack& reply);
    void OnListed(const MPack& reply);
    void OnCreated(const MPack& reply);
    void OnDeleted(const MPack& reply);
    void OnEnterGame(const MPack& reply);
    void OnLeftGame(const MPack& reply);
    void OnGateList(const MPack& reply);

    // Game messages that change the connection's state: NetConnection.Game.cpp. The others: GameEvents.h
    void HandleGameCore(SPackMessage msg);
    void OnEnterRoom(const SPackMessage& msg);
    void OnRemoved(const SPackMessage& msg);
    void OnPingReturn(const SPackMessage& msg);
    void OnOpenPanels(const SPackMessage& msg);

    // Objects that come into view: NetConnection.Objects.cpp
    void HandleObject(const SPackMessage& msg);
    void OnNpc(const SPackMessage& msg);
    void OnOwnPreload(const SPackMessage& msg);
    void OnCharacter(const SPackMessage& msg);
    void OnOwnAccepted();
    void FailOwnObject();

    ZelkNetConfig _cfg;
    std::unique_ptr<GameData::GameDataRoot> _data;    // null without the client's data

    std::string _lsAddress;
    uint32_t _gateAddress = 0;
    uint16_t _gatePort = 0;
    std::shared_ptr<Base::Socket> _gate;
    Protocol::Nfx::NfxReader _nfx;
    Protocol::Nfx::NfxPackWriter _writer;
    Protocol::Game::SPackChainReader _sreader;

    std::vector<CharSlot> _listing;     // as the replies come
    int32_t _listPending = 0;           // replies that are still to come
    bool _changesCharacters = false;    // one is being made or deleted: the gate owes an answer
    std::string _entering;              // whom the gate was asked to let in
    bool _quitting = false;             // the player is on the way out: the gate may close the line

    Protocol::Game::ClientSceneState _scene;
    uint16_t _enterFromMode = 1;       // how the player came into the scene
    bool _ownRequeried = false;        // the own object came and will be asked for again
    bool _ownReady = false;            // the own object stands in the scene
    bool _itemsRequested = false;      // once an entry into the game
    bool _sameSceneRequery = false;    // back in the same scene: the others are still to be asked for
    bool _toldSceneLoaded = false;

    bool _pingOutstanding = false;
    int64_t _nextPingAt = 0;
    int64_t _pingSentAt = 0;      // the first time
    int64_t _pingLastSend = 0;    // and the last
    double _slept = 0;            // the machine, when somebody last looked
    bool _hasWoken = false;       // and nobody has answered since
    int64_t _lastRecvAt = 0;
    std::optional<int64_t> _waitsForGateSince;
};

}
