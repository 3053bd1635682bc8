#pragma once

#include "GameData/Tables/RawTable.h"

namespace Zelk::GameData::Tables {

struct RoleSkillColumns {
    enum : int32_t { SkillId, Role, NeedLevel, NeedSkillId, NeedSkillLevel, Page, Line, MaxLevel, Count };
};

/// A skill that a role (class) can learn, and its place in the skill window. 0xFFFFFFFF is "none".
struct RoleSkillRow {
    uint32_t SkillId = 0xFFFFFFFF;
    int32_t Role = -1;
    int32_t NeedLevel = -1;
    uint32_t NeedSkillId = 0xFFFFFFFF;
    int32_t NeedSkillLevel = 0;
    int32_t Page = 0;
    int32_t Line = 0;
    int32_t MaxLevel = 0;

    static RoleSkillRow Read(const ExcelBinTable& table, int32_t row);
    bool operator==(const RoleSkillRow&) const = default;
    std::string ToString() const;
};

class RoleSkillTable : public RawTable<RoleSkillTable, RoleSkillRow> {
public:
    static constexpr const char* FileName = "RoleSkill.bin";

    using RawTable::RawTable;

    std::vector<const RoleSkillRow*> ForRole(int32_t role) const;
};

}
