#pragma once

#include "Base/DateTime.h"

#include <string>
#include <vector>

namespace Zelk::Contest {

/// The arena's settings: the section [PKDragonTiger] of `erdata/SysBattleParam.cfg`.
struct ZelkArenaParams {
    int32_t PlayerLevel = 40, SceneId = 112;
    int32_t AbidanceTime = 10;    // the minutes of a match
    std::vector<int32_t> PKBonus = {500, 200, 300, 200};
    std::vector<int32_t> PKRoleBonus = {60, 10};    // for a kill, for a death
    int32_t MinScore = 60;
    std::vector<int32_t> WorkingDay = {1170, 1200, 1260}, RestDay = {810, 840, 900};    // minutes of the day: notice, from, until
    std::string Source = "varsayılan";

    static ZelkArenaParams Load(const std::string& clientRoot);
    static ZelkArenaParams Parse(std::string_view text);

    const std::vector<int32_t>& DayOf(Base::DateTime time) const;    // RestDay or WorkingDay
    bool InWindow(Base::DateTime time) const;                        // whether players can sign up then
};

}
