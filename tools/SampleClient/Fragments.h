#pragma once

#include "Base/TextTable.h"

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace SampleClient {

using Path = std::filesystem::path;

/// A line of a data file that holds something wrong ends the program with this: "Items/Equip_0.bin.tsv: row 5: ...".
[[noreturn]] void Complain(const Path& file, size_t row, const std::string& what);

/// One area's share of a table: lines of cells between tabs.
struct Fragment {
    Path File;
    Zelk::Base::TextTable Rows;
};

/// All data files below a folder. Files of one name belong together; each area has its own.
class Fragments {
public:
    explicit Fragments(const Path& dataFolder);

    std::vector<Fragment> Named(const std::string& fileName) const;    // in the order of their areas
    std::vector<std::string> NamesEndingIn(std::string_view ending) const;
    std::string TextOf(const std::string& fileName) const;    // all of them, one behind the other

private:
    std::map<std::string, std::vector<Path>> _files;    // by name
};

}
