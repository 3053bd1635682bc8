/*
 * Keeps nine cities for each world and takes them through the stages of a siege, counting kills by
 * guild and giving the city to the winner. Besiege starts the herald's siege or joins it;
 * JudgeStage compares the kills when a stage ends and goes on to Breach or Finish; Decide writes
 * the result and the new owner. Advance changes the stage, stamps its end, and sends gates and
 * countdown. Waiting calls hold references to a City, so the list must not move once CitiesOf has
 * filled it.
 */
#include "Base/Format.h"
#include "Protocol/Game/Contest/SiegeMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Combat/Fighting.h"
#include "Server/Contest/Contests.h"
#include "Server/Contest/Soldiers.h"
#include "Server/Core/FeatureClock.h"
#include "Server/Core/Spoken.h"
#include "Server/Guild/Guilds.h"

// Sieges: most of the nine cities have an owner and a last result. The herald leads a player into one to besiege it; whoever comes
// there meanwhile is on one of its two sides.
namespace Server {

using namespace Contests;
using namespace Zelk::Protocol::Game;
using SiegeWire::Nobody;

namespace {

constexpr int32_t FirstCity = 83, Cities = 9, HeraldsCity = 86, AlwaysAttacked = 84;
// By city, starting with FirstCity; sent as part of a city's information.
constexpr int32_t Sizes[Cities] = {1, 2, 2, 3, 3, 3, 2, 3, 3};
constexpr uint16_t ResultPanel = 168;
constexpr uint8_t Capital = 1;
constexpr int32_t Defenders = 1, Attackers = 2;    // camps
constexpr uint32_t Gates[] = {50, 51, 52};
// The numbers go to the client in the countdown, so the order must not change.
enum Stage : uint16_t { Peace, Preparing, First, Second };

using Kills = std::map<std::string, uint32_t>;    // by the killer's name

// CitiesOf fills the first three members by position, so their order matters. Decide rebuilds the
// whole record and names what survives; a new member falls back to its default there unless it is
// added.
struct City {
    int32_t Scene = 0;
    std::optional<SiegeKingInfo> Owner;
    int32_t Weeks = 0, Version = 0;
    Stage Now = Peace;
    std::optional<SiegeResultInfo> Result;
    int64_t StageEnds = 0;                         // in the world's time
    int32_t Flags = 0;                             // that attackers have brought
    std::optional<SiegeKingInfo> Attacker = {};    // whose guild has brought the last one
    std::map<uint32_t, Kills> Fought = {};         // by guild
    bool GatesAreOpen = false;
    uint32_t Beginner = 0;    // the player who has set it going, wherever he is
};

// Whether the player's last arrival was in one of the nine cities; OnArrived uses it to close a
// countdown left on his screen.
struct Stay {
    bool IsInCity = false;
};

struct Realm {
    std::vector<City> All;
    FeatureClock Clock;
    int32_t LeastFlags = 0;    // with fewer, no attacker wins
};

// Members and level shrink with i, and i must stay below 24 to leave any members: 19, the highest
// used here, gives level 2 and 20 members.
SiegeKingInfo RivalKing(int32_t i)
{
    const Rival king = RivalAt(40 + i);
    return {.KingId = king.Id,
            .KingProfession = king.Profession,
            .KingName = king.Name,
            .CorpsName = GuildNameAt(i),
            .CorpsLevel = uint32_t(5 - i / 5),
            .MemberNum = uint32_t(96 - 4 * i),
            .CorpsId = GuildIdAt(i)};
}

/// Without a guild the player fights alone, under his own name.
SiegeKingInfo OwnKing(const Player& player)
{
    Guild* const guild = Guilds::Of(player);
    // His own id stands in for the guild's, so comparing CorpsId works for him in Owns,
    // IsConcerned and the count of kills just as for a guild.
    if (!guild)
        return {.KingId = player.Who.GlobalId,
                .KingProfession = uint32_t(player.Who.Profession),
                .KingName = player.Who.Name,
                .CorpsName = player.Who.Name,
                .CorpsLevel = 1,
                .MemberNum = 1,
                .CorpsId = player.Who.GlobalId};
    // Relies on the leader being among the members; the result of Find is used without a check.
    const Guild::Member& leader = *guild->Find(guild->Info.LeaderId);
    return {.KingId = leader.RoleId,
            .KingProfession = leader.Profession,
            .KingName = leader.Name,
            .CorpsName = guild->Info.Name,
            .CorpsLevel = guild->Info.Level,
            .MemberNum = uint32_t(guild->Members.size()),
            .CorpsId = guild->Info.CorpsId};
}

// A city without an owner is defended by a made-up guild, the same one each time, so kills counted
// for it are found again at the end.
SiegeKingInfo DefenderOf(const City& city) { return city.Owner.value_or(RivalKing(15)); }

/// What a side has done before the server's time.
Kills DeedsOf(const City& city, size_t side, size_t winner)
{
    // The winner has 212 kills, the others fewer by their number: with side 0 winning, the sides
    // have 212, 117, 94 and 71.
    return {{RivalAt(city.Scene + int32_t(side)).Name, uint32_t(side == winner ? 212 : 140 - 23 * side)}};
}

/// The first side defends.
void Decide(City& city, const std::vector<SiegeKingInfo>& sides, size_t winner, bool isReal = false)
{
    SiegeResultInfo result{
        .SceneId = uint32_t(city.Scene), .VictoryCorps = sides[winner].CorpsId, .DefenceCorps = sides[0].CorpsId};
    for (size_t i = 0; i < sides.size(); i++) {
        // Real kills are looked up by the side's guild; a guild without any gets an empty map and
        // a result of 0.
        const Kills kills = isReal ? city.Fought[sides[i].CorpsId] : DeedsOf(city, i, winner);
        result.Corps[i] = sides[i].CorpsId;
        for (const auto& [name, count] : kills)
            result.Kill[i] += count;
        // Derived from the kills alone: 212 give 7420 points, and in a made-up result 84800 money.
        result.Point[i] = result.Kill[i] * 35;
        result.Money[i] = isReal ? 0 : result.Kill[i] * 400;    // for which nobody is paid here
        result.KingName[i] = sides[i].KingName;
        result.CorpsName[i] = sides[i].CorpsName;
        result.KingProfession[i] = uint8_t(sides[i].KingProfession);
        // The side's best killer, or its king if nobody has killed. Among equals the first by name
        // is taken, as the map is sorted.
        const auto best = std::ranges::max_element(kills, {}, &Kills::value_type::second);
        result.MvpName[i] = best == kills.end() ? sides[i].KingName : best->first;
    }
    // Weeks go up when the defender keeps the city and start from 0 when it changes hands. The
    // higher version makes a client that asks again get the new result. What is not named here,
    // such as flags, attacker and kills, is reset for the next siege.
    city = {.Scene = city.Scene,
            .Owner = sides[winner],
            .Weeks = winner == 0 ? city.Weeks + 1 : 0,
            .Version = city.Version + 1,
            .Now = Peace,
            .Result = result,
            .GatesAreOpen = true,
            .Beginner = city.Beginner};
}

std::vector<City>& CitiesOf(GameWorld& world)
{
    std::vector<City>& cities = world.More.Get<Realm>().All;
    // Fills the list once, on first use. The city with i = 5 is the one left without owner and
    // result; the others get a made-up siege that their defender has won, so their weeks become i
    // % 4 + 1.
    for (auto i = int32_t(cities.size()); i < Cities; i++)
        if (cities.emplace_back(FirstCity + i, std::nullopt, i % 4); i % 4 != 1 || i == 1)
            Decide(cities.back(), {RivalKing(i), RivalKing(i + 9), RivalKing(i + 10), RivalKing(i + 11)}, 0);
    return cities;
}

City* Find(GameWorld& world, int32_t scene)
{
    // A scene below the first city turns into a huge number as size_t, so one comparison covers
    // both ends: 82 gives null, as 92 does.
    return size_t(scene - FirstCity) < Cities ? &CitiesOf(world)[size_t(scene - FirstCity)] : nullptr;
}

void ToAll(const GameWorld& world, const SPackMessage& message)
{
    for (const Player* each : world.Players())
        each->Send(message);
}

void SendMap(Player& player)
{
    std::vector<SiegeMessages::Attacked> attacked;
    // The names go first, one message for each owned city, then the list of those under attack.
    // AlwaysAttacked is in that list in peace too.
    for (const City& city : CitiesOf(player.World)) {
        if (city.Owner)
            player.Send(SiegeMessages::CorpsName(city.Scene, city.Owner->CorpsName));
        if (city.Now != Peace || city.Scene == AlwaysAttacked)
            attacked.push_back({city.Scene, city.Owner ? city.Owner->CorpsId : Nobody});
    }
    player.Send(SiegeMessages::OccupyInfo(attacked));
}

/// For its owner. In peace the same way leads out again, since no gate does; from a siege he is taken home.
void ReturnToCity(Player& player, const City& city)
{
    constexpr float sceneStandsAfter = 4;
    const Catalog& rows = player.World.Rows;
    const bool hasScene = rows.StartOf(city.Scene).has_value();    // most cities have none here
    if (hasScene && city.Now != Peace)
        return Visit(player, uint8_t(city.Scene), Defenders);
    // In peace the request works both ways: from elsewhere it leads in, from inside the city to
    // the capital. For a city without a scene it leads to the capital as well.
    const bool goesIn = hasScene && player.Scene != city.Scene;
    if (const auto place = rows.StartOf(goesIn ? city.Scene : Capital))
        player.GoTo(place->Scene, place->X, place->Z);
    if (goesIn)
        Later(player, sceneStandsAfter, [](Player& who) {
            who.Tell(Spoken("Buradan çıkmak için: Harita, Kaleler, bu şehir, yeniden Bölgeye Dön.",
                            "The way out of here: Map, Castles, this city, Return to Region once more."));
        });
}

void OnRequest(Player& player, const HPackMessage& message)
{
    const auto [sub, scene, version] = SiegeMessages::Parse(message);
    // Null for a scene that is not one of the nine; the map is then still answered, the other
    // requests are not. A city found also means that the index into Sizes is in range.
    const City* city = Find(player.World, scene);
    if (sub == SiegeOp::OccupyInfo)
        SendMap(player);
    else if (city && sub == SiegeOp::CorpsInfo)
        player.Send(SiegeMessages::CorpsInfo(city->Weeks, Sizes[scene - FirstCity], city->Owner ? &*city->Owner : nullptr));
    else if (city && sub == SiegeOp::RefreshCityInfo)
        player.Send(
            SiegeMessages::Result(scene, city->Version, city->Result && version != city->Version ? &*city->Result : nullptr));
    else if (city && sub == SiegeOp::ReturnCity && !player.Dead)    // it would bring him back to life free of charge
        ReturnToCity(player, *city);
}

SPackMessage CountdownOf(const GameWorld& world, const City& city)
{
    // Whole seconds left in the stage, but never below 1, even if its end has passed.
    return SiegeMessages::Countdown(city.Now, uint32_t(std::max<int64_t>((city.StageEnds - world.Now) / 1000, 1)));
}

void ShowGates(const Player& player, const City& city)
{
    for (const uint32_t gate : Gates)
        player.Send(BuildingStateMessages::Update(uint16_t(city.Scene), 0, gate, city.GatesAreOpen,
                                                  BuildingStateMessages::AniAutoStop, city.GatesAreOpen));
}

void OnArrived(Player& player)
{
    const City* const city = Find(player.World, player.Scene);
    // The gates are sent on arrival because Advance shows them only to those who are in the city
    // at the time.
    if (city)
        ShowGates(player, *city);
    if (city && city->Now != Peace)
        player.Send(CountdownOf(player.World, *city));
    else if (player.More.Get<Stay>().IsInCity)
        player.Send(SiegeMessages::Ui(SiegeOp::UiCountdownClose));
    // Set last, since the branch above needs to know where he was before.
    player.More.Get<Stay>().IsInCity = city;
}

bool Owns(const Player& player, const City& city) { return city.Owner && city.Owner->CorpsId == OwnKing(player).CorpsId; }

void Describe(const Player& player, PlayerSpawn& spawn)
{
    // Fills in a side only for someone who has no camp yet; a camp given by the herald or a
    // command stays.
    if (const City* const city = Find(player.World, player.Scene); city && city->Now != Peace && CampOf(player) < 1)
        spawn.CampId = Owns(player, *city) ? Defenders : Attackers;
}

/// Whoever fights elsewhere hears nothing of it: a result would cover his screen.
bool IsConcerned(const Player& player, const City& city)
{
    // The last condition is for the time after the siege: Decide has cleared the attacker by then,
    // and the beaten side is known only from the result.
    const uint32_t side = OwnKing(player).CorpsId;
    return player.Scene == city.Scene || player.Who.GlobalId == city.Beginner || (city.Owner && city.Owner->CorpsId == side)
           || (city.Attacker && city.Attacker->CorpsId == side)
           || (city.Now == Peace && city.Result && std::ranges::count(city.Result->Corps, side) > 0);
}

void ToConcerned(const GameWorld& world, const City& city, const SPackMessage& message)
{
    for (const Player* const each : world.Players())
        if (IsConcerned(*each, city))
            each->Send(message);
}

void Advance(GameWorld& world, City& city, Stage stage, uint32_t seconds)
{
    // Stage and end are set before anything is sent, because the countdown and the gates are read
    // from the city.
    city.Now = stage;
    city.StageEnds = world.Now + seconds * int64_t(1000);
    city.GatesAreOpen = stage == Peace;
    // The close goes to everybody, the countdown just to those concerned.
    if (stage == Peace)
        ToAll(world, SiegeMessages::Ui(SiegeOp::UiCountdownClose));
    else
        ToConcerned(world, city, CountdownOf(world, city));
    for (const Player* const each : world.Players())
        if (each->Scene == city.Scene)
            ShowGates(*each, city);
}

/// Each sees what it means for his side: for who fights there that is his camp, whatever his guild is.
void TellOutcome(const GameWorld& world, const City& city, bool ownersWin, int32_t winner)
{
    // A camp in this city decides alone. For the others ownersWin says whether the city's present
    // owner is on the winning side: after a capture the former owner no longer owns it, so he is
    // shown a defeat.
    const auto wins = [&](const Player& each) {
        const int32_t camp = each.Scene == city.Scene ? CampOf(each) : -1;
        return camp > 0 ? camp == winner : Owns(each, city) == ownersWin;
    };
    for (const Player* const each : world.Players())
        if (IsConcerned(*each, city))
            each->Send(SiegeMessages::Ui(wins(*each) ? SiegeOp::UiVictory : SiegeOp::UiLose));
}

SiegeKingInfo AttackerFor(const City& city, const Player& besieger)    // whose own city others besiege
{
    // If the owner himself starts the siege, a made-up guild attacks, so that the two sides are
    // never the same.
    return Owns(besieger, city) ? RivalKing(16) : OwnKing(besieger);
}

/// Whom the herald has led there he takes back when the result has been read.
void Finish(GameWorld& world, City& city, SiegeKingInfo attacker, bool attackersWin)
{
    // attacker is taken by value: callers pass the city's own Attacker, which Decide wipes.
    constexpr float lingerSeconds = 15;
    // Too few flags turn a win into a defeat. By default none are needed and this changes nothing.
    attackersWin &= city.Flags >= world.More.Get<Realm>().LeastFlags;
    Soldiers::Dismiss(world, uint8_t(city.Scene));
    // Decide comes after Advance and needs the kills still in place. It takes the flag as the
    // index of the winning side: false is 0, the defender, and true is 1, the attacker.
    Advance(world, city, Peace, 0);
    Decide(city, {DefenderOf(city), attacker}, attackersWin, /*isReal*/ true);
    for (Player* const each : world.Players()) {
        // The dead are revived on the spot, so that nobody is still dead when he is taken back.
        if (each->Scene == city.Scene && each->Dead)
            Reliving::InPlace(*each);
        if (each->Scene == city.Scene && CampOf(*each) > 0)
            Later(*each, lingerSeconds, [scene = city.Scene](Player& who) {
                if (who.Scene == scene)
                    Return(who);
            });
    }
    // Decide has already made the winner the owner, hence true here, while Breach passes false
    // because there the old owner still holds the city.
    TellOutcome(world, city, /*ownersWin*/ true, attackersWin ? Attackers : Defenders);
    ToAll(world, SiegeMessages::CorpsName(city.Scene, city.Owner->CorpsName));
    ToConcerned(world, city, {FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, ResultPanel, uint16_t(city.Scene), NoPara});
}

/// The attackers' banner stands: the first stage ends a quarter of an hour sooner.
void RaiseEffigy(Player& player, City& city)
{
    constexpr int64_t Saved = 15 * 60;
    // Works in the first stage alone. With 1700 seconds left it goes on with 800; with 600 left it
    // becomes 1, since the rest may not reach 0.
    if (city.Now == First)
        Advance(player.World, city, First, uint32_t(std::max<int64_t>((city.StageEnds - player.World.Now) / 1000 - Saved, 1)));
}

void Breach(GameWorld& world, City& city, uint32_t seconds)    // the outer wall has fallen
{
    // The city keeps its owner here. This opens the second stage and shows the attackers a first
    // success.
    Advance(world, city, Second, seconds);
    TellOutcome(world, city, /*ownersWin*/ false, Attackers);
}

/// Who was led there fights for his camp's guild, whatever his own is.
void BeatenInSiege(Player& dead, Player& by)
{
    City* const city = Find(by.World, by.Scene);
    // Counts only during a siege, and when both are in the same city.
    if (!city || city->Now == Peace || dead.Scene != by.Scene)
        return;
    // An attacker's kill goes to the recorded attacker if there is one, else to his own guild.
    // AttackersLead and Decide look the kills up by the same guild ids.
    const SiegeKingInfo side = CampOf(by) == Defenders                     ? DefenderOf(*city)
                               : CampOf(by) == Attackers && city->Attacker ? *city->Attacker
                                                                           : OwnKing(by);
    city->Fought[side.CorpsId][by.Who.Name]++;
}

// ---- the herald's siege

constexpr uint32_t StageSeconds = 90;

// Both camps share X and stand 78 apart along Z.
SceneStart SiegeCamp(int32_t camp) { return {uint8_t(HeraldsCity), 529, camp == Defenders ? 684.0f : 606.0f}; }

/// They are there, and have killed more.
bool AttackersLead(const GameWorld& world, City& city)
{
    // The city is not const because looking up a guild without kills adds an empty entry.
    const auto killsOf = [&](const SiegeKingInfo& side) {
        uint32_t kills = 0;
        for (const auto& [_, count] : city.Fought[side.CorpsId])
            kills += count;
        return kills;
    };
    const auto attacks = [&](const Player* each) { return each->Scene == city.Scene && CampOf(*each) == Attackers; };
    // Equal kills are not a lead, and neither is a higher count once no attacker is left in the
    // city. Attacker must be set, which Besiege does before it starts the judging.
    return killsOf(*city.Attacker) > killsOf(DefenderOf(city)) && std::ranges::any_of(world.Players(), attacks);
}

/// After each stage the attackers must lead, or the city stays its owner's.
void JudgeStage(GameWorld& world, City& city)
{
    // The references stay good because the list of cities no longer grows and Decide assigns into
    // the same City. The end is copied, as the mark of the stage that this call is to judge.
    world.After(StageSeconds, [&, ends = city.StageEnds] {
        // Any Advance meanwhile stamps another end, and then this call must do nothing.
        if (city.Now == Peace || city.StageEnds != ends)
            return;    // a game master has ended it
        const bool attackersLead = AttackersLead(world, city);
        // The second stage ends the siege either way, the first only if the attackers are not
        // ahead. At 90 seconds each, a siege lasts three minutes at most.
        if (city.Now == Second || !attackersLead)
            return Finish(world, city, *city.Attacker, attackersLead);
        Breach(world, city, StageSeconds);
        // After Breach, because the next call must remember the end that Breach has just stamped.
        JudgeStage(world, city);
    });
}

void Besiege(Player& player)
{
    constexpr int32_t beside = 4, against = 5;
    constexpr float sceneStandsAfter = 4;
    City& city = *Find(player.World, HeraldsCity);
    // The owner's people defend, whoever else comes attacks.
    const int32_t camp = Owns(player, city) ? Defenders : Attackers;
    // Beginner and attacker are set before Advance, which asks IsConcerned whom to tell, and the
    // judging starts after it, since it copies the end set there. A siege already running is
    // joined with its kills and time unchanged.
    if (city.Now == Peace) {
        city.Beginner = player.Who.GlobalId;
        city.Attacker = AttackerFor(city, player);
        city.Fought.clear();
        Advance(player.World, city, First, StageSeconds);
        JudgeStage(player.World, city);
    }
    Visit(player, uint8_t(HeraldsCity), camp, SiegeCamp(camp));
    // Four beside the player and five against him make five on each side. Those who come later add
    // no soldiers.
    if (Soldiers::In(player.World, uint8_t(HeraldsCity)).empty())
        Soldiers::Muster(player, {.Camps = {{{Defenders, SiegeCamp(Defenders), camp == Defenders ? beside : against},
                                             {Attackers, SiegeCamp(Attackers), camp == Attackers ? beside : against}}}});
    Later(player, sceneStandsAfter, [](Player& who) {
        who.Tell(Spoken("Saldıranlar ancak iki aşamanın da sonunda daha çok rakip yenmişse kazanır.",
                        "The attackers win only if they have defeated more rivals at the end of both stages."));
    });
}

void BringFlags(Player& player, City& city, int32_t count)
{
    // At most 10 are added at a time, but the sum may go higher: 25 adds 10, and a negative count
    // adds nothing.
    city.Flags += std::clamp(count, 0, 10);
    city.Attacker = OwnKing(player);
}

void OnSiegeCommand(Player& player, const GmWords& words)
{
    static const std::map<std::string, std::pair<Stage, uint32_t>> Stages = {
        {"hazirlik", {Preparing, 300}}, {"basla", {First, 1800}}, {"kapa", {Peace, 0}}};
    const std::string what = words.Text(0);
    // A second word that is no city's number means the herald's city. For the flags the same word
    // is also the count: 5 is no city, so five flags go to the herald's.
    City& city = *Find(player.World, Find(player.World, words.Int(1)) ? words.Int(1) : HeraldsCity);
    Realm& realm = player.World.More.Get<Realm>();
    // Set for any word, so the sender hears of this city's siege wherever he is.
    city.Beginner = player.Who.GlobalId;
    // A stage set by hand has no judge waiting for its end; it lasts until another word or the
    // herald's running siege changes it. Peace set this way leaves owner and result as they were.
    if (Stages.contains(what))
        Advance(player.World, city, Stages.at(what).first, Stages.at(what).second);
    else if (what == "heykel")
        RaiseEffigy(player, city);
    else if (what == "evre2")
        Breach(player.World, city, 900);
    else if (what == "bayrak")
        BringFlags(player, city, words.Int(1, 1));
    else if (what == "minbayrak")
        realm.LeastFlags = words.Int(1);
    else if (what == "bitir")
        Finish(player.World, city, city.Attacker.value_or(AttackerFor(city, player)), words.Text(2) == "sal");
    else if (what == "sahip")
        city.Owner = words.Text(2) == "ben" ? std::optional(OwnKing(player)) : std::nullopt;
    else if (what == "lonca")
        Contests::FoundGuild(player, words.Text(1));
    // The clock gets the words whatever they were; the status line follows in any case, also after
    // an unknown word.
    realm.Clock.Obey(player.World, words);
    player.Tell(Zelk::Base::Format("kusatma sahne={0} durum={1} sahip={2} teslim={3} saat={4}", city.Scene, int32_t(city.Now),
                                   int32_t(city.Owner ? city.Owner->CorpsId : Nobody), city.Flags,
                                   realm.Clock.Text(player.World)));
}

const Area sieges("Sieges", {.Requests = {{FmiCmd::FMI_CTOS_QX_CITY_BATTLE, OnRequest}},
                             .GmCommands = {{".kusatma", OnSiegeCommand}},
                             .Choices = {{Herald, Asks::Siege, Chosen<Besiege>}},
                             .Arrived = OnArrived,
                             .Beaten = BeatenInSiege,
                             .Describe = Describe});

}

}
