/*
 * Collects functions by wave and runs those of one wave in the order that InOrder makes of their
 * names and neighbours.
 */
#include "Engine/Core/StartHook.h"

namespace Zelk::Engine {

namespace {

struct Hook {
    Ordered Turn;
    void (*Run)();
};

std::vector<Hook>& HooksOf(Wave wave)
{
    static std::map<Wave, std::vector<Hook>> hooks;
    return hooks[wave];
}

}

StartHook::StartHook(const char* name, Wave wave, void (*run)(), Neighbours others)
{
    HooksOf(wave).push_back({{name, others}, run});
}

void StartHook::Run(Wave wave)
{
    // A copy: a hook made while these run cannot move the list under the loop.
    const std::vector<Hook> hooks = HooksOf(wave);
    std::vector<Ordered> turns;
    std::ranges::transform(hooks, std::back_inserter(turns), &Hook::Turn);
    for (const size_t next : InOrder(turns, /*isChain*/ false))
        Base::Guard::Run(hooks[next].Turn.Name, hooks[next].Run);
}

}
