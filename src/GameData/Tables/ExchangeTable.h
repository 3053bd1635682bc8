#pragma once

#include "GameData/Tables/RowColumns.h"

#include <filesystem>

namespace Zelk::GameData::Tables {

/// An offer: an item for a price or score.
struct ExchangeRow {
    int32_t Id = -1;
    int32_t ItemId = -1;
    int32_t Value = -1;

    static ExchangeRow Read(const ExcelBinTable& table, int32_t row);
    bool operator==(const ExchangeRow&) const = default;
};

/// What can be had for reputation and the like. Several files have this form.
class ExchangeTable {
public:
    static constexpr const char* ReputeFile = "ReputeExchangeItem.bin";
    static constexpr const char* MasterFile = "MasterExchangeTable.bin";

    static ExchangeTable Load(const std::filesystem::path& tablesDir, const std::string& file);
    static ExchangeTable FromBin(const ExcelBinTable& table) { return ExchangeTable(ReadRows<ExchangeRow>(table)); }
    ExchangeTable() = default;
    explicit ExchangeTable(std::vector<ExchangeRow> rows) : Rows(std::move(rows)) {}

    std::vector<ExchangeRow> Rows;

    // Null when there is none.
    int32_t Count() const { return int32_t(Rows.size()); }
    const ExchangeRow* AtLine(int64_t index) const;
    const ExchangeRow* FindId(int64_t id) const;
};

}
