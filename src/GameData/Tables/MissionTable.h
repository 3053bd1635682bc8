#pragma once

#include "GameData/Tables/KeyedTable.h"

#include <array>

namespace Zelk::GameData::Tables {

/// What the rules say about a quest.
struct MissionDef {
    int32_t Id = -1;
    int32_t NameId = -1;    // text ids
    int32_t StoryId = -1;
    int32_t CueId = -1;    // the step guide
    int32_t Money = 0;
    int32_t Exp = 0;
    int32_t SelectItem = 0;
    std::array<int32_t, 4> Groups = {-1, -1, -1, -1};    // of reward items
    std::array<int32_t, 4> Counts = {};                  // for the group at the same place
    int32_t SceneType = -1;
    int32_t TaskType = -1;
    int32_t DelItemStart = -1;    // the item taken away when the quest starts
    int32_t DelItemEnd = -1;
    int32_t Repute = 0;

    bool Visible() const { return NameId != -1; }

    static MissionDef Read(const ExcelBinTable& table, int32_t row);
};

/// The quests (`task_info_table.bin`). Rows without an id are dropped.
class MissionTable : public KeyedRows<MissionDef, &MissionDef::Id> {
public:
    static constexpr const char* FileName = "task_info_table.bin";

    static MissionTable Load(const std::filesystem::path& file);
    explicit MissionTable(ExcelBinTable raw);

    ExcelBinTable Raw;

    const std::vector<MissionDef>& All() const { return Rows; }
    static MissionDef ReadRow(const ExcelBinTable& table, int32_t row) { return MissionDef::Read(table, row); }
};

}
