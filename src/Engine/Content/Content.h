#pragma once

#include "Engine/Core/Operation.h"
#include "Engine/Core/Scene.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

/// Assets and scenes by key, whether they are packaged with the program or come over the network. What comes lies in
/// bundles, which are fetched when something in them is first needed and then stay on the device. Main thread only.
namespace Zelk::Engine::Content {

/// A zip of packaged files.
struct Bundle {
    std::string Name;    // changes with what is in it
    std::string Address;
    std::string Sha256;
    int64_t Bytes = 0;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("name", &Bundle::Name);
        visit("address", &Bundle::Address);
        visit("sha256", &Bundle::Sha256);
        visit("bytes", &Bundle::Bytes);
    }
};
using BundleList = std::vector<std::shared_ptr<const Bundle>>;

/// Where a key leads.
struct Location {
    std::string Key;
    std::string Kind;                   // the type of the asset, or "Scene"
    std::string Path;                   // as Assets::Load and Scene::Load know it
    std::vector<std::string> Labels;    // other keys, which many share
    std::vector<std::string> Needs;     // names of bundles
    BundleList Bundles;                 // those that Needs names

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("key", &Location::Key);
        visit("kind", &Location::Kind);
        visit("path", &Location::Path);
        visit("labels", &Location::Labels);
        visit("needs", &Location::Needs);
    }
};
using Found = std::vector<std::shared_ptr<const Location>>;

// The catalog: the packaged file Zelk/icerik.catalog. Without one, everything is packaged with the program.
Task<bool> Start();                                                  // reads it; fails when it is damaged
const std::vector<std::string>& Keys();                              // labels too
Found Locate(std::string_view key, std::string_view kind = {});      // an asset's path is a key, too
inline std::function<std::string(const std::string&)> MapAddress;    // where a bundle is really fetched

// Bundles.
int64_t Missing(const Bundle& bundle);      // bytes to fetch; 0 once the device has it
int64_t Missing(const Found& locations);    // of all their bundles
class Download {
public:
    bool Done = false;
    std::string Error;    // of the bundle that failed, which was the last; empty when all are there
    int64_t Total = 0;

    int64_t Received() const;
    float Progress() const { return Total > 0 ? float(double(Received()) / double(Total)) : float(Done); }

    int64_t Whole = 0;    // of the bundles that are over
    std::function<int64_t()> OfThisBundle;
};
std::shared_ptr<const Download> Fetch(const BundleList& bundles);    // one after the other; goes on when nobody waits
std::shared_ptr<const Download> Fetch(const Found& locations);

// What the keys stand for. Fetches what is missing first, and fails when it can't be had.
struct Asset {
    std::shared_ptr<void> Held;
    const std::type_info* Type = nullptr;
};
Task<Asset> Load(std::shared_ptr<const Location> location);
Task<Ref<Scene>> LoadScene(std::shared_ptr<const Location> location);    // beside the others

}
