/*
 * Moves bullets through their life: waiting for their delay, out in the world, fading, and back in
 * the pool. Launch fills a Mermi and steps it at once; Drive then steps each one once per frame
 * through SafeStep until Step says that it is over and Free takes it back. While out, a bullet
 * either flies towards Dest or stands for its duration. A carrier node holds its place and its
 * effects hang on that node. Records and carriers are pooled separately, and OnSceneUnloading ends
 * what is still under way.
 */
#include "Base/Guard.h"
#include "Base/Listed.h"
#include "Base/Log.h"
#include "Base/Program.h"
#include "Base/Switch.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Features/Skills/ZelkSkillFx.Mermi.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxFollow.h"

// Bullets from their launch until they are kept for the next one.
namespace Zelk::Skills {

using Base::Format;
using Engine::Quat;
namespace Time = Engine::Time;

namespace {

constexpr Base::Vec3 ChestHigh{0, 1, 0};
// Bounds a flight whose row has no range above zero.
constexpr float UsualRange = 30;
constexpr int32_t OverGround = 2;    // a flight mode

Base::Vec3 Flat(const Base::Vec3& v) { return {v.X, 0, v.Z}; }
std::string PointText(const Base::Vec3& p) { return Format("({0:0.00}, {1:0.00}, {2:0.00})", p.X, p.Y, p.Z); }

std::string FlightIds(const ZelkBulletRow& bullet)
{
    return bullet.flight.empty() ? "-" : Base::Listed(bullet.flight, &ZelkSkillFxRef::effectId, ",");
}

}

void ZelkSkillFx::Mermi::StopEffects() const
{
    // The generation noted at launch goes along, so an effect object that has since begun another
    // run is left alone.
    for (const Effect& effect : list)
        if (effect.Fx)
            effect.Fx->StopIf(effect.Generation);
}

std::string ZelkSkillFx::Mermi::How() const
{
    // The tests go from the strongest reason to the weakest: the last text, that it ran out of
    // range without a hit, is what remains when none of the others holds. Ask before Free, which
    // clears these fields.
    if (arrived)
        return atMaxRange ? "azami menzilde vurdu" : "vardı";
    return mapGone                             ? "harita değişti"
           : !go                               ? "taşıyıcı yok"
           : Time::Now() - t0 >= LongestFlight ? "3 sn doldu"
                                               : "azami menzil (vurmaz)";
}

// Without a client the ground lies at 0.
float ZelkSkillFx::GroundAt(float x, float z) const { return client ? client->HeightAt(x, z) : 0; }

// ---- all of them

void ZelkSkillFx::Launch(const CastPtr& cast, const ZelkBulletRow& bullet, const Place& owner, const Place& skeleton,
                         const Place& target, Vec2 targetPos, float delay, bool fly, bool hitOnArrival)
{
    // A record from the pool was blanked by Free, so fields that are not set here have their
    // defaults in both cases.
    const bool isReused = !_mermiHavuz.empty();
    std::unique_ptr<Mermi> m = isReused ? std::move(_mermiHavuz.back()) : std::make_unique<Mermi>();
    if (isReused)
        _mermiHavuz.pop_back();
    m->reused = isReused;
    m->seq = ++_seq;
    m->c = cast;
    // Held by address, so the row must outlive the bullet. Records of ZelkSkillDb do, even after a
    // reload.
    m->b = &bullet;
    m->owner = owner;
    m->skeleton = skeleton;
    m->target = target;
    m->targetPos = targetPos;
    m->fly = fly;
    m->hitOnArrival = hitOnArrival;
    m->tLaunch = Time::Now();
    m->wake = Time::Now() + delay;
    // Stepped right away, so a delay of 0 starts in this frame and not in the next. One that is
    // over already never enters the list.
    if (SafeStep(*m))
        Free(std::move(m));
    else
        _mermiler.push_back(std::move(m));
}

Engine::Routine ZelkSkillFx::Drive()
{
    for (;;) {
        co_await Engine::NextFrame();
        // The index is needed because launching may make the vector grow and would break
        // iterators. The Mermi itself stays in place behind its pointer. New ones have had their
        // step in Launch, and lastFrame keeps them from getting a second one.
        for (size_t i = 0; i < _mermiler.size(); i++)    // a subscriber may launch more
            if (_mermiler[i]->lastFrame != Time::Frame() && SafeStep(*_mermiler[i]))
                Free(std::move(_mermiler[i]));
        // Finished ones leave just a null behind during the loop; taking them out there would
        // shift the rest under the index.
        std::erase(_mermiler, nullptr);
    }
}

bool ZelkSkillFx::SafeStep(Mermi& m)
{
    m.lastFrame = Time::Frame();
    // Stays true if Step is cut short by an exception, so a broken bullet is stopped and freed
    // instead of failing again in each frame.
    bool isOver = true;
    if (!Base::Guard::Run("[ZELK-MERMI]", [&] { isOver = Step(m); }))
        m.StopEffects();
    return isOver;
}

bool ZelkSkillFx::Step(Mermi& m)
{
    // In this phase wake is the end of the fading; while waiting it was the start.
    if (m.phase == Mermi::Phase::Fading)
        return Time::Now() >= m.wake;
    if (m.phase == Mermi::Phase::Waiting) {
        if (Time::Now() < m.wake)
            return false;
        // The caster has gone or the cast was refused during the delay. Nothing was shown yet and
        // no carrier was taken, so it ends without any event.
        if (!m.owner || (m.c && m.c->Rejected))
            return true;
        // The carrier has to be there before either Begin, as both place it and hang effects on
        // it.
        m.phase = Mermi::Phase::Out;
        m.t0 = Time::Now();
        m.f0 = Time::Frame();
        TakeCarrier(m);
        m.fly ? BeginFly(m) : BeginStand(m);
        // Unless the switch is on, a flying bullet spends its first frame at its starting point. A
        // standing one goes on to its first check at once.
        if (m.fly && !KalkisKaresindeIlerle)
            return false;
    }
    if (m.fly ? FlyStep(m) : StandStep(m))
        return false;
    m.StopEffects();
    if (m.fly)
        Arrive(m);
    // The carrier is kept until the effects have had their time to fade, and only then does Step
    // report the end.
    m.phase = Mermi::Phase::Fading;
    m.wake = Time::Now() + Mermi::FadeSeconds;
    return false;
}

void ZelkSkillFx::OnSceneUnloading(Ref<Engine::Scene> scene)
{
    // This component goes with its own scene, so only the unloading of another one is dealt with.
    if (scene.Get() == &MyNode().Scene())
        return;
    // Taken out first, so a launch by a subscriber goes to a fresh list and does not disturb the
    // loop.
    std::vector<std::unique_ptr<Mermi>> all = std::exchange(_mermiler, {});
    for (std::unique_ptr<Mermi>& m : all) {
        m->StopEffects();
        // Set before Arrive so that How names the change of map. Arrived is still false for these,
        // so no hit effect is spawned.
        m->mapGone = true;
        // Those that took off get their end reported. Waiting ones never announced a start, and
        // fading ones have reported already.
        if (m->fly && m->phase == Mermi::Phase::Out)
            Base::Guard::Run("[ZELK-MERMI]", [&] { Arrive(*m); });
        Free(std::move(m));
    }
    // The freed entries are null by now but still count, so the number is right.
    if (Journal())
        Note(Format("harita boşaltıldı ({0}): {1} mermi bitti", scene->Name, all.size()));
}

// ---- one that flies

void ZelkSkillFx::BeginFly(Mermi& m)
{
    const Place exit = Bone(m.skeleton, m.b->blastBone);
    // Getting the skeleton itself back means that the named bone was not there; the log tells of
    // it.
    m.blastFound = exit && exit != m.skeleton;
    m.virt = m.start = (exit ? exit : m.owner)->WorldPosition();
    // Remembered for Dest, which needs a direction even after the owner has gone.
    m.fwd = m.owner->Forward();
    // Height above the ground at the start, which FlyStep keeps up in the flight mode OverGround.
    m.relA = m.start.Y - GroundAt(m.start.X, m.start.Z);
    if (m.target)
        m.destBone = Bone(Skeleton(m.target), "Bip01");

    // Too short when the destination is straight above or below. A zero vector has no direction,
    // so the owner's rotation is used.
    const Vec3 way = Flat(Dest(m) - m.start);
    // Placed before SpawnFlight, or the effects would start where a pooled carrier was last left.
    m.go->SetWorldPosition(m.start);
    m.go->SetWorldRotation(way.Length() > 0.01f ? Quat::Look(way.Normalized()) : m.owner->WorldRotation());
    SpawnFlight(m);
    if (Journal())
        Note(Format("mermi {0} uçuş (hız {1}, menzil {2}) efekt {3}", m.b->id, m.b->speed, m.b->range, m.list.size()));
    if (MermiLog())
        LogTakeOff(m);
    UcusBasladi.Raise(m.seq, m.go->Id());
}

Base::Vec3 ZelkSkillFx::Dest(const Mermi& m) const
{
    // Asked anew for each step, so a bullet with a target follows it. Without the bone it aims one
    // metre above the unit's origin.
    if (m.target)
        return m.destBone ? m.destBone->WorldPosition() : m.target->WorldPosition() + ChestHigh;
    // Straight ahead and level: from (2, 1.5, 3), facing (0, 0, 1) with range 10, it is (2, 1.5,
    // 13). While the owner is there its present facing counts, so the point turns with it.
    if (m.b->range > 0)
        return m.start + Flat(m.owner ? m.owner->Forward() : m.fwd).Normalized() * m.b->range;
    return Vec3{m.targetPos.X, GroundAt(m.targetPos.X, m.targetPos.Y), m.targetPos.Y} + ChestHigh;
}

int32_t ZelkSkillFx::UcusAdimi(const Vec3& destination, Vec3& virt, float& travelled, float speed, float dt, float range)
{
    // Speed counts as at least 1. With 10 m left, speed 20 and a frame of 0.1 s the step is 2 m,
    // and the point moves 2/10 of the way.
    const float left = Distance(virt, destination), step = std::max(speed, 1.0f) * dt;
    // Tested before the range, so a bullet sent straight ahead, whose destination lies just at its
    // range, arrives and does not count as spent. It also keeps the division below from meeting a
    // zero distance.
    if (left <= step) {
        virt = destination;
        travelled += left;
        return UcusVardi;
    }
    // Neither the point nor the distance changes here; the step that would reach the limit is not
    // taken.
    if (travelled + step >= range)
        return UcusAzamiMenzil;
    virt += (destination - virt) * (step / left);
    travelled += step;
    return UcusSuruyor;
}

bool ZelkSkillFx::FlyStep(Mermi& m)
{
    // The time limit also ends the chase after a target that keeps moving away.
    if (!m.go || Time::Now() - m.t0 >= Mermi::LongestFlight)
        return false;
    m.dtMax = std::max(m.dtMax, Time::Delta());
    const Vec3 destination = Dest(m);
    const int32_t result =
        UcusAdimi(destination, m.virt, m.travelled, m.b->speed, Time::Delta(), m.b->range > 0 ? m.b->range : UsualRange);
    if (result != UcusSuruyor) {
        m.atMaxRange = result == UcusAzamiMenzil;
        // At the end of its range it counts as arrived only if the row allows it and there is a
        // target. The carrier then jumps the rest of the way to it.
        m.arrived = !m.atMaxRange || (HitsAtMaxRange(*m.b) && m.target);
        if (m.arrived)
            m.go->SetWorldPosition(destination);
        return false;
    }

    // Just the drawn height follows the ground: with ground at 5 and relA 1.5 the carrier is at
    // 6.5. The point in virt keeps its straight line, so the distance flown is the same in either
    // mode.
    const Vec3 place{m.virt.X, m.b->flightMode == OverGround ? GroundAt(m.virt.X, m.virt.Z) + m.relA : m.virt.Y, m.virt.Z};
    // A move this small gives no usable direction, so the old rotation stays.
    if (const Vec3 moved = place - m.go->WorldPosition(); moved.Length() > 0.001f)
        m.go->SetWorldRotation(Quat::Look(moved.Normalized()));
    m.go->SetWorldPosition(place);
    m.steps++;
    return true;
}

void ZelkSkillFx::Arrive(const Mermi& m)
{
    // Raised before the hit effect, and for flights that failed as well; the arrived flag and the
    // text tell them apart.
    UcusBitti.Raise(m.seq, m.b->id, int32_t(Time::Frame() - m.f0), float(Time::Now() - m.t0), m.travelled, m.arrived, m.How());
    // HitFxSpawned is a running total, so the difference gives what this arrival added.
    const int32_t hitsBefore = HitFxSpawned;
    if (m.hitOnArrival && hitFx && m.arrived && m.target)
        SpawnHit(m.c, *m.b, m.target, 0, m.owner);
    if (MermiLog())
        LogArrival(m, HitFxSpawned - hitsBefore);
}

// ---- one that stands

void ZelkSkillFx::BeginStand(Mermi& m)
{
    const bool atTarget = m.b->blastPoint == "target";
    Vec3 place{m.targetPos.X, GroundAt(m.targetPos.X, m.targetPos.Y), m.targetPos.Y};
    // A bullet meant for the target that has none stays at the ground point. With a unit, the bone
    // decides, and the unit's own position if there is no bone.
    if (const Place unit = atTarget ? m.target : m.owner) {
        const Place bone = Bone(atTarget ? Skeleton(unit) : m.skeleton, m.b->blastBone);
        place = (bone ? bone : unit)->WorldPosition();
    }
    m.go->SetWorldPosition(place);
    m.go->SetWorldRotation(Fx::YawOf(*m.owner));
    SpawnFlight(m);
    if (Journal())
        Note(Format("mermi {0} (tür {1}, uçmaz) yerinde {2} efekt {3}, süre {4:0.##} sn", m.b->id, m.b->type, m.b->blastPoint,
                    m.list.size(), m.b->duration));
}

bool ZelkSkillFx::StandStep(const Mermi& m)
{
    // Lasts at least 0.1 s by the clock, but ends sooner once none of its effects is alive. One
    // that got no effects ends at its first check.
    return Time::Now() - m.t0 < std::max(m.b->duration, 0.1f)
           && std::ranges::any_of(
               m.list, [](const Mermi::Effect& effect) { return effect.Fx && effect.Fx->Alive(effect.Generation); });
}

// ---- carriers and their effects

void ZelkSkillFx::SpawnFlight(Mermi& m)
{
    for (const ZelkSkillFxRef& entry : m.b->flight) {
        const auto effect = Fx::ZelkFx::SpawnAt(entry.effectId, m.go, m.go, true, {});
        // An effect that cannot be made is counted and left out; the bullet goes on with the rest,
        // or with none.
        if (!effect) {
            Skipped++;
            continue;
        }
        m.list.push_back({effect, effect->Generation});
        FlightFxSpawned++;
        Spawned.Raise("flight", m.c, effect);
    }
}

void ZelkSkillFx::TakeCarrier(Mermi& m)
{
    // Takes from the end until one is usable. References to destroyed nodes are passed over, and
    // an active one is reported and dropped, since sharing it would let two bullets move one node.
    for (; !m.go && !_tasiyicilar.empty(); _tasiyicilar.pop_back()) {
        const Place& idle = _tasiyicilar.back();
        if (idle && idle->ActiveSelf())
            Base::Log::Error("[ZELK-MERMI] HATA: kullanımdaki taşıyıcı havuzda ({0})", idle->Name);
        else
            m.go = idle;
    }
    // Noted before a new node is made, because afterwards the two cases look alike.
    m.carrierPooled = bool(m.go);
    if (!_carrierRoot)
        _carrierRoot = MyNode().AddChild("_mermiler");
    if (!m.go)
        m.go = _carrierRoot->AddChild("");
    m.go->Name = "_mermi_" + std::to_string(m.b->id);
    m.go->SetActive(true);
}

void ZelkSkillFx::Free(std::unique_ptr<Mermi> m)
{
    if (m->go) {
        // Effects may still be alive. Without this they would follow the carrier to the next
        // bullet that uses it.
        for (const Mermi::Effect& effect : m->list)
            if (const auto follow = effect.Fx ? effect.Fx->MyNode().Find<Fx::ZelkFxFollow>() : nullptr;
                follow && follow->target == m->go)
                follow->target = nullptr;
        // Switched off before it goes to the pool, as TakeCarrier throws out active ones.
        m->go->SetActive(false);
        if (_tasiyicilar.size() < MaxIdle)
            _tasiyicilar.push_back(m->go);
        else
            m->go->Destroy();
    }
    *m = {};
    // Already blank here, so an idle record holds no cast, unit or effect. Beyond MaxIdle it is
    // simply destroyed.
    if (_mermiHavuz.size() < MaxIdle)
        _mermiHavuz.push_back(std::move(m));
}

// ---- the detailed log

const Base::Switch tellsBullets("-zelkMermiLog", "the log tells of each bullet");

bool ZelkSkillFx::MermiLog()
{
    // Decided at the first call; a later change of the environment has no effect.
    static const bool isOn = tellsBullets.IsGiven() || Base::Program::Environment("ZELK_MERMI_LOG") == "1";
    return isOn;
}

void ZelkSkillFx::LogTakeOff(const Mermi& m) const
{
    const Vec3 destination = Dest(m);
    const float distance = Distance(m.start, destination);
    // The numbers in braces are places in the argument list, not the order in the text, so a new
    // value is best added at the end. The expected time uses the same least speed of 1 as
    // UcusAdimi.
    Base::Log::Info(
        "[ZELK-MERMI] kalkış mermi {0} efekt {1} (çizilen {2}) {3} → {4} hedef {5} mesafe {6:0.00} m hız {7:0.##} menzil "
        "{8:0.##} beklenen {9:0.000} sn t={10:0.000} | sıra #{21} atan {22} fırlatma t={23:0.000} taşıyıcı#{24} kare#{11} "
        "dt={12:0.0000} udt={13:0.0000} ts={14:0.###} maxdt={15:0.###} taşıyıcı {16} durum {17} çıkış kemiği {18} hedef "
        "kemiği {19} kalkışta-adım {20}",
        m.b->id, FlightIds(*m.b), m.list.size(), PointText(m.start), PointText(destination), m.target ? m.target->Name : "nokta",
        distance, m.b->speed, m.b->range, distance / std::max(m.b->speed, 1.0f), Time::Now(), Time::Frame(), Time::Delta(),
        Time::UnscaledDelta(), Time::Scale(), Time::LargestDelta(), m.carrierPooled ? "havuz" : "yeni",
        m.reused ? "havuz" : "yeni", Format(m.blastFound ? "'{0}'" : "KÖK('{0}' yok)", m.b->blastBone),
        !m.target    ? "-"
        : m.destBone ? "Bip01"
                     : "YOK(kök+1m)",
        KalkisKaresindeIlerle ? "evet(eski)" : "hayır", m.seq, m.owner->Name, m.tLaunch, m.go->Id());
}

void ZelkSkillFx::LogArrival(const Mermi& m, int32_t hits)
{
    // The number after "sıra" is the one LogTakeOff prints, which joins the two lines of a flight.
    // The place is "-" if the carrier has gone.
    Base::Log::Info("[ZELK-MERMI] varış mermi {0} efekt {1} {2} → {3} süre {4:0.000} sn kare {5} yol {6:0.00} m sonuç {7}, vuruş "
                    "efekti {8} t={9:0.000} | sıra #{14} adım {10} kare#{11} dt={12:0.0000} en büyük dt={13:0.0000}",
                    m.b->id, FlightIds(*m.b), PointText(m.start), m.go ? PointText(m.go->WorldPosition()) : "-",
                    Time::Now() - m.t0, Time::Frame() - m.f0, m.travelled, m.How(), hits, Time::Now(), m.steps, Time::Frame(),
                    Time::Delta(), m.dtMax, m.seq);
}

}
