#include "UI/Trade/ZelkW5DepotUi.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Trade/ZelkDepot.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkGameUi.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiText.h"
#include "UI/Trade/ZelkDepotPasswordUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5MoneyInput.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5SlotGrid.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using Engine::Ui::InputField;
using ZelkUiText::T;
using ZelkW5Ui::Th;
using ZelkW5Ui::TL;
using ZelkW5Ui::Up;
namespace Kit = ZelkW5KitYapi;
namespace Limits = Protocol::Game::DepotLimits;

namespace {

const ZelkW5FeatureHook<ZelkW5DepotUi> hook("W5Depo");

constexpr float WinW = 389, Slot = 41, Gap = 4, Pitch = Slot + Gap, Pad = 10, RowH = 28, MoneyY = 48, PointY = 84, ButtonY = 122,
                LowerH = 160;
constexpr float DialogW = 340, MenuW = 177;

float GridTop() { return Kit::HeaderH() + Pad; }
float GridH(int32_t rows) { return float(rows) * Pitch - Gap; }

Ref<ZelkW5Button> AddButton(const Ref<Box>& parent, const char* name, const char* key, std::function<void()> click,
                            bool primary = false)
{
    return Kit::Button(parent, name, T(key), primary, std::move(click), 0, 0);
}

}

bool ZelkW5DepotUi::Ready(const ZelkGameUi& ui) { return ui.Depot && ui.DepotPassword && ui.Items; }
float ZelkW5DepotUi::HeightFor(int32_t rows) { return GridTop() + GridH(rows) + LowerH; }

void ZelkW5DepotUi::Build()
{
    Win = ZelkW5Window::Create(Scaled, "W5Depo_Pencere", "W5.WIN.DEPO", {WinW, HeightFor(Rows = RowsFor(-1))});
    Win->CloseRequest = [this] { Ui->Depot->CloseWindow(); };
    Win->escCloses = true;
    _content = ZelkW5Ui::Stretch("Icerik", Win->Rect());
    BuildGrid();
    BuildLower();
    BuildDialogs();
    Layout(Rows);
    KeepDressed();

    Ui->Depot->Wear(*this, {.root = &Win->MyNode(),
                            .show = [this](bool on) { Show(on); },
                            .open = [this] { return Open(); },
                            .hitPanels = [this] { return HitPanels(); }});
    Ui->Depot->SkinBagHidden = [this] {
        if (Dialog == Dlg::Set)
            HideAllBoxes();
    };
    Ui->DepotPassword->Wear(*this, {.show = [this](bool on) { ShowPassword(on); }, .open = [this] { return ModalShown(); }});
    _itemUsed = ZelkDepotUi::DepotItemUsed.Subscribe([this](const Items::ItemPtr&) { OnDepotItemUsed(); });
}

void ZelkW5DepotUi::BuildGrid()
{
    _grid = ZelkW5SlotGrid::Create(_content, "Izgara", (WinW - Limits::Width * Pitch + Gap) / 2, GridTop(), Limits::Width,
                                   Limits::Height, Slot, Gap);
    for (int32_t y = 0; y < Limits::Height; y++)
        for (int32_t x = 0; x < Limits::Width; x++) {
            const auto cell = ZelkItemCell::Build(_content, Base::Format("D{0}_{1}", x, y), 0, 0, Slot, Limits::Panels[0], x, y,
                                                  Ui->Items, /*slotBg*/ true);
            _grid->AdoptCell(x, y, cell->Rect(), cell->icon, cell->count);
            Cells.push_back(cell);
        }
}

void ZelkW5DepotUi::BuildLower()
{
    _lower = TL("Alt", _content, 0, 0, WinW, LowerH);
    std::vector<std::string> captions;
    for (size_t tab = 1; tab <= Limits::Panels.size(); tab++)
        captions.push_back(Up(T("W5.DEPO.TAB" + std::to_string(tab))));
    _tabs = ZelkW5TabBar::Create(TL("Sekmeler", _lower, Pad, Pad, WinW - 2 * Pad, RowH), captions, RowH, 40);
    for (const Ref<Label>& caption : _tabs->MyNode().All<Label>(true))    // six of them leave no room for the usual margins
        caption->Box().SetSizeDelta({-4, caption->Box().SizeDelta().Y});
    _tabChosen = _tabs->Changed.Subscribe([this](int tab) {
        OnTab(tab);
        _tabs->Select(Tab(), /*notify*/ false);
    });

    RowButtons = {AddButton(_lower, "Yatir", "W5.DEPO.DEPOSIT", [this] { ShowMoney(true); }),
                  AddButton(_lower, "Cek", "W5.DEPO.WITHDRAW", [this] { ShowMoney(false); }),
                  AddButton(_lower, "Duzenle", "W5.DEPO.SORT", [this] { OnSort(); }),
                  AddButton(_lower, "Genislet", "W5.DEPO.EXPAND", [this] { OnExpand(); }),
                  AddButton(_lower, "Sifre", "W5.DEPO.LOCK", [this] { OnLock(); })};
    const float buttonW = Kit::CommonWidth({RowButtons[0], RowButtons[1]}), rowW = WinW - 2 * Pad - buttonW - 8;
    ZelkW5Ui::PlaceTL(RowButtons[0]->Rect(), WinW - Pad - buttonW, MoneyY, buttonW, RowH);
    ZelkW5Ui::PlaceTL(RowButtons[1]->Rect(), WinW - Pad - buttonW, PointY, buttonW, RowH);
    Kit::EvenRow(WinW, ButtonY, {RowButtons.begin() + 2, RowButtons.end()});

    const Ref<Box> money = TL("ParaSatiri", _lower, Pad, MoneyY, rowW, RowH),
                   points = TL("PuanSatiri", _lower, Pad, PointY, rowW, RowH);
    _money = ZelkW5MoneyRow::Create(money, Up(T("W5.DEPO.MONEY")), 60);
    ZelkW5TipOn::Add(money, ZelkW5Tooltip::Create(Scaled), [this] { return MoneyTipText(); });
    ZelkW5Ui::Img(points, Color{0, 0, 0, 0.28f});
    ZelkW5Ui::Text(TL("PuanYazi", points, 8, 4, 60, 20), Up(T("W5.DEPO.POINTS")), 12.5f, Th().gold);
    ZelkW5Ui::Img(ZelkW5Ui::TR("PuanSimge", points, 4, 4, 24, 20), ZelkLayouts::SpriteOf("DepotDlg", "ChildWin44"));
    _points = ZelkW5Ui::Text(ZelkW5Ui::TR("Puan", points, 30, 4, 140, 20), "", Th().sizeSecondary, Color::Of(246, 200, 0),
                             Align::MidlineRight);

    _menu = ZelkW5Ui::TR("SifreMenu", _lower, Pad, ButtonY - 88, MenuW, 84);
    ZelkW5Ui::Panel(_menu, /*shadow*/ true, /*opaque*/ true);
    Kit::Button(
        _menu, "Belirleme", ZelkW5Wording::Text(35306).Shown(), false, [this] { OnMenu(true); }, Pad, Pad, MenuW - 2 * Pad);
    Kit::Button(
        _menu, "DegisKaldir", ZelkW5Wording::Text(35088).Shown(), false, [this] { OnMenu(false); }, Pad, 46, MenuW - 2 * Pad);
    _menu->SetActive(false);
}

void ZelkW5DepotUi::Layout(int32_t rows)
{
    const float dressing = Win->Rect()->Height() - HeightFor(Rows);    // the painted header is higher
    _grid->ShowRows(Rows = rows);
    ZelkW5Ui::PlaceTL(_lower, 0, GridTop() + GridH(rows));
    Win->Rect()->SetHeight(HeightFor(rows) + dressing);
}

ZelkW5DepotUi::DialogBox& ZelkW5DepotUi::AddDialog(Dlg kind, const char* name)
{
    DialogBox& box = _dialogs[size_t(kind)];
    box.Rect = ZelkW5Ui::R(name, _modal, {0.5f, 0.5f}, {}, {kind == Dlg::Change ? DialogW + 40 : DialogW, 200});
    ZelkW5Ui::Panel(box.Rect, /*shadow*/ true, /*opaque*/ true);
    box.Buttons = {
        AddButton(
            box.Rect, kind == Dlg::Money ? "ensurebtn" : "Bn_OK", "W5.DEPO.OK", [this] { ClickDialogOk(); }, /*primary*/ true),
        AddButton(box.Rect, kind == Dlg::Money ? "cancelbtn" : "Bn_Cancel", "W5.DEPO.CANCEL", [this] { ClickDialogCancel(); })};
    return box;
}

Ref<Label> ZelkW5DepotUi::AddLine(DialogBox& box, const char* name, uint32_t text, bool red)
{
    box.Lines.push_back(TL(name, box.Rect, 2 * Pad, 0, box.Rect->Width() - 4 * Pad, 16));
    const Ref<Label> label = ZelkW5Ui::Text(box.Lines.back(), ZelkW5Wording::Text(text), Th().sizeSecondary,
                                            red ? Color{1, 0.33f, 0.28f} : Th().txt, Align::TopLeft);
    ZelkW5Ui::Wrap(label, true);
    return label;
}

void ZelkW5DepotUi::AddPasswordRow(DialogBox& box, const char* name, const char* key)
{
    const float middle = box.Rect->Width() / 2;
    const Ref<Box> row =
        box.Lines.emplace_back(key ? TL(name, box.Rect, 0, 0, 2 * middle, RowH) : TL(name, box.Rect, middle - 100, 0, 200, RowH));
    if (key)
        ZelkW5Ui::Text(TL("Yazi", row, middle - 140, 0, 127, RowH), T(key), Th().sizeSecondary, Th().gold, Align::MidlineRight);
    const Ref<InputField> field =
        box.Fields.emplace_back(ZelkW5Input::Create(key ? TL("Alan", row, middle - 5, 0, 118, RowH) : row)->field);
    field->Kind = InputField::Content::Masked;
    field->CharacterLimit = Economy::ZelkDepot::PasswordMax;
}

void ZelkW5DepotUi::BuildDialogs()
{
    constexpr float beyond = -2000;
    _modal = ZelkW5Ui::Stretch("W5DepoModal", Scaled, beyond, beyond, beyond, beyond);
    ZelkUiKit::Panel(_modal, {0, 0, 0, 0.45f}, /*frame*/ false);
    ZelkW5OverlayLayer::Make(_modal, -10);
    ZelkW5Esc::Register(this, ZelkW5Esc::Modal, [this] { return ModalShown(); }, [this] { return ClickDialogCancel(), true; });
    BuildMoneyBox();

    DialogBox& set = AddDialog(Dlg::Set, "SifreKur");
    AddLine(set, "NEEDPWD0", 65864);
    AddLine(set, "NEEDPWD1", 65865);
    AddLine(set, "NEEDPWD2", 65866, /*red*/ true);
    AddPasswordRow(set, "EDIT_NEW_PIN", "W5.DEPO.PWD");
    AddPasswordRow(set, "EDIT_SURENEWPIN", "W5.DEPO.PWD_REPEAT");

    DialogBox& change = AddDialog(Dlg::Change, "SifreDegis");
    change.Buttons.push_back(AddButton(change.Rect, "Bn_Clear", "W5.DEPO.CLEAR", [this] { ClickClear(); }));
    AddLine(change, "NEEDPWD0", 65867);
    AddPasswordRow(change, "EDIT_OLD_PIN", "W5.DEPO.PWD_OLD");
    AddLine(change, "NEEDPWD1", 65868);
    AddLine(change, "NEEDPWD2", 65869, /*red*/ true);
    AddPasswordRow(change, "EDIT_NEW_PIN", "W5.DEPO.PWD_NEW");
    AddPasswordRow(change, "EDIT_SURENEWPIN", "W5.DEPO.PWD_NEW_REPEAT");

    DialogBox& entry = AddDialog(Dlg::Entry, "SifreGir");
    _lockLine = AddLine(entry, "Lock_Txt", 0);
    AddLine(entry, "Label_Passwd", 34993);
    AddPasswordRow(entry, "Edit_Passwd", nullptr);
    HideAllBoxes();
}

void ZelkW5DepotUi::BuildMoneyBox()
{
    constexpr float width = 400, fieldX = 140, secondRow = 36;
    const DialogBox& box = AddDialog(Dlg::Money, "ParaKutusu");
    const float top = ZelkW5Skin::HeaderH;
    box.Rect->SetSize({width, top + 120});
    _moneyTitle = ZelkW5Ui::Header(box.Rect, "");
    _moneyCaption = Kit::Label(box.Rect, "AltinSatir", 2 * Pad, top, fieldX - 2 * Pad, RowH, Align::MidlineLeft, /*gold*/ true);
    _pointCaption =
        Kit::Label(box.Rect, "PuanSatir", 2 * Pad, top + secondRow, fieldX - 2 * Pad, RowH, Align::MidlineLeft, /*gold*/ true);
    _amount = ZelkW5MoneyInput::Create(TL("Tutar", box.Rect, fieldX, top, width - fieldX - 2 * Pad, RowH),
                                       Economy::ZelkDepot::MaxMoneyInPlayer / 10000);
    _amount->gold->MyNode().Name = "jinedit";
    _amount->silver->MyNode().Name = "yinedit";
    _amount->copper->MyNode().Name = "tongedit";
    _typed = _amount->Changed.Subscribe([this] { Clamp(); });
    _pointAmount = ZelkW5Input::Create(TL("pointedit", box.Rect, fieldX, top + secondRow, 107, RowH), "", /*numeric*/ true);
    ZelkW5Ui::Img(TL("pointlabel", box.Rect, fieldX + 109, top + secondRow + 4, 24, 20),
                  ZelkLayouts::SpriteOf("DepotMoneyOpDlg", "pointlabel"));
    Kit::EvenRow(width, top + 76, box.Buttons);
}

void ZelkW5DepotUi::Flow(const DialogBox& box)
{
    float y = 2 * Pad;
    for (const Ref<Box>& line : box.Lines) {
        if (const Ref<Label> text = line->Find<Label>())
            line->SetHeight(text->Text().empty() ? 0 : std::ceil(text->PreferredHeight()) + 1);
        ZelkW5Ui::PlaceTL(line, line->Position().X, y);
        y += line->Height() > 0 ? line->Height() + 8 : 0;
    }
    Kit::EvenRow(box.Rect->Width(), y + 2, box.Buttons);
    box.Rect->SetHeight(y + RowH + 2 * Pad);
}

}
