/*
 * Runs two crafting counters for one NPC, both reading the recipe tables held in Recipes. A fixed
 * recipe arrives as product, table row and count, and works whenever its checks pass. A profession
 * product also needs a learnt type, enough level and a waiting time, and a dice roll then decides
 * it. Both paths test with Has and Bag::CanSpend before they take anything through Spend. Whether
 * the recipe panel is open is kept in player.More, while the profession lives in player.Who.More,
 * from where Describe copies it into the spawn data.
 */
#include "Features/Forge/ZelkNpcCompound.h"
#include "Features/Forge/ZelkPharmacy.h"
#include "GameData/Items/MaterialComposeTable.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Protocol/Game/World/PropBlock.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Spoken.h"
#include "Server/Forge/Crafts.h"
#include "Server/Forge/Smith.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Prizes.h"

/// An NPC's fixed recipes, and the production profession that she teaches.
namespace Server {

using namespace Zelk::Protocol::Game;
using Compound = Zelk::Craft::ZelkNpcCompound;
using Zelk::Craft::ZelkPharmacy;
using Zelk::GameData::Items::ComposeMaterial;
using Zelk::GameData::Items::MaterialComposeTable;
namespace Production = Zelk::GameData::Items::MaterialCompose;

namespace {

constexpr uint32_t Sage = 424865, Thyme = 424866, RawOre = 424867, Jade = 424870, Wire = 424871, Chisel = 424872;
// The panel is told these groups and Make accepts rows of the same ones, so a group added here
// becomes both visible and craftable.
constexpr std::array<uint32_t, Compound::Groups> Offered = {135, 127, 128, 131, Compound::NoId};
constexpr uint16_t ProfessionPanel = 44;
constexpr int32_t LearnedFromLevel = 10, PiecesForALevel = 5;

const Smith::Dice craftDice("proll", "üretim zarı");

// Rules object that both crafts fetch through Smith::Rules. The profession table has no default
// here, hence the empty recipe list it starts from.
struct Recipes {
    Compound::Table Fixed;
    MaterialComposeTable Professions{std::vector<Zelk::Craft::Recipe>()};

    static Recipes Load(const std::string& root)
    {
        // Without a root there is nothing to read, and the member defaults stand in for the
        // tables.
        if (root.empty())
            return {};
        const std::filesystem::path tables = std::filesystem::path(root) / "erdata/Data";
        return {Compound::Read(Zelk::GameData::Tables::ExcelBinTable::Load(tables / "NpcCompondItemsTable.bin")),
                MaterialComposeTable::LoadFromDir(tables)};
    }
};

// An empty list counts as satisfied, so a recipe without materials passes.
bool Has(const Player& player, const std::vector<ComposeMaterial>& needed)
{
    return std::ranges::all_of(needed,
                               [&](const auto& each) { return Bag::Count(player.Who, uint32_t(each.ExcelId)) >= each.Count; });
}

// Takes without testing. Callers must have passed Has and Bag::CanSpend with the same amounts
// first.
void Spend(Player& player, const std::vector<ComposeMaterial>& needed, int64_t copper)
{
    for (const auto& [id, count] : needed)
        Bag::Take(player, uint32_t(id), count);
    Bag::Spend(player, copper);
}

// ---- fixed recipes

struct Counter {
    // Set by ShowRecipes and cleared by a request that is not a Make. While it is false, Make
    // refuses.
    bool Open = false;
};

void ShowRecipes(Player& player, Npc&)
{
    Talks::End(player);
    player.More.Get<Counter>().Open = true;
    // std::apply spreads the array into separate arguments, so Pack writes the group ids one after
    // another.
    player.Send({FmiCmd::FMI_STOC_NPC_COMMONCOMPOUD_BEGINE, 0, NoPara, NoPara,
                 std::apply([](auto... groups) { return ArchiveExtensions::Pack(groups...); }, Offered)});
}

// Returns false before anything is taken. The row picks the recipe, and the product named beside
// it must agree with that row.
bool Make(Player& player, uint32_t product, uint32_t row, int32_t count)
{
    const Compound::Table& table = Smith::Rules<Recipes>(player).Fixed;
    // The order matters: the row is held against the table size before table[row] is read, and the
    // count is bounded before amounts and price are multiplied by it.
    if (!player.More.Get<Counter>().Open || player.Dead || count < 1 || count > Compound::MaxCount || row >= table.size()
        || !std::ranges::count(Offered, table[row].GroupId) || table[row].Recipe.ProductId != product)
        return false;
    const Compound::Item& recipe = table[row].Recipe;
    std::vector<ComposeMaterial> needed;
    // Unused slots hold NoId and are skipped. A slot asking for 3 pieces needs 12 when the count
    // is 4.
    for (size_t i = 0; i < Compound::Stuffs; i++)
        if (recipe.StuffIds[i] != Compound::NoId)
            needed.push_back({int32_t(recipe.StuffIds[i]), recipe.StuffCounts[i] * count});
    if (!Has(player, needed) || !Bag::CanSpend(player, recipe.Price(count)))
        return false;
    Spend(player, needed, recipe.Price(count));
    Prizes::Give(player, product, count);
    return true;
}

// Anything but Make closes the counter and gets no reply. A Make is answered either way, with the
// product id split into two halves.
void OnCompound(Player& player, const HPackMessage& request)
{
    if (request.Para1 != Compound::Make) {
        player.More.Get<Counter>().Open = false;
        return;
    }
    ArchiveReader data(request.Data);
    // Separate declarators keep the reading order: product first, then row.
    const uint32_t product = data.U32(), row = data.U32();
    const bool made = Make(player, product, row, request.Para2);
    player.Send({FmiCmd::FMI_STOC_NPC_COMMONCOMPOUD_DEAL, made ? Compound::Made : Compound::Failed, FeatureWire::Low(product),
                 FeatureWire::High(product)});
}

// ---- the profession

struct Profession {
    uint8_t Type = Production::ProNone;
    // Counts successful rolls; failed ones add nothing.
    int32_t Pieces = 0;
    // Time of the last paid roll, won or lost. Empty until then, so the first craft has no wait.
    std::optional<int64_t> LastAt = {};

    // Level 0 means no profession. Otherwise 0 to 4 pieces give level 1, 5 give level 2 and 12
    // give level 3.
    int32_t Level() const { return Type == Production::ProNone ? 0 : 1 + Pieces / PiecesForALevel; }
};

Profession& ProfessionOf(const Player& player) { return player.Who.More.Get<Profession>(); }

// Called after learning and after each paid roll, so the client's level follows Pieces.
void TellProfession(Player& player)
{
    PropBlock block{player.ActorId(), player.Crid, player.SceneId().Raw};
    const Profession& own = ProfessionOf(player);
    player.Send(CombatMessages::UpdateObj({block.Add(ZelkPharmacy::NuplComposeSkillInfo, own.Type, own.Level())}));
}

// The choice is final: once a type is set, another request gets ProTaken, even for the same type.
ZelkPharmacy::ProSelCode Learn(Player& player, uint16_t type)
{
    if (ProfessionOf(player).Type != Production::ProNone)
        return ZelkPharmacy::ProTaken;
    // The bound is tested on the full 16 bits, before the cast to uint8_t below could cut a large
    // value down to a valid one.
    if (type >= Production::ProCount || player.Who.Level < LearnedFromLevel)
        return ZelkPharmacy::ProRefused;
    ProfessionOf(player).Type = uint8_t(type);
    TellProfession(player);
    return ZelkPharmacy::ProLearned;
}

// Empty means success. The checks run in a fixed order and the first that fails picks the error
// code.
std::optional<ZelkPharmacy::Error> Produce(Player& player, int32_t type, int32_t product)
{
    using enum ZelkPharmacy::Error;
    const MaterialComposeTable& table = Smith::Rules<Recipes>(player).Professions;
    const Zelk::Craft::Recipe* const recipe = table.Find(type, product);
    Profession& own = ProfessionOf(player);
    // Has to come before the recipe is dereferenced. It also tells an unknown type from an unknown
    // product of a known type.
    if (!recipe)
        return table.HasType(type) ? ErrProductUnfind : ErrTypeUnfind;
    if (!Production::ProMatches(own.Type, type))
        return ErrPro;
    if (player.Who.Level < recipe->PlayerLevelRequire || own.Level() < recipe->SkillLevelRequire)
        return ErrLevel;
    // Now counts milliseconds and TooSoon gets seconds, so 2500 passes as 2.5.
    if (own.LastAt && Production::TooSoon(float(player.World.Now - *own.LastAt) / 1000, 0, recipe->ComposeTime))
        return ErrTime;
    // The tool must be in the bag, but it is not part of what Spend takes below, so it survives
    // the craft.
    if (!Has(player, recipe->Needed()) || (recipe->ToolId > 0 && !Has(player, {{recipe->ToolId, 1}})))
        return ErrStuff;
    if (player.Dead)
        return ErrNormal;
    if (!Bag::CanSpend(player, recipe->MoneyRequire)) {
        player.Call(Spoken("Paran yetmiyor.", "You don't have enough money."));
        return ErrNormal;
    }
    // One roll decides both whether it works and whether the side product comes of it. A failure costs the materials too.
    const int32_t roll = craftDice.Roll(player);
    // With a Product1Rate of 80, a roll of 80 works and 81 fails.
    const bool works = roll <= recipe->Product1Rate;
    // The product is handed over before Spend, so a full bag leaves materials, money and waiting
    // time as they were. A lost roll skips the giving and goes on to pay.
    if (works && !Smith::Give(player, uint32_t(Production::RollProduct(*recipe, roll)))) {
        Bag::SayFull(player);
        return ErrNormal;    // it has cost nothing
    }
    Spend(player, recipe->Needed(), recipe->MoneyRequire);
    own.LastAt = player.World.Now;
    // The bool adds 1 for a success and 0 for a failure.
    own.Pieces += works;
    TellProfession(player);
    return works ? std::nullopt : std::optional(ErrNormal);
}

void OnProduce(Player& player, const HPackMessage& request)
{
    // The product id comes in two 16-bit halves, low one first: Para2 = 1 and Para3 = 2 make
    // 131073.
    const auto error = Produce(player, request.Para1, int32_t(request.Para2 | uint32_t(request.Para3) << 16));
    player.Send({FmiCmd::FMI_STOC_MATERIAL_COMPOSE_RETURN, uint16_t(!error), error ? uint16_t(*error) : uint16_t(0), NoPara});
}

void OnLearn(Player& player, const HPackMessage& request)
{
    player.Send({FmiCmd::FMI_STOC_SEL_MATERIAL_COMPOSE_PRO_TYPE_RETURN, Learn(player, request.Para1), NoPara, NoPara});
}

void OfferProfessions(Player& player, Npc&)
{
    Talks::End(player);
    player.Send(FeatureWire::OpenPanel(ProfessionPanel, 0));
}

void Describe(const Player& player, PlayerSpawn& spawn)
{
    spawn.ComposeProType = ProfessionOf(player).Type;
    spawn.ComposeLevel = ProfessionOf(player).Level();
}

void GiveHerbs(Player& player)
{
    for (const uint32_t herb : {Sage, Thyme})
        Smith::Give(player, herb, 10);
}

void GiveStones(Player& player)
{
    for (const uint32_t material : {Jade, Wire, RawOre})
        Smith::Give(player, material, 10);
    Smith::Give(player, Chisel);
}

const Smith::Craft fixed({.Word = "recipes", .Name = Crafts::AskRecipes, .NpcId = Crafts::Craftswoman, .GiveSamples = GiveHerbs});
const Smith::Craft
    own({.Word = "produce", .Name = Crafts::AskProfession, .NpcId = Crafts::Craftswoman, .GiveSamples = GiveStones});
const Area craftswoman("Craftswoman", {.Requests = {{FmiCmd::FMI_CTOS_ER_COMMON_COMPOUD, OnCompound},
                                                    {ZelkPharmacy::CmdCompose, OnProduce},
                                                    {ZelkPharmacy::CmdSelectPro, OnLearn}},
                                       .Choices = {{Crafts::Craftswoman, Crafts::AskRecipes, ShowRecipes},
                                                   {Crafts::Craftswoman, Crafts::AskProfession, OfferProfessions}},
                                       .Describe = Describe});

}

}
