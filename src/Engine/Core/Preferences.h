#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Small values that outlast the program, by name. Kept in memory; Save writes them.
namespace Zelk::Engine::Preferences {

bool Has(std::string_view name);
std::string Text(std::string_view name, std::string_view otherwise = {});
int32_t Int(std::string_view name, int32_t otherwise = 0);
float Float(std::string_view name, float otherwise = 0);
void Set(std::string_view name, std::string_view text);
void Set(std::string_view name, int32_t value);
void Set(std::string_view name, float value);
void Delete(std::string_view name);
bool Save();    // false when the file can't be written; also done at the end of the program

}
