/*
 * Declares the operations and messages for reputation, master value and self-written titles. The
 * server's builders put the operation in the first parameter and a result or kind of change in the
 * second; AddOperate and ParseOperate handle the client's side, where the operation is followed by
 * an id in two halves.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

struct PropBlock;

namespace ReputeOp {
constexpr uint16_t Exchange = 0, PractiseMedal = 1, Change = 2, ValueAsk = 3;
}

namespace ReputeChange {
// The kind of change that Changed sends beside the amount and the new total.
constexpr uint16_t Add = 0, Sub = 1, Set = 2;
}

/// Reputation, master value, their exchanges, and the title that a player writes himself.
namespace ReputeMessages {

constexpr uint16_t N = NoPara, NuplPrestige = 34, MasterExchange = 0;
constexpr uint16_t Exchanged = 5;    // the result that tells what was spent and what is left
constexpr uint16_t UserTitleOp = 2;
// Counted in UTF-16 units, without the terminator.
constexpr size_t MaxUserTitle = 8;

std::string U32x2(uint32_t a, uint32_t b);
SPackMessage Value(uint32_t value);
SPackMessage Changed(uint16_t type, uint32_t delta, uint32_t total);
SPackMessage ExchangeResultMsg(uint16_t result, uint32_t spent, uint32_t left);
SPackMessage PractiseResult(uint16_t result);
SPackMessage MasterExchangeResult(uint16_t result, uint32_t spent, uint32_t left);
SPackMessage ReputationNum(int32_t value);
SPackMessage ReputationRankEmpty();
SPackMessage UserTitleSet(std::string_view text);
PropBlock& PrestigeProp(PropBlock& b, int32_t value);
// Reads back two numbers written by U32x2, such as spent and left, or change and total.
std::optional<std::pair<uint32_t, uint32_t>> Pair(const SPackMessage& m);

struct Operate {
    uint16_t Op = 0;
    uint32_t Id = 0;
};
void AddOperate(HPackChainWriter& w, uint16_t cmd, uint16_t op, uint32_t id);
Operate ParseOperate(const HPackMessage& m);
std::optional<std::string> ParseUserTitle(const HPackMessage& m);

}

}
