#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Whether the client logs for developers: every message, and what players say. Players' logs hold neither.
namespace Zelk::Net::ZelkDevLog {

constexpr const char* ForceArg = "-zelkLog";
constexpr const char* QuietArg = "-zelkLogQuiet";

bool Verbose();                                   // decided once
void SetForTests(std::optional<bool> verbose);    // none: decides again
bool Decide(bool isEditor, bool devBuild, const std::vector<std::string>& args,
            const std::function<std::optional<std::string>(const char*)>& env);

std::string ChatText(std::string_view text);    // for a log line: its length unless verbose

}
