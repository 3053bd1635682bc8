/*
 * Plays one monster's life from first blow to removal inside the quest path test, and measures the
 * steps of all monsters near the player meanwhile. AnimTest goes to the place, starts AnimSampler
 * beside itself and then leads a Hunt through its phases in order; the sampler hangs an AnimProbe
 * on each monster that comes near. The phases leave their findings in the Hunt, the probes theirs
 * in _animProbes, and Hunt::Judge weighs both. The _animSampling flag ties the sampler's life to
 * the hunt. CheckModel stands apart and reports kinds without a usable model.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"

#include <array>
#include <ranges>

/// How monsters move: they walk about, run after the player, strike, die, sink into the ground and are gone.
namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Engine::Time::Unscaled;
using Game::ZelkNpc;
using Motion = Game::ZelkNpc::Motion;

/// Measures a monster's steps, behind the pose of each frame: a planted foot stands still while the body goes on.
class ZelkQuestPathTest::AnimProbe final : public Engine::Component {
public:
    // Cleared by the sampler when it ends, so that movement after the hunt does not enter the
    // sums.
    bool active = true;
    int32_t moveFrames = 0, runFrames = 0, clipOk = 0;
    float slipSum = 0, bodySum = 0;    // sums of speeds; of the slower foot

    // Can be asked of a probe that never counted a frame: the percentage then divides by 1, and
    // the sliding shows as -1, a value no real ratio can have.
    std::string ProbeLine() const
    {
        constexpr size_t mostClips = 8;
        return Format("  '{0}' D1 {1} {2}: hareket karesi {3} (yürüme {4}, koşma {5}), doğru yuva klibi {6:0}%, ayak kayması "
                      "{7:0.00}, durumlar [{8}], klipler [{9}]",
                      _monster->displayName, _monster->excelId, _monster->figure, moveFrames, moveFrames - runFrames, runFrames,
                      100 * float(clipOk) / float(std::max(moveFrames, 1)), bodySum > 0 ? slipSum / bodySum : -1,
                      Scenario::List(_states, ","), Scenario::List(_clips | std::views::take(mostClips), ", "));
    }

    void Start() override
    {
        _monster = MyNode().Find<ZelkNpc>();
        _left = MyNode().FindDeep("Bip01 L Foot");
        _right = MyNode().FindDeep("Bip01 R Foot");
    }

    void LateUpdate() override
    {
        constexpr float standing = 0.3f;    // metres a second
        const float seconds = Engine::Time::Delta();
        // Very short frames are left out because the speeds are divided by their length.
        if (!active || !_monster || !_left || !_right || seconds < 1e-4f)
            return;
        _states.insert(_monster->MotionName());
        if (!_monster->CurrentClip.empty())
            _clips.insert(_monster->CurrentClip);
        const Places now{Ground(*_left), Ground(*_right), Ground(MyNode())};
        const auto speed = [&](size_t place) { return (now[place] - _last[place]).Length() / seconds; };
        // The exchange stands first so that it happens on every measured frame, even for a monster
        // at rest. The first such frame has no earlier place to compare with and only fills _last.
        if (std::exchange(_hasLast, true) && _monster->Moving() && !_monster->dead && speed(2) > standing) {
            moveFrames++;
            runFrames += _monster->Running();
            // For feet at 0.5 and 7 m/s under a body at 4 it adds 0.5 against 4, a ratio of about
            // 0.13; a gliding model has both feet at body speed and gives 1.
            slipSum += std::min(speed(0), speed(1));
            bodySum += speed(2);
            // A monster without unit motions never scores here, whatever its slot says, so it
            // pulls the share of right clips down.
            clipOk += _monster->UsesUnitMotions() && _monster->CurrentSlot == (_monster->Running() ? 1 : 0);
        }
        _last = now;
    }

private:
    using Places = std::array<Base::Vec2, 3>;
    // Only X and Z are kept, so the lift of a foot is not taken for sliding.
    static Base::Vec2 Ground(const Engine::Node& node) { return {node.Position().X, node.Position().Z}; }

    Npc _monster;
    Engine::Ref<Engine::Node> _left, _right;
    Places _last;
    bool _hasLast = false;
    std::set<std::string> _states, _clips;
};

/// One monster, from its first blow to its end.
struct ZelkQuestPathTest::Hunt {
    // A reference to the running test. The Hunt is a local of AnimTest, which waits for each
    // phase, so the phases do not outlive it.
    ZelkQuestPathTest& Play;
    std::string Label;
    // Can become empty at any wait, when the monster is removed; the phases test it again after
    // waiting.
    Npc Target = {};
    // Filled by the phases and read by Judge. The saw flags only ever go from false to true, and
    // removed can be true only together with killed.
    bool sawBeHit = false, sawRun = false, sawSkill = false, killed = false, removed = false;
    std::string skillClip = {}, deathClip = {};

    // The label keeps the pictures of different runs apart: with "once" the first is
    // p31_anim_once_1_yurume.png.
    Routine Shot(std::string phase) { return Play.Shot("p31_anim_" + Label + "_" + phase + ".png"); }
    void Attack() { Play.Try(Play.client->combat->Attack(Target)); }

    Routine WatchWalkers();
    Routine Approach();
    Routine BeChased();
    Routine BeStruck();
    Routine Kill();
    Routine WatchCorpse();
    void Judge();
};

Routine ZelkQuestPathTest::AnimTest(std::string label)
{
    constexpr float cameraDistance = 11, near = 25;
    constexpr double longestWay = 60;
    Step("P31 animasyon testi (" + label + ")" + (ZelkNpc::Legacy ? " — P30 animatörleri (-zelkNpcAnimLegacy)" : ""));
    const int32_t scene = IntArg("-zelkAnimScene", 1);
    const auto kind = uint32_t(IntArg("-zelkAnimNpc", 18011));
    const Vec2 centre = PointArg("-zelkAnimPos", {532.7f, 330.4f});
    Chat(Format(".goto {0} {1:0} {2:0}", scene, centre.X, centre.Y));
    co_await WaitFor([&] { return client->SceneId == scene && InWorld() && (Here() - centre).Length() < near; }, longestWay,
                     Format(".goto {0} ({1:0}, {2:0})", scene, centre.X, centre.Y), Soft);
    // Checks again what matters after the wait: the scene must be right, but landing farther than
    // 25 from the centre is put up with.
    if (client->SceneId != scene || !InWorld())
        co_return Fail(Format("animasyon testi: sahne {0}'e geçilemedi", scene));
    co_await Seconds(3);

    Chat(".god 1");
    if (client->camRig)
        client->camRig->distance = cameraDistance;
    // Must be set before the sampler starts, because its loop tests the flag first and would end
    // at once.
    _animSampling = true;
    Run(AnimSampler());
    const auto isWanted = [kind](const Npc& each) { return each->excelId == kind; };
    co_await WaitFor([&] { return std::ranges::any_of(Monsters(), isWanted); }, 20, Format("NPC {0} görünür", kind), Soft);
    Hunt hunt{*this, label};
    co_await hunt.WatchWalkers();
    // Sorted by distance, so the search below finds the nearest monster of the wanted kind. If
    // there is none, the nearest of any kind is hunted.
    const std::vector<Npc> monsters = NearestFirst(Monsters(), Here());
    const auto wanted = std::ranges::find_if(monsters, isWanted);
    if (!monsters.empty()) {
        hunt.Target = wanted == monsters.end() ? monsters.front() : *wanted;
        co_await hunt.Approach();
        co_await hunt.BeChased();
        co_await hunt.BeStruck();
        co_await hunt.Kill();
        co_await hunt.WatchCorpse();
        client->combat->CancelEngage();
    }
    // Reached with or without a monster, so the sampler's loop comes to an end either way.
    _animSampling = false;
    Chat(".god 0");
    if (monsters.empty())
        co_return Fail("animasyon testi: canavar yok");
    hunt.Judge();
}

/// Runs beside the hunt, and measures all that come near.
Routine ZelkQuestPathTest::AnimSampler()
{
    constexpr float near = 35;
    // While there is no Self the list is empty, so nothing is measured but the loop goes on. The
    // lookup by crid keeps a second probe from being hung on the same monster.
    for (; _animSampling; co_await NextFrame())
        for (const Npc& monster : client->Self ? Monsters() : std::vector<Npc>())
            if (monster->hasModel && DistanceTo(monster) <= near && !_animProbes.contains(monster->crid))
                _animProbes[monster->crid] = monster->MyNode().Add<AnimProbe>();
    for (const auto& [_, probe] : _animProbes)
        if (probe)
            probe->active = false;
}

Routine ZelkQuestPathTest::Hunt::WatchWalkers()
{
    constexpr double longEnough = 12, settling = 1.5;
    constexpr float near = 14;
    std::map<std::string, int32_t> seen;
    // Counts by name and level, so three wolves of level 5 become one entry "wolf Sv5×3".
    for (const Npc& each : Play.Monsters())
        seen[Format("{0} Sv{1}", each->displayName, each->level)]++;
    std::vector<std::string> kinds;
    for (const auto& [kind, count] : seen)
        kinds.push_back(Format("{0}×{1}", kind, count));
    Play.Step(Format("görünen canavar {0}: {1}", Play.Monsters().size(), Base::Join(kinds, ", ")));

    const double start = Unscaled();
    bool isShown = false;
    // Goes on for the full time even after the picture is taken, because the sampler needs the
    // time to gather walking frames.
    for (; Unscaled() - start < longEnough; co_await NextFrame()) {
        const std::vector<Npc> monsters = NearestFirst(Play.Monsters(), Play.Here());
        const auto walker = std::ranges::find_if(monsters, [](const Npc& each) { return each->Moving() && !each->Running(); });
        // Only a walker within 14 is worth a picture, and the first 1.5 seconds are let pass
        // before one is taken.
        if (isShown || walker == monsters.end() || Play.DistanceTo(*walker) >= near || Unscaled() - start < settling)
            continue;
        isShown = true;
        const Npc each = *walker;
        Play.Step(Format("yürüyen: '{0}' klip {1} yuva {2} hız oranı {3:0.00} ({4:0.00} m/sn)", each->displayName,
                         each->CurrentClip, each->CurrentSlot, each->PlayRate, each->walkSpeed));
        co_await Shot("1_yurume");
    }
    // The picture is taken in any case, so that the set of files stays complete.
    if (!isShown) {
        co_await Shot("1_yurume");
        Play.Step("10 sn içinde yakında yürüyen canavar olmadı (görüntü yine alındı)");
    }
}

Routine ZelkQuestPathTest::Hunt::Approach()
{
    constexpr float far = 9, beside = 7;
    Play.Step(Format("hedef: '{0}' D1 {1} CRID {2} Sv {3} {4} — birim hareketleri {5}", Target->displayName, Target->excelId,
                     Target->crid, Target->level, Target->figure, Target->UsesUnitMotions() ? "VAR" : "yok"));
    // Beyond 9 the player is put at 7 from the target; when nearer he stays where he is.
    if (Play.DistanceTo(Target) > far)
        co_await Play.Tp(Play.PlaceBeside(Target, beside), 1.5);
    const int32_t attacks = Play.client->combat->AttacksSent;
    Attack();
    // Needs both an attack sent since the count above and damage on the target, so that damage
    // done earlier does not end the wait by itself. A vanished target ends it too.
    co_await Play.WaitFor([&] { return !Target || (Play.client->combat->AttacksSent > attacks && Target->damageTaken > 0); }, 12,
                          "ilk vuruş", Soft);
    // Being hit is a passing state, so it is looked for on each frame for a while, and one
    // sighting is enough.
    for (const double end = Unscaled() + 1.2; Target && Unscaled() < end; co_await NextFrame())
        sawBeHit |= Target->State() == Motion::BeHit;
}

/// It has been struck, and now the player runs.
Routine ZelkQuestPathTest::Hunt::BeChased()
{
    constexpr float away = 14;
    constexpr double longest = 12, settling = 1, least = 3;
    auto* const path = Systems::ZelkSystems::Instance->AutoPath();
    // Ends the fight before the flight, so that the two do not pull the player both ways.
    Play.client->combat->CancelEngage();
    if (!Target)
        co_return;
    const Vec2 refuge = Play.PlaceBeside(Target, away);
    std::string why;
    // Without a path there is no flight to watch, but the picture is still taken before leaving.
    if (!Taken(path->GoToPos(Play.client->SceneId, refuge.X, refuge.Y), why)) {
        Play.Warn("animasyon testi: uzaklaşma yolu başlamadı");
        co_return co_await Shot("2_kovalama");
    }
    const double start = Unscaled();
    const auto passed = [start] { return Unscaled() - start; };
    bool isShown = false;
    for (; Target && !Target->dead && passed() < longest; co_await NextFrame()) {
        const bool isRunning = Target->Moving() && Target->Running();
        sawRun |= isRunning;
        // The run is noted from the first frame, while the picture waits until a second has
        // passed.
        if (isRunning && !isShown && passed() > settling) {
            isShown = true;
            Play.Step(Format("kovalayan: klip {0} yuva {1} hız oranı {2:0.00} ({3:0.00} m/sn)", Target->CurrentClip,
                             Target->CurrentSlot, Target->PlayRate, Target->runSpeed));
            co_await Shot("2_kovalama");
        }
        // A path that ends early does not end the chase before 3 seconds, which leaves the monster
        // time to start running.
        if (path->State != World::AutoPathState::Walking && passed() > least)
            break;
    }
    if (!isShown)
        co_await Shot("2_kovalama");
}

Routine ZelkQuestPathTest::Hunt::BeStruck()
{
    constexpr double longest = 15, settling = 0.2;
    const int32_t before = Target ? Target->attacksSeen : 0;
    const double start = Unscaled();
    bool isShown = false;
    // The player's own death also ends the phase, as a dead player draws no more attacks.
    for (; Target && !Target->dead && !Play.client->combat->Dead() && Unscaled() - start < longest; co_await NextFrame()) {
        if (Target->State() == Motion::Skill) {
            sawSkill = true;
            // An empty clip does not overwrite one already seen, so the last known name reaches
            // the report.
            skillClip = Target->CurrentClip.empty() ? skillClip : Target->CurrentClip;
            if (!isShown && Unscaled() - start > settling) {
                isShown = true;
                // Waits a moment so that the picture falls inside the blow and not at its start.
                co_await Seconds(0.15);
                co_await Shot("3_saldiri");
            }
        }
        // The target is tested again because of the waits above. With 3 attacks seen before, the
        // loop ends at 5, so two new ones are counted.
        if (isShown && Target && Target->attacksSeen > before + 1)
            break;
    }
    if (!isShown)
        co_await Shot("3_saldiri");
    Play.Step(Format("canavar saldırısı: {0} NUCL_DO_ATTACK, beceri durumu {1}, klip {2}",
                     Target ? Target->attacksSeen - before : 0, sawSkill ? "görüldü" : "yok",
                     skillClip.empty() ? "-" : skillClip));
}

Routine ZelkQuestPathTest::Hunt::Kill()
{
    constexpr double longest = 40;
    const auto combat = Play.client->combat;
    if (Target)
        Attack();
    for (const double end = Unscaled() + longest; Target && !Target->dead && !combat->Dead() && Unscaled() < end;
         co_await NextFrame()) {
        sawBeHit |= Target->State() == Motion::BeHit;
        // Attacks anew whenever the fight has lapsed or turned to another unit; otherwise the loop
        // could run out its 40 seconds without a blow.
        if (combat->Target() != Target || !combat->Engaged())
            Attack();
    }
    // Counts only a death that was seen: a target that vanished while alive leaves this false, and
    // WatchCorpse then watches nothing.
    killed = Target && Target->dead;
}

Routine ZelkQuestPathTest::Hunt::WatchCorpse()
{
    constexpr double longest = 25, falling = 0.45, sinking = 1.2;
    const double died = Unscaled();
    const auto passed = [died] { return Unscaled() - died; };
    bool isShown = false, sawCorpse = false, sawSink = false;
    // Ends when the reference becomes empty, which is the sign of removal, or after 25 seconds.
    for (; killed && Target && passed() < longest; co_await NextFrame()) {
        const Motion now = Target->State();
        sawCorpse |= now == Motion::Corpse;
        if (now == Motion::Death && !Target->CurrentClip.empty())
            deathClip = Target->CurrentClip;
        // Waits 0.45 seconds into the death, so that the picture shows the body falling.
        if (now == Motion::Death && !isShown && passed() > falling) {
            isShown = true;
            co_await Shot("4_olum");
        }
        // The exchange is reached only in the Sinking state and lets the block run once. The
        // target is asked for again after the pause, since it may be gone by then.
        if (now == Motion::Sinking && !std::exchange(sawSink, true)) {
            co_await Seconds(sinking);
            if (Target)
                co_await Shot("5_batma");
        }
    }
    removed = killed && !Target;
    // Taken before the picture that may follow, so that its time is not added to the time until
    // removal.
    const double after = passed();
    if (!isShown)
        co_await Shot("4_olum");
    Play.Step(Format("ölüm: öldü {0}, klip {1}, ceset {2}, batma {3}, kaldırıldı {4}", killed,
                     deathClip.empty() ? "-" : deathClip, sawCorpse, sawSink, removed ? Format("{0:0.0} sn", after) : "hayır"));
}

void ZelkQuestPathTest::Hunt::Judge()
{
    constexpr int32_t enough = 10;
    constexpr size_t mostLines = 10;
    constexpr float mostSliding = 0.45f, mostlyRight = 0.9f;
    std::vector<Engine::Ref<AnimProbe>> walkers;
    for (const auto& [_, probe] : Play._animProbes)
        if (probe && probe->moveFrames >= enough)
            walkers.push_back(probe);
    // Longest observed first, so the ten lines printed are the best supported; the totals are
    // built from all walkers.
    std::ranges::stable_sort(walkers, std::greater{}, [](const auto& probe) { return probe->moveFrames; });
    int32_t frames = 0, right = 0;
    float feet = 0, body = 0;
    for (const auto& probe : walkers)
        frames += probe->moveFrames, right += probe->clipOk, feet += probe->slipSum, body += probe->bodySum;
    for (const auto& probe : walkers | std::views::take(mostLines))
        Play.Step(probe->ProbeLine());
    // With no movement at all it is -1, which the check below must refuse by itself, since -1 is
    // also under the limit.
    const float slides = body > 0 ? feet / body : -1;
    Play.Step(Format("ÖZET ({0}): hareket eden canavar {1}, hareket karesi {2}, doğru yürüme/koşma klibi {3:0}%, ", Label,
                     walkers.size(), frames, 100 * float(right) / float(std::max(frames, 1)))
              + Format("ortalama ayak kayması {0:0.00} (1 = model kayıyor), koşma görüldü {1}, isabet {2}, saldırı {3}, ölüm {4}",
                       slides, sawRun, sawBeHit, sawSkill, !deathClip.empty()));
    // The lines and the summary are already written at this point, so such a run still leaves its
    // numbers for comparison.
    if (Label == "once")    // recorded before something was mended: nothing to judge
        return;
    // A target that is gone can no longer be asked and is treated as one with unit motions, so
    // running and striking are demanded of it. For one without them both checks pass.
    const bool timesItself = !Target || Target->UsesUnitMotions();
    Play.Check(frames > 0, "hareket eden canavar örneklendi");
    Play.Check(float(right) >= mostlyRight * float(frames),
               Format("hareket eden canavarlarda yürüme/koşma yuvası klibi oynuyor ({0}/{1} kare)", right, frames));
    Play.Check(slides >= 0 && slides < mostSliding, Format("ayak kayması düşük ({0:0.00} < 0,45; önce ≈ 1)", slides));
    Play.Check(!timesItself || sawRun, "kovalayan hedef koşma durumunda");
    Play.Check(!timesItself || sawSkill, "canavar saldırısında beceri klibi (" + (skillClip.empty() ? "-" : skillClip) + ")");
    Play.Check(killed, "hedef öldü");
    // This check and the next depend on the kill: if the target did not die, only the check above
    // fails, and not three for one cause.
    Play.Check(!killed || !deathClip.empty(), "ölüm klibi oynadı (" + (deathClip.empty() ? "-" : deathClip) + ")");
    Play.Check(!killed || removed, "ceset süresi + 3 sn batma sonunda canavar kaldırıldı");
    // Only a warning, because the state can be missed without anything being wrong with the model.
    if (!sawBeHit)
        Play.Warn("isabet alma durumu görülmedi (hareket/saldırı sırasında orijinal de oynatmaz)");
}

/// Whoever is fought has a body, and one that moves. Each kind is looked at once; after the fight there is nothing to wait for.
void ZelkQuestPathTest::CheckModel(const Npc& monster, bool hasFought)
{
    // The order of the two tests matters: a model still loading returns before the insert, so the
    // kind is not used up and is looked at again later. After a fight, loading is no excuse, and a
    // missing model is reported.
    if ((monster->modelPending && !hasFought) || !_modelChecked.insert(monster->excelId).second)
        return;
    const std::string kind = std::to_string(monster->excelId);
    if (!monster->hasModel)
        Run(Issue("model_yok", kind,
                  Format("'{0}' (D1 {1}, sanat {2}) modelsiz (kapsül) görünüyor", monster->displayName, monster->excelId,
                         monster->artModelId)));
    else if (!monster->animator || !monster->animator->Controller())
        Run(Issue("animasyon", kind,
                  Format("'{0}' (D1 {1}) modelinin animasyon denetleyicisi yok", monster->displayName, monster->excelId)));
}

}
