#pragma once

#include "Base/ConfigKey.h"

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace Zelk::Base {
class ConfigText;
}

namespace Zelk::Game {

/// The constants of the game's formulas (`erdata/FormulaParameter.cfg`), read on first use. Names differ by more than case.
/// For the main thread; others find the file by InAnyCase and read it themselves.
class ZelkFormulaCfg {
public:
    using Key = Base::ConfigKey;

    static int32_t Get(const Key& key, int32_t otherwise);    // with an "n" before the key, or without, too
    static float GetFloat(const Key& key, float otherwise);
    static float GetFloatIn(std::string_view section, const Key& key, float otherwise);

    // "(1, 2, 3)" as n values; what is missing or no number becomes `pad`. None for a key that isn't there.
    static std::optional<std::vector<int32_t>> GetIntArray(const Key& key, int32_t n, int32_t pad);
    static std::optional<std::vector<float>> GetFloatArray(const Key& key, int32_t n, float pad);

    static const Base::ConfigText& File();    // as it stands, for who has other rules: which line holds, what a value may be
};

}
