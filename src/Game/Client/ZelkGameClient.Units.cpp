#include "Base/Format.h"
#include "Engine/Core/Node.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkNpc.h"
#include "Protocol/Game/World/MonsterInitData.h"

// NPCs, monsters and pets. Their looks, names and fighting values are not built yet.
namespace Zelk::Game {

using Base::Format;
using Protocol::Game::ErActorType;
using Protocol::Game::FuncNpcInitData;
using Protocol::Game::MonsterInitData;

Engine::Ref<ZelkNpc> ZelkGameClient::FindNpc(uint32_t crid) const
{
    const auto* node = Npcs.Find(crid);
    return node && *node ? (*node)->Find<ZelkNpc>() : nullptr;
}

void ZelkGameClient::OnNpc(const Net::NpcObjectEvent& event)
{
    constexpr size_t emptyInit = 20;
    const auto& payload = event.Payload;
    if (!event.Init) {
        if (payload.InitData.size() != emptyInit)
            AddLog(Format("NPC CRID {0} okunamadı: {1}", payload.Crid, event.Error), true);
        return;
    }
    const FuncNpcInitData& init = *event.Init;
    if (const Ref<ZelkNpc> known = FindNpc(payload.Crid)) {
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
    Npcs.Set(npc->crid, &npc->MyNode());
    NpcSpawned.Raise(*npc);
}

Engine::Ref<ZelkNpc> ZelkGameClient::SpawnNpc(uint32_t excelId, uint32_t art, std::shared_ptr<const FuncNpcInitData> init)
{
    constexpr float slowest = 0.1f;
    const Ref<ZelkNpc> npc = WorldRoot()->AddChild("")->Add<ZelkNpc>();
    npc->excelId = excelId;
    npc->artModelId = art;
    npc->spawnInit = init;
    npc->taskGuard = init->ObjType == ErActorType::TaskGuard;
    if (const auto* monster = dynamic_cast<const MonsterInitData*>(init.get())) {
        npc->isPet = monster->ObjType == ErActorType::SumSysNoHit && monster->HirerCrid != 0xFFFFFFFF;
        npc->isMonster = !npc->isPet;
        npc->hp = npc->maxHp = monster->HP;
        if (monster->RunSpeed > slowest)
            npc->runSpeed = monster->RunSpeed;
        if (monster->WalkSpeed > slowest)
            npc->walkSpeed = monster->WalkSpeed;
    }
    npc->actorType = npc->isMonster ? "MONSTER" : "FUNC_NPC";
    npc->displayName = ZelkTexts::NpcName(excelId);
    const ZelkNpcText* text = ZelkTexts::Npc(excelId);
    npc->title = text ? text->Title : "";
    npc->heightAt = [self = Ref<ZelkGameClient>(this)](float x, float z) { return self ? self->HeightAt(x, z) : 0; };
    npc->SetPos({init->PosX, init->PosZ});
    npc->SetDir(init->Dir);
    return npc;
}

}
