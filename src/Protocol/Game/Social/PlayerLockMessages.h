#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

/// A character that is locked with the depot's password can neither trade nor talk until it is unlocked.
namespace Zelk::Protocol::Game {

namespace PlayerLockRules {

constexpr uint16_t OpSet = 1, OpCancel = 2, OpUnlock = 3;
constexpr uint16_t Auto = 1;    // the request was made with a kept password
constexpr uint16_t ResSet = 1, ResCancel = 2, ResUnlock = 3, ResNoDepotPwd = 4, ResWrongPwd = 5, ResSwitchOff = 6;
constexpr uint16_t ClearOnly = 1, ClearAndShow = 2;
constexpr int32_t FlagLockSwitch = 24;    // among the player's special flags
constexpr uint64_t FlagLockSwitchBit = uint64_t(1) << FlagLockSwitch;
constexpr uint16_t DroppedGs = FmiCmd::FMI_CTOS_GS_OBJ_CMD;
constexpr size_t MaxPrefix = 4;    // bytes of filler before the password

extern const std::span<const uint16_t> DroppedEr;
bool IsDropped(uint16_t number, uint16_t para1);    // while the character is locked

}

namespace PlayerLockMessages {

constexpr uint16_t N = NoPara;

SPackMessage Return(uint16_t op, uint16_t result, bool automatic);
SPackMessage ClearInfo();
SPackMessage ClearInfoAndShow(bool showLeave, bool switchOn);
SPackMessage PkConfirm(bool showLeave, bool switchOn);
SPackMessage SpecialFlagOnEnter(uint64_t flags);

}

namespace PlayerLockRequests {

constexpr uint16_t N = NoPara;

std::string CodesData(std::string_view codes, std::string_view prefix = {});
HPackMessage AddOp(HPackChainWriter& chain, uint16_t op, bool automatic, std::string_view codes, std::string_view prefix = {});
HPackMessage AddPkConfirm(HPackChainWriter& chain);
std::optional<std::string> ParseCodes(std::string_view payload, bool& suspicious);    // as the server reads them

}

}
