/*
 * Builds season cards for tests from a player's progress and the client's own reward table,
 * together with the masks that mark claimed tiers. Card copies the player's values, derives the
 * tier from the experience and adds the rewards of the paths asked for.
 */
#include "SelfTests/Season/SeasonCards.h"

#include "Features/Season/TalvorSeasonData.h"

#include <algorithm>

namespace Zelk::SelfTests::SeasonCards {

using namespace Protocol::Game;

uint64_t Tiers(std::initializer_list<int> tiers)
{
    // Tier 1 is bit 0, so {1, 3} gives 5. A tier must lie between 1 and 64, or the shift is
    // undefined.
    uint64_t mask = 0;
    for (const int tier : tiers)
        mask |= uint64_t(1) << (tier - 1);
    return mask;
}

uint64_t Tiers(int first, int last)
{
    uint64_t mask = 0;
    for (int tier = first; tier <= last; tier++)
        mask |= Tiers({tier});
    return mask;
}

TalvorSeasonInfo Card(const Player& player, bool withPass)
{
    constexpr uint8_t tiers = 50;
    constexpr uint32_t xpPerTier = 1000;
    TalvorSeasonInfo card;
    card.SeasonId = Season;
    card.State = TalvorSeasonState::Open;
    card.Test = true;
    card.StartUnix = Start;
    card.EndUnix = End;
    card.Tiers = tiers;
    card.XpPerTier = xpPerTier;
    card.Xp = player.Xp;
    card.TodayXp = player.TodayXp;
    card.DailyCap = 4000;
    // 12500 points make tier 12. The cap comes before the narrowing, so that a large total can't
    // wrap in the byte.
    card.Tier = uint8_t(std::min<uint32_t>(tiers, player.Xp / xpPerTier));
    card.FreeClaimed = player.FreeClaimed;
    card.PlatClaimed = player.PlatClaimed;
    card.Plat = player.Plat;
    for (const Talvor::TalvorCardRewardDef& reward : Talvor::TalvorSeasonData::File().card.rewards) {
        const uint8_t path = reward.path == "plat" ? TalvorCardPath::Plat : TalvorCardPath::Free;
        if (withPass || path == TalvorCardPath::Free)
            card.Rewards.push_back({.Tier = uint8_t(reward.tier), .Path = path, .Showcase = reward.showcase});
    }
    // Stable, so that rewards of the same tier keep the table's order.
    std::ranges::stable_sort(card.Rewards, {}, &TalvorCardEntry::Tier);
    return card;
}

}
