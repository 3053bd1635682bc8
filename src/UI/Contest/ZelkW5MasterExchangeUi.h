/*
 * Lists the shop rows of the master kind in a grid, a page at a time, and asks for a confirmation
 * text before a purchase. Rows() fetches the list anew on each call, so page count and contents
 * follow the shop without a copy kept here. ClickSlot, ClickPage and ShowTip hand over to the same
 * handlers or grid the window itself works with, and the text getters read back what the labels
 * and the grid hold.
 */
#pragma once

#include "Features/Contest/ZelkRepute.h"
#include "UI/Contest/ExchangeShop.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

/// Goods for master contribution, thirty a page. The server opens it.
class ZelkW5MasterExchangeUi : public ZelkW5Feature<ZelkW5MasterExchangeUi> {
public:
    static constexpr Vec2 WinSize{330, 352};
    static constexpr int32_t PerPage = ExchangeGrid::Cells, Cols = ExchangeGrid::Columns;

    static bool Ready(const ZelkGameUi&);
    static std::vector<Repute::ReputeShopEntry> Rows() { return Repute::ZelkRepute::Shop(Repute::ReputeShopKind::Master); }
    static Markup Confirm(const Repute::ReputeShopEntry& entry);
    ZelkW5MasterExchangeUi();

    void Build() override;
    void Update() override { _repute.Now(); }
    void Destroyed() override;

    void OnRequested();
    void Redraw();
    void Page(bool next);
    void OnSlot(int32_t slot);
    void ShowTip(int32_t slot) { _grid->Hover(slot, true); }
    void Hide();
    bool PressEsc();
    void ClickSlot(int32_t slot) { OnSlot(slot); }
    void ClickPage(bool next) { Page(next); }

    int32_t PageIndex = 0;
    double OpenedAt = -1;
    bool Open() const;
    Ref<Box> WindowRect() const;
    // Uses _grid without a check, as ShowTip and TooltipFor do, so the grid has to exist before
    // any of them is called.
    Ref<Box> SlotRect(int32_t slot) const { return _grid->CellRect(slot); }
    std::optional<Repute::ReputeShopEntry> Entry(int32_t slot) const;
    // The lower bound of 1 keeps an empty shop at one page, so PageIndex 0 stays a valid page.
    static int32_t PageCount() { return std::max(1, Contest::PagesOf(Rows().size(), PerPage)); }
    int32_t IconCount() const;
    std::string ValueText() const { return ZelkW5Pieces::TextOf(_value); }
    std::string PageText() const { return ZelkW5Pieces::TextOf(_page); }
    std::string TooltipFor(int32_t slot) const { return _grid->TipText(slot); }
    // The test comes before the dereference because a slot without goods gives an empty optional;
    // its text is then "".
    std::string ConfirmText(int32_t slot) const { return Entry(slot) ? Confirm(*Entry(slot)).Shown() : ""; }

private:
    void Buy(const Repute::ReputeShopEntry& entry);
    void TellClosed();

    ZelkW5Follower<Repute::ZelkRepute> _repute;
    Ref<ZelkW5Window> _win;
    Ref<ExchangeGrid> _grid;
    Ref<Label> _value, _page;
    bool _serverKnows = false;    // that the panel is open
};

}
