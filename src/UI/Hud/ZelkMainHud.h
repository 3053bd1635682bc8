#pragma once

#include <array>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Game {
class ZelkCombat;
}

namespace Zelk::UI {

class ZelkBuffStrip;
class ZelkQuestTrace;
class ZelkRadarView;
class ZelkUiBar;

/// The legacy interface around the world: five dialogs, filled with what the game knows. It goes on working below ZelkW5Hud,
/// which borrows its controls and reads its values.
class ZelkMainHud : public Engine::Component {
public:
    static constexpr const char* WinResource = "ZelkUI/Win/";
    static constexpr std::array LevelSlots{"NUI_PIC_LEVEL_T1", "NUI_PIC_LEVEL_T2", "NUI_PIC_LEVEL_T3", "NUI_PIC_LEVEL_M1",
                                           "NUI_PIC_LEVEL_M2"};

    // Building: ZelkMainHud.Layout.cpp
    static Ref<ZelkMainHud> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);    // unset without the layouts
    static Ref<ZelkUiWindow> Place(const Ref<Box>& root, std::string_view layout, float x, float y, float dx, float dy);
    static inline bool Active = false;    // there is one

    // Any of them may be missing.
    Ref<ZelkUiWindow> PlayerState, Radar, QuickBar, Target, ActivityTips;
    Ref<ZelkRadarView> RadarView;
    Ref<ZelkBuffStrip> Buffs;
    Ref<ZelkQuestTrace> QuestTrace;

    // What it shows: ZelkMainHud.cpp
    const std::string& NameText() const;
    const std::string& HpText() const;
    const std::string& MpText() const;
    const std::string& MapText() const;
    const std::string& CoordText() const;
    std::string TargetText() const;
    std::shared_ptr<Sprite> QuickIcon(int32_t i) const;
    float ExpFraction = 0;     // of the level
    int32_t LevelShown = 0;    // -1: shown anew
    int32_t TargetToggles = 0;

    void UpdateTarget(const Ref<Game::ZelkCombat>& combat);
    void RefreshQuickBar();
    void SetPortrait(int32_t profession);
    void SetLevel(int32_t level);
    int32_t SelfProfession() const;
    std::string MapDisplayName() const;
    /// Shows these values from now on, whatever the game does.
    void Preview(std::string_view name, int32_t profession, int32_t level, float hp, float maxHp, float mp, float maxMp,
                 float expFrac, std::string_view map, Vec2 pos, std::string_view radarMap);

    std::vector<Ref<Box>> HitPanels() const;
    std::function<std::vector<Ref<Box>>()> SkinHitPanels;    // of the HUD that is drawn in its place

    // Names: ZelkMainHud.Names.cpp
    static std::string SceneName(int32_t scene, const std::string& otherwise);
    static std::string PortraitName(int32_t profession);    // of the picture in ZelkUI/Portrait; empty: there is none

    void LateUpdate() override;
    void Destroyed() override { Active = false; }

private:
    struct Gauge {
        Ref<ZelkUiBar> Bar;
        Ref<Label> Text;
        std::optional<Vec2> Shown = {};    // value and maximum

        void Show(float value, float most);
    };
    struct QuickSlot {
        Ref<Image> Icon;
        Ref<Box> Shade;    // of its cooldown
    };

    void WirePlayer();
    void WireRadar();
    void WireQuickBar();
    void WireQuickSlot(int32_t index);
    void WireTarget();
    void MoveDebugText(float raiseHint) const;
    void PressQuickSlot(int32_t index) const;

    void ShowWindows(bool inWorld);
    void RefreshValues();
    void ShowExperience(const Game::ZelkCombat& combat);
    void ShowExpFraction(float fraction);
    void ShowPosition(Vec2 position);

    Ref<ZelkGameClient> _client;
    Ref<Label> _name, _map, _coord, _exp, _targetName;
    Gauge _hp, _mp;
    std::array<Ref<ZelkUiBar>, 10> _expBars;
    std::array<std::shared_ptr<Sprite>, 10> _digits;
    std::array<QuickSlot, 10> _quick;

    double _next = 0;
    bool _debugMoved = false;
    std::string _previewMap;
    Vec2 _previewPos;

    // What the texts were made from: they are made anew only when that changes.
    int32_t _profession = -1;
    std::tuple<int32_t, int64_t, bool> _expShown{-1, -1, false};
    std::pair<int32_t, std::string> _mapShown{-1, ""};
    std::pair<std::string, int32_t> _targetShown{"", -1};
};

}
