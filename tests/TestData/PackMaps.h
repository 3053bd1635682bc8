#pragma once

#include "TestData/ContentPackage.h"

namespace TestData {

/// Packs map scenes with all that they are made of. `source` is a folder of packaged files with the scenes in Scenes/; what
/// they use from elsewhere comes with the program. What several maps use gets a bundle of its own.
ContentPackage PackMaps(const std::filesystem::path& source, const std::string& address, const std::vector<std::string>& maps);

}
