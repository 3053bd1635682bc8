#pragma once

#include "Features/Trade/ZelkGifts.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

class ZelkItemCell;
class ZelkW5WindowDragAny;

/// The prize for being online, above the action bar: a panel with the prizes, or only a badge with the time that is left.
class ZelkW5OnlinePrizeUi final : public ZelkW5Feature<ZelkW5OnlinePrizeUi> {
public:
    static constexpr uint32_t TimeText = 11598, ClaimText = 18513;
    static constexpr float PanelW = 400, ItemH = 120, BarH = 69, ChestW = 51, ChestH = 49, BadgeD = 64, ArrowUpAngle = 180;
    static constexpr const char* CompactPref = "zelk.cevrimiciOdul.kompakt";
    static inline std::function<double()> ClockHook;

    ZelkW5OnlinePrizeUi();
    static bool Ready(const ZelkGameUi& ui);
    static bool ArtLoaded();
    static bool PreferCompact();
    static void SetPreferCompact(bool compact);
    void Build() override;
    void Update() override;

    // What is seen.
    bool ItemOpen() const;
    bool BarOpen() const;    // the badge
    bool Open() const { return ItemOpen() || BarOpen(); }
    bool ClaimActive() const { return Open() && SecondsLeft() <= 0; }
    bool BadgeGlowing() const;
    bool Moved() const;
    Ref<Box> ItemRect() const { return _item.Rect; }
    static bool Covers(const Engine::Rect& piece, const Box& space);    // of the HUD: the player has opened the prizes over it
    Ref<Box> ShownRect() const { return ItemOpen() ? _item.Rect : BarOpen() ? _badge : nullptr; }
    std::string TimeLabel() const;
    std::string ClaimLabel() const;
    Vec2 ChestSize() const;
    int32_t CellIcons() const;
    std::string CellView() const;
    std::pair<int32_t, int32_t> LayerIndex() const;    // its own among the canvas's children, and the chat's

    void OnTimer(int32_t minutes);
    void OpenTier(int32_t minutes, bool compact);
    void Swap(bool toBar);
    void DragBy(Vec2 by);
    void OnClosed();
    void Claim();
    void FirstOpen();
    void TestShowItem(int32_t minutes) { OpenTier(minutes, /*compact*/ false); }
    void TestTimer(int32_t minutes) { OnTimer(minutes); }
    void TestHide() { OnClosed(); }

private:
    struct Strip {
        Ref<Box> Rect;
        Ref<Image> Chest;
        Ref<Label> Time;
        Ref<ZelkW5Button> Claim;
        Ref<ZelkW5WindowDragAny> Drag;
    };

    Strip BuildStrip(bool withItems);
    void BuildCells();
    void BuildBadge();
    void ShowFace(bool compact);
    void Lower();
    void Place();
    void ShowTime();
    static double Clock();
    float SecondsLeft() const { return std::max(0.0f, float(_dueAt - Clock())); }

    ZelkW5Follower<Gifts::ZelkGifts> _gifts;
    Strip _item, _bar;    // the badge has taken the place of the second, which only lends it its chest
    Ref<Box> _badge;
    Ref<Label> _badgeTime;
    Ref<Image> _glow, _dot;
    std::vector<Ref<ZelkItemCell>> _cells;
    double _dueAt = 0;
    std::optional<std::pair<int32_t, bool>> _shownTime;    // the seconds left, and whether the prize is due
    int32_t _lastLevel = -1;
};

}
