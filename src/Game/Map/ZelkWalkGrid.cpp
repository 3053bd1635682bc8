/*
 * Looks up the flag byte of a walk cell, by cell or by world position, and answers 0 where there
 * is none.
 */
#include "Game/Map/ZelkWalkGrid.h"

#include "GameData/Maps/MapSpace.h"

namespace Zelk::Map {

namespace MapSpace = GameData::Maps::MapSpace;

uint8_t ZelkWalkGrid::CellAt(int32_t x, int32_t z) const
{
    const std::string* cells = Cells();
    if (!cells || x < 0 || z < 0 || x >= width || z >= width)
        return 0;
    // Counted in 64 bits so that the product cannot overflow. With width 10, cell (3, 2) is byte
    // 23.
    const int64_t index = x + int64_t(z) * width;
    return index < int64_t(cells->size()) ? uint8_t((*cells)[size_t(index)]) : 0;    // a file may hold less than it should
}

uint8_t ZelkWalkGrid::CellAt(const Engine::Vec3& world) const
{
    return CellAt(MapSpace::ToCell(world.X), MapSpace::ToCell(world.Z));
}

}
