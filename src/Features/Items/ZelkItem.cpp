/*
 * Turns the server's item records into ZelkItem objects and puts items, their effects and wearing
 * positions into text. ReadItemRecords cuts a payload into records, and From makes an item of a
 * record, copying the fields in common use and keeping the record itself as Raw. AdEffects reads
 * Raw later, and ApplyWear writes wear to both places so that they agree.
 */
#include "Features/Items/ZelkItem.h"

#include "Game/Texts/ZelkTexts.h"

namespace Zelk::Items {

using Base::Format;

// Indexed by position, so the order must follow the constants in ZelkDressPos. Name falls back on
// these when the game has no text.
const std::array<const char*, ZelkPanels::EquipSlots> ZelkDressPos::Names = {
    "Baş",      "Boyun",      "Gövde",      "Bilek",   "Sol el",       "Sağ el (silah)", "Yüzük (sol)", "Yüzük (sağ)",
    "Ayak",     "At",         "Savaş ruhu", "Bilezik", "Kuşak",        "Omuz",           "Kanat",       "Taiji",
    "Moda baş", "Moda gövde", "Moda evcil", "Moda ek", "Yedek sol el", "Yedek sağ el"};

// Also indexed by position, but two entries shorter than Names. Both rings share one id, so the
// game's text doesn't tell left from right.
const std::array<uint32_t, 20> ZelkDressPos::TextIds = {64439, 64446, 64441, 64443, 68237, 68236, 64450, 64450, 64445, 64452,
                                                        68234, 64449, 64444, 64440, 64454, 64455, 68242, 68243, 68244, 94026};

std::string ZelkDressPos::OriginalName(int32_t pos)
{
    // The cast turns a negative position into a huge number, so one comparison guards both ends.
    return size_t(pos) < TextIds.size() ? Game::ZelkTexts::TryGet(TextIds[size_t(pos)]).value_or("") : "";
}

std::string ZelkDressPos::Name(int32_t pos)
{
    if (std::string name = OriginalName(pos); !name.empty())
        return name;
    return size_t(pos) < Names.size() ? Names[size_t(pos)] : Format("yer {0}", pos);
}

std::string ZelkItemEffect::ToString() const
{
    return Format("[{0}] {1}={2:0.##}{3}", Slot, EffectId, Value, Active ? "" : " (kapalı)");
}

ItemPtr ZelkItem::From(std::shared_ptr<ItemWholeInfo> w)
{
    // The record must not be null. It is shared, not copied, so later changes to it show through
    // Raw but not in the fields copied here.
    return std::make_shared<ZelkItem>(ZelkItem{.Erid = w->Erid,
                                               .ExcelId = int32_t(w->ExcelId),
                                               .Panel = w->Panel,
                                               .X = w->X,
                                               .Y = w->Y,
                                               .Count = w->Count,
                                               .Wear = w->Wear,
                                               .Star = w->MatchingLevel,
                                               .Upgrade = w->LevelupItemLevel,
                                               .DealType = w->DealType,
                                               .GemCount = int32_t(w->Gems.size()),
                                               .Raw = w});
}

int32_t ZelkItem::WearMax() const
{
    const ZelkItemDef* def = Def();
    // An unknown kind gives 0, which makes HasWear false.
    return def ? std::max(def->WearMax, 0) : 0;
}

// Client rounds hundredths up: a wear of 1 out of 5000 reads "1/50", so only a wear of 0 is shown
// as 0.
std::string ZelkItem::WearText() const { return HasWear() ? Format("{0}/{1}", ClientWear(), ClientWearMax()) : ""; }

int32_t ZelkItem::ApplyWear(int32_t wear)
{
    // Clones share Raw, so this reaches their record too, while their own Wear stays as it was.
    if (Raw)
        Raw->Wear = wear;
    WearUpdates++;
    return std::exchange(Wear, wear);
}

std::vector<ZelkItemEffect> ZelkItem::AdEffects() const
{
    std::vector<ZelkItemEffect> effects;
    // Covers slots 16 to 23; without a record the loop never starts. An id of -1 marks an empty
    // slot, and an effect is active when the bit with its slot's number is set in SubEffectFlag.
    for (size_t slot = ZelkWear::IdentifySlotFirst; Raw && slot <= ZelkWear::AdSlotLast; slot++)
        if (Raw->EffectId[slot] != -1)
            effects.push_back({.Slot = int32_t(slot),
                               .EffectId = Raw->EffectId[slot],
                               .Value = Raw->EffectValue[slot],
                               .Upper = Raw->EffectValueUp[slot],
                               .Active = (Raw->SubEffectFlag >> slot & 1) != 0});
    return effects;
}

std::string ZelkItem::ToString() const
{
    return Format("{0} ({1}) ×{2} @({3},{4},{5}) ERID {6}", Name(), ExcelId, Count, Panel, X, Y, Erid);
}

std::vector<ItemWholeInfo> ReadItemRecords(std::string_view data, size_t count)
{
    std::vector<ItemWholeInfo> records;
    // TryRead reports the record's length in consumed, and the loop step then cuts that much off
    // the front. A failed read leaves before that step, so with a count of 3 and an unreadable
    // second record the result holds just the first.
    for (int32_t consumed = 0; records.size() < count; data.remove_prefix(size_t(consumed))) {
        std::optional<ItemWholeInfo> record = ItemWholeInfo::TryRead(data, consumed);
        if (!record)
            break;
        records.push_back(std::move(*record));
    }
    return records;
}

}
