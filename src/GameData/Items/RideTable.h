#pragma once

#include "GameData/Tables/KeyedTable.h"

#include <array>

namespace Zelk::GameData::Items {

struct RideColumns {
    enum : int32_t {
        ExcelId,
        PlayerActorBase,         // 16 player figures
        RideFigureBase = 17,     // 16 figures of rides
        WalkSpeedLevel = 41, RunSpeedLevel, TurnSpeedLevel, StaminaExpend, Kind, HorseActorId,
        CanFly = 51, FlyMax, MountTime,
        Count
    };
};

/// What a mount item adds: speeds, flying, and the figure for each player figure.
struct RideDef {
    int32_t ExcelId = 0;    // of the item
    int32_t WalkSpeedLevel = 0;
    int32_t RunSpeedLevel = 0;
    int32_t TurnSpeedLevel = 0;
    int32_t Kind = 0;
    float CanFly = 0;
    float MountTime = 0;    // seconds
    std::array<int32_t, 16> RideFigure = {};

    static RideDef Read(const Tables::ExcelBinTable& table, int32_t row);
};

class RideTable : public Tables::KeyedRows<RideDef, &RideDef::ExcelId, Tables::Repeated::Replaces> {
public:
    static constexpr const char* FileName = "RideItemExtraAttrib.bin";
    static constexpr float DefaultMountTime = 5;
    static constexpr float MissingRowMountTime = 10;

    static RideTable Load(const std::filesystem::path& path);
    static RideTable LoadFromDir(const std::filesystem::path& tablesDir) { return Load(tablesDir / FileName); }
    explicit RideTable(const Tables::ExcelBinTable& table);    // of a repeated item the first row counts
    using KeyedRows::KeyedRows;                                // of a repeated item the last one counts

    const std::vector<RideDef>& All() const { return Rows; }
    float MountTimeOf(int32_t excelId) const;
};

}
