/*
 * Gives an NPC the lasting effect its table row names. Attach begins a tint at once or runs Show,
 * which waits for loading, spawns the effect and records it in Live, where Detach finds it to stop
 * it. Tints don't enter Live, so LiveCount leaves them out.
 */
#include "Presentation/Fx/ZelkNpcBoundFx.h"

#include "Game/Units/ZelkNpc.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxTables.h"
#include "Presentation/Fx/ZelkRenderTint.h"

namespace Zelk::Fx::ZelkNpcBoundFx {

namespace {

std::map<const Game::ZelkNpc*, ZelkFxHeld> Live;    // an NPC leaves it when it is destroyed

// The row is taken by value, as the wait may outlast the table it came from.
Engine::Routine Show(Ref<Game::ZelkNpc> npc, ZelkFxTables::NpcFx row)
{
    while (ZelkFx::Loading(row.effectId))
        co_await Engine::NextFrame();
    // Another Attach may have finished during the wait; its effect must not be overwritten.
    if (Live.contains(npc.Get()))
        co_return;
    const Ref<Node> unit = &npc->MyNode();
    Vec3 offset;
    const Ref<Node> anchor = ZelkFxTables::Anchor(unit, row.place, row.bone, row.root, offset);
    const Ref<ZelkFxEffect> fx = ZelkFx::SpawnPersistent(row.effectId, anchor, row.yaw ? unit : nullptr, offset);
    if (!fx) {
        Missing++;
        co_return;
    }
    fx->autoRestart = true;
    Live[npc.Get()] = fx;
    Attached++;
}

}

void Attach(Game::ZelkNpc& n)
{
    const ZelkFxTables::NpcFx* row = ZelkFxTables::Npc(int32_t(n.excelId));
    if (!row)
        return;
    if (!ZelkRenderTint::IsRender(row->effectId))
        n.Run(Show(&n, *row));
    else if (ZelkRenderTint::Begin(&n.MyNode(), row->effectId, 0) >= 0)
        Attached++;
}

void Detach(Game::ZelkNpc& n)
{
    if (const auto held = Live.extract(&n))
        held.mapped().Stop();
}

int32_t LiveCount() { return int32_t(Live.size()); }

}
