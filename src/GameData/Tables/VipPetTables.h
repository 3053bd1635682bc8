#pragma once

#include "GameData/Tables/KeyedTable.h"

#include <array>

namespace Zelk::GameData::Tables {

/// A kind of VIP pet.
struct VipPetRow {
    static constexpr size_t MaxLevels = 20;

    int32_t Id = -1;
    int32_t MaxLevel = -1;
    int32_t ModelId = -1;
    int32_t SkillId = -1;
    int32_t DamageId = -1;
    std::array<int32_t, MaxLevels> LevelSets = {};    // a function set for each level, from 1 on

    static VipPetRow Read(const ExcelBinTable& table, int32_t row);
};

/// The functions that a pet offers at a level.
struct VipPetFunSet {
    static constexpr size_t MaxInfos = 6;

    int32_t Id = -1;
    std::array<int32_t, MaxInfos> InfoIds = {};    // 0 or less: an empty place

    static VipPetFunSet Read(const ExcelBinTable& table, int32_t row);
};

struct VipPetFunTypes {
    enum : int32_t {
        Begin, Passivity, GetItem, GetMoney, OpenUi, GotoPos, AddVipPet, AddFood, Delete, Show, NoShow, DrawAllItem, End
    };
};

/// What one function does.
struct VipPetFunInfo {
    int32_t Id = -1;
    int32_t FunType = -1;    // VipPetFunTypes
    int32_t TextId = -1;
    int32_t ItemId = -1;
    int32_t ItemCount = -1;
    int32_t SceneId = -1;    // with the position, where a "go to" leads
    int32_t ConfineLevel = -1;
    int32_t PosX = 0;
    int32_t PosY = 0;
    int32_t Cost = -1;
    int32_t GetMoney = -1;
    int32_t UiId = -1;
    int32_t TipTextId = -1;

    static VipPetFunInfo Read(const ExcelBinTable& table, int32_t row);
};

/// The VIP pets and their functions. Of a repeated id the last row counts.
class VipPetTables {
public:
    static constexpr const char* PetFile = "PetFuncationID.bin";
    static constexpr const char* SetFile = "PetFunInfoID.bin";
    static constexpr const char* InfoFile = "PetFunInfoPara.bin";

    static const VipPetFunSet ZeroSet;
    static const VipPetFunInfo ZeroInfo;

    static VipPetTables Load(const std::filesystem::path& tablesDir);
    static VipPetTables FromBin(const ExcelBinTable& pets, const ExcelBinTable& sets, const ExcelBinTable& infos);
    VipPetTables(std::vector<VipPetRow> pets, std::vector<VipPetFunSet> sets, std::vector<VipPetFunInfo> infos);

    KeyedRows<VipPetRow, &VipPetRow::Id, Repeated::Replaces> Pets;
    KeyedRows<VipPetFunSet, &VipPetFunSet::Id, Repeated::Replaces> Sets;
    KeyedRows<VipPetFunInfo, &VipPetFunInfo::Id, Repeated::Replaces> Infos;

    const VipPetRow* Pet(int32_t id) const { return Pets.Find(id); }
    const VipPetFunSet& SetOrZero(int32_t id) const;
    const VipPetFunInfo& InfoOrZero(int32_t id) const;
};

}
