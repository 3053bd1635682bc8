#pragma once

#include <algorithm>

namespace Zelk::Base {

/// The first row whose member equals the key; null when there is none.
///
///     const Offer* offer = FindBy(shop.Offers, &Offer::Id, id);
template <typename Rows, typename Member, typename Key>
auto* FindBy(Rows& rows, Member member, const Key& key)
{
    const auto found = std::ranges::find(rows, key, member);
    return found == std::ranges::end(rows) ? nullptr : &*found;
}

}
