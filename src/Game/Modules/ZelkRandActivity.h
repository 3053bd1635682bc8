#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Game {

/// Remembers which bonus the server gives to everybody now, and what it does to the time of a revival.
class ZelkRandActivity : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    enum ActivityId : int32_t {
        NoActivity,
        MiningNoCost,
        PowerfulStimulation,
        MoreGodProtection,
        EasierRewardMission,
        GenerousTeamRewardMission,
        SharperItem,
        StrongerHorse,
        ActiveGhost,
        RichSpirit,
        ShorterRelive,
        FreeTraveling,
        CrazyBoss,
        BetterFriend,
        HealthyFood,
        Count
    };

    int32_t Activity = NoActivity;
    bool Received = false;
    int32_t Messages = 0;
    float ReliveTimeRate = 1;
    Base::Event<int32_t> Changed;

    static bool Known(int32_t activity) { return activity >= 0 && activity < Count; }
    static float NextReliveRate(float current, int32_t activity);    // most activities leave it as it is

protected:
    void OnEvent(const Net::NetEvent& e) override;
};

}
