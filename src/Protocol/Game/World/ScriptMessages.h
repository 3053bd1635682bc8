#pragma once

#include "Protocol/Game/Core/SPackMessage.h"

#include <vector>

/// What the server's scripts show to a player.
namespace Zelk::Protocol::Game::ScriptMessages {

enum RollMsgType : uint16_t { MsgLgcTextId = 0, MsgMoney = 6, MsgExp = 8, MsgRollText = 19, MsgLgcTextIdEx = 35 };

SPackMessage RollMsg(uint16_t type, uint16_t ball, uint16_t func, std::string data);
std::string RollText(std::string_view text, int32_t maxChars);    // data of a roll message; cut to leave a zero
std::string U32s(const std::vector<uint32_t>& values);            // data of a roll message that holds numbers

SPackMessage NpcSayText(uint32_t crid, std::string_view text);
SPackMessage Zonked(uint32_t time);                                    // stunned, for seconds
SPackMessage Shock(float altitude, float maxTime, float frequency);    // the screen shakes
SPackMessage Hdr(const std::vector<float>& start, uint32_t delay, uint32_t sceneRaw, int32_t mode, const std::vector<float>& end,
                 uint32_t delayEnd);    // the colours change; seven values each

}
