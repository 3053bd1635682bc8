#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <vector>

namespace Zelk::GameData::Tables {

class ExcelBinTable;

/// The prestige that each prestige level needs (`Prestige_Level.bin`). Level 0 needs none.
class PrestigeLevelTable {
public:
    static constexpr const char* FileName = "Prestige_Level.bin";
    static constexpr int32_t LevelCount = 8;
    static const PrestigeLevelTable Default;

    static PrestigeLevelTable Load(const std::filesystem::path& tablesDir);
    static PrestigeLevelTable FromBin(const ExcelBinTable& table);
    explicit PrestigeLevelTable(const std::vector<int32_t>& minValues);    // by level; a level without one can't be reached

    int32_t MinValue(int32_t level) const;
    int32_t LevelOf(int32_t prestigeValue) const;    // the highest level reached

private:
    std::array<int32_t, LevelCount> _minValues;
};

}
