#pragma once

#include "Presentation/Audio/ZelkSoundLib.h"

namespace Zelk::Audio {

/// The sound boxes of a model; below 0: none.
struct ZelkActorSound {
    uint32_t ActorId = 0;
    std::string ObjType, Entry;
    int32_t Die = -1, BeHit = -1, Attack = -1, Idle = -1, Shoes = -1;
    int32_t WeaponType = -1, ArmorType = -1, ShoesType = -1;
};

/// When the feet touch the ground in one round of an animation, in seconds.
struct ZelkFootstepCycle {
    float Duration = 0;
    std::vector<float> Times;
};

namespace ZelkActorSoundLib {

constexpr int32_t RunAttacks[] = {10, 90};    // the actions of running

const std::map<uint32_t, ZelkActorSound>& Actors();
const ZelkSoundLib::ByName<std::map<int32_t, ZelkFootstepCycle>>& Footsteps();    // by figure and action
const ZelkActorSound* Find(uint32_t actorId);                                     // null: none
const ZelkFootstepCycle* RunCycle(std::string_view figure);
void ResetForTests();

}

}
