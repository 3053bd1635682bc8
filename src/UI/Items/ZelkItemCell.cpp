/*
 * Turns pointer events on one item slot into steps on the inventory or on the carried item, and
 * draws the slot from the inventory's state. A left click puts down what is carried or takes up
 * what lies there; a right click sells, takes off, equips or uses. At fixed points in both paths
 * other features may claim the click through a table ordered by rank, and a claimed click goes no
 * further. Refresh draws icon, count, cooldown and lock, and Update repeats it only while a
 * cooldown runs.
 */
#include "UI/Items/ZelkItemCell.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkDepot.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5EnounceUi.h"
#include "UI/Hud/ZelkMobileItemMenu.h"
#include "UI/Items/ZelkBagSplit.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/W5Kit/ZelkW5SlotGrid.h"

namespace Zelk::UI {

using Audio::ZelkAudio;
using Engine::Ui::PointerButton;
using Items::ZelkInventory;
using ZelkUiNotify::Kind;
namespace Panels = Items::ZelkPanels;

namespace {

constexpr uint32_t BoxInUseText = 6494, TradingText = 25352, NotForDepotText = 26789;
constexpr int32_t TakeOffSound = 852;
constexpr const char* Source = "pencere";

// Must be constant-initialized: claims register from constructors of static objects, whose order
// across source files is not fixed, so the table has to be ready before the first of them runs.
constinit struct {
    ZelkItemClaim::Handler Handle, Takes;
} claims[ZelkItemClaim::Count] = {};

// The constructor does the registering; the object itself is not used again.
const ZelkItemClaim roses(ZelkItemClaim::Enounce, [](ZelkItemCell& cell) { return ZelkW5EnounceUi::BagClick(cell.Item()); });

void Tell(Kind kind, std::string_view source, uint32_t id, std::string_view rule)
{
    ZelkNoticeOut::Show(kind, source, ZelkNoticeOut::T(id), Base::Format("{0}:{1}", id, rule));
}

Ref<Image> Cover(const Ref<Box>& box, const Color& color)
{
    const Ref<Image> image = box->Add<Image>();
    image->SetColor(color);
    // These layers lie over the cell and would otherwise catch the pointer events meant for it.
    image->PointerTarget = false;
    return image;
}

}

// A rank holds one claim, so a second one of the same rank replaces both of its handlers.
ZelkItemClaim::ZelkItemClaim(Rank rank, Handler handle, Handler takes) { claims[rank] = {handle, takes}; }

bool ZelkItemClaim::Offer(ZelkItemCell& cell, Rank first, Rank last)
{
    // Both ends are included, hence the + 1. Ranks are asked in ascending order and the first
    // handler that accepts ends the search, so the lower rank wins.
    return std::any_of(claims + first, claims + last + 1, [&](const auto& claim) { return claim.Handle && claim.Handle(cell); });
}

std::optional<ZelkItemClaim::Rank> ZelkItemClaim::Taker(ZelkItemCell& cell)
{
    // Asks only the Takes handlers, so it finds who would take the item without handling the
    // click.
    for (int rank = WarFlag; rank <= Trade; rank++)
        if (claims[rank].Takes && claims[rank].Takes(cell))
            return Rank(rank);
    return std::nullopt;
}

Ref<ZelkItemCell> ZelkItemCell::Build(const Ref<Box>& parent, std::string_view name, float x0, float y0, float size,
                                      int32_t panel, int32_t x, int32_t y, const Ref<ZelkBagUi>& owner, bool slotBg)
{
    const Ref<Box> box = ZelkUiKit::Rect(name, parent, {0, 1}, {0, 1}, {0, 1}, {x0, y0}, {size, size});
    box->Add<Image>()->SetColor(slotBg ? Color{0.08f, 0.07f, 0.06f, 0.55f} : Color{0, 0, 0, 0.01f});
    const Ref<ZelkItemCell> cell = box->Add<ZelkItemCell>();
    cell->panel = panel;
    cell->x = x;
    cell->y = y;
    cell->owner = owner;
    cell->icon = Cover(ZelkUiKit::Stretch("Simge", box, 2, 2, 2, 2), {});
    cell->icon->SetKeepsAspect(true);
    cell->icon->SetEnabled(false);
    // Starts without height at the bottom edge; Refresh raises its upper anchor.
    cell->cooldown = ZelkUiKit::Rect("Bekleme", box, {0, 0}, {1, 0}, {0.5f, 0}, {}, {});
    Cover(cell->cooldown, {0, 0, 0, 0.6f});
    cell->count = ZelkUiKit::Text(ZelkUiKit::Stretch("Adet", box, 2, 3, 2, 1), "", 11, {}, Align::BottomRight);
    cell->count->SetOutline(0.25f, {0, 0, 0});
    // Only cells of carried panels get a lock layer, so Locked() is false for the others.
    if (Panels::IsCarried(panel)) {
        cell->locker = Cover(ZelkUiKit::Stretch("Kilit", box, 0, 0, 0, 0), {0.25f, 0.25f, 0.25f, 0.8f});
        cell->locker->SetEnabled(false);
    }
    return cell;
}

std::vector<Ref<ZelkItemCell>> ZelkItemCell::Fill(const Ref<ZelkW5SlotGrid>& grid, std::string_view names, int32_t panel,
                                                  const Ref<ZelkBagUi>& owner)
{
    std::vector<Ref<ZelkItemCell>> cells;
    for (int32_t y = 0; y < grid->Rows; y++)
        for (int32_t x = 0; x < grid->Columns; x++) {
            // names is a pattern filled with column and row. The position can stay 0, 0 because
            // the cell is handed to the grid right after.
            const auto& cell = cells.emplace_back(Build(Box::Of(grid->MyNode()), Base::Format(names, x, y), 0, 0, grid->SlotSize,
                                                        panel, x, y, owner, /*slotBg*/ true));
            grid->AdoptCell(x, y, cell->Rect(), cell->icon, cell->count);
            // Made transparent and not removed, because Locked() reads whether this layer is
            // enabled.
            if (cell->locker)
                cell->locker->SetColor({0, 0, 0, 0});    // the slot shows it
        }
    return cells;
}

Ref<Box> ZelkItemCell::Rect() const { return Box::Of(MyNode()); }
ItemPtr ZelkItemCell::Item() const
{
    return source ? source() : ZelkInventory::Instance ? ZelkInventory::Instance->At(panel, x, y) : nullptr;
}
bool ZelkItemCell::Locked() const { return locker && locker->Enabled(); }
std::optional<Color> ZelkItemCell::TintShown() const
{
    return _tint && _tint->Enabled() ? std::optional(_tint->Color()) : std::nullopt;
}

bool ZelkItemCell::CtrlHeld()
{
    return CtrlOverride.value_or(Engine::Input::KeyHeld(Engine::Key::LeftControl)
                                 || Engine::Input::KeyHeld(Engine::Key::RightControl));
}

void ZelkItemCell::Refresh()
{
    const auto& inventory = ZelkInventory::Instance;
    const ItemPtr item = Item();
    const auto picture = item ? item->Icon() : nullptr;
    icon->SetEnabled(picture != nullptr);
    if (picture)
        icon->SetSprite(picture);
    count->SetText(item && item->Count > 1 ? std::to_string(item->Count) : "");
    // The fraction of the cooldown still shown is the height of the shade: 0.25 covers the lowest
    // quarter, and 0 or an empty cell none.
    _cooling = item && inventory ? inventory->CooldownFraction(item->ExcelId) : 0;
    cooldown->SetAnchors({0, 0}, {1, _cooling});
    // Until the panel flags are known a cell is shown as unlocked.
    if (locker)
        locker->SetEnabled(inventory && inventory->PanelFlagsKnown && inventory->IsCellLocked(panel, x, y));
}

void ZelkItemCell::Update()
{
    // The Refresh that reads 0 also removes the shade, and the Update after it can rest.
    if (_cooling > 0)
        Refresh();
    else
        Engine::Rest();
}

void ZelkItemCell::HideTint()
{
    if (_tint)
        _tint->SetEnabled(false);
}

void ZelkItemCell::PointerClicked(PointerEvent& e)
{
    if (viewOnly)
        return;
    // Raised before the click is carried out, so listeners still find the item in its place.
    if (panel == Panels::Bag || panel == Panels::Special)
        BagClicked.Raise(*this);
    if (e.Button == PointerButton::Right)
        UseOrEquip();
    else if (e.Button == PointerButton::Left)
        LeftClick();
}

void ZelkItemCell::LeftClick()
{
    // Checked again because LeftClick can also be called without PointerClicked.
    if (viewOnly)
        return;
    HideTint();
    if (panel == Panels::Special || (ZelkInventory::Instance && ZelkInventory::Instance->SelfDead()))
        return;
    const ItemPtr item = Item();
    // An opened box in a bag-like panel can be neither taken up nor swapped with the carried item,
    // so this comes before both.
    if (item && item->Raw && item->Raw->Box && item->Raw->Box->IsOpen && Panels::IsBagLike(panel))
        Tell(Kind::Floating, "sandik", BoxInUseText, "P1-4");
    else if (const ItemPtr held = ZelkCursorItem::Held())
        PutDown(held);
    else if (item)
        TakeUp(item);
}

void ZelkItemCell::PutDown(const ItemPtr& held)
{
    const auto& inventory = ZelkInventory::Instance;
    // Worn items don't stack, so this goes to PutTo directly and not through PutToGrid with its
    // stacking messages.
    if (panel == Panels::Equipment) {
        if (inventory && inventory->RefuseEquipLocked(panel, panel))
            return;
        // Log gives true for a refusal, so the first branch is the failed one.
        if (ZelkNotice::Log(Source, ZelkCursorItem::PutTo(panel, x, y)))
            ZelkCursorItem::ErrorSound();
        else
            ZelkCursorItem::Sound(ZelkAudio::UiEquip);
        return;
    }
    if (Panels::IsDepot(panel)) {
        if (held->Def() && !held->Def()->CanInDepot) {
            ZelkCursorItem::ErrorSound();
            return Tell(Kind::Warning, "depo", NotForDepotText, "DP.36");
        }
        const auto* depot = Systems::Running<Economy::ZelkDepot>();
        // Without a running depot the cell is not checked here.
        if (depot && !depot->IsUsableCell(panel, x, y))
            return ZelkCursorItem::ErrorSound();
    } else {
        if (ZelkCursorItem::TradeOpen())
            return Tell(Kind::Warning, "canta", TradingText, "IM.TICARET");
        // Locked() is only as fresh as the last Refresh, so the inventory is asked too.
        if (Locked() || (inventory && inventory->PanelFlagsKnown && inventory->IsCellLocked(panel, x, y)))
            return ZelkCursorItem::ErrorSound();
        if (panel == Panels::Bag)
            ZelkCursorItem::Sound(ZelkAudio::UiItemCompose);
        ZelkBagSplit::Cancel();
    }
    ZelkNotice::Log(Source, ZelkCursorItem::PutToGrid(panel, x, y));
}

void ZelkItemCell::TakeUp(const ItemPtr& item)
{
    const bool worn = panel == Panels::Equipment;
    // Of all claims only the repair bar is offered a left click, and not for depot cells.
    if (!Panels::IsDepot(panel) && ZelkItemClaim::Offer(*this, ZelkItemClaim::RepairBar, ZelkItemClaim::RepairBar))
        return;
    // During a split a click with Ctrl is no chat link but goes on to CellClick.
    if (!ZelkBagSplit::Active && CtrlHeld() && ZelkChatBox::Current && (worn || Panels::IsCarried(panel))) {
        ZelkChatBox::Current->InsertItemLink(item);
        return;
    }
    // The split gets the click before the item is taken in hand; true means that it was used up
    // there.
    if (Panels::IsCarried(panel) && !Locked() && ZelkBagSplit::CellClick(item))
        return;
    if (Game::ZelkMobileMode::On() && Engine::Input::FingerPoints())
        ZelkMobileItemMenu::Open(this);    // nothing hangs on a finger that has left
    else
        TakeInHand();
}

void ZelkItemCell::TakeInHand()
{
    if (panel == Panels::Equipment) {
        if (ZelkInventory::Instance && ZelkInventory::Instance->RefuseEquipLocked(panel, panel))
            return;
        ZelkNotice::Log(Source, ZelkCursorItem::TakeUp(Item()));
        ZelkCursorItem::Sound(TakeOffSound);
    } else if (!Locked()) {
        ZelkNotice::Log(Source, ZelkCursorItem::TakeUp(Item()));
    }
}

void ZelkItemCell::UseOrEquip()
{
    const auto& inventory = ZelkInventory::Instance;
    const ItemPtr item = Item();
    const bool worn = panel == Panels::Equipment, carrying = ZelkCursorItem::Carrying();
    // While something is carried, equipment and depot cells ignore a right click. Bag cells go on,
    // since claims and selling still work then; only using and equipping are held back below.
    if (!inventory || !item || (carrying && (worn || Panels::IsDepot(panel))))
        return;
    // These claims come before selling, taking off and using, so an open feature can take the item
    // even while a shop is open.
    if (ZelkItemClaim::Offer(*this, ZelkItemClaim::WarFlag, ZelkItemClaim::Trade))
        return;
    if (inventory->Shop && !worn) {
        if (ZelkShopUi::Instance)
            ZelkShopUi::Instance->Sell(item);
        else
            ZelkNotice::Log(Source, inventory->ShopSell(item));
    } else if (worn) {
        // The click may serve to end the repair mode; only if nobody claims it is the item at
        // position x taken off.
        if (!ZelkItemClaim::Offer(*this, ZelkItemClaim::CancelRepairMode, ZelkItemClaim::CancelRepairMode))
            ZelkNotice::Log(Source, inventory->Unequip(x));
    } else if (!carrying && !ZelkItemClaim::Offer(*this, ZelkItemClaim::Enounce, ZelkItemClaim::QianKunItem))
        UseFromBag(item);
}

void ZelkItemCell::UseFromBag(const ItemPtr& item)
{
    ZelkInventory& inventory = *ZelkInventory::Instance;
    // With SoulBadgeOn() false a badge is put on like equipment even if its definition doesn't
    // count as such.
    const bool isBadge = ZelkInventory::IsSoulBadge(item->Def()) && !ZelkInventory::SoulBadgeOn();
    // Only plain items are used. After equipping without a refusal the equipment window is toggled
    // if it was closed, so the toggle can only open it.
    if (!isBadge && !(item->Def() && item->Def()->IsEquipment()))
        ZelkNotice::Log(Source, inventory.Use(item));
    else if (!ZelkNotice::Log(Source, inventory.EquipByRightClick(item)) && owner && !owner->EquipOpen())
        owner->ToggleEquip();
}

void ZelkItemCell::PointerEntered(PointerEvent&)
{
    const bool worn = panel == Panels::Equipment;
    // Over equipment a carried item gets a tint for whether it fits, in place of a tooltip; over
    // other cells the tooltip appears even while carrying.
    if (const ItemPtr held = worn ? ZelkCursorItem::Held() : nullptr) {
        const auto& inventory = ZelkInventory::Instance;
        // Made at the first need and then reused; HideTint only disables it.
        if (!_tint)
            _tint = Cover(ZelkUiKit::Stretch("Uygunluk", Rect(), 0, 0, 0, 0), {});
        _tint->MyNode().SetLastSibling();
        // CanWearAt gives a refusal, so its negation means that the item fits position x. A locked
        // equipment panel or a missing inventory counts as not fitting.
        _tint->SetColor(inventory && !inventory->EquipPanelLocked && !inventory->CanWearAt(held, x) ? CanPut : CanNotPut);
        _tint->SetEnabled(true);
    } else if (owner && Item())
        owner->ShowTip(this);
    else if (owner && worn)
        owner->ShowSlotTip(this);
}

void ZelkItemCell::PointerLeft(PointerEvent&)
{
    HideTint();
    if (owner && !ZelkMobileItemMenu::StandsAt(Rect()))    // its menu stands beside what the tooltip says
        owner->HideTip(this);
}

void ZelkItemCell::Disable()
{
    // A cell that disappears under the pointer may get no leave event, and its tip would stay.
    // HideTip leaves the tip alone if it belongs to another cell.
    if (owner)
        owner->HideTip(this);
}

}
