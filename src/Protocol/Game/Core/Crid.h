#pragma once

#include <cstdint>

/// The ids of objects in a scene, by who makes them.
namespace Zelk::Protocol::Game::Crid {

constexpr uint32_t Invalid = 0xFFFFFFFF;
constexpr uint32_t ErAreaSize = 1048576;          // players: 1 and up, below this
constexpr uint32_t SceneAreaBase = 0x40000000;    // a part for each scene
constexpr uint32_t ClientAreaBase = 0x80000000;
constexpr int32_t ScenePerSceneBits = 14;

constexpr uint32_t Type(uint32_t crid) { return crid >> 30; }
constexpr bool IsErArea(uint32_t crid) { return crid < SceneAreaBase; }
constexpr bool IsValidPlayerCrid(uint32_t crid) { return crid > 0 && crid < ErAreaSize; }
uint32_t MakeSceneArea(uint32_t sceneRaw, uint32_t index);    // throws ArgumentOutOfRange

}
