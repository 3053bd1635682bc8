/*
 * Finds the folders the program works with and remembers them. The persistent one is settled on
 * first use unless it was set before; the program's and the assets' are looked up once and then
 * fixed.
 */
#include "Engine/Core/Folders.h"

#include "Engine/Core/Application.h"

namespace Zelk::Engine::Application {

namespace fs = std::filesystem;

namespace {

fs::path persistent, package;

fs::path DataHome()
{
    // A relative path is passed over, as the XDG rules demand; it would change with the working
    // directory.
    if (const auto data = Environment("XDG_DATA_HOME"); data && fs::path(*data).is_absolute())
        return *data;
    if (const auto home = Environment("HOME"))
        return fs::path(*home) / ".local/share";
    return fs::temp_directory_path();
}

}

const fs::path& PersistentFolder()
{
    if (persistent.empty())
        SetPersistentFolder(DataHome() / "zelk");
    return persistent;
}

void SetPersistentFolder(fs::path folder)
{
    persistent = std::move(folder);
    std::error_code error;    // whoever writes there will tell
    fs::create_directories(persistent, error);
    fs::permissions(persistent, fs::perms::owner_all, error);    // it keeps private talks
}

fs::path PackageFile() { return package; }
void SetPackageFile(fs::path file) { package = std::move(file); }

fs::path ProgramFolder()
{
    static const fs::path folder = fs::read_symlink("/proc/self/exe").parent_path();
    return folder;
}

/// Beside the program, or above it as in the source tree.
fs::path AssetFolder()
{
    static const fs::path assets = [] {
        // From /a/build/bin it tries /a/build/bin/assets, /a/build/assets, /a/assets and /assets.
        for (fs::path folder = ProgramFolder();; folder = folder.parent_path()) {
            if (fs::is_directory(folder / "assets"))
                return folder / "assets";
            // The root is its own parent, so without this the loop would not end. The fallback is
            // a path that need not exist.
            if (folder == folder.root_path())
                return ProgramFolder() / "assets";
        }
    }();
    return assets;
}

}
