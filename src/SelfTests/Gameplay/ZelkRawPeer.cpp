/*
 * Mirrors what one game connection reports into plain fields, and sends commands the other way.
 * Pump drains waiting events into On, which raises EventSeen and then passes the event to the
 * first handler whose type fits; handlers overwrite fields, raise counters and write notes. Enter,
 * Create, Chat and Leave build commands for Send, which needs the client that Connect creates.
 * SelfReady ties both directions together: leaving, entering or changing rooms clears it, and only
 * the final own object in OnSelf sets it again.
 */
#include "SelfTests/Gameplay/ZelkRawPeer.h"

#include "Base/EnumName.h"
#include "Base/Format.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Net/ZelkNetClient.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/World/Nupl.h"

namespace Zelk::Game {

using Base::Format;
using Net::NetPhase;
namespace Nupl = Protocol::Game::Nupl;

namespace {

constexpr int32_t MostEvents = 512;    // of a call
constexpr size_t MostNotes = 600;
enum : uint16_t { PkModeValue = 86, PkValue = 87, BlueName = 106 };    // properties

// Copies only the listed settings, so whatever else the peer should take over from the base must
// be added here. The password hash comes from the base, so the other account has to use the same
// password.
std::shared_ptr<Net::ZelkNetConfig> ConfigFor(const std::string& user, const Net::ZelkNetConfig& base)
{
    auto config = std::make_shared<Net::ZelkNetConfig>();
    config->lsHost = base.lsHost;
    config->lsPort = base.lsPort;
    config->passwordMd5 = base.passwordMd5;
    config->clientRoot = base.clientRoot;
    config->user = user;
    config->requeryOwnObject = true;
    return config;
}

}

// The parameter is not called user, so that the initialiser of _config reads the member. That
// member is declared first and already holds the moved name.
ZelkRawPeer::ZelkRawPeer(std::string name, const Net::ZelkNetConfig& baseConfig)
    : user(std::move(name)), _config(ConfigFor(user, baseConfig))
{}

// Defined here because the header only forward-declares ZelkNetClient, and unique_ptr needs the
// complete type to delete it.
ZelkRawPeer::~ZelkRawPeer() = default;

// Drops the old client first, then what belonged to its session. Chars, Skills, Items, the
// counters and the log are kept, and Level, Hp, Pos and Scene show old values until new events
// overwrite them.
void ZelkRawPeer::Connect()
{
    Dispose();
    SelfInit = nullptr;
    SelfReady = false;
    SelfCrid = 0;
    Players.Clear();
    Pk.Clear();
    _net = std::make_unique<Net::ZelkNetClient>(_config);
    _net->Start();
    Note(Format("bağlanılıyor ({0})", user));
}

void ZelkRawPeer::Pump()
{
    // A handler may drop _net in the middle of the drain; the last callback reports that.
    if (_net)
        _net->Drain([this](const Net::NetEvent& event) { On(event); }, MostEvents, [this] { return !_net; });
}

// Phase is set by hand, since no PhaseEvent can be pumped once the client is gone. This alone
// makes InWorld false.
void ZelkRawPeer::Dispose()
{
    _net.reset();
    Phase = NetPhase::Closed;
}

// Without a connection the command is dropped and Sent stays silent, so its subscribers hear only
// of commands that were handed to the client.
void ZelkRawPeer::Send(const Net::NetCommand& command)
{
    if (!_net)
        return;
    _net->Send(command);
    Sent.Raise(command);
}

void ZelkRawPeer::Enter(int32_t slot)
{
    // Cleared before the command goes out, so that InWorld cannot report an earlier stay while the
    // new one is loading.
    SelfReady = false;
    Send(Net::CmdEnterGame{.Slot = slot});
    Note(Format("oyuna gir yuva {0}", slot));
}

// The result comes later as an event: OnCreated then asks for a fresh character list.
void ZelkRawPeer::Create(const std::string& name, int32_t slot, uint8_t profession)
{
    Send(Net::CmdCreateChar{.Name = name,
                            .Slot = slot,
                            .Profession = profession,
                            .Sex = ZelkClassCatalog::SexOf(profession),
                            .Scene = Net::CmdCreateChar::TestVillage});
}

void ZelkRawPeer::Chat(const std::string& text)
{
    Send(Net::CmdChat{.Channel = 1, .Text = text});
    Note("sohbet komutu: " + text);
}

void ZelkRawPeer::Leave()
{
    Send(Net::CmdLeaveGame{.Mode = 1});
    // Does not wait for an answer: InWorld turns false even while Phase still says InWorld.
    SelfReady = false;
    Note("menüye dön");
}

// Needs at least 66 entries, otherwise the answer is -1. With 0 or -1 in slot 64 the value of slot
// 65 is returned as it stands: 0 and 1203 give 1203.
int32_t ZelkRawPeer::NormalErid() const
{
    constexpr size_t slot = 64;    // and the one behind it
    if (Skills.size() < slot + 2)
        return -1;
    return Skills[slot] != 0 && Skills[slot] != -1 ? Skills[slot] : Skills[slot + 1];
}

// Compares the whole name exactly and returns the first match in the order of the map.
uint32_t ZelkRawPeer::FindPlayer(std::string_view name) const
{
    for (const auto& [crid, init] : Players)
        if (init->PlayerName == name)
            return crid;
    return 0;
}

void ZelkRawPeer::Note(const std::string& text)
{
    // Trimmed after the push, so the newest note is always kept and the oldest ones go.
    Log.push_back(Format("{0:HH:mm:ss.fff} [{1}] {2}", Base::DateTime::UtcNow(), user, text));
    while (Log.size() > MostNotes)
        Log.pop_front();
}

// ---- what it hears

void ZelkRawPeer::On(const Net::NetEvent& event)
{
    // Subscribers still see the fields as they were before this event.
    EventSeen.Raise(event);
    if (const auto* log = event.As<Net::LogEvent>())
        OnLog(*log);
    else if (const auto* phase = event.As<Net::PhaseEvent>())
        OnPhase(*phase);
    else if (const auto* list = event.As<Net::CharListEvent>())
        Chars = list->Slots;
    else if (const auto* created = event.As<Net::CreateCharResultEvent>())
        OnCreated(*created);
    else if (const auto* room = event.As<Net::EnterRoomEvent>())
        OnEnterRoom(*room);
    else if (const auto* self = event.As<Net::SelfObjectEvent>())
        OnSelf(*self);
    else if (const auto* player = event.As<Net::PlayerObjectEvent>())
        OnPlayer(*player);
    else if (const auto* removed = event.As<Net::ObjRemovedEvent>())
        Players.Remove(removed->Crid);
    else if (const auto* pos = event.As<Net::ObjPosEvent>())
        OnPos(*pos);
    else if (const auto* skills = event.As<Net::SkillListEvent>())
        Skills = skills->Erid;
    else if (const auto* props = event.As<Net::PropUpdateEvent>())
        OnProps(*props);
    else if (event.Is<Net::UseItemReturnEvent>()) {
        Rejects++;
        Note("saldırı reddedildi (13561)");
    } else if (const auto* use = event.As<Net::UseErItemEvent>())
        UseAcks += use->Crid == SelfCrid;
    else if (const auto* death = event.As<Net::DeathEvent>())
        OnDeath(*death);
    else if (const auto* killed = event.As<Net::PlayerKilledEvent>())
        OnKilled(*killed);
    else if (const auto* ride = event.As<Net::RideEvent>())
        Rides.push_back(*ride);
    else if (const auto* items = event.As<Net::ItemUpdateEvent>())
        OnItems(*items);
    else if (const auto* gone = event.As<Net::ItemRemoveEvent>())
        for (const auto& cell : gone->Entries)
            RemoveItem(cell.Panel, cell.X, cell.Y);
    else if (const auto* moved = event.As<Net::ItemPosEvent>())
        OnMoved(*moved);
}

// Keeps warnings and texts that contain one of the words anywhere; other lines would push useful
// notes out of the limited log.
void ZelkRawPeer::OnLog(const Net::LogEvent& event)
{
    constexpr std::string_view wanted[] = {"13702", "PK", "NUCL_RIDE", "13561"};
    const auto holds = [&](std::string_view word) { return Base::Contains(event.Text, word); };
    if (event.Warning || std::any_of(std::begin(wanted), std::end(wanted), holds))
        Note(event.Text);
}

// Each phase is stored, but only Closed and Failed end the stay in the world and leave a note.
void ZelkRawPeer::OnPhase(const Net::PhaseEvent& event)
{
    Detail = event.Detail;
    Phase = event.Phase;
    if (Phase != NetPhase::Closed && Phase != NetPhase::Failed)
        return;
    SelfReady = false;
    Note(Format("durum {0} {1}", Base::EnumName(Phase), Detail));
}

void ZelkRawPeer::OnCreated(const Net::CreateCharResultEvent& event)
{
    if (event.Ok)
        Send(Net::CmdListChars{});
    Note(event.Ok ? "oluşturma tamam" : Format("oluşturma BAŞARISIZ {0}", event.SlotOrCode));
}

// Everyone in view belongs to the old room, so Players is emptied and filled again by later
// events. Pk is kept, so it may hold entries for people no longer in view.
void ZelkRawPeer::OnEnterRoom(const Net::EnterRoomEvent& event)
{
    EnterRooms++;
    Scene = event.Info.Scene.Phy();
    SelfReady = false;
    Players.Clear();
    Pos = {event.Info.PlayerX, event.Info.PlayerZ};
    if (!event.SameScene)
        Send(Net::CmdSceneLoaded{});    // there is nothing to load
}

void ZelkRawPeer::OnSelf(const Net::SelfObjectEvent& event)
{
    SelfInit = event.Init;
    SelfCrid = event.Crid;
    Level = SelfInit->Level;
    Hp = SelfInit->HP;
    Pos = {SelfInit->PosX, SelfInit->PosZ};
    // An object marked for requery is provisional: its values are taken, but the peer asks for it
    // again and becomes ready only with the answer that lacks the mark.
    if (event.Requery)
        return Send(Net::CmdRequestObject{event.Crid});
    SelfReady = true;
    const PkState& pk = SetPk(event.Crid, *SelfInit);
    Note(Format("kendi nesnesi CRID {0} sv {1} kip {2} suç {3:0.#} mavi {4} ({5:F1}, {6:F1})", event.Crid, Level, pk.Mode,
                pk.Value, pk.Blue, Pos.X, Pos.Y));
}

void ZelkRawPeer::OnPlayer(const Net::PlayerObjectEvent& event)
{
    Players.Set(event.Crid, event.Init);
    const PkState& pk = SetPk(event.Crid, *event.Init);
    Note(Format("oyuncu '{0}' CRID {1} kip {2} suç {3:0.#}", event.Init->PlayerName, event.Crid, pk.Mode, pk.Value));
}

// Creates the entry if there is none. Updates is left alone, so it counts property updates and not
// appearances.
ZelkRawPeer::PkState& ZelkRawPeer::SetPk(uint32_t crid, const Net::SoldierInitData& init)
{
    PkState& pk = Pk[crid];
    pk.Mode = init.PkType;
    pk.Value = init.PkValue;
    pk.Blue = init.IsBlueName;
    return pk;
}

void ZelkRawPeer::OnPos(const Net::ObjPosEvent& event)
{
    // Positions of others are not tracked.
    if (event.Crid != SelfCrid)
        return;
    Pos = {event.X, event.Z};
    SetPos += event.Nucl == Protocol::Game::Nucl::NUCL_SETPOS;
}

// Level and Hp are taken for the own character only, the three PK properties for any CRID.
void ZelkRawPeer::OnProps(const Net::PropUpdateEvent& event)
{
    const bool isSelf = event.Crid == SelfCrid;
    if (const auto* level = event.TryGet(Nupl::LEVEL); level && isSelf)
        Level = int32_t(level->I);
    if (const auto* hp = event.TryGet(Nupl::HP); hp && isSelf)
        Hp = hp->F;

    const auto *mode = event.TryGet(PkModeValue), *value = event.TryGet(PkValue), *blue = event.TryGet(BlueName);
    if (!mode && !value && !blue)
        return;
    // Looked up only after the check, so unrelated updates create no entry. Properties that did
    // not come keep their values: a first update with only BlueName 1 gives Mode 1, Value 0, Blue
    // true, Updates 1.
    PkState& pk = Pk[event.Crid];
    if (mode)
        pk.Mode = uint16_t(mode->I);
    if (value)
        pk.Value = value->F;
    if (blue)
        pk.Blue = blue->I != 0;
    pk.Updates++;
    Note(Format("12109 PK CRID {0}{1}: kip {2} suç {3:0.#} mavi {4}", event.Crid, isSelf ? " (kendisi)" : "", pk.Mode, pk.Value,
                pk.Blue));
}

void ZelkRawPeer::OnDeath(const Net::DeathEvent& event)
{
    // A relive arrives as the same event type and must not count as a death.
    if (event.Crid != SelfCrid || event.Relive)
        return;
    Deaths++;
    Note("öldü");
}

void ZelkRawPeer::OnKilled(const Net::PlayerKilledEvent& event)
{
    Kills.push_back(event);
    // Doubled braces print literal ones, so kind 3 reads {3}.
    Note(Format("13702 {{{0}}} '{1}'", event.Kind, event.Name));
}

// ---- items

void ZelkRawPeer::RemoveItem(int32_t panel, int32_t x, int32_t y)
{
    std::erase_if(Items, [&](const ItemCell& cell) { return cell.IsAt(panel, x, y); });
}

void ZelkRawPeer::OnItems(const Net::ItemUpdateEvent& event)
{
    // Clear empties only the panel of this event; other panels stay.
    if (event.Clear)
        std::erase_if(Items, [&](const ItemCell& cell) { return cell.Panel == event.Panel; });
    for (const auto& item : event.Items) {
        const ItemCell cell{int32_t(item.Panel), int32_t(item.X), int32_t(item.Y), int32_t(item.ExcelId)};
        // Whatever was in the cell goes first, so a repeated update replaces the item instead of
        // doubling it.
        RemoveItem(cell.Panel, cell.X, cell.Y);
        Items.push_back(cell);
    }
}

// Moves are applied in order, each on the result of the one before. One whose source cell is
// unknown is skipped.
void ZelkRawPeer::OnMoved(const Net::ItemPosEvent& event)
{
    for (const auto& move : event.Moves) {
        const auto isSource = [&](const ItemCell& cell) { return cell.IsAt(move.SrcPanel, move.SrcX, move.SrcY); };
        if (const auto item = std::find_if(Items.begin(), Items.end(), isSource); item != Items.end())
            *item = {move.DstPanel, move.DstX, move.DstY, item->Id};
    }
}

}

// The link sends through the peer and is fed from EventSeen, so it hears each event before the
// peer's fields change. It refers to the peer without owning it: the peer must still exist
// whenever the link sends.
std::unique_ptr<Zelk::Systems::ZelkLink> Zelk::Systems::ZelkLink::ForPeer(Game::ZelkRawPeer& peer)
{
    auto link = std::make_unique<ZelkLink>(peer.user, [&peer](const Net::NetCommand& command) { peer.Send(command); });
    peer.EventSeen.Subscribe<&ZelkLink::Feed>(link.get());
    return link;
}
