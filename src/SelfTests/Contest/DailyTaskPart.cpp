#include "Base/Regex.h"
#include "Features/Quests/ZelkDailyTask.h"
#include "GameData/Tables/CircleTaskParams.h"
#include "GameData/Tables/CircleTaskTable.h"
#include "SelfTests/Contest/ContestPart.h"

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
constexpr int32_t HasOne = -2;

/// The master's circle of tasks: taken, given up, handed in, and paid by the place in the ring.
class DailyTaskTest final : public ContestPart {
    Routine Play() override;
    Routine SetRemaining(int32_t count);
    Routine Take(std::string what);
    void CheckReward(int32_t ring, int32_t remaining, const std::string& what);
    Routine TakeAnother();
    Routine GiveUp();
    Routine HandIn();

    ZelkDailyTask& D() const { return *SA->DailyTask; }
    ZelkCircleTask& M() const { return D().Master(); }
    Routine Talk(int32_t row) { return BtDialog(nullptr, 0, _master, std::vector<Option>{{.Row = row}}); }
    Vec2 _master;
};

const SocialPart::Entry<DailyTaskTest> entry("gunluk");

Routine DailyTaskTest::Play()
{
    const auto* const table = ZelkDailyTask::Table();
    const auto rowsOf = [table](CircleKind kind) { return table ? table->Rows(kind).size() : 0; };
    Check(rowsOf(CircleKind::Master) > 0,
          Format("istemci halka tabloları: 师门 {0} / 打工 {1} / 酒店 {2} satır", rowsOf(CircleKind::Master),
                 rowsOf(CircleKind::Employ), rowsOf(CircleKind::Hotel)));
    co_await EnsureLevel(M().StartLevel());
    co_await WaitFor([this] { return M().InfoKnown() && D().Contribution >= 0; }, 5, "girişte 13201 ve katkı");
    Check(M().InfoKnown(), Format("girişte 13201: kalan {0}, sıra {1}", M().Remain, M().Schedule));
    Check(D().Contribution >= 0, Format("girişte INIT_PLAYERDATA 师门 katkı {0}", D().Contribution));
    co_await Gm(".gunluk", "师门");
    Check(Base::Contains(
              reply, Format("师门 {0}/sıra {1}/hak {2}; katkı {3}", M().CurTaskId, M().Schedule, M().Remain, D().Contribution)),
          "modül = sunucu: " + reply);
    co_await Tp({454, 763});
    _master = Here() + Vec2{2, 0};
    co_await Gm(Format(".mob {0}", MasterKey), "CRID");
    Step("师门天罡 doğdu: " + reply);

    co_await SetRemaining(100);    // the first ten of a day are paid better
    co_await Take("ilk-10");
    Frame(6.5f, 24, 40);
    co_await Seconds(0.5);
    co_await Shot("gunluk_kabul");
    co_await TakeAnother();
    co_await GiveUp();
    co_await SetRemaining(50);
    co_await Take("ilk-10 dışı");
    co_await HandIn();
    co_await Take("halka çarpanı");
    Check(M().Schedule == 2, Format("sonraki halka 2: 13201 kalan {0}, sıra {1}", M().Remain, M().Schedule));
    co_await GiveUp();
    json.Set("accepted", M().AcceptCount).Set("submitted", M().CompleteCount).Set("katkiNow", D().Contribution);
}

Routine DailyTaskTest::SetRemaining(int32_t count)
{
    co_await Gm(Format(".gunluk hak 0 {0}", count), Format("hak {0}", count));
    co_await Gm(".gunluk bekleme 0", "师门");
    co_await WaitFor([=, this] { return M().Remain == count; }, 4, Format(".gunluk hak 0 {0} → 13201 {0}", count));
    co_await WaitFor([this] { return M().CooldownLeft(SA->Link.Now()) <= 0; }, M().CooldownSeconds() + 1,
                     "bırakma beklemesi bitti");
    std::string why;
    const bool canAccept = D().CanAccept(CircleKind::Master, why);
    Check(canAccept, "bekleme bitti, CanAccept evet " + why);
}

Routine DailyTaskTest::Take(std::string what)
{
    const int32_t ring = M().NextRing(), remaining = M().Remain, taken = M().AcceptCount;
    co_await Talk(0);
    co_await WaitFor([=, this] { return M().AcceptCount == taken + 1 && M().Remain == remaining - 1; }, 5,
                     "师门 kabul (13364 ACCEPT + 13201)");
    Check(M().Schedule == ring,
          Format("13201 → kalan {0} (önce {1}), sıra {2} (beklenen halka {3})", M().Remain, remaining, M().Schedule, ring));
    if (!M().CurEntry)
        co_return;
    Check(M().CurEntry->TaskType == 3, Format("TaskAccepted 师门 {0} (tür {1}); modül şimdiki görev {2}", M().CurEntry->Id,
                                              M().CurEntry->TaskType, M().CurTaskId));
    CheckReward(ring, remaining, what);
}

/// What the server offers is what the client would reckon.
void DailyTaskTest::CheckReward(int32_t ring, int32_t remaining, const std::string& what)
{
    const TaskListEntry& task = *M().CurEntry;
    const auto& params = ZelkDailyTask::Params();
    const int32_t rounding = params.Pre10ExpMultiple + params.Pre10MoneyMultiple;
    const auto wanted = ZelkDailyTask::ExpectedReward(CircleKind::Master, ZelkDailyTask::Table()->Find(task.Id), ring, remaining);
    Check(wanted.Money > 0 && std::abs(task.Money - wanted.Money) <= rounding && std::abs(task.Exp - wanted.Exp) <= rounding
              && !ZelkDailyTask::TaskName(task.Id).starts_with('#'),
          Format("ödül gösterimi ({0}) = istemci hesabı: «{1}» para {2}/{3}, deneyim {4}/{5}", what,
                 ZelkDailyTask::TaskName(task.Id), task.Money, wanted.Money, task.Exp, wanted.Exp));
}

Routine DailyTaskTest::TakeAnother()
{
    Refuses("ikinci görev", [this](std::string& why) { return D().CanAccept(CircleKind::Master, why); });
    int32_t code = 0;
    const Base::Subscription heard =
        D().AcceptFailed.Subscribe([&](std::optional<CircleKind>, int32_t error, uint32_t) { code = error; });
    co_await Talk(0);
    co_await Await([&] { return code == HasOne; }, 4);
    Check(code == HasOne, Format("ikinci kabul: AcceptFailed {0} ({1})", code, ZelkDailyTask::AcceptErrorText(HasOne)));
}

Routine DailyTaskTest::GiveUp()
{
    int32_t broken = 0;
    const int32_t remaining = M().Remain;
    const Base::Subscription heard = D().RingBroken.Subscribe([&](CircleKind) { broken++; });
    Sends("Abandon(师门) → 4379", [this](std::string& why) { return D().Abandon(CircleKind::Master, why); });
    co_await WaitFor([&] { return !M().HasTask() && M().Schedule == 0 && broken == 1; }, 5, "bırakma → 13364 silme + 13201");
    Check(M().Remain == remaining && M().CooldownLeft(SA->Link.Now()) > 0,
          Format("bırakıldı: TaskRemoved(bırakıldı True), sıra {0}, hak {1} (geri verilmez), RingBroken {2}; bekleme {3:0.0} sn",
                 M().Schedule, M().Remain, broken, M().CooldownLeft(SA->Link.Now())));
    Refuses("bekleme sürerken", [this](std::string& why) { return D().CanAccept(CircleKind::Master, why); });
}

Routine DailyTaskTest::HandIn()
{
    std::vector<int32_t> offered;
    std::vector<bool> removed;
    const Base::Subscription offers = D().SubmitAvailable.Subscribe([&](CircleKind, int32_t row) { offered.push_back(row); }),
                             removals =
                                 D().TaskRemoved.Subscribe([&](CircleKind, int32_t, bool gaveUp) { removed.push_back(gaveUp); });
    const int64_t contribution = D().Contribution;
    const int32_t ring = M().Schedule, remaining = M().Remain, completed = M().CompleteCount;
    co_await Gm(".gunluk mark", "işaret");
    Step(".gunluk mark: " + reply);
    co_await Talk(0);    // handing in is the first choice
    co_await WaitFor([&] { return M().CompleteCount == completed + 1 && removed == std::vector{false}; }, 5,
                     "teslim → 13364 COMPLETE + 13245 + 13201");
    Check(offered == std::vector{0}, "teslim seçeneği: SubmitAvailable satır " + List(offered, ","));
    Check(removed == std::vector{false}, "teslim sonrası silme bırakma sayılmadı (betik DelMission)");
    Check(D().Contribution == contribution + ring, Format("13245 katkı {0:+0;-0} = {1} (halka {2} → +{3})",
                                                          D().Contribution - contribution, D().Contribution, ring, ring));
    Check(M().Schedule == ring && M().Remain == remaining,
          Format("teslim sonrası 13201 kalan {0}, sıra {1} (hak kabulde düşer, halka korunur)", M().Remain, M().Schedule));
}

}

}
