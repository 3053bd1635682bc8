#pragma once

#include "Features/Trade/ZelkGifts.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

class ZelkItemCell;

/// The prize for being online, above the action bar: a panel with the prizes, or only a badge with the time that is left.
class ZelkW5OnlinePrizeUi final : public ZelkW5Feature<ZelkW5OnlinePrizeUi> {
public:
    static constexpr uint32_t TimeText = 11598, ClaimText = 18513;
    static constexpr float PanelW = 400, ItemH = 120, BadgeD = 64;
    static constexpr const char* CompactPref = "zelk.cevrimiciOdul.kompakt";
    static inline std::function<float()> ClockHook;

    ZelkW5OnlinePrizeUi();
    static bool Ready(const ZelkGameUi& ui);
    void Build() override;
    void Update() override;

    bool ItemOpen() const;
    bool BarOpen() const;    // the badge
    bool Open() const { return ItemOpen() || BarOpen(); }
    bool ClaimActive() const { return Open() && SecondsLeft() <= 0; }
    Ref<Box> ShownRect() const { return ItemOpen() ? _panel : _badge; }
    std::string TimeLabel() const;
    std::string CellView() const;
    void OnTimer(int32_t minutes) { OpenTier(minutes, !ItemOpen()); }
    void OpenTier(int32_t minutes, bool compact);
    void Swap(bool toBar);
    void OnClosed();
    void Claim();
    void FirstOpen();

private:
    void BuildPanel();
    void BuildBadge();
    void ShowFace(bool compact);
    void Place();
    void ShowTime();
    static float Clock();
    float SecondsLeft() const { return std::max(0.0f, _dueAt - Clock()); }

    ZelkW5Follower<Gifts::ZelkGifts> _gifts;
    Ref<Box> _panel, _badge;
    Ref<Label> _panelTime, _badgeTime;
    Ref<Image> _glow, _dot;
    Ref<ZelkW5Button> _claim;
    std::vector<Ref<ZelkItemCell>> _cells;
    std::optional<Vec2> _placedAt;    // a face that stands elsewhere was dragged
    float _dueAt = 0;
    int32_t _lastLevel = -1;
};

}
