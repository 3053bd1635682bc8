/*
 * Takes in the client's network events, brings the link's own state up to date and then passes
 * them on to the modules. Feed calls Track first, so a handler already finds the new scene,
 * players and position. EnteredWorld, LeftWorld and OtherCharacter are raised from inside Track,
 * thus before the subscribers get the event that caused them. The other way, Raw, Obj and Say
 * build commands for Send, and Note keeps a bounded log of requests and failures.
 */
#include "Game/Modules/ZelkLink.h"

#include "Base/Format.h"
#include "Base/Log.h"
#include "Engine/Core/Time.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/InGame.h"
#include "Game/Units/ZelkAvatar.h"
#include "Net/ZelkDevLog.h"
#include "Net/ZelkNetConfig.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/Nupl.h"

namespace Zelk::Systems {

using Base::Format;

namespace {

constexpr size_t MostLines = 800;

/// "ZelkBagWin" of "Zelk::UI::ZelkBagWin::OnNet".
std::string_view OwnerIn(std::string_view method)
{
    const size_t name = method.rfind("::");
    const std::string_view owner = name == method.npos ? std::string_view() : method.substr(0, name);
    // Without a further colon rfind gives npos, and npos + 1 wraps to 0: "ZelkBagWin::OnNet"
    // yields "ZelkBagWin".
    return owner.substr(owner.rfind(':') + 1);
}

// None sends the event to ForModules. A kind is used by Feed as the index into ForAttentive, so
// each value of Frequent needs its place there.
std::optional<Frequent> KindOf(const Net::NetEvent& e)
{
    using namespace Protocol::Game::FmiCmd;
    if (const auto* raw = e.As<Net::RawGameEvent>()) {
        const uint16_t cmd = raw->Msg.Cmd;
        return cmd == FMI_STOC_RECEIVECOMMAND || cmd == FMI_STOC_UPDATE_OBJ || cmd == FMI_STOC_ABNORMITY_DATA
                   ? std::optional(Frequent::Message)
                   : std::nullopt;
    }
    if (e.Is<Net::PropUpdateEvent>())
        return Frequent::Property;
    if (e.Is<Net::ObjMoveEvent>() || e.Is<Net::ObjPosEvent>())
        return Frequent::Step;
    if (e.Is<Net::AttackEvent>() || e.Is<Net::DamageEvent>() || e.Is<Net::AbnormityEvent>())
        return Frequent::Blow;
    return e.Is<Net::LogEvent>() ? std::optional(Frequent::LogLine) : std::nullopt;
}

/// What else changes of others is asked of their figures.
void TakeLevel(auto& players, const Net::PropUpdateEvent& e)
{
    const auto* const level = e.TryGet(Protocol::Game::Nupl::LEVEL);
    const auto* const known = level ? players.Find(e.Crid) : nullptr;
    if (!known || !*known)
        return;
    // The data is shared, so a changed copy takes its place; whoever still holds the earlier
    // pointer sees no change under his hands.
    const auto init = std::make_shared<Net::SoldierInitData>(**known);
    init->Level = decltype(init->Level)(level->I);
    players.Set(e.Crid, init);
}

}

std::unique_ptr<ZelkLink> ZelkLink::ForClient(Game::ZelkGameClient& client)
{
    // Both lambdas test this before use: without a client a command is dropped, and SelfPos falls
    // back on the server's position.
    const Engine::Ref<Game::ZelkGameClient> ref = &client;
    auto link =
        std::make_unique<ZelkLink>(client.config ? client.config->user : "istemci", [ref](const Net::NetCommand& command) {
            if (ref)
                ref->SendNet(command);
        });
    link->_livePos = [ref]() -> std::optional<Base::Vec2> {
        return ref && ref->Self ? std::optional(ref->Self->Pos2()) : std::nullopt;
    };
    // The subscription holds the address of the link itself, which stays the same when the
    // unique_ptr moves to the caller.
    client.NetEventSeen.Subscribe<&ZelkLink::Feed>(link.get());
    return link;
}

void ZelkLink::Feed(const Net::NetEvent& e)
{
    Track(e);
    const std::optional<Frequent> kind = KindOf(e);
    (kind ? ForAttentive[size_t(*kind)] : ForModules).Raise(e);    // each guards itself
    Event.RaiseEach(
        [this](std::string_view subscriber, const std::exception_ptr& error) { ModuleFailed(OwnerIn(subscriber), error); }, e);
}

void ZelkLink::Track(const Net::NetEvent& e)
{
    // Must precede the chain below: were it last, the end of a stay could wipe the scene that the
    // same event has just set.
    TrackStay(e);
    if (const auto* room = e.As<Net::EnterRoomEvent>())
        TrackEnterRoom(*room);
    else if (const auto* self = e.As<Net::SelfObjectEvent>())
        TrackSelf(*self);
    else if (const auto* player = e.As<Net::PlayerObjectEvent>())
        Players.Set(player->Crid, player->Init);
    else if (const auto* removed = e.As<Net::ObjRemovedEvent>())
        Players.Remove(removed->Crid);
    else if (const auto* changed = e.As<Net::PropUpdateEvent>())
        TakeLevel(Players, *changed);
    else if (const auto* pos = e.As<Net::ObjPosEvent>(); pos && pos->Crid == SelfCrid)
        _serverPos = {pos->X, pos->Z};
    else if (const auto* move = e.As<Net::ObjMoveEvent>(); move && move->Crid == SelfCrid)
        _serverPos = {move->Move.PosX, move->Move.PosZ};
}

void ZelkLink::TrackEnterRoom(const Net::EnterRoomEvent& e)
{
    // A scene of 0 or above keeps InGame true while InWorld is false during the change.
    Scene = e.Info.Scene.Phy();
    SceneRaw = e.Info.Scene.Raw;
    Players.Clear();
    InWorld = false;    // until the own character stands in the new scene; nobody has left the game
    _serverPos = {e.Info.PlayerX, e.Info.PlayerZ};
}

void ZelkLink::TrackSelf(const Net::SelfObjectEvent& e)
{
    SelfInit = e.Init;
    SelfCrid = e.Crid;
    if (e.Init)
        _serverPos = {e.Init->PosX, e.Init->PosZ};
    // A requery renews the data above but leaves InWorld alone. Otherwise the first own object
    // after TrackEnterRoom raises EnteredWorld, so it comes again after a change of the map;
    // SelfInit and SelfCrid are set by then.
    if (!e.Requery && !std::exchange(InWorld, true))
        RaiseWorld(EnteredWorld);
}

void ZelkLink::TrackStay(const Net::NetEvent& e)
{
    const std::optional<Net::NetEvent> news = _stay.Follow(e);
    if (!news)
        return;
    // Another character's news leaves InWorld and Scene as they are.
    if (news->Is<Net::OtherCharacterEvent>())
        return RaiseWorld(OtherCharacter);
    // Both are reset before LeftWorld is raised, so InGame is already false for its subscribers.
    // Players and the own character's data stay as they were.
    InWorld = false;
    Scene = -1;
    RaiseWorld(LeftWorld);
}

void ZelkLink::RaiseWorld(const Base::Event<>& event)
{
    // An exception that got out here would end Track and Feed early, and the modules would miss
    // the event.
    try {
        event.Raise();
    } catch (...) {
        Note("olay hatası: " + Base::Message(std::current_exception()), true);
        Base::Log::Exception("[ZELK-SYS]", std::current_exception());
    }
}

void ZelkLink::ModuleFailed(std::string_view module, const std::exception_ptr& error)
{
    Note(Format("modül hatası ({0}): {1}: {2}", module, Base::KindOf(error), Base::Message(error)), true);
    Base::Log::Exception("[ZELK-SYS]", error);
}

Base::Vec2 ZelkLink::SelfPos() const
{
    // The figure's position counts only in the world. During a change of the map the entry point
    // stored by TrackEnterRoom is used.
    const std::optional<Base::Vec2> live = InWorld && _livePos ? _livePos() : std::nullopt;
    return live.value_or(_serverPos);
}

uint32_t ZelkLink::FindPlayer(std::string_view name) const
{
    for (const auto& [crid, init] : Players)
        if (init && init->PlayerName == name)
            return crid;
    // Stands for nobody; SeenPlayer::ByName passes it on to Players.Find without a test.
    return 0;
}

void ZelkLink::Send(const Net::NetCommand& command)
{
    if (_send)
        _send(command);
}

void ZelkLink::Raw(uint16_t cmd, uint16_t p1, uint16_t p2, uint16_t p3, std::string data, std::string note)
{
    // Noted before sending, because the command below moves the note away. An empty note only
    // leaves out the log line.
    if (!note.empty())
        Note(Format("→ {0} {{{1}, {2}, {3}}} {4}", cmd, p1, p2, p3, note));
    Send(Net::CmdRaw{.Cmd = cmd, .P1 = p1, .P2 = p2, .P3 = p3, .Data = std::move(data), .Note = std::move(note)});
}

void ZelkLink::Obj(uint32_t unit, std::string payload, std::string note)
{
    if (!note.empty())
        Note(Format("→ OBJ_CMD {0} {1}", unit, note));
    Send(Net::CmdRawObj{.Unit = unit, .Payload = std::move(payload), .Note = std::move(note)});
}

void ZelkLink::Say(std::string text, uint16_t channel) { Send(Net::CmdChat{.Channel = channel, .Text = std::move(text)}); }

double ZelkLink::Now() { return Engine::Time::Real(); }

void ZelkLink::Note(std::string_view line, bool warn)
{
    Log.push_back(Format("{0:HH:mm:ss.fff} [{1}] {2}", Base::DateTime::UtcNow(), Name, line));
    // Each call adds one line, so dropping one holds the limit, and Log.back() is still the new
    // line.
    if (Log.size() > MostLines)
        Log.pop_front();
    // Warnings are written out regardless of the two Verbose switches; other lines need both.
    if (warn)
        Base::Log::Warning("[ZELK-SYS] {0}", Log.back());
    else if (Verbose && Net::ZelkDevLog::Verbose())
        Base::Log::Info("[ZELK-SYS] {0}", Log.back());
}

}
