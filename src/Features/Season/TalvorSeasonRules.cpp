/*
 * Answers questions about a season card at a given moment: its phase, the state of a tier, what
 * can be claimed and how full the bars are. The functions keep no state and read only the card
 * they are given. Single tiers, lists and claimable counts all pass through StateOf, which weighs
 * the claimed masks, the tier reached and the phase, so they agree with each other. StateOf reads
 * the card unchecked, so its callers must test Known first.
 */
#include "Features/Season/TalvorSeasonRules.h"

#include "Features/Season/TalvorTaskRules.h"

namespace Zelk::Talvor::TalvorSeasonRules {

using Protocol::Game::TalvorCardEntry;
namespace State = Protocol::Game::TalvorSeasonState;

namespace {

const TalvorCardEntry* EntryAt(Card s, int32_t tier, uint8_t path)
{
    if (s)
        for (const TalvorCardEntry& entry : s->Rewards)
            if (entry.Tier == tier && entry.Path == path)
                return &entry;
    return nullptr;
}

int32_t CountOn(Card s, uint8_t path, std::optional<uint64_t> claimed = {})
{
    // Without a mask every entry of the path counts; with one, only tiers whose bit is set. Tiers
    // outside 1 to 64 have no bit and never count as claimed.
    const auto counts = [&](const TalvorCardEntry& entry) {
        return entry.Path == path && (!claimed || Bit(*claimed, entry.Tier));
    };
    return s ? int32_t(std::ranges::count_if(s->Rewards, counts)) : 0;
}

TalvorCardTierState StateOf(Card s, const TalvorCardEntry& entry, int64_t now, std::optional<bool> cardPlat)
{
    using enum TalvorCardTierState;
    const bool paid = entry.Path == TalvorCardPath::Plat;
    // Tested first, so a claimed tier stays Claimed even after the season is over.
    if (Bit(paid ? s->PlatClaimed : s->FreeClaimed, entry.Tier))
        return Claimed;
    // A tier not yet reached is Locked while the card can still change, and Expired once the phase
    // is Over.
    if (s->Tier < entry.Tier)
        return PhaseOf(s, now) == TalvorSeasonPhase::Over ? Expired : Locked;
    if (!CanClaimNow(s, now))
        return Expired;
    // The caller's cardPlat wins over the card's own flag when it has a value, even if that value
    // is false.
    return paid && !cardPlat.value_or(s->Plat) ? PlatLocked : Claimable;
}

}

TalvorSeasonPhase PhaseOf(Card s, int64_t now)
{
    using enum TalvorSeasonPhase;
    if (!Known(s))
        return s ? None : Unknown;
    switch (s->State) {
    case State::Waiting: return Waiting;
    case State::Open: return Open;
    case State::Closing: return Closing;
    // Any other state is split by the clock. With ClaimUntilUnix 1000, now 999 gives ClaimWindow
    // and 1000 gives Over; a limit of 0 never ends the window.
    default: return s->ClaimUntilUnix != 0 && now >= s->ClaimUntilUnix ? Over : ClaimWindow;
    }
}

int64_t Boundary(Card s)
{
    // Closing has no known end, so SecondsLeft gives 0 for it as well.
    if (!Known(s) || s->State == State::Closing)
        return 0;
    return s->State == State::Waiting ? s->StartUnix : s->State == State::Open ? s->EndUnix : s->ClaimUntilUnix;
}

int64_t SecondsLeft(Card s, int64_t now) { return TalvorTaskRules::Until(Boundary(s), now); }

bool CanClaimNow(Card s, int64_t now)
{
    return Known(s) && s->State != State::Waiting && PhaseOf(s, now) != TalvorSeasonPhase::Over;
}

TalvorCardTierState TierState(Card s, int32_t tier, int64_t now, uint8_t path, std::optional<bool> cardPlat)
{
    // Any path but Plat is read as Free here, whereas HasReward and IsShowcase match the path
    // exactly.
    const TalvorCardEntry* const entry = EntryAt(s, tier, path == TalvorCardPath::Plat ? path : uint8_t(TalvorCardPath::Free));
    return entry && Known(s) ? StateOf(s, *entry, now, cardPlat) : TalvorCardTierState::None;
}

std::vector<uint8_t> Claimable(Card s, int64_t now)
{
    std::vector<uint8_t> tiers;
    for (const Place& place : ClaimableAll(s, now, false, {}))
        tiers.push_back(place.Tier);
    return tiers;
}

std::vector<Place> ClaimableAll(Card s, int64_t now, bool plat, std::optional<bool> cardPlat)
{
    std::vector<Place> places;
    if (Known(s))
        for (const TalvorCardEntry& entry : s->Rewards)
            if ((entry.Path == TalvorCardPath::Free || (plat && entry.Path == TalvorCardPath::Plat))
                && StateOf(s, entry, now, cardPlat) == TalvorCardTierState::Claimable)
                places.push_back({entry.Path, entry.Tier});
    std::ranges::sort(places, {}, [](const Place& place) { return std::pair(place.Tier, place.Path); });
    return places;
}

int32_t CountClaimable(Card s, int64_t now, uint8_t path, std::optional<bool> cardPlat)
{
    const auto counts = [&](const TalvorCardEntry& entry) {
        // The tier comparison spares StateOf the unreached tiers, which could not be Claimable
        // anyway.
        return entry.Path == path && entry.Tier <= s->Tier && StateOf(s, entry, now, cardPlat) == TalvorCardTierState::Claimable;
    };
    return Known(s) ? int32_t(std::ranges::count_if(s->Rewards, counts)) : 0;
}

bool HasReward(Card s, int32_t tier, uint8_t path) { return EntryAt(s, tier, path); }

bool IsShowcase(Card s, int32_t tier, uint8_t path)
{
    const TalvorCardEntry* const entry = EntryAt(s, tier, path);
    return entry && entry->Showcase;
}

int32_t Reward(Card s) { return CountOn(s, TalvorCardPath::Free); }
int32_t RewardPlat(Card s) { return CountOn(s, TalvorCardPath::Plat); }
int32_t ClaimedCount(Card s) { return s ? CountOn(s, TalvorCardPath::Free, s->FreeClaimed) : 0; }
int32_t ClaimedPlat(Card s) { return s ? CountOn(s, TalvorCardPath::Plat, s->PlatClaimed) : 0; }

bool Full(Card s) { return s && s->Tiers != 0 && s->Tier >= s->Tiers; }

TierXp InTier(Card s)
{
    // A full card gives zeros too, which is why Fill asks Full separately.
    if (!s || s->XpPerTier == 0 || Full(s))
        return {};
    const uint32_t base = s->XpPerTier * s->Tier;
    // With 100 XP per tier, Tier 3 and Xp 350, base is 300 and the result is {50, 100}. The
    // comparison keeps the unsigned subtraction from wrapping when Xp lies below base.
    return {s->Xp > base ? std::min(s->XpPerTier, s->Xp - base) : 0, s->XpPerTier};
}

float Fill(Card s)
{
    const auto [inside, perTier] = InTier(s);
    return Full(s) ? 1 : perTier ? float(inside) / float(perTier) : 0;
}

float DayFill(Card s) { return s && s->DailyCap ? std::min(1.0f, float(s->TodayXp) / float(s->DailyCap)) : 0; }
bool CapReached(Card s) { return s && s->DailyCap != 0 && s->TodayXp >= s->DailyCap; }

int32_t Pages(const TalvorRankPage* page)
{
    // Rounds up: 41 rows make (41 + 19) / 20 = 3 pages. No rows still give one page, and more than
    // 100 rows stop at five.
    return page ? std::clamp((page->Total + RowsPerPage - 1) / RowsPerPage, 1, MaxPages) : 1;
}

}
