/*
 * Runs both ways between the skill bar and the stored shortcuts. Update finds both partners and
 * subscribes to them, Apply copies a freshly loaded server list into the bar, and Save sends one
 * slot that the user has assigned. Apply listens to Loaded13363 and not to Changed, which each
 * sent update also raises, so a save doesn't bring the whole list back into the bar.
 */
#include "Features/Character/ZelkShortcutSync.h"

#include "Base/Log.h"
#include "Features/Character/ZelkShortcuts.h"
#include "Features/Combat/ZelkSuicide.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Skills/ZelkSkillBar.h"

namespace Zelk::Character {

using Base::Refusal;
using Game::ZelkSuicide;
using Protocol::Game::ShortcutEntry;
using Skills::ZelkQuickKind;
using Skills::ZelkSkillBar;
namespace ShortcutPanel = Protocol::Game::ShortcutPanel;

namespace {

ZelkShortcuts* Shortcuts() { return Systems::Running<ZelkShortcuts>(); }

/// None for what the quick bar can't hold.
std::optional<std::pair<ZelkQuickKind, int32_t>> QuickEntryOf(const ShortcutEntry& entry)
{
    // Items carry their id in Id, while skills and actions carry their number in X. An entry from
    // a bag panel whose Id still has its default value names no item and ends as nullopt.
    const bool isFromBag =
        entry.Panel == ShortcutPanel::Item1 || entry.Panel == ShortcutPanel::ItemSpecial || entry.Panel == ShortcutPanel::Item4;
    if (isFromBag && entry.Id != ShortcutEntry().Id)
        return std::pair(ZelkQuickKind::Item, int32_t(entry.Id));
    if (entry.Panel == ShortcutPanel::Skill1)
        return std::pair(ZelkQuickKind::Skill, entry.X);
    if (entry.Panel == ShortcutPanel::Action1 && entry.X == ZelkSuicide::ActionType)
        return std::pair(ZelkQuickKind::Action, entry.X);
    return std::nullopt;
}

}

void ZelkShortcutSync::Update()
{
    if (!bar)
        bar = ZelkSkillBar::Instance;
    ZelkShortcuts* shortcuts = Shortcuts();
    // The order matters: while there is no bar the exchange isn't reached, so _hooked stays old
    // and the subscribing is tried again in the next frame.
    if (!bar || std::exchange(_hooked, shortcuts) == shortcuts)
        return;
    LeaveAll();
    if (!shortcuts)
        return;
    shortcuts->Loaded13363.Subscribe<&ZelkShortcutSync::Apply>(this);
    bar->UserAssigned.Subscribe<&ZelkShortcutSync::Save>(this);
}

void ZelkShortcutSync::Apply()
{
    int32_t count = 0;
    // Slots for which the server has no usable entry are passed over, so they keep what they hold
    // until AutoFill.
    for (int32_t i = 0; bar && Shortcuts() && i < ZelkSkillBar::Count; i++)
        if (const auto kept = Shortcuts()->At(BarPanel, i); const auto entry = kept ? QuickEntryOf(*kept) : std::nullopt) {
            bar->ApplyServer(i, entry->first, entry->second);
            count++;
        }
    if (count > 0)
        bar->AutoFill();    // what lay there before needs another place
    Applied++;
    Base::Log::Info("[ZELK-SYS] kısayol çubuğu: sunucudan {0} yuva uygulandı", count);
}

void ZelkShortcutSync::Save(int32_t index)
{
    if (!Shortcuts())
        return;
    if (const Refusal no = Send(*Shortcuts(), index))
        Base::Log::Info("[ZELK-SYS] kısayol yuva {0} kaydedilmedi: {1}", index + 1, no.Why());
    else
        Saved++;
}

Refusal ZelkShortcutSync::Send(ZelkShortcuts& shortcuts, int32_t index) const
{
    // The index must lie within Entries, since at() throws otherwise.
    const Skills::ZelkQuickSlot& entry = bar->Entries.at(size_t(index));
    const auto& inventory = Items::ZelkInventory::Instance;
    switch (entry.kind) {
    case ZelkQuickKind::Skill: return shortcuts.SetSkill(BarPanel, index, entry.skillSlot);
    case ZelkQuickKind::Action:
        // Built by hand because SetAction takes no item id, and this entry needs ActionItemId.
        return shortcuts.Set(
            {BarPanel, uint8_t(index), 0, ShortcutPanel::Action1, uint8_t(entry.skillSlot), 0, ZelkSuicide::ActionItemId});
    case ZelkQuickKind::Item:
        // The bar knows just the item's id but the server wants its place, so the first match in
        // the bag lends its panel, X and Y. An id of 0 or an item that isn't in the bag is
        // refused.
        if (const Items::ItemPtr item = inventory && entry.itemId != 0 ? inventory->FirstInBag(entry.itemId) : nullptr)
            return shortcuts.SetItem(BarPanel, index, item->Panel, item->X, item->Y, uint32_t(item->ExcelId));
        return "eşya çantada yok";
    // An empty slot goes out as a forced delete, even if the stored list knows nothing at that
    // place.
    default: return shortcuts.Clear(BarPanel, index, 0, true) ? Refusal() : "boş yuva";
    }
}

}
