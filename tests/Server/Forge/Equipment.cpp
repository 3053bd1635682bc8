/*
 * Handles four equipment crafts, each with a work panel of its own. A handler reads the pieces
 * from its panel, checks them against the rules, and takes money and materials once the checks
 * have passed. The crafts build on shared item fields: identifying fills a block of hidden effect
 * slots, and sealing later sets the matching bits in SubEffectFlag, one colour at a time. Refining
 * raises LevelupItemLevel, which decomposing reads both as a limit and for its yield.
 */
#include "Features/Forge/ZelkFirstGuide.h"
#include "Features/Forge/ZelkRepair.h"
#include "Features/Forge/ZelkZtl.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Forge/Smith.h"
#include "Server/Items/Bag.h"
#include "Server/Items/WorkPanel.h"

/// Identifying, sealing, refining and decomposing. A refine that fails costs its gems and its money, but no level.
namespace Server {

using namespace Zelk::Protocol::Game;
using namespace Zelk::Protocol::Game::EquipStoveMessages;
using Zelk::Ztl::ZelkZtl;
using Zelk::Ztl::ZelkZtlParams;
using Guide = Zelk::Ztl::ZelkGuideKind;

namespace {

constexpr uint32_t Helm = 290017, Boots = 320002, Cuff = 330002, Crystal = 423128, SealStones = 424736, Ore = 424867;    // + star
// The kind for three stars, 424739.
constexpr uint32_t SealStone = SealStones + 3;
// Also the position of the first seal bit: SealOnce sets bit 16 for the first hidden effect, bit
// 17 for the second and so on.
constexpr size_t FirstHidden = 16;    // of the effects
constexpr int32_t TooRefined = 10;    // to be decomposed

// Cell 0 holds the main piece, with gems or stones from cell 1 on. The decomposing panel differs:
// pieces lie below DecomposeProductFirst, products from there up to DecomposeProductLast.
const WorkPanel refining(ZelkZtl::PanelUpdate, 1 + ZelkZtl::GemSlots, ZelkZtl::CloseUpdate),
    sealing(ZelkZtl::PanelCompound, 1 + ZelkZtl::StoneSlots, ZelkZtl::CloseCompound),
    decomposing(ZelkZtl::PanelDecompose, 1 + ZelkZtl::DecomposeProductLast, ZelkZtl::CloseDecompose),
    identifying(ZelkZtl::PanelCheckup, 1, ZelkZtl::CloseCheckup);

const Smith::Dice equipmentDice("roll", "zar", 100);    // a share: with 1, only what is sure succeeds

bool IsEquipment(const Item& item) { return ZelkZtlParams::EquipType(int32_t(item.ExcelId)) != -1; }
int32_t NeedLevel(Player& player, const Item& item) { return player.World.Rows.ItemOf(item.ExcelId).NeedLevel; }

// Both ends of the cell range are included. The result is a copy, so callers can remove the items
// from the bag while they loop over it. Empty cells add nothing, so its size is the number of
// filled cells.
std::vector<Item> In(Player& player, const WorkPanel& panel, int32_t first, int32_t last)
{
    std::vector<Item> items = Bag::In(player.Who, panel.Panel);
    std::erase_if(items, [&](const Item& item) { return item.X < first || item.X > last; });
    return items;
}

// Stones that carry a trade limit pass their whole DealType on to the piece. Flags are added, not
// cleared.
void BindLike(Item& main, const std::vector<Item>& stones)
{
    for (const Item& stone : stones)
        if (ZelkZtl::LimitStones(stone.DealType))
            main.DealType |= stone.DealType;
}

void Reveal(Item& item)    // five effects, which the seals then wake one by one
{
    constexpr std::pair<int32_t, float> hidden[] = {{3, 2}, {4, 10}, {1, 2}, {7, 1}, {5, 2}};
    size_t slot = FirstHidden;
    // Values grow with the stars: at three stars the factor is 4, so the first effect gets 8 and
    // the second 40. Without stars the base value stands.
    for (const auto& [effect, value] : hidden)
        item.SetEffect(slot++, effect, value * float(1 + item.MatchingLevel), 0, 1);
}

// Payment is the last check, so each refusal leaves money and piece untouched.
uint16_t Identify(Player& player)
{
    Item* const item = identifying.At(player, 0);
    if (player.Dead || !item)
        return player.Dead ? CheckupCode::PlayerDead : CheckupCode::NoMain;
    if (!Zelk::Repair::ZelkRepair::IdentifiableId(int32_t(item->ExcelId)))
        return CheckupCode::WrongMain;
    // A first hidden slot other than -1 marks a piece as identified. Reveal fills that slot, which
    // keeps a second visit from charging again and writing over the effects.
    if (item->EffectId[FirstHidden] != -1)
        return CheckupCode::AlreadyChecked;
    // The price is three times the square of the needed level: 1200 at level 20.
    if (!Bag::Spend(player, 3 * NeedLevel(player, *item) * NeedLevel(player, *item)))
        return CheckupCode::NoMoney;
    Reveal(*item);
    Bag::Show(player, *item);
    Smith::Works().Raise(player, Smith::AskIdentify);
    return CheckupCode::Success;
}

// Refusals send a code and change nothing. After the roll, gems and money go in either case, and
// the level rises on a win.
void OnRefine(Player& player, const HPackMessage&)
{
    const auto& rules = Smith::Rules<ZelkZtlParams>(player);
    const auto refuse = [&](uint16_t code) { player.Send(ItemUpdateReturn(code)); };
    Item* const main = refining.At(player, 0);
    const std::vector<Item> gems = In(player, refining, 1, ZelkZtl::GemSlots);
    if (player.Dead)
        return refuse(UpdateCode::PlayerDead);
    if (!main || !IsEquipment(*main))
        return refuse(UpdateCode::NoMain);
    // Each gem cell must be filled; a tall stack in one cell does not stand in for the others.
    if (gems.size() < ZelkZtl::GemSlots)
        return refuse(UpdateCode::NoPatch);
    // The scores of the gems add up, and together with the present level they set the chance.
    int32_t score = 0;
    for (const Item& gem : gems) {
        if (!rules.IsRefineGem(int32_t(gem.ExcelId)))
            return refuse(UpdateCode::WrongPatch);
        score += rules.GemScoreOf(int32_t(gem.ExcelId));
    }
    const int32_t level = main->LevelupItemLevel;
    const int32_t cost = rules.UpdateCost(NeedLevel(player, *main), int32_t(main->ExcelId), level);
    if (level >= rules.MaxRefineLevel)
        return refuse(UpdateCode::MaxLevel);
    if (!Bag::CanSpend(player, cost))
        return refuse(UpdateCode::NoMoney);

    // The chance is a share and the dice count to 100, so 0.35 is rolled as 35.
    const bool won = equipmentDice.Wins(player, 100 * rules.UpdateChance(score, level));
    if (won)
        Smith::Refine(player, *main, level + 1);
    // Runs after a lost roll too: limited gems bind the piece even when its level stays.
    BindLike(*main, gems);
    player.Send(ItemUpdateReturn(won ? UpdateCode::Success : UpdateCode::Fail));
    Bag::Show(player, *main);
    // One gem leaves each cell; the rest of a stack stays in the panel.
    for (const Item& gem : gems)
        Bag::Remove(player, gem, 1, Bag::Reason::Other);
    // CanSpend was asked above for the same cost, and nothing in between spends money.
    Bag::Spend(player, cost, ZelkZtl::MoneyItemUpdate);
    if (won)
        Smith::Works().Raise(player, Smith::AskRefine);
}

// Plays one round, which uses StonesPerRound stones and may open the next colour.
bool SealOnce(Player& player)    // false: no further round can follow
{
    const auto& rules = Smith::Rules<ZelkZtlParams>(player);
    // The comma sends the code and then yields false, so a refusal also ends the loop in OnSeal.
    const auto refuse = [&](uint16_t code) { return player.Send(CompoundReturn(code)), false; };
    Item* const main = sealing.At(player, 0);
    const std::vector<Item> stones = In(player, sealing, 1, ZelkZtl::StoneSlots);
    if (player.Dead || !main)
        return refuse(player.Dead ? CompoundCode::PlayerDead : CompoundCode::NoMain);
    int32_t count = 0;
    for (const Item& stone : stones) {
        // Stones must have the same number of stars as the piece; a single wrong stack refuses the
        // round.
        if (!ZelkZtl::IsCompoundStoneId(int32_t(stone.ExcelId)) || stone.MatchingLevel != main->MatchingLevel)
            return refuse(CompoundCode::MatchingLimit);
        count += stone.Count;
    }
    // Ends quietly, with no code sent. When rounds repeat, this is how they stop once the stones
    // run low.
    if (count < ZelkZtl::StonesPerRound)
        return false;
    const int32_t color = ZelkZtl::ColorOf(main->SubEffectFlag);
    const auto cost = rules.CompoundCost(NeedLevel(player, *main), main->MatchingLevel);
    if (!IsEquipment(*main) || !cost)
        return refuse(CompoundCode::WrongMain);
    // Must come before the score lookup and the bit shift below, which both count on a colour
    // under the top.
    if (color >= ZelkZtl::TopColor)
        return refuse(CompoundCode::MaxColor);
    if (!Bag::CanSpend(player, *cost))
        return refuse(CompoundCode::NoMoney);

    // CompoundStarCount counts rounds since the last colour, this one included. If a round took 3
    // stones and the next colour asked for a score of 9, the third round would open it.
    const bool opened = ++main->CompoundStarCount * ZelkZtl::StonesPerRound >= rules.CompoundScoreFor(color + 1);
    if (opened) {
        // The colour before this round picks the bit: colour 0 sets bit 16, colour 2 sets bit 18.
        // The round count then starts again for the next colour.
        main->SubEffectFlag |= 1u << (FirstHidden + size_t(color));
        main->CompoundStarCount = 0;
    }
    BindLike(*main, stones);
    player.Send(CompoundReturn(opened ? CompoundCode::Success : CompoundCode::NotIdle));
    Bag::Show(player, *main);
    int32_t owed = ZelkZtl::StonesPerRound;
    // Stacks are emptied in turn until the round is paid. Owing 5 with stacks of 2 and 9, it takes
    // 2 and then 3. The count above made sure that the stacks suffice.
    for (const Item& stone : stones)
        if (const int32_t part = std::min(owed, stone.Count); part > 0) {
            Bag::Remove(player, stone, part, Bag::Reason::Other);
            owed -= part;
        }
    Bag::Spend(player, *cost, ZelkZtl::MoneyCompound);
    if (opened)
        Smith::Works().Raise(player, Smith::AskCompound);
    // An opened colour adds 1, so the round that reaches the top returns false.
    return color + opened < ZelkZtl::TopColor;
}

void OnSeal(Player& player, const HPackMessage& request)
{
    // SealOnce stands first, so one round is tried whatever Para1 says; 1 repeats it until a round
    // returns false. Each round that returns true has used up stones, so the loop ends.
    while (SealOnce(player) && request.Para1 == 1) {}
}

/// Each piece gives ore; one with stars also seal stones of its kind, and from three stars on a crystal.
uint16_t Decompose(Player& player)
{
    const std::vector<Item> pieces = In(player, decomposing, 0, ZelkZtl::DecomposeProductFirst - 1);
    if (player.Dead)
        return DecomposeCode::PlayerDead;
    // Product cells must be empty, since new products are placed from the first of them on.
    // Earlier products have to be taken out before the next run.
    if (pieces.empty() || !In(player, decomposing, ZelkZtl::DecomposeProductFirst, ZelkZtl::DecomposeProductLast).empty())
        return DecomposeCode::Fail;
    // All pieces are checked before the first is removed, so one wrong piece saves the others.
    // Refine level 9 still passes, 10 does not.
    if (!std::ranges::all_of(pieces, [](const Item& piece) { return IsEquipment(piece) && piece.LevelupItemLevel < TooRefined; }))
        return DecomposeCode::WrongMain;
    // Sums by kind over all pieces, so that each kind takes one product cell however many pieces
    // gave it.
    std::map<uint32_t, int32_t> products;
    for (const Item& piece : pieces) {
        // A piece for level 35 with three stars and refine level 2 gives 4 ore, 2 seal stones of
        // kind 424739 and 3 crystals.
        products[Ore] += 1 + NeedLevel(player, piece) / 10;
        // The star range keeps the sum within the seal stone ids.
        if (piece.MatchingLevel >= 1 && piece.MatchingLevel <= ZelkZtlParams::Stars)
            products[SealStones + piece.MatchingLevel] += 2;
        if (piece.MatchingLevel >= 3)
            products[Crystal] += 1 + piece.LevelupItemLevel;
        Bag::Remove(player, piece, 1, Bag::Reason::Other);
    }
    int32_t cell = ZelkZtl::DecomposeProductFirst;
    for (const auto& [kind, count] : products) {
        Item product = Bag::New(player.World.Rows, kind);
        product.Count = count;
        decomposing.Put(player, product, cell++);
    }
    Smith::Works().Raise(player, Smith::AskDecompose);
    return DecomposeCode::Success;
}

void OnTakeProducts(Player& player, const HPackMessage&)
{
    // Stops at the first product that does not fit. It and those after it stay in their cells, and
    // a later request can fetch them.
    for (int32_t cell = ZelkZtl::DecomposeProductFirst; cell <= ZelkZtl::DecomposeProductLast; cell++)
        if (Item* const product = decomposing.At(player, cell); product && !Bag::PutBack(player, product->Erid))
            return Bag::SayFull(player);
}

void GiveToSeal(Player& player)
{
    Item cuff = Bag::New(player.World.Rows, Cuff);
    // Reveals the effects at once, so the sample can be sealed without being identified first.
    Reveal(cuff);
    Bag::Add(player, cuff);
    Smith::Give(player, SealStone, ZelkZtl::StonesPerRound);    // the guide waits for exactly one round
    Item more = Bag::New(player.World.Rows, SealStone);
    more.Count = 3 * ZelkZtl::StonesPerRound;
    Bag::Add(player, more);
}

void Open(Player& player, const WorkPanel& panel, Guide guide, const std::vector<uint32_t>& kinds)
{
    panel.Open(player);
    Smith::GuideOnce(player, guide, kinds);
}

const Smith::Craft crafts[] = {
    Smith::Craft({.Word = "identify", .Name = Smith::AskIdentify, .GiveSamples = [](Player& p) { Smith::Give(p, Boots); }}),
    Smith::Craft({.Word = "seal", .Name = Smith::AskCompound, .GiveSamples = GiveToSeal}),
    Smith::Craft({.Word = "refine",
                  .Name = Smith::AskRefine,
                  .GiveSamples =
                      [](Player& p) {
                          Smith::Give(p, Helm);
                          Smith::Give(p, Crystal, 9);
                          Smith::Give(p, Crystal + 3, 6);
                      }}),
    Smith::Craft({.Word = "split", .Name = Smith::AskDecompose, .GiveSamples = [](Player& p) { Smith::Give(p, Boots, 2); }}),
};

// Identify and Decompose return one code, which is sent here. Refining and sealing send their own,
// as a single seal request can run several rounds with an answer for each.
const Area equipment(
    "ForgeEquipment",
    {.Requests = {{FmiCmd::FMI_CTOS_ER_CHECKUP, [](Player& p, const HPackMessage&) { p.Send(CheckupReturn(Identify(p))); }},
                  {FmiCmd::FMI_CTOS_ER_COMPOUND, OnSeal},
                  {FmiCmd::FMI_CTOS_ER_ITEMUPDATE, OnRefine},
                  {FmiCmd::FMI_CTOS_ER_DECOMPOSE, [](Player& p, const HPackMessage&) { p.Send(DecomposeReturn(Decompose(p))); }},
                  {FmiCmd::FMI_CTOS_ER_DECOMPOSE_TO_ITEM, OnTakeProducts}},
     .Choices = {{Smith::Id, Smith::AskIdentify, [](Player& p, Npc&) { Open(p, identifying, Guide::CheckUp, {Boots}); }},
                 {Smith::Id, Smith::AskCompound, [](Player& p, Npc&) { Open(p, sealing, Guide::Compound, {Cuff, SealStone}); }},
                 {Smith::Id, Smith::AskRefine, [](Player& p, Npc&) { Open(p, refining, Guide::ItemUpdate, {Helm, Crystal}); }},
                 {Smith::Id, Smith::AskDecompose, [](Player& p, Npc&) { Open(p, decomposing, Guide::Decompose, {Boots}); }}}});

}

}
