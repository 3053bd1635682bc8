#pragma once

#include "Base/Vector.h"

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <unordered_map>
#include <vector>

namespace Zelk::Game {

class ZelkWalkLayer;

/// Finds ways over the square grid of a map's walk cells. Points are x and z. The tests are asked once, when it is made.
class ZelkPathFinder {
public:
    using Point = Base::Vec2;
    using Path = std::vector<Point>;
    using CellTest = std::function<bool(int32_t x, int32_t z)>;
    using StepTest = std::function<bool(int32_t x, int32_t z, int32_t nx, int32_t nz)>;    // between neighbours
    static constexpr int32_t PocketCells = 48;
    static constexpr int32_t LargestWidth = 4096;    // what a damaged map says beyond that does not count

    ZelkPathFinder(int32_t width, const CellTest& walkable, const StepTest& layerOpen = {})
        : ZelkPathFinder(width, walkable, layerOpen, nullptr)
    {}
    ZelkPathFinder(int32_t width, const CellTest& walkable, const ZelkWalkLayer* layer)
        : ZelkPathFinder(width, walkable, {}, layer)
    {}

    /// Who steps on a gate is in another map. So only ways that begin or end in one lead across it, and the others keep a step
    /// away where there is room. A gate is all its squares, by their corners.
    void SetGates(const std::vector<std::vector<Point>>& gates, int32_t squareCells);
    bool InGate(Point p) const { return GateAt(CellOf(p)) > 0; }

    /// From a, which is not part of it, to exactly b; none when there is no way, or it takes looking at too many cells.
    std::optional<Path> Find(Point a, Point b, int32_t maxNodes) { return Find(a, b, maxNodes, true); }

    bool MayReach(Point a, Point b);               // false: Find would fail. Needs no search
    bool LineWalkable(Point a, Point b) const;     // straight
    bool IsOpenBetween(Point a, Point b) const;    // places in neighbouring cells, whether one can walk there or not
    Point SnapWalkable(Point p) const;             // the nearest cell's centre within 3 cells when p can't be walked on
    bool InPocket(Point p);                        // in a closed area of at most PocketCells
    int32_t ReachableCount(int32_t x, int32_t z, int32_t cap);    // stops counting soon after the cap

private:
    using Cell = int32_t;    // a place in `_cells`; 0 outside of the map

    // What is known of a cell. The lower eight bits are the steps that lead out of it, in the order of `Steps`.
    enum : uint16_t {
        Walks = 1 << 8,
        OpenLeft = 1 << 9,
        OpenRight = 1 << 10,
        OpenDown = 1 << 11,
        OpenUp = 1 << 12,
        AtGate = 1 << 13    // in one or beside it
    };

    struct Visit {
        uint32_t Search = 0;    // the last one that has been here
        float Cost = 0;
        float Total = 0;       // with what is left to the target
        uint8_t Step = 0;      // by which it was reached
        bool Waits = false;    // in the queue
    };

    ZelkPathFinder(int32_t width, const CellTest& walkable, const StepTest& layerOpen, const ZelkWalkLayer* layer);
    void LinkCells();
    bool CanStep(Cell cell, size_t step) const;
    void LabelAreas();
    bool IsInside(int32_t x, int32_t z) const { return x >= 0 && x < _width && z >= 0 && z < _width; }
    Cell CellAt(int32_t x, int32_t z) const { return IsInside(x, z) ? x + 1 + (z + 1) * _stride : 0; }
    Cell CellOf(Point p) const;
    int32_t X(Cell cell) const { return cell % _stride - 1; }
    int32_t Z(Cell cell) const { return cell / _stride - 1; }
    Point CentreOf(Cell cell) const;
    bool Walkable(Cell cell) const { return _cells[size_t(cell)] & Walks; }

    /// On a way between two cells.
    struct Ends {
        Cell From, To;
    };
    int32_t GateAt(Cell cell) const;                 // below 0: it lies beside that gate; 0: none
    bool IsClosedGate(Cell cell, Ends way) const;    // of somebody else's
    bool IsBesideGate(Cell cell, Ends way) const;
    unsigned StepsOut(Cell cell, Ends way) const;

    std::optional<Path> Find(Point a, Point b, int32_t maxNodes, bool mayEscape);
    void BeginSearch();
    void Reach(Cell cell, float cost, float left, size_t step);
    Cell TakeNearest();    // 0: nothing waits
    bool Search(Cell from, Cell to, int32_t maxNodes);
    Path Smooth(Point a, Point b, Cell from, Cell to) const;
    std::vector<Cell> Flood(Cell from, size_t cap);
    std::optional<Path> Escape(Point b, Cell from, Cell to, int32_t maxNodes);
    std::optional<Path> LeaveBy(Cell exit, Point b, Cell to, int32_t maxNodes);

    const int32_t _width, _stride;       // of the map; of a row, with a closed cell at both ends
    const std::array<Cell, 8> _steps;    // from a cell to its neighbours
    std::vector<uint16_t> _cells;
    std::vector<Cell> _areas;                    // cells of one number are connected, if need be by a gate
    std::unordered_map<Cell, int32_t> _gates;    // what GateAt says

    std::vector<Visit> _visits;
    std::vector<uint64_t> _queue;    // a heap: the total's bits, then the cell, so that the smaller cell breaks a tie
    uint32_t _search = 0;
};

}
