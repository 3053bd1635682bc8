/*
 * Shows the bullets of monsters from the swing to the end of their flight. StartMonsterBullets
 * runs one MonsterBullet routine for each bullet of the attack; it waits for its moment, settles
 * start and aim, and hangs the flight effects on a Carrier. A bullet that flies is then moved by
 * Fly, while another stands until its time or its effects end. MonsterBulletHit is apart from this
 * and only looks up which effect a hit shows.
 */
#include "Presentation/Fx/ZelkCombatFx.h"
#include "Engine/Core/Time.h"
#include "Game/Client/UnitInView.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxFollow.h"

namespace Zelk::Fx {

using Engine::Quat;
using ZelkFxTables::Bullet;
namespace Time = Engine::Time;

namespace {

constexpr float UsualRange = 30;
constexpr float DeepestInGround = 0.5f;
constexpr float TrailSeconds = 0.3f;    // that a bullet stays after its effects were stopped
constexpr float Tiny = 0.000001f;       // a squared length

/// The node that carries a bullet's effects. However the routine ends, they stop and it goes.
struct Carrier {
    Ref<Node> node;
    std::vector<ZelkFxHeld> effects;

    // False also when no effect could be spawned, so a standing bullet without effects ends at
    // once.
    bool Shows() const
    {
        return node && std::any_of(effects.begin(), effects.end(), [](const ZelkFxHeld& fx) { return bool(fx.Get()); });
    }
    ~Carrier()
    {
        for (const ZelkFxHeld& fx : effects)
            fx.Stop();
        if (node)
            node->Destroy(TrailSeconds);
    }
};

}

Ref<Node> ZelkCombatFx::UnitOf(uint32_t crid) const
{
    return crid != 0 && client ? Game::UnitInView::Find(*client, crid).Node() : nullptr;
}

// `t` must not be null. Without the bone, a point 1 unit above the node's origin stands for the
// middle.
Vec3 ZelkCombatFx::CenterOf(const Ref<Node>& t)
{
    const Ref<Node> hips = ZelkFx::FindBone(ZelkFx::SkeletonOf(t), "Bip01");
    return hips ? hips->WorldPosition() : t->WorldPosition() + Vec3{0, 1, 0};
}

float ZelkCombatFx::Ground(const Vec3& p) const { return client ? client->HeightAt(p.X, p.Z) : 0; }

Vec3 ZelkCombatFx::BulletHeight(const Vec3& virt, int32_t flightMode, float parabola, float range, float dist, float groundHere,
                                float relA)
{
    // The arc adds nothing at either end and `parabola` * `range` in the middle: with 0.25 and 20,
    // it is 10 - 5 = 5 units up after 10, and 20 - 20 = 0 after 20.
    if (flightMode == Bullet::Arc && range > 0.001f)
        return {virt.X, virt.Y + 4 * parabola * dist - 4 * parabola * dist * dist / range, virt.Z};
    return {virt.X, flightMode == Bullet::OverGround ? groundHere + relA : virt.Y, virt.Z};
}

bool ZelkCombatFx::MonsterBulletHit(uint32_t unit, int32_t& effectId, std::string& bone)
{
    // Set before any way out, so the caller has usable values even when the answer is false.
    effectId = -1;
    bone = "Bip01";
    const std::vector<int32_t>* bullets = unit ? ZelkFxTables::UnitBullets(int32_t(unit)) : nullptr;
    if (!bullets)
        return false;
    // The first hit effect that ZelkFx has wins, in the order of the unit's bullets.
    for (const int32_t id : *bullets)
        if (const Bullet* bullet = ZelkFxTables::GetBullet(id))
            for (const ZelkFxTables::BulletFx& hit : bullet->hit)
                if (ZelkFx::Has(hit.effectId)) {
                    effectId = hit.effectId;
                    bone = hit.bone;
                    return true;
                }
    return false;
}

void ZelkCombatFx::StartMonsterBullets(Game::ZelkNpc& m)
{
    const auto* times = m.lastAttackUnit ? ZelkFxTables::UnitBulletTimes(int32_t(m.lastAttackUnit)) : nullptr;
    if (!times)
        return;
    const float attackSeconds = m.lastAttackTime > 0.0001f ? m.lastAttackTime : 0.1f;
    // The fraction is a share of the attack's length: 0.4 of 2 seconds launches after 0.8.
    for (const auto& [id, fraction] : *times)
        if (const Bullet* bullet = ZelkFxTables::GetBullet(id); bullet && !bullet->fly.empty())
            Run(MonsterBullet(&m, *bullet, attackSeconds * fraction, m.lastAttackTarget, m.lastAttackPos));
}

// The bullet is taken by value, because the routine goes on over many frames after its caller has
// returned.
Engine::Routine ZelkCombatFx::MonsterBullet(Ref<Game::ZelkNpc> m, Bullet b, float delay, uint32_t targetCrid,
                                            Engine::Vec2 targetPos)
{
    for (const auto* effects : {&b.fly, &b.hit})
        for (const ZelkFxTables::BulletFx& each : *effects)
            ZelkFx::Hazir(each.effectId);    // they load while the monster takes aim
    if (delay > 0)
        co_await Engine::Seconds(delay);
    // The monster may have died or gone during the wait; then nothing is launched.
    if (!m || m->dead)
        co_return;

    // The target is looked up only now, after the wait, so the bullet aims at where it stands at
    // launch.
    const Ref<Node> monster = &m->MyNode(), target = UnitOf(targetCrid);
    const bool launched = b.blastPoint != "target" && b.blastPoint != "dest";
    Vec3 aim = !target ? Vec3{targetPos.X, 0, targetPos.Y} : launched ? CenterOf(target) : target->WorldPosition();
    // The position that came with the attack has no height, and a bullet that appears at its
    // target starts from the ground, so both take the ground's.
    if (!target || !launched)
        aim.Y = Ground(aim);
    const Vec3 start = (launched ? ZelkFx::BoneOf(monster, b.blastBone)->WorldPosition() : aim) + b.blastOffset;

    Carrier carrier{Node::Create(Base::Format("_mermi_npc_{0}", b.id)), {}};
    const Vec3 level{aim.X - start.X, 0, aim.Z - start.Z};
    // With start and aim almost above each other there is no level direction to look in, so the
    // monster's own is used.
    carrier.node->SetRotation(level.LengthSquared() > 0.0001f ? Quat::Look(level) : YawOf(*monster));
    carrier.node->SetPosition(start);
    for (const ZelkFxTables::BulletFx& each : b.fly) {
        const Ref<ZelkFxEffect> fx = ZelkFx::SpawnAt(each.effectId, carrier.node, carrier.node, /*follow*/ true, {});
        (fx ? MonsterFlightSpawned : Skipped)++;
        if (!fx)
            continue;
        carrier.effects.emplace_back(fx);
        Announce("monsterFlight", *fx);
    }
    MonsterBullets++;

    const auto shown = int32_t(carrier.effects.size());
    if (launched && b.Flies()) {
        Note(Base::Format("monsterBullet {0} uçuş (tür {1}, kip {2}, hız {3}, menzil {4}) efekt {5}", b.id, b.type, b.flight,
                          b.speed, b.range, shown));
        co_await Fly(carrier.node, b, target, aim);
        co_return;
    }
    Note(Base::Format("monsterBullet {0} (tür {1}, uçmaz) {2} efekt {3}, süre {4:0.##} sn", b.id, b.type,
                      launched ? b.blastBone : "hedef noktası", shown, b.duration));
    // At least 0.1 seconds, so that a duration of zero still shows something.
    const double end = Time::Now() + std::clamp(b.duration, 0.1f, SurfaceEffectMaxSeconds);
    while (Time::Now() < end && carrier.Shows())
        co_await Engine::NextFrame();
}

Engine::Routine ZelkCombatFx::Fly(Ref<Node> carrier, Bullet b, Ref<Node> target, Vec3 aim)
{
    const bool homing = b.missile || b.type == Bullet::Aimed;
    Vec3 straight = carrier->Position();    // where it would be without arc and hills
    const float overGround = straight.Y - Ground(straight);
    // An unguided bullet aims as high above the ground as it started, not at the target's middle.
    if (!homing)
        aim.Y = Ground(aim) + overGround;
    const float largestRange = b.range > 0 ? b.range : UsualRange;
    float range = std::min(largestRange, Distance(aim, straight)), flown = 0;
    Vec3 direction = (aim - straight).LengthSquared() > Tiny ? (aim - straight).Normalized() : carrier->Forward();

    // The time limit also ends a bullet whose speed is zero, which would never use up its range.
    for (const double end = Time::Now() + MonsterBulletMaxSeconds; carrier && Time::Now() < end;) {
        // When the target is gone, the bullet keeps its last direction and range.
        if (const Vec3 way = homing && target ? CenterOf(target) - straight : Vec3(); way.LengthSquared() > Tiny) {
            direction = way.Normalized();
            // Counted from the launch, as `flown` is: after 12 units with 8 to go, the range is
            // 20. The arc and the test for the end both need this whole length.
            range = way.Length() + flown;
        }
        const float step = b.speed * Time::Delta();
        flown += step;
        // A target that runs away lengthens `range`, so the bullet's own limit is tested as well.
        if (flown >= std::min(range, largestRange))
            break;
        straight += direction * step;
        const float ground = Ground(straight);
        // The arc is added for display only and never goes back into `straight`, or it would pile
        // up from frame to frame.
        const Vec3 seen = BulletHeight(straight, b.flight, b.parabola, range, flown, ground, overGround);
        if (seen.Y < ground - DeepestInGround)
            break;
        // This must come before SetPosition, since the direction is taken from where the carrier
        // still stands.
        if (const Vec3 move = seen - carrier->Position(); move.LengthSquared() > Tiny)
            carrier->SetRotation(Quat::Look(move));
        carrier->SetPosition(seen);
        co_await Engine::NextFrame();
    }
}

}
