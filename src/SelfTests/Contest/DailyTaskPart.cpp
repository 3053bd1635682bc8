/*
 * Runs the master's circle of tasks on a live server and compares the client module with the
 * server's answers at each stage. Play takes a snapshot of A's standing, drives accepting,
 * refusal, giving up and handing in, and has Restore bring the snapshot back. The helpers lean on
 * each other's results: SetRemaining must clear the cooldown that GiveUp starts before Take can
 * succeed, and TakeAnother, GiveUp and HandIn need the task that Take leaves behind. Expected
 * values are read from the module before each action, and event handlers collect what happens
 * during it.
 */
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Features/Quests/ZelkDailyTask.h"
#include "GameData/Tables/CircleTaskParams.h"
#include "GameData/Tables/CircleTaskTable.h"
#include "SelfTests/Contest/ContestPart.h"
#include "SelfTests/Records.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using GameData::Tables::CircleKind;
using Protocol::Game::TaskListEntry;
using Quests::ZelkCircleTask;
using Quests::ZelkDailyTask;

namespace {

constexpr const char* MasterKey = "ShiMenVoroVoro";
// The error code and the page text that asking for a second task must bring, both checked in
// TakeAnother.
constexpr int32_t HasOne = -2;
constexpr uint32_t HasOneText = 65682;

/// How a character stands with the master, as the server's line tells it.
struct GnStatus {
    // Task -1 means that no task is held; Restore puts a task back only when this is 0 or more.
    int32_t Task = -1, Ring = 0, Remaining = 0;
    int64_t Contribution = 0;
    bool IsMarked = false;

    // Gives nothing when the line doesn't match. For example "师门 512✓/sıra 2/hak 49, katkı 30"
    // gives task 512, ring 2, remaining 49, contribution 30 and a set mark.
    static std::optional<GnStatus> Parse(std::string_view line)
    {
        static const Base::Regex form("师门 (-?\\d+)(✓?)/sıra (-?\\d+)/hak (-?\\d+).*katkı (\\d+)");
        const auto found = form.Find(line);
        if (!found)
            return {};
        // A group that can't be read as a number becomes -1 instead of failing the whole line.
        const auto number = [&](size_t group) { return Base::ParseInt(found->Groups[group]).value_or(-1); };
        // The values follow the order of the fields, not of the groups: group 2 is the optional
        // tick, and its being non-empty sets IsMarked, the last field.
        return GnStatus{number(1), number(3), number(4), number(5), !found->Groups[2].empty()};
    }
};

/// The master's circle of tasks: taken, given up, handed in, and paid by the place in the ring.
class DailyTaskTest final : public ContestPart {
    Routine Play() override;
    Routine GnStatusRead();    // into _status
    // Empty when the last answer couldn't be parsed, so look before dereferencing.
    std::optional<GnStatus> _status;
    Routine Restore(GnStatus before);
    static std::vector<Net::DialogPageEvent> Pages(const Records& since);
    // The option text ids of a page joined for a message, as in "12,34".
    static std::string Options(const Net::DialogPageEvent& page)
    {
        std::vector<std::string> texts;
        for (const Net::DialogOption& option : page.Options)
            texts.push_back(Base::ToText(option.TextId));
        return Base::Join(texts, ",");
    }
    Routine SetRemaining(int32_t count);
    Routine Take(std::string what, std::string picture = {});
    void CheckReward(int32_t ring, int32_t remaining, const std::string& what);
    Routine TakeAnother();
    Routine GiveUp();
    Routine HandIn();

    ZelkDailyTask& D() const { return *SA->DailyTask; }
    ZelkCircleTask& M() const { return D().Master(); }
    // The null player makes A the one who talks. Play must have set _master before the first call.
    Routine Talk(std::vector<Option> options) { return BtDialog(nullptr, 0, _master, std::move(options)); }
    static constexpr int32_t First = 0;    // takes a task, or hands it in
    Vec2 _master;
};

const SocialPart::Entry<DailyTaskTest> dailyTaskTest("gunluk");

// The first half compares the module with the server without taking a task; the second half plays
// the circle. The stages can't be swapped freely: each Take needs a free slot and an elapsed
// cooldown, and the check for ring 2 needs a HandIn with no GiveUp after it.
Routine DailyTaskTest::Play()
{
    const auto* const table = ZelkDailyTask::Table();
    // A table that didn't load counts as 0 rows, so the check below fails with a message and
    // nothing is dereferenced.
    const auto rowsOf = [table](CircleKind kind) { return table ? table->Rows(kind).size() : 0; };
    const auto& params = ZelkDailyTask::Params();
    Check(
        rowsOf(CircleKind::Master) > 0,
        Format("istemci halka tabloları: 师门 {0} / 打工 {1} / 酒店 {2} satır; cfg başlangıç [{3}], hak [{4}], bekleme ms [{5}]",
               rowsOf(CircleKind::Master), rowsOf(CircleKind::Employ), rowsOf(CircleKind::Hotel), List(params.StartLevel, ","),
               List(params.EveryDayNum, ","), List(params.EveryTimeMs, ",")));
    co_await EnsureLevel(M().StartLevel());
    co_await WaitFor([this] { return M().InfoKnown() && D().Contribution >= 0; }, 5, "girişte 13201");
    Step(Format("A seviye {0}; modül: {1}; katkı {2}", D().Level, M().ToString(), D().Contribution));
    Check(M().InfoKnown(), Format("girişte 13201: kalan {0}, sıra {1}", M().Remain, M().Schedule));
    Check(D().Contribution >= 0, Format("girişte INIT_PLAYERDATA 师门 katkı {0}", D().Contribution));
    co_await Gm(".gunluk saat kapat", "师门");
    co_await GnStatusRead();
    // Without a parsed status there is nothing to restore later, so the test ends before it
    // touches A's tasks.
    if (!_status)
        co_return Fail(".gunluk durumu okunamadı (sunucuda günlük görev yok?)");
    // A copy, because GnStatusRead overwrites _status when Restore reads the standing again.
    const GnStatus before = *_status;
    Check(M().CurTaskId == before.Task && M().Schedule == before.Ring && M().Remain == before.Remaining
              && D().Contribution == before.Contribution,
          Format("modül = sunucu: görev {0}/{1}, sıra {2}/{3}, hak {4}/{5}, katkı {6}/{7}", M().CurTaskId, before.Task,
                 M().Schedule, before.Ring, M().Remain, before.Remaining, D().Contribution, before.Contribution));
    json.Set("level", D().Level).Set("hak0", before.Remaining).Set("sira0", before.Ring);
    json.Set("gorev0", before.Task).Set("katki0", before.Contribution);
    // A task held from before would block the first Take. It can be given up here because the
    // snapshot already holds its id and mark for Restore.
    if (M().HasTask()) {
        Sends(Format("girişteki 师门 görevi {0} bırak (4379)", M().CurTaskId),
              [this] { return D().Abandon(CircleKind::Master); });
        co_await WaitFor([this] { return !M().HasTask() && M().Schedule == 0; }, 5, "girişteki görev bırakıldı");
    }
    co_await Goto(1);
    co_await Tp({601.5f, 681.5f});    // nobody else is near
    // Read after the teleport, as the position is relative to where A now stands.
    _master = Here() + Vec2{2, 0};
    co_await Gm(Format(".mob {0}", MasterKey), "CRID");
    Check(!reply.empty(), "师门天罡 doğdu: " + reply);

    co_await SetRemaining(100);    // the first ten of a day are paid better
    Frame(6.5f, 24, 40);
    co_await Take("ilk-10", "gunluk_kabul");
    co_await TakeAnother();
    co_await GiveUp();
    // Brings the allowance out of the better paid range and also clears the cooldown left by
    // GiveUp; without that the next Take would be refused.
    co_await SetRemaining(50);
    co_await Take("ilk-10 dışı");
    co_await HandIn();
    co_await Take("halka çarpanı");
    // GiveUp had set the ring to 0, the next Take made it 1, and HandIn kept it, so this task is
    // the second in the ring.
    Check(M().Schedule == 2, Format("sonraki halka 2: 13201 kalan {0}, sıra {1}", M().Remain, M().Schedule));
    // Frees the slot so that Restore can put the original task back.
    co_await GiveUp();
    json.Set("accepted", M().AcceptCount).Set("submitted", M().CompleteCount);
    co_await Restore(before);
    json.Set("hakNow", M().Remain).Set("katkiNow", D().Contribution).Set("events", int64_t(D().Events.size()));
    Step("师门天罡 sahnede kalır: .mob ile doğanı silen GM komutu yok");
}

Routine DailyTaskTest::GnStatusRead()
{
    co_await Gm(".gunluk", "günlük 20");
    Step(".gunluk: " + (reply.empty() ? "(cevap yok)" : reply));
    _status = GnStatus::Parse(reply);
}

Routine DailyTaskTest::Restore(GnStatus before)
{
    co_await Seconds(2.2);
    // Clears the cooldown that the last GiveUp started, so that A isn't left waiting after the
    // test.
    co_await Gm(".gunluk bekleme 0", "师门");
    if (before.Task >= 0) {
        co_await Gm(Format(".gunluk add {0}", before.Task), "günlük add");
        if (before.IsMarked)
            co_await Gm(".gunluk mark", "işaret");
    }
    // Written after the task is put back, so the allowance ends at the old value whatever adding
    // the task did to it.
    co_await Gm(Format(".gunluk hak 0 {0}", before.Remaining), "师门");
    if (D().Contribution != before.Contribution)
        co_await Gm(Format(".gunluk katki {0}", before.Contribution - D().Contribution), "günlük katkı");
    co_await Seconds(0.8);
    co_await GnStatusRead();
    // The default stands in only for the message when the line couldn't be read; the check itself
    // still fails on the empty _status.
    const GnStatus now = _status.value_or(GnStatus());
    Check(_status && now.Task == before.Task && now.Remaining == before.Remaining && now.Contribution == before.Contribution
              && M().Remain == before.Remaining && D().Contribution == before.Contribution,
          Format("geri yüklendi: görev {0} (giriş {1}), hak {2} (giriş {3}), katkı {4} (giriş {5}); modül hak {6}, katkı {7}",
                 now.Task, before.Task, now.Remaining, before.Remaining, now.Contribution, before.Contribution, M().Remain,
                 D().Contribution));
    // A differing ring is only noted and doesn't fail the test, since no command can write it
    // back.
    if (now.Ring != before.Ring)
        Step(Format("halka sırası geri alınamadı: {0} (giriş {1}; sırayı yazan GM komutu yok, bırakma 0'a çeker)", now.Ring,
                    before.Ring));
}

// The dialogue pages in the order they arrived, copied out so that they don't depend on the
// records.
std::vector<Net::DialogPageEvent> DailyTaskTest::Pages(const Records& since)
{
    std::vector<Net::DialogPageEvent> pages;
    for (const Net::NetEvent& event : since.received)
        if (const auto* const page = event.As<Net::DialogPageEvent>())
            pages.push_back(*page);
    return pages;
}

// Sets the allowance, ends the cooldown, and returns after the module has had time to follow both.
// The closing check that a task may be accepted is what Take builds on.
Routine DailyTaskTest::SetRemaining(int32_t count)
{
    co_await Gm(Format(".gunluk hak 0 {0}", count), Format("hak {0}", count));
    co_await Gm(".gunluk bekleme 0", "师门");
    co_await WaitFor([=, this] { return M().Remain == count; }, 4, Format(".gunluk hak 0 {0} → 13201 {0}", count));
    // The client's own countdown is awaited, not just the server's answer. The limit is one more
    // than a full cooldown, so even a countdown that has just begun can run out.
    co_await WaitFor([this] { return M().CooldownLeft(SA->Link.Now()) <= 0; }, M().CooldownSeconds() + 1,
                     "bırakma beklemesi bitti");
    std::string why;
    const bool canAccept = Taken(D().CanAccept(CircleKind::Master), why);
    Check(canAccept, "bekleme bitti, CanAccept evet " + why);
}

// The strings are taken by value because the routine is suspended several times and must own them
// until CheckReward uses them.
Routine DailyTaskTest::Take(std::string what, std::string picture)
{
    // All three are read before the talk: accepting moves each of them, and the checks below
    // compare against the old values.
    const int32_t ring = M().NextRing(), remaining = M().Remain, taken = M().AcceptCount;
    const Records talk(*this);
    std::vector<int32_t> accepted;
    // Declared after the list it fills, so it is destroyed first and the handler's reference can't
    // outlive the list.
    const Base::Subscription heard = D().TaskAccepted.Subscribe([&](CircleKind kind, const TaskListEntry& entry) {
        if (kind == CircleKind::Master)
            accepted.push_back(entry.Id);
    });
    // Two choices: the first row of the opening page, then the first row of the page that follows.
    // The picture belongs to the second.
    co_await Talk(std::vector<Option>{{.Row = First}, {.Row = First, .Picture = std::move(picture)}});
    // The allowance is spent on accepting, not on handing in: 50 left becomes 49 here.
    co_await WaitFor([=, this] { return M().AcceptCount == taken + 1 && M().Remain == remaining - 1; }, 5,
                     "师门 kabul (13364 ACCEPT + 13201)");
    const auto pages = Pages(talk);
    Check(!pages.empty() && pages[0].Options.size() > 2,
          Format("师门天罡 açılış sayfası {0} [{1}]", pages.empty() ? 0 : pages[0].ReplyTextId,
                 pages.empty() ? "" : Options(pages[0])));
    Check(pages.size() > 1 && pages.back().ReplyTextId != 0,
          Format("kabul diyaloğu: NPC metni {0}", pages.empty() ? 0 : pages.back().ReplyTextId));
    Check(M().Schedule == ring,
          Format("13201 → kalan {0} (önce {1}), sıra {2} (beklenen halka {3})", M().Remain, remaining, M().Schedule, ring));
    // Everything after this dereferences the entry.
    if (!M().CurEntry)
        co_return;
    // A reference into the module. It holds to the end because nothing below suspends the routine;
    // a co_await added here could leave it pointing at a replaced entry.
    const TaskListEntry& task = *M().CurEntry;
    // Comparing with a one-element list demands exactly one event for this circle, so a repeated
    // one fails as well.
    Check(accepted == std::vector{task.Id} && M().HasTask() && task.Id == M().CurTaskId && task.TaskType == 3
              && int32_t(task.SceneType) == GameData::Tables::CircleTaskTable::SceneTypes[size_t(CircleKind::Master)],
          Format("TaskAccepted 师门 {0} (tür {1}, kategori {2}); modül şimdiki görev {3}", task.Id, task.TaskType, task.SceneType,
                 M().CurTaskId));
    // Passes the allowance from before accepting. By now Remain is one lower, which would shift
    // the border of the first ten tasks by one.
    CheckReward(ring, remaining, what);
}

/// What the server offers is what the client would reckon.
void DailyTaskTest::CheckReward(int32_t ring, int32_t remaining, const std::string& what)
{
    const TaskListEntry& task = *M().CurEntry;
    const auto& params = ZelkDailyTask::Params();
    // One tolerance serves both money and experience: multiples of 2 and 3, say, would let either
    // differ by up to 5.
    const int32_t rounding = params.Pre10ExpMultiple + params.Pre10MoneyMultiple;
    const auto* const row = ZelkDailyTask::Table()->Find(task.Id);
    const auto wanted = ZelkDailyTask::ExpectedReward(CircleKind::Master, row, ring, remaining);
    // The demand for a positive sum keeps an expected 0 from matching an offered 0. The first-ten
    // note in the message follows the used count: with a daily number of 100, 100 left gives 0 and
    // "evet", 50 left gives 50 and "hayır".
    Check(
        wanted.Money > 0 && std::abs(task.Money - wanted.Money) <= rounding && std::abs(task.Exp - wanted.Exp) <= rounding
            && !ZelkDailyTask::TaskName(task.Id).starts_with('#'),
        Format("ödül gösterimi ({0}) = istemci hesabı: ", what)
            + Format("görev {0} '{1}' sv {2}–{3}: 13364 para {4} deneyim {5}; tablo {6}/{7} × halka {8} (k {9}) × ilk-10 {10} = "
                     "{11}/{12}",
                     task.Id, ZelkDailyTask::TaskName(task.Id), row ? row->LevelMin : 0, row ? row->LevelMax : 0, task.Money,
                     task.Exp, row ? row->Money : 0, row ? row->Exp : 0, ring,
                     Base::ToText(ZelkDailyTask::RingMultiplier(CircleKind::Master, ring), "0.0#"),
                     params.EveryDayNum[0] - remaining < 11 ? "evet" : "hayır", wanted.Money, wanted.Exp));
}

// Needs a task in hand. First the module itself must refuse, then the dialogue is held regardless,
// so that the server's own refusal is seen too.
Routine DailyTaskTest::TakeAnother()
{
    std::string why;
    const bool canAccept = Taken(D().CanAccept(CircleKind::Master), why);
    Check(!canAccept && Base::Contains(why, "zaten"), "CanAccept → hayır: " + why);
    std::optional<CircleKind> circle;
    // 0 means that no failure has been heard yet; the wait below ends when the handler changes it.
    int32_t code = 0;
    uint32_t text = 0;
    const Base::Subscription heard =
        D().AcceptFailed.Subscribe([&](std::optional<CircleKind> kind, int32_t error, uint32_t textId) {
            circle = kind;
            code = error;
            text = textId;
        });
    const Records talk(*this);
    co_await Talk(std::vector<Option>{{.Row = First}, {.Row = First}});
    co_await WaitFor([&] { return code != 0; }, 4, "ikinci kabul → hata sayfası");
    const auto pages = Pages(talk);
    // The refusal must be the last page and offer the leave option exactly once.
    Check(circle == CircleKind::Master && code == HasOne && !pages.empty() && pages.back().ReplyTextId == HasOneText
              && std::ranges::count(pages.back().Options, ZelkDailyTask::OptLeave, &Net::DialogOption::TextId) == 1,
          Format("ikinci kabul: AcceptFailed {0} ({1}) metin {2} + Ayrıl", code, ZelkDailyTask::AcceptErrorText(code), text));
}

// Needs a task in hand, and leaves the ring at 0 and the cooldown running, so another Take has to
// be preceded by SetRemaining.
Routine DailyTaskTest::GiveUp()
{
    int32_t broken = 0;
    std::vector<bool> removed;
    const int32_t remaining = M().Remain;
    // Both handlers write to locals declared above them, an order to keep. The flag stored by the
    // second tells giving up from a removal after handing in.
    const Base::Subscription heard = D().RingBroken.Subscribe([&](CircleKind) { broken++; }),
                             removals =
                                 D().TaskRemoved.Subscribe([&](CircleKind, int32_t, bool gaveUp) { removed.push_back(gaveUp); });
    Sends(Format("Abandon(师门) → 4379 {0}", M().CurTaskId), [this] { return D().Abandon(CircleKind::Master); });
    co_await WaitFor([&] { return !M().HasTask() && M().Schedule == 0 && broken == 1; }, 5, "bırakma → 13364 silme + 13201");
    // Exactly one removal, flagged as given up, and an unchanged allowance: what accepting spent
    // isn't refunded.
    Check(removed == std::vector{true} && M().Remain == remaining,
          Format("bırakıldı: TaskRemoved(bırakıldı {0}), sıra {1}, hak {2} (geri verilmez), RingBroken {3}",
                 !removed.empty() && removed.back(), M().Schedule, M().Remain, broken));
    std::string why;
    const bool canAccept = Taken(D().CanAccept(CircleKind::Master), why);
    const float left = M().CooldownLeft(SA->Link.Now());
    Check(left > 0 && !canAccept,
          Format("bırakma beklemesi {0:0.0} sn / {1} sn; CanAccept: {2}", left, M().CooldownSeconds(), why));
}

// Needs a task in hand. It is marked as done by command, handed in, and then judged by four event
// lists that must each hold exactly one entry.
Routine DailyTaskTest::HandIn()
{
    std::vector<int32_t> offered, finished;
    std::vector<int64_t> gained;
    std::vector<bool> removed;
    bool isOffered = false;
    const Base::Subscription offers = D().SubmitAvailable.Subscribe([&](CircleKind, int32_t row) {
        offered.push_back(row);
        // Read inside the handler, at the moment of the offer, so that the later check doesn't
        // depend on what handing in does to the flag.
        isOffered = M().SubmitOffered;
    });
    const Base::Subscription removals =
        D().TaskRemoved.Subscribe([&](CircleKind, int32_t, bool gaveUp) { removed.push_back(gaveUp); });
    const Base::Subscription ends = D().TaskCompleted.Subscribe([&](CircleKind, int32_t id) { finished.push_back(id); });
    const Base::Subscription gains = D().ContributionChanged.Subscribe([&](int64_t by, int64_t) { gained.push_back(by); });
    const int64_t contribution = D().Contribution;
    // The task id and ring are kept from before the talk, since the module no longer has a current
    // task once it is handed in.
    const int32_t ring = M().Schedule, remaining = M().Remain, completed = M().CompleteCount, handedIn = M().CurTaskId;
    co_await Gm(".gunluk mark", "işaret");
    Step(".gunluk mark: " + reply);
    // One choice is enough here, whereas accepting takes two.
    co_await Talk(std::vector<Option>{{.Row = First, .Picture = "gunluk_teslim"}});
    // Waits for the removal as well as the count, as the checks below read both. The false means
    // removed without being given up.
    co_await WaitFor([&] { return M().CompleteCount == completed + 1 && removed == std::vector{false}; }, 5,
                     "teslim → 13364 COMPLETE + 13245 + 13201");
    Check(offered == std::vector{0} && isOffered,
          Format("teslim seçeneği: SubmitAvailable satır {0}, SubmitOffered {1}", List(offered, ","), isOffered));
    Check(finished == std::vector{handedIn} && !M().HasTask(),
          Format("TaskCompleted 师门 {0}; şimdiki görev {1}", handedIn, M().CurTaskId));
    Check(removed == std::vector{false},
          Format("teslim sonrası silme bırakma sayılmadı ({0}; betik DelMission)", removed.empty()  ? "silme yok"
                                                                                   : removed.back() ? "True"
                                                                                                    : "False"));
    // The contribution grows by the place in the ring: ring 1 turns 120 into 121, ring 2 would add
    // 2.
    Check(gained == std::vector<int64_t>{ring} && D().Contribution == contribution + ring,
          Format("13245 katkı {0:+0;-0} = {1} (halka {2} → +{2})", D().Contribution - contribution, D().Contribution, ring));
    // Unlike giving up, handing in keeps the ring, and that is what lets the next Take reach ring
    // 2.
    Check(M().Schedule == ring && M().Remain == remaining,
          Format("teslim sonrası 13201 kalan {0}, sıra {1} (hak kabulde düşer, halka korunur)", M().Remain, M().Schedule));
}

}

}
