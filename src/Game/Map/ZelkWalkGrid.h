#pragma once

#include "Engine/Assets/Assets.h"
#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

#include <string>

namespace Zelk::Map {

/// Where one may go on a map: a byte of flags for each cell of one by one unit.
class ZelkWalkGrid : public Engine::Component {
public:
    enum Flag : uint8_t { Walk = 1, Ride = 2, Wheels = 4, Sail = 8, PlacePlayer = 16, IsPath = 32, WaterLayer = 64 };

    int32_t width = 0;                                      // cells along a side
    std::shared_ptr<Engine::Assets::ByteFile> walkBytes;    // the cells: x + z * width

    const std::string* Cells() const { return walkBytes ? &walkBytes->Bytes : nullptr; }
    uint8_t CellAt(int32_t x, int32_t z) const;    // 0 outside
    uint8_t CellAt(const Engine::Vec3& world) const;
    bool IsWalkable(const Engine::Vec3& world) const { return CellAt(world) & Walk; }

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("width", &ZelkWalkGrid::width);
        visit("walkBytes", &ZelkWalkGrid::walkBytes);
    }
};

}
