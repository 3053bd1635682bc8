/*
 * Turns the item and shop tables into three tab-separated text files. One pass over the items
 * fills both the item lines and the shape lines; the shop rows then look into the same loaded
 * items to work out what an item sells for. The lines gather in memory and are written at the end,
 * once everything has been put together.
 */
#include "ItemResources.h"

#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/TextTable.h"
#include "GameData/Items/EquipSlots.h"
#include "GameData/Items/ItemPricing.h"
#include "GameData/Items/ItemTables.h"
#include "GameData/Items/ShopTable.h"

namespace SampleClient {

using namespace Zelk::Base;
using namespace Zelk::GameData::Items;

namespace {

/// Each row holds from its id up to the next one's.
const TextRow* RowFor(const TextTable& table, int32_t id)
{
    // The rows may stand in any order, as the largest id not above the wanted one wins. With rows
    // 100 and 200, id 150 gets row 100 and id 50 gets null.
    const TextRow* best = nullptr;
    for (const TextRow& row : table)
        if (row.Int(0, 0) <= id && (!best || row.Int(0, 0) > best->Int(0, 0)))
            best = &row;
    return best;
}

std::string ForAllProfessions(std::string_view part)
{
    constexpr int32_t professions = 16;
    std::vector<std::string> entries;
    // An empty part gives an empty string; "a" gives "0:a,1:a" and so on up to "15:a".
    for (int32_t profession = 0; profession < professions && !part.empty(); profession++)
        entries.push_back(Format("{0}:{1}", profession, part));
    return Join(entries, ",");
}

template <typename... Cells>
std::string Line(const Cells&... cells)
{
    return Join({Format("{0}", cells)...}, "\t") + "\n";
}

}

void WriteItemResources(const Fragments& data, const Texts& texts, const Path& client, const Path& folder)
{
    const ItemTables items = ItemTables::Load(client / "erdata" / "Data");
    const ShopTable shop = ShopTable::Load(client / "erdata" / "Data");
    const TextTable looks(data.TextOf("item-looks.tsv"));
    // A real line break would split the record, so it becomes a backslash and an n.
    const auto text = [&](int32_t id) { return Replace(texts.Of(uint32_t(id)), "\n", "\\n"); };

    std::string kinds, shapes, goods;
    for (const auto& [file, name] : ItemTables::FileNames)
        for (const ItemDef& d : items.All(file)) {
            // Without a positive ShapeId the item's own id stands in, and both files get the same
            // number.
            const int32_t shape = d.ShapeId > 0 ? d.ShapeId : d.Id;
            kinds +=
                Line(d.Id, text(d.NameTextId), text(d.DescTextId), int32_t(d.TableType()), int32_t(EquipSlots::GetDressPos(d.Id)),
                     d.Level, d.NeedLevel, d.NeedProfession, d.NeedSex, d.UseCooldown, d.SuitId, d.WearMax, shape, d.PlaceType,
                     d.DealFlags, d.MaxStack(), d.Price, d.ContainNum, d.EffectTime, d.IsMatching, d.PreciousValue,
                     d.InstantImbibeRate, d.SkillId, int32_t(d.CanInDepot));
            const TextRow& look = *RowFor(looks, d.Id);
            shapes += Line(shape, d.Id, -1, look.Text(1), look.Int(2, -1), ForAllProfessions(look.Text(3)));
        }
    for (const ShopRow& row : shop.Rows) {
        const ItemDef* sold = items.Find(row.ItemId);
        // A shop row whose item isn't in the tables keeps its line, with 0 as the selling price.
        goods += Line(row.RowIndex, row.GroupId, row.Page, row.ItemId, row.PricePara, row.BuyCooldown,
                      sold ? ItemPricing::Calc(*sold, 1, ItemValueCalc::NpcSell, 0, &shop) : 0);
    }
    Files::Write(folder / "esya.txt", kinds);
    Files::Write(folder / "esya_sekil.txt", shapes);
    Files::Write(folder / "dukkan.txt", goods);
}

}
