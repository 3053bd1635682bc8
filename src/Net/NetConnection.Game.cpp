/*
 * Turns messages from the game server into events for the main thread and into requests going
 * back. HandleGame guards HandleGameCore, which posts each message raw, pings excepted, and then
 * picks a handler by command. OnEnterRoom has to come before the objects, since it settles which
 * CRID is the player's own. For a new scene it also resets the flags by which the object handlers
 * tell the first sight of that character from a later one.
 */
#include "Net/NetConnection.h"

#include "Base/Bytes.h"
#include "Base/Errors.h"
#include "Base/Text.h"
#include "Net/GameEvents.h"
#include "Protocol/Game/Core/ClientCheck.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Items/ItemRequests.h"

namespace Zelk::Net {

using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;

namespace {
constexpr uint16_t ItemObject = 2;    // the first argument of an object's message
}

// A bad ENTERROOM is rethrown at any time. The other two are rethrown only until the own character
// is accepted; after that a bad one costs just that message.
bool NetConnection::FatalOnError(uint16_t cmd, bool ownReady)
{
    return cmd == FMI_STOC_ENTERROOM || (!ownReady && (cmd == FMI_STOC_CREATE_OBJ || cmd == FMI_STOC_INIT_PLAYERDATA));
}

void NetConnection::HandleGame(SPackMessage msg)
{
    constexpr int32_t AlwaysLogged = 20, ThenEvery = 100;    // a flood of bad messages must not flood the log
    // Copied before the move, because the catch block still needs these numbers once msg has been
    // given away.
    const SPackClientHeader head{uint16_t(msg.Data.size()), msg.Cmd, msg.Para1, msg.Para2, msg.Para3};
    try {
        HandleGameCore(std::move(msg));
    } catch (const std::exception& error) {
        if (FatalOnError(head.Para0, _ownReady))
            throw;
        // Counts 1 to 20 are logged, 21 to 99 stay silent, then 100, 200 and so on are logged.
        const int32_t count = ++_channel->GameParseErrors;
        if (count <= AlwaysLogged || count % ThenEvery == 0)
            Warn("GS ← komut {0} ({1},{2},{3}) {4} B işlenemedi, atlandı (#{5}): {6}: {7}", head.Para0, head.Para1, head.Para2,
                 head.Para3, head.PackSize, count, Base::KindOf(std::current_exception()), error.what());
    }
}

/// Feature modules read every message that they need from the raw event, so that comes first and whatever follows.
void NetConnection::HandleGameCore(SPackMessage msg)
{
    if (msg.Cmd == FMI_STOC_PING_TEST_RETURN)
        return OnPingReturn(msg);
    RawGameEvent record{std::move(msg)};
    if (record.Msg.Cmd == FMI_STOC_RECEIVECOMMAND && record.Msg.Data.size() >= sizeof(uint32_t)) {
        record.Nucl = record.Msg.Para1;
        record.NuclCrid = Base::Load<uint32_t>(record.Msg.Data);
    }
    const NetEvent raw(std::move(record));
    Post(raw);

    const SPackMessage& m = raw.As<RawGameEvent>()->Msg;    // still here when the main thread is done with it
    switch (m.Cmd) {
    case FMI_STOC_ENTERROOM: return OnEnterRoom(m);
    case FMI_STOC_CREATE_OBJ:
    case FMI_STOC_ACTIVE_OBJ: return m.Para1 == ItemObject ? GameEvents::GroundItem(m, *this) : HandleObject(m);
    case FMI_STOC_DESTROY_OBJ:
    case FMI_STOC_DISACTIVE_OBJ: return OnRemoved(m);
    case FMI_STOC_ER_GET_CAN_OPT_ITEM_PANEL_RET: return OnOpenPanels(m);
    }
    // A command with neither a case above nor a reader here has reached the main thread as a raw
    // event only.
    if (const GameEvents::Reader read = GameEvents::Find(m.Cmd))
        read(m, *this);
}

void NetConnection::OnEnterRoom(const SPackMessage& msg)
{
    // Both values are taken before the check gets _scene, because the comparison below needs the
    // scene as it was.
    const bool wasInWorld = _channel->Phase == NetPhase::InWorld;
    const uint32_t lastScene = _scene.CurrentScene.Raw;
    const ClientCheckResult check = ClientCheck::CheckEnterRoom(msg, _scene);
    _channel->OwnCrid = _scene.CurrentPlayerCrid;
    _channel->CurrentScene = _scene.CurrentScene.Raw;

    const EnterRoomInfo info = EnterRoomInfo::Read(msg.Data);
    // Modes 0, 1 and 2 are kept and anything higher becomes 1. The reply and the event below still
    // carry the raw Para2.
    _enterFromMode = msg.Para2 < 3 ? msg.Para2 : 1;
    const std::string text = check.ToString();
    Write(!check.Ok(), Base::Format("GS ← ENTERROOM sahne={0} CRID={1} ({2:F1}, {3:F1}) denetim: {4}", info.Scene.Phy(),
                                    info.PlayerCrid, info.PlayerX, info.PlayerZ, text));
    if (!check.Ok())
        return Fail("ENTERROOM denetimi: " + text, NetFail::None);

    // The same scene counts only when the player was already in the world; during loading it goes
    // through a full load again.
    const bool sameScene = wasInWorld && lastScene == info.Scene.Raw;
    if (sameScene) {
        // OnOwnAccepted consumes this flag when the own character arrives next.
        _sameSceneRequery = true;
        Requests.Add(FMI_CTOS_GS_ENTERROOM_RETURN, 1, msg.Para2, msg.Para1);
        Log("GS → 18102 {{1, {0}, {1}}} aynı sahne, yükleme yok", msg.Para2, msg.Para1);
    } else {
        _ownRequeried = _ownReady = _sameSceneRequery = _toldSceneLoaded = false;
        SetPhase(NetPhase::LoadingScene, Base::Format("sahne {0}", info.Scene.Phy()));
    }
    Post(EnterRoomEvent{info, msg.Para2, text, sameScene});
}

void NetConnection::OnRemoved(const SPackMessage& msg)
{
    if (msg.Data.size() < sizeof(uint32_t))
        return;
    ClientCheck::ApplyRemove(msg, _scene);
    Post(ObjRemovedEvent{Base::Load<uint32_t>(msg.Data), msg.Cmd == FMI_STOC_DESTROY_OBJ, msg.Para1});
}

void NetConnection::OnPingReturn(const SPackMessage& msg)
{
    const int64_t now = Now();
    _pingOutstanding = _hasWoken = false;
    _nextPingAt = now + _cfg.pingIntervalMs;
    // Unsigned subtraction survives the wrap of the 32-bit clock: an echo of 4294967290 and a
    // clock now at 10 give 16.
    Post(PingEvent{int32_t(uint32_t(now) - Base::LoadOr<uint32_t>(msg.Data, 0, 0))});
}

/// The server tells which panels are open; their contents come on request.
void NetConnection::OnOpenPanels(const SPackMessage& msg)
{
    constexpr uint16_t Bag = 1;
    ItemPanelsOpenEvent event{.Panel = msg.Para1};
    // The announced count is capped by what the payload can hold: 10 panels announced in 12 bytes
    // give 3.
    event.Panels.resize(std::min(size_t(msg.Para2 == NoPara ? 0 : msg.Para2), msg.Data.size() / sizeof(int32_t)));
    ArchiveReader reader(msg.Data);
    ArchiveFields fields(reader);
    fields(event.Panels);

    std::vector<std::string> names;
    for (const int32_t panel : event.Panels)
        names.push_back(std::to_string(panel));
    Log("GS ← 13730 panel {0}: {1} açık [{2}]", msg.Para1, msg.Para2, Base::Join(names, ","));
    // An empty list still asks for panel 1 itself. The range test comes before the cast, which
    // would turn -1 into 65535.
    if (msg.Para1 == Bag)
        for (const int32_t panel : event.Panels.empty() ? std::vector<int32_t>{Bag} : event.Panels)
            if (panel >= 0 && panel < UiPanel::AutoEnd)
                GetUiItemInfoRequest::AddPanel(Requests, uint16_t(panel));
    Post(std::move(event));
}

}
