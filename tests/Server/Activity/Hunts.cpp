/*
 * Adds two effects to the killing of a monster, both started by OnPreyKilled: the killer's ghost
 * pot takes in a soul, and if he is hunting, the drops around the dead are picked up a moment
 * later. BeginHunt decides whether hunting may start, from the scene's flags, his VIP level and
 * his paid seconds. Settings, paid time and the hunting state lie in Hunter, the souls in the pot
 * item itself. The pot is handed in for experience at the festival's master.
 */
#include "Server/Activity/Festival.h"
#include "Server/Combat/Monster.h"
#include "Server/Items/Bag.h"
#include "Server/Items/GroundItem.h"
#include "Server/Trade/Privileges.h"

#include "Base/Find.h"
#include "Features/Activity/ZelkAutoKill.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "Protocol/Game/Activity/AutoKillMessages.h"
#include "Protocol/Game/Activity/GhostPotMessages.h"
#include "Protocol/Game/Core/FmiCmd.h"

// What a kill brings beside experience: a hunter gets the drops that his settings ask for, and a ghost pot gets the soul. Nobody
// may hunt by himself in a dungeon, nor where the scene forbids it.

namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::AutoKill::ZelkAutoKill;
using Zelk::Base::Format;
using Zelk::GameData::Scenes::SceneLibrary;

namespace {

constexpr uint32_t GhostPot = 570000;
constexpr int32_t PotPanel = 2, FullPot = 1002, ExpOfSoul = 7;
constexpr uint16_t SecondsAPearl = 3600;
constexpr float PickAfterSeconds = 0.5f, PickRange = 6;

constexpr uint32_t Pearl = 448810, LeastSeconds = 3;
constexpr int32_t HuntingVip = 3;

struct Hunter {
    AutoKillSetInfo Settings;
    bool Hunts = false;
    uint32_t PearlSeconds = 0;    // that are left
};

// The library is read once for a world and shared by its players. Without the file, or for a scene
// that it does not know, the flags are 0, which leaves hunting open to everybody.
uint32_t FlagsOf(Player& player)    // of his scene
{
    auto& scenes = player.World.More.Get<std::shared_ptr<const SceneLibrary>>();
    const auto file = player.World.Rows.Root / "profile" / "Scene.idx";
    if (!scenes && std::filesystem::exists(file))
        scenes = std::make_shared<const SceneLibrary>(SceneLibrary::Load(file));
    const auto* const scene = scenes ? scenes->Find(player.Scene) : nullptr;
    return scene ? scene->Flag : 0;
}

/// In most scenes anybody may, in some nobody; in the rest a VIP, or who pays for the time with spirit pearls.
void BeginHunt(Player& player)
{
    Hunter& hunter = player.Who.More.Get<Hunter>();
    const uint32_t flags = FlagsOf(player);
    // Switched off first, so that each refusal below leaves him not hunting.
    hunter.Hunts = false;
    // Both flags together close the scene to everybody, VIPs included.
    if (Festival::IsInDungeon(player) || (flags & ZelkAutoKill::FlagNoAuto && flags & ZelkAutoKill::FlagNoHigh))
        return player.Send(AutoKillMessages::SceneForbidden(0));
    uint16_t answer = AutoKillReturn::Started, secondsAPearl = SecondsAPearl;
    uint32_t left = hunter.PearlSeconds;
    // Here no pearl is needed: the price is told as 0, and the time left is that of his
    // privileges.
    if (!(flags & ZelkAutoKill::FlagNoAuto) || Privileges::LevelOf(player) >= HuntingVip) {
        secondsAPearl = 0;
        left = uint32_t(Privileges::SecondsLeft(player));
    } else if (left < LeastSeconds) {
        // The scene is tested before the bag, so no pearl is taken where pearls do not help.
        if (std::ranges::count(ZelkAutoKill::VipScenes, player.Scene) || Bag::Take(player, Pearl, 1) == 0)
            return player.Send(AutoKillMessages::SceneForbidden(0));
        answer = AutoKillReturn::NewPearl;
        // Added to what was left, and stored and told in one go: 2 seconds become 3602.
        left = hunter.PearlSeconds += SecondsAPearl;
    }
    hunter.Hunts = true;
    // The shift binds before the mask, so this tests three neighbouring bits starting at PisShort.
    const bool hasRange = hunter.Settings.PickFlags >> AutoKillBits::PisShort & 7;    // near, middle or far
    player.Send(AutoKillMessages::VipReturn(answer, 1, secondsAPearl, left, hasRange ? SecondsAPearl : 0, 0));
}

void OnHuntRequest(Player& player, const HPackMessage& request)
{
    Hunter& hunter = player.Who.More.Get<Hunter>();
    switch (request.Para1) {
    case AutoKillOp::Query:
        return player.Send(AutoKillMessages::QueryReturn(SecondsAPearl, hunter.PearlSeconds, hunter.Settings));
    // Settings that cannot be read leave the old ones in place.
    case AutoKillOp::SaveSet: hunter.Settings = AutoKillSetInfo::Parse(request.Data).value_or(hunter.Settings); return;
    case AutoKillOp::End: hunter.Hunts = false; return;
    case AutoKillOp::Begin: return BeginHunt(player);
    }
}

// The item's number without its last four digits gives its kind: 448810 has 44 and falls under
// PisOther, 425000 has 42 and falls under PisMedic.
int32_t PickBitOf(uint32_t item)
{
    const uint32_t kind = item / 10'000;
    return kind < 41    ? AutoKillBits::PisEquip
           : kind < 43  ? AutoKillBits::PisMedic
           : kind == 43 ? AutoKillBits::PisGem
           : kind == 47 ? AutoKillBits::PisMoney
                        : AutoKillBits::PisOther;
}

// Takes what lies within six units of the place of death, not of the player, who may have walked
// on.
void PickUp(Player& player, float x, float z)
{
    const AutoKillSetInfo& settings = player.Who.More.Get<Hunter>().Settings;
    for (GroundItem* const drop : player.World.All<GroundItem>()) {
        const Item& what = drop->What;
        const bool isWanted = !settings.IsSet || settings.Has(PickBitOf(what.ExcelId));    // as the window shows it at first
        if (drop->Scene == player.Scene && drop->DistanceTo(x, z) <= PickRange && isWanted
            && Bag::HasRoom(player, what.ExcelId, what.Count))
            drop->PickedUpBy(player);
    }
}

// Null when he has none.
Item* PotOf(Player& player) { return Zelk::Base::FindBy(player.Who.Items, &Item::ExcelId, GhostPot); }

void SuckSoul(Player& player)
{
    Item* const pot = PotOf(player);
    // A new pot has Count 1, so 1001 souls fill it, worth 7007 experience. After that it takes
    // nothing more and sends nothing.
    if (!pot || pot->Count >= FullPot)
        return;
    pot->Count++;
    pot->GhostExp += ExpOfSoul;
    Bag::Show(player, *pot);
    player.Send(GhostPotMessages::SuckSucceed(pot->Erid, pot->GhostExp));
    // Sent once, with the soul that fills it.
    if (pot->Count == FullPot)
        player.Send(GhostPotMessages::SuckFailed());
}

void OnPreyKilled(Fighter& dead, Fighter& by)
{
    Player* const player = dynamic_cast<Player*>(&by);
    // Both must fit: a player as the killer and a monster as the dead. A player or a cart brings
    // no soul and no drops.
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
    // Keeps it to one pot for a player, which PotOf and its callers count on.
    if (PotOf(player))
        return;
    Item pot = Bag::New(player.World.Rows, GhostPot);
    pot.Erid = player.World.NewErid();
    // An empty pot counts 1, not 0.
    pot.Count = 1;
    pot.Panel = PotPanel;
    pot.X = pot.Y = 0;
    // Goes down the first column to the first free place: with rows 0 and 1 taken it gets row 2.
    while (Bag::At(player.Who, PotPanel, pot.X, pot.Y))
        pot.Y++;
    Bag::Show(player, player.Who.Items.emplace_back(pot));
}

int32_t HandIn(Player& player, const Item& pot)    // returns the experience
{
    // Read before the removal, as the pot is one of the items that it changes.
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
        // Looked up before GivePot ran, so it tells whether he had one already.
        return player.Tell(pot ? "çömlek zaten var" : "çömlek verildi");
    }
    if (what == "teslim")
        return player.Tell(pot ? Format("teslim edildi: deneyim +{0}", HandIn(player, *pot)) : "teslim: çömlek yok");
    if (pot && what == "adet") {
        // Changes the count alone; the experience gathered so far stays as it is.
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
    // A pot without experience was kept above, and then this gives nothing.
    GivePot(player);
}

void OnHuntCommand(Player& player, const GmWords& words)    // "ipucu", "bitir", "sure SECONDS"
{
    // A reference, so the assignments inside the calls below store the new time as well as send
    // it, and the last line tells the changed value.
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

// Leaving ends the hunt, but the settings and the paid seconds stay with him.
const Area hunts("Hunts", {.Requests = {{FmiCmd::FMI_CTOS_ER_QUERY_AUTO_KILL_VIP, OnHuntRequest}},
                           .GmCommands = {{".otoav", OnHuntCommand}, {".hayalet", OnPotCommand}},
                           .Choices = {{Festival::Master, Festival::ForGhostPot, OnAskedForPot}},
                           .Left = [](Player& player) { player.Who.More.Get<Hunter>().Hunts = false; },
                           .Killed = OnPreyKilled});

}

}
