/*
 * Turns a match summary into the finished texts, numbers and table rows of a result window,
 * without touching any UI. Build copies the times, words and scores, lets DescribeArena or
 * DescribeBattle add what differs by kind, lists the rewards and ends with BuildRows, which needs
 * the kind to be set. The time helpers come in two forms: those taking a view can count from its
 * arrival on the client's clock, the others use the server's time. The battlefield's camp scores
 * are read from the config on first use and then kept for later calls.
 */
#include "UI/Season/ZelkW5MatchModel.h"

#include "Base/ConfigKey.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Season/TalvorModule.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkServerClock.h"

namespace Zelk::UI::ZelkW5MatchModel {

using Base::Format;
using Contest::ZelkArena;
using Game::ZelkServerClock;
using namespace Protocol::Game;

namespace {

// Stands in when the config has no line with three positive scores.
constexpr CampScores UsualScores = {1000, 600, 500};
// Empty until the scores are first asked for or set; after that the config isn't read again.
std::optional<CampScores> campScores;

/// Out of three things, by the result.
std::string_view Of(uint8_t result, std::string_view win, std::string_view lose, std::string_view draw)
{
    // A result that is neither win nor lose counts as a draw.
    return result == TalvorMatch::Win ? win : result == TalvorMatch::Lose ? lose : draw;
}

int64_t LeftSinceArrival(const MatchView& view, int64_t unix, double clientNow)
{
    // Both server times come from the same summary, so their difference is right even if the
    // client's idea of server time is off. With an end of 1000, a return at 1060, arrival at 20.0
    // and a client time of 35.7, that is 60 - 15 = 45. A client time before the arrival counts as
    // no time passed.
    return std::max<int64_t>(0, unix - view.EndUnix - int64_t(std::max(0.0, clientNow - view.ArrivedAt)));
}

void DescribeArena(MatchView& view, const TalvorMatchSummary& s)
{
    // The note takes the entries in the order 0, 2, 1, 3. The list must have at least four, or
    // at() throws.
    const std::vector<int32_t>& bonus = ZelkArena::Params().PKBonus;
    view.Title = T("TITLE_DT");
    view.LeftName = T("BAND_DRAGON");
    view.RightName = T("BAND_TIGER");
    view.LeftEmblem = "kamp_ejder";
    view.RightEmblem = "kamp_kaplan";
    view.MeTitle = T("ME_DT");
    view.Stats = {{std::to_string(s.Score), T("ST_PERSONAL")},
                  {std::to_string(s.Kills), T("ST_KILLS_DT", KillBonus())},
                  {std::to_string(s.Deaths), T("ST_DEATHS_DT", DeathBonus())}};
    view.Note = T("NOTE_DT", bonus.at(0), bonus.at(2), bonus.at(1), bonus.at(3));
    view.TableTitle = T("TBL_DT");
    view.Columns = {T("COL_NO"), T("COL_NAME"), T("COL_CAMP"), T("COL_KILLS"), T("COL_DEATHS"), T("COL_SCORE")};
}

void DescribeBattle(MatchView& view, const TalvorMatchSummary& s)
{
    const CampScores& scores = BattlefieldCampScores();
    view.Title = T("TITLE_BF");
    view.LeftName = T("BAND_RED");
    view.RightName = T("BAND_BLUE");
    view.MeTitle = T("ME_BF");
    // Rank 0 means that there is no rank, so the label leaves it out.
    view.Stats = {{std::to_string(s.Score), s.Rank ? T("ST_SCORE_RANK", s.Rank) : T("ST_SCORE")},
                  {std::to_string(s.Kills), T("ST_KILLS")},
                  {std::to_string(s.Npc), T("ST_NPC")},
                  {std::to_string(s.Streak), T("ST_STREAK")},
                  {std::to_string(s.Flags), T("ST_FLAGS")},
                  {std::to_string(s.Deaths), T("ST_DEATHS")}};
    view.Note = T("NOTE_BF", scores[0], scores[1], scores[2]);
    view.TableTitle = T("TBL_BF");
    view.Columns = {T("COL_RANK"), T("COL_NAME"), T("COL_CAMP"), T("COL_KILLS"), T("COL_NPC"), T("COL_SCORE")};
}

// Both return whether the player is among the rows.

bool ListReport(MatchView& view, const Input& input)
{
    bool found = false;
    for (const ZcRealTimeRow& row : input.Report->Rows) {
        const int32_t rank = int32_t(view.Rows.size()) + 1;
        // The rank is the place in the report, which is taken to be sorted already; the list ends
        // after TopNum rows.
        if (rank > ZcRankMessages::TopNum)
            break;
        // At most one row is marked as the player's, even if a name occurs twice. Without a name
        // the summary's rank decides, and rank 0 matches no row.
        const bool me = !found && (input.SelfName.empty() ? rank == input.S.Rank : row.Name == input.SelfName);
        view.Rows.push_back({rank, row.Name, row.Side, row.Defeat, row.BeDefeat, row.KillNpc, row.Score, me});
        found |= me;
    }
    return found;
}

bool ListArena(MatchView& view, const Input& input)
{
    std::vector<ArenaResultRow> rows = input.Arena->Rows;
    // Rows without an id are dropped before the ranks are counted, so they leave no holes.
    std::erase_if(rows, [](const ArenaResultRow& row) { return row.GlobalId == 0; });
    // The highest score comes first, and the lower id wins a tie: (50, id 9), (80, id 4), (50, id
    // 3) become ids 4, 3, 9. Widening before the minus sign keeps even the lowest 32-bit score
    // from overflowing.
    std::ranges::stable_sort(rows, {}, [](const ArenaResultRow& row) { return std::pair(-int64_t(row.Score), row.GlobalId); });
    bool found = false;
    for (const ArenaResultRow& row : rows) {
        // The id is preferred; the name serves when the own id is unknown.
        const bool me = !found && (input.SelfGid != 0 ? row.GlobalId == input.SelfGid : row.Name == input.SelfName);
        view.Rows.push_back(
            {int32_t(view.Rows.size()) + 1, row.Name, int32_t(row.Camp), row.Kills, row.Deaths, 0, row.Score, me});
        found |= me;
    }
    return found;
}

}

MatchView Build(const Input& input)
{
    const TalvorMatchSummary& s = input.S;
    MatchView view;
    // Any kind other than DragonTiger is shown as a battlefield.
    view.Kind = s.Kind == TalvorMatch::DragonTiger ? MatchKind::DragonTiger : MatchKind::Battlefield;
    view.Result = s.Result;
    view.Rank = s.Rank;
    view.Total = s.Total;
    view.ReturnUnix = ZelkServerClock::SafeUnix(s.ReturnUnix);
    view.EndUnix = ZelkServerClock::SafeUnix(s.EndUnix);
    view.BeginUnix = ZelkServerClock::SafeUnix(s.BeginUnix);
    view.ArrivedAt = input.ArrivedAt;
    // ReturnLeftOf reads the return, end and arrival times out of the view, so they must be filled
    // in above.
    view.Head = HeadLeft(view.Kind, view.BeginUnix, ReturnLeftOf(view, input.ServerNow, input.ClientNow));
    view.Word = Word(s.Result);
    view.BandKey = BandKey(s.Result);
    // The summary tells own and other score, the view left and right. A player of camp 2 with 300
    // against 450 gets 450 on the left and 300 on the right.
    view.LeftScore = s.Camp == 2 ? s.OtherCampScore : s.MyCampScore;
    view.RightScore = s.Camp == 2 ? s.MyCampScore : s.OtherCampScore;
    view.RewardsTitle = T("REWARDS");
    view.Kind == MatchKind::DragonTiger ? DescribeArena(view, s) : DescribeBattle(view, s);

    std::vector<TalvorMatchReward> rewards = s.Rewards;
    std::ranges::stable_sort(rewards, {}, &TalvorMatchReward::Kind);
    // Unknown kinds and zero amounts are left out; negative amounts stay.
    for (const auto& [kind, amount] : rewards)
        if (kind >= TalvorMatch::RewardBattleScore && kind <= TalvorMatch::RewardCorps && amount != 0)
            view.Rewards.push_back({RewardIcon(kind), RewardBold(kind, amount),
                                    RewardSub(view.Kind, kind, s.Result, s.Flags, input.FlagXp, input.FlagCorps, s.Score)});
    BuildRows(view, input);
    return view;
}

// Appends to view.Rows without clearing them, so the view must come with none. It returns early
// when the player is already among the listed rows; otherwise the own row is added from the
// summary.
void BuildRows(MatchView& view, const Input& input)
{
    const TalvorMatchSummary& s = input.S;
    const bool battle = view.Kind == MatchKind::Battlefield;
    if (battle ? !input.Report : !input.Arena)
        view.RowsNote = T(battle ? "TBL_WAIT" : "TBL_NONE_DT");
    else if (battle ? ListReport(view, input) : ListArena(view, input))
        return;
    // Without a rank there is no own row to add, and a battlefield still waiting for its report
    // shows just the note. An arena without a result goes on, so it has the note and the own row.
    if (s.Rank == 0 || (battle && !input.Report))
        return;
    view.OutsideTop = !view.Rows.empty() && view.Rows.size() < s.Rank;
    // After 10 listed rows, rank 11 follows directly, while rank 14 gets a gap row first.
    if (!view.Rows.empty() && view.Rows.size() + 1 < s.Rank)
        view.Rows.push_back({.Name = "…", .Gap = true});
    view.Rows.push_back({s.Rank, input.SelfName, s.Camp, s.Kills, s.Deaths, s.Npc, s.Score, /*me*/ true});
}

// ---- times

int64_t ReturnLeft(int64_t returnUnix, int64_t serverNow)
{
    // A server time below 1 means that it isn't known yet, which gives 0 like a time that has
    // passed.
    return serverNow < 1 || returnUnix <= serverNow ? 0 : returnUnix - serverNow;
}

int64_t ReturnLeftOf(const MatchView& view, int64_t serverNow, double clientNow)
{
    // Counting from the arrival needs both times and a summary that was pushed; otherwise the
    // server's clock decides.
    return view.ArrivedAt >= 0 && view.ReturnUnix > 0 && view.EndUnix > 0 ? LeftSinceArrival(view, view.ReturnUnix, clientNow)
                                                                          : ReturnLeft(view.ReturnUnix, serverNow);
}

int64_t ReregLeft(int64_t beginUnix, int64_t serverNow)
{
    // A begin of 5000 with 10 minutes ends at 5600, so at 5540 there are 60 seconds left. An
    // unknown begin gives 0.
    return beginUnix < 1 ? 0 : ReturnLeft(beginUnix + 60ll * ArenaMinutes(), serverNow);
}

int64_t ReregLeftOf(const MatchView& view, int64_t serverNow, double clientNow)
{
    return view.ArrivedAt >= 0 && view.BeginUnix > 0 && view.EndUnix > 0
               ? LeftSinceArrival(view, view.BeginUnix + 60ll * ArenaMinutes(), clientNow)
               : ReregLeft(view.BeginUnix, serverNow);
}

std::string Clock(int64_t seconds)
{
    // Minutes aren't folded into hours: 3725 seconds give 62:05. Negative values show as 0:00.
    seconds = std::max<int64_t>(0, seconds);
    return Format("{0}:{1:00}", seconds / 60, seconds % 60);
}

// Rounds up to whole minutes: 60 seconds are 1 minute and 61 are 2, so 0 minutes is never shown.
std::string ReregText(int64_t left) { return left < 1 ? T("BTN_REREG_NOW") : T("BTN_REREG", (left + 59) / 60); }

std::string HeadLeft(MatchKind kind, int64_t beginUnix, int64_t left)
{
    const std::string head = kind == MatchKind::DragonTiger ? T("HEAD_DT", ArenaMinutes())
                             : beginUnix < 1                ? T("HEAD_BF_NOTIME")
                                             : T("HEAD_BF", Format("{0:HH:mm}", Talvor::TalvorModule::Wall(beginUnix)));
    // The return countdown drops out of the line once it has run down.
    return left < 1 ? head : head + " · " + T("HEAD_RETURN", Clock(left));
}

std::string Head(MatchKind kind, int64_t beginUnix, int64_t returnUnix, int64_t serverNow)
{
    return HeadLeft(kind, beginUnix, ReturnLeft(returnUnix, serverNow));
}

// ---- words

std::string Word(uint8_t result) { return T(Of(result, "WORD_WIN", "WORD_LOSE", "WORD_DRAW")); }

std::string BandKey(uint8_t result) { return std::string(Of(result, "bant_zafer", "bant_yenilgi", "bant_berabere")); }

std::string CampText(MatchKind kind, int32_t camp)
{
    if (camp != 1 && camp != 2)
        return "—";
    return T(kind == MatchKind::Battlefield ? (camp == 1 ? "CAMP_RED" : "CAMP_BLUE")
                                            : (camp == 1 ? "CAMP_DRAGON" : "CAMP_TIGER"));
}

std::string_view CampHex(MatchKind kind, int32_t camp)
{
    // A camp other than 1 gets the second colour, even 0, so a caller has to check for no camp
    // itself.
    return kind == MatchKind::Battlefield ? (camp == 1 ? "#e0624f" : "#5d9ae6") : (camp == 1 ? "#3fa38a" : "#e3b45a");
}

std::string RewardIcon(uint8_t kind)
{
    constexpr const char* icons[] = {"odul_veldran", "odul_savas_puani", "odul_tecrube", "odul_sezon"};
    // An unknown kind falls back to the first icon; RewardBold does the same with its text.
    return icons[kind < std::size(icons) ? kind : 0];
}

std::string RewardBold(uint8_t kind, int64_t amount)
{
    constexpr const char* keys[] = {"R_CORPS", "R_SCORE", "R_EXP", "R_CARD"};
    const std::string number = std::to_string(amount);
    // A negative number trades its hyphen for a real minus sign, so -25 becomes −25 and 25 becomes
    // +25.
    return T(keys[kind < std::size(keys) ? kind : 0], amount < 0 ? "−" + number.substr(1) : "+" + number);
}

std::string RewardSub(MatchKind viewKind, uint8_t kind, uint8_t result, int32_t flags, int32_t flagXp, int32_t flagCorps,
                      int64_t score)
{
    const bool battle = viewKind == MatchKind::Battlefield, card = kind == TalvorMatch::RewardCardXp;
    if (kind == TalvorMatch::RewardExp)
        return T("SUB_END");
    if (kind == TalvorMatch::RewardBattleScore) {
        const std::string camp = T(Of(result, "SUB_WIN_CAMP", "SUB_LOSE_CAMP", "SUB_DRAW"));
        const int32_t least = ZelkArena::Params().MinScore;
        // In the arena, a score below the least one gets just the condition; from there on the
        // camp's result is named together with it.
        return battle ? camp : score < least ? T("SUB_LIST", least) : T("SUB_MIN", camp, least);
    }
    const int64_t forFlag = card ? flagXp : flagCorps;
    // Card points in the arena read as a reward for taking part even after a win. The flag part
    // gives the total, so 3 flags at 20 each show 60, and it is left out if either number is below
    // 1.
    return T(result == TalvorMatch::Win && (battle || !card) ? "SUB_WIN" : "SUB_JOIN")
           + (flags >= 1 && forFlag >= 1 ? " · " + T("SUB_FLAG", flags * forFlag) : "");
}

// ---- settings

int32_t KillBonus() { return ZelkArena::Params().PKRoleBonus.at(0); }

int32_t DeathBonus() { return ZelkArena::Params().PKRoleBonus.at(1); }

// A missing or senseless duration counts as 10 minutes.
int32_t ArenaMinutes() { return ZelkArena::Params().AbidanceTime < 1 ? 10 : ZelkArena::Params().AbidanceTime; }

CampScores ParseCampScores(const Base::ConfigText& cfg)
{
    // The three scores start at the fifth value of the line.
    constexpr size_t first = 4;
    for (const Base::ConfigText::Line& line : cfg.Lines()) {
        // Keys are matched by their beginning, so several lines can qualify; the first with three
        // positive scores wins.
        if (line.Section != "ER_BATTLE_INFO" || !line.Key.starts_with("battle_Game_Score_Arr"_key.Name()))
            continue;
        const auto values = Base::ConfigText::List(line.Value);
        CampScores scores{};
        // A missing value stays 0 and an unreadable one becomes -1, and either makes the check
        // below skip the line. The values 0, 0, 0, 0, 900, 500, 400 give 900, 500, 400.
        for (size_t i = 0; i < scores.size() && first + i < values.size(); i++)
            scores[i] = Base::ParseInt(values[first + i]).value_or(-1);
        if (std::ranges::min(scores) > 0)
            return scores;
    }
    return UsualScores;
}

const CampScores& BattlefieldCampScores()
{
    if (!campScores)
        campScores = ParseCampScores(Game::ZelkClientData::Config("erdata/SysBattleParam.cfg"));
    return *campScores;
}

// Replaces the kept scores, whether or not the config has been read.
void SetBattlefieldScores(const CampScores& scores) { campScores = scores; }

}
