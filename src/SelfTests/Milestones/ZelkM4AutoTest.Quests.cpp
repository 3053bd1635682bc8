// Talks, fights and ways.

#include "SelfTests/Milestones/ZelkM4AutoTest.h"
#include "SelfTests/NpcTalk.h"

#include "Base/EnumName.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Hud/ZelkCombatUi.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using World::AutoPathState;

namespace {

// Plays a short quest chain, fights for its kill count, checks the target frame, and follows a
// quest's automatic path to its goal. QuestChain leads the first part: it picks the steps still
// open in the quest log and hands them to Discuss for talks and to Kill for the fight. The log is
// the shared state, so progress is read back from it rather than remembered. Kill doesn't change
// scene itself and relies on QuestChain having gone to the village first.
constexpr int32_t Village = 31;
constexpr Base::Vec2 Wolves{174, 119};
constexpr int32_t FirstQuest = 20020;
// Both ends are included, so ids 12047, 12048, 12049 and 12050 count as prey.
constexpr uint32_t FirstPrey = 12047, LastPrey = 12050;

// A quest missing from the log is not done, and IsOpen is false for it too. The two are therefore
// not opposites.
bool IsDone(int32_t id)
{
    const auto quest = Quests::ZelkQuests::Instance->Find(id);
    return quest && quest->Complete;
}
bool IsOpen(int32_t id)
{
    const auto quest = Quests::ZelkQuests::Instance->Find(id);
    return quest && !quest->Complete;
}

}

/// Three talks and a fight; whoever has come further goes on from there.
Routine ZelkM4AutoTest::QuestChain()
{
    constexpr int32_t hunt = 20022;
    // Each entry names the quest a talk finishes, the one it brings, the NPC and the place. One
    // entry's next quest is the following entry's finished one, which links 20020, 20021, 20022
    // and 20030.
    constexpr Talk talks[] = {
        {FirstQuest, 20021, 30199, {238, 166}}, {20021, hunt, 30146, {238, 98}}, {hunt, 20030, 30905, {159, 121}}};
    co_await Goto(Village);
    for (const Talk& talk : talks) {
        // IsOpen comes first because it proves that Find returns a quest before Value is read. A
        // hunt already counted goes straight to the talk.
        if (talk.Done == hunt && IsOpen(hunt) && Quests().Find(hunt)->Value < 1)
            co_await Kill(hunt);
        if (talk.Done == hunt)
            co_await Shot("zincir");
        // Finished quests are passed over. With 20020 done and 20021 open, the first talk is
        // skipped, the second opens 20022, and the third round goes hunting.
        if (IsOpen(talk.Done))
            co_await Discuss(talk);
    }
    Step("zincir sonrası: " + Quests().Summary());
    Check(std::ranges::all_of(talks, [](const Talk& talk) { return IsDone(talk.Done); }) && Quests().Find(talks[2].Next),
          "zincir 20020 → 20021 → 20022 tamam, 20030 alındı");
    co_await Shot("bitti");
}

// Stands 2 beside the NPC and hears the talk out until the quest is done. It then waits for the
// next quest as well, since QuestChain's following round acts only on a quest that is open in the
// log.
Routine ZelkM4AutoTest::Discuss(Talk talk)
{
    co_await Tp(talk.Place + Vec2{2, 0});
    co_await NpcTalk::HearOut(*this, talk.Npc, "", [&] { return IsDone(talk.Done); }, talk.Done == FirstQuest ? "diyalog" : "");
    co_await WaitFor([&] { return IsDone(talk.Done) && Quests().Find(talk.Next); }, 8,
                     Format("NPC {0}: {1} bitti → {2} alındı", talk.Npc, talk.Done, talk.Next));
}

// Looks for prey every half second until the quest's counter rises above 0, for at most 120
// rounds. The quest must stay in the log throughout, because its counter is read without a null
// test.
Routine ZelkM4AutoTest::Kill(int32_t quest)
{
    constexpr double longest = 60;
    co_await Tp(Wolves);
    const auto combat = client->combat;
    const auto isPrey = [](const Npc& npc) { return npc->excelId >= FirstPrey && npc->excelId <= LastPrey; };
    const auto counted = [=] { return Quests().Find(quest)->Value > 0; };
    const auto hunt = [&] {
        // Sorting by distance comes before the filter, and erasing keeps the order, so prey[0] is
        // the nearest animal of the right kind.
        std::vector<Npc> prey = NearestFirst(Monsters(), Here());
        std::erase_if(prey, [&](const Npc& npc) { return !isPrey(npc); });
        // A fight with a living target is left to run; choosing again each round could switch
        // targets in the middle of it.
        if (combat->Target() && !combat->Target()->dead && combat->Engaged())
            return;
        if (!prey.empty()) {
            combat->SelectTarget(prey[0]);
            Try(combat->Attack(prey[0]));
        }
    };
    for (double waited = 0; waited < longest && !counted(); waited += 0.5) {
        hunt();
        co_await Seconds(0.5);
    }
    Check(counted(),
          Format("{0} sayaç {1}/1 — {2}", quest, Quests().Find(quest)->Value, Quests().Find(quest)->CurrentStepText()));
}

// ---- the target's frame

Routine ZelkM4AutoTest::Target()
{
    co_await Goto(Village);
    co_await Tp(Wolves, 2);
    const Npc wolf = NearestMonster();
    Check(bool(wolf), "yakında canavar");
    if (!wolf)
        co_return;
    client->combat->SelectTarget(wolf);
    co_await Seconds(0.4);
    const auto& hud = Ui().MainHud;
    // The frame's existence is tested before its node, so a missing frame fails the check instead
    // of being dereferenced.
    Check(hud->Target && hud->Target->MyNode().Active() && Base::Contains(hud->TargetText(), wolf->displayName),
          Format("hedef çerçevesi: '{0}' (HP {1:0.00})", hud->TargetText(), wolf->HpFrac()));
    // Passes when the other frame was never created as well as when it is hidden.
    Check(!Ui().Combat->TargetFrame || !Ui().Combat->TargetFrame->MyNode().Active(), "K3 geçici hedef çerçevesi gizli");
    co_await Shot("hedef");
    client->combat->SelectTarget({});
}

// ---- to where a quest leads

Routine ZelkM4AutoTest::GoToNpc()
{
    // Returns the first active quest that has a goal, or an empty pointer.
    const auto find = [] {
        for (const auto& quest : Quests().Active())
            if (quest->TryGetGoal())
                return quest;
        return std::shared_ptr<Quests::ZelkQuest>();
    };
    if (!find()) {
        Chat(".mtask auto");
        Quests().RequestList();
        co_await WaitFor([&] { return find() != nullptr; }, 8, ".mtask auto");
    }
    // Searched again because the wait above may have run out; the result can still be empty.
    const auto quest = find();
    Check(quest != nullptr, "süren görevde hedef: " + (quest ? quest->Name() : ""));
    if (!quest)
        co_return;
    // The goal is copied, so the final distance is measured to the same spot even if the quest
    // moves on during the walk.
    const auto goal = *quest->TryGetGoal();
    co_await Goto(goal.Scene);
    UI::ZelkQuestUi& log = *Ui().Quests;
    log.Toggle();
    co_await Frames(2);
    log.Select(quest->Id);
    log.GoToSelected();
    Step("NPC'ye git: " + log.LastGo);
    const Vec2 start = Here();
    const World::ZelkAutoPath& path = *Modules().AutoPath;
    co_await Seconds(3);
    // Measures the straight line from the start, after 3 seconds. Standing still fails even when
    // the path reports no error.
    Check(path.State != AutoPathState::Failed && (Here() - start).Length() > 3,
          Format("NPC'ye git → otomatik yol başladı (durum {0}, {1:0} m yürüdü)", Base::EnumName(path.State),
                 (Here() - start).Length()));
    // An opened dialog also ends the walk. Failed is included so that a broken path is reported at
    // once instead of after the full 90.
    const auto isOver = [&] {
        return Ui().Dialog->IsOpen() || path.State == AutoPathState::Idle || path.State == AutoPathState::Arrived
               || path.State == AutoPathState::Failed;
    };
    co_await Await(isOver, 90);
    Check(path.State != AutoPathState::Failed && (Here() - Vec2{goal.X, goal.Z}).Length() < 10,
          Format("otomatik yol sonu: durum {0}, hedefe {1:0} m {2}", Base::EnumName(path.State),
                 (Here() - Vec2{goal.X, goal.Z}).Length(), path.LastError));
    co_await Shot("npcyegit");
    if (Ui().Dialog->IsOpen())
        Ui().Dialog->CloseByUser();
    if (log.Open())
        log.Toggle();
}

}
