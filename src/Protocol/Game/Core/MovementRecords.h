#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"
#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/World/SoldierInitData.h"

namespace Zelk::Protocol::Game {

/// How an object moves, behind its id in the message that reports it.
struct MoveInfo : ArchiveRecord<MoveInfo> {
    static constexpr size_t WireSize = 13;

    uint32_t Version = 0;    // as received
    float PosX = 0;
    float PosZ = 0;
    float DestX = 0;
    float DestZ = 0;
    bool IsRunning = true;
    BattleUnitLogic Logic = BattleUnitLogic::Move;
    void Fields(ArchiveFields& f);
};

struct IdleInfo : ArchiveRecord<IdleInfo> {
    static constexpr size_t WireSize = 5;

    float PosX = 0;
    float PosZ = 0;
    void Fields(ArchiveFields& f);
};

struct SetPosInfo : ArchiveRecord<SetPosInfo> {
    static constexpr size_t WireSize = 12;

    float PosX = 0;
    float PosZ = 0;
    void Fields(ArchiveFields& f);
};

/// Puts an object back onto a cell of the map.
struct MuRectifyInfo : ArchiveRecord<MuRectifyInfo> {
    static constexpr size_t WireSize = 3;

    int32_t MuX = 0;    // 0..1023; writing others throws ArgumentOutOfRange
    int32_t MuZ = 0;
    void Fields(ArchiveFields& f);
};

/// The server sends the tick back.
struct PingTest : ArchiveRecord<PingTest> {
    static constexpr size_t WireSize = 16;

    uint32_t Tick = 0;
    uint32_t Reserved1 = 0;
    uint32_t Reserved2 = 0;
    uint32_t CompilerVersion = 0;
    void Fields(ArchiveFields& f) { f(Tick, Reserved1, Reserved2, CompilerVersion); }

    static PingTest Parse(std::string_view bytes);    // throws ProtocolException
    std::string ToArray() const { return ArchiveExtensions::ToBytes(*this); }
    HPackMessage AddTo(HPackChainWriter& w) const { return w.Add(FmiCmd::FMI_CTOS_PING_TEST, 0, 0, 0, ToArray()); }
};

}
