/*
 * Keeps a walk going until it has reached its end, through attacks and interruptions. Reach
 * watches the automatic path and decides when it has stopped, been cut off or stopped making
 * progress; it waits inside OnTheWay, which breaks off to call Defend and Heal when health runs
 * low. Defend cancels the path before it fights and raises _roadFights, and by that count OnTheWay
 * knows that it must call walkOn. Whoever strikes from further off is found by reading the combat
 * event log backwards.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Quests/ZelkQuestUi.h"

#include <ranges>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Time::Unscaled;

/// Who hurts him badly is fought; then he walks on. Death ends the way, too.
Routine ZelkQuestPathTest::OnTheWay(Condition isOver, std::function<void()> walkOn, double timeout, std::string what, bool fail)
{
    constexpr double pause = 4;
    constexpr float badly = 0.6f;
    const auto& combat = *client->combat;
    const auto hasEnded = [&] { return isOver() || combat.Dead(); };
    // With 1000 as full health, 590 counts as hurt and 650 does not. The pause keeps low health
    // without a foe in reach from calling Defend over and over.
    const auto isHurt = [&] { return combat.Hp < combat.MaxHp * badly && Unscaled() - _lastDefend > pause; };
    const double end = Unscaled() + timeout;
    while (!hasEnded() && Unscaled() < end) {
        // Waits only for the time that is left, so fights and healing count against the timeout as
        // well.
        co_await Await([&] { return hasEnded() || isHurt(); }, end - Unscaled());
        // Neither ended nor hurt means that the time has run out.
        if (hasEnded() || !isHurt())
            break;
        _lastDefend = Unscaled();
        // Compared after Defend: only a real fight has cancelled the path. When no foe was found
        // he is still walking and must not be started again.
        const int32_t before = _roadFights;
        co_await Defend();
        co_await Heal();
        if (_roadFights > before && !combat.Dead())
            walkOn();
    }
    co_await WaitFor(hasEnded, 0.1, what, fail);
}

/// Until he is there, or gets no further. Where the server puts him back again and again, a game master helps him on.
Routine ZelkQuestPathTest::Reach(Quest m, int32_t scene, Vec2 place, Condition isOver)
{
    using World::AutoPathState;
    constexpr float there = 12, closer = 2, samePlace = 2, endless = 1e9f;
    constexpr double settling = 2, patience = 20, longest = 600;
    constexpr int32_t mostCuts = 3;
    auto* const path = Systems::ZelkSystems::Instance->AutoPath();
    // In another scene, or while there is no character, the distance is `endless`, so coordinates
    // of two scenes are never compared.
    const auto left = [&] { return client->Self && client->SceneId == scene ? (Here() - place).Length() : endless; };
    const double start = Unscaled(), patient = client->SceneId == scene ? 150 : 240;
    double setOff = start, progress = start;
    float best = endless;
    // Progress is a distance more than 2 below the best so far, or any movement while the distance
    // is unknown. From a best of 50, 49 changes nothing and 47 restarts the clock. He gives up
    // only after 150 or 240 seconds since setting off, and then after 20 seconds without progress
    // or 600 in all. Each call updates `best` and `progress`.
    const auto getsNoFurther = [&] {
        const double now = Unscaled();
        if (left() < best - closer || (left() == endless && client->Self && client->Self->Moving())) {
            best = left();
            progress = now;
        }
        return now - setOff > patient && (now - progress > patience || now - start > longest);
    };
    // For two seconds after setting off the state is ignored, so an Idle left over from a
    // cancelled path does not end the new walk.
    const auto hasStopped = [&] {
        const AutoPathState now = path->State;
        return Unscaled() - setOff > settling
               && (now == AutoPathState::Idle || now == AutoPathState::Arrived || now == AutoPathState::Failed);
    };
    // Tries the quest's own way first and the bare position second. `setOff` starts anew, while
    // `start` stays, so the limit of 600 seconds spans all the attempts.
    const auto walkOn = [&] {
        std::string message;
        if (!UI::ZelkQuestUi::GoToQuest(Find(m->Id).get(), message))
            message = path->GoToPos(scene, place.X, place.Y).Why();
        Step("yeniden yürü: " + message);
        setOff = Unscaled();
    };
    for (int32_t cuts = 1; cuts <= mostCuts + 1; cuts++) {
        co_await OnTheWay([&] { return isOver() || hasStopped() || getsNoFurther(); }, walkOn, 2 * longest,
                          Format("hedefe varış: ({0}, {1})", place.X, place.Y));
        // Cut off means Idle in the right scene, alive, and still more than 12 away. Arrived,
        // Failed and an unknown distance all leave the method, and the caller looks into them.
        const bool isCut =
            !isOver() && !client->combat->Dead() && path->State == AutoPathState::Idle && left() > there && left() < endless;
        // Three cuts are answered with a new start; the fourth ends the method.
        if (!isCut || cuts > mostCuts)
            co_return;
        // Stopped twice within 2 of the same spot, he would only be stopped again, so he is
        // teleported. From the second cut on, _lastCut was set in this call, so an older value is
        // never compared.
        if (cuts > 1 && (Here() - _lastCut).Length() < samePlace) {
            co_await Issue("kilitli_nokta", Format("{0:F0},{1:F0}", _lastCut.X, _lastCut.Y),
                           Format("sunucu oyuncuyu hep ({0:F1}, {1:F1})'e çekiyor, yürünemiyor → test kısayolu .tp (yalnız bu "
                                  "karakter)",
                                  _lastCut.X, _lastCut.Y));
            co_await Tp(place + Vec2{1.5f, 0});
            // Counted so that HelpSoFar differs afterwards and TalkAt's check for a walk without
            // help notices it.
            _tps++;
            setOff = Unscaled();
            continue;
        }
        _lastCut = Here();
        co_await Issue("yol_kesildi", Format("{0}:{1}", m->Id, m->CurrentStep()),
                       Format("otomatik yol hedefe {0:0} m kala kesildi (sunucu SETPOS {1}); konum {2} → yeniden", left(),
                              client->ServerSetPosCount, WhereNow()));
        walkOn();
    }
}

/// Against those who stand near, else against who has hit him last.
Routine ZelkQuestPathTest::Defend()
{
    constexpr float near = 7, far = 25;
    constexpr double longest = 40, latest = 35;
    const auto& combat = *client->combat;
    const auto nearest = [this]() -> Npc {
        const std::vector<Npc> monsters = MonstersNear(Here(), near);
        return monsters.empty() ? nullptr : monsters.front();
    };
    Npc foe = nearest();
    // The wider range finds a foe who hits from a distance and does not stand near.
    if (!foe)
        foe = RecentAttacker(far);
    // Returns without touching the path or _roadFights, so OnTheWay lets him walk on.
    if (!foe)
        co_return Step(Format("yolda can düşüyor ({0:0}/{1:0}) ama 7 m içinde canavar yok; vuranlar: {2}", combat.Hp,
                              combat.MaxHp, Attackers()));
    Step(Format("yolda saldırı: '{0}' ile dövüş (can {1:0}/{2:0})", foe->displayName, combat.Hp, combat.MaxHp));
    Systems::ZelkSystems::Instance->AutoPath()->Cancel("yolda saldırı");
    _roadFights++;
    const double start = Unscaled();
    // New foes are taken on only in the first 35 seconds, and all fights share 40: one that begins
    // at 34 is given 6.
    do
        co_await FightOne(foe, start + longest - Unscaled());
    while (!combat.Dead() && Unscaled() - start < latest && (foe = nearest()));
    Step(Format("yol dövüşü bitti: can {0:0}/{1:0}, ölü {2}", combat.Hp, combat.MaxHp, combat.Dead()));
}

/// A highwayman has waited for him.
Routine ZelkQuestPathTest::Ambush()
{
    constexpr Vec2 smithy{466, 752};
    constexpr float there = 8;
    const auto& combat = *client->combat;
    Chat(".mob 12003");
    co_await WaitFor([&] { return combat.Hp < combat.MaxHp / 2 || combat.Dead(); }, 60, "pusu");
    Step("vuranlar: " + Attackers());
    // Counted after the highwayman's first blows, so the check below needs a fight that happened
    // during the walk itself.
    const int32_t before = _roadFights;
    co_await WalkTo(smithy, there);
    Check(_roadFights > before && (Here() - smithy).Length() <= there,
          Format("yol dövüşünden sonra yola devam edildi ({0} dövüş, hedefe {1:0} m)", _roadFights - before,
                 (Here() - smithy).Length()));
}

std::vector<uint32_t> ZelkQuestPathTest::LastAttackers(size_t lines) const
{
    static const Base::Regex hit(R"(hasar ← .*saldıran (\d+))");
    const auto& log = client->combat->Events;
    std::vector<uint32_t> attackers;
    // Keeps the last entries only: of 100 with 40 wanted, 60 are dropped. The min makes it drop
    // none when the log is shorter; without it the unsigned subtraction would wrap around.
    for (const std::string& line : log | std::views::drop(log.size() - std::min(lines, log.size())))
        if (const auto match = hit.Find(line))
            attackers.push_back(Base::ParseUInt(match->Groups[1]).value_or(0));
    return attackers;
}

std::string ZelkQuestPathTest::Attackers() const
{
    constexpr size_t lines = 60, most = 6;
    std::vector<uint32_t> named;
    std::vector<std::string> texts;
    for (const uint32_t crid : LastAttackers(lines)) {
        // Each attacker is named once, however often he has struck, and at most six are named, the
        // oldest first.
        if (named.size() == most || std::ranges::find(named, crid) != named.end())
            continue;
        named.push_back(crid);
        const auto* const other = client->Others.Find(crid);
        if (const Npc npc = client->FindNpc(crid))
            texts.push_back(Format("CRID {0} '{1}' D1 {2} canavar {3} evcil {4} ölü {5} {6:0.0} m", crid, npc->displayName,
                                   npc->excelId, npc->isMonster, npc->isPet, npc->dead, DistanceTo(npc)));
        else if (other && *other)
            texts.push_back(
                Format("CRID {0} OYUNCU '{1}' {2:0.0} m", crid, (*other)->displayName, ((*other)->Pos2() - Here()).Length()));
        else
            texts.push_back(Format("CRID {0} görüş listesinde yok", crid));
    }
    return texts.empty() ? "-" : Base::Join(texts, "; ");
}

ZelkQuestPathTest::Npc ZelkQuestPathTest::RecentAttacker(float range) const
{
    constexpr size_t lines = 40;
    // The latest blow comes first. Attackers who are gone, dead, too far off or no monsters are
    // passed over, so the result may be somebody who struck earlier.
    for (const uint32_t crid : LastAttackers(lines) | std::views::reverse)
        if (const Npc npc = client->FindNpc(crid); npc && npc->isMonster && !npc->dead && DistanceTo(npc) <= range)
            return npc;
    return nullptr;
}

}
