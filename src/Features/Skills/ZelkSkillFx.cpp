/*
 * Shows skills as they are cast and as they hit. An own cast arrives through OnCast, which plays
 * the motion, asks for the bullets' effects early and starts the cast effects; another player's
 * skill comes through OnServerAttack. OnHitMoment launches the bullets of own casts and draws hits
 * for steps without damage, while HandleHit draws the others when the damage is reported. Delays
 * are waited out in routines, which check before drawing that the figure is still there and the
 * cast was not rejected. Enable installs the hooks through which combat code reaches this object,
 * and Disable takes them out.
 */
#include "Features/Skills/ZelkSkillFx.h"

#include "Base/Program.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkillFx.Mermi.h"
#include "Game/Client/UnitInView.h"
#include "Presentation/Fx/ZelkCombatFx.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxCatalog.h"
#include "Presentation/Fx/ZelkFxFollow.h"

namespace Zelk::Skills {

using Base::Format;
using Engine::Seconds;
using Game::UnitInView;
namespace ZelkFx = Fx::ZelkFx;

// Passed to the routine by value, because the loop that starts it, and its list of entries, are
// gone by the time a delay has passed.
struct ZelkSkillFx::CastEffect {
    Fx::ZelkFxCatalog::AttackFx Entry;
    Place Owner, Skeleton;
    CastPtr Cast;
    std::string Kind;
};

namespace {

std::optional<bool> journal;

bool IsNormalAttack(const Game::ZelkClassCatalog::Entry* entry, int32_t unit)
{
    // Without a catalog entry, or with one that lists no units, 10 to 12 count as normal attacks.
    return entry && !entry->attackUnits.empty() ? std::ranges::count(entry->attackUnits, unit) > 0 : unit >= 10 && unit <= 12;
}

/// The step of the skill that the n-th reported hit on one target belongs to; null without steps.
const ZelkSkillDamageRow* RowOfHit(const ZelkSkillLevel& level, size_t n)
{
    // With calcType 0, 1, 1 the hits n = 0 and 1 get the second and third row, and n = 5 still
    // gets the third. If every row has 0, all of them count.
    const bool anyDamages = std::ranges::any_of(level.damages, &ZelkSkillDamageRow::calcType);
    const ZelkSkillDamageRow* last = nullptr;
    for (const ZelkSkillDamageRow& row : level.damages)
        if (row.calcType != 0 || !anyDamages) {
            last = &row;
            if (n-- == 0)
                break;
        }
    return last;
}

}

// Defined here, where Mermi is complete, as the vectors of unique pointers to it need that.
ZelkSkillFx::ZelkSkillFx() = default;
ZelkSkillFx::~ZelkSkillFx() = default;

bool ZelkSkillFx::Journal() { return journal.value_or(Base::Program::IsDevelopment()); }
void ZelkSkillFx::SetJournal(bool on) { journal = on; }

void ZelkSkillFx::Wake()
{
    Instance = this;
    Game::FindBeside(*this, client);
    Game::FindBeside(*this, skills);
}

void ZelkSkillFx::Enable()
{
    if (skills) {
        skills->CastStarted.Subscribe<&ZelkSkillFx::OnCast>(this);
        skills->CastHit.Subscribe<&ZelkSkillFx::OnHitMoment>(this);
    }
    Engine::Scene::Unloading.Subscribe<&ZelkSkillFx::OnSceneUnloading>(this);
    Run(Drive());
    _hooked = this;
    Fx::ZelkCombatFx::HitOverride = std::bind_front(&ZelkSkillFx::HandleHit, this);
    Fx::ZelkCombatFx::TakeNormalBulletHit = std::bind_front(&ZelkSkillFx::TakeNormalBulletHit, this);
    Game::ZelkCombat::SkillAttackHook = std::bind_front(&ZelkSkillFx::OnServerAttack, this);
}

void ZelkSkillFx::Disable()
{
    LeaveAll();
    // If another instance was enabled in the meantime, the hooks are already its own, and clearing
    // them would silence it.
    if (_hooked && _hooked.Get() != this)
        return;
    Fx::ZelkCombatFx::HitOverride = nullptr;
    Fx::ZelkCombatFx::TakeNormalBulletHit = nullptr;
    Game::ZelkCombat::SkillAttackHook = nullptr;
}

// ---- places on a figure

ZelkSkillFx::Place ZelkSkillFx::Skeleton(const Place& unit) { return ZelkFx::SkeletonOf(unit); }

ZelkSkillFx::Place ZelkSkillFx::Bone(const Place& root, const std::string& name)
{
    constexpr size_t mostRemembered = 1024;
    if (!root || name.empty())
        return root;
    // Emptied before the reference below is taken, since clearing afterwards would leave it
    // dangling.
    if (_bones.size() > mostRemembered)
        _bones.clear();
    Place& bone = _bones[{root->Id(), name}];
    // A remembered bone is searched for again when it is gone or no longer hangs below this root.
    // A name that isn't found stays null and is searched for on each call.
    if (!bone || !bone->IsBelow(*root))
        bone = ZelkFx::FindBone(root, name);
    return bone;
}

ZelkSkillFx::Place ZelkSkillFx::Face()
{
    if (!_face)
        _face = MyNode().AddChild("_yon");
    return _face;
}

// ---- casts

void ZelkSkillFx::OnCast(const CastPtr& cast)
{
    if (!client || !client->Self || !cast->Data)
        return;
    const ZelkSkillLevel& level = *cast->Data;
    const Place self = &client->Self->MyNode(), target = cast->TargetTransform();
    const bool isAimed = target ? target != self : cast->TargetPos != client->Self->Pos2();
    LastCastAnimOk = client->Self->PlaySkill(level.anim, cast->TargetPos, isAimed, level.time) || level.figureFallback;
    (LastCastAnimOk ? CastAnims : CastAnimMissing)++;
    Note(Format("döküm {0} '{1}' eylem {2}{3} {4}", cast->SkillId, level.name, level.anim.empty() ? "-" : level.anim,
                level.figureFallback ? Format(" (figürde graf {0} yok → saldırı 21)", level.graph) : "",
                LastCastAnimOk ? "oynadı" : "YOK"));
    for (const ZelkSkillDamageRow& row : level.damages)
        LoadSoon(ZelkSkillDb::Bullet(row.bullet));
    SpawnCastFx(level.CastAttack(), self, Skeleton(self), cast, "cast");
}

void ZelkSkillFx::LoadSoon(const ZelkBulletRow* bullet)
{
    if (bullet)
        for (const auto* const effects : {&bullet->flight, &bullet->hit})
            for (const ZelkSkillFxRef& each : *effects)
                ZelkFx::Hazir(each.effectId);
}

bool ZelkSkillFx::OnServerAttack(const Net::AttackEvent& e)
{
    const int32_t unit = int32_t(e.Info.SkillUnitId);
    const Ref<Game::ZelkAvatar> caster = client ? UnitInView::Player(*client, e.Crid) : nullptr;
    const auto* entry = caster ? Game::ZelkClassCatalog::Get(caster->profession) : nullptr;
    const ZelkSkillLevel* level =
        caster && !IsNormalAttack(entry, unit) ? ZelkSkillDb::LevelOfUnitFor(caster->profession, unit) : nullptr;
    if (!level || caster == client->Self)    // the own casts are shown as they are sent
        return level != nullptr;

    const Ref<Game::ZelkNpc> victim = client->FindNpc(e.Info.TargetCrid);
    caster->PlaySkill(level->anim, victim ? victim->Pos2() : Vec2{e.Info.TargetX, e.Info.TargetZ}, true, level->time);
    OtherCasts++;
    const Place owner = &caster->MyNode();
    SpawnCastFx(level->CastAttack(), owner, Skeleton(owner), nullptr, "castOther", entry ? entry->figure : "");
    Note(Format("başka oyuncu CRID {0} beceri {1} birim {2} '{3}'", e.Crid, e.Info.SkillId, unit, level->name));
    return true;
}

void ZelkSkillFx::SpawnCastFx(int32_t attack, const Place& owner, const Place& skeleton, const CastPtr& cast,
                              const std::string& kind, const std::string& figure)
{
    if (!castFx || !ZelkFx::Catalog() || attack < 0)
        return;
    const auto entries = ZelkFx::Catalog()->AttackEffects(figure.empty() ? ZelkSkillDb::Figure() : figure, attack);
    for (const auto& entry : entries)
        Run(Cast({entry, owner, skeleton, cast, kind}));
    if (entries.empty()) {
        Skipped++;
        Note(Format("figür saldırısı {0}: katalogda döküm efekti yok", attack));
    }
}

Engine::Routine ZelkSkillFx::Cast(CastEffect wanted)
{
    constexpr const char* linkNames[] = {"None", "Full", "OnlyCreate", "FullKeepAfterAction"};
    const auto& entry = wanted.Entry;
    // Asked for first, so that it can load during the delay; Bekle is awaited afterwards if it was
    // not ready at the start.
    const bool isReady = ZelkFx::Hazir(entry.effectId);
    if (entry.time > 0)
        co_await Seconds(entry.time);
    if (!isReady)
        co_await ZelkFx::Bekle(entry.effectId);
    if (!wanted.Owner || (wanted.Cast && wanted.Cast->Rejected))
        co_return;

    const Place bone = entry.rootRelative ? nullptr : Bone(wanted.Skeleton, entry.bone);
    const auto effect =
        ZelkFx::SpawnAt(entry.effectId, bone ? bone : wanted.Owner, wanted.Owner, Follows(entry.link), entry.offset);
    if (!effect) {
        Skipped++;
        co_return;
    }
    CastFxSpawned++;
    Note(Format("{0} efekt {1} saldırı {2} t={3:0.###} {4} {5}", wanted.Kind, entry.effectId, entry.attackId, entry.time,
                entry.rootRelative ? "kök" : entry.bone, linkNames[size_t(entry.link) % std::size(linkNames)]));
    Spawned.Raise(wanted.Kind, wanted.Cast, effect);

    const float rest = std::max(entry.attackDuration - entry.time, 0.0f);
    // Stopped early only if linked Full and not over by itself. With attackDuration 1.2 and time
    // 0.5, rest is 0.7: an effect of 0.6 s is left alone, while one of 2 s or with a negative
    // duration is stopped after 0.7 s.
    if (!effect || entry.link != Fx::ZelkFxLink::Full || entry.attackDuration <= 0
        || (effect->duration >= 0 && effect->duration <= rest))
        co_return;
    // Noted before the wait and handed to StopIf, which ties the stop to this use of the effect
    // and not to a later one.
    const int32_t generation = effect->Generation;
    co_await Seconds(rest);
    if (effect)
        effect->StopIf(generation);
}

// ---- hits

void ZelkSkillFx::OnHitMoment(const CastPtr& cast)
{
    if (!bulletFx || !client || !client->Self || !cast->Data)
        return;
    const Place self = &client->Self->MyNode(), target = cast->TargetTransform();
    for (const ZelkSkillDamageRow& row : cast->Data->damages) {
        const ZelkBulletRow* bullet = row.bullet < 0 ? nullptr : ZelkSkillDb::Bullet(row.bullet);
        if (!bullet)
            continue;
        const float delay = cast->Data->ActionTime() * std::max(row.delay, 0.0f);
        // Steps with another calcType wait for HandleHit; drawing them here too would show the hit
        // twice.
        if (hitFx && row.calcType == 0 && !bullet->hit.empty())
            Run(BuffHit(cast, bullet, target ? target : self, delay));
        // The last argument keeps the bullet from drawing a hit on arrival, as that is left to
        // BuffHit or HandleHit.
        if (!bullet->flight.empty())
            Launch(cast, *bullet, self, Skeleton(self), target, cast->TargetPos, delay, bullet->Flies(), false);
    }
}

/// The hit of a step for which the server reports no damage.
Engine::Routine ZelkSkillFx::BuffHit(CastPtr cast, const ZelkBulletRow* bullet, Place target, float delay)
{
    // Adds the flight time, measured once from the present distance: 12 units at speed 8 give 1.5
    // s. A speed below 1 counts as 1, so speed 0 would give 12 s, which LongestFlight cuts to 3.
    if (bullet->Flies())
        delay +=
            std::min(Distance(client->Self->MyNode().WorldPosition(), target->WorldPosition()) / std::max(bullet->speed, 1.0f),
                     Mermi::LongestFlight);
    if (delay > 0)
        co_await Seconds(delay);
    if (target && !cast->Rejected)
        SpawnHit(cast, *bullet, target, 0);
}

bool ZelkSkillFx::HandleHit(const Net::DamageEvent& e)
{
    constexpr size_t mostRemembered = 256;
    // Damage that belongs to no known cast gets false, which leaves its display to others.
    const CastPtr cast = skills && client ? skills->CastFor(e) : nullptr;
    if (!cast || !cast->Data)
        return false;
    const Place target = UnitInView::Find(*client, e.TargetCrid).Node();
    // These return true although nothing is drawn, so that no other effect appears in their place.
    if (!hitFx || e.Info.BeHitState == Game::BeHit::Miss || !target || e.TargetCrid == skills->SelfCrid())
        return true;

    // Counts the reports per cast and target from 0, so the second one on a target gives RowOfHit
    // n = 1.
    const ZelkSkillDamageRow* row = RowOfHit(*cast->Data, _hitsOn[{cast->Id, e.TargetCrid}]++);
    // Bounds the memory used; after clearing, hits of a cast still under way count from 0 again.
    if (_hitsOn.size() > mostRemembered)
        _hitsOn.clear();
    if (const ZelkBulletRow* bullet = row && row->bullet >= 0 ? ZelkSkillDb::Bullet(row->bullet) : nullptr;
        bullet && !bullet->hit.empty())
        SpawnHit(cast, *bullet, target, e.TargetCrid);
    else
        Note(Format("vuruş {0} → {1}: merminin vuruş efekti yok", cast->SkillId, e.TargetCrid));
    return true;
}

// target must be set, which HandleHit and BuffHit check before they call. Without from, the hit is
// taken to come from the own character.
void ZelkSkillFx::SpawnHit(const CastPtr& cast, const ZelkBulletRow& bullet, const Place& target, uint32_t crid, Place from)
{
    if (!from && client && client->Self)
        from = &client->Self->MyNode();
    // Points from the target back to where the hit came from, kept level. Within 0.01 there is no
    // usable direction, so the target's own rotation serves.
    Vec3 back = from ? from->WorldPosition() - target->WorldPosition() : -target->Forward();
    back.Y = 0;
    Face()->SetWorldRotation(back.Length() > 0.01f ? Engine::Quat::Look(back.Normalized()) : target->WorldRotation());

    for (const ZelkSkillFxRef& entry : bullet.hit) {
        const Place bone = entry.root ? nullptr : Bone(Skeleton(target), entry.bone.empty() ? "Bip01" : entry.bone);
        const Place anchor = bone ? bone : target;
        const auto effect = ZelkFx::SpawnAt(entry.effectId, anchor, Face(), entry.link != "onlyCreate", {});
        if (!effect) {
            Skipped++;
            continue;
        }
        if (const auto follow = effect->MyNode().Find<Fx::ZelkFxFollow>())
            follow->facing = nullptr;    // the next hit turns the shared one
        HitFxSpawned++;
        if (Journal())
            Note(Format("vuruş efekt {0} (mermi {1}) → CRID {2} ({3})", entry.effectId, bullet.id, crid, anchor->Name));
        Spawned.Raise("hit", cast, effect);
    }
}

}
