#pragma once

#include "SelfTests/Hud/HudSlots.h"

namespace Zelk::SelfTests {

/// The first shortcut's icon tells whether its skill can be used: by brightness, or with "-zelkBeceriDurumOrijinal" by colours over
/// it. First comes what it is measured by: nothing darkens the bar, and an icon is drawn as bright as it is.
class HudSlotLightTest final : public HudSlots {
    Routine Steps() override;
    Routine CheckPlace();
    Routine CheckEmptySlot();
    Routine FreeIcon();
    Routine SideBySide();
    Routine Ready();

    // How each state looks: HudSlotLightTest.States.cpp
    Routine Modern();
    Routine PlainIcon();
    void CheckReady();
    Routine ModernStates();
    Routine FarAndTired();
    Routine ModernCooldown(float left, std::string name);
    Routine NotTheOldLook();
    Routine Layers();
    Routine LayeredState(int32_t mode, std::string name, std::string picture);
    Routine LayeredCooldown(float left, std::string name);
    Routine EndOfCooldown();

    Routine Cooling(float left);    // what is left of it; then _icon is as it is seen
    Routine Force(int32_t mode);    // a state without its cause; the same

    Slot _slot;
    Skills::ZelkSkillSlot* _skill = nullptr;
    float _freeLight = -1;            // of the icon elsewhere
    Picture _ready, _plain, _icon;    // of a ready skill; without any layer; as it is seen now
    SlotPixels::Seen _seen;           // of _ready
    std::vector<std::string> _rows;
};

}
