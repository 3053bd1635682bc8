/*
 * Fires normal-attack bullets from a ring of eight avatars at one target and checks what the skill
 * effects report about them. Steps looks up the bullet, builds the stage and warms up the carrier
 * pool, on which the later phases rely; then come the memory phases and the flight phases. Firing
 * goes through Fire, and the checks compare the number it returns with counters, with the events
 * for take-off, end and hit, or with the carriers left in the scene. Static switches of the
 * effects are changed on the way and put back, so the phases depend on their order.
 */
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Features/Skills/ZelkSkillDef.h"
#include "Features/Skills/ZelkSkillFx.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Presentation/Fx/ZelkFx.h"
#include "SelfTests/Scenario.h"

#include <map>
#include <numbers>
#include <set>

#include <dlfcn.h>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Node;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Fx::ZelkFx::MaxActiveOverride;
using Game::ZelkAvatar;
using Skills::ZelkSkillFx;
namespace Time = Engine::Time;

/// Bullets of normal attacks, fired by eight at one: each takes off once, flies for a frame at least, hits once, ends with its
/// map, and gives its carrier back.
class ZelkMermiGcTest final : public Scenario {
    static constexpr int32_t Prof = 2, Attackers = 8, Shots = 4;
    // The attackers take the ids from FirstCrid upwards, here 6000 to 6007, so NearCrid at 6100
    // stays clear of them. Raising Attackers above 100 would make them collide.
    static constexpr uint32_t TargetCrid = 5000, FirstCrid = 6000, NearCrid = 6100;
    static constexpr Vec2 Middle{100, 100};

    Routine Steps() override;
    Routine WarmUp();
    Routine Idle();
    Routine Load(std::string label);
    void CheckEmpty(const std::string& when);
    Routine Davranis();
    Routine Takilma();
    Routine TakeOffNearby(bool oldRule);
    Routine Coklu();
    Routine Harita();

    static Ref<ZelkAvatar> Avatar(const std::string& name, uint32_t crid, Vec2 at, float facing);
    static void Skeleton(Node& owner);
    int32_t Fire(const Ref<ZelkAvatar>& attacker) const;
    int32_t FireAll(int32_t shots = 1) const;    // of each of them
    // Dereferences Instance unchecked, so it may be used only after Steps has waited for the
    // instance and found it.
    static ZelkSkillFx& Fx() { return *ZelkSkillFx::Instance; }

    std::vector<Ref<ZelkAvatar>> _attackers;
    Ref<ZelkAvatar> _target;
    uint32_t _unit = 0;
    float _speed = 0;         // of a bullet, metres a second
    double _idleBytes = 0;    // that a frame without bullets allocates
};

namespace {

const Scenario::Entry<ZelkMermiGcTest> mermiGcTest({.Switch = "-zelkMermiGcTest",
                                                    .Tag = "[MERMI-GC]",
                                                    .Report = "mermi_gc.txt",
                                                    .Kind = ScenarioKind::Offline,
                                                    .Form = ReportForm::Lines,
                                                    .Folder = "mermi_gc",
                                                    .LogsInItself = true});

// Both are compared as text with the reason that UcusBitti hands over, so they have to match it
// letter for letter.
constexpr const char* Arrived = "vardı";
constexpr const char* MapChanged = "harita değişti";

/// What the main thread has asked memory for since the start; none where nothing counts it.
std::optional<int64_t> AllocatedBytes()
{
    // The counter is looked up by name at run time and just once. If no loaded module exports it,
    // the pointer stays null and callers get an empty optional instead of a link error.
    static const auto count = reinterpret_cast<int64_t (*)()>(::dlsym(RTLD_DEFAULT, "ZelkAllocatedBytes"));
    return count ? std::optional(count()) : std::nullopt;
}

/// Game time that steps evenly, whatever a frame takes.
struct EvenFrames {
    explicit EvenFrames(float seconds) { Time::SetCaptureStep(seconds); }
    // The step goes back to 0 when the scope ends, also if the routine is torn down halfway;
    // otherwise later phases would go on with the slow frames.
    ~EvenFrames() { Time::SetCaptureStep(0); }
};

}

Routine ZelkMermiGcTest::Steps()
{
    // A limit far above what the phases need keeps effects from being dropped for lack of room.
    // Load lowers it to 0 for its own duration and then returns to this value.
    undo.Set(MaxActiveOverride, 100'000);
    // TakeOffNearby flips this static, so its value is remembered here for the case that the
    // scenario ends in between.
    undo.Keep(ZelkSkillFx::KalkisKaresindeIlerle);
    co_await Await([] { return bool(ZelkSkillFx::Instance); }, 10);
    if (!ZelkSkillFx::Instance)
        co_return Fail("ZelkSkillFx yok");
    const auto* const data = ZelkSkillFx::Instance ? ZelkSkillFx::NormalBulletsOf(Prof) : nullptr;
    const auto* const figure = Game::ZelkClassCatalog::Get(Prof);
    if (!data || !figure || figure->attackUnits.empty())
        co_return Fail(Format("meslek {0}: normal saldırı verisi yok", int32_t(Prof)));
    _unit = uint32_t(figure->attackUnits.front());
    // The bullet is found in three steps: unit to level, the level's first damage entry to a
    // bullet id, and that id to the bullet's data. A gap in any of them makes hasBullet false.
    const auto level = data->byUnit.find(int32_t(_unit));
    const bool hasBullet = level != data->byUnit.end() && !level->second->damages.empty()
                           && data->bullets.contains(level->second->damages.front().bullet);
    Check(hasBullet && data->bullets.at(level->second->damages.front().bullet)->Flies(),
          Format("meslek {0} birim {1} uçan bir mermi atar", int32_t(Prof), _unit));
    // Without a flying bullet the at() below could throw and no later check would mean anything,
    // so a failed check ends the scenario here.
    if (!fails.empty())
        co_return;
    _speed = data->bullets.at(level->second->damages.front().bullet)->speed;

    _target = Avatar("MermiHedef", TargetCrid, Middle, 0);
    for (int32_t i = 0; i < Attackers; i++) {
        // The attackers stand on a circle of 10 m around the target, 360 / 8 = 45 degrees apart,
        // and face its centre. Degrees are turned into radians for the facing.
        const Vec2 at = Middle + Heading(float(i) * 360 / Attackers) * 10;
        _attackers.push_back(Avatar(Format("MermiAtan_{0}", i), FirstCrid + uint32_t(i), at,
                                    Degrees(Middle - at) * std::numbers::pi_v<float> / 180));
    }
    co_await WarmUp();
    if (!Engine::Application::HasArgument("-zelkMermiUcus")) {    // nothing but flights
        co_await Idle();
        co_await Load("günlük açık");
        // The journal's state is captured when this line runs, so it has to stand before
        // SetJournal(false); afterwards it would save the changed value.
        undo.Later([journal = ZelkSkillFx::Journal()] { ZelkSkillFx::SetJournal(journal); });
        ZelkSkillFx::SetJournal(false);    // as players have it
        co_await Load("günlük kapalı");
    }
    co_await Davranis();
    co_await Takilma();
    co_await Coklu();
    co_await Harita();
}

Routine ZelkMermiGcTest::WarmUp()
{
    // With one bullet a shot this makes 30 × 8 × 4 = 960 bullets. What is allocated once, such as
    // pooled carriers, then exists before Load measures, and Takilma needs a pool that isn't
    // empty.
    for (int32_t frame = 0; frame < 30; frame++) {
        FireAll(Shots);
        co_await Engine::NextFrame();
    }
    co_await Seconds(3);
    CheckEmpty("ısınma");
}

/// What carries a bullet goes back when it has arrived, whether or not anything was drawn with it.
void ZelkMermiGcTest::CheckEmpty(const std::string& when)
{
    // Walks the whole tree, below inactive nodes too, and counts active ones by their name prefix.
    // It is a std::function because a lambda needs a name to call itself.
    const std::function<int32_t(const Node&)> carriers = [&](const Node& node) {
        int32_t count = node.Active() && node.Name.starts_with("_mermi_");
        for (const auto& child : node.Children())
            count += carriers(*child);
        return count;
    };
    int32_t flying = 0;
    for (const Ref<Node>& root : Engine::AllRoots())
        flying += carriers(*root);
    // Two independent counts must agree on zero: the nodes found in the scenes and the effects'
    // own tally of live bullets.
    Check(flying == 0 && Fx().BulletsLive() == 0,
          Format("{0}: boşaldıktan sonra etkin mermi taşıyıcısı yok ({1})", when, flying));
}

Routine ZelkMermiGcTest::Idle()
{
    constexpr int32_t frames = 120;
    // Where nothing counts allocations both readings become 0, and so does the idle rate; Load
    // then skips its memory check anyway.
    const int64_t before = AllocatedBytes().value_or(0);
    co_await Frames(frames);
    _idleBytes = double(AllocatedBytes().value_or(0) - before) / frames;
    Step(Format("boşta: {0:0.##} B/kare ({1} kare)", _idleBytes, frames));
}

/// Bullets without a place for their effects: each drops two of them, and nothing else goes wrong.
Routine ZelkMermiGcTest::Load(std::string label)
{
    constexpr int32_t frames = 240, mostBytes = 1000;
    const int32_t counted = Fx().NormalBullets, dropped = Zelk::Fx::ZelkFx::Dropped;
    // With no room at all the flight effect and the hit effect of a bullet are both dropped, so
    // the figure per bullet leaves out the cost of showing effects.
    const auto before = std::exchange(MaxActiveOverride, 0);
    const std::optional<int64_t> allocated = AllocatedBytes();
    const int64_t firstFrame = Time::Frame();
    int32_t bullets = 0;
    for (int32_t frame = 0; frame < frames; frame++) {
        bullets += FireAll(Shots);
        co_await Engine::NextFrame();
    }
    // The last bullets have to land before anything is counted, since their hit effects are
    // dropped only on arrival.
    co_await Seconds(3);
    if (allocated) {
        // The idle rate is taken off for all frames that passed, the three seconds of waiting
        // included. At 50 B idle and 300 frames, for instance, 15,000 B don't count against the
        // bullets.
        const double net = double(*AllocatedBytes() - *allocated) - _idleBytes * double(Time::Frame() - firstFrame);
        Check(net / bullets < mostBytes, Format("mermi başına {0:0.##} B (en çok {1})", net / bullets, mostBytes));
    } else {
        Skip("mermi başına ayrılan bellek", "bu koşuda ayırmalar sayılmıyor");
    }
    MaxActiveOverride = before;
    Step(Format("yük: {0} mermi ({1} atan × {2} atış × {3} kare), efekt bütçesi 0, bu evrede düşen efekt {4}", bullets,
                int32_t(Attackers), int32_t(Shots), frames, Zelk::Fx::ZelkFx::Dropped - dropped));
    // One bullet a shot gives 8 × 4 × 240 = 7,680 bullets and so 15,360 dropped effects. A
    // different number would mean that the load was not the same with the journal on and off.
    Check(Zelk::Fx::ZelkFx::Dropped - dropped == 2 * bullets, Format("[{2}] eşit koşul: düşen efekt {0} = 2 × {1} (uçuş + vuruş)",
                                                                     Zelk::Fx::ZelkFx::Dropped - dropped, bullets, label));
    Check(Fx().NormalBullets - counted == bullets,
          Format("[{2}] NormalBullets sayacı {0} = {1}", Fx().NormalBullets - counted, bullets, label));
    CheckEmpty(label);
}

// ---- the stage

Ref<ZelkAvatar> ZelkMermiGcTest::Avatar(const std::string& name, uint32_t crid, Vec2 at, float facing)
{
    const Ref<ZelkAvatar> avatar = Node::Create(name)->Add<ZelkAvatar>();
    avatar->crid = crid;
    avatar->profession = Prof;
    avatar->Place(at.X, at.Y, facing);
    Skeleton(avatar->MyNode());
    return avatar;
}

/// As many bones as a figure has, since bullets look for theirs by name.
void ZelkMermiGcTest::Skeleton(Node& owner)
{
    constexpr int32_t links = 10;
    const Ref<Node> model = owner.AddChild("model");
    model->Add<Engine::Animator>();
    const Ref<Node> root = model->AddChild("Bip01");
    root->SetPosition({0, 1, 0});
    Ref<Node> last;
    for (const char* const chain :
         {"Bip01 Spine", "Bip01 L Thigh", "Bip01 R Thigh", "Bip01 L Clavicle", "Bip01 R Clavicle", "Bip01 Neck"}) {
        // Six chains of ten links hang from the root, named like "Bip01 Spine", "Bip01 Spine1" up
        // to "Bip01 Spine9". After the loop, last is the tip of the neck chain.
        last = root;
        for (int32_t i = 0; i < links; i++) {
            last = last->AddChild(i == 0 ? std::string(chain) : Format("{0}{1}", chain, i));
            last->SetPosition({0, 0.05f, 0});
        }
    }
    // The hands and the head are strung one below the other on the neck. That is no real anatomy,
    // but the names exist, and that is what the lookup needs.
    for (const char* const end : {"Bip01 R Hand", "Bip01 L Hand", "Bip01 Head"})
        last = last->AddChild(end);
}

int32_t ZelkMermiGcTest::Fire(const Ref<ZelkAvatar>& attacker) const
{
    // Returns how many bullets were launched, which the phases add up as the expected number. The
    // unit and the target must have been set by Steps.
    return Fx().NormalAttackBullets(attacker, _unit, &_target->MyNode(), Middle, _target->crid);
}

int32_t ZelkMermiGcTest::FireAll(int32_t shots) const
{
    int32_t bullets = 0;
    for (int32_t shot = 0; shot < shots; shot++)
        for (const Ref<ZelkAvatar>& attacker : _attackers)
            bullets += Fire(attacker);
    return bullets;
}

// ---- flights

Routine ZelkMermiGcTest::Davranis()
{
    constexpr int32_t shots = 10;
    int32_t seen = 0;
    double fired = 0;
    float slowest = 0, fastest = 99;
    const int32_t flights = Fx().FlightFxSpawned, hits = Fx().HitFxSpawned;
    // The handler refers to locals of this routine, so the subscription must not outlive them.
    const auto watching = Fx().Spawned.Subscribe([&](const std::string& kind, const auto&, const auto&) {
        if (kind != "hit")
            return;
        seen++;
        const auto flown = float(Time::Now() - fired);
        slowest = std::max(slowest, flown);
        fastest = std::min(fastest, flown);
    });
    for (int32_t i = 0; i < shots; i++) {
        fired = Time::Now();
        Fire(_attackers[size_t(i % Attackers)]);
        // Waiting two seconds keeps shots apart, so that a hit is timed against its own shot; a
        // longer flight would be measured from the next one.
        co_await Seconds(2);
    }
    Check(Fx().FlightFxSpawned - flights == shots, Format("10 mermi → uçuş efekti {0}", Fx().FlightFxSpawned - flights));
    Check(Fx().HitFxSpawned - hits == shots && seen == shots,
          Format("varışta tek vuruş: vuruş efekti {0}, olay {1}", Fx().HitFxSpawned - hits, seen));
    Step(Format("atıştan vuruşa süre: en az {0:0.00} sn, en çok {1:0.00} sn", fastest, slowest));
}

/// On a slow machine a bullet that has just left still has to be seen.
Routine ZelkMermiGcTest::Takilma()
{
    Step(Format("takılma evresi: havuzda taşıyıcı {0}", Fx().CarriersPooled()));
    // A carrier taken from the pool may bring state from its last flight, so the phase has to run
    // with reused ones.
    Check(Fx().CarriersPooled() > 0, "havuz ısınmış (yeniden kullanılan taşıyıcı)");
    co_await TakeOffNearby(false);
    co_await TakeOffNearby(true);
}

Routine ZelkMermiGcTest::TakeOffNearby(bool oldRule)
{
    constexpr float slowFrame = 0.2f, near = 3.2f, slack = 0.001f;
    constexpr int32_t framesApart = 12;
    const int32_t bullets = oldRule ? 3 : 12;
    const Ref<ZelkAvatar> shooter = Avatar("MermiAtan_Yakin", NearCrid, Middle - Vec2{0, near}, 0);
    int32_t ended = 0, fit = 0, atOnce = 0;
    const auto watching = Fx().UcusBitti.Subscribe(
        [&](int32_t, int32_t, int32_t frames, float seconds, float path, bool arrived, const std::string&) {
            ended++;
            // A flight fits if it arrived, lasted a frame or more, covered some way and was no
            // faster than the bullet's speed. At 16 m/s, say, 3.2 m need 0.2 s, less the slack of
            // 0.001 s for rounding.
            fit += arrived && frames >= 1 && path > 0 && seconds >= path / _speed - slack;
            atOnce += frames == 0 && seconds == 0;
            Step(Format("{0}: kare {1} süre {2:0.000} sn yol {3:0.00} m vardı {4}", oldRule ? "eski kural" : "J27", frames,
                        seconds, path, arrived));
        });
    {
        const EvenFrames even(slowFrame);
        ZelkSkillFx::KalkisKaresindeIlerle = oldRule;
        for (int32_t i = 0; i < bullets; i++) {
            Fire(shooter);
            // Twelve frames of 0.2 s give a bullet 2.4 s of game time to end before the next is
            // fired, and the last one to end before the checks.
            co_await Frames(framesApart);
        }
        // The phases that follow expect the new rule, so the switch can't wait for the undo at the
        // end of the scenario.
        ZelkSkillFx::KalkisKaresindeIlerle = false;
    }
    shooter->MyNode().Destroy();
    if (oldRule)    // which proves that the other check can fail
        Check(ended == bullets && atOnce == bullets,
              Format("negatif kontrol (eski kural): {0}/{1} mermi kalkış karesinde 0 sn / 0 kare", atOnce, bullets));
    else
        Check(ended == bullets && fit == bullets,
              Format("J27 dt 0.2 sn: {0}/{1} mermi ≥ 1 kare, ≥ yol / hız, yol > 0 (biten {2})", fit, bullets, ended));
}

Routine ZelkMermiGcTest::Coklu()
{
    constexpr float slowFrame = 0.33f;
    struct TakeOff {
        int32_t Count = 0, Carrier = 0;
        int64_t Frame = 0;
    };
    std::map<int32_t, TakeOff> takeOffs;    // by launch
    std::map<int32_t, std::string> ends;
    const auto beginnings = Fx().UcusBasladi.Subscribe(
        [&](int32_t launch, int32_t carrier) { takeOffs[launch] = {takeOffs[launch].Count + 1, carrier, Time::Frame()}; });
    const auto endings =
        Fx().UcusBitti.Subscribe([&](int32_t launch, int32_t, int32_t, float, float, bool, const std::string& how) {
            // A second end overwrites the reason with a text that equals no real one, so the
            // launch drops out of the arrived count.
            ends[launch] = ends.contains(launch) ? "İKİ KEZ" : how;
        });
    int32_t fired = 0;
    {
        const EvenFrames even(slowFrame);
        for (int32_t round = 0; round < 2; round++) {
            fired += FireAll();
            co_await Engine::NextFrame();
        }
        // Fifteen frames of 0.33 s are nearly five seconds of game time, enough for both rounds to
        // land.
        co_await Frames(15);
    }
    std::map<int64_t, std::vector<int32_t>> carriers;    // by frame
    for (const auto& [launch, takeOff] : takeOffs)
        carriers[takeOff.Frame].push_back(takeOff.Carrier);
    size_t most = 0;
    bool areApart = true;
    for (const auto& [frame, together] : carriers) {
        most = std::max(most, together.size());
        // A set drops duplicates: eight take-offs in one frame with seven different carriers give
        // 7 against 8, and two bullets have shared a carrier.
        areApart &= std::set(together.begin(), together.end()).size() == together.size();
    }
    const auto once = std::ranges::count_if(takeOffs, [](const auto& each) { return each.second.Count == 1; });
    const auto arrived = std::ranges::count_if(ends, [](const auto& each) { return each.second == Arrived; });
    Step(Format("çoklu kalkış: {0} fırlatma, {1} kalkış, bir karede en çok {2}, bitiş {3}", fired, takeOffs.size(), most,
                ends.size()));
    Check(fired == 2 * Attackers && once == fired && int32_t(takeOffs.size()) == fired,
          Format("dt 0.33 sn: {0} fırlatma → her biri tam bir kez kalktı ({1}/{2})", fired, once, takeOffs.size()));
    Check(areApart && most >= Attackers, Format("aynı karede kalkan {0} merminin taşıyıcısı ayrı ({1})", most, areApart));
    Check(arrived == fired && int32_t(ends.size()) == fired,
          Format("hepsi vardı: {0}/{1} (taşıyıcı yok / iki kez bitiş yok)", arrived, ends.size()));
}

Routine ZelkMermiGcTest::Harita()
{
    const Ref<Engine::Scene> before = Engine::Scene::Active(), map = Engine::Scene::Create("J27_HaritaTaklidi");
    Engine::Scene::SetActive(map);
    int32_t takeOffs = 0;
    std::vector<std::string> ends;
    const auto beginnings = Fx().UcusBasladi.Subscribe([&](int32_t, int32_t) { takeOffs++; });
    const auto endings = Fx().UcusBitti.Subscribe(
        [&](int32_t, int32_t, int32_t, float, float, bool, const std::string& how) { ends.push_back(how); });
    const int32_t fired = FireAll();
    co_await Await([&] { return takeOffs >= fired; }, 3);
    co_await Frames(6);
    // Read before the unloading: all bullets must still be in the air at this point, or their end
    // would say nothing about the change of map.
    const int32_t pooled = Fx().CarriersPooled(), flying = Fx().BulletsLive();
    Engine::Scene::SetActive(before);
    map->Unload();
    co_await Frames(2);
    const auto changed = std::ranges::count(ends, MapChanged), lost = std::ranges::count(ends, "taşıyıcı yok");
    Step(Format("harita taklidi: {0} fırlatma, {1} kalkış, boşaltmada uçan {2}, bitiş {3} ", fired, takeOffs, flying, ends.size())
         + Format("(harita değişti {0}, taşıyıcı yok {1}), havuz {2} → {3}", changed, lost, pooled, Fx().CarriersPooled()));
    Check(takeOffs == fired && flying == fired && changed == fired && int32_t(ends.size()) == fired,
          Format("harita boşaltma: «taşıyıcı yok» {0}, «harita değişti» {1}/{2}", lost, changed, fired));
    // The pool should grow by the bullets that were cut off, but not beyond MaxIdle. With 20
    // pooled and 8 fired, 28 are expected, or MaxIdle if that is less.
    Check(Fx().BulletsLive() == 0 && Fx().CarriersPooled() >= std::min(pooled + fired, int32_t(ZelkSkillFx::MaxIdle)),
          Format("taşıyıcılar havuza döndü ({0}), uçan mermi kalmadı ({1})", Fx().CarriersPooled(), Fx().BulletsLive()));
}

}
