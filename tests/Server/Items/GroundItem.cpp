/*
 * Lets things lie in the world: what the killed leave, what players throw away, and how either
 * gets into a bag. Each is a GroundItem that carries the whole Item and takes itself out of the
 * world when picked up or when its time is over. Loot is marked with IsLoot, and only such things
 * are rolled for in a team; a discarded item goes to whoever picks it up. A pick-up runs from
 * OnPickUp through PickedUpBy to Winner and PutInBag.
 */
#include "Server/Items/GroundItem.h"

#include "Protocol/Game/Items/ItemRequests.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Area.h"
#include "Server/Core/Company.h"
#include "Server/Guild/Teams.h"
#include "Server/Items/Bag.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr int64_t LastsMs = 120'000;
constexpr float ArmLength = 6;
constexpr uint32_t WolfFang = 440001, Potion = 412000, WolfActor = 301;

/// Apart from each other, so that their names can be read.
GroundItem& Drop(GameWorld& world, const WorldObject& from, uint32_t excelId, int32_t count = 1)
{
    constexpr float aside = 2.5f;
    constexpr int32_t tries = 5;
    // Begins on the spot itself and looks for a walkable one nearby, up to five times. An x that
    // hasn't changed means none is found yet; if all tries fail, it falls right where it started.
    float x = from.X, z = from.Z;
    for (int32_t i = 0; i < tries && x == from.X; i++)
        if (const float nextX = from.X + world.Dice.Range(-aside, aside), nextZ = from.Z + world.Dice.Range(-aside, aside);
            world.Rows.CanWalk(from.Scene, from.X, from.Z, nextX, nextZ))
            std::tie(x, z) = std::tuple(nextX, nextZ);
    Item item = Bag::New(world.Rows, excelId);
    item.Count = count;
    item.Erid = world.NewErid();
    return world.Add<GroundItem>(from.Scene, x, z, item);
}

void OnKilled(Fighter& dead, Fighter&)
{
    const Monster* const monster = dynamic_cast<Monster*>(&dead);
    if (!monster)
        return;
    const bool isWolf = monster->What.ActorId == WolfActor;
    if (isWolf)
        LeaveLoot(dead, WolfFang);
    // Monsters other than wolves always leave a potion; a wolf leaves its fang and has to be lucky
    // for one.
    if (dead.World.Dice.Range(0, 2) == 0 || !isWolf)
        LeaveLoot(dead, Potion);
}

/// Those who stand by throw the dice, and all of them read what fell: the best one gets it. The company of ./play has no use
/// for loot.
Player& Winner(Player& picker, const GroundItem& loot)
{
    constexpr int32_t faces = 100;
    std::vector<Player*> rolling =
        loot.IsLoot && Teams::RollsForLoot(picker) ? Teams::Near(picker, loot) : std::vector<Player*>();
    std::erase_if(rolling, [](Player* player) { return player->Dead || IsCompany(*player); });
    // With nobody to roll against, the picker gets it and no scores are sent.
    if (rolling.size() < 2)
        return picker;
    Player* best = nullptr;
    // Scores begin at 1, so the first roll beats this and best is never null at the end.
    int32_t most = 0;
    std::string scores = ArchiveExtensions::Pack(uint8_t(0), loot.What.ExcelId, uint8_t(rolling.size()));
    for (Player* const player : rolling) {
        const int32_t score = picker.World.Dice.Range(1, faces + 1);
        scores += ArchiveExtensions::Pack(player->Crid, score);
        // Only a higher score takes the lead, so a tie stays with the one who rolled first: of 40,
        // 73 and 73 the second player wins.
        if (std::exchange(most, std::max(most, score)) < score)
            best = player;
    }
    for (const Player* const player : rolling)
        player->Send({.Cmd = FmiCmd::FMI_STOC_TEAMITEM_ROLLPICK, .Data = scores});
    return *best;
}

bool PutInBag(Player& player, const Item& what)
{
    // What stacks is given by kind and count and joins the stacks in the bag. A single piece goes
    // over whole and keeps its Erid and properties. Either way it is all or nothing.
    const bool stacks = player.World.Rows.ItemOf(what.ExcelId).MaxStack > 1;
    return stacks ? Bag::GiveAll(player, what.ExcelId, what.Count) : Bag::Receive(player, what);
}

void OnPickUp(Player& player, const ObjCmd& command)
{
    const auto wanted = PickupItemCmd::TryParse(command);
    GroundItem* const found = wanted ? player.World.Find<GroundItem>(wanted->ItemCrid) : nullptr;
    if (!found || player.Dead || found->DistanceTo(player) > ArmLength)
        return;
    // False means that the picker's own bag is full; a winner without room is told in PickedUpBy.
    if (!found->PickedUpBy(player))
        Bag::SayFull(player);
}

void OnDiscard(Player& player, const HPackMessage& request)
{
    const auto wanted = DiscardItemRequest::Parse(request);
    const Item* const held = wanted ? Bag::At(player.Who, wanted->Panel, wanted->X, wanted->Y) : nullptr;
    if (!held)
        return;
    // Copied before Remove, which erases the original. The whole stack goes to the ground under
    // its old Erid.
    const Item item = *held;
    Bag::Remove(player, item, item.Count, Bag::Reason::Other);
    player.World.Add<GroundItem>(player.Scene, player.X, player.Z, item);
}

void OnLootCommand(Player& player, const GmWords& words)    // a table; the sample's monsters all share one
{
    for (const uint32_t kind : {WolfFang, Potion})
        Drop(player.World, player, kind);
    player.LookAround();    // at once, not with the next look
    player.Tell("ganimet " + words.Text(0) + " düştü");
}

const Area ground("Ground", {.Requests = {{FmiCmd::FMI_CTOS_ER_DISCARDUIITEM, OnDiscard}},
                             .Commands = {{CmdUnit::CMD_UNIT_PICKUP_ITEM, OnPickUp}},
                             .GmCommands = {{".loot", OnLootCommand}},
                             .Killed = OnKilled});

}

// Drop alone doesn't mark a thing as loot, so what .loot throws down is not rolled for.
void LeaveLoot(const Fighter& dead, uint32_t excelId) { Drop(dead.World, dead, excelId).IsLoot = true; }

GroundItem::GroundItem(GameWorld& world, uint32_t crid, uint8_t scene, float x, float z, Item what)
    : WorldObject(world, crid, scene, x, z), What(std::move(what)), _until(world.Now + LastsMs)
{}

bool GroundItem::PickedUpBy(Player& player)
{
    Player* owner = &Winner(player, *this);
    bool isTaken = PutInBag(*owner, What);
    // A winner without room loses it to the picker, so a full bag in the team doesn't leave the
    // loot lying.
    if (!isTaken && owner != &player) {
        Bag::SayFull(*owner);    // and why the other one has it
        owner = &player;
        isTaken = PutInBag(player, What);
    }
    if (!isTaken)
        return false;
    owner->Send(ItemMessages::PickItem(
        {.GlobalId = owner->Who.GlobalId, .Count = What.Count, .Erid = What.Erid, .ExcelId = What.ExcelId}, NoPara));
    // Comes last, after everything needed from What has been read, since the object may not
    // outlive it.
    World.Remove(*this);
    return true;
}

SPackMessage GroundItem::Appear() const
{
    ItemObjInitData data;
    data.Scene = SceneId();
    data.PosX = X;
    data.PosZ = Z;
    data.Count = What.Count;
    data.MatchingLevel = What.MatchingLevel;
    return ItemMessages::CreateItemObj(Crid, What.ExcelId, data, 0, World.Rows.ItemOf(What.ExcelId).ShapeId);
}

void GroundItem::Tick(float)
{
    // Measured by the world's clock against the end set in the constructor, so the time since the
    // last tick isn't needed.
    if (World.Now >= _until)
        World.Remove(*this);
}

}
