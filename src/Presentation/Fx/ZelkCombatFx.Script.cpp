/*
 * Keeps the effects that scripts put on units in step with what the server sends. OnScriptNet
 * passes the slots to ScriptApply, which stops what has gone and puts what is new into
 * `_scriptPending`. From there ScriptPlacePending fastens each effect once its unit and its assets
 * are there, and ScriptTick tries again for those still waiting. `_scriptFx` holds what plays, by
 * CRID and effect, and `_scriptGo` the last known node of each unit.
 */
#include "Presentation/Fx/ZelkCombatFx.h"
#include "Base/Listed.h"
#include "Formats/Effects/GraphicEffectRef.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "Net/NetEvent.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxFollow.h"

namespace Zelk::Fx {

namespace Script = Game::ZelkScriptEffects;
namespace SingPlace = Formats::Effects::SingPlace;

void ZelkCombatFx::OnScriptNet(const Net::NetEvent& e)
{
    if (const auto* created = e.As<Net::NpcObjectEvent>()) {
        // An earlier unit may have had the same CRID; its slots must be forgotten first, or the
        // new ones would be compared with them.
        ScriptDrop(created->Payload.Crid);
        if (created->Init && !created->Init->ScriptEffects.empty())
            ScriptApply(created->Payload.Crid, Script::FromInit(created->Init.get()));
    } else if (const auto* update = e.As<Net::PropUpdateEvent>()) {
        const Net::PropValue* value = update->TryGet(Script::NuplScriptPlusEffect);
        if (const auto slots = value ? Script::Parse(value->Raw) : std::nullopt)
            ScriptApply(update->Crid, *slots);
    } else if (const auto* removed = e.As<Net::ObjRemovedEvent>(); removed && !_scriptGo.contains(removed->Crid)) {
        ScriptDrop(removed->Crid);
    }
}

void ZelkCombatFx::ScriptApply(uint32_t crid, const Script::SlotArray& slots)
{
    const Script::Difference change = Script::Update(crid, slots);
    for (const uint32_t id : change.Del) {
        // An effect to be removed may still be waiting or may already play, so both places are
        // cleared.
        std::erase_if(_scriptPending, [&](const auto& each) { return each.first == crid && each.second.Id == id; });
        if (const auto held = _scriptFx[crid].extract(id))
            held.mapped().Stop();
    }
    for (const Slot& slot : change.Add)
        _scriptPending.emplace_back(crid, slot);
    if (!change.Add.empty() || !change.Del.empty())
        Note(Base::Format("betik efekti CRID {0}: +[{1}] −[{2}]", crid, Base::Listed(change.Add, &Slot::ToString, ","),
                          Base::Listed(change.Del, {}, ",")));
    ScriptPlacePending();
}

void ZelkCombatFx::ScriptPlacePending()
{
    // Backwards, so that erasing an entry does not shift those still to be visited.
    for (size_t i = _scriptPending.size(); i-- > 0;) {
        // A copy, because the entry is erased before its values are used.
        const auto [crid, slot] = _scriptPending[i];
        const Ref<Node> unit = ScriptUnit(crid);
        const Ref<Game::ZelkNpc> npc = unit ? unit->Find<Game::ZelkNpc>() : nullptr;
        // The anchor is found by the name of a bone, so an NPC has to have its model first.
        if (!unit || ZelkFx::Loading(int32_t(slot.Id)) || (npc && !npc->hasModel))
            continue;
        _scriptPending.erase(_scriptPending.begin() + ptrdiff_t(i));
        ScriptPlace(crid, unit, slot);
    }
}

void ZelkCombatFx::ScriptPlace(uint32_t crid, const Ref<Node>& unit, const Slot& slot)
{
    Vec3 offset;
    const Ref<Node> anchor =
        ZelkFxTables::Anchor(unit, SingPlace::Name(slot.Place), SingPlace::Bone(slot.Place).value_or("Bip01"),
                             SingPlace::IsRootRelative(slot.Place), offset);
    const Ref<ZelkFxEffect> fx = ZelkFx::SpawnPersistent(int32_t(slot.Id), anchor, nullptr, offset);
    // The slot has left the waiting list by now, so a missing effect is counted once and not tried
    // on every tick.
    if (!fx) {
        ScriptFxMissing++;
        return Note(Base::Format("betik efekti {0} yok (katalogda değil)", slot.Id));
    }
    fx->autoRestart = true;
    if (!Follows(ZelkFxLink(slot.Link)))
        fx->MyNode().Find<ZelkFxFollow>()->target = nullptr;
    std::exchange(_scriptFx[crid][slot.Id], fx).Stop();    // one that was there would play for good
    ScriptFxAttached++;
}

Ref<Node> ZelkCombatFx::ScriptUnit(uint32_t crid)
{
    // A living NPC also renews the known node, which is what remains to answer with once the
    // client no longer lists it.
    if (const Ref<Node>* npc = client ? client->Npcs.Find(crid) : nullptr; npc && *npc)
        return _scriptGo[crid] = *npc;
    const auto known = _scriptGo.find(crid);    // it may lie dying
    return known == _scriptGo.end() ? nullptr : known->second;
}

void ZelkCombatFx::ScriptDrop(uint32_t crid)
{
    _scriptGo.erase(crid);
    std::erase_if(_scriptPending, [&](const auto& each) { return each.first == crid; });
    if (const auto effects = _scriptFx.extract(crid))
        for (const auto& [id, held] : effects.mapped())
            held.Stop();
    // After this, the next slots for the same CRID count as new in full.
    Script::Forget(crid);
}

void ZelkCombatFx::ScriptTick()
{
    ScriptPlacePending();
    for (auto next = _scriptGo.begin(); next != _scriptGo.end();)
        if (const auto each = next++; !each->second)
            ScriptDrop(each->first);
}

}
