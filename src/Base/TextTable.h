#pragma once

#include "Base/Text.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

/// The two kinds of text file that many tables come in.
namespace Zelk::Base {

/// One line of a TextTable; lasts as long as the table.
class TextRow {
public:
    explicit TextRow(std::vector<std::string_view> cells) : _cells(std::move(cells)) {}

    size_t Count() const { return _cells.size(); }
    std::string_view Text(size_t column, std::string_view otherwise = {}) const
    {
        return column < Count() ? _cells[column] : otherwise;
    }

    // None, or the caller's value, when the column is missing or holds no such number.
    std::optional<int32_t> Int(size_t column) const;
    std::optional<uint32_t> UInt(size_t column) const;
    std::optional<int64_t> Long(size_t column) const;
    std::optional<float> Float(size_t column) const;
    int32_t Int(size_t column, int32_t otherwise) const { return Int(column).value_or(otherwise); }
    uint32_t UInt(size_t column, uint32_t otherwise) const { return UInt(column).value_or(otherwise); }
    int64_t Long(size_t column, int64_t otherwise) const { return Long(column).value_or(otherwise); }
    float Float(size_t column, float otherwise) const { return Float(column).value_or(otherwise); }

private:
    std::vector<std::string_view> _cells;
};

/// Columns between tabs. Empty lines and those that begin with '#' are no rows; cells are kept as they stand.
class TextTable {
public:
    explicit TextTable(std::string text);

    size_t Count() const { return _rows.size(); }
    const TextRow& operator[](size_t row) const { return _rows[row]; }
    auto begin() const { return _rows.begin(); }
    auto end() const { return _rows.end(); }

private:
    std::shared_ptr<const std::string> _text;    // the rows look into it
    std::vector<TextRow> _rows;
};

struct ConfigOptions {
    std::string_view Comments = ";";    // a line ends at the first of these characters
    bool ExactNames = false;            // otherwise sections and keys differ by more than case
    bool LastWins = false;              // among lines of one name; otherwise the first
};

/// "key = value" lines below "[section]" lines, as in the legacy client's .cfg files.
class ConfigText {
public:
    struct Line {
        std::string Section, Key, Value;    // without blanks around
    };

    explicit ConfigText(std::string_view text, const ConfigOptions& options = {});
    static ConfigText Load(const std::string& file, const ConfigOptions& options = {});    // Latin-1; a missing file has no lines

    const std::vector<Line>& Lines() const { return _lines; }                         // all of them, in file order
    const std::string* Find(std::string_view section, std::string_view key) const;    // null when absent
    const std::string* Find(std::string_view key) const;                              // in whatever section

    // What values hold: "150 // cap", "1.5f", "(1, 2, 3)".
    static std::optional<int32_t> Int(std::string_view value);
    static std::optional<float> Float(std::string_view value);
    static std::vector<std::string_view> List(std::string_view value);

private:
    std::string Name(std::string_view section, std::string_view key) const;

    std::vector<Line> _lines;
    std::unordered_map<std::string, size_t> _places;    // by section and key, and by key alone
    bool _exactNames;
};

}
