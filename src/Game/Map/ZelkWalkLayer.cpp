/*
 * Reads a map's closed edges into a set of packed numbers and answers whether a step crosses one.
 * Parse fills the set, Open packs a step the same way to look it up, and Edges unpacks the numbers
 * again.
 */
#include "Game/Map/ZelkWalkLayer.h"

#include "Base/Bytes.h"
#include "Game/Map/MapFile.h"

namespace Zelk::Game {

namespace {

constexpr std::string_view Magic = "PWL1";
constexpr size_t HeaderSize = 12;

}

std::shared_ptr<ZelkWalkLayer> ZelkWalkLayer::Load(const std::string& map)
{
    return LoadMapFile<ZelkWalkLayer>("WalkLayer", map, "katman tablosu");
}

ZelkWalkLayer ZelkWalkLayer::Parse(std::string map, std::string_view bytes)
{
    if (bytes.size() < HeaderSize || !bytes.starts_with(Magic))
        throw Base::DataFormatError("PWL1 başlığı yok");
    ZelkWalkLayer layer;
    layer.Map = std::move(map);
    layer.Width = Base::Load<int32_t>(bytes, 4);
    // In 64 bits, so a huge count fails the size check instead of wrapping round it.
    const int64_t size = int64_t(HeaderSize) + 4 * int64_t(Base::Load<int32_t>(bytes, 8));
    if (size > int64_t(bytes.size()))
        throw Base::DataFormatError(Base::Format("gövde kısa ({0} < {1})", bytes.size(), size));
    for (int64_t at = HeaderSize; at < size; at += 4)
        layer._closed.insert(Base::Load<uint32_t>(bytes, size_t(at)));
    return layer;
}

bool ZelkWalkLayer::Open(int32_t x, int32_t z, int32_t nx, int32_t nz) const
{
    if (std::abs(int64_t(nx) - x) + std::abs(int64_t(nz) - z) != 1)
        return true;
    // Taking the lower cell gives both directions of a step one key. With width 100, (5, 7) to (5,
    // 8) is 705 * 2 + 1 = 1411, and (5, 7) to (6, 7) is 1410.
    const uint32_t lower = uint32_t(std::min(x, nx)) + uint32_t(std::min(z, nz)) * uint32_t(Width);
    return !_closed.contains(lower * 2 + (x == nx));
}

std::vector<ZelkWalkLayer::Edge> ZelkWalkLayer::Edges() const
{
    std::vector<Edge> edges;
    edges.reserve(_closed.size());
    for (const uint32_t word : _closed) {
        const int64_t key = word / 2;
        const int32_t x = int32_t(Width ? key % Width : key), z = int32_t(Width ? key / Width : 0);
        // Undoes the packing in Open: 1411 is odd, so with width 100 it leads from (5, 7) to (5,
        // 8).
        edges.push_back(word % 2 ? Edge{x, z, x, z + 1} : Edge{x, z, x + 1, z});
    }
    return edges;
}

}
