#pragma once

#include "Engine/Terrain/TerrainData.h"

#include <string>
#include <string_view>

/// Terrains in files of their own, ".terrain": `Assets::Load<TerrainData>("Land/Dinginova")`. What grows on one is not
/// stored.
///
/// A gzip file of: "ZTR1", the size (three floats), the resolutions of heights, weights and holes (integers), the length of
/// the text and the text, then heights (16 bits each), weights (four bytes each) and holes (a byte each).
/// The text lists the layers: `[{ name Cimen_Cao, diffuse "Land/Zemin/cimen#tiled", tileSize 5 }, ...]`
namespace Zelk::Engine::TerrainFile {

std::string Write(const TerrainData& terrain, std::string_view layers);

}
