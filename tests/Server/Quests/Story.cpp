/*
 * Holds the quest scripts in one table, together with the small scenes that their steps set off. A
 * script is a list of steps in order; a step says what has to be done, and its Begun, where there
 * is one, sets the scene for the player: a tip, a monster, something for his bag. A scene that
 * lasts goes on through timers, or is ended by the Begun of the step after it. The table is read
 * through All and Find, and quests with a room of their own hand their scenes to Rooms.
 */
#include "Server/Quests/Story.h"

#include "Protocol/Game/World/TaskMessages.h"
#include "Server/Combat/Monster.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Spoken.h"
#include "Server/Forge/Smith.h"
#include "Server/Items/Bag.h"
#include "Server/Quests/Rooms.h"
#include "Server/Travel/Riding.h"

namespace Server {

using namespace Zelk::Protocol::Game;
using Step = QuestScript::Step;
using enum Story::Person;

namespace {

// Trainer and Courier have the same ids as CaveTrainer and DreamCourier in Rooms, and the last
// three monsters below are known there too. A change here has to be made there as well.
enum : uint32_t { Ghost = 30911, Trainer = 16002, Courier = 649796, Apothecary = 649742 };
enum : uint32_t {
    Wolf = 12001,
    Boar = 12002,
    Highwayman = 12003,
    Student = 12047,
    HoodedMan = 20038,
    Sleepwalker = 12067,
    Nightmare = 12068,
    Shadow = 12069
};
enum : uint32_t {
    HealingWater = 411000,
    Sage = 424865,
    WolfFang = 440001,
    ListeningHorn = 610300,
    Pepper = 610302,
    SleepChest = 610303,
    PineResin = 610301,
    SilverBell = 610304,
    WillowRod = 610305,
    WaxCandle = 610306,
    OldBucket = 610314,
    SpringWater = 610285,
    ScrapArmour = 679999,
    PracticeSword = 152017,
    ApprenticeSeal = 424816,
    ApprenticeCrystal = 423152
};
// Talk adds its text number to StoryTexts, while HereComesTheWater is a whole id and is sent as it
// is.
constexpr uint32_t TownScene = 1, CapitalScene = 2, CaveScene = 49, StoryTexts = 50'030'000, HereComesTheWater = 50'030'371;

// A lesson stays until its pupil has done what it tells.
enum Lesson : uint8_t { Attack, Walk, NoMoreWalk, NoMoreAttack };

// Looks every half second until the pupil is more than 4 away from where the lesson began. The
// straight distance counts, not the path: 3 along both axes is about 4.2 and ends it, a walk in a
// circle doesn't. If he has left the game, nothing is set up again and the watch ends.
void AwaitSteps(GameWorld& world, uint32_t crid, float x, float z)
{
    constexpr float steps = 4, again = 0.5f;
    Player* const pupil = world.Find<Player>(crid);
    if (pupil && std::hypot(pupil->X - x, pupil->Z - z) > steps)
        pupil->Send(TaskMessages::Guide(NoMoreWalk));
    else if (pupil)
        world.After(again, [=, &world] { AwaitSteps(world, crid, x, z); });
}

void HowToWalk(Player& player)
{
    player.Send(TaskMessages::Guide(Walk, 0));
    AwaitSteps(player.World, player.Crid, player.X, player.Z);
}
// Stays on the screen until HasAttacked is sent, which the next step of the quest does, or GaveUp
// if he drops it.
void HowToAttack(Player& player) { player.Send(TaskMessages::Guide(Attack, 0)); }
void HasAttacked(Player& player) { player.Send(TaskMessages::Guide(NoMoreAttack)); }
void NoMoreTips(Player& player) { player.Send({FmiCmd::FMI_STOC_FIRST_TIP, NoPara}); }
void HowToHunt(Player& player)
{
    constexpr float readBy = 10;    // it lies over the quest
    player.Send({FmiCmd::FMI_STOC_FIRST_TIP, 1});
    // The tip closes after 10 seconds, or sooner if he gets to the healer's step, whose Begun is
    // NoMoreTips too.
    Contests::Later(player, readBy, NoMoreTips);
}
void MindYourHealth(Player& player) { player.Send({FmiCmd::FMI_STOC_FIRST_TIP_EX, 0}); }
void HowToChat(Player& player) { player.Send({FmiCmd::FMI_STOC_CHAT_GUIDE}); }

void TheDamBreaks(Player& player)
{
    constexpr uint32_t Seconds = 2, Usual = 0xFFFFFFFF;
    player.Send({.Cmd = FmiCmd::FMI_STOC_OPENPANLE_MOVIESCREEN, .Data = ArchiveExtensions::Pack(Seconds, Usual, Usual)});
    // Without an elder in the world there is nobody to say the line, and the player just sees the
    // screen.
    if (const Npc* const elder = player.World.Nearest<Npc>(player, [](const Npc& each) { return each.What.ExcelId == Elder; }))
        player.Send(TaskMessages::NpcSay(elder->Crid, HereComesTheWater));
}

// A template, so that each thing and count makes a plain function of a Player, as Begun requires.
template <uint32_t Thing, int32_t Count = 1>
void Learns(Player& player)    // at the forge, with things of the smith's
{
    Smith::Lend(player);
    // Whoever has enough gets nothing. Otherwise the full Count is given, not the difference: with
    // 2 of 5 in the bag he gets 5 more. If the bag is full he is told how to get it later, and the
    // step goes on.
    if (Bag::Count(player.Who, Thing) < Count && !Smith::Give(player, Thing, Count))
        player.Call(Spoken("Çantanda yer yok: yer aç, sonra demirciden denemek için malzeme iste.",
                           "No room in your bag: make some, then ask the smith for something to try."));
}

void WalksInHisSleep(Player& player)    // in one of the places that people name
{
    constexpr float x = 290, z = 82;
    // Doesn't look whether one is there already. When it falls, Rooms brings the next one to the
    // same place.
    player.World.Add<Monster>(uint8_t(TownScene), x, z, player.World.Rows.Kinds.at(Sleepwalker), false);
}

/// Scattered in the right place, it shows who hides there; elsewhere it stays in the bag.
void ScatterPepper(Player& player)
{
    constexpr float x = 290, z = 82, near = 8;
    // The pepper works in town, within 8 of the place, and while a quest asks for the hooded man.
    // The checks come before Take, so a wrong try costs nothing.
    if (player.Scene != TownScene || std::hypot(player.X - x, player.Z - z) > near || !Story::AsksToKill(player, HoodedMan))
        return Bag::NothingHappens(player);
    Bag::Take(player, Pepper, 1);
    player.World.Add<Monster>(player.Scene, player.X + 4, player.Z, player.World.Rows.Kinds.at(HoodedMan), false);
}

void LookAtTheBridge(Player& player)
{
    player.Call(Spoken("Köprünün başında sönmüş bir fener, yanında balık kılçıkları.",
                       "At the foot of the bridge: a cold lantern, and fish bones beside it."));
}

// The scrap is handed over first, so that he has something to take apart when the tip points to
// the button.
void HowToForge(Player& player)
{
    constexpr uint16_t forgeButton = 8;
    Learns<ScrapArmour>(player);
    player.Send({FmiCmd::FMI_STOC_FIRST_TIP, forgeButton});
}

const Area story("Story", {.ItemUses = {{Pepper, ScatterPepper}}});

// The text is an offset: Talk(Elder, 100, 4) shows 50'030'100 with a Count of 4. Film is set for
// the Elder alone.
Step Talk(uint32_t npc, uint32_t text, int32_t pages, void (*begun)(Player&) = nullptr)
{
    return {.Kind = Step::Talk, .Id = npc, .Count = pages, .Text = StoryTexts + text, .Film = npc == Elder, .Begun = begun};
}

// Thing is both what must be used and what the step needs, so the two can't differ.
template <uint32_t Thing>
Step UseAt(float x, float z)    // something that he is given for it
{
    return {.Kind = Step::Use, .Id = Thing, .X = x, .Z = z, .Needs = Thing};
}

}

// Steps are known elsewhere by their place in the list. Rooms counts on those of 20079, 20089,
// 20100 and 20125: the talk with the trainer, for one, must stay at index 2 of 20079. A step put
// in before it would shift the rules of the room.
const std::vector<QuestScript>& Story::All()
{
    // Ends the master's tasks. Circle takes a task as done once it stands at its last step, so
    // this one has to stay last.
    const Step backToMaster{.Kind = Step::Talk, .Id = Master, .Count = 0};    // he has a page of his own for that
    // The forge quests send the player here before the step at the forge itself.
    const Step anvil{.Kind = Step::Reach, .Id = TownScene, .X = 470, .Z = 757};
    // Built at the first call and never changed, so references and pointers into it stay good.
    // From 20022 to 20007 the last field is the id of the entry just above; a quest put in between
    // needs the field of the following one changed too.
    static const std::vector<QuestScript> all = {
        {First, {Talk(Elder, 100, 4, HowToWalk)}, Innkeeper},
        {20021, {Talk(WellKeeper, 120, 3)}, Elder, 1, 20020},
        {20022,
         {{.Kind = Step::Kill, .Id = Student, .Begun = HowToAttack}, Talk(Swordmaster, 140, 2, HasAttacked)},
         WellKeeper,
         1,
         20021},
        {20030,
         {{.Kind = Step::Bring, .Id = WolfFang, .Count = 3, .Begun = HowToHunt}, Talk(Healer, 160, 2, NoMoreTips)},
         Swordmaster,
         1,
         20022},
        {20031,
         {{Step::Wear}, {Step::Learn}, {.Kind = Step::Bring, .Id = HealingWater, .Count = 2, .Kept = true}, Talk(Guard, 180, 1)},
         Healer,
         1,
         20030},
        {20032,
         {{.Kind = Step::Kill, .Id = Highwayman, .Count = 2, .Begun = MindYourHealth}, Talk(Elder, 200, 2)},
         Guard,
         1,
         20031},
        {20033, {{.Kind = Step::Enter, .Id = TownScene, .Begun = TheDamBreaks}, Talk(Courier, 220, 1)}, Elder, 1, 20032},
        {20025,
         {Talk(Smith::Id, 380, 1, HowToChat), anvil, {.Kind = Step::Forge, .Id = Smith::AskDecompose, .Begun = HowToForge}},
         Courier,
         1,
         20033},
        {20026,
         {Talk(Smith::Id, 382, 1),
          anvil,
          {.Kind = Step::Forge, .Id = Smith::AskIdentify, .Begun = Learns<PracticeSword>},
          Talk(Smith::Id, 384, 1),
          {.Kind = Step::Forge, .Id = Smith::AskCompound, .Begun = Learns<ApprenticeSeal, 5>}},
         Smith::Id,
         1,
         20025},
        {20027,
         {Talk(Smith::Id, 386, 1), anvil, {.Kind = Step::Forge, .Id = Smith::AskRefine, .Begun = Learns<ApprenticeCrystal, 3>}},
         Smith::Id,
         1,
         20026},
        {20054,
         {Talk(Smith::Id, 388, 1), anvil, {.Kind = Step::Forge, .Id = Smith::AskCrystals, .Begun = Learns<ApprenticeCrystal, 3>}},
         Smith::Id,
         1,
         20027},
        {20077, {Talk(Smith::Id, 400, 2), UseAt<ListeningHorn>(884, 748)}, Smith::Id, 1, 20054},
        {20079,
         {{.Kind = Step::Reach, .Id = TownScene, .X = 904, .Z = 752},
          {Step::Enter, CaveScene},
          Talk(Trainer, 425, 1, Rooms::ThiefAppears),
          {.Kind = Step::Enter, .Id = TownScene, .Begun = Rooms::LeaveCave}},
         Smith::Id,
         1,
         20077},
        {20084,
         {Talk(Smith::Id, 430, 1), {.Kind = Step::Kill, .Id = HoodedMan, .Needs = Pepper}, Talk(Courier, 440, 2)},
         Smith::Id,
         1,
         20079},
        {20089,
         {Talk(Courier, 470, 2),
          {.Kind = Step::Room, .Begun = Rooms::Bait},
          {.Kind = Step::Room},
          {.Kind = Step::Enter, .Id = TownScene, .Begun = Rooms::WakeSoon},
          Talk(Courier, 482, 1)},
         Courier,
         1,
         20084},
        {20100, {UseAt<ListeningHorn>(560, 772), {.Kind = Step::Kill, .Id = Shadow}, Talk(Courier, 484, 1)}, Courier, 1, 20089},
        {20125,
         {{.Kind = Step::Kill, .Id = Sleepwalker, .Begun = WalksInHisSleep},
          {.Kind = Step::Kill, .Id = Nightmare},
          {.Kind = Step::Enter, .Id = TownScene, .Begun = Rooms::WakeSoon},
          {.Kind = Step::Carry, .Id = SleepChest, .X = 570, .Z = 782, .Begun = [](Player& p) { Riding::Lift(p, SleepChest); }},
          Talk(Courier, 450, 1)},
         Courier,
         1,
         20100},
        {20029, {Talk(Courier, 500, 2), {Step::Enter, CapitalScene}, Talk(Courier, 518, 1)}, Courier, 1, 20125},
        {20078, {Talk(Courier, 504, 1), Talk(Apothecary, 520, 1), UseAt<PineResin>(869, 749)}, Courier, 1, 20029},
        {20090, {Talk(Courier, 506, 1), {.Kind = Step::Reach, .Id = CapitalScene, .X = 475, .Z = 50}}, Courier, 1, 20078},
        {20112, {Talk(Courier, 508, 1), UseAt<SilverBell>(200, 248)}, Courier, 1, 20090},
        {20117, {Talk(Courier, 510, 1), UseAt<WillowRod>(384, 192)}, Courier, 1, 20112},
        {20122, {Talk(Courier, 512, 1), UseAt<WaxCandle>(90, 273)}, Courier, 1, 20117},
        {20237, {Talk(Courier, 514, 1), UseAt<OldBucket>(288, 709)}, Courier, 1, 20122},
        {20007, {Talk(Courier, 516, 1), UseAt<SpringWater>(128, 381), Talk(Courier, 522, 1)}, Courier, 1, 20237},

        {3001, {{Step::Kill, Boar, 4}, Talk(Innkeeper, 300, 1)}, Innkeeper},
        {3002, {{Step::Bring, Sage, 3}, Talk(Healer, 320, 1)}, Healer},
        {3772, {Talk(Ghost, 460, 1)}, Ghost},
        {3003, {{.Kind = Step::Reach, .Id = 31, .X = 238, .Z = 141}, Talk(Guard, 340, 1, LookAtTheBridge)}, Guard, 3},

        {15001, {Talk(Swordmaster, 360, 1), backToMaster}},
        {15002, {{Step::Kill, Wolf, 2}, backToMaster}},
        {15003, {{Step::Kill, Boar, 2}, backToMaster}},
    };
    return all;
}

// Null for an id without a script, which callers must expect: Circle takes such a task as done at
// once.
const QuestScript* Story::Find(int32_t id)
{
    const auto script = std::find_if(All().begin(), All().end(), [id](const QuestScript& each) { return each.Id == id; });
    return script == All().end() ? nullptr : &*script;
}

void Story::GaveUp(Player& player, int32_t id)
{
    // Its first step puts up the lesson on attacking, and the second takes it away. Whoever gives
    // up in between would keep it on his screen.
    constexpr int32_t practice = 20022;
    if (id == practice)
        HasAttacked(player);
}

}
