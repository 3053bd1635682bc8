#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace TestData {

/// The other side of the library reader: writes an `.idx` file.
class IdxFile {
public:
    struct Entry {
        uint32_t Id = 0;
        std::string Name;    // as bytes
        std::string Data;
        std::optional<uint32_t> Offset = {};      // in place of where the data lies
        std::optional<uint32_t> DataSize = {};    // in place of how long it is
    };

    IdxFile(std::initializer_list<Entry> entries) : Entries(entries) {}

    std::vector<Entry> Entries;
    uint16_t Major = 1, Minor = 1;
    uint32_t Caps = 1;     // packed
    std::string Folder;    // of the loose files

    std::string Bytes() const;
};

}
