/*
 * Keeps the NPCs in the world in step with the server's object events. OnNpc moves a known NPC,
 * replaces one whose kind has changed, or spawns a new one and announces it through NpcSpawned.
 * Npcs maps each CRID to a node, and FindNpc gets from there to the ZelkNpc.
 */
#include "Game/Client/ZelkGameClient.h"
#include "Base/Format.h"
#include "Engine/Core/Node.h"
#include "Game/Units/ZelkNpc.h"
#include "Protocol/Game/World/FuncNpcInitData.h"

// NPCs, monsters and pets.
namespace Zelk::Game {

using Base::Format;
using Protocol::Game::FuncNpcInitData;

Engine::Ref<ZelkNpc> ZelkGameClient::FindNpc(uint32_t crid) const
{
    const auto* node = Npcs.Find(crid);
    // An entry may hold an empty reference, which counts as not found.
    return node && *node ? (*node)->Find<ZelkNpc>() : nullptr;
}

void ZelkGameClient::OnNpc(const Net::NpcObjectEvent& event)
{
    constexpr size_t emptyInit = 20;
    const auto& payload = event.Payload;
    if (!event.Init) {
        // Init data of exactly 20 bytes is passed over silently; any other size that couldn't be
        // read is logged.
        if (payload.InitData.size() != emptyInit)
            AddLog(Format("NPC CRID {0} okunamadı: {1}", payload.Crid, event.Error), true);
        return;
    }
    const FuncNpcInitData& init = *event.Init;
    if (const Ref<ZelkNpc> known = FindNpc(payload.Crid)) {
        // The same CRID with another excelId is a different NPC, so its old node goes and a new
        // one is built.
        if (known->excelId == payload.ExcelId) {
            known->SetPos({init.PosX, init.PosZ});
            known->SetDir(init.Dir);
            return;
        }
        known->MyNode().Destroy();
    }
    const Ref<ZelkNpc> npc = SpawnNpc(payload.ExcelId, payload.ActorIdOverride, event.Init);
    npc->crid = payload.Crid;
    npc->MyNode().Name = Format("NPC_{0}_{1}_D1_{2}_D2_{3}", npc->crid, npc->displayName, npc->excelId, npc->artModelId);
    // Entered before the event is raised, so that listeners can already find the NPC by its CRID.
    Npcs.Set(npc->crid, &npc->MyNode());
    NpcSpawned.Raise(*npc);
}

}
