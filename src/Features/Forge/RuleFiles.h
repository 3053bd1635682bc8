#pragma once

#include "Base/ConfigKey.h"
#include "Base/TextTable.h"
#include "GameData/Tables/ExcelBinTable.h"

#include <functional>
#include <span>

namespace Zelk::Ztl {

using GameData::Tables::ExcelBinTable;

/// The formulas and rule tables of a client data folder, as the crafts read them. What is missing gets a line in the log.
class RuleFiles {
public:
    /// Runs `read`, which gives what to say of the source. When a file is damaged, that is said instead, and logged.
    static std::string Reading(std::string_view what, const std::function<std::string()>& read);

    static std::vector<float> NumbersIn(std::string_view value);    // whatever stands between them

    explicit RuleFiles(std::string root) : _root(std::move(root)) {}

    void EachRow(std::string_view table, const std::function<void(const ExcelBinTable&, int32_t row)>& take) const;

    std::optional<std::string> OpenFormulas(bool exactNames);    // its path; none: not there
    std::optional<std::vector<float>> Numbers(const Base::ConfigKey& key) const;

    // What the value lacks stays as it is.
    void Read(const Base::ConfigKey& key, std::span<float> into) const;
    void Read(const Base::ConfigKey& key, std::span<int32_t> into) const;
    void Read(const Base::ConfigKey& key, float& into) const { Read(key, std::span(&into, 1)); }
    void Read(const Base::ConfigKey& key, int32_t& into) const { Read(key, std::span(&into, 1)); }

private:
    std::optional<std::string> Find(const std::string& relative) const;

    std::string _root;
    Base::ConfigText _formulas{""};
};

}
