#pragma once

#include "Models.h"

#include <filesystem>
#include <vector>

namespace SampleWorld {

/// A map scene for each "X.land" of the data folder, from it and the client's `map/X.map`, with all that the game loads by
/// the map's name: its terrain, walk cells, bridges and the boxes that the camera looks at.
void WriteMaps(const std::filesystem::path& data, const std::filesystem::path& client, const std::filesystem::path& out,
               const std::vector<Model>& models);

}
