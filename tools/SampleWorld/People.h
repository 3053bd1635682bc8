#pragma once

#include <filesystem>

namespace SampleWorld {

/// Writes what the game has packaged about the people and monsters of the client's data: `Zelk/npc_adlar.txt`, their names, and
/// `Zelk/npc_savas.txt`, how strong they are.
void WritePeople(const std::filesystem::path& client, const std::filesystem::path& out);

}
