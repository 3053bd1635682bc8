/*
 * Answers what stands between the character and the camera, with boxes grouped by map object.
 * Parse reads the objects and their boxes in one pass, then enters each object into a grid of
 * square cells, or into a separate list if it is too large. A ray question goes to Candidates,
 * which picks objects by cell and by surrounding box; FrontHit, BackHit and AlphaObjects then walk
 * the ray in steps and ask Holds about each point. The candidate list and the stamps are members
 * that const methods change, so one instance must not answer two threads at once.
 */
#include "Game/Map/ZelkCameraBoxes.h"

#include "Formats/IO/ByteReader.h"
#include "Game/Map/MapFile.h"
#include "GameData/Maps/MapSpace.h"

#include <limits>
#include <numeric>

namespace Zelk::Game {

using Base::DataFormatError;
using Base::Vec3;
using Formats::IO::ByteReader;

namespace {

constexpr double MostCells = 4096;    // an object in more of them is looked at every time
// An object takes at least 4 + 1 + 1 bytes, for index, flags and box count; a box is two corners
// of 12 bytes.
constexpr int64_t SmallestObject = 6, BoxSize = 24;

int32_t ToCell(float at) { return GameData::Maps::MapSpace::ToCell(at / ZelkCameraBoxes::Cell); }

// Going through uint32_t keeps a negative z from spreading its sign over the half of x: (1, -1)
// becomes 0x00000001FFFFFFFF.
uint64_t CellKey(int32_t x, int32_t z) { return uint64_t(uint32_t(x)) << 32 | uint32_t(z); }

Vec3 Lower(const Vec3& a, const Vec3& b) { return {std::min(a.X, b.X), std::min(a.Y, b.Y), std::min(a.Z, b.Z)}; }
Vec3 Upper(const Vec3& a, const Vec3& b) { return {std::max(a.X, b.X), std::max(a.Y, b.Y), std::max(a.Z, b.Z)}; }

}

std::shared_ptr<ZelkCameraBoxes> ZelkCameraBoxes::Load(const std::string& map)
{
    return LoadMapFile<ZelkCameraBoxes>("KameraKutu", map, "kamera kutuları");
}

ZelkCameraBoxes ZelkCameraBoxes::Parse(std::string map, std::string_view bytes)
{
    if (bytes.size() < 8 || !bytes.starts_with("PKK1"))
        throw DataFormatError("PKK1 başlığı yok");
    ZelkCameraBoxes boxes;
    boxes.Map = std::move(map);
    ByteReader in(bytes, 4);
    const int32_t count = in.I32();
    in.CheckCount(count, SmallestObject);
    for (int32_t k = 0; k < count; k++) {
        // Braces evaluate from left to right, so the order of the members is the order of the
        // file. FirstBox is taken before this object's boxes are added.
        Object object{.Index = in.I32(), .Flags = in.U8(), .FirstBox = uint32_t(boxes._boxes.size()), .BoxCount = in.U8()};
        in.CheckCount(object.BoxCount, BoxSize);
        for (uint32_t b = 0; b < object.BoxCount; b++) {
            const Vec3 min = in.Vec3();
            const Box box{min, in.Vec3()};
            // The first box replaces the zero box, which would otherwise stretch the bounds to the
            // origin.
            object.Around = b == 0 ? box : Box{Lower(object.Around.Min, box.Min), Upper(object.Around.Max, box.Max)};
            boxes._boxes.push_back(box);
        }
        boxes._objects.push_back(object);
    }
    if (in.Remaining() != 0)
        throw DataFormatError(Base::Format("boy uyuşmuyor {0}/{1}", in.Position, in.Length()));
    for (int32_t k = 0; k < count; k++)
        boxes.Place(k);
    // Stamp 0 means not looked at yet, as the first question has number 1.
    boxes._stamps.resize(size_t(count));
    return boxes;
}

std::optional<ZelkCameraBoxes::CellRange> ZelkCameraBoxes::CellsBetween(const Vec3& a, const Vec3& b)
{
    // Counted in double before anything becomes a cell number, so that huge coordinates are turned
    // away first. A square of 504 by 504 gives 64 * 64 = 4096 and still uses the grid.
    const double across = std::abs(double(a.X) - b.X) / Cell + 1, along = std::abs(double(a.Z) - b.Z) / Cell + 1;
    if (!(across * along <= MostCells))    // also what is no number
        return std::nullopt;
    return CellRange{ToCell(std::min(a.X, b.X)), ToCell(std::min(a.Z, b.Z)), ToCell(std::max(a.X, b.X)),
                     ToCell(std::max(a.Z, b.Z))};
}

void ZelkCameraBoxes::Place(int32_t k)
{
    const Object& object = _objects[size_t(k)];
    const auto& [min, max] = object.Around;
    if (object.BoxCount == 0 || min.X > max.X || min.Z > max.Z)
        return;
    const auto cells = CellsBetween(min, max);
    if (!cells) {
        _everywhere.push_back(k);
        return;
    }
    for (int32_t z = cells->Bottom; z <= cells->Top; z++)
        for (int32_t x = cells->Left; x <= cells->Right; x++)
            _grid[CellKey(x, z)].push_back(k);
}

bool ZelkCameraBoxes::Holds(size_t k, const Vec3& p) const
{
    const Object& object = _objects.at(k);
    for (uint32_t b = object.FirstBox; b < object.FirstBox + object.BoxCount; b++) {
        const auto& [min, max] = _boxes[b];
        if (min.X < p.X && p.X < max.X && min.Y < p.Y && p.Y < max.Y && min.Z < p.Z && p.Z < max.Z)
            return true;
    }
    return false;
}

const std::vector<int32_t>& ZelkCameraBoxes::Candidates(const Vec3& origin, const Vec3& dir, float length, uint8_t need) const
{
    _candidates.clear();
    if (!(length > 0) || _objects.empty())
        return _candidates;
    // Counting on would overflow. Old stamps are wiped too, or they could equal a number that is
    // given out again.
    if (_stamp == std::numeric_limits<int32_t>::max()) {
        std::fill(_stamps.begin(), _stamps.end(), 0);
        _stamp = 0;
    }
    _stamp++;

    const auto look = [&](int32_t k) {
        // An object stands in each cell that it covers; the exchange marks it and tells whether
        // this question has met it already.
        if (std::exchange(_stamps[size_t(k)], _stamp) == _stamp)
            return;
        const Object& object = _objects[size_t(k)];
        if (object.Flags & need && SegmentMeetsBox(origin, dir, length, object.Around.Min, object.Around.Max))
            _candidates.push_back(k);
    };
    const auto cells = CellsBetween(origin, origin + dir * length);
    if (!cells) {
        // This goes by index, so the list needs no sorting.
        for (int32_t k = 0; k < int32_t(_objects.size()); k++)
            if (_objects[size_t(k)].BoxCount > 0)
                look(k);
        return _candidates;
    }
    for (int32_t z = cells->Bottom; z <= cells->Top; z++)
        for (int32_t x = cells->Left; x <= cells->Right; x++)
            if (const auto cell = _grid.find(CellKey(x, z)); cell != _grid.end())
                for (const int32_t k : cell->second)
                    look(k);
    for (const int32_t k : _everywhere)
        look(k);
    std::sort(_candidates.begin(), _candidates.end());
    return _candidates;
}

bool ZelkCameraBoxes::SegmentMeetsBox(const Vec3& origin, const Vec3& dir, float length, const Vec3& lo, const Vec3& hi)
{
    // The part of the ray that is within all axes so far. With X from 2 to 5, a ray from 0 along X
    // has 2 to 5 left; one of length 1 ends before it enters.
    float enters = 0, leaves = length;
    const auto passes = [&](float from, float along, float low, float high) {
        constexpr float still = 1e-8f;
        if (std::abs(along) < still)
            return from >= low && from <= high;
        const float t1 = (low - from) / along, t2 = (high - from) / along;
        enters = std::max(enters, std::min(t1, t2));
        leaves = std::min(leaves, std::max(t1, t2));
        return enters <= leaves;
    };
    return passes(origin.X, dir.X, lo.X, hi.X) && passes(origin.Y, dir.Y, lo.Y, hi.Y) && passes(origin.Z, dir.Z, lo.Z, hi.Z);
}

float ZelkCameraBoxes::FrontHit(const Vec3& lookAt, const Vec3& toEye, float far) const
{
    const std::vector<int32_t>& candidates = Candidates(lookAt, toEye, far, Pull);
    if (candidates.empty())
        return 0;
    for (float s = Step; s < far; s += Step) {
        const float before = s - Step;
        // The first point that counts is about 0.3 away and gives 0.2, so a hit cannot be mistaken
        // for the 0 that means none.
        if (before <= Step)
            continue;
        for (const int32_t k : candidates)
            if (!(FlagsOf(size_t(k)) & Tree) && Holds(size_t(k), lookAt + toEye * s))
                return before;
    }
    return 0;
}

bool ZelkCameraBoxes::BackHit(const Vec3& lookAt, const Vec3& toEye, float saveDist, float& length) const
{
    constexpr float none = 0.0001f;
    const std::vector<int32_t>& candidates = Candidates(lookAt, toEye, saveDist, Pull | SeeThrough);
    if (candidates.empty())
        return false;
    const float ground = length;
    for (float s = Step; s < saveDist; s += Step)
        for (const int32_t k : candidates) {
            const uint8_t flags = FlagsOf(size_t(k));
            // Say length comes in as 0. Glass at 1.0 sets it to 0.9; a wall at 2.0 is still
            // measured against the 0 from the start, so it sets 1.9 and ends the walk.
            const float before = s - Step, least = flags & Pull ? ground : length;    // a wall counts behind what is seen through
            if (flags & Tree || !(least < none || least > before) || !Holds(size_t(k), lookAt + toEye * s))
                continue;
            // A hit this close leaves 0, which counts as no distance yet, so the walk goes on even
            // after a wall.
            length = before > Step ? before : 0;
            if (length > 0 && flags & Pull)
                return true;
        }
    return false;
}

void ZelkCameraBoxes::AlphaObjects(const Vec3& lookAt, const Vec3& toEye, float far, std::set<int32_t>& into, float step) const
{
    into.clear();
    const std::vector<int32_t>& candidates = Candidates(lookAt, toEye, far, SeeThrough);
    if (candidates.empty())
        return;
    // The step must be above 0 for the loop to end. Trees are not left out here: one with
    // SeeThrough fades like the rest.
    for (float s = step; s < far; s += step)
        for (const int32_t k : candidates)
            if (Holds(size_t(k), lookAt + toEye * s))
                into.insert(IndexOf(size_t(k)));
}

}
