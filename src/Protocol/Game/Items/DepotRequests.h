/*
 * Declares the functions that add a depot request to the client's chain, and the parsers that take
 * a received one apart. A parser answers with an empty optional when the message does not have the
 * expected form.
 */
#pragma once

#include "Protocol/Game/Items/DepotMessages.h"

/// What the client asks of the depot, and how a server reads it.
namespace Zelk::Protocol::Game::DepotRequests {

constexpr uint16_t N = NoPara, Withdraw = 0, Deposit = 1;

HPackMessage AddMoney(HPackChainWriter& w, uint16_t type, int32_t money, int32_t point);
HPackMessage AddClose(HPackChainWriter& w);
HPackMessage AddPanelState(HPackChainWriter& w, int32_t panel, bool open);
HPackMessage AddLine(HPackChainWriter& w);
HPackMessage AddOpenTab(HPackChainWriter& w, uint16_t bit);
HPackMessage AddOpenRemote(HPackChainWriter& w);
HPackMessage AddVerify(HPackChainWriter& w, std::string_view codes, std::string_view prefix = {});
HPackMessage AddSetPassword(HPackChainWriter& w, const DepotProtectedState& s);
HPackMessage AddClearPassword(HPackChainWriter& w, const DepotProtectedState& s);
std::string VerifyPayload(std::string_view codes, std::string_view prefix);

// Type comes from the first argument of the message, where AddMoney puts Withdraw or Deposit.
struct MoneyRequest {
    int32_t Type = 0, Money = 0, Point = 0;
};
std::optional<MoneyRequest> ParseMoney(const HPackMessage& m);
// Does not look at Cmd, so the caller has to pick out the verify requests first.
std::optional<std::string> ParseVerify(const HPackMessage& m);    // the codes

}
