#pragma once

#include <filesystem>

namespace SampleMedia {

using Path = std::filesystem::path;

/// The sheets of icons.tsv under Zelk/Icons, where the items' icons lie on them, and large pictures of skills in ZelkUI/Beceri.
void WriteIcons(const Path& data, const Path& package, const Path& out);

}
