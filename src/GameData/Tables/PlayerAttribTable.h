#pragma once

#include "GameData/Tables/RawTable.h"

namespace Zelk::GameData::Tables {

struct PlayerAttribRow {
    int32_t Id = 0;    // from the id column that the file declares
    std::string Key;
    uint32_t NameTextId = 0xFFFFFFFF;
    uint32_t ArtModelId = 0;
    int32_t RowIndex = -1;    // in the file

    static PlayerAttribRow Read(const ExcelBinTable& table, int32_t row);
    bool operator==(const PlayerAttribRow&) const = default;
    std::string ToString() const;
};

/// The players' figures by profession (`Role_Attrib.bin`).
class PlayerAttribTable : public RawTable<PlayerAttribTable, PlayerAttribRow> {
public:
    explicit PlayerAttribTable(ExcelBinTable raw);    // throws ArgumentError when the file declares no id column
};

}
