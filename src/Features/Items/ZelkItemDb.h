#pragma once

#include "Engine/Core/Math.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {
struct Sprite;
}

namespace Zelk::Items {

struct ZelkItemDef {
    int32_t ShapeId = -1;
};

/// What the tables know of items and of those who wear them: not built yet.
class ZelkItemDb {
public:
    static std::string Name(int32_t excelId) { return "#" + std::to_string(excelId); }
    static std::shared_ptr<Engine::Sprite> Icon(int32_t, bool /*equipView*/ = false) { return nullptr; }
    static const ZelkItemDef* Get(uint32_t) { return nullptr; }
    static Engine::Color StarColor(int32_t) { return {}; }
    static const std::vector<std::string>* FigureDefaults(std::string_view) { return nullptr; }    // parts of a bare figure
};

}
