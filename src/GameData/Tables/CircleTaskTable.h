#pragma once

#include "GameData/Tables/MissionTable.h"

namespace Zelk::GameData::Tables {

enum class CircleKind { Master = 0, Employ = 1, Hotel = 2 };

/// A task of the repeatable rings of quests. The three entries of an array belong to one chance or one talk each.
struct CircleTaskRow {
    int32_t Id = -1;
    int32_t LevelMin = -1;
    int32_t LevelMax = -1;
    int32_t NameId = -1;    // text ids
    int32_t StoryId = -1;
    int32_t CueId = -1;
    int32_t Exp = -1;
    int32_t Money = -1;
    int32_t Ring10Item = -1;
    std::array<int32_t, 3> ChanceItems = {-1, -1, -1};
    std::array<float, 3> Chances = {};
    std::array<int32_t, 3> NpcTalk = {-1, -1, -1};
    std::array<int32_t, 3> PlayerTalk = {-1, -1, -1};
    int32_t QuestItem = -1;
    int32_t DelItem0 = -1;
    int32_t DelItem1 = -1;

    static CircleTaskRow Read(const ExcelBinTable& table, int32_t row);
};

/// The ring tasks of all kinds. Each is also a quest like any other, so that the quest code needs to know no difference.
class CircleTaskTable {
public:
    static constexpr std::array<const char*, 3> FileNames = {"MasterTaskTable.bin", "EmployTaskTable.bin", "HotelTaskTable.bin"};
    static constexpr std::array<int32_t, 3> SceneTypes = {64180, 64178, 64178};    // of the quests of each kind

    static CircleTaskTable Load(const std::filesystem::path& tablesDir);    // a missing file leaves its kind empty
    CircleTaskTable(const ExcelBinTable* master, const ExcelBinTable* employ, const ExcelBinTable* hotel);    // any may be null
    explicit CircleTaskTable(const std::vector<std::pair<CircleKind, CircleTaskRow>>& rows);

    const std::vector<CircleTaskRow>& Rows(CircleKind kind) const { return _rows[size_t(kind)]; }
    int32_t Count() const { return int32_t(_places.size()); }
    const CircleTaskRow* Find(int32_t id) const;
    const MissionDef* Def(int32_t id) const;
    const std::vector<MissionDef>& Defs() const { return _defs; }

    std::vector<const CircleTaskRow*> Suitable(CircleKind kind, int32_t level) const;
    static std::optional<CircleKind> KindOf(int32_t id);    // by the range of the id alone

    static CircleTaskRow ReadRow(const ExcelBinTable& table, int32_t row) { return CircleTaskRow::Read(table, row); }
    void Add(CircleKind kind, const CircleTaskRow& row);    // dropped when its id is negative or known already

private:
    struct Place {
        CircleKind Kind;
        int32_t Line;    // in the rows of its kind
        int32_t Def;
    };

    void AddAll(CircleKind kind, const ExcelBinTable& table);

    std::array<std::vector<CircleTaskRow>, 3> _rows;
    std::vector<MissionDef> _defs;
    std::unordered_map<int32_t, Place> _places;    // by task id
};

}
