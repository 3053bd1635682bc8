/*
 * Starts and ends the effects and tints of one state on its unit. StartFx goes through the rows of
 * ZelkFxTables or, where there are none, leaves it to StartOwnFx. What was started is kept in the
 * state itself, effects as references and tints as ids, so that StopFx can end all of it later.
 */
#include "Features/Skills/ZelkSkillStates.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxEffect.h"
#include "Presentation/Fx/ZelkFxTables.h"
#include "Presentation/Fx/ZelkRenderTint.h"

// What a state looks like on its unit.
namespace Zelk::Skills {

using namespace Fx;

/// `userOnly`: the state is there already, and has just turned out to be the unit's own doing.
void ZelkSkillStates::StartFx(ZelkActiveState& state, bool userOnly)
{
    const Ref<Node> unit = stateFx ? UnitTransform(state.Crid) : nullptr;
    if (!unit)
        return;
    const auto* rows = ZelkFxTables::State(state.StateId);
    if (!rows || rows->empty()) {
        // Only on the first start: a later call for the user's rows would spawn these effects a
        // second time.
        if (!userOnly)
            StartOwnFx(state, unit);
        return;
    }

    // Read before the loop, since the first user row sets UserFxStarted and would shut out further
    // user rows of the same state.
    const bool userDone = state.UserFxStarted;
    for (const ZelkFxTables::StateFx& row : *rows) {
        // User rows play until one has started in an earlier call; the others play only when the
        // state is new.
        if (!ZelkFxTables::StatePlays(row, state.SelfApplied) || (row.user ? userDone : userOnly))
            continue;
        if (!ZelkRenderTint::IsRender(row.effectId)) {
            Vec3 offset;
            const Ref<Node> anchor = ZelkFxTables::Anchor(unit, row.place, row.bone, row.root, offset);
            const Ref<ZelkFxEffect> effect = ZelkFx::SpawnPersistent(row.effectId, anchor, row.yaw ? unit : nullptr, offset);
            StateFxMissing += !effect;
            AddStateFx(state, effect, row.user);
        } else if (const int32_t tint = ZelkRenderTint::Begin(unit, row.effectId, -1); tint >= 0) {
            state.Tints.push_back(tint);
            state.Tinted = unit;
            state.UserFxStarted |= row.user;
            StateFxSpawned++;
        }
    }
}

/// Those that the state's own row names, for a state that the tables of effects don't know.
void ZelkSkillStates::StartOwnFx(ZelkActiveState& state, const Ref<Node>& unit)
{
    if (const ZelkStateRow* row = state.Def())
        for (const ZelkStateFx& fx : row->fx)
            if (fx.role == "beUser" && fx.effectId >= 0)
                AddStateFx(state, ZelkFx::SpawnPersistent(fx.effectId, ZelkFx::BoneOf(unit, fx.bone), unit, {}), false);
}

void ZelkSkillStates::AddStateFx(ZelkActiveState& state, const Ref<ZelkFxEffect>& effect, bool user)
{
    if (!effect)
        return;
    effect->autoRestart = true;
    state.Fx.push_back(effect);
    state.UserFxStarted |= user;
    StateFxSpawned++;
}

void ZelkSkillStates::StopFx(ZelkActiveState& state) const
{
    // The list is emptied as it is taken, so a second call finds nothing left to stop.
    for (const Ref<ZelkFxEffect>& effect : std::exchange(state.Fx, {}))
        if (effect) {
            effect->autoRestart = false;
            if (effect->Playing())
                effect->Stop();
        }
    for (const int32_t tint : std::exchange(state.Tints, {}))
        ZelkRenderTint::End(state.Tinted, tint);
}

}
