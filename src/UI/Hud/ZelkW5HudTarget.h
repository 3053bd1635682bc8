/*
 * Declares the HUD piece that shows the current target, with its health, name, level, portrait and
 * rank ornaments. BuildTarget makes the boxes and UpdateTarget refreshes them; until the frame
 * exists, an update does nothing. The private fields starting with _t hold the parts of the frame
 * and what was last written to them.
 */
#pragma once

#include "UI/Hud/HudPiece.h"

#include <memory>
#include <optional>
#include <string>

namespace Zelk::Engine::Ui {
class RawImage;
}

namespace Zelk::Game {
class ZelkNpc;
}

namespace Zelk::UI {

/// The frame of the target.
class ZelkW5HudTarget : public HudPiece {
public:
    static inline Ref<ZelkW5HudTarget> Instance;
    // How many levels above the player a fought unit must be at least for the skull.
    static constexpr int32_t SkullLevelGap = 10;

    Ref<Box> BuildTarget();
    void UpdateTarget();

    static float NpcHpFill(const Ref<Game::ZelkNpc>& npc);
    static bool HostileRing(const Ref<Game::ZelkNpc>& npc, uint32_t ownId);
    static std::string NpcName(std::string_view name);
    static const std::shared_ptr<Sprite>& Wing(int32_t blades);
    static const std::shared_ptr<Sprite>& PortraitFill();

    // For tests.
    int32_t TargetRank = -1;
    bool TargetShown() const;
    std::string TargetText() const;
    std::string TargetLevelText() const;
    std::string TargetPercentText() const;
    float TargetFill() const;
    bool TargetSkullShown() const;
    bool TargetRedRingShown() const;
    bool TargetCrestShown() const;
    bool TargetMpShown() const;
    bool TargetGhostShown() const;
    std::string TargetOrnament() const;
    std::string TargetPortraitContent() const;
    // While set, these two replace the computed rank and skull; unset, the target decides.
    std::optional<int32_t> TestRank;
    std::optional<bool> TestSkull;

private:
    void BuildPortrait(const Ref<Box>& ring);
    void ShowLegacyTarget(bool changed);
    void ShowTargetUnit(const Ref<Game::ZelkNpc>& npc, bool changed);
    void ShowTargetMarks(const Ref<Game::ZelkNpc>& fought, bool friendly);
    void SetTargetHp(float share, bool instant);
    void NpcPortrait(uint32_t excelId, bool capable);

    Ref<Box> _target, _tWings, _tBigWings, _tUpperWings, _tDragon, _tCrest, _tSkull, _tRedRing, _tNpcMask, _tNpcSil;
    Ref<Label> _tName, _tLevel, _tPct;
    Ref<ZelkW5Bar> _tHpBar, _tMpBar;
    Ref<Image> _tIcon;
    Ref<Engine::Ui::RawImage> _tNpcPic;
    uint32_t _tNpcPicId = 0;
    // Null while the frame is hidden and also while the old window supplies the values.
    Ref<Game::ZelkNpc> _tWas;
    std::string _tNameWas;
    int32_t _tPctWas = -1;
};

}
