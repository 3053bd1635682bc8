#pragma once

#include "Engine/Core/Math.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::GameData {
class GameDataRoot;
}
namespace Zelk::GameData::Maps {
struct MapLink;
}

namespace Zelk::World {

/// Where one steps into another scene. Points are x and z.
struct ZelkGate {
    static constexpr float BlockSize = 4, EntryRange = 4, OffX = 2, OffZ = 2.5f;

    int32_t Scene = 0, RemoteScene = 0;
    uint32_t Pin = 0, RemotePin = 0;
    uint32_t RemoteNameTextId = 0;
    int32_t BlockX = 0, BlockZ = 0;
    std::vector<std::pair<int32_t, int32_t>> MultiBlocks = {};    // when there are some, they lead on instead of its own
    Engine::Rect CheckRect = {};                                  // what belongs to it

    Base::Vec2 Corner() const { return Base::Vec2{float(BlockX), float(BlockZ)} * BlockSize; }
    Base::Vec2 Centre() const { return Corner() + Base::Vec2{BlockSize / 2, BlockSize / 2}; }
    Base::Vec2 EffectPoint() const { return Corner() + Base::Vec2{OffX, OffZ}; }
    bool IsJumpBlock(int32_t bx, int32_t bz) const;
    std::vector<Base::Vec2> JumpCorners() const;    // of its jump blocks
    std::string ToString() const;
};

/// The gates of scenes, by the legacy client's data.
namespace ZelkGates {

using List = std::vector<ZelkGate>;

constexpr int32_t OutPortEffectDefault = 63194;
constexpr uint32_t DoorLabelTextId = 18252;

const List& ForScene(int32_t scene);    // good until the data or the cache change; copy what must last
void ClearCache();
inline std::string LastError;                          // why the scene that was worked out last has none
inline std::function<List(int32_t scene)> Override;    // for tests

bool OnJumpBlock(const List& gates, float x, float z);
const ZelkGate* At(const List& gates, float x, float z);    // null: none
int32_t OutPortEffectId();

/// The pins of a map, whichever way one goes there; no more of the map is read. None: `why` tells the reason.
std::optional<std::vector<GameData::Maps::MapLink>> ReadLinks(const GameData::GameDataRoot& root, const std::string& mapName,
                                                              std::string& why);

}

}
