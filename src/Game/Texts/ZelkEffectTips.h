#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

/// The words that stand before and after the value of an item's effect. Read on first use; for the main thread.
namespace Zelk::Game::ZelkEffectTips {

constexpr const char* FileName = "EffectTooltips.bin";

struct Words {
    int32_t Suffix = -1, Prefix = -1;    // text ids
};
using Table = std::unordered_map<int32_t, Words>;    // by effect

inline std::optional<std::string> Error;    // why the file could not be read; it isn't tried again

const Table* Rows();    // null after an error
bool TryGet(int32_t effectId, int32_t& prefixId, int32_t& suffixId);
std::string Text(int32_t id);    // empty when there is none

/// Rows of effect, suffix and prefix in place of the file's. None: the file is read again.
void SetTable(const std::optional<std::vector<std::array<int32_t, 3>>>& rows);

}
