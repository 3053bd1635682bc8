/*
 * Keeps each player's quests as Task records in his Journal and moves them along the steps of
 * their Story scripts. Events drive some steps, such as talks, kills and forging, while
 * LookAfterAll polls for others, such as what is worn, brought or reached. Both ways lead to
 * Tasks::Advance, which either begins the next step or calls Finish, and that one pays and gives
 * the quests that follow. The table of missions and rewards is read in Begin and shared through
 * the world.
 */
#include "Server/Quests/Tasks.h"

#include "Base/DateTime.h"
#include "Base/Format.h"
#include "GameData/Tables/MissionProfession.h"
#include "Protocol/Game/World/TaskMessages.h"
#include "Protocol/Game/World/TaskRequests.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Core/SpecialFlags.h"
#include "Server/Core/TextIds.h"
#include "Server/Forge/Smith.h"
#include "Server/Guild/Teams.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Prizes.h"
#include "Server/Quests/Rooms.h"
#include "Server/Quests/Story.h"
#include "Server/Season/Season.h"
#include "Server/Skills/SkillPanel.h"
#include "Server/Travel/Riding.h"

#include <cmath>

/// Quests: who offers them, how their steps are done, and what they pay. A beginner has the first one from the start.
namespace Server {

using namespace Zelk::Protocol::Game;
using namespace Zelk::GameData::Tables;
using Step = QuestScript::Step;
using Zelk::Base::Format;

namespace {

constexpr uint32_t OfferText = 50'030'003, AcceptText = 50'030'004;
constexpr uint8_t AsGameText = 2, EquipmentPanel = 3;
constexpr float LookAfterEvery = 0.5f, NearEnough = 5;

struct Journal {
    std::map<int32_t, Task> All;
    bool Begun = false;
};

std::map<int32_t, Task>& TasksOf(Player& player) { return player.Who.More.Get<Journal>().All; }

// Null for a finished quest and for one without a script, so test it unless the id has just come
// from Running. The pointer leads into the script itself, which lets PageOf compare steps by
// address.
const Step* StepOf(const Task& task)
{
    const QuestScript* const script = Story::Find(task.Def.Id);
    return script && !task.Finished ? &script->Steps.at(task.Step) : nullptr;
}

/// With the steps that they are at. A copy: ending one may begin another.
std::vector<std::pair<int32_t, const Step*>> Running(Player& player)
{
    std::vector<std::pair<int32_t, const Step*>> running;
    for (const auto& [id, task] : TasksOf(player))
        if (const Step* const step = StepOf(task))
            running.emplace_back(id, step);
    return running;
}

TaskListEntry EntryOf(const Task& task)
{
    const MissionDef& def = task.Def;
    // One bit for each step up to the current one: at step 2 it is (2 << 2) - 1 = 7. Done leaves
    // out the current step, 7 >> 1 = 3, until the quest is finished and both are 7. Eight bits
    // hold steps 0 to 7, as many as Counts has places.
    const auto reached = uint8_t((2 << task.Step) - 1);
    return {.CanDel = true,
            .Id = def.Id,
            .NameId = def.NameId,
            .CueId = def.CueId,
            .Complete = task.Finished,
            .Groups = def.Groups,
            .Counts = def.Counts,
            .SceneType = def.SceneType,
            .TaskType = def.TaskType,
            .Money = def.Money,
            .Exp = def.Exp,
            .StoryId = def.StoryId,
            .Flow = reached,
            .Done = uint8_t(task.Finished ? reached : reached >> 1),
            .CueTrace = task.Traced,
            .Value = task.Value,
            .RollMsg = true,
            .Placeholders = {task.Counts.begin(), task.Counts.end()}};
}

void Tell(Player& player, const Task& task, TaskEvent why, uint16_t para3 = NoPara)
{
    player.Send(TaskMessages::Single(EntryOf(task), why, para3));
}

// ---- Time limits

const std::map<int32_t, int64_t> SecondsFor = {{3772, 600}, {3866, 1800}};    // by quest

void ShowCountdown(Player& player, const Task& task)
{
    if (!task.EndsAt || task.Finished)
        return;
    const auto left = int32_t((*task.EndsAt - player.World.Now) / 1000);
    player.Send({.Cmd = FmiCmd::FMI_STOC_START_COUNTDOWN,
                 .Para1 = 0,
                 .Data = ArchiveExtensions::Pack(Zelk::Base::DateTime::UtcNow().UnixSeconds(), left, task.Def.Id)});
}

void EndCountdown(Player& player, const Task& task)
{
    if (task.EndsAt)
        player.Send({.Cmd = FmiCmd::FMI_STOC_KILL_COUNTDOWN, .Para1 = 0, .Data = ArchiveExtensions::Pack(task.Def.Id)});
}

// ---- Steps

/// With the thing that the step is done with, as long as he needs it. False: there is no room.
bool Equip(Player& player, const Step& step)
{
    if (step.Needs == 0)
        return true;
    const auto& items = player.Who.Items;    // also what he is dragging, which lies outside the bag
    const bool hasIt = std::ranges::find(items, step.Needs, &Item::ExcelId) != items.end();
    // For a kill step, a living monster of the wanted kind counts like holding the thing, so no
    // second one is handed out while it stands.
    const bool hasWorked = step.Kind == Step::Kill && std::ranges::any_of(player.World.All<Monster>(), [&](const Monster* each) {
                               return each->What.ExcelId == step.Id && !each->Dead;
                           });
    return hasIt || hasWorked || Bag::Give(player, step.Needs, 1) > 0;
}

// The hook runs even if the bag was full. LookAfterAll tries to give the thing again later,
// without another message.
void BeginStep(Player& player, const Task& task)
{
    const Step* const step = StepOf(task);
    if (step && !Equip(player, *step))
        Prizes::SayBagIsFull(player);
    if (step && step->Begun)
        step->Begun(player);
}

// Sets the count of the current step rather than adding to it, so that of a Bring step falls again
// when items leave the bag. The quest must be running and scripted, as StepOf isn't tested. With 5
// wanted, 7 is kept as 5.
void Count(Player& player, int32_t id, int32_t count)
{
    Task& task = *Tasks::Find(player, id);
    const int32_t wanted = StepOf(task)->Count;
    // exchange yields the old count, so the client is told only when the kept number changes;
    // otherwise the polling would send a message at each pass.
    if (std::exchange(task.Counts[task.Step], std::min(count, wanted)) != std::min(count, wanted))
        Tasks::SetValue(player, id, task.Counts[task.Step]);
    if (count >= wanted)
        Tasks::Advance(player, id);
}

void Pay(Player& player, const MissionDef& def)
{
    const auto& rewards = Tasks::BookOf(player.World).Rewards;
    // A negative slot becomes 0 and takes the first item; as a size_t it would be huge and make
    // at() throw.
    const auto slot = size_t(std::max(0, MissionProfession::AwardSlot(int32_t(player.Who.Profession))));
    for (size_t i = 0; i < def.Groups.size(); i++)
        if (const auto group = rewards.find(def.Groups[i]); group != rewards.end())
            Prizes::Give(player, uint32_t(group->second.at(slot)), def.Counts[i]);
    if (def.Money > 0)
        Bag::Pay(player, def.Money);
    if (def.Exp > 0)
        player.Gain(def.Exp);
}

// What was brought is taken here for the whole script at once, not when its step is passed, so it
// stays in the bag through the steps between.
void Finish(Player& player, Task& task)
{
    const int32_t id = task.Def.Id;
    if (const QuestScript* const script = Story::Find(id))
        for (const Step& step : script->Steps)
            if (step.Kind == Step::Bring && !step.Kept)
                Bag::Take(player, step.Id, step.Count);
    // Set before Tell, whose entry reads it. The reference outlives the Give calls below, because
    // a std::map doesn't move its elements when others are added.
    task.Finished = true;
    Tell(player, task, TaskEvent::Complete);
    EndCountdown(player, task);
    Pay(player, task.Def);
    Season::Did(player, "QuestDone");
    // A quest that he has or had is left alone, since Give would start it from the beginning. Its
    // level isn't asked, unlike in Offers.
    for (const QuestScript& next : Story::All())
        if (next.After == id && !Tasks::Find(player, next.Id))
            Tasks::Give(player, next.Id);
}

// ---- Talks

TalkPage PageOf(int32_t id, const Step& step, int32_t page)
{
    // Speech and answer alternate in the text ids. With Text = 100, page 0 says 100 and is
    // answered by 101, page 1 says 102 and is answered by 103.
    const uint32_t said = step.Text + 2 * uint32_t(page);
    // Captures the step by reference, so it must be the one inside the script and not a copy; the
    // comparison of addresses below relies on this too.
    const auto goOn = [id, &step, page](Player& player, Npc& npc) {
        if (page + 1 < step.Count)
            return Talks::Show(player, npc, PageOf(id, step, page + 1));
        Talks::End(player);
        if (const Task* const task = Tasks::Find(player, id); task && StepOf(*task) == &step)    // not given up meanwhile
            Tasks::Advance(player, id);
    };
    return {said, {{{said + 1}, goOn}}, step.Film};
}

bool Offers(Player& player, const Npc& npc, const QuestScript& script)
{
    const Task* const before = Tasks::Find(player, script.After);
    return script.Giver == npc.What.ExcelId && Tasks::BookOf(player.World).Defs.contains(script.Id)
           && !Tasks::Find(player, script.Id) && player.Who.Level >= script.Level
           && (script.After == 0 || (before && before->Finished));
}

TalkPage::Option Offer(const MissionDef& def)
{
    const auto accept = [id = def.Id](Player& player, Npc&) {
        Talks::End(player);
        if (!Tasks::Find(player, id))
            Tasks::Give(player, id);
    };
    const TalkPage story{uint32_t(def.StoryId),
                         {{{AcceptText}, accept}, {{TextIds::Farewell}, [](Player& player, Npc&) { Talks::End(player); }}}};
    return {{OfferText, {{AsGameText, def.NameId}}}, [story](Player& player, Npc& npc) { Talks::Show(player, npc, story); }};
}

// A running talk step replaces the whole page, and of several the lowest quest id wins, as the map
// is sorted. Only without one are new quests offered, in front of the last option, so the page
// must come with at least one.
void OnTaskGreeted(Player& player, Npc& npc, TalkPage& page)
{
    for (const auto& [id, step] : Running(player))
        if (step->Kind == Step::Talk && step->Id == npc.What.ExcelId && step->Count > 0) {
            page = PageOf(id, *step, 0);
            return;
        }
    for (const QuestScript& script : Story::All())
        if (Offers(player, npc, script))
            page.Options.insert(page.Options.end() - 1, Offer(Tasks::BookOf(player.World).Defs.at(script.Id)));
}

// ---- Deeds

void OnTaskKill(Fighter& dead, Fighter& by)
{
    const auto* const monster = dynamic_cast<Monster*>(&dead);
    auto* const killer = dynamic_cast<Player*>(&by);
    if (!monster || !killer)
        return;
    // Running is a snapshot: if this kill ends a step and the next one asks for the same monster,
    // the kill doesn't count for that one too.
    for (Player* const player : Teams::Near(*killer, dead))
        for (const auto& [id, step] : Running(*player)) {
            const Task& task = *Tasks::Find(*player, id);
            if (step->Kind == Step::Kill && step->Id == monster->What.ExcelId)
                Count(*player, id, task.Counts[task.Step] + 1);
        }
}

const Zelk::Base::Subscription works = Smith::Works().Subscribe([](Player& player, uint32_t craft) {
    for (const auto& [id, step] : Running(player))
        if (step->Kind == Step::Forge && step->Id == craft)
            Tasks::Advance(player, id);
});

// Both branches return, so only the first quest that carries this thing is served. A distance of
// exactly 5 still arrives, such as 3 off in X and 4 in Z.
const Zelk::Base::Subscription loads = Riding::PutDowns().Subscribe([](Player& player, uint32_t thing) {
    for (const auto& [id, step] : Running(player))
        if (step->Kind == Step::Carry && step->Id == thing) {
            if (std::hypot(player.X - step->X, player.Z - step->Z) <= NearEnough)
                return Tasks::Advance(player, id);
            Bag::NothingHappens(player);
            return Riding::Lift(player, thing);    // nobody leaves it on the road
        }
});

const Zelk::Base::Subscription uses = Bag::Uses().Subscribe([](Player& player, uint32_t thing) {
    constexpr float NearTheRocks = 8;
    for (const auto& [id, step] : Running(player))
        if (step->Kind == Step::Use && step->Id == thing && std::hypot(player.X - step->X, player.Z - step->Z) <= NearTheRocks) {
            // Taken before Advance, which may give the next step its Needs: Equip would otherwise
            // find the piece that is about to go and give none.
            Bag::Take(player, thing, 1);
            Tasks::Advance(player, id);
        }
});

// Covers the kinds found by polling. Others answer false, as they are advanced from elsewhere, and
// Bring is counted in LookAfterAll.
bool IsDone(Player& player, const Step& step)
{
    const auto& items = player.Who.Items;
    switch (step.Kind) {
    case Step::Wear:
        return std::any_of(items.begin(), items.end(), [](const Item& item) { return item.Panel == EquipmentPanel; });
    case Step::Learn: return SkillPanel::HasLearnt(player);
    case Step::Reach: return player.Scene == step.Id && std::hypot(player.X - step.X, player.Z - step.Z) <= NearEnough;
    case Step::Enter: return player.Scene == step.Id && player.LooksAround;
    default: return false;
    }
}

/// Bags, places and skills change in other areas, which know nothing of quests.
void LookAfterAll(GameWorld& world)
{
    for (Player* const player : world.Players())
        for (const auto& [id, step] : Running(*player)) {
            if (player->LooksAround)
                Equip(*player, *step);
            if (step->Kind == Step::Bring)
                Count(*player, id, Bag::Count(player->Who, step->Id));
            else if (IsDone(*player, *step))
                Tasks::Advance(*player, id);
        }
    // Books its own next run, so it must be started just once per world, as Begin does; a second
    // start would double the polling.
    world.After(LookAfterEvery, [&world] { LookAfterAll(world); });
}

// ---- Requests

void OnListWanted(Player& player, const HPackMessage&)
{
    Journal& journal = player.Who.More.Get<Journal>();
    const auto& defs = Tasks::BookOf(player.World).Defs;
    // exchange stands first and marks the journal even if the other conditions fail: a character
    // who first asks at level 2 won't get this quest here later.
    const bool begins = !std::exchange(journal.Begun, true) && player.Who.Level == 1 && defs.contains(Story::First);
    // Put straight into the journal instead of through Give: the list below already shows it, and
    // its first step waits for the timer.
    if (begins)
        journal.All[Story::First] = {defs.at(Story::First)};
    std::vector<TaskListEntry> entries;
    for (const auto& [_, task] : journal.All)
        entries.push_back(EntryOf(task));
    if (entries.empty())
        player.Send({FmiCmd::FMI_STOC_UPDATE_TASK_LIST, 0, 0, 0});
    else
        player.SendAll(TaskMessages::Update(entries, TaskEvent::Update, 0));
    for (const auto& [_, task] : journal.All)
        ShowCountdown(player, task);
    player.Send(
        {.Cmd = FmiCmd::FMI_STOC_PLAYER_SPECIAL_FLAG, .Data = ArchiveExtensions::Pack(player.Who.More.Get<SpecialFlags>().Bits)});
    if (begins)    // once the windows stand
        player.World.After(2, [&world = player.World, crid = player.Crid] {
            // Looked up again, because the player may have left or dropped the quest before the
            // timer runs.
            if (Player* const who = world.Find<Player>(crid); who && Tasks::Find(*who, Story::First))
                BeginStep(*who, *Tasks::Find(*who, Story::First));
        });
}

void OnTrace(Player& player, const HPackMessage& request)
{
    const auto [id, on] = TaskRequests::Trace(request);
    if (Task* const task = Tasks::Find(player, id))
        task->Traced = on;
}

void OnGiveUp(Player& player, const HPackMessage& request)
{
    const int32_t id = TaskRequests::DeleteId(request).value_or(-1);
    // Finished quests stay, since Offers looks them up for the quests behind them. Remove destroys
    // the record, so task mustn't be read after it.
    if (const Task* const task = Tasks::Find(player, id); task && !task->Finished && Tasks::Remove(player, id)) {
        Circle::GaveUp(player, id);
        Rooms::GaveUp(player, id);
        Story::GaveUp(player, id);
    }
}

/// His client has forgotten what was on his back.
void OnTasksArrived(Player& player)
{
    for (const auto& [_, step] : Running(player))
        if (step->Kind == Step::Carry)
            Riding::Lift(player, step->Id);
}

void OnFirstTime(Player& player, const HPackMessage& request)
{
    // The mask keeps the shift below 64, where it is defined: 70 sets bit 6.
    player.Who.More.Get<SpecialFlags>().Bits |= uint64_t(1) << (request.Para1 & 63);
}

void OnLock(Player& player, const HPackMessage& request)
{
    if (request.Para1 == 1)
        player.StandAt(player.X, player.Z);
}

/// ".mtask 3001"; ".mtask auto" gives the first part of the story that isn't done.
void GmGive(Player& player, const GmWords& words)
{
    int32_t id = words.Int(0, -1);
    if (words.Text(0) == "auto") {
        const auto open = std::find_if(Story::All().begin(), Story::All().end(), [&](const QuestScript& script) {
            return !Tasks::Find(player, script.Id) || !Tasks::Find(player, script.Id)->Finished;
        });
        id = open == Story::All().end() ? Story::First : open->Id;
    }
    if (id < 0)
        return player.Tell("kullanım: .mtask <görev>|auto");
    Tasks::Give(player, id);
    player.Tell(Format("mtask {0} eklendi", id));
}

void GmRemove(Player& player, const GmWords& words)
{
    player.Tell(Format("mtaskdel {0} → {1}", words.Int(0), int(Tasks::Remove(player, words.Int(0)))));
}

void GmValue(Player& player, const GmWords& words)
{
    // Changes the number that is shown, not Counts, so the step comes no nearer to its end.
    Tasks::SetValue(player, words.Int(0), words.Int(1));
    player.Tell(Format("mval {0} {1}", words.Int(0), words.Int(1)));
}

/// Done before, whatever they would have paid; the client isn't told.
void GmFinish(Player& player, const GmWords& words)    // ids
{
    for (size_t i = 0; i < words.Count(); i++) {
        const auto& defs = Tasks::BookOf(player.World).Defs;
        const int32_t id = words.Int(i);
        // Overwrites a running record too, and an id without a row gets a bare one. Quests behind
        // it can now be offered, but none is given by itself.
        TasksOf(player)[id] = {.Def = defs.contains(id) ? defs.at(id) : MissionDef{.Id = id}, .Finished = true};
    }
}

void GmTimers(Player& player, const GmWords&)
{
    std::string running;
    for (const auto& [id, task] : TasksOf(player))
        if (!task.Finished)
            running += Format(" →{0}", id);
    player.Tell("zamanlayıcı:" + running);
}

Tasks::Book ReadBook(const std::filesystem::path& root)
{
    constexpr int32_t GroupColumn = 1, FirstItemColumn = 4, Places = 12;
    const auto data = root / "erdata" / "Data", groups = data / "DropItemGroup_001.bin";
    Tasks::Book book;
    // Without these files the book stays empty, and Offers then refuses every quest.
    if (root.empty() || !exists(data / MissionTable::FileName) || !exists(groups))
        return book;
    const auto missions = MissionTable::Load(data / MissionTable::FileName);
    const auto circles = CircleTaskTable::Load(data);
    for (const auto* defs : {&missions.All(), &circles.Defs()})
        for (const MissionDef& def : *defs)
            book.Defs[def.Id] = def;
    for (const CircleTaskRow& row : circles.Rows(CircleKind::Master))
        book.MasterTasks.push_back(row.Id);
    const auto rewards = ExcelBinTable::Load(groups);
    // Columns 4 to 15 hold an item for each place. Rows of the same group are appended, so a
    // second row would start at index 12.
    for (int32_t row = 0; row < rewards.RowCount(); row++)
        for (int32_t place = 0; place < Places; place++)
            book.Rewards[rewards.GetInt(row, GroupColumn, 0)].push_back(rewards.GetInt(row, FirstItemColumn + place, 0));
    book.Circles = CircleTaskParams::Load(root / "erdata" / "FormulaParameter.cfg");
    return book;
}

void Begin(GameWorld& world)
{
    world.More.Get<Tasks::Book>() = ReadBook(world.Rows.Root);
    LookAfterAll(world);
}

const Area tasks("Tasks", {.Requests = {{FmiCmd::FMI_CTOS_QUERY_TASKLIST, OnListWanted},
                                        {FmiCmd::FMI_CTOS_MODIFY_TASKCUE_TRACE, OnTrace},
                                        {FmiCmd::FMI_CTOS_ER_DEL_TASK, OnGiveUp},
                                        {FmiCmd::FMI_CTOS_ER_FIRST_FLAG, OnFirstTime},
                                        {FmiCmd::FMI_CTOS_ER_LOCK_PLAYER, OnLock}},
                           .GmCommands = {{".mtask", GmGive},
                                          {".mtaskdel", GmRemove},
                                          {".mval", GmValue},
                                          {".mtaskfin", GmFinish},
                                          {".ptimers", GmTimers}},
                           .Greeted = OnTaskGreeted,
                           .Begin = Begin,
                           .Arrived = OnTasksArrived,
                           .Killed = OnTaskKill});

}

bool Story::AsksToKill(Player& player, uint32_t monster)
{
    return std::ranges::any_of(
        Running(player), [monster](const auto& each) { return each.second->Kind == Step::Kill && each.second->Id == monster; });
}

const Tasks::Book& Tasks::BookOf(GameWorld& world) { return world.More.Get<Book>(); }

Task* Tasks::Find(Player& player, int32_t id)
{
    const auto task = TasksOf(player).find(id);
    return task == TasksOf(player).end() ? nullptr : &task->second;
}

void Tasks::Give(Player& player, int32_t id)
{
    const auto& defs = BookOf(player.World).Defs;
    Give(player, defs.contains(id) ? defs.at(id) : MissionDef{.Id = id});
}

// A quest already held is overwritten, so its step, counts and time limit start afresh. The limit
// is kept in milliseconds: 600 seconds become Now + 600,000.
void Tasks::Give(Player& player, const MissionDef& def)
{
    Task& task = TasksOf(player)[def.Id] = {def};
    if (const auto limit = SecondsFor.find(def.Id); limit != SecondsFor.end())
        task.EndsAt = player.World.Now + 1000 * limit->second;
    Tell(player, task, TaskEvent::Accept);
    ShowCountdown(player, task);
    BeginStep(player, task);
}

void Tasks::SetValue(Player& player, int32_t id, int32_t value)
{
    if (Task* const task = Find(player, id)) {
        task->Value = value;
        Tell(player, *task, TaskEvent::CountChange);
    }
}

// Does nothing for a quest that is gone or finished, so an event that comes twice doesn't pay
// twice.
void Tasks::Advance(Player& player, int32_t id)
{
    Task* const task = Find(player, id);
    const QuestScript* const script = Story::Find(id);
    if (!task || task->Finished)
        return;
    // Without a script, the first call ends the quest. With three steps, the call made at Step 2
    // does, as 2 + 1 == 3.
    if (!script || task->Step + 1 == script->Steps.size())
        return Finish(player, *task);
    task->Step++;
    Tell(player, *task, TaskEvent::RefreshCue, 0);
    BeginStep(player, *task);
}

bool Tasks::Remove(Player& player, int32_t id)
{
    // extract takes the record out of the map but keeps it alive here, so its name, limit and step
    // can still be read below.
    const auto task = TasksOf(player).extract(id);
    if (!task)
        return false;
    player.Send(TaskMessages::Single({.IsDel = true, .Id = id, .NameId = task.mapped().Def.NameId}, TaskEvent::Update, NoPara));
    EndCountdown(player, task.mapped());
    if (const Step* const step = StepOf(task.mapped()); step && step->Kind == Step::Carry)
        Riding::Unload(player);
    return true;
}

}
