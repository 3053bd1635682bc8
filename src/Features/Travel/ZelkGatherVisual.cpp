#include "Features/Travel/ZelkGatherVisual.h"

#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Time.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/NearSpots.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"

namespace Zelk::World {

using namespace Engine;
using Systems::ZelkSystems;

namespace {

constexpr float FirstRadius = 1.2f, CloserRadius = 0.9f, RadiusStep = 0.3f, LargestRadius = 1.8f;
constexpr float LongestWalkSeconds = 30;
constexpr float SettlingSeconds = 0.1f;    // the last of a walk may still be made when a collection starts

}

void ZelkGatherVisual::Wake()
{
    if (!client)
        client = FindAny<Game::ZelkGameClient>();
}

ZelkGather* ZelkGatherVisual::Module() const { return _systems ? _systems->Gather() : nullptr; }

void ZelkGatherVisual::Bind()
{
    if (Module() || !client || !ZelkSystems::Instance || !ZelkSystems::Instance->Gather())
        return;
    _systems = ZelkSystems::Instance;
    Module()->BoxAppeared.Subscribe<&ZelkGatherVisual::Show>(this);
    Module()->BoxChanged.Subscribe<&ZelkGatherVisual::Restyle>(this);
    Module()->BoxRemoved.Subscribe<&ZelkGatherVisual::Remove>(this);
    client->npcTapHandler = [self = Ref<ZelkGatherVisual>(this)](Game::ZelkNpc& npc) { return self && self->OnTap(npc); };
}

bool ZelkGatherVisual::OnTap(Game::ZelkNpc& npc)
{
    Bind();
    if (!Module() || !Module()->Boxes.Has(npc.crid))
        return false;
    if (std::string why; !CollectAt(npc.crid, why))
        client->AddLog("toplama: " + why);
    return true;
}

bool ZelkGatherVisual::CollectAt(uint32_t boxCrid, std::string& why)
{
    Bind();
    const ZelkItemBox* box = Module() ? Module()->Boxes.Find(boxCrid) : nullptr;
    why = !Module() || !client->Self ? "oyunda değil" : !box ? "kutu yok" : !box->CanCollect() ? "kutu açılıyor" : "";
    if (!why.empty())
        return false;
    if (std::string ignored; Game::ZelkRide::Instance && Game::ZelkRide::Instance->IsRiding())
        Game::ZelkRide::Instance->Dismount(ignored);
    if ((box->Pos() - client->Self->Pos2()).Length() <= ZelkGather::TouchRange)
        return Module()->Collect(boxCrid, why);
    _walkTries = 0;
    _walkUntil = Time::Now() + LongestWalkSeconds;
    return WalkBeside(*box, FirstRadius, why);
}

/// To the first place on rings around the box that can be reached, beginning on the character's side.
bool ZelkGatherVisual::WalkBeside(const ZelkItemBox& box, float firstRadius, std::string& why)
{
    why.clear();
    Game::NearSpots spots(*client, box.Pos());
    for (float radius = firstRadius; radius < LargestRadius + RadiusStep / 2; radius += RadiusStep)
        spots.Ring(radius, Game::NearSpots::Around);
    if (spots.Walk(why)) {
        _walkTo = box.Crid;
        _walkOrder = client->MoveOrders;
        return true;
    }
    if (why.empty())
        why = "kutuya yol yok";
    return false;
}

void ZelkGatherVisual::FollowWalk()
{
    const uint32_t crid = std::exchange(_walkTo, 0);
    const ZelkItemBox* box = Module()->Boxes.Find(crid);
    if (client->MoveOrders != _walkOrder || !box)
        return;
    if (Time::Now() > _walkUntil)
        return client->AddLog("toplama: kutuya 30 sn'de varılamadı");
    if (client->Self->Moving()) {
        _walkTo = crid;
        return;
    }

    std::string why;
    if (const float distance = (box->Pos() - client->Self->Pos2()).Length(); distance <= ZelkGather::TouchRange) {
        if (!Module()->Collect(crid, why))
            client->AddLog("toplama: " + why);
    } else if (++_walkTries >= MaxWalkTries || !WalkBeside(*box, CloserRadius, why)) {
        client->AddLog(Base::Format("toplama: kutuya varılamadı ({0:0.0} m > {1} m)", distance, ZelkGather::TouchRange));
    }
}

float ZelkGatherVisual::BarProgress() const
{
    return Module() && Module()->Current ? Module()->Current->Progress(Systems::ZelkLink::Now()) : -1;
}

void ZelkGatherVisual::Update()
{
    Bind();
    ZelkGather* gather = Module();
    if (!gather || !client)
        return;
    const float now = Systems::ZelkLink::Now();
    if (client->Self) {
        if (_walkTo != 0)
            FollowWalk();
        if (gather->Current && client->Self->Moving() && now - gather->Current->StartedAt > SettlingSeconds)
            gather->Interrupt("hareket");
        const bool standsUp = gather->Last && gather->Last->Completed && !client->Self->Moving();
        SelfCrouch = Pose(*client->Self, standsUp ? gather->Last : gather->Current, now);
    }
    if (!gather->Others.empty() || !_anim.empty() || !_crouch.empty()) {
        for (const auto& [crid, other] : client->Others)
            if (const auto collection = gather->Others.find(crid); other)
                Pose(*other, collection == gather->Others.end() ? nullptr : collection->second, now);
        const auto isGone = [this](const auto& entry) {
            return !client->Others.Has(entry.first) && !(client->Self && client->Self->crid == entry.first);
        };
        std::erase_if(_anim, isGone);
        std::erase_if(_crouch, isGone);
    }
    ShowBar(now);
}

}
