#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {
struct Sprite;
}

namespace Zelk::Items {

/// What the tables know of items and of those who wear them: not built yet.
class ZelkItemDb {
public:
    static std::string Name(int32_t excelId) { return "#" + std::to_string(excelId); }
    static std::shared_ptr<Engine::Sprite> Icon(int32_t) { return nullptr; }
    static const std::vector<std::string>* FigureDefaults(std::string_view) { return nullptr; }    // parts of a bare figure
};

}
