/*
 * Loads each map in turn and notes which assets it brought into memory, then sorts their files
 * into bundles and describes everything in a ContentPackage. FindUses collects the uses, BundleOf
 * picks a bundle from them, and PackMaps puts the package together. Bundles are added before the
 * entries, because an entry names the bundles it needs by the full names that AddBundle returns.
 * The work goes through the program-wide asset roots and World, so nothing else should be using
 * them meanwhile.
 */
#include "TestData/PackMaps.h"

#include "Base/Files.h"
#include "Base/Hash.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Core/World.h"

#include <map>
#include <set>

namespace TestData {

using namespace Zelk;
using namespace Zelk::Engine;
using std::filesystem::path;

namespace {

constexpr const char* Ground = "World/Ground/";    // the folder of its textures

struct Use {
    std::set<std::string> Maps;
    std::set<std::string> Kinds;    // as which it is loaded; with "#part" where it is one
};

/// Files of that name with any ending, relative to the folder.
std::vector<std::string> FilesOf(const path& source, const std::string& name)
{
    std::vector<std::string> files;
    // With an error code, a folder that doesn't exist gives an empty list instead of an exception.
    std::error_code none;
    for (const auto& file : std::filesystem::directory_iterator((source / name).parent_path(), none))
        if (file.path().stem() == path(name).filename())
            files.push_back(file.path().lexically_relative(source).generic_string());
    // Directories are listed in no particular order; sorting keeps the bundles the same from run
    // to run.
    std::sort(files.begin(), files.end());
    return files;
}

/// What comes into memory when a map is loaded.
void FindUses(const path& source, const std::string& map, std::map<std::string, Use>& uses)
{
    Assets::SetRoots({Assets::Roots()});    // forgets the map before
    PackagedScenes::Register();
    Scene::Load(map);
    for (const Assets::Loaded& asset : Assets::All()) {
        const std::string name = asset.Path.substr(0, asset.Path.find('#'));
        // Scenes are packed by PackMaps itself, and an asset with no file under the source has
        // nothing to pack.
        if (name.starts_with("Scenes/") || FilesOf(source, name).empty())
            continue;
        uses[name].Maps.insert(map);
        // The part moves from the path to the kind: kind "Mesh" at "World/A#b" is noted under
        // "World/A" as "Mesh#b".
        uses[name].Kinds.insert(std::string(asset.Kind) + asset.Path.substr(name.size()));
    }
    World::Reset();
}

// An asset of two or more maps goes to the shared bundle. One with a single map goes to that map's
// own, ground textures apart from the rest. Maps must not be empty.
std::string BundleOf(const std::string& name, const Use& use)
{
    if (use.Maps.size() > 1)
        return "ortak";
    return (name.starts_with(Ground) ? "zemin_" : "harita_") + *use.Maps.begin();
}

}

ContentPackage PackMaps(const path& source, const std::string& address, const std::vector<std::string>& maps)
{
    std::vector<std::string> roots = Assets::Roots();
    roots.insert(roots.begin(), source.string());
    Assets::SetRoots(roots);
    std::map<std::string, Use> uses;
    for (const std::string& map : maps)
        FindUses(source, map, uses);

    std::map<std::string, std::vector<std::pair<std::string, std::string>>> bundles;
    const auto take = [&](const std::string& bundle, const std::string& name) {
        for (const std::string& file : FilesOf(source, name))
            bundles[bundle].emplace_back(file, Base::Files::Read(source / file));
    };
    for (const std::string& map : maps)
        take("harita_" + map, "Scenes/" + map);
    for (const auto& [name, use] : uses)
        take(BundleOf(name, use), name);

    ContentPackage package(address);
    std::map<std::string, std::string> fullNames;
    for (const auto& [name, files] : bundles)
        fullNames[name] = package.AddBundle(name, files);
    for (const std::string& map : maps) {
        // A set, since many assets of a map share a bundle and it should be listed once.
        std::set<std::string> needs{fullNames["harita_" + map]};
        for (const auto& [name, use] : uses)
            if (use.Maps.contains(map))
                needs.insert(fullNames[BundleOf(name, use)]);
        package.Add({.Key = map, .Kind = "Scene", .Path = map, .Needs = {needs.begin(), needs.end()}});
    }
    for (const auto& [name, use] : uses)
        for (const std::string& kind : use.Kinds) {
            // Without a '#', find gives npos and the minimum is the whole length, leaving the part
            // empty. "Mesh#b" splits into kind "Mesh" and part "#b", which ends the path as it is
            // and the key as "[b]".
            const size_t end = std::min(kind.find('#'), kind.size());
            const std::string part = kind.substr(end);
            Content::Location asset{.Key = Base::Md5Hex(name),
                                    .Kind = kind.substr(0, end),
                                    .Path = name + part,
                                    .Needs = {fullNames[BundleOf(name, use)]}};
            if (!part.empty())
                asset.Key += "[" + part.substr(1) + "]";
            for (const std::string& map : use.Maps)
                asset.Labels.push_back((name.starts_with(Ground) ? "z:" : "h:") + map);
            package.Add(asset);
        }
    Assets::SetRoots({});
    return package;
}

}
