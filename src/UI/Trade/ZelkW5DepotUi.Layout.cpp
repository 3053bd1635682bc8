#include "UI/Trade/ZelkW5DepotUi.h"

#include "Base/Log.h"
#include "Engine/Render/Sprite.h"
#include "Features/Trade/ZelkDepot.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Trade/ZelkDepotPasswordUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Layout.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5SlotGrid.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Layout;
namespace Limits = Protocol::Game::DepotLimits;

namespace {

const ZelkW5FeatureHook<ZelkW5DepotUi> hook("W5Depo");

constexpr float WinW = 389, Gap = 4, Pitch = Kit::Slot + Gap, Pad = Kit::Pad, RowH = Kit::BtnH, MoneyY = 48, PointY = 84,
                ButtonY = 122, LowerH = 160, DialogW = 280, MenuW = 137;

float GridTop() { return Kit::HeaderH() + Pad; }
float GridH(int32_t rows) { return float(rows) * Pitch - Gap; }

/// As large as it is in the legacy dialog, in the middle of a row.
void AddPicture(const Ref<Box>& parent, const char* name, const std::shared_ptr<Sprite>& sprite, float x, float rowY)
{
    if (sprite)
        Kit::Drawing(parent, name, sprite, x, rowY + (RowH - sprite->Size().Y) / 2);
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
    _content = Stretch("Icerik", WindowRect);
    _content->MyNode().SetSiblingIndex(Win->CloseButton->MyNode().SiblingIndex());
    BuildGrid();
    BuildLower();
    BuildDialogs();
    LayGround(TipBox = ZelkW5Tooltip::Of(Scaled)->Rect());
    Layout(Rows);
    KeepDressed();
    for (const Ref<Label>& caption : _tabs->MyNode().All<Label>(true))    // each would take the largest that it has room for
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
                                   Limits::Height, Kit::Slot, Gap);
    for (int32_t i = 0; i < Limits::Width * Limits::Height; i++) {
        const int32_t x = i % Limits::Width, y = i / Limits::Width;
        const auto& cell = Cells.emplace_back(ZelkItemCell::Build(_content, Base::Format("D{0}_{1}", x, y), 0, 0, Kit::Slot,
                                                                  Limits::Panels[0], x, y, Ui->Items, /*slotBg*/ true));
        _grid->AdoptCell(x, y, cell->Rect(), cell->icon, cell->count);
    }
}

void ZelkW5DepotUi::BuildLower()
{
    _lower = Area(_content, "Alt", {0, 0, WinW, LowerH});
    std::vector<std::string> captions;
    for (size_t tab = 1; tab <= Limits::Panels.size(); tab++)
        captions.push_back(Up(T("W5.DEPO.TAB" + std::to_string(tab))));
    _tabs = ZelkW5TabBar::Create(Area(_lower, "Sekmeler", {Pad, Pad, WinW - 2 * Pad, RowH}), captions, RowH, 40);
    for (const Ref<Label>& caption : _tabs->MyNode().All<Label>(true))    // six of them leave no room for the usual margins
        caption->Box().SetSizeDelta({-4, caption->Box().SizeDelta().Y});
    _tabChosen = _tabs->Changed.Subscribe([this](int tab) {
        OnTab(tab);
        _tabs->Select(Tab(), /*notify*/ false);
    });

    const auto add = [this](const char* name, const char* key, std::function<void()> click) {
        RowButtons.push_back(Kit::Button(_lower, name, T(key), /*primary*/ false, std::move(click)));
    };
    add("Yatir", "W5.DEPO.DEPOSIT", [this] { ShowMoney(true); });
    add("Cek", "W5.DEPO.WITHDRAW", [this] { ShowMoney(false); });
    const float buttonW = Kit::CommonWidth(RowButtons), rowW = WinW - 2 * Pad - buttonW - 8;
    PlaceTL(RowButtons[0]->Rect(), WinW - Pad - buttonW, MoneyY, buttonW, RowH);
    PlaceTL(RowButtons[1]->Rect(), WinW - Pad - buttonW, PointY, buttonW, RowH);
    add("Duzenle", "W5.DEPO.SORT", [this] { OnSort(); });
    add("Genislet", "W5.DEPO.EXPAND", [this] { OnExpand(); });
    add("Sifre", "W5.DEPO.LOCK", [this] { OnLock(); });
    Kit::EvenRow(WinW, ButtonY, {RowButtons.begin() + 2, RowButtons.end()});
    LockButton = RowButtons.back()->button;

    MoneyZone = Area(_lower, "ParaSatiri", {Pad, MoneyY, rowW, RowH});
    _money = ZelkW5MoneyRow::Create(MoneyZone, Up(T("W5.DEPO.MONEY")), 60);
    MoneyZone->Get<Image>()->PointerTarget = true;
    const auto hover = MoneyZone->Add<ZelkHoverRelay>();
    hover->enter = [this] { ShowTip(true); };
    hover->exit = [this] { ShowTip(false); };
    const Ref<Box> points = &Patch(_lower, "PuanSatiri", {Pad, PointY, rowW, RowH}, {0, 0, 0, 0.28f})->Box();
    Caption(points, "PuanYazi", {8, 4, 60, 20}, T("W5.DEPO.POINTS"), {.size = 12.5f, .color = Th().gold, .spacing = 1});
    const auto ingot = ZelkLayouts::SpriteOf("DepotDlg", "ChildWin44");
    const float ingotRoom = 4 + (ingot ? ingot->Size().X : 0);
    AddPicture(points, "PuanSimge", ingot, rowW - ingotRoom, 0);
    _points = Caption(TR("Puan", points, ingotRoom + 2, 4, 140, 20), "",
                      {.size = Th().sizeSecondary, .color = Color::Of(246, 200, 0), .align = Align::MidlineRight});

    constexpr float menuH = 84;
    const Ref<Box> lock = RowButtons.back()->Rect();
    _menu = Solid(Area(_lower, "SifreMenu",
                       {lock->Position().X + (lock->Width() - MenuW) / 2, ButtonY + (RowH - menuH) / 2, MenuW, menuH}));
    const auto choice = [this](const char* name, float y, bool set) {
        return Kit::Button(_menu, name, "", false, [this, set] { OnMenu(set); }, Pad, y, MenuW - 2 * Pad)->label;
    };
    _menuSet = choice("Belirleme", Pad, /*set*/ true);
    _menuModify = choice("DegisKaldir", 46, /*set*/ false);
    _menu->SetActive(false);
}

void ZelkW5DepotUi::Layout(int32_t rows)
{
    const float dressing = Win->Rect()->Height() - HeightFor(Rows);    // the painted header is higher
    _grid->ShowRows(Rows = rows);
    PlaceTL(_lower, 0, GridTop() + GridH(rows));
    Win->Rect()->SetHeight(HeightFor(rows) + dressing);
}

// ---- the dialogs

void ZelkW5DepotUi::BuildDialogs()
{
    Catcher = Curtain(Scaled, "W5DepoModal", 0.45f);
    ZelkW5OverlayLayer::Make(Catcher, ModalSorting - Th().overlaySortingOrder);
    // The word about a wrong password comes with the entry that asks again, and lies over it.
    ZelkW5EscOrder::DepotBox.Set(
        this, [this] { return ModalShown(); }, [this] { return ZelkMsgBallUi::EscCancel() || PressEscModal(); });
    BuildMoneyBox();
    AddDialog(Dlg::Set, "SifreKur",
              {{"NEEDPWD0", 65864},
               {"NEEDPWD1", 65865},
               {.Name = "NEEDPWD2", .Text = 65866, .Warns = true},
               {"EDIT_NEW_PIN", 0, "W5.DEPO.PWD"},
               {"EDIT_SURENEWPIN", 0, "W5.DEPO.PWD_REPEAT"}});
    AddDialog(Dlg::Change, "SifreDegis",
              {{"NEEDPWD0", 65867},
               {"EDIT_OLD_PIN", 0, "W5.DEPO.PWD_OLD"},
               {"NEEDPWD1", 65868},
               {.Name = "NEEDPWD2", .Text = 65869, .Warns = true},
               {"EDIT_NEW_PIN", 0, "W5.DEPO.PWD_NEW"},
               {"EDIT_SURENEWPIN", 0, "W5.DEPO.PWD_NEW_REPEAT"}});
    AddDialog(Dlg::Entry, "SifreGir",
              {{"Lock_Txt", 0}, {"Label_Passwd", 34993}, {"Edit_Passwd", 0, ""}});    // the first one changes
    HideAllBoxes();
}

/// The money's dialog has no lines: its fields stand where BuildMoneyBox puts them.
const ZelkW5DepotUi::DialogBox& ZelkW5DepotUi::AddDialog(Dlg kind, const char* name, const std::vector<DialogLine>& lines)
{
    const bool money = kind == Dlg::Money;
    DialogBox& box = _dialogs[size_t(kind)];
    const Ref<Box> rect = box.Rect = Solid(R(name, Catcher, Middle, {}, {DialogW, 100}));
    const auto add = [&](const char* name, const char* key, std::function<void()> click) {
        box.Buttons.push_back(Kit::Button(rect, name, T(key), /*primary*/ box.Buttons.empty(), std::move(click)));
    };
    add(money ? "ensurebtn" : "Bn_OK", "W5.DEPO.OK", [this] { ClickDialogOk(); });
    add(money ? "cancelbtn" : "Bn_Cancel", "W5.DEPO.CANCEL", [this] { ClickDialogCancel(); });
    if (kind == Dlg::Change)
        add("Bn_Clear", "W5.DEPO.CLEAR", [this] { ClickClear(); });
    const float buttons = (Kit::CommonWidth(box.Buttons) + Kit::BtnGap) * float(box.Buttons.size()) - Kit::BtnGap;
    rect->SetWidth(std::ceil(std::max(DialogW, buttons + 2 * Pad)));

    box.Lines = ZelkW5Stack(rect);
    const float left = (rect->Width() - DialogW) / 2, height = Th().inputH;
    for (const DialogLine& line : lines) {
        if (!line.PasswordKey) {
            const Color ink = line.Warns ? Color{1, 0.33f, 0.28f} : Th().txt;
            box.Texts.emplace_back(box.Lines.Paragraph(line.Name, {.size = Th().sizeSecondary, .color = ink, .minSize = 10}),
                                   line.Text);
            continue;
        }
        const bool isAlone = !*line.PasswordKey;
        const Ref<Box> row = box.Lines.Line(line.Name, height);
        Caption(row, "Yazi", {left + Pad, 0, 117, height}, isAlone ? "" : T(line.PasswordKey),
                {.size = Th().sizeSecondary, .color = Th().gold, .align = Align::MidlineRight});
        box.Fields.push_back(
            FramedField(Area(row, "Alan", {left + (isAlone ? 40.0f : 135.0f), 0, isAlone ? 200.0f : 118.0f, height}),
                        {.size = Th().sizeSecondary,
                         .content = InputField::Content::Masked,
                         .limit = Economy::ZelkDepot::PasswordMax,
                         .inset = {5, 1}}));
    }
    return box;
}

void ZelkW5DepotUi::BuildMoneyBox()
{
    const auto& [rect, lines, texts, fields, buttons] = AddDialog(Dlg::Money, "ParaKutusu", {});
    const float moneyY = Kit::HeaderH() + Pad, pointsY = moneyY + 36;
    _moneyTitle = Header(rect, "", Kit::HeaderH());
    _moneyCaption = Kit::Label(rect, "AltinSatir", Pad, moneyY, 0, RowH, Align::MidlineLeft, /*gold*/ true);
    _pointCaption = Kit::Label(rect, "PuanSatir", Pad, pointsY, 0, RowH, Align::MidlineLeft, /*gold*/ true);
    float captionW = 0;    // of the longest, so that the fields stay where they are
    for (const char* key : {"W5.DEPO.IN_GOLD", "W5.DEPO.OUT_GOLD", "W5.DEPO.IN_POINTS", "W5.DEPO.OUT_POINTS"}) {
        _moneyCaption->SetText(Up(T(key)));
        captionW = std::max(captionW, std::ceil(_moneyCaption->PreferredWidth()) + 2);
    }
    _moneyCaption->Box().SetWidth(captionW);
    _pointCaption->Box().SetWidth(captionW);

    constexpr float goldW = 56, coinsW = 30, pointsW = 107, coin = 14, coinGap = 2, step = coinGap + 22;
    const float goldX = captionW + 18, silverX = goldX + goldW + step, copperX = silverX + coinsW + step,
                end = copperX + coinsW + step, inRow = (RowH - Th().inputH) / 2, height = Th().inputH;
    _amount.Build(rect,
                  {{{"jinedit", {goldX, moneyY + inRow, goldW, height}, 6},
                    {"yinedit", {silverX, moneyY + inRow, coinsW, height}, 2},
                    {"tongedit", {copperX, moneyY + inRow, coinsW, height}, 2},
                    {"pointedit", {goldX, pointsY + inRow, pointsW, height}, 9}}},
                  {.size = Th().sizeSecondary, .inset = {5, 1}}, [this] { Clamp(); });
    if (const auto& kit = Th().win)
        for (const auto& [name, x, picture] : {std::tuple("jintext", silverX, kit->coinGold),
                                               {"yintext", copperX, kit->coinSilver},
                                               {"tongtext", end, kit->coinCopper}})
            Drawn(Area(rect, name, {x - step + coinGap, moneyY + (RowH - coin) / 2, coin, coin}), picture)->SetKeepsAspect(true);
    AddPicture(rect, "pointlabel", ZelkLayouts::SpriteOf("DepotMoneyOpDlg", "pointlabel"), goldX + pointsW + coinGap, pointsY);

    rect->SetSize({std::ceil(std::max(end + coinGap, 2 * Kit::CommonWidth(buttons) + 36)), pointsY + 76});
    Kit::EvenRow(rect->Width(), pointsY + 38, buttons);
    ZelkW5Mobil::GrowMenu(rect);
}

}
