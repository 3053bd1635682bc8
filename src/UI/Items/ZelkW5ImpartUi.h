#pragma once

#include "UI/Items/WorkPane.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Items {
class ZelkImpart;
}

namespace Zelk::UI {

class ZelkW5UiHox;

/// Two panes that an NPC opens: one turns equipment's refine level into a reel, the other gives a reel's level to equipment.
class ZelkW5ImpartUi : public ZelkW5Feature<ZelkW5ImpartUi> {
public:
    static constexpr Vec2 WinSize{413, 458};

    struct Pane : WorkPane {
        Ref<Label> tishi0, tishi1, caption;    // hint, cost (not when inheriting), description
        Ref<ZelkW5UiHox> fx;
    };

    ZelkW5ImpartUi();
    static bool Ready(const ZelkGameUi& ui);
    void Build() override;    // ZelkW5ImpartUi.Layout.cpp, as the next
    static bool ArtLoaded();

    void Show(int32_t panel);
    void Hide(Pane& pane);
    void Click(int32_t panel, std::string_view name);    // "ok", "bag", "close"
    void ClickOk(Pane& pane);
    bool Takes(const ZelkItemCell& cell, bool& own);
    bool HandleUse(ZelkItemCell& cell);
    void PutFromBag(int32_t panel, const Items::ItemPtr& item);
    void CellToBag(Pane& pane, int32_t x);
    bool ToBag(Pane& pane, int32_t x);
    void SetCost(std::string_view cost);
    void RefreshData(Pane& pane);
    void Sound(int32_t box);

    Pane& P(int32_t panel) { return panel == _inh.panel ? _inh : _imp; }
    Pane* TopPage();    // the open one that was opened last; null: none
    bool ImpartOpen() const { return _imp.Open(); }
    bool InheritOpen() const { return _inh.Open(); }
    double OpenedAt() const { return std::max(_imp.openedAt, _inh.openedAt); }
    Ref<Box> WindowRect(int32_t panel) { return P(panel).win; }
    const std::vector<Ref<ZelkItemCell>>& Cells(int32_t panel) { return P(panel).cells; }
    std::string Text(int32_t panel, int32_t i);    // 0: hint; 1: cost; else the description
    std::string CostText();
    int32_t EffectMissing = 0, LastSound = -1;

    void Update() override;
    void Destroyed() override;

private:
    void BuildImpart();
    void BuildInherit();
    void AddCell(Pane& pane, Vec2 at);
    void AddButton(const Pane& pane, const Ref<Box>& place, const char* click);
    void OnResult(int32_t panel, bool ok);
    Pane* PaneFor(const ZelkItemCell& cell);    // null: the click is not ours

    Pane _imp, _inh;
    ZelkW5Follower<Items::ZelkImpart> _m;
};

}
