/*
 * Builds the answers about reputation, master value and the player's own title, and reads the
 * matching requests. Both kinds of exchange share Result and differ only in their command. Ids and
 * amounts of 32 bits go either as payload or, in a request, split over two parameters.
 */
#include "Protocol/Game/Contest/ReputeMessages.h"

#include "Base/Text.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Protocol/Game/World/PropBlock.h"

namespace Zelk::Protocol::Game::ReputeMessages {

using namespace FmiCmd;
using ArchiveExtensions::Pack;

namespace {

SPackMessage Result(uint16_t cmd, uint16_t result, uint32_t spent, uint32_t left)
{
    // The amounts go along only when the exchange succeeded; for other results the payload is
    // empty and Pair returns nothing.
    return {cmd, ReputeOp::Exchange, result, N, result == Exchanged ? U32x2(spent, left) : std::string()};
}

}

std::string U32x2(uint32_t a, uint32_t b) { return Pack(a, b); }

SPackMessage Value(uint32_t value) { return {FMI_STOC_REPUTE_OPERATE_RESULT, ReputeOp::ValueAsk, N, N, Pack(value)}; }

SPackMessage Changed(uint16_t type, uint32_t delta, uint32_t total)
{
    // The amount is unsigned, so the type has to tell which way the value moved.
    return {FMI_STOC_REPUTE_OPERATE_RESULT, ReputeOp::Change, type, 0, U32x2(delta, total)};
}

SPackMessage ExchangeResultMsg(uint16_t result, uint32_t spent, uint32_t left)
{
    return Result(FMI_STOC_REPUTE_OPERATE_RESULT, result, spent, left);
}

SPackMessage PractiseResult(uint16_t result) { return {FMI_STOC_REPUTE_OPERATE_RESULT, ReputeOp::PractiseMedal, result, N}; }

SPackMessage MasterExchangeResult(uint16_t result, uint32_t spent, uint32_t left)
{
    return Result(FMI_STOC_MASTERVAL_OPERATE_RESULT, result, spent, left);
}

SPackMessage ReputationNum(int32_t value) { return {FMI_STOC_ER_HONOR_SENDREPUTATIONNUM_OP_MSG, N, N, N, Pack(value)}; }

// An empty list still has its header here, with version -1 and a count of 0, unlike an empty
// profession list.
SPackMessage ReputationRankEmpty() { return RankMessages::Reputation(-1, {}); }

SPackMessage UserTitleSet(std::string_view text)
{
    // The length counts the terminator, as ParseUserTitle expects: a title of four units gives 5.
    return {FMI_STOC_MODIFY_CHENG_HAO_RETURN, UserTitleOp, N, uint16_t(Base::Utf16Length(text) + 1),
            FeatureWire::TerminatedText(text)};
}

PropBlock& PrestigeProp(PropBlock& b, int32_t value) { return b.I32(NuplPrestige, value); }

std::optional<std::pair<uint32_t, uint32_t>> Pair(const SPackMessage& m)
{
    // Checked first so that messages without amounts, such as a failed exchange, give nothing
    // instead of a failed read.
    if (m.Data.size() < 2 * sizeof(uint32_t))
        return std::nullopt;
    ArchiveReader r(m.Data);
    return std::pair{r.U32(), r.U32()};
}

void AddOperate(HPackChainWriter& w, uint16_t cmd, uint16_t op, uint32_t id)
{
    w.Add(cmd, op, FeatureWire::High(id), FeatureWire::Low(id));
}

Operate ParseOperate(const HPackMessage& m) { return {m.Para1, FeatureWire::Join(m.Para2, m.Para3)}; }

std::optional<std::string> ParseUserTitle(const HPackMessage& m)
{
    // The stated length must equal the data in two-byte units, terminator included: ten bytes need
    // a 5. An odd last byte is lost in the division.
    if (m.Para3 != m.Data.size() / 2)
        return std::nullopt;
    // A title that is too long is cut to MaxUserTitle UTF-16 units, not refused.
    return Base::Utf16Substring(FeatureWire::ReadTerminatedText(m.Data), 0, MaxUserTitle);
}

}
