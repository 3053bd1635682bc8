/*
 * Finds ways for walking over a square grid. The constructor packs into one word per cell what it
 * allows, LinkCells derives the eight steps out of it, and LabelAreas numbers connected areas, so
 * that searches only read bits. SetGates marks gates afterwards; whether one is closed depends on
 * the ends of each way. Find tries a straight line, then Search with Smooth, then Escape for a
 * start that is shut in. Flood, Search and Escape share the visits and the queue, and each
 * discards what the one before left there, so Smooth has to follow its Search directly.
 */
#include "Game/Map/ZelkPathFinder.h"

#include "Game/Map/ZelkWalkLayer.h"
#include "GameData/Maps/MapSpace.h"

#include <bit>
#include <limits>
#include <numeric>

namespace Zelk::Game {

namespace MapSpace = GameData::Maps::MapSpace;

namespace {

constexpr float Diagonal = 1.4142135f;
constexpr float DiagonalMore = 0.41421357f;    // than a straight step
constexpr float Endless = std::numeric_limits<float>::infinity();

struct StepTo {
    int32_t X, Z;
    float Cost;
};
/// In the order in which neighbours are looked at.
constexpr StepTo Steps[] = {{-1, -1, Diagonal}, {0, -1, 1},        {1, -1, Diagonal}, {-1, 0, 1},
                            {1, 0, 1},          {-1, 1, Diagonal}, {0, 1, 1},         {1, 1, Diagonal}};

// Numbers the 3 by 3 block row by row and leaves out the middle: (1, 0) is place 5 and so step 4.
// Opposite steps add up to 7.
constexpr size_t StepIndex(int32_t x, int32_t z)
{
    const int place = (z + 1) * 3 + x + 1;
    return size_t(place > 4 ? place - 1 : place);
}

int32_t Sign(float value) { return value > 0 ? 1 : value < 0 ? -1 : 0; }

}

// A ring of cells surrounds the map, so looking at a neighbour needs no bounds check: width 4
// gives a stride of 6 and 36 cells. _steps holds the neighbours of Steps as offsets, in the same
// order, so one step number serves both.
ZelkPathFinder::ZelkPathFinder(int32_t width, const CellTest& walkable, const StepTest& layerOpen, const ZelkWalkLayer* layer)
    : _width(std::clamp(width, 0, LargestWidth)),
      _stride(_width + 2),
      _steps{-1 - _stride, -_stride, 1 - _stride, -1, 1, _stride - 1, _stride, _stride + 1},
      _cells(size_t(_stride) * size_t(_stride))
{
    // An edge towards the outside counts as open without asking layerOpen. The ring's cells keep
    // the value 0 and do not walk, which is what stops a step there.
    const auto open = [&](int32_t x, int32_t z, int32_t nx, int32_t nz) {
        return !layerOpen || !IsInside(nx, nz) || layerOpen(x, z, nx, nz);
    };
    for (int32_t z = 0; z < _width; z++)
        for (int32_t x = 0; x < _width; x++)
            _cells[size_t(CellAt(x, z))] = uint16_t((open(x, z, x - 1, z) ? OpenLeft : 0) | (open(x, z, x + 1, z) ? OpenRight : 0)
                                                    | (open(x, z, x, z - 1) ? OpenDown : 0) | (open(x, z, x, z + 1) ? OpenUp : 0)
                                                    | (walkable(x, z) ? Walks : 0));
    if (layer)
        for (const ZelkWalkLayer::Edge& edge : layer->Edges()) {
            // An edge is closed from both sides. Next is taken to be the neighbour to the right or
            // above; the other way round, the wrong bits would be cleared.
            const bool isAlongX = edge.NextX != edge.X;
            _cells[size_t(CellAt(edge.X, edge.Z))] &= uint16_t(~(isAlongX ? OpenRight : OpenUp));
            _cells[size_t(CellAt(edge.NextX, edge.NextZ))] &= uint16_t(~(isAlongX ? OpenLeft : OpenDown));
        }
    // The order matters: links are made from the finished edge and walk flags, areas from the
    // links.
    LinkCells();
    LabelAreas();
}

/// Finds the steps that lead out of each cell.
void ZelkPathFinder::LinkCells()
{
    constexpr uint16_t free = Walks | OpenLeft | OpenRight | OpenDown | OpenUp;
    for (Cell cell = _stride + 1; cell < Cell(_cells.size()) - _stride - 1; cell++) {
        // Only flags that all nine cells share survive. If walking and all four edges are among
        // them, CanStep would allow each of the eight steps, so it need not be asked.
        uint16_t around = _cells[size_t(cell)];
        for (const Cell step : _steps)
            around &= _cells[size_t(cell + step)];
        if ((around & free) == free) {    // as most of a map is
            _cells[size_t(cell)] |= 0xFF;
            continue;
        }
        for (size_t step = 0; step < std::size(Steps); step++)
            if (CanStep(cell, step))
                _cells[size_t(cell)] |= uint16_t(1 << step);
    }
}

/// A diagonal step needs all four cells and the edges between them, so that no corner is cut; a straight one has only two.
bool ZelkPathFinder::CanStep(Cell cell, size_t step) const
{
    const auto [dx, dz, length] = Steps[step];
    const uint16_t acrossX = dx < 0 ? OpenLeft : dx > 0 ? OpenRight : 0, acrossZ = dz < 0 ? OpenDown : dz > 0 ? OpenUp : 0;
    const auto has = [this](Cell at, uint16_t flags) { return (_cells[size_t(at)] & flags) == flags; };
    // For (1, 1) the cell needs its right and upper edge, the right neighbour its upper one, and
    // the upper neighbour its right one. For a straight step one offset is 0, so that test merely
    // repeats another.
    return has(cell, Walks | acrossX | acrossZ) && has(cell + dx, Walks | acrossZ) && has(cell + dz * _stride, Walks | acrossX)
           && Walkable(cell + _steps[step]);
}

/// Cells without a way between them get different numbers, so that no search has to find that out.
void ZelkPathFinder::LabelAreas()
{
    _areas.resize(_cells.size());
    // Each cell starts as an area of its own and points to itself. Joining two areas lets the root
    // of one point to the root of the other.
    std::iota(_areas.begin(), _areas.end(), 0);
    const auto areaOf = [this](Cell cell) {
        // Each pass also moves the pointer to the grandparent, which keeps the chains short.
        while (_areas[size_t(cell)] != cell)
            cell = _areas[size_t(cell)] = _areas[size_t(_areas[size_t(cell)])];
        return cell;
    };
    // Left and below are enough, since each pair of neighbours comes up once. Diagonals add
    // nothing: CanStep allows one only where straight steps lead there as well.
    for (Cell cell = _stride + 1; cell < Cell(_cells.size()); cell++)
        for (const size_t step : {StepIndex(-1, 0), StepIndex(0, -1)}) {
            const Cell before = cell + _steps[step];
            // Equal numbers therefore promise no way, but different ones rule it out. Gates only
            // take steps away, so that still holds after SetGates.
            if (_cells[size_t(cell)] & 1 << step || _cells[size_t(before)] & 1 << (7 - step))    // one way is enough
                _areas[size_t(areaOf(cell))] = areaOf(before);
        }
    for (Cell& area : _areas)
        area = areaOf(area);
}

// ---- gates

void ZelkPathFinder::SetGates(const std::vector<std::vector<Point>>& gates, int32_t squareCells)
{
    // A new call replaces all gates of the one before.
    for (uint16_t& cell : _cells)
        cell &= uint16_t(~AtGate);
    _gates.clear();
    for (size_t gate = 0; gate < gates.size(); gate++)
        for (const Point& corner : gates[gate])
            for (int32_t z = -1; z <= squareCells; z++)
                for (int32_t x = -1; x <= squareCells; x++) {
                    // The loops cover the square and a rim one cell wide. With squareCells 4 that
                    // is 36 cells, 16 of them inside.
                    const Cell cell = CellAt(MapSpace::ToCell(corner.X) + x, MapSpace::ToCell(corner.Y) + z);
                    if (!cell)
                        continue;
                    _cells[size_t(cell)] |= AtGate;
                    const bool isInside = x >= 0 && z >= 0 && x < squareCells && z < squareCells;
                    // Gate 0 is kept as 1 inside and -1 on the rim, as 0 means no gate. A rim may
                    // be overwritten by another gate, an inside cell is not.
                    if (int32_t& here = _gates[cell]; here <= 0)
                        here = isInside ? int32_t(gate) + 1 : -int32_t(gate) - 1;
                }
}

int32_t ZelkPathFinder::GateAt(Cell cell) const { return _cells[size_t(cell)] & AtGate ? _gates.at(cell) : 0; }

bool ZelkPathFinder::IsClosedGate(Cell cell, Ends way) const
{
    // A gate opens only for a way that starts or ends inside it. An end on its rim has a negative
    // number and does not match.
    const int32_t gate = GateAt(cell);
    return gate > 0 && gate != GateAt(way.From) && gate != GateAt(way.To);
}

bool ZelkPathFinder::IsBesideGate(Cell cell, Ends way) const
{
    // Here an end on the rim is enough: starting at -2 frees the rim of gate 2, while its inside
    // stays closed.
    const int32_t gate = -GateAt(cell);
    return gate > 0 && gate != std::abs(GateAt(way.From)) && gate != std::abs(GateAt(way.To));
}

unsigned ZelkPathFinder::StepsOut(Cell cell, Ends way) const
{
    unsigned steps = _cells[size_t(cell)] & 0xFF;
    // A cell without the mark cannot touch a gate, because the rim is marked as well, so most
    // lookups are spared. For a diagonal both cells beside it are checked too, so that no gate's
    // corner is cut.
    if (_cells[size_t(cell)] & AtGate)
        for (size_t step = 0; step < std::size(Steps); step++)
            if (const auto [dx, dz, length] = Steps[step];
                IsClosedGate(cell + dx, way) || IsClosedGate(cell + dz * _stride, way) || IsClosedGate(cell + _steps[step], way))
                steps &= ~(1u << step);
    return steps;
}

// ---- places

ZelkPathFinder::Cell ZelkPathFinder::CellOf(Point p) const { return CellAt(MapSpace::ToCell(p.X), MapSpace::ToCell(p.Y)); }

ZelkPathFinder::Point ZelkPathFinder::CentreOf(Cell cell) const
{
    return {MapSpace::CellCenter(X(cell)), MapSpace::CellCenter(Z(cell))};
}

std::optional<ZelkPathFinder::Path> ZelkPathFinder::Find(Point a, Point b, int32_t maxNodes, bool mayEscape)
{
    const Cell from = CellOf(a), to = CellOf(b);
    if (!Walkable(to))
        return std::nullopt;
    // A start that does not walk is not searched from; the way is then simply the target. Paths
    // leave out the start and end with b itself, not with the centre of its cell.
    if (!Walkable(from) || LineWalkable(a, b))
        return Path{b};
    if (_areas[size_t(from)] == _areas[size_t(to)] && Search(from, to, maxNodes))
        return Smooth(a, b, from, to);
    // Reached when the areas differ, and also when Search gave up at maxNodes or at a closed gate.
    if (mayEscape && InPocket(a))
        return Escape(b, from, to, maxNodes);
    return std::nullopt;
}

bool ZelkPathFinder::MayReach(Point a, Point b)
{
    const Cell from = CellOf(a), to = CellOf(b);
    // Cheaper than Find, as it runs no search towards b. False means that Find has nothing either;
    // true is no promise, since gates and maxNodes can still prevent a way.
    return Walkable(to) && (!Walkable(from) || _areas[size_t(from)] == _areas[size_t(to)] || LineWalkable(a, b) || InPocket(a));
}

bool ZelkPathFinder::LineWalkable(Point a, Point b) const
{
    int32_t x = MapSpace::ToCell(a.X), z = MapSpace::ToCell(a.Y);
    const int32_t endX = MapSpace::ToCell(b.X), endZ = MapSpace::ToCell(b.Y);
    Cell cell = CellAt(x, z);
    const Ends way{cell, CellAt(endX, endZ)};
    if (!Walkable(cell))
        return false;

    // Where the line crosses the next border between columns and between rows, 1 being b, and how far it is to the one after.
    const float dx = b.X - a.X, dz = b.Y - a.Y;
    const int32_t sx = Sign(dx), sz = Sign(dz);
    // Distances are shares of the line. From (0.5, 0.5) to (4.5, 2.5) a column takes 0.25 and a
    // row 0.5; the first borders come at 0.125 and 0.25, so the column changes first. An axis
    // without movement is endless and is not chosen.
    const float columnWidth = sx ? std::abs(1 / dx) : Endless, rowWidth = sz ? std::abs(1 / dz) : Endless;
    float nextColumn = sx ? (sx > 0 ? float(x) + 1 - a.X : a.X - float(x)) * columnWidth : Endless;
    float nextRow = sz ? (sz > 0 ? float(z) + 1 - a.Y : a.Y - float(z)) * rowWidth : Endless;

    const uint16_t acrossX = sx > 0 ? OpenRight : OpenLeft, acrossZ = sz > 0 ? OpenUp : OpenDown;
    constexpr float sameCorner = 1e-5f, behindEnd = 1.00001f;
    int64_t left = std::abs(int64_t(endX) - x) + std::abs(int64_t(endZ) - z) + 5;    // rounding may lead past the end
    while ((x != endX || z != endZ) && left-- > 0) {
        const uint16_t here = _cells[size_t(cell)];
        // Through a corner the line touches four cells at once, so it needs what a diagonal step
        // needs.
        if (std::abs(nextColumn - nextRow) < sameCorner) {
            if (!(StepsOut(cell, way) & 1u << StepIndex(sx, sz)))
                return false;
            x += sx, z += sz, cell += sx + sz * _stride;
            nextColumn += columnWidth, nextRow += rowWidth;
        } else if (nextRow > nextColumn) {
            if (!(here & acrossX))
                return false;
            x += sx, cell += sx;
            nextColumn += columnWidth;
        } else {
            if (!(here & acrossZ))
                return false;
            z += sz, cell += sz * _stride;
            nextRow += rowWidth;
        }
        // Both borders lie behind b, yet the cell is not the last one: rounding has led astray,
        // and the cell reached is not held against the line.
        if (nextColumn > behindEnd && nextRow > behindEnd && (x != endX || z != endZ))
            break;
        // Stricter than Search, which may walk along a gate's rim at a higher cost. Smooth thus
        // keeps its corners there.
        if (!Walkable(cell) || IsClosedGate(cell, way) || IsBesideGate(cell, way))
            return false;
    }
    return Walkable(way.To);
}

bool ZelkPathFinder::IsOpenBetween(Point a, Point b) const
{
    const Cell from = CellOf(a), to = CellOf(b);
    if (!from || !to)
        return true;
    const int32_t dx = Sign(float(X(to) - X(from))), dz = Sign(float(Z(to) - Z(from)));
    const uint16_t acrossX = dx < 0 ? OpenLeft : dx > 0 ? OpenRight : 0, acrossZ = dz < 0 ? OpenDown : dz > 0 ? OpenUp : 0;
    const auto opens = [this](Cell at, uint16_t edge) { return (_cells[size_t(at)] & edge) == edge; };
    // One of the two ways round the corner is enough, where CanStep wants both. Whether the cells
    // walk is not asked.
    return (opens(from, acrossX) && opens(from + dx, acrossZ)) || (opens(from, acrossZ) && opens(from + dz * _stride, acrossX));
}

ZelkPathFinder::Point ZelkPathFinder::SnapWalkable(Point p) const
{
    constexpr int32_t mostCells = 3;
    if (Walkable(CellOf(p)))
        return p;
    const int32_t px = MapSpace::ToCell(p.X), pz = MapSpace::ToCell(p.Y);
    // The first square with a walkable cell decides, and within it the centre nearest to p. If
    // three cells around hold none, p comes back unchanged.
    for (int32_t r = 1; r <= mostCells; r++) {
        std::optional<Point> nearest;
        for (int32_t z = pz - r; z <= pz + r; z++)
            for (int32_t x = px - r; x <= px + r; x++) {
                const Point centre{MapSpace::CellCenter(x), MapSpace::CellCenter(z)};
                if (Walkable(CellAt(x, z)) && (!nearest || (centre - p).Length() < (*nearest - p).Length()))
                    nearest = centre;
            }
        if (nearest)
            return *nearest;
    }
    return p;
}

bool ZelkPathFinder::InPocket(Point p)
{
    // One more than the limit lets the flood stop as soon as the area is too large. A place that
    // does not walk counts 0 and so passes as a pocket; callers check that first.
    return ReachableCount(MapSpace::ToCell(p.X), MapSpace::ToCell(p.Y), PocketCells + 1) <= PocketCells;
}

int32_t ZelkPathFinder::ReachableCount(int32_t x, int32_t z, int32_t cap)
{
    const Cell cell = CellAt(x, z);
    return Walkable(cell) ? int32_t(Flood(cell, size_t(std::max(cap, 0))).size()) : 0;
}

/// All cells that can be reached, the first one too; stops with the cell whose neighbours reach the cap.
std::vector<ZelkPathFinder::Cell> ZelkPathFinder::Flood(Cell from, size_t cap)
{
    BeginSearch();
    std::vector<Cell> reached{from};
    _visits[size_t(from)].Search = _search;
    // The list is result and queue in one. A cell's neighbours are added together, so a cap of 10
    // can give up to 17. Gates are not considered.
    for (size_t i = 0; i < reached.size() && reached.size() < cap; i++)
        for (size_t step = 0; step < std::size(Steps); step++)
            if (_cells[size_t(reached[i])] & 1 << step) {
                const Cell next = reached[i] + _steps[step];
                if (std::exchange(_visits[size_t(next)].Search, _search) != _search)
                    reached.push_back(next);
            }
    return reached;
}

// ---- the search

void ZelkPathFinder::BeginSearch()
{
    // A new number makes all earlier visits stale at once, without clearing an array as large as
    // the map.
    if (_visits.empty() || ++_search == 0) {    // after four thousand million searches
        _visits.assign(_cells.size(), {});
        _search = 1;
    }
    _queue.clear();
}

/// Notes the way to a cell if it is the shortest one so far. `left`: what remains to the target, at least.
void ZelkPathFinder::Reach(Cell cell, float cost, float left, size_t step)
{
    Visit& visit = _visits[size_t(cell)];
    // Overwrites without comparing, so callers must have checked the cost. An older queue entry
    // for the cell stays behind, and TakeNearest drops it.
    visit = {.Search = _search, .Cost = cost, .Total = cost + left, .Step = uint8_t(step), .Waits = true};
    _queue.push_back(uint64_t(std::bit_cast<uint32_t>(visit.Total)) << 32
                     | uint32_t(cell));    // the bits of floats above 0 sort like them
    std::push_heap(_queue.begin(), _queue.end(), std::greater());
}

ZelkPathFinder::Cell ZelkPathFinder::TakeNearest()
{
    while (!_queue.empty()) {
        std::pop_heap(_queue.begin(), _queue.end(), std::greater());
        const uint64_t first = _queue.back();
        _queue.pop_back();
        Visit& visit = _visits[uint32_t(first)];
        if (visit.Waits && std::bit_cast<uint32_t>(visit.Total) == first >> 32) {    // else a shorter way has been found since
            visit.Waits = false;
            return Cell(uint32_t(first));
        }
    }
    // 0 can stand for an empty queue because it is a corner of the ring, where no step leads.
    return 0;
}

bool ZelkPathFinder::Search(Cell from, Cell to, int32_t maxNodes)
{
    constexpr float besideGateCost = 1;
    const int32_t toX = X(to), toZ = Z(to);
    const auto left = [&](int32_t x, int32_t z) {
        const int32_t dx = std::abs(x - toX), dz = std::abs(z - toZ);
        // Diagonals as far as possible, then straight: 5 by 2 cells cost 5 + 2 * 0.414, about
        // 5.83. Obstacles and gates only add to that, so it does not overestimate.
        return float(std::max(dx, dz)) + DiagonalMore * float(std::min(dx, dz));
    };
    BeginSearch();
    Reach(from, 0, left(X(from), Z(from)), 0);
    for (int32_t n = 0; n < maxNodes; n++) {
        const Cell cell = TakeNearest();
        if (!cell || cell == to)
            return cell == to;
        const int32_t x = X(cell), z = Z(cell);
        const float cost = _visits[size_t(cell)].Cost + (IsBesideGate(cell, {from, to}) ? besideGateCost : 0);
        // Takes the set bits from the lowest up: 1010 gives step 1, leaves 1000 and then gives
        // step 3.
        for (unsigned steps = StepsOut(cell, {from, to}); steps; steps &= steps - 1) {
            const size_t step = size_t(std::countr_zero(steps));
            const auto [dx, dz, length] = Steps[step];
            const Cell next = cell + _steps[step];
            const Visit& visit = _visits[size_t(next)];
            if (visit.Search != _search || cost + length < visit.Cost)
                Reach(next, cost + length, left(x + dx, z + dz), step);
        }
    }
    return false;
}

/// The way that the search has found, without the cells that one can pass by in a straight line.
ZelkPathFinder::Path ZelkPathFinder::Smooth(Point a, Point b, Cell from, Cell to) const
{
    Path cells{b};
    for (Cell cell = to; cell != from;) {
        // Each visit holds the step that led into its cell, so taking it off leads back to the
        // start.
        cell -= _steps[_visits[size_t(cell)].Step];
        if (cell != from)
            cells.push_back(CentreOf(cell));
    }
    std::reverse(cells.begin(), cells.end());

    Path path;
    for (size_t i = 0; i < cells.size(); i++) {
        const Point here = path.empty() ? a : path.back();
        size_t seen = cells.size() - 1;
        // Tries the farthest place first. If c2 but not b can be seen from a, then c0 and c1 drop
        // out and the path is c2, b. The next cell itself is taken without a test, so the loop
        // advances.
        while (seen > i && !LineWalkable(here, cells[seen]))
            seen--;
        i = seen;
        path.push_back(cells[i]);
    }
    return path;
}

/// Out of a closed area, straight through what surrounds it: characters have been set down behind fences.
std::optional<ZelkPathFinder::Path> ZelkPathFinder::Escape(Point b, Cell from, Cell to, int32_t maxNodes)
{
    constexpr int32_t mostCells = 20'000;
    constexpr float blockedCost = 25;
    // Must come before BeginSearch, as the flood uses the same visits; the list itself is a copy
    // and stays valid.
    const std::vector<Cell> pocket = Flood(from, SIZE_MAX);
    BeginSearch();
    // With nothing added for the distance to b, the cheapest exit comes first, wherever the target
    // lies.
    Reach(from, 0, 0, 0);
    for (int32_t n = 0; n < mostCells; n++) {
        const Cell cell = TakeNearest();
        if (!cell)
            return std::nullopt;
        if (Walkable(cell) && std::find(pocket.begin(), pocket.end(), cell) == pocket.end())
            return LeaveBy(cell, b, to, maxNodes);
        for (size_t step = 0; step < std::size(Steps); step++) {
            // Goes by position and not by the cell's step bits, so closed edges do not hold it
            // back. Closed gates still do.
            const Cell next = CellAt(X(cell) + Steps[step].X, Z(cell) + Steps[step].Z);
            if (!next || IsClosedGate(next, {from, to}))
                continue;
            const Visit& visit = _visits[size_t(next)];
            // A straight step into a blocked cell costs 26, so a fence one cell thick is preferred
            // to one of two even after a detour of some 20 cells.
            const float cost = _visits[size_t(cell)].Cost + Steps[step].Cost + (Walkable(next) ? 0 : blockedCost);
            if (visit.Search != _search || cost < visit.Cost)
                Reach(next, cost, 0, step);
        }
    }
    return std::nullopt;
}

std::optional<ZelkPathFinder::Path> ZelkPathFinder::LeaveBy(Cell exit, Point b, Cell to, int32_t maxNodes)
{
    if (exit == to)
        return Path{b};
    // Without a further escape, so the two methods cannot call each other endlessly. If no way
    // leads on from here, Escape tries no other exit.
    std::optional<Path> path = Find(CentreOf(exit), b, maxNodes, false);
    // Find leaves out its start, but the character has yet to get to the exit.
    if (path)
        path->insert(path->begin(), CentreOf(exit));
    return path;
}

}
