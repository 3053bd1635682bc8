/*
 * Finds a piece of equipment the played character can wear, puts it on and checks that the visible
 * part changes. Equip takes its candidates from Wearables, which filters the item table by
 * profession, level, sex and model, and prefers one whose part is not shown yet. The steps depend
 * on their order: a full set is broken up first, then the item is fetched, equipped, waited for,
 * pictured and written to _record. An early return leaves _record without its "equip" entry.
 */
#include "SelfTests/Gameplay/ZelkClassesAutoTest.h"

#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkEquipCatalog.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkClassCatalog.h"

namespace Zelk::SelfTests {

using Base::EqualsIgnoreCase;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ZelkItemDef;

namespace {
std::string OrDash(const std::string& part) { return part.empty() ? "-" : part; }
}

// Empty both for a negative ShapeId and when the table has no part for this profession, so callers
// cannot tell the two apart.
std::string ZelkClassesAutoTest::PartOf(const ZelkItemDef& item) const
{
    const std::string* const part = item.ShapeId >= 0 ? Items::ZelkItemDb::PartFor(item.ShapeId, _row.Profession) : nullptr;
    return part ? *part : "";
}

/// What the character may wear and would be seen in; the most striking places first.
std::vector<const ZelkItemDef*> ZelkClassesAutoTest::Wearables() const
{
    const auto catalog = Items::ZelkEquipCatalog::Instance();
    const std::string& figure = Game::ZelkClassCatalog::Get(_row.Profession)->figure;
    const auto fits = [&](const ZelkItemDef& item) {
        // Without a catalogue the model stays null, nothing fits, and Wearables returns an empty
        // list.
        const auto* const model = catalog ? catalog->PartEntry(PartOf(item), figure) : nullptr;
        // NeedProfession is a bit mask in which 0 admits everyone: profession 5 needs bit 1 << 5,
        // which is 0x20. A negative NeedSex admits either sex, whereas a negative NeedLevel rules
        // the item out.
        return item.NeedLevel >= 0 && item.NeedLevel <= client->combat->Level
               && (item.NeedProfession == 0 || (item.NeedProfession & 1 << _row.Profession))
               && (item.NeedSex < 0 || item.NeedSex == Game::ZelkClassCatalog::SexOf(_row.Profession)) && model
               && model->HasModel();
    };
    std::vector<const ZelkItemDef*> all = Items::ZelkItemDb::All(), wearables;
    std::ranges::sort(all, {}, [](const ZelkItemDef* item) { return std::pair(item->NeedLevel, item->Id); });
    // Position outranks level: wearables[0] is the lowest-level fit for position 2 if there is
    // one, else for 0, 3 and 1 in turn. Items for other positions are left out.
    for (const int32_t position : {2, 0, 3, 1})
        for (const ZelkItemDef* const item : all)
            if (item->DressPos == position && fits(*item))
                wearables.push_back(item);
    return wearables;
}

Routine ZelkClassesAutoTest::Equip()
{
    const auto visual = Items::ZelkEquipVisual::For(client->Self);
    // Compares parts and not items, so another item that looks the same counts as shown.
    const auto isShown = [&](const ZelkItemDef* item) { return EqualsIgnoreCase(visual->PartAt(item->DressPos), PartOf(*item)); };
    const std::vector<const ZelkItemDef*> wearables = Wearables();
    const auto other = std::ranges::find_if_not(wearables, isShown);
    // An empty list also gives other == end(), hence the first test. Once the empty case has
    // returned below, a false wearsAll means that other points to an item and may be dereferenced.
    const bool wearsAll = !wearables.empty() && other == wearables.end();
    Step(Format("ekipman adayları: {0} (mesleğe uygun, sv ≤ {1}, modelli){2}", wearables.size(), client->combat->Level,
                wearsAll ? " — hepsi zaten giyili, yer önce boşaltılacak" : ""));
    if (wearables.empty())
        co_return FailClass("mesleğe uygun, modeli olan kuşanılabilir eşya bulunamadı (tabloda aday yok)");
    const ZelkItemDef* const pick = wearsAll ? wearables[0] : *other;
    const int32_t position = pick->DressPos;

    std::string why;
    // If the part stayed visible, isShown(pick) would hold before Equip is even called and the
    // later wait would prove nothing.
    if (wearsAll && inventory->Equipped(position)) {
        const std::string worn = visual->PartAt(position);
        if (!Taken(inventory->Unequip(position), why))
            co_return FailClass(Format("yer {0} boşaltılamadı: {1}", position, why));
        co_await WaitFor([&] { return !inventory->Equipped(position) && visual->PartAt(position) != worn; }, 8,
                         Format("{0}: yer {1} çıkarıldı (görünüm {2} → varsayılan)", _short, position, worn), Soft);
        Step(Format("yer {0} boşaltıldı: {1} → {2}", position, worn, OrDash(visual->PartAt(position))));
        co_await Seconds(0.4);
    }

    // Read after the slot may have been emptied, so "before" in the record is the look just ahead
    // of equipping.
    const std::string before = visual->PartAt(position);
    Step(Format("ekipman: {0} (yer {1}, gerekSv {2}, meslek maskesi 0x{3:X}) parça {4} → {5}", pick->ToString(), position,
                pick->NeedLevel, pick->NeedProfession, OrDash(before), PartOf(*pick)));
    co_await EnsureItem(pick->Id);
    const Items::ItemPtr item = inventory->FirstInBag(pick->Id);
    if (!item)
        co_return;
    if (!Taken(inventory->Equip(item), why))
        co_return FailClass(Format("kuşan {0}: {1}", pick->Id, why));
    co_await WaitFor([&] { return isShown(pick); }, 8,
                     _short + ": görünüm değişimi (NUCL_CHANGE_EQUIPMENT → " + PartOf(*pick) + ")");
    // Taken from what is shown now, not from the outcome of the wait, so an item that never
    // appeared is still recorded, with ok false.
    const bool ok = isShown(pick);
    co_await Seconds(0.5);
    Frame(4.2f, 14, -20);
    co_await Seconds(0.4);
    co_await Picture(EquipColumn, "ekipman");
    Step(Format("  kuşanıldı {0}: yer {1} {2} → {3}; eksik parça modeli [{4}]", ok ? "✓" : "✘", position, OrDash(before),
                visual->PartAt(position), List(visual->Missing, ",")));
    _record.Set("equip", Base::Json::MakeObject()
                             .Set("item", pick->Id)
                             .Set("name", pick->Name)
                             .Set("slot", position)
                             .Set("before", before)
                             .Set("after", visual->PartAt(position))
                             .Set("ok", ok));
}

}
