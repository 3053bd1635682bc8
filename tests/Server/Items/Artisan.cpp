/*
 * Offers an NPC's services on equipment: lifting the trade ban for points, storing an upgrade
 * level in a reel, passing it on to another item, and handing out samples to try these with. A
 * talk choice opens a WorkPanel, and a later request works on whatever the player has laid in its
 * cells. The three operations make their checks before they take points or items, so a refused
 * request leaves both as they were.
 */
#include "Server/Items/Artisan.h"

#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Forge/Smith.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Points.h"
#include "Server/Items/WorkPanel.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr uint8_t Bound = 8;    // the flag that forbids trade
// Reel ids follow the level without gaps: 423201 holds level 10 and 423211 holds level 20. Impart
// and Inherit both count on this.
constexpr uint32_t FirstReel = 423201, DiscountCard = 651452;
constexpr int32_t LeastLevel = 10, MostLevel = 20;    // of a reel

// Imparting has the equipment in cell 0, the finished reel in 1 and the discount card in 2.
// Inheriting has the equipment in 0, the reel in 1 and the result in 2.
const WorkPanel unbinding(107, 6, 36), imparting(85, 3, 27), inheriting(86, 3, 28);

int32_t UnbindPrice(int32_t level) { return 10 + 5 * level; }

void OpenUnbinding(Player& player, Npc&)
{
    constexpr int32_t upgradeLevels = 21, sealLevels = 6;
    std::string prices;
    // Levels 0 to 20 cost from 10 to 110 points; the six entries after them are sent as 0.
    for (int32_t i = 0; i < upgradeLevels + sealLevels; i++)
        prices += ArchiveExtensions::Pack(i < upgradeLevels ? UnbindPrice(i) : 0);
    unbinding.Open(player);
    player.Send({FmiCmd::FMI_STOC_UI_PARAMETER, unbinding.Panel, 0, 0, prices});
}

uint16_t Unbind(Player& player)
{
    enum : uint16_t { Done = 0, HasGems = 2, NothingBound = 3, NoPoints = 4 };
    std::vector<Item*> items;
    int32_t price = 0;
    for (int32_t cell = 0; cell < unbinding.Cells; cell++)
        if (Item* const item = unbinding.At(player, cell); item && item->DealType & Bound) {
            // One bound item with gems refuses the whole request, even if others were already
            // collected, as nothing has been paid or changed yet. Items that aren't bound are
            // passed over.
            if (!item->Gems.empty())
                return HasGems;
            items.push_back(item);
            // The price stops rising at level 20, where the list sent to the client ends: bound
            // items of level 0 and 25 cost 10 + 110 = 120.
            price += UnbindPrice(std::min(item->LevelupItemLevel, MostLevel));
        }
    // With nothing to unbind, Pay isn't called at all.
    if (items.empty() || !Points::Pay(player, price))
        return items.empty() ? NothingBound : NoPoints;
    for (Item* const item : items) {
        item->DealType &= ~Bound;
        Bag::Show(player, *item);
    }
    return Done;
}

/// The equipment is used up; its level lives on in the reel.
bool Impart(Player& player)
{
    const Item* const equipment = imparting.At(player, 0);
    if (!equipment || imparting.At(player, 1) || equipment->LevelupItemLevel < LeastLevel
        || equipment->LevelupItemLevel > MostLevel)
        return false;
    // Copied now because the equipment is removed before the reel is made.
    const int32_t level = equipment->LevelupItemLevel;
    const float needs = float(player.World.Rows.ItemOf(equipment->ExcelId).NeedLevel);
    const Item* const card = imparting.At(player, 2);
    const float share = card && card->ExcelId == DiscountCard ? 0.5f : 1;
    // The price grows 2.6-fold with each level. An item that needs level 50 and is upgraded to 10
    // costs about 1510 points, or about 755 with the card.
    if (!Points::Pay(player, int64_t(share * needs * 10 * std::pow(1.003f, needs) * std::pow(2.6f, float(level - 9)))))
        return false;
    for (const int32_t cell : {0, 2})
        if (const Item* const used = imparting.At(player, cell))
            Bag::Remove(player, *used, 1, Bag::Reason::Other);
    imparting.Put(player, Bag::New(player.World.Rows, FirstReel + uint32_t(level - LeastLevel)), 1);
    return true;
}

bool Inherit(Player& player)
{
    const Item *const equipment = inheriting.At(player, 0), *const reel = inheriting.At(player, 1);
    // An id of 423203 gives level 12. An id below the first reel comes out negative and, like a
    // missing reel, ends under LeastLevel, so the range check below refuses it.
    const int32_t level = reel ? LeastLevel + int32_t(reel->ExcelId - FirstReel) : 0;
    if (!equipment || inheriting.At(player, 2) || level < LeastLevel || level > MostLevel || level <= equipment->LevelupItemLevel)
        return false;
    // The work is done on a copy, since the original is removed from its cell before the result is
    // put down.
    Item better = *equipment;
    Smith::Refine(player, better, level);
    for (const int32_t cell : {0, 1})
        Bag::Remove(player, *inheriting.At(player, cell), 1, Bag::Reason::Other);
    inheriting.Put(player, better, 2);
    return true;
}

void Answer(Player& player, uint16_t cmd, uint16_t code) { player.Send({cmd, code}); }

const Area artisan(
    "Artisan",
    {.Requests = {{FmiCmd::FMI_CTOS_ER_UNBIND_ITEM,
                   [](Player& p, const HPackMessage&) { Answer(p, FmiCmd::FMI_STOC_UNBIND_ITEM_RESULT, Unbind(p)); }},
                  {FmiCmd::FMI_CTOS_ER_IMPART_REEL,
                   [](Player& p, const HPackMessage&) {
                       Answer(p, FmiCmd::FMI_STOC_ITEM_IMPART_REEL_RETURN, Impart(p) ? 1 : 0);
                   }},
                  {FmiCmd::FMI_CTOS_ER_INHERIT_REEL,
                   [](Player& p, const HPackMessage&) { Answer(p, FmiCmd::FMI_STOC_ITEM_INHERIT_RETURN, Inherit(p) ? 3 : 0); }}},
     .Choices = {{Artisan::Id, Artisan::AskSamples,
                  [](Player& player, Npc&) {
                      Talks::End(player);
                      Artisan::GiveSamples(player);
                      Smith::TellIfFull(player);
                  }},
                 {Artisan::Id, Artisan::AskUnbind, OpenUnbinding},
                 {Artisan::Id, Artisan::AskImpart, [](Player& player, Npc&) { imparting.Open(player); }},
                 {Artisan::Id, Artisan::AskInherit, [](Player& player, Npc&) { inheriting.Open(player); }}}});

}

void Artisan::GiveSamples(Player& player)
{
    constexpr uint32_t sword = 150003, mail = 280003, waterCard = 583000, chest = 440601, stone = 619001, sevenWayStone = 619002,
                       warFlag = 720001, lotteryCard = 440547;
    const Catalog& rows = player.World.Rows;
    Item refined = Bag::New(rows, sword);
    // Level 10 is the least that Impart accepts, and the bound flag below makes the same sword fit
    // for unbinding.
    Smith::Refine(player, refined, LeastLevel);
    refined.DealType = Bound;
    Bag::Add(player, refined);

    Item jewelled = Bag::New(rows, mail);
    jewelled.CardHoleCount = 3;
    jewelled.CardHoleIndex[0] = 1;
    jewelled.SetEffect(16, 4, 40, 0, 1);
    jewelled.SubEffectFlag = 1 << 16;
    ItemChildInfo& card = jewelled.Gems.emplace_back(Bag::New(rows, waterCard));
    // Refers to the socket opened above through CardHoleIndex. The gem's flag bit has the number
    // of the effect slot it fills, and GemNumber has to agree with the size of Gems.
    card.HoleIndex = 1;
    card.EffectValue[17] = 25;    // what the socket adds, as at the forge
    card.SubEffectFlag |= 1 << 17;
    jewelled.GemNumber = 1;
    Bag::Add(player, jewelled);

    Item inscription = Bag::New(rows, warFlag);
    inscription.LevelupItemLevel = 9;    // it has 920 points
    Bag::Add(player, inscription);

    for (const uint32_t kind : {chest, stone, sevenWayStone, DiscountCard, lotteryCard, WishingCoin})
        Bag::Give(player, kind, 1);
}

}
