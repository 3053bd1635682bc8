#pragma once

#include "Protocol/Game/Core/SPackMessage.h"

#include <optional>

/// The daily tasks that a player takes from the master, and the master value that they earn.
namespace Zelk::Protocol::Game::DailyTaskMessages {

constexpr uint16_t MasterMsgInfo = 0, RoChangeMasterVal = 1;

struct MasterTasks {
    int32_t Remain = 0;
    int32_t Schedule = 0;    // the place in the running ring
};

struct MasterVal {
    bool Add = false;
    uint32_t Delta = 0;
    uint32_t Total = 0;
};

SPackMessage MasterTaskInfo(int32_t remain, int32_t schedule);
SPackMessage MasterValChanged(bool add, uint32_t delta, uint32_t total);
std::optional<MasterTasks> ParseMasterTaskInfo(const SPackMessage& m);
std::optional<MasterVal> ParseMasterVal(const SPackMessage& m);

}
