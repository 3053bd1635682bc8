#pragma once

#include <string>
#include <utility>
#include <vector>

namespace TestData {

/// The bytes of a zip archive with these files, by name and content.
std::string ZipArchive(const std::vector<std::pair<std::string, std::string>>& files);

}
