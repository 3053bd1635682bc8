/*
 * Sorts named turns by repeatedly taking one that waits for nobody still left. The result holds
 * positions in the given list, not names.
 */
#include "Engine/Core/InOrder.h"

#include <numeric>

namespace Zelk::Engine {

namespace {

void CheckNames(std::span<const Ordered> turns)
{
    for (const Ordered& turn : turns)
        for (const std::string_view other : {turn.Others.After, turn.Others.Before})
            if (!other.empty() && std::ranges::count(turns, other, &Ordered::Name) != 1)
                throw Base::MissingKey(Base::Format("\"{0}\" stands beside \"{1}\", which isn't there", turn.Name, other));
}

}

std::vector<size_t> InOrder(std::span<const Ordered> turns, bool isChain)
{
    CheckNames(turns);
    std::vector<size_t> order, left(turns.size());
    std::iota(left.begin(), left.end(), size_t(0));
    // Sorted by name once; erasing keeps that order, so the first that may come is also the first
    // by name.
    std::ranges::sort(left, {}, [&](size_t i) { return turns[i].Name; });
    while (!left.empty()) {
        // Given B, A after C, and C: B comes first, then C, then A, which gives 0, 2, 1. As a
        // chain this throws at once, since B and C could both begin.
        const auto mayCome = [&](size_t i) {
            return std::ranges::none_of(left, [&](size_t other) {
                return turns[i].Others.After == turns[other].Name || turns[other].Others.Before == turns[i].Name;
            });
        };
        const auto next = std::ranges::find_if(left, mayCome);
        if (next == left.end())
            throw Base::InvalidState(Base::Format("\"{0}\" waits for itself", turns[left.front()].Name));
        if (const auto another = std::find_if(next + 1, left.end(), mayCome); isChain && another != left.end())
            throw Base::InvalidState(
                Base::Format("\"{0}\" or \"{1}\": nobody says who is first", turns[*next].Name, turns[*another].Name));
        order.push_back(*next);
        left.erase(next);
    }
    return order;
}

}
