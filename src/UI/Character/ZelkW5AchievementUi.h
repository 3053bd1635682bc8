/*
 * Declares the achievements window, whose layout half builds the boxes and whose other half opens,
 * draws and updates them. The public part drives the window and reports what is on screen as text,
 * boxes and flags; the private part holds the pieces those answers rest on. Achievements are known
 * by their ids, listed in _listed, and are drawn into pooled row views, so a view is not tied to
 * one achievement.
 */
#pragma once

#include "Features/Character/ZelkAchievements.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Pool.h"

#include <map>

namespace Zelk::UI {

// Held here through a Ref alone, so the name is enough; code that touches its members needs the
// full type.
class ZelkW5UiHox;

/// The achievements: an overview, a tab for each type, and the round button that tells of new ones.
class ZelkW5AchievementUi : public ZelkW5Feature<ZelkW5AchievementUi> {
public:
    using AchievementRow = Achievements::AchievementRow;

    // Both are negative, so neither can be taken for a type where one int32_t carries either.
    static constexpr int32_t AllTypes = -1, Locked = -2;    // beside the types 0 to 5
    static constexpr int32_t GuideData = 132441;

    ZelkW5AchievementUi();

    // ---- ZelkW5AchievementUi.Layout.cpp

    void Build() override;
    static std::string Caption(int32_t type);
    static std::shared_ptr<Sprite> TypeIcon(int32_t type);
    static std::shared_ptr<Sprite> TypeLabelRaw(int32_t type);
    static std::shared_ptr<Sprite> TypeLabel(int32_t type);
    static std::shared_ptr<Sprite> PointPic(int32_t points);

    // ---- ZelkW5AchievementUi.cpp

    static std::string Raw(int32_t id);
    static Markup Tx(int32_t id);

    bool Open() const;    // one that closes is closed
    void OpenWindow();
    void CloseWindow();
    // A window that is closing already counts as closed, so a second press during the closing
    // opens it again.
    void Toggle() { Open() ? CloseWindow() : OpenWindow(); }
    bool PressEsc();
    void ShowPage(int k);
    void ScrollTo(int32_t id);
    void Redraw();
    void ClickHint();
    void Update() override;

    int Page = 0;    // 0: the overview
    double OpenedAt = -1;
    Ref<Box> HintRect;
    Ref<ZelkW5UiHox> HintEffect;

    // What is shown.
    std::vector<std::string> RowsText() const;
    std::string PointsText() const;
    std::string RatingText() const;
    std::string BarText(int32_t type) const;
    std::vector<std::string> TabCaptions() const;
    Ref<Box> WindowRect() const;
    bool HintShown() const;
    Markup HintTip() const;
    std::string TipShown() const;
    bool GuideShown() const;
    std::string GuideText() const;
    ZelkW5GuideBalloon::Dir GuideDirection() const;
    Ref<Box> GuideRect() const;

private:
    struct TypeBar {
        Ref<ZelkW5Bar> bar;
        Ref<Label> count;
    };

    // _recentRows and _rows both pool this type, so DrawRow can fill a row of either.
    struct RowView {
        Ref<Box> rect, seal;
        Ref<Image> ground, icon, points;
        Ref<Label> name, description;
    };

    static constexpr float RowStep = 80, HintFromRight = 155, HintFromBottom = 130;

    void BuildOverview();
    void BuildBar(int32_t type, float x, float y, float width);
    void BuildHint();
    RowView MakeRow(const Ref<Box>& parent);
    void DressKit();

    // Hands the subscriptions back instead of storing them, so the caller decides how long they
    // live.
    std::vector<Base::Subscription> Join(Achievements::ZelkAchievements& module);
    void OnPage(int page);
    void DrawOverview(const Achievements::ZelkAchievements& module);
    void DrawRowsInSight();
    void DrawRow(RowView& view, int32_t id, size_t line);
    std::pair<Markup, Markup> Words(const AchievementRow& row) const;    // name and description
    void TickHint();
    void TickGuide();
    Ref<Box> GuideTarget() const;

    Ref<ZelkW5Window> _win;
    Ref<ZelkW5TabBar> _tabs;
    Ref<Box> _overview, _typePage, _list, _recent, _ring;
    Ref<Engine::Ui::ScrollView> _scroll;
    Ref<Label> _points, _rating, _recentTitle;
    Ref<Image> _recentRule;
    std::map<int32_t, TypeBar> _bars;
    ZelkW5Pool<RowView> _recentRows, _rows;               // of a list only those in sight are made
    std::vector<int32_t> _listed;                         // the ids on the page
    std::optional<std::pair<size_t, size_t>> _inSight;    // the first line, and how many
    ZelkW5Follower<Achievements::ZelkAchievements> _module;
    Base::Subscription _tabChange, _guideClosed;
    // _dirty starts true, so a fresh window counts as not yet drawn.
    bool _dirty = true, _guidePending = false, _effectTried = false;
};

}
