#pragma once

#include "Base/Text.h"

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::Formats::IO {

/// Finds files by names written as the legacy files write them: any letter case, slashes of either kind. Lists each
/// folder once. For one thread at a time.
class CaseInsensitivePath {
public:
    using Path = std::filesystem::path;

    std::optional<Path> Resolve(const Path& baseDir, std::string_view relative);    // none when there is no such file

private:
    using Listing = std::map<std::string, std::string, Base::LessIgnoreCase>;    // any case -> as on disk

    std::optional<Path> Step(const Path& folder, std::string_view piece, bool isLast);
    const std::optional<Listing>& List(const Path& folder);

    std::map<Path::string_type, std::optional<Listing>> _listings;    // none for a folder that was missing
};

/// The file or folder of that name as it is written on the disk; as asked for, when there is none. For any thread.
std::filesystem::path InAnyCase(const std::filesystem::path& baseDir, std::string_view relative);

}
