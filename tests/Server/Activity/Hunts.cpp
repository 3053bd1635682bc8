#include "Server/Activity/Festival.h"
#include "Server/Combat/Monster.h"
#include "Server/Items/Bag.h"
#include "Server/Items/GroundItem.h"

#include "Base/Find.h"
#include "Protocol/Game/Activity/AutoKillMessages.h"
#include "Protocol/Game/Activity/GhostPotMessages.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Items/ItemMessages.h"

// What a kill brings beside experience: a hunter gets the drops that his settings ask for, and a ghost pot gets the soul. Nobody
// may hunt by himself in a dungeon.

namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::Base::Format;

namespace {

constexpr uint32_t GhostPot = 570000;
constexpr int32_t PotPanel = 2, FullPot = 1002, ExpOfSoul = 7;
constexpr uint16_t SecondsAPearl = 3600;
constexpr float PickAfterSeconds = 0.5f, PickRange = 6;

struct Hunter {
    AutoKillSetInfo Settings;
    bool Hunts = false;
    uint32_t PearlSeconds = 0;    // that are left
};

void OnRequest(Player& player, const HPackMessage& request)
{
    Hunter& hunter = player.Who.More.Get<Hunter>();
    switch (request.Para1) {
    case AutoKillOp::Query:
        return player.Send(AutoKillMessages::QueryReturn(SecondsAPearl, hunter.PearlSeconds, hunter.Settings));
    case AutoKillOp::SaveSet: hunter.Settings = AutoKillSetInfo::Parse(request.Data).value_or(hunter.Settings); return;
    case AutoKillOp::End: hunter.Hunts = false; return;
    case AutoKillOp::Begin:
        hunter.Hunts = !Festival::IsInDungeon(player);
        return player.Send(hunter.Hunts ? AutoKillMessages::VipReturn(AutoKillReturn::Started, 1, 0, 0, 0, 0)
                                        : AutoKillMessages::SceneForbidden(0));
    }
}

int32_t PickBitOf(uint32_t item)
{
    const uint32_t kind = item / 10'000;
    return kind < 41    ? AutoKillBits::PisEquip
           : kind < 43  ? AutoKillBits::PisMedic
           : kind == 43 ? AutoKillBits::PisGem
           : kind == 47 ? AutoKillBits::PisMoney
                        : AutoKillBits::PisOther;
}

void PickUp(Player& player, float x, float z)
{
    const AutoKillSetInfo& settings = player.Who.More.Get<Hunter>().Settings;
    for (GroundItem* const drop : player.World.All<GroundItem>()) {
        const Item& what = drop->What;
        const bool isWanted = !settings.IsSet || settings.Has(PickBitOf(what.ExcelId));    // as the window shows it at first
        if (drop->Scene != player.Scene || drop->DistanceTo(x, z) > PickRange || !isWanted
            || !Bag::GiveAll(player, what.ExcelId, what.Count))
            continue;
        player.Send(ItemMessages::PickItem(
            {.GlobalId = player.Who.GlobalId, .Count = what.Count, .Erid = what.Erid, .ExcelId = what.ExcelId}, NoPara));
        player.World.Remove(*drop);
    }
}

Item* PotOf(Player& player) { return Zelk::Base::FindBy(player.Who.Items, &Item::ExcelId, GhostPot); }

void SuckSoul(Player& player)
{
    Item* const pot = PotOf(player);
    if (!pot || pot->Count >= FullPot)
        return;
    pot->Count++;
    pot->GhostExp += ExpOfSoul;
    Bag::Show(player, *pot);
    player.Send(GhostPotMessages::SuckSucceed(pot->Erid, pot->GhostExp));
    if (pot->Count == FullPot)
        player.Send(GhostPotMessages::SuckFailed());
}

void OnKilled(Fighter& dead, Fighter& by)
{
    Player* const player = dynamic_cast<Player*>(&by);
    if (!player || !dynamic_cast<Monster*>(&dead))
        return;
    SuckSoul(*player);
    if (player->Who.More.Get<Hunter>().Hunts)
        player->World.After(PickAfterSeconds, [&world = player->World, crid = player->Crid, x = dead.X, z = dead.Z] {
            if (Player* const who = world.Find<Player>(crid))
                PickUp(*who, x, z);
        });
}

void GivePot(Player& player)
{
    if (PotOf(player))
        return;
    Item pot = Bag::New(player.World.Rows, GhostPot);
    pot.Erid = player.World.NewErid();
    pot.Count = 1;
    pot.Panel = PotPanel;
    pot.X = pot.Y = 0;
    while (Bag::At(player.Who, PotPanel, pot.X, pot.Y))
        pot.Y++;
    Bag::Show(player, player.Who.Items.emplace_back(pot));
}

int32_t HandIn(Player& player, const Item& pot)    // returns the experience
{
    const int32_t exp = pot.GhostExp;
    Bag::Remove(player, pot, pot.Count, Bag::Reason::Other);
    player.Gain(exp);
    return exp;
}

void OnPotCommand(Player& player, const GmWords& words)    // "ver", "adet N", "teslim"
{
    const std::string what = words.Text(0);
    Item* const pot = PotOf(player);
    if (what == "ver") {
        GivePot(player);
        return player.Tell(pot ? "çömlek zaten var" : "çömlek verildi");
    }
    if (what == "teslim")
        return player.Tell(pot ? Format("teslim edildi: deneyim +{0}", HandIn(player, *pot)) : "teslim: çömlek yok");
    if (pot && what == "adet") {
        pot->Count = std::clamp(words.Int(1), 1, FullPot);
        Bag::Show(player, *pot);
    }
    player.Tell(pot ? Format("ruh çömleği: adet {0}, deneyim {1}", pot->Count, pot->GhostExp) : "ruh çömleği: çömlek yok");
}

/// Who has a pot with souls in it hands it in, and gets an empty one.
void OnAskedForPot(Player& player, Npc&)
{
    Talks::End(player);
    if (const Item* const pot = PotOf(player); pot && pot->GhostExp > 0)
        HandIn(player, *pot);
    GivePot(player);
}

void OnHuntCommand(Player& player, const GmWords& words)    // "ipucu", "bitir", "sure SECONDS"
{
    uint32_t& left = player.Who.More.Get<Hunter>().PearlSeconds;
    if (words.Text(0) == "ipucu")
        player.Send(AutoKillMessages::Tip());
    else if (words.Text(0) == "bitir")
        player.Send(AutoKillMessages::VipReturn(AutoKillReturn::PearlOut, 1, SecondsAPearl, left = 0, 0, 0));
    else if (words.Text(0) == "sure")
        player.Send(
            AutoKillMessages::VipReturn(AutoKillReturn::GmTime, 1, SecondsAPearl, left = std::max(words.Int(1), 0), 0, 0));
    player.Tell(Format("otoav: kalan süre {0} sn", left));
}

const Area hunts("Hunts", {.Requests = {{FmiCmd::FMI_CTOS_ER_QUERY_AUTO_KILL_VIP, OnRequest}},
                           .GmCommands = {{".otoav", OnHuntCommand}, {".hayalet", OnPotCommand}},
                           .Choices = {{Festival::Master, Festival::ForGhostPot, OnAskedForPot}},
                           .Left = [](Player& player) { player.Who.More.Get<Hunter>().Hunts = false; },
                           .Killed = OnKilled});

}

}
