#pragma once

#include "UI/Season/ZelkW5TierCell.h"

namespace Zelk::Talvor {
class ZelkTalvorSeason;
}

namespace Zelk::UI {

/// The season card as a strip that scrolls: a column for each tier, with one reward or, where there is a pass, two.
/// Columns that are out of sight are switched off.
class ZelkW5TierLane : public Engine::Component {
public:
    static constexpr float CellH = ZelkW5TierCell::FullHeight, Pad = 18;
    static constexpr float NodeY = 246, Node = 30, NodeCur = 40;
    static constexpr float PNodeY = 174, PCellH = 142, PFreeY = 6, PPlatY = 200;    // with a pass
    static constexpr int Order = 110;                                               // the strip has moved by now

    static Ref<ZelkW5TierLane> Build(const Ref<Box>& parent, float x, float y, float w, float h,
                                     const Ref<ZelkW5TalvorSeasonUi>& host);

    Ref<Engine::Ui::ScrollView> Scroll;
    std::vector<Ref<ZelkW5TierCell>> Cells, PlatCells;

    void SetMode(bool plat, float h);
    void EnsureColumns(int32_t n);
    void Sync(const Talvor::ZelkTalvorSeason* m, int64_t now);

    struct Range {
        int32_t First = 0, Last = 0;
        bool operator==(const Range&) const = default;
    };
    Range VisibleRange() const;    // the tiers whose middles are seen
    void ScrollToTier(int32_t tier, bool instant = true);
    void Step(int32_t columns);
    void ClickPrev();
    void ClickNext();

    Ref<ZelkW5TierCell> Cell(int32_t tier) const;
    Ref<ZelkW5TierCell> PlatCell(int32_t tier) const;
    int32_t Columns() const { return int32_t(Cells.size()); }
    bool PlatRow() const { return _plat && !PlatCells.empty(); }
    bool CurtainShown() const;
    std::string CurtainText() const;
    float NY() const { return _plat ? PNodeY : NodeY; }
    float FillX() const;
    float ScrollX() const;

    void LateUpdate() override { ShowNearColumns(); }

private:
    struct Diamond {
        Ref<Box> Rect;
        Ref<Image> Rim, Inside;
        Ref<Label> Number;
    };

    static float ColW() { return ZelkW5TierCell::Width() + 12; }
    static float Middle(int32_t tier) { return Pad + ColW() * (float(tier) - 0.5f); }
    void BuildView(float w, float h);
    void BuildCurtain(float w);
    void AddColumn(int32_t tier);
    void PaintNode(int32_t tier, int32_t reached) const;
    void ShowCurtain(const Talvor::ZelkTalvorSeason& m) const;
    void ScrollTo(float x);
    void ShowNearColumns();

    Ref<ZelkW5TalvorSeasonUi> _host;
    Ref<Box> _view, _content, _bar, _fill, _curtain;
    Ref<Label> _curtainTitle, _curtainBody;
    Ref<ZelkW5Button> _prev, _next;
    std::vector<Diamond> _nodes;
    bool _plat = false;
    Range _near;    // the columns that are switched on
};

}
