/*
 * Works out how the current step of a quest is to be done and passes it to the routine that does
 * it. TakeStep tries its cases in a fixed order, and the first match ends the search: something
 * carried, a step with its own routine, a transfer pin, a step without links, and finally the
 * place a link names. For that last case it fills a Goal, which LookInRoom may replace with
 * somebody in the present room. ActAt then turns the goal into using, talking or fighting.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Base/Regex.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkQuestText.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Quests/QuestDeeds.h"
#include "SelfTests/Quests/QuestWords.h"

/// What a step asks for, and who does it.
namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Quests::ZelkQuestText;

namespace {

struct ThingToUse {
    int32_t Quest, Step, Thing;
    Base::Vec2 Place;
};
constexpr ThingToUse things[] = {{20007, 1, 610285, {128, 381}}, {20077, 1, 610300, {884, 748}}, {20078, 2, 610301, {869, 749}},
                                 {20112, 1, 610304, {200, 248}}, {20117, 1, 610305, {384, 192}}, {20122, 1, 610306, {90, 273}},
                                 {20237, 1, 610314, {288, 709}}};

struct Lesson {    // at the forge
    int32_t Quest, Step;
    const char* Work;
};
// A quest may have several rows as long as their steps differ, as 20026 has for steps 2 and 4.
constexpr Lesson lessons[] = {{20025, 2, "ayristirma"}, {20026, 2, "tanimlama"}, {20026, 4, "muhur"}, {20027, 2, "yukseltme"}};

struct Journey {
    int32_t Quest, Step, Scene;
    Base::Vec2 Place;
};
constexpr Journey journeys[] = {{20029, 2, 1, {754, 697}}, {20090, 1, 2, {475, 50}}};

std::vector<ZelkQuestText::Link> LinksOf(const std::string& rawStep)
{
    std::vector<ZelkQuestText::Link> links;
    // Keeps the order of the text and drops codes that can't be read as a position. The front and
    // back of the result are therefore the first and last readable links.
    for (const Base::Regex::Match& code : Quests::ZelkQuest::GoalLoc().FindAll(rawStep))
        if (const auto link = ZelkQuestText::ReadPosition(code))
            links.push_back(*link);
    return links;
}

template <typename T, size_t N>
const T* RowFor(const T (&rows)[N], const Quests::ZelkQuest& quest)    // null: none
{
    // Quest and step must both match: 20026 at step 4 finds "muhur", while at step 3 it finds
    // nothing. The pointer leads into a constant table, so it stays valid however long a routine
    // that uses it is suspended.
    const auto* const row =
        std::ranges::find_if(rows, [&](const T& each) { return each.Quest == quest.Id && each.Step == quest.CurrentStep(); });
    return row == std::end(rows) ? nullptr : row;
}

}

Routine ZelkQuestPathTest::TakeStep(Quest m)
{
    const std::string text = m->CurrentStepText(), raw = m->CurrentRawStep();
    const std::vector<ZelkQuestText::Link> links = LinksOf(raw);
    // Comes first, so that a step with its own routine or a pin can't send him elsewhere while he
    // is still carrying. The last link is taken as the place to put the load down.
    if (Game::ZelkRide::Instance->IsCarrying() && QuestDeeds::Of(text).Carries && !links.empty())
        co_return co_await PutDownAt(m, {links.back().X, links.back().Z});
    // An empty function means that the step has no routine of its own, and the general cases below
    // go on.
    if (const auto special = Special(m))
        co_return co_await special();
    if (const auto transfer = QuestWords::TransferPin(raw, client->SceneId)) {
        constexpr float far = 40, near = 10;
        Step(Format("ışınlama noktası: sahne {0} ({1}, {2}) → {3} ({4}, {5})", client->SceneId, transfer->Pin.X, transfer->Pin.Y,
                    transfer->Scene, transfer->Place.X, transfer->Place.Y));
        // Within 40 of the pin he goes on from where he is. Outside the fast mode FastTravel
        // returns at once, and GoScene has the whole way to cover.
        if ((Here() - transfer->Pin).Length() > far)
            co_await FastTravel(client->SceneId, transfer->Pin, near);
        co_return co_await GoScene(transfer->Scene, transfer->Place);
    }
    if (links.empty())
        co_return co_await TakeStepWithoutPlace(m);

    // A link in the present scene wins over an earlier one elsewhere, and without one the first
    // link counts. For links to scenes 2 and 1, he takes the second while he is in scene 1 and the
    // first while he is in scene 5.
    const auto here = std::ranges::find(links, client->SceneId, &ZelkQuestText::Link::Scene);
    const ZelkQuestText::Link& link = here == links.end() ? links.front() : *here;
    constexpr int32_t guarded = 3;
    // IsInLog becomes false only when a later link was chosen because the first leads to another
    // scene. With links to scenes 2 and 1 and him in scene 1, the goal is in scene 1 but the first
    // link isn't, so ActAt talks by place instead of by quest.
    Goal goal{.Scene = link.Scene,
              .Place = {link.X, link.Z},
              .Fights = link.Type == ZelkQuestText::LinkTypeMonster || link.Type == guarded || QuestDeeds::Of(text).Fights,
              .IsInLog = link.Scene != client->SceneId || links.front().Scene == link.Scene};
    constexpr int32_t village = 31;    // one leaves it by its gate, like an open scene
    if (goal.Scene != client->SceneId && client->SceneId != village && !IsOpenScene(client->SceneId))
        co_await LookInRoom(m, &goal);
    // Compared again because LookInRoom may have moved the goal into the present scene, and then
    // no gate has to be passed.
    if (goal.Scene != client->SceneId)
        co_await EnsureGateLevel(goal.Scene);
    co_await ActAt(m, goal);
}

/// Steps that no rule covers. Empty: this isn't one.
std::function<Routine()> ZelkQuestPathTest::Special(Quest m)
{
    constexpr int32_t bed = 48, dream = 68, all = 100;
    const int32_t scene = client->SceneId, step = m->CurrentStep();
    // Both ends are included. The tests below run from top to bottom and the first match wins, so
    // rows that overlap depend on their order.
    const auto is = [&](int32_t quest, int32_t from, int32_t to) { return m->Id == quest && step >= from && step <= to; };
    // The lambdas here are no coroutines. They capture by value and call a member that is one,
    // which lets TakeStep start the work after this method has returned.
    if (const ThingToUse* const row = RowFor(things, *m))
        return [=, this] { return UseQuestThing(m, row->Thing, row->Place); };
    if (const Lesson* const row = RowFor(lessons, *m))
        return [=, this] { return Stove(m, row->Work); };
    // Applies only until he is in the row's scene. From then on the same step falls through to the
    // general cases.
    if (const Journey* const row = RowFor(journeys, *m); row && scene != row->Scene)
        return [=, this] { return GoScene(row->Scene, row->Place); };
    if (is(20054, 2, 2))
        return [=, this] { return CrystalCompose(m, TutorialCrystal); };
    // Step 2 of 20079 is done inside the cave, and from outside steps 1 and 2 both lead through
    // the tunnel first. Step 1 inside the cave matches neither and is handled by its links.
    if (is(20079, 2, 2) && scene == Cave)
        return [=, this] { return CatchTheThief(m); };
    if (is(20079, 1, 2) && scene != Cave)
        return [=, this] { return SecretTunnel(m); };
    if (is(20084, 1, 1))
        return [=, this] { return PepperTheThief(m); };
    // For 20089 the order decides: step 1 in scene 48 without a living bruiser means talking,
    // otherwise the fight follows there, and from any other scene he first talks in scene 1. Once
    // Value is 100, the last two no longer apply.
    if (is(20089, 1, 1) && scene == bed && !Bruiser48Alive())
        return [=, this] { return TalkThere(m, bed, {96, 93}); };
    if (is(20089, 1, 4) && scene == bed && m->Value != all)
        return [=, this] { return Bruiser48(m); };
    if (is(20089, 1, 4) && m->Value != all)
        return [=, this] { return TalkThere(m, 1, {128, 84}); };
    if (is(20125, 1, 1) && scene == dream)
        return [=, this] { return DreamBoss(m); };
    if (is(20125, 1, 1) && m->Value != all)
        return [=, this] { return TalkThere(m, 2, {30, 437}); };
    // Nothing is left to do at this step but to wait until the scene changes.
    if (is(20125, 2, 2) && scene == dream)
        return [=, this] {
            return WaitFor([=, this] { return client->SceneId != dream; }, 30, "rüya odasından çıkış (zamanlayıcı 73)", Soft);
        };
    return {};
}

Routine ZelkQuestPathTest::UseQuestThing(Quest m, int32_t thing, Vec2 place)
{
    co_await AfterLoginGuard();
    co_await UseItemAt(m, thing, place);
}

/// With somebody whom the quest log's link doesn't lead to.
Routine ZelkQuestPathTest::TalkThere(Quest m, int32_t scene, Vec2 place)
{
    constexpr float near = 25;
    // Only shortens the way. TalkAt gets the same scene and place, so the talk doesn't depend on
    // whether the jump was made.
    co_await FastTravel(scene, place, near);
    co_await TalkAt(m, scene, place);
}

/// Some are done by what he does between the steps. Nobody could tell how to do any other.
Routine ZelkQuestPathTest::TakeStepWithoutPlace(Quest m)
{
    // A snapshot to compare with, since any change of the quest's state counts as progress,
    // whatever brought it about. Only if it is still the same after the wait is the step reported
    // and failed.
    const std::string before = State(m->Id);
    const auto hasMoved = [&] { return State(m->Id) != before; };
    co_await Prepare();
    co_await Await(hasMoved, 4);
    if (hasMoved())
        co_return;
    const int32_t step = m->CurrentStep();
    co_await Issue("isaret_yok", Format("{0}:{1}", m->Id, step),
                   Format("{0} adım {1}: hedef işareti yok — \"{2}\"", m->Id, step, Short(m->CurrentStepText(), 90)));
    Fail("işleyici yok");
}

/// In a room of the story, whoever is there counts for more than a link that leads out of it.
Routine ZelkQuestPathTest::LookInRoom(Quest m, Goal* goal)
{
    const int32_t scene = client->SceneId;
    // Somebody to talk to but no opponent yet means that the fight may still be to come, so he
    // waits up to 75 for one to appear. Without this the goal would turn into a talk too early.
    if (goal->Fights && !InRoomTarget(*m, true) && RoomTalkNpc()) {
        Step(Format("hikâye odası {0}: rakip bekleniyor (oda zamanlayıcısı)", scene));
        co_await WaitFor([&] { return bool(InRoomTarget(*m, true)); }, 75, "odada rakip doğdu", Soft);
    }
    // Looked up after the wait, so that an opponent who has just appeared is found. If there is
    // neither an opponent nor anybody to talk to, the goal stays as the link gave it.
    const Npc target = InRoomTarget(*m, goal->Fights);
    const Npc somebody = target ? target : RoomTalkNpc();
    if (!somebody)
        co_return;
    // The new goal is where this one stands. It keeps its fight only if a target was found, so
    // somebody who is merely there to talk to isn't attacked.
    const Vec2 place = somebody->Pos2();
    if (target)
        Step(Format("hikâye odası {0}: işaret sahne {1} ama hedef burada → '{2}' ({3:F0}, {4:F0})", scene, goal->Scene,
                    target->displayName, place.X, place.Y));
    else
        Step(Format("hikâye odası {0}: hedef yok → odadaki '{1}' ile konuş", scene, somebody->displayName));
    *goal = {.Scene = scene, .Place = place, .Fights = target && goal->Fights};
}

/// There, he uses, fights or talks.
Routine ZelkQuestPathTest::ActAt(Quest m, Goal goal)
{
    const std::string text = m->CurrentStepText();
    const QuestDeeds deeds = QuestDeeds::Of(text);
    if (deeds.Uses) {
        const auto inventory = Items::ZelkInventory::Instance;
        // A copy of the bag, to which the special panel is added, so the thing named in the text
        // is found in either.
        Items::ItemList held = inventory->Bag();
        const Items::ItemList special = inventory->InPanel(Items::ZelkPanels::Special);
        held.insert(held.end(), special.begin(), special.end());
        if (const Items::ItemPtr thing = QuestWords::QuestItemNamedIn(text, held)) {
            Step(Format("adımda adı geçen eşya '{0}' ({1}) işarette kullanılacak", thing->Name(), thing->ExcelId));
            // The thing is used at the goal's place, so he has to be in its scene first.
            co_await EnsureScene(goal.Scene, goal.Place);
            co_return co_await UseItemAt(m, thing->ExcelId, goal.Place);
        }
        // Without a match the special items are logged, and the step goes on below as a talk or a
        // fight.
        std::vector<std::string> names;
        for (const Items::ItemPtr& item : special)
            names.push_back(Format("{0} '{1}'", item->ExcelId, item->Name()));
        Step("'kullan' adımı ama eşya eşleşmedi; özel çanta: [" + Base::Join(names, ", ") + "]");
    }
    if (!goal.Fights)
        co_return co_await (goal.IsInLog ? Talk(m) : TalkAt(m, goal.Scene, goal.Place));
    // Links to other scenes are left out, because the regions are passed on as bare places without
    // a scene.
    std::vector<Vec2> regions;
    for (const ZelkQuestText::Link& link : LinksOf(m->CurrentRawStep()))
        if (link.Scene == goal.Scene)
            regions.push_back({link.X, link.Z});
    // With a single region there is nothing to choose between, and the plain Kill at the end does
    // the work.
    if (deeds.IsInOneRegion && regions.size() > 1)
        co_return co_await KillInRegions(m, regions);
    // The talk is meant to call the opponent, so it is left out if one is already there. Kill
    // follows in either case, even if none has appeared within the wait.
    if (deeds.IsSummoned && goal.Scene == client->SceneId && !SummonedTarget(*m, goal.Place)) {
        Step("çağrılan rakip yok → işaretteki NPC ile konuş, sonra dövüş");
        co_await Talk(m);
        co_await WaitFor([&] { return bool(SummonedTarget(*m, goal.Place)); }, 8, "çağrılan rakip doğdu", Soft);
    }
    co_await Kill(m, goal.Scene, goal.Place);
}

}
