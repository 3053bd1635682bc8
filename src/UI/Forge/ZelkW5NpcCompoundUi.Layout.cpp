/*
 * Builds the window for compounding at an NPC and places its parts by fixed measures. BuildWindow
 * makes the frame, the tab strip and a body, has BuildRecipes, BuildMaterials and BuildOrder fill
 * the body from top to bottom, and leaves the window hidden. The handlers attached here lead to
 * the click, hover and entry methods of the same class. FitTabs and Place do their work later: the
 * one fits the width to the captions, the other finds the window its spot on the screen.
 */
#include "UI/Forge/ZelkW5NpcCompoundUi.h"
#include "Engine/Ui/Button.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5PictureButton.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"

namespace Zelk::UI {

using Base::Format;
using ZelkW5Ui::TL;
namespace Kit = ZelkW5KitYapi;

namespace {

namespace M {

// The measures depend on each other: GridW is W less Pad on both sides, 376 - 20 = 356, which
// holds eight slots with their gaps, 8 * 41 + 7 * 4. GridH holds four rows, 4 * 41 + 3 * 4 = 176.
constexpr float Pad = 10, Gap = 8, Slot = 41, CellGap = 4, Pitch = Slot + CellGap, GridW = 356, GridH = 176, W = 376, LabelH = 20,
                StuffPitchX = 118, StuffRowGap = 8, XW = 14, NumW = 34, InfoH = 28, NumBoxW = 52, PmSize = 18, MinTabW = 48;
constexpr int32_t StuffsInRow = 3;

// From the top of the window.
float TabY() { return Kit::HeaderH() + Pad; }
// Each height builds on the one before, so a change further up moves everything below it and the
// window's bottom edge too.
float GridY() { return TabY() + Kit::TabH + Gap; }
float NeedY() { return GridY() + GridH + Gap; }
float StuffY() { return NeedY() + LabelH + CellGap; }
float Air() { return ZelkW5Mobil::On() ? Pad + 7 : Pad; }    // around what a finger must tell apart
// Leaves room for two rows of materials: 2 * 41 + 8 + 10 = 100 below StuffY, or 107 on mobile.
float InfoY() { return StuffY() + 2 * Slot + StuffRowGap + Air(); }
float BtnY() { return InfoY() + InfoH + Air(); }
// Air goes in twice on the way down, so the window is 14 higher on mobile.
float H() { return BtnY() + Kit::BtnH + Pad; }

}

constexpr int32_t Sheet = 18;

// The slot starts out empty. The relay's enter and exit both end in the one hover callback, as
// true and false.
Ref<ZelkW5Slot> MakeSlot(const Ref<Box>& parent, std::string_view name, float x, float y, std::function<void(bool)> hover)
{
    const Ref<ZelkW5Slot> slot = ZelkW5Slot::Create(parent, name, x, y, M::Slot, std::nullopt, /*ownIcon*/ true);
    slot->bg->PointerTarget = true;
    slot->ListenOn(&slot->MyNode());
    slot->ItemState(/*empty*/ true, {}, false, false);
    const Ref<ZelkHoverRelay> relay = slot->MyNode().Add<ZelkHoverRelay>();
    relay->enter = [hover] { hover(true); };
    relay->exit = [hover] { hover(false); };
    return slot;
}

/// Its four pictures stand side by side on the sheet, from `at` on.
Ref<Button> PicButton(const Ref<Box>& parent, std::string_view name, float x, Vec2 at, std::function<void()> click)
{
    // The pictures are 21 apart, 18 wide with 3 between them: from 938 on, the pressed one starts
    // at 959, the highlighted one at 980 and the disabled one at 1001.
    const auto picture = [at](float right) { return ZelkSheets::Cut(Sheet, {at.X + right, at.Y, M::PmSize, M::PmSize}); };
    const Ref<Box> box = TL(name, parent, x, M::InfoY() + 5, M::PmSize, M::PmSize);
    return ZelkW5Pieces::PictureButton(
        box, picture(0), {.Highlighted = picture(42), .Pressed = picture(21), .Disabled = picture(63)}, std::move(click));
}

}

void ZelkW5NpcCompoundUi::BuildWindow()
{
    _w = Kit::Window(Scaled, "COMMON_COMPUOD", {M::W, M::H()}, {0.5f, 0.5f}, {1, 0.5f});
    Kit::Header(_w, ZelkUiText::T("W5.NPC_SENTEZ.TITLE"), "closebtn_x")->Clicked.Add([this] { Close(); });
    _strip = TL("Sayfalar", WindowRect(), M::Pad, M::TabY(), M::GridW, Kit::TabH);
    _tabs = ZelkW5TabBar::Create(_strip, std::vector<std::string>(Compound::Groups), Kit::TabH, M::MinTabW);
    _tabChange = _tabs->Changed.Subscribe([this](int i) { OnTab(i); });
    // The index in TabLabels has to be that of the tab, because FitTabs and RedrawAll use one
    // number for both.
    for (int tab = 0; tab < _tabs->Count(); tab++)
        TabLabels.push_back(_tabs->Caption(tab));
    // A box of its own with the fixed width M::W, so that FitTabs can move all the contents at
    // once when the window grows.
    _body = TL("Govde", WindowRect(), 0, 0, M::W, M::H());
    BuildRecipes();
    BuildMaterials();
    BuildOrder();

    // Has to follow the Build calls, since it reaches only labels that exist by now. It raises the
    // small ones to TextPx and leaves larger ones alone; the button row below is made afterwards
    // and keeps its own sizes.
    for (const Ref<Box>& part : {_strip, _body})
        for (const Ref<Label>& label : part->MyNode().All<Label>(true))
            if (label->Style().Size < TextPx) {
                label->StopAutoSize();
                label->SetFontSize(TextPx);
            }
    const auto buttons =
        Kit::ButtonRow(_body, M::BtnY(),
                       {{"compoundbtn", ZelkUiText::T("W5.NPC_SENTEZ.COMPOSE"), [this] { PressCompose(); }, Kit::Primary},
                        {"closebtn", ZelkUiText::T("W5.NPC_SENTEZ.CLOSE"), [this] { Close(); }}});
    _compose = buttons[0];
    _closeBtn = buttons[1];
    WindowRect()->SetActive(false);
}

void ZelkW5NpcCompoundUi::BuildRecipes()
{
    const Ref<Box> grid = TL("buyback_grid1", _body, M::Pad, M::GridY(), M::GridW, M::GridH);
    for (int32_t i = 0; i < std::ssize(_cells); i++) {
        // Cells are counted along the row first, and i is also the index of the recipe on the
        // page.
        const int32_t column = i % Compound::GridHor, row = i / Compound::GridHor;
        _cells[size_t(i)] = MakeSlot(grid, Format("Y{0}_{1}", column, row), float(column) * M::Pitch, float(row) * M::Pitch,
                                     [this, i](bool on) { HoverCell(i, on); });
        Cell(i)->MyNode().Add<ZelkClickRelay>()->onLeft = [this, i] { ClickCell(i); };
    }
}

void ZelkW5NpcCompoundUi::BuildMaterials()
{
    _need = Kit::Label(_body, "needitem", M::Pad, M::NeedY(), M::GridW, M::LabelH, Align::MidlineLeft, /*gold*/ true);
    _need->SetText(Tx(Compound::NeedItemsLabel));
    for (int32_t i = 0; i < Compound::Stuffs; i++) {
        // The fifth material, i = 4, lies in column 1 of row 1: x = 10 + 118 = 128, and y is 41 +
        // 8 = 49 below StuffY.
        const float x = M::Pad + float(i % M::StuffsInRow) * M::StuffPitchX;
        const float y = M::StuffY() + float(i / M::StuffsInRow) * (M::Slot + M::StuffRowGap);
        Material& stuff = _stuff[size_t(i)];
        stuff.Slot = MakeSlot(_body, Format("need_item_bk{0}", i + 1), x, y, [this, i](bool on) { HoverStuff(i, on); });
        // Lies over the whole slot and stays off until RedrawChoice finds too little of the
        // material.
        stuff.Tint = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Yetersiz", stuff.Slot->Rect()), NotEnough);
        stuff.Tint->SetEnabled(false);
        // Slot, sign and number take 45 + 14 + 34 = 93 of the 118 that a column has.
        stuff.Times = Kit::Label(_body, Format("xpic{0}", i + 1), x + M::Pitch, y, M::XW, M::Slot, Align::Center);
        stuff.Times->SetText(Tx(Compound::TimesLabel));
        stuff.Count = Kit::Label(_body, Format("stuff{0}num", i + 1), x + M::Pitch + M::XW, y, M::NumW, M::Slot);
    }
}

/// The price of a piece, and how many are wanted.
void ZelkW5NpcCompoundUi::BuildOrder()
{
    const float y = M::InfoY(), inputH = ZelkW5Ui::Th().inputH;
    _moneyTxt = Kit::Label(_body, "needmoneytxt", M::Pad, y, 52, M::InfoH, Align::MidlineLeft, /*gold*/ true);
    _moneyTxt->SetText(Tx(Compound::MoneyLabel));
    _money = Kit::Label(_body, "needmoneyvalue", 62, y, 98, M::InfoH, Align::MidlineRight);
    Coin = Kit::Drawing(_body, "goldicon", ZelkSheets::Cut(Sheet, {180, 501, 20, 19}), 164, y + 4.5f);
    _countTxt = Kit::Label(_body, "compoudnumtxt", 196, y, 52, M::InfoH, Align::MidlineLeft, /*gold*/ true);
    _countTxt->SetText(Tx(Compound::CountLabel));
    // The minus button ends at 270 + 18 = 288, 4 before the field; on mobile it ends at 270, which
    // leaves 22.
    const float apart = ZelkW5Mobil::On() ? 18 : 0;    // from the field, which a finger would hit
    SubButton = PicButton(_body, "picsub", 270 - apart, {938, 287}, [this] { PressStep(false); });
    _count = FramedField(TL("compoudnum", _body, 292, y + (M::InfoH - inputH) / 2, M::NumBoxW, inputH),
                         {.align = Align::Center, .content = InputField::Content::Integer, .limit = 3, .inset = {5, 1}});
    _count->Changed.Add([this](const std::string& text) { OnCountEdited(text); });
    PicButton(_body, "picadd", 348 + apart, {938, 308}, [this] { PressStep(true); });
}

/// Long captions widen the window; its body stays in the middle.
void ZelkW5NpcCompoundUi::FitTabs()
{
    constexpr float between = 4, letterRoom = 1.1f, around = 28;
    // Begins with one gap, and each visible tab adds its width and another gap. A caption of 50
    // asks for 50 * 1.1 + 28 = 83; one of 10 would get 39 and is raised to 48.
    float needed = between;
    for (int32_t i = 0; i < Compound::Groups; i++)
        if (TabShown(i))
            needed += std::max(M::MinTabW, TabLabels[size_t(i)]->PreferredWidth() * letterRoom + around) + between;
    // M::W is the lower limit, and the window shrinks back to it when the captions get shorter.
    const float width = std::max(M::W, std::ceil(needed) + 2 * M::Pad);
    if (width != WindowRect()->Width()) {
        WindowRect()->SetSize({width, M::H()});
        if (Open())
            Place();
    }
    // Done even if the window keeps its width, because other tabs may be visible now.
    _strip->SetWidth(width - 2 * M::Pad);
    // In a window 416 wide the body moves (416 - 376) / 2 = 20 to the right.
    ZelkW5Ui::PlaceTL(_body, (width - M::W) / 2, 0);
    _tabs->Relayout();
}

void ZelkW5NpcCompoundUi::Place()
{
    // If the window fits into the left half, its right edge stands CenterGap before the middle of
    // the screen. Otherwise it goes to the left edge of the screen.
    if (WindowRect()->Width() <= Scaled->Width() / 2 - CenterGap)
        ZelkW5Ui::Place(WindowRect(), {0.5f, 0.5f}, {1, 0.5f}, {-CenterGap, 0});
    else
        ZelkW5Ui::Place(WindowRect(), {0, 0.5f}, {0, 0.5f}, {});
}

}
