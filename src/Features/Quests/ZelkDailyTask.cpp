/*
 * Follows the player's three rings of circle tasks from what the server sends and raises events
 * for listeners. OnEvent sorts the traffic: dialog pages go to OnPage, raw messages to OnMessage,
 * and from there the task lists to OnTaskList, which hands circle entries to OnDeleted, OnTurnedIn
 * or OnHeld. Abandon only sends a request; the ring changes when the server's deletion arrives. A
 * deletion can follow a turn-in or a giving up, so the sets _completed and _abandonPending carry
 * the difference from one message to the next.
 */
#include "Features/Quests/ZelkDailyTask.h"

#include "Base/EnumName.h"
#include "GameData/Tables/CircleTaskTable.h"
#include "Protocol/Game/World/DailyTaskMessages.h"
#include "Protocol/Game/World/Nupl.h"
#include "Protocol/Game/World/PlayerDataInitData.h"

namespace Zelk::Quests {

using namespace Protocol::Game;
using Base::EnumName;
using Base::Format;
using Base::Refusal;

namespace {

constexpr const char* NotInWorld = "oyunda değil";
constexpr int32_t HasOneAlready = -2, MustWait = -3, NoneLeftToday = -4, LevelTooLow = -5;

// The entry, the id and the offer belong to one task and go together; Schedule stays, since a ring
// goes on after its task is turned in.
void DropTask(ZelkCircleTask& circle)
{
    circle.CurEntry.reset();
    circle.CurTaskId = -1;
    circle.SubmitOffered = false;
}

}

// The order must be that of CircleKind, because Get uses the kind as the index and Master takes
// element 0.
ZelkDailyTask::ZelkDailyTask(Systems::ZelkLink& link)
    : ZelkModule(link, {Hears::Property}), Circles{{{CircleKind::Master}, {CircleKind::Employ}, {CircleKind::Hotel}}}
{}

ZelkCircleTask* ZelkDailyTask::ByTask(int32_t taskId)
{
    const auto kind = KindOf(taskId);
    return kind && Get(*kind).CurTaskId == taskId ? &Get(*kind) : nullptr;
}

Refusal ZelkDailyTask::CanAccept(CircleKind kind)
{
    const ZelkCircleTask& circle = Get(kind);
    if (!Link.InWorld)
        return NotInWorld;
    // Level 0 means it isn't known yet, and then the level is no ground for refusal.
    if (Level > 0 && !Unlocked(kind))
        return Format("{0} (en az {1})", AcceptErrorText(LevelTooLow), circle.StartLevel());
    if (circle.HasTask())
        return AcceptErrorText(HasOneAlready);
    if (const float wait = circle.CooldownLeft(Link.Now()); wait > 0)
        return Format("{0} ({1:0.#} sn)", AcceptErrorText(MustWait), wait);
    // Only a known 0 refuses: -1, not told yet, passes.
    if (circle.Remain == 0)
        return AcceptErrorText(NoneLeftToday);
    return {};
}

Refusal ZelkDailyTask::Abandon(CircleKind kind)
{
    const ZelkCircleTask& circle = Get(kind);
    if (!Link.InWorld)
        return NotInWorld;
    if (!circle.HasTask())
        return "bu türde görev yok";
    Link.Send(Net::CmdDelTask{circle.CurTaskId});
    // Noted so that the deletion counts as given up even if the ring holds another task by the
    // time it comes.
    _abandonPending.insert(circle.CurTaskId);
    Ev(Format("4379 bırak {0} ({1})", circle.CurTaskId, EnumName(kind)));
    return {};
}

void ZelkDailyTask::Reset()
{
    for (ZelkCircleTask& circle : Circles) {
        DropTask(circle);
        circle.Remain = circle.Schedule = -1;
        circle.AbandonedAt = -1;
    }
    Level = 0;
    Contribution = -1;
    _abandonPending.clear();
    // An id left in here would make OnTurnedIn skip a later turn-in of that task, and OnDeleted
    // take a giving up for a turn-in.
    _completed.clear();
}

void ZelkDailyTask::OnEvent(const Net::NetEvent& e)
{
    if (const auto* raw = e.As<Net::RawGameEvent>()) {
        OnMessage(raw->Msg);
    } else if (const auto* props = e.As<Net::PropUpdateEvent>(); props && props->Crid == Link.SelfCrid) {
        if (const auto* level = props->TryGet(uint32_t(Nupl::LEVEL)))
            Level = int32_t(level->I);
    } else if (const auto* page = e.As<Net::DialogPageEvent>()) {
        OnPage(*page);
    } else if (const auto* self = e.As<Net::SelfObjectEvent>(); self && self->Init) {
        Level = self->Init->Level;
    }
}

void ZelkDailyTask::OnPage(const Net::DialogPageEvent& page)
{
    if (const auto error = TryAcceptError(page.ReplyTextId)) {
        Ev(Format("diyalog kabul hatası {0} {1} ({2}, metin {3})", error->Kind ? std::string(EnumName(*error->Kind)) : "?",
                  error->Code, AcceptErrorText(error->Code), page.ReplyTextId));
        AcceptFailed.Raise(error->Kind, error->Code, page.ReplyTextId);
        return;
    }
    const auto option = std::find_if(page.Options.begin(), page.Options.end(), [](const auto& each) {
        return each.TextId == OptSubmitAndNext || each.TextId == OptSubmit;
    });
    if (option == page.Options.end() || !Master().HasTask())
        return;
    // The offer raises Changed just the first time for a task, while SubmitAvailable below is
    // raised for each such page, because the index belongs to that page.
    if (!std::exchange(Master().SubmitOffered, true))
        Changed.Raise();
    const auto index = int32_t(option - page.Options.begin());
    Ev(Format("diyalog teslim seçeneği {0} (satır {1}) — usta {2}", option->TextId, index, Master().CurTaskId));
    SubmitAvailable.Raise(CircleKind::Master, index);
}

void ZelkDailyTask::OnMessage(const SPackMessage& m)
{
    if (m.Cmd == FmiCmd::FMI_STOC_INIT_PLAYERDATA) {
        OnPlayerData(m.Data);
    } else if (m.Cmd == FmiCmd::FMI_STOC_UPDATE_TASK_LIST) {
        OnTaskList(m);
    } else if (const auto info = DailyTaskMessages::ParseMasterTaskInfo(m)) {
        // The old place is needed to see a ring break: 4 then 0 is a break, while -1 then 0 is
        // just the first report.
        const int32_t before = std::exchange(Master().Schedule, info->Schedule);
        Master().Remain = info->Remain;
        MasterInfoUpdates++;
        Ev(Format("13201 usta kalan {0} sıra {1}", info->Remain, info->Schedule));
        MasterInfoChanged.Raise(info->Remain, info->Schedule);
        if (before >= 1 && info->Schedule == 0)
            RingBroken.Raise(CircleKind::Master);
        Changed.Raise();
    } else if (const auto value = DailyTaskMessages::ParseMasterVal(m)) {
        const int64_t change = value->Add ? int64_t(value->Delta) : -int64_t(value->Delta);
        ContributionUpdates++;
        Contribution = value->Total;
        Ev(Format("13245 usta katkı {0}{1} = {2}", change >= 0 ? "+" : "", change, Contribution));
        ContributionChanged.Raise(change, Contribution);
        Changed.Raise();
    }
}

void ZelkDailyTask::OnPlayerData(std::string_view data)
{
    try {
        ArchiveReader reader(data);
        PlayerDataInitData player;
        player.Read(reader);
        // Set only after the whole read has succeeded, so a failed one leaves the old total.
        Contribution = player.MasterVal;
    } catch (const Base::Error& error) {
        Ev(Format("INIT_PLAYERDATA okunamadı: {0}", error.what()), true);
        return;
    }
    Ev(Format("INIT usta katkı {0}", Contribution));
    Changed.Raise();
}

void ZelkDailyTask::OnTaskList(const SPackMessage& m)
{
    std::vector<TaskListEntry> entries;
    try {
        entries = TaskMessages::Parse(m);
    } catch (const Base::Error& error) {
        Ev(Format("13364 okunamadı: {0}", error.what()), true);
        return;
    }
    // The other quests are removed first, so KindOf below is sure to give a kind and Changed is
    // raised only when a circle task was named.
    std::erase_if(entries, [](const TaskListEntry& entry) { return !IsCircleTask(entry.Id); });
    for (const TaskListEntry& entry : entries) {
        ZelkCircleTask& circle = Get(*KindOf(entry.Id));
        if (entry.IsDel)
            OnDeleted(circle, entry.Id);
        else if (TaskEvent(m.Para2) == TaskEvent::Complete)
            OnTurnedIn(circle, entry.Id);
        else if (!entry.Complete)
            OnHeld(circle, entry, m.Para2);
        else if (circle.CurTaskId == entry.Id)    // the full list names what was finished long ago: no turn-in
            DropTask(circle);
    }
    if (!entries.empty())
        Changed.Raise();
}

void ZelkDailyTask::OnDeleted(ZelkCircleTask& circle, int32_t id)
{
    // Both sets forget the id here. A deletion that is neither of the current task nor in a set is
    // ignored; one of the current task without a turn-in counts as given up, even if Abandon was
    // never called.
    const bool turnedIn = _completed.erase(id), pending = _abandonPending.erase(id);
    if (circle.CurTaskId == id)
        DropTask(circle);
    else if (!turnedIn && !pending)
        return;
    if (!turnedIn) {
        circle.AbandonedAt = Link.Now();
        circle.AbandonCount++;
    }
    Ev(Format("13364 {0} görev {1} silindi{2}", EnumName(circle.Kind), id, turnedIn ? " (teslim sonrası)" : " (bırakıldı)"));
    TaskRemoved.Raise(circle.Kind, id, !turnedIn);
    // An employ ring at place 4 breaks here and falls to 0; the master's break is seen in
    // OnMessage, from the place the server sends.
    if (!turnedIn && circle.Kind != CircleKind::Master && circle.Schedule >= 1) {
        RingBroken.Raise(circle.Kind);
        circle.Schedule = 0;
    }
}

void ZelkDailyTask::OnHeld(ZelkCircleTask& circle, const TaskListEntry& entry, uint16_t type)
{
    const bool isNew = std::exchange(circle.CurTaskId, entry.Id) != entry.Id;
    circle.CurEntry = entry;
    // Held again, so its next turn-in must count anew.
    _completed.erase(entry.Id);
    if (isNew)
        circle.SubmitOffered = false;
    if (TaskEvent(type) != TaskEvent::Accept) {
        if (isNew)
            Ev(Format("13364 {0} görev {1} (olay {2}) listede", EnumName(circle.Kind), entry.Id, type));
        return;
    }
    circle.AbandonedAt = -1;
    circle.AcceptCount++;
    if (circle.Kind != CircleKind::Master)    // the server tells the master's place itself
        circle.Schedule = circle.NextRing();
    Ev(Format("13364 {0} kabul {1} '{2}' para {3} deneyim {4}", EnumName(circle.Kind), entry.Id, TaskName(entry.Id), entry.Money,
              entry.Exp));
    TaskAccepted.Raise(circle.Kind, entry);
}

void ZelkDailyTask::OnTurnedIn(ZelkCircleTask& circle, int32_t id)
{
    // A repeated turn-in counts once, until OnDeleted or OnHeld takes the id out. It stays in the
    // set so that the deletion that follows isn't taken for giving up, which would start the wait
    // and could break the ring.
    if (!_completed.insert(id).second)
        return;
    circle.CompleteCount++;
    if (circle.CurTaskId == id)
        DropTask(circle);
    circle.AbandonedAt = -1;
    Ev(Format("13364 {0} görev {1} teslim edildi", EnumName(circle.Kind), id));
    TaskCompleted.Raise(circle.Kind, id);
}

}
