#pragma once

#include "Engine/Core/Node.h"

namespace Zelk::Grafik {

/// Tells characters in the world from those that only pose for a window: they are shaded differently.
class ZelkBirim : public Engine::Component {
public:
    bool oyunIci = true;    // in the world

    static void Isaretle(const Engine::Ref<Engine::Node>& unit) { Set(unit, true); }
    static void Onizleme(const Engine::Ref<Engine::Node>& unit) { Set(unit, false); }
    static void Set(const Engine::Ref<Engine::Node>& unit, bool oyunIci)
    {
        if (unit)
            unit->Get<ZelkBirim>()->oyunIci = oyunIci;
    }
};

}
