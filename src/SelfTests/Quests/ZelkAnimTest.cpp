/*
 * Films and measures how monsters move in the running game, then judges the numbers. A scenario
 * walks one summoned target through chase, attack, death and removal, while a Gait component on
 * each near monster sums foot and body speeds frame by frame. Measure links the two: the waits
 * call it from their conditions, so it attaches new Gaits and notes the target's state while the
 * scenario waits. Judge reads both collections at the end, so it has to come after all the phases.
 */
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Scenario.h"

#include <ranges>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkNpc;
using Motion = Game::ZelkNpc::Motion;

namespace {

/// Measures a monster's steps, behind the pose of each frame: a planted foot stands still while the body goes on.
class Gait final : public Engine::Component {
public:
    // These three count only frames in which the monster really moved. RunFrames is a part of
    // Frames, and RightClip counts the frames whose slot matched the gait.
    int32_t Frames = 0, RunFrames = 0, RightClip = 0;
    float Feet = 0, Body = 0;    // sums of speeds; of the slower foot

    // Divides by Frames and Body, so it needs at least one counted frame. Judge calls it only for
    // gaits with ten or more, and each of those frames added more than 0.3 to Body.
    std::string Line() const
    {
        constexpr size_t mostClips = 8;
        return Format("  '{0}' D1 {1} {2}: hareket karesi {3} (yürüme {4}, koşma {5}), doğru yuva klibi {6:0}%, ayak kayması "
                      "{7:0.00}, durumlar [{8}], klipler [{9}]",
                      _monster->displayName, _monster->excelId, _monster->figure, Frames, Frames - RunFrames, RunFrames,
                      100 * float(RightClip) / float(Frames), Feet / Body, Scenario::List(_states, ","),
                      Scenario::List(_clips | std::views::take(mostClips), ", "));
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
        // A frame of almost no length is left out, since the speeds below divide by it.
        if (!_monster || !_left || !_right || seconds < 1e-4f)
            return;
        _states.insert(_monster->MotionName());
        if (!_monster->CurrentClip.empty())
            _clips.insert(_monster->CurrentClip);
        const Places now{Ground(*_left), Ground(*_right), Ground(MyNode())};
        const auto speed = [&](size_t place) { return (now[place] - _last[place]).Length() / seconds; };
        // The exchange comes first so that the first measured frame only fills _last; without it
        // the speed would be taken from a place never recorded. The speed limit drops monsters
        // that claim to move but hardly do.
        if (std::exchange(_hasLast, true) && _monster->Moving() && !_monster->dead && speed(2) > standing) {
            Frames++;
            RunFrames += _monster->Running();
            // With the body at 4 m/s and the feet at 0.4 and 6, this adds 0.4 to Feet and 4 to
            // Body, a ratio of 0.1. A model that glides with still legs has both feet at 4 and
            // comes to 1.
            Feet += std::min(speed(0), speed(1));
            Body += speed(2);
            // Slot 1 is expected while running and slot 0 while walking.
            RightClip += _monster->CurrentSlot == (_monster->Running() ? 1 : 0);
        }
        _last = now;
    }

private:
    using Places = std::array<Base::Vec2, 3>;
    // Height is dropped, so lifting a foot does not count as sliding.
    static Base::Vec2 Ground(const Engine::Node& node) { return {node.Position().X, node.Position().Z}; }

    Engine::Ref<ZelkNpc> _monster;
    Engine::Ref<Engine::Node> _left, _right;
    Places _last;
    bool _hasLast = false;
    std::set<std::string> _states, _clips;
};

}

/// How monsters move: they walk about, run after the player, strike, die, sink into the ground and are gone.
class ZelkAnimTest final : public Scenario {
    Routine Steps() override;
    Routine WatchWalkers();
    Routine Summon();
    Routine Chase();
    Routine BeStruck();
    Routine Kill();
    void Judge();

    void Strike();
    void Measure();    // all that are near

    Npc _target;
    // Keyed by crid, so that a monster is measured by one Gait however often Measure runs. An
    // entry can outlive its monster, which is why Judge tests the Ref.
    std::map<uint32_t, Engine::Ref<Gait>> _gaits;
    std::set<Motion> _seen;    // of the target
    bool _runs = false;
};

namespace {

const Scenario::Entry<ZelkAnimTest> entry(
    {.Switch = "-zelkAnimTest", .Tag = "[ZELK-ANIM]", .Report = "anim.txt", .Form = ReportForm::Lines, .Files = "p31_anim_"});

}

// The order matters: the chase needs the summoned target, the monster strikes back only while it
// lives, and Judge needs what all of them recorded. Without a target the run ends before the
// chase.
Routine ZelkAnimTest::Steps()
{
    constexpr Vec2 camp{192, 120};
    constexpr int32_t village = 31;
    co_await Goto(village);
    co_await Tp(camp);
    co_await WaitFor([this] { return !Monsters().empty(); }, 20, "canavarlar görünür");
    co_await WatchWalkers();
    co_await Summon();
    if (!_target)
        co_return;
    Step(Format("hedef: '{0}' D1 {1} CRID {2} Sv {3} {4} — birim hareketleri {5}", _target->displayName, _target->excelId,
                _target->crid, _target->level, _target->figure, _target->UsesUnitMotions() ? "VAR" : "yok"));
    co_await Chase();
    co_await BeStruck();
    co_await Kill();
    Judge();
    co_await LeaveToMenu();
}

// Called again and again from the conditions of the waits. A state of the target that begins and
// ends between two calls is not noted in _seen.
void ZelkAnimTest::Measure()
{
    constexpr float near = 35;
    for (const Npc& monster : Monsters())
        if (monster->hasModel && DistanceTo(monster) <= near && !_gaits.contains(monster->crid))
            _gaits[monster->crid] = monster->MyNode().Add<Gait>();
    if (_target)
        _seen.insert(_target->State());
}

// Does nothing while the player is already engaged; a refused attack is only reported, and the
// wait in Chase then shows whether a blow landed.
void ZelkAnimTest::Strike()
{
    std::string why;
    if (!client->combat->Engaged() && !client->combat->Attack(_target, why))
        Step("saldırı: " + why);
}

Routine ZelkAnimTest::WatchWalkers()
{
    constexpr double longEnough = 12;
    Step(Format("görünen canavar {0}", Monsters().size()));
    std::string walker;
    // The condition returns false throughout, so the wait lasts its full time and the gaits gather
    // samples. Only the first walker found is described.
    co_await Await(
        [&] {
            Measure();
            for (const Npc& each : Monsters())
                if (walker.empty() && each->Moving() && !each->Running())
                    walker = Format("yürüyen: '{0}' klip {1} yuva {2} hız oranı {3:0.00} ({4:0.00} m/sn)", each->displayName,
                                    each->CurrentClip, each->CurrentSlot, each->PlayRate, each->walkSpeed);
            return false;
        },
        longEnough);
    Step(walker.empty() ? "10 sn içinde yakında yürüyen canavar olmadı (görüntü yine alındı)" : walker);
    co_await Shot("1_yurume");
}

/// One that lives long enough to run, and to strike back.
Routine ZelkAnimTest::Summon()
{
    // Taken before the command is sent, because a newcomer is recognised by its absence from this
    // list.
    const std::vector<Npc> before = Npcs();
    const Vec2 place = Here() + Heading(0) * 6;
    Chat(Format(".mob {0} 1 0 {1:0.0} {2:0.0}", Engine::Application::Argument("-zelkAnimNpc", "JingYing"), place.X, place.Y));
    const auto isNew = [&](const Npc& monster) {
        return std::ranges::find(before, monster) == before.end() && monster->hasModel;
    };
    co_await WaitFor(
        [&] {
            const std::vector<Npc> monsters = Monsters();
            const auto found = std::ranges::find_if(monsters, isNew);
            // The assignment is part of the condition: the wait ends with _target set, and not
            // before the newcomer has its model.
            return found != monsters.end() && (_target = *found);
        },
        15, "hedef canavar");
}

/// It is struck once, and then the player runs.
Routine ZelkAnimTest::Chase()
{
    constexpr float away = 14;
    // The blow is recognised by damageTaken rising above this value, so earlier damage does not
    // count.
    const int32_t struck = _target->damageTaken;
    Strike();
    co_await WaitFor([&] { return Measure(), !_target || _target->damageTaken > struck; }, 12, "ilk vuruş");
    client->combat->CancelEngage();
    if (!_target)
        co_return;
    WalkTo(PlaceBeside(_target, away));
    // The wait stops at the first poll that finds the target running, so _runs stays true
    // afterwards; if time runs out it holds the last answer, false.
    co_await Await([&] { return Measure(), _runs = _target && _target->Moving() && _target->Running(); }, 12);
    if (_runs)
        Step(Format("kovalayan: klip {0} yuva {1} hız oranı {2:0.00} ({3:0.00} m/sn)", _target->CurrentClip, _target->CurrentSlot,
                    _target->PlayRate, _target->runSpeed));
    co_await Shot("2_kovalama");
    Check(_runs, "kovalayan hedef koşma durumunda");
}

Routine ZelkAnimTest::BeStruck()
{
    const int32_t before = _target ? _target->attacksSeen : 0;
    std::string clip;
    co_await Await(
        [&] {
            Measure();
            // Cleared at each poll outside the Skill state. The wait therefore ends only when
            // state and clip are seen together, and a Skill state without a clip goes on waiting.
            clip = _target && _target->State() == Motion::Skill ? _target->CurrentClip : "";
            return !clip.empty();
        },
        15);
    Step(Format("canavar saldırısı: {0} NUCL_DO_ATTACK, beceri durumu {1}, klip {2}", _target ? _target->attacksSeen - before : 0,
                _seen.contains(Motion::Skill) ? "görüldü" : "yok", clip));
    co_await Shot("3_saldiri");
    Check(!clip.empty(), "canavar saldırısında beceri klibi (" + clip + ")");
}

Routine ZelkAnimTest::Kill()
{
    if (_target)
        Chat(Format(".kill #{0}", _target->crid));
    // In this and the following waits an empty _target also ends the waiting, since the monster
    // may be removed at any moment.
    co_await WaitFor([this] { return Measure(), !_target || _target->dead; }, 10, "hedefin ölümü");
    std::string clip;
    co_await Await(
        [&] { return Measure(), !_target || (_target->State() == Motion::Death && !(clip = _target->CurrentClip).empty()); }, 3);
    co_await Shot("4_olum");
    Check(!clip.empty(), "ölüm klibi oynadı (" + clip + ")");
    const bool isKilled = !_target || _target->dead;
    // The seconds until removal are counted from here, after the death picture, and not from the
    // moment of death.
    const float died = Engine::Time::Unscaled();
    co_await Await([this] { return Measure(), !_target || _target->State() == Motion::Sinking; }, 25);
    if (_target) {
        // Gives the body time to sink partway, so that the picture shows it.
        co_await Seconds(1.2);
        co_await Shot("5_batma");
    }
    co_await WaitFor([this] { return Measure(), !_target; }, 25, "ceset süresi + 3 sn batma sonunda canavar kaldırıldı");
    Step(Format("ölüm: öldü {0}, klip {1}, ceset {2}, batma {3}, kaldırıldı {4}", isKilled, clip, _seen.contains(Motion::Corpse),
                _seen.contains(Motion::Sinking), _target ? "hayır" : Format("{0:0.0} sn", Engine::Time::Unscaled() - died)));
}

void ZelkAnimTest::Judge()
{
    constexpr int32_t enough = 10, mostLines = 10;
    constexpr float mostSliding = 0.45f, mostlyRight = 0.9f;
    int32_t frames = 0, right = 0;
    float feet = 0, body = 0;
    std::vector<Engine::Ref<Gait>> walkers;
    for (const auto& [crid, gait] : _gaits)
        if (gait && gait->Frames >= enough)
            walkers.push_back(gait);
    // Those with the most frames come first, so the ten printed lines are the best supported ones.
    // The totals below still take in every walker.
    std::ranges::stable_sort(walkers, std::greater{}, [](const auto& gait) { return gait->Frames; });
    for (const auto& gait : walkers | std::views::take(mostLines))
        Step(gait->Line());
    for (const auto& gait : walkers)
        frames += gait->Frames, right += gait->RightClip, feet += gait->Feet, body += gait->Body;
    // Has to come before the summary, which divides by frames and body.
    if (frames == 0)
        return Fail("hareket eden canavar örneklendi");
    Step(Format("ÖZET: hareket eden canavar {0}, hareket karesi {1}, doğru yürüme/koşma klibi {2:0}%, ortalama ayak kayması "
                "{3:0.00} (1 = model kayıyor), koşma görüldü {4}, isabet {5}, saldırı {6}, ölüm {7}",
                walkers.size(), frames, 100 * float(right) / float(frames), feet / body, _runs, _seen.contains(Motion::BeHit),
                _seen.contains(Motion::Skill), _seen.contains(Motion::Death)));
    if (!_seen.contains(Motion::BeHit))
        Step("isabet alma durumu görülmedi (hareket/saldırı sırasında orijinal de oynatmaz)");
    // Frames are pooled over all walkers, so one seen for long weighs more. Of 200 frames, 185
    // right ones pass and 170 do not.
    Check(float(right) >= mostlyRight * float(frames),
          Format("hareket eden canavarlarda yürüme/koşma yuvası klibi oynuyor ({0}/{1} kare)", right, frames));
    Check(feet < mostSliding * body, Format("ayak kayması düşük ({0:0.00} < 0,45; önce ≈ 1)", feet / body));
}

}
