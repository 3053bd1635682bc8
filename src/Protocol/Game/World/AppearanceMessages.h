/*
 * Declares the messages that switch dress and wing modes and the notice of changed equipment. Add
 * functions write requests, and the TryParse functions give no value for a message that does not
 * fit.
 */
#pragma once

#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/World/EquipmentInfo.h"

#include <optional>

/// Clothes for show, wings, and what others see worn.
namespace Zelk::Protocol::Game::AppearanceMessages {

struct Mode {
    uint32_t Crid = 0;
    uint8_t Value = 0;
};
// Crid is the id that stands before the equipment in the data.
struct ChangedEquipment {
    uint32_t Crid = 0;
    EquipmentInfo Info = {};
};

HPackMessage AddDressMode(HPackChainWriter& w, uint16_t mode);
HPackMessage AddWingMode(HPackChainWriter& w, uint16_t mode);
uint16_t ParseMode(const HPackMessage& m);

SPackMessage DressMode(uint32_t playerCrid, bool on);
SPackMessage WingMode(uint32_t playerCrid, bool on);
std::optional<Mode> TryParseMode(const SPackMessage& m, uint16_t nucl);
std::optional<ChangedEquipment> TryParseChangeEquipment(const SPackMessage& m);

}
