#pragma once

#include "Engine/Content/Content.h"

#include <filesystem>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace TestData {

/// Writes what Engine::Content reads: bundles for a web server, and the catalog that is packaged with the program.
class ContentPackage {
public:
    explicit ContentPackage(std::string address) : _address(std::move(address)) {}    // of the bundles; ends in a slash

    /// Packaged files by name, with their content. Returns the bundle's full name, for the Needs of what is in it.
    std::string AddBundle(const std::string& name, const std::vector<std::pair<std::string, std::string>>& files);
    void Add(Zelk::Engine::Content::Location asset) { _assets.push_back(std::move(asset)); }

    struct File {
        std::string Name, Bytes;
    };
    const std::vector<File>& Bundles() const { return _files; }
    std::string Catalog() const;    // the text of Zelk/icerik.catalog

private:
    std::string _address;
    std::vector<File> _files;
    std::vector<Zelk::Engine::Content::Bundle> _bundles;
    std::vector<Zelk::Engine::Content::Location> _assets;
};

}
