#pragma once

#include "Base/Text.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Settings {

/// A .cfg text that can be changed: comments, order and whatever it holds besides stay as they were. Sections and keys
/// differ by more than case; the first line of a key holds, also where a section stands twice.
class ZelkIniFile {
public:
    struct Entry {
        std::string Section, Key, Value;
        bool operator==(const Entry&) const = default;
    };

    static ZelkIniFile Parse(std::string_view text);

    std::optional<std::string> Get(std::string_view section, std::string_view key) const;
    void Set(std::string_view section, std::string_view key, std::string_view value);
    bool Remove(std::string_view section, std::string_view key);    // every line of the key; false: there was none
    std::vector<Entry> Entries() const;                             // every line, also what Get passes over
    std::string ToString() const;

    // Numbers as these files have them: "2.4f", "1.10000;" and "10000." are read.
    static std::string FormatFloat(float value);
    static std::optional<float> TryFloat(std::optional<std::string_view> text);

private:
    using Keys = std::map<std::string, std::string, Base::LessIgnoreCase>;

    using Index = std::map<std::string, Keys, Base::LessIgnoreCase>;

    Index MakeIndex() const;

    std::vector<std::string> _lines;
    mutable std::optional<Index> _index;    // made by the first Get
};

}
