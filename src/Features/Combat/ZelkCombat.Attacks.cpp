/*
 * Carries the normal attack on a monster or a player from the order to its end. Attack and
 * AttackPlayer set one of _engage and _engagePlayer and clear the other, BeginToFight makes the
 * first try, and Update makes further ones when the swing is over. A try swings, plans a walk into
 * reach, or waits. Swing sends the use of the skill and sets the time at which Update sends the
 * hit. The fight lasts while the client is on Errand::Attack; without that errand Update cancels
 * it.
 */
#include "Features/Combat/ZelkCombat.h"
#include "Engine/Core/Time.h"
#include "Features/Skills/ZelkSkillFx.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/NearSpots.h"
#include "Game/Client/UnitInView.h"

// The normal attack: into reach, a swing, its hit, and the next swing.
namespace Zelk::Game {

using Base::Format;
using Base::Refusal;
namespace Time = Engine::Time;

namespace {

constexpr float WalkPlanGap = 0.5f;
constexpr float InsideReach = 0.5f;    // how much nearer than it must a character goes
constexpr float CloseRings[] = {1.2f, 1.45f, 1.7f};

bool HasMovingReach(const UnitInView& victim, const ZelkAvatar& self)
{
    const float yaw = victim.Npc ? victim.Node()->WorldRotation().Yaw() : victim.Avatar->DirDeg();
    return ZelkCombat::AddsMovingReach(victim.Moving(), self.Moving(), yaw, self.DirDeg());
}

}

// ---- reach

bool ZelkCombat::KeepsDistance(const ZelkClassCatalog::Entry* entry)
{
    // True only with an entry, so TryEngage may read entry->attackRange behind it without another
    // check.
    return entry && ClientAttackDistance(entry->attackRange) >= FarAttackDistance;
}

bool ZelkCombat::AddsMovingReach(bool targetMoving, bool selfMoving, float targetYaw, float selfYaw)
{
    constexpr float nearlyOpposite = 11.25f;
    // remainder folds the difference into -180 to 180, so the turn past 360 doesn't matter. Yaws
    // 350 and 175 differ by 175, which is 5 short of opposite, and count; 10 and 0 don't. A
    // standing attacker gets the extra whenever the target moves.
    return targetMoving && (!selfMoving || 180 - std::abs(std::remainder(selfYaw - targetYaw, 360.0f)) < nearlyOpposite);
}

std::optional<Base::Vec2> ZelkCombat::KeepDistancePoint(Vec2 self, Vec2 target, float range, bool addMovingReach)
{
    const float reach = ClientAttackDistance(range), distance = (self - target).Length();
    if (distance <= reach + (addMovingReach ? MovingTargetExtra : 0))
        return std::nullopt;
    // The walk goes further in than the test asks: with reach 8 and a distance of 10 the point
    // lies 7.5 from the target, on the line between the two. The distance is above the reach here,
    // so the division doesn't meet zero.
    return target + (self - target) * ((reach - InsideReach) / distance);
}

float ZelkCombat::PlayerReach(float range, bool movingExtra)
{
    return ClientAttackDistance(range) + 0.8f + (movingExtra ? MovingTargetExtra : 0);
}

// ---- beginning and end

Refusal ZelkCombat::WhyNoAttack() const
{
    if (!SkillsKnown())
        return Format("beceri listesi gelmedi (yuva {0} boş)", NormalAttackSlot(SelfProfession()));
    if (!client || !client->Self || !client->SelfReady)
        return "oyunda değil";
    return {};
}

Refusal ZelkCombat::Attack(const Ref<ZelkNpc>& monster, int32_t erid, uint32_t skillId)
{
    if (!monster || !monster->isMonster)
        return "canavar değil";
    if (_dead || monster->dead)
        return Refusal::Told(_dead ? "ölü" : "canavar ölü");
    if (Refusal no = WhyNoAttack())
        return no;
    // -1 stands for the normal attack. TryEngage uses skillId only beside an erid of its own.
    _engageErid = erid >= 1 ? erid : -1;
    _engageSkill = skillId;
    SetTarget(monster);
    // A repeated order on the same monster leaves the swing under way alone; a new victim ends the
    // wait for it.
    if (std::exchange(_engage, monster) != monster)
        _attacking = false;
    _engagePlayer = nullptr;
    _chasesPlayer = false;
    BeginToFight();
    return {};
}

Refusal ZelkCombat::AttackPlayer(const Ref<ZelkAvatar>& player)
{
    if (!player)
        return "oyuncu yok";
    if (_dead || player->Dead())
        return Refusal::Told(_dead ? "ölü" : "hedef ölü");
    if (Refusal no = WhyNoAttack())
        return no;
    if (std::exchange(_engagePlayer, player) != player) {
        _attacking = false;
        _playerRejects = 0;
    }
    _chasesPlayer = true;
    // Kept apart from the avatar, for the note in StopPlayer.
    _chasedName = player->displayName;
    // Has to be empty before BeginToFight, which takes the monster whenever _engage is set.
    _engage = nullptr;
    BeginToFight();
    return {};
}

/// He doesn't walk on to where he was going, even when the first blow has to wait.
void ZelkCombat::BeginToFight()
{
    // Lets the first walk be planned at once, whatever an earlier fight has left here.
    _nextPath = 0;
    client->Begin(Errand::Attack);
    const int32_t orders = client->MoveOrders;
    // Doesn't ask SwingIsOver, but CommonCooldown still holds back a swing. If MoveOrders is the
    // same afterwards, the try has ordered no walk, and he is stopped.
    _engage ? TryEngage() : TryEngagePlayer();
    if (client->MoveOrders == orders)
        client->StandStill();
}

void ZelkCombat::CancelEngage()
{
    _engage = nullptr;
    _engagePlayer = nullptr;
    _chasesPlayer = false;
    // Also drops a hit that is still due, so a swing cancelled before its hit time sends none.
    ServerIdle();
    if (client)
        client->GiveUp(Errand::Attack);
}

bool ZelkCombat::Engaged() const { return (_engage || _engagePlayer) && client && client->IsOn(Errand::Attack); }

void ZelkCombat::ServerIdle() { _attacking = _hitPending = false; }

void ZelkCombat::StopPlayer(std::string_view reason)
{
    if (std::exchange(_chasesPlayer, false))
        Note(Format("oyuncu saldırısı bitti: '{0}' ({1})", _chasedName, reason));
    _engagePlayer = nullptr;
    _attacking = false;
    client->GiveUp(Errand::Attack);
}

// Empty while the fight may go on. The player is looked up again by crid, so an avatar that has
// left the view or been replaced there ends it. With no PlayerAttackable set, nobody is a target.
Refusal ZelkCombat::PlayerStillTarget(const Ref<ZelkAvatar>& player) const
{
    if (!player || !client || UnitInView::OtherPlayer(*client, player->crid) != player)
        return "hedef görüş alanından çıktı";
    if (player->Dead())
        return "hedef öldü";
    if (!PlayerAttackable || !PlayerAttackable(player))
        return "hedef artık düşman değil";
    return {};
}

void ZelkCombat::OnRefused(int32_t erid)
{
    Rejected++;
    Note(Format("sunucu saldırıyı reddetti (13561) ERID 0x{0:X}", erid));
    // Frees the next try without waiting for LongestSwing. Only refusals of the normal attack
    // count against a player, and the second one ends the chase.
    _attacking = false;
    if (_engagePlayer && erid == NormalAttackErid() && ++_playerRejects >= 2)
        StopPlayer("sunucu iki kez reddetti");
}

// ---- a frame

void ZelkCombat::Update()
{
    if (!client)
        return;
    // Comes before the fight is judged, since CancelEngage below would drop a hit that is due in
    // this frame.
    if (_hitPending && Time::Now() >= _hitAt) {
        _hitPending = false;
        client->SendNet(Net::CmdAttackHit{FirstAttackUnit()});
        HitsSent++;
    }

    const bool canFight = !_dead && client->Self && client->IsOn(Errand::Attack);
    if (_chasesPlayer && canFight) {
        // _chasesPlayer is asked rather than _engagePlayer, so that a lost player ends with a
        // reason in the notes.
        if (const Refusal no = PlayerStillTarget(_engagePlayer))
            StopPlayer(no.Why());
        else if (SwingIsOver())
            TryEngagePlayer();
    } else if (Selectable(_engage) && canFight) {
        if (SwingIsOver())
            TryEngage();
    } else {
        // Runs in each frame without a fight too, so it has to bear being repeated.
        CancelEngage();
    }

    if (!Selectable(target))
        target = nullptr;
}

bool ZelkCombat::HasJustSwung(float seconds) const { return Time::Now() - _lastUse < seconds; }

bool ZelkCombat::SwingIsOver()
{
    // _attacking is otherwise cleared by events such as a refusal. If none comes, this limit keeps
    // the fight from standing still.
    if (Time::Now() - _lastSelfAnim > LongestSwing)
        _attacking = false;
    return !_attacking;
}

bool ZelkCombat::MayPlanWalk()
{
    // While he walks, a plan holds for WalkPlanGap; once he stands, the next may come at once. A
    // yes already books the next time, so ask only when a walk will follow.
    if (Time::Now() < _nextPath && client->Self->Moving())
        return false;
    _nextPath = Time::Now() + WalkPlanGap;
    return true;
}

/// A swing would take the effect of the skill that is being cast.
bool ZelkCombat::Casting()
{
    const auto& skills = Skills::ZelkSkills::Instance;
    return skills && skills->Casting();
}

void ZelkCombat::TryEngage()
{
    if (Casting())
        return;
    const UnitInView victim{nullptr, _engage};
    const Vec2 own = client->Self->Pos2(), place = victim.Pos2();
    const float distance = (own - place).Length();
    const auto* entry = SelfClass();
    const bool isFar = KeepsDistance(entry);
    // For those who keep their distance, no point to go to means near enough. The others get no
    // extra for a moving target.
    const bool inReach = isFar ? !KeepDistancePoint(own, place, entry->attackRange, HasMovingReach(victim, *client->Self))
                               : distance <= SelfApproachRange();
    if (inReach) {
        // In reach he waits out the cooldown where he is and plans no walk.
        if (Time::Now() - _lastUse < CommonCooldown)
            return;
        const bool isOwnEntry = _engageErid >= 1;
        Swing(victim, isOwnEntry ? _engageErid : NormalAttackErid(), isOwnEntry && _engageSkill ? _engageSkill : NormalSkillId());
        return Note(Format("212 → '{0}' CRID {1} ({2:F1} m)", victim.Name(), victim.Crid(), distance));
    }
    if (!MayPlanWalk())
        return;

    NearSpots spots(*client, place);
    // The ring at a distance is added first, and the close rings follow for both kinds of fighter.
    if (isFar)
        spots.Ring(ClientAttackDistance(entry->attackRange) - InsideReach, NearSpots::Fan);
    for (const float radius : CloseRings)
        spots.Ring(radius, NearSpots::Around);
    // An empty refusal means that he is on his way. Without a path the fight is given up, not
    // tried again.
    if (!spots.Walk(Errand::Attack))
        return;
    Note(Format("'{0}' yanına yol yok ({1:F1} m)", victim.Name(), distance));
    CancelEngage();
}

void ZelkCombat::TryEngagePlayer()
{
    if (Casting())
        return;
    // Update has asked this already, but BeginToFight comes here without it.
    if (const Refusal no = PlayerStillTarget(_engagePlayer))
        return StopPlayer(no.Why());
    const UnitInView victim{_engagePlayer, nullptr};
    const auto* entry = SelfClass();
    // Without a usable range of the class, 2 is taken.
    const float range = entry && entry->attackRange > 0.01f ? entry->attackRange : 2;
    const float distance = (client->Self->Pos2() - victim.Pos2()).Length();
    if (distance <= PlayerReach(range, HasMovingReach(victim, *client->Self))) {
        if (Time::Now() - _lastUse < CommonCooldown)
            return;
        Swing(victim, NormalAttackErid(), NormalSkillId());
        PlayerAttacksSent++;
        Note(Format("212 → oyuncu '{0}' CRID {1} ({2:F1} m)", victim.Name(), victim.Crid(), distance));
    } else if (MayPlanWalk()) {
        // Aims inside the reach, yet never nearer than the first close ring, 1.2.
        if (const Refusal no = WalkNear(victim.Pos2(), std::max(ClientAttackDistance(range) - InsideReach, CloseRings[0])))
            StopPlayer(Format("yanına yol yok ({0:F1} m; {1})", distance, no.Why()));
    }
}

Refusal ZelkCombat::WalkNear(Vec2 place, float radius)
{
    constexpr float step = 0.25f, slack = 0.3f;
    NearSpots spots(*client, place);
    spots.Ring(radius, NearSpots::Fan);
    for (const float ring : CloseRings)
        spots.Ring(ring, NearSpots::Around);
    const float distance = (client->Self->Pos2() - place).Length();
    // Adds places along Towards(), a step apart, short of his own distance. Radius 2 at distance 5
    // gives nine, from 0.25 to 2.25, as the limit is 2.3. Within the slack none are added.
    for (float away = step; distance > slack && away < distance && away <= radius + slack; away += step)
        spots.Add(place + spots.Towards() * away);
    return spots.Walk(Errand::Attack);
}

// ---- a swing

void ZelkCombat::Swing(const UnitInView& victim, int32_t erid, uint32_t skillId)
{
    ZelkAvatar& self = *client->Self;
    const Vec2 own = self.Pos2();
    client->SendNet(Net::CmdUseSkill{.Erid = erid,
                                     .TargetCrid = victim.Crid(),
                                     .SkillId = skillId,
                                     .X = own.X,
                                     .Z = own.Y,
                                     .Dir = self.DirTowards(victim.Pos2())});
    AttacksSent++;
    PlayAttack(self, FirstAttackUnit(), victim.Pos2(), victim.Crid());
    _lastUse = _lastSelfAnim = Time::Now();
    // The hit falls due partway through the clip: a share of 0.4 of 1.5 seconds is 0.6 seconds
    // from now. There is one such time, so a new swing replaces a hit not yet sent.
    _hitAt = Time::Now() + SelfHitPct() * self.AttackClipLength(FirstAttackUnit());
    _attacking = _hitPending = _reportPending = true;
}

void ZelkCombat::PlayAttack(ZelkAvatar& attacker, uint32_t unit, Vec2 place, uint32_t targetCrid) const
{
    attacker.PlayAttack(unit, place);
    // The swing plays without the effects when no ZelkSkillFx exists.
    if (const auto& effects = Skills::ZelkSkillFx::Instance)
        effects->NormalAttackBullets(&attacker, unit, TargetOf(targetCrid), place, targetCrid);
}

}
