#pragma once

#include <filesystem>

namespace SampleMedia {

using Path = std::filesystem::path;

/// The sheets of icons.tsv under Zelk/Icons, and where the items' icons lie on them.
void WriteIcons(const Path& data, const Path& package, const Path& out);

}
