/*
 * Shows the bag in a new window while the legacy bag goes on doing the work. The bag page borrows
 * the legacy cells, the quest page has cells of its own, and the buttons raise the clicks of their
 * legacy counterparts. Tick drives it all: the window follows the legacy bag's open state, then
 * brings rows, money and slots up to date. Pages and bottom block must both be built before a tab
 * is shown, since showing one lays out both. The static Beside functions place other windows with
 * regard to the bag's left edge.
 */
#include "UI/Items/ZelkW5BagWin.h"

#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkWorkPanel.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Character/ZelkW5SkillWin.h"
#include "UI/Items/ZelkBagSplit.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5SlotGrid.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::UI {

using Items::ZelkInventory;
using ZelkUiText::T;
using ZelkW5Pieces::Caption;
using ZelkW5Ui::Capitals;
using ZelkW5Ui::TL;
namespace Panels = Items::ZelkPanels;
namespace Skin = ZelkW5Skin;

namespace {

const UiPart bagPart = OnWindows<ZelkW5BagWin>(ZelkW5Windows::Place::Bag);

constexpr const char* SplitControl = "BN_TRIM1";
// A row takes 30 + 6 = 36, so the three rows start at 0, 36 and 72. The last ends at 102, which
// leaves 14 above the buttons.
constexpr float ButtonsY = 116, RowPitch = ZelkW5BagWin::MoneyH + ZelkW5BagWin::MoneyGap;
const Color PointGold = Color::Of(246, 200, 0);

// The hidden legacy window can't be used, so its buttons' listeners are called directly.
bool Click(const Ref<ZelkBagUi>& legacy, const char* control)
{
    // Without the legacy bag or the control the result is false, which lets the caller take
    // another way.
    const Ref<Button> button = legacy && legacy->Bag ? legacy->Bag->Button(control) : nullptr;
    if (button)
        button->Clicked.Raise();
    return bool(button);
}

}

float ZelkW5BagWin::BtnH() { return Skin::ButtonHeight(Skin::Boy::M); }

float ZelkW5BagWin::HeightFor(int32_t rows, bool points)
{
    // The last row has no gap below it, hence the minus. Five rows with points give 112 + 270 - 4
    // + 14 + 116 = 508, plus the button height and the padding; without points it is 36 less.
    return GridTop + Pitch * float(rows) - Gap + BlockGap + (points ? ButtonsY : ButtonsY - RowPitch) + BtnH() + Skin::Pad;
}

std::unique_ptr<ZelkW5BagWin> ZelkW5BagWin::Build(ZelkW5Windows& host)
{
    return host.Ui ? Create(host.Scaled, host.Ui->Items, &host) : nullptr;
}

std::unique_ptr<ZelkW5BagWin> ZelkW5BagWin::Create(const Ref<Box>& parent, const Ref<ZelkBagUi>& legacy,
                                                   const Ref<ZelkW5Windows>& host)
{
    if (!parent || !legacy || !legacy->Bag)
        return nullptr;
    auto self = std::make_unique<ZelkW5BagWin>();
    self->_host = host;
    self->_legacy = legacy;
    self->Win = ZelkW5Window::Create(parent, "W5Canta", "W5.WIN.BAG", {W, HeightFor(5, true)});
    // Active only while it is built and dressed; the last step here turns it off again, and from
    // then on Tick decides.
    self->Win->MyNode().SetActive(true);
    self->PlaceRight();
    // The listener holds a bare pointer to the window, so the subscription is kept in a member and
    // must not outlive it.
    self->_screenChange = parent->Resized.Subscribe([bag = self.get()] { bag->PlaceRight(); });
    // Only the legacy bag is closed here. The next Tick sees that and closes this window too, so
    // the two can't disagree.
    self->Win->CloseRequest = [legacy] {
        if (legacy && !Click(legacy, "BN_CLOSE"))
            legacy->HideBag();
    };
    self->Win->Body->Stretch();
    self->BuildPages();
    self->BuildBottom();
    ZelkW5Windows::HideLegacy(&legacy->Bag->MyNode());
    self->ShowTab(0);
    self->WhenDressed([window = self.get()] { window->Dress(); });
    self->Win->MyNode().SetActive(false);
    return self;
}

void ZelkW5BagWin::BuildPages()
{
    Tabs = ZelkW5TabBar::Create(TL("Sekmeler", Win->Body, Pad, TabY, GridW, 40), {T("W5.WIN.BAG_TAB"), T("W5.WIN.QUEST_BAG")}, 40,
                                120);
    _tabChange = Tabs->Changed.Subscribe([this](int tab) { ShowTab(tab); });
    // The bool is also the index into _pages: 0 is the bag, 1 the quest items.
    for (const bool quest : {false, true}) {
        Page& page = _pages[quest];
        page.Grid = ZelkW5SlotGrid::Create(Win->Body, quest ? "GorevIzgara" : "Izgara", Pad, GridTop, Panels::BagWidth,
                                           Panels::BagHeight, SlotPx, Gap);
        for (int32_t y = 0; y < Panels::BagHeight; y++)
            for (int32_t x = 0; x < Panels::BagWidth; x++) {
                // Quest cells are built here and kept in QuestCells. Bag cells are the legacy
                // window's own, found by column and row; a place without one is skipped, so Places
                // can be shorter than the grid.
                const Ref<ZelkItemCell> cell =
                    quest ? QuestCells.emplace_back(ZelkItemCell::Build(Win->Body, Base::Format("G{0}_{1}", x, y), 0, 0, SlotPx,
                                                                        Panels::Special, x, y, _legacy, true))
                          : _legacy->FindCell(Panels::Bag, x, y);
                if (!cell)
                    continue;
                if (quest)
                    cell->MyNode().Add<ZelkW5QuestBagClick>();
                page.Places.push_back({page.Grid->AdoptCell(x, y, cell->Rect(), cell->icon, cell->count), cell});
                if (cell->locker)
                    cell->locker->SetColor({0, 0, 0, 0});    // the slot shows it
            }
    }
    SlotsAdopted = int32_t(_pages[0].Places.size());
}

void ZelkW5BagWin::BuildBottom()
{
    const Ref<ZelkW5Tooltip> tip = _host ? _host->Tip : nullptr;
    Bottom = TL("Alt", Win->Body, 0, 0, W, ButtonsY + BtnH());
    FreeRow = ZelkW5MoneyRow::Create(TL("Serbest", Bottom, Pad, 0, GridW, MoneyH), Capitals("W5.WIN.MONEY_FREE"), 120, tip);
    BoundRow =
        ZelkW5MoneyRow::Create(TL("Bagli", Bottom, Pad, RowPitch, GridW, MoneyH), Capitals("W5.WIN.MONEY_BOUND"), 120, tip);
    const Ref<Box> points = TL("Puan", Bottom, Pad, 2 * RowPitch, GridW, MoneyH);
    _pointPlate = ZelkW5Ui::Img(points, Color{0, 0, 0, 0.28f});
    _pointCap = Caption(ZelkW5Ui::R("Ad", points, {0, 0.5f}, {12, 0}, {160, 24}, {0, 0.5f}), Capitals("W5.WIN.POINTS"),
                        {.size = 14, .color = Skin::TextDim, .bold = true});
    _pointCap->SetCharacterSpacing(1);
    PointText = Caption(ZelkW5Ui::R("Deger", points, {1, 0.5f}, {-10, 0}, {160, 24}, {1, 0.5f}), "",
                        {.size = 16, .color = PointGold, .bold = true, .align = Align::MidlineRight});
    AddButton("warehouse", "W5.WIN.BAG_DEPOT", nullptr);
    AddButton(SplitControl, "W5.WIN.BAG_SPLIT", "W5.WIN.BAG_SPLIT_TIP");
    AddButton("BN_TRIM", "W5.WIN.BAG_SORT", nullptr);
    FitButtons();
}

// The lambdas keep the bare `control` and `tipKey` pointers, so callers must pass string literals
// or other text that lives as long as the button.
void ZelkW5BagWin::AddButton(const char* control, const char* labelKey, const char* tipKey)
{
    Buttons.push_back(Skin::Button(Bottom, std::string("Dugme_") + control, T(labelKey), Skin::Kademe::Ikincil, Skin::Boy::M,
                                   [legacy = _legacy, control] { Click(legacy, control); }));
    Buttons.back()->label->SetText(T(labelKey));
    if (tipKey && _host)
        ZelkW5TipOn::Add(Buttons.back()->Rect(), _host->Tip, [tipKey] { return std::string(T(tipKey)); });
}

void ZelkW5BagWin::FitButtons()
{
    const auto natural = [](const Ref<ZelkW5Button>& button) { return std::ceil(button->label->PreferredWidth()) + 32; };
    // Shares the room left in the row equally. The extra gap at the start makes up for the one
    // counted after the last button. With natural widths of 100, 110 and 120, spare is 436 - 354 =
    // 82, so each grows by about 27.3, and the widths of 412 plus two gaps fill the 428 of the
    // grid. A negative spare shrinks them, down to 40 each.
    float spare = GridW + BtnGap, x = Pad;
    for (const Ref<ZelkW5Button>& button : Buttons)
        spare -= natural(button) + BtnGap;
    for (const Ref<ZelkW5Button>& button : Buttons) {
        const float width = std::max(natural(button) + spare / float(Buttons.size()), 40.0f);
        ZelkW5Ui::PlaceTL(button->Rect(), x, ButtonsY, width, BtnH());
        x += width + BtnGap;
    }
}

ZelkW5BagWin::Page& ZelkW5BagWin::Shown() { return _pages[Tabs->Selected == 1]; }

void ZelkW5BagWin::ShowTab(int tab)
{
    _pages[0].Grid->MyNode().SetActive(tab == 0);
    _pages[1].Grid->MyNode().SetActive(tab == 1);
    // Forced, because the number of rows may be the same while the grid above the bottom block is
    // another.
    Layout(true);
}

int32_t ZelkW5BagWin::OpenRows(int32_t panel)
{
    // Until the panel flags are known, five rows are assumed, the same number Create sizes the
    // window for.
    const auto& inventory = ZelkInventory::Instance;
    if (!inventory || !inventory->PanelFlagsKnown)
        return 5;
    // Rounds up, so that a row opened in part is shown. At a width of 8, 41 open cells give (41 +
    // 7) / 8 = 6 rows; no open cells still give one row.
    return std::max(1, (inventory->OpenCells(panel) + Panels::Width(panel) - 1) / Panels::Width(panel));
}

void ZelkW5BagWin::Layout(bool force)
{
    // The bag's rows count for the quest page as well, so the window keeps its height when the tab
    // changes.
    const int32_t rows = OpenRows(Panels::Bag);
    // The new number is stored even when the layout is forced. RowsShown starts at -1, which no
    // result of OpenRows equals.
    if (std::exchange(RowsShown, rows) == rows && !force)
        return;
    ZelkW5Ui::PlaceTL(Bottom, 0, GridTop + Shown().Grid->ShowRows(rows) + BlockGap, W, ButtonsY + BtnH());
    Win->Rect()->SetSize({W, HeightFor(rows, true)});
    if (Win->IsOpen())
        PlaceRight();
}

void ZelkW5BagWin::PlaceRight()
{
    // Once the player has dragged the window, neither opening it nor a new screen size moves it
    // back.
    if (Win->Dragged)
        return;
    // Positions count from the parent's middle, and the pivot is the window's right edge. In a
    // parent 1920 wide with a safe edge of 20, that edge stands at 940.
    ZelkW5Ui::Place(Win->Rect(), Middle, {1, 0.5f}, {Win->Rect()->Parent()->Width() / 2 - ZelkW5Ui::Th().safeEdge, 0});
    ZelkW5WindowDrag::KeepInside(Win->Rect());
}

void ZelkW5BagWin::DressCellSlot(const Ref<ZelkW5Slot>& slot)
{
    Skin::DressSlot(slot);
    // The slot's own cdNum and key keep the look that DressSlot gave them; other labels get the
    // small outlined style in the corner.
    for (const Ref<Label>& text : slot->MyNode().All<Label>(true))
        if (text != slot->cdNum && text != slot->key) {
            Skin::Style(text, 13, {}, true)->SetAlign(Align::BottomRight);
            text->SetOutline(0.2f, {0, 0, 0});
        }
}

void ZelkW5BagWin::Dress()
{
    Skin::DressWindow(Win, "B");
    Skin::DressTabs(Tabs);
    for (const Page& page : _pages)
        std::ranges::for_each(page.Grid->Slots(), DressCellSlot);
    ZelkW5SkillWin::DressMoney(FreeRow);
    ZelkW5SkillWin::DressMoney(BoundRow);
    if (ZelkW5Windows::Instance)
        ZelkW5SkillWin::DressTip(ZelkW5Windows::Instance->Scaled);
    Skin::DressPanel(_pointPlate, true);
    Skin::Style(_pointCap, 14, Skin::TextDim, true)->SetCharacterSpacing(1);
    Skin::Style(PointText, 16, PointGold, true);
    DressButtons();
}

void ZelkW5BagWin::DressButtons()
{
    for (const Ref<ZelkW5Button>& button : Buttons) {
        const std::string label = button->label->Text();
        // Compared by the end of the name: "Dugme_BN_TRIM1" matches, while the sort button's
        // "Dugme_BN_TRIM" doesn't.
        const bool isLit = _splits && button->MyNode().Name.ends_with(SplitControl);    // a finger has no pointer that tells it
        Skin::DressButton(button, isLit ? Skin::Kademe::Birincil : Skin::Kademe::Ikincil, Skin::Boy::M);
        button->label->SetText(label);    // not in capitals
    }
    // The width of a label depends on its style, so the row is fitted only after all buttons are
    // dressed.
    FitButtons();
}

void ZelkW5BagWin::Tick()
{
    const bool open = _legacy && _legacy->BagOpen();
    // True only in the tick in which the bag opens. The exchange stands first so that _wasOpen is
    // updated in every tick, also when the bag is closed.
    if (!std::exchange(_wasOpen, open) && open) {
        Tabs->Select(0);
        ShowTab(0);
        PlaceRight();
    }
    // Runs after the reset to the first tab, which would otherwise undo it. While the bag is
    // closed PendingTab is left alone; once open, it is used up at -1, even if that tab is
    // selected already.
    if (const int32_t tab = open ? std::exchange(PendingTab, -1) : -1; tab >= 0 && tab != Tabs->Selected)
        Tabs->Select(tab);
    Win->Follow(open);
    Engine::Rest();
    if (!Win->IsOpen())
        return;
    Layout(false);
    // The buttons are dressed again only when split mode has changed since the last tick, to light
    // or dim the split button.
    if (std::exchange(_splits, ZelkBagSplit::Active) != ZelkBagSplit::Active)
        DressButtons();
    if (const auto& inventory = ZelkInventory::Instance) {
        FreeRow->Set(inventory->FreeMoney);
        BoundRow->Set(inventory->Money);
        PointText->SetText(std::to_string(std::max<int64_t>(Items::ZelkWorkPanel::MallPoints(), 0)));
    }
    // Asked once before the loop, so that all quest cells refresh in the same pass. Bag cells
    // aren't refreshed here.
    const bool refreshes = Tabs->Selected == 1 && _questItems.Due();
    for (Place& place : Shown().Places) {
        if (!place.Slot->MyNode().Active())
            continue;
        if (refreshes)
            place.Cell->Refresh();
        ShowState(place);
    }
}

void ZelkW5BagWin::ShowState(Place& place)
{
    const auto& inventory = ZelkInventory::Instance;
    const ZelkItemCell& cell = *place.Cell;
    const ItemPtr item = cell.Item();
    // While the panel flags are unknown, no cell is shown as locked.
    const bool locked = inventory && inventory->PanelFlagsKnown && inventory->IsCellLocked(cell.panel, cell.x, cell.y);
    place.Slot->ItemState(!item, item ? ZelkW5Slot::QualityOf(item->NameColor()) : std::nullopt, locked, false);
    if (item && ZelkInventory::IsOffered(*item)) {
        // Keeps the colour from the first tick of the offer. Later ticks find the icon already
        // grey, and value_or prevents that grey from replacing the kept colour.
        place.BeforeOffer = place.BeforeOffer.value_or(cell.icon->Color());
        // The exchange below also empties BeforeOffer, so the old colour is put back just once,
        // whether the offer ended or the item left the cell.
        cell.icon->SetColor({0.45f, 0.45f, 0.45f});
    } else if (const auto before = std::exchange(place.BeforeOffer, std::nullopt))
        cell.icon->SetColor(*before);
}

Ref<Box> ZelkW5BagWin::HitRect() const { return Win && Win->IsOpen() ? Win->Rect() : nullptr; }
Ref<ZelkW5Slot> ZelkW5BagWin::BagSlot(int32_t x, int32_t y) const { return _pages[0].Grid->At(x, y); }

// Gives the slot's box, not the cell's own, and an empty reference for a cell that is on neither
// page.
Ref<Box> ZelkW5BagWin::SlotOf(const Ref<ZelkItemCell>& cell) const
{
    for (const Page& page : _pages)
        for (const Place& place : page.Places)
            if (place.Cell == cell)
                return place.Slot->Rect();
    return {};
}

std::vector<std::string> ZelkW5BagWin::ButtonLabels() const
{
    std::vector<std::string> labels;
    for (const Ref<ZelkW5Button>& button : Buttons)
        labels.push_back(button->label->Text());
    return labels;
}

std::string ZelkW5BagWin::MoneyShown() const
{
    return Base::Format("serbest {0} bağlı {1} puan '{2}'", FreeRow->Shown(), BoundRow->Shown(), PointText->Text());
}

float ZelkW5BagWin::LeftEdge() const
{
    if (!Win || !Win->IsShown())
        return NAN;
    const Box& rect = *Win->Rect();
    // Subtracts the part of the scaled width that lies left of the pivot. With the pivot at the
    // right edge, a position of 940 and a width of 480, the result is 460 at scale 1 and 700 at
    // scale 0.5.
    return rect.Position().X - rect.Place().Pivot.X * rect.Width() * std::abs(rect.MyNode().Scale().X);
}

float ZelkW5BagWin::BesidePos(float width, float parentWidth, float bagLeft)
{
    // The window stays centred unless it would come nearer to the bag than PairGap. With a width
    // of 600 and the bag at 200, 300 > 188, so x is 188 - 300 = -112. If bagLeft is not a number,
    // the comparison is false and x is 0.
    const float x = width / 2 > bagLeft - PairGap ? bagLeft - PairGap - width / 2 : 0;
    // The parent's left edge has the last word: in a narrow parent the window may reach over the
    // bag rather than leave the screen on the left.
    return std::max(x, -parentWidth / 2 + ZelkW5Ui::Th().safeEdge + width / 2);
}

void ZelkW5BagWin::Beside(const Ref<ZelkW5Window>& window)
{
    if (window && !window->Dragged)
        Beside(window->Rect());
}

void ZelkW5BagWin::Beside(const Ref<Box>& rect)
{
    if (!rect || !rect->Parent())
        return;
    const ZelkW5BagWin* bagWin = ZelkW5Windows::Instance ? ZelkW5Windows::Instance->Find<ZelkW5BagWin>() : nullptr;
    // LeftEdge is measured in the bag's own parent, so unless ZelkW5Mobil is on, it only counts
    // for a box with the same parent.
    const bool sees = bagWin && (ZelkW5Mobil::On() || bagWin->Win->Rect()->Parent() == rect->Parent());
    const float bagLeft = sees ? bagWin->LeftEdge() : NAN;
    const float scale = ZelkW5Mobil::On() ? ZelkW5ScaleCap::CapOf(rect) : ZelkW5ScaleCap::RestScale(rect);    // as it will be
    float x = BesidePos(rect->Width() * scale, rect->Parent()->Width(), bagLeft), y = 0;
    if (ZelkW5Mobil::On()) {    // where it would be moved to else
        const Engine::Rect room = ZelkW5Mobil::PanelRoom(rect->Parent()->Area());
        x = std::max(x, room.X + rect->Width() * scale / 2);
        y = room.Center().Y;
    }
    // The x and y worked out above count from middle to middle, so a box with another pivot or
    // other anchors is changed to that first.
    if (const auto& place = rect->Place(); place.Pivot != Middle || place.AnchorMin != Middle || place.AnchorMax != Middle)
        ZelkW5Ui::Place(rect, Middle, Middle, {place.Position.X, 0});
    // Differences up to half a unit are ignored, so a box that already stands there isn't set
    // again at each call.
    if (std::abs(rect->Position().X - x) > 0.5f || std::abs(rect->Position().Y - y) > 0.5f) {
        rect->SetPosition({x, y});
        ZelkW5WindowDrag::KeepInside(rect);
    }
}

}
