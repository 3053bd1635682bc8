#pragma once

#include "Base/Event.h"
#include "Server/Core/Player.h"

namespace Zelk::Ztl {
enum class ZelkGuideKind : int32_t;
}

/// The smith of the village, and what all crafts share: things to try them with, dice, and paying.
namespace Server::Smith {

constexpr uint32_t Id = 30424;
enum Text : uint32_t {
    AskSamples = 50'017'001,
    WhichSamples,
    AskRefine,
    AskCompound,
    AskDecompose,
    AskCards,
    AskCrystals,
    AskBoost,
    AskIdentify,
    AskForge,
    WhichWork,
};

/// Each craft registers itself from its own source:
///
///     const Smith::Craft gems({.Word = "gem", .Name = AskGems, .GiveSamples = GiveStones, .State = TellCells});
///
/// Its NPC then offers things to try it with, and ".ztl gem" answers "gem: " and its state.
struct Craft {
    struct Rows {
        std::string_view Word;
        uint32_t Name = 0;    // a text
        uint32_t NpcId = Id;
        void (*GiveSamples)(Player&) = nullptr;
        std::string (*State)(Player&) = nullptr;
        void (*Prepare)(Item&) = nullptr;    // what a new item needs for this craft
    };
    explicit Craft(const Rows& rows);
};

void GiveSamples(Player& player, std::string_view word);         // of that craft
void TellIfFull(const Player& player);                           // and some of the things to try may be missing
void Lend(Player& player);                                       // money for a few tries
bool Give(Player& player, uint32_t kind, int32_t count = 1);     // prepared for all crafts; false without room
void Refine(const Player& player, Item& item, int32_t level);    // sets its level and its values
void DescribeCard(Item& item);    // what it gives, and where it goes; other things stay as they are

/// Somebody's work has succeeded; with the text that names the craft.
Zelk::Base::Event<Player&, uint32_t>& Works();

/// What each star of a relic takes and adds, as the client is told.
const std::vector<std::array<int32_t, 8>>& RelicStars();

/// Starts the client's guide through a craft, once for a character, if he carries the first of the kinds.
void GuideOnce(Player& player, Zelk::Ztl::ZelkGuideKind guide, const std::vector<uint32_t>& kinds);

/// The client's own tables of a craft, read once for a world.
template <typename Params>
const Params& Rules(const Player& player)
{
    auto& rules = player.World.More.Get<std::shared_ptr<Params>>();
    if (!rules)
        rules = std::make_shared<Params>(Params::Load(player.World.Rows.Root.string()));
    return *rules;
}

/// A die of 1 to 100 that a game master can fix for himself: ".ztl roll 1", ".ztl roll off". The answer names it.
///
///     const Smith::Dice dice("sroll", "玄晶 zarı");
class Dice {
public:
    Dice(std::string_view word, std::string_view name, int32_t step = 1);

    const std::string_view Word, Name;
    const int32_t Step;    // percent for each 1 that a game master names

    int32_t Roll(Player& player) const;
    bool Wins(Player& player, float percent) const { return float(Roll(player)) <= percent; }
};

void Fix(Player& player, std::string_view word, std::optional<int32_t> roll);    // none: it rolls freely again

}
