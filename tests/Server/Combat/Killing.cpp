#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PkMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Combat/Fighting.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/Area.h"
#include "Server/Guild/Teams.h"
#include "Server/Social/People.h"

#include <bit>

/// Players who fight players. Killing one who is at peace is a crime.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

enum : uint16_t { Peace = 1, Everybody = 2, Team = 4, Guild = 16 };
constexpr int32_t LeastLevel = 5;    // as in the client's own rules
constexpr float PointsOfACrime = 130;
constexpr int64_t CrimeMs = 10 * 60'000;    // that each crime adds

/// In blocks of four metres, with their edges, as the client's rules of the maps have them.
struct SafeZone {
    uint8_t Scene;
    int32_t X1, Z1, X2, Z2;
};
constexpr SafeZone SafeZones[] = {{31, 51, 20, 67, 37}, {1, 138, 158, 163, 183}, {147, 50, 9, 61, 21}, {147, 33, 105, 45, 117}};

struct Record {
    uint16_t Mode = Peace;
    float Points = 0;
    int64_t ForgivenAt = 0;
};

Record& RecordOf(const Player& player) { return player.Who.More.Get<Record>(); }

bool AreOpponents(const Player& one, const Player& other)
{
    return Contests::CampOf(one) > 0 && Contests::CampOf(other) > 0 && one.Scene == other.Scene
           && Contests::CampOf(one) != Contests::CampOf(other);
}

/// The client knows the camps of the hell arena alone. In other contests it spares the own team and who seems to be at peace. Who
/// is divided from a team mate has it spare his family in place of the team, and who is divided from both has it spare nobody.
uint16_t ShownMode(const Player& player)
{
    constexpr uint16_t ByCampAndLocked = 32 + 128 + 256;
    if (player.Scene == Contests::HellArenaScene)
        return ByCampAndLocked;
    if (Contests::CampOf(player) <= 0)
        return RecordOf(player).Mode;
    const auto opposes = [&](const Player* other) { return AreOpponents(player, *other); };
    if (std::ranges::none_of(Teams::Of(player), opposes))
        return Team;
    const auto opposesRelative = [&](const Player* other) { return opposes(other) && People::AreRelatives(player, *other); };
    return std::ranges::any_of(player.World.Players(), opposesRelative) ? Everybody : Guild;
}

SPackMessage ModeOf(const Player& player, uint16_t mode)
{
    PropBlock block{player.ActorId(), player.Crid, player.SceneId().Raw};
    return CombatMessages::UpdateObj({PkMessages::PkPointProp(PkMessages::PkSwitchProp(block, mode), RecordOf(player).Points)});
}

/// In a contest only the other camp has red names.
void ShowPeaceful(Player& viewer, Player& other)
{
    const int32_t camp = Contests::CampOf(viewer);
    if (&viewer != &other && camp > 0 && viewer.Scene != Contests::HellArenaScene && other.Scene == viewer.Scene
        && camp == Contests::CampOf(other))
        viewer.Send(ModeOf(other, Peace));
    if (AreOpponents(viewer, other) && (std::ranges::count(Teams::Of(viewer), &other) > 0 || People::AreRelatives(viewer, other)))
        viewer.Send(ModeOf(viewer, ShownMode(viewer)));    // he may have come before the other had a camp
}

void Show(Player& player)
{
    player.World.ToAll(player, ModeOf(player, ShownMode(player)));
    for (Player* const viewer : player.World.Players())
        ShowPeaceful(*viewer, player);
}

/// All at once: the client tells who has no points left.
void Forgive(GameWorld& world)
{
    constexpr float every = 10;
    for (Player* const player : world.Players())
        if (Record& record = RecordOf(*player); record.Points > 0 && world.Now >= record.ForgivenAt) {
            record.Points = 0;
            Show(*player);
        }
    world.After(every, [&world] { Forgive(world); });
}

void OnSwitch(Player& player, const HPackMessage& request)
{
    if (const auto mode = PkMessages::ParseSwitch(request);
        mode && std::has_single_bit(*mode) && *mode <= Guild && player.Who.Level >= LeastLevel)
        RecordOf(player).Mode = *mode;
    Show(player);
}

void Command(Player& player, const GmWords& words)    // "set" crime points (0: and peace), "mode" its bit, or "hp" what is left
{
    if (words.Text(0) == "hp" && !player.Dead)
        return player.SetHp(std::max(words.Float(1, 1), 1.0f));
    if (words.Text(0) == "set")
        RecordOf(player) = {words.Float(1) == 0 ? uint16_t(Peace) : RecordOf(player).Mode, words.Float(1),
                            player.World.Now + CrimeMs};
    if (words.Text(0) == "mode")
        RecordOf(player).Mode = uint16_t(words.Int(1, Peace));
    Show(player);
    player.Tell(Zelk::Base::Format("PK kipi {0}, suç {1:0}", RecordOf(player).Mode, RecordOf(player).Points));
}

void Describe(const Player& player, PlayerSpawn& spawn)
{
    spawn.PkType = ShownMode(player);
    spawn.PkValue = RecordOf(player).Points;
}

const Area killing("Killing", {.Requests = {{FmiCmd::FMI_CTOS_ER_PK_SWITCH, OnSwitch}},
                               .GmCommands = {{".pk", Command}},
                               .Begin = Forgive,
                               .Describe = Describe,
                               .Sighted = ShowPeaceful});

}

bool Killing::IsSafe(const Player& player)
{
    const int32_t x = int32_t(player.X / 4), z = int32_t(player.Z / 4);
    return std::ranges::any_of(SafeZones, [&](const SafeZone& zone) {
        return zone.Scene == player.Scene && x >= zone.X1 && x <= zone.X2 && z >= zone.Z1 && z <= zone.Z2;
    });
}

bool Killing::IsAtPeace(const Player& player) { return RecordOf(player).Mode == Peace; }

bool Killing::MayAttack(Player& attacker, Fighter& target)
{
    Player* const other = dynamic_cast<Player*>(&target);
    if (target.Dead || !other || other == &attacker)
        return !target.Dead && !other && !target.IsGuardedBy(attacker);
    if (Contests::CampOf(attacker) > 0 && Contests::CampOf(*other) > 0)
        return Contests::CampOf(attacker) != Contests::CampOf(*other);
    const uint16_t mode = RecordOf(attacker).Mode;
    if (mode == Peace || std::min(attacker.Who.Level, other->Who.Level) < LeastLevel || IsSafe(attacker) || IsSafe(*other))
        return false;
    const uint32_t guild = attacker.Spawn().CorpsId;
    const bool isSpared = (mode == Team && std::ranges::count(Teams::Of(attacker), other) > 0)
                          || (mode == Guild && guild != PlayerSpawn().CorpsId && guild == other->Spawn().CorpsId);
    return mode == Everybody || (!isSpared && !IsAtPeace(*other));
}

int32_t Killing::DegreeOfCrime(const Player& player)
{
    constexpr float degrees[] = {50, 150, 300, 500, 800, 1200, 1700, 2300};
    return int32_t(std::ranges::count_if(degrees, [&](float from) { return RecordOf(player).Points >= from; }));
}

void Killing::Killed(Player& dead, Player& by)
{
    dead.Send(PkMessages::KilledBy(dead.Who.GlobalId, by.Who.Name));
    by.Send(PkMessages::YouKilled(dead.Who.Name));
    for (const auto& [_, area] : Area::All())
        if (area.Beaten)
            area.Beaten(dead, by);
    if (Contests::CampOf(dead) > 0 || !IsAtPeace(dead))
        return;
    Record& record = RecordOf(by);
    record.Points += PointsOfACrime;
    record.ForgivenAt = std::max(record.ForgivenAt, by.World.Now) + CrimeMs;
    Show(by);
}

}
