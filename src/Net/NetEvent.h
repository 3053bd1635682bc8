#pragma once

#include "Net/NetRecord.h"
#include "Protocol/Game/Core/CreateObjPayload.h"
#include "Protocol/Game/Core/EnterRoomInfo.h"
#include "Protocol/Game/Core/MovementRecords.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/Social/ChatStoC.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/NpcChatMessages.h"
#include "Protocol/Game/World/SkillMessages.h"
#include "Protocol/Game/World/TaskMessages.h"
#include "Protocol/Structs/GateRecords.h"

namespace Zelk::Net {

using Protocol::Game::SoldierInitData;

/// What a connection tells the main thread: one of the records below.
///
///     if (const auto* chat = event.As<ChatEvent>())
class NetEvent : public NetRecord {
public:
    template <PlainRecord T>
    NetEvent(T record) : NetRecord(std::in_place_type<T>, std::move(record))
    {}

    std::string ToString() const;    // of a phase or a log line; else the type's name
};

// ---- the connection

enum class NetPhase : int32_t {
    Idle = 0,
    ConnectingLs = 1,
    LsAuth = 2,
    ConnectingGate = 3,
    GateLogin = 4,
    CharSelect = 5,
    EnteringGame = 6,
    LoadingScene = 7,
    InWorld = 8,
    Leaving = 9,
    Closed = 10,    // set by who closes the connection, never by itself
    Failed = 11,
};

enum class NetFail : int32_t {
    None = 0,
    ConnectFailed = 1,
    LsTimeout = 2,
    LsReject = 3,
    LsClosed = 4,
    GateReject = 5,
    Other = 6,
};

struct PhaseEvent {
    NetPhase Phase = NetPhase::Idle;
    std::string Detail = {};
    NetFail Fail = NetFail::None;
    int32_t Code = 0;
};

struct LogEvent {
    std::string Text = {};
    bool Warning = false;
};

// ---- the character screen

struct CharSlot {
    int32_t Slot = 0;    // 0..5
    Protocol::Structs::SBaseCharacterInfo Info = {};
};

struct CharListEvent {
    std::vector<CharSlot> Slots = {};    // those that hold a character
};

struct CreateCharResultEvent {
    bool Ok = false;
    int32_t SlotOrCode = 0;
};

struct DeleteCharResultEvent {
    bool Ok = false;
    int32_t SlotOrCode = 0;
};

struct EnterGameEvent {
    bool Ok = false;
    int32_t CharId = 0;
    int32_t Scene = 0;
    int32_t ErrorCode = 0;
    std::string Character = {};    // which one of all servers' and accounts'
};

/// The gate has let go of the character, and shows the others. Whoever keeps something about it waits for LeftWorldEvent.
struct LeftGameEvent {
    int32_t Code = 0;
};

struct GateListFailedEvent {};

// ---- a character's stay in the world: see Stay, which makes these of the others

/// It is over, however: the player left, closed the connection, or the line was lost.
struct LeftWorldEvent {};

/// Another character enters than the last time. Only now goes what the player wrote, or hasn't read yet.
struct OtherCharacterEvent {};

// ---- every game message, before the events that it leads to

struct RawGameEvent {
    Protocol::Game::SPackMessage Msg = {};
    uint16_t Nucl = 0;        // of an object's command: what it does,
    uint32_t NuclCrid = 0;    // and which one
};

// ---- the scene and its objects

struct EnterRoomEvent {
    Protocol::Game::EnterRoomInfo Info = {};
    uint16_t FromMode = 0;
    std::string Check = {};    // what the validator said
    bool SameScene = false;    // nothing has to be loaded
};

struct SelfObjectEvent {
    uint32_t Crid = 0;
    uint32_t ExcelId = 0;
    std::shared_ptr<SoldierInitData> Init = {};
    bool Requery = false;    // load the model, then ask for the object again
    std::string Check = {};
};

struct PlayerObjectEvent {
    uint32_t Crid = 0;
    uint32_t ExcelId = 0;
    std::shared_ptr<SoldierInitData> Init = {};
};

struct NpcObjectEvent {
    Protocol::Game::CreateObjPayload Payload = {};
    std::shared_ptr<Protocol::Game::FuncNpcInitData> Init = {};    // a MonsterInitData for a monster; null when unreadable
    std::string Error = {};
};

struct GroundItemEvent {
    uint32_t Crid = 0;
    uint32_t ExcelId = 0;
    uint32_t ShapeId = 0;
    std::optional<Protocol::Game::ItemObjInitData> Init = {};    // none when unreadable
    bool Active = false;
    uint16_t FromMode = 0;
    std::string Error = {};
};

struct ObjRemovedEvent {
    uint32_t Crid = 0;
    bool Destroy = false;
    uint16_t Mode = 3;
};

struct ObjMoveEvent {
    uint32_t Crid = 0;
    Protocol::Game::MoveInfo Move = {};
};

struct ObjPosEvent {
    uint32_t Crid = 0;
    float X = 0;
    float Z = 0;
    uint16_t Nucl = 0;    // set there, idle there, or put back onto its cell
};

struct UnitSetDirEvent {
    uint32_t Crid = 0;
    float X = 0;
    float Z = 0;
    float Dir = 0;

    static UnitSetDirEvent Read(uint32_t crid, Protocol::Game::ArchiveReader& reader);
};

struct UnitBeatBackEvent {
    uint32_t Crid = 0;
    int32_t HitType = 0;
    float BackDir = 0;    // radians
    float BackDist = 0;

    static UnitBeatBackEvent Read(uint32_t crid, Protocol::Game::ArchiveReader& reader);
};

/// A changed property. Numbers of one to eight bytes stand in both forms.
struct PropValue {
    uint16_t Id = 0;
    int64_t I = 0;
    float F = 0;
    std::string Raw = {};    // the bytes of any value that isn't four bytes wide
};

struct PropUpdateEvent {
    uint32_t Crid = 0;
    uint32_t ActorId = 0;
    uint32_t SceneRaw = 0;
    std::vector<PropValue> Props = {};

    const PropValue* TryGet(uint32_t id) const;    // the last of this id, null when there is none
};

// ---- fights

struct AttackEvent {
    uint32_t Crid = 0;
    Protocol::Game::DoAttackInfo Info = {};
};

struct UseErItemEvent {
    uint32_t Crid = 0;
    int32_t Erid = 0;
};

struct DamageEvent {
    uint32_t TargetCrid = 0;
    Protocol::Game::DamageInfo Info = {};
};

struct DeathEvent {
    uint32_t Crid = 0;
    Protocol::Game::DeathInfo Info = {};
    bool Relive = false;    // it came back to life
};

struct AbnormityEvent {
    uint32_t Crid = 0;
    int32_t StateId = 0;
    int32_t Seconds = 0;
    bool Infinite = false;
    std::vector<Protocol::Game::SkillMessages::Effect> Effects = {};

    bool Remove() const { return Seconds == 0; }
};

struct PlayerKilledEvent {
    int32_t Kind = 0;    // 0: by an NPC, 1: by a player, 2: by the own character
    uint32_t VictimGlobalId = 0;
    std::string Name = {};
    uint32_t NpcExcelId = 0;
};

struct UseItemReturnEvent {    // an attack or the use of an item was refused
    int32_t Erid = 0;
};

// ---- looks, mounts and pets

struct EquipChangeEvent {
    uint32_t Crid = 0;
    Protocol::Game::EquipmentInfo Info = {};
};

struct RideEvent {
    uint32_t Crid = 0;
    uint32_t RideExcelId = 0;
    int32_t State = 0;
};

struct RideEquipEvent {
    uint32_t Crid = 0;
    int32_t Pos = 0;
    uint32_t ShapeId = 0;
};

struct FlyStateEvent {
    uint32_t Crid = 0;
    uint32_t State = 0;
    uint32_t ExcelId = 0;
    uint32_t Line = 0;
    int32_t Index = 0;
};

struct MountEvent {
    uint32_t Crid = 0;
};

struct PetFollowEvent {
    uint32_t PetCrid = 0;
    bool ReturnHost = false;
};

struct FollowPetModeEvent {
    uint32_t PlayerCrid = 0;
    uint8_t Mode = 0;
};

// ---- skills

struct SkillListEvent {    // by slot
    std::vector<int32_t> Erid = {}, Level = {}, ExtraLevel = {};
};

struct SkillStepEvent {
    int32_t Slot = 0;
    int32_t Level = 0;
    int32_t SkillPoint = 0;
    int32_t WashPoint = 0;
    int32_t ExtraLevel = 0;
};

struct OpenSkillDlgEvent {
    bool NewSkill = false;
};

struct SkillBookReturnEvent {
    int32_t Code = 0;
};

struct CooldownClearEvent {
    int32_t ExceptErid = 0;
};

struct CooldownChangeEvent {
    float Delta = 0;
    int32_t Erid = 0;
};

struct EnterCooldownEvent {};

// ---- talk

using DialogParam = Protocol::Game::NpcChatParam;
using DialogOption = Protocol::Game::NpcChatOption;

struct DialogPageEvent {
    int32_t NpcCrid = 0;
    int32_t ChatType = 0;
    uint8_t DispMode = 0;
    uint32_t Portrait = 0;
    std::vector<DialogOption> Options = {};
    uint32_t ReplyTextId = 0;
    std::vector<DialogParam> ReplyParams = {};
    int32_t Leftover = 0;    // bytes that nobody understood
};

struct DialogStringEvent {
    int32_t NpcCrid = 0;
    uint32_t TextId = 0;
    std::string Text = {};
    int32_t ChatType = 0;
};

struct DialogEndEvent {};

struct NpcSayEvent {
    uint32_t Crid = 0;
    uint32_t TextId = 0;    // or 0 and a text
    std::string Text = {};
};

struct ChatEvent {
    Protocol::Game::ChatStoC Chat = {};
};

// ---- items, money and shops

struct ItemUpdateEvent {
    int32_t Panel = 0;
    bool Clear = false;    // the panel is emptied first
    int32_t Declared = 0;
    std::vector<Protocol::Game::ItemWholeInfo> Items = {};
    int32_t Bad = 0;            // records that could not be read
    int32_t Leftover = 0;       // bytes behind them
    std::string KeyMap = {};    // 24 bytes that encode depot passwords, or none
    bool KeyMapBad = false;
};

struct ItemPosEvent {
    std::vector<Protocol::Game::ItemMove> Moves = {};
};

struct ItemRemoveEvent {
    uint16_t Reason = 0;
    std::vector<Protocol::Game::ItemSlotRef> Entries = {};
};

struct ReservedItemRemovedEvent {
    uint32_t Erid = 0;
};

struct ItemCountEvent {
    uint16_t Reason = 0;
    std::vector<Protocol::Game::ItemCountRef> Entries = {};
};

struct PickItemEvent {
    std::optional<Protocol::Game::PickItemInfo> Info = {};    // none when it came in another size
    uint16_t Para1 = 0;
    int32_t Bytes = 0;
};

struct ItemPanelsOpenEvent {
    int32_t Panel = 0;
    std::vector<int32_t> Panels = {};
};

struct MoneyEvent {
    uint16_t Mode = 0;
    uint16_t P2 = 0;
    uint16_t P3 = 0;
    uint32_t ChangeType = 0;
    uint32_t Bound = 0;
    int32_t BoundDelta = 0;
    uint32_t Free = 0;
    int32_t FreeDelta = 0;
};

struct TradeEvent {    // an NPC's shop opens
    int32_t Pages = 0;
    int32_t NpcType = 0;
    uint32_t Group = 0;
    float PricePara = 1;
    uint32_t TitleTextId = 0;
    std::vector<uint32_t> PageTitleIds = {};
};

struct TradeEndEvent {};

struct TradeResultEvent {
    int32_t Code = 0;
};

// ---- the player

struct PlayerDataEvent {
    int64_t Exp = 0;
    int32_t Bytes = 0;
    std::string Error = {};
    int64_t Money = -1;    // the last three: unknown in a short message
    int64_t DepotMoney = -1;
    int32_t EquipSet = -1;
};

struct TaskListEvent {
    uint16_t Type = 0;
    uint16_t Para3 = 0;
    std::vector<Protocol::Game::TaskListEntry> Tasks = {};
};

struct MoveGuideEvent {
    uint16_t Mode = 0;
    int32_t Seconds = 0;
};

struct VipLevelEvent {
    int32_t Level = 0;
};

struct PingEvent {
    int32_t RttMs = 0;
};

struct ServerErrorEvent {
    int32_t Code = 0;
};

}
