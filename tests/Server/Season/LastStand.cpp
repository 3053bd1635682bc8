/*
 * Runs a battle between two camps over one flag, inside a zone that shrinks in phases towards the
 * centre. Join starts it for the first comer and schedules Step, which schedules itself again
 * every half second and drives the phases, the burning outside the zone and the flag until End
 * wipes the battle. The state lives in one Battle held by the world; while it runs, the flag
 * changes hands through MoveFlag, which also tells everyone on the field. Game masters steer the
 * same state with two commands, and the functions at the end answer questions about it.
 */
#include "Server/Season/LastStand.h"

#include "Base/Text.h"
#include "Features/Season/LastStandAdapter.h"
#include "Server/Contest/Battlefield.h"
#include "Server/Contest/Contests.h"
#include "Server/Contest/Soldiers.h"
#include "Server/Season/EventTimes.h"
#include "Server/Season/Season.h"
#include "Server/Travel/GatherBox.h"

namespace Server::LastStand {

using namespace Zelk::Protocol::Game;
using Contests::CampOf;
using Zelk::Base::Vec2;
namespace Known = Zelk::Talvor::LastStandAdapter;    // what the client takes for granted

namespace {

constexpr Vec2 Center{255.5f, 256};
constexpr float StepSeconds = 0.5f;
constexpr float ReturnSeconds = 30, RespawnSeconds = 15;    // of a flag that was dropped, and of one that was delivered
constexpr int32_t ForFlag = 500, ForDefeat = 50;
constexpr uint32_t RedNews = 19489, BlueNews = 19490;
constexpr BoxKind Standard{60003, 403, 50'020'013, 0, 3, 1};

struct Phase {
    float Seconds, From, To;    // radii
    uint8_t Damage;             // percent a second
};
// Each From equals the To before it, so the edge doesn't jump when the phase changes. At speed 1
// the whole run takes 20 + 70 + 70 + 70 + 50 = 280 seconds. Seconds must stay above zero, since
// Radius divides by it.
constexpr Phase Phases[] = {{20, 420, 420, 0}, {70, 420, 290, 2}, {70, 290, 170, 4}, {70, 170, 60, 8}, {50, 60, 60, 8}};
constexpr uint8_t FinalPhase = std::size(Phases) - 1;

struct Flag {
    uint8_t State = 0;       // TalvorFlagState
    uint32_t Carrier = 0;    // a player
    uint32_t Box = 0;        // while it can be picked up
    float X = 0, Z = 0;
};

struct Battle {
    bool Runs = false;
    bool Directed = false;    // a game master has taken it over, and it ends only by him
    uint8_t Phase = 0;
    float InPhase = 0, Speed = 1;
    int32_t Steps = 0;
    Flag TheFlag;
    uint8_t FlagCamp = 0;
    float FlagLeft = 0;                 // seconds until it is at the centre again; 0: it is not to come
    std::array<int32_t, 3> Scores{};    // by camp

    float Radius() const
    {
        // At 35 of the 70 seconds of phase 1 this gives 355. The cap at 1 holds the radius at To
        // when InPhase runs on past the end, as it does in a final phase that a game master keeps
        // open.
        return std::lerp(Phases[Phase].From, Phases[Phase].To, std::min(InPhase / Phases[Phase].Seconds, 1.0f));
    }
};

// Number stands outside Battle because End resets the whole Battle, and a count that went back
// with it could match a step still waiting.
struct Field {
    Battle Now;
    int32_t Number = 0;    // of the battle, so that the steps of one that is over end
};

Battle& BattleOf(GameWorld& world) { return world.More.Get<Field>().Now; }
Vec2 PlaceOf(const WorldObject& object) { return {object.X, object.Z}; }
Vec2 HomeOf(int32_t camp) { return camp == Blue ? Known::BlueCamp : Known::RedCamp; }
SceneStart CampAt(int32_t camp) { return {Scene, HomeOf(camp).X, HomeOf(camp).Y}; }

std::vector<Player*> Fighters(GameWorld& world)
{
    std::vector<Player*> all = world.Players();
    std::erase_if(all, [](const Player* player) { return player->Scene != Scene; });
    return all;
}

void TellAll(GameWorld& world, const SPackMessage& message)
{
    for (const Player* const player : Fighters(world))
        player->Send(message);
}

SPackMessage StateOf(GameWorld& world, uint16_t request = 0)
{
    const Battle& battle = BattleOf(world);
    const Phase& phase = Phases[battle.Phase];
    // Rounds up to whole seconds. A phase passes Speed times as fast, so 60 seconds left at speed
    // 2 end 30 seconds from now. FlagLeft isn't scaled, as FollowFlag counts it in plain steps.
    const auto in = [&](float seconds) { return Season::Now(world) + int64_t(std::ceil(seconds)); };
    return TalvorMessages::BattleState(
        request, {.Phase = battle.Phase,
                  .CenterX = Center.X,
                  .CenterZ = Center.Y,
                  .Radius = battle.Radius(),
                  .TargetRadius = phase.To,
                  .PhaseEndUnix = battle.Phase == FinalPhase ? 0 : in((phase.Seconds - battle.InPhase) / battle.Speed),
                  .DamagePercent = phase.Damage,
                  .FlagState = battle.TheFlag.State,
                  .CarrierCrid = battle.TheFlag.Carrier,
                  .CarrierCamp = battle.FlagCamp,
                  .FlagX = battle.TheFlag.X,
                  .FlagZ = battle.TheFlag.Z,
                  .FlagTimeUnix = battle.FlagLeft > 0 ? in(battle.FlagLeft) : 0,
                  .RedScore = battle.Scores[Red],
                  .BlueScore = battle.Scores[Blue]});
}

// ---- The flag

void Pick(Player& player);

class FlagBox final : public GatherBox {
public:
    using GatherBox::GatherBox;

private:
    bool Yield(Player& player) override
    {
        // Clearing the id first keeps MoveFlag, which Pick calls, from finding this box and
        // removing it as well.
        BattleOf(World).TheFlag.Box = 0;    // it goes by itself
        Pick(player);
        return true;
    }
};

struct Move {
    uint16_t Event;
    uint8_t State;
    Vec2 At = Center;
    const Player* By = nullptr;
    float BackIn = 0;
};

void MoveFlag(GameWorld& world, const Move& move)
{
    Battle& battle = BattleOf(world);
    // The old box has to go before TheFlag is overwritten below, since that loses its id.
    if (WorldObject* const box = world.Find(battle.TheFlag.Box))
        world.Remove(*box);
    const uint32_t by = move.By ? move.By->Crid : 0;
    const bool lies = move.State == TalvorFlagState::AtCenter || move.State == TalvorFlagState::OnGround;
    // A flag gets a new box only where it lies, and names a carrier only while it is carried. The
    // message below still names By after a delivery or a drop, when he no longer has it.
    battle.TheFlag = {move.State, move.State == TalvorFlagState::Carried ? by : 0,
                      lies ? world.Add<FlagBox>(Scene, move.At.X, move.At.Y, Standard).Crid : 0, move.At.X, move.At.Y};
    battle.FlagCamp = move.By ? uint8_t(CampOf(*move.By)) : 0;
    battle.FlagLeft = move.BackIn;
    TellAll(world, TalvorMessages::Flag(move.Event, battle.FlagCamp, by, move.At.X, move.At.Y));
    TellAll(world, StateOf(world));
}

void Spawn(GameWorld& world) { MoveFlag(world, {TalvorFlagEvent::Spawned, TalvorFlagState::AtCenter}); }
void Pick(Player& player)
{
    MoveFlag(player.World, {TalvorFlagEvent::Picked, TalvorFlagState::Carried, PlaceOf(player), &player});
}

void Deliver(Player& carrier)
{
    GameWorld& world = carrier.World;
    // The score rises before MoveFlag, whose state message then carries it already. Whatever isn't
    // Blue counts for Red, which keeps the index within the array.
    BattleOf(world).Scores[CampOf(carrier) == Blue ? Blue : Red] += ForFlag;
    MoveFlag(world, {TalvorFlagEvent::Delivered, TalvorFlagState::Respawning, PlaceOf(carrier), &carrier, RespawnSeconds});
    std::string news = Contests::TextOf(world, CampOf(carrier) == Blue ? BlueNews : RedNews);
    news = Zelk::Base::Replace(Zelk::Base::Replace(news, "&001", carrier.Who.Name), "&002", std::to_string(ForFlag));
    TellAll(world, {FmiCmd::FMI_STOC_PUBLIC_MESSAGE, 0, 0, 0, FeatureWire::TerminatedText(news)});
    Season::Did(carrier, "BgFlagCapture");
}

void FollowFlag(GameWorld& world)
{
    constexpr int32_t stepsPerReport = 4;
    Battle& battle = BattleOf(world);
    Flag& flag = battle.TheFlag;
    // Counts down by half a second a step, whatever the battle's Speed: the 30 seconds of a
    // dropped flag are 60 steps. One still on the ground is announced as returned, one that was
    // delivered as newly spawned.
    if (battle.FlagLeft > 0 && (battle.FlagLeft -= StepSeconds) <= 0)
        return flag.State == TalvorFlagState::OnGround ? MoveFlag(world, {TalvorFlagEvent::Returned, TalvorFlagState::AtCenter})
                                                       : Spawn(world);
    if (flag.State != TalvorFlagState::Carried)
        return;
    Player* const carrier = world.Find<Player>(flag.Carrier);
    // The carrier may be gone altogether, so the flag falls where the last step saw it. Without
    // him the message names player 0 and camp 0.
    if (!carrier || carrier->Dead || carrier->Scene != Scene)
        return MoveFlag(world, {TalvorFlagEvent::Dropped, TalvorFlagState::OnGround, {flag.X, flag.Z}, carrier, ReturnSeconds});
    flag.X = carrier->X;
    flag.Z = carrier->Z;
    // A delivery sends the state by itself through MoveFlag; otherwise the new position goes out
    // on every fourth step, which is every two seconds.
    if ((PlaceOf(*carrier) - HomeOf(CampOf(*carrier))).Length() <= Known::DeliverRadius)
        Deliver(*carrier);
    else if (battle.Steps % stepsPerReport == 0)
        TellAll(world, StateOf(world));
}

// ---- The zone

void Burn(GameWorld& world)
{
    // Step calls this on every second step, so once a second, which is what makes Damage a share
    // per second.
    const Battle& battle = BattleOf(world);
    for (Player* const player : Fighters(world)) {
        const auto near = [&](Vec2 place, float meters) { return (PlaceOf(*player) - place).Length() <= meters; };
        const bool inCamp =
            battle.Phase != FinalPhase && (near(HomeOf(Red), Known::CampSafeRadius) || near(HomeOf(Blue), Known::CampSafeRadius));
        if (battle.Phase == 0 || player->Dead || player->Immortal || inCamp || near(Center, battle.Radius()))
            continue;
        // The share is of full life, not of what is left: with 1000 life and 8 percent each burn
        // takes 80, so without healing the thirteenth kills. Less than 1 left counts as death.
        const float left = player->Hp - player->MaxHp() * Phases[battle.Phase].Damage / 100;
        if (left >= 1) {
            player->SetHp(left);
        } else {
            player->Die();
            Battlefield::Lost(*player);
        }
    }
}

void BeginPhase(GameWorld& world, uint8_t phase)
{
    BattleOf(world).Phase = phase;
    // What the last step overshot is dropped, so even a high Speed passes through no more than one
    // phase a step.
    BattleOf(world).InPhase = 0;
    if (phase == FinalPhase)    // whose state names no end: the client counts down to the event's
        for (Player* const player : Fighters(world))
            Season::ShowEvents(*player);
    TellAll(world, StateOf(world));
}

void End(GameWorld& world)
{
    // Both are taken before anything changes: the scores vanish with the reset, and the same
    // people are reached again after it, when Runs is already false. Equal scores give winner 0.
    const std::array<int32_t, 3> scores = BattleOf(world).Scores;
    const std::vector<Player*> fighters = Fighters(world);
    for (Player* const player : fighters)
        Battlefield::End(*player, scores[Red] == scores[Blue] ? 0 : scores[Red] > scores[Blue] ? Red : Blue);
    if (WorldObject* const box = world.Find(BattleOf(world).TheFlag.Box))
        world.Remove(*box);
    BattleOf(world) = {};
    for (Player* const player : fighters)
        Season::ShowEvents(*player);
    Soldiers::Dismiss(world, Scene);
}

void Step(GameWorld& world, int32_t number)
{
    Battle& battle = BattleOf(world);
    // If battle 3 is ended by command and battle 4 begins at once, the waiting step of 3 finds
    // Runs true but another number, and stops. Otherwise two chains of steps would drive one
    // battle at double pace.
    if (!battle.Runs || world.More.Get<Field>().Number != number)
        return;
    const bool timeIsUp = (battle.InPhase += StepSeconds * battle.Speed) >= Phases[battle.Phase].Seconds;
    // Also true for an empty field, as all_of holds for no elements. Directed holds back the time
    // limit alone: a field with nobody but soldiers, or a season that is off, still ends the
    // battle.
    const bool deserted = std::ranges::all_of(Fighters(world), [](Player* player) { return Soldiers::Is(*player); });
    if (deserted || !Season::IsOn(world) || (timeIsUp && battle.Phase == FinalPhase && !battle.Directed))
        return End(world);
    if (timeIsUp && battle.Phase != FinalPhase) {
        BeginPhase(world, battle.Phase + 1);
        // The flag first appears when the waiting phase is over, 20 seconds in at speed 1.
        if (battle.Phase == 1)
            Spawn(world);
    }
    if (++battle.Steps % 2 == 0)
        Burn(world);
    // Comes after Burn, so that a carrier who burned to death loses the flag within the same step.
    FollowFlag(world);
    world.After(StepSeconds, [&world, number] { Step(world, number); });
}

void Defeated(Player& dead, Player& by)
{
    if (dead.Scene != Scene || !BattleOf(dead.World).Runs)
        return;
    BattleOf(dead.World).Scores[CampOf(by) == Blue ? Blue : Red] += ForDefeat;
    TellAll(dead.World, StateOf(dead.World));
}

// ---- Requests

void OnRequest(Player& player, const HPackMessage& request)
{
    if (player.Scene != Scene)
        return;
    // Joining first means that whoever starts the battle gets the state of one already running.
    Join(player);
    player.Send(StateOf(player.World, request.Para2));
}

bool Directs(Player& player)
{
    if (player.Scene != Scene || !Runs(player.World)) {
        player.Tell("savaş alanında değilsin");
        return false;
    }
    // Assigns and returns true in one go, so either command takes the battle over whatever word
    // follows it, and EndUnix names no end from then on.
    return BattleOf(player.World).Directed = true;
}

void OnZoneCommand(Player& player, const GmWords& words)
{
    if (!Directs(player))
        return;
    if (words.Text(0) == "basla") {
        BeginPhase(player.World, 1);
    } else if (words.Text(0) == "hiz") {
        // Speed must stay above zero because StateOf and EndUnix divide by it: 0 becomes 0.1, and
        // 500 becomes 100.
        BattleOf(player.World).Speed = std::clamp(words.Float(1, 1), 0.1f, 100.0f);
        TellAll(player.World, StateOf(player.World));
    } else if (words.Text(0) == "bitir") {
        End(player.World);
    } else {
        player.Tell("kullanım: .daralma [basla|hiz <kat>|bitir]");
    }
}

void OnFlagCommand(Player& player, const GmWords& words)
{
    if (!Directs(player))
        return;
    // BackIn stays 0 here, so FollowFlag doesn't bring the flag back. Picking it up by command
    // goes past the box, which MoveFlag then removes.
    if (words.Text(0) == "sifirla")
        MoveFlag(player.World, {TalvorFlagEvent::Removed, TalvorFlagState::None});
    else if (words.Text(0) == "dogur")
        Spawn(player.World);
    else if (words.Text(0) == "al")
        Pick(player);
    else
        player.Tell("kullanım: .bayrak [sifirla|dogur|al]");
}

const Area lastStand("SeasonLastStand", {.Requests = {{TalvorCmd::ZELK_CTOS_BATTLE, OnRequest}},
                                         .GmCommands = {{".daralma", OnZoneCommand}, {".bayrak", OnFlagCommand}},
                                         .Beaten = Defeated});

}

bool Runs(GameWorld& world) { return BattleOf(world).Runs; }
int32_t Number(GameWorld& world) { return Runs(world) ? world.More.Get<Field>().Number : 0; }
// Throws for a camp outside 0 to 2; no points go to slot 0.
int32_t Score(GameWorld& world, int32_t camp) { return BattleOf(world).Scores.at(size_t(camp)); }
std::optional<int64_t> EndUnix(GameWorld& world)
{
    const Battle& battle = BattleOf(world);
    if (!battle.Runs || battle.Phase != FinalPhase || battle.Directed)
        return std::nullopt;
    return Season::Now(world) + int64_t(std::ceil((Phases[FinalPhase].Seconds - battle.InPhase) / battle.Speed));
}

SceneStart ShelterOf(GameWorld& world, int32_t camp)
{
    constexpr float far = 60, fromEdge = 30;    // the edge comes nearer while he gets his bearings
    const Battle& battle = BattleOf(world);
    const Vec2 toCamp = HomeOf(camp) - Center;
    // With a camp 300 from the centre and a radius of 170 the gap is 130, so the place is 140 from
    // the centre, on the line to the camp. A gap of 60 or less leaves him the camp. Beyond this
    // check the length is above zero, so the division below holds.
    if (!battle.Runs || toCamp.Length() - battle.Radius() <= far)
        return CampAt(camp);
    const Vec2 place = Center + toCamp * ((battle.Radius() - fromEdge) / toCamp.Length());
    return {Scene, place.X, place.Y};
}

/// They make for the flag, and carry it home.
void Muster(Player& first)
{
    // Together with the first player this makes three on each side.
    constexpr int32_t opponents = 3, allies = 2;
    const bool isBlue = CampOf(first) == Blue;
    // The order sets what matters most: a carrier goes home even when he meets an enemy, anyone
    // else then gets no goal. After that a near box is touched, a far one walked to, and without a
    // box they follow the carried flag or wait at the centre.
    const auto goalOf = [](Player& soldier, bool meetsEnemy) -> std::optional<Soldiers::Goal> {
        const Flag& flag = BattleOf(soldier.World).TheFlag;
        WorldObject* const box = soldier.World.Find(flag.Box);
        if (flag.Carrier == soldier.Crid)
            return Soldiers::Goal{HomeOf(CampOf(soldier)), 0};
        if (meetsEnemy)
            return std::nullopt;
        if (box && soldier.DistanceTo(*box) < GatherBox::Reach / 2) {
            box->Touched(soldier);
            return std::nullopt;
        }
        if (box)
            return Soldiers::Goal{{box->X, box->Z}, 0.2f};
        return Soldiers::Goal{flag.State == TalvorFlagState::Carried ? Vec2{flag.X, flag.Z} : Center};
    };
    Soldiers::Muster(
        first, {.Camps = {{{Red, CampAt(Red), isBlue ? opponents : allies}, {Blue, CampAt(Blue), isBlue ? allies : opponents}}},
                .GoalOf = goalOf});
}

void Join(Player& player)
{
    GameWorld& world = player.World;
    // The exchange sets Runs and tells whether it was set before, so one caller alone gets past
    // it. It happens before Muster, so a Join made while the soldiers arrive does nothing. Without
    // the season Runs isn't touched.
    if (!Season::IsOn(world) || std::exchange(BattleOf(world).Runs, true))
        return;
    Muster(player);
    world.After(StepSeconds, [&world, number = ++world.More.Get<Field>().Number] { Step(world, number); });
}

}
