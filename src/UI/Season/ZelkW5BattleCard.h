#pragma once

#include "UI/Season/ZelkW5TrackerCard.h"
#include "UI/W5Kit/ZelkW5Signature.h"

namespace Zelk::Talvor {
class ZelkTalvorBattle;
}

namespace Zelk::UI {

/// The last stand at the top of the tracker: score, flag and phase. A click shows the battlefield's report.
class ZelkW5BattleCard : public ZelkW5TrackerCard {
public:
    static Ref<ZelkW5BattleCard> Build(const Ref<HudPlaces>& hud);

    void Tick(const Talvor::ZelkTalvorBattle* m, uint32_t selfCrid);    // every frame; null hides it

private:
    ZelkW5Signature<int32_t, bool, int64_t, uint32_t> _drawn;
};

}
