/*
 * Carries one connection from login to end on its own thread: first the login server, then the
 * gate, then a loop that runs until Stop is set or the gate closes the line. Each round takes the
 * main thread's commands, pings or watches for silence, sends what is queued, and waits briefly
 * for bytes, which are cut into packs for HandleMPack. Errors rise as exceptions to Run, where
 * Ended makes a failed phase of them. The silence checks share the times of the last receipt and
 * the last ping, which a sleep of the machine resets.
 */
#include "Net/NetConnection.h"

#include "Base/Clock.h"
#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Sockets.h"
#include "Base/Text.h"
#include "Formats/Text/Gbk.h"
#include "GameData/Actors/ActorCatalog.h"
#include "GameData/GameDataRoot.h"
#include "GameData/Tables/PlayerAttribTable.h"
#include "Protocol/Game/Core/MovementRecords.h"

namespace Zelk::Net {

namespace {
constexpr int PollMs = 10;    // between two looks at the time of the pings
constexpr size_t ReceiveSize = 16384;
constexpr int32_t PatienceAfterSleepMs = 10'000;    // the network may need some seconds to be back
}

NetConnection::NetConnection(std::shared_ptr<NetChannel> channel, ZelkNetConfig cfg)
    : NetReporter(std::move(channel)), _cfg(std::move(cfg))
{}

NetConnection::~NetConnection() { _channel->SetLine(nullptr); }

void NetConnection::Run()
{
    BindClientData();
    try {
        std::optional<LsEnter> enter = LoginLs();
        _channel->SetLine(nullptr);    // that server isn't needed any more, while the gate may take its time
        if (enter) {
            ConnectGate(std::move(*enter));
            Loop();
        }
    } catch (...) {
        Ended(std::current_exception());
    }
}

// An error after Stop comes from closing the line and isn't reported. The phase has to be read
// before Fail, which overwrites it with Failed. A TimedOut during LsAuth becomes LsTimeout, while
// the same error during GateLogin stays Other.
void NetConnection::Ended(const std::exception_ptr& error)
{
    if (_channel->Stop)
        return;
    const std::string kind = Base::KindOf(error), message = Base::Message(error);
    Warn("ağ hatası: {0}: {1}", kind, message);
    NetFail fail = NetFail::Other;
    if (_channel->Phase == NetPhase::ConnectingLs)
        fail = NetFail::ConnectFailed;
    else if (_channel->Phase == NetPhase::LsAuth && kind == "TimedOut")
        fail = NetFail::LsTimeout;
    Fail(message, fail);
}

void NetConnection::BindClientData()
{
    if (_cfg.clientRoot.empty() || !Base::Files::FolderExists(_cfg.clientRoot))
        return;
    try {
        std::unique_ptr<GameData::GameDataRoot> data(
            new GameData::GameDataRoot(GameData::GameDataRoot::FromClientRoot(_cfg.clientRoot)));
        const auto& players = data->PlayerAttribs();
        const auto& actors = data->Actors();
        // Only the pointer moves: the tables stay where they are, so the references above, and the
        // lambdas that capture them, hold as long as _data does. An exception before this point
        // leaves _data null and the scene without lookups.
        _data = std::move(data);

        _scene.PlayerActorIdByExcelId = [&players](uint32_t excelId) -> std::optional<uint32_t> {
            const auto* const row = players.Find(int32_t(excelId));
            return row ? std::optional(row->ArtModelId) : std::nullopt;
        };
        // An actor without a type name gives none, which means unknown and not "no soldier".
        _scene.ActorIsSoldier = [&actors](uint32_t actorId) -> std::optional<bool> {
            const std::optional<std::string> type = actors.ObjTypeName(actorId);
            return type ? std::optional(Base::FindIgnoreCase(*type, "SOLDIER") != std::string::npos) : std::nullopt;
        };
        Log("istemci verisi: Role_Attrib {0} satır, Actor.idx {1} aktör; GBK: {2}", players.Count(), actors.Count(),
            Formats::Text::Gbk::IsFallback() ? "YOK (Latin-1 yedeği)" : "gb2312");
    } catch (const std::exception& error) {
        Warn("istemci verisi okunamadı (denetimler kısmi): {0}", error.what());
    }
}

void NetConnection::Loop()
{
    // The baseline: what the machine slept before the loop must not count as a nap in it.
    _slept = Base::Clock::Slept();
    while (!_channel->Stop) {
        // Has to come before Ping and WatchGate, or they would take the time asleep for silence of
        // the gate.
        CheckAfterSleep();
        while (const std::optional<NetCommand> command = _channel->Commands.Take())
            HandleCommand(*command);
        if (_channel->Phase == NetPhase::InWorld && _ownReady)
            Ping();
        WatchGate();
        Flush();
        _channel->Waits = true;
        const bool hasNews = _gate->Readable(PollMs, _channel->CommandCame);
        _channel->Waits = false;
        _channel->AwaitTurn();
        if (hasNews && !Receive())
            return;
    }
}

/// Outside the world there are no pings that would notice the silence of a gate that owes an answer.
void NetConnection::WatchGate()
{
    const int64_t now = Now();
    const NetPhase phase = _channel->Phase;
    // While the scene loads, the gate owes nothing until it has been told that loading is done. On
    // the character screen, too, the player may take his time unless a request is open.
    const bool isEntering = phase == NetPhase::EnteringGame || (phase == NetPhase::LoadingScene && _toldSceneLoaded);
    const bool isChoosing = phase == NetPhase::CharSelect && (_changesCharacters || _listPending > 0);
    if (phase != NetPhase::GateLogin && phase != NetPhase::Leaving && !isEntering && !isChoosing)
        return _waitsForGateSince.reset();
    // The start of the wait is kept from round to round. SilentDrop takes the later of it and the
    // last receipt, so whatever arrives begins the patience anew.
    if (!_waitsForGateSince)
        _waitsForGateSince = now;
    if (SilentDrop(true, now, *_waitsForGateSince, _lastRecvAt, _cfg.silentDropMs))
        throw Base::TimedOut(Base::Format("Gate {0} sn sessiz — bağlantı koptu", (now - *_waitsForGateSince) / 1000));
}

/// While the machine slept nobody could answer. After a long sleep most servers have given the player up: he hears of it soon.
void NetConnection::CheckAfterSleep()
{
    constexpr double nap = 1;    // second
    const double slept = Base::Clock::Slept() - _slept;
    if (slept < nap)
        return;
    _slept += slept;
    // Silence counts from the waking on, and a ping is due at once. It would be held back as a
    // retry if the old one still counted as outstanding.
    _lastRecvAt = _nextPingAt = Now();
    _pingOutstanding = false;
    // With a silentDropMs of 30000, a sleep of 40 s sets this and one of 5 s doesn't. A later
    // short nap doesn't clear it.
    _hasWoken = _hasWoken || slept * 1000 > _cfg.silentDropMs;
    _waitsForGateSince.reset();
}

void NetConnection::Ping()
{
    const int64_t now = Now();
    // A silentDropMs of 0 stays 0 here, which keeps the check off after a sleep as well.
    const int32_t patience = _hasWoken ? std::min(PatienceAfterSleepMs, _cfg.silentDropMs) : _cfg.silentDropMs;
    if (SilentDrop(_pingOutstanding, now, _pingSentAt, _lastRecvAt, patience))
        throw Base::TimedOut(Base::Format("Gate {0} sn sessiz (ping yanıtsız) — bağlantı koptu", (now - _lastRecvAt) / 1000));
    const bool again = _pingOutstanding && now - _pingLastSend >= _cfg.pingRetryMs;
    if (again) {
        _channel->PingRetries++;
        Warn("ping {0} sn yanıtsız → yeniden", (now - _pingSentAt) / 1000);
    }
    if ((_pingOutstanding && !again) || now < _nextPingAt)
        return;
    Protocol::Game::PingTest{.Tick = uint32_t(now)}.AddTo(Requests);
    // A retry leaves the first time alone, so that retries can't put off the limit.
    if (!_pingOutstanding)
        _pingSentAt = now;
    _pingLastSend = now;
    _pingOutstanding = true;
}

// With a ping sent at 5000, the last receipt at 12000 and a limit of 20000, the line counts as
// dead from 32000 on. A limit of 0 or less turns the check off.
bool NetConnection::SilentDrop(bool pingOutstanding, int64_t now, int64_t pingSentAt, int64_t lastRecvAt, int64_t silentMs)
{
    return silentMs > 0 && pingOutstanding && now - std::max(pingSentAt, lastRecvAt) >= silentMs;
}

bool NetConnection::Receive()
{
    char buffer[ReceiveSize];
    std::optional<size_t> got;
    try {
        got = _gate->Read(buffer, sizeof buffer);
    } catch (const Base::IoError& error) {
        throw Base::IoError(std::string("Gate okuma hatası: ") + error.what());
    }
    if (!got) {
        if (_channel->Stop)
            return false;
        Warn("Gate bağlantıyı kapattı");
        if (!_quitting)
            Fail("Gate bağlantıyı kapattı", NetFail::Other);    // or the player would stand in a dead world
        return false;
    }
    // Any bytes are a sign of life, even when they don't complete a pack yet.
    _lastRecvAt = Now();
    _nfx.Append({buffer, *got});
    // One read may bring several packs or a part of one, so packs are taken until none is
    // complete.
    while (const std::optional<Protocol::Nfx::MPack> mpack = _nfx.TryRead()) {
        _channel->PacketsIn++;
        HandleMPack(*mpack);
    }
    return true;
}

void NetConnection::Flush()
{
    for (const std::string& block : Requests.Flush())
        _writer.Push(Protocol::Nfx::MPack::Create(Protocol::Nfx::MPackType::MPT_DATA, Protocol::Game::NoPara, 0, 0, 0, block));
    const std::string bytes = _writer.Flush();
    if (bytes.empty() || !_gate)
        return;
    _gate->Write(bytes);
    // Counts writes, not packs: all that was queued in a round goes out as one.
    _channel->PacketsOut++;
    NetChannel::AllPacketsOut++;
}

std::shared_ptr<Base::Socket> NetConnection::Connect(const std::string& address, uint16_t port)
{
    try {
        std::shared_ptr<Base::Socket> line = Base::Socket::Connect(address, port, _cfg.connectTimeoutMs, &_channel->Stop);
        _channel->SetLine(line);
        return line;
    } catch (const Base::TimedOut&) {
        // Stays a TimedOut, since Ended goes by the kind of the error; only the address and port
        // are added.
        throw Base::TimedOut(Base::Format("{0}:{1} bağlantı zaman aşımı", address, port));
    }
}

}
