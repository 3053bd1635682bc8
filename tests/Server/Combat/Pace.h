#pragma once

#include <algorithm>
#include <cstdint>

namespace Server {

/// Whether something comes more often than it may. What has been held up on the way may come a little at once.
class Pace {
public:
    bool Allows(int64_t now, int64_t everyMs)
    {
        constexpr double AtOnce = 3;
        _credit = std::min(AtOnce, _credit + double(now - _last) / double(everyMs));
        _last = now;
        if (_credit < 1)
            return false;
        _credit -= 1;
        return true;
    }

private:
    double _credit = 0;
    int64_t _last = INT64_MIN / 2;
};

}
