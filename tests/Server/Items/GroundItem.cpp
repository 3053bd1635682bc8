#include "Server/Items/GroundItem.h"

#include "Protocol/Game/Items/ItemRequests.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Area.h"
#include "Server/Items/Bag.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr int64_t LastsMs = 120'000;
constexpr float ArmLength = 6;
constexpr uint32_t WolfFang = 440001, Potion = 412000;

void Drop(GameWorld& world, const WorldObject& from, uint32_t excelId, int32_t count = 1)
{
    Item item = Bag::New(world.Rows, excelId);
    item.Count = count;
    item.Erid = world.NewErid();
    world.Add<GroundItem>(from.Scene, from.X + world.Dice.Range(-1.0f, 1.0f), from.Z + world.Dice.Range(-1.0f, 1.0f), item);
}

void OnKilled(Fighter& dead, Fighter&)
{
    if (!dynamic_cast<Monster*>(&dead))
        return;
    Drop(dead.World, dead, WolfFang);
    if (dead.World.Dice.Range(0, 2) == 0)
        Drop(dead.World, dead, Potion);
}

void OnPickUp(Player& player, const ObjCmd& command)
{
    const auto wanted = PickupItemCmd::TryParse(command);
    GroundItem* const found = wanted ? player.World.Find<GroundItem>(wanted->ItemCrid) : nullptr;
    if (!found || player.Dead || found->DistanceTo(player) > ArmLength)
        return;
    const Item& what = found->What;
    const bool stacks = player.World.Rows.ItemOf(what.ExcelId).MaxStack > 1;
    if (!(stacks ? Bag::GiveAll(player, what.ExcelId, what.Count) : Bag::Receive(player, what)))
        return;
    player.Send(ItemMessages::PickItem(
        {.GlobalId = player.Who.GlobalId, .Count = what.Count, .Erid = what.Erid, .ExcelId = what.ExcelId}, NoPara));
    player.World.Remove(*found);
}

void OnDiscard(Player& player, const HPackMessage& request)
{
    const auto wanted = DiscardItemRequest::Parse(request);
    const Item* const held = wanted ? Bag::At(player.Who, wanted->Panel, wanted->X, wanted->Y) : nullptr;
    if (!held)
        return;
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

GroundItem::GroundItem(GameWorld& world, uint32_t crid, uint8_t scene, float x, float z, Item what)
    : WorldObject(world, crid, scene, x, z), What(std::move(what)), _until(world.Now + LastsMs)
{}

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

bool GiveOrLay(Player& player, uint32_t excelId, int32_t count)
{
    if (Bag::GiveAll(player, excelId, count))
        return true;
    Drop(player.World, player, excelId, count);
    return false;
}

void GroundItem::Tick(float)
{
    if (World.Now >= _until)
        World.Remove(*this);
}

}
