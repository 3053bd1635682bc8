/*
 * Gives a finger a menu beside an item, with a button for what a click would do, one for dropping
 * and one for closing. Open serves item cells and Offer serves goods with an action of their own;
 * both close what was open, fill the one shared state and let ShowAt label, lay out and place the
 * box. The item can change while the menu is open, so a press on an item's button first compares
 * it with what was noted at opening. The menu is closed before the action runs, so that the action
 * may open another.
 */
#include "UI/Hud/ZelkMobileItemMenu.h"

#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Handlers.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Hud/HudParts.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Trade/ZelkRepairBar.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Letters.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Engine::Rect;
using Items::ZelkInventory;
namespace Panels = Items::ZelkPanels;

namespace {

// A row's step includes the gap below it: the buttons are 76 high. Three rows make 10 + 3 * 86 =
// 268, the height the box is built with.
constexpr float Width = 260, Pad = 10, RowStep = 86;
constexpr float FromEdge = 8, FromCell = 12;

// There is one menu at a time, and this is all its state. Open sets Cell and Item, Offer sets
// Chosen, and At is the box it stands beside in both cases.
struct {
    Ref<UI::Box> Box, Mark, At;
    Ref<ZelkW5Button> Use, Drop, Close;
    Ref<ZelkItemCell> Cell;                                           // unset for what is on offer
    std::function<void()> Chosen;                                     // then it does this
    std::tuple<uint32_t, int32_t, int32_t, int32_t, int32_t> Item;    // as it was when the menu opened
    bool DropArmed = false;
} menu;

// The place is part of it, so an item that was moved counts as another one.
auto Identity(const Items::ZelkItem& item) { return std::tuple{item.Erid, item.ExcelId, item.Panel, item.X, item.Y}; }
bool HandIsFull() { return ZelkCursorItem::Carrying() || ZelkCursorItem::HoldingAction(); }
// Unlike std::clamp it allows low to exceed high, and low then wins: Between(5, 10, 8) is 10. That
// happens when the menu is larger than its room.
float Between(float value, float low, float high) { return std::max(low, std::min(value, high)); }

void Build(const Ref<Box>& root)
{
    using ZelkW5Skin::Kademe;
    constexpr int32_t aboveTooltips = 35;
    // A new root replaces the box and its buttons together, so no reference to an old button is
    // left in the state.
    if (menu.Box)
        menu.Box->MyNode().Destroy();
    // The pivot is the middle of the left side. Positions of this box therefore mean its left edge
    // and its vertical centre.
    menu.Box = ZelkW5Ui::R("M2EsyaMenusu", root, Middle, {}, {Width, 268}, MiddleLeft);
    ZelkW5OverlayLayer::Make(menu.Box, aboveTooltips);
    Img(Inset("Zemin", menu.Box, 4), Color{0.05f, 0.04f, 0.03f, 0.94f});
    ZelkW5Skin::DressPanel(Img(menu.Box, Color{0.06f, 0.05f, 0.04f, 0.92f}));
    Catch(menu.Box);
    // The actions are plain functions without captures; they find the item through the shared
    // state.
    const auto button = [](const char* name, const char* text, Kademe tier, void (*action)()) {
        return ZelkW5Skin::Button(menu.Box, name, ZelkUiText::T(text), tier, ZelkW5Skin::Boy::L, action, Width - 2 * Pad);
    };
    menu.Use = button("Islem", "W5.ITEMMENU.USE", Kademe::Birincil, &ZelkMobileItemMenu::PressUse);
    menu.Drop = button("Birak", "W5.ITEMMENU.DROP", Kademe::Tehlikeli, &ZelkMobileItemMenu::PressDrop);
    menu.Close = button("Kapat", "W5.ITEMMENU.CLOSE", Kademe::Hayalet, &ZelkMobileItemMenu::Close);
    ZelkW5Letters::Keep(menu.Box, root->Height() * ZelkW5Letters::Smallest);
}

void Mark(const Ref<Box>& cell)
{
    if (!menu.Mark)
        menu.Mark = Stretch("M2Secili", cell);
    // One frame is moved from cell to cell. The negative margins let it stand out by 3 on each
    // side.
    ZelkW5Ui::Adopt(menu.Mark, cell, -3, -3, -3, -3);
    // Without the picture a half transparent yellow marks the cell instead.
    const auto frame = ZelkW5Skin::S("yuva_ustunde");
    Img(menu.Mark, frame, frame ? Color() : Color{1, 0.85f, 0.4f, 0.45f})->MyNode().SetLastSibling();
}

void Layout()
{
    menu.Use->MyNode().SetActive(!ZelkMobileItemMenu::ActionText().empty());
    // For an offer the cell is unset, so its menu has no drop button.
    menu.Drop->MyNode().SetActive(ZelkMobileItemMenu::DropAllowed(menu.Cell));
    // Counts downwards over the visible rows. With only the first and the last button they stand
    // at 10 and 96, and the box becomes 182 high.
    float y = Pad;
    for (const Ref<Box>& row : {menu.Use->Rect(), menu.Drop->Rect(), menu.Close->Rect()})
        if (IsOn(row))
            ZelkW5Ui::Place(row, TopCenter, TopCenter, {0, -std::exchange(y, y + RowStep)}, Vec2{Width - 2 * Pad, RowStep - Pad});
    menu.Box->SetSize({Width, y});
}

void Place(const Box& root)
{
    const Rect safe = ZelkW5Mobil::SafeRect(root.Area()), cell = RectIn(*menu.At, root);
    Rect taken = cell;
    // The menu must cover neither the cell nor its tooltips, so all of them are joined into one
    // rectangle.
    for (const Ref<Box>& tip : ZelkW5ItemTip::VisibleBoxes()) {
        const Rect more = RectIn(*tip, root);
        const Vec2 low{std::min(taken.X, more.X), std::min(taken.Y, more.Y)};
        taken = {low.X, low.Y, std::max(taken.Right(), more.Right()) - low.X, std::max(taken.Top(), more.Top()) - low.Y};
    }
    const Vec2 size = menu.Box->Size();
    std::optional<Vec2> at = ZelkMobileItemMenu::PlaceClear(safe, cell, taken, size);
    // No side has room. The tooltips give way, and the menu goes to the left of the cell, pushed
    // back inside the screen's usable area even if it then covers the cell.
    if (!at) {
        ZelkW5ItemTip::Hide();
        at = {Between(cell.X - FromCell - size.X, safe.X + FromEdge, safe.Right() - FromEdge - size.X),
              Between(cell.Center().Y, safe.Y + size.Y / 2 + FromEdge, safe.Top() - size.Y / 2 - FromEdge)};
    }
    // The place was found in the root's coordinates, while the box counts from the root's centre.
    menu.Box->SetPosition(*at - root.Area().Center());
}

void ShowAt(const Ref<Box>& cell, std::string_view action)
{
    menu.At = cell;
    PointerEvent finger;
    // The cell is told that a pointer entered, as with a mouse. This has to come before Place,
    // which measures the tooltips that are visible by then.
    Engine::Ui::Send(&cell->MyNode(), &Engine::Ui::EnterHandler::PointerEntered, finger);
    Mark(cell);
    const Ref<Box> root = &cell->Canvas()->Root()->Box();
    // Cells may belong to different canvases; the box is built anew when the cell's root is not
    // the one it hangs on.
    if (!menu.Box || menu.Box->Parent() != root)
        Build(root);
    // The labels come before Layout, which hides the first button when its text is empty. Setting
    // the drop label also takes back the question from an earlier first press.
    menu.Use->label->SetText(action);
    menu.Drop->label->SetText(ZelkUiText::T("W5.ITEMMENU.DROP"));
    Layout();
    Place(*root);
    menu.Box->SetActive(true);
    menu.Box->MyNode().SetLastSibling();
    // Escape closes the menu like its own button does, as long as it is shown.
    ZelkW5Esc::Register(&menu, ZelkW5Esc::Popup, &ZelkMobileItemMenu::Shown, [] {
        ZelkMobileItemMenu::Close();
        return true;
    });
}

/// By the window that the click would go to.
const char* ClaimedAction(ZelkItemClaim::Rank window, int32_t panel)
{
    constexpr int32_t warFlagPanel = 87, unbindPanel = 107;
    constexpr const char* takeBack = "W5.ITEMMENU.TAKE_BACK";
    switch (window) {
    // An item that already lies in the window's own panel is taken back, any other is put in.
    case ZelkItemClaim::WarFlag: return panel == warFlagPanel ? takeBack : "W5.ITEMMENU.TO_FLAG";
    case ZelkItemClaim::Unbind: return panel == unbindPanel ? takeBack : "W5.ITEMMENU.TO_UNBIND";
    case ZelkItemClaim::Impart:
        // Here the test is the other way round: what is carried or worn goes in, and anything else
        // counts as already inside.
        return Panels::IsCarried(panel) || panel == Panels::Equipment ? "W5.ITEMMENU.TO_IMPART" : takeBack;
    case ZelkItemClaim::Depot: return Panels::IsDepot(panel) ? "W5.ITEMMENU.FROM_DEPOT" : "W5.ITEMMENU.TO_DEPOT";
    case ZelkItemClaim::JiLian: return "W5.ITEMMENU.TO_AWAKEN";
    case ZelkItemClaim::Forge: return "W5.ITEMMENU.TO_FORGE";
    case ZelkItemClaim::GemCompose: return "W5.ITEMMENU.TO_COMPOSE";
    case ZelkItemClaim::Curse: return "W5.ITEMMENU.TO_CURSE";
    // A stall that can take nothing more gives an empty key, and the menu then has no first
    // button.
    case ZelkItemClaim::W5Stall: return ZelkW5StallUi::Instance->CanAdd() ? "W5.ITEMMENU.TO_STALL" : "";
    case ZelkItemClaim::Trade: return "W5.ITEMMENU.TO_TRADE";
    default: return "W5.ITEMMENU.TO_STALL";
    }
}

/// Empty: a click does nothing.
const char* ActionKey(const Ref<ZelkItemCell>& cell)
{
    const ItemPtr item = cell ? cell->Item() : nullptr;
    if (!item || !ZelkInventory::Instance || ZelkCursorItem::Carrying())
        return "";
    // A window that claims the click comes before everything below: with such a window open, even
    // a worn item goes there and is not taken off.
    if (const auto window = ZelkItemClaim::Taker(*cell))
        return ClaimedAction(*window, cell->panel);
    if (cell->panel == Panels::Equipment)
        return ZelkRepairBar::Instance && (ZelkRepairBar::OneMode || ZelkRepairBar::SellMode) ? "W5.ITEMMENU.END_MODE"
                                                                                              : "W5.ITEMMENU.TAKE_OFF";
    // While a shop is open an item is sold or nothing happens; it is not used or worn.
    if (ZelkInventory::Instance->Shop)
        return ZelkInventory::SellablePanel(item) ? "W5.ITEMMENU.SELL" : "";
    if (Panels::IsDepot(cell->panel))
        return "";
    // An item without a definition is offered for use, not for wearing.
    return item->Def() && item->Def()->IsEquipment() ? "W5.ITEMMENU.WEAR" : "W5.ITEMMENU.USE";
}

}

std::string ZelkMobileItemMenu::Action(const Ref<ZelkItemCell>& cell)
{
    const std::string_view key = ActionKey(cell);
    // An empty key is passed on as empty text and not looked up, because Layout takes empty text
    // as a sign to hide the button.
    return key.empty() ? "" : ZelkUiText::T(key);
}

bool ZelkMobileItemMenu::DropAllowed(const Ref<ZelkItemCell>& cell)
{
    if (!cell || !cell->Item() || cell->panel == Panels::Equipment || cell->panel == Panels::Special
        || Panels::IsDepot(cell->panel))
        return false;
    // Taker may return nothing, and an empty optional is less than any value, so no window means
    // not selling. The comparison relies on the order of the ranks: the stall and those after it
    // block dropping.
    const bool selling = ZelkItemClaim::Taker(*cell) >= ZelkItemClaim::W5Stall;    // a stall or a trade is open
    return !selling && !ZelkCursorItem::ShopOrDepotOpen() && !ZelkCursorItem::TradeOpen();
}

bool ZelkMobileItemMenu::Same(const Ref<ZelkItemCell>& cell)
{
    const ItemPtr item = cell ? cell->Item() : nullptr;
    // Fails for an emptied cell, another item or the same item at another place. It also fails for
    // an offer, which has no cell.
    return item && Identity(*item) == menu.Item && item->Panel == cell->panel;
}

// Tries left, right, above and below the taken area, in that order, and returns the left edge and
// the vertical centre, or nothing. With room from 8 to 992, a menu 260 wide and a taken area from
// 200 to 600, the left would need -72, so it goes to the right at 612.
std::optional<Vec2> ZelkMobileItemMenu::PlaceClear(const Rect& safe, const Rect& cell, const Rect& taken, Vec2 size)
{
    const Rect room = Engine::Ui::Insets{FromEdge, FromEdge, FromEdge, FromEdge}.Within(safe);
    // Beside the cell the menu follows its height but stays in the room: for a menu 268 high in a
    // room that begins at 8, a cell centred at 100 gives 142.
    const float y = Between(cell.Center().Y, room.Y + size.Y / 2, room.Top() - size.Y / 2);
    const float x = Between(cell.Center().X - size.X / 2, room.X, room.Right() - size.X);
    if (taken.X - FromCell - size.X >= room.X)
        return Vec2{taken.X - FromCell - size.X, y};
    if (taken.Right() + FromCell + size.X <= room.Right())
        return Vec2{taken.Right() + FromCell, y};
    if (taken.Top() + FromCell + size.Y <= room.Top())
        return Vec2{x, taken.Top() + FromCell + size.Y / 2};
    if (taken.Y - FromCell - size.Y >= room.Y)
        return Vec2{x, taken.Y - FromCell - size.Y / 2};
    return {};
}

void ZelkMobileItemMenu::Open(const Ref<ZelkItemCell>& cell)
{
    // ShowAt needs the canvas to find its root, so a cell without one is refused here. With
    // something in the hand a touch means something else, and no menu opens.
    if (!cell || !cell->Item() || cell->viewOnly || HandIsFull() || !cell->Rect()->Canvas())
        return;
    // Has to come before the new cell is noted, since closing clears the state and tells the old
    // cell that the pointer left.
    Close();
    menu.Cell = cell;
    menu.Item = Identity(*cell->Item());
    ShowAt(cell->Rect(), Action(cell));
}

void ZelkMobileItemMenu::Offer(const Ref<Box>& good, std::string_view action, std::function<void()> chosen)
{
    Close();
    // Set only after Close, which would clear it.
    menu.Chosen = std::move(chosen);
    ShowAt(good, action);
}

void ZelkMobileItemMenu::Close()
{
    menu.DropArmed = false;
    menu.Chosen = nullptr;
    menu.Cell = nullptr;
    // Either part may be unset before the first opening; closing is then harmless, and so is
    // closing twice.
    for (const Ref<Box>& part : {menu.Box, menu.Mark})
        if (part)
            part->SetActive(false);
    PointerEvent finger;
    // At is emptied before the cell hears of it, so a handler that calls Close again finds nothing
    // to do.
    if (const Ref<Box> at = std::exchange(menu.At, nullptr))
        Engine::Ui::Send(&at->MyNode(), &Engine::Ui::ExitHandler::PointerLeft, finger);
}

void ZelkMobileItemMenu::TouchBegan(Vec2 screen)
{
    // A touch inside is left to the buttons. One outside closes the menu.
    if (Shown() && !menu.Box->ContainsScreen(screen, menu.Box->CanvasCamera()))
        Close();
}

void ZelkMobileItemMenu::CloseWithCell()
{
    // The cell's window may close or scroll it out of sight, and the menu does not stay behind
    // alone.
    if (Shown() && !IsSeen(menu.At))
        Close();
}

void ZelkMobileItemMenu::PressUse()
{
    // The action is taken out first because Close clears it, and it runs last so that it can open
    // a menu of its own.
    if (const auto chosen = std::exchange(menu.Chosen, nullptr)) {
        Close();
        return chosen();
    }
    const Ref<ZelkItemCell> cell = menu.Cell;
    if (!Same(cell) || ZelkCursorItem::Carrying())
        return Close();
    const std::string action = Action(cell);
    // If a shop was opened in the meantime, "use" may have become "sell". This press then only
    // changes the label, and the next one acts.
    if (action != ActionText()) {    // the player first sees what it would do now
        menu.Use->label->SetText(action);
        return Layout();
    }
    Close();
    if (!action.empty())
        cell->UseOrEquip();
}

void ZelkMobileItemMenu::PressDrop()
{
    const Ref<ZelkItemCell> cell = menu.Cell;
    if (!Same(cell) || HandIsFull())
        return Close();
    // Dropping may have been ruled out since the menu opened, for instance by a trade. The new
    // layout then hides the button and nothing is dropped.
    if (!DropAllowed(cell))
        return Layout();
    // The first press only asks; the second one drops. Closing the menu takes the first press
    // back.
    if (!std::exchange(menu.DropArmed, true))
        return menu.Drop->label->SetText(ZelkUiText::T("W5.ITEMMENU.DROP_SURE"));
    Close();

    const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
    const Ref<Game::ZelkAvatar> self = ui && ui->client ? ui->client->Self : nullptr;
    const ItemPtr item = cell->Item();
    // A dead character, an open box, a locked cell or a failed attempt to take the item up ends it
    // here, with the item not dropped.
    if (!self || self->Dead() || (item->Raw && item->Raw->Box && item->Raw->Box->IsOpen) || cell->Locked()
        || ZelkNotice::Tell("çanta", ZelkCursorItem::TakeUp(item)))
        return;
    // Only if the hand now holds this very item is it dropped at the character's feet; otherwise
    // what is held goes back. The place is not compared, as the item has just been taken up from
    // it.
    if (const ItemPtr held = ZelkCursorItem::Held(); held && held->Erid == item->Erid && held->ExcelId == item->ExcelId)
        ZelkCursorItem::MobileDrop(self->Pos2());
    else
        ZelkNotice::Tell("çanta", ZelkCursorItem::PutBack());
}

Ref<ZelkItemCell> ZelkMobileItemMenu::Selected() { return menu.Cell; }
bool ZelkMobileItemMenu::StandsAt(const Ref<Box>& cell) { return IsSeen(cell) && menu.At == cell; }
bool ZelkMobileItemMenu::Shown() { return IsOn(menu.Box); }
bool ZelkMobileItemMenu::UseShown() { return IsOn(BoxOf(menu.Use)); }
// Reads the label itself, so PressUse compares with what the player saw. It is empty before the
// menu is first built.
std::string ZelkMobileItemMenu::ActionText() { return menu.Use ? menu.Use->label->Text() : std::string(); }
// Empty while the button is hidden, whatever its label still says.
std::string ZelkMobileItemMenu::DropText() { return IsOn(BoxOf(menu.Drop)) ? menu.Drop->label->Text() : std::string(); }

}
