#pragma once

#include "Features/Items/ZelkItemDb.h"

namespace Zelk::Items {

/// One thing that somebody has. Only what a slot shows stands here; the rest is not built yet.
class ZelkItem {
public:
    int32_t ExcelId = 0;    // its kind
    int32_t Count = 1;
    int32_t X = 0, Y = 0, Wear = 0;

    std::string Name() const { return ZelkItemDb::Name(ExcelId); }
    std::shared_ptr<Engine::Sprite> Icon() const { return ZelkItemDb::Icon(ExcelId); }
};

}
