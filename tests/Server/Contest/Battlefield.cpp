/*
 * Takes players through a battle between two camps, from the choice of a camp over the entrance
 * and the counting of kills to the honour paid at the end. A player's own state holds his camp and
 * since when he is inside, while one tally on the world holds the feats of all fighters. A camp
 * must be set before EnterBattle lets anyone in, and Close is the common way out that pays.
 * Without the season a timer for each entrant leads to Close; with it, LastStand takes over after
 * the entrance. Reports are worked out from the tally whenever they are needed.
 */
#include "Server/Contest/Battlefield.h"

#include "Base/Format.h"
#include "Protocol/Game/Contest/ArenaMessages.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Server/Contest/Contests.h"
#include "Server/Contest/Soldiers.h"
#include "Server/Core/FeatureClock.h"
#include "Server/Core/Spoken.h"
#include "Server/Guild/Guilds.h"
#include "Server/Guild/Teams.h"
#include "Server/Season/EventTimes.h"
#include "Server/Season/LastStand.h"
#include "Server/Season/Matches.h"

// The battlefield: a player chooses his camp at the herald, or comes by the season's queue.
namespace Server {

using namespace Contests;
using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t Join = 17239, WhichCamp = 75707, RedCamp = 75708, BlueCamp = 75709;
constexpr int32_t ForWinning = 1000, ForDraw = 600, ForLosing = 500;    // as the client explains them
constexpr int64_t BattleMs = 300'000;                                   // without the season; as the client counts down

// A camp without Since means that he has applied but is not inside. Since also tells one stay from
// the next, which the closing timer relies on.
struct Battle {
    int32_t Camp = BattlefieldCamp::None;
    std::optional<int64_t> Since;    // in the world's time
};

// This hangs on the character and not on the player as Battle does, so clearing the battle leaves
// it alone.
struct LastBattle {    // of a character
    std::optional<ZcRealTimeInfo> Report;
};

/// The battle that runs, for all who are in it.
struct Field {
    int64_t Since = 0, BeginTime = 0;                // in the world's time, and by the calendar
    std::map<uint32_t, Season::Feats> Feats = {};    // by player
};

struct BattleHours {
    FeatureClock Clock;    // only told: here the field is always open
};

Battle& BattleOf(Player& player) { return player.More.Get<Battle>(); }
Field& FieldOf(GameWorld& world) { return world.More.Get<Field>(); }

ZcRealTimeInfo ReportOf(Player& player);

void Tell(Player& player, uint16_t code) { player.Send(BattlefieldMessages::Info(code)); }

void Apply(Player& player, int32_t camp)
{
    BattleOf(player).Camp = camp;
    Tell(player, BattlefieldInfo::ApplySuccess);
}

// Ends the battle for one player. If he is not inside, he merely loses his application and the
// report of his last battle, and gets neither honour nor a journey back.
void Close(Player& player, int32_t winner)
{
    // The report must be made before the next line clears the camp and Since that it depends on.
    // It therefore shows his honour as it was before this battle's reward.
    const auto report = BattleOf(player).Since ? std::optional(ReportOf(player)) : std::nullopt;
    BattleOf(player) = {};
    player.Who.More.Get<LastBattle>().Report = Season::IsOn(player.World) ? report : std::nullopt;
    if (!report)
        return;
    // Whoever is inside has an entry, since EnterBattle makes one and the tally is emptied only
    // when nobody is inside. Without that, at() would throw.
    const Season::Feats& feats = FieldOf(player.World).Feats.at(player.Who.GlobalId);
    // Before the bonus, a red player gets 1000 if red has won, 500 if blue has, and 600 if the
    // winner is 0. A number that is neither 0 nor a camp gives both sides 500.
    const auto honour = int32_t(Season::WithBonus(player.World, TalvorExtraKind::BattleScore,
                                                  winner == 0              ? ForDraw
                                                  : report->Side == winner ? ForWinning
                                                                           : ForLosing));
    Tell(player, BattlefieldInfo::BattleClose);
    GainHonour(player, honour);
    Season::BattleEnded(player, *report, feats, winner, honour);
    Return(player);
}

// Red kills count up and all others down, so 3 and 2 red kills against 4 blue ones leave a lead of
// 1 and red wins. Equal sums give 0, a draw. Kills of those who have since gone still count, as
// their entries stay in the tally.
int32_t WinnerByKills(GameWorld& world)
{
    int64_t lead = 0;    // of the red ones
    for (const auto& [_, feats] : FieldOf(world).Feats)
        lead += feats.Camp == BattlefieldCamp::Red ? int64_t(feats.Kills) : -int64_t(feats.Kills);
    return lead > 0 ? BattlefieldCamp::Red : lead < 0 ? BattlefieldCamp::Blue : 0;
}

void EnterBattle(Player& player)
{
    Battle& battle = BattleOf(player);
    if (battle.Camp == BattlefieldCamp::None)
        return Tell(player, BattlefieldInfo::NoApply);
    // The first one in starts a new battle with an empty tally. This has to come before his own
    // entry is added and his Since is set, or the old feats would be kept.
    if (std::ranges::none_of(player.World.Players(), [](Player* other) { return Battlefield::IsInside(*other); }))
        FieldOf(player.World) = {player.World.Now, Guilds::Today()};
    // Whoever comes back into the same battle keeps his kills and deaths, but his entry takes the
    // camp he has now.
    FieldOf(player.World).Feats.try_emplace(player.Who.GlobalId).first->second.Camp = battle.Camp;
    // Since is set before the visit, so he already counts as inside when he arrives.
    battle.Since = player.World.Now;
    Visit(player, LastStand::Scene, battle.Camp, LastStand::ShelterOf(player.World, battle.Camp));
    Tell(player, BattlefieldInfo::EnterSuccess);
    if (Season::IsOn(player.World))
        return LastStand::Join(player);    // which has its own end
    if (Soldiers::In(player.World, LastStand::Scene).empty())
        LastStand::Muster(player);
    // The end is reckoned from the start of the battle, not from the entrance: who comes 120
    // seconds late gets a timer of 180 seconds, and all finish together.
    const int64_t left = FieldOf(player.World).Since + BattleMs - player.World.Now;
    // If he has left meanwhile, or left and entered again later, Since differs and the old timer
    // does nothing. Closing one player keeps the tally, so the next timer still finds the same
    // winner.
    Later(player, float(left) / 1000, [since = battle.Since](Player& who) {
        if (BattleOf(who).Since == since)
            Close(who, WinnerByKills(who.World));
    });
}

/// A team fights side by side. Any other goes where he wants, or where there are fewer players.
int32_t CampFor(Player& player, std::optional<int32_t> wanted = {})
{
    // The first teammate with a camp decides, even against the player's wish. The player himself
    // is skipped, or his own earlier camp would bind him.
    for (Player* const mate : Teams::Of(player))
        if (const int32_t camp = BattleOf(*mate).Camp; mate != &player && camp != BattlefieldCamp::None)
            return camp;
    if (wanted)
        return *wanted;
    // Counts red players inside minus the others: 3 against 2 gives 1, so the newcomer goes to
    // blue. At a tie he goes to red, unless soldiers exist and the lot, drawn in that case alone,
    // sends him to blue.
    int32_t moreRed = 0;
    for (Player* const each : player.World.Players())
        moreRed += !Battlefield::IsInside(*each) ? 0 : BattleOf(*each).Camp == BattlefieldCamp::Red ? 1 : -1;
    const bool byLot = moreRed == 0 && Soldiers::Exist(player.World) && player.World.Dice.Range(0, 2) == 0;
    return moreRed > 0 || byLot ? BattlefieldCamp::Blue : BattlefieldCamp::Red;
}

/// The herald takes those who choose a camp there at once. At the envoy they come back for it.
void AskBattleCamp(Player& player, Npc& herald)
{
    // Builds the answer for one camp. It holds the camp by value, because it runs after this
    // function has returned.
    const auto joins = [](int32_t camp) {
        return [camp](Player& who, Npc& by) {
            Talks::End(who);
            const int32_t given = CampFor(who, camp);
            if (given != camp)
                who.Tell(Spoken("Takım arkadaşlarınla aynı tarafta savaşırsın.", "You fight on your team's side."));
            Apply(who, given);
            if (by.What.ExcelId == Herald)
                EnterBattle(who);
            else
                who.Tell(Spoken("Girmek için elçiye yeniden sor.", "Ask the envoy again to enter."));
        };
    };
    Talks::Show(
        player, herald,
        {WhichCamp, {{{.TextId = RedCamp}, joins(BattlefieldCamp::Red)}, {{.TextId = BlueCamp}, joins(BattlefieldCamp::Blue)}}});
}

void OnEnvoyAsked(Player& player, Npc& envoy)
{
    if (BattleOf(player).Camp == BattlefieldCamp::None)
        return AskBattleCamp(player, envoy);
    Talks::End(player);
    EnterBattle(player);
}

// After a command that is understood, or none at all, the current state is told; an unknown one
// gets the usage line instead.
void OnBattleCommand(Player& player, const GmWords& words)
{
    const std::string what = words.Text(0);
    FeatureClock& clock = player.World.More.Get<BattleHours>().Clock;
    if (what == "ac") {
        for (Player* const each : player.World.Players())
            Tell(*each, BattlefieldInfo::BattleOpen);
    } else if (what == "basvur") {
        // Anything but "mavi" means red, and the team's camp is not asked for here.
        Apply(player, words.Text(1) == "mavi" ? BattlefieldCamp::Blue : BattlefieldCamp::Red);
    } else if (what == "gir") {
        EnterBattle(player);
    } else if (what == "kapat" || what == "sifirla") {
        // This goes through everyone in the world, so applications of players outside are dropped
        // as well.
        for (Player* const each : player.World.Players())
            Close(*each, words.Int(1));
    } else if (!what.empty() && !clock.Obey(player.World, words)) {
        return player.Tell("kullanım: .savas [ac|basvur kirmizi|basvur mavi|gir|kapat <kazanan>|sifirla|saat off]");
    }
    player.Tell(Zelk::Base::Format("savaş alanı saat={0} kamp={1} içeride={2}", clock.Text(player.World), BattleOf(player).Camp,
                                   int32_t(BattleOf(player).Since.has_value())));
}

// CampOf is -1 for anyone not on a visit, so standing in the scene is not enough.
bool TakesPart(Player& player) { return player.Scene == LastStand::Scene && CampOf(player) > 0; }

// Finds the entry or makes one with the current camp. An existing entry keeps the camp it has.
Season::Feats& FeatsOf(Player& player)
{
    return FieldOf(player.World).Feats.try_emplace(player.Who.GlobalId, CampOf(player)).first->second;
}

void BeatenInBattle(Player& dead, Player& by)
{
    if (!TakesPart(dead) || !TakesPart(by))
        return;
    // The death is counted first and ends the dead one's streak; his best streak remains.
    Battlefield::Lost(dead);
    Season::Feats& winner = FeatsOf(by);
    winner.Kills++;
    winner.BestStreak = std::max(winner.BestStreak, ++winner.Streak);
}

void ForgetBattle(Player& player)
{
    // Going elsewhere forfeits the battle without honour or report. An applicant who is not inside
    // keeps his camp while he travels.
    if (Battlefield::IsInside(player) && player.Scene != LastStand::Scene)
        BattleOf(player) = {};
}

const Area battlefield("Battlefield", {.GmCommands = {{".savas", OnBattleCommand}},
                                       .Choices = {{Herald, Join, AskBattleCamp}, {Envoy, Join, OnEnvoyAsked}},
                                       .Arrived = ForgetBattle,
                                       .Beaten = BeatenInBattle});

ZcRealTimeInfo ReportOf(Player& player)
{
    const Battle& battle = BattleOf(player);
    for (Player* const soldier : Soldiers::In(player.World, LastStand::Scene))
        FeatsOf(*soldier);    // they are listed from the beginning
    const Field& field = FieldOf(player.World);
    std::vector<ZcRealTimeRow> rows;
    // Rows are made for those in the world who have an entry, even if they have left the
    // battlefield. Entries of players who are offline give no row.
    for (Player* const each : player.World.Players())
        if (const auto feats = field.Feats.find(each->Who.GlobalId); feats != field.Feats.end())
            rows.push_back({.Pro = uint8_t(each->Who.Profession),
                            .Side = uint8_t(feats->second.Camp),
                            .RoleId = each->Who.GlobalId,
                            .Defeat = feats->second.Kills,
                            .BeDefeat = feats->second.Deaths,
                            .Name = each->Who.Name});
    ZcRealTimeInfo report{.Version = int32_t((player.World.Now - field.Since) / 1000),
                          .BattleBeginTime = field.BeginTime,
                          .Side = uint8_t(battle.Camp),
                          .QueryRoleId = player.Who.GlobalId,
                          .BattleScore = Honour(player)};
    // A kill is worth 100 points, so 3 kills make 300. The camps' sums are taken here, before the
    // list is cut, so that they include fighters below the last place shown.
    for (ZcRealTimeRow& row : rows) {
        row.Score = row.Defeat * 100;
        (row.Side == BattlefieldCamp::Red ? report.RedScore : report.BlueScore) += row.Score;
    }
    // Highest score first; equal scores keep the order in which the world lists the players.
    std::ranges::stable_sort(rows, std::greater(), &ZcRealTimeRow::Score);
    for (size_t i = 0; i < rows.size(); i++) {
        rows[i].Index = uint8_t(i + 1);
        if (rows[i].RoleId == player.Who.GlobalId)
            std::tie(report.Index, report.PersonalScore, report.Defeat) =
                std::tuple(rows[i].Index, rows[i].Score, rows[i].Defeat);
    }
    // Cut only after the ranks are given, so a player below the last row still learns his own
    // place and score.
    rows.resize(std::min<size_t>(rows.size(), ZcRankMessages::TopNum));
    report.Rows = std::move(rows);
    // While the last stand runs, its own scores replace the sums made from kills.
    if (LastStand::Runs(player.World)) {
        report.RedScore = uint32_t(LastStand::Score(player.World, LastStand::Red));
        report.BlueScore = uint32_t(LastStand::Score(player.World, LastStand::Blue));
    }
    return report;
}

}

void Battlefield::Admit(Player& player)
{
    // Any earlier application is overwritten: the team decides, or else the balance of the camps.
    BattleOf(player).Camp = CampFor(player);
    EnterBattle(player);
}

void Battlefield::End(Player& player, int32_t winner) { Close(player, winner); }
bool Battlefield::IsInside(Player& player) { return BattleOf(player).Since.has_value(); }

void Battlefield::Lost(Player& dead)
{
    Season::Feats& feats = FeatsOf(dead);
    feats.Deaths++;
    feats.Streak = 0;
}

void Battlefield::SendReport(Player& player)
{
    // Inside, the report is made afresh. Outside, the stored one is sent, which exists only if the
    // season was on when his battle closed.
    if (const auto report = IsInside(player) ? ReportOf(player) : player.Who.More.Get<LastBattle>().Report)
        player.Send(ZcRankMessages::RealTime(*report));
    else
        Tell(player, BattlefieldInfo::BattleNoExist);
}

}
