/*
 * Drives the ranking pages, the end of the season and the recovery from a lost answer, with the
 * test itself playing the server. A step makes the interface ask for something, injects a made-up
 * answer carrying the id of the pending request, lets a few frames pass and reads the widgets
 * back. The routines share the window, the season module and the stage clock, and they lean on
 * what went before: the battle list page loaded first is still held when the timeout is tried, and
 * season data altered for one check is reloaded before the next routine.
 */
#include "SelfTests/Season/ZelkW5J68Test.h"
#include "Features/Season/TalvorData.h"
#include "Features/Season/TalvorSeasonData.h"
#include "SelfTests/Hands.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/Season/ZelkW5SeasonRankPanel.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Key;
using Engine::Routine;
using Engine::Seconds;
using SeasonCards::Tiers;

namespace {

constexpr uint8_t BattleList = TalvorSeasonList::Battlefield, ArenaList = TalvorSeasonList::Arena,
                  Guilds = TalvorSeasonList::Corps, OwnClass = TalvorSeasonList::Profession;
constexpr uint8_t RowsOfPage = 20, OwnProfession = 9;
constexpr const char* Medals[] = {"sira_1_32", "sira_2_32", "sira_3_32", ""};

bool HasMedals(const UI::ZelkW5SeasonRankPanel& panel)
{
    for (size_t row = 0; row < std::size(Medals); row++)
        if (panel.RowMedal(row) != Medals[row])
            return false;
    return true;
}

// The expectation follows the reward table instead of a fixed list. An entry with top 1 gives
// sira_1 and one with top 10 gives sira_ilk10; the names lack the _32 ending that the row medals
// carry.
std::string EndMedals(int list)    // of the table in force
{
    std::vector<std::string> medals;
    for (const auto& reward : Talvor::TalvorSeasonData::EndRewards(list, SeasonCards::Season))
        medals.push_back(reward.top == 1 ? "sira_1" : Format("sira_ilk{0}", reward.top));
    return Base::Join(medals, ",");
}

}

// Builds one page of a ranking from a few numbers. Scores are laid out around the player's own:
// with rank 23, 340 points and a step of 9, rank 1 gets 340 + 9 * 22 = 538. With own rank 0 there
// is no anchor, and they fall from 1800 instead.
TalvorRankPage ZelkW5J68Test::PageOf(const Place& place) const
{
    static constexpr const char* guilds[] = {"Ayyıldız", "Bozkır", "Çınar", "Demirkapı", "Ejder", "Fırtına"};
    constexpr uint8_t professions[] = {9, 12, 2, 5, 0, 1, 4, 10, 13, 8}, none = 255;
    const bool ofGuilds = place.List == Guilds;
    const int step = ofGuilds ? 61 : place.List == OwnClass ? 410 : 9;
    TalvorRankPage page{.List = place.List,
                        .Page = place.Page,
                        .Total = place.Total,
                        .MyRank = place.MyRank,
                        .MyScore = place.MyScore,
                        .UpdatedUnix = _module->Now() - 120};
    // Pages count from 0: page 1 of 57 entries runs from rank 21 to 40. On page 0 a total of 0
    // makes from and to equal, so the loop adds no row.
    const int from = place.Page * RowsOfPage, to = std::min<int>(from + RowsOfPage, place.Total);
    for (int rank = from + 1; rank <= to; rank++) {
        const bool mine = !ofGuilds && rank == place.MyRank;
        const int score = place.MyRank != 0 ? int(place.MyScore) + step * (place.MyRank - rank) : 1800 - step * rank;
        // The floor of 1 matters before the cast to unsigned: 600 points at rank 23 with a step of
        // 410 would put rank 25 at -220, which would turn into a huge score.
        TalvorRankRow row{.Rank = uint16_t(rank), .Score = uint32_t(std::max(1, score))};
        row.Id = mine ? 900541 : uint32_t((ofGuilds ? 80000 : 910000) + rank);
        row.Name = mine ? "Gülşığın" : ofGuilds ? guilds[(rank - 1) % 6] : Format("Oyuncu{0}", rank);
        row.Profession = ofGuilds ? none : mine || place.List == OwnClass ? OwnProfession : professions[(rank - 1) % 10];
        if (!ofGuilds && !mine && rank % 3 != 0)
            row.Guild = guilds[(rank - 1) % 6];
        page.Rows.push_back(row);
    }
    return page;
}

// Answers the pending ranking request. The id is read when this is called, so the request must
// already be out; callers therefore let a frame pass after a click or a list change.
Routine ZelkW5J68Test::Show(const Place& place)
{
    _module->Inject(TalvorSeasonMessages::Ranking(0, _module->RankRequestId(), PageOf(place)));
    return Frames(2);
}

Routine ZelkW5J68Test::Ranks()
{
    _win->ShowTab(_win->TabRank);
    co_await Frames(1);
    const auto panel = _win->RankPanel;
    const std::string& asked = _module->Sent.back().Data;
    Check(_module->RankLoading() && _module->Sent.back().Op == TalvorSeasonOp::Ranking && asked.at(0) == BattleList
              && asked.at(1) == 0,
          "«Sıralama» → 19915 {4} liste 1 sayfa 0");
    co_await Show({.Total = 57, .MyRank = 23, .MyScore = 340});
    Check(panel->RowsShown() == RowsOfPage && panel->Row(0).starts_with("1|")
              && panel->PageText() == UI::TalvorSeasonTexts::T("PAGE", 1, 3)
              && panel->MyText() == UI::TalvorSeasonTexts::T("MY", 23, 340) && panel->NextOn() && !panel->PrevOn(),
          "20 satır, «" + panel->PageText() + "», «" + panel->MyText() + "»");
    Check(panel->RuleText() == UI::TalvorSeasonTexts::T("PTS_1", 10, 30, 20) && panel->EndRows().size() == 3
              && panel->EndStrips() == 2,
          "«" + panel->RuleText() + "»; sezon sonu: " + Base::Join(panel->EndRows(), " / "));
    // Rank 23 lies outside the first 10 but inside the first 100, hence the ilk100 medal.
    Check(HasMedals(*panel) && panel->RankDigitShown(0) && panel->RankDigitShown(2)
              && Base::Join(panel->EndMedals(), ",") == EndMedals(BattleList) && panel->MyMedal() == "sira_ilk100_32",
          "madalyalar: sezon sonu " + Base::Join(panel->EndMedals(), ",") + ", benim (23.) " + panel->MyMedal());
    CheckTexts(_win->Win->Rect());
    co_await Shot("11_siralama");
    panel->ClickNext();
    co_await Frames(1);
    // Page 1 here is shown as page 2. It begins with rank 21, so the player's rank 23 is at row
    // index 2.
    co_await Show({.Page = 1, .Total = 57, .MyRank = 23, .MyScore = 340});
    Check(panel->PageText() == UI::TalvorSeasonTexts::T("PAGE", 2, 3) && panel->Row(2).starts_with("23|Gülşığın")
              && panel->RowMine(2),
          "sayfa 2: benim satırım vurgulu «" + panel->Row(2) + "»");
    co_await Shot("12_siralama_s2");
}

Routine ZelkW5J68Test::OtherLists()
{
    const auto panel = _win->RankPanel;
    // The place is held by reference across the waits. That works because the calls below are
    // awaited in the same expression that creates the temporary; keeping the routine and awaiting
    // it later would leave the reference dangling.
    const auto select = [&](const Place& place) -> Routine {
        panel->Select(place.List);
        co_await Frames(1);
        co_await Show(place);
    };
    co_await select({.List = Guilds, .Total = 6});
    bool mine = false;
    for (size_t row = 0; row < 6; row++)
        mine |= panel->RowMine(row);
    Check(panel->RowsShown() == 6 && panel->MyText() == UI::TalvorSeasonTexts::T("MY_NONE_GUILD") && !mine
              && panel->MyMedal().empty() && Base::Join(panel->EndMedals(), ",") == EndMedals(Guilds),
          "lonca listesi (loncasız karakter): " + panel->Row(0) + "; «" + panel->MyText() + "»");
    co_await Shot("13_lonca");
    co_await select({.List = OwnClass, .Total = 12, .MyRank = 4, .MyScore = 15080});
    Check(panel->RuleText() == UI::TalvorSeasonTexts::T("PTS_4", UI::TalvorSeasonTexts::Class(OwnProfession))
              && panel->RowsShown() == 12 && panel->MyMedal() == "sira_ilk10_32"
              && Base::Join(panel->EndMedals(), ",") == EndMedals(OwnClass),
          "meslek: «" + panel->RuleText() + "»; benim (4.) " + panel->MyMedal());
    co_await Shot("14_meslek");
    co_await select({.List = OwnClass, .Total = 12, .MyRank = 140, .MyScore = 90});
    Check(panel->MyText() == UI::TalvorSeasonTexts::T("MY", 140, 90) && panel->MyMedal().empty(),
          "ilk 100 dışı (140.): madalya yok «" + panel->MyText() + "»");
    // The same rank 23 earned the ilk100 medal in the battle list. The medal must therefore come
    // from the rewards of the list shown, not from the rank alone.
    co_await select({.List = OwnClass, .Total = 30, .MyRank = 23, .MyScore = 600});
    Check(panel->MyText() == UI::TalvorSeasonTexts::T("MY", 23, 600) && panel->MyMedal().empty(),
          "meslek 23.: «İlk 100» ödülü yok → madalya yok");
    // The reload is registered before the data is altered, and Undo runs it further down, so later
    // routines see the real table again.
    Restores seasons;
    seasons.Later([] { Talvor::TalvorSeasonData::Load(); });
    // Renames the arena's list number to 99 in the JSON text, which leaves that list without end
    // rewards. The match is on plain text, so it depends on the spacing and on a comma right after
    // the number.
    Talvor::TalvorSeasonData::Parse(
        Base::Replace(Talvor::TalvorData::Text("seasons").value_or(""), Format("{{\"list\": {0},", ArenaList), "{\"list\": 99,"));
    co_await select({.List = ArenaList});
    Check(panel->EndText() == "Bu listenin sezon sonu ödülü yok." && panel->EndRows().empty(),
          "sezon sonu ödülü olmayan liste: «" + panel->EndText() + "»");
    seasons.Undo();
    Check(panel->StateText() == UI::TalvorSeasonTexts::T("EMPTY") && panel->MyText().empty(),
          "boş liste: «" + panel->StateText() + "»");
    co_await Shot("15_siralama_bos");
}

// A timeout has two outcomes. With a page already held, the old rows stay and the list is marked
// as failed; with none, the error text and the retry button take their place.
Routine ZelkW5J68Test::NoAnswer()
{
    const auto panel = _win->RankPanel;
    panel->Select(BattleList);
    co_await Frames(1);
    _season->Wait(Talvor::ZelkTalvorSeason::AnswerSeconds + 1);
    co_await Frames(3);
    Check(_module->Rank(BattleList).Failed && panel->RowsShown() == RowsOfPage, "cevapsız yenileme: eski sayfa kalır");
    // The held page must go before the new request, or the second timeout would show the old rows
    // again.
    _module->Rank(BattleList).Page.reset();
    _module->RequestRank(BattleList, 0);
    _season->Wait(Talvor::ZelkTalvorSeason::AnswerSeconds + 1);
    co_await Frames(3);
    Check(panel->StateText() == UI::TalvorTexts::T("ERR_TIMEOUT") && panel->RetryShown(),
          "cevap yok: «" + panel->StateText() + "» + «Tekrar dene»");
    co_await Shot("16_siralama_hata");
    panel->ClickRetry();
    co_await Frames(1);
    co_await Show({.Total = 57, .MyRank = 23, .MyScore = 340});
    Check(panel->RowsShown() == RowsOfPage, "«Tekrar dene» → liste geldi");
    _ui->Toggle();
    co_await Seconds(0.5);
}

Routine ZelkW5J68Test::RankWindow()
{
    const auto ranks = UI::ZelkW5RankUi::Instance;
    ranks->Show(true);
    co_await Seconds(0.6);
    Check(ranks->Open() && ranks->SeasonTabShown(), "sıralama penceresi: 5. sekme «Sezon»");
    ranks->ClickSeasonTab();
    co_await Frames(1);
    if (_module->RankLoading())
        co_await Show({.Total = 57, .MyRank = 23, .MyScore = 340});
    const auto panel = ranks->SeasonPanel;
    // END_LINE filled with an empty argument leaves its fixed beginning, so the check does not
    // depend on the part that varies.
    Check(ranks->SeasonShown() && panel && panel->RowsShown() == RowsOfPage
              && SeasonStage::Plain(panel->EndText()).starts_with(SeasonStage::Plain(UI::TalvorSeasonTexts::T("END_LINE", ""))),
          "«Sezon» sayfası: «" + (panel ? panel->EndText() : "") + "»");
    Check(panel && HasMedals(*panel) && panel->MyMedal() == "sira_ilk100_32", "«Sezon» sayfası madalyaları");
    CheckTexts(ranks->WindowRect());
    co_await Shot("17_rankui");
    ranks->ClickTab(UI::ZelkW5RankUi::Page::Sira);
    co_await Frames(1);
    Check(!ranks->SeasonShown() && ranks->CurrentPage == UI::ZelkW5RankUi::Page::Sira,
          "orijinal sekme → orijinal sayfa (Sezon sayfası gitti)");
    ranks->Show(false);
    co_await Seconds(0.5);
}

Routine ZelkW5J68Test::Ending()
{
    Card card = SeasonCards::Card({.Xp = 15080, .FreeClaimed = Tiers({5, 10}), .TodayXp = 3080}, false);
    // The news goes out first, then the card takes the same state, so a request set off by the
    // news is answered with a card that agrees with it. The card is captured by reference, so date
    // changes between turns are included.
    const auto turn = [&](uint8_t state) {
        Progress(TalvorSeasonProgressKind::State, state, SeasonCards::Season, 0);
        card.State = state;
        AnswerIfAsked(card);
        return Frames(2);
    };
    _ui->Open(_win->TabCard);
    co_await Seconds(0.6);
    AnswerIfAsked(card);
    co_await turn(TalvorSeasonState::Closing);
    Check(_win->StateText() == UI::TalvorSeasonTexts::T("CLOSING") && Said(UI::TalvorSeasonTexts::T("N_CLOSING"))
              && Cell(15)->ButtonOn(),
          "«" + _win->StateText() + "»; kapanırken de alınır");
    keepFloating = true;
    co_await Shot("18_kapaniyor");

    // 2 * 86400 + 23 * 3600 is 255600; the other 600 seconds keep the text at 23 hours while the
    // test runs on.
    constexpr int64_t twoDaysAnd23Hours = 256200;
    card.ClaimUntilUnix = _module->Now() + twoDaysAnd23Hours;
    card.EndUnix = _module->Now() - 10;
    co_await turn(TalvorSeasonState::Ended);
    Check(SeasonStage::Plain(_win->StateText()) == UI::TalvorSeasonTexts::T("ENDED_CLAIM", "2 gün 23 saat")
              && Said(UI::TalvorSeasonTexts::T("N_ENDED"))
              && Said(UI::TalvorSeasonTexts::T("N_ENDED_CLAIM", Talvor::TalvorSeasonData::File().claimDays)),
          "«" + _win->StateText() + "», «" + UI::TalvorSeasonTexts::T("N_ENDED") + "» + alma süresi");
    Check(Cell(15)->ButtonOn() && Cell(20)->State == State::Locked, "alma süresinde 15 alınabilir");
    Progress(TalvorSeasonProgressKind::EndReward, BattleList, 3, 420);
    co_await Frames(1);
    Check(Said(UI::TalvorSeasonTexts::T("N_END_REWARD", UI::TalvorSeasonTexts::T("LIST_1"), 3, 420)),
          "sezon sonu ödülü bildirimi");
    co_await Shot("19_bitti_alma");
    keepFloating = false;

    // Three days are 259200 seconds, 3000 more than the claim period set above, so tier 15 goes
    // from claimable to expired without a new state message.
    _season->Wait(3 * 86400);
    co_await Frames(1);
    AnswerIfAsked(card);
    co_await Frames(2);
    Check(_win->StateText() == UI::TalvorSeasonTexts::T("ENDED_OVER") && Cell(15)->State == State::Expired
              && Cell(15)->StateText() == UI::TalvorSeasonTexts::T("EXPIRED") && !_win->ClaimAllShown()
              && _ui->RadarDot->Count == 0,
          "«" + _win->StateText() + "», 15 «" + Cell(15)->StateText() + "»");
    _lane->ScrollToTier(15);
    co_await Shot("20_bitti_yandi");
    _ui->Toggle();
    co_await Seconds(0.5);
}

Routine ZelkW5J68Test::Recovery()
{
    // The change to character select comes before the request, so that the window opens with no
    // card and has to show the loading text.
    _season->Link.Feed(Net::PhaseEvent{.Phase = Net::NetPhase::CharSelect});
    _module->RequestInfo();
    co_await Frames(1);
    _ui->Open(_win->TabCard);
    co_await Seconds(0.6);
    Check(SeasonStage::Reads(_win->BoxTitle(), UI::TalvorTexts::T("LOADING")), "«" + _win->BoxTitle() + "»");
    co_await Shot("21_yukleniyor");
    _season->Wait(Talvor::ZelkTalvorSeason::AnswerSeconds + 1);
    co_await Frames(3);
    Check(SeasonStage::Reads(_win->BoxTitle(), UI::TalvorTexts::T("ERR_TIMEOUT")) && _win->RetryShown(),
          "cevap yok → «" + _win->BoxTitle() + "» + «Tekrar dene»");
    co_await Shot("22_hata");
    _win->ClickRetry();
    co_await Frames(1);
    // Does nothing unless the retry really sent a request, so the check after it also covers the
    // button.
    AnswerIfAsked(SeasonCards::Card({.Xp = 15080, .FreeClaimed = Tiers({5, 10}), .TodayXp = 3080}, false));
    co_await Frames(2);
    Check(_win->LaneShown() && _win->TierText() == "15", "«Tekrar dene» → kart geldi");
    co_await Hands::Press(Key::Escape);
    co_await Seconds(0.6);
    Check(!_win->IsShown(), "ESC Sezon Kartı'nı kapatır");
}

}
