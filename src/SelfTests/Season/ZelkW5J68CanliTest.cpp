/*
 * Drives a season card through its life on a live server: chat commands start a test season, add
 * experience, refresh the ranking and end the season, and the checks read both the module's state
 * and the windows. Steps waits for the module, then runs the parts in an order that matters,
 * because experience and claimed rewards add up from one to the next. Answered is the common pause
 * after something that may ask the server, and Claims and Said let the parts check what was sent
 * and what was announced.
 */
#include "Features/Season/ZelkTalvorSeason.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Season/SeasonLog.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/Season/ZelkW5SeasonRankPanel.h"
#include "UI/Season/ZelkW5SeasonWin.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/Season/ZelkW5TierLane.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Talvor::TalvorCardTierState;
using Talvor::ZelkTalvorSeason;

/// The season card on a server: a season begins, gives, ranks and ends.
class ZelkW5J68CanliTest final : public Scenario {
    Routine Steps() override;
    Routine Begin();
    Routine Claim();
    Routine ClaimAll();
    Routine Ranks();
    Routine End();

    // Dereferences without a test, so it may be called only once the module exists. Steps makes
    // sure of that before the first part runs.
    static ZelkTalvorSeason& Module() { return *ZelkTalvorSeason::Get(); }
    // Waits for the card and the ranking alike, so it fits whichever of the two the last click
    // asked for.
    Routine Answered()
    {
        return WaitFor([] { return !Module().Loading() && !Module().RankLoading(); }, 10, "sezon cevabı");
    }
    // A running total, not the claims of one step. Callers keep the earlier value and compare the
    // difference.
    int32_t Claims() const { return SeasonStage::Sent(Module(), TalvorSeasonOp::Claim); }
    bool Said(const std::string& text) const { return SeasonStage::Has(_ui->Shown, text); }

    Ref<UI::ZelkW5TalvorSeasonUi> _ui;
    Ref<UI::ZelkW5SeasonWin> _win;
    Ref<UI::ZelkW5TierLane> _lane;
    // Empty until Steps fills it; the claiming parts read the rewards it gathers and must not run
    // before that.
    std::optional<SeasonLog> _log;
};

namespace {

constexpr uint16_t Season = 900;

const Scenario::Entry<ZelkW5J68CanliTest> w5J68CanliTest({.Switch = "-zelkW5J68Canli",
                                                          .Tag = "[W5-J68-CANLI]",
                                                          .Report = "j68canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .Files = "j68canli_",
                                                          .Pictures = "j68canli_{0:00}_{1}.png",
                                                          .Folder = "j68_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 900});

}

Routine ZelkW5J68CanliTest::Steps()
{
    // The order of the tests matters: Get() is checked before Module() dereferences it. The same
    // condition is asked again after the wait, which can also end by running out of time.
    const auto known = [] {
        return ZelkTalvorSeason::Get() && Module().Enabled() && Module().Info && UI::ZelkW5TalvorSeasonUi::Instance;
    };
    co_await WaitFor(known, 20, "sezon modülü açık (14960)");
    _ui = UI::ZelkW5TalvorSeasonUi::Instance;
    if (!known())
        co_return;
    _win = _ui->Win;
    _lane = _win->Lane;
    _log.emplace(*this);
    // Registered before the first season command, so the reset is already in place whichever part
    // the run gets to.
    undo.Later([this] { Chat(".sezon sifirla"); });
    co_await Begin();
    co_await Claim();
    co_await ClaimAll();
    co_await Ranks();
    co_await End();
}

// Resets first, so experience or claims from an earlier run cannot spoil the zero values checked
// here.
Routine ZelkW5J68CanliTest::Begin()
{
    Chat(".sezon sifirla");
    co_await Seconds(2);
    Chat(Format(".sezon basla {0}", Season));
    co_await WaitFor(
        [] {
            // The number and the open state are both needed, and loading must be over, so that the
            // values read next belong to the new season.
            return Module().Info->SeasonId == Season && Module().Info->State == TalvorSeasonState::Open && !Module().Loading();
        },
        15, "test sezonu 900 açık");
    co_await Seconds(1);
    const TalvorSeasonInfo& info = *Module().Info;
    Check(info.Xp == 0 && info.Tier == 0, Format("14961 {{2, 1, 900}} → XP {0}, kademe {1}", info.Xp, info.Tier));
    Check(Said(UI::TalvorSeasonTexts::T("N_STARTED", UI::TalvorSeasonTexts::T("TEST_SEASON", Season))),
          "«Test sezonu 900 başladı!» (② bant + sohbet)");
    // Works on a copy, since the module's list must stay whole. With 50 tiers and a free reward
    // every fifth, 10 entries remain. Tier 5 must not be a showcase and tier 10 must: 5 % 10 is 5,
    // 10 % 10 is 0.
    std::vector<TalvorCardEntry> free = info.Rewards;
    std::erase_if(free, [](const TalvorCardEntry& entry) { return entry.Path != TalvorCardPath::Free; });
    Check(info.Tiers == 50 && info.XpPerTier == 1000 && free.size() == 10
              && std::ranges::all_of(
                  free, [](const auto& entry) { return entry.Tier % 5 == 0 && entry.Showcase == (entry.Tier % 10 == 0); }),
          "sunucu: 50 kademe × 1000, ücretsiz her 5, vitrin her 10");
    co_await ShotWithNotices("sezon_basladi");
    Check(_ui->Visible && UI::ZelkW5HudRadar::Instance->RadarButtonRect("Sezon")->MyNode().Active(), "radar «Sezon» göründü");
    // Goes through a click on the radar button instead of opening the window directly, so the
    // button's own wiring is tested too.
    co_await Hands::Click(UI::ZelkW5HudRadar::Instance->RadarButtonRect("Sezon"));
    co_await Seconds(1);
    co_await Answered();
    Check(_win->IsShown() && _win->Tab() == _win->TabCard && _win->TierText() == "0" && _lane->Columns() == 50,
          "radar «Sezon» → Sezon Kartı: «" + _win->OverText() + "» «" + _win->NameText() + "»");
    co_await Shot("kart_kademe0");
}

Routine ZelkW5J68CanliTest::Claim()
{
    // At 1000 per tier, 10500 experience gives tier 10 with 500 over. That makes the free rewards
    // of tiers 5 and 10 claimable, hence the count of 2 and the same number on the radar dot.
    Chat(".kart xp 10500");
    co_await WaitFor([] { return Module().Info->Tier >= 10; }, 10, "14961 {1} → kademe 10");
    co_await Seconds(1.5);
    Check(Module().Info->Tier == 10 && Module().Info->Xp == 10500 && Said(UI::TalvorSeasonTexts::T("N_TIER", 10)),
          "XP 10500, «" + UI::TalvorSeasonTexts::T("N_TIER", 10) + "»");
    Check(Module().Claimable() == 2 && _ui->RadarDot && _ui->RadarDot->Count == 2, "alınabilir 2 (5, 10), radar noktası 2");
    co_await ShotWithNotices("kademe10");
    _lane->ScrollToTier(5);
    co_await Frames(2);
    // Two clicks fall in one frame and the third in a later one, so a repeat is tried both at once
    // and after the interface has had a frame. Together they may send a single claim.
    const int32_t before = Claims();
    _lane->Cell(5)->Click();
    _lane->Cell(5)->Click();
    co_await Frames(1);
    _lane->Cell(5)->Click();
    Check(Claims() == before + 1, Format("«Al» üç tık → tek 19915 {{2}} ({0})", Claims() - before));
    // The result and the reward are separate messages, so both are waited for; the checks below
    // would otherwise read an empty reward list.
    co_await WaitFor([this] { return !Module().IsBusy() && !_log->rewards.empty(); }, 10, "14960 + 14970 kademe 5");
    co_await Seconds(0.6);
    // The source of the reward has to end with the season 900 and, as its last part, tier 5, which
    // ties the gift to this very claim.
    Check(Module().LastResult && Module().LastResult->Result == 0 && Module().TierState(5) == TalvorCardTierState::Claimed
              && _log->rewards.size() == 1 && _log->rewards[0].starts_with("kart:") && _log->rewards[0].ends_with(":900:1:5"),
          "kademe 5 alındı; 14970 kaynak: " + Base::Join(_log->rewards, ", "));
    Check(_win->ResultText() == UI::TalvorSeasonTexts::T("RES_OK", 5), "«" + _win->ResultText() + "»");
    // Tries the claimed tier both through the module and through the cell, so the refusal does not
    // rest on the button alone.
    const int32_t claimed = Claims();
    Module().Claim(5);
    _lane->Cell(5)->Click();
    co_await Frames(1);
    Check(Claims() == claimed, "alınmış kademe 5 → istek gitmez");
    co_await Shot("al_5");
}

Routine ZelkW5J68CanliTest::ClaimAll()
{
    // Brings the total to 15500 and so to tier 15. Tier 5 is already taken, which leaves 10 and
    // 15.
    Chat(".kart xp 5000");
    co_await WaitFor([] { return Module().Info->Tier >= 15; }, 10, "kademe 15");
    co_await Seconds(1);
    Check(Module().Claimable() == 2 && _win->ClaimAllOn(), "kademe 15: «" + _win->ClaimAllText() + "»");
    const int32_t before = Claims();
    // Drops the entry from tier 5, so the count of 2 below covers this step alone.
    _log->rewards.clear();
    _win->ClickClaimAll();
    _win->ClickClaimAll();
    // Read before control returns to the loop: the first request is out and the second waits its
    // turn. After the wait the total has to be two higher, one claim for each of the two tiers.
    Check(Claims() == before + 1, "«Tümünü al» iki tık → ilk istek tek");
    co_await WaitFor([] { return !Module().BulkActive() && !Module().IsBusy(); }, 20, "toplu alım");
    co_await Seconds(1);
    Check(Claims() == before + 2 && Module().Claimable() == 0 && Module().TierState(10) == TalvorCardTierState::Claimed
              && Module().TierState(15) == TalvorCardTierState::Claimed && _log->rewards.size() == 2,
          "sırayla 10 ve 15; iki 14970: " + Base::Join(_log->rewards, ", "));
    co_await Shot("tumunu_al");
    _win->ShowTab(_win->TabSources);
    co_await Seconds(0.5);
    Check(_win->SourceRows().size() == 7, "kaynaklar: " + Base::Join(_win->SourceRows(), " / "));
    co_await Shot("kaynaklar");
}

Routine ZelkW5J68CanliTest::Ranks()
{
    constexpr uint32_t pointsOfWin = 30;
    // Two wins at 30 points give at least 60 on the battlefield list. The check asks for that
    // minimum, not for an exact score. The list has to be refreshed after the points are added, or
    // it would show the ranking from before.
    Chat(".sayac ekle BgWin 2");
    co_await Seconds(1.5);
    Chat(".sezon siralama yenile");
    co_await Seconds(1.5);
    _win->ShowTab(_win->TabRank);
    co_await Answered();
    co_await Seconds(0.6);
    const auto panel = _win->RankPanel;
    // The page can be absent, so the message falls back to 0. The reference points into the
    // module, where a later answer may replace the page, so it is not used after the next wait.
    const auto& page = Module().Rank(TalvorSeasonList::Battlefield).Page;
    Check(page && page->MyRank > 0 && page->MyScore >= 2 * pointsOfWin,
          Format("savaş alanı listesi: sıram {0}, puanım {1}", page ? page->MyRank : 0, page ? page->MyScore : 0));
    bool mine = false;
    for (size_t row = 0; row < panel->RowsShown(); row++)
        mine |= panel->RowMine(row);
    Check(mine, "benim satırım vurgulu; «" + panel->MyText() + "»");
    co_await Shot("siralama_savas");
    panel->Select(TalvorSeasonList::Profession);
    co_await Answered();
    co_await Seconds(0.5);
    const auto& own = Module().Rank(TalvorSeasonList::Profession).Page;
    Check(own && own->MyRank > 0, Format("meslek listesi: sıram {0}", own ? own->MyRank : 0));
    co_await Shot("siralama_meslek");
    // Closes the season window before the general ranking window is opened; End therefore has to
    // open it again.
    _ui->Toggle();
    co_await Seconds(0.5);

    const auto ranks = UI::ZelkW5RankUi::Instance;
    client->ui->Rank->Toggle();
    co_await Seconds(1);
    Check(ranks->Open() && ranks->SeasonTabShown(), "sıralama penceresi: «Sezon» sekmesi");
    ranks->ClickSeasonTab();
    co_await Answered();
    co_await Seconds(0.6);
    Check(ranks->SeasonShown() && ranks->SeasonPanel->RowsShown() > 0,
          Format("«Sezon» sayfası: {0} satır", ranks->SeasonPanel->RowsShown()));
    co_await Shot("rankui_sezon");
    // Leaves the season tab for one of the window's own pages, which must hide the season page
    // again.
    ranks->ClickTab(UI::ZelkW5RankUi::Page::Sira);
    co_await Seconds(0.5);
    Check(!ranks->SeasonShown(), "orijinal «Sıra» sekmesi aynen");
    client->ui->Rank->Toggle();
    co_await Seconds(0.5);
}

Routine ZelkW5J68CanliTest::End()
{
    // Adds to the 15500 from before and reaches at least 17500, so tier 17. No free reward lies
    // between 15 and 17, because those come every fifth tier.
    Chat(".kart xp 2000");
    co_await WaitFor([] { return Module().Info->Tier >= 17; }, 10, "kademe 17");
    Chat(".sezon bitir");
    co_await WaitFor([] { return Module().Info->State == TalvorSeasonState::Ended && !Module().Loading(); }, 20, "sezon bitti");
    co_await Seconds(2);
    Check(Module().Info->ClaimUntilUnix > Module().Info->EndUnix, "bitişten sonra ödül alma süresi var");
    // The text is built with gaps for its details and cut at the first colon, so only the fixed
    // beginning is compared and the rewards named after it do not matter. Without a colon the
    // whole text would be compared.
    const std::string end = UI::TalvorSeasonTexts::T("N_END_REWARD", UI::TalvorSeasonTexts::T("LIST_1"), "", "");
    Check(Said(UI::TalvorSeasonTexts::T("N_ENDED")) && SeasonStage::HasStart(_ui->Shown, end.substr(0, end.find(':'))),
          "«" + UI::TalvorSeasonTexts::T("N_ENDED") + "» + sezon sonu ödülü bildirimi");
    _ui->Open(_win->TabCard);
    co_await Seconds(0.8);
    co_await Answered();
    // The season is over but its rewards can still be collected, so the card must report the claim
    // window instead of an open season.
    Check(!_win->StateText().empty() && Module().Phase() == Talvor::TalvorSeasonPhase::ClaimWindow,
          "pencere: «" + _win->StateText() + "»");
    _lane->ScrollToTier(17);
    co_await ShotWithNotices("sezon_bitti");
    _ui->Toggle();
    Chat(".sezon durum");
    co_await Seconds(1.5);
}

}
