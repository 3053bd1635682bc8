#pragma once

#include "GameData/Maps/GameMap.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace TestData {

/// The other side of the map reader: writes a map file.
class MapFile {
public:
    /// A map of walkable land on one level.
    explicit MapFile(int32_t width = 16);

    uint32_t Version = 31;
    uint32_t NameTextId = 3, IntroTextId = 4;
    bool RideForbidden = true;
    uint32_t RadarMapId = 10;
    uint32_t MusicId = 501;
    int32_t BlockStride;
    std::vector<uint32_t> Cells;                                   // x + z * width
    std::vector<uint16_t> Altitude;                                // x + z * (width + 1)
    std::map<Zelk::GameData::Maps::MapPart, std::string> Parts;    // the others, as bytes

    uint32_t& Cell(int32_t x, int32_t z) { return Cells[size_t(x + z * BlockStride * 4)]; }
    uint16_t& Height(int32_t x, int32_t z) { return Altitude[size_t(x + z * (BlockStride * 4 + 1))]; }
    std::string Bytes() const;

    static constexpr uint32_t Land = 0x0F000002;    // every way of moving
    static constexpr uint32_t Water = 0x0F000001;
};

}
