#pragma once

#include "UI/Season/ZelkW5TrackerCard.h"
#include "UI/W5Kit/ZelkW5Signature.h"

namespace Zelk::Talvor {
class ZelkTalvorSeason;
}

namespace Zelk::UI {

class ZelkW5TalvorSeasonUi;

/// Stands in the tracker while the season card has something to claim.
class ZelkW5SeasonCard : public ZelkW5TrackerCard {
public:
    static Ref<ZelkW5SeasonCard> Build(const Ref<HudPlaces>& hud, const Ref<ZelkW5TalvorSeasonUi>& host);
    void Tick(const Talvor::ZelkTalvorSeason* m);

private:
    ZelkW5Signature<int32_t, int32_t> _drawn;
    bool _shownBefore = false;
};

}
