/*
 * Decides whether a pet item may be worn in one of the three slots, and turns clicks on slots and
 * bag cells into moves. A slot click goes through ClickSlot to PutMouse, which works on the item
 * held by the cursor. A bag click goes through BagClick to Equip, which picks the slot itself.
 * Both paths end in CanPut before anything is moved, and an item not yet bound to a player first
 * raises a question. Because the answer comes later, the state is read and tested again then.
 */
#include "UI/Items/ZelkW5HebiUi.h"
#include "Base/Text.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/World/SoldierInitData.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"

namespace Zelk::UI {

using JiLian::ZelkJiLian;
using ZelkNotice::Kind;

namespace {

constexpr const char* HebiLog = "pangu";
constexpr const char *SlotRow = "F2-D3.YUVA", *PutRow = "F2-D3.KOY", *BagRow = "F2-D3.CANTA", *TakeRow = "F2-D3.AL";

const Protocol::Game::ItemHireInfo* PetOf(const ItemPtr& item)
{
    return item && item->Raw && item->Raw->Hire ? &*item->Raw->Hire : nullptr;
}
// Dereferences PetOf() without a test, so callers must first know that the item has hire data.
// UINT32_MAX in LockPlayerGid stands for no owner.
bool Unbound(const ItemPtr& item) { return PetOf(item)->LockPlayerGid == UINT32_MAX; }

bool EquipLocked()
{
    if (ZelkW5HebiUi::EquipLockedOverride)
        return ZelkW5HebiUi::EquipLockedOverride();
    return ZelkW5HebiUi::Model() && ZelkW5HebiUi::Model()->Items.Inventory()
           && ZelkW5HebiUi::Model()->Items.Inventory()->EquipPanelLocked;
}

// Empty while the link has no SelfInit or its IdCard is 0. CanPut then skips the owner test
// instead of refusing.
std::optional<uint32_t> SelfGid()
{
    const Systems::ZelkLink* link = ZelkCursorItem::Link();
    const bool known = link && link->SelfInit && link->SelfInit->IdCard != 0;
    return ZelkW5HebiUi::SelfGidOverride || !known ? ZelkW5HebiUi::SelfGidOverride : link->SelfInit->IdCard;
}

// Returns a ToldNo so that a bool method can tell the player and refuse in one return statement.
Base::ToldNo Refuse(Kind kind, uint32_t text, std::string_view row)
{
    ZelkNotice::Tell(kind, HebiLog, text, row);
    return {};
}

Base::ToldNo WarnGod(const ItemPtr& item, std::string_view row)
{
    ZelkNoticeOut::Show(Kind::Warning, HebiLog, Base::Replace(ZelkNoticeOut::T(ZelkW5HebiUi::GodText), "&name", item->Name()),
                        ZelkNotice::Key(ZelkW5HebiUi::GodText, row));
    return {};
}

void TakeUp(const ItemPtr& item)
{
    if (item)
        ZelkNotice::Tell(HebiLog, EquipLocked() ? Refuse(Kind::Floating, ZelkW5HebiUi::EquipLockText, TakeRow)
                                                : ZelkCursorItem::TakeUp(item));
}

// CanPut has already told its own reason when it fails. Otherwise the result of Move goes to Tell,
// and the item counts as put only if Tell had no refusal to report.
bool Put(const ItemPtr& item, int32_t pos)
{
    return ZelkW5HebiUi::CanPut(item, pos, BagRow)
           && !ZelkNotice::Tell(HebiLog, ZelkW5HebiUi::Model()->Items.Move(item, ZelkW5HebiUi::Panel, pos, 0));
}

const ZelkItemClaim hebiClaim(ZelkItemClaim::Hebi, [](ZelkItemCell& cell) { return ZelkW5HebiUi::BagClick(cell.Item()); });

}

ZelkJiLian* ZelkW5HebiUi::Model() { return JiLianOverride ? JiLianOverride : Systems::Running<ZelkJiLian>(); }

// Without a module this is 0, so each slot counts as locked.
int32_t ZelkW5HebiUi::OpenSlots() { return Model() ? Model()->EquipSlots() : 0; }
ItemPtr ZelkW5HebiUi::ItemAt(int32_t x) { return Model() ? Model()->Items.At(Panel, x, 0) : nullptr; }

bool ZelkW5HebiUi::CanPut(const ItemPtr& item, int32_t x, std::string_view row)
{
    if (!item || !Model())
        return false;
    // Comes first, so another player's pet gets this text whatever else is wrong with it.
    if (PetOf(item) && !Unbound(item) && SelfGid() && SelfGid() != PetOf(item)->LockPlayerGid)
        return Refuse(Kind::Floating, OtherOwnerText, row);
    // A pet already worn while equipment is locked skips the flag test, so that it is refused
    // below with the lock text and not with the flag text.
    const bool wornAndLocked = IsPet(item) && item->Panel == Panel && EquipLocked();
    if (!wornAndLocked && Model()->EquipFlag() == false)
        return Refuse(Kind::Warning, PutNoFlagText, row);
    if (!IsPet(item))
        return false;
    if (EquipLocked())
        return Refuse(Kind::Floating, EquipLockText, row);
    // Only the first failing test is told. Slots count from 0, so with two open slots x = 2 is
    // refused as locked while x = 1 passes.
    const uint32_t refusal = !Model()->CanControl(item)      ? LevelText
                             : !ZelkJiLian::IsAwakened(item) ? NotAwakeText
                             : x >= OpenSlots()              ? SlotLockedText
                                                             : 0;
    return refusal == 0 || Refuse(Kind::Warning, refusal, row);
}

// Prefers a slot with the same element, then the first empty one, then the lowest star level, and
// slot 0 if nothing was found. A same-element slot counts only when its star level is below those
// of the worn pets before it. With stars 5, 3, 4 and no match or empty slot, the result is 1.
int32_t ZelkW5HebiUi::PickSlot(const ItemPtr& item)
{
    std::optional<int32_t> lowest, sameElement, empty;
    int32_t lowestStar = INT32_MAX;
    for (int32_t x = 0; item && x < std::min(OpenSlots(), SlotCount); x++) {
        const ItemPtr worn = ItemAt(x);
        if (!PetOf(worn)) {
            if (!empty && FixEmptySlot)
                empty = x;
        } else if (PetOf(worn)->StarLevel < lowestStar) {
            lowestStar = PetOf(worn)->StarLevel;
            lowest = x;
            // WuXing takes the hundreds in steps of 200: an id ending in 450 gives 2, as does one
            // ending in 599.
            if (WuXing(worn->ExcelId) == WuXing(item->ExcelId))
                sameElement = x;
        }
    }
    return sameElement.value_or(empty.value_or(lowest.value_or(0)));
}

void ZelkW5HebiUi::ClickSlot(int32_t x, bool right)
{
    if (right || !Model() || x < 0 || x >= SlotCount)
        return;
    const ItemPtr held = ZelkCursorItem::Held();
    if (!held && x >= OpenSlots())
        Refuse(Kind::Warning, SlotLockedText, SlotRow);    // a lock that is mute looks broken
    if (!held)
        return TakeUp(ItemAt(x));
    if (!PetOf(held))
        return;
    // A bound pet is put down at once. For an unbound one the lock is tested before the question,
    // so the player is not asked in vain.
    if (!Unbound(held))
        PutMouse(x);
    else if (EquipLocked())
        Refuse(Kind::Floating, EquipLockText, SlotRow);
    else
        ZelkNotice::Ask(HebiLog, BindConfirmText, SlotRow, {}, WhileUnmoved({held}, [x] { PutMouse(x); }));
}

// Reads the cursor again, since it may run long after the click that raised the question. With
// nothing held it picks up the slot's item and still returns false, as nothing was put.
bool ZelkW5HebiUi::PutMouse(int32_t x)
{
    const ItemPtr held = ZelkCursorItem::Held();
    if (!Model() || !held) {
        TakeUp(ItemAt(x));
        return false;
    }
    const bool put = !PetOf(held) ? Refuse(Kind::Warning, IsPet(held) ? PetNoHireText : NoHireText, PutRow)
                     : IsGod(held->ExcelId)
                         ? WarnGod(held, PutRow)
                         : CanPut(held, x, PutRow) && !ZelkNotice::Tell(HebiLog, ZelkCursorItem::PutTo(Panel, x, 0));
    if (!put)
        ZelkCursorItem::ErrorSound();
    return put;
}

// The result says whether the click was claimed, not whether the item was equipped: it is true
// even when Equip refuses.
bool ZelkW5HebiUi::BagClick(const ItemPtr& item)
{
    if (!Instance || !Model() || !ZelkJiLian::IsCimelia(item) || !ZelkJiLian::IsAwakened(item)
        || !ZelkCursorItem::IsBagPanel(item->Panel))
        return false;
    Equip(item);
    return true;
}

void ZelkW5HebiUi::Equip(const ItemPtr& item)
{
    if (!Model())
        return;
    // The hire data must be known before Unbound() is reached, which relies on it. The question
    // keeps the Erid and the slot picked now; the slot is not chosen again on confirmation.
    if (Model()->EquipFlag() == false)
        Refuse(Kind::Floating, BagNoFlagText, BagRow);
    else if (!PetOf(item))
        return;
    else if (IsGod(item->ExcelId))
        WarnGod(item, BagRow);
    else if (EquipLocked())
        Refuse(Kind::Floating, EquipLockText, BagRow);
    else if (!Unbound(item))
        Put(item, PickSlot(item));
    else
        ZelkNotice::Ask(HebiLog, BindConfirmText, BagRow, {},
                        [erid = item->Erid, pos = PickSlot(item)] { EquipConfirmed(erid, pos); });
}

void ZelkW5HebiUi::EquipConfirmed(uint32_t erid, int32_t pos)
{
    // The item is looked up anew, and nothing happens if it is gone or has meanwhile come into
    // this panel.
    if (const ItemPtr item = Model() ? Model()->Items.Find(erid) : nullptr; item && item->Panel != Panel)
        Put(item, pos);
}

}
