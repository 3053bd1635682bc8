/*
 * Steers the test player to a place and through the fights a quest step asks for. Walks try
 * FastTravel first and leave the rest to the auto path. KillInRegions picks a region and hands
 * over to Kill, which walks to the camp, chooses prey round by round and passes it down through
 * FightPrey, FightOne and Fight to PressSkill. The routines suspend often, so the monster, the
 * quest step and the player's life are checked again after waiting.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Quests/ZelkQuestText.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Quests/QuestWords.h"
#include "UI/Quests/ZelkQuestUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Engine::Time::Unscaled;
using Skills::ZelkSkillBar;

// A refused path ends in a warning and nothing is returned, so a caller that needs the exact place
// has to check where the player stands.
Routine ZelkQuestPathTest::WalkTo(Vec2 place, float within, std::string why)
{
    constexpr double longest = 240;    // across a whole map
    auto* const path = Systems::ZelkSystems::Instance->AutoPath();
    co_await FastTravel(client->SceneId, place, within + 20);
    if ((Here() - place).Length() <= within)
        co_return;
    std::string refusal;
    const auto walk = [=, this, &refusal] { return Taken(path->GoToPos(client->SceneId, place.X, place.Y), refusal); };
    if (!walk())
        co_return Warn(Format("({0}, {1}) için otomatik yol başlamadı: {2}", place.X, place.Y, refusal));
    co_await OnTheWay([=] { return path->State != World::AutoPathState::Walking; }, walk, longest,
                      why.empty() ? Format("({0}, {1})'e yürü", place.X, place.Y) : why, Soft);
}

/// To where they live, or until some are in sight.
Routine ZelkQuestPathTest::WalkToCamp(Quest m, int32_t scene, Vec2 camp)
{
    using enum World::AutoPathState;
    constexpr float near = 15, sight = 18;
    constexpr double longest = 180;
    auto* const path = Systems::ZelkSystems::Instance->AutoPath();
    co_await FastTravel(scene, camp, near);
    // FastTravel was asked for 15 and this accepts 18, so landing at the edge of its tolerance
    // still counts as being there.
    if (client->SceneId == scene && (Here() - camp).Length() <= sight)
        co_return;
    // Changing scenes counts as travelling too; with Walking alone, the wait below would end at
    // the first scene border.
    const auto isOnTheWay = [path] { return path->State == Walking || path->State == ChangingScene; };
    // Looks the quest up again by its id and uses m only if it is no longer found. The plain path
    // to the camp is the fallback when the quest's own route is refused.
    const auto walkOn = [=, this] {
        std::string why;
        const Quest now = Find(m->Id);
        if (!UI::ZelkQuestUi::GoToQuest(now ? now.get() : m.get(), why))
            Try(path->GoToPos(scene, camp.X, camp.Y));
    };
    co_await OpenQuestWindowAndGo(m);
    if (!isOnTheWay())
        Try(path->GoToPos(scene, camp.X, camp.Y));
    // The scene is compared first because MonstersNear filters by coordinates alone, and the same
    // ones can exist in another scene.
    const auto seesThem = [=, this] { return client->SceneId == scene && !MonstersNear(camp, sight).empty(); };
    co_await OnTheWay([=] { return !isOnTheWay() || seesThem(); }, walkOn, longest,
                      Format("({0}, {1}) kampına yürü", camp.X, camp.Y), Soft);
    if (isOnTheWay())
        path->Cancel("canavarlar görüldü");
}

// The range is measured from place, the order from the player, so the front element is the one
// nearest to him and not to place.
std::vector<ZelkQuestPathTest::Npc> ZelkQuestPathTest::MonstersNear(Vec2 place, float range) const
{
    std::vector<Npc> monsters = NearestFirst(Monsters(), Here());
    std::erase_if(monsters, [&](const Npc& each) { return each->isPet || (each->Pos2() - place).Length() > range; });
    return monsters;
}

/// In brackets, or not at all.
std::string ZelkQuestPathTest::Prey(const Quests::ZelkQuest& quest)
{
    const std::vector<std::string> names = QuestWords::NamesIn(quest.CurrentStepText());
    return names.empty() ? "" : names.front();
}

/// Whom the step names, else who stands right here. After a while, anybody.
ZelkQuestPathTest::Npc ZelkQuestPathTest::ChoosePrey(const std::string& name, Vec2 camp, bool isPatient) const
{
    constexpr float territory = 28, beside = 4;
    const std::vector<Npc> monsters = MonstersNear(camp, territory);
    const auto named = std::ranges::find_if(monsters, [&](const Npc& each) { return each->displayName == name; });
    if (named != monsters.end())
        return *named;
    // The list is sorted by distance, so testing the first is enough. With the nearest at 6, a
    // patient caller gets nothing and an impatient one gets that monster. The empty check must
    // come first, as monsters[0] needs an element.
    return !monsters.empty() && (!isPatient || DistanceTo(monsters[0]) < beside) ? monsters[0] : nullptr;
}

/// One after the other, until the step is done. What they drop may be what it asks for.
Routine ZelkQuestPathTest::Kill(Quest m, int32_t scene, Vec2 camp)
{
    constexpr double longest = 240, patience = 30;
    constexpr float lost = 25;
    const auto& combat = *client->combat;
    auto* const path = Systems::ZelkSystems::Instance->AutoPath();
    const int32_t step = m->CurrentStep(), kills = combat.Kills;
    const auto isOver = [&] { return m->Complete || m->CurrentStep() != step || combat.Dead() || !InWorld(); };
    co_await WalkToCamp(m, scene, camp);
    Frame(24, 60, 0);    // from above, nobody stands before another
    // No increment, so each path through the body has to wait somewhere, or the loop would spin
    // without giving the game a frame.
    for (const double start = Unscaled(); !isOver() && Unscaled() - start < longest;) {
        if (KillAllNow(kills)) {
            co_await Seconds(1.5);
            continue;
        }
        co_await Heal();
        co_await ManaIfLow();
        // Counted from the start of the loop and not from the last kill: after 30 seconds any
        // monster within ChoosePrey's territory will do.
        const bool isPatient = Unscaled() - start < patience;
        if (const Npc prey = ChoosePrey(Prey(*m), camp, isPatient)) {
            co_await FightPrey(prey);
            co_await GatherLoot();
            co_await Await(isOver, 1.2);    // for the quest's count
            continue;
        }
        // Only an impatient player without prey goes back, from more than 25 away. The walk isn't
        // awaited, so the next rounds can already pick a monster on the way, and the state check
        // keeps a running walk from being started anew.
        if (const float distance = (Here() - camp).Length();
            !isPatient && distance > lost && path->State != World::AutoPathState::Walking) {
            Step(Format("kamp ({0}, {1}) uzakta ({2:0} m) → yeniden yürü", camp.X, camp.Y, distance));
            Try(path->GoToPos(scene, camp.X, camp.Y));
        }
        co_await Await(isOver, 1.5);
    }
    Step(Format("savaş bitti: {0} öldürme, sv {1}, HP {2:0}/{3:0} → {4}", combat.Kills - kills, combat.Level, combat.Hp,
                combat.MaxHp, State(m->Id)));
}

Routine ZelkQuestPathTest::FightPrey(Npc monster)
{
    const auto& combat = *client->combat;
    const double longest = GmMode() ? 15 : 45;
    const std::string name = monster->displayName;
    const uint32_t kind = monster->excelId;
    co_await FightOne(monster, longest);
    // What remains is a monster that outlived its time or couldn't be attacked; the player's death
    // or leaving the world is no issue here. The key is the kind, not the single monster.
    if (monster && !monster->dead && !combat.Dead() && InWorld())
        co_await Issue("savas", std::to_string(kind),
                       Format("'{0}' (D1 {1}) {2} sn'de ölmedi{3} (HP {4:0}/{5:0}, saldırı {6}, ret {7})", name, kind, longest,
                              FastMode() ? " (hızlı mod: .npchp/.kill sonrası)" : "", monster->hp, monster->maxHp,
                              combat.AttacksSent, combat.Rejected));
    co_await Seconds(0.6);
}

/// Whom the step names walks about in one of them.
Routine ZelkQuestPathTest::KillInRegions(Quest m, std::vector<Vec2> regions)
{
    constexpr float near = 10, seenWithin = 35;
    const std::string wanted = Prey(*m);
    for (const Vec2 region : regions) {
        co_await WalkTo(region, near);
        co_await Seconds(1.5);
        const bool isSeen =
            std::ranges::any_of(MonstersNear(region, seenWithin), [&](const Npc& each) { return each->displayName == wanted; });
        Step(Format("bölge ({0}, {1}): '{2}' {3}", region.X, region.Y, wanted, isSeen ? "görüldü → dövüş" : "yok"));
        if (isSeen)
            co_return co_await Kill(m, client->SceneId, region);
    }
    // Seen nowhere: the first region is tried anyway, where Kill accepts others once its patience
    // is over. regions must hold at least one entry, since front() of an empty vector is
    // undefined.
    co_await Kill(m, client->SceneId, regions.front());
}

/// Whom somebody calls for the player to fight; unset: nobody has yet.
ZelkQuestPathTest::Npc ZelkQuestPathTest::SummonedTarget(const Quests::ZelkQuest& quest, Vec2 place) const
{
    // Two centres: the named monster is sought within 28 of place, another one only within 6 of
    // the player himself.
    constexpr float near = 28, beside = 6;
    const std::string wanted = Prey(quest);
    for (const Npc& monster : MonstersNear(place, near))
        if (monster->displayName == wanted)
            return monster;
    const std::vector<Npc> others = MonstersNear(Here(), beside);
    return others.empty() ? nullptr : others.front();
}

/// Until it is dead, or that is enough.
Routine ZelkQuestPathTest::FightOne(Npc monster, double seconds, Condition isEnough)
{
    if (!monster)
        co_return;
    const auto combat = client->combat;
    CheckModel(monster);
    // A tap comes first, as a player would do it. The call by code is the fallback, and a refusal
    // there ends the routine before the fight.
    if (!TapAttack(monster)) {
        combat->SelectTarget(monster);
        if (const Base::Refusal no = combat->Attack(monster))
            co_return co_await Issue(
                "savas", Format("saldiri{0}", monster->excelId),
                Format("'{0}' (D1 {1}) saldırılamıyor: {2}", monster->displayName, monster->excelId, no.Why()));
    }
    co_await Fight(monster, seconds, std::move(isEnough));
    if (monster)
        CheckModel(monster, true);
    // Fight may have ended by time or by isEnough with the monster still alive, and the player
    // could go on attacking it.
    combat->CancelEngage();
}

/// Blow by blow, with every skill that is ready.
Routine ZelkQuestPathTest::Fight(Npc monster, double seconds, Condition isEnough)
{
    constexpr double tick = 0.25, betweenSkills = 1.6, grace = 2;
    constexpr float badly = 0.45f;
    const auto combat = client->combat;
    const double start = Unscaled();
    // Makes the first skill due almost at once: at 0.25 s, 0.25 + 1.6 is already over 1.6.
    double lastSkill = -betweenSkills;
    const auto isOver = [&] {
        // The test for an unset monster must stay first, as the next one dereferences it.
        return !monster || monster->dead || combat->Dead() || !InWorld() || Unscaled() - start >= seconds
               || (isEnough && isEnough());
    };
    for (; !isOver(); co_await Seconds(tick)) {
        const double fought = Unscaled() - start;
        // Skills wait until the target is this monster, or they might go to another. lastSkill is
        // set even if none is ready, so the bar is searched at most once per 1.6 seconds.
        if (combat->Target() == monster && fought - lastSkill > betweenSkills) {
            lastSkill = fought;
            co_await PressSkill();
        }
        // PressSkill may have suspended, so isOver is asked again before the monster is attacked.
        if (!isOver() && !combat->Engaged() && fought > grace) {    // it has run away, or behind something
            combat->SelectTarget(monster);
            Try(combat->Attack(monster));
        }
        FastHit(monster, fought);
        // 0.45 lies below the half at which Heal starts to act, so its health check doesn't turn
        // this call away; its own pause keeps the ticks from drinking one potion after another.
        if (combat->Hp < combat->MaxHp * badly)
            co_await Heal();
    }
}

/// The next one of the bar that is ready. The first two entries are the attack and the potion.
Routine ZelkQuestPathTest::PressSkill()
{
    constexpr size_t first = 2, count = ZelkSkillBar::Count - first;
    const auto bar = ZelkSkillBar::Instance;
    for (size_t tries = 0; tries < count; tries++) {
        // Wraps within the entries after the first two: with a Count of 10, 9 leads to 2 + 8 % 8 =
        // 2. The key is kept between calls, so the skills take turns.
        _skillKey = first + (_skillKey - first + 1) % count;
        const auto* const skill = bar->SkillAt(int32_t(_skillKey));
        if (skill && skill->Learned() && !skill->IsNormalAttack() && bar->CooldownFractionAt(int32_t(_skillKey)) <= 0)
            co_return co_await Key(ZelkSkillBar::Keys[_skillKey]);
    }
}

}
