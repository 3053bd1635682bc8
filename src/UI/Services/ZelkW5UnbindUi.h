/*
 * Joins a WorkPane, which holds the cells and the open state, to a follower of the unbinding
 * module. Most small methods just read the pane, so the window keeps no second copy of its state.
 */
#pragma once

#include "UI/Items/WorkPane.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Items {
class ZelkUnbind;
}

namespace Zelk::UI {

/// Six cells for bound items, and what it costs to free them. An NPC opens it.
class ZelkW5UnbindUi : public ZelkW5Feature<ZelkW5UnbindUi> {
public:
    static constexpr Vec2 Win{372, 378};

    ZelkW5UnbindUi();
    static bool Ready(const ZelkGameUi& ui);
    void Build() override;

    void Show();
    // Passed on to the module, which can thus tell the close button from other ways of closing.
    void Hide(bool closeButton);
    void Click(std::string_view name);    // "unbind", "bag", "close"
    void Redraw();
    bool Takes(const ZelkItemCell& cell) const { return _pane.Takes(cell); }
    bool HandleUse(ZelkItemCell& cell);

    bool Open() const { return _pane.Open(); }
    double OpenedAt() const { return _pane.openedAt; }
    Ref<Box> WindowRect() const { return _pane.win; }
    const std::vector<Ref<ZelkItemCell>>& Cells() const { return _pane.cells; }
    std::string CostText() const;
    std::string IntroText() const;
    static bool ArtLoaded();

    void Update() override;
    // Closes an open window properly, so the module learns of it even when the object goes away.
    void Destroyed() override { Hide(false); }

private:
    WorkPane _pane;
    Ref<Label> _cost, _intro;
    ZelkW5Follower<Items::ZelkUnbind> _m;
};

}
