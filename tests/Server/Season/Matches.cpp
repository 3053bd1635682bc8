/*
 * Turns the end of a battlefield or arena match into a summary for the player. BattleEnded and
 * ArenaEnded bring their different reports into one form seen from his side, and Conclude adds the
 * rewards, keeps the result as his last match and sends it. Flags are counted apart, as their
 * deeds happen during the battle, and wait in his Record until Conclude takes them.
 */
#include "Server/Season/Matches.h"

#include "Features/Season/TalvorSeasonData.h"

namespace Server::Season {

using namespace Zelk::Protocol::Game;

namespace {

constexpr int32_t ExpForLevel = 20;

struct Record {
    std::optional<TalvorMatchSummary> Last;
    uint16_t Flags = 0;    // brought home since then
};

const auto flagCounter = Deeds().Subscribe([](Player& player, std::string_view deed, int32_t times) {
    if (deed == "BgFlagCapture")
        player.Who.More.Get<Record>().Flags += uint16_t(times);
});

uint8_t ResultOf(int32_t camp, int32_t winner)
{
    return winner == 0 ? TalvorMatch::Draw : camp == winner ? TalvorMatch::Win : TalvorMatch::Lose;
}

int32_t TimesIn(const TalvorMatchSummary& match, std::string_view deed)
{
    // The comparisons yield 1 or 0. A won battle with two flags counts BgJoin once, BgWin once and
    // BgFlagCapture twice.
    if (match.Kind == TalvorMatch::DragonTiger)
        return deed == "ArenaJoin";
    return deed == "BgFlagCapture" ? match.Flags : deed == "BgJoin" || (deed == "BgWin" && match.Result == TalvorMatch::Win);
}

void Conclude(Player& player, TalvorMatchSummary match, int32_t honour)
{
    if (!IsOn(player.World))
        return;
    Record& record = player.Who.More.Get<Record>();
    // Worked out before Gain, so that a level gained by it can't change the sum. Level 30 gives
    // 600.
    const int32_t exp = ExpForLevel * player.Who.Level;
    int32_t cardXp = 0;    // the card has it already, from the deeds
    player.Gain(exp);
    match.EndUnix = Now(player.World);
    // Takes the count and sets it back to 0 for the next match. It must come before the loop
    // below, where TimesIn reads match.Flags.
    match.Flags = std::exchange(record.Flags, 0);
    match.Rewards = {{TalvorMatch::RewardBattleScore, honour}, {TalvorMatch::RewardExp, exp}};
    for (const auto& [deed, points] : Zelk::Talvor::TalvorSeasonData::Xp())
        cardXp += points * TimesIn(match, deed);
    match.Rewards.push_back({TalvorMatch::RewardCardXp, cardXp});
    record.Last = match;
    player.Send(TalvorMessages::MatchSummary(TalvorResult::Ok, 0, match));
}

}

void BattleEnded(Player& player, const ZcRealTimeInfo& report, const Feats& feats, int32_t winner, int32_t honour)
{
    const bool red = report.Side == BattlefieldCamp::Red;
    Did(player, "BgJoin");
    // A draw has winner 0, which is no camp, so neither side gets the deed.
    if (report.Side == winner)
        Did(player, "BgWin");
    Conclude(player,
             {.Kind = TalvorMatch::Battlefield,
              .Result = ResultOf(report.Side, winner),
              .Camp = report.Side,
              .BeginUnix = report.BattleBeginTime,
              .MyCampScore = red ? report.RedScore : report.BlueScore,
              .OtherCampScore = red ? report.BlueScore : report.RedScore,
              .Score = report.PersonalScore,
              .Rank = uint16_t(report.Index),
              .Total = uint16_t(report.Rows.size()),
              .Kills = uint16_t(report.Defeat),
              .Deaths = uint16_t(feats.Deaths),
              .Npc = uint16_t(report.KillNpc),
              .Streak = uint16_t(feats.BestStreak)},
             honour);
}

void ArenaEnded(Player& player, const ArenaResult& result, int64_t began, int32_t honour, float linger)
{
    // The player must have a row in the result, as it is used at once. His place among the rows
    // also gives his rank below: the third row is rank 3.
    const auto own = std::ranges::find(result.Rows, player.Who.GlobalId, &ArenaResultRow::GlobalId);
    const bool dragon = own->Camp == ArenaCamp::Dragon;
    // Dragon is 1 and Tiger 2 here, matching the camp given to ResultOf; 0 stands for equal
    // scores.
    const int32_t winner = result.DragonScore == result.TigerScore ? 0 : result.DragonScore > result.TigerScore ? 1 : 2;
    Conclude(player,
             {.Kind = TalvorMatch::DragonTiger,
              .Result = ResultOf(dragon ? 1 : 2, winner),
              .Camp = uint8_t(dragon ? 1 : 2),
              .BeginUnix = began,
              .ReturnUnix = Now(player.World) + int64_t(linger),
              .MyCampScore = dragon ? result.DragonScore : result.TigerScore,
              .OtherCampScore = dragon ? result.TigerScore : result.DragonScore,
              .Score = own->Score,
              .Rank = uint16_t(own - result.Rows.begin() + 1),
              .Total = uint16_t(result.Rows.size()),
              .Kills = uint16_t(own->Kills),
              .Deaths = uint16_t(own->Deaths)},
             honour);
}

// Empty until a first match has been concluded while the season was on.
std::optional<TalvorMatchSummary> LastMatch(Player& player) { return player.Who.More.Get<Record>().Last; }

}
