/*
 * Takes players through a dungeon, from the request to the way home. OnEnter checks and opens a
 * Run, Begin moves the players in once nobody is undecided, OnKilled brings the chief and then the
 * prize, and End sends home those still inside and removes the monsters. Runs lie in the world
 * under rising numbers; delayed calls carry the number and not a reference, and so find nothing
 * when the run is gone. Trip and Entries lie with the character instead. OnEntered and OnArrived
 * set things right for those who lost the line or left by themselves.
 */
#include "Server/Activity/Festival.h"
#include "Server/Combat/Monster.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/Company.h"
#include "Server/Core/Spoken.h"
#include "Server/Forge/Smith.h"
#include "Server/Guild/Teams.h"
#include "Server/Items/Bag.h"
#include "Server/Items/GroundItem.h"
#include "Server/Season/Card.h"
#include "Server/Social/People.h"

#include "Base/DateTime.h"
#include "GameData/Tables/FubenSceneTable.h"
#include "Protocol/Game/Activity/DungeonMessages.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Core/FmiCmd.h"

// A dungeon is a scene with two bandits of about its level, or four for a team; when they have fallen, their chief comes. Who beats
// him is paid and taken back to where he came from. A team enters when all its members have agreed.

namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::GameData::Tables::FubenSceneRow;
using Zelk::GameData::Tables::FubenSceneTable;

namespace {

constexpr uint16_t Panel = 157, InfoEnterCount = 2, InfoCountFull = 6;
enum Refusal : uint16_t { NoSuchDungeon = 0, LevelWrong = 1, NeedsTeam = 2, NotLeader = 3, MoneyShort = 5 };
constexpr int32_t Alone = 0, InTeam = 1;
constexpr uint32_t DangerEffect = 72056;    // one that ends
constexpr uint32_t FeeOfDungeon = 4;        // among the reasons for which money is spent
constexpr uint16_t CloneClosed = 107;
constexpr int64_t Prize = 4000;    // and the fee back
constexpr float AskSeconds = 20, LeaveAfterSeconds = 20, ClosedAfterSeconds = 2;

struct Gang {
    int32_t FromLevel;    // of the dungeon
    uint32_t Bandit, Chief;
};
// From the highest level down, as GangOf takes the first that fits: a dungeon of level 25 fails at
// 43 and stops at 20. The last begins at 0 and catches the rest; without it the search could end
// with nothing to read.
constexpr Gang Gangs[] = {{43, 12007, 12008}, {20, 12005, 12006}, {0, 12003, 12004}};

struct Entries {
    Zelk::Base::DateTime Day;
    std::map<int32_t, uint8_t> Times;    // on that day, by scene
};

/// Where a character came from. It outlives his line, and also the run.
struct Trip {
    std::optional<SceneStart> Home;
    // No Home and -1 mean that he is on no trip. Begin sets both together, and they are cleared
    // together.
    int32_t Dungeon = -1;
};

// One party's stay. Before Begun, Players holds those who have agreed and Undecided those still
// being asked, by CRID. Afterwards Monsters holds those that still stand, and its running empty is
// what brings the chief and then the victory. Row is a copy, so the run doesn't depend on the
// table.
struct Run {
    FubenSceneRow Row;
    uint32_t Leader = 0;
    std::set<uint32_t> Players;    // by their lasting ids: who loses the line comes back under another CRID
    std::set<uint32_t> Undecided, Monsters;
    bool Begun = false, ChiefCame = false;
    // In milliseconds, like world.Now: 900 seconds to live are Now + 900000.
    int64_t EndsAt = 0;
};

struct Runs {
    std::map<int32_t, Run> All;
    // Raised before it is used, so the first run is 1. The same number goes out as the AskId and
    // comes back in the answers.
    int32_t Last = 0;
    std::map<uint32_t, int64_t> Owed;    // prizes of those who had lost the line, by their lasting ids
};

// A std::map leaves its elements where they are, so a Run& stays good while other runs are added
// or erased.
std::map<int32_t, Run>& RunsOf(GameWorld& world) { return world.More.Get<Runs>().All; }

const FubenSceneTable* DungeonTable(GameWorld& world)
{
    static constexpr const char* file = "FubenSceneTable.bin";
    return Festival::TableOf<FubenSceneTable>(
        world, file, [](const std::filesystem::path& folder) { return FubenSceneTable::Load(folder / file); });
}

int32_t PassEntries(Player& player)
{
    const auto pass = Season::PassOf(player);
    return Season::IsOn(player.World) && pass.Has ? pass.DungeonExtra : 0;
}

// The new day is noticed only here, so the counts have to be read through this function. The
// exchange empties the map and tells whether anything was in it: the client hears of a reset only
// if counts were really dropped.
std::map<int32_t, uint8_t>& EntriesToday(Player& player)
{
    Entries& entries = player.Who.More.Get<Entries>();
    if (player.World.IsNewDay(entries.Day) && !std::exchange(entries.Times, {}).empty())
        player.Send(DungeonMessages::CountReset());
    return entries.Times;
}

// With a DailyCount of 2 and 1 more by the pass, counts of 0, 1 and 2 let him in and 3 doesn't. A
// scene he hasn't entered today is added with 0.
bool HasEntries(Player& player, const FubenSceneRow& row)
{
    return EntriesToday(player)[row.SceneId] < row.DailyCount + PassEntries(player);
}

void SendCounts(Player& player)
{
    std::vector<DungeonMessages::FbInfoEntry> entries;
    for (const auto& [scene, count] : EntriesToday(player))
        entries.push_back({0, uint32_t(scene), count});
    player.Send(DungeonMessages::FbInfoList(entries));
}

void Spawn(GameWorld& world, Run& run, uint32_t kind, float aside)
{
    // The start can be read without a test, as Check refuses a scene that has none.
    const SceneStart start = *world.Rows.StartOf(run.Row.SceneId);
    // Begins 8 ahead of the start and comes one nearer at a time until the way there can be
    // walked. At 0 the search ends, whatever the ground is like.
    float ahead = 8;
    while (ahead > 0 && !world.Rows.CanWalk(start.Scene, start.X, start.Z, start.X + aside, start.Z + ahead))
        ahead--;
    // OnKilled and End know only the monsters in this set: one left out of it would neither count
    // for the victory nor be removed at the end.
    run.Monsters.insert(
        world.Add<Monster>(start.Scene, start.X + aside, start.Z + ahead, *world.Rows.FindKind(kind), /*returns*/ false).Crid);
}

const Gang& GangOf(const FubenSceneRow& row)
{
    return *std::ranges::find_if(Gangs, [&](const Gang& gang) { return row.MinLevel >= gang.FromLevel; });
}

// Those of the run who are in the game now, in whatever scene. Who has lost the line stays in
// run.Players and is only passed over here.
std::vector<Player*> PlayersOf(GameWorld& world, const Run& run)
{
    std::vector<Player*> players;
    for (const uint32_t gid : run.Players)
        if (Player* const player = People::Here(world, gid))
            players.push_back(player);
    return players;
}

void ShowTimeLeft(Player& player, const Run& run)
{
    // Held at 0 once the time is up, since a negative number would become a huge one in the
    // unsigned type. Parts of a second are dropped: 19500 gives 19.
    const auto left = uint32_t(std::max<int64_t>(run.EndsAt - player.World.Now, 0) / 1000);
    player.Send(DungeonMessages::StartCountdown(Zelk::Base::DateTime::UtcNow().UnixSeconds(), left, run.Row.SceneId));
}

void SendHome(Player& player)
{
    if (!Festival::WayOut(player))
        return;    // he has found his own way, and is told so when he arrives
    // Cleared before he goes, so that OnArrived finds no Home and doesn't stop the countdown a
    // second time. The copy keeps the way for GoTo.
    const Trip trip = std::exchange(player.Who.More.Get<Trip>(), {});
    player.Send(DungeonMessages::KillCountdown(uint32_t(trip.Dungeon)));
    player.GoTo(trip.Home->Scene, trip.Home->X, trip.Home->Z);
}

void End(GameWorld& world, int32_t id)
{
    // Taken out of the map before anybody is moved, so that OnArrived can't come upon a run that
    // is being closed. A second call for the same id, as from the timer set in Begin, finds
    // nothing and returns.
    auto ended = RunsOf(world).extract(id);
    if (!ended || !ended.mapped().Begun)
        return;
    for (Player* const player : PlayersOf(world, ended.mapped()))
        SendHome(*player);
    for (const uint32_t crid : ended.mapped().Monsters)
        if (Monster* const monster = world.Find<Monster>(crid))
            world.Remove(*monster);
}

void GiveUp(GameWorld& world, int32_t id, const std::string& why)    // unless it has begun
{
    // Called when somebody declines and also by the timer of the question, which is never called
    // off. By then the run may have begun or be gone, and both cases are left alone.
    const auto run = RunsOf(world).find(id);
    if (run == RunsOf(world).end() || run->second.Begun)
        return;
    // Players holds only those who have agreed, the leader among them; members who haven't
    // answered aren't told.
    for (const Player* const player : PlayersOf(world, run->second))
        player->Call(why);
    RunsOf(world).erase(run);
}

/// A team's dungeon closes when the team is no more.
void WatchTeam(GameWorld& world, int32_t id)
{
    if (!RunsOf(world).contains(id))
        return;
    const Run& run = RunsOf(world).at(id);
    const std::vector<Player*> inside = PlayersOf(world, run);
    // One member who still has a team keeps the dungeon open. So does an empty list: when all have
    // lost the line, they may still come back. The next look is a second later, and the looks end
    // with the run.
    if (inside.empty() || std::ranges::any_of(inside, [](Player* who) { return !Teams::Of(*who).empty(); }))
        return world.After(1, [&world, id] { WatchTeam(world, id); });
    // They are told before End, which destroys the run that the reference points to.
    for (const Player* const player : inside)
        player->Send(DungeonMessages::Error(CloneClosed, run.Row.SceneId));
    End(world, id);
}

void Begin(GameWorld& world, int32_t id)
{
    Run& run = RunsOf(world).at(id);
    const SceneStart start = *world.Rows.StartOf(run.Row.SceneId);
    std::erase_if(run.Players, [&](uint32_t gid) { return !People::Here(world, gid); });    // who has left since he was asked
    // Set before the players are moved: RunOf and OnArrived heed only a run that has begun, and
    // GiveUp only one that hasn't.
    run.Begun = true;
    run.EndsAt = world.Now + int64_t(run.Row.LiveSeconds) * 1000;
    // A player belongs to one run that is under way, so an older one can neither pay him nor send
    // him home. If nobody is left in it, OnArrived takes it for deserted and closes it.
    for (const uint32_t gid : run.Players)
        for (auto& [other, before] : RunsOf(world))
            if (other != id)
                before.Players.erase(gid);    // he had left that one by himself
    for (Player* const player : PlayersOf(world, run)) {
        Trip& trip = player->Who.More.Get<Trip>();
        // He came straight from another dungeon, whose countdown would go on running.
        if (trip.Home)
            player->Send(DungeonMessages::KillCountdown(uint32_t(trip.Dungeon)));
        // Has to be noted before Arrive moves him. OnArrived then also finds him in the dungeon of
        // his trip and leaves the trip alone.
        trip = {Contests::HomeOf(*player), run.Row.SceneId};
        if (run.Row.Money > 0)
            Bag::Spend(*player, run.Row.Money, FeeOfDungeon);
        player->Send(DungeonMessages::EntryResult());
        // The entry is used up on going in, not on winning: who fails has spent it as well.
        player->Send(DungeonMessages::FbInfo(InfoEnterCount, ++EntriesToday(*player)[start.Scene], start.Scene));
        if (Season::IsOn(world))
            player->Send(TalvorMessages::Dungeons(TalvorResult::Ok, /*unasked*/ 0, Season::DayEnd(world),
                                                  Festival::DungeonsToday(*player)));
        player->Arrive(start);
        ShowTimeLeft(*player, run);
    }
    for (const float aside : run.Row.TeamMode == InTeam ? std::vector<float>{-6, -2, 2, 6} : std::vector<float>{-2, 2})
        Spawn(world, run, GangOf(run.Row).Bandit, aside);
    // Not called off when the chief falls earlier: End then finds no run of that number. The id is
    // copied, since the reference to the run may be dead by that time.
    world.After(float(run.Row.LiveSeconds), [&world, id] { End(world, id); });
    if (run.Row.TeamMode == InTeam)
        WatchTeam(world, id);
}

// A fee below 0 counts as 0, as it does in Begin and in the prize.
bool CanPay(const Player& player, const FubenSceneRow& row) { return Bag::CanSpend(player, std::max<int64_t>(row.Money, 0)); }

std::optional<Refusal> Check(Player& player, const FubenSceneRow* row, const std::vector<Player*>& team)
{
    // The first reason that applies is the answer, so the order counts: the row is tested for null
    // before anything reads it, and an empty team is answered before its front is looked at.
    if (!row || !player.World.Rows.StartOf(row->SceneId) || player.Scene == row->SceneId)
        return NoSuchDungeon;
    if (player.Who.Level < row->MinLevel)
        return LevelWrong;
    if (row->TeamMode == InTeam && team.empty())
        return NeedsTeam;
    if (!team.empty() && team.front() != &player)
        return NotLeader;
    return CanPay(player, *row) ? std::nullopt : std::optional(MoneyShort);
}

/// Why a member of the team can't come along; null: he can.
const char* Hindrance(Player& member, const FubenSceneRow& row)
{
    // Each text begins with a space, because OnEnter puts the member's name in front of it.
    if (member.Who.Level < row.MinLevel)
        return Spoken(" bu zindan için gereken seviyede değil.", " is below the level of this dungeon.");
    if (!CanPay(member, row))
        return Spoken(" ücreti ödeyemiyor.", " can't pay the fee.");
    return HasEntries(member, row) ? nullptr
                                   : Spoken(" bugün bu zindana bir daha giremez.", " can't enter this dungeon again today.");
}

void OnEnter(Player& player, const HPackMessage& request)
{
    GameWorld& world = player.World;
    const auto wanted = DungeonMessages::EntryRequest::Parse(request);
    // The client names a row by its place in the table, not by its scene; a missing table or row
    // gives null, which Check answers.
    const FubenSceneRow* const row =
        wanted && DungeonTable(world) ? DungeonTable(world)->ByIndex(int32_t(wanted->TableIndex)) : nullptr;
    // Left empty for a dungeon for one, so a member of a team can enter that without being its
    // leader.
    const std::vector<Player*> team = row && row->TeamMode != Alone ? Teams::Of(player) : std::vector<Player*>();
    if (const auto refusal = Check(player, row, team))
        return player.Send(DungeonMessages::EntryResult(*refusal));
    if (!HasEntries(player, *row))
        return player.Send(DungeonMessages::FbInfo(InfoCountFull, 0, row->SceneId));
    // Company stays behind in any case, so its level, money and entries aren't looked at. For the
    // others the first hindrance stops the whole request, before anybody has been asked.
    for (Player* const member : team)
        if (const char* const hindrance = IsCompany(*member) ? nullptr : Hindrance(*member, *row))
            return player.Call(member->Who.Name + hindrance);
    // One open question at a time for each leader. A run that has begun doesn't count, so he can
    // go on from one dungeon to the next.
    if (std::ranges::any_of(RunsOf(world),
                            [&](const auto& each) { return each.second.Leader == player.Crid && !each.second.Begun; }))
        return player.Call(Spoken("Önceki başvurun henüz bitmedi.", "Your last request isn't settled yet."));

    const int32_t id = ++world.More.Get<Runs>().Last;
    Run& run = RunsOf(world)[id];
    run.Row = *row;
    run.Leader = player.Crid;
    // The leader has agreed by asking. The others get in only with their answer.
    run.Players.insert(player.Who.GlobalId);
    for (Player* const member : team)
        if (member != &player && IsCompany(*member)) {
            player.Tell(member->Who.Name
                        + Spoken(" köyde kalıyor: başka işi var.", " stays behind: there are other things to do."));
        } else if (member != &player) {
            run.Undecided.insert(member->Crid);
            member->Send(DungeonMessages::Ask({{}, 1, id, row->SceneId, player.Who.Name}));
        }
    // Alone, or with nobody but company, there is no one to wait for.
    if (run.Undecided.empty())
        return Begin(world, id);
    player.Call(Spoken("Takımına soruldu: herkes kabul edince zindana girersiniz.",
                       "Your team is being asked: you enter when all have agreed."));
    world.After(AskSeconds, [&world, id] {
        GiveUp(world, id, Spoken("Takımından biri cevap vermedi.", "Somebody in your team did not answer."));
    });
}

void OnAnswer(Player& player, const HPackMessage& request)
{
    const auto answer = DungeonMessages::Answer::Parse(request);
    const auto run = answer ? RunsOf(player.World).find(answer->Info.AskId) : RunsOf(player.World).end();
    // The erase gives 0 for one who wasn't asked or has answered already, so an answer counts
    // once. Too late an acceptance is told so; too late a refusal is passed over in silence.
    if (run == RunsOf(player.World).end() || !run->second.Undecided.erase(player.Crid))
        return answer && answer->Accept ? player.Call(Spoken("Bu istek sona erdi.", "That request is over.")) : void();
    if (!answer->Accept)
        return GiveUp(player.World, run->first, player.Who.Name + Spoken(" reddetti.", " has declined."));
    run->second.Players.insert(player.Who.GlobalId);
    if (run->second.Undecided.empty())
        Begin(player.World, run->first);
}

void OnKilled(Fighter& dead, Fighter&)
{
    GameWorld& world = dead.World;
    for (auto& [id, run] : RunsOf(world)) {
        // The erase gives 0 when the dead wasn't of this run. Otherwise only the fall of the last
        // one standing gets past this line: once for the bandits and once for the chief.
        if (!run.Monsters.erase(dead.Crid) || !run.Monsters.empty())
            continue;
        // Gives the old value: false when the last bandit falls, true when the chief does.
        const bool won = std::exchange(run.ChiefCame, true);
        // With a fee of 1000 the prize is 1000 + 4000 = 5000 for each player.
        const int64_t prize = std::max<int64_t>(run.Row.Money, 0) + Prize;
        if (won) {
            // Can only shorten the time: with 5 seconds left it stays at 5, and the timer from
            // Begin closes the dungeon first.
            run.EndsAt = std::min(run.EndsAt, world.Now + int64_t(LeaveAfterSeconds * 1000));
            Festival::LeaveTreasure(dead, run.Row.MinLevel);
            // Who has no line now is paid in OnEntered when he comes back. The sum is added up, as
            // he may be owed more than one prize, and the bonus is reckoned only on paying.
            for (const uint32_t gid : run.Players)
                if (!People::Here(world, gid))
                    world.More.Get<Runs>().Owed[gid] += prize;
        }
        for (Player* const player : PlayersOf(world, run))
            if (won) {
                if (player->Scene == run.Row.SceneId)
                    player->Send(DungeonMessages::KillCountdown(uint32_t(run.Row.SceneId)));    // in whole minutes
                // Paid wherever he stands, so long as he is still among the players of the run.
                Bag::Pay(*player, Season::WithMoneyBonus(*player, prize));
                Season::Did(*player, "DungeonClear");
                player->Call(Spoken("Zindan 20 saniye sonra kapanıyor: ganimetini topla.",
                                    "The dungeon closes in 20 seconds: gather your loot."));
            } else {
                player->Send(DungeonMessages::DangerPanel(UINT32_MAX, UINT32_MAX, DangerEffect));
            }
        // End has to wait not only for the loot: it takes the run out of the map that this loop is
        // going through.
        if (won)
            world.After(LeaveAfterSeconds, [&world, id = id] { End(world, id); });
        else
            Spawn(world, run, GangOf(run.Row).Chief, 0);
    }
}

// Gives the run that he is in at this moment, or null. To be among its players isn't enough: who
// stands in another scene has none, though he may still belong to one.
Run* RunOf(Player& player)
{
    for (auto& [id, run] : RunsOf(player.World))
        if (run.Begun && run.Players.contains(player.Who.GlobalId) && player.Scene == run.Row.SceneId)
            return &run;
    return nullptr;
}

void Leave(Player& player, const GmWords&)
{
    if (Run* const run = RunOf(player)) {
        // Struck off first, so he has no share in a later prize. If he was the last, the run
        // counts as deserted at the next arrival.
        run->Players.erase(player.Who.GlobalId);
        SendHome(player);
    }
}

/// Who comes back into the game in a dungeon goes on there, unless it has closed.
void OnEntered(Player& player)
{
    SendCounts(player);
    // The extract reads the debt and strikes it out in one step, so it is paid once.
    if (const auto owed = player.World.More.Get<Runs>().Owed.extract(player.Who.GlobalId))
        Bag::Pay(player, Season::WithMoneyBonus(player, owed.mapped()));
    // If his run is still open he is shown the time left. If it has closed while he was away but
    // he stands in its scene, he is sent home after 2 seconds. Anywhere else nothing happens.
    if (const Run* const run = RunOf(player))
        ShowTimeLeft(player, *run);
    else if (Festival::WayOut(player))
        Contests::Later(player, ClosedAfterSeconds, SendHome);
}

/// Who has left by himself, as the dead do who revive in the city, has no time left there. Behind the last one it closes: his
/// enemies would wait there beside the next ones.
void OnArrived(Player& player)
{
    GameWorld& world = player.World;
    // A run with no players left is deserted as well, since all_of is true for an empty set.
    const auto isDeserted = [&](const auto& each) {
        const Run& run = each.second;
        return run.Begun && std::ranges::all_of(run.Players, [&](uint32_t gid) {
                   const Player* const who = People::Here(world, gid);    // who has lost the line may come back
                   return who && who->Scene != run.Row.SceneId;
               });
    };
    // At most one run is closed for each arrival: End takes it out of the map, and the iterator
    // can't be used after that.
    if (const auto run = std::ranges::find_if(RunsOf(world), isDeserted); run != RunsOf(world).end())
        End(world, run->first);

    Trip& trip = player.Who.More.Get<Trip>();
    if (!trip.Home || player.Scene == trip.Dungeon)
        return;
    // He stands outside the dungeon with his trip still open, so he left in some other way than by
    // SendHome, and the countdown still has to be stopped.
    player.Send(DungeonMessages::KillCountdown(uint32_t(trip.Dungeon)));
    const auto isOnFor = [&](const auto& each) { return each.second.Begun && each.second.Players.contains(player.Who.GlobalId); };
    if (std::ranges::none_of(RunsOf(world), isOnFor))
        trip = {};    // else he may still come back into it, and has to be taken home
}

void TellCounts(Player& player, const GmWords&)
{
    std::string line = Zelk::Base::Format("'{0}'", player.Who.Name);
    for (const TalvorDungeonRow& row : Festival::DungeonsToday(player))
        line += Zelk::Base::Format(" {0}:{1}/{2}", row.Scene, row.Today, row.Limit);
    player.Tell(line);
    SendCounts(player);
}

void ResetCounts(Player& player, const GmWords&)
{
    EntriesToday(player).clear();
    player.Send(DungeonMessages::CountReset());
}

void OpenWindow(Player& player)
{
    EntriesToday(player);    // yesterday's would close the doors in it
    player.Send(FeatureWire::OpenPanel(Panel, 0));
}

const Area dungeons("Dungeons",
                    {.Requests = {{FmiCmd::FMI_CTOS_ER_FUBEN_ENTEY_INFO, OnEnter}, {FmiCmd::FMI_CTOS_ER_REPLYTO_FUBEN, OnAnswer}},
                     .GmCommands = {{".fb", [](Player& player, const GmWords&) { OpenWindow(player); }},
                                    {".fbcount", TellCounts},
                                    {".fbleave", Leave},
                                    {".resetfbtime", ResetCounts}},
                     .Choices = {{Festival::Master, Festival::ForDungeons,
                                  [](Player& player, Npc&) {
                                      Talks::End(player);
                                      OpenWindow(player);
                                  }}},
                     .Entered = OnEntered,
                     .Arrived = OnArrived,
                     .Killed = OnKilled});

}

/// What the list of dungeons promises: gear of about its level, and a stone for its seals, which takes one of the same star.
void Festival::LeaveTreasure(const Fighter& chief, int32_t level)
{
    constexpr uint32_t oneStarSealStone = 424737;
    constexpr int32_t mostStars = 8, levelsAStar = 10;
    // Level 25 gives 1 + 25 / 10 = 3, and from level 70 on it stays at 8. It holds only if the
    // piece chosen below has no star of its own.
    int32_t star = std::min(1 + level / levelsAStar, mostStars);
    std::vector<uint32_t> gear;
    int32_t highest = 1;
    // One pass gathers the pieces of the highest level that he can wear, in whatever order they
    // come. At level 25, needs of 10, 20, 15 and 20 go like this: 10 is taken, 20 throws it out,
    // 15 is too low by now, and the second 20 joins the first. Pieces that need less than level 1
    // are passed over.
    for (const auto& [id, kind] : chief.World.Rows.Items)
        if (kind.WearMax > 0 && kind.NeedLevel >= highest && kind.NeedLevel <= level) {
            if (std::exchange(highest, kind.NeedLevel) < kind.NeedLevel)
                gear.clear();
            gear.push_back(id);
        }
    if (!gear.empty()) {
        const uint32_t piece = gear[size_t(chief.World.Dice.Range(0, int32_t(gear.size())))];
        LeaveLoot(chief, piece);
        if (const int32_t its = chief.World.Rows.ItemOf(piece).Star; its > 0)
            star = its;
    }
    // The stones' ids follow their stars: three stars give 424737 + 2 = 424739. The table may lack
    // one, and then none falls.
    const uint32_t stone = oneStarSealStone + uint32_t(star - 1);
    if (chief.World.Rows.Items.contains(stone))
        LeaveLoot(chief, stone);
}

bool Festival::IsInDungeon(Player& player) { return RunOf(player); }

// Home, if he stands in the dungeon of his trip. Empty when he has no trip or is elsewhere, even
// if his Home is still noted.
std::optional<SceneStart> Festival::WayOut(Player& player)
{
    const Trip& trip = player.Who.More.Get<Trip>();
    return player.Scene == trip.Dungeon ? trip.Home : std::nullopt;
}

std::vector<TalvorDungeonRow> Festival::DungeonsToday(Player& player)
{
    constexpr uint8_t NoGroup = 255, ByPass = 2;
    const auto& today = EntriesToday(player);
    std::vector<TalvorDungeonRow> rows;
    // Without a table the list is empty. A scene not entered today shows 0, and asking for it adds
    // nothing to the counts.
    if (const FubenSceneTable* const table = DungeonTable(player.World))
        for (const FubenSceneRow& row : table->Rows)
            rows.push_back({.Scene = uint16_t(row.SceneId),
                            .Today = today.contains(row.SceneId) ? today.at(row.SceneId) : uint8_t(0),
                            .Limit = uint8_t(row.DailyCount + PassEntries(player)),
                            .GroupLeft = NoGroup,
                            .Fee = uint32_t(std::max<int64_t>(0, row.Money)),
                            .Flags = PassEntries(player) > 0 ? ByPass : uint8_t(0)});
    return rows;
}

}
