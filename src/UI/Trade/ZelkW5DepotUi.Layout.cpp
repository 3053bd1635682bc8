#include "UI/Trade/ZelkW5DepotUi.h"

#include "Base/Log.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Trade/ZelkDepot.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/ZelkGameUi.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Trade/ZelkDepotPasswordUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5SlotGrid.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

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
constexpr float PwdW = 280, PwdFieldX = 135, PwdFieldW = 118, MenuW = 137, Coin = 14, CoinGap = 2;

float GridTop() { return Kit::HeaderH() + Pad; }
float GridH(int32_t rows) { return float(rows) * Pitch - Gap; }

Ref<ZelkW5Button> AddButton(const Ref<Box>& parent, const char* name, const char* key, std::function<void()> click,
                            bool primary = false)
{
    return Kit::Button(parent, name, T(key), primary, std::move(click), 0, 0);
}

void MakeSolid(const Ref<Box>& box)
{
    ZelkW5Ui::Panel(box)->Find<Image>()->PointerTarget = true;
    ZelkW5Pieces::LayGround(box);
}

Ref<InputField> AddField(const Ref<Box>& rect, int limit, InputField::Content content)
{
    const Align align = content == InputField::Content::Masked ? Align::MidlineLeft : Align::MidlineRight;
    return FramedField(rect, {.size = Th().sizeSecondary, .align = align, .content = content, .limit = limit, .inset = {5, 1}});
}

Ref<InputField> AddPasswordField(const Ref<Box>& rect)
{
    return AddField(rect, Economy::ZelkDepot::PasswordMax, InputField::Content::Masked);
}

/// A picture of a legacy dialog, as large as it is, with its left edge at x and its middle at y.
void AddLegacyPicture(const Ref<Box>& parent, const char* name, const std::shared_ptr<Sprite>& sprite, float x, float y)
{
    if (sprite)
        Kit::Drawing(parent, name, sprite, x, y - sprite->Size().Y / 2);
}

}

bool ZelkW5DepotUi::Ready(const ZelkGameUi& ui) { return ui.Depot && ui.DepotPassword && ui.Items; }
float ZelkW5DepotUi::HeightFor(int32_t rows) { return GridTop() + GridH(rows) + LowerH; }

void ZelkW5DepotUi::Build()
{
    Win = ZelkW5Window::Create(Scaled, "W5Depo_Pencere", "W5.WIN.DEPO", {WinW, HeightFor(Rows = RowsFor(-1))});
    Win->CloseRequest = [this] { Ui->Depot->CloseWindow(); };
    ZelkW5EscOrder::DepotWin.Set(
        this, [this] { return Open(); }, [this] { return PressEsc(); }, [this] { return Win->_openedAt; });
    WindowRect = Win->Rect();
    _content = ZelkW5Ui::Stretch("Icerik", WindowRect);
    _content->MyNode().SetSiblingIndex(Win->CloseButton->MyNode().SiblingIndex());
    BuildGrid();
    BuildLower();
    BuildModal();
    _tip = ZelkW5Tooltip::Create(Scaled);
    TipBox = Box::Of(*Scaled->MyNode().FindChild(ZelkW5Tooltip::BoxName));
    ZelkW5Pieces::LayGround(TipBox);
    Layout(Rows);
    KeepDressed();
    for (const Ref<Label>& caption :
         _tabs->MyNode().All<Label>(true))    // each would take the largest letters that it has room for
        caption->SetAutoSize(ZelkW5Skin::SizeMin, ZelkW5Skin::SizeMin);

    Ui->Depot->Wear(*this, {.root = &Win->MyNode(),
                            .show = [this](bool on) { Show(on); },
                            .open = [this] { return Open(); },
                            .hitPanels = [this] { return HitPanels(); }});
    Ui->Depot->SkinBagHidden = [this] { OnBagHidden(); };
    Ui->DepotPassword->Wear(*this, {.show = [this](bool on) { on ? ShowPwd(Ui->DepotPassword->Current) : HidePwd(); },
                                    .open = [this] { return ModalShown(); }});
    _itemUsed = ZelkDepotUi::DepotItemUsed.Subscribe([this](const Items::ItemPtr&) { OnDepotItemUsed(); });
    Base::Log::Info("[W5-DEPO] kuruldu");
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
    LockButton = RowButtons.back()->button;
    BuildMoneyRows(rowW);
    BuildMenu();
}

void ZelkW5DepotUi::BuildMoneyRows(float width)
{
    MoneyZone = TL("ParaSatiri", _lower, Pad, MoneyY, width, RowH);
    _money = ZelkW5MoneyRow::Create(MoneyZone, Up(T("W5.DEPO.MONEY")), 60);
    MoneyZone->Get<Image>()->PointerTarget = true;
    const auto hover = MoneyZone->Add<ZelkHoverRelay>();
    hover->enter = [this] { ShowTip(true); };
    hover->exit = [this] { ShowTip(false); };

    const Ref<Box> points = TL("PuanSatiri", _lower, Pad, PointY, width, RowH);
    ZelkW5Ui::Img(points, Color{0, 0, 0, 0.28f});
    ZelkW5Pieces::Caption(points, "PuanYazi", {8, 4, 60, 20}, T("W5.DEPO.POINTS"),
                          {.size = 12.5f, .color = Th().gold, .spacing = 1});
    const auto ingot = ZelkLayouts::SpriteOf("DepotDlg", "ChildWin44");
    const float ingotRoom = 4 + (ingot ? ingot->Size().X : 0);
    AddLegacyPicture(points, "PuanSimge", ingot, width - ingotRoom, RowH / 2);
    _points = ZelkW5Ui::Text(ZelkW5Ui::TR("Puan", points, ingotRoom + 2, 4, 140, 20), "", Th().sizeSecondary,
                             Color::Of(246, 200, 0), Align::MidlineRight);
}

void ZelkW5DepotUi::BuildMenu()
{
    constexpr float height = 84;
    const Ref<Box> lock = RowButtons.back()->Rect();
    _menu =
        TL("SifreMenu", _lower, lock->Position().X + (lock->Width() - MenuW) / 2, ButtonY + (RowH - height) / 2, MenuW, height);
    MakeSolid(_menu);
    const auto add = [this](const char* name, float y, bool set) {
        return Kit::Button(_menu, name, "", false, [this, set] { OnMenu(set); }, Pad, y, MenuW - 2 * Pad)->label;
    };
    _menuSet = add("Belirleme", Pad, /*set*/ true);
    _menuModify = add("DegisKaldir", 46, /*set*/ false);
    _menu->SetActive(false);
}

void ZelkW5DepotUi::Layout(int32_t rows)
{
    const float dressing = Win->Rect()->Height() - HeightFor(Rows);    // the painted header is higher
    _grid->ShowRows(Rows = rows);
    ZelkW5Ui::PlaceTL(_lower, 0, GridTop() + GridH(rows));
    Win->Rect()->SetHeight(HeightFor(rows) + dressing);
}

void ZelkW5DepotUi::BuildModal()
{
    constexpr float beyond = -2000;
    Catcher = ZelkW5Ui::Stretch("W5DepoModal", Scaled, beyond, beyond, beyond, beyond);
    ZelkUiKit::Panel(Catcher, {0, 0, 0, 0.45f}, /*frame*/ false);
    ZelkW5OverlayLayer::Make(Catcher, ModalSorting - Th().overlaySortingOrder);
    // The word about a wrong password comes with the entry that asks again, and lies over it.
    ZelkW5EscOrder::DepotBox.Set(
        this, [this] { return ModalShown(); }, [this] { return ZelkMsgBallUi::EscCancel() || PressEscModal(); });
    BuildMoneyBox();
    BuildSet();
    BuildChange();
    BuildEntry();
    HideAllBoxes();
}

ZelkW5DepotUi::DialogBox& ZelkW5DepotUi::AddDialog(Dlg kind, const char* name)
{
    const bool money = kind == Dlg::Money;
    DialogBox& box = _dialogs[size_t(kind)];
    box.Rect = ZelkW5Ui::R(name, Catcher, {0.5f, 0.5f}, {}, {PwdW, 100});
    MakeSolid(box.Rect);
    box.Buttons = {AddButton(
                       box.Rect, money ? "ensurebtn" : "Bn_OK", "W5.DEPO.OK", [this] { ClickDialogOk(); }, /*primary*/ true),
                   AddButton(box.Rect, money ? "cancelbtn" : "Bn_Cancel", "W5.DEPO.CANCEL", [this] { ClickDialogCancel(); })};
    if (kind == Dlg::Change)
        box.Buttons.push_back(AddButton(box.Rect, "Bn_Clear", "W5.DEPO.CLEAR", [this] { ClickClear(); }));
    const float buttons = (Kit::CommonWidth(box.Buttons) + Kit::BtnGap) * float(box.Buttons.size()) - Kit::BtnGap;
    box.Rect->SetWidth(std::ceil(std::max(PwdW, buttons + 2 * Pad)));
    return box;
}

void ZelkW5DepotUi::AddLine(DialogBox& box, const char* name, uint32_t text, bool red)
{
    const Ref<Box> line = box.Lines.emplace_back(TL(name, box.Rect, Pad, 0, box.Rect->Width() - 2 * Pad, 16));
    const Ref<Label> label =
        ZelkW5Ui::Text(line, "", Th().sizeSecondary, red ? Color{1, 0.33f, 0.28f} : Th().txt, Align::TopLeft);
    ZelkW5Ui::Wrap(label, true);
    box.Texts.emplace_back(label, text);
}

void ZelkW5DepotUi::AddPasswordRow(DialogBox& box, const char* name, const char* key)
{
    const float left = (box.Rect->Width() - PwdW) / 2, height = Th().inputH;
    const Ref<Box> row = box.Lines.emplace_back(TL(name, box.Rect, 0, 0, box.Rect->Width(), height));
    ZelkW5Ui::Text(TL("Yazi", row, left + Pad, 0, 117, height), T(key), Th().sizeSecondary, Th().gold, Align::MidlineRight);
    box.Fields.push_back(AddPasswordField(TL("Alan", row, left + PwdFieldX, 0, PwdFieldW, height)));
}

void ZelkW5DepotUi::BuildSet()
{
    DialogBox& box = AddDialog(Dlg::Set, "SifreKur");
    AddLine(box, "NEEDPWD0", 65864);
    AddLine(box, "NEEDPWD1", 65865);
    AddLine(box, "NEEDPWD2", 65866, /*red*/ true);
    AddPasswordRow(box, "EDIT_NEW_PIN", "W5.DEPO.PWD");
    AddPasswordRow(box, "EDIT_SURENEWPIN", "W5.DEPO.PWD_REPEAT");
}

void ZelkW5DepotUi::BuildChange()
{
    DialogBox& box = AddDialog(Dlg::Change, "SifreDegis");
    AddLine(box, "NEEDPWD0", 65867);
    AddPasswordRow(box, "EDIT_OLD_PIN", "W5.DEPO.PWD_OLD");
    AddLine(box, "NEEDPWD1", 65868);
    AddLine(box, "NEEDPWD2", 65869, /*red*/ true);
    AddPasswordRow(box, "EDIT_NEW_PIN", "W5.DEPO.PWD_NEW");
    AddPasswordRow(box, "EDIT_SURENEWPIN", "W5.DEPO.PWD_NEW_REPEAT");
}

void ZelkW5DepotUi::BuildEntry()
{
    constexpr float fieldW = 200;
    DialogBox& box = AddDialog(Dlg::Entry, "SifreGir");
    AddLine(box, "Lock_Txt", 0);    // depends on what the entry is shown for
    AddLine(box, "Label_Passwd", 34993);
    box.Lines.push_back(TL("Edit_Passwd", box.Rect, (box.Rect->Width() - fieldW) / 2, 0, fieldW, Th().inputH));
    box.Fields.push_back(AddPasswordField(box.Lines.back()));
}

void ZelkW5DepotUi::BuildMoneyBox()
{
    constexpr float pointsW = 107;
    const DialogBox& box = AddDialog(Dlg::Money, "ParaKutusu");
    const float moneyY = Kit::HeaderH() + Pad, pointsY = moneyY + 36, inset = (RowH - Th().inputH) / 2;
    _moneyTitle = ZelkW5Ui::Header(box.Rect, "", Kit::HeaderH());
    _moneyCaption = Kit::Label(box.Rect, "AltinSatir", Pad, moneyY, 0, RowH, Align::MidlineLeft, /*gold*/ true);
    _pointCaption = Kit::Label(box.Rect, "PuanSatir", Pad, pointsY, 0, RowH, Align::MidlineLeft, /*gold*/ true);
    float captionW = 0;    // of the longest, so that the fields stay where they are
    for (const char* key : {"W5.DEPO.IN_GOLD", "W5.DEPO.OUT_GOLD", "W5.DEPO.IN_POINTS", "W5.DEPO.OUT_POINTS"}) {
        _moneyCaption->SetText(Up(T(key)));
        captionW = std::max(captionW, std::ceil(_moneyCaption->PreferredWidth()) + 2);
    }
    _moneyCaption->Box().SetWidth(captionW);
    _pointCaption->Box().SetWidth(captionW);

    const float fieldsX = captionW + 18;
    const auto& kit = Th().win;
    const struct {
        std::string Name;
        float Width;
        int Digits;
        std::shared_ptr<Sprite> Picture;
    } coins[] = {{"jin", 56, 6, kit ? kit->coinGold : nullptr},
                 {"yin", 30, 2, kit ? kit->coinSilver : nullptr},
                 {"tong", 30, 2, kit ? kit->coinCopper : nullptr}};
    float x = fieldsX;
    for (size_t i = 0; const auto& [name, width, digits, picture] : coins) {
        _amount[i++] =
            AddField(TL(name + "edit", box.Rect, x, moneyY + inset, width, Th().inputH), digits, InputField::Content::Integer);
        ZelkW5Pieces::Drawn(TL(name + "text", box.Rect, x + width + CoinGap, moneyY + (RowH - Coin) / 2, Coin, Coin), picture)
            ->SetKeepsAspect(true);
        x += width + CoinGap + 22;
    }
    _amount[AmountFields::Points] =
        AddField(TL("pointedit", box.Rect, fieldsX, pointsY + inset, pointsW, Th().inputH), 9, InputField::Content::Integer);
    AddLegacyPicture(box.Rect, "pointlabel", ZelkLayouts::SpriteOf("DepotMoneyOpDlg", "pointlabel"), fieldsX + pointsW + CoinGap,
                     pointsY + RowH / 2);
    for (const Ref<InputField>& field : _amount)
        field->Changed.Add([this](const std::string&) { Clamp(); });

    box.Rect->SetSize({std::ceil(std::max(x + CoinGap, 2 * Kit::CommonWidth(box.Buttons) + 36)), pointsY + 76});
    Kit::EvenRow(box.Rect->Width(), pointsY + 38, box.Buttons);
}

void ZelkW5DepotUi::Flow(const DialogBox& box)
{
    constexpr float gap = 8, smallest = 10, mostLines = 3;
    for (const auto& [label, id] : box.Texts) {
        Box& line = label->Box();
        label->SetFontSize(Th().sizeSecondary);
        label->SetText("Ay");
        const Vec2 room{line.Width(), mostLines * label->PreferredHeight(line.Width()) + 1};
        label->SetText(id != 0 ? Tx(id) : Markup());
        label->SetFontSize(label->LargestFontSize(smallest, Th().sizeSecondary, room));
        line.SetActive(!label->Text().empty());
        line.SetHeight(std::ceil(label->PreferredHeight(line.Width())) + 1);
    }
    float y = Pad;
    for (const Ref<Box>& line : box.Lines)
        if (line->MyNode().ActiveSelf()) {
            ZelkW5Ui::PlaceTL(line, line->Position().X, y);
            y += line->Height() + gap;
        }
    y += Pad - gap;
    Kit::EvenRow(box.Rect->Width(), y, box.Buttons);
    box.Rect->SetHeight(y + RowH + Pad);
}

}
