#pragma once

#include "GameData/Tables/KeyedTable.h"

namespace Zelk::GameData::Items {

struct ItemDef;

/// The attributes that effects change.
struct EffectTypes {
    enum : int32_t {
        Hp = 0, Mp = 1,
        Str = 40, Wisdom, Dex, Con, PAtk, PDef, MAtk, MDef, Hit, Dodge, MaxHp, MaxMp
    };
};

struct SubEffectDef {
    int32_t Id = -1;
    int32_t Layer = 0;
    int32_t Formula = 0;
    float C0 = 0;
    float C1 = 0;
    int32_t EffectType = 0;    // EffectTypes

    static SubEffectDef Read(const Tables::ExcelBinTable& table, int32_t row);
};

/// What an item adds to an attribute.
struct ItemEffect {
    int32_t Index = 0;    // in the item's sub-effects
    int32_t EffectId = 0;
    float Value = 0;
    float Upper = 0;
    int32_t ValueType = 0;
};

/// The base effects of items, by their sub-effects (`SubEffect_001.bin`) and stars.
class ItemEffects {
public:
    static constexpr const char* FileName = "SubEffect_001.bin";
    static constexpr float StarRate[] = {0.6f, 0.75f, 0.9f, 1.0f, 1.2f, 1.4f, 1.6f, 1.8f};    // from one star on

    static ItemEffects Load(const std::filesystem::path& tablesDir);
    explicit ItemEffects(const Tables::ExcelBinTable& table);

    int32_t Count() const { return _effects.Count(); }
    bool TryGet(int32_t id, SubEffectDef& d) const;
    int32_t TypeOf(int32_t effectId) const;    // -1 for an unknown one

    static float Value(int32_t formula, int32_t level, int32_t seed, float c0, float c1);
    static float ScaleByStar(float v, int32_t star);
    std::vector<ItemEffect> BaseEffects(const ItemDef& def, int32_t star) const;

private:
    Tables::KeyedRows<SubEffectDef, &SubEffectDef::Id> _effects;
};

}
