/*
 * Turns attacks, damage, team rolls and level-ups into effects in the world. Avatar and NPC
 * attacks arrive through the static AnyAttack events and pass through PlayAttackFx, which starts
 * one Cast routine for each catalog row; damage and rolls arrive through OnNet, and level-ups from
 * the client's combat once Update has found it. ZelkFx does the spawning and may give none, which
 * the handlers count in Skipped. Limits on an effect's life are set after the spawn, because
 * ZelkFx::Spawn resets them.
 */
#include "Presentation/Fx/ZelkCombatFx.h"

#include "Engine/Render/Camera.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/UnitInView.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkNpc.h"
#include "Net/NetEvent.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxFollow.h"
#include "Presentation/Fx/ZelkGroundChange.h"
#include "Presentation/Fx/ZelkRenderTint.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::Fx {

using Engine::Quat;
using Game::ZelkAvatar;
using Game::ZelkClassCatalog;
using Game::ZelkNpc;

namespace {

constexpr int32_t UsualNpcAttack = 10100;
constexpr const char* MonsterCast = "monsterCast";

// The link's value is the index, so the names must stand in the order of ZelkFxLink; a value past
// the end gives "?" instead of a read outside the array.
const char* NameOf(ZelkFxLink link)
{
    static constexpr const char* names[] = {"None", "Full", "OnlyCreate", "FullKeepAfterAction"};
    return size_t(link) < std::size(names) ? names[size_t(link)] : "?";
}

/// Towards the attacker; without one, backwards.
Quat HitTurn(const Node& target, const Ref<Node>& attacker)
{
    // With the target at z 5 and the attacker at z 2, blow is 3 along z, and looking along -3
    // faces the attacker. Height is dropped to keep the effect upright. Within 0.01 of each other
    // on the ground there is no direction to take, so the target's own yaw serves.
    Vec3 blow = attacker ? target.WorldPosition() - attacker->WorldPosition() : target.Forward();
    blow.Y = 0;
    return blow.LengthSquared() > 0.0001f ? Quat::Look(-blow) : YawOf(target);
}

}

void ZelkCombatFx::Wake() { Game::FindBeside(*this, client); }

void ZelkCombatFx::Enable()
{
    ZelkAvatar::AnyAttack.Subscribe<&ZelkCombatFx::OnAvatarAttack>(this);
    ZelkNpc::AnyAttack.Subscribe<&ZelkCombatFx::OnNpcAttack>(this);
    if (client)
        client->NetEventSeen.Subscribe<&ZelkCombatFx::OnNet>(this);
    // The provider is static, so it holds its own reference to the client and reads cam at each
    // call: a camera set later is found without enabling again.
    ZelkFxEffect::CameraProvider = [game = client] { return game && game->cam ? game->cam : Engine::Camera::Main(); };
}

void ZelkCombatFx::Disable()
{
    LeaveAll();
    // Forgotten so that the first Update after enabling takes up the combat again and subscribes
    // to its level-ups.
    _combat = nullptr;
}

void ZelkCombatFx::Update()
{
    // The combat may appear later than this component, so Update keeps looking; once _combat is
    // set, the subscription isn't repeated.
    if (!_combat && client && client->combat) {
        _combat = client->combat;
        _combat->LeveledUp.Subscribe<&ZelkCombatFx::OnLevel>(this);
    }
    ScriptTick();
}

void ZelkCombatFx::OnNet(const Net::NetEvent& e)
{
    OnScriptNet(e);
    if (const auto* raw = e.As<Net::RawGameEvent>(); raw && raw->Msg.Cmd == Protocol::Game::FmiCmd::FMI_STOC_TEAMITEM_ROLLPICK)
        OnTeamRoll();
    else if (const auto* damage = e.As<Net::DamageEvent>())
        OnDamage(*damage);
}

// ---- attacks

void ZelkCombatFx::OnAvatarAttack(ZelkAvatar& avatar, uint32_t unit)
{
    const auto& catalog = ZelkFx::Catalog();
    if (!castFx || !catalog)
        return;
    const ZelkClassCatalog::Entry* entry = ZelkClassCatalog::Get(avatar.profession);
    // A negative index becomes a huge size_t and fails the bound check below, so it falls back to
    // the catalog's unit table just as a missing class entry does. That table gives -1 for an
    // unknown unit, and the attack is then skipped.
    const auto index = size_t(ZelkClassCatalog::IndexOfUnitIn(entry, int32_t(unit)));
    const int32_t attackId =
        entry && index < entry->attackGraphs.size() ? entry->attackGraphs[index] : catalog->AttackIdForUnit(unit);
    if (attackId < 0) {
        Skipped++;
        return;
    }
    const Ref<Node> owner = &avatar.MyNode();
    PlayAttackFx(entry && !entry->figure.empty() ? entry->figure : catalog->playerFigure, attackId, owner,
                 ZelkFx::SkeletonOf(owner), client && client->Self.Get() == &avatar ? "cast" : "castOther");
}

void ZelkCombatFx::OnNpcAttack(ZelkNpc& npc)
{
    if (!castFx || npc.figure.empty())
        return;
    const Ref<Node> owner = &npc.MyNode();
    // Cast divides by the speed, so one of 0.001 or less is replaced by 1.
    PlayAttackFx(npc.figure, npc.lastAttackGraph < 0 ? UsualNpcAttack : npc.lastAttackGraph, owner, ZelkFx::SkeletonOf(owner),
                 MonsterCast, npc.lastAttackSpeed > 0.001f ? npc.lastAttackSpeed : 1);
    if (monsterBulletFx)
        StartMonsterBullets(npc);
}

int32_t ZelkCombatFx::PlayAttackFx(std::string_view figure, int32_t attackId, const Ref<Node>& owner, const Ref<Node>& skeleton,
                                   const std::string& kind, float speed)
{
    if (!ZelkFx::Catalog() || !owner || attackId < 0)
        return 0;
    // The rows are copies, and Cast takes its arguments by value: the routines outlive this call
    // and must not refer to its locals. The result counts rows, not effects that really appeared.
    const auto effects = ZelkFx::Catalog()->AttackEffects(figure, attackId);
    for (const ZelkFxCatalog::AttackFx& each : effects)
        Run(Cast(each, owner, skeleton ? skeleton : owner, kind, speed));
    return int32_t(effects.size());
}

Engine::Routine ZelkCombatFx::Cast(ZelkFxCatalog::AttackFx a, Ref<Node> owner, Ref<Node> skeleton, std::string kind, float speed)
{
    // Asking now starts the load, so the delay before the effect is used for it. An effect due at
    // 0.6 s in an attack at speed 1.5 waits 0.4 s; if its template wasn't ready at the start,
    // Bekle may then add more.
    const bool ready = ZelkFx::Hazir(a.effectId);    // else it loads during the wait
    if (a.time > 0)
        co_await Engine::Seconds(a.time / speed);
    if (!ready)
        co_await ZelkFx::Bekle(a.effectId);
    // The unit may have gone during the waits, so the check made in PlayAttackFx doesn't hold any
    // more.
    if (!owner)
        co_return;

    int32_t& count = kind == MonsterCast ? MonsterCastSpawned : CastSpawned;
    const bool endsWithAttack = a.link == ZelkFxLink::Full && a.attackDuration > 0;
    // What is left of the attack once the effect is due: a duration of 1.2 and a time of 0.4 at
    // speed 2 leave 0.4 s. A time past the end gives 0, which seconds raises to 0.05 for tints and
    // ground changes.
    const float rest = std::max(0.0f, (a.attackDuration - a.time) / speed);
    const float seconds = endsWithAttack ? std::max(0.05f, rest) : SurfaceEffectMaxSeconds;
    if (ZelkRenderTint::IsRender(a.effectId)) {
        count += ZelkRenderTint::Begin(owner, a.effectId, seconds) >= 0;
        co_return;
    }

    // A bone that isn't found falls back to the owner, while an empty bone name gives the
    // skeleton's own node, as FindBone returns its root for it.
    const Ref<Node> bone = a.rootRelative ? nullptr : ZelkFx::FindBone(skeleton, a.bone), anchor = bone ? bone : owner;
    if (ZelkGroundChange::IsChange(a.effectId)) {
        ZelkGroundChange::HeightAt ground;
        if (client)
            ground = [game = client](float x, float z) { return game ? game->HeightAt(x, z) : 0; };
        const bool begun = bool(ZelkGroundChange::Begin(anchor, a.effectId, ground, seconds));
        (begun ? count : Skipped)++;
        if (begun)
            Note(Base::Format("{0} {1} değişim (zemin) saldırı {2}", kind, a.effectId, a.attackId));
        co_return;
    }

    const Ref<ZelkFxEffect> fx = ZelkFx::SpawnAt(a.effectId, anchor, owner, Follows(a.link), a.offset);
    (fx ? count : Skipped)++;
    if (!fx)
        co_return;
    Note(Base::Format("{0} {1} saldırı {2} t={3:0.###} {4} {5}", kind, a.effectId, a.attackId, a.time,
                      a.rootRelative ? "kök" : a.bone, NameOf(a.link)));
    Announce(kind, *fx);
    if (!endsWithAttack) {
        CapLifetime(fx);
    } else if (fx->duration < 0 || rest < fx->duration) {
        // Reached by an endless effect or one longer than the attack; a shorter one finishes by
        // itself. Effects are pooled and this one may serve another spawn when the wait ends, so
        // it is kept as a ZelkFxHeld and not as a bare reference.
        const ZelkFxHeld held = fx;
        co_await Engine::Seconds(rest);
        held.Stop();
    }
}

void ZelkCombatFx::CapLifetime(const Ref<ZelkFxEffect>& fx)
{
    if (!fx)
        return;
    // An earlier stop already set is kept: a duration of 20 with a stop at 5 still stops at 5, an
    // endless one without a stop gets 8, and one of 3 s gets none. The kill at 9 is set in all
    // these cases, a second after the latest stop.
    const bool stopsInTime = fx->forceStopAt > 0 && fx->forceStopAt < SurfaceEffectMaxSeconds;
    if ((fx->duration < 0 || fx->duration > SurfaceEffectMaxSeconds) && !stopsInTime)
        fx->forceStopAt = SurfaceEffectMaxSeconds;
    fx->killAt = SurfaceEffectMaxSeconds + 1;
}

// ---- hits

void ZelkCombatFx::OnDamage(const Net::DamageEvent& damage)
{
    const auto& catalog = ZelkFx::Catalog();
    // HitOverride comes before the BeHitState test, so the skills' side hears of damage with state
    // 0 too, but of none while hitFx is off or the catalog is missing.
    if (!hitFx || !client || !catalog || (HitOverride && HitOverride(damage)) || damage.Info.BeHitState == 0)
        return;
    const Ref<Node> target = UnitOf(damage.TargetCrid), attacker = UnitOf(damage.Info.AttackerCrid);
    if (!target)
        return;

    const Ref<ZelkNpc> npc = attacker ? attacker->Find<ZelkNpc>() : nullptr;
    const bool byMonster = npc && npc->isMonster;
    int32_t id = byMonster ? catalog->monsterHitFx : catalog->playerHitFx;
    std::string bone = byMonster ? catalog->monsterHitBone : catalog->playerHitBone;
    if (byMonster) {
        // Filled by MonsterBulletHit and read only when it returns true; otherwise the catalog's
        // monster hit stays.
        int32_t bulletsId;
        if (std::string bulletsBone; MonsterBulletHit(npc->lastAttackUnit, bulletsId, bulletsBone))
            std::tie(id, bone) = std::tie(bulletsId, bulletsBone);
    } else if (const Ref<ZelkAvatar> player = attacker ? attacker->Find<ZelkAvatar>() : nullptr) {
        const ZelkClassCatalog::Entry* entry = ZelkClassCatalog::Get(player->profession);
        if (entry && entry->normalHitFx > 0 && catalog->Get(entry->normalHitFx))
            std::tie(id, bone) = std::tie(entry->normalHitFx, entry->normalHitBone);
        // The bullet will show this hit when it lands, so drawing it here as well would show it
        // twice.
        if (TakeNormalBulletHit && TakeNormalBulletHit(damage.Info.AttackerCrid, damage.TargetCrid))
            return;
    }

    const Ref<Node> anchor = ZelkFx::BoneOf(target, bone);
    const Ref<ZelkFxEffect> fx = ZelkFx::SpawnAt(id, anchor, nullptr, /*follow*/ true, {});
    if (!fx) {
        Skipped++;
        return;
    }
    fx->MyNode().SetWorldRotation(HitTurn(*target, attacker));    // without a facing it stays so
    CapLifetime(fx);
    const std::string kind = byMonster ? "monsterHit" : "hit";
    (byMonster ? MonsterHitSpawned : HitSpawned)++;
    Note(Base::Format("{0} {1} → CRID {2} ({3})", kind, id, damage.TargetCrid, anchor->Name));
    Announce(kind, *fx);
}

// ---- the own character

void ZelkCombatFx::OnTeamRoll()
{
    if (!client || !client->Self)
        return;
    const Ref<Node> self = &client->Self->MyNode();
    Vec3 offset;
    const Ref<Node> head = ZelkFxTables::Anchor(self, "overhead", "Bip01 Head", false, offset);
    const Ref<ZelkFxEffect> fx = ZelkFx::SpawnAt(TeamRollFx, head, self, /*follow*/ true, offset);
    (fx ? TeamRollSpawned : Skipped)++;
    Note(Base::Format(fx ? "teamRoll {0}" : "teamRoll {0} yok (katalogda değil)", TeamRollFx));
    if (fx)
        Announce("teamRoll", *fx);
}

void ZelkCombatFx::OnLevel(int32_t lv)
{
    const auto& catalog = ZelkFx::Catalog();
    if (!levelFx || !catalog || !client || !client->Self)
        return;
    const Ref<Node> self = &client->Self->MyNode();
    const Ref<ZelkFxEffect> fx = ZelkFx::SpawnAt(catalog->levelUpFx, self, self, /*follow*/ true, {});
    (fx ? LevelUpSpawned : Skipped)++;
    if (!fx)
        return;
    // Set directly instead of through CapLifetime, so the catalog decides how long a level-up
    // shows.
    fx->forceStopAt = catalog->levelUpSeconds;
    Note(Base::Format("levelUp {0} sv {1}", catalog->levelUpFx, lv));
    Announce("levelUp", *fx);
}

}
