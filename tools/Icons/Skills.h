#pragma once

#include <filesystem>

namespace Icons {

/// Pictures of skills and states from a table: alone for lists and phones, and on the sheets of small ones.
void DrawSkills(const std::filesystem::path& table, const std::filesystem::path& out);

}
