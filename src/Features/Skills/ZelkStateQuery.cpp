/*
 * Sends queries for units' states and remembers when each unit was last asked, to hold back
 * repeats that come within a second. The target and team methods all go through Query, so they
 * share that limit.
 */
#include "Features/Skills/ZelkStateQuery.h"

namespace Zelk::Skills {

bool ZelkStateQuery::Query(uint32_t crid)
{
    constexpr uint32_t nobody = 0xFFFFFFFF;
    constexpr float pause = 1;
    constexpr size_t mostRemembered = 2000;
    const double now = Link.Now();
    const auto before = _asked.find(crid);
    if (crid == nobody || (before != _asked.end() && now - before->second <= pause))
        return false;
    if (before == _asked.end() && _asked.size() > mostRemembered)
        _asked.clear();
    _asked[crid] = now;
    Link.Raw(Protocol::Game::FmiCmd::FMI_CTOS_ER_QUERY_PERSONSTATE, uint16_t(crid), uint16_t(crid >> 16), None, {},
             Base::Format("durum sorgusu CRID {0}", crid));
    Sent++;
    return true;
}

void ZelkStateQuery::TargetChanged(uint32_t crid, bool funcNpc)
{
    if (!funcNpc)
        Query(crid);
}

void ZelkStateQuery::TeamSlots(const std::vector<uint32_t>& crids)
{
    // Asks only for those who weren't in the previous list, which is why _slots is replaced after
    // the loop.
    for (const uint32_t crid : crids)
        if (!_slots.contains(crid))
            Query(crid);
    _slots = {crids.begin(), crids.end()};
}

void ZelkStateQuery::RequerySlots()
{
    for (const uint32_t crid : std::set(_slots))
        Query(crid);
}

}
