/*
 * Packs what a map says about one walk cell into 32 bits and answers questions about passing
 * through it. The low 16 bits hold the flag, the next 8 the extra flag, then 4 bits of move modes
 * and 4 of ground type. The queries build on these accessors and change nothing.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace Zelk::GameData::Maps {

/// The ways to move that a cell may let in. They combine.
enum class MoveMode : uint8_t { None = 0, Walk = 1, Ride = 2, Wheels = 4, Sail = 8, All = 15 };

constexpr MoveMode operator|(MoveMode a, MoveMode b) { return MoveMode(uint8_t(a) | uint8_t(b)); }
constexpr MoveMode operator&(MoveMode a, MoveMode b) { return MoveMode(uint8_t(a) & uint8_t(b)); }
std::string ToString(MoveMode mode);    // "Walk, Ride"

/// What one walk cell of a map allows.
struct MapCell {
    static constexpr uint16_t PathLayerMask = 1023;
    static constexpr uint16_t WaterLayer = 1;
    static constexpr uint16_t LandLevel7 = 512;

    uint32_t Value = 0;
    bool operator==(const MapCell&) const = default;

    uint16_t Flag() const { return uint16_t(Value); }
    uint8_t FlagEx() const { return uint8_t(Value >> 16); }
    // For 0x25000200 this gives 5, Walk and Wheels; the ground type is 2 and the flag 512.
    MoveMode PassMask() const { return MoveMode(Value >> 24 & 15); }
    uint8_t GroundType() const { return uint8_t(Value >> 28); }

    bool IsPath() const { return (Flag() & PathLayerMask) != 0; }
    bool Allows(MoveMode mode) const { return (PassMask() & mode) != MoveMode::None; }
    bool SharesLayer(MapCell other) const { return (Flag() & other.Flag() & PathLayerMask) != 0; }
    bool CanPass(MoveMode mode) const { return IsPath() && Allows(mode); }
    bool CanPassFrom(MapCell from, MoveMode mode) const { return Allows(mode) && SharesLayer(from); }
    // Compares the whole flag: 512 is refused, 513 is not.
    bool CanPlacePlayer() const { return CanPass(MoveMode::Walk) && Flag() != LandLevel7; }

    std::string ToString() const;
};

}

template <>
struct std::hash<Zelk::GameData::Maps::MapCell> {
    size_t operator()(Zelk::GameData::Maps::MapCell cell) const { return cell.Value; }
};
