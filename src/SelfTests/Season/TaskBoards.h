#pragma once

#include "Protocol/Game/Season/TalvorTaskMessages.h"

#include <array>

/// Boards of tasks as a server would send them: six of the day, five of the week.
namespace Zelk::SelfTests::TaskBoards {

using Protocol::Game::TalvorTaskInfo;

constexpr uint16_t Login = 1, Kill = 2, Ring = 3, Gather = 4, Online = 5, Battle = 6;
constexpr uint16_t WeekLogin = 101, WeekKill = 102, WeekWin = 103, WeekRing = 107, WeekBattle = 108;

struct Done {
    uint32_t Progress = 0;
    uint8_t State = 0;
};
using Progress =
    std::array<Done, 11>;    // of these, in this order: Login, Kill, Ring, Gather, Battle, Online, and those of the week

std::vector<TalvorTaskInfo> Tasks(const Progress& progress);
TalvorTaskInfo& Task(std::vector<TalvorTaskInfo>& tasks, uint16_t id);    // throws where there is none

}
