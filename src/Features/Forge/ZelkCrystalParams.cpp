/*
 * Loads four rule tables into memory and answers lookups about composing, upgrading and infusing
 * crystals. Load fills a ZelkCrystalParams once; the other methods are const reads of it. Compose
 * searches go through First, which scans Rows in table order and asks Additive whether the stone
 * belongs to the row's group. ComposeRate then adds that stone's bonus to the rate of a found row.
 * The pointers handed out lead into Rows, ZhuLing or Groups, so they hold only while the object
 * lives and these containers stay unchanged.
 */
#include "Features/Forge/ZelkCrystalParams.h"

#include "Base/Find.h"
#include "Base/Format.h"
#include "Features/Forge/RuleFiles.h"
#include "Features/Items/KeyedRuleRows.h"

namespace Zelk::Ztl {

using Base::Format;
using Items::RowOf;

namespace {

// Column 0 isn't read. An empty price gives -1, which the cast to uint32_t turns into 0xFFFFFFFF;
// that is NoMoney, so Cost() reports 0 instead of a negative price.
ZelkSmeltRow SmeltRow(const ExcelBinTable& t, int32_t row)
{
    // Ids fall back to -1, which the searches read as empty; amounts and failure rates fall back
    // to 0.
    const auto id = [&](int32_t column) { return t.GetInt(row, column, -1); };
    const auto number = [&](int32_t column) { return t.GetInt(row, column, 0); };
    return {.Material0 = id(1),
            .Material1 = id(2),
            .Material2 = id(3),
            .StoneGroup = id(4),
            .StoneGroupEx = id(5),
            .Rate = t.GetInt(row, 6, 100),
            .Product = id(7),
            .Money = uint32_t(id(8)),
            .MustConsumeStone = number(9) != 0,
            .FailDestroy0Rate = number(10),
            .FailDestroy1Rate = number(11),
            .FailDestroy2Rate = number(12),
            .FailDestroyStoneRate = number(13),
            .FailItem = number(14),
            .StoneGroupNum = number(15),
            .StoneGroupExNum = number(16)};
}

// Additives lie in pairs of columns, the stone and then its value, from 2 and 3 up to 20 and 21,
// so a group holds at most ten.
ZelkCrystalParams::Group GroupRow(const ExcelBinTable& t, int32_t row)
{
    constexpr int32_t lastPair = 20;
    ZelkCrystalParams::Group group{t.GetInt(row, 1, -1)};
    for (int32_t column = 2; column <= lastPair; column += 2) {
        const int32_t stone = t.GetInt(row, column, -1), value = t.GetInt(row, column + 1, -1);
        // The first incomplete pair ends the list, and pairs behind a gap aren't read. Stones
        // therefore never holds the id -1, and looking up an empty stone finds nothing.
        if (stone == -1 || value == -1)
            break;
        group.Stones.emplace_back(stone, value);
    }
    return group;
}

}

std::string ZelkSmeltRow::ToString() const
{
    return Format("[{0},{1},{2}] +taş g{3}×{4}/g{5}×{6} oran {7}% → {8} / {9}", Material0, Material1, Material2, StoneGroup,
                  StoneGroupNum, StoneGroupEx, StoneGroupExNum, Rate / ZelkCrystalParams::Percent, Product, FailItem);
}

std::string ZelkZhuLingRow::ToString() const
{
    return Format("{0}: {1}×{2}, oran {3}% → {4} / {5}", Id, ConsumeItem, ConsumeNum, Rate / ZelkCrystalParams::Percent, Succeed,
                  Lost);
}

ZelkCrystalParams ZelkCrystalParams::Load(const std::string& clientRoot)
{
    ZelkCrystalParams p;
    p.Source = RuleFiles::Reading("kristal", [&] {
        const RuleFiles files(clientRoot);
        // Rows keep the order of the table, which decides between several rows that fit, because
        // First returns the earliest.
        files.EachRow("SmeltStoneComposeTable", [&](const ExcelBinTable& t, int32_t row) { p.Rows.push_back(SmeltRow(t, row)); });
        files.EachRow("AppendMaterial", [&](const ExcelBinTable& t, int32_t row) {
            // emplace keeps the first row of a repeated key; the two maps below treat duplicates
            // the same way.
            if (const int32_t key = t.GetInt(row, 0, 0); key != -1)
                p.Groups.emplace(key, GroupRow(t, row));
        });
        files.EachRow("JingShiZhuLing", [&](const ExcelBinTable& t, int32_t row) {
            const auto [id, item, count, money, rate, succeed, lost] = Items::IntCells<7>(t, row, 0, -1);
            p.ZhuLing.emplace(id, ZelkZhuLingRow{id, item, count, money, rate, succeed, lost});
        });
        files.EachRow("GemItemUpdate", [&](const ExcelBinTable& t, int32_t row) {
            p.GemLevel.emplace(t.GetInt(row, 0, -1), t.GetInt(row, 4, 0));
        });
        return Format("birleştirme/yükseltme {0} satır, ek grup {1}, ruh dökümü {2}, kristal sv {3}", p.Rows.size(),
                      p.Groups.size(), p.ZhuLing.size(), p.GemLevel.size());
    });
    return p;
}

// The division drops fractions before the clamp: 455,000 gives 45, and 1,200,000 gives 100.
int32_t ZelkCrystalParams::UpRate(int32_t tableRate) { return std::clamp(tableRate / Percent, 0, 100); }
int32_t ZelkCrystalParams::LevelOf(int32_t id) const { return GemLevel.contains(id) ? GemLevel.at(id) : 0; }
int32_t ZelkCrystalParams::AppendType(int32_t group) const { return Groups.contains(group) ? Groups.at(group).Type : -1; }

const std::pair<int32_t, int32_t>* ZelkCrystalParams::Additive(int32_t group, int32_t id) const
{
    if (const Group* const found = RowOf(Groups, group))
        for (const auto& stone : found->Stones)
            if (stone.first == id)
                return &stone;
    return nullptr;
}

// Returns -1 both for an unknown group and for a stone the group doesn't list.
int32_t ZelkCrystalParams::AppendValue(int32_t group, int32_t id) const
{
    return Additive(group, id) ? Additive(group, id)->second : -1;
}
bool ZelkCrystalParams::StoneInGroup(int32_t group, int32_t stone) const { return Additive(group, stone) != nullptr; }

// Materials are compared cell by cell, so their order counts. With 5,-1,-1 laid, the row 5,6,7
// fits Find and Has, where an empty laid cell fits anything. Enough turns this round: 5,6,7 laid
// fits the row 5,-1,-1, because there the row's empty cells ask for nothing.
const ZelkSmeltRow* ZelkCrystalParams::First(Search search, int32_t m0, int32_t m1, int32_t m2, int32_t stone) const
{
    // Without this, Find and Has would fit the materials of every row when nothing is laid.
    if (m0 == -1 && m1 == -1 && m2 == -1)
        return nullptr;
    const auto fits = [search](int32_t laid, int32_t wanted) {
        return laid == wanted || (search == Search::Enough ? wanted : laid) == -1;
    };
    // A stone that is laid must be in the row's group in all three searches. Without one, Has
    // accepts the row anyway, while Find and Enough pass over rows that must consume a stone.
    for (const ZelkSmeltRow& row : Rows)
        if (fits(m0, row.Material0) && fits(m1, row.Material1) && fits(m2, row.Material2)
            && (stone != -1 ? StoneInGroup(row.StoneGroup, stone) : search == Search::Has || !row.MustConsumeStone))
            return &row;
    return nullptr;
}

const ZelkSmeltRow* ZelkCrystalParams::FindCompose(int32_t m0, int32_t m1, int32_t m2, int32_t stone) const
{
    return First(Search::Find, m0, m1, m2, stone);
}

bool ZelkCrystalParams::ComposeEnough(int32_t m0, int32_t m1, int32_t m2, int32_t stone) const
{
    return First(Search::Enough, m0, m1, m2, stone) != nullptr;
}

bool ZelkCrystalParams::HasCompose(int32_t m0, int32_t m1, int32_t m2, int32_t stone) const
{
    return First(Search::Has, m0, m1, m2, stone) != nullptr;
}

// Only a group of type 0 adds to the rate. Both parts are cut to whole percents before the sum:
// 455,000 and 55,000 give 45 + 5 = 50, not 51. The -1 of an unlisted stone counts as no bonus, and
// the sum stops at 100.
int32_t ZelkCrystalParams::ComposeRate(const ZelkSmeltRow& row, int32_t stone) const
{
    constexpr int32_t raisesTheRate = 0;
    const int32_t bonus = AppendType(row.StoneGroup) == raisesTheRate ? std::max(0, AppendValue(row.StoneGroup, stone)) : 0;
    return std::min(100, row.Rate / Percent + bonus / Percent);
}

// Compares Material0 alone, in the same Rows that the compose searches use.
const ZelkSmeltRow* ZelkCrystalParams::FindUpdate(int32_t id) const { return Base::FindBy(Rows, &ZelkSmeltRow::Material0, id); }

const ZelkZhuLingRow* ZelkCrystalParams::FindZhuLing(int32_t id) const { return RowOf(ZhuLing, id); }

}
