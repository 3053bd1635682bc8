/*
 * Builds and reads the messages of the two camp contests. Arena messages mostly carry their
 * numbers in the payload with the parameters unset, which is what Bare is for, while battlefield
 * messages go through Info with a code in the first parameter. A change of battle score crosses
 * both groups: ScoreChanged calls BattleScoreChanged, which comes back to Info.
 */
#include "Protocol/Game/Contest/ArenaMessages.h"

#include "Protocol/Game/World/PropBlock.h"

namespace Zelk::Protocol::Game {

using namespace FmiCmd;
using ArchiveExtensions::Pack;

namespace {

// The size in bytes of two 32-bit numbers, the least that ParseExchange and ParseScore need before
// they read a pair.
constexpr size_t TwoNumbers = 8;

SPackMessage Bare(uint16_t cmd, std::string data) { return {cmd, NoPara, NoPara, NoPara, std::move(data)}; }

}

void ArenaResultRow::Fields(ArchiveFields& f)
{
    // The order here is the wire order, with the name of varying length last.
    f(GlobalId, Camp, Score, Kills, Deaths);
    f.ShortText(Name, UINT8_MAX);
}

void ArenaResult::Fields(ArchiveFields& f)
{
    f(DragonScore, TigerScore, DragonKills, TigerKills);
    f.List<int32_t>(Rows);
}

namespace ArenaMessages {

// The time is narrowed to 32 bits for the wire.
SPackMessage Begin(int64_t startUnix) { return Bare(FMI_STOC_DRAGONTIGERPK_BEGIN, Pack(int32_t(startUnix))); }

SPackMessage End(const ArenaResult& result) { return Bare(FMI_STOC_DRAGONTIGERPK_END, result.ToArray()); }

SPackMessage Update(uint32_t dragonScore, uint32_t tigerScore, uint32_t dragonKills, uint32_t tigerKills)
{
    return Bare(FMI_STOC_DRAGONTIGERPK_UPDATEMINUTE, Pack(dragonScore, tigerScore, dragonKills, tigerKills));
}

SPackMessage EnterCount(int32_t n)
{
    // The upper bound stops one short of NoPara, so that a huge count can't be taken for an unset
    // parameter; negative counts become 0.
    return {FMI_STOC_UPDATE_ENTERFORNUM, uint16_t(std::clamp(n, 0, NoPara - 1)), NoPara, NoPara};
}

SPackMessage Cancel(uint32_t globalId, int32_t countBefore)
{
    return Bare(FMI_STOC_DRAGONTIGERPK_CANCEL, Pack(globalId, std::max(countBefore, 0)));
}

SPackMessage BattleScoreChanged(int32_t total, int32_t change, bool consumed)
{
    // The second parameter is 1 for points that were spent and stays unset for other changes.
    return BattlefieldMessages::Info(BattlefieldInfo::ChangeBattleScore, consumed ? 1 : NoPara, NoPara, Pack(total, change));
}

SPackMessage TodayScore(uint16_t type, int32_t value)
{
    return {FMI_STOC_TODAY_EXCHANGE_SCORE, type, NoPara, NoPara, Pack(value)};
}

SPackMessage TodayScoreAll(int32_t money, int32_t exp, int32_t itemScore, int32_t itemNumber)
{
    return {FMI_STOC_TODAY_EXCHANGE_SCORE, TodayAll, NoPara, NoPara, Pack(money, exp, itemScore, itemNumber)};
}

SPackMessage ExchangeResult(uint16_t type, uint16_t result, int32_t total, int32_t today)
{
    // The totals go along only with result 0; other results have an empty payload.
    return {FMI_STOC_EXCHANGE_SCORE_RESULT, type, result, NoPara, result == 0 ? Pack(total, today) : std::string()};
}

PropBlock& CampProp(PropBlock& block, int32_t camp) { return block.Add(NuplCampId, uint8_t(camp)); }

Exchange ParseExchange(const HPackMessage& m)
{
    // The price is split over two parameters, high half first: 1 and 34464 give 65536 + 34464 =
    // 100000.
    const auto price = int32_t(FeatureWire::Join(m.Para2, m.Para3));
    if (m.Data.size() < TwoNumbers)
        return {m.Para1, price};
    ArchiveReader r(m.Data);
    return {m.Para1, price, r.I32(), r.I32()};
}

}

namespace BattlefieldMessages {

SPackMessage Info(uint16_t code, uint16_t p2, uint16_t p3, std::string payload)
{
    return {FMI_STOC_BATTLE_INFO_MES, code, p2, p3, std::move(payload)};
}

SPackMessage AppliedHere(uint32_t gsIp) { return Info(BattlefieldInfo::Applied, NoPara, NoPara, Pack(gsIp)); }

SPackMessage ScoreChanged(int32_t total, int32_t change) { return ArenaMessages::BattleScoreChanged(total, change, false); }

Score ParseScore(std::string_view payload)
{
    ArchiveReader r(payload);
    // A payload under eight bytes gives zeros instead of a read past its end.
    return payload.size() < TwoNumbers ? Score() : Score{r.I32(), r.I32()};
}

}

}
