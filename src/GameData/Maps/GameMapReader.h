#pragma once

#include "GameData/Maps/GameMap.h"

#include <cstdint>
#include <string_view>

namespace Zelk::GameData::Maps {

/// Reads the legacy map files: the client's (`.map`) and the server's (`.smp`). Throws DataFormatError for damaged ones.
class GameMapReader {
public:
    static constexpr uint32_t MaxVersion = 31;
    static constexpr int64_t TerrainInitSize = 272;

    static GameMap Read(std::string_view data, std::string_view name);
    static std::vector<MapLink> ReadLinkInfo(std::string_view part);
    static MapHeader ReadHeader(std::string_view data);    // the first 64 KiB of a file are enough
};

}
