#include "Protocol/Game/Season/TalvorCorpsMessages.h"

#include "Protocol/Game/Core/ArchiveExtensions.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

void TalvorCorpsContributor::Fields(ArchiveFields& f)
{
    constexpr int32_t MaxNameBytes = 64;
    f(Role, Points);
    if (f.Reading())
        Name = VoiceMessages::Str(f.Reader(), MaxNameBytes).value_or("");
    else
        VoiceMessages::Str(f.Writer(), Name);
}

void TalvorCorpsInfo::Fields(ArchiveFields& f)
{
    f(ServerNowUnix, CorpsId, WeekKey, WeekEndUnix, DayKey, DayEndUnix);
    f(Points, Reached, MyContribution, MyClaimed, MinContribution, MyTakenToday, PerMember);
    f.Bool8(CanRefresh);
    f.List<uint8_t>(Tiers);
    f.List<uint8_t>(Board);
    f.List<uint8_t>(Top);
}

namespace TalvorCorpsMessages {

HPackMessage AddInfo(HPackChainWriter& chain, uint16_t req) { return chain.Add(Request, TalvorCorpsOp::Info, req, 0); }
HPackMessage AddRefresh(HPackChainWriter& chain, uint16_t req) { return chain.Add(Request, TalvorCorpsOp::Refresh, req, 0); }
HPackMessage Add(HPackChainWriter& chain, uint16_t op, uint16_t req, uint8_t arg) { return chain.Add(Request, op, req, 0, Pack(arg)); }

std::optional<uint8_t> Arg(const HPackMessage& request)
{
    return request.Data.size() == 1 ? std::optional(uint8_t(request.Data[0])) : std::nullopt;
}

SPackMessage Info(uint16_t result, uint16_t req, uint16_t arg, const TalvorCorpsInfo& info)
{
    return {InfoReply, result, req, arg, info.ToArray()};
}

SPackMessage Bare(uint16_t result, uint16_t req, uint16_t arg) { return {InfoReply, result, req, arg}; }
SPackMessage Progress(uint16_t kind, uint16_t a, uint16_t b, uint32_t value) { return {ProgressPush, kind, a, b, Pack(value)}; }

std::optional<TalvorCorpsInfo> ParseInfo(const SPackMessage& message)
{
    constexpr size_t LeastBytes = 50;
    if (message.Cmd != InfoReply || message.Data.size() < LeastBytes)
        return std::nullopt;
    return TalvorCorpsInfo::FromBytes(message.Data);
}

}

}
