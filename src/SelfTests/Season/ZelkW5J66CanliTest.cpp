/*
 * Plays the guild's weekly tasks on a running server, from joining a guild to the reward for a
 * reached goal. Chat commands set up the server's state, clicks on the real window send the
 * requests, and each step then waits for the module's answer and compares both the module and the
 * panel with it. Board fills _free, and the steps after it depend on that list and on each other:
 * Take uses its first three slots, Deliver hands in the first, and Renew expects the first two to
 * survive. The week is ended only when a separate argument asks for it.
 */
#include "Engine/Core/Application.h"
#include "Features/Season/ZelkTalvorCorps.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/ZelkSystems.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Season/SeasonLog.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Season/TalvorCorpsTexts.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Social/ZelkW5CorpsCard.h"
#include "UI/Social/ZelkW5CorpsTasksPanel.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Talvor::TalvorTierState;
using Talvor::ZelkTalvorCorps;
using Talvor::ZelkTalvorTasks;
using UI::ZelkW5Pieces::TextOf;
namespace SlotState = TalvorCorpsSlotState;

/// The guild's tasks on a server: taken, delivered, and the week's goal that they reach.
class ZelkW5J66CanliTest final : public Scenario {
    Routine Steps() override;
    Routine Join();
    Routine Board();
    Routine Take();
    Routine Deliver();
    Routine ReachTier();
    Routine Renew();
    Routine EndWeek();
    void Conclude() override { SeasonStage::AddEvents(*this, ZelkTalvorCorps::Get()); }

    static ZelkTalvorCorps& Module() { return *ZelkTalvorCorps::Get(); }
    // Gives back a copy, so a check has to call it again to see a later state. The result of the
    // lookup is dereferenced untested, so the slot must be on the current board.
    static TalvorCorpsSlotInfo Slot(uint8_t slot) { return *Module().Slot(slot); }
    static size_t Rewards() { return ZelkTalvorTasks::Get()->Rewards.size(); }
    static std::string Tasks(bool freeOnly);    // of the board's slots
    int32_t Sent(uint16_t op) const { return SeasonStage::Sent(Module(), op); }
    Routine Answered(const std::string& what);    // and it was not refused
    Routine Rewarded(size_t before)
    {
        // The predicate captures before by value because this function returns while the wait
        // still goes on; a reference would point to a parameter that is gone.
        return WaitFor([=] { return Rewards() > before; }, 6, "14970");
    }

    Ref<UI::ZelkW5GuildUi> _ui;
    Ref<UI::ZelkW5CorpsTasksPanel> _panel;
    std::vector<uint8_t> _free;    // slots that nobody had taken, the quickest first
    std::optional<SeasonLog> _log;
};

namespace {

const Scenario::Entry<ZelkW5J66CanliTest> w5J66CanliTest({.Switch = "-zelkW5J66Canli",
                                                          .Tag = "[W5-J66-CANLI]",
                                                          .Report = "j66canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Files = "j66canli_",
                                                          .Pictures = "j66canli_{0:00}_{1}.png",
                                                          .Folder = "j66_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 900});

}

Routine ZelkW5J66CanliTest::Steps()
{
    _log.emplace(*this);
    co_await Join();
    // The order of the conditions matters: Module() dereferences Get(), and Enabled() and Info are
    // read through it. The same lambda is asked again after the wait, since the wait may run out
    // without the module or the window being there.
    const auto known = [] {
        return ZelkTalvorCorps::Get() && Module().Enabled() && Module().Info && UI::ZelkW5GuildUi::Instance;
    };
    co_await WaitFor(known, 20, "lonca görevleri açık (14940)");
    _ui = UI::ZelkW5GuildUi::Instance;
    if (!known())
        co_return;
    _panel = _ui->TasksPanel;
    co_await Board();
    // Take needs three slots: two to fill the daily limit and a third that has to be held back.
    if (_free.size() < 3)
        co_return Fail(Format("boş yuva {0}", _free.size()));
    co_await Take();
    co_await Deliver();
    co_await ReachTier();
    co_await Renew();
    // Ending the week resets the points on the server, so it runs only with its own argument, and
    // after the steps that need the current week.
    if (Engine::Application::HasArgument("-zelkJ66Hafta"))
        co_await EndWeek();
    co_await Hands::Press(Engine::Key::Escape);
    co_await Seconds(0.6);
    Check(!_ui->Shown(), "ESC lonca penceresini kapatır");
    co_await Shot("hud_kart");
}

Routine ZelkW5J66CanliTest::Join()
{
    const Social::ZelkGuild* const guild = Systems::ZelkSystems::Instance->Guild();
    // A guild is founded only if the player has none, so the scenario can be run again with the
    // same character.
    if (!guild->InGuild())
        Chat(".lonca kur Sezoncular");
    co_await WaitFor([=] { return guild->InGuild(); }, 10, "loncada");
    Check(guild->RankLevel() <= 1, Format("lonca: {0} rütbe {1}", guild->CorpsId, guild->RankLevel()));
}

// Waits until the module is no longer busy, then requires that its last result is Ok, so a refusal
// counts as a failure and not as an answer. The text is taken by reference and a coroutine does
// not copy what a reference points to: callers must co_await in the same expression, as they do
// here, or a temporary text would be gone.
Routine ZelkW5J66CanliTest::Answered(const std::string& what)
{
    co_await WaitFor([] { return !Module().IsBusy(); }, 10, what);
    const auto& last = Module().LastResult();
    Check(last && last->Result == TalvorCorpsResult::Ok, what + Format(": sonuç {0}", last ? last->Result : -1));
}

Routine ZelkW5J66CanliTest::Board()
{
    Chat(".loncagorev sifirla");
    co_await Seconds(2);
    // The reference is taken after the wait for the reset and used up before the next co_await,
    // because a new state may replace Info while the routine is suspended.
    const TalvorCorpsInfo& info = *Module().Info;
    Check(info.Board.size() == 8 && info.Tiers.size() == 3 && info.Points == 0 && info.MyTakenToday == 0,
          Format("sıfırlandı: {0} yuva / {1} kademe, puan {2}, bugün {3}", info.Board.size(), info.Tiers.size(), info.Points,
                 info.MyTakenToday));
    // Works on a copy, as the filter and the sort would otherwise change the module's own board.
    // Equal targets keep their board order. Free slots with targets 200, 1 and 10 come out as 1,
    // 10, 200, so _free[0] is the one with the smallest target.
    auto board = info.Board;
    std::erase_if(board, [](const auto& slot) { return slot.State != SlotState::Free || slot.TakenBy != 0; });
    std::ranges::stable_sort(board, {}, &TalvorCorpsSlotInfo::Target);
    for (const TalvorCorpsSlotInfo& slot : board)
        _free.push_back(slot.Slot);
    Step("tahta: " + Tasks(/*freeOnly*/ false));
    _ui->Toggle();
    co_await Seconds(1);
    Check(_ui->Shown() && _ui->TasksTabShown(), "G → lonca penceresi, «Görevler» sekmesi var");
    _ui->ShowTasks();
    co_await Seconds(0.8);
    Check(_ui->TasksTab() && _panel->Rows().size() == 8 && _panel->RefreshShown(),
          Format("«Görevler»: {0} yuva, yenile var", _panel->Rows().size()));
    co_await Shot("tahta");
}

Routine ZelkW5J66CanliTest::Take()
{
    const uint32_t self = Module().SelfRole();
    const int32_t before = Sent(TalvorCorpsOp::Take);
    // Two clicks in one frame and a third a frame later must give a single request: the first one
    // blocks the others until the answer is in.
    _panel->Row(_free[0])->ClickButton();
    _panel->Row(_free[0])->ClickButton();
    co_await Frames(1);
    _panel->Row(_free[0])->ClickButton();
    Check(Sent(TalvorCorpsOp::Take) == before + 1, "«Al» üç tık → tek 19913 {2}");
    co_await Answered("«Al»");
    Check(Slot(_free[0]).TakenBy == self && Module().Info->MyTakenToday == 1, Format("yuva {0} benim", _free[0]));
    co_await Seconds(0.5);
    co_await Shot("alindi");
    _panel->Row(_free[1])->ClickButton();
    co_await Answered("ikinci «Al»");
    Check(Module().Info->MyTakenToday == 2, Format("bugün {0}/{1}", Module().Info->MyTakenToday, Module().Info->PerMember));
    co_await Frames(2);
    // Two slots are taken by now, so the click must send nothing and the count stays at before +
    // 2. This holds only where the server allows two a day.
    const auto third = _panel->Row(_free[2]);
    third->ClickButton();
    Check(Sent(TalvorCorpsOp::Take) == before + 2 && TextOf(third->state) == UI::TalvorCorpsTexts::T("ST_LIMIT"),
          "üçüncü yuva gönderilmez («" + TextOf(third->state) + "»)");
    co_await Shot("gunluk_sinir");
}

Routine ZelkW5J66CanliTest::Deliver()
{
    const uint8_t slot = _free[0];
    int32_t ready = 0;
    // Subscribed before the command is sent, so that the event cannot slip by. The handle is
    // declared after the counter and therefore destroyed before it, which matters because the
    // lambda writes to ready by reference.
    const auto watch = Module().SlotReady.Subscribe([&](const TalvorCorpsSlotInfo& which) { ready += which.Slot == slot; });
    _ui->Toggle();
    co_await Seconds(0.6);
    Chat(Format(".loncagorev yuva {0}", slot));
    co_await WaitFor([=] { return Slot(slot).State == SlotState::Done; }, 10, Format("14941 → yuva {0} bitti", slot));
    co_await Seconds(1.2);
    const auto card = UI::ZelkW5TalvorUi::Instance->CorpsCard;
    Check(ready == 1, Format("bildirim {0}", ready));
    // The text is built with an empty task name and trimmed, which leaves only its fixed beginning
    // to compare; the task itself differs from board to board.
    Check(card->Shown() && card->Line1().starts_with(Base::Trim(UI::TalvorCorpsTexts::T("CARD_DELIVER", ""))),
          "kart: «" + card->Line1() + "»");
    co_await ShotWithNotices("bildirim_kart");
    co_await Hands::Click(card->Rect());
    co_await Seconds(0.9);
    Check(_ui->Shown() && _ui->TasksTab(), "kart tıkı → «Görevler»");
    const int32_t before = Sent(TalvorCorpsOp::Deliver);
    // Counted before the click: the reward reaches the tasks module apart from the answer to the
    // request, and Rewarded waits for the list to grow beyond this number.
    const size_t rewards = Rewards();
    _panel->Row(slot)->ClickButton();
    _panel->Row(slot)->ClickButton();
    Check(Sent(TalvorCorpsOp::Deliver) == before + 1, "«Teslim et» iki tık → tek 19913 {3}");
    co_await Answered("teslim");
    co_await Rewarded(rewards);
    Check(Slot(slot).State == SlotState::Delivered, Format("teslim edildi, katkım {0}", Module().Info->MyContribution));
    co_await Seconds(0.6);
    co_await Shot("teslim");
}

Routine ZelkW5J66CanliTest::ReachTier()
{
    int32_t reached = 0;
    const auto watch = Module().TierReached.Subscribe([&](uint8_t tier, uint32_t) { reached += tier == 1; });
    Chat(".loncagorev ilerlet 300");
    // Reached holds one bit for each tier: 1 is tier 1, 2 is tier 2, so 3 means both.
    co_await WaitFor([] { return Module().Info->Reached & 1; }, 10, "14941 {3} kademe 1");
    co_await Seconds(1.2);
    const auto& said = UI::ZelkW5TalvorUi::Instance->Shown;
    Check(reached == 1 && SeasonStage::Has(said, UI::TalvorCorpsTexts::T("N_TIER", 1)),
          Format("bildirim {0}: «{1}»", reached, UI::TalvorCorpsTexts::T("N_TIER", 1)));
    co_await ShotWithNotices("kademe1_acildi");
    const int32_t before = Sent(TalvorCorpsOp::ClaimTier);
    const size_t rewards = Rewards();
    _panel->Tiers[0]->Click();
    _panel->Tiers[0]->Click();
    Check(Sent(TalvorCorpsOp::ClaimTier) == before + 1, "«Ödülü al» iki tık → tek 19913 {4}");
    co_await Answered("kademe 1");
    co_await Rewarded(rewards);
    co_await Frames(2);
    // The panel counts tiers from 0 and the module from 1. The count of requests is read last in
    // the chain, so that it also covers the direct ClaimTier call, which must return false without
    // sending.
    Check(_panel->Tiers[0]->State == TalvorTierState::Claimed && !Module().ClaimTier(1)
              && Sent(TalvorCorpsOp::ClaimTier) == before + 1,
          "alınmış kademe için istek gitmez");
    co_await Seconds(0.6);
    co_await Shot("kademe1_alindi");
}

Routine ZelkW5J66CanliTest::Renew()
{
    const int32_t before = Sent(TalvorCorpsOp::Refresh);
    // Written down before the click, because the answer replaces the board and the report shows
    // the free slots before and after.
    const std::string untaken = Tasks(/*freeOnly*/ true);
    _panel->ClickRefresh();
    _panel->ClickRefresh();
    Check(Sent(TalvorCorpsOp::Refresh) == before + 1, "«Tahtayı yenile» iki tık → tek 19913 {5}");
    co_await Answered("yenile");
    co_await Frames(2);
    Check(!Module().Info->CanRefresh && !_panel->RefreshOn() && _panel->RefreshNote() == UI::TalvorCorpsTexts::T("REFRESHED"),
          "«" + _panel->RefreshNote() + "»; boş yuvalar " + untaken + " → " + Tasks(/*freeOnly*/ true));
    Check(Slot(_free[0]).State == SlotState::Delivered && Slot(_free[1]).TakenBy == Module().SelfRole(), "alınmış yuvalar kaldı");
    co_await Seconds(0.5);
    co_await Shot("yenilendi");
}

Routine ZelkW5J66CanliTest::EndWeek()
{
    Chat(".loncagorev ilerlet 600");
    co_await WaitFor([] { return Module().Info->Reached & 2; }, 10, "kademe 2");
    co_await Seconds(0.8);
    // Tier 2 is left unclaimed here so that the end of the week has a reward to pay out by itself.
    Check(_panel->Tiers[1]->State == TalvorTierState::Claimable, "kademe 2 açıldı (alınmadı)");
    co_await Shot("kademe2_acildi");
    const size_t rewards = Rewards();
    const uint32_t week = Module().Info->WeekKey;
    int32_t turned = 0;
    const auto watch = Module().WeekTurned.Subscribe([&] { turned++; });
    Chat(".loncagorev hafta_bitir");
    // Info is tested first because it may be empty while the week turns. Zero points can only mean
    // the new week, as this step has just reached tier 2 with them.
    co_await WaitFor([] { return Module().Info && Module().Info->Points == 0; }, 15, "hafta bitti");
    co_await Rewarded(rewards);
    co_await Seconds(1);
    Check(turned == 1, Format("hafta {0} → {1}, bildirim {2}", week, Module().Info->WeekKey, turned));
    Step("alınmamış kademe 2 ödülü kendiliğinden: " + ZelkTalvorTasks::Get()->Rewards.front().Source);
    co_await ShotWithNotices("hafta_bitti");
}

std::string ZelkW5J66CanliTest::Tasks(bool freeOnly)
{
    // Slot 3 with task 203 and target 10 is written as 3:203/10. With freeOnly, a slot that has a
    // taker is left out whatever its state.
    std::vector<std::string> tasks;
    for (const TalvorCorpsSlotInfo& slot : Module().Info->Board)
        if (!freeOnly || slot.TakenBy == 0)
            tasks.push_back(Format("{0}:{1}/{2}", slot.Slot, slot.Task, slot.Target));
    return Base::Join(tasks, " ");
}

}
