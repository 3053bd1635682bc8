/*
 * Builds the world's tables in two stages: built-in rows first, then, if a client directory is
 * given, rows read from it that replace or extend them. People, goods and levels are read before
 * the maps and starts, and gates come last, because they are worked out from the pins in those
 * maps and from the start of the scene they lead to. An error while reading is kept in Trouble and
 * logged rather than thrown. The other methods are lookups, which give null, nothing or a stand-by
 * value when there is no such row.
 */
#include "Server/Core/Catalog.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Base/TextTable.h"
#include "GameData/Actors/ActorCatalog.h"
#include "GameData/GameDataRoot.h"
#include "GameData/Items/ItemEffects.h"
#include "GameData/Items/ItemPricing.h"
#include "GameData/Items/ItemTables.h"
#include "GameData/Items/ShopTable.h"
#include "GameData/Maps/GameMap.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "GameData/Tables/ExpTable.h"
#include "GameData/Tables/NpcTable.h"
#include "GameData/Tables/TxtResReader.h"

namespace Server {

using namespace Zelk::GameData;
using Items::ItemDef;

namespace {

constexpr int32_t SampleLevels = 60;

/// The texts of the names, by id.
std::map<uint32_t, std::string> ReadNames(const std::filesystem::path& root, const std::set<uint32_t>& wanted)
{
    std::map<uint32_t, std::string> names;
    for (const auto& [id, text] :
         Tables::TxtResReader::Read(root / "region/ChineseTaiwan/TxtRes.bin", [&](uint32_t id) { return wanted.contains(id); }))
        names[id] = text;
    return names;
}

// No table tells who is on whose side, and who waits for no blow: the server decides.
constexpr uint32_t Highwayman = 303, Ally = 12065, SwornEnemy = 18108;    // a model, and two kinds
// Goes by the table id, not by the model: 12065 gives 1, 18108 gives -1, and anything else gives
// 0, which is neither friend nor enemy.
int32_t SideOf(uint32_t excelId) { return excelId == Ally ? 1 : excelId == SwornEnemy ? -1 : 0; }

ItemKind ToKind(const ItemDef& def, const Items::ShopTable& shops, const Items::ItemEffects& effects)
{
    using Items::ItemValueCalc;
    // Table values are brought into range here: a price is at least 1, a negative worth or star
    // becomes 0, and a WearMax of 0 or less becomes -1, for no wear. Worth is multiplied by
    // ContainNum, so a Price of 2 with a ContainNum of 10 makes 20, while a ContainNum of 0 counts
    // as 1. Name stays empty until ReadGoods sets it.
    ItemKind kind{.ExcelId = uint32_t(def.Id),
                  .MaxStack = def.MaxStack(),
                  .ShapeId = uint32_t(def.ShapeId),
                  .Price = std::max(1, Items::ItemPricing::Calc(def, 1, ItemValueCalc::NpcSell, 0, &shops)),
                  .Worth = std::max(0.0f, def.Price) * float(std::max(1, def.ContainNum)),
                  .StarsCount = Items::ItemIds::GetPriceEquipType(def.Id) != -1,
                  .WearMax = def.WearMax > 0 ? def.WearMax : -1,
                  .Star = std::max(0, def.IsMatching),
                  .NeedLevel = def.NeedLevel,
                  .NeedProfession = def.NeedProfession,
                  .NeedSex = def.NeedSex,
                  .DealFlags = def.DealFlags,
                  .WaitSeconds = def.UseCooldown,
                  .Suit = def.SuitId};
    for (const Items::ItemEffect& effect : effects.BaseEffects(def, def.IsMatching))
        kind.Effects.emplace_back(effect.EffectId, effect.Value);
    if (def.TableType() == Items::ItemTableType::Medic)
        for (const Items::ItemSubEffect& effect : def.SubEffects) {
            constexpr int32_t mana = 2;
            // Each sub-effect with an id other than 2 counts as healing. Of several of one sort
            // the largest stays and they aren't added up: 100 and 250 make 250.
            float& gives = effect.Id == mana ? kind.Mana : kind.Heals;
            gives = std::max(gives, effect.LevelOrRate);
        }
    return kind;
}

}

Catalog::Catalog(const std::filesystem::path& clientRoot)
{
    // Needed even when a directory follows: Read clears the kinds, spots, shops and levels, but it
    // keeps these starts and items and takes item names from here.
    AddBuiltIn();
    if (clientRoot.empty())
        return;
    try {
        Read(clientRoot);
        // Set only after Read has come back, so it stays empty when reading fails.
        Root = clientRoot;
    } catch (const std::exception& error) {
        Trouble = Zelk::Base::Format("{0}: {1}; the built-in rows have to do", clientRoot.string(), error.what());
        Zelk::Base::Log::Warning("{0}", Trouble);
    }
}

void Catalog::AddBuiltIn()
{
    for (const Kind& kind : std::initializer_list<Kind>{
             {12001, 301, "Bozkır Kurdu", 3, 120, true},
             {12002, 302, "Yaban Domuzu", 5, 200, true},
             {12003, 303, "Yol Kesen", 8, 360, true},
             {30001, 201, "Hancı Boran", 50, 5000},
             {30002, 205, "Muhafız Tekin", 50, 5000},
             {30003, 204, "Şifacı Ilgın", 50, 5000},
             {30423, 202, "Tüccar Dilaver", 50, 5000},
             {30424, 202, "Demirci Korkut", 50, 5000},
             {31116, 203, "Depocu Nermin", 50, 5000},
         })
        Kinds[kind.ExcelId] = kind;
    Starts = {{31, 236, 110}, {1, 193, 728}};
    Spots = {{31, 30001, 240, 112}, {31, 30002, 238, 66},  {31, 30003, 232, 122}, {31, 30423, 228, 108},
             {31, 12001, 192, 120}, {31, 12002, 174, 119}, {31, 12003, 120, 110}, {1, 30001, 606, 690},
             {1, 30423, 448, 758},  {1, 30424, 466, 752},  {1, 31116, 456, 766},  {1, 12001, 200, 200}};

    for (const ItemKind& item : std::initializer_list<ItemKind>{
             {150001, "Çırak Kılıcı", 1, 150001, 40, 10},
             {280001, "Keten Gömlek", 1, 280001, 24, 6},
             {290001, "Yün Başlık", 1, 290001, 16, 4},
             {411000, "Şifalı Su", 50, 0xFFFFFFFF, 10, 2, false, 50},
             {412000, "Küçük Can İksiri", 50, 0xFFFFFFFF, 20, 5, false, 100},
             {440001, "Kurt Dişi", 50, 0xFFFFFFFF, 2, 1},
         })
        Items[item.ExcelId] = item;
    Shops[505] = {{0, 0, 411000}, {1, 0, 412000}};
    Shops[514] = {{2, 0, 150001}, {3, 0, 280001}, {4, 0, 290001}};

    // Level 1 needs nothing, and a later one 64 times its square: 256 for level 2, 230400 for
    // level 60.
    for (int32_t level = 1; level <= SampleLevels; level++)
        ExpToReach[level] = level == 1 ? 0 : 64ll * level * level;
}

namespace {

void ReadPeople(Catalog& catalog, const GameDataRoot& data)
{
    std::set<uint32_t> wanted;
    std::map<int32_t, uint32_t> byName;    // the tables of places name people by their text
    // The rows are gone through twice. This first pass gathers the text ids, so that the text file
    // is read once and just for those. If two rows share a text id, the later one takes its place
    // in byName, and spots with that text lead to it.
    for (const Tables::NpcRow& row : data.Npcs().Rows) {
        wanted.insert(row.NameTextId);
        byName[int32_t(row.NameTextId)] = row.Id;
    }
    const std::map<uint32_t, std::string> names = ReadNames(*data.Paths.ClientRoot, wanted);

    catalog.Kinds.clear();
    for (const Tables::NpcRow& row : data.Npcs().Rows) {
        const auto name = names.find(row.NameTextId);
        // A kind without a text goes by its key. Whether it fights depends on the type of its
        // model, not on its row. The values follow the order of the fields in Kind, so a field
        // added in the middle there needs its value at the same place here.
        catalog.Kinds[row.Id] = {row.Id,
                                 row.ArtModelId,
                                 name == names.end() ? row.Key : name->second,
                                 int32_t(row.Level),
                                 row.MaxHp,
                                 data.Actors().ObjTypeName(row.ArtModelId) == "MONSTER",
                                 row.Key,
                                 SideOf(row.Id),
                                 row.ArtModelId == Highwayman || row.Id == SwornEnemy,
                                 row.Scaling,
                                 row.WalkSpeedLevel == 0};
    }
    catalog.Spots.clear();
    for (const char* const file : {"NpcScene_Pos.bin", "Monster_Pos.bin"}) {
        const auto table = Tables::ExcelBinTable::Load(*data.TablesDir / file);
        // Column 0 is the scene, 1 the text id of the name, 2 and 3 are X and Z. A row whose text
        // belongs to no NPC is left out.
        for (int32_t row = 0; row < table.RowCount(); row++)
            if (const auto id = byName.find(table.GetInt(row, 1, -1)); id != byName.end()) {
                const Spot spot{uint8_t(table.GetInt(row, 0, 0)), id->second, float(table.GetInt(row, 2, 0)),
                                float(table.GetInt(row, 3, 0))};
                if (!std::ranges::count(catalog.Spots, spot))    // who is on two lists stands there once
                    catalog.Spots.push_back(spot);
            }
    }
}

void ReadGoods(Catalog& catalog, const std::filesystem::path& tables)
{
    // The shops are loaded before the items because ToKind needs them to work out a price.
    const auto shops = Items::ShopTable::Load(tables);
    const auto effects = Items::ItemEffects::Load(tables);
    const auto items = Items::ItemTables::Load(tables);
    for (const auto& [file, _] : Items::ItemTables::FileNames)
        for (const ItemDef& def : items.All(file)) {
            ItemKind kind = ToKind(def, shops, effects);
            // The row replaces a built-in one with the same id but keeps its name. An item that
            // wasn't known is named by its number, so a new 150002 is called "150002". Built-in
            // items that the tables don't have stay.
            const auto known = catalog.Items.find(kind.ExcelId);
            kind.Name = known == catalog.Items.end() ? std::to_string(def.Id) : known->second.Name;
            catalog.Items[kind.ExcelId] = kind;
        }
    catalog.Shops.clear();
    for (const int32_t group : shops.GroupIds)
        for (const Items::ShopRow& row : shops.Group(group))
            catalog.Shops[uint32_t(group)].push_back({row.RowIndex, row.Page, uint32_t(row.ItemId)});
}

void ReadLevels(Catalog& catalog, const GameDataRoot& data)
{
    catalog.ExpToReach.clear();
    for (int32_t level = 1; level <= data.Experience().MaxLevel(); level++)
        catalog.ExpToReach[level] = *data.Experience().ExpToReach(level);
    const auto formulas = Zelk::Base::ConfigText::Load((*data.Paths.ClientRoot / "erdata/FormulaParameter.cfg").string());
    // A missing entry, or one that isn't a number, leaves the value as it was: 49 for the limit
    // and, below, 120 seconds for death.
    if (const std::string* const limit = formulas.Find("GLB", "PlayerLevelLimit"))
        catalog.LevelLimit = Zelk::Base::ConfigText::Int(*limit).value_or(catalog.LevelLimit);
    if (const std::string* const seconds = formulas.Find("GLB", "Auto_Relive_Time"))
        catalog.SecondsOfDeath = Zelk::Base::ConfigText::Int(*seconds).value_or(catalog.SecondsOfDeath);
}

}

void Catalog::Read(const std::filesystem::path& clientRoot)
{
    const GameDataRoot data = GameDataRoot::FromClientRoot(clientRoot);
    ReadPeople(*this, data);
    ReadGoods(*this, data.TablesDir.value());
    ReadLevels(*this, data);
    for (const Scenes::SceneInfo& scene : data.Scenes().Scenes()) {
        // The map is kept for each scene, with births or without, since Pin and CanWalk look it up
        // later. A start is added only where there is none yet, so the built-in starts of scenes
        // 31 and 1 stay, and 31 stays first.
        const auto& births = (_maps[int32_t(scene.Id)] = data.GetSceneMap(scene.Id))->Territories();
        if (!StartOf(int32_t(scene.Id)) && !births.empty())
            Starts.push_back({uint8_t(scene.Id), births.front().X(), births.front().Z()});
    }
    JoinGates(data.Scenes());
}

// Finds the centre of a gate by its pin id, which counts only within its scene. Gives nothing if
// the scene has no map or the map has no such pin.
std::optional<SceneStart> Catalog::Pin(uint32_t scene, uint32_t id) const
{
    if (const auto map = _maps.find(int32_t(scene)); map != _maps.end())
        for (const Maps::MapLink& gate : map->second->Links())
            if (gate.LocalPinId == id)
                return SceneStart{uint8_t(scene), gate.CenterX(), gate.CenterZ()};
    return std::nullopt;
}

/// Between the scenes that players can begin in. They come out a few steps into the scene, clear of the gate there.
void Catalog::JoinGates(const Scenes::SceneLibrary& scenes)
{
    constexpr float steps = 8;
    for (const Scenes::SceneInfo& scene : scenes.Scenes())
        for (const Scenes::SceneLink& link : scene.Links) {
            // Each link makes a gate in one direction, and the way back needs a link of its own.
            // Links with a pin that can't be found are passed over, and so are those marked
            // NoEntry.
            const auto from = Pin(scene.Id, link.LocalPin);
            auto to = Pin(link.RemoteSceneId, link.RemotePin);
            if (!from || !to || link.NoEntry)
                continue;
            const SceneStart middle = StartOf(to->Scene).value();
            // Moves the arrival point towards the scene's start. From 100, 100 with the start at
            // 130, 140 the distance is 50, so it moves by 4.8 and 6.4. A length of at least 8
            // keeps it from going past a start that is nearer than that, and from dividing by zero
            // when both are at one place.
            const float x = middle.X - to->X, z = middle.Z - to->Z, length = std::max(std::hypot(x, z), steps);
            to->X += x / length * steps;
            to->Z += z / length * steps;
            Gates.push_back({*from, *to});
        }
}

const Maps::GameMap* Catalog::MapOf(int32_t scene) const { return _maps.contains(scene) ? _maps.at(scene).get() : nullptr; }

const Gate* Catalog::GateAt(int32_t scene, float x, float z) const
{
    // A gate takes up the whole map block that its centre lies in. Rounding down instead of
    // towards zero keeps the blocks on both sides of 0 apart: if they were 4 wide, 1 would be in
    // block 0 and -1 in block -1.
    const auto blockOf = [](float position) { return std::floor(position / Maps::MapSpace::BlockSize); };
    const auto holds = [&](const Gate& gate) {
        return gate.From.Scene == scene && blockOf(gate.From.X) == blockOf(x) && blockOf(gate.From.Z) == blockOf(z);
    };
    // The first gate in the block wins. The pointer leads into Gates, so it holds only until that
    // list changes.
    const auto gate = std::find_if(Gates.begin(), Gates.end(), holds);
    return gate == Gates.end() ? nullptr : &*gate;
}

// Gives 0 for level 1 and below, but also for a level that the table lacks, such as 61 in the
// built-in rows.
int64_t Catalog::LeastExp(int32_t level) const { return level > 1 && ExpToReach.contains(level) ? ExpToReach.at(level) : 0; }

const Kind* Catalog::FindKind(uint32_t excelId) const
{
    const auto kind = Kinds.find(excelId);
    return kind == Kinds.end() ? nullptr : &kind->second;
}

const Kind* Catalog::FindKind(std::string_view idKeyOrName) const
{
    // A number is taken for an id and nothing else: if no kind has it, keys and names aren't
    // tried.
    if (const std::optional<uint32_t> id = Zelk::Base::ParseUInt(idKeyOrName))
        return FindKind(*id);
    // A whole key, in whichever kind, goes before a part of a name, so the keys get a pass of
    // their own. With the built-in rows "yaban" matches no key and then finds 12002 by its name.
    // Of several matches the lowest id wins, as the map is sorted.
    for (const auto& [_, kind] : Kinds)
        if (Zelk::Base::EqualsIgnoreCase(kind.Key, idKeyOrName))
            return &kind;
    for (const auto& [_, kind] : Kinds)
        if (Zelk::Base::FindIgnoreCase(kind.Name, idKeyOrName) != std::string::npos)
            return &kind;
    return nullptr;
}

// An unknown id still gives an item to work with: a stack of 1, a price of 1, and the id as its
// name and shape. The caller gets a copy.
ItemKind Catalog::ItemOf(uint32_t excelId) const
{
    const auto item = Items.find(excelId);
    return item == Items.end() ? ItemKind{.ExcelId = excelId, .Name = std::to_string(excelId), .ShapeId = excelId} : item->second;
}

std::optional<SceneStart> Catalog::StartOf(int32_t scene) const
{
    for (const SceneStart& start : Starts)
        if (start.Scene == scene)
            return start;
    return std::nullopt;
}

// Loads the table anew on each call, so whoever asks often should keep the answer. A 0 can mean
// that there is no file, no such row, or a cell that holds 0.
int32_t Catalog::Number(const char* table, int32_t keyColumn, int32_t key, int32_t column) const
{
    const auto file = Root / "erdata" / "Data" / table;
    if (!std::filesystem::exists(file))
        return 0;
    const auto rows = Tables::ExcelBinTable::Load(file);
    for (int32_t row = 0; row < rows.RowCount(); row++)
        if (rows.GetInt(row, keyColumn, -1) == key)
            return rows.GetInt(row, column, 0);
    return 0;
}

// Without a map there is nothing to check against, so each way is free. With the built-in rows
// alone that goes for all scenes, as only Read fills _maps.
bool Catalog::CanWalk(int32_t scene, float fromX, float fromZ, float toX, float toZ) const
{
    const auto map = _maps.find(scene);
    return map == _maps.end() || map->second->SegmentWalkable(fromX, fromZ, toX, toZ, Maps::MoveMode::Walk);
}

}
