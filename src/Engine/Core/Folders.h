#pragma once

#include <filesystem>

/// Apart from the rest of Application: std::filesystem costs every file that sees it a third of a second.
namespace Zelk::Engine::Application {

const std::filesystem::path& PersistentFolder();    // settings and downloads; made on first use
std::filesystem::path ProgramFolder();
std::filesystem::path AssetFolder();         // packaged resources
std::filesystem::path PackageFile();         // the zip that a phone installed the program from; empty elsewhere
void SetPackageFile(std::filesystem::path file);           // by the phone's own start, or a test
void SetPersistentFolder(std::filesystem::path folder);    // for tests; empty: the usual one

}
