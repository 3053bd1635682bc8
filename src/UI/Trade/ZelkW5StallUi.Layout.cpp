/*
 * Builds the windows for selling, buying and the Bak goods, the price box above them and the ghost
 * that follows a drag. Positions and sizes are fixed here, while looks that depend on the skin
 * wait for Dress. The windows share AddWindow for their frame and AddCells for their grids, and
 * the cells' callbacks lead to CellClick, ShowTip and HideTip. Build makes all of it once, so the
 * other methods of the class can rely on the boxes and fields being there and only show, hide or
 * fill them.
 */
#include "UI/Trade/ZelkW5StallUi.h"

#include "Base/Log.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkLinkHover.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using ZelkUiText::T;
using ZelkW5Pieces::Area;
using ZelkW5Pieces::Caption;
using ZelkW5Ui::Th;
using M = ZelkW5StallUi::M;
namespace StallLimits = Protocol::Game::StallLimits;

namespace {

const UiPart stallPart = OnOwnRoot<ZelkW5StallUi>("W5Tezgah");

// Each cell takes its side plus CellGap, so the grid areas below have to be measured by that step.
constexpr float ButtonW = 96.25f, ButtonH = 31.25f, FieldH = 23.75f, LineH = 22.5f, CellGap = 4;

// The tier hangs on the node's name, so renaming a button in one of the Build methods changes its
// look. A name that is not listed falls to Ikincil.
ZelkW5Skin::Kademe TierOf(const ZelkW5Button& button)
{
    using enum ZelkW5Skin::Kademe;
    const std::string& name = button.MyNode().Name;
    return name == "BTNEND" ? Tehlikeli : name == "BTNSTART" || name == "BTNOK" || name == "BT_lingqu" ? Birincil : Ikincil;
}

// key is a wording key, not the text itself. What comes back is the plain Button inside the kit's
// one.
Ref<Button> AddButton(const Ref<Box>& parent, const char* name, const char* key, const Engine::Rect& at,
                      std::function<void()> click)
{
    return ZelkW5Pieces::ButtonAt(parent, name, at, ZelkW5Ui::Capitals(key), std::move(click),
                                  {.size = M::Text, .minSize = Th().sizeMin, .spacing = 1})
        ->button;
}

void AddStandWord(const Ref<Box>& body, float y)
{
    Caption(body, "STAND", {37.5f, y, 87.5f, LineH}, T("W5.TZ.STAND"), {.size = M::Text, .color = Th().gold, .spacing = 2})
        ->StopAutoSize();
}

}

// Build reads colours and sizes from Th() while it lays things out, so the theme has to be there
// first.
bool ZelkW5StallUi::Ready(const ZelkGameUi& ui) { return ui.Items && Th().win; }

void ZelkW5StallUi::Build()
{
    BuildSell();
    BuildPrice();
    BuildBuy();
    BuildBak();
    // Made after the windows and the price box; CellBeginDrag lifts it to the top again, since
    // siblings may have changed places by then.
    _ghost = ZelkW5Ui::Img(ZelkW5Ui::R("TezgahSurukle", Scaled, {0.5f, 0.5f}, {}, {48, 48}), Color{});
    _ghost->SetKeepsAspect(true);
    _ghost->MyNode().SetActive(false);
    ZelkW5KitKeep::On(Scaled, 1, TierOf);
    WhenDressed(*this, [this] { Dress(); });
    Base::Log::Info("[W5-TEZGAH] kuruldu");
}

Ref<Box> ZelkW5StallUi::AddWindow(Ref<ZelkW5Window>& window, const char* name, Vec2 size, void (ZelkW5StallUi::*close)())
{
    window = ZelkW5Window::Create(Scaled, name, "W5.TZ.STAND", size);
    // Windows start without a title. BuildBak writes its own after this call, the other two carry
    // the STAND word in their body instead.
    window->TitleText->SetText("");
    // close is a pointer to a member, so each window's X ends in its own Press method.
    window->CloseRequest = [this, close] { (this->*close)(); };
    return window->Whole();
}

// Makes the cells row by row, so a cell's index is also its place in the vector, and TakeBack can
// reach SellCells by it.
std::vector<Ref<ZelkW5StallUi::Cell>> ZelkW5StallUi::AddCells(const Ref<Box>& grid, GridKind kind, float side)
{
    std::vector<Ref<Cell>> cells;
    // Only the number of rows differs between the grids, the width is the same.
    for (int32_t i = 0; i < (kind == GridKind::Bak ? StallLimits::BakHeight : StallLimits::PanelHeight) * StallLimits::PanelWidth;
         i++) {
        const Ref<Cell> cell = cells.emplace_back(Box::Create("H" + std::to_string(i), grid)->Add<Cell>());
        // Column is the rest of the division by the width, row the quotient. Were a row 5 cells
        // wide, cell 7 would be column 2 of row 1, and with a side of 52.5 its corner would lie at
        // 2 * 56.5 + 2 = 115 across and 56.5 + 2 = 58.5 down.
        const Vec2 at = Vec2{float(i % StallLimits::PanelWidth), float(i / StallLimits::PanelWidth)} * (side + CellGap);
        cell->Place({}, side, 0.5f);
        ZelkW5Ui::PlaceTL(cell->Rect(), at.X + CellGap / 2, at.Y + CellGap / 2, side, side);
        cell->icon->Box().SetOffsets({4, 4}, {-4, -4});
        cell->count->SetFontSize(M::Text);
        cell->grid = kind;
        cell->index = i;
        cell->clicked = [this, cell](bool right) { CellClick(*cell, right); };
        // The tip is reached through Instance, so a hover that comes without one is ignored.
        cell->hovered = [cell](bool over) {
            if (Instance && cell)
                over ? Instance->ShowTip(*cell) : Instance->HideTip(cell.Get());
        };
    }
    return cells;
}

void ZelkW5StallUi::BuildSell()
{
    constexpr float buttonsY = 370;
    const Ref<Box> body = AddWindow(_sell, "W5Tezgah_Satici", M::Sell, &ZelkW5StallUi::PressX);
    SellRect = _sell->Rect();
    AddStandWord(body, 42.5f);
    _name = FramedField(Area(body, "editStallName", {132.5f, 42.5f, 160, FieldH}), {.size = M::Text, .limit = 10});
    // typed belongs to the event, so SetStallName gets a copy that does not change while it works.
    _name->Changed.Add([this](const std::string& typed) { SetStallName(std::string(typed)); });
    // The area's width of 282.5 is exactly five steps of 52.5 + 4. A change of the side needs a
    // new width here.
    SellCells = AddCells(Area(body, "gridItems", {25, 77.5f, 282.5f, 175}), GridKind::Sell, 52.5f);
    _brief = Caption(body, "labelBrief", {21.25f, 251.25f, 150, LineH}, "", {.size = M::Text, .color = M::Label});

    const Ref<Box> logBox = Area(body, "ListBox", {21.25f, 276.25f, 291.25f, 90});
    ZelkUiKit::Panel(logBox, Th().inkSoft.WithAlpha(0.55f), /*frame*/ false);
    Ref<Engine::Ui::ScrollView> scroll;
    _logContent = ZelkW5Ui::ScrollView(logBox, scroll, 19, /*fromTop*/ true);
    LogComponent =
        Caption(ZelkW5Ui::Stretch("Satirlar", _logContent), "", {.size = M::Text, .color = M::Stall, .align = Align::TopLeft});
    ZelkW5Ui::Wrap(LogComponent, true);
    // The text itself has to catch the pointer, else the links in its lines could be neither
    // clicked nor hovered.
    LogComponent->PointerTarget = true;
    LogComponent->MyNode().Add<LogLinks>();
    ZelkLinkHover::Attach(LogComponent);

    _btnStart = AddButton(body, "BTNSTART", "W5.TZ.OPEN", {46.25f, buttonsY, ButtonW, ButtonH}, [this] { StartStall(); });
    // Lies on the very spot of BTNSTART, so the two must not be shown together.
    _btnEdit = AddButton(body, "btnzhengdun", "W5.TZ.EDIT", {46.25f, buttonsY, ButtonW, ButtonH}, [this] { EditStall(); });
    _btnEnd = AddButton(body, "BTNEND", "W5.TZ.CLOSE", {178.75f, buttonsY, ButtonW, ButtonH}, [this] { EndStall(); });
    // Has no size of its own, it only marks a point 4 units beside the window.
    _tipAnchor = ZelkW5Ui::R("IpucuCapa", SellRect, {1, 1}, {4, 0}, {}, {0, 1});
}

void ZelkW5StallUi::BuildBuy()
{
    const Ref<Box> body = AddWindow(_buy, "W5Tezgah_Alici", M::Buy, &ZelkW5StallUi::PressBuyX);
    BuyRect = _buy->Rect();
    // Esc closes this window and the Bak one; BuildSell sets no such flag for the seller's.
    _buy->escCloses = true;
    AddStandWord(body, 40);
    _buyName = Caption(body, "labelName", {130, 40, 175, FieldH}, "", {.size = M::Text, .color = M::Stall, .minSize = M::Text});
    BuyCells = AddCells(Area(body, "gridItems", {25, 75, 290, 175}), GridKind::Buy, 54);
    // Takes the same way as the X, so both leave the shop in the same state.
    BuyCloseButton = AddButton(body, "btnClose", "W5.TZ.BUY_CLOSE", {205, 250, ButtonW, ButtonH}, [this] { PressBuyX(); });
}

void ZelkW5StallUi::BuildBak()
{
    const Ref<Box> body = AddWindow(_bak, "W5Tezgah_Depo", M::Bak, &ZelkW5StallUi::PressBakX);
    BakRect = _bak->Rect();
    _bak->escCloses = true;
    // Has to follow AddWindow, which empties the title.
    _bak->TitleText->SetText(ZelkW5Ui::Capitals("W5.TZ.BAK_TITLE"));
    BakCells = AddCells(Area(body, "GRID_SPECIAL_ITEM", {13.75f, 50, 290, 291.25f}), GridKind::Bak, 54);
    BakTakeButton = AddButton(body, "BT_lingqu", "W5.TZ.TAKE", {188.75f, 340, ButtonW, ButtonH}, [this] { TakeAll(); });
}

// One box serves both for pricing an own ware and for buying a good. It is built once and hidden,
// and ShowMode decides at each showing which fields can be typed in.
void ZelkW5StallUi::BuildPrice()
{
    _modal = ZelkW5Pieces::Curtain(Scaled, "W5TezgahModal", 0.45f);
    ZelkW5OverlayLayer::Make(_modal, -10);
    const Ref<Box> box = PriceRect = ZelkW5Ui::R("StallSellInput", _modal, {0.5f, 0.5f}, {}, M::Price);
    box->Add<ZelkW5ScaleCapGrows>();
    ZelkUiKit::Panel(box, Th().ink.WithAlpha(0.96f), /*frame*/ false);
    _priceCaption = Caption(box, "lblCaption", {16.25f, 10, 306.25f, LineH}, "", {.size = M::Text, .color = M::Caption});
    _priceTotal = Caption(box, "LB_SinglePrice", {16.25f, 37.5f, 306.25f, LineH}, "",
                          {.size = M::Text, .color = M::Label, .align = Align::MidlineRight, .minSize = Th().sizeMin});

    const float lower = ZelkW5Mobil::On() ? 4 : 0;    // so that a finger tells the two rows apart
    // false is the money row and true the points row; the same bool is the index into _priceRows
    // and the argument of ClickMode.
    for (const bool points : {false, true}) {
        PriceRow& row = _priceRows[points];
        const Ref<Box> check =
            Area(box, points ? "chkPoint" : "chkMoney", {21.25f, points ? 97.5f + lower : 62.5f, 33.75f, 26.25f});
        row.Mark = ZelkUiKit::Panel(check, Th().line, /*frame*/ false);
        row.Mark->SetKeepsAspect(true);
        row.Check = check->Add<Button>();
        row.Check->Clicked.Add([this, points] { ClickMode(points); });
        row.Caption = Caption(box, points ? "lblPoint" : "lblMoney", {52.5f, points ? 101.25f + lower : 67.5f, 77.5f, LineH}, "",
                              {.size = M::Text, .color = M::Stall});
        // The word beside the mark chooses the row as well, which gives a larger target.
        MakeClickable(&row.Caption->Box(), [this, points] { ClickMode(points); });
    }
    // The order has to be that of AmountFields::Field, as the fields are reached by it as an
    // index.
    _amount.Build(box,
                  {{{"edjin", {122.5f, 68.75f, 52.5f, FieldH}, 6, "jin", {176.25f, 70, 25, 21.25f}},
                    {"edyin", {202.5f, 68.75f, 31.25f, FieldH}, 2, "yin", {235, 70, 22.5f, 20}},
                    {"edtong", {258.75f, 68.75f, 31.25f, FieldH}, 2, "tong", {291.25f, 70, 23.75f, 20}},
                    {"edtPoint", {122.5f, 100 + lower, 155, FieldH}, 8}}},
                  {.size = M::Text}, [this] { OnTyped(); });
    // Fields of the mode that is off cannot be typed in, so their press is passed to ClickMode,
    // which switches over and opens them.
    for (size_t field = 0; field < _amount.size(); field++)    // the other kind's fields choose it
        _amount[field]->MyNode().Add<ZelkW5HoldRelay>()->Down = [this, field] { ClickMode(field == AmountFields::Points); };
    _pointIcon = ZelkW5Pieces::Drawn(Area(box, "YUANBAO", {280, 100 + lower, 33.75f, LineH}), nullptr);
    _pointIcon->SetKeepsAspect(true);
    // Both buttons move down by half the shift of the points row: on mobile the row goes from 97.5
    // to 101.5 and the buttons from 137.5 to 139.5.
    AddButton(box, "BTNOK", "W5.TZ.OK", {41.25f, 137.5f + lower / 2, 103.75f, 30}, [this] { ClickPriceOk(); })
        ->MyNode()
        .Add<Engine::Ui::FirstPressOnly>();    // it comes up over wares
    AddButton(box, "BTNCANCEL", "W5.TZ.CANCEL", {198.75f, 137.5f + lower / 2, 103.75f, 30}, [this] { ClickPriceCancel(); });

    // Esc does the same as the cancel button, so the ware that waits for its price is taken back
    // here too.
    const auto cancel = [this] {
        ClickPriceCancel();
        return true;
    };
    ZelkW5Esc::Register(this, ZelkW5Esc::Modal, [this] { return PriceShown(); }, cancel, [this] { return PriceOpenedAt; });
    // PriceShown reads this very flag, so the box has to start out inactive.
    _modal->SetActive(false);
}

/// What the kit does not know how to dress.
void ZelkW5StallUi::Dress()
{
    ZelkW5KitDress::Floating(PriceRect);
    ZelkW5Pieces::SetDrawn(_pointIcon, ZelkW5Skin::S("ikon_yildiz"));
    _pointIcon->SetColor(ZelkW5Skin::Gold);
    // Cells may have been filled before the skin came, so each gets its own item once more to draw
    // it in the new dress.
    for (const auto* cells : {&SellCells, &BuyCells, &BakCells})
        for (const Ref<Cell>& cell : *cells) {
            cell->Dress();
            cell->Set(cell->item);
        }
    // The stall's name and the amounts of the price box both lie under Scaled, so one walk reaches
    // them.
    for (const Ref<InputField>& field : Scaled->MyNode().All<InputField>(true))
        ZelkW5Ui::Img(&field->Target()->Box(), ZelkW5Skin::S("yuva"), {}, 1.5f)->PointerTarget = true;
}

}
