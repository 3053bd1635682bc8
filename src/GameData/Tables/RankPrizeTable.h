#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <vector>

namespace Zelk::GameData::Tables {

class ExcelBinTable;

/// The title for a span of places in a ranking list.
struct RankPrizeRow {
    int32_t Type = 0;    // of the list
    int32_t Min = 0;
    int32_t Max = 0;    // inclusive
    int32_t TitleId = 0;

    bool operator==(const RankPrizeRow&) const = default;
};

class RankPrizeTable {
public:
    static constexpr const char* FileName = "HonorSortPrize.bin";

    static RankPrizeTable Load(const std::filesystem::path& tablesDir);
    static RankPrizeTable FromBin(const ExcelBinTable& table);
    RankPrizeTable() = default;
    explicit RankPrizeTable(std::vector<RankPrizeRow> rows) : Rows(std::move(rows)) {}

    std::vector<RankPrizeRow> Rows;

    std::optional<int32_t> TitleFor(int32_t type, int32_t index) const;    // by the first row that covers the place

    /// `index` is a place, or a span as 1000 * first + last.
    static std::optional<RankPrizeRow> FromCells(int32_t type, int32_t index, int32_t titleId);
};

}
