#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Engine/Ui/Box.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Game {
class ZelkCombat;
class ZelkNpc;
}

namespace Zelk::UI {

class ZelkW5ReliveUi;

/// Bars over the monsters nearby, and the banner of a new level. In the legacy interface it also asks the dead where to come
/// back, and where the legacy HUD's dialogs are missing it stands in for them.
class ZelkCombatUi : public Engine::Component {
public:
    static constexpr Color HpColor{0.824f, 0.165f, 0.133f}, MpColor{0.173f, 0.388f, 0.847f}, ExpBarColor{0.902f, 0.753f, 0.235f},
        Back{0, 0, 0, 0.65f};
    static constexpr float ReliveLockSeconds = 10;

    static Ref<ZelkCombatUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);    // ZelkCombatUi.Layout.cpp

    /// A point of the camera's picture, else of the canvas', in the coordinates of a box.
    static std::optional<Vec2> ScreenToLocal(const Ref<Canvas>& canvas, const Ref<Engine::Camera>& cam, Vec2 screen,
                                             const Ref<Box>& target);
    static std::string N(float amount);

    Ref<Box> PlayerFrame, TargetFrame, SkillBar, RelivePanel;
    Ref<Button> SkillSlot0;
    std::string SkillSlotText;
    bool SkillIconShown = false;
    void OnSkillSlot0();

    Ref<Game::ZelkCombat> Combat() const;
    std::string BannerText() const;    // empty while there is none
    int32_t MonsterBars() const { return int32_t(_monsterBars.size()); }
    std::vector<Ref<Box>> HitPanels() const;

    // Of whichever panel asks the dead.
    static Ref<ZelkW5ReliveUi> W5();
    Ref<Button> ReliveSpotButton() const;
    Ref<Button> ReliveCityButton() const;
    Ref<Button> ReliveHereButton() const;
    bool ReliveOpen() const;
    bool ReliveUnlocked() const;
    float ReliveLockLeft() const;
    std::string ReliveStatus() const;

    static constexpr int Order = 100;    // the camera has moved
    void LateUpdate() override;

private:
    static constexpr float BannerAbove = 210;    // the middle

    struct Gauge {
        Ref<Box> Fill;
        Ref<Label> Text;

        void Show(float share, std::string_view text) const;
    };
    struct MonsterBar {
        Ref<Box> Bar, Fill;
        int64_t SeenIn = 0;    // frame
    };

    static Gauge Bar(const Ref<Box>& parent, std::string_view label, float y, const Color& color);
    void BuildFrames(const Ref<Box>& root);
    void BuildSkillBar(const Ref<Box>& root);
    void BuildRelivePanel(const Ref<Box>& root);
    MonsterBar AddMonsterBar(uint32_t crid) const;

    void ShowBanner(bool on);
    void PlaceBanner();
    void OnLevelUp(int32_t level);
    void OnDied();
    void OnRelived() { RelivePanel->SetActive(false); }
    void ShowFallback(const Game::ZelkCombat& combat);
    void ShowNormalAttack(const Game::ZelkCombat& combat);
    void ShowRelivePanel(const Game::ZelkCombat& combat);
    void ShowMonsterBars();

    Ref<ZelkGameClient> _client;
    Ref<Canvas> _canvas;
    Ref<Box> _monsters, _expBar, _ribbon;
    Ref<Label> _name, _targetName, _banner, _reliveStatus, _skillName;
    Ref<Image> _skillIcon;
    Gauge _hp, _mp, _targetHp, _exp;
    std::array<Ref<Button>, 3> _relive;    // at the spot, in the city, here
    std::unordered_map<uint32_t, MonsterBar> _monsterBars;
    double _bannerUntil = 0, _diedAt = 0;
    bool _subscribed = false;
};

}
