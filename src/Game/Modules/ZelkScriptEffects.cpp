/*
 * Compares the effect slots a unit is told to have with those it had, and reports which effects
 * end and which begin. Parse and FromInit bring two sources into the same slot form for Update,
 * which remembers it by crid. The table is shared by all callers and has no lock; a unit stays in
 * it until Forget.
 */
#include "Game/Modules/ZelkScriptEffects.h"

#include "Base/Bytes.h"
#include "Base/Format.h"
#include "Protocol/Game/World/FuncNpcInitData.h"

#include <unordered_map>

namespace Zelk::Game {

namespace ZelkScriptEffects {

namespace {

struct State {
    SlotArray Kept;    // as told last
    std::set<uint32_t> Playing;
};
std::unordered_map<uint32_t, State> units;

}

std::string Slot::ToString() const { return Empty() ? "-" : Base::Format("{0}@{1}/{2}", Id, Place, Link); }

std::optional<SlotArray> Parse(std::string_view raw)
{
    if (raw.size() < WireSize)
        return std::nullopt;
    SlotArray slots;
    for (size_t i = 0; i < Slots; i++)
        slots[i] = {Base::Load<uint16_t>(raw, 8 * i), Base::Load<uint16_t>(raw, 8 * i + 2), Base::Load<uint32_t>(raw, 8 * i + 4)};
    return slots;
}

SlotArray FromInit(const Protocol::Game::FuncNpcInitData* npc)
{
    SlotArray slots;
    // A null npc or a short list leaves the remaining slots at their defaults.
    for (size_t i = 0; npc && i < std::min(Slots, npc->ScriptEffects.size()); i++) {
        const auto& effect = npc->ScriptEffects[i];
        slots[i] = {uint16_t(effect.SingPlace), uint16_t(effect.LinkType), effect.EffectId};
    }
    return slots;
}

Difference Update(uint32_t crid, const SlotArray& incoming)
{
    State& unit = units[crid];
    SlotArray before = std::exchange(unit.Kept, incoming), now = incoming;
    // Slots are matched by Id alone, so a new Place or Link does not restart an effect. From 5, 7
    // to 7, 9 the 7 is blanked on both sides, 5 ends and 9 begins.
    for (Slot& old : before)    // what stays neither ends nor begins
        if (const auto same = std::find_if(now.begin(), now.end(), [&](const Slot& slot) { return slot.Id == old.Id; });
            !old.Empty() && same != now.end())
            old = *same = {};

    Difference difference;
    // Only an id that is in Playing is reported as ended.
    for (const Slot& old : before)
        if (!old.Empty() && unit.Playing.erase(old.Id))
            difference.Del.push_back(old.Id);
    for (const Slot& slot : now)
        if (!slot.Empty() && unit.Playing.insert(slot.Id).second)
            difference.Add.push_back(slot);
    return difference;
}

const std::set<uint32_t>& PlayingOf(uint32_t crid)
{
    // Lets an unknown unit be answered by reference without adding it to the table.
    static const std::set<uint32_t> none;
    const auto unit = units.find(crid);
    return unit == units.end() ? none : unit->second.Playing;
}

void Forget(uint32_t crid) { units.erase(crid); }

void ResetForTests() { units.clear(); }

}

}
