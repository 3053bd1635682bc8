#pragma once

#include "GameData/Tables/ExcelBinTable.h"

#include <filesystem>
#include <optional>

namespace Zelk::GameData::Tables {

/// The experience of each level (`experience.bin`): one row a level, from level 1 on.
class ExpTable {
public:
    static ExpTable Load(const std::filesystem::path& file) { return ExpTable(ExcelBinTable::Load(file)); }
    explicit ExpTable(ExcelBinTable raw) : Raw(std::move(raw)) {}

    ExcelBinTable Raw;

    int32_t MaxLevel() const { return Raw.RowCount(); }
    std::optional<int64_t> ExpToReach(int32_t level) const
    {
        return level >= 1 && level <= MaxLevel() ? std::optional(Raw.GetInt64(level - 1, 0, 0)) : std::nullopt;
    }
};

}
