#pragma once

#include "Base/Event.h"

#include <vector>

namespace Zelk::UI {

/// Several subscriptions as one list, as a ZelkW5Follower takes them. They can't be copied, so braces won't do.
template <typename... Each>
std::vector<Base::Subscription> AllOf(Each... each)
{
    std::vector<Base::Subscription> all;
    (all.push_back(std::move(each)), ...);
    return all;
}

}
