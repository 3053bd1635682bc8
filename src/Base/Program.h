#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// How the program was built and started.
namespace Zelk::Base::Program {

bool IsDevelopment();    // a build for developers

void SetArguments(std::vector<std::string> arguments);                           // by main, before anybody asks
const std::vector<std::string>& Arguments();                                     // without the program's name
bool HasArgument(std::string_view name);                                         // one whole argument, case and all
std::string Argument(std::string_view name, std::string_view otherwise = {});    // the argument behind it
std::optional<std::string> Environment(const char* name);
void ClearEnvironment(const char* name);

}
