#pragma once

#include "Net/NetRecord.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Structs/GateRecords.h"

namespace Zelk::Net {

/// What the main thread wants from a connection: one of the records below. Those of the world are dropped outside of it.
class NetCommand : public NetRecord {
public:
    template <PlainRecord T>
    NetCommand(T record) : NetRecord(std::in_place_type<T>, std::move(record))
    {}
};

// ---- the character screen

struct CmdListChars {};

struct CmdCreateChar {
    static constexpr uint16_t NoBirthScene = 65535, TestVillage = 31;

    std::string Name = {};
    int32_t Slot = 0;
    uint8_t Profession = 9;
    uint8_t Sex = 255;    // by the profession
    uint16_t Scene = NoBirthScene;
};

struct CmdDeleteChar {
    int32_t Slot = 0;
    std::optional<Protocol::Structs::SBaseCharacterInfo> Info = {};
    std::string Password = {};
};

struct CmdEnterGame {
    int32_t Slot = 0;
};

struct CmdLeaveGame {
    uint16_t Mode = 1;    // 1: back to the character screen, else out
};

// ---- the scene

struct CmdSceneLoaded {
    bool Ok = true;
};

struct CmdRequestObject {
    uint32_t Crid = 0;
};

struct CmdQueryOthers {};

struct CmdMove {
    float X = 0;
    float Z = 0;
    float Y = 0;
    bool Stop = false;
};

struct CmdRelive {
    uint16_t Type = 1;
};

// ---- talk

struct CmdTouchNpc {
    uint32_t NpcCrid = 0;
    float X = 0;
    float Z = 0;
};

struct CmdSelectInquiry {
    int32_t Index = 0;
};

struct CmdInquiryEnd {};

struct CmdChat {
    uint16_t Channel = 1;
    std::string Text = {};
};

// ---- fights and skills

struct CmdUseSkill {
    int32_t Erid = 0;
    uint32_t TargetCrid = 0;
    uint32_t SkillId = 0;
    float X = 0;
    float Z = 0;
    float Dir = 0;
    float TargetX = -1;
    float TargetZ = -1;
};

struct CmdAttackHit {
    uint32_t Unit = 10;
};

struct CmdLearnSkill {
    int32_t Slot = 0;
};

struct CmdRequestSkillList {};

struct CmdPkSwitch {
    uint16_t Mode = 0;
};

// ---- items and shops

struct CmdGetPanel {
    int32_t Panel = 0;
};

struct CmdGetOpenPanels {
    int32_t Panel = 1;
};

struct CmdMoveItems {
    std::vector<Protocol::Game::ItemMove> Moves = {};    // 1 to 30
};

struct CmdUseItem {
    int32_t Panel = 0;
    int32_t X = 0;
    int32_t Y = 0;
    uint32_t TargetCrid = 0xFFFFFFFF;
    float TargetX = 0;
    float TargetZ = 0;
};

struct CmdSplitItem {
    Protocol::Game::ItemMove Move = {};
    int32_t Count = 0;
};

struct CmdUniteItem {
    Protocol::Game::ItemMove Move = {};
};

struct CmdDiscardItem {    // the one at the pointer
    float X = 0;
    float Z = 0;
};

struct CmdPickupItem {
    uint32_t ItemCrid = 0;
    float X = 0;
    float Z = 0;
    float Dir = 0;
};

struct CmdNpcTrade {
    int32_t Mode = 0;    // 0 sell, 2 buy, 3 buy back
    int32_t Para2 = 0;
    int32_t Count = 1;
    uint32_t ItemId = 0;
    int32_t Row = 0;
};

struct CmdNpcTradeEnd {};

// ---- mounts and pets

struct CmdMount {};

struct CmdRideState {
    int32_t State = 0;    // 1 mount, 0 dismount, 2 ask for the mount's equipment again
};

struct CmdFollowPetMode {
    int32_t Mode = 0;
};

// ---- tasks

struct CmdQueryTaskList {
    uint16_t Kind = 0xFFFF;
};

struct CmdTaskTrace {
    int32_t TaskId = 0;
    bool On = false;
};

struct CmdDelTask {
    int32_t TaskId = 0;
};

// ---- what has no record of its own

struct CmdRaw {
    uint16_t Cmd = 0;
    uint16_t P1 = 0xFFFF;
    uint16_t P2 = 0xFFFF;
    uint16_t P3 = 0xFFFF;
    std::string Data = {};
    std::string Note = {};    // for the log
    bool AllowOutsideWorld = false;
};

struct CmdRawObj {
    uint32_t Unit = 0;    // what the own character is told to do
    std::string Payload = {};
    std::string Note = {};
};

}
