/*
 * Static objects, one for each component type named in map scenes, which are built when the
 * program starts.
 */
#include "Engine/Assets/KnownComponent.h"
#include "Game/Map/ZelkMapInfo.h"
#include "Game/Map/ZelkMapObject.h"
#include "Game/Map/ZelkWalkGrid.h"

// What map scenes are written with.
namespace Zelk::Map {

namespace {

const Engine::KnownComponent<ZelkMapInfo> info;
const Engine::KnownComponent<ZelkMapObject> object;
const Engine::KnownComponent<ZelkWalkGrid> walkGrid;

}

}
