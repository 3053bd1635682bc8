#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

namespace Zelk::Game {

/// The closed edges of a map: between cells that one may both walk on, but not from one to the other.
class ZelkWalkLayer {
public:
    struct Edge {
        int32_t X, Z, NextX, NextZ;
        bool operator==(const Edge&) const = default;
    };

    static std::shared_ptr<ZelkWalkLayer> Load(const std::string& map);     // null without a good file
    static ZelkWalkLayer Parse(std::string map, std::string_view bytes);    // throws DataFormatError

    std::string Map;
    int32_t Width = 0;    // cells along a side

    bool Open(int32_t x, int32_t z, int32_t nx, int32_t nz) const;    // also true for cells that share no edge
    size_t Count() const { return _closed.size(); }
    std::vector<Edge> Edges() const;    // in no order

private:
    std::unordered_set<uint32_t> _closed;    // (x + z * width) * 2, and 1 for the edge towards z
};

}
