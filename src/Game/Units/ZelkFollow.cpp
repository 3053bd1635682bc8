/*
 * Keeps the player's own character walking after another player by sending it to where that leader
 * stands. Start checks the conditions, begins the Follow errand and sends the first step. Tick
 * then compares the leader's place with LastSpot and sends a new step, leaves things as they are
 * or ends the walk. OnNet ends it too, when the leader is removed or the world is left. They share
 * one state, so there is one leader at a time.
 */
#include "Game/Units/ZelkFollow.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/UnitInView.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"

namespace Zelk::Game {

using Base::Vec2;
using UI::ZelkNoticeOut::T;

namespace {

struct State {
    bool Active = false;
    uint32_t TargetCrid = ZelkFollow::Nobody;
    Vec2 LastSpot;
    int32_t Steps = 0;
    bool Waits = false;    // with his next step, until he sits in the saddle
    Engine::Ref<ZelkGameClient> Client;
    Base::Subscription Watch;    // of the client's events
} state;

void Tell(uint32_t text, std::string_view name, std::string_view rule)
{
    UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Modal, "takip", Base::Replace(T(text), "&name", ZelkTexts::Literal(name)),
                            Base::Format("{0}:{1}", text, rule));
}

bool SelfFlying() { return Items::ZelkInventory::SelfFlying && Items::ZelkInventory::SelfFlying(); }

/// Along the axis on which it is greater.
float Gap(Vec2 a, Vec2 b) { return std::max(std::abs(a.X - b.X), std::abs(a.Y - b.Y)); }

void GotoPos(ZelkGameClient& client, Vec2 place)
{
    if (auto* autoPath = Systems::Running<World::ZelkAutoPath>())
        autoPath->Cancel("takip");
    // Set before the request and kept even if that is refused: the next attempt then waits until
    // the leader has moved 4 from here, instead of coming with each frame.
    state.LastSpot = place;
    // While he mounts, the step is put off. Tick sees the flag and calls again in each frame until
    // he is done, even if the leader stands still.
    state.Waits = ZelkRide::Instance && ZelkRide::Instance->IsMounting;
    if (state.Waits)    // a step would end it
        return;
    if (const Base::Refusal no = client.RequestMoveTo(Errand::Follow, {place.X, client.HeightAt(place.X, place.Y), place.Y}))
        client.AddLog("[takip] yürüme: " + no.Why());    // tried again with every step of the leader
    else
        state.Steps++;
}

void OnNet(const Net::NetEvent& e)
{
    const auto* removed = e.As<Net::ObjRemovedEvent>();
    if (removed && removed->Crid == state.TargetCrid)
        ZelkFollow::Stop("hedef görüşten çıktı");
    else if (e.Is<Net::LeftWorldEvent>())
        ZelkFollow::Stop("dünyadan çıkıldı");
}

}

Base::Event<bool> ZelkFollow::Changed;

bool ZelkFollow::Active() { return state.Active; }

uint32_t ZelkFollow::TargetCrid() { return state.TargetCrid; }

Vec2 ZelkFollow::LastSpot() { return state.LastSpot; }

int32_t ZelkFollow::Steps() { return state.Steps; }

bool ZelkFollow::Start(ZelkGameClient& client, uint32_t crid)
{
    if (!client.Self)
        return false;
    const Engine::Ref<ZelkAvatar> target = UnitInView::Player(client, crid);
    if (!target)
        Tell(NoRouteTextId, T(TargetPlayerTextId), "OM.29");
    else if (SelfFlying())
        Tell(NoRouteTextId, target->displayName, "OM.30");
    else if (target == client.Self)
        Tell(SelfTextId, "", "OM.31");
    else if (Gap(target->Pos2(), client.Self->Pos2()) > StopSize)
        Tell(TooFarTextId, target->displayName, "OM.32");
    else {
        if (state.Client.Get() != &client) {
            state.Client = &client;
            state.Watch = client.NetEventSeen.Subscribe(&OnNet);
        }
        if (auto* const hunt = AutoKill::ZelkAutoKill::Current())
            hunt->Stop().Drop();    // it would lead him away again
        // With Active off, a Stop set off by Begin would do nothing, so a change of leader raises
        // no Changed(false).
        state.Active = false;       // another leader is no end
        client.Begin(Errand::Follow);
        state.TargetCrid = crid;
        state.Active = true;
        Changed.Raise(true);
        GotoPos(client, target->Pos2());
        return true;
    }
    return false;
}

void ZelkFollow::Stop(std::string_view reason)
{
    // Cleared first, so that a second Stop, also one set off by GiveUp below, returns here and
    // Changed is raised once.
    if (!std::exchange(state.Active, false))
        return;
    state.TargetCrid = Nobody;
    if (state.Client) {
        state.Client->GiveUp(Errand::Follow);
        state.Client->AddLog(reason.empty() ? "[takip] durdu" : Base::Format("[takip] durdu: {0}", reason));
    }
    Changed.Raise(false);
}

void ZelkFollow::Tick(ZelkGameClient& client)
{
    if (!state.Active)
        return;
    if (!client.Self)
        return Stop("oyuncu yok");
    // Checked before the messages below: whoever gave another command needs no dialog about a lost
    // leader.
    if (!client.IsOn(Errand::Follow))
        return Stop("başka komut");
    const Engine::Ref<ZelkAvatar> leader = UnitInView::OtherPlayer(client, state.TargetCrid);
    if (!leader) {
        Tell(NoRouteTextId, T(TargetPlayerTextId), "OM.33");
        return Stop("hedef yok");
    }
    if (SelfFlying()) {
        Tell(NoRouteTextId, leader->displayName, "OM.33");
        return Stop("uçuş");
    }
    const Vec2 place = leader->Pos2();
    // Measured from the leader's place at the last step, not from the own character.
    const float dx = std::abs(place.X - state.LastSpot.X), dz = std::abs(place.Y - state.LastSpot.Y);
    if (dx > StopSize || dz > StopSize) {
        Tell(TooFarTextId, leader->displayName, "OM.33");
        return Stop("hedef uzaklaştı");
    }
    // The axes count separately: {5, 0} or {9, 0} brings a new step, {3, 3} none. {9, 9} is a jump
    // and isn't followed. LastSpot then stays, so he waits until the leader is within 8 of it
    // again on one axis, or more than 20 away on one, which ends the walk.
    const bool hasMoved = dx >= MinStep || dz >= MinStep, isJump = dx > MaxStep && dz > MaxStep;
    if ((hasMoved && !isJump) || state.Waits)
        GotoPos(client, place);
}

}
