#pragma once

#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/Social/ChatAttachment.h"

/// The small extras of chat: which channels are open, the board of announcements, items behind links, announcement items.
namespace Zelk::Protocol::Game::Chat2Messages {

/// What came of an announcement that uses up an item.
constexpr uint16_t RollEnounceOk = 27, RollEnounceFail = 28, RollSuperOk = 29, RollSuperFail = 30, RollSpanZoneOk = 36,
                   RollSpanZoneFail = 37;
constexpr uint16_t SysCallMore = 1, SysCallLast = 2;    // whether more lines of the board follow

SPackMessage ChannelState(uint32_t mask);
SPackMessage SysCallClear();
SPackMessage SysCallAdd(std::string_view text, bool last);
SPackMessage SysCallTime(uint16_t seconds);
SPackMessage QueryItemInfoReturn(const ChatItemLink& link, std::string_view wholeInfo);    // empty: the item is gone
SPackMessage RollResult(uint16_t type);

std::string ParseSysCallText(std::string_view bytes);
bool IsSwitchable(int32_t channel);
int32_t EnounceExType(int32_t excelId);    // -1: no announcement item

}
