#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <vector>

namespace Zelk::UI {

/// The legacy bag and equipment window. Not built yet.
class ZelkBagUi : public Engine::Component {
public:
    static Ref<ZelkBagUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkMainHud>&) { return {}; }

    Ref<Box> Bag, Equip;    // the two panels
    bool BagOpen() const { return false; }
    bool EquipOpen() const { return false; }
    void HideBag() {}

    std::vector<Ref<Box>> HitPanels() const { return SkinHitPanels ? SkinHitPanels() : std::vector<Ref<Box>>(); }
    std::function<std::vector<Ref<Box>>()> SkinHitPanels;    // of the window that draws it instead
};

}
