/*
 * Offers a lookup from an item effect to a skill and its level, over rows that are keyed by effect
 * id and kept together with the raw sheet.
 */
#pragma once

#include "GameData/Tables/KeyedTable.h"

namespace Zelk::GameData::Tables {

/// The level of a skill that an item effect stands for.
struct SkillRelateEffectRow {
    int32_t EffectId = -1;
    int32_t SkillId = -1;
    int32_t SkillLevel = -1;    // from 1 on

    static SkillRelateEffectRow Read(const ExcelBinTable& table, int32_t row);
    bool operator==(const SkillRelateEffectRow&) const = default;
    std::string ToString() const;
};

// The key is EffectId, and Repeated::Stays is the policy for an id that occurs again. FindByEffect
// returns a pointer, so check it before use.
class SkillRelateEffectTable : public KeyedRows<SkillRelateEffectRow, &SkillRelateEffectRow::EffectId, Repeated::Stays> {
public:
    static constexpr const char* FileName = "SKillRelateEffect.bin";
    static constexpr int32_t EffectIdColumn = 0;
    static constexpr int32_t SkillIdColumn = 1;
    static constexpr int32_t SkillLevelColumn = 2;

    static SkillRelateEffectTable Load(const std::filesystem::path& file);
    explicit SkillRelateEffectTable(ExcelBinTable raw);

    // The sheet as loaded. The typed rows are made from it once, in the constructor, so a later
    // change here doesn't reach them.
    ExcelBinTable Raw;

    const SkillRelateEffectRow* FindByEffect(int32_t effectId) const { return Find(effectId); }
};

}
