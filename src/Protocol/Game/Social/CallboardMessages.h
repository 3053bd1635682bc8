/*
 * Defines the action codes, the decoded request and the functions for callboard messages. Bulletin
 * actions lie below 100 and reward actions from 200 up, all sent under the same command.
 */
#pragma once

#include "Protocol/Game/Core/HPackChainWriter.h"

#include <optional>

/// The boards in the world on which players read and post bulletins and rewards.
namespace Zelk::Protocol::Game {

namespace CallboardAction {

enum : uint16_t {
    GetInfo = 0,
    Add = 1,
    Update = 2,
    Close = 3,
    Show = 20,
    SendInfo = 21,
    Append = 22,
    AddResult = 23,
    RewardError = 200,
    RewardBoardInfo = 201,
    RewardUnitInfo = 202,
    RewardBegin = 203,
    RewardConfirm = 204,
    RewardEnd = 205,
    RewardBoardInfoEnd = 206,
    RewardUnitInfoEnd = 207,
    RewardUpdateBoard = 300,
    RewardUpdateUnit = 301,
    RewardQueryAnnounce = 302,
    RewardQueryReward = 303,
};

std::string Name(uint16_t action);
// True for unassigned numbers between the two reward groups too, such as 250; Name checks more
// closely.
constexpr bool IsReward(uint16_t action) { return action >= RewardError && action <= RewardQueryReward; }

}

struct CallboardRequest {
    uint16_t Action = 0;
    uint16_t BulletinId = 0;
    // Parse copies it as sent and joins nothing, so the receiver has to gather the parts.
    uint16_t Continue = 0;    // more of the text follows
    std::optional<std::string> Text = {};
    int32_t DataLength = 0;
};

namespace CallboardMessages {

// Request and Add do not split text. The longest text takes three packs: 237 + 237 + 126 = 600.
constexpr int32_t MaxInfoChars = 600, MaxCharsPerPack = 237;

HPackMessage Request(uint16_t action, uint16_t bulletinId, uint16_t more, std::optional<std::string_view> text);
HPackMessage Add(HPackChainWriter& w, uint16_t action, uint16_t bulletinId, uint16_t more, std::optional<std::string_view> text);
HPackMessage AddRaw(HPackChainWriter& w, uint16_t action, uint16_t bulletinId, uint16_t more, std::string_view data);
std::optional<CallboardRequest> Parse(const HPackMessage& m);

}

}
