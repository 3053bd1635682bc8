/*
 * Reads a text table of NPC animation data and answers lookups in it. Instance loads the resource
 * once and hands its text to Parse, which passes each row to Read; the row's first column decides
 * which map takes its values. Lookups by slot go in two steps: the art model and slot give an
 * attack id, then the figure and that id give the clips or, where there are none, the seconds of a
 * still pose. Window and the state helpers work on a single clip and need no table.
 */
#include "Game/Units/ZelkNpcAnimData.h"

#include "Base/Errors.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/TextTable.h"
#include "Engine/Animation/Controller.h"
#include "Engine/Assets/Assets.h"

namespace Zelk::Game {

namespace {

// Has three states: an empty optional means that loading was not tried yet, a null pointer inside
// means that the resource was missing, and any other pointer is the table.
std::optional<std::shared_ptr<const ZelkNpcAnimData>> animData;

// Turns an absent value into an exception, so that one bad column ends the Read of its row and
// Parse can go on with the next.
template <typename T>
T Needed(std::optional<T> value)
{
    if (!value)
        throw Base::DataFormatError("a value is missing or no number");
    return *value;
}

ZelkNpcAnimData::Segment ReadSegment(std::string_view text)
{
    // Only the last colon parts name and duration: "a:b:1.5" becomes the clip "a:b" with 1.5
    // seconds.
    const size_t colon = text.rfind(':');    // the clip's name may hold some, too
    if (colon == text.npos)
        throw Base::DataFormatError("a clip without a duration");
    return {.clip = std::string(text.substr(0, colon)), .duration = Needed(Base::ParseFloat(text.substr(colon + 1)))};
}

// Matches windows to clips by position. With the clips "a:1+b:2" and the windows "x+0.5~1.5", a
// keeps 0 and 0 because its part has no tilde, and b gets 0.5 to 1.5. Windows beyond the last clip
// are ignored, and a part that begins with a tilde counts as none.
ZelkNpcAnimData::Segments ReadSegments(std::string_view clips, std::string_view windows)
{
    ZelkNpcAnimData::Segments segments;
    for (const std::string_view clip : Base::Split(clips, '+'))
        segments.push_back(ReadSegment(clip));
    const auto parts = Base::Split(windows, '+');
    for (size_t i = 0; i < std::min(parts.size(), segments.size()); i++)
        if (const size_t tilde = parts[i].find('~'); tilde != 0 && tilde != std::string_view::npos) {
            segments[i].start = Needed(Base::ParseFloat(parts[i].substr(0, tilde)));
            segments[i].end = Needed(Base::ParseFloat(parts[i].substr(tilde + 1)));
        }
    return segments;
}

// Gives a pointer to the value inside the map itself, const if the map is. It stays good only as
// long as the table does, so callers of the lookups must keep hold of the table meanwhile.
template <typename Map, typename Key>
auto* Find(Map& map, const Key& key)
{
    const auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

}

const int ZelkNpcAnimData::StaticHash = Engine::NameHash(StaticState);

std::shared_ptr<const ZelkNpcAnimData> ZelkNpcAnimData::Instance()
{
    if (animData)
        return *animData;
    // Stores a null pointer before the load, so that a missing resource is remembered: later calls
    // return null at once and don't log the warning again until ResetCache.
    animData.emplace();
    if (const auto file = Engine::Assets::Load<Engine::Assets::TextFile>(Resource)) {
        animData = std::make_shared<ZelkNpcAnimData>(Parse(file->Text));
        Engine::Assets::Release(file);
    } else {
        Base::Log::Warning("[ZELK] canavar_anim verisi yok — canavar hareket animasyonları kapalı");
    }
    return *animData;
}

// The next Instance call reads the resource anew. Whoever still holds the old shared pointer keeps
// the old table, so pointers from its lookups stay good for them.
void ZelkNpcAnimData::ResetCache() { animData.reset(); }

ZelkNpcAnimData ZelkNpcAnimData::Parse(std::string text)
{
    ZelkNpcAnimData data;
    for (const Base::TextRow& row : Base::TextTable(std::move(text)))
        try {
            data.Read(row);
        } catch (const Base::DataFormatError&) {}
    return data;
}

void ZelkNpcAnimData::Read(const Base::TextRow& row)
{
    const std::string_view kind = row.Text(0);
    if (kind == "G") {
        // The right side of an assignment is evaluated before the left, so a bad number throws
        // before the key is added and no entry with a default value is left behind.
        _cfg[std::string(row.Text(1))] = Needed(row.Float(2));
    } else if (kind == "N") {
        _npc[Needed(row.UInt(1))] = {.walkLevel = Needed(row.Float(2)),
                                     .runLevel = Needed(row.Int(3)),
                                     .freeze = Needed(row.Float(4)),
                                     .bodyExist = Needed(row.Float(5))};
    } else if (kind == "A") {
        std::array<int32_t, SlotCount> slots;
        // A row may list fewer ids than there are slots: "5,7" fills slots 0 and 1 and leaves 2 to
        // 19 at -1, which AttackOf takes for empty. Ids beyond the last slot are dropped.
        slots.fill(-1);
        const auto ids = Base::Split(row.Text(2), ',');
        for (size_t slot = 0; slot < std::min(ids.size(), slots.size()); slot++)
            slots[slot] = Needed(Base::ParseInt(ids[slot]));
        const uint32_t art = Needed(row.UInt(1));
        // This column is read before _slots changes, so a bad number here drops the whole row and
        // not just the wait.
        if (row.Count() > 3)
            _bemuse[art] = Needed(row.Float(3));
        _slots[art] = slots;
    } else if (kind == "F") {
        const uint32_t attackId = Needed(row.UInt(2));
        _attacks[std::string(row.Text(1))][attackId] = ReadSegments(row.Text(3), row.Text(4));
    } else if (kind == "S") {
        // Without a fourth column the pose has 0 seconds but still counts as one, because IsStatic
        // goes by whether the entry exists and not by its value.
        _static[std::string(row.Text(1))][Needed(row.UInt(2))] = row.Count() > 3 ? Needed(row.Float(3)) : 0;
    } else if (kind == "U" && row.Count() > 4) {
        // Shorter rows of this kind are skipped without an error. For the weapon column, every
        // text but "0" means true.
        _units[Needed(row.UInt(1))] = {
            .graph = Needed(row.Int(2)), .timeLength = Needed(row.Float(3)), .relatingWeapon = row.Text(4) != "0"};
    }
}

const std::array<int32_t, ZelkNpcAnimData::SlotCount>* ZelkNpcAnimData::Slots(uint32_t art) const { return Find(_slots, art); }
const ZelkNpcAnimData::NpcRow* ZelkNpcAnimData::TryNpc(uint32_t excelId) const { return Find(_npc, excelId); }
const ZelkNpcAnimData::UnitRow* ZelkNpcAnimData::TryUnit(uint32_t skillUnit) const { return Find(_units, skillUnit); }

float ZelkNpcAnimData::Cfg(std::string_view key, float otherwise) const
{
    const float* value = Find(_cfg, key);
    return value ? *value : otherwise;
}

// ---- what figures do

const ZelkNpcAnimData::Segments* ZelkNpcAnimData::Attack(std::string_view figure, uint32_t attackId) const
{
    const auto* attacks = Find(_attacks, figure);
    return attacks ? Find(*attacks, attackId) : nullptr;
}

std::optional<float> ZelkNpcAnimData::IsStatic(std::string_view figure, uint32_t attackId) const
{
    const auto* poses = Find(_static, figure);
    const float* seconds = poses ? Find(*poses, attackId) : nullptr;
    return seconds ? std::optional(*seconds) : std::nullopt;
}

const ZelkNpcAnimData::Segments* ZelkNpcAnimData::FirstSkillAttack(std::string_view figure) const
{
    constexpr uint32_t lastOfOthers = 9999;
    const auto* attacks = Find(_attacks, figure);
    // The inner map is sorted by id, so upper_bound finds the smallest id from 10000 up: of 21,
    // 9999, 10002 and 10005 it is 10002. For an unknown figure the iterator is only a placeholder,
    // and the test below must check attacks before it compares.
    const auto first = attacks ? attacks->upper_bound(lastOfOthers) : decltype(attacks->begin())();
    return attacks && first != attacks->end() ? &first->second : nullptr;
}

std::optional<uint32_t> ZelkNpcAnimData::AttackOf(uint32_t art, int32_t slot) const
{
    const auto* slots = Slots(art);
    // The range has to be checked before the array is indexed, as callers pass any number as a
    // slot. A negative id is an empty slot, which also makes the cast below keep its value.
    if (!slots || slot < 0 || slot >= SlotCount || (*slots)[size_t(slot)] < 0)
        return std::nullopt;
    return uint32_t((*slots)[size_t(slot)]);
}

const ZelkNpcAnimData::Segments* ZelkNpcAnimData::SlotSegments(uint32_t art, std::string_view figure, int32_t slot) const
{
    const auto attack = AttackOf(art, slot);
    return attack ? Attack(figure, *attack) : nullptr;
}

const ZelkNpcAnimData::Segment* ZelkNpcAnimData::SlotSegment(uint32_t art, std::string_view figure, int32_t slot,
                                                             std::string_view clip) const
{
    if (const Segments* segments = SlotSegments(art, figure, slot))
        for (const Segment& segment : *segments)
            if (segment.clip == clip)
                return &segment;
    return nullptr;
}

const std::string* ZelkNpcAnimData::SlotClip(uint32_t art, std::string_view figure, int32_t slot) const
{
    const Segments* segments = SlotSegments(art, figure, slot);
    return segments && !segments->empty() ? &segments->front().clip : nullptr;
}

std::optional<float> ZelkNpcAnimData::SlotStatic(uint32_t art, std::string_view figure, int32_t slot) const
{
    const auto attack = AttackOf(art, slot);
    // Clips win over a pose: if the figure has an entry in _attacks for this id, the result is
    // empty even when _static has one as well.
    return attack && !Attack(figure, *attack) ? IsStatic(figure, *attack) : std::nullopt;
}

// ---- times and speeds

float ZelkNpcAnimData::MinBemusement(uint32_t art) const
{
    const float* seconds = Find(_bemuse, art);
    return seconds ? *seconds : 0;
}

float ZelkNpcAnimData::MoveSpeed(float level) const
{
    const float least = Cfg("ERF_Attrib_Calc_MoveSpeed.CMin", 0), most = Cfg("ERF_Attrib_Calc_MoveSpeed.CMax", 15.3f);
    const float levels = Cfg("ERF_Attrib_Calc_MoveSpeed.CLevelMax", 30);
    // A straight line from CMin at level 0 to CMax at CLevelMax. With the defaults, level 10 gives
    // 15.3 / 30 * 10 = 5.1. The level isn't clamped, so higher ones go past CMax. The test keeps a
    // CLevelMax of 0 from being a divisor.
    return levels > 0 ? least + (most - least) / levels * level : 0;
}

std::optional<ZelkNpcAnimData::Part> ZelkNpcAnimData::Window(const Segment& segment)
{
    constexpr float shortest = 0.0001f;
    // Written with a negation so that NaN bounds are turned down, too. Segments without a window
    // have 0 and 0 and end here as well.
    if (!(segment.start < segment.end) || segment.duration <= shortest)
        return std::nullopt;
    const float length = segment.end - segment.start;
    // A window from 0.5 to 1.5 in a segment of 2 seconds has length 1 and rate 0.5: one second of
    // the clip, played at half speed, fills the two.
    return Part{segment.start, length, length / segment.duration};
}

std::string ZelkNpcAnimData::StateName(std::string_view clip)
{
    // Clips whose names differ only in a dot and an underscore get the same state. StateHash must
    // replace the same characters, or its hashes won't match these names.
    std::string name(clip);
    std::replace(name.begin(), name.end(), '.', '_');
    return name;
}

int ZelkNpcAnimData::StateHash(std::string_view clip)
{
    static std::string name;    // as StateName has it, without new memory for every call
    std::ranges::replace(name.assign(clip), '.', '_');
    return Engine::NameHash(name);
}
}
