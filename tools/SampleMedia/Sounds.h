#pragma once

#include <filesystem>

namespace SampleMedia {

using Path = std::filesystem::path;

/// The sounds of sounds.tsv, each from where it can be heard, and as loud as wanted.
void WriteSounds(const Path& data, const Path& package, const Path& out);

}
