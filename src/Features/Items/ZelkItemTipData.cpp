/*
 * Finds the rule tables on disk, keeps what it reads in tipState and answers lookups by id from
 * there. A lookup first sees to it that its table has been tried: rows through LoadedRows, extras
 * through LoadedExtras, the rest in the method that needs it. PreloadAsync may read rows, extras
 * and skills on another thread, so the first two share one lock and the skills have their own.
 * Most read errors end in Attempt, which logs them, and the lookup then finds nothing; colours
 * fall back on Shipped.
 */
#include "Features/Items/ZelkItemTipData.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/TextTable.h"
#include "Engine/Core/Background.h"
#include "Features/Items/KeyedRuleRows.h"
#include "Features/Items/ZelkItemBaseEffects.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientPaths.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Items/RideTable.h"
#include "GameData/Tables/SkillRelateEffectTable.h"
#include "GameData/Tables/SkillTables.h"

#include <mutex>

namespace Zelk::Items {

using Base::Files::Exists;
using Base::Files::Path;
using GameData::Items::RideTable;
using GameData::Tables::SkillLevels;
using GameData::Tables::SkillRelateEffectTable;
using GameData::Tables::SkillTables;

namespace {

template <typename Value>
using ById = std::unordered_map<int32_t, Value>;

struct ExtraTables {
    ById<std::array<int32_t, 3>> GemCompounds;
    ById<ZelkItemTipData::Pack> Packs;
    std::optional<RideTable> Rides;
};

// The flags tell "not tried yet" from "tried and failed", so a missing or broken file is not
// opened again at each lookup.
struct SkillData {
    bool RelationsTried = false, SkillsTried = false;
    std::optional<SkillRelateEffectTable> Relations;
    std::shared_ptr<const SkillLevels> Levels;
};

/// The battle power needs them, too.
struct SharedSkills {
    std::mutex Lock;
    std::shared_ptr<const SkillLevels> Levels;
    // The directory that Levels came from; a request for another one reads them anew.
    std::string From;
};

// Lock guards Rows, Source and Extras, which a preload may be filling. GemLevels, Suits, Skills
// and Colors are filled by lookups without it and so belong to the main thread. Shared brings its
// own lock.
struct TipState {
    std::mutex Lock;
    ById<ZelkItemTipRow> Rows;    // empty: to be tried again
    std::string Source = "yüklenmedi";
    // Here and in the two fields below, no value means not tried, while a value with empty tables
    // means tried and nothing found.
    std::optional<ExtraTables> Extras;
    std::optional<ById<int32_t>> GemLevels;
    std::optional<ById<ZelkItemTipData::SuitRow>> Suits;
    SkillData Skills;
    SharedSkills Shared;
    std::optional<ZelkItemTipData::Colors> Colors;
};
TipState& tipState = *new TipState;    // a preload may still be at work when the program ends

// Keeps a failed read from reaching the caller. Whatever the callback had stored before it threw
// stays.
void Attempt(std::string_view what, const std::function<void()>& read)
{
    try {
        read();
    } catch (const std::exception& error) {
        Base::Log::Warning("[ZELK-ESYA] {0}: {1}", what, error.what());
    }
}

ZelkItemTipRow ReadTipRow(const ExcelBinTable& table, int32_t row, const char* file)
{
    using Row = ZelkItemTipRow;
    // Pairs a column with the field that it fills. To read another plain number, add a pair here.
    static constexpr std::pair<int32_t, int32_t Row::*> columns[] = {
        {1, &Row::Id},         {2, &Row::NameId},          {3, &Row::InfoId},
        {5, &Row::NeedLevel},  {10, &Row::NeedPro},        {11, &Row::NeedRace},
        {12, &Row::NeedSex},   {13, &Row::AttackParam},    {16, &Row::BesetPoint},
        {17, &Row::SuitId},    {18, &Row::WearMax},        {21, &Row::DealType},
        {23, &Row::CanSmelt},  {27, &Row::CanSplice},      {29, &Row::WearTimeLost},
        {33, &Row::FoldNum},   {36, &Row::TipDisplayType}, {37, &Row::Amulet},
        {42, &Row::NotRepair}, {47, &Row::DropWhenDead},   {89, &Row::TooltipsType},
        {96, &Row::Star},      {99, &Row::EffectDesc}};
    Row tip;
    // The field's present value is passed as the fallback, so the defaults declared in
    // ZelkItemTipRow hold for a cell that gives no number: NeedRace stays -1, FoldNum stays 1.
    for (const auto& [column, field] : columns)
        tip.*field = table.GetInt(row, column, tip.*field);
    // A table's -1 becomes 0, so that a count of sockets is never negative.
    tip.BesetPoint = std::max(0, tip.BesetPoint);
    // Ids and levels alternate: ids start at column 56 and levels at 57, each taking every second
    // column, so slot 1 is read from 58 and 59.
    tip.SubEffectId = IntCells<Row::EffectSlots>(table, row, 56, -1, 2);
    tip.SubEffectLv = IntCells<Row::EffectSlots>(table, row, 57, 0, 2);
    tip.EffectGroup = IntCells<Row::EffectSlots>(table, row, 72, -1, 2);
    tip.Table = file;
    return tip;
}

// Place 0 is in columns 1 and 2, place 9 in columns 19 and 20. The result has ten pairs whatever
// the row holds; a place without values is -1 and 0, so users have to skip those.
ZelkItemTipData::Pack ReadPack(const ExcelBinTable& table, int32_t row)
{
    constexpr int32_t places = 10;
    ZelkItemTipData::Pack pack;
    for (int32_t i = 0; i < places; i++)
        pack.emplace_back(table.GetInt(row, 1 + 2 * i, -1), table.GetInt(row, 2 + 2 * i, 0));
    return pack;
}

Path OwnTablesDir() { return Formats::IO::InAnyCase(Game::ZelkClientPaths::Default(), "erdata/Data"); }
// The first table stands for the whole set: a directory without it counts as having no items, even
// if the others are there.
bool HasItems(const Path& dir) { return Exists(Formats::IO::InAnyCase(dir, ZelkItemTipData::Tables.front())); }

/// The rows, which nobody changes on another thread once there are some.
const ById<ZelkItemTipRow>& LoadedRows()
{
    static const ById<ZelkItemTipRow> none;
    // Load holds the lock until it has gone through its last file, so this waits for a running
    // preload and then sees all of its rows, not a part. The lock is free again before Load is
    // called below, because Load takes it too and a std::mutex can't be locked twice by one
    // thread.
    const auto present = [] {
        const std::lock_guard guard(tipState.Lock);
        return !tipState.Rows.empty();
    };
    if (!present())
        ZelkItemTipData::Load(ZelkItemTipData::TablesDir());
    return present() ? tipState.Rows : none;
}

const ExtraTables& LoadedExtras()
{
    {
        const std::lock_guard guard(tipState.Lock);
        if (tipState.Extras)
            return *tipState.Extras;
    }
    ZelkItemTipData::Extras(ZelkItemTipData::Dir());
    // Extras gives the optional a value before it reads anything, so there is something to return
    // here even when reading failed.
    return *tipState.Extras;
}

std::optional<Engine::Color> ParseColor(std::string_view value)
{
    std::vector<int32_t> channels;
    for (const std::string_view part : Base::Split(Base::Trim(value, "()"), ','))
        channels.push_back(Base::ParseInt(part).value_or(-1));
    // The count is checked first because min and max need at least one element. A part that is no
    // number has become -1, so it is refused like one out of range: (12,300,4) gives no colour.
    if (channels.size() != 3 || std::ranges::min(channels) < 0 || std::ranges::max(channels) > 255)
        return std::nullopt;
    return Engine::Color::Of(channels[0], channels[1], channels[2]);
}

}

// Color copies these and lets the configuration replace single entries. "Normal" must stay, since
// Color looks it up with at(), which throws for a missing key.
const ZelkItemTipData::Colors ZelkItemTipData::Shipped = {
    {"Normal", Engine::Color::Of(213, 222, 238)},     {"Subordinate", Engine::Color::Of(172, 170, 172)},
    {"Useless", Engine::Color::Of(178, 25, 0)},       {"UnTrade", Engine::Color::Of(224, 224, 224)},
    {"Price", Engine::Color::Of(255, 255, 111)},      {"Lasting", Engine::Color::Of(132, 130, 132)},
    {"EffectPlus", Engine::Color::Of(57, 159, 249)},  {"EffectBeset", Engine::Color::Of(83, 236, 95)},
    {"EffectSuit", Engine::Color::Of(237, 150, 20)},  {"SuitUsing", Engine::Color::Of(238, 146, 109)},
    {"SuitHold", Engine::Color::Of(240, 240, 240)},   {"SuitLack", Engine::Color::Of(100, 100, 100)},
    {"WearMaxInvalid", Engine::Color::Of(255, 0, 0)}, {"UnView", Engine::Color::Of(100, 100, 100)},
    {"UnCompleted", Engine::Color::Of(43, 85, 122)},  {"RemainTime", Engine::Color::Of(0, 170, 0)},
};

// The override wins without a check. The client's own directory comes next, and the one beside the
// texts is used just when the own one lacks the item tables and the other has them. If neither has
// them the own one is returned, so Source names that in its message.
std::string ZelkItemTipData::TablesDir()
{
    if (!DirOverride.empty())
        return DirOverride;
    const Path own = OwnTablesDir(), texts = Game::ZelkTexts::Source();
    // Three steps up from the texts file: for root/a/b/file that is root.
    const Path besideTexts = Formats::IO::InAnyCase(texts.parent_path().parent_path().parent_path(), "erdata/Data");
    return !HasItems(own) && Exists(texts) && HasItems(besideTexts) ? besideTexts.string() : own.string();
}

std::string ZelkItemTipData::Source()
{
    const std::lock_guard guard(tipState.Lock);
    return tipState.Source;
}

void ZelkItemTipData::PreloadAsync()
{
    // Worked out before the task starts, so the worker uses a copy and doesn't read DirOverride
    // while the main thread may be changing it.
    const std::string dir = TablesDir();
    if (!HasItems(dir))
        return;
    Engine::Background::Run([dir]() -> std::function<void()> {
        Attempt("ön yükleme", [&] {
            Load(dir);
            Extras(dir);
            ZelkItemBaseEffects::Preload(dir);
            Skills(dir);
        });
        // The function handed back has nothing to do, as the results are already in tipState.
        return [] {};
    });
}

void ZelkItemTipData::Load(const std::string& dir)
{
    const std::lock_guard guard(tipState.Lock);
    // Rows that are present are kept, whatever directory is asked for; another one takes effect
    // after Reset. If no file gave any rows, the next lookup tries again.
    if (!tipState.Rows.empty())
        return;
    std::vector<std::string> loaded;
    // Each file has its own Attempt, so a broken one is logged and the next is still read.
    for (const char* file : Tables)
        Attempt(std::string(file) + " okunamadı", [&] {
            if (ReadKeyedRows(
                    dir, file, tipState.Rows,
                    [&](const ExcelBinTable& table, int32_t row) { return ReadTipRow(table, row, file); }, 1))
                loaded.push_back(file);
        });
    tipState.Source = loaded.empty() ? "yok: " + dir
                                     : Base::Format("{0}: {1} ({2} satır)", dir, Base::Join(loaded, ", "), tipState.Rows.size());
}

void ZelkItemTipData::Extras(const std::string& dir)
{
    const std::lock_guard guard(tipState.Lock);
    if (tipState.Extras)
        return;
    // Set before reading, so a failure is not tried again until Reset. The three tables share one
    // Attempt: an exception in one skips those after it.
    ExtraTables& extras = tipState.Extras.emplace();
    Attempt("ek tablolar", [&] {
        ReadKeyedRows(dir, "GemCompound.bin", extras.GemCompounds,
                      [](const ExcelBinTable& table, int32_t row) { return IntCells<3>(table, row, 1, 0); });
        ReadKeyedRows(dir, "LgcItemPackTable.bin", extras.Packs, ReadPack);
        if (Exists(Formats::IO::InAnyCase(dir, RideTable::FileName)))
            extras.Rides = RideTable::LoadFromDir(dir);
    });
}

// Callers share ownership, so levels they hold outlive a Reset or a change of directory. If
// loading throws, neither Levels nor From has changed and the next call tries again.
std::shared_ptr<const SkillLevels> ZelkItemTipData::Skills(const std::string& dir)
{
    SharedSkills& shared = tipState.Shared;
    const std::lock_guard guard(shared.Lock);
    if (!shared.Levels || shared.From != dir) {
        shared.Levels =
            std::make_shared<const SkillLevels>(SkillLevels{SkillTables::LoadSkills(Path(dir) / SkillTables::SkillFile),
                                                            SkillTables::LoadUnits(Path(dir) / SkillTables::UnitFile)});
        shared.From = dir;
    }
    return shared.Levels;
}

void ZelkItemTipData::Reset()
{
    // Takes both locks in one step, which can't deadlock with a thread that holds either of them.
    const std::scoped_lock guard(tipState.Lock, tipState.Shared.Lock);
    tipState.Rows.clear();
    tipState.Colors.reset();
    tipState.Extras.reset();
    // Clears the tried flags as well, so the next SkillRelate reads its files again.
    tipState.Skills = {};
    tipState.Shared.Levels.reset();
}

const ZelkItemTipRow* ZelkItemTipData::Get(int32_t id) { return RowOf(LoadedRows(), id); }

std::vector<const ZelkItemTipRow*> ZelkItemTipData::All()
{
    std::vector<const ZelkItemTipRow*> all;
    for (const auto& [id, row] : LoadedRows())
        all.push_back(&row);
    // An unordered map has no order of its own; sorting by Id makes the list the same from run to
    // run.
    std::ranges::sort(all, {}, &ZelkItemTipRow::Id);
    return all;
}

void ZelkItemTipData::InjectForTest(const ZelkItemTipRow& row)
{
    // The real tables have to be in first: Load does nothing once Rows has an entry, so a row put
    // into an empty map would keep them from being read.
    if (LoadedRows().empty())
        throw Base::InvalidState("there are no item tables to add a row to");
    const std::lock_guard guard(tipState.Lock);
    tipState.Rows[row.Id] = row;
}

std::optional<std::array<int32_t, 3>> ZelkItemTipData::GemCompound(int32_t id)
{
    const auto* row = RowOf(LoadedExtras().GemCompounds, id);
    return row ? std::optional(*row) : std::nullopt;
}

const ZelkItemTipData::Pack* ZelkItemTipData::LgcPack(int32_t id) { return RowOf(LoadedExtras().Packs, id); }

const GameData::Items::RideDef* ZelkItemTipData::Ride(int32_t id)
{
    const std::optional<RideTable>& rides = LoadedExtras().Rides;
    return rides ? rides->Find(id) : nullptr;
}

std::optional<std::pair<int32_t, int32_t>> ZelkItemTipData::SkillRelate(int32_t effectId)
{
    SkillData& data = tipState.Skills;
    if (!std::exchange(data.RelationsTried, true))
        Attempt("SKillRelateEffect", [&] {
            if (const Path file = Formats::IO::InAnyCase(Dir(), SkillRelateEffectTable::FileName); Exists(file))
                data.Relations.emplace(SkillRelateEffectTable::Load(file));
        });
    const auto* relation = data.Relations ? data.Relations->FindByEffect(effectId) : nullptr;
    // A relation without a usable skill or level ends here, before the skill tables are read for
    // nothing.
    if (!relation || relation->SkillId <= 0 || relation->SkillLevel <= 0)
        return std::nullopt;
    if (!std::exchange(data.SkillsTried, true))
        Attempt("beceri tabloları", [&] { data.Levels = Skills(Dir()); });
    const auto* skill = data.Levels ? data.Levels->Skills.Find(uint32_t(relation->SkillId)) : nullptr;
    const size_t level = size_t(relation->SkillLevel);
    // Levels count from 1 and UnitIds from 0, so level 3 uses UnitIds[2]. UINT32_MAX stands for no
    // unit when the skill is unknown or has fewer levels; any other value also proves that
    // data.Levels isn't null, which the next line relies on.
    const uint32_t unitId = skill && level <= skill->UnitIds.size() ? skill->UnitIds[level - 1] : UINT32_MAX;
    const auto* unit = unitId != UINT32_MAX ? data.Levels->Units.Find(unitId) : nullptr;
    return unit ? std::optional(std::pair(unit->NameId, relation->SkillLevel)) : std::nullopt;
}

int32_t ZelkItemTipData::GemLevel(int32_t id)
{
    if (!tipState.GemLevels)
        Attempt("LingShiUpLevel", [&levels = tipState.GemLevels.emplace()] {
            ReadKeyedRows(Dir(), "LingShiUpLevel.bin", levels,
                          [](const ExcelBinTable& table, int32_t row) { return table.GetInt(row, 1, 0); });
        });
    const int32_t* level = RowOf(*tipState.GemLevels, id);
    return level ? *level : -1;
}

const ZelkItemTipData::SuitRow* ZelkItemTipData::Suit(int32_t suitId)
{
    if (!tipState.Suits)
        Attempt("SuitItemInfo", [&suits = tipState.Suits.emplace()] {
            ReadKeyedRows(Dir(), "SuitItemInfo.bin", suits,
                          [](const ExcelBinTable& table, int32_t row) { return IntCells<SuitRow().size()>(table, row, 0, -1); });
        });
    return RowOf(*tipState.Suits, suitId);
}

Engine::Color ZelkItemTipData::Color(std::string_view key)
{
    if (!tipState.Colors) {
        tipState.Colors = Shipped;
        // Two steps up from erdata/Data is the directory that holds erdata, so this is
        // data/System.cfg beside it. A file that can't be read counts as empty and leaves the
        // shipped colours.
        const Path file =
            Formats::IO::InAnyCase(DirOverride.empty() ? OwnTablesDir() : Path(DirOverride), "../../data/System.cfg");
        const Base::ConfigText config(Base::FromLatin1(Base::Files::TryRead(file).value_or("")));
        // A line from another section or with a malformed colour is passed over, so that key keeps
        // its shipped value.
        for (const auto& line : config.Lines())
            if (const auto color =
                    Base::EqualsIgnoreCase(line.Section, "TooltipsInfoColor") ? ParseColor(line.Value) : std::nullopt)
                (*tipState.Colors)[line.Key] = *color;
    }
    const auto found = tipState.Colors->find(key);
    return found == tipState.Colors->end() ? Shipped.at("Normal") : found->second;
}

}
