/*
 * Runs one arena match after another and the shop where the honour is spent. SignUp fills Waiting
 * and, when no match runs, starts a clock; BeginByClock warns, Begin moves those who wait into
 * Fighting and gives them camps and rows in Scores, and End pays them and starts the clock for
 * latecomers. Next chains these stages and numbers them in Step, so that at most one pending stage
 * counts. Beaten keeps the score and can end the match early, as can Desert. Players are held by
 * object id and looked up at use, since they may leave in between.
 */
#include "Base/Format.h"
#include "Protocol/Game/Contest/ArenaMessages.h"
#include "Server/Combat/Fighting.h"
#include "Server/Contest/Contests.h"
#include "Server/Contest/Soldiers.h"
#include "Server/Core/FeatureClock.h"
#include "Server/Core/Spoken.h"
#include "Server/Guild/Guilds.h"
#include "Server/Items/Bag.h"
#include "Server/Season/EventTimes.h"
#include "Server/Season/Matches.h"

// The arena: who signed up fights for the dragon or the tiger, and soldiers fill the gaps. The score buys items.
namespace Server {

using namespace Contests;
using namespace Zelk::Protocol::Game;

namespace {

constexpr uint16_t ExchangePanel = 162, ForItems = 2;
constexpr uint32_t ForKill = 60, ForDeath = 10, KillsToWin = 10;
constexpr float WaitAlone = 10, WaitForOthers = 85, MatchSeconds = 600, LingerSeconds = 15, FromMiddle = 8;
enum ExchangeResult : uint16_t { Done, BagIsFull, TooFewPoints, NoSuchItem, WrongPrice };

/// There is one match at a time.
struct Match {
    std::vector<uint32_t> Waiting, Fighting;    // by object id
    int32_t Step = 0;                           // counts on with every stage, so that an old timer knows that it is too late
    ArenaResult Scores;
    int64_t Began = 0;
    bool IsCalled = false;    // those who wait know that it begins
};

struct Shopping {
    int32_t BoughtToday = 0;
};

struct Hours {
    static constexpr int32_t From = FeatureClock::At(1), Until = FeatureClock::At(23, 59);    // as the client's table has them

    FeatureClock Clock;    // only told: who signs up at another hour may fight, too
};

Match& MatchOf(GameWorld& world) { return world.More.Get<Match>(); }
int32_t& BoughtToday(Player& player) { return player.More.Get<Shopping>().BoughtToday; }

std::vector<Player*> Those(GameWorld& world, const std::vector<uint32_t>& crids)
{
    // Keeps the order of the ids and leaves out who is no longer in the world, so the result can
    // be shorter than the list.
    std::vector<Player*> players;
    for (const uint32_t crid : crids)
        if (Player* const player = world.Find<Player>(crid))
            players.push_back(player);
    return players;
}

void TellAll(GameWorld& world, const std::vector<uint32_t>& crids, const SPackMessage& message)
{
    for (const Player* const player : Those(world, crids))
        player->Send(message);
}

void Next(GameWorld& world, float seconds, std::function<void(GameWorld&)> stage)
{
    // Raising Step makes the timer set before void: if a wait has number 4 and another sign-up
    // makes it 5, the first timer finds 5 and does nothing. What mustn't disturb the pending stage
    // has to use World.After instead.
    world.After(seconds, [&world, step = ++MatchOf(world).Step, stage = std::move(stage)] {
        if (MatchOf(world).Step == step)
            stage(world);
    });
}

const ArenaResultRow& RowOf(const Player& player, const ArenaResult& scores)
{
    // The result is used unchecked, so the player must have a row. Begin writes one for each
    // player it sends to fight.
    return *std::ranges::find(scores.Rows, player.Who.GlobalId, &ArenaResultRow::GlobalId);
}

bool HasWon(const Player& player, const ArenaResult& scores)
{
    const bool isDragon = RowOf(player, scores).Camp == ArenaCamp::Dragon;
    // Both camps win a draw: after five kills each it stands at 350 to 350, and either comparison
    // holds.
    return isDragon ? scores.DragonScore >= scores.TigerScore : scores.TigerScore >= scores.DragonScore;
}

/// The winner's share, or the loser's; who has hardly fought gets less for a victory.
int32_t PrizeOf(const Player& player, const ArenaResult& scores)
{
    constexpr uint32_t hardly = 60;
    // Five deaths without a kill make 50, so a victory brings 300; a single kill makes 60 and
    // brings 500.
    return !HasWon(player, scores) ? 200 : RowOf(player, scores).Score < hardly ? 300 : 500;
}

void BeginByClock(GameWorld& world);

void End(GameWorld& world)
{
    Match& match = MatchOf(world);
    // A game master's command calls End without Next. This voids the match's own timer, which
    // would otherwise run End a second time.
    match.Step++;
    Soldiers::Dismiss(world, ArenaScene);
    std::ranges::stable_sort(match.Scores.Rows, std::greater(), &ArenaResultRow::Score);
    // Fighting is emptied before the loop, so the later Return finds no fighter to desert, and new
    // sign-ups can start a clock again.
    for (Player* const player : Those(world, std::exchange(match.Fighting, {}))) {
        if (player->Dead)
            Reliving::InPlace(*player);
        const auto prize = int32_t(Season::WithBonus(world, TalvorExtraKind::BattleScore, PrizeOf(*player, match.Scores)));
        Duels& duels = player->Who.More.Get<Duels>();
        (HasWon(*player, match.Scores) ? duels.Won : duels.Lost)++;
        player->Send(ArenaMessages::End(match.Scores));
        GainHonour(*player, prize);
        Season::ArenaEnded(*player, match.Scores, match.Began, prize, LingerSeconds);
        Later(*player, LingerSeconds, [](Player& who) {
            if (who.Scene == ArenaScene)
                Return(who);
        });
    }
    // SignUp sets no clock while a match runs, so without this they would wait until somebody else
    // signed up.
    if (!match.Waiting.empty())    // they came too late for this one
        Next(world, WaitAlone, BeginByClock);
}

// Both camps gain from a kill. Ten dragon kills against four make 10 * 60 + 4 * 10 = 640 for the
// dragons and 4 * 60 + 10 * 10 = 340 for the tigers.
void Score(ArenaResult& scores, ArenaResultRow& winner, ArenaResultRow& loser)
{
    const bool dragon = winner.Camp == ArenaCamp::Dragon;
    winner.Kills++;
    winner.Score += ForKill;
    loser.Deaths++;
    loser.Score += ForDeath;
    (dragon ? scores.DragonKills : scores.TigerKills)++;
    scores.DragonScore += dragon ? ForKill : ForDeath;
    scores.TigerScore += dragon ? ForDeath : ForKill;
}

void TellScores(GameWorld& world)
{
    const auto& [fighting, scores] = std::tie(MatchOf(world).Fighting, MatchOf(world).Scores);
    TellAll(world, fighting, ArenaMessages::Update(scores.DragonScore, scores.TigerScore, scores.DragonKills, scores.TigerKills));
}

SceneStart CornerOf(const GameWorld& world, int32_t camp)
{
    SceneStart corner = world.Rows.StartOf(ArenaScene).value_or(SceneStart{ArenaScene});
    // With the scene's start at X 100, dragons stand at 92 and tigers at 108.
    corner.X += camp == ArenaCamp::Dragon ? -FromMiddle : FromMiddle;
    return corner;
}

void List(ArenaResult& scores, const Player& player, int32_t camp)
{
    scores.Rows.push_back({.GlobalId = player.Who.GlobalId, .Camp = uint32_t(camp), .Name = player.Who.Name});
}

void SignOff(Player& player)
{
    Match& match = MatchOf(player.World);
    if (std::ranges::count(match.Waiting, player.Crid) == 0)
        return;
    TellAll(player.World, match.Waiting, ArenaMessages::Cancel(player.Who.GlobalId, int32_t(match.Waiting.size())));
    std::erase(match.Waiting, player.Crid);
}

void Begin(GameWorld& world)
{
    Match& match = MatchOf(world);
    // Those returns a list of its own, so SignOff may shrink Waiting during the loop.
    for (Player* const player : Those(world, match.Waiting))
        if (IsInActivity(*player))
            SignOff(*player);    // his client still loads that scene
    match.Fighting = std::exchange(match.Waiting, {});
    match.Scores = {};
    match.Began = Season::Now(world);
    // Must come before the return below: while this is set SignUp starts no clock, so a match that
    // nobody came to would block the next one.
    match.IsCalled = false;
    if (match.Fighting.empty())
        return;    // who had signed up has thought better of it
    const std::vector<Player*> players = Those(world, match.Fighting);
    for (Player* const player : players) {
        // The rows already written decide: 0 dragon, 1 tiger, 2 dragon. So each player must be
        // listed before the next one gets his camp.
        const int32_t camp = match.Scores.Rows.size() % 2 ? ArenaCamp::Tiger : ArenaCamp::Dragon;
        List(match.Scores, *player, camp);
        Visit(*player, ArenaScene, camp, CornerOf(world, camp));
        player->Send(ArenaMessages::Begin(Guilds::Today()));
        Season::Did(*player, "ArenaJoin");
    }
    if (players.size() % 2) {    // nobody fights alone, nor against more
        // An odd number leaves one dragon too many: three players make two dragons and a tiger,
        // and one tiger soldier evens it. A lone player gets four dragons beside him against five
        // tigers.
        const bool isAlone = players.size() == 1;
        const int32_t dragons = isAlone ? 4 : 0, tigers = isAlone ? 5 : 1;
        Soldiers::Muster(*players.front(), {.Camps = {{{ArenaCamp::Dragon, CornerOf(world, ArenaCamp::Dragon), dragons},
                                                       {ArenaCamp::Tiger, CornerOf(world, ArenaCamp::Tiger), tigers}}}});
        // Rows let Beaten count the soldiers' kills and deaths. They don't enter Fighting, so End
        // pays them nothing.
        for (const Player* const soldier : Soldiers::In(world, ArenaScene))
            List(match.Scores, *soldier, CampOf(*soldier));
    }
    Next(world, MatchSeconds, End);
}

void BeginByClock(GameWorld& world)
{
    constexpr float warning = 5;    // who has windows open can leave them
    Match& match = MatchOf(world);
    // Without soldiers in the world one player can't begin. No clock runs then until the next
    // sign-up sets one.
    if (match.Waiting.size() < 2 && !Soldiers::Exist(world))
        return;    // he goes on waiting for somebody
    // From here to Begin a sign-up still joins the match but mustn't call Next, which would void
    // the start that is being announced.
    match.IsCalled = true;
    for (const Player* const player : Those(world, match.Waiting))
        player->Call(Spoken("Kaplan vs Ejderha 5 saniye sonra başlıyor!", "Tiger vs Dragon begins in 5 seconds!"));
    Next(world, warning, Begin);
}

void Beaten(Player& dead, Player& by)
{
    Match& match = MatchOf(dead.World);
    const auto rowOf = [&](const Player& who) {
        return std::ranges::find(match.Scores.Rows, who.Who.GlobalId, &ArenaResultRow::GlobalId);
    };
    if (dead.Scene != ArenaScene || match.Fighting.empty() || rowOf(dead) == match.Scores.Rows.end()
        || rowOf(by) == match.Scores.Rows.end())
        return;
    Score(match.Scores, *rowOf(by), *rowOf(dead));
    TellScores(dead.World);
    // Kills rise by one at a time, so equality can't be passed over. End goes through a timer and
    // doesn't run here, inside the loop in which Killed calls the areas.
    if (std::max(match.Scores.DragonKills, match.Scores.TigerKills) == KillsToWin)
        Next(dead.World, 0, End);
}

void SignUp(Player& player)
{
    if (IsInActivity(player))
        return player.Call(Spoken("Zaten bir etkinliktesin.", "You are already in an event."));
    GameWorld& world = player.World;
    Match& match = MatchOf(world);
    if (std::ranges::count(match.Waiting, player.Crid) + std::ranges::count(match.Fighting, player.Crid) > 0)
        return;
    match.Waiting.push_back(player.Crid);
    TellAll(world, match.Waiting, ArenaMessages::EnterCount(int32_t(match.Waiting.size())));
    // Until the call each sign-up starts the wait afresh: one who comes 80 seconds into a wait of
    // 85 puts the start off by his own full wait.
    if (match.Fighting.empty() && !match.IsCalled)
        Next(world, IsAlone(player) ? WaitAlone : WaitForOthers, BeginByClock);
}

void Desert(Player& player)
{
    Match& match = MatchOf(player.World);
    if (std::erase(match.Fighting, player.Crid) == 0)
        return;
    const std::vector<Player*> left = Those(player.World, match.Fighting);
    const auto tigers = std::ranges::count(left, ArenaCamp::Tiger, [](const Player* each) { return CampOf(*each); });
    // Only players are counted, not soldiers. Say dragon, tiger and dragon fight beside a tiger
    // soldier: if a dragon goes, 1 tiger of 2 is left and 2 >= 2 dismisses the soldier; if the
    // tiger goes, 0 are left and the match ends. The dismissal uses World.After, as Next would
    // void the pending End.
    if (tigers == 0 || tigers == std::ssize(left))
        Next(player.World, 0, End);             // nobody is left to fight
    else if (2 * tigers >= std::ssize(left))    // they need their soldier no longer
        player.World.After(0, [&world = player.World] { Soldiers::Dismiss(world, ArenaScene); });
}

void Leave(Player& player)
{
    SignOff(player);
    Desert(player);
}

// Runs on arrival in a scene: who has reached another activity no longer waits, and a fighter who
// turns up outside the arena has deserted.
void LeaveWithScene(Player& player)
{
    if (IsInActivity(player))
        SignOff(player);
    const Match& match = MatchOf(player.World);
    if (player.Scene == ArenaScene || std::ranges::count(match.Fighting, player.Crid) == 0)
        return;
    player.Send(ArenaMessages::End(match.Scores));    // as they stand: his client would count on
    Desert(player);
}

/// The next one can't begin before this one has ended, unless a game master says so.
void BeginNow(Player& player)
{
    // Signing up first puts the caller among those who wait, unless he is in an event. End may
    // then set a clock for them, which the Next in Begin voids.
    SignUp(player);
    if (!MatchOf(player.World).Fighting.empty())
        End(player.World);
    Begin(player.World);
}

void ShowPoints(Player& player)
{
    player.Send(ArenaMessages::TodayScoreAll(0, 0, 0, BoughtToday(player)));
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
    // GiveAll stands last because it has an effect: it is tried only when item, price and honour
    // are right, and if it fails nothing is paid.
    const ExchangeResult result = !offer || offer->Item != wanted.ItemId            ? NoSuchItem
                                  : offer->Price != wanted.Price                    ? WrongPrice
                                  : offer->Price > Honour(player)                   ? TooFewPoints
                                  : !Bag::GiveAll(player, uint32_t(offer->Item), 1) ? BagIsFull
                                                                                    : Done;
    if (result == Done) {
        BoughtToday(player)++;
        // The subtraction yields the new balance: with 500 and a price of 200 this message says
        // 300, and so does the reply below.
        player.Send(ArenaMessages::BattleScoreChanged(Honour(player) -= offer->Price, offer->Price, /*consumed*/ true));
    }
    player.Send(ArenaMessages::ExchangeResult(wanted.Type, result, Honour(player), BoughtToday(player)));
}

int32_t StageOf(Player& player)    // 0: idle, 1: waiting, 2: fighting
{
    const Match& match = MatchOf(player.World);
    // SignUp refuses who is already on either list, so the count is 0 or 1 and can serve as the
    // stage.
    return std::ranges::count(match.Fighting, player.Crid) ? 2 : int32_t(std::ranges::count(match.Waiting, player.Crid));
}

void OnGm(Player& player, const GmWords& words)
{
    static const std::map<std::string, void (*)(Player&)> Stages = {
        {"kayit", SignUp}, {"bekleme", SignOff}, {"basla", BeginNow}, {"bitir", [](Player& who) { End(who.World); }},
        {"cik", Return},   {"takas", OpenShop}};
    FeatureClock& clock = player.World.More.Get<Hours>().Clock;
    // A word is tried as a stage, then as points, then by the clock; what none of them takes gets
    // the usage and no state. The bare command changes nothing and shows the state.
    if (Stages.contains(words.Text(0))) {
        Stages.at(words.Text(0))(player);
    } else if (words.Text(0) == "puan") {
        Honour(player) = std::max(words.Int(1), 0);
        ShowPoints(player);
    } else if (words.Count() > 0 && !clock.Obey(player.World, words)) {
        return player.Tell("kullanım: .arena [kayit|bekleme|basla|bitir|cik|takas|puan <n>|saat <ss:dd>|saat off]");
    }
    player.Tell(Zelk::Base::Format("arena saat={0} pencere={1} durum={2} puan={3}", clock.Text(player.World),
                                   int32_t(clock.Between(player.World, Hours::From, Hours::Until)), StageOf(player),
                                   Honour(player)));
}

const Area arena("Arena",
                 {.Requests = {{FmiCmd::FMI_CTOS_ER_PK_DRAGONTIGERPK_ENTERFOR, [](Player& p, const HPackMessage&) { SignUp(p); }},
                               {FmiCmd::FMI_CTOS_ER_DRAGONTIGERPK_ENTEROFF, [](Player& p, const HPackMessage&) { SignOff(p); }},
                               {FmiCmd::FMI_CTOS_ER_EXCHANGE_SCORE, OnExchange}},
                  .GmCommands = {{".arena", OnGm}},
                  .Choices = {{Herald, Asks::Arena, Chosen<SignUp>},
                              {Herald, Asks::HonourShop, Chosen<OpenShop>},
                              {Envoy, Asks::EnvoysShop, Chosen<OpenShop>}},
                  .Arrived = LeaveWithScene,
                  .Left = Leave,
                  .Beaten = Beaten});

}

void Contests::SignUpForArena(Player& player) { SignUp(player); }
// Who only waits has stage 1 and doesn't count.
bool Contests::FightsInArena(Player& player) { return StageOf(player) == 2; }

}
