/*
 * Holds the NPC rows in file order, found by id through the raw table or by key through a separate
 * map. The initial values of a row matter: they are what remains where a cell is absent.
 */
#pragma once

#include "Base/Lazy.h"
#include "Base/Text.h"
#include "GameData/Tables/RawTable.h"

#include <map>

namespace Zelk::GameData::Tables {

struct NpcRow {
    uint32_t Id = 0xFFFFFFFF;
    std::string Key = "-1";
    uint32_t NameTextId = 0;
    uint32_t ArtModelId = 0xFFFFFFFF;
    uint32_t Level = 0;
    float MaxHp = 0;
    float MaxMp = 0;
    float WalkSpeedLevel = 0;
    int32_t RunSpeedLevel = 0;
    int32_t MoveMode = 0;
    int32_t TurnSpeed = -1;
    float Scaling = 1;
    int32_t RadarIcon = 0;
    int32_t BossType = -1;
    int32_t LawmanType = 0;
    // RowColumns fills and shows this member because it exists under this name. It also takes part
    // in ==, so equal cells in different rows compare unequal.
    int32_t RowIndex = -1;    // in the file

    static NpcRow Read(const ExcelBinTable& table, int32_t row);
    bool operator==(const NpcRow&) const = default;
    std::string ToString() const;
};

/// The people and monsters of the world (`NPC_NPC_YiBan.bin`).
class NpcTable : public RawTable<NpcTable, NpcRow> {
public:
    using RawTable::RawTable;
    static NpcRow ReadRow(const ExcelBinTable& table, int32_t row) { return NpcRow::Read(table, row); }

    // Sets `row` to null when the id isn't found.
    bool TryGet(uint32_t id, const NpcRow*& row) const { return (row = Find(id)) != nullptr; }
    const NpcRow* FindByKey(std::string_view key) const;    // ignoring case; the first one

private:
    // Rows must keep its order once these places are taken.
    Base::Lazy<std::map<std::string, int32_t, Base::LessIgnoreCase>> _keys;    // to places in Rows
};

}
