#pragma once

#include "UI/Season/ZelkW5TrackerCard.h"
#include "UI/W5Kit/ZelkW5Signature.h"

namespace Zelk::Talvor {
class ZelkTalvorEvents;
}

namespace Zelk::UI {

class ZelkW5TalvorUi;

/// The tracker's card while the player waits in an event's queue, or has to stay out of it.
class ZelkW5QueueCard : public ZelkW5TrackerCard {
public:
    static Ref<ZelkW5QueueCard> Build(const Ref<HudPlaces>& hud, const Ref<ZelkW5TalvorUi>& host);

    void Tick(const Talvor::ZelkTalvorEvents* module);    // null unless the season is on
    bool LeaveShown() const;
    void ClickLeave() const;

private:
    static std::string Waiting(const Talvor::ZelkTalvorEvents& module);

    Ref<Button> _leave;
    ZelkW5Signature<const void*, int32_t, int64_t> _drawn;
};

}
