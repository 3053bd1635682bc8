/*
 * Runs the bench where cards are put into the holes of a piece of equipment. Cell 0 of the bench
 * holds the equipment, and the number of a hole is also the number of the cell from which its card
 * comes. OnRequest makes the checks that the operations share and hands over to one of them, which
 * checks its own rules, takes the price and makes the change. Cards enter and leave a piece
 * through SetCard alone, which keeps the list, the hole marks and the count in step.
 */
#include "Base/Find.h"
#include "Base/Format.h"
#include "Features/Forge/ZelkFirstGuide.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Forge/Smith.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Points.h"
#include "Server/Items/WorkPanel.h"

/// Card sockets. A request that breaks a rule gets no answer.
namespace Server {

using namespace Zelk::Protocol::Game;
using namespace Zelk::Protocol::Game::EquipCardMessages;
using namespace Zelk::Ztl;

namespace {

constexpr uint32_t Ring = 310201, FireCard = 582000;
constexpr int32_t FirstCardEffect = 73, SocketEffect = 700;    // one of the first for each type
// A card has two effect slots: its own value, and one that is worked out when it goes into a
// piece.
constexpr size_t Own = ZelkZtlCard::EffectSlot1, Socketed = ZelkZtlCard::EffectSlot2;
constexpr uint8_t Bound = 8;

const WorkPanel bench(ZelkZtlCard::Panel, 1 + ZelkZtlCard::MaxStones, ZelkZtlCard::CloseKind);
const Smith::Dice cardDice("croll", "灵石 zarı");

// Kept with the character: how many blessed upgrades he has tried, won or lost.
struct Blessings {
    int32_t Used = 0;
};

// Equipment of a known type starts with one open hole; other items stay as they are.
void Prepare(Item& item)
{
    if (ZelkZtlParams::EquipType(int32_t(item.ExcelId)) != -1)
        item.CardHoleCount = 1;
}

ItemChildInfo* CardAt(Item& main, int32_t hole) { return Zelk::Base::FindBy(main.Gems, &ItemChildInfo::HoleIndex, hole); }

/// Puts a card of that kind into the hole; one below 1 empties it.
void SetCard(Player& player, Item& main, int32_t hole, int32_t kind)
{
    // Removing the old card first lets one call fill, replace or empty a hole, and no hole ever
    // holds two.
    std::erase_if(main.Gems, [hole](const ItemChildInfo& card) { return card.HoleIndex == hole; });
    if (kind > 0) {
        ItemChildInfo& card = main.Gems.emplace_back(Bag::New(player.World.Rows, uint32_t(kind)));
        const int32_t level = ZelkCardRules::ItemLevel(player.World.Rows.ItemOf(main.ExcelId).NeedLevel);
        // The second value depends on the level that the equipment needs, so the same card can be
        // worth more in one piece than in another.
        card.EffectValue[Socketed] = float(Smith::Rules<ZelkCardParams>(player).AccountEffect(card.EffectValue[Own], level));
        // DescribeCard leaves this bit unset, since a loose card has no second value yet.
        card.SubEffectFlag |= 1u << Socketed;
        card.HoleIndex = uint8_t(hole);
        main.DealType |= Bound;
    }
    // Holes count from 1 and this list from 0. Callers must pass a hole of at least 1, which
    // OnRequest sees to.
    main.CardHoleIndex.at(size_t(hole - 1)) = kind > 0;
    main.GemNumber = uint8_t(main.Gems.size());
    Bag::Show(player, main);
}

bool PayWithTools(Player& player, int32_t tool, int32_t count, int32_t holes)
{
    // The price goes by the hole after those given: opening the third passes 2 and pays for 3.
    const int64_t cost = Smith::Rules<ZelkCardParams>(player).CostGold(holes + 1) * ZelkZtlCard::Gold;
    // The tools are counted before the gold is taken, so a player who has too few of them loses
    // nothing.
    return Bag::Count(player.Who, uint32_t(tool)) >= count && Bag::Spend(player, cost, ZelkZtlCard::MoneyStiletto)
           && Bag::Take(player, uint32_t(tool), count) == count;
}

// Taking things from a player moves his items, so these look for the equipment again afterwards.

void OpenHole(Player& player, int32_t hole)
{
    const auto& rules = Smith::Rules<ZelkCardParams>(player);
    // Holes open strictly in order: with one open, just a request for hole 2 passes. Payment
    // stands last in the condition, so a refused request costs nothing.
    if (hole != bench.At(player, 0)->CardHoleCount + 1 || hole > rules.StilettoMax
        || !PayWithTools(player, rules.StilettoCostItemId, rules.StilettoItemNum(hole), hole - 1))
        return;
    bench.At(player, 0)->CardHoleCount = hole;
    Bag::Show(player, *bench.At(player, 0));
    player.Send(Result(OpStiletto, Ok, NoPara));
}

void Embed(Player& player, int32_t hole)
{
    Item& main = *bench.At(player, 0);
    const Item* const card = bench.At(player, hole);
    // An empty cell gives kind 0. A card without a row of its own costs nothing to embed.
    const int32_t kind = card ? int32_t(card->ExcelId) : 0;
    const ZelkLingShiRow* const row = Smith::Rules<ZelkCardParams>(player).Row(kind);
    if (!ZelkCardRules::IsCard(kind) || hole > main.CardHoleCount || CardAt(main, hole)
        || !ZelkCardRules::CanEmbedByType(ZelkZtlParams::EquipType(int32_t(main.ExcelId)), ZelkCardRules::Type(kind))
        || !Bag::Spend(player, row ? row->Cost() : 0, ZelkZtlCard::MoneyEmbed))
        return;
    // The card goes in before it leaves the bench, because removing it may move the player's items
    // and leave both references stale.
    SetCard(player, main, hole, kind);
    Bag::Remove(player, *card, 1, Bag::Reason::Other);
    player.Send(Result(OpEmbed, Ok, NoPara));
}

void Clear(Player& player, int32_t hole)
{
    const auto& rules = Smith::Rules<ZelkCardParams>(player);
    Item& main = *bench.At(player, 0);
    // The card returns to the bag, so a full bag stops this before anything is paid.
    if (!CardAt(main, hole) || Bag::In(player.Who, UiPanel::Item1).size() >= Bag::OpenCells)
        return;
    // The kind is read before paying, while the reference to the equipment still holds. The player
    // gets a new card of that kind, without the value it had in the socket, and it is bound.
    Item card = Bag::New(player.World.Rows, CardAt(main, hole)->ExcelId);
    card.DealType = Bound;
    if (!PayWithTools(player, rules.ClearCostItemId, rules.ClearItemNum(hole), main.CardHoleCount))
        return;
    SetCard(player, *bench.At(player, 0), hole, 0);
    Bag::Add(player, card);
    player.Send(Result(OpClearEx, Ok, NoPara));
}

// Success turns the card into the row's next kind. A plain failure turns it into the row's lesser
// kind, or empties the hole if that is 0; a blessed failure leaves it alone. A kind without a next
// one can't be upgraded.
void Upgrade(Player& player, int32_t hole, bool blessed)
{
    const auto& rules = Smith::Rules<ZelkCardParams>(player);
    Item& main = *bench.At(player, 0);
    const ZelkLingShiRow* const row = CardAt(main, hole) ? rules.Row(int32_t(CardAt(main, hole)->ExcelId)) : nullptr;
    if (!row || row->Succeed <= 0)
        return;
    int32_t& used = player.Who.More.Get<Blessings>().Used;
    // Used is held by reference, so an answer sent after the count has gone up already tells the
    // new remainder.
    const auto answer = [&](uint16_t code) { player.Send(Result(OpUpLevel, code, uint16_t(hole), rules.BlessingNum - used)); };
    // Blessings cost points only after the free ones are used up. The first paid one asks for the
    // cost of 0 left, the next for that of -1.
    const int32_t points = blessed && used >= rules.BlessingNum ? rules.BlessingCost(rules.BlessingNum - used) : 0;
    // Gold is only checked here, then the points are paid, so points aren't lost when gold is
    // short.
    if (!Bag::CanSpend(player, row->Cost()) || !Points::Pay(player, points))
        return answer(UpNoGold);
    Bag::Spend(player, row->Cost(), ZelkZtlCard::MoneyEmbed);
    // Counts the attempt before the roll, whatever comes of it.
    used += blessed;
    const bool won = cardDice.Wins(player, 100 * (blessed ? row->BlessRate : row->Rate));
    if (won || !blessed)
        SetCard(player, main, hole, won ? row->Succeed : row->Lost);
    answer(won ? UpSuccess : blessed ? UpBlessFail : UpFail);
}

void OnRequest(Player& player, const HPackMessage& request)
{
    // Stands before the other checks, so that even a dead player gets his things back from the
    // bench.
    if (request.Para2 == SubReturn)
        return bench.GiveBack(player);
    const int32_t hole = request.Para3;
    const Item* const main = bench.At(player, 0);
    if (player.Dead || !main || ZelkZtlParams::EquipType(int32_t(main->ExcelId)) == -1 || hole < 1
        || hole > ZelkZtlCard::MaxStones)
        return;
    switch (request.Para1) {
    case OpStiletto: return OpenHole(player, hole);
    case OpEmbed: return Embed(player, hole);
    case OpClearEx: return Clear(player, hole);
    // Blessed means that the data is exactly one byte with the value 1.
    case OpUpLevel: return Upgrade(player, hole, request.Data == "\1");
    }
}

std::string CardState(Player& player)
{
    float attack = 0;
    if (const Item* const main = bench.At(player, 0))
        for (const ItemChildInfo& card : main->Gems)
            attack += card.EffectId[Own] == FirstCardEffect ? card.EffectValue[Own] + card.EffectValue[Socketed] : 0;
    return Zelk::Base::Format("65 kart saldırı +{0}", attack);
}

void GiveCards(Player& player)
{
    const auto& rules = Smith::Rules<ZelkCardParams>(player);
    Smith::Give(player, Ring);
    Smith::Give(player, FireCard, 2);
    Smith::Give(player, uint32_t(rules.StilettoCostItemId), 10);
    Smith::Give(player, uint32_t(rules.ClearCostItemId), 2);
}

void OpenCards(Player& player, Npc&)
{
    bench.Open(player);
    Smith::GuideOnce(player, ZelkGuideKind::Embed, {Ring, 0, FireCard});
}

const Smith::Craft
    cardCraft({.Word = "card", .Name = Smith::AskCards, .GiveSamples = GiveCards, .State = CardState, .Prepare = Prepare});
const Area cards("ForgeSockets", {.Requests = {{FmiCmd::FMI_CTOS_ER_EQUIP_CARD, OnRequest}},
                                  .Choices = {{Smith::Id, Smith::AskCards, OpenCards}}});

}

void Smith::DescribeCard(Item& item)
{
    const auto id = int32_t(item.ExcelId);
    if (!ZelkCardRules::IsCard(id))
        return;
    // Place 105 gives step 5, thus a value of 20 + 6 * 5 = 50. From 508 on, each 32 places lower
    // the step by one: 508 gives 10 and a value of 80, 540 gives 9 and 74.
    const int32_t place = id % 1000, step = place < 508 ? id % 100 : 10 - (place - 508) / 32;    // the combined ones: best first
    item.CardRank = ZelkCardRules::Rank(item.MatchingLevel);
    item.CardType = ZelkCardRules::Type(id);
    item.SetEffect(Own, FirstCardEffect + item.CardType, float(20 + 6 * step), 0, 1);
    // Reserves the second slot with a value of 0, which SetCard fills in.
    item.SetEffect(Socketed, SocketEffect, 0, 0, 1);
    item.SubEffectFlag = 1u << Own;
}

}
