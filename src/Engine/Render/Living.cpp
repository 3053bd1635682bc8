/*
 * Links living objects into a list in both directions, so that the destructor can unlink one
 * without a search. One mutex guards the links and the end of the list.
 */
#include "Engine/Render/Living.h"

#include <mutex>

namespace Zelk::Engine {

namespace {
std::mutex lock;    // assets are also made while they load in the background
Living* last = nullptr;
}

Living::Living()
{
    const std::lock_guard held(lock);
    _before = last;
    if (last)
        last->_after = this;
    last = this;
}

Living::~Living()
{
    const std::lock_guard held(lock);
    (_after ? _after->_before : last) = _before;
    if (_before)
        _before->_after = _after;
}

std::vector<const Living*> Living::Everything()
{
    const std::lock_guard held(lock);
    std::vector<const Living*> all;
    for (const Living* each = last; each; each = each->_before)
        all.push_back(each);
    // The walk starts at the newest, so it is turned round into the order of making.
    std::reverse(all.begin(), all.end());
    return all;
}

}
