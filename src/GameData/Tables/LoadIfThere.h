#pragma once

#include "Base/Files.h"

#include <filesystem>
#include <optional>

namespace Zelk::GameData::Tables {

/// For tables that not every client has.
template <typename Table>
std::optional<Table> LoadIfThere(Table (*load)(const std::filesystem::path&), const std::filesystem::path& path)
{
    return Base::Files::Exists(path) ? std::optional(load(path)) : std::nullopt;
}

}
