/*
 * Turns packaged tables and raw server bytes into the rules for mounts, player killing, maps and
 * pets. The tables are parsed on first use into the optionals below, and lookups then hand out
 * pointers or references into them. ResetCaches empties three of the four, so whatever was
 * obtained from those must not be used afterwards. The caches have no lock; only the record of
 * reported equipment has one. The tier, speed and pet functions are plain calculations on their
 * arguments.
 */
#include "Features/Travel/ZelkK7Logic.h"

#include "Base/Errors.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Features/Travel/PackagedTable.h"
#include "Presentation/PackagedRows.h"
#include "Protocol/Game/World/RideMessages.h"

#include <limits>
#include <mutex>

namespace Zelk::Game {

using Base::Split;
using Base::TextRow;
using Engine::Color;
using Presentation::PackagedRows::Float;
using Presentation::PackagedRows::Floats;
using Presentation::PackagedRows::Int;
using ZelkK7Logic::MapK7;
using ZelkK7Logic::PkConfig;

namespace {

// Names are compared without regard to case, so two spellings that differ only in case share one
// entry.
template <typename T>
using ByName = std::map<std::string, T, Base::LessIgnoreCase>;

std::optional<std::map<int32_t, ZelkRideDef>> rides;
std::optional<PkConfig> pk;
std::optional<ByName<MapK7>> maps;
std::optional<ByName<std::vector<std::string>>> horseDefaults;

/// "alpha,red,green,blue"
Color ColorOf(std::string_view text)
{
    const auto pieces = Split(text, ',');
    if (pieces.size() < 4)
        throw Base::DataFormatError(Base::Format("'{0}' is no colour", text));
    // Alpha stands first in the text but goes last into the colour: "255,10,20,30" becomes red 10,
    // green 20, blue 30 with alpha 255.
    return Color::Of(Int(pieces[1]), Int(pieces[2]), Int(pieces[3]), Int(pieces[0]));
}

/// "12:name,13,...". What is missing at the end is -1.
template <size_t Count>
void ReadNamedIds(std::string_view text, std::array<int32_t, Count>& ids, std::array<std::string, Count>& names)
{
    // The fill makes -1 mean "not given", which CanRide relies on. "12:name,13" yields the ids 12,
    // 13, -1 and so on, and only the first name is set. Entries beyond Count are ignored.
    ids.fill(-1);
    const auto entries = text.empty() ? std::vector<std::string_view>() : Split(text, ',');
    for (size_t i = 0; i < std::min(Count, entries.size()); i++) {
        const size_t colon = entries[i].find(':');
        // Without a colon the position is npos, and the piece from 0 to npos is the whole entry,
        // so a bare number needs no case of its own.
        ids[i] = Int(entries[i].substr(0, colon));
        if (colon != std::string_view::npos)
            names[i] = entries[i].substr(colon + 1);
    }
}

ZelkRideDef ReadRide(const TextRow& row)
{
    ZelkRideDef def;
    def.excelId = Int(row.Text(0));
    def.walkLevel = Int(row.Text(1));
    def.runLevel = Int(row.Text(2));
    def.turnLevel = Int(row.Text(3));
    def.kind = Int(row.Text(4));
    def.mountTime = Float(row.Text(5));
    def.canFly = Float(row.Text(6));
    ReadNamedIds(row.Text(7), def.riderActor, def.riderFigure);
    ReadNamedIds(row.Text(8), def.horseFigureId, def.horseFigure);
    ReadNamedIds(row.Text(9), def.horseSks, def.horsePart);
    return def;
}

// Sorts each row by its key into one of the member tables or the red tiers. Unknown keys are
// skipped, and members whose key doesn't occur keep their defaults.
PkConfig ReadPk()
{
    constexpr std::string_view redKey = "RedName_";
    static const std::map<std::string_view, Color PkConfig::*> colors{
        {"Player", &PkConfig::player}, {"BlueName", &PkConfig::blue}, {"Follow_PetName", &PkConfig::followPet}};
    static const std::map<std::string_view, float PkConfig::*> numbers{{"PKPlayerMinLevel", &PkConfig::minLevel},
                                                                       {"PKPointPerPK", &PkConfig::pointPerPk},
                                                                       {"PKGraNameTime", &PkConfig::blueNameTime}};
    static const std::map<std::string_view, std::vector<float> PkConfig::*> lists{
        {"levels", &PkConfig::levels}, {"buy", &PkConfig::buy}, {"sell", &PkConfig::sell}};

    PkConfig config;
    // Red colours are gathered by tier number first, because the rows may come in any order while
    // NameColor needs them ascending. Tier 10 also sorts after tier 2 this way, which it wouldn't
    // as text.
    std::map<int32_t, Color> reds;
    for (const TextRow& row : PackagedTable("Zelk/pk_ayar")) {
        if (row.Count() < 2)
            continue;
        const std::string_view key = row.Text(0), value = row.Text(1);
        if (colors.contains(key))
            config.*colors.at(key) = ColorOf(value);
        else if (numbers.contains(key))
            config.*numbers.at(key) = Float(value);
        else if (lists.contains(key))
            config.*lists.at(key) = Floats(value);
        else if (const auto tier = key.starts_with(redKey) ? Base::ParseInt(key.substr(redKey.size())) : std::nullopt)
            reds[*tier] = ColorOf(value);
    }
    for (const auto& [tier, color] : reds)
        config.red.push_back(color);
    return config;
}

MapK7 ReadMap(const TextRow& row)
{
    MapK7 map;
    map.rideForbidden = row.Text(1) == "1";
    // Pieces that don't have exactly four numbers, such as the single empty one of an empty text,
    // add no rectangle.
    for (const std::string_view rectangle : Split(row.Text(2), ';'))
        if (const auto at = Split(rectangle, ','); at.size() == 4)
            map.safeRects.push_back({Int(at[0]), Int(at[1]), Int(at[2]), Int(at[3])});
    return map;
}

template <typename Table, typename Key>
const typename Table::mapped_type* FindIn(const Table& table, const Key& key)
{
    const auto found = table.find(key);
    return found == table.end() ? nullptr : &found->second;
}

// Tiers count from 1 and the list from 0, so tier 1 reads values[0]. With eight values, tiers 0
// and 9 both give the fallback.
float OfTier(const std::vector<float>& values, int32_t tier, float otherwise)
{
    return tier >= 1 && size_t(tier) <= values.size() ? values[size_t(tier) - 1] : otherwise;
}

/// A record of exactly that size behind its object's id.
template <typename Record>
std::optional<Record> RecordBehindId(std::string_view data)
{
    // The size has to match exactly; shorter or longer data is refused before anything is decoded.
    if (data.size() != sizeof(uint32_t) + Record::Size)
        return std::nullopt;
    try {
        return Protocol::Game::ArchiveExtensions::FromBytes<Record>(data.substr(sizeof(uint32_t)));
    } catch (const Base::Error&) {    // another version
        return std::nullopt;
    }
}

}

// Pointers from Map and Ride and references from Pk and Rides end here. The next call of each
// reads its table again.
void ZelkK7Logic::ResetCaches()
{
    rides.reset();
    pk.reset();
    maps.reset();
}

// ---- player killing

float PkConfig::L(int32_t k) const { return OfTier(levels, k, std::numeric_limits<float>::max()); }
// A level without an entry gives a rate of 1.
float PkConfig::BuyRate(int32_t level) const { return OfTier(buy, level, 1); }
float PkConfig::SellRate(int32_t level) const { return OfTier(sell, level, 1); }

const PkConfig& ZelkK7Logic::Pk()
{
    // The value is assigned only after ReadPk has returned. If a damaged row throws, the cache
    // stays empty and the next call reads the table again, unlike with the maps and mounts.
    if (!pk)
        pk = ReadPk();
    return *pk;
}

// Walks down from the highest tier to the first whose threshold is reached, so a value exactly on
// a threshold counts. The negated comparison also lets NaN fall through to 0.
int32_t ZelkK7Logic::PkLevel(float value, const PkConfig& c)
{
    int32_t level = int32_t(c.levels.size());
    while (level > 0 && !(value >= c.L(level)))
        level--;
    return level;
}

// Starts at tier 4 whatever the table's length: L gives the largest float for a missing tier,
// which ordinary values don't reach.
int32_t ZelkK7Logic::RedTierFromInit(float value, const PkConfig& c)
{
    int32_t tier = 4;
    while (tier > 0 && !(value >= c.L(tier)))
        tier--;
    return tier;
}

// Unlike RedTierFromInit, the value has to exceed the threshold, and the tiers use levels 1, 2, 4,
// 6 and 8. With levels 10, 20 up to 80, a value of 45 passes level 4 but not level 6, so it is
// tier 3 here and tier 4 there.
int32_t ZelkK7Logic::RedTierFromUpdate(float value, const PkConfig& c)
{
    constexpr int32_t thresholdOfTier[] = {0, 1, 2, 4, 6, 8};
    int32_t tier = 5;
    while (tier > 0 && !(value > c.L(thresholdOfTier[tier])))
        tier--;
    return tier;
}

// A red tier outranks blue. Tiers beyond the list take its last colour: with five colours, tier 7
// reads index 4.
Color ZelkK7Logic::NameColor(int32_t redTier, bool blue, const PkConfig& c)
{
    if (redTier > 0 && !c.red.empty())
        return c.red[std::min(size_t(redTier), c.red.size()) - 1];
    return blue ? c.blue : c.player;
}

// ---- maps

const MapK7* ZelkK7Logic::Map(std::string_view mapName)
{
    if (!maps) {
        maps.emplace();    // first: what was read before a damaged row stays
        for (const TextRow& row : PackagedTable("Zelk/harita_k7"))
            if (row.Count() >= 2)
                maps->insert_or_assign(std::string(row.Text(0)), ReadMap(row));
    }
    return FindIn(*maps, mapName);
}

// No map gives nullopt, so the caller can tell "no rules known" from "outside".
std::optional<bool> ZelkK7Logic::InSafeZone(const MapK7* m, float x, float z)
{
    if (!m)
        return std::nullopt;
    const auto between = [](float position, int32_t a, int32_t b) {
        // Blocks are 4 wide and floor keeps negatives in the right one: 10 lies in block 2, and -1
        // in block -1, where truncation would give 0. Both edge blocks belong to the rectangle,
        // and min and max accept its corners in either order.
        const int32_t block = Base::ToInt(std::floor(position * 0.25f));
        return block >= std::min(a, b) && block <= std::max(a, b);
    };
    return std::ranges::any_of(m->safeRects,
                               [&](const auto& rect) { return between(x, rect[0], rect[2]) && between(z, rect[1], rect[3]); });
}

// ---- mounts

float ZelkRideDef::RunSpeed() const { return ZelkK7Logic::PropSpeed(runLevel); }
float ZelkRideDef::WalkSpeed() const { return ZelkK7Logic::PropSpeed(walkLevel); }

std::vector<std::string> ZelkRideDef::HorseParts() const
{
    std::vector<std::string> parts(horsePart.begin(), horsePart.end());
    std::erase(parts, "");
    return parts;
}

// A negative profession becomes a huge size_t and fails the first test, which therefore has to
// come before the array accesses. Both the rider and the horse need an id.
bool ZelkRideDef::CanRide(int32_t profession) const
{
    return size_t(profession) < Professions && riderActor[size_t(profession)] >= 0 && horseFigureId[size_t(profession)] >= 0;
}

std::string ZelkRideDef::ToString() const
{
    return Base::Format("kamçı {0} (yürüme {1} / koşu {2} düzeyi, T {3:0.##} sn)", excelId, walkLevel, runLevel, mountTime);
}

const std::map<int32_t, ZelkRideDef>& ZelkK7Logic::Rides()
{
    if (!rides) {
        // Filled in place, as the maps are: after a damaged row has thrown, later calls return the
        // rows before it without reading again.
        rides.emplace();
        // The first row of a whip wins, since emplace keeps what is there; of a map's rows the
        // last one wins.
        for (const TextRow& row : PackagedTable("Zelk/binek"))
            if (row.Count() >= 9 && row.Int(0))
                rides->emplace(*row.Int(0), ReadRide(row));
    }
    return *rides;
}

const ZelkRideDef* ZelkK7Logic::Ride(int32_t excelId) { return FindIn(Rides(), excelId); }

const std::vector<std::string>* ZelkK7Logic::HorseDefaults(std::string_view figure)
{
    if (!horseDefaults) {
        horseDefaults.emplace();
        for (const TextRow& row : PackagedTable("Zelk/binek_at_deri"))
            if (const auto parts = Split(row.Text(1), ','); row.Count() >= 2)
                horseDefaults->try_emplace(std::string(row.Text(0)), parts.begin(), parts.end());
    }
    return FindIn(*horseDefaults, figure);
}

// Levels are held to 1 to 30, so the speed runs from 0.51 to 15.3; level 10 gives 5.1.
float ZelkK7Logic::PropSpeed(int32_t level) { return float(std::clamp(level, 1, 30)) * 0.51f; }

// Nullopt means that the whip names no parts of its own, which differs from an empty set.
std::optional<ZelkK7Logic::PartSet> ZelkK7Logic::HorseSkinParts(const ZelkRideDef* def, std::string_view horseFigure,
                                                                const std::vector<std::string>* defaults)
{
    if (!def || def->HorseParts().empty())
        return std::nullopt;
    PartSet parts(def->horsePart.begin(), def->horsePart.end());
    if (!defaults)
        defaults = HorseDefaults(horseFigure);
    // The whip's parts stand in for the first eight defaults, and only the defaults after those
    // are added. With ten defaults, the ninth and tenth join the whip's own.
    if (defaults && defaults->size() > ZelkRideDef::SkinSlots)
        parts.insert(defaults->begin() + ZelkRideDef::SkinSlots, defaults->end());
    parts.erase("");
    return parts;
}

// Gives a text only the first time a pair of slot and shape is seen. Slots outside 0 to 8, the
// body slot and the shape 0xFFFFFFFF give none and are not remembered.
std::optional<std::string> ZelkK7Logic::RideEquipNote(int32_t pos, uint32_t shapeId)
{
    static std::mutex lock;
    static std::set<std::pair<int32_t, uint32_t>> reported;
    if (pos < 0 || pos >= HorseDressPosNumber || pos == HorseDressPosBody || shapeId == 0xFFFFFFFF)
        return std::nullopt;
    // Several threads may call this, so testing and inserting happen in one step under the lock;
    // otherwise two could report the same piece.
    const std::lock_guard held(lock);
    if (!reported.emplace(pos, shapeId).second)
        return std::nullopt;
    return Base::Format("[ZELK] binek donanımı şekli {0} yuva {1}: canlı veride yok, çizilmedi", shapeId, pos);
}

std::optional<std::pair<uint32_t, int32_t>> ZelkK7Logic::ParseRide(std::string_view data)
{
    const auto info = RecordBehindId<Protocol::Game::RideInfo>(data);
    return info ? std::optional(std::pair(info->RideExcelId, int32_t(info->State))) : std::nullopt;
}

std::optional<std::pair<int32_t, uint32_t>> ZelkK7Logic::ParseRideEquip(std::string_view data)
{
    const auto info = RecordBehindId<Protocol::Game::RideEquipInfo>(data);
    return info ? std::optional(std::pair(info->Pos, info->ShapeId)) : std::nullopt;
}

// Both outputs are zeroed before the size check, so a refusal leaves no old values in them. The
// bytes must be exactly two floats, speed first.
bool ZelkK7Logic::TrySpeed(std::string_view raw, float& speed, float& quotiety)
{
    speed = quotiety = 0;
    if (raw.size() != 2 * sizeof(float))
        return false;
    Protocol::Game::ArchiveReader reader(raw);
    speed = reader.F32();
    quotiety = reader.F32();
    return true;
}

// ---- pets

Base::Vec2 ZelkK7Logic::PetSlot(Base::Vec2 owner, float ownerDirRad)
{
    // Angle 0 points along the second axis: an owner at (10, 10) with direction 0 has the slot at
    // (10, 8).
    return owner - Base::Vec2{std::sin(ownerDirRad), std::cos(ownerDirRad)} * PetBehind;
}

// Above 50 the pet jumps, below 4 it rests, above 8 it hurries. Exactly 4 and exactly 8 are both a
// normal walk, and exactly 50 is still a fast one.
ZelkK7Logic::PetStep ZelkK7Logic::Decide(Base::Vec2 pet, Base::Vec2 owner)
{
    const float distance = (owner - pet).Length();
    if (distance > PetJumpDist)
        return PetStep::Jump;
    if (distance < PetStopDist)
        return PetStep::Idle;
    return distance > PetFastDist ? PetStep::WalkFast : PetStep::Walk;
}

}
