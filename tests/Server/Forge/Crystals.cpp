/*
 * Drives one work panel in two ways. Composing uses up the items in the input cells and puts a new
 * crystal into the product cell; upgrading and infusing change the crystal in that cell where it
 * lies, both through Raise. Beside this it keeps a list of bought boosts in the world's shared
 * state, which lifts the chance in Raise for all players but leaves composing alone. The list is
 * cleared of expired entries whenever it is read, so it is to be reached through Boosts.
 */
#include "Base/Format.h"
#include "Base/Text.h"
#include "Features/Forge/ZelkFirstGuide.h"
#include "Features/Forge/ZelkSuccessBoost.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Spoken.h"
#include "Server/Forge/Smith.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Points.h"
#include "Server/Items/WorkPanel.h"

/// Crystals, and the boosts that raise their rates for everybody. An upgrade that breaks a rule gets no answer.
namespace Server {

using namespace Zelk::Protocol::Game;
using namespace Zelk::Protocol::Game::CrystalMessages;
using namespace Zelk::Ztl;
using ArchiveExtensions::Pack;

namespace {

constexpr uint32_t FirstCrystal = 423128;
constexpr int32_t Product = ZelkZtlCrystal::ProductCell;
constexpr int64_t BoostTime = 30 * 60'000, BoostPrice = 20;    // milliseconds, points
// Added for each running boost, whoever bought it: three boosts give 15.
constexpr float BoostBonus = 5;

const WorkPanel crystalFurnace(ZelkZtlCrystal::Panel, ZelkZtlCrystal::Cells, ZelkZtlCrystal::CloseKind);
const Smith::Dice crystalDice("sroll", "玄晶 zarı");

// ---- boosts

struct Boost {
    uint32_t By;
    std::string Name;
    int64_t Since;
};

// No timer ends a boost; expired ones are dropped on each access. Those left have run for less
// than BoostTime, so the remaining time that TellBoosts computes is above zero and fits its
// unsigned field.
std::vector<Boost>& Boosts(GameWorld& world)
{
    auto& boosts = world.More.Get<std::vector<Boost>>();
    std::erase_if(boosts, [&](const Boost& boost) { return world.Now - boost.Since >= BoostTime; });
    return boosts;
}

// Sends the whole list, not a change to it, and nothing at all when no boost runs.
void TellBoosts(Player& player)
{
    const std::vector<Boost>& boosts = Boosts(player.World);
    if (boosts.empty())
        return;
    std::string list = Pack(uint8_t(0), uint8_t(boosts.size()));
    for (const Boost& boost : boosts) {
        const std::string name = FeatureWire::PlainText(boost.Name);
        // Carries the time left, not the end: a boost bought 10 minutes ago is sent as 1,200,000
        // milliseconds. The name's length is counted in two-byte units, so 10 bytes are written as
        // 5.
        list +=
            Pack(boost.By, uint32_t(boost.Since + BoostTime - player.World.Now), boost.Since, uint8_t(name.size() / 2)) + name;
    }
    for (const uint16_t cmd : {FmiCmd::FMI_STOC_LINGSHI_SUCCESSRATE_INFO, FmiCmd::FMI_STOC_JINGSHI_SUCCESSRATE_INFO})
        player.Send({cmd, ZelkSuccessBoost::InfoAll, NoPara, NoPara, list});
}

// Room is tested before the points are paid, so a full list costs nothing. The buyer is not
// compared with earlier ones, so one player can hold several boosts.
void StartBoost(Player& player, Npc&)
{
    Talks::End(player);
    if (Boosts(player.World).size() >= ZelkSuccessBoost::MaxIcons)
        return player.Call(Spoken("Ocak zaten harlı.", "The forge is hot enough already."));
    if (!Points::Pay(player, BoostPrice))
        return player.Call(Spoken("Puanın yetmiyor.", "You don't have enough points."));
    Boosts(player.World).push_back({player.Who.GlobalId, player.Who.Name, player.World.Now});
    for (Player* const each : player.World.Players())
        TellBoosts(*each);
}

// ---- crystals

int32_t KindAt(Player& player, int32_t cell)
{
    // An empty cell yields -1, which Compose passes on as "no stone" and CrystalState shows as a
    // dash.
    return crystalFurnace.At(player, cell) ? int32_t(crystalFurnace.At(player, cell)->ExcelId) : -1;
}

// Returns the code for the reply. Up to the payment a refusal changes nothing; after it, money and
// ingredients are gone whether the roll wins or not.
uint16_t Compose(Player& player, const HPackMessage& request)
{
    const auto& rules = Smith::Rules<ZelkCrystalParams>(player);
    const auto named = ParseCompose(request.Data);
    // The product cell must be empty, both to receive the result and because the loop that uses up
    // ingredients goes through the whole panel.
    if (!named || player.Dead || crystalFurnace.At(player, Product))
        return ComposeNotFound;
    for (int32_t cell = 0; cell <= ZelkZtlCrystal::StoneCell; cell++) {
        const Item* const item = crystalFurnace.At(player, cell);
        // The ids the client names must match what lies in the cells, with -1 for an empty one.
        // Just the stone cell may be empty.
        if ((item ? int32_t(item->Erid) : -1) != (*named)[size_t(cell)] || (!item && cell != ZelkZtlCrystal::StoneCell))
            return ComposeNotFound;
    }
    const int32_t stone = KindAt(player, ZelkZtlCrystal::StoneCell);
    const ZelkSmeltRow* const row = rules.FindCompose(KindAt(player, 0), KindAt(player, 1), KindAt(player, 2), stone);
    // Spend stands last so that money leaves only once a row is found.
    if (!row || !Bag::Spend(player, row->Cost()))
        return ComposeNotFound;
    for (const Item& used : Bag::In(player.Who, crystalFurnace.Panel))
        Bag::Remove(player, used, 1, Bag::Reason::Other);
    if (!crystalDice.Wins(player, float(rules.ComposeRate(*row, stone))))
        return ComposeFail;
    crystalFurnace.Put(player, Bag::New(player.World.Rows, uint32_t(row->Product)), Product);
    player.Send(ItemGot(uint32_t(row->Product)));
    Smith::Works().Raise(player, Smith::AskCrystals);
    return ComposeOk;
}

// Common shape for upgrade and infusion rows, so that Raise can serve both.
struct Attempt {
    int32_t Stone, Count;
    int64_t Cost;
    int32_t Rate, AfterSuccess, AfterFailure;
    // Set for upgrades paid with the StoneGroupEx kind; infusion leaves it false.
    bool Binds = false;
};

// Expects a crystal in the product cell, which is dereferenced below. Callers come here with a
// table row found for that crystal.
void Raise(Player& player, const Attempt& attempt)
{
    // Spend is the last condition, so a dead player or one short of stones keeps the money.
    if (player.Dead || Bag::Count(player.Who, uint32_t(attempt.Stone)) < attempt.Count || !Bag::Spend(player, attempt.Cost))
        return;
    Bag::Take(player, uint32_t(attempt.Stone), attempt.Count);
    const float bonus = BoostBonus * float(Boosts(player.World).size());
    const bool won = crystalDice.Wins(player, float(ZelkSuccessBoost::Apply(bonus, ZelkCrystalParams::UpRate(attempt.Rate))));
    Item& crystal = *crystalFurnace.At(player, Product);
    // The crystal changes kind in place. A lost roll also writes a kind, the one its row names for
    // failure.
    crystal.ExcelId = uint32_t(won ? attempt.AfterSuccess : attempt.AfterFailure);
    // The flag is only added here; without Binds the OR with 0 leaves the crystal as it was.
    crystal.DealType |= attempt.Binds ? ZelkZtlCrystal::DealNoTrade : 0;
    Bag::Show(player, crystal);
    player.Send(UpResult(won ? CrystalMessages::UpOk : CrystalMessages::UpFail));
}

void OnUpgrade(Player& player, const HPackMessage&)
{
    const auto& rules = Smith::Rules<ZelkCrystalParams>(player);
    const ZelkSmeltRow* const row = rules.FindUpdate(KindAt(player, Product));
    if (!row || rules.LevelOf(KindAt(player, Product)) < ZelkZtlCrystal::LeastToUpgrade)
        return;
    // Picks which stones pay. A bound crystal uses StoneGroupEx if there are enough, else
    // StoneGroup; an unbound one prefers StoneGroup and falls back to StoneGroupEx, which then
    // binds it. With 2 of either needed and 2 plain and 5 Ex stones in the bag, an unbound crystal
    // takes the plain ones and a bound one the Ex. Raise counts the chosen kind again.
    const bool bound = crystalFurnace.At(player, Product)->DealType & ZelkZtlCrystal::DealNoTrade
                           ? Bag::Count(player.Who, uint32_t(row->StoneGroupEx)) >= row->StoneGroupExNum
                           : Bag::Count(player.Who, uint32_t(row->StoneGroup)) < row->StoneGroupNum;
    Raise(player, {bound ? row->StoneGroupEx : row->StoneGroup, bound ? row->StoneGroupExNum : row->StoneGroupNum, row->Cost(),
                   row->Rate, row->Product, row->FailItem, bound});
}

void OnInfuse(Player& player, const HPackMessage&)
{
    // A negative price in the row counts as free.
    if (const ZelkZhuLingRow* const row = Smith::Rules<ZelkCrystalParams>(player).FindZhuLing(KindAt(player, Product)))
        Raise(player, {row->ConsumeItem, row->ConsumeNum, std::max(0, row->Money), row->Rate, row->Succeed, row->Lost});
}

std::string CrystalState(Player& player)
{
    std::vector<std::string> cells;
    for (int32_t cell = 0; cell < crystalFurnace.Cells; cell++)
        cells.push_back(KindAt(player, cell) < 0 ? "-" : std::to_string(KindAt(player, cell)));
    return Zelk::Base::Format("60 [{0}], artış {1}", Zelk::Base::Join(cells, " "), Boosts(player.World).size());
}

void GiveCrystals(Player& player)
{
    Smith::Give(player, FirstCrystal, 6);
    // Ids rise by one with the level, so these are 423134 and 423137.
    for (const uint32_t level : {7u, 10u})
        Smith::Give(player, FirstCrystal + level - 1);
    Smith::Give(player, ZelkZtlCrystal::UpStone, 6);
    Smith::Give(player, ZelkZtlCrystal::ZlStone, 6);
}

void OpenCrystals(Player& player, Npc&)
{
    crystalFurnace.Open(player);
    Smith::GuideOnce(player, ZelkGuideKind::StoneCompose, {FirstCrystal});
}

const Smith::Craft crystalCraft({.Word = "cry", .Name = Smith::AskCrystals, .GiveSamples = GiveCrystals, .State = CrystalState});
// Compose returns its code and is answered here in each case. TellBoosts on entering shows a
// newcomer the boosts that already run.
const Area crystals("ForgeStones",
                    {.Requests = {{FmiCmd::FMI_CTOS_ER_COMPOSE_SMELT_STONE,
                                   [](Player& p, const HPackMessage& m) { p.Send(ComposeResult(Compose(p, m))); }},
                                  {FmiCmd::FMI_CTOS_ER_COMPOSE_UPLEVEL, OnUpgrade},
                                  {FmiCmd::FMI_CTOS_ER_JINGSHIZHUL, OnInfuse},
                                  {FmiCmd::FMI_CTOS_ER_STONE_BACK_BAG,
                                   [](Player& p, const HPackMessage&) { crystalFurnace.GiveBack(p); }}},
                     .Choices = {{Smith::Id, Smith::AskCrystals, OpenCrystals}, {Smith::Id, Smith::AskBoost, StartBoost}},
                     .Entered = TellBoosts});

}

}
