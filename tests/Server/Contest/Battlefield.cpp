#include "Server/Contest/Battlefield.h"

#include "Base/Format.h"
#include "Protocol/Game/Contest/ArenaMessages.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/FeatureClock.h"
#include "Server/Guild/Guilds.h"
#include "Server/Season/LastStand.h"
#include "Server/Season/Matches.h"

// The battlefield: a player chooses his camp at the herald, and the scores rise for as long as he is there.
namespace Server {

using namespace Contests;
using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t Join = 17239, WhichCamp = 75707, RedCamp = 75708, BlueCamp = 75709;
constexpr int32_t Fighters = 12, ForWinning = 1000, ForLosing = 500;
constexpr float BattleSeconds = 120;

struct Battle {
    int32_t Camp = BattlefieldCamp::None;
    std::optional<int64_t> Since;    // in the world's time
    int64_t BeginTime = 0;
    std::optional<ZcRealTimeInfo> Final;    // of the battle before
};

struct Hours {
    FeatureClock Clock;    // only told: here the field is always open
};

Battle& BattleOf(Player& player) { return player.More.Get<Battle>(); }

ZcRealTimeInfo ReportOf(Player& player);

void Tell(Player& player, uint16_t code) { player.Send(BattlefieldMessages::Info(code)); }

void Apply(Player& player, int32_t camp)
{
    BattleOf(player).Camp = camp;
    Tell(player, BattlefieldInfo::ApplySuccess);
}

void Close(Player& player, int32_t winner)
{
    const auto report = BattleOf(player).Since ? std::optional(ReportOf(player)) : std::nullopt;
    BattleOf(player) = {.Final = Season::IsOn(player.World) ? report : std::nullopt};
    if (!report)
        return;
    const int32_t honour = report->Side == winner ? ForWinning : ForLosing;
    Tell(player, BattlefieldInfo::BattleClose);
    GainHonour(player, honour);
    Season::BattleEnded(player, *report, winner, honour);
    Return(player);
}

void Enter(Player& player)
{
    Battle& battle = BattleOf(player);
    if (battle.Camp == BattlefieldCamp::None)
        return Tell(player, BattlefieldInfo::NoApply);
    battle.Since = player.World.Now;
    battle.BeginTime = Guilds::Today() - 1;
    Visit(player, LastStand::Scene, battle.Camp, LastStand::CampAt(battle.Camp));
    Tell(player, BattlefieldInfo::EnterSuccess);
    Season::Did(player, "BgJoin");
    if (Season::IsOn(player.World))
        return LastStand::Join(player);    // which has its own end
    Later(player, BattleSeconds, [since = battle.Since](Player& who) {
        if (BattleOf(who).Since == since)
            Close(who, BattlefieldCamp::Red);
    });
}

void AskCamp(Player& player, Npc& herald)
{
    const auto joins = [](int32_t camp) {
        return [camp](Player& who, Npc&) {
            Talks::End(who);
            Apply(who, camp);
            Enter(who);
        };
    };
    Talks::Show(
        player, herald,
        {WhichCamp, {{{.TextId = RedCamp}, joins(BattlefieldCamp::Red)}, {{.TextId = BlueCamp}, joins(BattlefieldCamp::Blue)}}});
}

void OnGm(Player& player, const GmWords& words)
{
    const std::string what = words.Text(0);
    FeatureClock& clock = player.World.More.Get<Hours>().Clock;
    if (what == "ac") {
        for (Player* const each : player.World.Players())
            Tell(*each, BattlefieldInfo::BattleOpen);
    } else if (what == "basvur") {
        Apply(player, words.Text(1) == "mavi" ? BattlefieldCamp::Blue : BattlefieldCamp::Red);
    } else if (what == "gir") {
        Enter(player);
    } else if (what == "kapat" || what == "sifirla") {
        for (Player* const each : player.World.Players())
            Close(*each, words.Int(1));
    } else if (!what.empty() && !clock.Obey(player.World, words)) {
        return player.Tell("kullanım: .savas [ac|basvur kirmizi|basvur mavi|gir|kapat <kazanan>|sifirla|saat off]");
    }
    player.Tell(Zelk::Base::Format("savaş alanı saat={0} kamp={1} içeride={2}", clock.Text(player.World), BattleOf(player).Camp,
                                   int32_t(BattleOf(player).Since.has_value())));
}

const Area battlefield("Battlefield", {.GmCommands = {{".savas", OnGm}}, .Choices = {{Herald, Join, AskCamp}}});

ZcRealTimeInfo ReportOf(Player& player)
{
    constexpr uint32_t OwnPlace = 4, Army = 12;    // each fighter stands for so many in the camp's total
    const Battle& battle = BattleOf(player);
    const auto effort = uint32_t((player.World.Now - *battle.Since) / 5000 + 8);
    ZcRealTimeInfo report{.Version = int32_t(effort),
                          .BattleBeginTime = battle.BeginTime,
                          .Side = uint8_t(battle.Camp),
                          .Index = OwnPlace,
                          .QueryRoleId = player.Who.GlobalId,
                          .BattleScore = Honour(player)};
    for (uint32_t place = 1; place <= Fighters; place++) {
        const bool own = place == OwnPlace;
        const Rival who =
            own ? Rival{player.Who.Name, player.Who.GlobalId, uint8_t(player.Who.Profession)} : RivalAt(20 + int32_t(place));
        ZcRealTimeRow row{.Index = uint8_t(place),
                          .Pro = who.Profession,
                          .Side = uint8_t(own ? battle.Camp : 2 - int32_t(place % 2)),
                          .RoleId = who.Id,
                          .Defeat = effort * (Fighters + 2 - place) / 5,
                          .KillNpc = effort + place % 3,
                          .Name = who.Name};
        row.Score = row.Defeat * 100 + row.KillNpc * 10;
        (row.Side == BattlefieldCamp::Red ? report.RedScore : report.BlueScore) += row.Score * Army;
        if (own) {
            report.PersonalScore = row.Score;
            report.Defeat = row.Defeat;
            report.KillNpc = row.KillNpc;
        }
        if (place <= ZcRankMessages::TopNum)
            report.Rows.push_back(std::move(row));
    }
    if (LastStand::Runs(player.World)) {
        report.RedScore = uint32_t(LastStand::Score(player.World, LastStand::Red));
        report.BlueScore = uint32_t(LastStand::Score(player.World, LastStand::Blue));
    }
    return report;
}

}

void Battlefield::Admit(Player& player)
{
    BattleOf(player).Camp = BattlefieldCamp::Red;
    Enter(player);
}

void Battlefield::End(Player& player, int32_t winner) { Close(player, winner); }
bool Battlefield::IsInside(Player& player) { return BattleOf(player).Since.has_value(); }

void Battlefield::SendReport(Player& player)
{
    if (const auto report = IsInside(player) ? ReportOf(player) : BattleOf(player).Final)
        player.Send(ZcRankMessages::RealTime(*report));
    else
        Tell(player, BattlefieldInfo::BattleNoExist);
}

}
