#pragma once

#include <cstdint>
#include <string>

/// What the dead are promised, written down anew: a number that is wrong in the client must not be right here, too.
namespace Zelk::SelfTests::DeathFacts {

constexpr int32_t PvpScene = 147, InPlacePoints = 100, FreeVipLevel = 4, ShorterReliveActivity = 10, HelpComesAfter = 500;
constexpr int32_t InPlace = 0, AtSpot = 1, InCity = 2;    // how somebody has come back
constexpr uint32_t TxtClock = 52793, TxtNoWater = 68795, TxtSpotConfirm = 68796, TxtWaterTip = 68797, TxtCityTip = 68799,
                   TxtNoSupport = 1024, TxtNoPoints = 1067;
constexpr uint32_t TxtPrisonTip = 68800, TxtPrisonTitle = 68801, TxtPrisonDesc = 68802;
constexpr uint32_t TxtArenaTitle = 83455, TxtArenaDesc = 90419, TxtBattleTitle = 83269, TxtBattleDesc = 92602;
constexpr uint32_t TxtKiller = 79654;

int32_t SpotCost(int32_t scene);            // in copper, from the data file
std::string SpotCostText(int32_t scene);    // "90 Bakır"

}
