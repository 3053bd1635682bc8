#include "Game/Settings/ZelkKeyRepeat.h"

#include <utility>

namespace Zelk::Settings {

bool ZelkKeyRepeat::Fire(bool held, double now)
{
    if (!std::exchange(_held, held) && held) {
        _next = now + Delay;
        return true;
    }
    if (!held || now < _next)
        return false;
    _next = (now - _next > Interval ? now : _next) + Interval;    // no run of repeats after a long frame
    return true;
}

}
