#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <vector>

namespace Zelk::UI {

class HudPlaces;

/// One subject of the HUD, a component on its root. ZelkW5Hud has them built and brought up to date, in its order.
class HudPiece : public Engine::Component {
protected:
    // The legacy HUD's controls go on working where a piece puts them, until ZelkW5Hud::Restore.
    Ref<Box> Borrow(const Ref<Box>& legacy) const;            // it comes back as it is now; returns it
    void Conceal(const Ref<Box>& legacy) const;               // switched off until then
    void Hide(const Ref<Engine::Component>& legacy) const;    // it goes on running unseen
    void AtRestore(std::function<void()> step) const;

    Ref<ZelkGameUi> _ui;
    Ref<ZelkMainHud> _hud;    // the legacy one
    Ref<HudPlaces> _places;
    Ref<Box> _scaled;                   // pieces stand in it
    std::vector<Ref<Box>> _hits;        // these keep taps from the world
    std::vector<Ref<Label>> _labels;    // for tests

private:
    friend class ZelkW5Hud;
};

}
