/*
 * Enabled volumes enter themselves in one list, and the profile in force is looked up in it anew
 * at each call.
 */
#include "Engine/Render/Volume.h"

#include "Engine/Assets/DataAsset.h"

#include <vector>

namespace Zelk::Engine {

namespace {

const Assets::Data<VolumeProfile> kind;

std::vector<const Volume*>& ActiveOnes()
{
    static auto& volumes = *new std::vector<const Volume*>;
    return volumes;
}

}

const VolumeProfile* Volume::InForce()
{
    const Volume* strongest = nullptr;
    // Only a strictly greater priority replaces the strongest, so among equals the one enabled
    // first wins.
    for (const Volume* volume : ActiveOnes())
        if (volume->Profile && (!strongest || volume->Priority > strongest->Priority))
            strongest = volume;
    return strongest ? strongest->Profile.get() : nullptr;
}

void Volume::Enable() { ActiveOnes().push_back(this); }
void Volume::Disable() { std::erase(ActiveOnes(), this); }

}
