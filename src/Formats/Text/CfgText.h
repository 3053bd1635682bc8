#pragma once

#include "Base/Text.h"

#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

/// The legacy parameter files: "key = value" lines below "[section]" lines, ";" before a comment.
namespace Zelk::Formats::Text {

/// Values by key. Keys differ by more than case; a repeated one keeps its first value. Comments behind a value stay in it.
using CfgValues = std::map<std::string, std::string, Base::LessIgnoreCase>;

/// Without `takesSection` the lines of all sections count, otherwise only those below a section that it takes.
CfgValues ParseCfg(std::string_view text, const std::function<bool(std::string_view name)>& takesSection = {});

std::string ReadCfgText(const std::filesystem::path& file);    // these files are ISO-8859-1

std::string_view BeforeComment(std::string_view value);
std::optional<std::string_view> FindValue(const CfgValues& values, std::string_view key);    // without its comment

}
