/*
 * Builds the star chart window from an existing dialog layout: it takes the dialog's controls by
 * name, restyles and moves them, and wires them to the handlers of the class. Build sets
 * WindowRect first, since the sky, tabs, cells and texts are placed in it, and leaves the window
 * hidden at the end. Controls that the layout lacks are mostly tolerated: the helpers then leave a
 * null, which the drawing code tests for. DeadBlock is the one part made later, when it is first
 * needed.
 */
#include "UI/Character/ZelkW5StarChartUi.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Base::Format;
using ZelkW5Ui::PlaceTL;
using ZelkW5Ui::Th;

namespace {

constexpr float Top = 54, Pitch = 45, TabW = 200, BtnY = 498, NameColW = 200;
// One colour for each soul row, used by BuildTexts for both name and property. It is indexed by
// row, so it must have at least Rows entries.
constexpr Color RowCol[] = {{0.9686f, 0.3059f, 0.1961f}, {1, 0.5882f, 0}, {0.5412f, 1, 0}, {0, 1, 0.8235f}, {0, 0.6588f, 1}};
constexpr Color ScoreCol{1, 0.9647f, 0};

// Phones have rows for a finger down to the properties, so the score stands beside the cell for composing.
float TabH() { return ZelkW5Mobil::On() ? 42 : 36; }
// Pages count from 1. Page 3 stands at 54 + 80 = 134, or on phones at 55 + 91 = 146; the steps
// leave 4 or 3.5 between tabs.
float TabY(int32_t page) { return ZelkW5Mobil::On() ? Top + 1 + 45.5f * float(page - 1) : Top + 40 * float(page - 1); }

}

void ZelkW5StarChartUi::Build()
{
    _dialog = SoulDialog::Place(Scaled, Pf, "W5Yildiz_StarPlateDlg", "StarBk");
    // Must come before the Build calls below, which use WindowRect as parent.
    WindowRect = &_dialog->Rect();
    WindowRect->SetSize(Size);
    ZelkLayouts::OnClick(_dialog, "BTNCLose", [this] { Hide(); });
    for (const char* control : {"BTNCLose", "PicHeCheng", "PicLock"})
        _dialog->Show(control, false);
    SoulDialog::Frame(_dialog, "W5.WIN.YILDIZ_TITLE", [this] { Hide(); });

    BuildSky();
    for (int32_t page = 1; page <= int32_t(Pages); page++)
        BuildTab(page);
    BuildCells();
    BuildTexts();
    ZelkW5KitYapi::EvenRow(Size.X, BtnY,
                           {SoulDialog::MainButton(_dialog, "StarBtn8", "W5.WIN.YILDIZ_COMPOSE", [this] { ClickCompose(); }),
                            SoulDialog::MainButton(_dialog, "StarBtn9", "W5.WIN.YILDIZ_LOCK", [] { Roll(ClosedText, "YH.13"); }),
                            SoulDialog::MainButton(_dialog, "BTNZhanxin", "W5.WIN.YILDIZ_AUGURY", [this] { ClickAugury(); })});

    // Raises the close button above the things built since, so that none of them covers it.
    WindowRect->MyNode().FindChild("W5Kapat")->SetLastSibling();
    WindowRect->SetActive(false);
    KeepDressed();
    CloseOnEscape([this] { return Open(); }, [this] { Hide(); });
    CountAsLeftWindow(&WindowRect->MyNode(), [this] { return Open(); }, [this] { Hide(); });
    Base::Log::Info("[W5-YILDIZ] kuruldu");
}

void ZelkW5StarChartUi::BuildSky()
{
    if (const auto picture = SoulDialog::Cut(_dialog->SpriteOf("StarBk"), {46, 150, 191, 277}))
        ZelkW5Ui::Img(Area(WindowRect, "W5Takimyildiz", {50, 56, 191, 277}), picture)->MyNode().SetSiblingIndex(1);
    for (int32_t page = 1; page <= int32_t(Pages); page++)
        if (const Ref<Box> light = _dialog->Get(Format("BTNLight{0}", page))) {
            // The shift is relative to where the layout put the light, so a second run would move
            // it again.
            light->SetPosition(light->Position() + Vec2{4, 32});
            // The function is handed over with its page bound, not its text, because the set of a
            // page changes while the window lives.
            ZelkW5TipOn::AddRich(light, ZelkW5Tooltip::Of(Scaled), std::bind_front(LightTip, page));
        }
}

void ZelkW5StarChartUi::BuildTab(int32_t page)
{
    Tab& tab = _tabs[size_t(page - 1)];
    _dialog->Show(Format("PicXingXiu{0}", page), false);
    // Made before the button is tested, so the level has a text even when the tab has no button.
    tab.level = MakeText(Format("LabelXingXiu{0}Lv", page), Th().txt, {118, 0, 76, TabH()});
    tab.button = _dialog->Button(Format("StarBtn{0}", page));
    if (!tab.button)
        return;

    // The picture has to be read before Style changes the button's look, because the icon is cut
    // from it.
    const Ref<Node> face = tab.button->MyNode().FindChild("Yuz");
    const Ref<Image> picture = (face ? *face : tab.button->MyNode()).Find<Image>();
    const auto icon = SoulDialog::Cut(picture ? picture->Sprite() : nullptr, {2, 2, 30, 30});
    const Ref<Box> box = ZelkW5Button::Style(tab.button, "", ZelkW5Button::Kind::Ghost)->Rect();
    PlaceTL(box, 259, TabY(page), TabW, TabH());
    tab.button->Clicked.Add([this, page] { SelectPage(page); });
    // Centres the icon of 30 in the tab: 3 from the top at a height of 36, 6 on phones.
    tab.icon = Drawn(Area(box, "W5Simge", {3, TabH() / 2 - 15, 30, 30}), icon);
    tab.name = Caption(box, "W5Ad", {40, 0, 78, TabH()}, ZelkUiText::T(Format("W5.WIN.YILDIZ_XIU{0}", page)),
                       {.size = SoulDialog::TextPx, .color = Th().gold});
    if (tab.level) {
        // The label was placed at 118, 0 for the inside of the tab. Not keeping its place makes
        // those numbers count from the tab's corner, right after the name, which ends at 40 + 78 =
        // 118.
        tab.level->MyNode().SetParent(&box->MyNode(), /*keep its place*/ false);
        tab.level->SetAlign(Align::MidlineRight);
    }
}

ZelkW5StarChartUi::Cell ZelkW5StarChartUi::MakeCell(std::string_view control, Kind kind, int32_t x, int32_t y, Vec2 at)
{
    // The cell does not exist yet when the handlers are made, and it is returned by value. They
    // therefore keep its kind and coordinates and look up the stored cell on each event.
    const auto made = [=, this]() -> const Cell& {
        return kind == Kind::Page ? PageCell(x, y) : kind == Kind::Store ? StoreCell(x, y) : SingleCell;
    };
    const auto click = [this, made](bool right) { right ? RightClick(made()) : LeftClick(made()); };
    const auto hover = [this, made](bool on) { on ? ShowTip(made()) : _tip.HideAt(made()); };
    // The single cell gets no hint, as RightClick does nothing there.
    const char* const rightKey = kind == Kind::Page ? "W5.ITEMMENU.TAKE_OFF" : kind == Kind::Store ? "W5.ITEMMENU.WEAR" : "";
    const Cell cell{SoulCell::On(_dialog->Get(control), click, hover, rightKey), kind, x, y};
    // The frame of 37 sits 2 inside the ground of 41 on each side. With a pitch of 45 the grounds
    // stay 4 apart.
    PlaceTL(cell.frame, at.X + 2, at.Y + 2, 37, 37);
    SoulDialog::CellGround(cell, Format("W5Hucre_{0}", control), {at.X, at.Y, 41, 41});
    return cell;
}

void ZelkW5StarChartUi::BuildCells()
{
    for (int32_t k = 0; k < int32_t(_store.size()); k++) {
        // Four to a row: k = 5 becomes column 1, row 1, at 550, 99.
        const int32_t x = k % 4, y = k / 4;
        _store[size_t(k)] =
            MakeCell(Format("GRID1_ICON{0}", k + 1), Kind::Store, x, y, {505 + Pitch * float(x), Top + Pitch * float(y)});
        _dialog->Show(Format("GRID1_BACK{0}", k + 1), false);
    }
    for (int32_t k = 0; k < int32_t(_page.size()); k++) {
        // Three to a row. LockShown turns x and y back with x + 3 * y, so both must change
        // together.
        const int32_t x = k % 3, y = k / 3;
        const Cell& cell = _page[size_t(k)] =
            MakeCell(Format("GRID2_ICON{0}", k + 1), Kind::Page, x, y, {48 + Pitch * float(x), 351 + Pitch * float(y)});
        if (const Ref<Box> lock = _locks[size_t(k)] = _dialog->Get(Format("PIC_LOCK{0}", k + 1)); lock && cell.frame) {
            // The lock moves into the frame of its cell and is centred there.
            lock->MyNode().SetParent(&cell.frame->MyNode(), /*keep its place*/ false);
            ZelkW5Ui::Place(lock, {0.5f, 0.5f}, {0.5f, 0.5f}, {});
            // Lets clicks and hovering pass through the lock to the cell, which has its own answer
            // for a locked place.
            lock->MyNode().Get<Image>()->PointerTarget = false;
        }
    }
    SingleCell = MakeCell("PIC_ICON", Kind::Single, 0, 0, {505, 336});
    // The box is placed although its image is switched off below: Show still plays the compose
    // effect on it.
    _dialog->Place("PicHeChengBack", 500.5f, 332.5f, 50, 48);
    if (const Ref<Image> back = _dialog->Image("PicHeChengBack"))
        back->SetEnabled(false);
}

// A text that is too long for its place ends in dots.
Ref<Label> ZelkW5StarChartUi::MakeText(std::string_view control, const Color& color, const Engine::Rect& at)
{
    // Null when the layout has no such control; those who use the label must test it.
    const Ref<Label> label = SoulDialog::Text(_dialog, control, color, /*shadow*/ true);
    if (label) {
        PlaceTL(&label->Box(), at.X, at.Y, at.Width, at.Height);
        label->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    }
    return label;
}

void ZelkW5StarChartUi::BuildTexts()
{
    // On phones the texts start at 572, right of the single cell, whose ground ends at 505 + 41 =
    // 546. Elsewhere they stand just above the rows, ending at 371 where the rows begin at 373.
    _score =
        MakeText("LabelScore", ScoreCol, ZelkW5Mobil::On() ? Engine::Rect{572, 338, 110, 20} : Engine::Rect{195, 351, 150, 20});
    _scoreValue = MakeText("LabelScoreValue", ScoreCol,
                           ZelkW5Mobil::On() ? Engine::Rect{572, 358, 110, 20} : Engine::Rect{349, 351, 140, 20});
    for (size_t row = 0; row < Rows; row++) {
        const float y = 373 + 20 * float(row);
        // The name ends at 195 + 200 = 395 and the property starts at 399. A wider NameColW would
        // run into it.
        _names[row] = MakeText(Format("LabeLev{0}", row + 1), RowCol[row], {195, y, NameColW, 20});
        _properties[row] = MakeText(Format("LabePro{0}", row + 1), RowCol[row], {399, y, 90, 20});
    }
}

void ZelkW5StarChartUi::DeadBlock(bool on)
{
    constexpr uint32_t deadText = 7810;
    // Update calls this each time while the window is open, so an unchanged state costs nothing.
    // Before the first death there is no block to hide, and it returns here too.
    if (on == IsShown(_deadBlock))
        return;
    if (!_deadBlock) {
        _deadBlock = ZelkW5Ui::Stretch("OluEngeli", WindowRect);
        MakeClickable(_deadBlock, [] { Roll(deadText, "YH.OLU"); });
    }
    _deadBlock->SetActive(on);
    // The block must lie over everything, including the close button that Build raised, so that it
    // takes each click and answers with the notice.
    _deadBlock->MyNode().SetLastSibling();
    // The cell below no longer gets the pointer's leaving, so its tip is hidden here.
    _tip.Hide();
}

}
