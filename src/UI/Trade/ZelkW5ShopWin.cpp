/*
 * Puts a new window around the existing shop, which goes on holding the state, the cells and the
 * selling logic. Create moves the legacy grids and repair bar into the new window and links the
 * tabs with the legacy page in both directions. From then on Tick copies the state over: it
 * follows whether the shop is open, lays out the repair bar when its rows change, and colours the
 * cells. The skin arrives separately through Dress, and until then Tick leaves cells and mode
 * buttons alone.
 */
#include "UI/Trade/ZelkW5ShopWin.h"

#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Trade/ZelkRepairBar.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Items::ZelkInventory;
using ZelkUiText::T;
using ZelkW5Ui::PlaceTL;
namespace Skin = ZelkW5Skin;

const UiPart shopPart = OnWindows<ZelkW5ShopWin>(ZelkW5Windows::Place::Shop);

/// On phones, a finger tells the rows of the repair bar apart.
static float BarPitch() { return ZelkW5ShopWin::BtnH + (ZelkW5Mobil::On() ? 14 : ZelkW5ShopWin::Gap); }

float ZelkW5ShopWin::HeightFor(bool pages, int32_t barRows)
{
    // Each row brings its own gap, so the last one is taken off and BlockGap parts the bar from
    // the grid. With no rows the whole term drops out, or a stray difference of gaps would remain.
    return GridTop + GridH + (pages ? PageRowH + Gap : 0) + Skin::Pad
           + (barRows > 0 ? float(barRows) * BarPitch() - Gap + BlockGap : 0);
}

std::unique_ptr<ZelkW5ShopWin> ZelkW5ShopWin::Build(ZelkW5Windows& host)
{
    return host.Ui ? Create(host.Scaled, host.Ui->Shop) : nullptr;
}

std::unique_ptr<ZelkW5ShopWin> ZelkW5ShopWin::Create(const Ref<Box>& parent, const Ref<ZelkShopUi>& legacy)
{
    // Callers get null when there is nothing to wrap, and must allow for it.
    if (!parent || !legacy || !legacy->Win)
        return nullptr;
    auto self = std::make_unique<ZelkW5ShopWin>();
    self->Legacy = legacy;
    self->Win = ZelkW5Window::Create(parent, "W5Dukkan", "W5.WIN.SHOP_BUY", {Width, HeightFor(false, 1)});
    self->Win->MyNode().SetActive(true);
    // Closing goes to the inventory and doesn't hide the window here: Tick shows whatever the
    // legacy shop says, so the shop itself has to close.
    self->Win->CloseRequest = [] {
        if (ZelkInventory::Instance)
            ZelkInventory::Instance->CloseShop();
    };
    self->Win->escCloses = true;
    self->Win->Body->Stretch();
    self->CloseIsTextless = !self->Win->CloseButton->MyNode().FindBelow<Label>(true);
    self->Tabs = ZelkW5TabBar::Create(ZelkW5Ui::TL("Sekmeler", self->Win->Body, Skin::Pad, TabY, Inner, 40),
                                      {T("W5.WIN.SHOP_BUY"), T("W5.WIN.SHOP_BUYBACK")}, 40, 120);
    // A click on a tab turns the legacy page; the legacy's own change selects the tab without
    // notifying, which keeps the two from calling each other in a circle.
    self->_tabChosen = self->Tabs->Changed.Subscribe([legacy](int tab) { legacy->ShowBuyBack(tab == 1); });
    self->_pageChanged =
        legacy->PageKindChanged.Subscribe([tabs = self->Tabs](bool buyBack) { tabs->Select(buyBack, /*notify*/ false); });
    self->GoodsGrid = self->AdoptGrid("gridCtrl", ZelkShopUi::HasWords() ? ZelkShopUi::WidthWithWords * CellScale : GridW);
    self->BuyBackGrid = self->AdoptGrid("buyback_grid", GridW);
    self->AdoptRepairBar();
    ZelkW5Windows::HideLegacy(&legacy->Win->MyNode());
    // The legacy shop holds this raw pointer to the new window, so the destructor has to take the
    // callback back.
    legacy->SkinRect = [skin = self.get()] { return skin->HitRect(); };
    self->WhenDressed([window = self.get()] { window->Dress(); });
    self->Win->MyNode().SetActive(false);
    return self;
}

ZelkW5ShopWin::~ZelkW5ShopWin()
{
    if (Legacy)
        Legacy->SkinRect = {};
}

Ref<Box> ZelkW5ShopWin::AdoptGrid(const char* control, float width)
{
    const Ref<Box> grid = Legacy->Win->Get(control);
    ZelkW5Ui::Adopt(grid, Win->Body);
    // The size is divided by the scale that is set next, so the grid ends up as wide as asked: at
    // a scale of 1.25, a width of 500 is laid out as 400 and drawn as 500. Centring therefore uses
    // the undivided width.
    PlaceTL(grid, (Width - width) / 2, GridTop, width / CellScale, GridH / CellScale);
    grid->SetScale(CellScale);
    if (const Ref<Image> ground = grid->Find<Image>()) {
        ground->SetSprite({});
        ground->SetColor({0, 0, 0, 0.01f});
    }
    return grid;
}

void ZelkW5ShopWin::AdoptRepairBar()
{
    const Ref<ZelkRepairBar> bar = Legacy->MyNode().Find<ZelkRepairBar>();
    // RepairBar then stays null and RepairButtons empty, which Layout and ShowModes both check
    // for.
    if (!bar)
        return;
    ZelkW5Ui::Adopt(RepairBar = bar->Bar, Win->Body);
    // Switches off whatever the bar draws apart from the buttons' own targets. It runs before the
    // styling below, so that nothing Style adds is caught by it.
    for (const Ref<Graphic>& graphic : RepairBar->MyNode().All<Graphic>(true))
        if (std::ranges::none_of(bar->Buttons, [&](const Ref<Button>& button) { return button->Target() == graphic; }))
            graphic->SetEnabled(false);
    for (size_t i = 0; i < bar->Buttons.size(); i++)
        RepairButtons.push_back(
            ZelkW5Button::Style(bar->Buttons[i], std::string(bar->Labels[i]->Text()), ZelkW5Button::Kind::Ghost, 120, BtnH));
}

void ZelkW5ShopWin::Layout(bool force)
{
    const bool live = RepairBar && RepairBar->MyNode().ActiveSelf();
    // When the first repair button is hidden, the sell button has the bar to itself in one row;
    // otherwise the repairs stand above it.
    const int32_t rows = !live ? 0 : RepairButtons[0]->MyNode().ActiveSelf() ? 2 : 1;
    // Called every frame, so it stops here unless the rows have changed. Force is for changes the
    // row count can't show, such as new button styles.
    if (std::exchange(BarRows, rows) == rows && !force)
        return;
    Win->Rect()->SetSize({Width, HeightFor(false, rows)});
    if (!live)
        return;
    PlaceTL(RepairBar, Skin::Pad, GridTop + GridH + BlockGap, Inner, float(rows) * BarPitch() - Gap);
    const auto natural = [](const Ref<ZelkW5Button>& button) { return std::ceil(button->label->PreferredWidth()) + 32; };
    const auto repairs = std::span(RepairButtons).first(ZelkRepairBar::Sell);
    // Starts one Gap too wide because the loop takes a gap for every button, the last included. If
    // Inner were 500, Gap 10 and three buttons 100 each, 510 - 330 = 180 would remain, 60 for
    // each: 3 × 160 + 2 × 10 = 500. Labels that are too wide make it negative, and all shrink
    // alike.
    float spare = Inner + Gap, x = 0;
    for (const auto& button : repairs)
        spare -= natural(button) + Gap;
    for (const auto& button : repairs) {
        PlaceTL(button->Rect(), x, 0, natural(button) + spare / float(repairs.size()), BtnH);
        x += button->Rect()->Width() + Gap;
    }
    // At least 160 wide and set against the right side. Its row is the last one, so with a single
    // row it stands at the top.
    const float sellWidth = std::max(160.0f, natural(RepairButtons.back()));
    PlaceTL(RepairButtons.back()->Rect(), Inner - sellWidth, float(rows - 1) * BarPitch(), sellWidth, BtnH);
}

void ZelkW5ShopWin::Dress()
{
    Skin::DressWindow(Win);
    Skin::DressTabs(Tabs);
    for (const auto& button : RepairButtons)
        Skin::DressButton(button, Skin::Kademe::Ikincil, Skin::Boy::M);
    // After the buttons are dressed, since their widths come from the labels as they are then
    // styled.
    Layout(true);
    if (const Ref<Box> tip = Legacy->TipRect) {
        Skin::Img(tip, "ipucu");
        for (const Ref<Label>& line : tip->MyNode().All<Label>(true))
            Skin::Style(line, Skin::SizeSmall, Skin::Text);
    }
}

void ZelkW5ShopWin::ShowCell(ZelkShopCell& cell)
{
    // A missing rim marks a cell that hasn't been dressed, so this happens once for each.
    if (!cell.rim)
        cell.Dress(CellScale);
    const auto* def = cell.row ? cell.row->Def() : nullptr;
    // A sold item brings its own colour; goods take theirs from their definition, and an empty
    // cell gets the default.
    cell.ShowQuality(cell.sold ? cell.sold->NameColor() : def ? Items::ZelkItemDb::StarColor(def->IsMatching) : Color{});
}

void ZelkW5ShopWin::ShowModes()
{
    const std::array<bool, 2> lit = {ZelkRepairBar::OneMode, ZelkRepairBar::SellMode};
    if (RepairButtons.empty() || std::exchange(_lit, lit) == lit)
        return;
    // Counts on the two mode buttons lying side by side from One on, in the order of the array
    // above.
    for (size_t i = 0; i < lit.size(); i++)
        Skin::DressButton(RepairButtons[ZelkRepairBar::One + i], lit[i] ? Skin::Kademe::Birincil : Skin::Kademe::Ikincil,
                          Skin::Boy::M);
    Layout(true);
}

void ZelkW5ShopWin::Tick()
{
    // The exchange runs every frame, closed ones too, so opens is true only in the first frame
    // after the shop has opened.
    const bool open = Legacy && Legacy->Open(), opens = !std::exchange(_wasOpen, open) && open;
    Win->Follow(open);
    if (!open)
        return Engine::Rest();
    if (opens) {
        // Silent, because the tab is only catching up with the page the legacy shop already shows.
        Tabs->Select(Legacy->BuyBackPage, /*notify*/ false);
        Win->BringToFront();
    }
    Layout(opens);
    ZelkW5BagWin::Beside(Win);
    Win->TitleText->SetText(Legacy->PageTitle());
    if (!Dressed())
        return;
    for (const auto& cell : Legacy->BuyBackPage ? Legacy->BuyBackCells : Legacy->GoodsCells)
        ShowCell(*cell);
    ShowModes();
}

Ref<Box> ZelkW5ShopWin::Rect() const { return Win->Rect(); }
Ref<Label> ZelkW5ShopWin::Title() const { return Win->TitleText; }
Ref<Box> ZelkW5ShopWin::HitRect() const { return Win && Win->IsOpen() ? Win->Rect() : nullptr; }

}
