/*
 * Works out what new goods cost, what a player is paid for his own item and what he pays to get it
 * back. The degree of crime picks a factor from one of two tables, and the share from Privileges
 * moves the first two prices in his favour; buying back looks at neither.
 */
#include "Server/Trade/Prices.h"

#include "Server/Combat/Fighting.h"
#include "Server/Trade/Privileges.h"

namespace Server {

namespace {

/// By degree of crime, none first.
constexpr float Asked[] = {1, 1.1f, 1.2f, 1.3f, 1.5f, 1.7f, 2, 2.5f, 3},
                Paid[] = {1, 0.9f, 0.8f, 0.7f, 0.6f, 0.5f, 0.4f, 0.3f, 0.2f};

/// Stars make equipment dearer.
float Worth(Player& player, const Item& item)
{
    const ItemKind kind = player.World.Rows.ItemOf(item.ExcelId);
    // A starred kind at level 0 or 1 counts once, at level 4 four times.
    return kind.Worth * float(item.Count) * (kind.StarsCount ? float(std::max<int32_t>(item.MatchingLevel, 1)) : 1);
}

}

int64_t Prices::Of(Player& player, uint32_t excelId, int32_t count)
{
    const float share = 1 - Privileges::ShareOffPurchases(player);
    // The price of one piece is cut to a whole number before it is multiplied: 15 with a card and
    // at degree 1 is 14.85, so three cost 42.
    return count * int64_t(float(player.World.Rows.ItemOf(excelId).Price) * share * Asked[Killing::DegreeOfCrime(player)]);
}

int64_t Prices::For(Player& player, const Item& item)
{
    const float share = 1 + Privileges::ShareOnSales(player);
    return int64_t(share * (Paid[Killing::DegreeOfCrime(player)] * std::max(std::trunc(Worth(player, item)), 1.0f)));
}

int64_t Prices::OfOwn(Player& player, const Item& sold) { return std::max<int64_t>(int64_t(Worth(player, sold) * 2), 1); }

}
