/*
 * Lays out the movement records, each in one Fields method for both directions. The same field
 * call stores or fills a value, so packed values are built before it and taken apart after it.
 * PingTest::Parse adds a length check of its own.
 */
#include "Protocol/Game/Core/MovementRecords.h"

#include "Base/Format.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

void MoveInfo::Fields(ArchiveFields& f)
{
    constexpr uint8_t Running = 0x80;
    f.Stamp(0, Version);
    f.Pos(PosX);
    f.Pos(PosZ);
    f.Pos(DestX);
    f.Pos(DestZ);
    // The top bit is the running flag, the lower seven the logic: running with logic 3 gives 0x83.
    uint8_t state = uint8_t((IsRunning ? Running : 0) | (uint8_t(Logic) & ~Running));
    f(state);
    f.Bit(state, Running, IsRunning);
    if (f.Reading())
        Logic = BattleUnitLogic(state & ~Running);
}

void IdleInfo::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(0));
    f.Pos(PosX);
    f.Pos(PosZ);
}

void SetPosInfo::Fields(ArchiveFields& f)
{
    f.Constant(uint32_t(1000));
    f(PosX, PosZ);
}

void MuRectifyInfo::Fields(ArchiveFields& f)
{
    constexpr int32_t Most = 1023;
    if (!f.Reading() && (MuX < 0 || MuX > Most || MuZ < 0 || MuZ > Most))
        throw Base::ArgumentOutOfRange("MuX", "MU outside [0,1023]");
    // The low four bits stay zero, MuX takes bits 4 to 13 and MuZ 14 to 23: 1 and 2 give 0x8010.
    const uint32_t cell = uint32_t(MuX) << 4 | uint32_t(MuZ) << 14;
    std::array<uint8_t, WireSize> packed = {uint8_t(cell), uint8_t(cell >> 8), uint8_t(cell >> 16)};
    f(packed);
    if (f.Reading()) {
        const uint32_t read = uint32_t(packed[0] | packed[1] << 8 | packed[2] << 16);
        MuX = int32_t(read >> 4 & Most);
        MuZ = int32_t(read >> 14 & Most);
    }
}

PingTest PingTest::Parse(std::string_view bytes)
{
    if (bytes.size() < WireSize)
        throw ProtocolException(Base::Format("PING_TEST data {0} < 16", bytes.size()));
    return ArchiveExtensions::FromBytes<PingTest>(bytes);
}

}
