/*
 * Converts requests to allot or wash attribute points, and the list of what can be washed, to
 * messages and back. Each parser checks the command and, where there is data, its exact size
 * before it reads.
 */
#include "Protocol/Game/World/AttribMessages.h"

#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

HPackMessage AttribMessages::AddAllot(HPackChainWriter& w, int32_t str, int32_t wisdom, int32_t dex, int32_t con)
{
    // The order is strength, wisdom, dexterity, constitution, and ParseAllot fills its struct in
    // the same one.
    return w.Add(FmiCmd::FMI_CTOS_ER_ALLOT_ATTRIBPOINT, NoPara, NoPara, NoPara, ArchiveExtensions::Pack(str, wisdom, dex, con));
}

std::optional<AttribMessages::Allot> AttribMessages::ParseAllot(const HPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_ALLOT_ATTRIBPOINT || m.Data.size() != 16)
        return std::nullopt;
    ArchiveReader r(m.Data);
    // Braces guarantee evaluation from left to right, which the successive reads rely on; function
    // arguments give no such guarantee.
    return Allot{r.I32(), r.I32(), r.I32(), r.I32()};
}

HPackMessage AttribMessages::AddWash(HPackChainWriter& w, uint16_t type, uint16_t skillIndex, uint16_t point)
{
    return w.Add(FmiCmd::FMI_CTOS_ER_WASH_POINT, type, skillIndex, point);
}

std::optional<AttribMessages::Wash> AttribMessages::ParseWash(const HPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_WASH_POINT)
        return std::nullopt;
    return Wash{m.Para1, m.Para2, m.Para3};
}

SPackMessage AttribMessages::WashPointList(const std::array<bool, 5>& canWash, bool washOk)
{
    ArchiveWriter w;
    // Each flag takes 4 bytes, so the five make the 20 that ParseWashPointList demands.
    for (const bool can : canWash)
        w.Bool32(can);
    return {FmiCmd::FMI_STOC_WASH_POINT_LIST, washOk ? WashOkMark : NoPara, NoPara, NoPara, std::move(w).ToArray()};
}

AttribMessages::WashPoints AttribMessages::ParseWashPointList(const SPackMessage& m)
{
    // A mismatch throws here, while the request parsers return no value.
    if (m.Cmd != FmiCmd::FMI_STOC_WASH_POINT_LIST || m.Data.size() != 20)
        throw ProtocolException("13579 değil ya da boy ≠ 20");
    ArchiveReader r(m.Data);
    WashPoints points{.WashOk = m.Para1 == WashOkMark};
    for (bool& can : points.CanWash)
        can = r.Bool32();
    return points;
}

uint16_t AttribMessages::NuplOf(int32_t offPointType)
{
    // This numbering puts dexterity second and wisdom last, unlike the order in Allot.
    switch (offPointType) {
    case 1: return NuplStr;
    case 2: return NuplDex;
    case 3: return NuplCon;
    case 4: return NuplWisdom;
    default: return 0;
    }
}

}
