/*
 * Answers questions about a parsed map: what stands in a cell, how high the ground is, where a
 * player can be placed and whether a straight move is possible. Cells and corner heights lie in
 * flat arrays, row after row, whose sizes the constructor checks once so that the lookups can
 * index them freely. Positions are turned into cell numbers first, and the walking tests all end
 * in GetCell. TraceSegment goes from cell to cell along a line and SegmentWalkable rests on it.
 */
#include "GameData/Maps/GameMap.h"

#include "Base/Bytes.h"
#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Text.h"
#include "GameData/Maps/GameMapReader.h"

#include <cmath>
#include <limits>

namespace Zelk::GameData::Maps {

using MapSpace::ToCell;

std::string_view NameOf(MapPart part)
{
    // Indexed by the value of the enum, so the order must stay that of MapPart.
    static constexpr std::string_view names[MapPartCount] = {"MU",
                                                             "MB",
                                                             "Unit",
                                                             "TravelArea",
                                                             "Territory",
                                                             "LinkInfo",
                                                             "Zone",
                                                             "Stall",
                                                             "Water",
                                                             "Light",
                                                             "Reserved",
                                                             "Spindrift",
                                                             "Shatter",
                                                             "FreeFire",
                                                             "ClientNpcTerritory",
                                                             "RadarMap",
                                                             "BlockGroup",
                                                             "Altitude",
                                                             "Birds",
                                                             "Fish",
                                                             "GrassInstance",
                                                             "RoleLight",
                                                             "Cloud",
                                                             "WaterColorMB",
                                                             "AniGrassInstance",
                                                             "FindPathFlag",
                                                             "FlyPath",
                                                             "MuWeight",
                                                             "QtStaticObj",
                                                             "ServerBuilding",
                                                             "Unused30",
                                                             "Unused31"};
    return names[size_t(part)];
}

std::string MapPartInfo::ToString() const { return Base::Format("{0} @{1} +{2}", NameOf(Part), Offset, Size); }

/// A building ends its record in one of two ways: a mark, then the id, and after the longer one 24 bytes more.
std::optional<uint32_t> SceneObjectRecord::BuildingScriptId() const
{
    constexpr char mark = 4;
    constexpr uint32_t none = 0xFFFFFFFF;
    if (ObjType != 0)
        return std::nullopt;
    // The mark and the id take 5 bytes, and the longer ending has 24 more, which makes 29. The
    // longer one is tried first and wins when both places hold the mark.
    for (const size_t fromEnd : {29, 5})
        if (Tail.size() >= fromEnd && Tail[Tail.size() - fromEnd] == mark) {
            // The id starts right after the mark. In a tail of 40 bytes the longer form has its
            // mark at 11, the id at 12 to 15 and the other 24 bytes from 16 on.
            const auto id = Base::Load<uint32_t>(Tail, Tail.size() - fromEnd + 1);
            // An id of all ones means no script and ends the search; the shorter form is not tried
            // after it.
            return id == none ? std::nullopt : std::optional(id);
        }
    return std::nullopt;
}

GameMap GameMap::Load(const std::filesystem::path& path) { return Load(Base::Files::Read(path), path.filename().string()); }
GameMap GameMap::Load(std::string_view data, std::string_view name) { return GameMapReader::Read(data, name); }

// The width is read from the member _header, since the parameter has been moved from by then. This
// needs _header to be declared before _width.
GameMap::GameMap(std::string name, MapHeader header, std::vector<MapCell> cells, std::vector<uint16_t> altitude,
                 MapContent content)
    : _name(std::move(name)),
      _header(std::move(header)),
      _width(_header.Width()),
      _cells(std::move(cells)),
      _altitude(std::move(altitude)),
      _content(std::move(content))
{
    // Heights belong to the corners of cells, one more than the cells along each side: a width of
    // 64 needs 4096 cells and 65 * 65 = 4225 heights.
    if (_cells.size() != size_t(_width) * size_t(_width) || _altitude.size() != size_t(_width + 1) * size_t(_width + 1))
        throw Base::ArgumentError("a map's cells and heights must fill its square");
}

// Looks only at the name, so a map loaded from bytes must be given a name with its ending.
bool GameMap::IsServerMap() const { return Base::EndsWithIgnoreCase(_name, ".smp"); }

bool GameMap::Contains(float x, float z) const
{
    // The comparisons are strict, so 0 and the width itself are outside, and so is NaN.
    const float width = float(_width);
    return x > 0 && x < width && z > 0 && z < width;
}

MapCell GameMap::GetCell(int32_t x, int32_t z) const
{
    return ContainsCell(x, z) ? _cells[size_t(x) + size_t(z) * size_t(_width)] : MapCell();
}

bool GameMap::IsWalkable(float x, float z, MoveMode mode) const
{
    return Contains(x, z) && IsCellWalkable(ToCell(x), ToCell(z), mode);
}

void GameMap::ClipToBorder(float& x, float& z, float border) const
{
    // With a width of 64 and a border of 1, a value of 70 becomes 63 and 0.2 becomes 1.
    const float most = float(_width) - border;
    for (float* value : {&x, &z}) {
        if (*value < border)
            *value = border;
        else if (*value > most)
            *value = most;
    }
}

std::optional<MapPoint> GameMap::TryFindPlayerSpot(float x, float z, int32_t maxRadius) const
{
    const int32_t cx = ToCell(x), cz = ToCell(z);
    std::optional<MapPoint> best;
    float bestDistance = std::numeric_limits<float>::infinity();
    const auto visit = [&](int32_t cellX, int32_t cellZ) {
        // Cells off the map need no check of their own here, as GetCell returns a default cell for
        // them.
        if (!GetCell(cellX, cellZ).CanPlacePlayer())
            return;
        const MapPoint spot{MapSpace::CellCenter(cellX), MapSpace::CellCenter(cellZ)};
        // The squared distance is enough for comparing and saves the root.
        const float distance = (spot.X - x) * (spot.X - x) + (spot.Z - z) * (spot.Z - z);
        if (distance < bestDistance) {
            bestDistance = distance;
            best = spot;
        }
    };
    // Searches square rings outward from the starting cell and stops after the first ring that has
    // a spot. On equal distances the spot visited first stays.
    for (int32_t ring = 0; ring <= maxRadius && !best; ring++)
        for (int32_t dz = -ring; dz <= ring; dz++) {
            // The first and last rows of a ring are walked in full, the rows between only at their
            // two ends: ring 2 visits 5 + 2 + 2 + 2 + 5 = 16 cells. Ring 0 counts as a whole row,
            // which also keeps the step from being 0 and the loop from never ending.
            const bool isWholeRow = std::abs(dz) == ring;
            for (int32_t dx = -ring; dx <= ring; dx += isWholeRow ? 1 : 2 * ring)
                visit(cx + dx, cz + dz);
        }
    return best;
}

float GameMap::GetVertexHeight(int32_t x, int32_t z) const
{
    // Corners run from 0 to the width inclusive, so the clamp goes one further than for cells.
    const size_t column = size_t(std::clamp(x, 0, _width)), row = size_t(std::clamp(z, 0, _width));
    return float(_altitude[column + row * size_t(_width + 1)]) * MapSpace::AltitudeStep;
}

/// Each cell is two triangles that meet on the diagonal from its first corner.
float GameMap::GetHeight(float x, float z) const
{
    if (!Contains(x, z))
        return MapSpace::DefaultAltitude;
    // Keeps the cell within the last one, so that cx + 1 and cz + 1 are still real corners.
    const int32_t cx = std::min(ToCell(x), _width - 1), cz = std::min(ToCell(z), _width - 1);
    const float fx = x - float(cx), fz = z - float(cz);
    const float h00 = GetVertexHeight(cx, cz), h11 = GetVertexHeight(cx + 1, cz + 1);
    // Picks the triangle on the z side of the diagonal. With h00 = 0, h01 = 10, h11 = 20, fx =
    // 0.25 and fz = 0.5 the height is 0 + 0.5 * 10 + 0.25 * 10 = 7.5.
    if (fx < fz) {
        const float h01 = GetVertexHeight(cx, cz + 1);
        return h00 + fz * (h01 - h00) + fx * (h11 - h01);
    }
    const float h10 = GetVertexHeight(cx + 1, cz);
    // On the diagonal, where fx equals fz, both formulas come to h00 + fx * (h11 - h00), so the
    // ground has no step there.
    return h00 + fx * (h10 - h00) + fz * (h11 - h10);
}

const Territory* GameMap::FindTerritory(uint32_t id) const
{
    for (const Territory& territory : _content.Territories)
        if (territory.Id == id)
            return &territory;
    return nullptr;
}

std::optional<Base::Vec3> GameMap::GetBirthPoint(uint32_t territoryId) const
{
    const Territory* territory = FindTerritory(territoryId);
    if (!territory)
        return std::nullopt;
    // The territory has no height of its own, so it is taken from the ground at its centre.
    return Base::Vec3{territory->X(), GetHeight(territory->X(), territory->Z()), territory->Z()};
}

bool GameMap::SegmentWalkable(float x0, float z0, float x1, float z1, MoveMode mode) const
{
    float reached;
    return TraceSegment(x0, z0, x1, z1, mode, reached);
}

float GameMap::Clamp01(float v) { return v < 0 ? 0 : v > 1 ? 1 : v; }

namespace {

/// Where a segment crosses the cell borders of one axis, as a share of its length.
struct Crossings {
    // From 2.25 to 4.75, starting in cell 2, the length is 2.5: the first border, at 3, is reached
    // at 0.75 / 2.5 = 0.3 and each further one 1 / 2.5 = 0.4 later, so the border at 4 comes at
    // 0.7.
    Crossings(double from, double to, int32_t cell)
    {
        const double length = to - from;
        // Without movement on this axis Step stays 0 and Next infinite, so its borders are never
        // the nearest.
        if (length == 0)
            return;
        Step = length > 0 ? 1 : -1;
        Each = std::abs(1 / length);
        Next = (length > 0 ? cell + 1 - from : cell - from) / length;
    }
    void Cross(int32_t& cell)
    {
        cell += Step;
        Next += Each;
    }

    int32_t Step = 0;
    double Each = std::numeric_limits<double>::infinity();
    // Takes its value from Each, which must therefore be declared first.
    double Next = Each;
};

}

// Walks the cells under the segment in order, always crossing the nearer border next, and tests
// each step with the cell it leaves. On failure reachedFraction is the share of the way up to the
// blocked border, or 0 if the start is blocked or either end is off the map.
bool GameMap::TraceSegment(float x0, float z0, float x1, float z1, MoveMode mode, float& reachedFraction) const
{
    constexpr double corner = 0.000001;
    reachedFraction = 0;
    mode = mode & MoveMode::All;
    if (!Contains(x0, z0) || !Contains(x1, z1))
        return false;
    int32_t cx = ToCell(x0), cz = ToCell(z0);
    const int32_t endX = ToCell(x1), endZ = ToCell(z1);
    if (!GetCell(cx, cz).CanPass(mode))
        return false;

    // Within one cell there is no border to cross, so the test of the start cell is enough.
    if (cx == endX && cz == endZ) {
        reachedFraction = 1;
        return true;
    }

    Crossings x(x0, x1, cx), z(z0, z1, cz);
    // A straight line crosses fewer borders than the width on each axis, so this limit leaves
    // ample room and only guarantees an end.
    for (int32_t steps = _width * 4 + 8; steps > 0; steps--) {
        // A segment that ends on a corner touches the next border of both axes, but may have only one left to cross.
        if (cx == endX)
            x.Next = std::numeric_limits<double>::infinity();
        if (cz == endZ)
            z.Next = std::numeric_limits<double>::infinity();
        const MapCell from = GetCell(cx, cz);
        // Borders of both axes reached at almost the same share count as one diagonal step. An
        // axis with nothing left to cross is infinite and can't make a corner.
        const bool isCorner = std::abs(x.Next - z.Next) < corner;
        const bool isAlongX = isCorner || x.Next < z.Next;
        const double at = isAlongX ? x.Next : z.Next;
        // Both neighbours must be fetched before Cross moves cx and cz.
        const MapCell besideX = GetCell(cx + x.Step, cz), besideZ = GetCell(cx, cz + z.Step);
        if (isAlongX)
            x.Cross(cx);
        if (isCorner || !isAlongX)
            z.Cross(cz);

        const MapCell to = GetCell(cx, cz);
        const auto leads = [&](MapCell beside) { return beside.CanPassFrom(from, mode) && beside.SharesLayer(to); };
        // A diagonal step needs a target that allows the mode and at least one side cell that can
        // be entered from here and shares a layer with the target. A straight step only needs the
        // target to be enterable from the current cell.
        const bool passes = isCorner ? to.Allows(mode) && (leads(besideX) || leads(besideZ)) : to.CanPassFrom(from, mode);
        if (!passes) {
            // If cell 3 blocks the way from 2.25 to 4.75, this gives 0.3. The clamp keeps rounding
            // from leaving 0..1.
            reachedFraction = Clamp01(float(at));
            return false;
        }
        if (cx == endX && cz == endZ) {
            reachedFraction = 1;
            return true;
        }
    }
    return false;
}

}
