/*
 * Stages the quest rooms and moves players in and out of them. It works from what is in the world:
 * which monsters live, whether they are Immortal, and at which step a player's task stands. Guides
 * bring a player in, OnKilled answers the death of one part with the next, and WakeSoon or
 * LeaveCave brings him home. Waiting runs through World.After, and its callbacks look monsters and
 * players up again instead of keeping pointers. The step numbers are places in the scripts of
 * Story::All, so both must change together.
 */
#include "Server/Quests/Rooms.h"

#include "Server/Combat/Monster.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Core/TextIds.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Prizes.h"
#include "Server/Quests/Story.h"
#include "Server/Quests/Tasks.h"
#include "Server/Travel/GatherBox.h"

/// The thief's cave, the giant's bed, the dream, and who leads there or calls somebody.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr uint8_t Town = 1, Bed = 48, Cave = 49, Dream = 68;
constexpr int32_t ThiefQuest = 20079, GiantQuest = 20089, ShadowQuest = 20100, DreamQuest = 20125;
// Guides name their texts as offsets from here: 420 means 50'030'420, and the answer to it is
// 50'030'421.
constexpr uint32_t RoomTexts = 50'030'000;
constexpr float LookEvery = 0.5f;

enum : uint32_t {
    Tunnel = 30912,
    Hunter = 30914,
    Ringer = 30915,
    DreamReader = 30916,
    CaveTrainer = 16002,
    DreamCourier = 649796
};
enum : uint32_t { Thief = 14058, DreamSleepwalker = 12067, DreamNightmare = 12068, DreamShadow = 12069 };

struct Place {
    float X, Z;
};

// Looks through the whole world, not one scene, and takes the first match. A fallen monster that
// is still in the world doesn't count.
Monster* Living(GameWorld& world, uint32_t kind)    // null: none
{
    const auto monsters = world.All<Monster>();
    const auto found =
        std::ranges::find_if(monsters, [kind](const Monster* each) { return each->What.ExcelId == kind && !each->Dead; });
    return found == monsters.end() ? nullptr : *found;
}

Monster& Spawn(GameWorld& world, uint8_t scene, uint32_t kind, Place place)
{
    return world.Add<Monster>(scene, place.X, place.Z, world.Rows.Kinds.at(kind), false);
}

// Takes the dead as well as the living. It needs both loops, since the worm is a Monster and the
// trainer an Npc. They remove while they run, so All must return a list that Remove leaves alone.
void RemoveAll(GameWorld& world, uint8_t scene, const std::vector<uint32_t>& kinds)
{
    const auto isOne = [&](const WorldObject& object, uint32_t kind) {
        return object.Scene == scene && std::ranges::find(kinds, kind) != kinds.end();
    };
    for (Monster* const each : world.All<Monster>())
        if (isOne(*each, each->What.ExcelId))
            world.Remove(*each);
    for (Npc* const each : world.All<Npc>())
        if (isOne(*each, each->What.ExcelId))
            world.Remove(*each);
}

// True at exactly this step, neither before nor after it.
bool IsAt(Player& player, int32_t quest, size_t step)
{
    const Task* const task = Tasks::Find(player, quest);
    return task && !task->Finished && task->Step == step;
}

// ---- the thief, whom somebody else gets in the end

constexpr size_t TheHunt = 2;    // the quest's step until one has spoken to the trainer

// Looks for somebody who still has to speak to the trainer. A player whose quest has moved on
// doesn't count, even if he is still in the cave.
Player* HunterIn(GameWorld& world)    // null: all have gone, and some may come back
{
    const auto players = world.Players();
    const auto found =
        std::ranges::find_if(players, [](Player* each) { return each->Scene == Cave && IsAt(*each, ThiefQuest, TheHunt); });
    return found == players.end() ? nullptr : *found;
}

// As long as he stands there the hunt is over, and ThiefAppears brings no new thief.
bool TrainerWaits(GameWorld& world)
{
    return std::ranges::any_of(world.All<Npc>(),
                               [](const Npc* each) { return each->Scene == Cave && each->What.ExcelId == CaveTrainer; });
}

/// Half beaten, he would slip away.
void WatchThief(GameWorld& world, uint32_t thief)
{
    constexpr float StrikesAfter = 2;
    Monster* const prey = world.Find<Monster>(thief);
    if (!prey)
        return;
    // With a MaxHp of 101 the half is 50, so 51 keeps the watch going and 50 ends it. A thief
    // killed between two looks ends it too, and the trainer still comes, because the quest goes on
    // by speaking to him.
    if (!prey->Dead && prey->Hp > prey->MaxHp() / 2)
        return world.After(LookEvery, [&world, thief] { WatchThief(world, thief); });
    prey->Immortal = true;    // for everybody but the trainer
    const uint32_t trainer = world.Add<Npc>(prey->Scene, prey->X + 2, prey->Z + 1, world.Rows.Kinds.at(CaveTrainer)).Crid;
    // By then the thief or the hunter may be gone, so both are looked up now. Fall needs a Fighter
    // in any case: without a hunter the thief takes that place himself.
    world.After(StrikesAfter, [&world, thief, trainer] {
        Monster* const beaten = world.Find<Monster>(thief);
        Player* const hunter = HunterIn(world);
        if (beaten && !beaten->Dead)
            beaten->Fall(trainer, beaten->Hp, hunter ? static_cast<Fighter&>(*hunter) : *beaten);
    });
}

// ---- the giant, who comes to pieces

constexpr size_t TheFight = 2, TheWayHome = 3;    // of his quest
// Nose, Ear and Mouth count on from Eye: 34029, 34030 and 34031.
enum : uint32_t { GiantsGuard = 14063, Eye = 34028, Nose, Ear, Mouth, Gong = 12064, Worm = 12066 };
enum : uint32_t { Salt = 600001, StinkBug = 610341 };
constexpr Place GuardPlace{78, 80}, EyePlace{68, 64}, NosePlace{62, 48}, EarPlace{44, 76}, MaterialPlace{42, 67},
    MouthPlace{56, 74};

// The link between ear and mouth: the ear's death leaves this box, and gathering from it brings
// the mouth.
class Material final : public GatherBox {
public:
    using GatherBox::GatherBox;

private:
    bool Yield(Player&) override
    {
        Spawn(World, Bed, Mouth, MouthPlace);
        return true;
    }
};

/// Each part but the last has one weakness, and without it nothing hurts.
void Show(GameWorld& world, uint32_t part, Place place) { Spawn(world, Bed, part, place).Immortal = true; }

/// Deaf to all blows until the gong has rung beside it.
void WatchEar(GameWorld& world)
{
    Monster* const ear = Living(world, Ear);
    const Monster* const gong = Living(world, Gong);
    if (!ear)
        return;
    // Below full Hp means that somebody has struck the gong. A missing gong counts as struck, so
    // it must be in the world before the first look, or the ear could be hurt at once.
    if (gong && gong->Hp == gong->MaxHp())
        return world.After(LookEvery, [&world] { WatchEar(world); });
    ear->Immortal = false;
}

// The box counts as well: between the ear's death and the mouth no part is alive, and a ring of
// the bell would otherwise start a second giant.
bool IsAwake(GameWorld& world)
{
    constexpr uint32_t parts[] = {GiantsGuard, Eye, Nose, Ear, Mouth, Gong};
    return !world.All<Material>().empty() || std::ranges::any_of(parts, [&](uint32_t part) { return Living(world, part); });
}

/// Who comes while others fight him joins them.
void RingTheBell(Player& player, Npc&)
{
    Talks::End(player);
    Rooms::Bait(player);
    if (!IsAwake(player.World)) {
        // A worm isn't part of IsAwake, so one may be left over from a fight that ended early.
        RemoveAll(player.World, Bed, {Worm});
        Spawn(player.World, Bed, GiantsGuard, GuardPlace);
    }
    // Step 1 waits for the bell. Whoever is already at the fight may ring again without skipping
    // it.
    if (IsAt(player, GiantQuest, 1))
        Tasks::Advance(player, GiantQuest);
}

// Brings a player to the way home from wherever he stands in the fight: from step 1 it advances
// twice, from step 2 once. At step 0 he hasn't yet been told of the giant and gets nothing; from
// step 3 on he has had it already.
void HasBeatenHim(Player& player)
{
    constexpr int32_t AllOfHim = 100;
    const Task* const task = Tasks::Find(player, GiantQuest);
    if (!task || task->Finished || task->Step == 0 || task->Step >= TheWayHome)
        return;
    Tasks::SetValue(player, GiantQuest, AllOfHim);
    while (task->Step < TheWayHome)
        Tasks::Advance(player, GiantQuest);
}

/// Each has one of his own to beat, also if somebody else was quicker.
void ComesAgain(GameWorld& world, uint32_t kind)
{
    // Nothing comes while one still lives or when nobody's quest asks for it, so timers and
    // arrivals can both call this without bringing a second one.
    const bool inDream = kind == DreamNightmare;
    const auto isAfterIt = [kind](Player* each) { return Story::AsksToKill(*each, kind); };
    if (!Living(world, kind) && std::ranges::any_of(world.Players(), isAfterIt))
        Spawn(world, inDream ? Dream : Town, kind, inDream ? Place{134, 58} : Place{290, 82});
}

// Drives the giant's fight as a chain: guard, eye, nose, ear with gong, box, mouth. Outside his
// room a death matters here just for the two monsters of the dream quest, which may have to come
// again.
void OnKilled(Fighter& dead, Fighter&)
{
    constexpr float later = 12;    // as other monsters
    constexpr BoxKind Shining{146, 401, 50'020'015, 0, 2, 1};
    const auto* const part = dynamic_cast<const Monster*>(&dead);
    // For a fallen player part is null and kind 0, so part isn't followed. The timer keeps the
    // world and the kind, not the monster, which may be gone after 12 seconds.
    if (const uint32_t kind = part ? part->What.ExcelId : 0; kind == DreamNightmare || kind == DreamSleepwalker)
        part->World.After(later, [&world = part->World, kind] { ComesAgain(world, kind); });
    if (!part || part->Scene != Bed)
        return;
    GameWorld& world = part->World;
    switch (part->What.ExcelId) {
    case GiantsGuard: return Show(world, Eye, EyePlace);
    case Eye: return Show(world, Nose, NosePlace);
    case Nose:
        RemoveAll(world, Bed, {Worm});
        // The gong stands at 43, 75 and the ear at 45, 77, to either side of EarPlace. Both must
        // be there before WatchEar takes its first look.
        Spawn(world, Bed, Gong, {EarPlace.X - 1, EarPlace.Z - 1});
        Show(world, Ear, {EarPlace.X + 1, EarPlace.Z + 1});
        return WatchEar(world);
    case Ear:
        RemoveAll(world, Bed, {Gong});
        world.Add<Material>(Bed, MaterialPlace.X, MaterialPlace.Z, Shining);
        return;
    case Mouth:
        for (Player* const each : world.Players())    // in a team or not
            if (each->Scene == Bed)
                HasBeatenHim(*each);
        return;
    default: return;
    }
}

/// True: it has hurt that part, and is used up.
bool Weakens(Player& player, uint32_t thing, uint32_t kind)
{
    // The thing is taken just when it works: the part must live, still be Immortal and be no more
    // than 10 away. A second dose on the same part therefore stays in the bag.
    constexpr float Reach = 10;
    Monster* const part = Living(player.World, kind);
    if (!part || !part->Immortal || part->DistanceTo(player) > Reach) {
        Bag::NothingHappens(player);
        return false;
    }
    Bag::Take(player, thing, 1);
    part->Immortal = false;
    return true;
}

void Salted(Player& player) { Weakens(player, Salt, Eye); }

void Baited(Player& player)
{
    // The worm comes with the bait that worked, and goes when the nose falls.
    if (Weakens(player, StinkBug, Nose))
        Spawn(player.World, Bed, Worm, {NosePlace.X + 1, NosePlace.Z + 2});
}

// ---- ways into them

void Enter(Player& player, uint8_t scene, Place place)
{
    Talks::End(player);
    player.GoTo(scene, place.X, place.Z);
}

/// Who takes a player there, as long as he has a reason to go.
struct Guide {
    uint32_t Npc;
    int32_t Quest;
    // At step 0 nobody has sent the player yet. With a LastStep of 2 the way is open at steps 1
    // and 2.
    size_t LastStep;    // from the second one on
    uint32_t Text;      // what he says; the next one is the answer
    void (*Leads)(Player&, Server::Npc&);
};
// The search takes the first entry for an Npc, so a second one for the same Npc would never be
// found. The lambdas capture nothing, which lets them become plain function pointers.
constexpr Guide Guides[] = {
    {Tunnel, ThiefQuest, 2, 420, [](Player& player, Npc&) { Enter(player, Cave, {72, 68}); }},
    {Hunter, GiantQuest, 2, 474, [](Player& player, Npc&) { Enter(player, Bed, {92, 90}); }},
    {Ringer, GiantQuest, 2, 476, RingTheBell},
    {DreamCourier, ShadowQuest, 1, 480,
     [](Player& player, Npc& npc) {
         Talks::End(player);
         // One shadow serves everybody who asks while it lives.
         if (!Living(player.World, DreamShadow))
             Spawn(player.World, Town, DreamShadow, {npc.X + 2, npc.Z - 2});
     }},
    {DreamReader, DreamQuest, 1, 478,
     [](Player& player, Npc&) {
         Enter(player, Dream, {128, 58});
         if (!Living(player.World, DreamNightmare))
             Spawn(player.World, Dream, DreamNightmare, {134, 58});
     }},
};

void OnRoomGreeted(Player& player, Npc& npc, TalkPage& page)
{
    // For people who aren't guides task stays null and their page is left as it was. The Tunnel
    // branch may use guide, since Tunnel is in the table.
    const auto* const guide = std::ranges::find(Guides, npc.What.ExcelId, &Guide::Npc);
    const Task* const task = guide == std::end(Guides) ? nullptr : Tasks::Find(player, guide->Quest);
    if (task && !task->Finished && task->Step >= 1 && task->Step <= guide->LastStep)
        page = {RoomTexts + guide->Text, {{{RoomTexts + guide->Text + 1}, guide->Leads}}};
    else if (npc.What.ExcelId == Tunnel)    // a hole among rocks greets nobody
        page = {RoomTexts + guide->Text, {{{TextIds::Farewell}, [](Player& leaving, Npc&) { Talks::End(leaving); }}}};
}

/// Who was away while the others ended the hunt begins it anew. Whoever has left a fight is shown the way back to it, and whoever
/// left the game before he was led home is led there now.
void OnArrived(Player& player)
{
    constexpr size_t awake = 2;
    if (player.Scene == Cave && IsAt(player, ThiefQuest, TheHunt))
        Rooms::ThiefAppears(player);
    for (const auto& [quest, fight, room] : {std::tuple(ThiefQuest, TheHunt, Cave), {GiantQuest, TheFight, Bed}})
        if (player.Scene != room && IsAt(player, quest, fight)) {
            // Going to 0 and advancing once makes him reach step 1 in the usual way, and there his
            // guide offers the way in again.
            Tasks::Find(player, quest)->Step = 0;
            Tasks::Advance(player, quest);
        }
    // If he left before the timer of WakeSoon ran out, it found nobody, so it is set again.
    if ((player.Scene == Bed && IsAt(player, GiantQuest, TheWayHome))
        || (player.Scene == Dream && IsAt(player, DreamQuest, awake)))
        Rooms::WakeSoon(player);
    if (player.Scene == Dream || player.Scene == Town)    // he may have been away when it fell
        ComesAgain(player.World, player.Scene == Dream ? DreamNightmare : DreamSleepwalker);
}

const Area
    rooms("Rooms",
          {.ItemUses = {{Salt, Salted}, {StinkBug, Baited}}, .Greeted = OnRoomGreeted, .Arrived = OnArrived, .Killed = OnKilled});

void LeadHome(Player& player)
{
    // Without a start for the town he stays where he is.
    if (const auto start = player.World.Rows.StartOf(Town))
        player.GoTo(Town, start->X, start->Z);
}

}

bool Rooms::IsGuide(uint32_t npc) { return std::ranges::find(Guides, npc, &Guide::Npc) != std::end(Guides); }

void Rooms::ThiefAppears(Player& player)
{
    constexpr Place Lair{65, 61};
    // Both the story's step and an arrival in the cave can call this, and the two checks make the
    // later call do nothing.
    if (!Living(player.World, Thief) && !TrainerWaits(player.World))
        WatchThief(player.World, Spawn(player.World, Cave, Thief, Lair).Crid);
}

void Rooms::LeaveCave(Player& player)
{
    LeadHome(player);
    // The trainer stays as long as somebody in the cave still has to speak to him. Once he is
    // removed, the next hunter meets a new thief.
    if (!HunterIn(player.World))
        RemoveAll(player.World, Cave, {CaveTrainer});
}

void Rooms::Bait(Player& player)
{
    // Prizes not yet collected count too, so repeated calls don't pile things up: with 1 salt in
    // the bag and 1 awaited, 1 more is given.
    for (const auto& [thing, needed] : {std::pair(Salt, 3), {StinkBug, 1}})
        if (const int32_t missing = needed - Bag::Count(player.Who, thing) - Prizes::Awaited(player, thing); missing > 0)
            Prizes::Give(player, thing, missing);
}

void Rooms::GaveUp(Player& player, int32_t quest)
{
    if ((player.Scene == Cave && quest == ThiefQuest) || (player.Scene == Bed && quest == GiantQuest)
        || (player.Scene == Dream && quest == DreamQuest))
        WakeSoon(player);
}

void Rooms::WakeSoon(Player& player)
{
    constexpr float Seconds = 4;
    // Keeps the crid, as the player may leave within the 4 seconds. Two timers do no harm: the
    // later one finds him in town and leaves him there.
    player.World.After(Seconds, [&world = player.World, crid = player.Crid] {
        if (Player* const sleeper = world.Find<Player>(crid); sleeper && sleeper->Scene != Town)
            LeadHome(*sleeper);
    });
}

}
