/*
 * Lays out the guild goal and task board on the wire, and builds and reads their messages.
 * Requests share one command and differ by operation; the full state travels as a TalvorCorpsInfo,
 * while refusals and progress use smaller messages.
 */
#include "Protocol/Game/Season/TalvorCorpsMessages.h"

#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Season/TalvorMessages.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;
using namespace TalvorCmd;

void TalvorCorpsContributor::Fields(ArchiveFields& f)
{
    f(Role, Points);
    TalvorMessages::Text(f, Name);
}

void TalvorCorpsInfo::Fields(ArchiveFields& f)
{
    // This order is the wire format and differs from the declaration, where DayKey comes before
    // WeekEndUnix.
    f(ServerNowUnix, CorpsId, WeekKey, WeekEndUnix, DayKey, DayEndUnix);
    f(Points, Reached, MyContribution, MyClaimed, MinContribution, MyTakenToday, PerMember);
    f.Bool8(CanRefresh);
    f.List<uint8_t>(Tiers);
    f.List<uint8_t>(Board);
    f.List<uint8_t>(Top);
}

namespace TalvorCorpsMessages {

HPackMessage AddInfo(HPackChainWriter& chain, uint16_t req)
{
    return chain.Add(ZELK_CTOS_CORPS_TASKS, TalvorCorpsOp::Info, req, 0);
}
HPackMessage AddRefresh(HPackChainWriter& chain, uint16_t req)
{
    return chain.Add(ZELK_CTOS_CORPS_TASKS, TalvorCorpsOp::Refresh, req, 0);
}
HPackMessage Add(HPackChainWriter& chain, uint16_t op, uint16_t req, uint8_t arg)
{
    return chain.Add(ZELK_CTOS_CORPS_TASKS, op, req, 0, Pack(arg));
}

std::optional<uint8_t> Arg(const HPackMessage& request)
{
    // Info and Refresh requests have no payload, so they give none here.
    return request.Data.size() == 1 ? std::optional(uint8_t(request.Data[0])) : std::nullopt;
}

SPackMessage Info(uint16_t result, uint16_t req, uint16_t arg, const TalvorCorpsInfo& info)
{
    return {ZELK_STOC_CORPS_TASKS, result, req, arg, info.ToArray()};
}

SPackMessage Bare(uint16_t result, uint16_t req, uint16_t arg) { return {ZELK_STOC_CORPS_TASKS, result, req, arg}; }
SPackMessage Progress(uint16_t kind, uint16_t a, uint16_t b, uint32_t value)
{
    return {ZELK_STOC_CORPS_PROGRESS, kind, a, b, Pack(value)};
}

std::optional<TalvorCorpsInfo> ParseInfo(const SPackMessage& message)
{
    // The numbers before CanRefresh: 36 bytes in the first row of Fields and 14 in the second. The
    // flag and three list counts follow, so passing this check doesn't yet mean the record is
    // whole.
    constexpr size_t LeastBytes = 50;
    if (message.Cmd != ZELK_STOC_CORPS_TASKS || message.Data.size() < LeastBytes)
        return std::nullopt;
    // The result in Para1 isn't checked; the caller must look at it.
    return TalvorCorpsInfo::FromBytes(message.Data);
}

}

}
