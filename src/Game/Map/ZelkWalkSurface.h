#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Zelk::Formats::IO {
class ByteReader;
}

namespace Zelk::Game {

/// What stands above a map's terrain and can be walked on: bridges, stairs. Each cell that it covers has patches, and each
/// patch heights in rows over the whole cell, which count within a box.
class ZelkWalkSurface {
public:
    static bool Disabled();                                                  // -zelkNoWalkSurface
    static std::shared_ptr<ZelkWalkSurface> Load(const std::string& map);    // null without a good file, or when disabled
    static std::shared_ptr<ZelkWalkSurface> LoadIgnoringSwitch(const std::string& map);
    static ZelkWalkSurface Parse(std::string map, std::string_view bytes);    // throws DataFormatError

    std::string Map;
    int32_t Version = 0;    // 2: one patch a cell; 3: any number
    size_t Count() const { return _cells.size(); }

    std::optional<float> TryHeight(float x, float z) const;       // the highest; none where no patch lies
    float PieceHeight(size_t patch, float fx, float fz) const;    // at a place within its cell

    struct Cell {
        int32_t X, Z;
        float H00, H10, H01, H11;    // at its corners, of the patch that reaches highest
        bool WalkTag;
    };
    std::vector<Cell> Cells() const;    // those with patches, in file order

private:
    struct CellPatches {
        uint32_t Key = 0;    // x + z * width
        uint32_t First = 0, Count = 0;
        bool WalkTag = false;
    };
    struct Patch {
        uint16_t MinX = 0, MinZ = 0, MaxX = 0, MaxZ = 0;    // in parts of a cell
        uint8_t Density = 1;                                // heights along a side, less one
        uint32_t FirstHeight = 0;
    };

    void ReadCells2(Formats::IO::ByteReader& in, int64_t count);
    void ReadCells3(Formats::IO::ByteReader& in, int64_t count);
    void AddCell(uint32_t word, uint32_t patches);
    void AddHeights(Formats::IO::ByteReader& in, Patch patch);

    int32_t _width = 0;    // cells along a side
    std::vector<CellPatches> _cells;
    std::unordered_map<uint32_t, uint32_t> _places;    // by key
    std::vector<Patch> _patches;
    std::vector<uint16_t> _heights;
};

}
