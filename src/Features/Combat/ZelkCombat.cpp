/*
 * Links the fight component to the client, answers questions about the own class and target, and
 * passes server events to their handlers. Wake has to come first: it finds the client and
 * subscribes OnNet, which sends an event down at most one branch. Class queries go through
 * SelfClass and fall back to common constants when there is no own character or catalog entry.
 * OnAttack plays the swings of players and monsters, except an own one that has been played
 * already.
 */
#include "Features/Combat/ZelkCombat.h"

#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkSuicide.h"
#include "Features/Running.h"
#include "Features/Skills/ZelkStateQuery.h"
#include "Game/Client/UnitInView.h"
#include "Presentation/Fx/ZelkHedefHalka.h"
#include "Protocol/Game/Core/Nucl.h"

namespace Zelk::Game {

using Base::Format;

void ZelkCombat::Wake()
{
    FindBeside(*this, client);
    // The event handlers use client without a check, as they are subscribed only when one was
    // found.
    if (client) {
        client->combat = this;
        client->NetEventSeen.Subscribe<&ZelkCombat::OnNet>(this);
    }
    MyNode().Get<Fx::ZelkHedefHalka>()->combat = this;

    const Ref<ZelkCombat> me = this;
    ZelkSuicide::SelfDead = [me] { return me && me->Dead(); };
    ZelkSuicide::SelfIdle = [me] {
        return !me || !(me->Engaged() || (me->client && me->client->Self && me->client->Self->Moving()));
    };
}

// ---- the target

void ZelkCombat::SetTarget(const Ref<ZelkNpc>& npc)
{
    // Null clears the target without a query, and choosing the same one again asks nothing.
    if (std::exchange(target, npc) == npc || !npc)
        return;
    if (auto* query = Systems::Running<Skills::ZelkStateQuery>())
        query->TargetChanged(npc->crid, npc->actorType == "FUNC_NPC");
}

Engine::Ref<Engine::Node> ZelkCombat::TargetOf(uint32_t crid) const
{
    return client ? UnitInView::Find(*client, crid).Node() : nullptr;
}

// ---- the own class

int32_t ZelkCombat::SelfProfession() const { return client && client->Self ? client->Self->profession : 9; }
uint32_t ZelkCombat::SelfCrid() const { return client && client->Self ? client->Self->crid : 0; }

const ZelkClassCatalog::Entry* ZelkCombat::SelfClass() const
{
    return client && client->Self ? ZelkClassCatalog::Get(SelfProfession()) : nullptr;
}

bool ZelkCombat::UsesRangedAttack(int32_t profession)
{
    constexpr int32_t ranged[] = {2, 4, 10, 12, 14};
    return std::ranges::count(ranged, profession) > 0;
}

int32_t ZelkCombat::NormalAttackErid() const
{
    // A list too short for the slot gives -1. Without an own character the profession is 9, which
    // means slot 64.
    const size_t slot = size_t(NormalAttackSlot(SelfProfession()));
    return slot < SkillErids.size() ? SkillErids[slot] : -1;
}

bool ZelkCombat::SkillsKnown() const { return SkillListsReceived > 0 && NormalAttackErid() != -1 && NormalAttackErid() != 0; }

uint32_t ZelkCombat::NormalSkillId() const
{
    // The first id of at least 1 wins: the ranged or close skill, then normalSkill, then the
    // constant. A castSkill of 0 thus falls through to normalSkill.
    if (const auto* entry = SelfClass())
        for (const int32_t id : {UsesRangedAttack(entry->profession) ? entry->castSkill : entry->closeSkill, entry->normalSkill})
            if (id >= 1)
                return uint32_t(id);
    return NormalAttackSkillId;
}

uint32_t ZelkCombat::FirstAttackUnit() const
{
    const auto* entry = SelfClass();
    return entry && !entry->attackUnits.empty() ? uint32_t(entry->attackUnits.front()) : 10;
}

float ZelkCombat::SelfApproachRange() const
{
    const auto* entry = SelfClass();
    // A range of 5 gives 5.8, while one up to 1.01 gives the common 1.8.
    return entry && entry->attackRange > 1.01f ? entry->attackRange + 0.8f : ApproachRange;
}

float ZelkCombat::SelfHitPct() const
{
    const auto* entry = SelfClass();
    return entry && entry->attackCreatePct > 0 ? entry->attackCreatePct : HitMomentPercent;
}

// ---- what the server tells

void ZelkCombat::OnNet(const Net::NetEvent& e)
{
    if (const auto* attack = e.As<Net::AttackEvent>()) {
        OnAttack(*attack);
    } else if (const auto* damage = e.As<Net::DamageEvent>()) {
        OnDamage(*damage);
    } else if (const auto* props = e.As<Net::PropUpdateEvent>()) {
        OnProps(*props);
    } else if (const auto* place = e.As<Net::ObjPosEvent>()) {
        if (place->Nucl == Protocol::Game::Nucl::NUCL_IDLE)
            OnIdle(*place);
    } else if (const auto* turn = e.As<Net::UnitSetDirEvent>()) {
        OnSetDir(*turn);
    } else if (const auto* thrown = e.As<Net::UnitBeatBackEvent>()) {
        BeatBacksSeen++;
        if (const Ref<ZelkNpc> npc = client->FindNpc(thrown->Crid))
            npc->OnBeatBack(thrown->HitType, thrown->BackDir);
    } else if (const auto* death = e.As<Net::DeathEvent>()) {
        OnDeath(*death);
    } else if (const auto* used = e.As<Net::UseErItemEvent>(); used && IsSelf(used->Crid)) {
        _playerRejects = 0;
        Acks++;
    } else if (const auto* refused = e.As<Net::UseItemReturnEvent>()) {
        OnRefused(refused->Erid);
    } else if (const auto* list = e.As<Net::SkillListEvent>()) {
        SkillErids = list->Erid;
        SkillListsReceived++;
        Note(Format("beceri listesi: {0} yuva, normal saldırı yuva {1} ERID 0x{2:X}", SkillErids.size(),
                    NormalAttackSlot(SelfProfession()), NormalAttackErid()));
    } else if (const auto* self = e.As<Net::SelfObjectEvent>()) {
        OnSelf(*self);
    } else if (const auto* data = e.As<Net::PlayerDataEvent>()) {
        OnPlayerData(*data);
    } else if (e.Is<Net::EnterRoomEvent>()) {
        // Units of the room left behind must be neither fought nor kept as the target.
        CancelEngage();
        target = nullptr;
    } else if (e.Is<Net::LeftWorldEvent>()) {
        // Forgetting the experience makes the next world's first total a starting point again
        // instead of a gain, and lets its player data through in OnPlayerData.
        ExpKnown = _dead = _expFromWorld = false;
    }
}

void ZelkCombat::OnAttack(const Net::AttackEvent& e)
{
    if (SkillAttackHook && SkillAttackHook(e))
        return;
    const auto& info = e.Info;
    const UnitInView attacker = UnitInView::Find(*client, e.Crid), victim = UnitInView::Find(*client, info.TargetCrid);
    // Monsters and the own character are aimed at where they stand here; for others the place in
    // the event is used.
    const Vec2 place = victim.Npc || IsSelf(info.TargetCrid) ? victim.Pos2() : Vec2{info.TargetX, info.TargetZ};
    if (IsSelf(e.Crid)) {
        SelfAttackAnims++;
        _lastSelfAnim = Engine::Time::Now();
        // The own swing is already on screen, so its report must not start it again. The exchange
        // clears the flag whatever the rest says, so one pending flag swallows at most one report;
        // one with another unit id or one that comes late still plays.
        if (std::exchange(_reportPending, false) && info.SkillUnitId == FirstAttackUnit() && HasJustSwung())
            return;
    }
    if (attacker.Avatar)
        return PlayAttack(*attacker.Avatar, info.SkillUnitId, place, info.TargetCrid);
    if (!attacker.Npc)
        return;

    constexpr float largestDrift = 1;
    const Vec2 stands{info.AttackerX, info.AttackerZ};
    // A monster 1.5 away from the reported place is moved there before it swings, while a drift of
    // 0.7 is left alone. An infinite distance comes from unusable coordinates and moves nothing.
    if (const float drift = (attacker.Pos2() - stands).Length(); drift > largestDrift && std::isfinite(drift))
        attacker.Npc->SetPos(stands);
    attacker.Npc->PlayAttack(info.SkillUnitId, place, info.TargetCrid);
    MonsterSwings += IsSelf(info.TargetCrid);
}

void ZelkCombat::OnSetDir(const Net::UnitSetDirEvent& e)
{
    if (!std::isfinite(e.Dir))
        return;
    const UnitInView unit = UnitInView::Find(*client, e.Crid);
    if (unit.Npc)
        unit.Npc->SetDir(e.Dir);
    else if (unit.Avatar)
        unit.Avatar->SetDir(e.Dir);
}

}
