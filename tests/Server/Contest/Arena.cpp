#include "Base/Format.h"
#include "Protocol/Game/Contest/ArenaMessages.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/FeatureClock.h"
#include "Server/Guild/Guilds.h"
#include "Server/Items/Bag.h"
#include "Server/Season/Matches.h"

// The arena: whoever signs up fights for the dragon a little later. Its score buys items.
namespace Server {

using namespace Contests;
using namespace Zelk::Protocol::Game;

namespace {

constexpr uint8_t ArenaScene = 112;
constexpr uint16_t ExchangePanel = 162, ForItems = 2;
constexpr int32_t Others = 9, Rounds = 8, Prize = 500;
constexpr float WaitSeconds = 15, RoundSeconds = 5, LingerSeconds = 15;
enum ExchangeResult : uint16_t { Done, BagIsFull, TooFewPoints, NoSuchItem, WrongPrice };

struct Match {
    enum { Idle, Waiting, Running } Stage = Idle;
    int32_t Step = 0;    // counts on with every stage, so that an old timer knows that it is too late
    ArenaResult Scores;
    int64_t Began = 0;
    int32_t BoughtToday = 0;
};

struct Hours {
    FeatureClock Clock;    // only told: here the arena is always open
};

Match& MatchOf(Player& player) { return player.More.Get<Match>(); }

void Next(Player& player, float seconds, std::function<void(Player&)> stage)
{
    Later(player, seconds, [step = ++MatchOf(player).Step, stage = std::move(stage)](Player& who) {
        if (MatchOf(who).Step == step)
            stage(who);
    });
}

void End(Player& player)
{
    Match& match = MatchOf(player);
    if (std::exchange(match.Stage, Match::Idle) != Match::Running)
        return;
    std::ranges::stable_sort(match.Scores.Rows, std::greater(), &ArenaResultRow::Score);
    player.Send(ArenaMessages::End(match.Scores));
    GainHonour(player, Prize);
    Season::ArenaEnded(player, match.Scores, match.Began, Prize, LingerSeconds);
    Next(player, LingerSeconds, Return);
}

void Fight(Player& player, int32_t round)
{
    constexpr uint32_t ForKill = 60, ForDeath = 10;
    ArenaResult& scores = MatchOf(player).Scores;
    for (size_t i = 0; i < scores.Rows.size(); i++) {
        ArenaResultRow &winner = scores.Rows[i], &loser = scores.Rows[i ^ 1];
        if ((i * 7 + size_t(round) * 3) % 5 > 1)
            continue;
        const bool dragon = winner.Camp == ArenaCamp::Dragon;
        winner.Kills++;
        winner.Score += ForKill;
        loser.Deaths++;
        loser.Score += ForDeath;
        (dragon ? scores.DragonKills : scores.TigerKills)++;
        scores.DragonScore += dragon ? ForKill : ForDeath;
        scores.TigerScore += dragon ? ForDeath : ForKill;
    }
    player.Send(ArenaMessages::Update(scores.DragonScore, scores.TigerScore, scores.DragonKills, scores.TigerKills));
    Next(player, RoundSeconds, [round](Player& who) { round < Rounds ? Fight(who, round + 1) : End(who); });
}

void Begin(Player& player)
{
    Match& match = MatchOf(player);
    match.Stage = Match::Running;
    match.Scores = {.Rows = {{.GlobalId = player.Who.GlobalId, .Camp = ArenaCamp::Dragon, .Name = player.Who.Name}}};
    for (int32_t i = 1; i <= Others; i++)
        match.Scores.Rows.push_back(
            {.GlobalId = RivalAt(i).Id, .Camp = uint32_t(i % 2 ? ArenaCamp::Tiger : ArenaCamp::Dragon), .Name = RivalAt(i).Name});
    Visit(player, ArenaScene, ArenaCamp::Dragon);
    player.Send(ArenaMessages::Begin(Guilds::Today()));
    match.Began = Season::Now(player.World);
    Season::Did(player, "ArenaJoin");
    Fight(player, 1);
}

void SignUp(Player& player)
{
    if (MatchOf(player).Stage != Match::Idle)
        return;
    MatchOf(player).Stage = Match::Waiting;
    player.Send(ArenaMessages::EnterCount(Others + 1));
    Next(player, WaitSeconds, Begin);
}

void SignOff(Player& player)
{
    Match& match = MatchOf(player);
    if (match.Stage == Match::Waiting)
        player.Send(ArenaMessages::Cancel(player.Who.GlobalId, Others + 1));
    match.Stage = Match::Idle;
    match.Step++;
}

void ShowPoints(Player& player)
{
    player.Send(ArenaMessages::TodayScoreAll(0, 0, 0, MatchOf(player).BoughtToday));
    player.Send(ArenaMessages::TodayScore(ArenaMessages::TodayTotal, Honour(player)));
}

void OpenShop(Player& player)
{
    player.Send({FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, ExchangePanel, ForItems, NoPara});
    ShowPoints(player);
}

void OnExchange(Player& player, const HPackMessage& request)
{
    const auto wanted = ArenaMessages::ParseExchange(request);
    const auto offer = OfferOf(player, "ScoreExchangeItem.bin", uint32_t(wanted.RowId));
    const ExchangeResult result = !offer || offer->Item != wanted.ItemId            ? NoSuchItem
                                  : offer->Price != wanted.Price                    ? WrongPrice
                                  : offer->Price > Honour(player)                   ? TooFewPoints
                                  : !Bag::GiveAll(player, uint32_t(offer->Item), 1) ? BagIsFull
                                                                                    : Done;
    if (result == Done) {
        MatchOf(player).BoughtToday++;
        player.Send(ArenaMessages::BattleScoreChanged(Honour(player) -= offer->Price, offer->Price, /*consumed*/ true));
    }
    player.Send(ArenaMessages::ExchangeResult(wanted.Type, result, Honour(player), MatchOf(player).BoughtToday));
}

void OnGm(Player& player, const GmWords& words)
{
    static const std::map<std::string, void (*)(Player&)> Stages = {{"kayit", SignUp}, {"bekleme", SignOff}, {"basla", Begin},
                                                                    {"bitir", End},    {"cik", Return},      {"takas", OpenShop}};
    FeatureClock& clock = player.World.More.Get<Hours>().Clock;
    if (Stages.contains(words.Text(0))) {
        Stages.at(words.Text(0))(player);
    } else if (words.Text(0) == "puan") {
        Honour(player) = std::max(words.Int(1), 0);
        ShowPoints(player);
    } else if (words.Count() > 0 && !clock.Obey(player.World, words)) {
        return player.Tell("kullanım: .arena [kayit|bekleme|basla|bitir|cik|takas|puan <n>|saat <ss:dd>|saat off]");
    }
    player.Tell(Zelk::Base::Format("arena saat={0} pencere=1 durum={1} puan={2}", clock.Text(player.World),
                                   int32_t(MatchOf(player).Stage), Honour(player)));
}

const Area arena("Arena",
                 {.Requests = {{FmiCmd::FMI_CTOS_ER_PK_DRAGONTIGERPK_ENTERFOR, [](Player& p, const HPackMessage&) { SignUp(p); }},
                               {FmiCmd::FMI_CTOS_ER_DRAGONTIGERPK_ENTEROFF, [](Player& p, const HPackMessage&) { SignOff(p); }},
                               {FmiCmd::FMI_CTOS_ER_EXCHANGE_SCORE, OnExchange}},
                  .GmCommands = {{".arena", OnGm}},
                  .Choices = {{Herald, Asks::Arena, Chosen<SignUp>}, {Herald, Asks::HonourShop, Chosen<OpenShop>}}});

}

void Contests::SignUpForArena(Player& player) { SignUp(player); }

}
