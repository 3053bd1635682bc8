/*
 * Follows the player's stay on the battlefield: camps, notices, score and the battle report.
 * OnEvent feeds the camp tracker and passes reports to OnReport and notices to OnNotice, which
 * hands score changes on to OnScore. While the report is open, Tick keeps asking for a newer one
 * at a limited rate. Handlers update the fields first and raise the events afterwards, so
 * listeners see the new state.
 */
#include "Features/Contest/ZelkBattlefield.h"

#include "Game/Modules/Requests.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Contest/ArenaMessages.h"

namespace Zelk::Contest {

using namespace Protocol::Game;
using Base::Format;

namespace {

constexpr float QueryGap = 5;
constexpr size_t CodesKept = 1000;

}

// The cast to size_t turns a negative camp into a huge number, so one check covers both ends: -1,
// the tracker's NoCamp, gets the first name just as 4 does.
std::string_view ZelkBattlefield::CampName(int32_t camp)
{
    constexpr std::string_view Names[] = {"yok", "kırmızı", "mavi", "tarafsız"};
    return Names[size_t(camp) < std::size(Names) ? camp : 0];
}

uint32_t ZelkBattlefield::TextOf(int32_t code)
{
    // Indexed by the notice code. A 0 marks a code without text, and codes outside the table are
    // treated alike.
    constexpr uint32_t Texts[] = {25742, 25740, 25744, 25707, 25718, 25706, 25729, 25730, 25724, 25736, 25738,
                                  25734, 0,     25720, 25709, 0,     0,     0,     0,     25737, 19477};
    return size_t(code) < std::size(Texts) ? Texts[code] : 0;
}

std::string ZelkBattlefield::ScoreText(bool consumed, int32_t change)
{
    if (consumed)
        return KeyText("MISC_CHENGXU_XIESI_677_2329", {change});
    // The sign picks the sentence and the number is shown without it: -5 uses the first key with
    // 5. It is widened before abs because the smallest int32_t has no positive counterpart in 32
    // bits.
    return KeyText(change < 0 ? "MISC_CHENGXU_XIESI_678_2330" : "MISC_ZHANCHANGGUOJI_WU_001_200", {std::abs(int64_t(change))});
}

// A forced query ignores the gap and sends version -1 in place of the version held. It also
// restarts the gap, so the next Tick does not ask again at once. Returns whether a request was
// sent.
bool ZelkBattlefield::QueryReport(bool force)
{
    if (!Link.InWorld || (!force && Link.Now() - _lastQuery < QueryGap))
        return false;
    _lastQuery = Link.Now();
    const int32_t version = force || !Report ? -1 : Report->Version;
    Link.Raw(FmiCmd::FMI_CTOS_ER_HONOR_SORT_OP_MSG, ZcRankMessages::OpRealTime, RankRequest::VersionHi(version),
             RankRequest::VersionLo(version), {}, Format("4703 {{3}} savaş raporu (sürüm {0})", version));
    return true;
}

// Opening forces a query so that the player does not wait for the gap, and closing tells the
// server that the inquiry has ended.
void ZelkBattlefield::ShowReport(bool show)
{
    ReportOpen = show;
    if (show)
        QueryReport(true);
    else if (Link.InWorld)
        Link.Send(Net::CmdInquiryEnd{});
    ReportChanged.Raise();
}

void ZelkBattlefield::Tick(double)
{
    if (ReportOpen)
        QueryReport(false);
}

void ZelkBattlefield::OnEvent(const Net::NetEvent& e)
{
    // Feed stands first so that it runs in every scene. With the scene tested first, camps would
    // go stale elsewhere.
    if (Camps.Feed(e) && Link.Scene == Scene)
        Note("kamp: {0} ({1})", CampName(SelfCamp()), SelfCamp());
    if (e.As<Net::EnterRoomEvent>() && Link.Scene != Scene)
        RankingButton = ReportOpen = false;
    if (const Message* m = Is(e, FmiCmd::FMI_STOC_ER_HONOR_SORT_OP_MSG); m && m->Para1 == ZcRankMessages::OpRealTime)
        OnReport(*m);
    if (const Message* m = Is(e, FmiCmd::FMI_STOC_BATTLE_INFO_MES))
        OnNotice(*m);
}

void ZelkBattlefield::OnReport(const Message& m)
{
    try {
        // If Parse throws, the assignment does not happen: the previous report stays and no change
        // is raised.
        Report = ZcRankMessages::Parse(m.Data);
    } catch (const Base::Error& error) {
        return Ev(Format("13863 {{3}} okunamadı: {0}", error.what()), true);
    }
    Reports++;
    Note("13863 {{3}} savaş raporu sürüm {0}: kırmızı {1} / mavi {2}, ben {3} puan {4} öldürme, cüzdan {5}, {6} satır",
         Report->Version, Report->RedScore, Report->BlueScore, Report->PersonalScore, Report->Defeat, Report->BattleScore,
         Report->Rows.size());
    ReportChanged.Raise();
}

void ZelkBattlefield::OnNotice(const Message& m)
{
    LastCode = m.Para1;
    // Every code is remembered before it is interpreted, including those that show nothing.
    Systems::Remember(Codes, LastCode, CodesKept);
    if (m.Para1 == BattlefieldInfo::EnterSuccess) {
        RankingButton = true;
        Ev("13875 {12} savaş alanına giriş (sıralama düğmesi)");
    } else if (m.Para1 == BattlefieldInfo::ChangeBattleScore) {
        // A score message must be exactly 8 bytes long. Another length ends the handling here,
        // before the score is read and before Info is raised.
        if (!Sized(m, m.Data.size() == 8, "13875 {16}"))
            return;
        OnScore(m);
    } else if (const uint32_t id = TextOf(m.Para1)) {
        const std::string text = Game::ZelkTexts::Get(id);
        Systems::Remember(RollTexts, text);
        Note("13875 {{{0}, {1}, {2}}} kayan yazı {3}: {4}", m.Para1, m.Para2, m.Para3, id, text);
        Roll.Raise(text);
    } else {
        Note("13875 {{{0}, {1}}} (istemci bir şey göstermiyor)", m.Para1, m.Para2);
    }
    Info.Raise(m.Para1);
}

void ZelkBattlefield::OnScore(const Message& m)
{
    const auto [total, change] = BattlefieldMessages::ParseScore(m.Data);
    const bool consumed = m.Para2 == 1;
    ScoreMessages++;
    ScoreTotal = total;
    // A consumed amount arrives as a positive number and is kept as a loss: 20 becomes -20.
    // Negating in 64 bits avoids overflow at the smallest int32_t.
    ScoreChange = consumed ? int32_t(-int64_t(change)) : change;
    LastScoreText = ScoreText(consumed, change);
    Note("13875 {{16, {0}}} toplam {1}, değişim {2}: {3}", m.Para2, total, ScoreChange, LastScoreText);
    (consumed ? Roll : ChatLine).Raise(LastScoreText);
    ScoreChanged.Raise();
}

// The message counters, RollTexts and LastCode survive leaving. The camps are not cleared here
// either, since the tracker drops them on entering a room.
void ZelkBattlefield::OnLeftWorld()
{
    Report.reset();
    RankingButton = ReportOpen = false;
    ScoreTotal = ScoreChange = 0;
    Codes.clear();
    LastScoreText.clear();
}

}
