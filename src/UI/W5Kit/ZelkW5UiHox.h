#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// A particle effect of the legacy client on a part of the interface. Its place and size are counted in effect pixels, from the
/// upper left corner of the box that it stands on. Not built yet: none can be made.
class ZelkW5UiHox : public Engine::Component {
public:
    static Ref<ZelkW5UiHox> Create(int32_t, const Ref<Box>&, Vec2, float, float, float, float, bool, bool) { return {}; }
    static void Delete(Ref<ZelkW5UiHox>& h)
    {
        if (h)
            h->MyNode().Destroy();
        h = {};
    }
    static float LocalPerPx(const Ref<Box>&) { return 1; }    // units of the box for an effect pixel

    bool Playing() const { return false; }

    int32_t EffectId = 0;
    Ref<Box> Host;
    Vec2 Px;
    float NW = 0, NH = 0;
};

}
