/*
 * Builds the requests and notices for dress and wing modes and reads notices back. Requests carry
 * the mode in the first parameter, while notices are object commands addressed by the player's
 * crid, with the state as one byte of data.
 */
#include "Protocol/Game/World/AppearanceMessages.h"

#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/World/PetMessages.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

HPackMessage AppearanceMessages::AddDressMode(HPackChainWriter& w, uint16_t mode)
{
    return w.Add(FmiCmd::FMI_CTOS_SET_DRESS_MODE, mode, NoPara, 1);
}

HPackMessage AppearanceMessages::AddWingMode(HPackChainWriter& w, uint16_t mode)
{
    return w.Add(FmiCmd::FMI_CTOS_SET_WING_MODE, mode, NoPara, 1);
}

// Serves both mode requests, since they keep the mode in the same place. The command is not
// checked here.
uint16_t AppearanceMessages::ParseMode(const HPackMessage& m) { return m.Para1; }

SPackMessage AppearanceMessages::DressMode(uint32_t playerCrid, bool on)
{
    // The cast fixes the width at one byte, which TryParseMode reads back.
    return GsMessages::ReceiveCommand(playerCrid, Nucl::NUCL_DRESS_MODE, Pack(uint8_t(on)));
}

SPackMessage AppearanceMessages::WingMode(uint32_t playerCrid, bool on)
{
    return GsMessages::ReceiveCommand(playerCrid, Nucl::NUCL_WING_MODE, Pack(uint8_t(on)));
}

// The caller names the command, so one function reads both dress and wing notices.
std::optional<AppearanceMessages::Mode> AppearanceMessages::TryParseMode(const SPackMessage& m, uint16_t nucl)
{
    const auto byte = PetMessages::TryParseByte(m, nucl);
    return byte ? std::optional(Mode{byte->Crid, byte->Value}) : std::nullopt;
}

std::optional<AppearanceMessages::ChangedEquipment> AppearanceMessages::TryParseChangeEquipment(const SPackMessage& m)
{
    const auto data = GsMessages::CommandData(m, Nucl::NUCL_CHANGE_EQUIPMENT, sizeof(uint32_t) + EquipmentInfo::WireSize);
    if (!data)
        return std::nullopt;
    // The id occupies the first 4 bytes, so it must be read before the equipment.
    ArchiveReader r(*data);
    ChangedEquipment changed{r.U32()};
    changed.Info.Read(r);
    return changed;
}

}
