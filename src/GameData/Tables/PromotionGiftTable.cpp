/*
 * Reads gift rows and extracts the items that a gift really gives.
 */
#include "GameData/Tables/PromotionGiftTable.h"

namespace Zelk::GameData::Tables {

namespace {

constexpr int32_t FirstItemColumn = 6;
constexpr int32_t ItemColumns = 4;

using Row = PromotionGiftRow;
using Columns = RowColumns<Row, Cell<&Row::Id, 0, -1>, Cell<&Row::TextId, 1>, Cell<&Row::IconId, 2>, Cell<&Row::Type, 3>,
                           Cell<&Row::Money, 4>, Cell<&Row::Exp, 5>, Cell<&Row::PrestigeId, 10>, Cell<&Row::PraiseId, 11>>;

}

PromotionGiftRow PromotionGiftRow::Read(const ExcelBinTable& table, int32_t row)
{
    PromotionGiftRow gift = Columns::Read(table, row);
    // Columns 6 to 9, between Exp and PrestigeId. Items gets four entries, with -1 for an absent
    // cell.
    for (int32_t i = 0; i < ItemColumns; i++)
        gift.Items.push_back(table.GetInt(row, FirstItemColumn + i, -1));
    return gift;
}

std::vector<int32_t> PromotionGiftRow::GivenItems() const
{
    // The first 0 or negative entry ends the list: {5, -1, 7, -1} gives just {5}.
    const auto end = std::ranges::find_if(Items, [](int32_t item) { return item <= 0; });
    return {Items.begin(), end};
}

}
