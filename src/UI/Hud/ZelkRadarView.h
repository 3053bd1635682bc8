#pragma once

#include <string_view>

namespace Zelk::UI {

/// The map around the player. Only what the world map takes from it stands here; the view is not built yet.
class ZelkRadarView {
public:
    static constexpr float DefaultCoverage = 2048;
    static float Coverage(std::string_view map);    // metres that its picture spans; -1: unknown
};

}
