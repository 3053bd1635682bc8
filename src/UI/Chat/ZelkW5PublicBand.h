#pragma once

#include <string_view>

namespace Zelk::UI {

/// The band of announcements. Not built yet.
class ZelkW5PublicBand {
public:
    static bool TryRoute(std::string_view, std::string_view) { return false; }    // whether it takes a notice, with its key
};

}
