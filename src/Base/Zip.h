#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Base {

/// A zip archive, read only, by one thread at a time.
class Zip {
public:
    struct Entry {
        std::string Name;     // with slashes; a folder's name ends in one. May try to climb out: see Files::Below
        uint64_t Size = 0;    // unpacked
    };

    explicit Zip(const std::filesystem::path& file);    // throws MissingFile, IoError or DataFormatError
    ~Zip();

    const std::vector<Entry>& Entries() const { return _entries; }
    bool Has(std::string_view name) const;

    // Throw MissingFile or DataFormatError. A damaged entry may show only behind its last piece.
    std::string Read(std::string_view name) const;
    void Read(std::string_view name, const std::function<void(std::string_view piece)>& take) const;

    /// Writes each file to where `place` says, or passes over it. The disk has them all when this returns; what failed half
    /// way leaves whole files behind, but not all. Throws IoError and DataFormatError.
    struct Sum {
        int64_t Files = 0, Bytes = 0;
    };
    Sum Unpack(const std::function<std::optional<std::filesystem::path>(const std::string& name)>& place) const;

private:
    struct Archive;
    void Read(size_t entry, const std::function<void(std::string_view piece)>& take) const;

    std::unique_ptr<Archive> _archive;
    std::vector<Entry> _entries;
};

}
