#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace Zelk::Game {

/// The constants of the game's formulas (`erdata/FormulaParameter.cfg`), read on first use. Names differ by more than case.
/// For the main thread.
class ZelkFormulaCfg {
public:
    static int32_t Get(std::string_view key, int32_t otherwise);    // with an "n" before the key, or without, too
    static float GetFloat(std::string_view key, float otherwise);
    static float GetFloatIn(std::string_view section, std::string_view key, float otherwise);

    // "(1, 2, 3)" as n values; what is missing or no number becomes `pad`. None for a key that isn't there.
    static std::optional<std::vector<int32_t>> GetIntArray(std::string_view key, int32_t n, int32_t pad);
    static std::optional<std::vector<float>> GetFloatArray(std::string_view key, int32_t n, float pad);
};

}
