#pragma once

#include "Features/Items/ZelkBoxSpin.h"
#include "UI/W5Kit/ZelkW5F2ItemCell.h"

#include <vector>

namespace Zelk::UI {

class ZelkW5FeatureBase;

/// What the chest and the lottery share: a window over a curtain, with a ring of cells that a light runs round.
class PrizeWheel {
public:
    std::function<double()> Clock;    // seconds, for the spins

    bool Shown() const;
    Ref<Box> Layer() const { return _layer; }
    Ref<Box> WindowRect() const;
    const ZelkW5F2ItemCell& RingCell(size_t i) const { return _ring.at(i); }
    int32_t RingItem(size_t i) const { return RingCell(i).ItemId; }
    bool RingMarked(size_t i) const { return RingCell(i).Marked(); }
    const ZelkW5F2ItemCell& CentreCell() const { return _centre; }
    int32_t CentreItem() const { return _centre.ItemId; }
    bool CentreMarked() const { return _centre.Marked(); }

protected:
    PrizeWheel();
    void BuildWindow(ZelkW5FeatureBase& feature, std::string_view name, Vec2 size);    // hidden
    Ref<ZelkW5Button> AddButton(std::string_view name, std::string_view textKey, std::function<void()> click) const;
    static void ShareAPlace(const std::vector<Ref<ZelkW5Button>>& buttons, Vec2 topCentre, float leastWidth);
    static void SetButton(const Ref<ZelkW5Button>& button, bool shown, bool enabled = true);
    static bool StopKeyDown();    // not while the player types or is asked something

    void Present();
    void Light(int32_t cell, const Color& color);    // that one alone; -1: none
    bool Turn(Items::ZelkBoxSpin& spin);             // true when it has landed

    Ref<Box> _layer;
    Ref<ZelkUiWindow> _w;
    Ref<Button> _close;
    std::vector<ZelkW5F2ItemCell> _ring;
    ZelkW5F2ItemCell _centre;
    double _openedAt = -1;
};

}
