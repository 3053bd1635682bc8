#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {

/// What a step of the frame or a start hook follows, and what it has to come before, by their names.
struct Neighbours {
    std::string_view After = {}, Before = {};
};

struct Ordered {
    std::string_view Name;
    Neighbours Others;
};

/// Where in the list the first one stands, then the second, and so on. Whatever may come next comes by name; where `isChain`,
/// only one may, so that no order rests on how somebody is called. Throws MissingKey for a name that nobody has, and
/// InvalidState when the names contradict each other or leave open who is next.
std::vector<size_t> InOrder(std::span<const Ordered> turns, bool isChain);

}
