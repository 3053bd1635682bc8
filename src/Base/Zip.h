#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Base {

/// A zip archive, read only.
class Zip {
public:
    struct Entry {
        std::string Name;    // with slashes; a folder's name ends in one
        uint64_t Size = 0;   // unpacked
    };

    explicit Zip(const std::filesystem::path& file);    // throws MissingFile or DataFormatError
    ~Zip();

    const std::vector<Entry>& Entries() const { return _entries; }
    bool Has(std::string_view name) const;
    std::string Read(std::string_view name) const;    // throws MissingFile or DataFormatError
    void Read(std::string_view name, const std::function<void(std::string_view piece)>& take) const;    // in pieces

private:
    struct Archive;
    std::unique_ptr<Archive> _archive;
    std::vector<Entry> _entries;
};

}
