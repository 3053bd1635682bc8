/*
 * Holds one static KnownComponent object for each map component type; constructing them is all it
 * does.
 */
#include "Engine/Assets/KnownComponent.h"
#include "Map/ZelkMapInfo.h"
#include "Map/ZelkMapObject.h"
#include "Map/ZelkWalkGrid.h"

// What map scenes are written with.
namespace Zelk::Map {

namespace {

const Engine::KnownComponent<ZelkMapInfo> info;
const Engine::KnownComponent<ZelkMapObject> object;
const Engine::KnownComponent<ZelkWalkGrid> walkGrid;

}

}
