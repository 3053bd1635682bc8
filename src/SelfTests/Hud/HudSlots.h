#pragma once

#include "SelfTests/Hud/SlotPixels.h"

namespace Zelk::Skills {
struct ZelkSkillSlot;
}
namespace Zelk::UI {
class ZelkW5HudBars;
class ZelkW5Slot;
}

namespace Zelk::SelfTests {

/// What looks at the first bar's icons in drawn frames.
class HudSlots : public Scenario {
protected:
    using Slot = Engine::Ref<UI::ZelkW5Slot>;
    using Picture = Engine::Picture;

    static constexpr float Exact = 6;      // mean distance of two pictures that a formula relates
    static constexpr float Visible = 8;    // that is seen
    static constexpr float Unchanged = 2;
    static float Distinct(float light) { return std::min(0.45f * light, 60.0f); }    // at a glance
    static float Ratio(float light, float plain) { return light / std::max(plain, 1.0f); }

    static UI::ZelkW5HudBars& Bars();
    Slot SlotAt(int32_t i) const;
    Routine Look(Slot slot, Picture& icon) const;                              // as it is drawn now
    Routine Look(Engine::Ref<Engine::Ui::Box> box, Picture& picture) const;    // the same of any other box
    Routine CheckUncovered(Slot slot, float most, std::string what);           // it has that many seconds for it
    Routine LookForCover(Slot slot, float most);

    struct Cover {
        bool IsClear = false;
        std::string Text;
    } cover;

private:
    static std::string CoversOf(const Slot& slot);
};

}
