/*
 * Loads three linked tables: a pet names a function set for each level, and a set names the infos
 * of its functions. Load opens the files, FromBin turns their rows into structs, and the
 * constructor moves those into the keyed members. The structs hold only numbers, so the source
 * tables can go once the rows are read. A lookup that finds no set or info falls back to a shared
 * static row of zeros.
 */
#include "GameData/Tables/VipPetTables.h"

#include "Base/Numbers.h"

namespace Zelk::GameData::Tables {

namespace {

using Pet = VipPetRow;
using PetColumns = RowColumns<Pet, Cell<&Pet::Id, 0>, Cell<&Pet::MaxLevel, 1>, Cell<&Pet::ModelId, 2>, Cell<&Pet::SkillId, 3>,
                              Cell<&Pet::DamageId, 4>, CellArray<&Pet::LevelSets, 5, 1, -1>>;

using Set = VipPetFunSet;
using SetColumns = RowColumns<Set, Cell<&Set::Id, 0>, CellArray<&Set::InfoIds, 1, 1, -1>>;

using Info = VipPetFunInfo;
using InfoColumns =
    RowColumns<Info, Cell<&Info::Id, 0>, Cell<&Info::FunType, 1>, Cell<&Info::TextId, 2>, Cell<&Info::ItemId, 3>,
               Cell<&Info::ItemCount, 4>, Cell<&Info::SceneId, 5>, Cell<&Info::ConfineLevel, 6>, Cell<&Info::Cost, 9>,
               Cell<&Info::GetMoney, 10>, Cell<&Info::UiId, 11>, Cell<&Info::TipTextId, 12>>;
// InfoColumns leaves out this column and the next, because the position is read as floats while
// the fields are whole numbers.
constexpr int32_t PosXColumn = 7;
constexpr int32_t PosYColumn = 8;

}

// Differs from a default VipPetFunSet, whose Id is -1. All its InfoIds are 0, which counts as an
// empty place.
const VipPetFunSet VipPetTables::ZeroSet = {0, {}};
// One zero for each of the thirteen fields, in the order of their declaration. An initializer left
// out would give that field its default, which is -1 for most of them, so a new field needs its
// own zero here.
const VipPetFunInfo VipPetTables::ZeroInfo = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};

VipPetRow VipPetRow::Read(const ExcelBinTable& table, int32_t row) { return PetColumns::Read(table, row); }

VipPetFunSet VipPetFunSet::Read(const ExcelBinTable& table, int32_t row) { return SetColumns::Read(table, row); }

VipPetFunInfo VipPetFunInfo::Read(const ExcelBinTable& table, int32_t row)
{
    // PosX and PosY still hold their defaults after this; the next two lines set them.
    VipPetFunInfo info = InfoColumns::Read(table, row);
    info.PosX = Base::ToInt(table.GetFloat(row, PosXColumn, 0));
    info.PosY = Base::ToInt(table.GetFloat(row, PosYColumn, 0));
    return info;
}

VipPetTables VipPetTables::Load(const std::filesystem::path& tablesDir)
{
    const ExcelBinTable pets = ExcelBinTable::Load(tablesDir / PetFile);
    const ExcelBinTable sets = ExcelBinTable::Load(tablesDir / SetFile);
    return FromBin(pets, sets, ExcelBinTable::Load(tablesDir / InfoFile));
}

VipPetTables VipPetTables::FromBin(const ExcelBinTable& pets, const ExcelBinTable& sets, const ExcelBinTable& infos)
{
    return {ReadRows<VipPetRow>(pets), ReadRows<VipPetFunSet>(sets), ReadRows<VipPetFunInfo>(infos)};
}

VipPetTables::VipPetTables(std::vector<VipPetRow> pets, std::vector<VipPetFunSet> sets, std::vector<VipPetFunInfo> infos)
    : Pets(std::move(pets)), Sets(std::move(sets)), Infos(std::move(infos))
{}

// The result can be used without a null check. A caller that must tell a missing set from a real
// one has to use Sets.Find instead.
const VipPetFunSet& VipPetTables::SetOrZero(int32_t id) const
{
    const VipPetFunSet* set = Sets.Find(id);
    return set ? *set : ZeroSet;
}

// Works like SetOrZero; the info for a missing id has FunType 0, which is VipPetFunTypes::Begin.
const VipPetFunInfo& VipPetTables::InfoOrZero(int32_t id) const
{
    const VipPetFunInfo* info = Infos.Find(id);
    return info ? *info : ZeroInfo;
}

}
