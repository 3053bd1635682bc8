/*
 * Builds the server's smaller chat messages and answers two questions about chat numbers. The
 * announcement board is sent line by line through SysCallAdd, whose last flag tells the receiver
 * when it is complete. IsSwitchable and EnounceExType are pure lookups in constants.
 */
#include "Protocol/Game/Social/Chat2Messages.h"

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;
using namespace FmiCmd;

SPackMessage Chat2Messages::ChannelState(uint32_t mask) { return {FMI_STOC_CHAT_CHANNEL_STATE, 0, 1, NoPara, Pack(mask)}; }
SPackMessage Chat2Messages::SysCallClear() { return {FMI_STOC_GS_SYSCALLCLEAR, NoPara, NoPara, NoPara}; }

SPackMessage Chat2Messages::SysCallAdd(std::string_view text, bool last)
{
    return {FMI_STOC_GS_ADDSYSCALL, last ? SysCallLast : SysCallMore, NoPara, NoPara, FeatureWire::TerminatedText(text)};
}

SPackMessage Chat2Messages::SysCallTime(uint16_t seconds) { return {FMI_STOC_GS_UPDATESYSCALLTIME, seconds, NoPara, NoPara}; }

SPackMessage Chat2Messages::QueryItemInfoReturn(const ChatItemLink& link, std::string_view wholeInfo)
{
    // One byte 1, the link's 18 bytes, a two-byte length and then the info: 300 bytes of info make
    // 321 in all.
    return {FMI_STOC_QUERY_ITEM_INFO_RETURN, NoPara, NoPara, NoPara,
            Pack(uint8_t(1)) + link.ToArray() + Pack(uint16_t(wholeInfo.size())) + std::string(wholeInfo)};
}

SPackMessage Chat2Messages::RollResult(uint16_t type) { return {FMI_STOC_ITEM_ROLLMSG, type, 0, NoPara}; }

std::string Chat2Messages::ParseSysCallText(std::string_view bytes) { return FeatureWire::ReadTerminatedText(bytes); }

bool Chat2Messages::IsSwitchable(int32_t channel)
{
    // Bits 1 to 6, 12 and 13 are set; in ChatChannel's numbering these are Near to Offline, Scene
    // and Corps.
    constexpr uint32_t Switchable = 0b11'0000'0111'1110;    // a bit for each channel
    // The range test has to come first, as shifting by a negative number or by 32 and more is
    // undefined.
    return channel >= 0 && channel < 32 && (Switchable >> channel & 1);
}

int32_t Chat2Messages::EnounceExType(int32_t excelId)
{
    // A row's position is the type returned, so rows must not be sorted or moved. 660077 falls in
    // 660075 to 660078 and gives 9; 651219 gives 14.
    constexpr struct {
        int32_t First, Count;
    } idsOfType[] = {{660000, 10}, {660010, 10}, {660020, 10}, {660030, 10}, {660040, 10}, {660050, 10}, {660060, 5}, {660065, 5},
                     {660070, 5},  {660075, 4},  {660079, 5},  {660084, 5},  {660089, 5},  {651216, 2},  {651218, 2}};
    for (int32_t type = 0; const auto& ids : idsOfType) {
        if (excelId >= ids.First && excelId < ids.First + ids.Count)
            return type;
        type++;
    }
    return -1;
}

}
