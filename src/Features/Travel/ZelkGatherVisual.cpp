/*
 * Ties the gather module to the scene and to the player's taps. A tap on a box leads to CollectAt,
 * which collects at once within reach and otherwise starts a walk that FollowWalk watches from
 * Update until it arrives, fails or is replaced. Update also breaks off the own gathering when the
 * character moves, then poses the figures and draws the bar. Bind has to succeed before any of
 * this works, so the entry points call it themselves.
 */
#include "Features/Travel/ZelkGatherVisual.h"

#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Time.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/NearSpots.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"

namespace Zelk::World {

using Base::Refusal;
using namespace Engine;
using Systems::ZelkSystems;

namespace {

constexpr float FirstRadius = 1.2f, CloserRadius = 0.9f, RadiusStep = 0.3f, LargestRadius = 1.8f;
constexpr float LongestWalkSeconds = 30;
constexpr const char* LogsAs = "toplama:";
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
    // It is called over and over; returning while a module is bound keeps the listeners from being
    // subscribed twice.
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
    UI::ZelkNotice::Tell(LogsAs, CollectAt(npc.crid));
    return true;
}

Refusal ZelkGatherVisual::CollectAt(uint32_t boxCrid)
{
    Bind();
    const ZelkItemBox* box = Module() ? Module()->Boxes.Find(boxCrid) : nullptr;
    // Bind takes a module only when there is a client, so asking for the module first guards the
    // access to client->Self.
    if (!Module() || !client->Self)
        return "oyunda değil";
    if (!box)
        return "kutu yok";
    if (!box->CanCollect())
        return "kutu açılıyor";
    Game::ZelkRide::GetDown();
    if ((box->Pos() - client->Self->Pos2()).Length() <= ZelkGather::TouchRange) {
        client->Begin(Game::Errand::Gather);
        client->StandStill();    // a step would interrupt it
        return Module()->Collect(boxCrid);
    }
    // A fresh request gets the full time and all tries. Renewed walks from FollowWalk do not pass
    // here and share what is left.
    _walkTries = 0;
    _walkUntil = Time::Now() + LongestWalkSeconds;
    return WalkBeside(*box, FirstRadius);
}

/// To the first place on rings around the box that can be reached, beginning on the character's side.
Refusal ZelkGatherVisual::WalkBeside(const ZelkItemBox& box, float firstRadius)
{
    Game::NearSpots spots(*client, box.Pos());
    // From 1.2 the rings are 1.2, 1.5 and 1.8, all within the touch range of 2. Half a step is
    // added to the limit because the summed floats may land slightly above 1.8.
    for (float radius = firstRadius; radius < LargestRadius + RadiusStep / 2; radius += RadiusStep)
        spots.Ring(radius, Game::NearSpots::Around);
    if (Refusal no = spots.Walk(Game::Errand::Gather))
        return no;
    _walkTo = box.Crid;
    return {};
}

void ZelkGatherVisual::FollowWalk()
{
    // The target is taken out first and set again only while the walk goes on, so each of the
    // returns below ends the following unless it restores it.
    const uint32_t crid = std::exchange(_walkTo, 0);
    const ZelkItemBox* box = Module()->Boxes.Find(crid);
    // Another errand has taken over, and the walk is dropped without a notice.
    if (!client->IsOn(Game::Errand::Gather))
        return;
    if (!box)
        return client->GiveUp(Game::Errand::Gather);
    if (Time::Now() > _walkUntil) {
        client->GiveUp(Game::Errand::Gather);
        UI::ZelkNotice::Tell(LogsAs, {"kutuya 30 sn'de varılamadı", Game::ZelkGameClient::CannotWalkThere});
        return;
    }
    if (client->OnTheWay()) {
        _walkTo = crid;
        return;
    }

    // The character has stopped. Out of reach, another walk is tried with a closer first ring; a
    // walk that starts returns an empty refusal, which counts as false, so the notice appears when
    // the tries are used up or no place can be reached.
    const float distance = (box->Pos() - client->Self->Pos2()).Length();
    if (distance <= ZelkGather::TouchRange)
        UI::ZelkNotice::Tell(LogsAs, Module()->Collect(crid));
    else if (++_walkTries >= MaxWalkTries || WalkBeside(*box, CloserRadius))
        UI::ZelkNotice::Tell(LogsAs, {Base::Format("kutuya varılamadı ({0:0.0} m > {1} m)", distance, ZelkGather::TouchRange),
                                      Game::ZelkGameClient::CannotWalkThere});
}

float ZelkGatherVisual::BarProgress() const
{
    // -1 means no gathering, as opposed to 0 for one whose bar has not begun to fill.
    return Module() && Module()->Current ? Module()->Current->Progress(Systems::ZelkLink::Now()) : -1;
}

void ZelkGatherVisual::Update()
{
    Bind();
    ZelkGather* gather = Module();
    if (!gather || !client)
        return;
    const double now = Systems::ZelkLink::Now();
    if (client->Self) {
        if (_walkTo != 0)
            FollowWalk();
        // This comes before Pose, so that the figure reacts to the interruption in the same frame.
        if (gather->Current && client->Self->Moving() && now - gather->Current->StartedAt > SettlingSeconds)
            gather->Interrupt("hareket");
        // A completed gathering has left Current, so standing up is played from Last. Moving cuts
        // it short, and an interrupted gathering never gets this far, as it is not marked
        // completed.
        const bool standsUp = gather->Last && gather->Last->Completed && !client->Self->Moving();
        SelfCrouch = Pose(*client->Self, standsUp ? gather->Last : gather->Current, now);
    }
    // Entries left in _anim or _crouch keep this going after the last gathering is over. Players
    // without one are posed with null, which lets their figures return to rest.
    if (!gather->Others.empty() || !_anim.empty() || !_crouch.empty()) {
        for (const auto& [crid, other] : client->Others)
            if (const auto collection = gather->Others.find(crid); other)
                Pose(*other, collection == gather->Others.end() ? nullptr : collection->second, now);
        // The own character is not among client->Others and is asked for separately, or its
        // entries would be lost here.
        const auto isGone = [this](const auto& entry) {
            return !client->Others.Has(entry.first) && !(client->Self && client->Self->crid == entry.first);
        };
        std::erase_if(_anim, isGone);
        std::erase_if(_crouch, isGone);
    }
    ShowBar(now);
}

}
