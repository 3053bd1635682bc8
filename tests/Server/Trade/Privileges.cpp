/*
 * Keeps a player's VIP level with its end, his cards and his pet in one Standing on his character,
 * and serves the client, the GM commands and the shop prices from it. Items come in through Use,
 * which raises the level and adds a card, or creates the pet. The pet grows by meals and with the
 * days, and remembers which gifts it has already brought. A timer that renews itself each minute,
 * and the player's entering, both lead to the same turn of the day.
 */
#include "Server/Trade/Privileges.h"

#include "Base/DateTime.h"
#include "Base/Format.h"
#include "GameData/Tables/VipPetTables.h"
#include "Protocol/Game/Items/VipMessages.h"
#include "Server/Core/Area.h"
#include "Server/Items/Bag.h"
#include "Server/Trade/Depot.h"
#include "Server/Trade/Shop.h"

namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::Base::Format;
using Zelk::GameData::Tables::VipPetFunInfo;
using Zelk::GameData::Tables::VipPetTables;

namespace {

constexpr uint32_t CardItem = 610228, PetItem = 660600, PetFood = 651233;
constexpr int32_t DayMinutes = 24 * 60, MonthDays = 30, LevelOfCard = 3, GrowthALevel = 1000, GrowthAMeal = 250;

constexpr float Discount = 0.1f, Premium = 0.2f;    // in shops, on what is bought and sold

// Pets holds one entry at most: Use adds only to an empty list, and the other functions work on
// Pets[0] after checking that there is one.
struct Standing {
    int32_t Level = VipLevel::Normal;
    int64_t Ends = 0;    // Unix seconds
    VipCardStateMsg Cards;
    std::vector<VipPetInfo> Pets;
    bool PetsAllowed = true, PetsShown = true;
    Zelk::Base::DateTime Day;
};

Standing& StandingOf(Player& player) { return player.Who.More.Get<Standing>(); }

// ---- Levels and cards

void SendEnd(Player& player) { player.Send(VipMessages::EndTime(uint64_t(StandingOf(player).Ends))); }

void SetLevel(Player& player, int32_t level, int32_t days)
{
    if (level == VipLevel::Expired)
        player.Send(VipMessages::Level(level));    // and then he is a player like any other
    StandingOf(player).Level = std::clamp<int32_t>(level, VipLevel::Normal, VipLevel::Max);
    // The end is counted from now and replaces the old one, so a caller who wants to keep the time
    // left must add it himself, as Use does. 30 days are 30 * 1440 * 60 = 2,592,000 seconds. The
    // normal level gets 0, which stands for no end.
    StandingOf(player).Ends =
        level > VipLevel::Normal ? Zelk::Base::DateTime::UtcNow().UnixSeconds() + int64_t(days) * DayMinutes * 60 : 0;
    player.Send(VipMessages::Level(StandingOf(player).Level));
    SendEnd(player);
}

bool AddCard(Player& player, int32_t card, int32_t minutes)
{
    // The card is both a shift and an index below, so it must be in range before either is used.
    if (card < 0 || card >= VipCardType::Count || minutes <= 0)
        return false;
    VipCardStateMsg& cards = StandingOf(player).Cards;
    cards.OwnCard |= 1u << card;
    // Minutes add up: a second card of 43,200 minutes makes it 86,400.
    cards.Minutes[size_t(card)] += uint32_t(minutes);
    player.Send(
        VipMessages::CardResult(VipCardResult::BuyCardSuccess, NoPara, NoPara, {card, int32_t(cards.Minutes[size_t(card)])}));
    return true;
}

void OnCard(Player& player, const HPackMessage& request)
{
    // Any card will do, but opening the depot is the one function granted here. The answer carries
    // the function's number back in both cases.
    const bool granted = StandingOf(player).Cards.OwnCard != 0 && request.Para1 == VipFun::AnywhereOpenDepot;
    player.Send(
        VipMessages::CardResult(granted ? VipCardResult::GetOk : VipCardResult::GetFail, NoPara, NoPara, {request.Para1}));
    if (granted)
        Depot::Open(player);
}

void OnVipCommand(Player& player, const GmWords& words)    // [level [days] | card type minutes | clear]
{
    // Without a word that fits, nothing changes and the state is just told. A level given without
    // days lasts MonthDays.
    Standing& standing = StandingOf(player);
    if (words.Text(0) == "card") {
        if (!AddCard(player, words.Int(1, -1), words.Int(2)))
            return player.Tell("kart eklenemedi");
    } else if (words.Text(0) == "clear") {
        player.Send((standing.Cards = {}).ToSPack());
    } else if (const int32_t level = words.Int(0, -1); level >= 0) {
        SetLevel(player, level, words.Int(1, MonthDays));
    }
    player.Tell(
        Format("VIP seviye={0} bitiş={1} kartlar=0x{2:X} kayma=0dk", standing.Level, standing.Ends, standing.Cards.OwnCard));
}

// ---- The pet

VipPetTables PetTables(const Player& player) { return VipPetTables::Load(player.World.Rows.Root / "erdata" / "Data"); }

void Grow(Player& player, VipPetInfo& pet, int32_t growth)
{
    const VipPetTables tables = PetTables(player);
    const auto* kind = tables.Pet(pet.TypeId);
    pet.Growth += growth;
    // The level follows from the whole growth, not from the last step: 2250 points make 1 + 2 =
    // level 3, unless the kind's highest level is lower. A kind missing from the table stays at 1.
    // The level is stored and told only when it rises, so it never falls here.
    if (const int32_t level = std::min(1 + pet.Growth / GrowthALevel, kind ? kind->MaxLevel : 1); level > pet.Level)
        player.Send(VipPetMessages::LevelUp(pet.Id, pet.Level = level));
}

uint16_t Feed(Player& player, VipPetInfo& pet)
{
    // The food must be gone from the bag before the pet gains by it. At 250 points a meal, four
    // meals make a level.
    if (Bag::Take(player, PetFood, 1) == 0)
        return VipPetReturn::NoFood;
    pet.Food++;
    Grow(player, pet, GrowthAMeal);
    return VipPetReturn::EatOk;
}

uint16_t Serve(Player& player, VipPetInfo& pet, const VipPetFunInfo& function)
{
    // A function stands in Used once it has brought its gift, and TurnTheDay empties that list.
    if (std::ranges::count(pet.Used, function.Id) > 0)
        return VipPetReturn::GetAlready;
    switch (function.FunType) {
    case VipPetFun::GetItem:
        // Returning before the function is marked as used leaves the gift open for a later try on
        // the same day.
        if (!Bag::GiveAll(player, uint32_t(function.ItemId), function.ItemCount))
            return VipPetReturn::GetBagFull;
        break;
    case VipPetFun::GetMoney: Bag::Pay(player, function.GetMoney); break;
    case VipPetFun::OpenUi:
        // The shop has to be allowed on the server before the client opens its window, or buying
        // there would be refused. The early return leaves Used alone, so the window can be opened
        // again and again.
        Shop::Allow(player, uint32_t(function.UiId));
        player.Send(VipMessages::CardResult(VipCardResult::OpenTrade, uint16_t(function.UiId), NoPara));
        return VipPetReturn::OpenUi;
    case VipPetFun::GotoPos:
        // The journey is paid before it begins, and who can't pay stays where he is. It isn't
        // marked as used either, so the cost is its only limit.
        if (!Bag::Spend(player, function.Cost))
            return VipPetReturn::GoldShort;
        player.GoTo(uint8_t(function.SceneId), float(function.PosX), float(function.PosY));
        return VipPetReturn::GetOk;
    default: return VipPetReturn::GetFail;
    }
    pet.Used.push_back(function.Id);    // what it brings, it brings once a day
    return VipPetReturn::GetOk;
}

void OnPet(Player& player, const HPackMessage& request)
{
    const auto wanted = VipPetRequest::Parse(request);
    // The test for an empty list must come before the reference to Pets[0] below.
    if (!wanted || StandingOf(player).Pets.empty() || !StandingOf(player).PetsAllowed)
        return;
    VipPetInfo& pet = StandingOf(player).Pets[0];
    switch (wanted->Fun) {
    // This case has to return: clear() destroys the entry that pet refers to, and the message
    // after the switch would still read it.
    case VipPetFun::Delete: StandingOf(player).Pets.clear(); return player.Send(VipPetMessages::Result(VipPetReturn::DeleteOk));
    case VipPetFun::Show:
    // Asking to show the pet hides it as long as the PetsShown switch is off.
    case VipPetFun::NoShow: pet.IsShow = wanted->Fun == VipPetFun::Show && StandingOf(player).PetsShown; break;
    case VipPetFun::AddFood: player.Send(VipPetMessages::Result(Feed(player, pet))); break;
    default:    // what it does is answered by the pet itself
        // A plain GetOk isn't sent by itself; the pet's new state, sent after the switch, tells of
        // the success.
        if (const uint16_t answer = Serve(player, pet, PetTables(player).InfoOrZero(wanted->InfoId));
            answer != VipPetReturn::GetOk)
            player.Send(VipPetMessages::Result(answer));
    }
    player.Send(VipPetMessages::One(VipPetInfoKind::OnePet, pet));
}

void OnPetCommand(Player& player, const GmWords& words)    // [add | clear | grow points | switch allowed shown]
{
    Standing& standing = StandingOf(player);
    const std::string what = words.Text(0);
    if (what == "switch") {
        standing.PetsAllowed = words.Int(1) != 0;
        standing.PetsShown = words.Int(2) != 0;
        return player.Tell(
            Format("VipPetSwitch {0}, PetShowSwitch {1}", int32_t(standing.PetsAllowed), int32_t(standing.PetsShown)));
    }
    if (what == "add") {
        Privileges::Use(player, PetItem);
    } else if (what == "clear") {
        player.Send(VipPetMessages::All(standing.Pets = {}));
    } else if (what == "grow" && !standing.Pets.empty()) {
        // The lower bound keeps the growth from shrinking, the upper one limits what a single
        // command can add.
        Grow(player, standing.Pets[0], std::clamp(words.Int(1), 0, 1'000'000));
        player.Send(VipPetMessages::One(VipPetInfoKind::OnePet, standing.Pets[0]));
    }
    player.Tell(standing.Pets.empty() ? "VIP evcil yok"
                                      : Format("VIP evcil: sv {0}, büyüme {1}", standing.Pets[0].Level, standing.Pets[0].Growth));
}

/// The pet brings its gifts anew. It grows as long as its owner has a card.
void TurnTheDay(Player& player)
{
    Standing& standing = StandingOf(player);
    // IsNewDay says only yes or no, so days missed are not added up: after a week away the pet
    // grows by one step, not seven.
    if (!player.World.IsNewDay(standing.Day) || standing.Pets.empty())
        return;
    VipPetInfo& pet = standing.Pets[0];
    pet.Used.clear();
    // One day with a card is worth as much as one meal, so a level takes four days without
    // feeding.
    if (standing.Cards.OwnCard != 0)
        Grow(player, pet, GrowthAMeal);
    player.Send(VipPetMessages::One(VipPetInfoKind::OnePet, pet));
}

void WatchTheDay(GameWorld& world)
{
    constexpr float everyMinute = 60;
    for (Player* const player : world.Players())
        TurnTheDay(*player);
    // Each run orders the next one, and without this line the watch would end after the first. The
    // world is captured by reference and has to outlive the timer.
    world.After(everyMinute, [&world] { WatchTheDay(world); });
}

void OnPrivilegedEntered(Player& player)
{
    VipCardInfo cards;
    // Every entry of Flags gets the same three bits, one for each function: the depot, the price
    // when buying and the price when selling.
    cards.Flags.fill(1 << VipFun::AnywhereOpenDepot | 1 << VipFun::BuyPrice | 1 << VipFun::SellPrice);
    cards.Price = {300, 600, 900};
    // These are the same constants that Prices gets through the two shares below. If they
    // differed, the client would reckon with other prices than the server.
    cards.Params[VipCardParam::NpcBuyDes] = Discount;
    cards.Params[VipCardParam::NpcSellAsc] = Premium;
    player.Send(cards.ToSPack());
    player.Send(StandingOf(player).Cards.ToSPack());
    player.Send(VipPetMessages::All(StandingOf(player).Pets));
    if (StandingOf(player).Level != VipLevel::Normal)    // the usual level is told with the rules of the chat
        player.Send(VipMessages::Level(StandingOf(player).Level));
    SendEnd(player);
    // Who was away when the day changed gets his turn here, after the client has received the pet
    // list that this updates.
    TurnTheDay(player);
}

const Area privileges("Privileges",
                      {.Requests = {{FmiCmd::FMI_CTOS_ER_VIPCAED_OPERATE, OnCard}, {FmiCmd::FMI_CTOS_ER_VIPPET_OPERATE, OnPet}},
                       .GmCommands = {{".vip", OnVipCommand}, {".vippet", OnPetCommand}},
                       .Begin = WatchTheDay,
                       .Entered = OnPrivilegedEntered});

}

int32_t Privileges::LevelOf(Player& player) { return StandingOf(player).Level; }
// One card of any type is enough; neither the VIP level nor its end matters for the shares.
float Privileges::ShareOffPurchases(Player& player) { return StandingOf(player).Cards.OwnCard != 0 ? Discount : 0; }
float Privileges::ShareOnSales(Player& player) { return StandingOf(player).Cards.OwnCard != 0 ? Premium : 0; }

int64_t Privileges::SecondsLeft(Player& player)
{
    // Both an end of 0 and one that has passed give 0.
    return std::max<int64_t>(0, StandingOf(player).Ends - Zelk::Base::DateTime::UtcNow().UnixSeconds());
}

bool Privileges::ShowsPet(Player& player)
{
    const Standing& standing = StandingOf(player);
    return standing.PetsAllowed && !standing.Pets.empty() && standing.Pets[0].IsShow != 0;
}

bool Privileges::Use(Player& player, uint32_t excelId)
{
    Standing& standing = StandingOf(player);
    if (excelId == CardItem) {
        // The time left must be read before SetLevel, which overwrites the end. With 10 days left
        // a new card makes 40. SetLevel has already told the client of the shorter end, so the sum
        // is sent once more.
        const int64_t left = SecondsLeft(player);
        // A player who stands above the card's level keeps his own.
        SetLevel(player, std::max(standing.Level, LevelOfCard), MonthDays);
        standing.Ends += left;
        SendEnd(player);
        return AddCard(player, VipCardType::Deity, MonthDays * DayMinutes);
    }
    // False tells the caller that nothing happened, also when the player already has a pet.
    if (excelId != PetItem || !standing.PetsAllowed || !standing.Pets.empty())
        return false;
    // The values go by position, so they must follow the order of the fields in VipPetInfo.
    standing.Pets = {{{}, 1, int32_t(PetItem), 1, 0, 10, 0, {}}};
    player.Send(VipPetMessages::One(VipPetInfoKind::PetAdded, standing.Pets[0]));
    return true;
}

}
