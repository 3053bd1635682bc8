/*
 * Keeps the registries of crafts and dice, and builds the NPC menus, the sample gifts and the
 * ".ztl" command from them. Craft and Dice objects enter themselves by word as they are
 * constructed, and greetings and commands look them up later. Choosing samples runs the craft's
 * own function, then lends money and warns of a full bag. New unstackable items pass through every
 * craft's Prepare hook, and a die looks for a roll fixed for the player before it rolls freely.
 */
#include "Server/Forge/Smith.h"

#include "Base/Format.h"
#include "Features/Forge/ZelkZtlParams.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Core/SpecialFlags.h"
#include "Server/Core/Spoken.h"
#include "Server/Core/TextIds.h"
#include "Server/Forge/Stargazer.h"
#include "Server/Items/Bag.h"

namespace Server::Smith {

using Zelk::Base::Format;

namespace {

constexpr uint64_t MayUseTheForge = 0x3F;    // a bit for each page
constexpr int64_t SampleMoney = 500'000;     // copper that comes with things to try

// A static inside a function is built on first use. Craft objects in other sources register during
// static initialisation, whose order between sources isn't fixed, so a plain global might not
// exist yet. The keys are views, so the words must outlive the map, as literals do.
std::map<std::string_view, Craft::Rows>& Crafts()
{
    static std::map<std::string_view, Craft::Rows> all;
    return all;
}

std::map<std::string_view, const Dice*>& AllDice()
{
    static std::map<std::string_view, const Dice*> all;
    return all;
}

struct FixedRolls {
    // The transparent comparison lets Roll search with a string_view without building a string.
    std::map<std::string, int32_t, std::less<>> ByWord;
};

/// Puts an answer first that leads to a page of its own.
void Offer(TalkPage& page, uint32_t answer, TalkPage next, bool leavesFirst = false)
{
    // Without this, the player could choose an answer that leads to an empty page.
    if (next.Options.empty())
        return;
    // Copies the last option of the page, so the page must have at least one; OnGreeted returns
    // early on an empty one.
    next.Options.insert(leavesFirst ? next.Options.begin() : next.Options.end(), page.Options.back());    // the farewell
    // The next page is captured by value because it is shown long after this call has ended.
    // Inserting at the front means the last offer made stands first: work at the forge above
    // samples.
    page.Options.insert(page.Options.begin(), {{answer}, [next](Player& player, Npc& npc) { Talks::Show(player, npc, next); }});
}

void OnGreeted(Player&, Npc& npc, TalkPage& page)
{
    if (page.TextId != TextIds::Greeting || page.Options.empty())
        return;
    TalkPage works{WhichWork};    // too many for his first page
    const auto atTheForge = [](const TalkPage::Option& option) {
        // Relies on the order of the Text enum, where AskRefine to AskIdentify are consecutive. A
        // new forge text has to go between them to be moved to the second page.
        return option.Text.TextId >= AskRefine && option.Text.TextId <= AskIdentify;
    };
    std::ranges::copy_if(page.Options, std::back_inserter(works.Options), atTheForge);
    std::erase_if(page.Options, atTheForge);

    TalkPage samples{npc.What.ExcelId == Stargazer::Id ? Stargazer::WhichSamples : WhichSamples};
    for (const auto& [word, craft] : Crafts())
        if (craft.NpcId == npc.What.ExcelId && craft.GiveSamples)
            samples.Options.push_back({{craft.Name}, [word](Player& player, Npc&) {
                                           Talks::End(player);
                                           GiveSamples(player, word);
                                           TellIfFull(player);
                                       }});
    // With the stargazer's things comes a level: clicks at one place must not ask for them.
    Offer(page, AskSamples, samples, /*leavesFirst*/ npc.What.ExcelId == Stargazer::Id);
    Offer(page, AskForge, works);
}

// Words are tried in a fixed order: "give", then dice, then crafts that have a State. A craft
// sharing its word with a die would never be reached, and anything unknown gets the list of words.
void OnCommand(Player& player, const GmWords& words)
{
    const std::string word = words.Text(0);
    if (word == "give") {
        const int32_t id = words.Int(1), count = words.Int(2, 1);
        const bool given = id > 0 && Give(player, uint32_t(id), count);
        return player.Tell(Format("ztl: {0} ×{1} {2}", id, count, given ? "verildi" : "için yer yok"));
    }
    if (const auto dice = AllDice().find(word); dice != AllDice().end()) {
        // A missing number reads as -1, and any negative roll sets the die free again.
        const int32_t roll = words.Int(1, -1);
        Fix(player, word, roll < 0 ? std::nullopt : std::optional(roll));
        return player.Tell(Format("ztl: {0} {1}", dice->second->Name, roll < 0 ? "serbest" : std::to_string(roll)));
    }
    if (const auto craft = Crafts().find(word); craft != Crafts().end() && craft->second.State)
        return player.Tell(Format("{0}: {1}", word, craft->second.State(player)));
    std::string known = "ztl: give";
    for (const auto& [each, _] : AllDice())
        known += Format(", {0} N|off", each);
    for (const auto& [each, craft] : Crafts())
        known += craft.State ? Format(", {0}", each) : "";
    player.Tell(known);
}

const Area smith("Smith", {.GmCommands = {{".ztl", OnCommand}}, .Greeted = OnGreeted, .Entered = [](Player& player) {
                               player.Who.More.Get<SpecialFlags>().Bits |= MayUseTheForge;
                           }});

}

Craft::Craft(const Rows& rows) { Crafts()[rows.Word] = rows; }

void GiveSamples(Player& player, std::string_view word)
{
    // at() throws for an unregistered word, and the function pointer is called unchecked. The menu
    // only offers crafts that have one.
    Crafts().at(word).GiveSamples(player);
    Lend(player);
}

void TellIfFull(const Player& player)
{
    if (Bag::In(player.Who, Zelk::Protocol::Game::UiPanel::Item1).size() >= Bag::OpenCells)
        player.Call(Spoken("Çantan doldu: bir şey eksikse yer açıp yine iste.",
                           "Your bag is full: if something is missing, make room and ask again."));
}

void Lend(Player& player)
{
    // Gives the full amount, not the difference: somebody with 400,000 ends up with 900,000, while
    // somebody with 500,000 gets nothing.
    if (!Bag::CanSpend(player, SampleMoney))
        Bag::Pay(player, SampleMoney);
}

bool Give(Player& player, uint32_t kind, int32_t count)
{
    // Stackable kinds skip the Prepare hooks; only single items are prepared, once, and then added
    // copy by copy.
    if (player.World.Rows.ItemOf(kind).MaxStack > 1)
        return Bag::GiveAll(player, kind, count);
    Item item = Bag::New(player.World.Rows, kind);
    for (const auto& [_, craft] : Crafts())
        if (craft.Prepare)
            craft.Prepare(item);
    // Stops at the first copy that finds no room, and those already added stay. A count of 0
    // returns true, a negative one false.
    while (count > 0 && Bag::Add(player, item))
        count--;
    return count == 0;
}

/// Each level gives more than the one below: by the formula alone, small values would fall from the fifth to the sixth.
void Refine(const Player& player, Item& item, int32_t level)
{
    const auto& rules = Rules<Zelk::Ztl::ZelkZtlParams>(player);
    size_t slot = 0;
    for (const auto& [effect, value] : player.World.Rows.ItemOf(item.ExcelId).Effects) {
        const bool isFactor = rules.IsMultiEffect(effect);
        float& now = item.EffectValue[slot++] = value;
        // The formula gets the table's value at each step, so refining again doesn't build on an
        // earlier refinement. If a plain value stands at 7 and the formula again gives 7, it
        // becomes 8; a factor is only kept from falling.
        for (int32_t step = 1; step <= level; step++)
            now = std::max(now + (isFactor ? 0.0f : 1.0f), rules.RefineValue(value, isFactor, step));
    }
    item.LevelupItemLevel = level;
}

Zelk::Base::Event<Player&, uint32_t>& Works()
{
    static Zelk::Base::Event<Player&, uint32_t> works;
    return works;
}

void GuideOnce(Player& player, Zelk::Ztl::ZelkGuideKind guide, const std::vector<uint32_t>& kinds)
{
    auto& seen = player.Who.More.Get<std::set<Zelk::Ztl::ZelkGuideKind>>();
    // The order matters: the guide is marked as seen only once the item is there, so an early call
    // doesn't use it up. The list of kinds must not be empty.
    if (Bag::Count(player.Who, kinds.front()) > 0 && seen.insert(guide).second)
        player.Send(Zelk::Protocol::Game::EquipStoveMessages::FirstOperation(uint16_t(guide), kinds));
}

Dice::Dice(std::string_view word, std::string_view name, int32_t step) : Word(word), Name(name), Step(step)
{
    // Registers its own address, so a die must live as long as commands can look it up.
    AllDice()[word] = this;
}

int32_t Dice::Roll(Player& player) const
{
    const auto& fixed = player.More.Get<FixedRolls>().ByWord;
    const auto roll = fixed.find(Word);
    // A fixed roll is capped at 100 before it is multiplied: 250 with a step of 1 gives 100, and
    // 60 with a step of 2 gives 120, which loses even at 100 percent.
    return roll == fixed.end() ? player.World.Dice.Range(1, 101) : std::min(roll->second, 100) * Step;
}

void Fix(Player& player, std::string_view word, std::optional<int32_t> roll)
{
    auto& fixed = player.More.Get<FixedRolls>().ByWord;
    if (roll)
        fixed[std::string(word)] = *roll;
    else
        fixed.erase(std::string(word));
}

}
