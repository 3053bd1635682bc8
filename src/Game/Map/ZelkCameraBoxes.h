#pragma once

#include "Base/Vector.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Zelk::Game {

/// Boxes that stand for a map's objects when the camera asks what is in its way. Directions are of length 1.
class ZelkCameraBoxes {
public:
    enum Flag : uint8_t { Pull = 1, SeeThrough = 2, Tree = 4 };    // blocks the camera; fades before the character; never blocks
    static constexpr float Step = 0.1f, AlphaStep = 4;             // between the points of a ray that are looked at
    static constexpr float Cell = 8;

    static std::shared_ptr<ZelkCameraBoxes> Load(const std::string& map);     // null without a good file
    static ZelkCameraBoxes Parse(std::string map, std::string_view bytes);    // throws DataFormatError

    std::string Map;
    size_t Count() const { return _objects.size(); }
    int32_t IndexOf(size_t k) const { return _objects.at(k).Index; }    // in the map's list of objects
    uint8_t FlagsOf(size_t k) const { return _objects.at(k).Flags; }
    bool Holds(size_t k, const Base::Vec3& point) const;    // within one of its boxes, not on a face

    /// How far the first box that blocks lets one go from the character towards the eye; 0: none blocks.
    float FrontHit(const Base::Vec3& lookAt, const Base::Vec3& toEye, float far) const;

    /// Lowers `length` to the nearest box on the way back to `saveDist`. Whether a blocking one was met.
    bool BackHit(const Base::Vec3& lookAt, const Base::Vec3& toEye, float saveDist, float& length) const;

    /// The map's objects that stand before the character.
    void AlphaObjects(const Base::Vec3& lookAt, const Base::Vec3& toEye, float far, std::set<int32_t>& into,
                      float step = AlphaStep) const;

    /// Objects with one of these flags that the ray may meet, in their order. Good until the next question.
    const std::vector<int32_t>& Candidates(const Base::Vec3& origin, const Base::Vec3& dir, float length, uint8_t need) const;
    static bool SegmentMeetsBox(const Base::Vec3& origin, const Base::Vec3& dir, float length, const Base::Vec3& lo,
                                const Base::Vec3& hi);

private:
    struct Box {
        Base::Vec3 Min, Max;
    };
    struct Object {
        int32_t Index = 0;
        uint8_t Flags = 0;
        uint32_t FirstBox = 0, BoxCount = 0;
        Box Around = {};    // all of its boxes
    };
    struct CellRange {
        int32_t Left, Bottom, Right, Top;
    };

    static std::optional<CellRange> CellsBetween(const Base::Vec3& a, const Base::Vec3& b);    // none: too many
    void Place(int32_t k);

    std::vector<Object> _objects;
    std::vector<Box> _boxes;
    std::unordered_map<uint64_t, std::vector<int32_t>> _grid;    // objects by cell
    std::vector<int32_t> _everywhere;                            // too large for the grid

    // Of the question at hand.
    mutable std::vector<int32_t> _stamps;    // by object: the question that has looked at it last
    mutable int32_t _stamp = 0;
    mutable std::vector<int32_t> _candidates;
};

}
