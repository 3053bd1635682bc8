/*
 * Keeps a character's season pass and answers what it is worth at this moment. Held fetches the
 * record and first ends a pass whose time has run out, so the other functions read or change a
 * pass through it and not from the store directly. PassOf turns the record into what the client is
 * told, SendPass pushes that, and Changed applies the percentages to experience, copper and
 * teleport fees. The ".plat" command works on the same record.
 */
#include "Features/Season/TalvorPlatRules.h"
#include "Protocol/Game/Items/VipMessages.h"
#include "Server/Core/Player.h"
#include "Server/Season/Card.h"
#include "Server/Season/EventTimes.h"
#include "Server/Trade/Privileges.h"

// The season pass. Each area asks here for the perks that concern it.
namespace Server::Season {

using namespace Zelk::Protocol::Game;
using Zelk::Talvor::TalvorPlatRules::File;

namespace {

constexpr uint8_t DepotTab = 2;

struct Pass {
    bool Has = false, Trial = false, Tried = false;
    int64_t From = 0, Until = 0;    // Until 0: as long as the season
    int32_t Rerolls = 0;
    int64_t RerollsEnd = 0;
};

Pass& Held(GameWorld& world, Character& who)
{
    Pass& pass = ThisSeason<Pass>(world, who.More);
    // A pass ends on access, not by a timer: with Until 1000 it still counts at 999 and is gone at
    // 1000.
    if (pass.Until > 0 && Now(world) >= pass.Until)
        pass.Has = pass.Trial = false;
    if (std::exchange(pass.RerollsEnd, DayEnd(world)) != pass.RerollsEnd)
        pass.Rerolls = File().taskRerollsPerDay;
    return pass;
}

// Whole numbers, rounded towards zero: 15 at 10 percent is 1650 / 100 = 16. A negative percent is
// a discount, 250 at -20 being 200. Outside the season or without a pass the amount is returned as
// it came.
int64_t Changed(Player& player, int64_t amount, int32_t percent)
{
    return IsOn(player.World) && Held(player.World, player.Who).Has ? amount * (100 + percent) / 100 : amount;
}

void OnCommand(Player& master, const GmWords& words)
{
    const auto players = master.World.Players();
    const auto named = std::ranges::find(players, words.Count() > 1 ? words.Text(1) : master.Who.Name,
                                         [](Player* each) { return each->Who.Name; });
    if (named == players.end())
        return master.Tell("Sunucu: böyle bir oyuncu yok");
    Player& player = **named;
    Pass& pass = Held(player.World, player.Who);
    const std::string what = words.Text(0);
    if (what == "ver") {
        GivePass(player.World, player.Who);
    } else if (what == "al") {
        pass.Has = pass.Trial = false;
    } else if (what == "dene" && (pass.Has || pass.Tried)) {
        return master.Tell("Sunucu: PLAT denemesi sezonda bir kez, PLAT yokken verilir");
    } else if (what == "dene") {
        // Tried stays set when the trial ends or "al" takes the pass, so the branch above refuses
        // a second one.
        pass.Has = pass.Trial = pass.Tried = true;
        pass.From = Now(player.World);
        pass.Until = pass.From + File().trialMinutes * 60;
    } else {
        const TalvorPlatInfo info = PassOf(player);
        return master.Tell(what == "durum" ? "Sunucu: " + Zelk::Talvor::TalvorPlatRules::Describe(&info)
                                           : ".plat ver | al | dene | durum [AD]");
    }
    SendPass(player);
    ShowLook(player);
}

const Area pass("SeasonPass", {.GmCommands = {{".plat", OnCommand}}});

}

TalvorPlatInfo PassOf(Player& player)
{
    const Pass& pass = Held(player.World, player.Who);
    return {.Has = pass.Has,
            .Trial = pass.Trial,
            .SeasonId = RunningOf(player.World).Id,
            .FromUnix = pass.Has ? pass.From : 0,
            .UntilUnix = pass.Has ? pass.Until : 0,
            .ExpPercent = uint8_t(File().expPercent),
            .MoneyPercent = uint8_t(File().moneyPercent),
            .DungeonExtra = uint8_t(File().dungeonExtra),
            .DepotTab = DepotTab,
            .TeleportDiscount = uint8_t(File().teleportDiscountPercent),
            .RerollsLeft = uint8_t(pass.Has ? pass.Rerolls : 0),
            .Frame = uint16_t(File().frame),
            .Badge = uint16_t(File().badge),
            .CardPlat = pass.Has && !pass.Trial};
}

void GivePass(GameWorld& world, Character& who)
{
    Pass& pass = Held(world, who);
    pass.Has = true;
    pass.Trial = false;
    pass.From = Now(world);
    // Clears the end that a trial may have left; Held would otherwise cancel the full pass at that
    // time.
    pass.Until = 0;
}

bool UseReroll(Player& player)
{
    // RerollsLeft is 0 without a pass too, so this test covers both cases and keeps the count
    // below from going negative.
    if (PassOf(player).RerollsLeft == 0)
        return false;
    Held(player.World, player.Who).Rerolls--;
    SendPass(player);
    return true;
}

int64_t WithExpBonus(Player& player, int64_t exp)
{
    // The two raises multiply: 1000 becomes 1100 here, and 1320 if expPercent is 20, before
    // WithBonus has its turn.
    if (Privileges::LevelOf(player) > VipLevel::Normal)
        exp += exp / 10;    // as his badge says
    return WithBonus(player.World, TalvorExtraKind::KillExp, Changed(player, exp, File().expPercent));
}

int64_t WithMoneyBonus(Player& player, int64_t copper) { return Changed(player, copper, File().moneyPercent); }
int64_t WithTeleportDiscount(Player& player, int64_t copper) { return Changed(player, copper, -File().teleportDiscountPercent); }

void SendPass(Player& player, uint16_t req)
{
    if (IsOn(player.World))
        player.Send(TalvorSeasonMessages::Plat(TalvorSeasonResult::Ok, req, PassOf(player)));
}

}
