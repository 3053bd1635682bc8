#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// Users and channels are named by a prefix, an id and perhaps a suffix: "vu_90541", "vg_17.eu-2".
namespace Zelk::Voice::ZelkVoiceNames {

constexpr size_t MaxPrefix = 16;

bool PrefixOk(std::string_view prefix);
constexpr bool IdOk(uint32_t id) { return id != 0 && id != UINT32_MAX; }
std::optional<std::string> Format(std::string_view prefix, uint32_t id);
std::optional<uint32_t> TryParse(std::string_view name, std::string_view prefix, std::string_view suffix = {});
std::optional<std::string> SuffixOf(std::string_view name);    // with its full stop; empty without one; none for a bad one

}
