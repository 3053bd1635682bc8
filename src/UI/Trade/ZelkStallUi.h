#pragma once

#include "Features/Trade/ZelkStall.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/Trade/GoodsCell.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

class ZelkStallCell : public GoodsCell {
public:
    std::optional<Economy::ZelkStallGood> good;

    /// The second click of a double click would buy what has moved up.
    void PointerClicked(PointerEvent& e) override
    {
        if (e.Clicks < 2)
            GoodsCell::PointerClicked(e);
    }
};

/// The legacy window of another player's stall. A click buys.
class ZelkStallUi : public ZelkLegacyWindow {
public:
    static constexpr float Cell = 46;

    ZelkStallUi();
    static Ref<ZelkStallUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag);
    static std::string Price(int64_t copper, const std::array<const char*, 3>& coins = {"{0} altın", "{0} gümüş", "{0} bakır"});
    static void Say(const std::string& text);    // in the chat

    std::vector<Ref<ZelkStallCell>> Cells;
    int32_t Shown = 0;

    void Buy(const Economy::ZelkStallGood& good);
    void CloseWindow() override;
    void Update() override;

protected:
    void Refresh() override;

private:
    void ShowTip(const ZelkStallCell& cell, bool on);

    Ref<ZelkBagUi> _bag;
    ZelkW5Follower<Economy::ZelkStall> _stall;
    Ref<ZelkW5Tooltip> _tip;
    double _soldAt = -1;    // then the other goods moved up
};

}
