/*
 * Turns three server messages into a short list of running countdowns and a request for an object
 * on this client. A start goes straight to Add when its title can be made; a quest without a known
 * name waits in _pending, where TickPending asks for the name again at each Tick. Add, OnStart and
 * Tick measure against the same clock, so the time given to Tick must be that of Clock(). Changed
 * tells of Items; what waits in _pending changes without it.
 */
#include "Game/Modules/ZelkCountdowns.h"

#include "Base/Bytes.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Quests/ZelkQuests.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Hud/ZelkMainHud.h"

namespace Zelk::Game {

using Base::Format;
using Base::Load;
using Protocol::Game::SPackMessage;
using namespace Protocol::Game::FmiCmd;

namespace {

// None both when there is no quest module and when it lacks the quest; in either case OnStart
// keeps the countdown waiting.
std::optional<std::string> KnownQuest(int32_t id)
{
    const auto quest = Quests::ZelkQuests::Instance ? Quests::ZelkQuests::Instance->Find(id) : nullptr;
    return quest ? std::optional(quest->Name()) : std::nullopt;
}

/// What is left of so many seconds that were counted at the server's time `stamp`. Before that time is known: `waited`
/// seconds less.
int64_t Left(int64_t seconds, int64_t stamp, int64_t serverNow, float waited)
{
    // 60 seconds stamped 1000 leave 50 when the server's time is 1010, if SafeUnix keeps the stamp
    // as it is. The result may be negative; Add clamps it.
    return serverNow < 1 ? seconds - Base::ToLong(waited) : seconds + ZelkServerClock::SafeUnix(stamp) - serverNow;
}

}

ZelkCountdowns::ZelkCountdowns(Systems::ZelkLink& link)
    : ZelkModule(link),
      SceneNameOf([](int32_t id) { return UI::ZelkMainHud::SceneName(id, ""); }),
      QuestNameOf(&KnownQuest),
      ServerNow(&ZelkServerClock::ServerUnix),
      Text(&UI::ZelkNoticeOut::T)
{}

std::string ZelkCountdowns::TimeText(const ZelkCountdown& c) const
{
    // 3725 seconds fill the places with 1, 2 and 5, without leading zeros.
    const int32_t seconds = std::max(c.Seconds, 0);
    std::string time = Text(TimeFormat);
    time = Base::Replace(time, "&001", std::to_string(seconds / 3600));
    time = Base::Replace(time, "&002", std::to_string(seconds / 60 % 60));
    time = Base::Replace(time, "&003", std::to_string(seconds % 60));
    return Text(LeftLabel) + time;
}

void ZelkCountdowns::OnEvent(const Net::NetEvent& e)
{
    if (const auto* start = Is(e, FMI_STOC_START_COUNTDOWN))
        OnStart(*start);
    else if (const auto* stop = Is(e, FMI_STOC_KILL_COUNTDOWN))
        OnStop(*stop);
    else if (const auto* object = Is(e, FMI_STOC_CREATE_CLIENT_OBJ))
        OnClientObject(*object);
}

void ZelkCountdowns::OnLeftWorld()
{
    // Goes before the early return: a waiting quest isn't in Items and would otherwise show up
    // after the character has left.
    _pending.clear();
    if (Items.empty())
        return;
    Items.clear();
    Changed.Raise();
}

void ZelkCountdowns::OnStart(const SPackMessage& m)
{
    // The stamp, the seconds and the id take 8, 4 and 4 bytes. Higher types must end here, because
    // below everything but TypeDungeon counts as a quest.
    if (m.Data.size() < 16 || m.Para1 > TypeDungeon)
        return;
    const int64_t stamp = Load<int64_t>(m.Data);
    const int32_t seconds = Load<int32_t>(m.Data, 8);
    const uint32_t id = Load<uint32_t>(m.Data, 12);
    std::string title;
    if (m.Para1 == TypeDungeon) {
        title = Text(DungeonLabel) + SceneNameOf(int32_t(id));
    } else if (const auto name = QuestNameOf(int32_t(id))) {
        title = Text(QuestLabel) + *name;
    } else {
        // A new start replaces the one that waits for the same quest, so an id waits at most once.
        ForgetPending(id);
        _pending.push_back({id, stamp, seconds, Clock()});
        Ev(Format("13232 görev {0} henüz listede yok: geri sayım bekletiliyor", id));
        return;
    }
    Add(m.Para1, id, title, Left(seconds, stamp, ServerNow(), 0));
}

void ZelkCountdowns::Add(int32_t type, uint32_t id, const std::string& title, int64_t seconds)
{
    const auto isIt = [&](const ZelkCountdown& c) { return c.Type == type && c.Id == id; };
    auto item = std::find_if(Items.begin(), Items.end(), isIt);
    if (item == Items.end()) {
        // The limit stops new countdowns only. One with the same type and id gets its new seconds
        // even in a full list, and keeps its place and title.
        if (Items.size() >= Max) {
            Ev(Format("13232 geri sayım sınırı {0}: {1} eklenmedi", Max, title));
            return;
        }
        item = Items.insert(Items.begin(), {.Type = type, .Id = id, .Title = title});
    }
    item->Seconds = int32_t(std::clamp<int64_t>(seconds, 0, INT32_MAX));
    item->LastTick = Clock();
    Ev("13232 geri sayım: " + item->ToString());
    // A start whose time is already over also removes the countdown that ran under the same type
    // and id.
    if (item->Seconds == 0)
        Items.erase(item);
    Changed.Raise();
}

void ZelkCountdowns::ForgetPending(uint32_t id)
{
    std::erase_if(_pending, [&](const Pending& p) { return p.Id == id; });
}

void ZelkCountdowns::OnStop(const SPackMessage& m)
{
    if (m.Data.size() < 4)
        return;
    const uint32_t id = Load<uint32_t>(m.Data);
    // The quest may still be waiting for its name; left there, TickPending would show a countdown
    // that the server has stopped.
    if (m.Para1 == TypeQuest)
        ForgetPending(id);
    if (std::erase_if(Items, [&](const ZelkCountdown& c) { return c.Type == m.Para1 && c.Id == id; }) == 0)
        return;
    Ev(Format("13238 geri sayım bitti: tür {0} #{1}", m.Para1, id));
    Changed.Raise();
}

void ZelkCountdowns::OnClientObject(const SPackMessage& m)
{
    // Para1 is the lower half and Para2 the upper one: 0x5678 and 0x1234 make 0x12345678.
    const uint32_t actor = m.Para1 | uint32_t(m.Para2) << 16;
    if (m.Data.size() != 24 || actor == 0xFFFFFFFF)
        return;
    LastClientObj = {.ActorId = actor,
                     .ActionId = Load<uint32_t>(m.Data),
                     .TextId = Load<uint32_t>(m.Data, 4),
                     .LifeSeconds = Load<uint32_t>(m.Data, 8),
                     .X = Load<int32_t>(m.Data, 12),
                     .Z = Load<int32_t>(m.Data, 16),
                     .DirRaw = Load<int32_t>(m.Data, 20)};
    Ev("13221 istemci nesnesi: " + LastClientObj->ToString());
    ClientObjRequested.Raise(*LastClientObj);
}

void ZelkCountdowns::Tick(double now)
{
    TickPending(now);
    bool hasChanged = false;
    // Backwards, so that erasing an entry moves only those already visited.
    for (size_t i = Items.size(); i-- > 0;) {
        ZelkCountdown& item = Items[i];
        const float passed = float(now - item.LastTick);
        if (!(passed > 1))
            continue;
        // Seconds loses the same whole number that LastTick gains, so uneven frames add up without
        // drift.
        item.Seconds = int32_t(std::max<int64_t>(0, item.Seconds - Base::ToLong(passed)));
        item.LastTick += double(Base::ToLong(passed));    // the rest counts next time
        hasChanged = true;
        if (item.Seconds == 0)
            Items.erase(Items.begin() + ptrdiff_t(i));
    }
    if (hasChanged)
        Changed.Raise();
}

void ZelkCountdowns::TickPending(double now)
{
    for (size_t i = _pending.size(); i-- > 0;) {
        // A copy, because the entry is erased before the log lines and Add use its values.
        const Pending waiting = _pending[i];
        const float waited = float(now - waiting.Since);
        const auto name = QuestNameOf(int32_t(waiting.Id));
        // The time limit counts only without a name: a name that is there at the first look after
        // 30 seconds still starts the countdown.
        if (!name && waited <= PendingSeconds)
            continue;
        _pending.erase(_pending.begin() + ptrdiff_t(i));
        if (!name) {
            Ev(Format("13232 görev {0} {1:0} sn'de listeye gelmedi: geri sayım gösterilmez", waiting.Id, PendingSeconds));
            continue;
        }
        Ev(Format("13232 görev {0} listeye geldi: bekletilen geri sayım gösteriliyor", waiting.Id));
        // While the server's time is unknown, 90 seconds that waited 12 become 78; once it is
        // known, the stamp accounts for the wait.
        Add(TypeQuest, waiting.Id, Text(QuestLabel) + *name, Left(waiting.Seconds, waiting.Stamp, ServerNow(), waited));
    }
}

}
