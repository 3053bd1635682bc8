#pragma once

#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/Kit/ZelkPanelWindowKit.h"

namespace Zelk::Ztl {
class ZelkPanelService;
}

namespace Zelk::UI {

class ZelkItemCell;
class ZelkW5UiHox;

/// A legacy window with a captioned slot for each cell of a ZelkPanelService. A right click in the bag puts an item in, one on
/// a slot takes it back.
class ZelkSlotWindow : public ZelkLegacyWindow {
public:
    virtual void ShowWindow();    // with the bag
    void CloseWindow() override;
    virtual void Redraw();
    void Dirty() { MarkDirty(); }
    void CellClicked(int32_t x, bool left);
    bool Takes(const ZelkItemCell& cell) const;
    static void Say(std::string_view text);    // in the chat box

    void LateUpdate() override;

protected:
    static constexpr Color ValueColor{0.62f, 0.84f, 1, 1};

    virtual Ztl::ZelkPanelService* Service() const = 0;    // null while there is none
    void Refresh() override { Redraw(); }

    void BuildFrame(std::string_view title);    // into the panel: title, close button and body
    void AddSlot(float x, std::string_view caption);
    Ref<Button> AddAction(std::string_view caption, float x, std::function<void()> action);    // x from the middle

    Ref<ZelkBagUi> _bag;
    Ref<Box> _body;
    Ref<Button> _close;
    Ref<ZelkW5UiHox> _effect;

private:
    std::vector<ZelkPanelWindowKit::SlotView> _slots;
    Vec2 _home;    // where the panel stands while the bag leaves room
};

}
