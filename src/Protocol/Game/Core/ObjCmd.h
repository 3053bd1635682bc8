/*
 * Describes orders given to an object and their layout in bytes. An ObjCmd is a short header, the
 * command number and who acts, followed by a payload whose shape depends on the command.
 * MoveCommand and UseErItemCmd are two such payloads; they are wrapped into an ObjCmd and read
 * back from one as an optional. The order of the arguments in a Fields call is the order on the
 * wire.
 */
#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"
#include "Protocol/Game/Core/HPackChainWriter.h"

#include <optional>

namespace Zelk::Protocol::Game {

/// What an object is told to do.
namespace CmdUnit {
enum : uint32_t {
    CMD_NONE = 0,
    CMD_UNIT_DO_ACTION = 32,
    CMD_UNIT_STALL = 34,
    CMD_UNIT_IDLE = 105,
    CMD_UNIT_MOVE = 112,
    CMD_UNIT_MOVETO_OTHERSCENE = 130,
    CMD_UNIT_STOP_USE_ERITEM = 132,
    CMD_UNIT_MOUNT = 137,
    CMD_UNIT_PICKUP_ITEM = 167,
    CMD_UNIT_TOUCH_OFF_EVENT = 177,
    CMD_UNIT_ATTACK = 202,
    CMD_UNIT_STOP = 203,
    CMD_UNIT_USE_ERITEM = 212,
    CMD_UNIT_ATTACK_CMD = 213,
};
}

struct MoveCommand : ArchiveRecord<MoveCommand> {
    float TargetX = 0;
    float TargetZ = 0;
    int32_t N2 = 0;
    float Height = 0;
    void Fields(ArchiveFields& f) { f(TargetX, TargetZ, N2, Height); }
};

/// A command of the player's own character.
struct ObjCmd : ArchiveRecord<ObjCmd> {
    // Cmd and Crid, four bytes each.
    static constexpr size_t HeaderSize = 8;
    // Three floats and an int32_t in MoveCommand, 4 * 4 bytes; a field added there changes this
    // number too.
    static constexpr size_t MovePayloadSize = 16;

    uint32_t Cmd = 0;
    uint32_t Crid = 0;    // who acts
    std::string Payload = {};
    void Fields(ArchiveFields& f);

    static ObjCmd Parse(std::string_view bytes);    // throws ProtocolException
    std::string ToArray() const { return ArchiveExtensions::ToBytes(*this); }
    HPackMessage AddTo(HPackChainWriter& w) const;

    static ObjCmd Move(uint32_t crid, const MoveCommand& m, uint32_t cmd);
    std::optional<MoveCommand> TryGetMove() const;
};

/// Uses a skill or an item.
struct UseErItemCmd : ArchiveRecord<UseErItemCmd> {
    // Nine fields of four bytes each, 9 * 4 = 36.
    static constexpr size_t PayloadSize = 36;

    int32_t Erid = 0;
    uint32_t Flags = 0;
    uint32_t TargetCrid = 0;
    float TargetX = 0;
    float TargetZ = 0;
    uint32_t SkillId = 0;
    float PosX = 0;
    float PosZ = 0;
    float Dir = 0;
    void Fields(ArchiveFields& f) { f(Erid, Flags, TargetCrid, TargetX, TargetZ, SkillId, PosX, PosZ, Dir); }

    ObjCmd ToCmd(uint32_t selfCrid) const;
    static std::optional<UseErItemCmd> TryParse(const ObjCmd& c);
};

}
