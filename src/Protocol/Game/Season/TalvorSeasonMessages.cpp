/*
 * Turns season card, rank list and pass records into messages and back. Requests go through the
 * Add functions onto a chain, and ClaimArg and RankingArg unpack their arguments; replies carry a
 * record written by its Fields and are read by the Parse functions. These check the command and
 * the least size before decoding. A rank page is special in that part of it travels outside the
 * data.
 */
#include "Protocol/Game/Season/TalvorSeasonMessages.h"

#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Season/TalvorMessages.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

namespace {

// Sums of the fixed fields plus one byte for a list's count. A page is Page 1, Total 2, MyRank 2,
// MyScore 4, UpdatedUnix 8 and the count 1, so 18. The pass has no list, and its 32 includes the
// constant byte at the end. A new field in Fields has to be added here too.
constexpr size_t InfoBytes = 64, PageBytes = 18, PlatBytes = 32;    // without their lists

template <typename Record>
std::optional<Record> Parse(const SPackMessage& message, uint16_t cmd, size_t least)
{
    // Data longer than the least size passes, as lists make it grow; only then is it decoded, so
    // the fixed part cannot run short.
    return message.Cmd == cmd && message.Data.size() >= least ? std::optional(Record::FromBytes(message.Data)) : std::nullopt;
}

}

void TalvorCardEntry::Fields(ArchiveFields& f)
{
    // Tier comes before path here, while a claim request packs the path first.
    f(Tier, Path);
    f.Bool8(Showcase);
}

void TalvorSeasonInfo::Fields(ArchiveFields& f)
{
    f(SeasonId, State);
    f.Bool8(Test);
    // Tier travels between Xp and TodayXp, not where the struct declares it.
    f(StartUnix, EndUnix, ClaimUntilUnix, Tiers, XpPerTier, Xp, Tier, TodayXp, DailyCap, FreeClaimed, PlatClaimed);
    f.Bool8(Plat);
    f.List<uint8_t>(Rewards);
}

void TalvorRankRow::Fields(ArchiveFields& f)
{
    f(Rank, Id);
    TalvorMessages::Text(f, Name);
    // The two texts make a row's length vary, so the size check on a page cannot cover its rows.
    f(Score, Profession);
    TalvorMessages::Text(f, Guild);
}

void TalvorRankPage::Fields(ArchiveFields& f)
{
    f(Page, Total, MyRank, MyScore, UpdatedUnix);
    f.List<uint8_t>(Rows);
}

void TalvorPlatInfo::Fields(ArchiveFields& f)
{
    f.Bool8(Has);
    f.Bool8(Trial);
    f(SeasonId, FromUnix, UntilUnix, ExpPercent, MoneyPercent, DungeonExtra, DepotTab, TeleportDiscount, RerollsLeft, Frame,
      Badge);
    f.Bool8(CardPlat);
    // A fixed byte with no field behind it; the fields alone come to 31 bytes.
    f.Constant(uint8_t(0));
}

namespace TalvorSeasonMessages {

using namespace TalvorCmd;

HPackMessage AddInfo(HPackChainWriter& chain, uint16_t req) { return chain.Add(ZELK_CTOS_SEASON, TalvorSeasonOp::Info, req, 0); }
HPackMessage AddPlat(HPackChainWriter& chain, uint16_t req) { return chain.Add(ZELK_CTOS_SEASON, TalvorSeasonOp::Plat, req, 0); }

HPackMessage AddClaim(HPackChainWriter& chain, uint16_t req, uint8_t path, uint8_t tier)
{
    return chain.Add(ZELK_CTOS_SEASON, TalvorSeasonOp::Claim, req, 0, Pack(path, tier));
}

HPackMessage AddRanking(HPackChainWriter& chain, uint16_t req, uint8_t list, uint8_t page, uint8_t profession)
{
    return chain.Add(ZELK_CTOS_SEASON, TalvorSeasonOp::Ranking, req, 0, Pack(list, page, profession));
}

std::optional<ClaimRequest> ClaimArg(const HPackMessage& request)
{
    const std::string& data = request.Data;
    // Checks the length but not the operation, so the caller has to know already that this is a
    // claim. 02 05 gives path 2, tier 5.
    return data.size() == 2 ? std::optional(ClaimRequest{uint8_t(data[0]), uint8_t(data[1])}) : std::nullopt;
}

std::optional<RankingRequest> RankingArg(const HPackMessage& request)
{
    const std::string& data = request.Data;
    return data.size() == 3 ? std::optional(RankingRequest{uint8_t(data[0]), uint8_t(data[1]), uint8_t(data[2])}) : std::nullopt;
}

SPackMessage Info(uint16_t result, uint16_t req, uint16_t arg, const TalvorSeasonInfo& info)
{
    return {ZELK_STOC_SEASON, result, req, arg, info.ToArray()};
}

SPackMessage Progress(uint16_t kind, uint16_t a, uint16_t b, uint32_t value)
{
    return {ZELK_STOC_SEASON_PROGRESS, kind, a, b, Pack(value)};
}

SPackMessage Ranking(uint16_t result, uint16_t req, const TalvorRankPage& page)
{
    // The list goes into the third parameter because the page's own bytes leave it out.
    return {ZELK_STOC_SEASON_RANK, result, req, page.List, page.ToArray()};
}

SPackMessage Plat(uint16_t result, uint16_t req, const TalvorPlatInfo& plat)
{
    return {ZELK_STOC_PLAT, result, req, 0, plat.ToArray()};
}
// The caller passes the command as number, so one function serves several replies. With no data,
// the Parse functions give nothing for it.
SPackMessage Bare(uint16_t number, uint16_t result, uint16_t req, uint16_t arg) { return {number, result, req, arg}; }

std::optional<TalvorSeasonInfo> ParseInfo(const SPackMessage& message)
{
    return Parse<TalvorSeasonInfo>(message, ZELK_STOC_SEASON, InfoBytes);
}
std::optional<TalvorPlatInfo> ParsePlat(const SPackMessage& message)
{
    return Parse<TalvorPlatInfo>(message, ZELK_STOC_PLAT, PlatBytes);
}

std::optional<TalvorRankPage> ParseRanking(const SPackMessage& message)
{
    auto page = Parse<TalvorRankPage>(message, ZELK_STOC_SEASON_RANK, PageBytes);
    // Puts back the list that Fields does not read; without this it would stay 0.
    if (page)
        page->List = uint8_t(message.Para3);
    return page;
}

}

}
