#pragma once

#include "UI/Hud/HudPiece.h"

#include <array>
#include <string>

namespace Zelk::UI {

/// The two bars of shortcuts, and the strip of experience on the first.
class ZelkW5HudBars : public HudPiece {
public:
    static inline Ref<ZelkW5HudBars> Instance;
    static constexpr int32_t SlotCount = 10;

    Ref<Box> BuildActionBar();
    Ref<Box> BuildBar2();
    void Refresh(bool instant);    // from the legacy HUD
    void UpdateSlots();
    void UpdateBar2();

    bool ExpPercentShown = false;
    void SetBar2Open(bool open);
    void PutBar2Away();    // with its arrow: phones have no room for it
    std::string ExpTip() const;
    static int32_t Mods();                      // the modifier keys that are held
    Ref<ZelkW5Slot> SlotAt(int32_t i) const;    // of the first bar

    // For tests.
    int32_t SlotsAdopted = 0;
    std::string ExpText() const;
    float ExpFill() const;                     // -1 without the bar
    std::string SlotState(int32_t i) const;    // in words: "hazır", "bekleme 4", "MP yok"
    std::string Bar2SlotState(int32_t i) const;
    std::string Bar2State(int32_t i) const;
    Ref<Box> Bar2SlotRect(int32_t i) const;
    bool SlotFar(int32_t i) const;
    int32_t SlotCooldownShown() const;
    struct TopLine {
        bool Ok = false;    // the glow lies below the strip of experience, the light above it
        int32_t Glow = -1, Light = -1, Strip = -1;
        float StripTop = 0, StripHeight = 0, LineInset = 0;
    };
    TopLine BarTopLine() const;
    void TestSlotState(int32_t i, int32_t mode);    // 1 no mana, 2 dead, 3 far, 4 common cooldown, 5 far and no mana
    void TestBar2State(int32_t i, int32_t mode);
    void TestPointer(int32_t i, bool over, bool down);

private:
    struct SlotLook;
    void BuildExperience(const Ref<Box>& plate);
    void AdoptSlot(int32_t index);

    Ref<Box> _barPlate, _barGlow, _barLight, _xpStrip, _bar2, _bar2Arrow;
    Ref<Label> _xp;
    Ref<ZelkW5Bar> _xpBar;
    std::array<Ref<ZelkW5Slot>, SlotCount> _slots, _slots2;
    std::array<bool, SlotCount> _lastFar{};
    std::array<int32_t, SlotCount> _testSlot{}, _testSlot2{};
};

}
