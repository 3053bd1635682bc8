/*
 * Builds the legacy bag, the equipment window and their tooltip, and offers the actions that open
 * the two windows. Build puts the component on a box stretched over the canvas, makes the three
 * parts and then sets the font. The windows start switched off, and the actions toggle them.
 * Without the NUI_ITEM layout there is no component at all; other missing layouts or controls are
 * left out, so Equip and the money labels may be null.
 */
#include "UI/Items/ZelkBagUi.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/Items/ZelkBagSplit.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/PlayerAction.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace Panels = Items::ZelkPanels;

namespace {

// action is a plain function pointer, so the lambdas passed here can capture nothing and get the
// bag as their argument. A missing window or control gets no handler, and ui is checked again when
// the click comes.
void OnClick(const Ref<ZelkUiWindow>& window, std::string_view control, const Ref<ZelkBagUi>& ui, void (*action)(ZelkBagUi&))
{
    if (const Ref<Button> button = window ? window->Button(control) : nullptr)
        button->Clicked.Add([ui, action] {
            if (ui)
                action(*ui);
        });
}

const PlayerAction characterAction({.Place = 100,
                                    .Menu = ActionMenu::Main,
                                    .Name = "BN_FUNC_0",
                                    .Key = "ATTRIBUTE1",
                                    .Usual = Engine::Key::C,
                                    .Listed = KeyHeading::Windows,
                                    .Text = "W5.TIP.CHARACTER",
                                    .GameText = 4952,
                                    .Do = [](ZelkGameUi& ui) {
                                        // An open window may be closed in any case; DeadRefused is
                                        // asked only before opening.
                                        if (ui.Items && (ui.Items->EquipOpen() || !ZelkWindowKinds::DeadRefused(ui.client)))
                                            ui.Items->ToggleEquip();
                                    }});

const PlayerAction bagAction({.Place = 110,
                              .Menu = ActionMenu::Main,
                              .Name = "BN_FUNC_2",
                              .Key = "ITEM1",
                              .Usual = Engine::Key::B,
                              .Listed = KeyHeading::Windows,
                              .Text = "W5.TIP.BAG",
                              .GameText = 5246,
                              .Do =
                                  [](ZelkGameUi& ui) {
                                      if (ui.Items && (ui.Items->BagOpen() || !ZelkWindowKinds::DeadRefused(ui.client)))
                                          ui.Items->ToggleBag();
                                  },
                              .ByKey =
                                  [](ZelkGameUi& ui) {
                                      // The key asks DeadRefused for an open bag too, so unlike
                                      // the menu entry it does not close the bag when that
                                      // refuses.
                                      if (ui.Items && !ZelkWindowKinds::DeadRefused(ui.client))
                                          ui.Items->ToggleBag();
                                  }});

}

// Pairs a control of the layout with a position in the Equipment panel. BuildEquip passes the
// number, not the place in this list, as the X of the cell: PIC_XIE gets 8.
const std::array<std::pair<const char*, int32_t>, 20> ZelkBagUi::EquipSlots = {
    {{"PIC_MAO", 0},    {"PIC_XIANGLIAN", 1},      {"PIC_YIFU", 2},          {"PIC_HUWAN", 3},        {"PIC_DUN", 4},
     {"PIC_DAO", 5},    {"PIC_RIGHT_JIEZHI", 6},   {"PIC_LEFT_JIEZHI", 7},   {"PIC_XIE", 8},          {"PIC_TESHU", 9},
     {"PIC_BEIQI", 10}, {"PIC_ZHIHUAN", 11},       {"PIC_HUYAO", 12},        {"PIC_HUJIAN", 13},      {"PIC_CHIBANG", 14},
     {"PIC_TAIJI", 15}, {"PIC_FASHION_MAOZI", 16}, {"PIC_FASHION_YIFU", 17}, {"PIC_FASHION_PET", 18}, {"PIC_EMPTY", 19}}};

// Build may return an empty Ref, which is why the actions above check ui.Items first.
const UiPart legacyBagPart = OnCanvas<ZelkBagUi>(80, [](ZelkGameUi& ui) { ui.Items = ZelkBagUi::Build(ui.canvas, ui.client); });

Ref<ZelkBagUi> ZelkBagUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    if (!ZelkLayouts::Exists("NUI_ITEM"))
        return {};
    const Ref<ZelkBagUi> ui = ZelkUiKit::Stretch("EsyaPencereleri", &canvas->Box(), 0, 0, 0, 0)->Add<ZelkBagUi>();
    ui->_client = client;
    ui->CanvasRoot = &canvas->Box();
    ui->BuildBag();
    ui->BuildEquip();
    ui->BuildTip();
    // Has to follow the three builds, as the labels must exist by then. Without a font they keep
    // the one they have.
    if (const auto& font = Game::ZelkLabel::Font())
        for (const Ref<Label>& text : ui->MyNode().All<Label>(true))
            text->SetFont(font);
    return ui;
}

Ref<ZelkUiWindow> ZelkBagUi::Place(const Ref<Box>& parent, std::string_view layout, float anchorX, float anchorY, float x,
                                   float y)
{
    return ZelkLayouts::Place(parent, layout, {anchorX, anchorY}, {x, y});
}

Ref<Label> ZelkBagUi::Money(const Ref<ZelkUiWindow>& window, std::string_view control)
{
    const Ref<Label> text = window ? window->Text(control) : nullptr;
    if (text) {
        text->SetAlign(Align::MidlineRight);
        text->SetFontSize(12);
        text->SetColor(Color::Of(246, 200, 0));
    }
    return text;
}

void ZelkBagUi::BuildBag()
{
    // Bag is assigned in the condition; if the layout can't be placed, no cells or handlers are
    // made.
    if (!(Bag = Place(Box::Of(MyNode()), "NUI_ITEM", 1, 0.5f, -60, 40)))
        return;
    for (const char* unused : {"GRID_SPECIAL_ITEM", "BN_MoneyLock_LOCK", "PIC_LOCK", "PIC_UNLOCK", "tongbao_ditu", "tongbao_pic",
                               "Label_point", "tongbao_label", "POINT_BAK"})
        Bag->Show(unused, false);
    OnClick(Bag, "BN_CLOSE", this, [](ZelkBagUi& bag) { bag.HideBag(); });
    // Easily confused with BN_TRIM below: this button switches the split mode, that one sorts the
    // bag.
    OnClick(Bag, "BN_TRIM1", this, [](ZelkBagUi&) { ZelkBagSplit::Toggle(); });
    OnClick(Bag, "warehouse", this, [](ZelkBagUi& bag) { bag.WarehouseButton(); });
    OnClick(Bag, "BN_TRIM", this, [](ZelkBagUi&) {
        if (Items::ZelkInventory::Instance)
            ZelkNotice::Tell("pencere", Items::ZelkInventory::Instance->SortPanel(Panels::Bag));
    });
    if (const Ref<Box> grid = Bag->Get("GRID")) {
        grid->SetActive(true);
        grid->Get<Image>()->SetColor({0, 0, 0, 0.01f});
        grid->Add<Engine::Ui::RectMask>();
        // Tall enough for the rows of the whole bag and hung from the upper edge of the grid, so
        // the cells run downwards with a negative Y.
        const Ref<Box> content = ZelkUiKit::Rect("Icerik", grid, {0, 1}, {1, 1}, {0, 1}, {}, {0, Cell * Panels::BagHeight});
        const Ref<Engine::Ui::ScrollView> scroll = grid->Add<Engine::Ui::ScrollView>();
        scroll->SetContent(content);
        scroll->Step = Cell;
        // Goes row by row, so the cell at (x, y) has the index y * BagWidth + x in _bagCells. A
        // cell starts 1 inside its square and is Cell - 2 wide, which leaves a gap of 2 to its
        // neighbour.
        for (int32_t y = 0; y < Panels::BagHeight; y++)
            for (int32_t x = 0; x < Panels::BagWidth; x++)
                _bagCells.push_back(ZelkItemCell::Build(content, Base::Format("H{0}_{1}", x, y), float(x) * Cell + 1,
                                                        -float(y) * Cell - 1, Cell - 2, Panels::Bag, x, y, this, true));
    }
    _free = {Money(Bag, "free_jin"), Money(Bag, "free_yin"), Money(Bag, "free_tong")};
    _bound = {Money(Bag, "LB_MenoyNum"), Money(Bag, "yin_num"), Money(Bag, "tong_num")};
    Bag->MyNode().SetActive(false);
}

void ZelkBagUi::BuildEquip()
{
    if (!(Equip = Place(Box::Of(MyNode()), "NewPlayerEquipDlg", 0, 0.5f, 60, -40)))
        return;
    // A control that the layout lacks gets no cell, so an index in _equipCells need not be the
    // position. The cells hang on the window itself and take their place and width from the
    // control.
    for (const auto& [control, position] : EquipSlots)
        if (const Ref<Box> slot = Equip->Get(control))
            _equipCells.push_back(ZelkItemCell::Build(&Equip->Rect(), Base::Format("Yuva_{0}", position), slot->Position().X,
                                                      slot->Position().Y, slot->Width(), Panels::Equipment, position, 0, this,
                                                      false));
    OnClick(Equip, "BN_CLOSE", this, [](ZelkBagUi& bag) { bag.Equip->MyNode().SetActive(false); });
    Equip->MyNode().SetActive(false);
}

void ZelkBagUi::BuildTip()
{
    // With its pivot at the upper left, the tip spreads to the right and down from the point where
    // it is put.
    _tip = ZelkUiKit::Rect("EsyaIpucu", Box::Of(MyNode()), {0, 0}, {0, 0}, {0, 1}, {}, {240, 120});
    const Ref<Canvas> above = _tip->Add<Canvas>();
    // A canvas of its own with a high order lets the tip be drawn over the windows, whatever its
    // place among the siblings.
    above->SetSortingOrder(30000);
    ZelkW5UiPost::Nested(above);
    ZelkUiKit::Panel(_tip, ZelkUiKit::PanelColor, true);
    _tipText = ZelkUiKit::Text(ZelkUiKit::Stretch("Metin", _tip, 8, 8, 6, 6), "", 13, {}, Align::TopLeft);
    _tip->SetActive(false);
}

}
