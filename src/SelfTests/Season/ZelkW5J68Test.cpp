/*
 * Registers the season card scenario and plays a season from the switched-off feature to a filled
 * card. The test reads the season module's requests from its list of sent messages, injects
 * answers with the matching id, waits some frames and compares the texts, cells and dots on screen
 * with the season data. Steps sets up the shared pointers and then runs the routines in a fixed
 * order, since they continue from the card, window and tab left behind by earlier ones. The
 * expected values rest on 1000 points per tier and a reward at every fifth tier up to 50.
 */
#include "SelfTests/Season/ZelkW5J68Test.h"

#include "Features/Season/TalvorSeasonData.h"
#include "Protocol/Game/Season/TalvorMessages.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/ZelkW5SeasonCard.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::SelfTests {

using UI::ZelkW5HudRadar;
using namespace Protocol::Game;
using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using SeasonCards::Tiers;
using Talvor::TalvorSeasonData::Reward;

namespace {

// The id serves the world's character, the stage's player and the reward message in Claim. PageOf
// repeats the number for the player's own row, so all of them have to change together.
constexpr uint32_t RankedGid = 900541;

// A constant at namespace scope, so it is constructed during static initialisation and nothing
// here has to call it. Name, level and id must match the Player handed to SeasonStage in Steps.
const Scenario::Entry<ZelkW5J68Test> w5J68Test({.Switch = "-zelkW5J68Test",
                                                .Tag = "[W5-J68]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Place = {454, 763},
                                                          .Name = "Gülşığın",
                                                          .Level = 40,
                                                          .Crid = 2129422337,
                                                          .GlobalId = RankedGid,
                                                          .CameraDistance = 18,
                                                          .Detail = "çevrimdışı J68 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j68_",
                                                .Folder = "j68_ekran",
                                                .CountsGlyphs = true});

}

void ZelkW5J68Test::CheckTexts(const Ref<UI::Box>& window)
{
    const auto cut = Judges::TextsIn(*window).Faults;
    Check(cut.empty(), "kesik metin yok" + Judges::Named(cut));
}

// Injects a card whether or not the module asked for one; with a request id it serves as the
// answer to that request. For a claim, arg holds the path in the high byte and the tier in the low
// byte.
Routine ZelkW5J68Test::Put(const Card& card, uint16_t req, uint16_t arg)
{
    _module->Inject(TalvorSeasonMessages::Info(0, req, arg, card));
    return Frames(2);
}

// Opening a window or a tab may or may not lead to a request, so callers can use this without
// knowing. It takes the id of the latest Info message and waits for no frame; the caller does
// that.
void ZelkW5J68Test::AnswerIfAsked(const Card& card)
{
    if (_module->Loading())
        _module->Inject(TalvorSeasonMessages::Info(0, SeasonStage::LastId(*_module, TalvorSeasonOp::Info), 0, card));
}

// What a and b hold depends on kind: state and season for State, ranking list and rank for
// EndReward; for Xp, b is the tier reached and value the total points.
void ZelkW5J68Test::Progress(uint16_t kind, uint16_t a, uint16_t b, uint32_t value) const
{
    _module->Inject(TalvorSeasonMessages::Progress(kind, a, b, value));
}

Routine ZelkW5J68Test::Steps()
{
    // The wait has a limit, so the interface may still be missing afterwards; that is why the
    // pointers are tested and the routine ends early when there is no window.
    co_await Await([] { return UI::ZelkW5TalvorSeasonUi::Instance && UI::HudPlaces::Instance; }, 8);
    co_await Seconds(1);
    _ui = UI::ZelkW5TalvorSeasonUi::Instance;
    _win = _ui ? _ui->Win : nullptr;
    Check(_win && _ui->Card && ZelkW5HudRadar::Instance->RadarButtonRect("Sezon"),
          "J68 arayüzü kuruldu (Sezon Kartı penceresi, kart, radar «Sezon» düğmesi gizli)");
    if (!_win)
        co_return;
    _lane = _win->Lane;
    _season = std::make_unique<SeasonStage>(*this, SeasonStage::Player{.GlobalId = RankedGid, .Name = "Gülşığın", .Level = 40});
    _module = &_season->Put<Talvor::ZelkTalvorSeason>();
    _tasks = &_season->Put<Talvor::ZelkTalvorTasks>();
    // Ties the module's clock to the stage and starts it at SeasonCards::Now, so Wait can jump
    // seconds or days ahead without real waiting.
    _module->NowUnix = _season->UnixFrom(SeasonCards::Now);
    // Started without being awaited, so ticking goes on beside the steps; awaiting it would hold
    // them up.
    Run(_season->KeepTicking());
    // The order matters: Claim takes the tier 10 that Lane leaves claimable, Sources reads the
    // day's points from the card that TierUp answers with, and NoAnswer needs a ranking page that
    // Ranks loaded.
    co_await Off();
    co_await NoSeason();
    co_await Begins();
    co_await Lane();
    co_await Claim();
    co_await ClaimAll();
    co_await TierUp();
    co_await Sources();
    co_await Ranks();
    co_await OtherLists();
    co_await NoAnswer();
    co_await RankWindow();
    co_await Ending();
    co_await Recovery();
}

Routine ZelkW5J68Test::Off()
{
    const auto hud = ZelkW5HudRadar::Instance;
    // The request must come before the answer, since LastRequestId is read for the injected
    // message.
    _module->RequestInfo();
    _module->Inject(
        TalvorSeasonMessages::Bare(TalvorCmd::ZELK_STOC_SEASON, TalvorSeasonResult::Unavailable, _module->LastRequestId()));
    co_await Frames(2);
    Check(!_module->Enabled() && !_ui->Visible && !hud->RadarButtonRect("Sezon")->MyNode().Active()
              && hud->RadarButtonCount() == 7,
          Format("14960 {{1}} → radar «Sezon» yok, yay 7 düğme ({0})", hud->RadarButtonCount()));
    _ui->Toggle();
    co_await Seconds(0.3);
    Check(!_win->IsShown(), "kapalı: Sezon Kartı açılmaz (U / radar)");
    Check(!UI::ZelkW5RankUi::Instance->SeasonTabShown(), "sıralama penceresinde «Sezon» sekmesi yok");
    co_await Shot("00_kapali");
}

Routine ZelkW5J68Test::NoSeason()
{
    const auto hud = ZelkW5HudRadar::Instance;
    // A default card means that the feature is on but no season runs: the radar button appears,
    // while the window shows a notice in place of the lane.
    const TalvorSeasonInfo none;
    _module->RequestInfo();
    co_await Put(none, _module->LastRequestId());
    Check(_module->Enabled() && _ui->Visible && hud->RadarButtonRect("Sezon")->MyNode().Active() && hud->RadarButtonCount() == 8,
          Format("14960 {{0}} → radar «Sezon» göründü, yay 8 düğme ({0})", hud->RadarButtonCount()));
    const auto season = hud->RadarButtonRect("Sezon"), guide = hud->RadarButtonRect("Rehber");
    const auto sprite = [](const Ref<UI::Box>& button) { return button->MyNode().Find<UI::Image>()->Sprite(); };
    const auto iconNode = season->MyNode().FindChild("Simge");
    const auto icon = iconNode ? iconNode->Find<UI::Image>() : nullptr;
    // The season button is measured against the guide button, not against fixed values: same size
    // within 0.01 and the very same sprite.
    Check(guide && (season->Size() - guide->Size()).Length() < 0.01f && sprite(season) && sprite(season) == sprite(guide) && icon
              && icon->Sprite() && icon->Sprite()->Name.ends_with("ikon_sezon_radar")
              && icon->Color() == UI::ZelkW5Theme::Current().goldHi,
          "radar «Sezon» yay biçiminde: «?» gibi yuvarlak, simge tek renk");
    co_await Hands::Click(season);
    co_await Seconds(0.7);
    AnswerIfAsked(none);
    co_await Frames(2);
    Check(_win->IsShown() && SeasonStage::Reads(_win->BoxTitle(), UI::TalvorSeasonTexts::T("NONE_TITLE")) && !_win->LaneShown()
              && !_win->ClaimAllShown(),
          "sezon yok: «" + _win->BoxTitle() + "», yol yok");
    Check(_win->TabShown(0) && _win->TabShown(1) && _win->TabShown(2) && !_win->TabShown(3),
          "sekmeler Kart · Görevler · Sıralama (PLAT kapalı: sekmesi yok)");
    co_await Shot("01_sezon_yok");
}

Routine ZelkW5J68Test::Begins()
{
    const Card fresh = SeasonCards::Card({}, false);
    Progress(TalvorSeasonProgressKind::State, TalvorSeasonState::Open, SeasonCards::Season, 0);
    co_await Frames(1);
    AnswerIfAsked(fresh);
    co_await Frames(2);
    _win->ShowTab(_win->TabCard);
    // Changing the tab can bring a new request, so the answer is offered again; it is skipped when
    // nothing is pending.
    AnswerIfAsked(fresh);
    co_await Seconds(0.3);
    const auto heading = UI::TalvorSeasonTexts::Names(&fresh);
    const std::string left = UI::TalvorSeasonTexts::T("LEFT_OPEN", "");
    Check(SeasonStage::Reads(_win->OverText(), UI::TalvorSeasonTexts::T("TEST_SEASON", SeasonCards::Season))
              && SeasonStage::Reads(_win->NameText(), heading.Name) && Base::Contains(heading.Name, "Prova")
              && SeasonStage::Plain(_win->StateText()).starts_with(SeasonStage::Plain(left)),
          "şerit: «" + _win->OverText() + "» «" + _win->NameText() + "» «" + _win->StateText() + "»");
    Check(_win->TierText() == "0" && _win->XpText() == UI::TalvorSeasonTexts::T("XP_LINE", 0, "1.000", 1) && _win->XpFill() == 0,
          "kademe 0: «" + _win->XpText() + "»");
    // The column count is part of the loop condition, so a lane of another length is not walked
    // with tiers it lacks. The first wrong cell ends the loop.
    bool everyFifth = _lane->Columns() == 50;
    for (int tier = 1; everyFifth && tier <= 50; tier++)
        everyFifth = Cell(tier)->State == (tier % 5 == 0 ? State::Locked : State::None);
    Check(everyFifth, "50 sütun; ödül her 5'te, hepsi kilitli");
    // Whether tier 50 has a badge depends on the season's data, so the expectation is read from
    // there. The result of Reward is dereferenced at once, so a free reward must exist at tier 50.
    const bool badge = Reward(50, "free", SeasonCards::Season)->badge > 0;
    Check(Cell(10)->TagShown() && !Cell(5)->TagShown() && Cell(50)->TagShown() && Cell(50)->BadgeShown() == badge,
          std::string("vitrin her 10'da (10, 50), 50'de rozet ") + (badge ? "var" : "yok (başka sezonun)"));
    Check(!_win->ClaimAllOn() && SeasonStage::Reads(_win->ClaimAllText(), UI::TalvorSeasonTexts::T("CLAIM_ALL")),
          "«Tümünü al» pasif");
    const std::string started =
        UI::TalvorSeasonTexts::T("N_STARTED", UI::TalvorSeasonTexts::T("TEST_SEASON", SeasonCards::Season));
    Check(Said(started), "«" + started + "» (② bant + sohbet)");
    CheckTexts(_win->Win->Rect());
    co_await Shot("02_kademe0");
}

Routine ZelkW5J68Test::Lane()
{
    // 12340 points are 12 full tiers and 340 towards tier 13, a fill of 0.34; 1200 of the 4000
    // points a day fill the day bar to 0.3. With tier 5 claimed, the lane shows claimed, claimable
    // and locked cells at once.
    co_await Put(SeasonCards::Card({.Xp = 12340, .FreeClaimed = Tiers({5}), .TodayXp = 1200}, false));
    _lane->ScrollToTier(12);
    co_await Frames(2);
    Check(_win->TierText() == "12" && _win->XpText() == UI::TalvorSeasonTexts::T("XP_LINE", 340, "1.000", 13)
              && std::abs(_win->XpFill() - 0.34f) < 0.01f,
          Format("kademe 12: «{0}» ({1:0.00})", _win->XpText(), _win->XpFill()));
    Check(_win->TodayText() == UI::TalvorSeasonTexts::T("TODAY", "1.200", "4.000") && std::abs(_win->DayFill() - 0.3f) < 0.01f,
          "bugün: «" + _win->TodayText() + "»");
    Check(Cell(5)->State == State::Claimed && Cell(5)->TickShown() && Cell(10)->State == State::Claimable && Cell(10)->ButtonOn()
              && Cell(15)->State == State::Locked,
          "5 alındı ✓, 10 alınabilir «Al», 15 kilitli");
    const Talvor::TalvorRewardDef reward = Reward(10, "free", SeasonCards::Season)->reward;
    // The test for money above 0 keeps two zeros from passing as a match.
    Check(Cell(10)->MainItem() == reward.items.at(0).id && Cell(10)->Money() == reward.money && reward.money > 0,
          Format("kademe 10 ödülü seasons.json'dan ({0}, {1})", Cell(10)->MainItem(), Cell(10)->Money()));
    Check(SeasonStage::Reads(_win->ClaimAllText(), UI::TalvorSeasonTexts::T("CLAIM_ALL_N", 1)) && _win->ClaimAllOn(),
          "«" + _win->ClaimAllText() + "»");
    Check(_ui->RadarDot && _ui->RadarDot->Count == 1 && _win->CardDot->Count == 1, "radar ve sekme noktası 1");
    Check(_win->FreeCountText() == UI::TalvorSeasonTexts::T("FREE_COUNT", 1, 10), "«" + _win->FreeCountText() + "»");
    const auto range = _lane->VisibleRange();
    Check(range.First <= 12 && range.Last >= 12
              && _win->RangeText() == UI::TalvorSeasonTexts::T("RANGE", range.First, range.Last, 50),
          Format("açılışta şimdiki kademe görünür: {0}–{1}, «{2}»", range.First, range.Last, _win->RangeText()));
    CheckTexts(_win->Win->Rect());
    co_await Shot("03_orta");
}

Routine ZelkW5J68Test::Claim()
{
    const int32_t before = Claims();
    // No frame passes between the three clicks. The first one makes tier 10 pending, and the
    // pending claim has to swallow the other two, the claim-all button included.
    Cell(10)->Click();
    Cell(10)->Click();
    _win->ClickClaimAll();
    co_await Frames(2);
    Check(Claims() == before + 1 && _module->PendingTier() == 10, Format("üç tık → tek 19915 {{2}} ({0})", Claims() - before));
    Check(SeasonStage::Reads(Cell(10)->StateText(), UI::TalvorSeasonTexts::T("WAIT")) && !Cell(10)->ButtonOn()
              && !_win->ClaimAllOn(),
          "«BEKLE…», «Tümünü al» pasif");
    co_await Shot("04_al_bekle");

    const Talvor::TalvorRewardDef reward = Reward(10, "free", SeasonCards::Season)->reward;
    // The reward notice comes through the task module and the new card through the season module;
    // the chat line checked below belongs to the first, the result text to the second.
    _tasks->Inject(TalvorMessages::Reward(Format("kart:{0}:900:1:10", RankedGid), reward.money, 0, 0,
                                          {{.Id = reward.items[0].id, .Count = uint16_t(reward.items[0].count)}}));
    // The answer carries the id of the claim, not of the last Info request; 10 in the low byte
    // names the tier.
    co_await Put(SeasonCards::Card({.Xp = 12340, .FreeClaimed = Tiers({5, 10}), .TodayXp = 1200}, false),
                 SeasonStage::LastId(*_module, TalvorSeasonOp::Claim), TalvorCardPath::Free * 256 + 10);
    Check(_win->ResultText() == UI::TalvorSeasonTexts::T("RES_OK", 10) && Cell(10)->State == State::Claimed
              && _win->FreeCountText() == UI::TalvorSeasonTexts::T("FREE_COUNT", 2, 10),
          "«" + _win->ResultText() + "», 10 ✓");
    Check(_ui->RadarDot->Count == 0 && !_ui->Card->Shown(), "nokta düştü, kart gizli");
    Check(SeasonStage::HasStart(UI::ZelkW5TalvorUi::Instance->Shown, SeasonStage::Plain(UI::TalvorTaskTexts::T("N_REWARD", ""))),
          "sohbet: «Ödül alındı: …» (14970)");
    co_await ShotWithNotices("05_alindi");

    const int32_t first = _lane->VisibleRange().First;
    _lane->ClickNext();
    co_await Seconds(0.5);
    Check(_lane->VisibleRange().First > first, Format("«›» → sağa kaydı ({0} → {1})", first, _lane->VisibleRange().First));
    _lane->ScrollToTier(50);
    co_await Frames(2);
    const auto range = _lane->VisibleRange();
    const auto last = Reward(50, "free", SeasonCards::Season);
    const std::string name = UI::TalvorSeasonTexts::CellName(&*last);
    Check(range.Last == 50 && Cell(50)->TagShown() && Cell(50)->BadgeShown() == (last->badge > 0) && Cell(50)->NameText() == name
              && Base::Contains(name, "×4"),
          Format("yolun sonu {0}–{1}: 50 vitrin + «{2}»", range.First, range.Last, Short(Cell(50)->NameText())));
    Check(_win->RangeText() == UI::TalvorSeasonTexts::T("RANGE", range.First, range.Last, 50), "«" + _win->RangeText() + "»");
    CheckTexts(_win->Win->Rect());
    co_await Shot("06_kaydir");
}

Routine ZelkW5J68Test::ClaimAll()
{
    // The lambda holds this mask by reference, so a card built later already contains the tiers
    // claimed in between.
    uint64_t claimed = Tiers({5, 10});
    const auto card = [&](uint32_t xp, uint32_t today) {
        return SeasonCards::Card({.Xp = xp, .FreeClaimed = claimed, .TodayXp = today}, false);
    };
    co_await Put(card(31000, 3100));
    _lane->ScrollToTier(31);
    co_await Frames(2);
    Check(SeasonStage::Reads(_win->ClaimAllText(), UI::TalvorSeasonTexts::T("CLAIM_ALL_N", 4)),
          "«" + _win->ClaimAllText() + "» (15, 20, 25, 30)");
    const int32_t before = Claims();
    _win->ClickClaimAll();
    co_await Frames(1);
    Check(Claims() == before + 1 && _module->BulkActive(), "«Tümünü al» → ilk istek tek");
    // Plays the server for the bulk claim: read the tier from the second byte of the newest
    // request, mark it as claimed, send the card back, and let the two frames in Put bring the
    // next request. The limit of 4 ends the loop even if the module keeps asking, and the cast
    // avoids a negative tier from a signed char.
    for (int answered = 0; answered < 4 && _module->IsBusy(); answered++) {
        const int tier = uint8_t(_module->Sent.back().Data.at(1));
        claimed |= Tiers({tier});
        co_await Put(card(31000, 3100), SeasonStage::LastId(*_module, TalvorSeasonOp::Claim),
                     uint16_t(TalvorCardPath::Free * 256 + tier));
    }
    Check(Claims() == before + 4 && !_module->BulkActive() && _win->ResultText() == UI::TalvorSeasonTexts::T("RES_OK_ALL", 4),
          "dört istek sırayla, «" + _win->ResultText() + "»");
    Check(claimed == Tiers({5, 10, 15, 20, 25, 30}) && Cell(15)->State == State::Claimed && Cell(30)->State == State::Claimed
              && Cell(35)->State == State::Locked,
          "15–30 ✓, 35 kilitli");
    co_await Shot("07_toplu");

    // 52400 lies past tier 50, which needs 50000; the tier must stay at 50 with a full bar, and
    // the 4000 points of the day reach the daily limit.
    co_await Put(card(52400, 4000));
    _lane->ScrollToTier(50);
    co_await Frames(2);
    Check(_win->TierText() == "50" && _win->XpText() == UI::TalvorSeasonTexts::T("XP_FULL", "52.400") && _win->XpFill() > 0.999f,
          "kart doldu: «" + _win->XpText() + "»");
    Check(_win->TodayText() == UI::TalvorSeasonTexts::T("TODAY_CAP", "4.000"), "«" + _win->TodayText() + "»");
    bool claimable = true;
    for (const int tier : {35, 40, 45, 50})
        claimable &= Cell(tier)->ButtonOn();
    Check(claimable && SeasonStage::Reads(_win->ClaimAllText(), UI::TalvorSeasonTexts::T("CLAIM_ALL_N", 4)), "35–50 alınabilir");
    CheckTexts(_win->Win->Rect());
    co_await Shot("08_kademe50");
    // Closes the window, because the next routine tests the small card outside it and opens the
    // window by clicking that card.
    _ui->Toggle();
    co_await Seconds(0.6);
}

Routine ZelkW5J68Test::TierUp()
{
    // 14900 points are 100 short of tier 15, so the message with 15080 crosses exactly one tier.
    co_await Put(SeasonCards::Card({.Xp = 14900, .FreeClaimed = Tiers({5, 10}), .TodayXp = 2900}, false));
    _ui->PulseUntil = 0;    // of earlier news
    co_await Frames(2);
    Progress(TalvorSeasonProgressKind::Xp, 6, 15, 15080);
    co_await Seconds(1.2);
    const std::string tier = UI::TalvorSeasonTexts::T("N_TIER", 15),
                      ready = UI::TalvorSeasonTexts::T("N_READY", UI::TalvorSeasonTexts::TierName(15));
    Check(Said(tier) && Said(ready) && UI::ZelkW5PublicBand::Instance->Activity.Shown(),
          "«" + tier + "» (② bant) + «" + ready + "» (sohbet)");
    const auto card = _ui->Card;
    // 15080 is tier 15 with 80 of the next 1000. The small card has to take this from the news
    // alone, as no full card has been answered since.
    Check(card->Shown() && card->Line1() == UI::TalvorSeasonTexts::T("CARD_CLAIM", 1)
              && card->Line2() == UI::TalvorSeasonTexts::T("CARD_LINE", 15, 50, "80 / 1.000") && card->Dot() == 1,
          Format("kart: «{0}» / «{1}», nokta {2}", card->Line1(), card->Line2(), card->Dot()));
    Check(_ui->RadarPulse && _ui->RadarPulse->MyNode().Active() && _ui->RadarDot->Count == 1, "radar «Sezon» nabız + nokta 1");
    co_await ShotWithNotices("09_bildirim");
    co_await Hands::Click(card->Rect());
    co_await Seconds(0.7);
    // The day's points grow by the same 180 as the total, from 2900 to 3080.
    AnswerIfAsked(SeasonCards::Card({.Xp = 15080, .FreeClaimed = Tiers({5, 10}), .TodayXp = 3080}, false));
    co_await Frames(2);
    Check(_win->IsShown() && _win->Tab() == _win->TabCard && Cell(15)->ButtonOn(), "kart tıkı → Sezon Kartı, kademe 15 «Al»");
}

Routine ZelkW5J68Test::Sources()
{
    _win->ShowTab(_win->TabSources);
    co_await Frames(2);
    const auto rows = _win->SourceRows();
    // A row passes if it starts with the label of the event and ends with the points from the data
    // table; an event missing from the table counts as a failure.
    const auto has = [&](const char* event) {
        const auto& table = Talvor::TalvorSeasonData::Xp();
        const auto xp = std::ranges::find(table, event, &std::pair<std::string, int32_t>::first);
        return xp != table.end() && std::ranges::any_of(rows, [&](const std::string& row) {
                   return row.starts_with(UI::TalvorSeasonTexts::T("SRC_" + std::string(event)))
                          && row.ends_with(Format("+{0}", xp->second));
               });
    };
    // The tasks have a row of their own that is not in the table, hence the 1 more. Testing the
    // size first also makes reading rows[0] valid.
    Check(rows.size() == Talvor::TalvorSeasonData::Xp().size() + 1 && rows[0].starts_with(UI::TalvorSeasonTexts::T("SRC_TASKS"))
              && has("BgWin") && has("CorpsTaskDone"),
          "kaynaklar: " + Base::Join(rows, " / "));
    const auto rules = _win->RuleRows();
    Check(!rules.empty() && rules[0] == UI::TalvorSeasonTexts::T("SRC_RULE_1", "4.000") && _win->SourceToday() == "3.080 / 4.000",
          "kurallar: «" + Base::Join(rules, " / ") + "», bugün «" + _win->SourceToday() + "»");
    CheckTexts(_win->Win->Rect());
    co_await Shot("10_kaynaklar");
}

}
