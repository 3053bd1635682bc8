#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Items {

/// What the tables know of items and of those who wear them: not built yet.
class ZelkItemDb {
public:
    static const std::vector<std::string>* FigureDefaults(std::string_view) { return nullptr; }    // parts of a bare figure
};

}
