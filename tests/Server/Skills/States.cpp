/*
 * Keeps the timed states of fighters in one map that belongs to the world, and tells clients when
 * a state starts or ends. States::Put writes an end time and the causer; EverySecond then walks
 * the map, lets burning and mending do their work, and ends what has run out. The queries Has,
 * Holds, SecondsLeft and DamageShare read the same map. Changes go into the map before the
 * messages are built, since those are built from it.
 */
#include "Server/Skills/States.h"

#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Protocol/Game/World/SkillMessages.h"
#include "Server/Core/Area.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

// Until is in milliseconds of World.Now. By is the causer's object id and no pointer, so that he
// may leave the world before the state ends.
struct Lasting {
    int64_t Until = 0;
    uint32_t By = 0;
};
struct Everybody {
    std::map<uint32_t, std::map<int32_t, Lasting>> States;    // by object id and state
};

// Returns a copy, so callers can loop over it while Put or End changes the map.
std::map<int32_t, Lasting> StatesOf(const Fighter& who)
{
    const auto& all = who.World.More.Get<Everybody>().States;
    return all.contains(who.Crid) ? all.at(who.Crid) : std::map<int32_t, Lasting>();
}

SkillStateFlags FlagsOf(const Fighter& who)
{
    SkillStateFlags flags;
    for (const auto& [state, lasting] : StatesOf(who))
        flags.Set(state, true, lasting.By == who.Crid);
    return flags;
}

SPackMessage FlagsMessage(const Fighter& who)
{
    PropBlock block{who.ActorId(), who.Crid, who.SceneId().Raw};
    return CombatMessages::UpdateObj({SkillMessages::SkillState(block, FlagsOf(who))});
}

// Rounds up to whole seconds and shows at least 1: with 1500 ms left, (1500 + 999) / 1000 gives 2.
SPackMessage TimeMessage(const Fighter& who, int32_t state, const Lasting& lasting)
{
    return SkillMessages::AbnormityData(
        who.Crid, state, uint16_t(std::max<int64_t>((lasting.Until - who.World.Now + 999) / 1000, 1)), {SkillMessages::Effect()});
}

void End(Fighter& who, int32_t state)
{
    who.World.More.Get<Everybody>().States[who.Crid].erase(state);
    who.World.ToAll(who, FlagsMessage(who));
    who.World.ToAll(who, SkillMessages::AbnormityRemove(who.Crid, state));
}

// Expiry comes first, so the last run only ends the state. Burning needs its causer in the world,
// as the hit is his; mending does not, and adds 30 to a fighter with 1000 MaxHp.
void Work(Fighter& who, int32_t state, const Lasting& lasting)
{
    constexpr float Burn = 6, MendShare = 0.03f;
    Fighter* const by = who.World.Find<Fighter>(lasting.By);
    if (who.World.Now >= lasting.Until)
        End(who, state);
    else if (state == States::Burning && by)
        by->Hit(who, Burn);
    else if (state == States::Mending)
        who.SetHp(who.Hp + who.MaxHp() * MendShare);
}

void EverySecond(GameWorld& world)
{
    auto& all = world.More.Get<Everybody>().States;
    std::erase_if(all, [&](const auto& entry) { return entry.second.empty() || !world.Find(entry.first); });
    // Walks a copy, because Work may erase from the live map. Has asks the live map again, in case
    // the work of an earlier state has already ended this one.
    for (const auto& [crid, states] : std::map(all))
        for (const auto& [state, lasting] : states)
            if (Fighter* const who = world.Find<Fighter>(crid); who && States::Has(*who, state))
                Work(*who, state, lasting);
    world.After(1, [&world] { EverySecond(world); });
}

void OnStateQuery(Player& player, const HPackMessage& request)
{
    // The object id comes in two halves of 16 bits, the low one first: 0x0005 and 0x0001 make
    // 0x10005.
    const Fighter* const who = player.World.Find<Fighter>(request.Para1 | uint32_t(request.Para2) << 16);
    if (!who || StatesOf(*who).empty())
        return;
    player.Send(FlagsMessage(*who));
    for (const auto& [state, lasting] : StatesOf(*who))
        player.Send(TimeMessage(*who, state, lasting));
}

void Describe(const Player& player, PlayerSpawn& spawn)
{
    const SkillStateFlags flags = FlagsOf(player);
    if (flags.Header() == 0)
        return;
    spawn.StateFlag.assign(flags.Flag.begin(), flags.Flag.end());
    spawn.StateReleaser.assign(flags.Releaser.begin(), flags.Releaser.end());
}

// Goes through Put, so the player also becomes the causer of these states. With 0 seconds they end
// at the next run of EverySecond.
void StateTime(Player& player, const GmWords& words)    // the seconds that the own states have left
{
    for (const auto& [state, _] : StatesOf(player))
        States::Put(player, state, words.Float(0, 1), player);
}

void GiveState(Player& player, const GmWords& words)    // state [seconds]
{
    States::Put(player, std::clamp(words.Int(0), 0, SkillStateFlags::StateCount - 1), words.Float(1, 30), player);
}

const Area states("States", {.Requests = {{FmiCmd::FMI_CTOS_ER_QUERY_PERSONSTATE, OnStateQuery}},
                             .GmCommands = {{".statetime", StateTime}, {".state", GiveState}},
                             .Begin = EverySecond,
                             .Describe = Describe});

}

void States::Put(Fighter& on, int32_t state, float seconds, const Fighter& by)
{
    if (on.Dead)
        return;
    // Replaces a running state, even one that would last longer. The cap of 60000 seconds keeps
    // the time within the 16 bits of TimeMessage.
    const Lasting lasting{on.World.Now + int64_t(std::clamp(seconds, 0.0f, 60'000.0f) * 1000), by.Crid};
    on.World.More.Get<Everybody>().States[on.Crid][state] = lasting;
    on.World.ToAll(on, FlagsMessage(on));
    on.World.ToAll(on, TimeMessage(on, state, lasting));
}

void States::Clear(Fighter& on)
{
    for (const auto& [state, _] : StatesOf(on))
        End(on, state);
}

bool States::Has(const Fighter& who, int32_t state)
{
    const auto& all = who.World.More.Get<Everybody>().States;
    return all.contains(who.Crid) && all.at(who.Crid).contains(state);
}

// Besides answering, it stops a stunned fighter who is still walking, at the place he has reached.
bool States::Holds(Fighter& who)
{
    const bool isHeld = Has(who, Stunned);
    if (isHeld && who.Walking)
        who.StandAt(who.X, who.Z);
    return isHeld;
}

// Also 0 for a state that has run out but waits for EverySecond to end it; Has is still true then.
float States::SecondsLeft(const Fighter& who, int32_t state)
{
    const auto states = StatesOf(who);
    const auto lasting = states.find(state);
    return lasting == states.end() ? 0 : float(std::max<int64_t>(lasting->second.Until - who.World.Now, 0)) / 1000;
}

float States::DamageShare(const Fighter& attacker, const Fighter& target)
{
    return (Has(attacker, Fortified) ? 1.25f : 1) * (Has(attacker, Chilled) ? 0.7f : 1) * (Has(target, Shielded) ? 0.6f : 1);
}

}
