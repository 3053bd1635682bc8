/*
 * Reads mount rows, keeps the first usable row of each item and tells how long mounting takes.
 * Repeats are removed before the rows reach the keyed base class, whose own rule would let a later
 * row replace an earlier one.
 */
#include "GameData/Items/RideTable.h"

#include <unordered_set>

namespace Zelk::GameData::Items {

using Tables::ExcelBinTable;

namespace {

using Tables::Cell;
using Tables::CellArray;
using Row = RideDef;
using At = RideColumns;
using Columns =
    Tables::RowColumns<Row, Cell<&Row::ExcelId, At::ExcelId, -1>, Cell<&Row::WalkSpeedLevel, At::WalkSpeedLevel, 2>,
                       Cell<&Row::RunSpeedLevel, At::RunSpeedLevel, 2>, Cell<&Row::TurnSpeedLevel, At::TurnSpeedLevel, 2>,
                       Cell<&Row::Kind, At::Kind>, Cell<&Row::CanFly, At::CanFly>,
                       Cell<&Row::MountTime, At::MountTime, RideTable::DefaultMountTime>,
                       CellArray<&Row::RideFigure, At::RideFigureBase, 1, -1>>;

std::vector<RideDef> FirstOfEachItem(const ExcelBinTable& table)
{
    std::vector<RideDef> rides = Tables::ReadRows<RideDef>(table);
    std::unordered_set<int32_t> seen;
    // An insert that fails means the id was seen before, so the later row goes. Ids 5, 0, 5 leave
    // only the first 5.
    std::erase_if(rides, [&](const RideDef& ride) { return ride.ExcelId <= 0 || !seen.insert(ride.ExcelId).second; });
    return rides;
}

}

RideDef RideDef::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

RideTable RideTable::Load(const std::filesystem::path& path) { return RideTable(ExcelBinTable::Load(path)); }

RideTable::RideTable(const ExcelBinTable& table) : KeyedRows(FirstOfEachItem(table)) {}

float RideTable::MountTimeOf(int32_t excelId) const
{
    const RideDef* ride = Find(excelId);
    // An item without a row takes 10 seconds, not the 5 that serve as the default of the column.
    return ride ? ride->MountTime : MissingRowMountTime;
}

}
