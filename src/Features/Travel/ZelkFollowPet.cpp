/*
 * Keeps the pets that players wear, keyed by their own CRID, and moves them behind their owners.
 * Spawned units come in through OnSpawned and RegisterPet, while OnNet takes the server's word on
 * modes, following, speeds and removal. Update then drives the pets whose returning flag is set. A
 * pet's visibility is worked out from its owner's mode whenever either becomes known, so the mode
 * may arrive before or after the pet.
 */
#include "Features/Travel/ZelkFollowPet.h"

#include "Base/Regex.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Time.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "Game/Client/UnitInView.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/World/RideMessages.h"
#include "Protocol/Game/World/SoldierInitData.h"

#include <numbers>

namespace Zelk::Game {

using namespace Engine;
using namespace Protocol::Game;
using Base::Format;
using Base::Refusal;
using Ui::Markup;

namespace {

constexpr float ModeEverySeconds = 5;
constexpr float SlowestSpeed = 0.1f;

Markup NameOf(const ZelkNpc& pet, const std::string& hostName)
{
    // The ten-digit form is tried before the three-digit one, so "&1234567890Rex" becomes "Rex"
    // and leaves no digits behind. The pet's stored displayName is not changed.
    static const Base::Regex textCode(R"(&(\d{10}|\d{3}))");
    const ZelkK7Logic::PkConfig& rules = ZelkK7Logic::Pk();
    const Color color = rules.Loaded() ? rules.followPet : Color{1, 0.898f, 0.412f};
    const std::string cleaned = textCode.Replace(pet.displayName, "");
    const Markup name = Markup("<color=#{0}>{1}</color>").With(Markup::Hex(color), Base::Trim(cleaned));
    return hostName.empty() ? name : name + Markup("\n<size=85%><color=#FFFFFF>{0}</color></size>").With("<" + hostName + ">");
}

}

void ZelkFollowPet::Start()
{
    // A client set beforehand is kept. If none is found either, nothing is subscribed and spawned
    // units don't become pets by themselves.
    if (!client)
        client = FindAny<ZelkGameClient>();
    if (!client)
        return;
    client->NetEventSeen.Subscribe<&ZelkFollowPet::OnNet>(this);
    client->NpcSpawned.Subscribe<&ZelkFollowPet::OnSpawned>(this);
}

bool ZelkFollowPet::IsSelf(uint32_t crid) const { return client && client->Self && client->Self->crid == crid; }

// ---- who is seen

uint8_t ZelkFollowPet::ModeOf(uint32_t player) const { return _modes.contains(player) ? _modes.at(player) : Hidden; }
uint8_t ZelkFollowPet::SelfMode() const { return client && client->Self ? ModeOf(client->Self->crid) : Hidden; }
// Asked at 100 s, the mode can be asked for again from 105 s.
bool ZelkFollowPet::ModeToggleEnabled() const { return Time::Now() - _modeAskedAt >= ModeEverySeconds; }

Refusal ZelkFollowPet::SetMode(int32_t mode)
{
    if (!client || client->Phase != Net::NetPhase::InWorld)
        return "oyunda değil";
    if (!ModeToggleEnabled())
        return "çok sık (5 sn)";
    // Set after both checks, so a refused request doesn't prolong the wait.
    _modeAskedAt = Time::Now();
    // Any value other than Shown goes out as Hidden. The local mode stays as it is until an event
    // from the server reaches SetModeOf.
    client->SendNet(Net::CmdFollowPetMode{.Mode = mode == Shown ? Shown : Hidden});
    Note(Format("4788 gösterme kipi {0}", mode));
    return {};
}

void ZelkFollowPet::SetModeOf(uint32_t player, uint8_t mode, std::string_view source)
{
    // This has to be known before the mode is written. The first word about a player is news even
    // when it says Hidden, which is also what ModeOf gives for an unknown player.
    const bool isNews = !_modes.contains(player) || _modes[player] != mode;
    _modes[player] = mode;
    if (isNews) {
        Note(Format("{0} gösterme kipi {1} ({2})", IsSelf(player) ? "kendi" : Format("CRID {0}", player), int(mode), source));
        // Listeners already read the new mode from ModeOf, but the renderers follow only
        // afterwards, in ShowWith.
        ModeChanged.Raise(player, mode);
    }
    ShowWith(player);
}

bool ZelkFollowPet::IsVisible(const PetInfo& p) const { return p.npc && ModeOf(p.owner) == Shown; }

void ZelkFollowPet::ShowWith(uint32_t owner) const
{
    for (const auto& [crid, pet] : Pets)
        if (pet.owner == owner)
            ApplyVisibility(pet);
}

void ZelkFollowPet::ApplyVisibility(const PetInfo& p) const
{
    if (p.npc)
        for (const Ref<Renderer>& renderer : p.npc->MyNode().All<Renderer>(true))
            renderer->SetEnabled(IsVisible(p));
}

// ---- pets

const ZelkFollowPet::PetInfo* ZelkFollowPet::PetOf(uint32_t owner) const
{
    // Pets are keyed by pet, so this walks the map and gives the owner's first one. The pointer
    // leads into Pets and must not be kept across a change to it.
    for (const auto& [crid, pet] : Pets)
        if (pet.owner == owner)
            return &pet;
    return nullptr;
}

const ZelkFollowPet::PetInfo* ZelkFollowPet::SelfPet() const
{
    return client && client->Self ? PetOf(client->Self->crid) : nullptr;
}

int32_t ZelkFollowPet::PetEquipped() const
{
    const auto& inventory = Items::ZelkInventory::Instance;
    const auto item = inventory ? inventory->Equipped(ZelkK7Logic::PetDressPos) : nullptr;
    return item ? item->ExcelId : -1;
}

void ZelkFollowPet::OnSpawned(ZelkNpc& npc)
{
    const auto* init = dynamic_cast<const MonsterInitData*>(npc.spawnInit.get());
    // The cast gives null for other kinds of units and for missing data. An HirerCrid of
    // 0xFFFFFFFF stands for no owner, and a hired unit of another ObjType is left as it is.
    if (init && init->HirerCrid != 0xFFFFFFFF && init->ObjType == ErActorType::SumSysNoHit)
        RegisterPet(npc, init->HirerCrid, init->HostName);
}

void ZelkFollowPet::RegisterPet(ZelkNpc& npc, uint32_t owner, const std::string& hostName)
{
    npc.isPet = true;
    npc.isMonster = false;
    // Registering the same CRID again replaces the entry, with its counters and returning flag
    // back at their defaults.
    const PetInfo& pet = Pets[npc.crid] = {.crid = npc.crid, .owner = owner, .npc = &npc, .hostName = hostName};
    if (npc.label && npc.label->text) {
        npc.label->text->SetText(NameOf(npc, hostName));
        // The label's former rule is captured and still has to agree. Owner's mode is looked up at
        // each call, so a later change needs no new rule; once this component is gone the label
        // stays hidden.
        npc.label->visibleRule = [self = Ref<ZelkFollowPet>(this), owner, usual = npc.label->visibleRule] {
            return self && self->ModeOf(owner) == Shown && (!usual || usual());
        };
    }
    for (const Ref<Collider>& collider : npc.MyNode().All<Collider>(true))
        collider->SetEnabled(false);
    ApplyVisibility(pet);
    // Renderers that arrive with a late model have not been through the call above, so visibility
    // is applied again then, with the mode of that moment. The pet is passed as a copy because its
    // entry in Pets may be gone by that time, and the lambda captures nothing because its
    // coroutine outlives it.
    if (npc.modelPending)
        Run([](Ref<ZelkFollowPet> self, PetInfo late) -> Routine {    // a hidden pet must not appear with its model
            co_await Until([model = late.npc] { return !model || !model->modelPending; });
            self->ApplyVisibility(late);
        }(this, pet));
    Note(Format("evcil göründü: CRID {0} '{1}' (D1 {2}, model {3}) sahip {4} '{5}'", npc.crid, npc.displayName, npc.excelId,
                npc.hasModel ? npc.figure : "yok", owner, hostName));
    PetAppeared.Raise(pet);
}

void ZelkFollowPet::Update()
{
    // Pets told to idle are skipped and stay where OnFollow stopped them.
    if (client)
        for (const auto& [crid, pet] : Pets)
            if (pet.npc && pet.returning)
                Follow(pet);
}

/// A jump over a long way is the server's business.
void ZelkFollowPet::Follow(const PetInfo& p) const
{
    const Ref<ZelkAvatar> owner = UnitInView::Player(*client, p.owner);
    if (!owner)
        return;
    ZelkNpc& pet = *p.npc;
    // Close enough to the owner, a moving pet is stopped where it is instead of finishing its way.
    if (ZelkK7Logic::Decide(pet.Pos2(), owner->Pos2()) == ZelkK7Logic::PetStep::Idle) {
        if (pet.Moving())
            pet.StopAt(pet.Pos2());
        return;
    }
    const Vec2 place = ZelkK7Logic::PetSlot(owner->Pos2(), owner->DirDeg() * std::numbers::pi_v<float> / 180);
    // A new move is ordered when the pet stands or its goal is more than 1 away from the wanted
    // place. An owner who shifts by 0.5 therefore doesn't restart the move each frame.
    if (!pet.Moving() || (pet.Target() - place).Length() > 1)
        pet.MoveFromTo(pet.Pos2(), place, /*running*/ true);
}

// ---- the server

void ZelkFollowPet::OnNet(const Net::NetEvent& e)
{
    // An answer marked Requery leaves the mode alone. The branches below exclude one another, and
    // those with a second condition let events about units that aren't pets fall through.
    if (const auto* self = e.As<Net::SelfObjectEvent>(); self && self->Init && !self->Requery) {
        SetModeOf(self->Crid, self->Init->FollowPetMode, "CREATE_OBJ (kendisi)");
    } else if (const auto* player = e.As<Net::PlayerObjectEvent>(); player && player->Init) {
        SetModeOf(player->Crid, player->Init->FollowPetMode, "CREATE_OBJ");
    } else if (const auto* mode = e.As<Net::FollowPetModeEvent>()) {
        ModeMessages++;
        SetModeOf(mode->PlayerCrid, mode->Mode, "NUCL_FOLLOWPET_MODE");
    } else if (const auto* follow = e.As<Net::PetFollowEvent>()) {
        OnFollow(*follow);
    } else if (const auto* pos = e.As<Net::ObjPosEvent>(); pos && pos->Nucl == Nucl::NUCL_SETPOS && Pets.Has(pos->Crid)) {
        Teleports++;
        Note(Format("evcil {0} ışınlandı (SETPOS {1:F1}, {2:F1})", pos->Crid, pos->X, pos->Z));
    } else if (const auto* properties = e.As<Net::PropUpdateEvent>()) {
        OnProperties(*properties);
    } else if (const auto* removed = e.As<Net::ObjRemovedEvent>(); removed && Pets.Remove(removed->Crid)) {
        Note(Format("evcil {0} kaldırıldı", removed->Crid));
        PetRemoved.Raise(removed->Crid);
    } else if (e.Is<Net::EnterRoomEvent>()) {
        // Entering a room drops the pets but keeps the modes, which belong to players; leaving the
        // world drops both. Neither raises PetRemoved, unlike a removal by the server.
        Pets.Clear();
    } else if (e.Is<Net::LeftWorldEvent>()) {
        ForgetAll();
    }
}

void ZelkFollowPet::ForgetAll()
{
    Pets.Clear();
    _modes.clear();
}

void ZelkFollowPet::OnFollow(const Net::PetFollowEvent& e)
{
    PetInfo* pet = Pets.Find(e.PetCrid);
    if (!pet)
        return;
    // From here Update moves the pet, or leaves it alone. The totals count messages for known
    // pets, and each pet keeps its own share.
    pet->returning = e.ReturnHost;
    pet->lastFollowAt = Time::Now();
    (e.ReturnHost ? FollowOn : FollowOff)++;
    (e.ReturnHost ? pet->follows : pet->idles)++;
    // Update no longer steers this pet, so without the stop it would go on to its last goal.
    if (!e.ReturnHost && pet->npc)
        pet->npc->StopAt(pet->npc->Pos2());
}

void ZelkFollowPet::OnProperties(const Net::PropUpdateEvent& e)
{
    const PetInfo* pet = Pets.Find(e.Crid);
    if (!pet || !pet->npc)
        return;
    // A speed is taken over only if it can be read, is finite and exceeds SlowestSpeed; otherwise
    // the old one stays. A speed of 0 would leave the pet unable to follow.
    const auto take = [&](uint16_t id, float& into) {
        float speed = 0, quotiety = 0;
        const Net::PropValue* value = e.TryGet(id);
        if (value && ZelkK7Logic::TrySpeed(value->Raw, speed, quotiety) && speed > SlowestSpeed && std::isfinite(speed))
            into = speed;
    };
    take(RideNupl::RUNSPEED, pet->npc->runSpeed);
    take(RideNupl::WALKSPEED, pet->npc->walkSpeed);
}

}
