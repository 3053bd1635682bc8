/*
 * Plays the weekly chests against a running server: chat commands reset the board and push tasks
 * to their targets, while claims go through the window's own buttons. The steps build on each
 * other's points: 0 after the reset, 10 after a daily task, 40 and 70 after two weekly ones, at
 * least 150 for the second chest, and 0 again at the end. They can't be reordered, and all but the
 * first need the panel that Reset stores. Answers come over the network, so a step waits for the
 * module's state, up to a limit, before it checks.
 */
#include "Features/Season/TalvorData.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Season/ZelkW5TaskCard.h"
#include "UI/Season/ZelkW5TasksPanel.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Talvor::ZelkTalvorTasks;
namespace Texts = UI::TalvorTaskTexts;

/// The week's chests on a server: tasks earn their points, and a full bag sends what is in them to the reward box.
class ZelkW5HaftalikCanliTest final : public Scenario {
    Routine Steps() override;
    void Conclude() override { SeasonStage::AddEvents(*this, ZelkTalvorTasks::Get()); }
    Routine Reset();
    Routine Points();
    Routine FirstChest();
    Routine ClaimFirst();
    Routine FullBag();
    Routine CleanUp();

    // Doesn't check for null, so it may be used only once Steps has seen a module; Conclude calls
    // Get itself for that reason.
    static ZelkTalvorTasks& Module() { return *ZelkTalvorTasks::Get(); }
    static std::vector<TalvorTaskInfo> Begun(uint8_t period);    // those of the day with the quickest first
    static std::string Chests();                                 // "70 [60:1 150:0 300:0]"
    std::string Cells() const;                                   // as the window tells of them
    int32_t Claims() const { return SeasonStage::Sent(Module(), TalvorTasksOp::Chest); }
    Routine AskBoard();
    static std::string Newest();            // reward
    int32_t Boxed() const;                  // notices of a reward that found no room in the bag
    Routine Finish(TalvorTaskInfo task);    // and claim it, in its row
    Routine ClaimChest(int32_t index, int32_t clicks);
    void CheckRefused(int32_t index, const std::string& what);

    Ref<UI::ZelkW5TalvorUi> _ui;
    // Null until Reset has opened the window. Cells, CheckRefused, Finish and ClaimChest use it
    // unchecked.
    Ref<UI::ZelkW5TasksPanel> _panel;
    int32_t _ready = 0;    // chests that were told of
};

namespace {

// Chests share the state values of tasks, so these two names serve for both.
constexpr uint8_t Waiting = TalvorTaskState::Claimable, Fetched = TalvorTaskState::Claimed;

const Scenario::Entry<ZelkW5HaftalikCanliTest> w5HaftalikCanliTest({.Switch = "-zelkW5HaftalikCanli",
                                                                    .Tag = "[W5-HAFTALIK-CANLI]",
                                                                    .Report = "haftalikcanli.txt",
                                                                    .Form = ReportForm::Lines,
                                                                    .SaysItRan = true,
                                                                    .Files = "haftalikcanli_",
                                                                    .Pictures = "haftalikcanli_{0:00}_{1}_{2}.png",
                                                                    .Folder = "haftalik_canli",
                                                                    .Width = 1920,
                                                                    .Height = 1080,
                                                                    .MostSeconds = 900});

}

// Claimable and claimed tasks are left out, so a caller's at(0) throws when the period has nothing
// in progress.
std::vector<TalvorTaskInfo> ZelkW5HaftalikCanliTest::Begun(uint8_t period)
{
    std::vector<TalvorTaskInfo> tasks = Module().Tasks(period);
    std::erase_if(tasks, [](const TalvorTaskInfo& task) { return task.State != TalvorTaskState::InProgress; });
    // Daily tasks go by target, and stably, so that equal targets keep the board's order. Weekly
    // ones go by id, which makes the choice independent of the order on the board.
    if (period == TalvorTaskPeriod::Daily)
        std::ranges::stable_sort(tasks, {}, &TalvorTaskInfo::Target);
    else
        std::ranges::sort(tasks, {}, &TalvorTaskInfo::Id);
    return tasks;
}

// Total and states in one string let Reset and CleanUp compare the whole weekly state at once. The
// module must have a board.
std::string ZelkW5HaftalikCanliTest::Chests()
{
    std::vector<std::string> chests;
    for (const TalvorWeeklyChestInfo& chest : Module().Board->Chests)
        chests.push_back(Format("{0}:{1}", chest.Points, chest.State));
    return Format("{0} [{1}]", Module().WeeklyPoints(), Base::Join(chests, " "));
}

std::string ZelkW5HaftalikCanliTest::Cells() const
{
    std::vector<std::string> cells;
    for (const auto& chest : _panel->Chests)
        cells.push_back(SeasonStage::Plain(chest->NameText()) + " " + chest->StateText());
    return Base::Join(cells, " · ");
}

Routine ZelkW5HaftalikCanliTest::Steps()
{
    // Get is asked first, so that Module() is never dereferenced while there is no module.
    const auto known = [] {
        return ZelkTalvorTasks::Get() && Module().Enabled() && Module().HasWeekly() && UI::ZelkW5TalvorUi::Instance;
    };
    co_await WaitFor(known, 20, "görev panosu ve sandıkları (14930)");
    _ui = UI::ZelkW5TalvorUi::Instance;
    // The wait can also end by its time limit, so the condition is asked again before anything
    // relies on it.
    if (!known())
        co_return;
    Step("14930 ek bloğu (0.2.16): puan / sandıklar " + Chests());
    // Registered before the first change to the board, so that a run that stops halfway still has
    // its reset to undo.
    undo.Later([this] { Chat(".gorevpano sifirla"); });
    // Subscribed ahead of the steps that earn points, since FirstChest expects exactly one such
    // event in all.
    const auto ready = Module().ChestReady.Subscribe([this](const TalvorWeeklyChestInfo&) { _ready++; });
    co_await Reset();
    co_await Points();
    co_await FirstChest();
    co_await ClaimFirst();
    co_await FullBag();
    co_await CleanUp();
}

Routine ZelkW5HaftalikCanliTest::AskBoard()
{
    // The request goes out at the call itself, as this is a plain function that hands back the
    // routine of WaitFor. It has to come before the wait, which could otherwise end at once on the
    // old board.
    Module().RequestBoard();
    return WaitFor([] { return !Module().BoardLoading(); }, 10, "görev panosu");
}

Routine ZelkW5HaftalikCanliTest::Reset()
{
    Chat(".gorevpano sifirla");
    // Nothing here tells when the command has taken effect. Without the pause the board could
    // still come with the old points.
    co_await Seconds(2);
    co_await AskBoard();
    std::vector<std::string> tasks;
    std::ranges::transform(Module().Board->Tasks, std::back_inserter(tasks), &SeasonStage::Task);
    Step("sıfırlanan pano: " + Base::Join(tasks, " ") + " · " + Chests());
    Check(Chests() == "0 [60:0 150:0 300:0]", "sıfırla → puan 0, sandıklar 60 / 150 / 300 kilitli (" + Chests() + ")");
    _ui->OpenCenter(_ui->TasksTab);
    co_await Seconds(1);
    _panel = _ui->Center->TasksPanel;
    _panel->Select(TalvorTaskPeriod::Weekly);
    co_await Seconds(0.5);
    // WK_NEXT takes what is missing to the next chest, here 60 - 0 = 60.
    Check(_panel->BandShown() && _panel->WeeklyPointsText() == Texts::T("WK_POINTS", 0) + " · " + Texts::T("WK_NEXT", 60),
          "bant: «" + _panel->WeeklyPointsText() + "»; sandıklar: " + Cells());
    Check(std::ranges::all_of(_panel->Rows(), [](const auto& row) { return row->PointsText() == Texts::T("PTS", 30); }),
          Format("haftalık satırlar «{0}» ({1})", Texts::T("PTS", 30), _panel->Rows().size()));
    CheckRefused(0, "kilitli sandık");
    co_await Shot("puan0");
}

void ZelkW5HaftalikCanliTest::CheckRefused(int32_t index, const std::string& what)
{
    // Both ways to a claim are tried, the click on the cell and the call to the module, so the
    // module must refuse by itself even where the window offers no button. Claims counts the
    // requests in Sent, and an unchanged count means that none went out.
    const int32_t before = Claims();
    _panel->Chests[size_t(index)]->Click();
    Module().ClaimChest(index);
    Check(Claims() == before, what + " → istek gitmez");
}

// The task is a copy in the coroutine's own frame, so a board that arrives during the waits can't
// change its id or target.
Routine ZelkW5HaftalikCanliTest::Finish(TalvorTaskInfo task)
{
    // Read before the claim, as the check at the end compares the totals: a weekly task after the
    // daily one must take 10 to 10 + 30 = 40.
    const int32_t before = Module().WeeklyPoints(), worth = Talvor::TalvorData::Points(task.Id, task.Period);
    Chat(Format(".gorevpano ilerlet {0} {1}", task.Id, task.Target));
    // Looks the task up again at each call, because a new board may have replaced it. A task that
    // isn't on the board counts as not in the state.
    const auto isIn = [=](uint8_t state) { return Module().Task(task.Id) && Module().Task(task.Id)->State == state; };
    co_await WaitFor([=] { return isIn(Waiting); }, 10, Format("görev {0} bitti", task.Id));
    // The task's own period is selected first, since its row is used below without a null check.
    _panel->Select(task.Period);
    co_await Seconds(0.4);
    _panel->Row(task.Id)->ClickButton();
    // The state alone isn't enough: the claim must be closed too, so that the next one doesn't
    // start while this one is pending.
    co_await WaitFor([=] { return isIn(Fetched) && !Module().IsClaiming(task.Id); }, 10, Format("görev {0} alındı", task.Id));
    co_await Seconds(0.5);
    Check(Module().WeeklyPoints() == before + worth,
          Format("görev {0} alındı: puan {1} → {2} (+{3})", task.Id, before, Module().WeeklyPoints(), worth));
    // Leaves the weekly list showing, whichever period the task had, for callers that look at
    // chests next.
    _panel->Select(TalvorTaskPeriod::Weekly);
    co_await Seconds(0.3);
}

Routine ZelkW5HaftalikCanliTest::Points()
{
    const TalvorTaskInfo daily = Begun(TalvorTaskPeriod::Daily).at(0);
    Step(Format("günlük görev: {0}", daily.Id));
    co_await Finish(daily);
    Check(Module().WeeklyPoints() == 10, Format("günlük görev alındı → haftalık puan {0} (+10)", Module().WeeklyPoints()));
    _panel->Select(TalvorTaskPeriod::Daily);
    co_await Seconds(0.5);
    Check(_panel->Row(daily.Id)->PointsText() == Texts::T("PTS", 10),
          "günlük satır «" + _panel->Row(daily.Id)->PointsText() + "»");
    co_await Shot("gunluk_10");
    std::vector<uint16_t> weekly;
    std::ranges::transform(Begun(TalvorTaskPeriod::Weekly), std::back_inserter(weekly), &TalvorTaskInfo::Id);
    Step("haftalık görevler: " + List(weekly, ","));
    co_await Finish(Begun(TalvorTaskPeriod::Weekly).at(0));
    // 10 + 30 = 40 stays below the first threshold of 60, so nothing is claimable and the chest
    // says that 20 are missing.
    Check(Module().WeeklyPoints() == 40 && Module().ChestsClaimable() == 0
              && _panel->Chests[0]->StateText() == Texts::T("CH_LOCKED", 20),
          "40 puan (eşik altı): " + Chests() + ", «" + _panel->Chests[0]->StateText() + "»");
    co_await Shot("esik_alti");
}

Routine ZelkW5HaftalikCanliTest::FirstChest()
{
    // Asked anew, as the weekly task finished in Points is claimed by now and no longer in the
    // list. The next one brings 40 + 30 = 70, past the threshold of 60.
    co_await Finish(Begun(TalvorTaskPeriod::Weekly).at(0));
    co_await Seconds(0.8);
    Check(Module().WeeklyPoints() == 70 && Module().Chest(0)->State == Waiting && _ready == 1 && _panel->Chests[0]->ClaimOn(),
          Format("70 puan → 1. sandık alınabilir ({0}, bildirim {1})", Chests(), _ready));
    const std::string notice = Texts::T("N_CHEST", 60);
    // Only the part before the bracket is compared. Without a bracket, find gives npos and the
    // whole text is kept.
    Check(SeasonStage::HasStart(_ui->Shown, std::string(Base::Trim(notice.substr(0, notice.find('('))))),
          "bildirim: «" + notice + "»");
    Check(_ui->Center->TasksDot->Count >= 1 && _panel->WeeklyDot->Count > 0,
          Format("noktalar: sekme {0}, haftalık {1}", _ui->Center->TasksDot->Count, _panel->WeeklyDot->Count));
    keepFloating = true;
    co_await Shot("alinabilir");
    // The card is looked at with the window closed. The window is opened again below, since the
    // next steps click in its panel.
    _ui->Center->Win->Close();
    co_await Seconds(0.8);
    const auto card = _ui->TaskCard;
    const int32_t tasks = Module().Claimable(0), chests = Module().ChestsClaimable();
    // With claimable tasks the line counts tasks and chests; without them it counts the chests
    // alone.
    Check(card->Shown()
              && card->Line2() == (tasks ? Texts::T("CARD_CLAIM_CHEST", tasks, chests) : Texts::T("CARD_CHEST", chests)),
          "kart: «" + card->Line1() + "» / «" + card->Line2() + "»");
    co_await Shot("kart_sandik");
    _ui->OpenCenter(_ui->TasksTab);
    co_await Seconds(0.6);
    _panel->Select(TalvorTaskPeriod::Weekly);
    co_await Seconds(0.4);
}

Routine ZelkW5HaftalikCanliTest::ClaimChest(int32_t index, int32_t clicks)
{
    const int32_t before = Claims();
    const size_t rewards = Module().Rewards.size();
    for (int32_t click = 0; click < clicks; click++) {
        // The first two clicks fall into the same frame, before the window can react; the third
        // comes after it has redrawn. However many there are, one request may go out.
        if (click == 2)
            co_await Frames(1);    // the window has drawn the request by then
        _panel->Chests[size_t(index)]->Click();
    }
    // The request's data is a single byte with the index counted from 0. The count is compared
    // first, so Sent has an entry by the time back() is read.
    Check(Claims() == before + 1 && Module().Sent.back().Data == std::string(1, char(index)),
          Format("«Al» {0} tık → tek 19912 {{6}}", clicks));
    // The board and the reward are separate messages, so both are awaited: the claim has to end
    // and Rewards has to grow past its size before the clicks.
    co_await WaitFor([=] { return !Module().ChestClaiming() && Module().Rewards.size() > rewards; }, 10, "sandık: 14930 + 14970");
    const auto& result = Module().ChestResult;
    Check(result && result->Result == TalvorTaskResult::Ok && Module().Chest(index)->State == Fetched,
          Format("{0}. sandık alındı: ", index + 1) + Chests());
    co_await Seconds(0.8);
}

std::string ZelkW5HaftalikCanliTest::Newest()
{
    // The newest reward stands at the front, while the newest request in Sent stands at the back.
    // There must be at least one.
    const Talvor::TalvorReward& reward = Module().Rewards.front();
    std::vector<std::string> items;
    for (const TalvorRewardItem& item : reward.Items)
        items.push_back(Format("{0}×{1}{2}", item.Id, item.Count, item.Boxed ? " kutu" : ""));
    return Format("{0} para {1} eşya {2}", reward.Source, reward.Money, Base::Join(items, ","));
}

int32_t ZelkW5HaftalikCanliTest::Boxed() const
{
    // The notice is made with an empty list and cut at its colon, so the items named in a real one
    // don't matter. Notices from earlier claims count as well, hence FullBag compares with the
    // number before its own.
    const std::string notice = Texts::T("N_BOXED", "");
    const std::string_view start = std::string_view(notice).substr(0, notice.find(':'));
    return int32_t(std::ranges::count_if(_ui->Shown, [&](const std::string& said) { return said.starts_with(start); }));
}

Routine ZelkW5HaftalikCanliTest::ClaimFirst()
{
    co_await ClaimChest(0, 3);
    // A reference into the newest reward, used up before the next wait, during which another
    // reward could take its place.
    const std::string& source = Module().Rewards.front().Source;
    // The last part of the source is the chest's index counted from 0.
    Check(source.starts_with("gw:") && source.ends_with(":0"), "14970 " + Newest());
    Check(_panel->Chests[0]->TickShown() && _panel->Chests[0]->Open()
              && _panel->ResultText() == Texts::T("CH_NAME", 1, 60) + ": " + Texts::T("CH_RES_OK"),
          "ekran: 1. sandık ✓ açık, «" + _panel->ResultText() + "»");
    CheckRefused(0, "alınmış sandık");
    co_await Shot("alindi");
}

Routine ZelkW5HaftalikCanliTest::FullBag()
{
    // Static, so that the undo lambda needs no capture and can still use it when this coroutine's
    // frame is gone.
    static constexpr int32_t filler = 150001;
    // Weekly tasks come first, as they earn 30 against 10: from 70, three of them reach 160. Daily
    // ones follow only if those run out. The total is read again before each task, so none is
    // spent once 150 is reached.
    for (const uint8_t period : {TalvorTaskPeriod::Weekly, TalvorTaskPeriod::Daily})
        for (const TalvorTaskInfo& task : Begun(period))
            if (Module().WeeklyPoints() < 150)
                co_await Finish(task);
    Check(Module().WeeklyPoints() >= 150 && Module().Chest(1)->State == Waiting,
          "≥ 150 puan → 2. sandık alınabilir: " + Chests());
    for (const Talvor::TalvorItemDef& item : Talvor::TalvorData::Chest(1)->reward.items)
        Chat(Format(".delitem {0} 999", item.id));    // it would join a stack
    undo.Later([this] { Chat(Format(".delitem {0} 999", filler)); });
    Chat(Format(".autoitem doldur {0}", filler));
    co_await Seconds(3);
    // Counted right before the claim, so that the rise can come only from this chest's notice.
    const int32_t told = Boxed();
    co_await ClaimChest(1, 1);
    Check(Module().Rewards.front().Boxed() > 0, "çanta dolu → 14970 eşya kutuya (" + Newest() + ")");
    Check(Boxed() > told, "bildirim: «Çantan dolu: … hesap ödül kutusuna gönderildi.»");
    const auto third = _panel->Chests[2];
    // With 160 points the third chest says that 140 are missing. The max keeps the number from
    // turning negative once 300 is passed.
    Check(!third->ClaimShown() && third->StateText() == Texts::T("CH_LOCKED", std::max(0, 300 - Module().WeeklyPoints())),
          "3. sandık kilitli: «" + third->StateText() + "»");
    co_await Shot("canta_dolu");
}

Routine ZelkW5HaftalikCanliTest::CleanUp()
{
    // Run here and not left to the scenario's end, so that a fresh board can prove that the reset
    // reached the server. The pause below gives the commands time to work.
    undo.Undo();
    co_await Seconds(2.5);
    co_await AskBoard();
    Check(Chests() == "0 [60:0 150:0 300:0]", "temizlik (.gorevpano sifirla): " + Chests());
    _ui->Center->Win->Close();
    co_await Seconds(0.6);
    keepFloating = false;
    co_await Shot("hud_kart");
}

}
