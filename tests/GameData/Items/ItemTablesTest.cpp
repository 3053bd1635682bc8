/*
 * Tests the item tables and the calculations built on them: prices, repair, shops, mounts,
 * effects, drops, the mall and composing. Rows are written with RuleTable and then parsed from
 * bytes or loaded from a TableFolder, while mall and recipe tables are built from plain lists.
 * Tables turn rows into lookups and must settle duplicate, empty and invalid ids; the rule classes
 * then combine an item or a table row with a request. Many expected numbers come from several
 * factors at once, so changing one rule moves several cases.
 */
#include "GameData/Items/DropTables.h"
#include "GameData/Items/ItemEffects.h"
#include "GameData/Items/ItemPricing.h"
#include "GameData/Items/ItemTables.h"
#include "GameData/Items/MallRules.h"
#include "GameData/Items/MallTable.h"
#include "GameData/Items/MaterialCompose.h"
#include "GameData/Items/MaterialComposeTable.h"
#include "GameData/Items/RideTable.h"
#include "GameData/Items/ShopTable.h"

#include "TestData/ErrorOf.h"
#include "TestData/RuleTable.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace GameData::Items;
using GameData::Tables::ExcelBinTable;
using TestData::RuleTable;
using TestData::TableFolder;

namespace {

using Row = RuleTable::Row;

// Takes rows whose cells are given as column and value, for wide tables where few columns matter.
// The parameter type makes the nested braces mean such pairs.
RuleTable Rows(std::vector<Row> rows) { return RuleTable(std::move(rows)); }

ItemDef Item(int32_t id, float price, int32_t containNum = 1)
{
    ItemDef item;
    item.Id = id;
    item.Price = price;
    item.ContainNum = containNum;
    return item;
}

// The numbers matter, because the kind is worked out from the id: equipment, medicine and gold
// each follow different rules below.
constexpr int32_t Armor = 280000, Potion = 411000, GoldBar = 460001;

}

TEST(ItemTables, AnItemIsFoundWhereverItStands)
{
    // The id is in the second column and the name's text id in the third. Of the two Potion rows
    // the first is kept, and the ids 0 and -4 are dropped, which leaves a count of 1.
    TableFolder folder("Medic_0.bin", {{{}, Potion, 1}, {{}, Potion, 2}, {{}, 0}, {{}, -4}});
    const ItemTables medicOnly = ItemTables::Load(folder.At());
    EXPECT_EQ(medicOnly.Count(ItemTableFile::Medic), 1);
    EXPECT_EQ(medicOnly.Count(ItemTableFile::Equip), 0);
    EXPECT_EQ(medicOnly.Find(Potion)->NameTextId, 1);
    EXPECT_EQ(medicOnly.Find(Armor), nullptr);

    // Armor is an equipment id placed in the item file. Find looks through the other files and
    // reports the one where it was found, whereas FindStrict stays with the file that belongs to
    // the id.
    folder.Add("item_0.bin", {{{}, Armor}, {{}, Potion, 3}, {{}, 1000000}, {{}, 5}});
    const ItemTables both = ItemTables::Load(folder.At());
    EXPECT_EQ(both.Find(Armor)->Table, ItemTableFile::Item);
    EXPECT_EQ(both.FindStrict(Armor), nullptr);
    EXPECT_EQ(both.Find(Potion)->NameTextId, 1) << "its own file comes first";
    // 1000000 and 5 do have rows, but their kinds are no items, so the rows can't be found.
    for (const int32_t id : {1000000, 5, 0, -4})
        EXPECT_EQ(both.Find(id), nullptr) << id << " is no item";
}

TEST(ItemTables, OneFileIsEnoughButNeeded)
{
    const Base::Files::TemporaryFolder folder;
    EXPECT_EQ(TestData::ErrorOf([&] { ItemTables::Load(folder.At()); }),
              "MissingFile: Eşya tablosu bulunamadı: " + folder.At().string());
}

TEST(ItemPricing, PricesOfEachKind)
{
    using enum ItemValueCalc;
    ItemDef worn = Item(Armor, 100);
    worn.NeedLevel = 30;
    worn.WearMax = 100;
    // Armor at 100, two pieces and 3 stars sells for 100 × 2 × 3 = 600; buying back doubles that
    // to 1200. NpcSell doubles as well but leaves out the count: 100 × 3 × 2. ContainNum
    // multiplies the price, except when gold is sold, where it divides: 1000 × 3 / 100 = 30.
    // Results below 1 are raised to 1, apart from gold at price 0, and an unknown calculation
    // gives 1.
    const struct { ItemDef item; int32_t count; ItemValueCalc type; int32_t stars, price; } cases[] = {
        {Item(Armor, 100), 2, PlayerSell, 3, 600},
        {Item(Armor, 100), 2, BuyBack, 3, 1200},
        {Item(Armor, 100), 2, NpcSell, 3, 600},           // the count doesn't enter
        {Item(Armor, 100), -1, PlayerSell, 0, 100},       // at least one piece and one star
        {Item(Armor, 100, 5), 2, PlayerSell, 1, 1000},
        {Item(Potion, 10), 1, PlayerSell, 5, 10},         // only equipment has stars
        {Item(Potion, -10), 1, PlayerSell, 5, 1},
        {Item(Potion, 3e9f), 1, PlayerSell, 1, INT32_MAX},
        {Item(GoldBar, 1000, 100), 3, PlayerSell, 1, 30},
        {Item(GoldBar, 0), 1, NpcSell, 1, 0},             // the only price that may be nothing
        {Item(GoldBar, 1000, 100), 3, BuyBack, 1, 600000},
        {worn, 1, Repair, 1, 360},
        {Item(Armor, 100), 1, ItemValueCalc(9), 1, 1},
    };
    for (size_t i = 0; i < std::size(cases); i++)
        EXPECT_EQ(ItemPricing::Calc(cases[i].item, cases[i].count, cases[i].type, cases[i].stars), cases[i].price) << "case " << i;
}

TEST(ItemPricing, RepairFollowsTheMissingDurability)
{
    // Half the durability missing costs 180 at level 30, all of it 360. Stars enter squared: 360 ×
    // 9 = 3240 for 3 stars. A maximum of 0 or a negative wear counts as everything missing, and
    // nothing missing still costs 1. Levels 0 and 200 fall back to 1 too.
    const struct { int32_t level, stars, wear, wearMax, price; } cases[] = {
        {30, 1, 50, 100, 180}, {30, 3, 0, 100, 3240}, {0, 1, 50, 100, 1}, {200, 1, 50, 100, 1},
        {30, 1, 100, 100, 1}, {30, 1, 50, 0, 360}, {30, 1, -5, 100, 360},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ItemPricing::Repair(c.level, c.stars, c.wear, c.wearMax), c.price) << c.level << " " << c.stars << " " << c.wear;
}

TEST(ItemRepairPriceParams, ReadsTheGlobalSection)
{
    // The same key stands outside the section, inside it and in a later one, to show that only
    // [glb] counts, whatever its case and inner spaces. A band is lowest level, highest level and
    // parameter.
    const auto params = ItemRepairPriceParams::Parse("Item_Repair_Price_P1 = 9, 9, 9\n"
                                                     "[ glb ]\r\n"
                                                     "item_repair_price_p1 = 1, 10, 3\r\n"
                                                     "Item_Repair_Price_P2 = 5-9\r\n"
                                                     "Item_Repair_Price_P13 = 11~20~-4~5\r\n"
                                                     "Item_Repair_Price_C1 = 2.5f\r\n"
                                                     "Item_Repair_Price_C2 = x1\r\n"
                                                     "[other]\nItem_Repair_Price_P3 = 1, 2, 3\n");
    // The upper level belongs to the band: 10 still falls in 1 to 10, and 20 in 11 to 20. The
    // latter comes from P13, whose "~" separates numbers, whose minus sign belongs to the 4, and
    // whose fourth number is ignored.
    EXPECT_EQ(params.PriceParaFor(10), 3);
    EXPECT_EQ(params.PriceParaFor(20), -4);
    EXPECT_EQ(params.PriceParaFor(0), 0);
    EXPECT_EQ(params.Bands[1].Max, 0) << "5 and -9 are too few";
    EXPECT_EQ(params.Bands[2].Max, 0);
    EXPECT_EQ(params.C1, 2.5f);
    EXPECT_EQ(params.C2, 0);
    // Text that is no number is tolerated and gives 0, but a number too large for its type stops
    // the parse.
    EXPECT_THROW(ItemRepairPriceParams::Parse("[GLB]\nItem_Repair_Price_P1 = 1, 99999999999, 3"), Base::DataFormatError);
    // Without a file the built-in values apply instead of an error.
    EXPECT_EQ(ItemRepairPriceParams::Load("/no such file").C1, 4);
}

TEST(ShopTable, TheFirstOfferSetsThePrice)
{
    // Column 0 is the group, 2 the item and 19 the price factor. The factors 200000 and 0 are not
    // accepted and turn into 1, the same as for item 8, which isn't offered at all.
    const ShopTable shop(ExcelBinTable::Parse(Rows({{{0, 505}, {2, Potion}, {19, 2.0f}}, {{0, 514}, {2, Armor}, {19, 200000.0f}},
                                                    {{0, 505}, {2, Potion}, {19, 9.0f}}, {{2, 7}, {19, 0.0f}}}).Bytes()));
    const std::pair<int32_t, float> factors[] = {{Potion, 2}, {Armor, 1}, {7, 1}, {8, 1}};
    for (const auto& [item, factor] : factors)
        EXPECT_EQ(shop.PriceParaFor(item), factor) << item;
    // Groups stand in the order they first appear, and a row without a group goes under -1.
    EXPECT_EQ(shop.GroupIds, (std::vector{505, 514, -1}));
    // The later offer for Potion doesn't change its factor but still stands in the group.
    EXPECT_EQ(shop.Group(505).size(), 2u);
    EXPECT_TRUE(shop.Group(1).empty());
    EXPECT_EQ(shop.GetRow(4), nullptr);
    // The price 10 is doubled for NpcSell and then multiplied by the shop's factor 2.
    EXPECT_EQ(ItemPricing::Calc(Item(Potion, 10), 1, ItemValueCalc::NpcSell, 1, &shop), 40);
}

TEST(RideTable, FilesKeepTheFirstRowAndListsTheLast)
{
    // Rows with the id 0, -1 or none are dropped, and 450009 counts once. An unknown mount gets
    // the longer time of 10.
    const RideTable fromFile(ExcelBinTable::Parse(RuleTable({{450009, 1}, {450009, 2}, {0}, {-1}, {{}, 1}}).Bytes()));
    EXPECT_EQ(fromFile.Count(), 1);
    EXPECT_EQ(fromFile.MountTimeOf(450009), 5);
    EXPECT_EQ(fromFile.MountTimeOf(450010), 10);

    // A later entry replaces an earlier one here, so ExcelId 1 ends up with Kind 2.
    const RideTable fromList({{.ExcelId = 1, .Kind = 1}, {.ExcelId = 2}, {.ExcelId = 1, .Kind = 2}});
    EXPECT_EQ(fromList.Count(), 2);
    EXPECT_EQ(fromList.Find(1)->Kind, 2);
}

TEST(ItemEffects, FormulasAndStars)
{
    // Formulas 0 and 2 are level × c0 and ignore the seed. Formulas 1 and 3 add a swing taken from
    // the seed's low byte, read as signed: 127 gives the full +6, 127 + 256 the same, and 255
    // means -1, so -6/127. Formula -1 returns the level, and an unknown one returns 0.
    const struct { int32_t formula, level, seed; float c0, c1, value; } formulas[] = {
        {0, 10, 0, 1.5f, 9, 15}, {2, 10, 99, 1.5f, 9, 15}, {1, 10, 127, 2, 4, 26}, {3, 10, 127 + 256, 2, 4, 26},
        {1, 10, 255, 2, 4, 20 - 6.0f / 127}, {-1, 7, 0, 0, 0, 7}, {5, 10, 0, 2, 4, 0},
    };
    for (const auto& f : formulas)
        EXPECT_FLOAT_EQ(ItemEffects::Value(f.formula, f.level, f.seed, f.c0, f.c1), f.value) << f.formula << " seed " << f.seed;

    // Stars 1 to 8 scale the value and round it, halves away from zero, so -2.5 at star 4 becomes
    // -3. Outside that range the value comes back unchanged and unrounded.
    const struct { float value; int32_t star; float scaled; } stars[] = {
        {10, 1, 6}, {10, 8, 18}, {2.5f, 2, 2}, {-2.5f, 4, -3}, {2.5f, 0, 2.5f}, {2.5f, 9, 2.5f},
    };
    for (const auto& s : stars)
        EXPECT_EQ(ItemEffects::ScaleByStar(s.value, s.star), s.scaled) << s.value << " at " << s.star;
}

TEST(ItemEffects, BaseEffectsComeFromKnownSubEffects)
{
    // The second row for 7 would change formula and type if it won, so the checks below show that
    // the first is kept.
    const ItemEffects effects(ExcelBinTable::Parse(RuleTable({{7, 0, 0, {}, 2.0f, 0.0f, EffectTypes::PAtk}, {7, 0, -1}, {50000, 0, -1}, {0, 0, -1}}).Bytes()));
    ItemDef sword = Item(80000, 1);
    // Just one of the four can give an effect: 50000 and 0 are passed over even though the table
    // has them, and 8 has no row.
    sword.SubEffects = {{50000, 5}, {0, 5}, {7, 3.9f}, {8, 1}};
    const auto found = effects.BaseEffects(sword, 4);
    ASSERT_EQ(found.size(), 1u);
    // Index is the place in SubEffects, not in the result, so the skipped entries still count.
    EXPECT_EQ(found[0].Index, 2);
    // Level 3.9 is cut to 3 before the formula runs: 3 × 2.0 = 6.
    EXPECT_EQ(found[0].Value, 6);
    EXPECT_EQ(found[0].ValueType, 1);
    EXPECT_EQ(effects.TypeOf(7), EffectTypes::PAtk);
    EXPECT_EQ(effects.TypeOf(8), -1);
    // Id 0 is kept as a row and counted here, unlike in the item tables.
    EXPECT_EQ(effects.Count(), 3);
}

TEST(DropTables, PackagesAndGroups)
{
    // Items start at column 4 and a group holds at most 200, so 203 is the last column read and
    // the 1 in 204 must not appear. The count of -1 in column 3 yields the full 200.
    Row many = {{1, 5}, {3, -1}, {4, Potion}, {203, Armor}, {204, 1}};
    // Slots take three columns each, starting at column 2: package, rate and flag. Column 149 is 2
    // + 3 × 49 and so begins the 50th slot. Slots with package 0 or -1 are left out, and a second
    // row for package 1 is ignored.
    TableFolder folder("MonsterDrop.bin", Rows({{{0, 1}, {2, 70}, {3, 0.5f}, {5, 0}, {8, -1}, {149, 71}, {150, 1.0f}, {151, 1}}, {{0, 1}, {2, 72}}, {}}));
    folder.Add("DropItemGroup_001.bin", Rows({many, {{1, 6}, {3, 2}, {4, Potion}}, {{1, 5}}, {{1, -1}, {3, 1}}, {{3, 1}}}));
    const DropTables drops = DropTables::Load(folder.At());

    EXPECT_EQ(drops.PackageCount(), 2);
    EXPECT_EQ(*drops.TryGetPackage(1), (std::vector<DropSlot>{{70, 0.5f, false}, {71, 1, true}}));
    // The empty row counts as package 0 without slots, which differs from package 2, whose lookup
    // gives null.
    EXPECT_TRUE(drops.TryGetPackage(0)->empty());
    EXPECT_EQ(drops.TryGetPackage(2), nullptr);

    EXPECT_EQ(drops.GroupCount(), 2);
    ASSERT_EQ(drops.TryGetGroup(5)->size(), 200u) << "no group is larger";
    EXPECT_EQ(drops.TryGetGroup(5)->back(), Armor);
    // The count of 2 decides the size, so the cell that isn't filled in appears as 0.
    EXPECT_EQ(*drops.TryGetGroup(6), (std::vector{Potion, 0}));

    // Drops are pairs of package and rate from column 36 on. Package 0 is skipped, a missing rate
    // reads as 0, and column 48 already lies behind the last pair.
    const ExcelBinTable npcs = ExcelBinTable::Parse(Rows({{{36, 0}, {38, 1}, {39, 0.25f}, {46, 2}, {48, 3}}}).Bytes());
    EXPECT_EQ(DropTables::ReadNpcDrops(npcs, 0), (std::vector<NpcDropEntry>{{1, 0.25f}, {2, 0}}));
    EXPECT_EQ((DropSlot{70, 0.5f, true}).ToString(), "paket 70 × 0.5");
}

TEST(MallRules, TheFirstFailedCheckIsTold)
{
    constexpr int32_t paid = 1 << MallTabs::Hot, bound = 1 << MallTabs::Binding;
    // Row 0 sells for currency 0 and row 1 for currency 1, so each row can be asked for in a
    // currency its tab doesn't take.
    const MallTable mall({{.ItemId = 100, .PageMask = paid, .Point = 30, .Score = 40}, {.ItemId = 200, .PageMask = bound, .Point = 5, .Score = 6}});
    // In a request the count stands second, then currency, price, item and row. An unknown
    // currency wins over a bad count, item and price. With price 0, row 2 past the end gives 2 but
    // row -2 gives 6548, so the upper bound is checked before the price and the lower one after
    // it. The price must equal Point for currency 0 or Score for currency 1; the tab is looked at
    // last.
    const struct { MallBuyRequest request; int32_t code, row; } cases[] = {
        {{0, 1, 0, 30, 100, 0}, 0, 0},
        {{0, 100, 0, 30, 100, 0}, 0, 0},
        {{0, 101, 0, 30, 100, 0}, 2, -1},
        {{0, 0, 0, 30, 100, 0}, 2, -1},
        {{0, 0, 3, 0, 0, 0}, 9002, -1},
        {{0, 1, -1, 30, 100, 0}, 9002, -1},
        {{0, 1, 0, 0, 100, 0}, 6548, -1},
        {{0, 1, 0, 0, 100, -2}, 6548, -1},
        {{0, 1, 0, 30, 100, -2}, 2, -1},
        {{0, 1, 0, 0, 100, 2}, 2, -1},
        {{0, 0, 0, 0, 0, 0}, 6548, -1},       // without an item the count isn't looked at
        {{0, 0, 0, 30, 0, 0}, 2, -1},
        {{0, 1, 0, 30, 200, 0}, 2, 0},        // another item stands there
        {{0, 1, 1, 30, 100, 0}, 2, 0},        // the price in another currency
        {{0, 1, 1, 40, 100, 0}, 9001, 0},
        {{0, 1, 0, 5, 200, 1}, 9001, 1},
        {{0, 1, 1, 6, 200, 1}, 0, 1},
    };
    for (size_t i = 0; i < std::size(cases); i++) {
        const MallCheck check = MallRules::Check(mall, cases[i].request, true);
        EXPECT_EQ(check.Code, cases[i].code) << "case " << i;
        // The row is handed back once it has been found, even when a later check fails. -1 in a
        // case means that no row is expected.
        EXPECT_EQ(check.Row, mall.GetRow(cases[i].row)) << "case " << i;
        EXPECT_EQ(check.UnitPrice, check.Ok() ? cases[i].request.Money : 0) << "case " << i;
    }
    EXPECT_TRUE(MallRules::Check(mall, {0, 1, 0, 5, 200, 1}, false).Ok()) << "only a strict check looks at the tabs";
}

TEST(MallRules, WhatABalancePaysFor)
{
    // Whole pieces count: 100 pays for 3 at 30 each. The balance is 64 bits wide, and the result
    // is capped at the wanted 5 pieces. A price of 0 gives 0 instead of dividing.
    const struct { int32_t price, count; int64_t balance; int32_t pieces; } cases[] = {
        {30, 5, 100, 3}, {30, 5, 29, 0}, {30, 5, int64_t(1) << 40, 5}, {0, 5, 100, 0}, {30, 0, 100, 0}, {30, 5, -1, 0},
    };
    for (const auto& c : cases)
        EXPECT_EQ(MallRules::AffordableCount(c.price, c.count, c.balance), c.pieces) << c.price << " " << c.balance;
}

TEST(MallRow, IsSoldByItsTabs)
{
    std::string sold;
    // -1 has each bit set but is treated as no tab at all, the same as 0.
    for (const int32_t mask : {-1, 0, 1, 1 << 10, 1 << 11, 1 << 12 | 1 << 10}) {
        const MallRow row = {.PageMask = mask};
        for (const int16_t coin : {0, 1, 2, 3})
            sold += row.Allows(MallCoin(coin)) ? '+' : '-';
        sold += row.InTab(10) ? "M " : " ";
    }
    // Each group lists the currencies 0 to 3, then M for tab 10. Bit 10 sells for currency 2, bit
    // 11 for 1, and bits 0 and 12 for 0. Two bits together allow both currencies.
    EXPECT_EQ(sold, "---- ---- +--- --+-M -+-- +-+-M ");
}

TEST(MaterialComposeTable, RecipesOfATypeStandByLevel)
{
    const auto recipe = [](int32_t product, int32_t type, int32_t level) {
        return MaterialComposeRecipe{.ProductId = product, .ProductType = type, .PlayerLevelRequire = level};
    };
    // Recipes are sorted by type and then by level, and equal levels keep their given order: type
    // 3 brings 4, and type 22 brings 2 and 3 at level 10 before 1 at level 30.
    const MaterialComposeTable recipes({recipe(1, 22, 30), recipe(2, 22, 10), recipe(3, 22, 10), recipe(4, 3, 99)});
    std::string order;
    for (const MaterialComposeRecipe* r : recipes.All())
        order += Base::ToText(r->ProductId);
    EXPECT_EQ(order, "4231");
    EXPECT_EQ(recipes.Types(), (std::vector{3, 22}));
    EXPECT_EQ(recipes.Count(), 4);
    EXPECT_EQ(recipes.Find(22, 3)->ProductId, 3);
    // Product 3 exists, but under type 22, and the type has to match as well.
    EXPECT_EQ(recipes.Find(3, 3), nullptr);
    EXPECT_TRUE(recipes.OfType(9).empty());

    // Id 0 is a real material, while the -1 entry is left out.
    const MaterialComposeRecipe soup = {.Materials = {{-1, 0}, {0, 2}, {7, 1}}};
    EXPECT_EQ(soup.Needed(), (std::vector<ComposeMaterial>{{0, 2}, {7, 1}}));
}

TEST(MaterialCompose, Rules)
{
    // A roll runs from 0 to 100, which makes 101 values, and the second product comes when roll <=
    // rate. Rate 0 therefore still wins on a roll of 0, a chance of 1/101. Rates above 100 are
    // certain, and a negative rate or a second product of -1 rules it out.
    const struct { int32_t second, rate, roll; bool givesSecond; double chance; } rolls[] = {
        {2, 0, 0, true, 1.0 / 101}, {2, 0, 1, false, 1.0 / 101}, {2, 100, 100, true, 1}, {2, 500, 100, true, 1},
        {2, -1, 0, false, 0}, {-1, 100, 0, false, 0},
    };
    for (const auto& r : rolls) {
        const MaterialComposeRecipe recipe = {.ProductId = 1, .Product2Id = r.second, .Product2Rate = r.rate};
        EXPECT_EQ(MaterialCompose::RollProduct(recipe, r.roll), r.givesSecond ? r.second : 1) << r.rate << " " << r.roll;
        EXPECT_DOUBLE_EQ(MaterialCompose::Product2Chance(recipe), r.chance) << r.rate;
    }

    // A profession owns four types starting at profession × 20 + 1: 0 has 1 to 4 and 1 has 21 to
    // 24.
    const struct { uint8_t profession; int32_t type; bool matches; } professions[] = {
        {0, 0, false}, {0, 1, true}, {0, 4, true}, {0, 5, false}, {1, 20, false}, {1, 21, true}, {1, 24, true}, {1, 25, false}, {255, 1, false},
    };
    for (const auto& p : professions)
        EXPECT_EQ(MaterialCompose::ProMatches(p.profession, p.type), p.matches) << int(p.profession) << " " << p.type;

    // Stuff runs from 424865 to 425499, with 448810 apart from it. Prescriptions are smaller
    // blocks inside that range, so 425052 is stuff but no prescription.
    const struct { int32_t id; bool stuff, prescription; } items[] = {
        {448810, true, false}, {424864, false, false}, {424865, true, false}, {425499, true, false}, {425500, false, false},
        {425028, true, true}, {425051, true, true}, {425052, true, false}, {425070, true, true}, {425093, true, true},
        {425116, true, true}, {425135, true, true}, {425136, true, false},
    };
    for (const auto& i : items) {
        EXPECT_EQ(MaterialCompose::IsStuff(i.id), i.stuff) << i.id;
        EXPECT_EQ(MaterialCompose::IsPrescription(i.id), i.prescription) << i.id;
    }

    // The arguments are the present time, the last time and the gap. 2.9 seconds are too few, and
    // exactly 3 are enough.
    EXPECT_TRUE(MaterialCompose::TooSoon(12.9f, 10, 3));
    EXPECT_FALSE(MaterialCompose::TooSoon(13, 10, 3));
}
