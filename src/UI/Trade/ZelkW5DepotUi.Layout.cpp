/*
 * Builds the depot window once and keeps its height in step with the number of rows. Build goes
 * from the outside in: the window, the grid of cells, the lower area with tabs, money and buttons,
 * then the lock menu and the dialogs. The order counts, since the menu is placed from the finished
 * lock button and the dialogs hang on the Catcher. Only at the end is the window handed to the
 * depot and password windows that it dresses, as their callbacks reach into all these parts. Later
 * changes of the row count go through Layout alone.
 */
#include "UI/Trade/ZelkW5DepotUi.h"

#include "Base/Log.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/W5Kit/ZelkW5Layout.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Layout;
namespace DepotLimits = Protocol::Game::DepotLimits;

namespace {

const UiPart depotPart = OnOwnRoot<ZelkW5DepotUi>("W5Depo");

// MoneyY, PointY and ButtonY are measured from the top of the lower area, not of the window, so
// they hold for any number of rows.
constexpr float WinW = 389, Gap = 4, Pitch = Kit::Slot + Gap, Pad = Kit::Pad, RowH = Kit::BtnH, MoneyY = 48, PointY = 84,
                ButtonY = 122, LowerH = 160, DialogW = 280, MenuW = 137;

float GridTop() { return Kit::HeaderH() + Pad; }

}

// Build and its callbacks use these three without further tests, so the window must not be built
// before they exist.
bool ZelkW5DepotUi::Ready(const ZelkGameUi& ui) { return ui.Depot && ui.DepotPassword && ui.Items; }
// The last row has no gap under it: three rows take three pitches less one gap, which is three
// slots and two gaps.
float ZelkW5DepotUi::HeightFor(int32_t rows) { return GridTop() + float(rows) * Pitch - Gap + LowerH; }

void ZelkW5DepotUi::Build()
{
    // RowsFor(-1) is the row count for an unknown depot, the same that Redraw uses without one.
    // Rows is set inside the call, as Layout further down needs it.
    Win = ZelkW5Window::Create(Scaled, "W5Depo_Pencere", "W5.WIN.DEPO", {WinW, HeightFor(Rows = RowsFor(-1))});
    Win->CloseRequest = [this] { Ui->Depot->CloseWindow(); };
    ZelkW5EscOrder::DepotWin.Set(*this);
    WindowRect = Win->Rect();
    const Ref<Box> content = Win->Whole();
    // Centres the grid: its width is Width pitches less the gap after the last column, and half of
    // what remains of WinW goes to the left.
    _grid = ZelkW5SlotGrid::Create(content, "Izgara", (WinW - DepotLimits::Width * Pitch + Gap) / 2, GridTop(),
                                   DepotLimits::Width, DepotLimits::Height, Kit::Slot, Gap);
    // The cells start out on the first panel; Redraw points them at the panel of the current tab.
    Cells = ZelkItemCell::Fill(_grid, "D{0}_{1}", DepotLimits::Panels[0], Ui->Items);
    // Placed at the top for now. Layout moves it under the last row once everything has been
    // built.
    _lower = Area(content, "Alt", {0, 0, WinW, LowerH});
    BuildLower();
    BuildMenu();
    BuildDialogs();
    LayGround(TipBox = ZelkW5Tooltip::Of(Scaled)->Rect());
    Layout(Rows);
    KeepDressed();

    // Comes after the parts are built, because the callbacks set here end in ShowBox, which needs
    // the menu, the Catcher and the dialogs.
    Ui->Depot->Wear(*this, &Win->MyNode());
    Ui->Depot->SkinBagHidden = [this] { OnBagHidden(); };
    Ui->DepotPassword->Wear(*this, {.show = [this](bool on) { on ? ShowPwd(Ui->DepotPassword->Current) : HidePwd(); },
                                    .open = [this] { return ModalShown(); }});
    _itemUsed = ZelkDepotUi::DepotItemUsed.Subscribe([this](const Items::ItemPtr&) { OnDepotItemUsed(); });
    Base::Log::Info("[W5-DEPO] kuruldu");
}

void ZelkW5DepotUi::BuildLower()
{
    const auto captions =
        Capitals({"W5.DEPO.TAB1", "W5.DEPO.TAB2", "W5.DEPO.TAB3", "W5.DEPO.TAB4", "W5.DEPO.TAB5", "W5.DEPO.TAB6"});
    _tabs = ZelkW5TabBar::Create(Area(_lower, "Sekmeler", {Pad, Pad, WinW - 2 * Pad, RowH}), captions, RowH, 40);
    _tabChosen = _tabs->Changed.Subscribe([this](int tab) { OnTab(tab); });

    // The order is relied on: the first two stand beside the money and points rows, the rest form
    // the bottom row, and the last one is where BuildMenu hangs the lock menu.
    RowButtons = Kit::Buttons(_lower, {{"Yatir", T("W5.DEPO.DEPOSIT"), [this] { ShowMoney(true); }},
                                       {"Cek", T("W5.DEPO.WITHDRAW"), [this] { ShowMoney(false); }},
                                       {"Duzenle", T("W5.DEPO.SORT"), [this] { OnSort(); }},
                                       {"Genislet", T("W5.DEPO.EXPAND"), [this] { OnExpand(); }},
                                       {"Sifre", T("W5.DEPO.LOCK"), [this] { OnLock(); }}});
    const float spared = ZelkW5Mobil::On() ? 16 : 0;    // long captions would leave the row too little room for seven digits
    // Deposit and withdraw share the width of the wider caption, with BtnW as the least. On mobile
    // 16 is taken off: with a common width of 100 and a BtnW of 80 the buttons become 84 wide.
    const float buttonW = std::max(Kit::BtnW, Kit::CommonWidth({RowButtons[0], RowButtons[1]}) - spared);
    // Row and button together fill the width between the pads, with 8 between them.
    const float rowW = WinW - 2 * Pad - buttonW - 8;
    PlaceTL(RowButtons[0]->Rect(), WinW - Pad - buttonW, MoneyY, buttonW, RowH);
    PlaceTL(RowButtons[1]->Rect(), WinW - Pad - buttonW, PointY, buttonW, RowH);
    Kit::EvenRow(WinW, ButtonY, {RowButtons.begin() + 2, RowButtons.end()});

    MoneyZone = Area(_lower, "ParaSatiri", {Pad, MoneyY, rowW, RowH});
    _money = ZelkW5MoneyRow::Create(MoneyZone, Capitals("W5.DEPO.MONEY"), 60, ZelkW5Tooltip::Of(Scaled));
    MoneyZone->Find<ZelkW5TipOn>()->above = true;
    const Ref<Box> points = &Patch(_lower, "PuanSatiri", {Pad, PointY, rowW, RowH}, {0, 0, 0, 0.28f})->Box();
    Caption(points, "PuanYazi", {8, 4, 60, 20}, T("W5.DEPO.POINTS"), {.size = 12.5f, .color = Th().gold, .spacing = 1});
    const auto ingot = ZelkLayouts::SpriteOf("DepotDlg", "ChildWin44");
    // Room for the picture and a margin of 4 at the right end. A picture 20 wide takes 24, and the
    // number ends 2 further left; without a picture just the margin stays.
    const float ingotRoom = 4 + (ingot ? ingot->Size().X : 0);
    Kit::Drawing(points, "PuanSimge", ingot, rowW - ingotRoom, 0, RowH);
    _points = Caption(TR("Puan", points, ingotRoom + 2, 4, 140, 20), "",
                      {.size = Th().sizeSecondary, .color = Color::Of(246, 200, 0), .align = Align::MidlineRight});
}

void ZelkW5DepotUi::BuildMenu()
{
    const Ref<Box> lock = RowButtons.back()->Rect();
    const bool isPhone = ZelkW5Mobil::On();
    // The two entries are taller and closer on a phone: 40 each with 4 between them, so the menu
    // is 84 high plus both pads.
    const float rowH = isPhone ? 40 : RowH, second = Pad + rowH + (isPhone ? 4 : 8), height = second + rowH + Pad;
    // Centred on the lock button, whose position must be final by now, so BuildLower has to run
    // first.
    const float x = lock->Position().X + (lock->Width() - MenuW) / 2;
    // Elsewhere the menu is centred on the button row, but on a phone it ends level with the lower
    // area instead of reaching below it.
    const float y = isPhone ? LowerH - height : ButtonY + (RowH - height) / 2;    // on the screen, too
    _menu = Solid(Area(_lower, "SifreMenu", {x, y, MenuW, height}));
    // Both captions are empty here, since OnLock fills them in before the menu is shown.
    _menuSet = ButtonAt(_menu, "Belirleme", {Pad, Pad, MenuW - 2 * Pad, rowH}, "", [this] { OnMenu(true); })->label;
    _menuModify = ButtonAt(_menu, "DegisKaldir", {Pad, second, MenuW - 2 * Pad, rowH}, "", [this] { OnMenu(false); })->label;
    _menu->SetActive(false);
}

void ZelkW5DepotUi::Layout(int32_t rows)
{
    // Measured with the old Rows, so it must come before the next line changes it. If the window
    // is 512 high where HeightFor gives 500, the extra 12 is added again to the new height.
    const float dressing = Win->Rect()->Height() - HeightFor(Rows);    // the painted header is higher
    _grid->ShowRows(Rows = rows);
    PlaceTL(_lower, 0, HeightFor(rows) - LowerH);
    Win->Rect()->SetHeight(HeightFor(rows) + dressing);
}

void ZelkW5DepotUi::BuildDialogs()
{
    Catcher = Curtain(Scaled, "W5DepoModal", 0.45f);
    ZelkW5OverlayLayer::Make(Catcher, ModalSorting - Th().overlaySortingOrder);
    // The word about a wrong password comes with the entry that asks again, and lies over it.
    ZelkW5EscOrder::DepotBox.Set(
        this, [this] { return ModalShown(); }, [this] { return ZelkMsgBallUi::EscCancel() || PressEscModal(); });
    BuildMoneyBox();
    // A line with a number is a text, one with a key is a password field. The order of the fields
    // is the order in which PasswordOk passes them on.
    AddDialog(Dlg::Set, "SifreKur",
              {{"NEEDPWD0", 65864},
               {"NEEDPWD1", 65865},
               {"NEEDPWD2", 65866},
               {"EDIT_NEW_PIN", 0, "W5.DEPO.PWD"},
               {"EDIT_SURENEWPIN", 0, "W5.DEPO.PWD_REPEAT"}});
    AddDialog(Dlg::Change, "SifreDegis",
              {{"NEEDPWD0", 65867},
               {"EDIT_OLD_PIN", 0, "W5.DEPO.PWD_OLD"},
               {"NEEDPWD1", 65868},
               {"NEEDPWD2", 65869},
               {"EDIT_NEW_PIN", 0, "W5.DEPO.PWD_NEW"},
               {"EDIT_SURENEWPIN", 0, "W5.DEPO.PWD_NEW_REPEAT"}});
    AddDialog(Dlg::Entry, "SifreGir", {{"Lock_Txt", 0}, {"Label_Passwd", 34993}, {"Edit_Passwd", 0, ""}});    // the first changes
    // Needs the finished dialogs, as hiding them goes through their boxes and fields.
    HideAllBoxes();
}

ZelkW5DepotUi::DialogBox& ZelkW5DepotUi::AddDialog(Dlg kind, const char* name, const std::vector<DialogLine>& lines)
{
    DialogBox& box = _dialogs[size_t(kind)] = {ZelkW5Stack(Solid(R(name, Catcher, Middle, {}, {DialogW, 100}))), {}};
    for (const DialogLine& line : lines) {
        // Fields don't count here, only texts: in the Change dialog NEEDPWD2 is the fourth line
        // but the third text, and so it is red. The entry has two texts and no red one.
        const Color ink = box.Texts.size() == 2 ? Color{1, 0.33f, 0.28f} : Th().txt;    // the third text warns
        // A null key means a text. An empty key still makes a password field, just without
        // wording, as for Edit_Passwd.
        if (line.PasswordKey)
            box.Field(line.Name, *line.PasswordKey ? T(line.PasswordKey) : "",
                      {.content = InputField::Content::Masked, .limit = Economy::ZelkDepot::PasswordMax, .inset = {5, 1}});
        else
            box.Texts.emplace_back(box.Paragraph(line.Name, {.size = Th().sizeSecondary, .color = ink, .minSize = 10}),
                                   line.Text);
    }
    // Each field learns the index after its own. With two fields the first leads to 1, and the
    // second gives 2, which is past the end, so EnterDialog confirms.
    for (size_t next = 1; const Ref<InputField>& field : box.Fields)
        OnEnter(field, [this, next = next++] { EnterDialog(next); });
    const bool money = kind == Dlg::Money;
    box.AddButtons({{money ? "ensurebtn" : "Bn_OK", T("W5.DEPO.OK"), [this] { ClickDialogOk(); }, Kit::Primary},
                    {money ? "cancelbtn" : "Bn_Cancel", T("W5.DEPO.CANCEL"), [this] { ClickDialogCancel(); }}});
    if (kind == Dlg::Change)
        box.AddButtons({{"Bn_Clear", T("W5.DEPO.CLEAR"), [this] { ClickClear(); }}});
    return box;
}

void ZelkW5DepotUi::BuildMoneyBox()
{
    // No lines are passed, so the box has neither Texts nor Fields; its inputs belong to _amount.
    const DialogBox& box = AddDialog(Dlg::Money, "ParaKutusu", {});
    const float moneyY = Kit::HeaderH() + Pad, pointsY = moneyY + 36, height = Th().inputH, inRow = (RowH - height) / 2;
    _moneyTitle = Header(box.Rect, "", Kit::HeaderH());
    _moneyCaption = Kit::Label(box.Rect, "AltinSatir", Pad, moneyY, 0, RowH, Align::MidlineLeft, Kit::Gold);
    _pointCaption = Kit::Label(box.Rect, "PuanSatir", Pad, pointsY, 0, RowH, Align::MidlineLeft, Kit::Gold);
    const auto captions = Capitals({"W5.DEPO.IN_GOLD", "W5.DEPO.OUT_GOLD", "W5.DEPO.IN_POINTS", "W5.DEPO.OUT_POINTS"});
    // Wide enough for the widest of all four captions, because ShowMoney switches between deposit
    // and withdrawal without moving the fields.
    const float captionW = WidthFor(_moneyCaption, captions) + 2, x = captionW + 18;
    _moneyCaption->Box().SetWidth(captionW);
    _pointCaption->Box().SetWidth(captionW);
    // The limits count digits: six hold the cap of 200,000 gold and nine the cap of 100,000,000
    // points. Clamp then brings down what still fits the digits but is too much.
    _amount.Build(box.Rect,
                  {{{"jinedit", {x, moneyY + inRow, 56, height}, 6, "jintext"},
                    {"yinedit", {x + 80, moneyY + inRow, 30, height}, 2, "yintext"},
                    {"tongedit", {x + 134, moneyY + inRow, 30, height}, 2, "tongtext"},
                    {"pointedit", {x, pointsY + inRow, 107, height}, 9}}},
                  {.inset = {5, 1}}, [this] { Clamp(); });
    // The dialog has no Fields, so any index is past the end and Enter confirms from each amount.
    for (const Ref<InputField>& field : _amount)
        OnEnter(field, [this] { EnterDialog(_amount.size()); });
    Kit::Drawing(box.Rect, "pointlabel", ZelkLayouts::SpriteOf("DepotMoneyOpDlg", "pointlabel"), x + 109, pointsY, RowH);
    // The width fits both the inputs and the two buttons. With x at 98 the inputs need 288, and
    // buttons 120 wide need 276, so it becomes 288.
    box.Rect->SetSize({std::ceil(std::max(x + 190, 2 * Kit::CommonWidth(box.Buttons) + 36)), pointsY + 76});
    Kit::EvenRow(box.Rect->Width(), pointsY + 38, box.Buttons);
    // Done once here, because ShowBox returns before its own call for a box without password
    // fields.
    ZelkW5Mobil::GrowMenu(box.Rect);
}

}
