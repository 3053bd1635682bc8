/*
 * Hands out the master's tasks, takes them back and pays for them. Its state is the Ring in a
 * character's data, which nearly everything here reaches through RingOf, and that also starts a
 * new day's count. OnGreeted puts the choices on the master's page; OnAsk answers a request and
 * calls Give if nothing stands against it; TakeBack closes a finished task and adds contribution.
 * Circle::GaveUp is called from outside and sets the ring back to its start.
 */
#include "Server/Quests/Circle.h"

#include "Base/DateTime.h"
#include "Base/Format.h"
#include "Protocol/Game/World/DailyTaskMessages.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Quests/Story.h"
#include "Server/Quests/Tasks.h"
#include "Server/Trade/Rewards.h"

/// The master's circle tasks: rings of ten, each task paid better than the one before.
namespace Server {

using namespace Zelk::Protocol::Game;
using namespace Zelk::GameData::Tables;
using Circle::Contribute;
using Zelk::Base::Format;

namespace {

constexpr uint32_t AskForTask = 50'030'005, MasterGreets = 50'030'006, TaskGiven = 50'030'007;
constexpr uint32_t HandIn = 66395, HandInAndNext = 79416, Leave = 10295;
constexpr uint32_t NoTask = 65681, HasOne = 65682, MustWait = 65683, NoneLeft = 65684, LevelTooLow = 64900;
constexpr int32_t RingLength = 10;

// Place is 0 before the first task and after giving up, otherwise 1 to 10. UsedToday counts a task
// when it is given, not when it is handed in.
struct Ring {
    Zelk::Base::DateTime Day;    // of UsedToday
    int32_t Place = 0, UsedToday = 0;
    int64_t WaitUntil = 0;
    uint32_t Contribution = 0;
};

const CircleTaskParams& Rules(Player& player) { return Tasks::BookOf(player.World).Circles; }

// Reading the ring has a side effect: on a new day UsedToday falls to 0, and the player is told if
// he had used any. The message takes the full number straight from the rules, since Remaining
// would call back into here.
Ring& RingOf(Player& player)
{
    Ring& ring = player.Who.More.Get<Ring>();
    if (player.World.IsNewDay(ring.Day) && std::exchange(ring.UsedToday, 0) > 0)
        player.Send(DailyTaskMessages::MasterTaskInfo(Rules(player).EveryDayNum[0], ring.Place));
    return ring;
}

int32_t Remaining(Player& player) { return Rules(player).EveryDayNum[0] - RingOf(player).UsedToday; }
void TellRing(Player& player) { player.Send(DailyTaskMessages::MasterTaskInfo(Remaining(player), RingOf(player).Place)); }

Task* Held(Player& player)
{
    for (const int32_t id : Tasks::BookOf(player.World).MasterTasks)
        if (Task* const task = Tasks::Find(player, id))
            return task;
    return nullptr;
}

// A task without a script is done at once. Otherwise the last step is the way back to the master,
// so a script of two steps is done at Step 1.
bool IsDone(const Task& task)
{
    const QuestScript* const script = Story::Find(task.Def.Id);
    return !script || task.Step + 1 == script->Steps.size();
}

void Give(Player& player, int32_t id)
{
    Ring& ring = RingOf(player);
    const CircleTaskParams& rules = Rules(player);
    // 0 becomes 1, 9 becomes 10, and 10 becomes 1 again, so Place - 1 is an index from 0 to 9.
    ring.Place = ring.Place % RingLength + 1;
    const bool firstTen = ring.UsedToday++ <= RingLength;
    const float factor = rules.CountExtra[0][size_t(ring.Place - 1)];
    // A copy, because the pay changes for this one task while the book serves everybody.
    MissionDef def = Tasks::BookOf(player.World).Defs.at(id);
    def.Money = int32_t(factor * float(def.Money)) * (firstTen ? rules.Pre10MoneyMultiple : 1);
    def.Exp = int32_t(factor * float(def.Exp)) * (firstTen ? rules.Pre10ExpMultiple : 1);
    Tasks::Give(player, def);
    TellRing(player);
}

void OnAsk(Player& player, Npc& master)
{
    const auto& tasks = Tasks::BookOf(player.World).MasterTasks;
    // The first reason that applies is the one he hears. An empty list must be ruled out here, as
    // the choice below divides by its size.
    const uint32_t answer = player.Who.Level < Rules(player).StartLevel[0] ? LevelTooLow
                            : Held(player)                                 ? HasOne
                            : player.World.Now < RingOf(player).WaitUntil  ? MustWait
                            : Remaining(player) <= 0                       ? NoneLeft
                            : tasks.empty()                                ? NoTask
                                                                           : TaskGiven;
    // Place is still that of the task before: with 4 tasks, Place 10 picks index 2, and Give then
    // moves on to Place 1.
    if (answer == TaskGiven)
        Give(player, tasks[size_t(RingOf(player).Place) % tasks.size()]);
    Talks::Show(player, master, {answer, {{{Leave}, [](Player& who, Npc&) { Talks::End(who); }}}});
}

void TakeBack(Player& player)
{
    const Task* const task = Held(player);
    if (!task || !IsDone(*task))
        return;
    // Copied out first, as task must not be read after Remove.
    const int32_t id = task->Def.Id, exp = task->Def.Exp;
    Tasks::Advance(player, id);
    Tasks::Remove(player, id);    // it may be given again
    player.Gain(Rewards::FromAbsence(player, exp));
    // Place moves on in Give, so it still belongs to this task: the seventh of a ring brings 7.
    Contribute(player, RingOf(player).Place);
}

void OnHandIn(Player& player, Npc&)
{
    TakeBack(player);
    Talks::End(player);
}

void OnHandInAndAsk(Player& player, Npc& master)
{
    // Must come first, or OnAsk would find the old task and answer HasOne.
    TakeBack(player);
    OnAsk(player, master);
}

void OnGreeted(Player& player, Npc& npc, TalkPage& page)
{
    if (npc.What.ExcelId != Story::Master)
        return;
    page.TextId = MasterGreets;
    if (const Task* const task = Held(player); task && IsDone(*task))
        page.Options.insert(page.Options.begin(), {{{HandIn}, OnHandIn}, {{HandInAndNext}, OnHandInAndAsk}});
    else
        page.Options.insert(page.Options.begin(), {{AskForTask}, OnAsk});
}

void OnGm(Player& player, const GmWords& words)
{
    const std::string what = words.Text(0);
    Ring& ring = RingOf(player);
    Task* const held = Held(player);
    if (what == "add") {
        const auto& tasks = Tasks::BookOf(player.World).MasterTasks;
        const bool given = !held && std::count(tasks.begin(), tasks.end(), words.Int(1)) > 0;
        if (given)
            Give(player, words.Int(1));
        return player.Tell(Format("günlük add {0} → {1}", words.Int(1), int(given)));
    }
    if (what == "mark") {
        // Stops at the last step and leaves the task held, so that handing in can still be tried.
        while (held && !IsDone(*held))
            Tasks::Advance(player, held->Def.Id);
        return player.Tell(Format("günlük işaret {0}", held ? held->Def.Id : -1));
    }
    if (what == "katki") {
        Contribute(player, words.Int(1));
        return player.Tell(Format("günlük katkı {0}", ring.Contribution));
    }
    if (what == "hak") {    // the kind, then how many are left
        // Worked back from what shall be left, so it may fall below zero: with 20 a day, 50 left
        // makes UsedToday -30.
        ring.UsedToday = Rules(player).EveryDayNum[0] - std::clamp(words.Int(2), 0, 10000);
        TellRing(player);
    } else if (what == "bekleme") {
        ring.WaitUntil = player.World.Now + words.Int(1);
    } else if (!what.empty() && what != "saat") {
        return player.Tell("kullanım: .gunluk [add <görev>|mark|katki <n>|hak <tür> <n>|bekleme <ms>|saat kapat]");
    }
    player.Tell(Format("günlük {0:yyyy-MM-dd}: 师门 {1}{2}/sıra {3}/hak {4}; katkı {5}", Zelk::Base::DateTime::UtcNow(),
                       held ? held->Def.Id : -1, held && IsDone(*held) ? "✓" : "", ring.Place, Remaining(player),
                       ring.Contribution));
}

void OnEntered(Player& player)
{
    if (!Tasks::BookOf(player.World).MasterTasks.empty())
        TellRing(player);
}

const Area circle("Circle", {.GmCommands = {{".gunluk", OnGm}}, .Greeted = OnGreeted, .Entered = OnEntered});

}

void Circle::GaveUp(Player& player, int32_t id)
{
    if (CircleTaskTable::KindOf(id) != CircleKind::Master)
        return;
    // The task given up stays counted in UsedToday.
    RingOf(player).Place = 0;
    RingOf(player).WaitUntil = player.World.Now + Rules(player).EveryTimeMs[0];
    TellRing(player);
}

void Circle::LookAtDay(Player& player) { RingOf(player); }

// RingOf needs a Player, so this reads the ring without looking at the day.
uint32_t& Circle::Contribution(Character& who) { return who.More.Get<Ring>().Contribution; }

void Circle::Contribute(Player& player, int32_t change)
{
    uint32_t& total = RingOf(player).Contribution;
    // Reckoned in 64 bits, so that a loss can't wrap below zero: 5 with a change of -8 gives 0,
    // while the message still says 8.
    total = uint32_t(std::max<int64_t>(0, int64_t(total) + change));
    player.Send(DailyTaskMessages::MasterValChanged(change >= 0, uint32_t(std::abs(int64_t(change))), total));
}

}
