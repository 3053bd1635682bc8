#pragma once

#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Core/SPackMessage.h"

#include <optional>
#include <vector>

/// The commands of game masters and what the server announces.
namespace Zelk::Protocol::Game::GmMessages {

constexpr uint16_t WizardFirst = FmiCmd::FMI_CTOS_WIZARD_CMD_BEGIN, WizardLast = FmiCmd::FMI_CTOS_WIZARD_CMD_END;
constexpr size_t WizardMaxData = 512;

constexpr bool IsWizard(uint16_t id) { return id >= WizardFirst && id <= WizardLast; }
std::vector<std::string> WizardArgs(std::string_view data);
std::string WizardData(std::string_view args);

SPackMessage ConsoleMsg(std::string_view text);
std::optional<SPackMessage> PublicMessage(uint32_t textId, uint16_t pos, int32_t msgType);    // none for an unknown type

}
