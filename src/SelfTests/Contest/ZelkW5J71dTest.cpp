/*
 * Checks the result window and the hell entry window offline, by injecting made-up server messages
 * and reading back the texts, colours and requests that follow. Battle and Duel build summaries,
 * Push delivers them, and Report and ArenaEnds deliver the player lists, which come as separate
 * messages. Steps puts hooks in place, creates the season that the parts share, and runs them in a
 * fixed order. The windows and the event state carry over from part to part, so most checks
 * compare with counts taken just before. Without comes last, as it switches the modern windows
 * off.
 */
#include "Engine/Core/Preferences.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Contest/ArenaMessages.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Contest/MadeUpSeason.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Season/ZelkW5EventsTexts.h"
#include "UI/Season/ZelkW5HellEntryWin.h"
#include "UI/Season/ZelkW5J71dUi.h"
#include "UI/Season/ZelkW5MatchResultWin.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::TalvorMatchSummary;
using UI::ZelkContestUi;
using UI::ZelkW5HellEntryWin;
using UI::ZelkW5J71dUi;
using UI::ZelkW5MatchResultWin;
using UI::ZelkW5RankUi;
namespace FmiCmd = Protocol::Game::FmiCmd;
namespace Match = Protocol::Game::TalvorMatch;

/// How the season shows the end of a battle and of an arena match, whom it tells of an older one, and the way into the hell arena.
class ZelkW5J71dTest final : public Scenario {
    Routine Steps() override;
    Routine Battles();
    Routine ArenaMatch();
    Routine SignUpAgain();
    Routine OlderMatches();
    Routine Hell();
    Routine Enter(int32_t box, int32_t kind, std::string requested);
    Routine Without();

    TalvorMatchSummary Battle(uint8_t result, uint16_t rank, uint32_t score) const;
    TalvorMatchSummary Duel(int64_t began, int64_t ended) const;
    // A request of 0 makes the summary a push; another number makes it the answer to a question,
    // which OlderMatches uses.
    Routine Push(TalvorMatchSummary summary, uint16_t request = 0);
    void Report(size_t ownPlace) const;    // behind all: he isn't listed
    void ArenaEnds(size_t players = 10) const;
    void CheckTexts(const UI::ZelkW5ModernWin& window, const std::string& what)
    {
        MadeUpSeason::CheckTexts(*this, *window.Rect, what);
    }

    // Dereferenced freely here and in Result(), because Steps gives up at the start if the
    // instance or one of its windows is missing.
    static ZelkW5J71dUi& Ui() { return *ZelkW5J71dUi::Instance; }
    static ZelkW5MatchResultWin& Result() { return *Ui().Result; }
    static bool LegacyShown() { return ZelkContestUi::Instance->ArenaResult->MyNode().Active(); }
    // The made-up season's server time, not the computer's. It needs _season, so it can't be
    // called before Steps has created it.
    int64_t Now() const { return _season->Events.ServerNow(); }
    std::unique_ptr<MadeUpSeason> _season;
    // The GuildLeader hook reads this through the test object at each call, so changing it takes
    // effect without setting the hook again.
    bool _leadsGuild = true;
};

namespace {

// One past the last place in Others, so Report finds no place of his own for the player and lists
// ten strangers.
constexpr size_t Unlisted = 10;
constexpr int32_t MatchSeconds = 600;
// The session hour expected in the window's header, 20:00, follows from the 20 given here.
const int64_t BattleBegan = MadeUpSeason::At(22, 20);

const Scenario::Entry<ZelkW5J71dTest>
    w5J71dTest({.Switch = "-zelkW5J71dTest",
                .Tag = "[W5-J71d]",
                .Kind = ScenarioKind::Offline,
                .World = {.Place = {454, 763}, .Level = 52, .Crid = 0x7EEC7103, .Detail = "çevrimdışı J71d testi"},
                .Form = ReportForm::Lines,
                .Files = "j71d_",
                .Folder = "j71d_ekran",
                .CountsGlyphs = true});

// Puts the common prefix before a key: "TITLE" becomes "W5.CEH.TITLE".
std::string HellText(std::string_view key) { return UI::ZelkUiText::T(std::string("W5.CEH.").append(key)); }
std::string Joined(const std::vector<std::string>& texts) { return Base::Join(texts, " | "); }

// The order counts: the checks expect the first and the fourth name in fixed rows, and the number
// of names is the number of rows Report sends.
constexpr std::string_view Others[] = {"Ömer", "İpek", "Ülkü", "Şirin", "Tuğba", "Işık", "Gönül", "Barış", "Ömer K.", "Deniz"};

}

Routine ZelkW5J71dTest::Steps()
{
    // The instance is tested first, so the later terms can dereference it. Without these parts
    // none of the steps could run.
    if (!ZelkW5J71dUi::Instance || !Ui().Result || !Ui().Hell || !ZelkW5RankUi::Instance || !ZelkContestUi::ArenaResultHeld)
        co_return Fail("J71d kuruldu (sonuç + Cehennem penceresi, eski kutu kancası)");
    _season = std::make_unique<MadeUpSeason>(*this, 52);
    // Name and gid of the player are replaced, so that the rows made here are recognised as his
    // and the mark of shown matches is kept under the made-up gid.
    undo.Set(ZelkW5J71dUi::SelfNameHook, [] { return std::string(MadeUpSeason::SelfName); });
    undo.Set(ZelkW5J71dUi::SelfGidHook, [] { return MadeUpSeason::SelfGid; });
    // Cleared, so that the state of the made-up season decides. As it is set through undo, the
    // value Without assigns later is put back too.
    undo.Set(ZelkW5J71dUi::ModernHook, nullptr);
    // The key is spelled out and must stay the same as the one the window uses for this gid;
    // otherwise a mark from an earlier run would keep a match from being shown.
    const auto forget = [] { Engine::Preferences::Delete(Format("zelk_j71d_son_{0}", MadeUpSeason::SelfGid)); };
    forget();    // what an earlier run has seen
    undo.Later(forget);
    // Twelve of twenty, which the battle window must show as "12 / 20" and as a bar filled to 0.6.
    undo.Set(Result().Progress, [] { return std::optional(ZelkW5MatchResultWin::Share{12, 20}); });
    undo.Set(Result().SeasonOk, [] { return true; });
    // The clock starts 1202 seconds after the battle began. Battle sets the end two seconds before
    // now, which gives a battle of about 1200 seconds.
    _season->Tell({.ServerNowUnix = BattleBegan + 1202, .Activities = {{1, 1, 40}, {2, 2, 40}, {3, 3, 30}}});
    Check(std::ranges::count(_season->Events.Sent, 7, &Talvor::TalvorModule::SentRequest::Op) == 1,
          "14910 → Talvor açık, 19910 {7} soruldu (bağlantı başına bir kez)");
    // Answers the question just counted, under its own request id, with code 1 in place of 0 and
    // an empty summary.
    _season->Events.Inject(Protocol::Game::TalvorMessages::MatchSummary(1, _season->Events.LastRequestId(), {}));
    Check(_season->Events.MatchNone && !Ui().ResultOpen(), "19910/7 {1} → son maç yok, pencere açılmadı");
    co_await Battles();
    co_await ArenaMatch();
    co_await SignUpAgain();
    co_await OlderMatches();
    co_await Hell();
    // Last of the parts, because the others need the modern windows that it turns off.
    co_await Without();
    undo.Undo();
}

// ---- what the server says

TalvorMatchSummary ZelkW5J71dTest::Battle(uint8_t result, uint16_t rank, uint32_t score) const
{
    // Just a win gives the player's camp the higher score. A draw gets 1625 to 1840 like a defeat,
    // so the word on the band has to come from the result and not from the scores.
    const bool won = result == Match::Win;
    // The return is 56 seconds away and the end two seconds back, both reckoned from the moment of
    // the call. The reward for the camp follows the result: 1000, 600 or 500.
    return {.Kind = Match::Battlefield,
            .Result = result,
            .Camp = 1,
            .BeginUnix = BattleBegan,
            .EndUnix = Now() - 2,
            .ReturnUnix = Now() + 56,
            .MyCampScore = won ? 1840u : 1625u,
            .OtherCampScore = won ? 1625u : 1840u,
            .Score = score,
            .Rank = rank,
            .Total = 37,
            .Kills = 12,
            .Deaths = 4,
            .Npc = 3,
            .Streak = 5,
            .Flags = 1,
            .Rewards = {{Match::RewardBattleScore, won                     ? 1000
                                                   : result == Match::Draw ? 600
                                                                           : 500},
                        {Match::RewardCardXp, 180},
                        {Match::RewardCorps, 30}}};
}

// Begin and end are given by the caller, as the waiting time for a new sign-up hangs on them. The
// result is a defeat unless the caller changes it afterwards.
TalvorMatchSummary ZelkW5J71dTest::Duel(int64_t began, int64_t ended) const
{
    // The return lies eight seconds after the end: a match over for two seconds has six left on
    // its countdown, one over for 700 seconds has none.
    return {.Kind = Match::DragonTiger,
            .Result = Match::Lose,
            .Camp = 1,
            .BeginUnix = began,
            .EndUnix = ended,
            .ReturnUnix = ended + 8,
            .MyCampScore = 1210,
            .OtherCampScore = 1380,
            .Score = 270,
            .Rank = 4,
            .Total = 10,
            .Kills = 4,
            .Deaths = 3,
            .Rewards = {{Match::RewardBattleScore, 200}, {Match::RewardExp, 18420}, {Match::RewardCardXp, 100}}};
}

// Takes the summary by value, so the caller can go on changing its own and push it again.
Routine ZelkW5J71dTest::Push(TalvorMatchSummary summary, uint16_t request)
{
    _season->Events.Inject(Protocol::Game::TalvorMessages::MatchSummary(0, request, summary));
    // Gives the window time to open and settle before the caller reads it.
    co_await Seconds(0.45);
}

// Sends the battle's list with the player at a place counted from 0, so rank 3 in a summary goes
// with place 2 here.
void ZelkW5J71dTest::Report(size_t ownPlace) const
{
    Protocol::Game::ZcRealTimeInfo info{.Version = 7, .BattleBeginTime = BattleBegan, .RedScore = 1840, .BlueScore = 1625};
    for (size_t place = 0; place < std::size(Others); place++) {
        const bool own = place == ownPlace;
        // Numbers fall with the place: place 3 gets 15 - 3 = 12 kills, 520 - 60 = 460 points and
        // side 2 - 1 = 1, which is the fourth row the checks expect. The player is put on side 1
        // wherever he stands, to agree with the camp in Battle.
        info.Rows.push_back({.Index = uint8_t(place),
                             .Side = uint8_t(own ? 1 : 2 - place % 2),
                             .Defeat = uint32_t(15 - place),
                             .KillNpc = 3,
                             .Score = uint32_t(520 - 20 * place),
                             .JoinTime = BattleBegan,
                             .Name = std::string(own ? MadeUpSeason::SelfName : Others[place])});
    }
    Inject(Net::RawGameEvent{Protocol::Game::ZcRankMessages::RealTime(info)});
}

// Ends the arena match with a list of the given length. The scores are unsigned and fall by 30
// from 380, so at most 13 players fit before they would wrap round.
void ZelkW5J71dTest::ArenaEnds(size_t players) const
{
    Protocol::Game::ArenaResult result{.DragonScore = 1210, .TigerScore = 1380, .DragonKills = 14, .TigerKills = 17};
    for (uint32_t place = 0; place < players; place++) {
        // The player's fixed place, which the checks expect as row 3. It takes at least four
        // players for him to be listed.
        const bool own = place == 3;
        // The camps alternate from 1, which would put place 3 in camp 2, so the player's own is
        // set to 1 as in Duel. From place 10 on the names start over with a "2" behind them, so
        // they stay distinct.
        result.Rows.push_back(
            {.GlobalId = own ? MadeUpSeason::SelfGid : 800'000 + place,
             .Camp = own ? 1 : 1 + place % 2,
             .Score = 380 - 30 * place,
             .Kills = 4,
             .Deaths = 3,
             .Name = own ? std::string(MadeUpSeason::SelfName) : Format("{0}{1}", Others[place % 10], place < 10 ? "" : "2")});
    }
    Inject(Net::RawGameEvent{Protocol::Game::ArenaMessages::End(result)});
}

// ---- the results

Routine ZelkW5J71dTest::Battles()
{
    // Begun before the push, because the request for the list goes out as the window opens.
    Records since(*this);
    co_await Push(Battle(Match::Win, 3, 480));
    Check(Ui().ResultOpen() && Result().View->Kind == UI::MatchKind::Battlefield, "14916 itmesi (tür 1) → SAVAŞ SONUCU açıldı");
    // The list hasn't been sent yet on purpose: the window must ask for it once, stay without rows
    // and show a note in their place.
    Check(since.Sent(FmiCmd::FMI_CTOS_ER_HONOR_SORT_OP_MSG, 3) == 1 && Result().RowTexts().empty()
              && !Result().View->RowsNote.empty(),
          "13863 {3} gelmeden: «" + Result().View->RowsNote + "»");
    // Place 2 agrees with rank 3 in the summary, and its 520 - 40 = 480 points with the score
    // there.
    Report(2);
    co_await Seconds(0.45);
    const Engine::Rect place = Judges::ScreenRect(Result().Rect);
    Check(Result().Rect->Size() == Engine::Vec2{1460, 896} && std::abs(place.Center().X - float(width) / 2) < 2
              && std::abs(place.Center().Y - float(height) / 2) < 2,
          "pencere 1460 × 896 ortada (maket .win)");
    Check(Result().TitleText() == UI::ZelkW5Ui::Up(UI::ZelkW5MatchModel::T("TITLE_BF"))
              && Result().WordText() == UI::ZelkW5Ui::Up(UI::ZelkW5MatchModel::T("WORD_WIN")) && Result().BandKey == "bant_zafer",
          Format("başlık «{0}», bant «{1}» ({2})", Result().TitleText(), Result().WordText(), Result().BandKey));
    // The last digit of the countdown is left open. About a second of the 56 has gone by now, and
    // the text fits as long as 50 or more are left.
    Check(Result().HeaderInfo().starts_with("Kraliyet Savaş Alanı · 20:00 oturumu · ana şehre 0:5"),
          "başlık bilgisi «" + Result().HeaderInfo() + "»");
    Check(Result().ScoreLine() == "KIZIL ORDU 1840 — 1625 MAVİ ORDU", "kamp skorları «" + Result().ScoreLine() + "»");
    Check(Joined(Result().StatTexts()) == "480 puan · 3. sıra | 12 öldürme | 3 NPC | 5 en uzun seri | 1 bayrak teslimi | 4 ölüm",
          "senin savaşın: " + Joined(Result().StatTexts()));
    // Asked from the season's data, and the expected text is built to match: with a value of 0 the
    // part about the flag is left out.
    const int32_t forFlag = UI::ZelkW5EventsTexts::SeasonXp("BgFlagCapture");    // 0 in a season without it
    Check(Joined(Result().RewardTexts())
              == "+1000 savaş puanı / kazanan kamp | +180 Sezon Kartı / galibiyet"
                     + (forFlag > 0 ? Format(" · +{0} bayrak", forFlag) : "") + " | +30 veldran katkısı / galibiyet · +20 bayrak",
          "ödüller: " + Joined(Result().RewardTexts()));
    // The fill is a float, so it is compared with a small tolerance instead of for equality.
    Check(Result().ProgText() == "12 / 20 bayrak" && std::abs(Result().ProgFill() - 0.6f) < 0.01f,
          Format("Bayraktar «{0}» %{1:0}", Result().ProgText(), 100 * Result().ProgFill()));
    Check(Result().RowTexts().size() == 10 && Result().MeRow() == 2 && Result().MedalCount() == 3
              && Result().RowTexts().at(3) == "4 | Şirin | Kızıl | 12 | 3 | 460",
          Format("ilk 10: {0} satır, ben {1}, madalya {2}; «{3}»", Result().RowTexts().size(), Result().MeRow(),
                 Result().MedalCount(), Result().RowTexts().at(3)));
    Check(Result().LeftButton->label->Text() == UI::ZelkW5Ui::Up(UI::ZelkW5MatchModel::T("BTN_SEASON"))
              && Result().CloseBtn->label->Text() == UI::ZelkW5Ui::Up(UI::ZelkW5MatchModel::T("BTN_CLOSE"))
              && Result().CloseBtn->kind == UI::EvBtn::Gold,
          "Sezon Kartı | Kapat (altın)");
    // The three amounts are the same that Battle gives for a win, a draw and a defeat; they have
    // to be changed together.
    Check(Result().NoteText() == UI::ZelkW5MatchModel::T("NOTE_BF", "1000", "600", "500"), "not «" + Result().NoteText() + "»");
    co_await Shot("01_savas_zafer");
    CheckTexts(Result(), "savaş sonucu");

    // Here the list comes before the summary, the other way round than above, and without the
    // player in it.
    Report(Unlisted);
    co_await Push(Battle(Match::Lose, 14, 236));
    const auto rows = Result().RowTexts();
    Check(Result().WordText() == UI::ZelkW5Ui::Up(UI::ZelkW5MatchModel::T("WORD_LOSE")) && Result().BandKey == "bant_yenilgi"
              && Result().ScoreLine() == "KIZIL ORDU 1625 — 1840 MAVİ ORDU",
          "yenilgi bandı «" + Result().WordText() + "» «" + Result().ScoreLine() + "»");
    Check(Result().StatTexts().at(0) == "236 puan · 14. sıra"
              && Result().RewardTexts().at(0) == "+500 savaş puanı / kaybeden kamp",
          "«" + Result().StatTexts().at(0) + "» «" + Result().RewardTexts().at(0) + "»");
    // Ten listed rows, a row with dots and the player's own make twelve, so his index is 11. His
    // row has to be made from the summary: rank 14, 12 kills, 3 NPC and 236 points.
    Check(rows.size() == 12 && rows[10] == "…" && Result().MeRow() == 11
              && rows[11] == Format("14 | {0} | Kızıl | 12 | 3 | 236", MadeUpSeason::SelfName),
          "ilk 10 dışı: «" + (rows.empty() ? "" : rows.back()) + "»");
    co_await Shot("02_savas_disi");
    CheckTexts(Result(), "ilk 10 dışı");
    // Place 6 goes with rank 7. The player is among the first ten again, so the dots and the extra
    // row must be gone.
    Report(6);
    co_await Push(Battle(Match::Draw, 7, 331));
    Check(Result().WordText() == UI::ZelkW5Ui::Up(UI::ZelkW5MatchModel::T("WORD_DRAW")) && Result().BandKey == "bant_berabere"
              && Result().MeRow() == 6 && Result().RowTexts().size() == 10
              && Result().RewardTexts().at(0) == "+600 savaş puanı / berabere",
          Format("berabere: «{0}», ben {1}", Result().WordText(), Result().MeRow()));
    co_await Shot("03_savas_berabere");
    co_await Hands::Press(Engine::Key::Escape);
    co_await Seconds(0.45);
    Check(!Ui().ResultOpen(), "ESC → savaş sonucu kapandı");
}

Routine ZelkW5J71dTest::ArenaMatch()
{
    // Counted before the end is injected, so the check sees this end and not an earlier one.
    const int32_t ends = ZelkW5J71dUi::Ar()->Ends;
    ArenaEnds();
    co_await Frames(2);
    // Forces the old box to draw itself, so that a hidden box means it is held back and hasn't
    // merely missed its update.
    ZelkContestUi::Instance->RedrawAll();
    Check(ZelkW5J71dUi::Ar()->Ends == ends + 1 && ZelkW5J71dUi::Ar()->ResultOpen && !LegacyShown(),
          "13263 → eski kutu bekletiliyor (14916 bekleniyor)");
    // Began 602 seconds ago and ended two seconds ago, which makes the 600 seconds that the header
    // shows as 10 minutes.
    co_await Push(Duel(Now() - MatchSeconds - 2, Now() - 2));
    ZelkContestUi::Instance->RedrawAll();
    Check(Ui().ResultOpen() && Result().View->Kind == UI::MatchKind::DragonTiger && !LegacyShown(),
          "14916 (tür 2) → MAÇ SONUCU; eski kutu hiç görünmedi");
    Check(Result().TitleText() == UI::ZelkW5Ui::Up(UI::ZelkW5MatchModel::T("TITLE_DT"))
              && Result().WordText() == UI::ZelkW5Ui::Up(UI::ZelkW5MatchModel::T("WORD_LOSE"))
              && Result().ScoreLine() == "EJDER 1210 — 1380 KAPLAN",
          "«" + Result().TitleText() + "» «" + Result().WordText() + "» «" + Result().ScoreLine() + "»");
    // Two of the eight seconds were over at the push, so the countdown is in single digits and its
    // last digit is left open.
    Check(Result().HeaderInfo().starts_with("Kaplan vs Ejderha · 10 dk maç · ana şehre 0:0"),
          "başlık bilgisi «" + Result().HeaderInfo() + "»");
    Check(Joined(Result().StatTexts()) == "270 kişisel puan | 4 öldürme · +60 | 3 ölüm · +10",
          "senin maçın: " + Joined(Result().StatTexts()));
    Check(Joined(Result().RewardTexts())
              == "+200 savaş puanı / kaybeden kamp (puanın ≥ 60) | +18420 deneyim / maç sonu | +100 Sezon Kartı / katılım",
          "ödüller: " + Joined(Result().RewardTexts()));
    Check(Result().RowTexts().size() == 10 && Result().MeRow() == 3 && Result().MedalCount() == 0
              && Result().RowTexts().at(0) == "1 | Ömer | Ejder | 4 | 3 | 380",
          Format("maç listesi: {0}, ben {1}; «{2}»", Result().RowTexts().size(), Result().MeRow(), Result().RowTexts().at(0)));
    Check(Result().ProgText().empty() && Result().NoteText().empty(),
          "ejder-kaplanda Bayraktar çubuğu / tablo notu yok (not solda)");
    // Ten minutes from the beginning have passed, so the button offers the sign-up without a
    // waiting time.
    Check(Result().LeftButton->label->Text() == UI::ZelkW5Ui::Up(UI::ZelkW5MatchModel::T("BTN_REREG_NOW")),
          "doğal bitiş (10 dk maç): bekleme dolmuş «" + Result().LeftButton->label->Text()
              + "» (GS-YARISMA §1.2: başlangıç + 10 dk)");
    co_await Shot("04_ejder_yenilgi");
    CheckTexts(Result(), "maç sonucu");
}

/// Who was early out of a match has to wait for the rest of its time.
Routine ZelkW5J71dTest::SignUpAgain()
{
    constexpr uint16_t join = 2;
    // Counts the sign-up requests sent so far in the whole run, so what matters is the difference
    // from an earlier count.
    const auto joins = [=, this] {
        return std::ranges::count(_season->Events.Sent, join, &Talvor::TalvorModule::SentRequest::Op);
    };
    ArenaEnds(12);
    co_await Frames(1);
    // Two minutes were played, so 600 - 122 = 478 seconds of waiting are left, and the button is
    // expected to round them up to 8 minutes.
    TalvorMatchSummary won = Duel(Now() - 122, Now() - 2);
    won.Result = Match::Win;
    co_await Push(won);
    Check(Result().WordText() == UI::ZelkW5Ui::Up(UI::ZelkW5MatchModel::T("WORD_WIN")) && Result().RowTexts().size() == 12
              && Result().MeRow() == 3,
          Format("zafer, 12 satır (kaydırma), ben {0}", Result().MeRow()));
    Records since(*this);
    const auto before = joins();
    // Read before the click and checked after it, so the text belongs to the state in which the
    // button was pressed.
    const std::string waiting = Result().LeftButton->label->Text();
    co_await Hands::Click(Result().LeftButton);
    co_await Frames(1);
    Check(waiting == UI::ZelkW5Ui::Up("Yeniden kayıt (8 dk)"), "erken bitiş (2 dk oynandı): «" + waiting + "»");
    Check(joins() == before && since.ToldKey("W5.SONUC.REREG_WAIT"), "bekleme bitmeden «Yeniden kayıt» → uyarı, istek yok");
    co_await Shot("05_ejder_zafer");
    // Opened directly instead of pushed. The match began 1300 seconds ago, so the wait is over,
    // and its return time is past, so no countdown may be shown.
    Ui().Open(std::make_shared<TalvorMatchSummary>(Duel(Now() - 1300, Now() - 700)), false);
    co_await Frames(1);
    Check(Result().LeftButton->label->Text() == UI::ZelkW5Ui::Up(UI::ZelkW5MatchModel::T("BTN_REREG_NOW"))
              && !Base::Contains(Result().HeaderInfo(), "ana şehre"),
          "bekleme bitti: «" + Result().LeftButton->label->Text() + "», geri sayım yok");
    co_await Hands::Click(Result().LeftButton);
    co_await Seconds(0.45);
    // Besides the count, the first byte of the request just sent is checked, and the window has to
    // close by itself.
    Check(joins() == before + 1 && _season->Events.Sent.back().Data.starts_with('\x02') && !Ui().ResultOpen(),
          "«Yeniden kayıt» → 19910 {2} ejder-kaplan (Etkinlikler yolu, sunucuda 4791), pencere kapandı");
    // Closing the modern window must also close the result in the arena module, which ArenaMatch
    // found open while the old box was held back.
    Check(!ZelkW5J71dUi::Ar()->ResultOpen, "modern pencere kapanınca ZelkArena.CloseResult (eski kutunun kapanışı)");
}

Routine ZelkW5J71dTest::OlderMatches()
{
    TalvorMatchSummary summary = Battle(Match::Win, 3, 480);
    // Two minutes old, which is recent enough to be shown to a player who comes back.
    summary.EndUnix = Now() - 120;
    const int32_t shows = Ui().Shows;
    Report(2);
    // The number makes this an answer and not a push, so it also matters whether the match was
    // shown before and how old it is.
    co_await Push(summary, 77);
    Check(Ui().Shows == shows + 1 && Ui().ResultOpen() && Result().RowTexts().size() == 10,
          "19910/7 (2 dk önce bitti, gösterilmemiş) → açıldı, liste 4703 {3}'ten");
    Result().Hide();
    co_await Seconds(0.45);
    // The same summary under another request id: it must be known by its content and stay closed.
    co_await Push(summary, 78);
    Check(Ui().Shows == shows + 1 && !Ui().ResultOpen(), "aynı özet bir daha açılmaz (karakter başına)");
    // Ended an hour ago, which is beyond the time for which a missed match is still shown.
    summary.EndUnix = Now() - 3600;
    co_await Push(summary, 79);
    Check(Ui().Shows == shows + 1 && !Ui().ResultOpen(), "1 saat önce biten özet açılmaz");
}

// ---- the hell arena

Routine ZelkW5J71dTest::Hell()
{
    ZelkW5HellEntryWin& hell = *Ui().Hell;
    // The four hooks stand in for the player's real state, so the texts and the refusals below
    // don't depend on what the client holds.
    undo.Set(hell.Fame, [] { return 345; });
    undo.Set(hell.DailyRank, [] { return 8; });
    undo.Set(hell.InTeam, [] { return false; });
    undo.Set(hell.GuildLeader, [this] { return _leadsGuild; });
    Records since(*this);
    // Goes in by the old camp box's call, to show that the modern window takes its place when the
    // season is on.
    ZelkW5RankUi::Instance->OpenCampBox(1);
    co_await Seconds(0.45);
    Check(Ui().HellOpen() && !ZelkW5RankUi::Instance->CampShown() && since.Sent(FmiCmd::FMI_CTOS_ER_HONOR_REPUTATION_OP_MSG) == 1,
          "PvP «Giriş» (tür 1) → modern Cehennem girişi, eski VS kutusu kapalı, 4812 günlük sıralama soruldu");
    Check(hell.TitleText() == UI::ZelkW5Ui::Up(HellText("TITLE")) && hell.HeaderInfo() == "Açık · her an",
          "başlık «" + hell.TitleText() + "» «" + hell.HeaderInfo() + "»");
    Check(hell.FameText() == "345" && hell.RankText() == "8"
              && hell.TitleValue() == UI::ZelkW5Ui::Up(UI::ZelkW5Wording::Text(94736).Shown()) && hell.Kind == 0
              && hell.RedSelected,
          "Şöhret " + hell.FameText() + ", sıra " + hell.RankText() + ", unvan «" + hell.TitleValue() + "» (94736)");
    const auto buttons = hell.KindButtons();
    Check(buttons.size() == 3 && buttons[0]->kind == UI::EvBtn::Gold && buttons[1]->kind == UI::EvBtn::Line
              && buttons[2]->kind == UI::EvBtn::Line,
          "Tek başına seçili (altın), Takımla / Veldranla çizgili");
    // The number of cards is tested before they are indexed. The parts from the text table are
    // looked up, the rest is spelled out.
    const auto kinds = hell.KindTexts();
    Check(kinds.size() == 3 && kinds[0].starts_with("TEK BAŞINA / ") && kinds[0].ends_with(" / Sv 30+ · Şöhret 100+")
              && kinds[1].starts_with("TAKIMLA / ") && kinds[1].ends_with(" / " + HellText("K1_WHO"))
              && kinds[2].starts_with("VELDRANLA / ") && kinds[2].ends_with(" / " + HellText("K2_WHO")),
          "kartlar: " + Joined(kinds));
    Check(hell.SideTexts().size() == 2 && hell.SideTexts()[0] == UI::ZelkW5Ui::Up(HellText("SUN")) + " / kırmızı kamp"
              && hell.SideTexts()[1] == UI::ZelkW5Ui::Up(HellText("TIAN")) + " / mavi kamp",
          "kamplar: " + Joined(hell.SideTexts()) + " (kırmızı seçili)");
    Check(hell.RulesText().starts_with("Şart: seviye 30 ve üstü, Şöhret 100 ve üstü.") && Base::Contains(hell.RulesText(), "1. ")
              && Base::Contains(hell.RulesText(), "11–20 "),
          "kurallar «" + Short(hell.RulesText()) + "»");
    co_await Shot("07_cehennem");
    CheckTexts(hell, "Cehennem girişi");
    // The InTeam hook says no, so the choice can be made but the button must answer with a warning
    // and leave the window open.
    hell.SelectKind(1);
    co_await Frames(1);
    co_await Hands::Click(hell.GoButton);
    co_await Frames(1);
    Check(since.Noted("4999") == 0 && since.ToldKey("W5.CEH.K1_OFF:J71d") && Ui().HellOpen(),
          "takımsız «Takımla» → uyarı, 4999 yok");
    // The two entries differ in side and kind: alone for red asks with camp 5 and kind 1, the
    // guild for blue with camp 6 and kind 2.
    co_await Enter(1, 0, "(kamp 5) {tür 1, zorunlu 0, lonca 0}");
    co_await Enter(2, 2, "(kamp 6) {tür 2, zorunlu 0, lonca 0}");
    // Changed after the guild entry has gone through, so that the same way in is now refused for
    // want of the leader's rank.
    _leadsGuild = false;
    ZelkW5RankUi::Instance->OpenCampBox(2);
    co_await Seconds(0.45);
    // A fresh record, because the one above already holds the 4999 requests of the two entries.
    const Records refused(*this);
    co_await Hands::Click(hell.GoButton);
    co_await Frames(1);
    Check(refused.Noted("4999") == 0 && Ui().HellOpen(), "lider değilken Veldran → istek yok (uyarı)");
    co_await Hands::Press(Engine::Key::Escape);
    co_await Seconds(0.45);
    Check(!Ui().HellOpen(), "ESC → Cehennem girişi kapandı");
}

// Opens the window through the given box, brings it to the wanted kind and side, and expects
// exactly the requested text on the click.
Routine ZelkW5J71dTest::Enter(int32_t box, int32_t kind, std::string requested)
{
    ZelkW5HellEntryWin& hell = *Ui().Hell;
    ZelkW5RankUi::Instance->OpenCampBox(box);
    co_await Seconds(0.45);
    // Box 2 must come up with the guild kind already chosen, so this is checked and not set. The
    // side starts as red and is changed by a real click. For the other box the kind is selected
    // here, since an earlier choice may still stand.
    if (kind == 2) {
        Check(Ui().HellOpen() && hell.Kind == kind, "veldran menüsü 94761 (tür 2) → Veldranla seçili");
        Check(hell.RedSelected, "veldran menüsünde kırmızı kamp seçili");
        co_await Hands::Click(hell.BlueSide.r);
    } else
        hell.SelectKind(kind);
    co_await Frames(1);
    const std::string camp = UI::ZelkW5Ui::Up(HellText(kind == 2 ? "TIAN" : "SUN"));
    // The button's text carries the chosen camp's name, so it shows whether kind and side both
    // reached the button.
    const std::string go = UI::ZelkW5Ui::Up(UI::ZelkUiText::T(kind == 2 ? "W5.CEH.GO_CALL" : "W5.CEH.GO", camp));
    Check(hell.Kind == kind && hell.RedSelected == (kind != 2) && hell.GoButton->label->Text() == go,
          kind == 2 ? hell.SideTexts()[1] + " (mavi) seçili → «" + hell.GoButton->label->Text() + "»"
                    : "Tek başına seçili: «" + hell.GoButton->label->Text() + "»");
    if (kind == 2)
        co_await Shot("08_cehennem_veldran");
    // Begun after the choices and right before the click, so the one request counted is the
    // button's.
    const Records since(*this);
    co_await Hands::Click(hell.GoButton);
    co_await Seconds(0.45);
    Check(since.Noted(requested) == 1 && !Ui().HellOpen(), "4999 " + requested + " (J54 isteği aynen), pencere kapandı");
}

Routine ZelkW5J71dTest::Without()
{
    // Says no for the windows while the made-up season itself runs on, so the difference below is
    // due to this hook.
    ZelkW5J71dUi::ModernHook = [] { return false; };
    const int32_t shows = Ui().Shows;
    ArenaEnds();
    co_await Frames(2);
    ZelkContestUi::Instance->RedrawAll();
    // The old box must be up before a summary arrives; in ArenaMatch the same message had it held
    // back.
    Check(ZelkW5J71dUi::Ar()->ResultOpen && LegacyShown()
              && ZelkContestUi::Instance->ArenaHead().starts_with("EJDER-KAPLAN SONUCU"),
          "Talvor kapalı: 13263 → eski NUIHappyFightingDlg hemen (bekletme yok)");
    // The summary is delivered all the same, and the number of showings must not move.
    co_await Push(Duel(Now() - MatchSeconds - 2, Now() - 2));
    Check(Ui().Shows == shows && !Ui().ResultOpen(), "Talvor kapalıyken modern pencere yok");
    co_await Shot("06_eski_kutu");
    // Closes the old result before the camp box is opened, so the two don't overlap in the next
    // picture.
    ZelkW5J71dUi::Ar()->CloseResult();
    ZelkW5RankUi::Instance->OpenCampBox(1);
    co_await Seconds(0.45);
    Check(ZelkW5RankUi::Instance->CampShown() && !Ui().HellOpen(), "Talvor kapalı: OpenCampBox → ESKİ VS kamp kutusu (94758)");
    co_await Shot("09_cehennem_kapali");
    ZelkW5RankUi::Instance->HideBoxes();
    co_await Frames(1);
}

}
