/*
 * Drives the season card UI offline through the whole life of a pass: unavailable, not owned,
 * trial, given, claimed from, ending, ended and the claim period after the season. Steps builds
 * the stage and its modules, then awaits the phases in a fixed order, and each phase starts from
 * what the previous one left behind. The claimed masks, the experience and the stage clock are the
 * shared state; Card and PassOf turn them into server messages. A phase injects such a message,
 * lets frames pass, then compares the UI and the list of sent requests with what it expects.
 */
#include "SelfTests/Season/ZelkW5J70Test.h"

#include "Features/Season/TalvorCollectionData.h"
#include "Features/Season/TalvorSeasonData.h"
#include "Protocol/Game/Season/TalvorMessages.h"
#include "SelfTests/Judges.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/Season/ZelkW5TalvorCollectionUi.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using SeasonCards::Tiers;
using Talvor::TalvorPlatPhase;
using UI::ZelkW5Ui::Up;
namespace CardTexts = UI::TalvorSeasonTexts;

namespace {

// Used for the scenario's world as well as for the stage's player in Steps, so that both describe
// the same character.
constexpr uint32_t PlayerCrid = 2129424385, PlayerGid = 900701;
constexpr const char* PlayerName = "Çağrıbeyi";
// The path is the first data byte of a claim and the high byte of the code in its reply.
constexpr uint8_t FreePath = TalvorCardPath::Free, PaidPath = TalvorCardPath::Plat;
constexpr int64_t Hour = 3600;

// Registers the scenario through a namespace-scope object, with the world and the report settings
// it runs under.
const Scenario::Entry<ZelkW5J70Test> w5J70Test({.Switch = "-zelkW5J70Test",
                                                .Tag = "[W5-J70]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Place = {454, 763},
                                                          .Name = PlayerName,
                                                          .Level = 42,
                                                          .Crid = PlayerCrid,
                                                          .GlobalId = PlayerGid,
                                                          .CameraDistance = 9,
                                                          .Detail = "çevrimdışı J70 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j70_",
                                                .Folder = "j70_ekran",
                                                .CountsGlyphs = true});

// A perk row is a string of parts divided by bars, with its key first and its state last. Rows
// ending in the open state are counted: 0 without a pass, 7 in the trial, 9 with the full pass.
int32_t OpenOf(const std::vector<std::string>& perks)
{
    return int32_t(std::ranges::count_if(perks, [](const std::string& perk) { return perk.ends_with("|açık"); }));
}

}

// Passes when no text in the window is reported as faulty; otherwise the message names the texts
// concerned.
void ZelkW5J70Test::CheckTexts(const Ref<UI::Box>& window)
{
    const auto cut = Judges::TextsIn(*window).Faults;
    Check(cut.empty(), "kesik metin yok" + Judges::Named(cut));
}

// Builds the pass message from the few values a phase cares about. Without a pass the times and
// the depot tab are 0, but the percentages, frame and badge stay filled, because the panel shows
// them as a preview.
TalvorPlatInfo ZelkW5J70Test::PassOf(const Pass& pass) const
{
    TalvorPlatInfo info{.Has = pass.Has, .Trial = pass.Trial, .SeasonId = SeasonCards::Season};
    // Measured on the module's clock, which the phases move forward, so a held pass began a minute
    // ago whenever it is sent.
    info.FromUnix = pass.Has ? _module->Now() - 60 : 0;
    info.UntilUnix = pass.Has ? pass.Until : 0;
    info.ExpPercent = info.MoneyPercent = 10;
    info.DungeonExtra = 1;
    info.DepotTab = pass.Has ? 2 : 0;
    info.TeleportDiscount = 50;
    info.RerollsLeft = pass.Rerolls;
    info.Frame = 4;
    info.Badge = 10;
    // Unless a phase sets it, the card's pass path opens for a full pass but not for a trial.
    // AfterSeason sets it to open the path although no pass is held.
    info.CardPlat = pass.OpensCard.value_or(pass.Has && !pass.Trial);
    return info;
}

// Reads the experience and both claimed masks at the time of the call, so a phase must update
// those members before it builds a reply.
TalvorSeasonInfo ZelkW5J70Test::Card(bool hasPass) const
{
    return SeasonCards::Card({.Xp = _xp, .FreeClaimed = _free, .PlatClaimed = _paid, .TodayXp = 1600, .Plat = hasPass}, true);
}

// Sends the pass with request id 0, as news from the server and not as an answer. The message goes
// in during the call itself; the returned routine just waits one frame for the UI.
Routine ZelkW5J70Test::Push(const Pass& pass)
{
    _module->Inject(TalvorSeasonMessages::Plat(0, 0, PassOf(pass)));
    return Frames(1);
}

// Answers the latest pass request by repeating its id, unlike Push.
void ZelkW5J70Test::AnswerPass(const Pass& pass) const
{
    _module->Inject(TalvorSeasonMessages::Plat(0, SeasonStage::LastId(*_module, TalvorSeasonOp::Plat), PassOf(pass)));
}

// Settles whatever the UI has asked for by itself, such as after opening a window or switching
// tabs. It does nothing when no request is open, so phases can call it freely. The pass it sends
// is a plain one, without trial or a special end time.
void ZelkW5J70Test::AnswerIfAsked(bool hasPass) const
{
    if (_module->Loading())
        _module->Inject(TalvorSeasonMessages::Info(0, SeasonStage::LastId(*_module, TalvorSeasonOp::Info), 0, Card(hasPass)));
    if (_module->PlatLoading())
        AnswerPass({.Has = hasPass});
}

// Counts the claims sent so far on one path, told apart by the first data byte.
int32_t ZelkW5J70Test::Claims(uint8_t path) const
{
    return int32_t(std::ranges::count_if(_module->Sent, [path](const auto& request) {
        return request.Op == TalvorSeasonOp::Claim && uint8_t(request.Data.at(0)) == path;
    }));
}

// Looks for a notice by its fixed beginning. The text is cut at the first colon, so details behind
// it, such as a remaining time, don't matter; a text without a colon is compared whole.
bool ZelkW5J70Test::Told(std::string_view key) const
{
    const std::string text = UI::TalvorPlatTexts::T(key, "");
    return SeasonStage::HasStart(_plat->Shown, text.substr(0, text.find(':')));
}

Routine ZelkW5J70Test::Steps()
{
    // The UI singletons appear during start-up, so their pointers can be read after this wait.
    co_await Await(
        [] {
            return UI::ZelkW5TalvorSeasonUi::Instance && UI::ZelkW5TalvorPlatUi::Instance
                   && UI::ZelkW5TalvorCollectionUi::Instance && UI::ZelkW5TalvorUi::Instance;
        },
        8);
    co_await Seconds(1);
    _ui = UI::ZelkW5TalvorSeasonUi::Instance;
    _plat = UI::ZelkW5TalvorPlatUi::Instance;
    _win = _ui ? _ui->Win : nullptr;
    _panel = _win ? _win->PlatPanel : nullptr;
    Check(_panel && _plat && _plat->SelfChip, "J70 arayüzü kuruldu (PLAT sekmesi, PLAT yolu, HUD PLAT çipi; kapalıyken gizli)");
    // The phases use these pointers without testing them again, so the run ends here if the UI is
    // not there.
    if (!_panel || !_plat)
        co_return;
    _lane = _win->Lane;
    // Free tier 5 counts as claimed from the start, which leaves free tier 10 as the one open
    // reward in NoPass.
    _free = Tiers({5});
    // The depot state kept for this player id is dropped now and again at the end, so that one run
    // does not influence the next.
    _plat->ForgetDepot(PlayerGid);
    undo.Later([] { UI::ZelkW5TalvorPlatUi::ForgetDepot(PlayerGid); });
    // The modules have to be in place before any phase runs, since the helpers above reach them
    // through these pointers.
    _season =
        std::make_unique<SeasonStage>(*this, SeasonStage::Player{.GlobalId = PlayerGid, .Name = PlayerName, .Crid = PlayerCrid});
    _module = &_season->Put<Talvor::ZelkTalvorSeason>();
    _tasks = &_season->Put<Talvor::ZelkTalvorTasks>();
    _collection = &_season->Put<Talvor::ZelkTalvorCollection>();
    _events = &_season->Put<Talvor::ZelkTalvorEvents>();
    // The module takes its time from the stage, so Wait can move it over hours or days without
    // real waiting.
    _module->NowUnix = _season->UnixFrom(SeasonCards::Now);
    // Started without being awaited, so the stage keeps ticking beside the phases.
    Run(_season->KeepTicking());
    // The order matters. The masks grow from ClaimOne to ClaimAll, the steps from OwnersTab to the
    // first Depot need the active pass, and the second Depot needs the ended one.
    co_await Off();
    co_await NoPass();
    co_await Trial();
    co_await Given();
    co_await ClaimOne();
    co_await ClaimAll();
    co_await OwnersTab();
    co_await OnOthers();
    co_await Collection();
    co_await Calendar();
    co_await Reroll();
    co_await Depot(/*ended*/ false);
    co_await Ending();
    co_await Depot(/*ended*/ true);
    co_await AfterSeason();
}

// The server has no pass to offer, and the card must look and behave as it does without one.
Routine ZelkW5J70Test::Off()
{
    _module->RequestInfo();
    _module->Inject(TalvorSeasonMessages::Info(0, _module->LastRequestId(), 0, Card(false)));
    // The module asks for the pass by itself once the card has arrived; this step makes no such
    // request.
    Check(Asked(TalvorSeasonOp::Plat) == 1, "ilk 14960'tan sonra 19915 {3} bir kez soruldu");
    _module->Inject(TalvorSeasonMessages::Bare(TalvorCmd::ZELK_STOC_PLAT, TalvorSeasonResult::Unavailable,
                                               SeasonStage::LastId(*_module, TalvorSeasonOp::Plat)));
    co_await Frames(2);
    _ui->Open(_win->TabCard);
    co_await Seconds(0.7);
    AnswerIfAsked(false);
    co_await Frames(2);
    _lane->ScrollToTier(12);
    co_await Frames(1);
    Check(!_module->PlatStage() && !_win->PlatMode && !_win->TabShown(_win->TabPlat) && !_win->PillShown() && !_lane->PlatRow()
              && std::abs(_win->BannerHeight() - _win->BannerH) < 0.5f,
          Format("PLAT kapalı: kart aynen (tek satır, şerit {0}, PLAT sekmesi / hapı yok)", _win->BannerHeight()));
    Check(!_plat->SelfChipShown() && !Talvor::TalvorCollectionData::PlatVisible,
          "HUD PLAT çipi yok, koleksiyonun PLAT parçaları gizli");
    // Opening the window must not repeat the question after an Unavailable answer, so the count
    // stays at 1.
    Check(Claims(PaidPath) == 0 && Asked(TalvorSeasonOp::Plat) == 1, "PLAT yolu istenmez, yeniden sorulmaz");
    co_await Shot("00_kapali");
    _win->Win->Close();
    co_await Seconds(0.3);
    co_await Guide(false, "00b_rehber_kapali");
}

// The feature is available but the player holds no pass: the second row appears behind its curtain
// and the tab shows a preview.
Routine ZelkW5J70Test::NoPass()
{
    _ui->Open(_win->TabCard);
    co_await Seconds(0.4);
    // Asked for by hand, because the module does not ask again on its own after Unavailable, as
    // Off has just checked.
    _module->RequestPlat();
    AnswerPass({});
    co_await Frames(3);
    Check(_module->PlatStage() && _win->PlatMode && _win->TabShown(_win->TabPlat) && _lane->PlatRow()
              && std::abs(_win->BannerHeight() - _win->PBannerH) < 0.5f,
          Format("PLAT açık: iki satır, şerit {0}, PLAT sekmesi", _win->BannerHeight()));
    _lane->ScrollToTier(12);
    co_await Frames(2);
    Check(_lane->CurtainShown()
              && _lane->CurtainText() == Up(UI::TalvorPlatTexts::T("CURTAIN")) + "|" + UI::TalvorPlatTexts::T("CURTAIN_BODY"),
          "PLAT satırında kilit perdesi: «" + _lane->CurtainText() + "»");
    Check(_win->PillShown() && SeasonStage::Reads(_win->PillText(), UI::TalvorPlatTexts::T("PILL_NONE")),
          "hap «" + _win->PillText() + "» (teklif / fiyat yok)");
    // Two different kinds of locked: tier 7 is reached and lacks just the pass, while tier 13 has
    // not been reached at all.
    Check(Paid(7)->State == State::PlatLocked && Paid(13)->State == State::Locked && !Paid(7)->ButtonShown(),
          "PLAT 7: ulaşıldı ama PLAT yok (kilitli, «Al» yok); 13 ulaşılmadı");
    // With tier 5 claimed and tier 10 open, the counter is 1. Rewards on the locked path must not
    // be added to it.
    Check(Free(10)->State == State::Claimable && Free(5)->State == State::Claimed && _module->Claimable() == 1,
          Format("ücretsiz yol değişmedi (10 alınabilir, sayaç {0})", _module->Claimable()));
    Check(_win->PlatCountText() == CardTexts::T("FREE_COUNT", 0, 50), "PLAT sayacı «" + _win->PlatCountText() + "»");
    CheckTexts(_win->Win->Rect());
    co_await Shot("01_yok_kart");

    _win->ShowTab(_win->TabPlat);
    co_await Frames(3);
    // Showing the tab may send a new request; it is answered before the texts are read.
    AnswerIfAsked(false);
    co_await Frames(2);
    Check(_panel->CaptionText() == Up(UI::TalvorPlatTexts::T("CAP_PREVIEW"))
              && _panel->HeadText() == UI::TalvorPlatTexts::T("ST_NONE")
              && _panel->DetailText() == UI::TalvorPlatTexts::T("ST_ACCOUNT_NONE"),
          "PLAT yok: «" + _panel->CaptionText() + "» «" + _panel->HeadText() + "»");
    Check(_panel->FrameShown() && _panel->FrameAnimated() && _panel->BadgeShown() && _panel->ChipShown()
              && _panel->NameText() == PlayerName,
          "önizleme: hareketli PLAT çerçevesi + rozet + ad + PLAT çipi");
    const auto perks = _panel->Perks();
    // The 10 and 50 come from PassOf, so a change there has to be repeated here. The checks on
    // rows 0 and 4 also fix the order of the list.
    Check(perks.size() == 9 && OpenOf(perks) == 0 && perks[0].starts_with("hiz|" + UI::TalvorPlatTexts::T("PERK_HIZ", 10))
              && perks[4].starts_with("isinlanma|" + UI::TalvorPlatTexts::T("PERK_ISINLANMA", 50)),
          "9 ayrıcalık (değerler 14963'ten), hepsi kilitli: " + perks[0]);
    Check(SeasonStage::Plain(_panel->FairText())
              == SeasonStage::Plain(UI::TalvorPlatTexts::T("FAIR") + "|" + UI::TalvorPlatTexts::T("FAIR_CAP")),
          "adil oyun notu: «" + _panel->FairText() + "»");
    Check(SeasonStage::Plain(_panel->HowText()) == "PLAT şu an test sürecinde yönetici tarafından verilir; satış yakında.",
          "tek «nasıl alınır» satırı: «" + _panel->HowText() + "»");
    CheckTexts(_win->Win->Rect());
    co_await Shot("02_yok_sekme");
}

// Covers a one-hour trial from its arrival to its expiry. A trial opens the perks but gives no
// rewards.
Routine ZelkW5J70Test::Trial()
{
    co_await Push({.Has = true, .Trial = true, .Until = _module->Now() + Hour});
    // Answered directly, since AnswerIfAsked could also send a full pass over the trial. The card
    // says it has the pass while the trial's CardPlat is false, and tier 7 must still stay locked.
    if (_module->Loading())
        _module->Inject(TalvorSeasonMessages::Info(0, SeasonStage::LastId(*_module, TalvorSeasonOp::Info), 0, Card(true)));
    co_await Frames(2);
    Check(_module->PlatTrial() && _panel->HeadText() == UI::TalvorPlatTexts::T("ST_TRIAL", Left()),
          "deneme: «" + _panel->HeadText() + "»");
    const auto perks = _panel->Perks();
    const auto perk = [&](std::string_view key) {
        return *std::ranges::find_if(perks, [&](const std::string& each) { return each.starts_with(key); });
    };
    // Nine perks less two: the reward path of the card and the login reward stay closed, which
    // leaves 7.
    Check(OpenOf(perks) == 7 && Base::Contains(perk("yol|"), UI::TalvorPlatTexts::T("PERK_TRIAL_NO"))
              && perk("giris|").ends_with("|kilitli"),
          "denemede 7 ayrıcalık açık; kart yolu + giriş ödülü kapalı (deneme ödül vermez)");
    CheckTexts(_win->Win->Rect());
    keepFloating = true;
    co_await Shot("02b_deneme_sekme");
    _win->ShowTab(_win->TabCard);
    co_await Frames(2);
    _lane->ScrollToTier(7);
    co_await Frames(2);
    Check(_lane->CurtainShown() && _lane->CurtainText().starts_with(Up(UI::TalvorPlatTexts::T("CURTAIN_TRIAL")))
              && Paid(7)->State == State::PlatLocked && _module->ClaimablePlat() == 0,
          "deneme: PLAT yolu perdeli «" + _lane->CurtainText() + "», alınamaz");
    Check(_plat->SelfChipShown() && Told("N_TRIAL")
              && SeasonStage::Reads(_win->PillText(), UI::TalvorPlatTexts::T("PILL_TRIAL", Left())),
          "deneme: HUD çipi + «Deneme PLAT'ı açıldı», hap «" + _win->PillText() + "»");
    co_await Shot("02c_deneme_kart");
    keepFloating = false;

    // The clock goes one second past the end before the empty pass arrives. The loss must then
    // read as an expired trial, without the notice that the pass was taken back.
    _season->Wait(Hour + 1);
    co_await Frames(1);
    co_await Push({});
    AnswerIfAsked(false);
    co_await Frames(2);
    Check(_module->PlatPhase() == TalvorPlatPhase::Ended && _module->PlatEndedTrial
              && _lane->CurtainText().starts_with(Up(UI::TalvorPlatTexts::T("CURTAIN_TRIAL_ENDED")))
              && !SeasonStage::Has(_plat->Shown, UI::TalvorPlatTexts::T("N_TAKEN")),
          "deneme bitti: «" + _lane->CurtainText() + "» (geri alındı denmez)");
}

// A full pass arrives unasked and opens the tiers already reached.
Routine ZelkW5J70Test::Given()
{
    // Read before the push, so that exactly one new card request can be shown to follow from it.
    const int32_t before = Asked(TalvorSeasonOp::Info);
    co_await Push({.Has = true});
    Check(Asked(TalvorSeasonOp::Info) == before + 1, "PLAT itmesi → 14960 yeniden soruldu (kartın PLAT bayrağı)");
    AnswerIfAsked(true);
    co_await Frames(2);
    _lane->ScrollToTier(7);
    co_await Frames(2);
    Check(_module->PlatActive() && _plat->SelfChipShown(), "HUD oyuncu plakasında PLAT çipi");
    Check(Told("N_GIVEN"), "bildirim: «" + (_plat->Shown.empty() ? "" : _plat->Shown.back()) + "»");
    Check(SeasonStage::Reads(_win->PillText(), UI::TalvorPlatTexts::T("PILL_ACTIVE", Left())) && !_lane->CurtainShown(),
          "hap «" + _win->PillText() + "», perde kalktı");
    int claimable = 0;
    for (int tier = 1; tier <= 12; tier++)
        claimable += Paid(tier)->State == State::Claimable;
    Check(claimable == 12 && Paid(7)->ButtonOn() && Paid(13)->State == State::Locked,
          Format("geriye dönük: PLAT 1–12 alınabilir ({0})", claimable));
    // 12 tiers on the pass path plus free tier 10 make 13; free tier 5 was claimed earlier.
    Check(_module->Claimable() == 13 && _ui->RadarDot && _ui->RadarDot->Count == 13 && _win->ClaimAllOn()
              && SeasonStage::Reads(_win->ClaimAllText(), CardTexts::T("CLAIM_ALL_N", 13)),
          Format("nokta / «Tümünü al» iki yolu sayar ({0}, «{1}»)", _module->Claimable(), _win->ClaimAllText()));
    CheckTexts(_win->Win->Rect());
    co_await ShotWithNotices("03_verildi");
}

// Claims a single tier, with extra clicks that must not send anything more.
Routine ZelkW5J70Test::ClaimOne()
{
    const int32_t before = Claims(PaidPath);
    // All three clicks come before the next frame. The first sends path 2 and tier 7; the repeat
    // and the click on tier 8 must be ignored while that claim is open.
    Paid(7)->Click();
    Paid(7)->Click();
    Paid(8)->Click();
    co_await Frames(2);
    Check(Claims(PaidPath) == before + 1 && _module->Sent.back().Data == "\x02\x07", "üç tık → tek 19915 {2} {2, 7}");
    Check(SeasonStage::Reads(Paid(7)->StateText(), CardTexts::T("WAIT")) && !_win->ClaimAllOn(), "«BEKLE…», Tümünü al pasif");
    // The mask is set before the reply is built, because Card reads it.
    _paid = Tiers({7});
    // The code holds the path in the high byte and the tier in the low one: 2 * 256 + 7 = 519.
    _module->Inject(TalvorSeasonMessages::Info(0, _module->Sent.back().Id, PaidPath * 256 + 7, Card(true)));
    co_await Frames(2);
    Check(Paid(7)->State == State::Claimed && Paid(7)->TickShown() && _win->ResultText() == UI::TalvorPlatTexts::T("RES_OK", 7),
          "PLAT 7 ✓, «" + _win->ResultText() + "»");
    co_await Shot("04_plat_al");
}

// Plays the server for the claim-all button, which sends its claims one after another and waits
// for each reply.
Routine ZelkW5J70Test::ClaimAll()
{
    // Upper limit for the loop, above the 12 claims expected, so a module that stays busy cannot
    // hold up the run.
    constexpr int most = 20;
    const int32_t before = Asked(TalvorSeasonOp::Claim);
    _win->ClickClaimAll();
    int answered = 0;
    for (bool one = true; one && _module->IsBusy() && answered < most; co_await Frames(1)) {
        answered++;
        // In round n exactly n claims may have been sent since the click. A second claim sent
        // before the reply ends the loop with a failed check.
        one = Asked(TalvorSeasonOp::Claim) - before == answered;
        Check(one, Format("toplu: {0}. istek tek", answered));
        const auto& [op, id, data] = _module->Sent.back();
        // Path and tier are read from the request itself, so the reply fits whichever order the
        // module chooses, and the matching mask grows along with it.
        const uint8_t path = uint8_t(data.at(0)), tier = uint8_t(data.at(1));
        (path == FreePath ? _free : _paid) |= Tiers({tier});
        _module->Inject(TalvorSeasonMessages::Info(0, id, uint16_t(path * 256 + tier), Card(true)));
    }
    co_await Frames(2);
    // Free tier 10, pass tiers 1 to 6 and 8 to 12 make 1 + 6 + 5 = 12 claims. Tier 7 came from
    // ClaimOne, so the pass mask now covers 1 to 12.
    Check(answered == 12 && _module->Claimable() == 0 && _paid == Tiers(1, 12) && _free == Tiers({5, 10})
              && _win->ResultText() == CardTexts::T("RES_OK_ALL", 12),
          "12 ödül sırayla (ücretsiz 10 + PLAT 1–6, 8–12): «" + _win->ResultText() + "»");
    co_await Shot("05_tumunu_al");
}

// Shows the tab again with the pass active, where the preview texts must have given way to the
// owner's. The window is closed at the end because the guide is to open it again.
Routine ZelkW5J70Test::OwnersTab()
{
    _win->ShowTab(_win->TabPlat);
    co_await Frames(2);
    AnswerIfAsked(true);
    co_await Frames(2);
    Check(_panel->CaptionText() == Up(UI::TalvorPlatTexts::T("CAP_MINE"))
              && _panel->HeadText() == UI::TalvorPlatTexts::T("ST_ACTIVE", Left())
              && _panel->DetailText().starts_with(UI::TalvorPlatTexts::T("ST_END", UI::TalvorPlatTexts::Date(SeasonCards::End))),
          "PLAT aktif: «" + _panel->HeadText() + "» / «" + Short(_panel->DetailText()) + "»");
    const auto perks = _panel->Perks();
    // DEPO2 in the depot row follows from the DepotTab of 2 in PassOf.
    Check(OpenOf(perks) == 9 && _panel->FrameAnimated()
              && std::ranges::any_of(
                  perks, [](const std::string& perk) { return perk.starts_with("depo|") && Base::Contains(perk, "DEPO2"); }),
          "9 ayrıcalık «Açık» (DEPO2 14963'ten), çerçeve hareketli");
    CheckTexts(_win->Win->Rect());
    co_await Shot("06_sekme_aktif");
    _win->Win->Close();
    co_await Seconds(0.3);
    co_await Guide(true, "06b_rehber_plat");
}

// Lets a pass with its own end time run out, first checking the warning and then the expired
// state.
Routine ZelkW5J70Test::Ending()
{
    // 171000 s is 47 h 30 min, close enough to the end for the phase to be Ending.
    constexpr int64_t almostTwoDays = 171000;
    _ui->Open(_win->TabCard);
    co_await Seconds(0.6);
    // Done before the push, since a late answer would replace the short pass with the plain one.
    AnswerIfAsked(true);
    co_await Frames(1);
    co_await Push({.Has = true, .Until = _module->Now() + almostTwoDays});
    co_await Frames(2);
    Check(_module->PlatPhase() == TalvorPlatPhase::Ending
              && SeasonStage::Reads(_win->PillText(), UI::TalvorPlatTexts::T("PILL_ENDING", Left())),
          "bitiyor: «" + _win->PillText() + "»");
    Check(Told("N_ENDING"), "bildirim «PLAT bitiyor»");
    _lane->ScrollToTier(12);
    keepFloating = true;
    co_await Shot("11_bitiyor");

    // Moves the clock 1810 s past the end, then sends the empty pass, the same order as at the end
    // of the trial.
    _season->Wait(almostTwoDays + 1810);
    co_await Frames(1);
    co_await Push({});
    AnswerIfAsked(false);
    co_await Frames(3);
    // The bar behind the title makes the match cover the whole title, so a longer one with the
    // same beginning would fail.
    Check(_module->PlatPhase() == TalvorPlatPhase::Ended && _lane->CurtainShown()
              && _lane->CurtainText().starts_with(Up(UI::TalvorPlatTexts::T("CURTAIN_ENDED")) + "|")
              && SeasonStage::Reads(_win->PillText(), UI::TalvorPlatTexts::T("PILL_ENDED")),
          "süreli PLAT bitti: perde «" + _lane->CurtainText() + "», hap «" + _win->PillText() + "»");
    // Claimed tiers outlive the pass because Card still sends the same mask. As with the trial,
    // the notice must say that the pass ended, not that it was taken back.
    Check(Paid(7)->State == State::Claimed && !_plat->SelfChipShown()
              && SeasonStage::Has(_plat->Shown, UI::TalvorPlatTexts::T("N_ENDED"))
              && !SeasonStage::Has(_plat->Shown, UI::TalvorPlatTexts::T("N_TAKEN")),
          "alınan PLAT kademeleri ✓ kalır, çip gitti, «PLAT süren sona erdi» (geri alındı denmez)");
    co_await Shot("12_bitti");
    keepFloating = false;
    _win->Win->Close();
    co_await Seconds(0.3);
}

/// What was reached with the pass can still be claimed for a while.
Routine ZelkW5J70Test::AfterSeason()
{
    _ui->Open(_win->TabCard);
    co_await Seconds(0.5);
    // The wait is worked out from the current time, since earlier phases have moved the clock. It
    // lands one hour after the season's end.
    _season->Wait(double(SeasonCards::End + Hour - _module->Now()));
    co_await Frames(1);
    // Set before Card is called. It brings tiers 13 and 14 within reach and leaves 15 locked.
    _xp = 14500;
    TalvorSeasonInfo card = Card(false);
    card.State = TalvorSeasonState::Ended;
    // Three days after the end, and the clock stands one hour after it, so 71 hours remain for
    // claiming.
    card.ClaimUntilUnix = SeasonCards::End + 3 * 24 * Hour;
    _module->Inject(TalvorSeasonMessages::Info(0, 0, 0, card));
    // No pass is held, but CardPlat is true, so the reached tiers can be claimed and no curtain
    // appears.
    co_await Push({.OpensCard = true});
    co_await Frames(2);
    _lane->ScrollToTier(13);
    co_await Frames(2);
    Check(!_lane->CurtainShown() && Paid(13)->State == State::Claimable && Paid(14)->ButtonOn()
              && Paid(15)->State == State::Locked,
          "alma süresi: perde yok, ulaşılmış PLAT 13–14 «Al», 15 ulaşılmadı");
    co_await ShotWithNotices("12c_alma_suresi");
    // The same message as in Off, but with id 0, so it arrives unasked while the window is open.
    // The layout must fall back to the single row at once.
    _module->Inject(TalvorSeasonMessages::Bare(TalvorCmd::ZELK_STOC_PLAT, TalvorSeasonResult::Unavailable, 0));
    co_await Frames(3);
    Check(!_win->PlatMode && !_win->TabShown(_win->TabPlat) && !_lane->PlatRow() && !_win->PillShown()
              && !Talvor::TalvorCollectionData::PlatVisible,
          "14963 {1} → PLAT'sız düzene döndü");
    co_await Shot("13_kapandi");
}

}
