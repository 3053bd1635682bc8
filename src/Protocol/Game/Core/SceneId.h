/*
 * Keeps two byte-sized numbers, Phy and Grp, in the low half of a 32-bit value. Comparison,
 * validity and the hash look at that half alone, so ids that differ only in the reserved upper
 * half are one key in a hash map.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace Zelk::Protocol::Game {

class ArchiveFields;

/// A scene of the world and which of its copies. Two are the same scene when their low halves are.
struct SceneId {
    static constexpr int32_t PhyBits = 8, GrpBits = 8, ReservedBits = 16, MaxScenes = 254;
    static const SceneId Invalid;

    uint32_t Raw = 0;

    // Create(5, 2) gives 0x0205; higher bits of either argument are cut off.
    static constexpr SceneId Create(uint32_t phy, uint32_t grp) { return {(grp & 0xFF) << PhyBits | (phy & 0xFF)}; }

    uint8_t Phy() const { return uint8_t(Raw); }
    uint8_t Grp() const { return uint8_t(Raw >> PhyBits); }
    uint16_t Reserved() const { return uint16_t(Raw >> (PhyBits + GrpBits)); }
    bool IsValid() const { return uint16_t(Raw) != 0xFFFF; }
    bool IsAnyPhy() const { return Phy() == 255; }
    bool IsAnyGrp() const { return Grp() == 255; }

    bool operator==(const SceneId& other) const { return uint16_t(Raw) == uint16_t(other.Raw); }
    std::string ToString() const;
    void Fields(ArchiveFields& f);
};

inline constexpr SceneId SceneId::Invalid{0xFFFFFFFF};

}

template <>
struct std::hash<Zelk::Protocol::Game::SceneId> {
    // Has to use the same bits as operator==, or equal ids could hash differently.
    size_t operator()(const Zelk::Protocol::Game::SceneId& id) const { return uint16_t(id.Raw); }
};
