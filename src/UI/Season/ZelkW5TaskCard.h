#pragma once

#include "UI/Season/ZelkW5TrackerCard.h"
#include "UI/W5Kit/ZelkW5Signature.h"

namespace Zelk::Talvor {
class ZelkTalvorTasks;
}

namespace Zelk::UI {

class ZelkW5TalvorUi;

/// The season's tasks in the tracker: how many are done, what can be claimed, and what is next.
class ZelkW5TaskCard : public ZelkW5TrackerCard {
public:
    static Ref<ZelkW5TaskCard> Build(const Ref<HudPlaces>& hud, const Ref<ZelkW5TalvorUi>& host);

    void Tick(const Talvor::ZelkTalvorTasks* m);    // every frame; null while tasks are not offered

private:
    ZelkW5Signature<const void*, int32_t, int32_t, bool> _drawn;
};

}
