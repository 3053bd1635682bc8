/*
 * Describes the orders for a connection: plain records with defaults, and NetCommand, which
 * carries exactly one of them. Each record says at compile time whether it needs the world, and
 * NetConnection::SendCommand drops those that do while the phase is another. A new kind needs its
 * struct, a place in the list of Record and an overload in CommandSender; without the last, the
 * visit there does not compile.
 */
#pragma once

#include "Base/TypeName.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Structs/GateRecords.h"

#include <variant>

namespace Zelk::Net {

// What the main thread wants from a connection. What needs the world is dropped outside of it.

// ---- the character screen

struct CmdListChars {
    // Belongs to the type and takes no room in the record, so the sender can ask for it by type.
    static constexpr bool NeedsWorld = false;
};

struct CmdCreateChar {
    static constexpr bool NeedsWorld = false;
    // NoBirthScene is the largest number that fits, and what Scene holds unless a caller chooses
    // one.
    static constexpr uint16_t NoBirthScene = 65535, TestVillage = 31;

    std::string Name = {};
    int32_t Slot = 0;
    uint8_t Profession = 9;
    uint8_t Sex = 255;    // by the profession
    uint16_t Scene = NoBirthScene;
};

struct CmdDeleteChar {
    static constexpr bool NeedsWorld = false;
    int32_t Slot = 0;
    std::optional<Protocol::Structs::SBaseCharacterInfo> Info = {};
    std::string Password = {};
};

struct CmdEnterGame {
    static constexpr bool NeedsWorld = false;
    int32_t Slot = 0;
};

struct CmdLeaveGame {
    // Leaving is also possible while a scene loads, so the sender checks the phase itself instead
    // of relying on this.
    static constexpr bool NeedsWorld = false;
    uint16_t Mode = 1;    // 1: back to the character screen, else out
};

// ---- the scene

struct CmdSceneLoaded {
    static constexpr bool NeedsWorld = false;
    bool Ok = true;
};

struct CmdRequestObject {
    static constexpr bool NeedsWorld = false;
    uint32_t Crid = 0;
};

struct CmdQueryOthers {
    static constexpr bool NeedsWorld = false;
};

struct CmdMove {
    static constexpr bool NeedsWorld = true;
    float X = 0;
    float Z = 0;
    // Sent as the height. It stands behind Z, so a record filled by position takes x, z and then
    // the height.
    float Y = 0;
    // Sends the stop command instead of the move command, with the same fields.
    bool Stop = false;
};

struct CmdRelive {
    static constexpr bool NeedsWorld = true;
    uint16_t Type = 1;
};

// ---- talk

struct CmdTouchNpc {
    static constexpr bool NeedsWorld = true;
    uint32_t NpcCrid = 0;
    float X = 0;
    float Z = 0;
};

struct CmdSelectInquiry {
    static constexpr bool NeedsWorld = true;
    // The row that was picked; the text id of the option is not sent.
    int32_t Index = 0;
};

struct CmdInquiryEnd {
    static constexpr bool NeedsWorld = true;
};

struct CmdChat {
    static constexpr bool NeedsWorld = true;
    uint16_t Channel = 1;
    // An empty text is not sent at all, and one of more than 140 UTF-16 units is cut.
    std::string Text = {};
};

// ---- fights and skills

struct CmdUseSkill {
    static constexpr bool NeedsWorld = true;
    int32_t Erid = 0;
    uint32_t TargetCrid = 0;
    uint32_t SkillId = 0;
    // This pair goes out as the position and the Target pair as the aim, which is −1 in both parts
    // when no point is given.
    float X = 0;
    float Z = 0;
    float Dir = 0;
    float TargetX = -1;
    float TargetZ = -1;
};

struct CmdAttackHit {
    static constexpr bool NeedsWorld = true;
    uint32_t Unit = 10;
};

struct CmdLearnSkill {
    static constexpr bool NeedsWorld = true;
    int32_t Slot = 0;
};

struct CmdRequestSkillList {
    static constexpr bool NeedsWorld = true;
};

struct CmdPkSwitch {
    static constexpr bool NeedsWorld = true;
    uint16_t Mode = 0;
};

// ---- items and shops

struct CmdGetPanel {
    static constexpr bool NeedsWorld = true;
    // Travels in 16 bits, so it must lie between 0 and 65535: 65536 would arrive as 0.
    int32_t Panel = 0;
};

struct CmdGetOpenPanels {
    static constexpr bool NeedsWorld = true;
    int32_t Panel = 1;
};

struct CmdMoveItems {
    static constexpr bool NeedsWorld = true;
    // Outside of that range nothing is sent, not even a part. The two moves of a swap must be
    // neighbours and begin at an even index, since long lists are split after every 18.
    std::vector<Protocol::Game::ItemMove> Moves = {};    // 1 to 30
};

struct CmdUseItem {
    static constexpr bool NeedsWorld = true;
    int32_t Panel = 0;
    int32_t X = 0;
    int32_t Y = 0;
    uint32_t TargetCrid = 0xFFFFFFFF;
    float TargetX = 0;
    float TargetZ = 0;
};

struct CmdSplitItem {
    static constexpr bool NeedsWorld = true;
    Protocol::Game::ItemMove Move = {};
    int32_t Count = 0;
};

struct CmdUniteItem {
    static constexpr bool NeedsWorld = true;
    Protocol::Game::ItemMove Move = {};
};

struct CmdDiscardItem {    // the one at the pointer
    static constexpr bool NeedsWorld = true;
    // Only the spot on the ground is sent; the message names no item.
    float X = 0;
    float Z = 0;
};

struct CmdPickupItem {
    static constexpr bool NeedsWorld = true;
    uint32_t ItemCrid = 0;
    float X = 0;
    float Z = 0;
    float Dir = 0;
};

struct CmdNpcTrade {
    static constexpr bool NeedsWorld = true;
    int32_t Mode = 0;    // 0 sell, 2 buy, 3 buy back
    int32_t Para2 = 0;
    int32_t Count = 1;
    // When buying, it is sent together with Row. In the other modes it holds the ERID of an item,
    // and Row is left out.
    uint32_t ItemId = 0;
    int32_t Row = 0;
};

struct CmdNpcTradeEnd {
    static constexpr bool NeedsWorld = true;
};

// ---- mounts and pets

struct CmdMount {
    static constexpr bool NeedsWorld = true;
};

struct CmdRideState {
    static constexpr bool NeedsWorld = true;
    int32_t State = 0;    // 1 mount, 0 dismount, 2 ask for the mount's equipment again
};

struct CmdFollowPetMode {
    static constexpr bool NeedsWorld = true;
    int32_t Mode = 0;
};

// ---- tasks

struct CmdQueryTaskList {
    static constexpr bool NeedsWorld = true;
    uint16_t Kind = 0xFFFF;
};

struct CmdTaskTrace {
    static constexpr bool NeedsWorld = true;
    int32_t TaskId = 0;
    bool On = false;
};

struct CmdDelTask {
    static constexpr bool NeedsWorld = true;
    int32_t TaskId = 0;
};

// ---- what has no record of its own

struct CmdRaw {
    static constexpr bool NeedsWorld = false;    // each says it for itself
    uint16_t Cmd = 0;
    uint16_t P1 = 0xFFFF;
    uint16_t P2 = 0xFFFF;
    uint16_t P3 = 0xFFFF;
    std::string Data = {};
    std::string Note = {};    // for the log
    // Without it the sender refuses the record outside of the world and warns, whereas records
    // with NeedsWorld are dropped there silently.
    bool AllowOutsideWorld = false;
};

struct CmdRawObj {
    static constexpr bool NeedsWorld = true;
    uint32_t Unit = 0;    // what the own character is told to do
    // Only what follows the unit and the CRID: the sender puts those two in front.
    std::string Payload = {};
    std::string Note = {};
};

/// One of these records, and of no other type.
class NetCommand {
public:
    using Record =
        std::variant<CmdListChars, CmdCreateChar, CmdDeleteChar, CmdEnterGame, CmdLeaveGame, CmdSceneLoaded, CmdRequestObject,
                     CmdQueryOthers, CmdMove, CmdRelive, CmdTouchNpc, CmdSelectInquiry, CmdInquiryEnd, CmdChat, CmdUseSkill,
                     CmdAttackHit, CmdLearnSkill, CmdRequestSkillList, CmdPkSwitch, CmdGetPanel, CmdGetOpenPanels, CmdMoveItems,
                     CmdUseItem, CmdSplitItem, CmdUniteItem, CmdDiscardItem, CmdPickupItem, CmdNpcTrade, CmdNpcTradeEnd, CmdMount,
                     CmdRideState, CmdFollowPetMode, CmdQueryTaskList, CmdTaskTrace, CmdDelTask, CmdRaw, CmdRawObj>;

    // Not explicit, so a record can be passed wherever a command is wanted. The record must be
    // exactly one of the listed types: a CmdMove fits, while an int is refused by the compiler
    // instead of being converted. NetCommand itself is shut out so that copies go to the copy
    // constructor.
    template <typename T>
    requires(!std::same_as<T, NetCommand> && std::constructible_from<Record, std::in_place_type_t<T>, T>)
    NetCommand(T record) : _record(std::in_place_type<T>, std::move(record))
    {}

    // Points into this command, so it is good only as long as the command lives and is not
    // assigned to.
    template <typename T>
    const T* As() const    // null when it is another
    {
        return std::get_if<T>(&_record);
    }
    // The visitor must be callable with each type in the list, or the call does not compile.
    template <typename Visitor>
    void Visit(Visitor&& visitor) const
    {
        std::visit(visitor, _record);
    }
    std::string_view TypeName() const    // "CmdMove"
    {
        return std::visit([]<typename T>(const T&) { return Base::TypeName<T>(); }, _record);
    }

private:
    // There is no default constructor, so a command holds a record from the start.
    Record _record;
};

}
