/*
 * Packs a VIP level as an unsigned 32-bit payload, with all three parameters zero.
 */
#include "Protocol/Game/Social/ChatMessages.h"

#include "Protocol/Game/Core/GsMessages.h"

namespace Zelk::Protocol::Game {

SPackMessage ChatMessages::UserVipLevel(int32_t level)
{
    return {FmiCmd::FMI_STOC_GET_USER_VIP_LEVEL, 0, 0, 0, GsMessages::U32(uint32_t(level))};
}

}
