#pragma once

#include "UI/Season/ZelkW5TrackerCard.h"
#include "UI/W5Kit/ZelkW5Signature.h"

namespace Zelk::Talvor {
class ZelkTalvorCorps;
}

namespace Zelk::UI {

/// What the guild's board wants from the player, in the tracker: his own slots, and tiers to claim.
class ZelkW5CorpsCard : public ZelkW5TrackerCard {
public:
    static Ref<ZelkW5CorpsCard> Build(const Ref<HudPlaces>& hud);

    void Tick(const Talvor::ZelkTalvorCorps* module);    // every frame; it may be null

private:
    ZelkW5Signature<const void*, int32_t, uint32_t, bool> _drawn;
};

}
