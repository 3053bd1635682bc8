/*
 * Takes the season's pass through its life on a server: absent, on trial, given, used and taken
 * away. The test acts through chat commands and the season's own windows, then waits for the
 * modules to show the server's answer before it checks anything. The parts build on one another:
 * the tiers reached without a pass become claimable once it is given, ClaimOne takes one of them
 * and ClaimAll the rest, and TakenAway checks that those claims remain. Counts of sent requests
 * are compared before and after an action, to show that repeated clicks send nothing extra.
 */
#include "Features/Season/TalvorCollectionData.h"
#include "Features/Season/TalvorPlatRules.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Features/ZelkSystems.h"
#include "SelfTests/Season/SeasonLog.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Season/TalvorPlatTexts.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5LoginPanel.h"
#include "UI/Season/ZelkW5PlatPanel.h"
#include "UI/Season/ZelkW5SeasonWin.h"
#include "UI/Season/ZelkW5TalvorPlatUi.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Season/ZelkW5TasksPanel.h"
#include "UI/Season/ZelkW5TierLane.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using State = Talvor::TalvorCardTierState;
using Talvor::ZelkTalvorSeason;
using Talvor::ZelkTalvorTasks;
using UI::ZelkW5Ui::Up;

/// The season's pass on a server: tried, given, used, and taken away.
class ZelkW5J70CanliTest final : public Scenario {
    Routine Steps() override;
    Routine Begin();
    Routine WithoutPass();
    Routine Trial();
    Routine Given();
    Routine ClaimOne();
    Routine ClaimAll();
    Routine Perks();
    Routine Reroll();
    Routine Calendar();
    Routine TakenAway();

    // Dereferences without a test, so it may be used only after the wait in Steps() has found the
    // module.
    static ZelkTalvorSeason& Module() { return *ZelkTalvorSeason::Get(); }
    static ZelkTalvorTasks& Tasks() { return *ZelkTalvorTasks::Get(); }
    // Waits until neither the card, the pass nor a claim is pending. It is met at once when
    // nothing is under way, so a request must have started before it is called.
    Routine Answered()
    {
        return WaitFor([] { return !Module().Loading() && !Module().PlatLoading() && !Module().IsBusy(); }, 10, "sezon cevabı");
    }
    // Counts from the start of the module's record, so callers keep the earlier number and compare
    // the difference.
    int32_t Claims() const { return SeasonStage::Sent(Module(), TalvorSeasonOp::Claim); }
    void Pass(std::string_view what)    // the player's own one
    {
        if (const auto* const modules = Systems::ZelkSystems::Modules())    // gone where the program is closed
            Chat(Format(".plat {0} {1}", what, modules->Link.SelfName()));
    }
    Routine ClaimToday(bool plat);
    Routine CheckCollection(bool owned);

    Ref<UI::ZelkW5TalvorSeasonUi> _ui;
    Ref<UI::ZelkW5TalvorPlatUi> _plat;
    Ref<UI::ZelkW5SeasonWin> _win;
    Ref<UI::ZelkW5TierLane> _lane;
    // Optional because it needs the running scenario and is built in Steps() once the season is
    // known.
    std::optional<SeasonLog> _log;
};

namespace {

// Begin() starts the season under this number and waits for the same number, so a season already
// running is not mistaken for it.
constexpr uint16_t PlayedSeason = 900;
constexpr uint8_t Path = TalvorCardPath::Plat;

const Scenario::Entry<ZelkW5J70CanliTest> w5J70CanliTest({.Switch = "-zelkW5J70Canli",
                                                          .Tag = "[W5-J70-CANLI]",
                                                          .Report = "j70canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .Files = "j70canli_",
                                                          .Pictures = "j70canli_{0:00}_{1}.png",
                                                          .Folder = "j70_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 900});

}

Routine ZelkW5J70CanliTest::Steps()
{
    // Asks for the module before its data: Info and PlatStage() are read only when Get() gives
    // something.
    const auto known = [] {
        return ZelkTalvorSeason::Get() && Module().Info && Module().PlatStage() && UI::ZelkW5TalvorSeasonUi::Instance
               && UI::ZelkW5TalvorPlatUi::Instance;
    };
    co_await WaitFor(known, 28, "sezon ve PLAT (14960, 14963)");
    _ui = UI::ZelkW5TalvorSeasonUi::Instance;
    _plat = UI::ZelkW5TalvorPlatUi::Instance;
    if (!known())
        co_return;
    _win = _ui->Win;
    _lane = _win->Lane;
    _log.emplace(*this);
    // Registered before the first command, so that the pass and the test season are cleared away
    // at the end of the run.
    undo.Later([this] {
        Pass("al");
        Chat(".sezon sifirla");
    });
    co_await Begin();
    co_await WithoutPass();
    co_await Trial();
    co_await Given();
    co_await ClaimOne();
    co_await ClaimAll();
    co_await Perks();
    co_await Reroll();
    co_await Calendar();
    co_await TakenAway();
}

Routine ZelkW5J70CanliTest::Begin()
{
    // The order matters: the old season is reset, the test season is started, and a pass left over
    // from earlier is taken away, so that WithoutPass() begins without one.
    Chat(".sezon sifirla");
    Chat(Format(".sezon basla {0}", PlayedSeason));
    Pass("al");
    // The number alone is not enough, since the season could be known but not yet open.
    co_await WaitFor([] { return Module().Info->SeasonId == PlayedSeason && Module().Info->State == TalvorSeasonState::Open; },
                     15, "test sezonu açık");
    co_await Seconds(0.5);
    co_await Answered();
    const TalvorPlatInfo& plat = *Module().Plat;
    // The percentages must be there although no pass is active, because the pass tab shows them as
    // a preview.
    Check(!Module().PlatActive() && plat.ExpPercent && plat.TeleportDiscount && !plat.CardPlat,
          Format("PLAT yok, önizleme değerleri sunucudan: deneyim %{0}, ışınlanma %{1}", plat.ExpPercent, plat.TeleportDiscount));
    // Counts the reward entries on the pass's path by their Path field; 50 tiers are expected.
    const auto paid = std::ranges::count(Module().Info->Rewards, Path, &TalvorCardEntry::Path);
    Check(paid == 50, Format("14960: PLAT yolu {0} kademe", paid));
}

Routine ZelkW5J70CanliTest::WithoutPass()
{
    _ui->Open(_win->TabCard);
    co_await Seconds(1);
    co_await Answered();
    // The window must be laid out for the pass even without one: the curtain covers the lane, and
    // the player's own chip is absent.
    Check(_win->PlatMode && _win->TabShown(_win->TabPlat)
              && SeasonStage::Reads(_win->PillText(), UI::TalvorPlatTexts::T("PILL_NONE")) && _lane->CurtainShown()
              && !_plat->SelfChipShown(),
          "PLAT yok: PLAT düzeni, hap «" + _win->PillText() + "», perde, çip yok");
    co_await Shot("plat_yok_kart");
    _win->ShowTab(_win->TabPlat);
    co_await Seconds(0.8);
    const auto perks = _win->PlatPanel->Perks();
    Check(perks.size() == 9 && Base::Contains(perks[0], Format("{0}", Module().Plat->ExpPercent)),
          "PLAT sekmesi önizleme: " + Base::Join(perks, " / "));
    co_await Shot("plat_yok_sekme");
    _win->ShowTab(_win->TabCard);
    // Brings the card to tier 5 while there is no pass. Given() later expects these five tiers to
    // be claimable in retrospect.
    Chat(".kart xp 5500");
    co_await WaitFor([] { return Module().Info->Tier == 5; }, 10, "kademe 5");
    co_await Seconds(0.5);
    bool locked = true;
    // One tier in another state turns the result false, and so does a claimable count other than
    // 0.
    for (int32_t tier = 1; tier <= 5; tier++)
        locked &= Module().TierState(tier, Path) == State::PlatLocked;
    Check(locked && Module().ClaimablePlat() == 0, "PLAT 1–5 kilitli (PLAT yok)");
}

// A trial gives the perks but not the pass's rewards: PlatActive() is true while PlatCardClaim()
// is false.
Routine ZelkW5J70CanliTest::Trial()
{
    Pass("dene");
    co_await WaitFor([] { return Module().PlatTrial(); }, 10, "deneme PLAT'ı");
    co_await Seconds(1);
    Check(Module().PlatActive() && !Module().PlatCardClaim() && Module().ClaimablePlat() == 0,
          "deneme: ayrıcalık var, PLAT yolu kapalı");
    const int32_t before = Claims();
    _lane->ScrollToTier(3);
    co_await Frames(1);
    // Tries both ways to a claim, the module directly and the cell in the window; neither may
    // raise the number of sent claims.
    Module().Claim(3, Path);
    _lane->PlatCell(3)->Click();
    Check(Claims() == before, "deneme: PLAT yolu isteği gitmez");
    Check(_lane->CurtainShown() && _lane->CurtainText().starts_with(Up(UI::TalvorPlatTexts::T("CURTAIN_TRIAL")))
              && _plat->SelfChipShown(),
          "perde «" + _lane->CurtainText() + "», HUD çipi");
    co_await ShotWithNotices("deneme");
    // Takes the trial back, so that Given() sees a full pass arrive from nothing and not a trial
    // being extended.
    Pass("al");
    co_await WaitFor([] { return !Module().PlatActive(); }, 10, "deneme geri alındı");
    co_await Seconds(1);
}

Routine ZelkW5J70CanliTest::Given()
{
    // Marks the end of the notices shown so far; the part behind it holds what the new pass has
    // brought up.
    const auto told = ptrdiff_t(_plat->Shown.size());
    Pass("ver");
    // Info->Plat is waited for too, because the card and the pass state arrive in separate answers
    // and the checks below need both.
    co_await WaitFor(
        [] { return Module().PlatActive() && !Module().PlatTrial() && Module().PlatCardClaim() && Module().Info->Plat; }, 10,
        "PLAT verildi");
    co_await Seconds(1);
    const std::vector<std::string> since(_plat->Shown.begin() + told, _plat->Shown.end());
    Check(Talvor::TalvorPlatRules::EndOf(&*Module().Plat, &*Module().Info) == Module().Info->EndUnix,
          "tam PLAT: bitiş = sezon bitişi");
    // The notice is built with an empty argument, and just its first 12 bytes are compared, so the
    // part filled in later may differ.
    const std::string notice = UI::TalvorPlatTexts::T("N_GIVEN", "");
    Check(SeasonStage::HasStart(since, notice.substr(0, 12)) && _plat->SelfChipShown() && !_lane->CurtainShown(),
          "«" + Base::Join(since, " | ") + "», çip, perde kalktı");
    co_await CheckCollection(true);
    // Tiers 1 to 5 were reached before the pass was given, and with none claimed yet the count
    // must be 5.
    Check(Module().Plat->DepotTab >= 2 && Module().ClaimablePlat() == 5,
          Format("geriye dönük: PLAT 1–5 alınabilir ({0})", Module().ClaimablePlat()));
    co_await ShotWithNotices("plat_verildi");
}

// Asks the server for the collection anew and compares the pass's frame and badge with the
// expected ownership. Given() calls it with true, TakenAway() with false.
Routine ZelkW5J70CanliTest::CheckCollection(bool owned)
{
    auto& collection = *Talvor::ZelkTalvorCollection::Get();
    collection.RequestInfo();
    co_await WaitFor([&] { return !collection.Loading(); }, 8, "14950");
    // The pair holds copies, and binding it to a const reference keeps it alive to the end of the
    // routine.
    const auto& [frame, badge] = std::pair(Module().Plat->Frame, Module().Plat->Badge);
    // Visibility of the frame is demanded only while it is owned; after the pass is gone this part
    // of the check is passed over.
    Check(collection.OwnsFrame(frame) == owned && collection.OwnsBadge(badge) == owned
              && (!owned || Talvor::TalvorCollectionData::FrameVisible(frame)),
          Format("koleksiyon: PLAT çerçevesi {0} + rozeti {1} {2}", frame, badge, owned ? "sahipli" : "artık sahipli değil"));
}

Routine ZelkW5J70CanliTest::ClaimOne()
{
    const int32_t before = Claims();
    const size_t rewards = Tasks().Rewards.size();
    _lane->ScrollToTier(3);
    co_await Frames(2);
    // The numbers are the frames to wait after each click: 0 keeps the second click in the same
    // frame, 1 moves the third to the next.
    for (const int32_t frames : {0, 1, 0}) {    // two in one frame, and one in the next
        _lane->PlatCell(3)->Click();
        co_await Frames(frames);
    }
    // Three clicks may add one request. Its two bytes are the path and the tier: 2 for the pass, 3
    // for the cell clicked.
    Check(Claims() == before + 1 && Module().Sent.back().Data == "\x02\x03", "«Al» PLAT 3 üç tık → tek 19915 {2} {2, 3}");
    // Waits for two things, the module being free and a new entry in the task module's rewards,
    // since the claim and its reward are reported separately.
    co_await WaitFor([=] { return !Module().IsBusy() && Tasks().Rewards.size() > rewards; }, 10, "14960 + 14970");
    co_await Seconds(0.5);
    Check(Module().TierState(3, Path) == State::Claimed && _win->ResultText() == UI::TalvorPlatTexts::T("RES_OK", 3),
          "«" + _win->ResultText() + "»");
}

Routine ZelkW5J70CanliTest::ClaimAll()
{
    // Five remain: tier 5 of the free path and tiers 1, 2, 4 and 5 of the pass, as ClaimOne() took
    // tier 3. One request goes out for each, so the number of claims must rise by 5.
    const int32_t before = Claims(), open = Module().Claimable();
    _win->ClickClaimAll();
    // BulkActive() is asked as well, so a moment between two requests with nothing pending does
    // not end the wait early.
    co_await WaitFor([] { return !Module().BulkActive() && !Module().IsBusy(); }, 25, "toplu alım");
    co_await Seconds(1);
    Check(
        open == 5 && Claims() == before + open && Module().Claimable() == 0,
        Format("«Tümünü al»: {0} istek (ücretsiz 5 + PLAT 1, 2, 4, 5), alınabilir {1}", Claims() - before, Module().Claimable()));
    co_await Shot("tumunu_al");
}

Routine ZelkW5J70CanliTest::Perks()
{
    _win->ShowTab(_win->TabPlat);
    co_await Seconds(0.8);
    co_await Answered();
    const auto perks = _win->PlatPanel->Perks();
    // The depot's number comes from the server's answer, so the perk line is compared with that
    // and not with a fixed tab.
    const std::string depot = Format("DEPO{0}", Module().Plat->DepotTab);
    Check(std::ranges::all_of(perks, [](const std::string& perk) { return perk.ends_with("|açık"); })
              && std::ranges::any_of(
                  perks, [&](const std::string& perk) { return perk.starts_with("depo|") && Base::Contains(perk, depot); }),
          Format("{0} ayrıcalık açık; {1}", perks.size(), depot));
    co_await Shot("plat_sekme");
    // The season window has been open since WithoutPass(), so this closes it before Reroll() opens
    // the events window.
    _ui->Toggle();
    co_await Seconds(0.4);
}

// Swaps one daily task for another and shows that the remaining right to do so comes from the
// server unasked.
Routine ZelkW5J70CanliTest::Reroll()
{
    Chat(".gorevpano sifirla");
    co_await Seconds(2);
    // The reset changes the task board, so the pass data is asked for again to get the current
    // number of rerolls.
    Module().RequestPlat();
    co_await Answered();
    const auto daily = Tasks().Tasks(TalvorTaskPeriod::Daily);
    const auto task = std::ranges::find(daily, TalvorTaskState::InProgress, &TalvorTaskInfo::State);
    // The checks need a daily task in progress and exactly one reroll, as they expect 0
    // afterwards. Without these the part ends with a failure, and Steps() goes on to the next.
    if (task == daily.end() || Module().Plat->RerollsLeft != 1)
        co_return Fail(Format("yenilenecek görev yok (kalan {0})", Module().Plat->RerollsLeft));
    // Copied now, because the check after the reroll looks for this number and must not find it.
    const uint16_t id = task->Id;
    const auto center = UI::ZelkW5TalvorUi::Instance->Center;
    UI::ZelkW5TalvorUi::Instance->OpenCenter(center->TabTasks);
    co_await Seconds(0.8);
    Check(center->TasksPanel->Row(id)->RerollShown(), Format("«Yenile» günlük görev {0} satırında", id));
    co_await Shot("yenile_once");
    const int32_t rerolls = SeasonStage::Sent(Tasks(), TalvorTasksOp::Reroll),
                  asked = SeasonStage::Sent(Module(), TalvorSeasonOp::Plat);
    const int32_t pushes = Module().PlatPushes, fallbacks = _plat->RerollFallbacks;
    _plat->Reroll(id);
    co_await Frames(1);
    // The request may go out only after the question is answered: AnswerPending must find one
    // waiting, and one request must follow.
    Check(UI::ZelkMsgBallUi::AnswerPending(true) && SeasonStage::Sent(Tasks(), TalvorTasksOp::Reroll) == rerolls + 1,
          "onay → tek 19912 {3}");
    co_await WaitFor([] { return !Tasks().RerollBusy() && Module().Plat->RerollsLeft == 0; }, 10,
                     "14930: görev değişti, hak bitti");
    // Outlasts the interface's own waiting time by 1.5 seconds, so a fallback request would have
    // been sent and counted by now.
    co_await Seconds(_plat->RerollPushWait + 1.5f);
    Check(!Tasks().Task(id), Format("görev {0} değişti", id));
    // A push must have come in, while the fallbacks and the client's own pass requests stay at
    // their earlier numbers.
    Check(Module().PlatPushes > pushes && _plat->RerollFallbacks == fallbacks
              && SeasonStage::Sent(Module(), TalvorSeasonOp::Plat) == asked,
          "kalan hak sunucu itmesiyle geldi; istemci sormadı");
    Check(std::ranges::none_of(center->TasksPanel->Rows(), [](const auto& row) { return row->RerollShown(); }),
          "hak bitti → «Yenile» yok");
    co_await Shot("yenile_sonra");
}

// Claims today's calendar gift with two clicks in one frame, of which one may be sent. The second
// byte of the request tells the kind: 0 for the free gift, 1 for the pass's.
Routine ZelkW5J70CanliTest::ClaimToday(bool plat)
{
    const int32_t before = SeasonStage::Sent(Tasks(), TalvorTasksOp::LoginClaim);
    const auto panel = UI::ZelkW5TalvorUi::Instance->Center->LoginPanel;
    panel->ClickClaim();
    panel->ClickClaim();
    Check(SeasonStage::Sent(Tasks(), TalvorTasksOp::LoginClaim) == before + 1 && Tasks().Sent.back().Data.at(1) == char(plat),
          Format("takvim: iki tık → tek 19912 {{5}} plat {0}", int32_t(plat)));
    co_await WaitFor([] { return !Tasks().LoginClaiming(); }, 8, "14932");
    co_await Seconds(0.8);
}

Routine ZelkW5J70CanliTest::Calendar()
{
    const auto center = UI::ZelkW5TalvorUi::Instance->Center;
    center->ShowTab(center->TabLogin);
    co_await Seconds(0.8);
    // The same button serves both gifts, so the order is fixed: the free one goes first, and the
    // next click must ask for the pass's.
    co_await ClaimToday(false);
    co_await ClaimToday(true);
    const auto& result = Tasks().LoginResult;
    // The result is tested for presence before it is read; the tick is looked for on the cell of
    // the calendar's current day.
    Check(result && result->Result == TalvorLoginResult::Ok && center->LoginPanel->Cell(Tasks().Cal->Today)->PlatTickShown(),
          "14932, PLAT ✓");
    co_await Shot("takvim_plat");
    center->Win->Close();
    co_await Seconds(0.4);
}

Routine ZelkW5J70CanliTest::TakenAway()
{
    const auto told = ptrdiff_t(_plat->Shown.size());
    Pass("al");
    co_await WaitFor([] { return !Module().PlatActive(); }, 10, "PLAT alındı");
    co_await Seconds(1.5);
    // The window was closed in Perks(), so it is opened again to read the curtain and the tier
    // states.
    _ui->Open(_win->TabCard);
    co_await Seconds(0.8);
    co_await Answered();
    _lane->ScrollToTier(5);
    co_await Frames(2);
    const std::vector<std::string> since(_plat->Shown.begin() + told, _plat->Shown.end());
    // The phase must be Ended, which keeps a pass that was taken away apart from a player who has
    // none.
    Check(Module().PlatPhase() == Talvor::TalvorPlatPhase::Ended && !_plat->SelfChipShown()
              && SeasonStage::Has(since, UI::TalvorPlatTexts::T("N_TAKEN")) && _lane->CurtainShown(),
          "«" + Base::Join(since, " | ") + "», çip yok, perde «" + _lane->CurtainText() + "»");
    // Claimed in ClaimOne() while the pass was active; losing the pass must not turn the tier back
    // to locked.
    Check(Module().TierState(3, Path) == State::Claimed, "alınan PLAT kademeleri ✓ kalır");
    co_await CheckCollection(false);
    Check(_plat->DepotTip() == UI::TalvorPlatTexts::T("DEPO_ENDED", 2), "DEPO2 bitiş bilgisi: «" + _plat->DepotTip() + "»");
    co_await ShotWithNotices("plat_alindi");
    Pass("durum");
    co_await Seconds(1.5);
}

}
