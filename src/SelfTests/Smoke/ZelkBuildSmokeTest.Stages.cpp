/*
 * Plays the in-world part of the smoke run: a short walk, talks with NPCs, the windows, a trip to
 * a field, one fight by hand, the auto hunt and the way out. Stages awaits these one after
 * another, and _stranded, set by Walk and Travel, cuts the sequence short. Several steps share one
 * pattern: note a counter or the length of a list, act, then wait until it has grown. The note has
 * to come first, or a quick answer would be missed.
 */
#include "SelfTests/Smoke/ZelkBuildSmokeTest.h"

#include "Base/Clock.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Gameplay/ZelkFpsOlcum.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::RealSeconds;
using Engine::Routine;

Routine ZelkBuildSmokeTest::Stages()
{
    co_await Walk();
    if (_stranded)
        co_return;

    co_await TalkToNpc();
    // No page so far means that no talk came about here, so the town gets one try. Leave fails the
    // run if Pages is still 0 at the end.
    if (Dialog().Pages == 0 && client->SceneId != Town()) {
        Step(Format("bu sahnede konuşulabilen NPC olmadı → şehre (sahne {0}) geçiliyor", Town()));
        co_await Travel(Town());
        if (_stranded)
            co_return co_await Leave();
        co_await WaitFor([this] { return !client->Npcs.Empty(); }, 15, "NPC'ler", Soft);
        co_await RealSeconds(2);
        co_await TalkToNpc();
    }
    if (IsOn("-zelkBuildWindows", true))
        co_await WindowRound();

    if (const int32_t scene = IntArg("-zelkBuildScene", UsualField); client->SceneId != scene) {
        co_await Travel(scene);
        if (_stranded)
            co_return co_await Leave();
        co_await RealSeconds(2);
        Step(Format("sahne {0} → {1}, konum ({2:F1}, {3:F1})", scene, client->MapName, Here().X, Here().Y));
        if (IsOn("-zelkFpsSahneBosta"))
            co_await MeasureIdle(Format("sahne_s{0}_bosta", scene));
    }
    co_await FindMonster();
    co_await AutoHunt();
    if (_fps && IsOn("-zelkFpsSehir", true) && InWorld())
        co_await MeasureTown();
    co_await Linger();
    co_await Leave();
}

Routine ZelkBuildSmokeTest::Travel(int32_t scene)
{
    // The outcome of Jump is read from the fails list: with 2 entries before and 3 after,
    // _stranded becomes true and Stages turns to Leave.
    const size_t failsBefore = fails.size();
    co_await Jump(scene, 90, Format("sahne {0}'e geçiş", scene));
    if (_stranded = fails.size() > failsBefore; _stranded)
        co_await Shot("build_hata.png");
}

Routine ZelkBuildSmokeTest::Linger()
{
    const int32_t seconds = IntArg("-zelkBuildLinger", 0);
    if (seconds <= 0)
        co_return;
    co_await Jump(Town(), 60, Format("sahne {0}'e dönüş", Town()), Soft);
    Step(Format("şehirde {0} sn bekleniyor (ikinci test için)", seconds));
    co_await RealSeconds(seconds);
}

// ---- walking

Routine ZelkBuildSmokeTest::Walk()
{
    // Three strides of 4 m, each turned by 120 degrees, close a triangle, so an unhindered avatar
    // stays in the same area however many strides are asked for. path adds up the strides, about
    // 12 m for three, where start to end would measure about 0.
    constexpr float stride = 4, turn = 120;
    // Asked at once, Moving() could still be false and the stride would seem finished, hence the
    // 0.3 s. The other 7.7 of the 8 s are left for the arrival.
    constexpr double setOff = 0.3, longest = 8;
    TakeHands();
    const size_t movesBefore = client->SentMoves.size();
    const int32_t count = _fps ? IntArg("-zelkFpsAdim", 8) : 3;
    int32_t walked = 0;
    float path = 0;
    BeginSection("yurume");
    for (int32_t k = 0; k < count; k++) {
        if (_stranded = !client->Self || client->Phase != Net::NetPhase::InWorld; _stranded)
            co_return Fail(Format("yürüme: oyundan düşüldü ({0} {1})", Phase(), client->PhaseDetail));
        const Vec2 from = Here();
        if (!WalkSomewhere(stride, float(k) * turn)) {
            Warn(Format("adım {0}: yürünebilir hedef yok", k + 1));
            continue;
        }
        co_await RealSeconds(setOff);
        co_await Await([this] { return !client->Self || !client->Self->Moving(); }, longest - setOff);
        if (!client->Self)
            continue;
        walked++;
        path += (Here() - from).Length();
        Step(Format("adım {0}: ({1:F1}, {2:F1}) → ({3:F1}, {4:F1})", k + 1, from.X, from.Y, Here().X, Here().Y));
    }
    EndSection();
    const size_t moves = client->SentMoves.size() - movesBefore;
    // An avatar that sends commands but stays in place fails here too, because path must exceed 1
    // m.
    Check(walked > 0 && moves > 0 && path > 1, Format("yürüme: {0} adım, {1} hareket komutu, yol {2:F1} m", walked, moves, path));
    co_await Shot("build_yurume.png");
}

/// In the first of eight directions that has a way. They count from +x towards +z.
bool ZelkBuildSmokeTest::WalkSomewhere(float distance, float firstDegrees)
{
    // With firstDegrees 120 the headings tried are -30, -75 and so on down to -345. A false from
    // WalkTo moves the search on just as unwalkable ground does.
    for (float turn = 0; turn < 360; turn += 45)
        if (const Vec2 goal = Here() + Heading(90 - firstDegrees - turn) * distance;
            client->IsWalkable(goal.X, goal.Y) && WalkTo(goal))
            return true;
    return false;
}

// ---- fighting

Routine ZelkBuildSmokeTest::FindMonster()
{
    constexpr float nearEnough = 8;
    const auto seesOne = [this] { return !Monsters().empty(); };
    // Soft, because an empty view is no failure yet: the .tp below changes the place, and the
    // second wait is the strict one.
    co_await WaitFor(seesOne, 8, "görünür canavar", Soft);
    if (!seesOne()) {
        co_await Place(".tp 192 120");
        co_await WaitFor(seesOne, 30, "görünür canavar");
    }
    Npc monster = NearestMonster();
    if (monster && DistanceTo(monster) > nearEnough) {
        // The move can bring another monster closer, so the nearest is looked up again; the
        // earlier one is kept if none is found.
        co_await GoNear(monster);
        if (NearestMonster())
            monster = NearestMonster();
    }
    if (!monster)
        co_return Fail("vurulacak canavar bulunamadı");
    co_await Fight(monster);
}

Routine ZelkBuildSmokeTest::GoNear(Npc monster)
{
    // Stays below the 8 m at which FindMonster calls a monster near enough.
    constexpr float distance = 7;
    const Vec2 spot = PlaceBeside(monster, distance);
    co_await Place(Format(".tp {0:0.0} {1:0.0}", spot.X, spot.Y));
    co_await RealSeconds(1.2);
}

Routine ZelkBuildSmokeTest::Place(std::string command)
{
    const int32_t before = setPos;
    Chat(command);
    co_await WaitFor([&] { return setPos > before; }, 8, ".tp cevabı (SETPOS)", Soft);
}

Routine ZelkBuildSmokeTest::Fight(Npc monster)
{
    constexpr size_t mostListed = 12;
    const auto combat = client->combat;
    Step(Format("hedef: '{0}' CRID {1} Sv {2} HP {3:0.#}/{4:0.#}, {5:F1} m, model {6}", monster->displayName, monster->crid,
                monster->level, monster->hp, monster->maxHp, DistanceTo(monster),
                monster->hasModel ? monster->figure : "KAPSÜL"));
    if (client->camRig)
        client->camRig->distance = 12;
    co_await RealSeconds(0.5);

    const size_t hitsBefore = combat->DamageDealt.size();
    const int32_t attacksBefore = combat->AttacksSent;
    BeginSection(Format("savas_s{0}", client->SceneId));
    TapToAttack(monster);
    // Two waits tell two failures apart: a tap that led to no attack, and attacks that brought no
    // damage.
    co_await WaitFor([&] { return combat->AttacksSent > attacksBefore; }, 15, "saldırı gönderimi (212)");
    co_await WaitFor([&] { return combat->DamageDealt.size() > hitsBefore; }, 10, "ilk hasar (NUCL_DAMAGE)");
    co_await RealSeconds(0.3);
    co_await Shot("build_savas.png");

    // An emptied reference counts as dead too, since the unit can be gone before its dead flag is
    // read.
    const auto isDead = [&] { return !monster || monster->dead; };
    co_await Await(isDead, 45);
    EndSection();
    std::vector<float> hits = Since(combat->DamageDealt, hitsBefore);
    // Kept before the list is cut: 30 hits are reported as 30 with the first 12 listed. With 5
    // hits, min keeps resize from padding the list with zeros.
    const size_t count = hits.size();
    hits.resize(std::min(count, mostListed));
    Step(Format("savaş: {0} vuruş [{1}], canavar {2}, deneyim +{3}, HP {4:0.#}/{5:0.#}", count, List(hits, ", ", "{0:0.#}"),
                isDead() ? "öldü" : "ölmedi", combat->ExpGainedTotal, combat->Hp, combat->MaxHp));
    Check(count > 0, "canavara hasar verildi");
    if (!isDead())
        Warn("canavar 45 sn içinde ölmedi");
    if (client->camRig)
        client->camRig->distance = 16;
}

Routine ZelkBuildSmokeTest::AutoHunt()
{
    const int32_t seconds = IntArg("-zelkBuildAutoHunt", 40);
    const auto hunt = Ui().AutoKill;
    if (seconds <= 0 || !hunt || !InWorld())
        co_return;
    // Toggle flips the state, so a hunt already running is stopped first; otherwise the next
    // toggle would end it instead of starting it.
    if (hunt->LoopActive)
        hunt->Toggle();
    co_await RealSeconds(0.5);
    const int32_t profession = client->SelfProfession();
    hunt->Toggle();
    co_await WaitFor([&] { return hunt->LoopActive; }, 6, "otomatik av izni (13833)", Soft);
    if (!hunt->LoopActive)
        co_return Warn("otomatik av başlamadı: " + hunt->StatusText());

    const Base::Clock::Stopwatch watch;
    // The first kill or a loop that stops by itself ends the wait early; seconds is only the upper
    // limit.
    co_await Await([&] { return !hunt->LoopActive || hunt->Kills > 0; }, seconds);
    Check(hunt->Kills > 0, Format("otomatik av (meslek {0}, beceri {1}): {2} öldürme, {3} saldırı, {4:0} sn", profession,
                                  client->combat->NormalSkillId(), hunt->Kills, hunt->Attacks, watch.Elapsed()));
    co_await Shot("build_otoav.png");
    if (hunt->LoopActive)
        hunt->Toggle();
    co_await RealSeconds(0.5);
}

}
