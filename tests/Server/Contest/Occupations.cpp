/*
 * Runs a timed fight between two guilds in one scene, counts its kills and pays those who took
 * part. Occupy fixes the two sides, sends the player to his camp, musters soldiers and sets the
 * end; BeatenInConquest counts meanwhile; Finish shows the results and empties the field. The
 * state hangs on the world: Posts holds the clock and whether the post is free, Conquest the
 * running fight. SidesFor must be asked before Conquest is cleared, since afterwards it works the
 * sides out afresh.
 */
#include "Base/Format.h"
#include "Protocol/Game/Contest/OccupyMessages.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PropBlock.h"
#include "Server/Contest/Contests.h"
#include "Server/Contest/Soldiers.h"
#include "Server/Core/FeatureClock.h"
#include "Server/Guild/Guilds.h"
#include "Server/Season/EventTimes.h"

// An occupation: the player's guild attacks the herald's post, which one of the other guilds defends.
namespace Server {

using namespace Contests;
using namespace Zelk::Protocol::Game;

namespace {

// Two different values: NoGuild marks a side that is missing, NoOwner is sent for a post that
// nobody holds.
constexpr uint32_t NoGuild = UINT32_MAX, NoOwner = NoGuild - 1;
constexpr uint8_t FieldScene = 115;
constexpr int32_t DefendingCamp = 1, AttackingCamp = 2;
constexpr uint16_t OnTheBand = 2;

struct Posts {
    FeatureClock Clock;
    int32_t Settings = 0;    // of the clock; an announcement of an earlier one is void
    bool IsFree = false;     // the post has no owner
};

// The second word of the command gives the npc's ExcelId, with the herald as default. The first
// match wins; on null, the words that need an npc end in the usage text.
Npc* KeeperOf(Player& player, const GmWords& words)
{
    for (Npc* const npc : player.World.All<Npc>())
        if (npc->What.ExcelId == uint32_t(words.Int(1, Herald)))
            return npc;
    return nullptr;
}

// Only sends. Who defends is settled in SidesFor, which goes by Posts::IsFree.
void ShowOwner(const Npc& keeper, const Guild* owner)
{
    PropBlock block{.Crid = keeper.Crid, .SceneRaw = keeper.SceneId().Raw};
    keeper.World.ToAll(
        keeper, CombatMessages::UpdateObj({CorpsMessages::Faction(block, owner ? owner->Info.CorpsId : NoOwner, NoGuild)}));
}

/// The fight is at seven in the evening; everybody hears of it then, and half an hour before.
void Announce(GameWorld& world)
{
    Posts& posts = world.More.Get<Posts>();
    // Counted up first, so that the calls made below carry the new number and those still waiting
    // from before no longer match.
    const int32_t setting = ++posts.Settings;
    // A time already past gives a negative wait and is left out: with the clock at 18:45 the waits
    // are -900 and 900 seconds, so just the seven o'clock notice is scheduled.
    for (const auto [at, kind] :
         {std::pair{FeatureClock::At(18, 30), OccupyOp::StartTips30}, {FeatureClock::At(19), OccupyOp::StartTips0}})
        if (const int32_t wait = at - posts.Clock.Seconds(world); wait >= 0)
            world.After(float(wait), [&world, setting, kind] {
                // Compared when the call runs, not when it is made; on a mismatch the loop gets an
                // empty list and sends nothing.
                for (const Player* const each :
                     world.More.Get<Posts>().Settings == setting ? world.Players() : std::vector<Player*>())
                    each->Send(OccupyMessages::Msg(OccupyOp::PublicMsg, kind, OnTheBand));
            });
}

struct Feats {
    uint8_t Kills = 0, Deaths = 0;
};

using Sides = std::pair<uint32_t, uint32_t>;    // the defending guild and the attacking one; each may be missing

// One per world. Assigning {} opens the sides again, drops the kills, and leaves a waiting end
// call without its EndsAt.
struct Conquest {
    int64_t EndsAt = 0;                    // 0: none runs that the herald has led to
    std::optional<Sides> Between = {};     // of who has begun it; until its result is read
    std::map<uint32_t, Feats> All = {};    // by player
};

Conquest& ConquestOf(GameWorld& world) { return world.More.Get<Conquest>(); }

/// Of the fight that the herald has led to; without one, as the player would begin it.
Sides SidesFor(const Player& player)
{
    // Once fixed, the sides hold for whoever asks, so a second player joins the same fight instead
    // of starting his own pairing.
    if (const auto& sides = ConquestOf(player.World).Between)
        return *sides;
    const uint32_t own = Guilds::Of(player) ? Guilds::Of(player)->Info.CorpsId : NoGuild;
    // The first guild in the map that is not the player's own defends. With the post free, or no
    // other guild in the world, the defender is NoGuild; a player without a guild attacks as
    // NoGuild.
    for (const auto& [id, guild] : Guilds::All(player.World))
        if (id != own && !player.World.More.Get<Posts>().IsFree)
            return {id, own};
    return {NoGuild, own};
}

void Begin(Player& player)
{
    const auto [defender, attacker] = SidesFor(player);
    player.Send(OccupyMessages::Public(OccupyOp::StartTips0, 1, {Herald, 0}));
    player.Send(OccupyMessages::StartInfo(defender, attacker, NoGuild, NoGuild));
}

// ---- the fight

void BeatenInConquest(Player& dead, Player& by)
{
    // A kill counts if the beaten one is in the field and both have a camp.
    if (dead.Scene != FieldScene || CampOf(dead) < 1 || CampOf(by) < 1)
        return;
    ConquestOf(dead.World).All[dead.Who.GlobalId].Deaths++;
    ConquestOf(dead.World).All[by.Who.GlobalId].Kills++;
}

// Leaves the soldiers out: Occupy takes an empty answer to mean that the last fight is abandoned,
// and soldiers still standing there must not hide that.
std::vector<Player*> PlayersThere(GameWorld& world)
{
    std::vector<Player*> players = world.Players();
    std::erase_if(players, [](const Player* each) { return each->Scene != FieldScene || Soldiers::Is(*each); });
    return players;
}

uint32_t KillsOf(GameWorld& world, int32_t camp)
{
    // Sums over those in the field now, so the kills of one who has left drop out of his camp's
    // score.
    uint32_t kills = 0;
    for (const Player* const each : world.Players())
        kills += CampOf(*each) == camp && each->Scene == FieldScene ? ConquestOf(world).All[each->Who.GlobalId].Kills : 0u;
    return kills;
}

/// With all who are there, and himself. He is paid for it.
void ShowResult(Player& player, bool attackersWin)
{
    constexpr uint16_t forKill = 20;
    constexpr uint32_t forWinning = 500, forLosing = 200;
    GameWorld& world = player.World;
    const auto [defender, attacker] = SidesFor(player);
    std::vector<OccupyScoreRow> rows;
    for (const Player* const each : world.Players()) {
        // The player gets his own row even from outside the field; he then counts as an attacker
        // unless his camp is the defending one.
        if (each != &player && (each->Scene != FieldScene || CampOf(*each) < 1))
            continue;
        const auto guild = Guilds::All(world).find(CampOf(*each) == DefendingCamp ? defender : attacker);
        const Feats feats = ConquestOf(world).All[each->Who.GlobalId];
        rows.push_back({each->Who.Name, guild == Guilds::All(world).end() ? "" : guild->second.Info.Name,
                        uint8_t(each->Who.Profession), feats.Kills, feats.Deaths, uint16_t(feats.Kills * forKill)});
    }
    std::ranges::stable_sort(rows, std::greater(), &OccupyScoreRow::Score);
    // The two must differ: a defender wins when the attackers do not, an attacker (defends is
    // false) when they do.
    const bool defends = CampOf(player) == DefendingCamp, wins = defends != attackersWin;
    const uint16_t outcome = defends ? (wins ? OccupyOp::DefendSuccess : OccupyOp::DefendFailed)
                             : wins  ? OccupyOp::AttackSuccess
                                     : OccupyOp::AttackFailed;
    const auto award = uint32_t(Season::WithBonus(world, TalvorExtraKind::BattleScore, wins ? forWinning : forLosing));
    player.Send(OccupyMessages::Public(outcome, 0,
                                       {defender, KillsOf(world, DefendingCamp) * forKill, attacker,
                                        KillsOf(world, AttackingCamp) * forKill, NoGuild, 0, NoGuild, 0, Herald, award}));
    player.Send(OccupyMessages::ScoreList(rows));
    const Feats own = ConquestOf(world).All[player.Who.GlobalId];
    player.Send(OccupyMessages::PersonScore(own.Kills, own.Deaths, uint16_t(own.Kills * forKill)));
    GainHonour(player, int32_t(award));
}

/// The herald takes back whom he has led there, when the result has been read.
void Finish(GameWorld& world, bool attackersWin)
{
    constexpr float lingerSeconds = 15;
    // Read and wiped at once. If no fight with a set end was running, those present stay where
    // they are.
    const bool ledByHerald = std::exchange(ConquestOf(world).EndsAt, 0) != 0;
    for (Player* const each : PlayersThere(world)) {
        // Results come before the soldiers go and before Conquest is cleared: the score sums the
        // kills of those still in the field, and the sides are read from Conquest.
        ShowResult(*each, attackersWin);
        if (ledByHerald)
            Later(*each, lingerSeconds, [](Player& who) {
                // He may have left by himself in these seconds, and must not be fetched from
                // elsewhere.
                if (who.Scene == FieldScene)
                    Return(who);
            });
    }
    Soldiers::Dismiss(world, FieldScene);
    ConquestOf(world) = {};
}

/// Into the fight that runs there, or a new one.
void Occupy(Player& player)
{
    constexpr int32_t defenders = 5, attackers = 4;
    constexpr int64_t seconds = 120;
    GameWorld& world = player.World;
    // The defenders start 44 further along Z than the attackers.
    const SceneStart attack = world.Rows.StartOf(FieldScene).value_or(SceneStart{FieldScene}),
                     defence{FieldScene, attack.X, attack.Z + 44};
    if (PlayersThere(world).empty())
        ConquestOf(world) = {};    // whoever fought the last one has left it
    const Sides sides = SidesFor(player);
    const Guild* const own = Guilds::Of(player);
    const uint32_t guild = own ? own->Info.CorpsId : NoGuild;
    // Without the check for own, a player with no guild would match a free post's NoGuild and be
    // put on the defending side.
    const bool defends = own && guild == sides.first;    // the client tells his foes by their guild
    if (!defends && guild != sides.second)
        return player.Send(OccupyMessages::Msg(OccupyOp::EnterFb, 3, 0));    // his guild has no part in it
    ConquestOf(world).Between = sides;
    Visit(player, FieldScene, defends ? DefendingCamp : AttackingCamp, defends ? defence : attack);
    Begin(player);
    // Five against four, so that one attacking player makes the numbers even. Those who come while
    // soldiers stand there bring no more.
    if (Soldiers::In(world, FieldScene).empty())
        Soldiers::Muster(player, {.Camps = {{{DefendingCamp, defence, defenders, sides.first},
                                             {AttackingCamp, attack, attackers, sides.second}}}});
    // A running fight keeps its end; the newcomer joins for the time left.
    if (ConquestOf(world).EndsAt != 0)
        return;
    // Now counts milliseconds, After takes seconds. The end doubles as the mark by which the call
    // below knows its own fight.
    const int64_t end = world.Now + seconds * 1000;
    ConquestOf(world) = {end, sides};
    world.After(float(seconds), [&world, end] {
        // The attackers need strictly more kills: at 6 to 6 the defenders keep the post.
        if (ConquestOf(world).EndsAt == end)    // else a game master has ended it
            Finish(world, KillsOf(world, AttackingCamp) > KillsOf(world, DefendingCamp));
    });
}

void OnOccupationCommand(Player& player, const GmWords& words)
{
    const std::string what = words.Text(0);
    FeatureClock& clock = player.World.More.Get<Posts>().Clock;
    const Npc* const keeper = KeeperOf(player, words);
    // Tried before the other words; a clock set anew needs its announcements scheduled anew.
    if (clock.Obey(player.World, words)) {
        Announce(player.World);
    } else if (what == "gir") {
        Visit(player, FieldScene, AttackingCamp);
        Begin(player);
    } else if (what == "bitir") {
        // Finish shows the result to those in the field, so a sender elsewhere gets his here,
        // before the kills are cleared.
        if (player.Scene != FieldScene)
            ShowResult(player, words.Text(2) == "saldiran");
        Finish(player.World, words.Text(2) == "saldiran");
    } else if (what == "sifirla") {
        Return(player);
    } else if (what == "lonca") {
        FoundGuild(player, words.Text(1));
    } else if (what == "sahip" && keeper) {
        // From a player without a guild, "ben" gives null as well and so frees the post.
        const Guild* const owner = words.Text(2) == "ben" ? Guilds::Of(player) : nullptr;
        player.World.More.Get<Posts>().IsFree = !owner;
        ShowOwner(*keeper, owner);
    } else if (what == "git" && keeper) {
        player.GoTo(keeper->Scene, keeper->X + 2, keeper->Z);
    } else if (!what.empty()) {
        return player.Tell("kullanım: .isgal gir|sifirla|git <npc> | sahip <npc> ben|-1 | bitir <npc> saldiran|savunan | lonca "
                           "<ad> | gun | saat");
    }
    player.Tell(Zelk::Base::Format("isgal gün={0} saat={1}", clock.Weekday(player.World), clock.Text(player.World)));
}

const Area occupations("Occupations", {.GmCommands = {{".isgal", OnOccupationCommand}},
                                       .Choices = {{Herald, Asks::Occupation, Chosen<Occupy>}},
                                       .Beaten = BeatenInConquest});

}

}
