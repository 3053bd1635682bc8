#pragma once

#include "UI/Activity/ZelkW5ActivityServerTimes.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Systems {
class ZelkSystemSet;
}

namespace Zelk::UI {

class ZelkW5UiHox;

/// Round reminders above the shortcuts: an activity begins, or the server has a tip. A click tells more, and may take the player there.
class ZelkW5ActivityTipUi : public ZelkW5Feature<ZelkW5ActivityTipUi> {
public:
    static constexpr size_t MaxIcons = 8;
    static constexpr int32_t PrisonScene = 5, CarryPrice = 2500;
    static constexpr float RefH = 1080;
    static constexpr Vec2 SpecialTipFx{30, 27};

    /// Texts by id; -1: none.
    struct Tip {
        int32_t Id, Type, Icon, Tooltip;
        int32_t TimeType;    // seconds that its icon stays; below 1: until it is clicked
        int32_t Text1, Text1Type, Text2, Text2Type;
        std::array<int32_t, 8> Texts;
        int32_t Scene, X, Z;
    };
    struct Icon {
        Tip tip;
        int32_t activity;    // -1: a tip of the server
        double born;
        Ref<Box> rect;
        Ref<Image> pic, ring;
        Ref<ZelkW5UiHox> fx;
    };

    ZelkW5ActivityTipUi();
    static const Tip* TipOf(int32_t id);    // null: none

    // For tests.
    static inline float TimeScale = 1;
    static inline std::function<Base::DateTime()> NowHook;
    static inline std::function<int32_t()> LevelHook, SceneHook;
    static inline std::function<void(int32_t scene, int32_t x, int32_t z)> TransportHook;

    std::vector<Icon> Icons;
    std::optional<Tip> PopTip;
    int32_t PopActivity = -1;
    Ref<Box> PopRect;
    Ref<Button> PopClose, JoinButton;
    std::string LastWarning;
    double OpenedAt = -1;

    bool PopOpen() const;
    bool JoinShown() const;
    std::string PopText() const;
    size_t PendingCount() const { return _pending.size(); }
    int32_t PopAwardIcons() const { return _awards.Shown(); }
    size_t PopExpStars() const;
    int32_t PopOriginalPictures() const;    // words that are legacy pictures; there should be none
    std::string PopCaptionWords() const { return ZelkW5ActivityUi::CaptionWordsOf({PopRect}); }
    std::vector<Ref<Box>> HitRects() const;

    void Rebuild();    // what is still to begin today
    void Tick();
    void AddTip(int32_t tipId, int32_t activityId);
    void ClickIcon(Icon icon);
    void ShowPopup(const Tip& tip, int32_t activityId);
    void ClickJoin();
    bool PressEsc();

    void Build() override;
    void Update() override;

private:
    static Base::DateTime Now();
    int32_t Level() const;
    void TakeDay();    // as Rebuild, but with what begins in this very minute
    void Remind();     // of what begins now, once a minute
    void BuildPopup();
    void Place();
    void Remove(const Ref<Box>& icon);
    void Teleport(const Tip& tip);
    void OnSpecialTip(int32_t id) { AddTip(id, -1); }

    ZelkW5Follower<Systems::ZelkSystemSet> _systems;
    Ref<Box> _layer, _content;
    Ref<Label> _text;
    std::array<Ref<Box>, 2> _stars;    // money, experience
    ZelkW5ActivityUi::AwardCells _awards;
    std::vector<Activity::ActivityRow> _pending;
    ZelkW5ActivityServerTimes::InfoPtr _season;            // that the pending ones were made for
    std::optional<std::pair<int32_t, int32_t>> _levels;    // of the latest activity that has both limits
    int32_t _day = 0, _lastMinute = -1;
    bool _wasInWorld = false;
};

}
