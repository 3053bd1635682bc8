/*
 * Builds the shop window from the "NpcTradeDlg" layout and adds what the layout lacks: captions, a
 * scrolled grid of goods, the buy back cells and a tip. Build places the layout and calls
 * BuildWin, which wires the controls and has AddCell make the cells. Clicks and hovers then go to
 * the window's other methods.
 */
#include "UI/Trade/ZelkShopUi.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

const UiPart legacyShopPart =
    OnCanvas<ZelkShopUi>(90, [](ZelkGameUi& ui) { ui.Shop = ZelkShopUi::Build(ui.canvas, ui.client, ui.Items); });

Ref<ZelkShopUi> ZelkShopUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag)
{
    // Without the layout there is no window, so callers must expect an empty result, as
    // ZelkRepairBar::Attach does.
    if (!ZelkLayouts::Exists("NpcTradeDlg"))
        return {};
    const Ref<Box> root = ZelkW5Ui::Stretch("Dukkan", &canvas->Box());
    const Ref<ZelkShopUi> ui = root->Add<ZelkShopUi>();
    ui->_client = client;
    ui->_bag = bag;
    ui->Win = ZelkLayouts::Place(root, "NpcTradeDlg", {1, 0.5f}, {-450, 40});
    ui->BuildWin();
    ZelkPanelWindowKit::UseGameFont(&root->MyNode());
    // Only Win is hidden. The node above it, which carries this component and later the repair
    // bar, stays active.
    ui->Win->MyNode().SetActive(false);
    return ui;
}

void ZelkShopUi::BuildWin()
{
    for (const char* unused :
         {"buyback_scroll", "BN_JiuShui", "BN_SoulAndGem", "BN_RepairAll", "PIC_RepairAllBk", "PIC_JiuShuiBk", "scrollVertical",
          "Line_VScrollBar", "ChildWin14", "Bk_Color", "ChildWin18", "ChildWin17"})
        Win->Show(unused, false);
    const Ref<Box> ground = ZelkW5Ui::TL("Zemin", &Win->Rect(), 4, 30, 370, 425);
    ZelkUiKit::Panel(ground, ZelkUiKit::PanelColor, /*frame*/ true);
    // As first sibling the ground lies behind the layout's own controls.
    ground->MyNode().SetFirstSibling();

    // Wires a control of the layout to one of the two views and returns its caption, which is kept
    // to be changed later.
    const auto tab = [this](const char* control, const char* key, bool buyBack) {
        ZelkLayouts::OnClick(Win, control, [this, buyBack] { ShowBuyBack(buyBack); });
        const Ref<Label> caption =
            ZelkUiKit::Text(ZelkW5Ui::Stretch("Yazi", Win->Get(control)), ZelkUiText::T(key), 12, CapOn, Align::Center);
        caption->SetOutline(0.2f, {0, 0, 0});
        return caption;
    };
    _buyCap = tab("btnBuy", "W5.WIN.SHOP_BUY", false);
    _bbCap = tab("buyback_btn", "W5.WIN.SHOP_BUYBACK", true);
    // The button does not hide the window itself; it closes the shop in the inventory.
    ZelkLayouts::OnClick(Win, "btnClose", [this] {
        if (Items::ZelkInventory* inventory = _inv.Now())
            inventory->CloseShop();
    });
    // The controls are numbered from 1 and the pages from 0, so btnPage_1 shows page 0.
    for (int32_t page = 0; page < 5; page++) {
        const std::string control = Base::Format("btnPage_{0}", page + 1);
        ZelkLayouts::OnClick(Win, control, [this, page] { ShowPage(page); });
        Win->Show(control, PageTabsShown);
    }

    const Ref<Box> grid = Win->Get("gridCtrl");
    // The content can be taller than the grid; the mask cuts off what sticks out, and a scroll
    // step moves by one row.
    grid->Add<Engine::Ui::RectMask>();
    _content = ZelkW5Ui::TL("Icerik", grid, 0, 0, HasWords() ? WidthWithWords : Cols * Cell, Rows * Cell);
    GoodsScroll = grid->Add<Engine::Ui::ScrollView>();
    GoodsScroll->SetContent(_content);
    GoodsScroll->Step = Cell;
    // Both lists get BuyBackMax cells, and the same index means the same place in either list.
    for (size_t i = 0; i < BuyBackMax; i++) {
        GoodsCells.push_back(AddCell(_content, i, /*buyBack*/ false));
        BuyBackCells.push_back(AddCell(Win->Get("buyback_grid"), i, /*buyBack*/ true));
    }

    // The tip hangs beside Win and not inside it, so hiding Win does not hide the tip.
    TipRect = ZelkW5Ui::R("MalIpucu", Box::Of(MyNode()), {0, 0}, {}, {220, 80}, {0, 1});
    ZelkUiKit::Panel(TipRect, ZelkUiKit::PanelColor, /*frame*/ true);
    _tipText = ZelkUiKit::Text(ZelkW5Ui::Stretch("Metin", TipRect, 8, 6, 8, 6), "", 13, {}, Align::TopLeft);
    ZelkW5OverlayLayer::Make(TipRect, 0, /*blocksWorld*/ false);    // the bag opens above the shop, right beside the goods
    TipRect->SetActive(false);
}

// Adds name and price to the right of the cell's square, each in one half of the height. Cells
// that never come here have neither label.
void ZelkShopCell::AddWords(const Vec2& room)
{
    constexpr float nameSize = 14, priceSize = 13, gap = 5;
    const Ref<Box> words = ZelkW5Ui::TL("Yazilar", Rect(), Rect()->Width(), 0, room.X, room.Y);
    ZelkW5Ui::Img(words, Color{0, 0, 0, 0})->PointerTarget = true;    // the good is taken by its name, too
    name = ZelkUiKit::Text(ZelkW5Ui::TL("Ad", words, gap, 2, room.X - 2 * gap, room.Y / 2), "", nameSize, {}, Align::MidlineLeft);
    // A long name first shrinks from 14 to 11 and is then cut with an ellipsis.
    name->SetAutoSize(priceSize - 2, nameSize);
    name->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    price = ZelkUiKit::Text(ZelkW5Ui::TL("Fiyat", words, gap, room.Y / 2, room.X - 2 * gap, room.Y / 2), "", priceSize,
                            ZelkShopUi::CapOn, Align::MidlineLeft);
}

// Goods get the wide form if there are words to show; buy back cells always use the plain grid.
Ref<ZelkShopCell> ZelkShopUi::AddCell(const Ref<Box>& grid, size_t index, bool buyBack)
{
    const Ref<ZelkShopCell> cell = Box::Create("Mal", grid)->Add<ZelkShopCell>();
    if (!buyBack && HasWords()) {
        constexpr float width = WidthWithWords / ColsWithWords;
        // Place counts in cells, so the wider column is divided by Cell. With 2 columns, index 3
        // goes to the second column of the second row. The words fill what the square leaves of
        // the column.
        cell->Place({float(index % ColsWithWords) * width / Cell, float(index / ColsWithWords)}, Cell, 0.55f);
        cell->AddWords({width - Cell, Cell - 2});
    } else {
        cell->Place({float(index % Cols), float(index / Cols)}, Cell, 0.55f);
    }
    cell->buyBack = buyBack;
    cell->MyNode().Add<Engine::Ui::FirstPressOnly>();
    cell->clicked = [this, cell](bool right) { OnClick(*cell, right); };
    // A hover can end while the window is being taken down, so both references are checked before
    // use.
    cell->hovered = [ui = Ref<ZelkShopUi>(this), cell](bool over) {
        if (ui && cell)
            over ? ui->ShowTip(*cell) : ui->HideTip(*cell);
    };
    return cell;
}

}
