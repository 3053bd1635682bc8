#pragma once

#include <filesystem>

/// Apart from the rest of Application: std::filesystem costs every file that sees it a third of a second.
namespace Zelk::Engine::Application {

std::filesystem::path PersistentFolder();    // settings and downloads; made on first use
std::filesystem::path ProgramFolder();
std::filesystem::path AssetFolder();         // packaged resources
void SetPersistentFolder(std::filesystem::path folder);    // for tests; empty: the usual one

}
