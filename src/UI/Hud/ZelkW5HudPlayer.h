#pragma once

#include "UI/Hud/HudPiece.h"

#include <array>
#include <string>

namespace Zelk::UI {

/// The player's frame: portrait, name, level, health and mana.
class ZelkW5HudPlayer : public HudPiece {
public:
    static inline Ref<ZelkW5HudPlayer> Instance;

    Ref<Box> BuildPlayer();
    void Refresh(bool instant);    // from the legacy HUD

    Ref<ZelkW5Bar> HpBar, MpBar;
    Ref<Box> ManaBarRect() const;
    std::string NameText() const;
    float HpFill() const;                                // -1 without the bar
    static std::string Spaced(std::string_view text);    // "1/2" as "1 / 2"

    // For tests.
    std::string HpText() const;
    std::string MpText() const;
    std::string LevelText() const;
    Ref<Image> HpFillImage() const;
    void TestPlayerHp(float v) { _testHp = v; }    // negative: the real one again

private:
    void BuildPortrait();
    void BuildVitals();
    void RefreshLevel();

    Ref<Box> _frame;
    Ref<Image> _portrait;
    Ref<Label> _level, _name;
    std::array<std::string, 2> _mirrored;    // the legacy texts of health and mana
    float _testHp = -1;
    int32_t _lastLevel = -1;
};

}
